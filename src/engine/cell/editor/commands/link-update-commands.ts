/** Commands that update the cells which formulas read from other workbooks. */
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../../common/base/constants/async-actions'
import { platform } from '../../../common/base/platform'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { formatOfBytes } from '../../../common/editor/document-io/format-of-bytes'
import { getExternalReferenceLocation } from '../../model/book/workbook-links'
import type { ExternalReference, ExternalReferenceData } from '../../model/external/external-reference'
import { linksToWorkbooks, refreshLink, registerBookSource, replaceLinks } from '../../model/external/link-updates'
import { Workbook } from '../../model/workbook'
import { SpreadsheetEditor } from '../spreadsheet-editor'

/** Path or title of a linked workbook, and data by which the host finds it. */
export type LinkedFile = Readonly<Pick<ExternalReferenceData, 'path' | 'referenceData'>>

/**
 * Returns the address of a linked workbook in the engine's own format. Returns 'deleted' if the file no longer exists,
 * and undefined if it isn't available now.
 */
export type FindLinkedFile = (file: LinkedFile) => Promise<{ readonly url: string } | 'deleted' | undefined>

const unrestricted = {
  /** Sets how linked workbooks are found. Without `find`, links can't be updated. */
  zyl_setLinkedFileSource(_editor: SpreadsheetEditor, find: FindLinkedFile | undefined): void {
    registerBookSource(
      find &&
        (async link => {
          const found = await find(link)
          return typeof found === 'object' ? readCells(await platform.fetchBytes(found.url)) : found
        }),
    )
  },

  /** Returns the links to other workbooks. */
  zyl_getExternalReferences(editor: SpreadsheetEditor): readonly ExternalReference[] {
    return linksToWorkbooks(editor.workbook)
  },
}

/** Reads a workbook of which only the cells are needed. */
function readCells(bytes: Uint8Array): Workbook {
  if (formatOfBytes(bytes) !== 'XLSY') throw new Error('The linked file is not a workbook in the format of the engine')
  const workbook = new Workbook()
  new XlsyFileReader('data').read(bytes, workbook)
  return workbook
}

const longAction = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.UpdateLinks] as const

const commands = {
  /**
   * Updates links to other workbooks, in one undo step. Returns the names of the workbooks that aren't available now.
   * Formulas that read them keep their values.
   */
  async zyl_updateExternalReferences(
    editor: SpreadsheetEditor,
    links: readonly ExternalReference[],
  ): Promise<readonly string[]> {
    const { workbook } = editor
    if (!editor.finishInput()) return []
    const refreshed = new Map<ExternalReference, ExternalReference>()
    const unavailable = new Set<string>()
    editor.raise('zyl_onStartAction', ...longAction)
    try {
      // One after the other, because each workbook can need much memory.
      for (const link of links) {
        const next = await refreshLink(workbook, link).catch((cause: unknown) =>
          editor.raise('zyl_onInternalFailure', cause),
        )
        if (next) refreshed.set(link, next)
        else unavailable.add(fileName(workbook, link))
      }
      // In the meantime, another document may have been opened, or the user may have lost the right to edit.
      if (editor.workbook !== workbook || !editor.permits('edit')) return []
      replaceLinks(workbook, refreshed)
    } finally {
      editor.raise('zyl_onEndAction', ...longAction)
    }
    editor.reportState()
    return [...unavailable]
  },
}

function fileName(workbook: Workbook, link: ExternalReference): string {
  return getExternalReferenceLocation(workbook, workbook.externalReferences.indexOf(link))?.name || link.path
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', commands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands> {}
}
