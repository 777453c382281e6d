/** Marking text, and blacking out. */
import { removeSelection } from '../../common/drawing/control/text-commands'
import { getEditedText } from '../../common/drawing/control/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { addMarkup, addRedactMarks, type MarkupColor } from '../annotations/markup-commands'
import { removeFromActive } from '../document/active-object'
import { markingRight } from '../document/history-actions'
import { applyRedaction } from '../document/redaction'
import type { FoundInFile } from '../file/text-search'
import { quadOf } from '../file/text-selection'
import { PdfAnnotationType } from '../module/pdf-codes'
import { PdfEditor } from './pdf-editor'

/** As the screens name them. */
const markupTypes = {
  highlight: PdfAnnotationType.Highlight,
  underline: PdfAnnotationType.Underline,
  strikeout: PdfAnnotationType.StrikeOut,
} as const
export type MarkupName = keyof typeof markupTypes

// Their rights are checked with each step
const queries = {
  /** Whether the user may take away what is selected on the pages. */
  canRemoveSelected(editor: PdfEditor): boolean {
    const { document } = editor
    const { current } = document.active
    if (current?.layer === 'fields') return Boolean(current.selectedText) && editor.permits('fillForm')
    return current !== undefined && editor.permits(current.layer === 'annotations' ? markingRight(document) : 'edit')
  },

  /** Whoever may edit the file or comment on it can do so. */
  canMark: (editor: PdfEditor): boolean => editor.permits(markingRight(editor.document)),

  /** The annotation or the drawing that is selected, or what is selected in its text. */
  zyl_removeSelected(editor: PdfEditor): void {
    if (!editor.canRemoveSelected()) return
    const { current } = editor.document.active
    if (current?.layer === 'fields') return current.remove('backwards')
    const text = getEditedText(editor.drawings)
    if (text && isSelectionUse(text)) removeSelection(editor.drawings)
    else removeFromActive(editor.document, 'backwards')
  },

  /** Marks the selected text, which is selected no more. False when there is none. */
  zyl_addMarkup(editor: PdfEditor, type: MarkupName, color: MarkupColor): boolean {
    const added = addMarkup(editor.document, markupTypes[type], color)
    if (added.length > 0) editor.viewer.file?.clearSelection()
    return added.length > 0
  },

  /** From now on a finger marks the text that it goes over: once, or until this is called without a type. */
  zyl_setMarkupTool(editor: PdfEditor, type?: MarkupName, color?: MarkupColor, isOneShot = false): void {
    editor.textTool = type && color ? { kind: 'markup', type: markupTypes[type], color, isOneShot } : undefined
  },
}

function redactFound({ document, viewer }: PdfEditor, all: boolean): void {
  const { search } = viewer
  const current = search.current ? [search.current] : []
  const found: readonly FoundInFile[] = all ? document.pages.flatMap(({ index }) => search.on(index)) : current
  const pages = new Map<number, (readonly number[])[]>()
  for (const { page, boxes } of found) pages.set(page, [...(pages.get(page) ?? []), ...boxes.map(quadOf)])
  addRedactMarks(
    document,
    Array.from(pages, ([page, quads]) => ({ page, quads })),
  )
}

const changes = {
  /** While it is on, a finger marks what will be taken away. */
  zyl_setRedactionMode(editor: PdfEditor, isOn: boolean): void {
    editor.textTool = isOn ? { kind: 'redaction' } : undefined
  },

  /** Marks the selected text. */
  zyl_redactSelected(editor: PdfEditor): void {
    const { document } = editor
    addRedactMarks(document, document.file?.selectionQuads ?? [])
  },

  /** Marks the place that the search has come to, or all that it has found. */
  zyl_redactFound(editor: PdfEditor, all: boolean): void {
    redactFound(editor, all)
  },

  /** What is marked is gone from the file afterwards. False when nothing was. */
  async zyl_applyRedaction(editor: PdfEditor): Promise<boolean> {
    try {
      return await applyRedaction(editor.document)
    } catch (cause) {
      editor.raise('zyl_onInternalFailure', cause)
      return false
    }
  },
}

registerCommands(PdfEditor, 'none', queries)
registerCommands(PdfEditor, 'edit', changes)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof changes> {}
}
