/** Commands for copying from PDF files, and for cutting and pasting on their pages. */
import { runWithCode } from '../../common/base/needs-code'
import {
  ClipboardDataType,
  pastedContent,
  type ClipboardValues,
  type CopyCollector,
} from '../../common/clipboard/clipboard-kinds'
import type { HtmlNode } from '../../common/clipboard/html/html-node'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { copyButtons, pasteButtons } from '../../common/editor/clipboard/clipboards'
import { findNativeClipboard, longestFittingPayload } from '../../common/editor/clipboard/native-clipboard'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { annotationsToCopy, copyCode, drawingsToCopy, stampsToCopy } from './copy-code'
import { PdfEditor } from './pdf-editor'

const { Text, Html, Internal } = ClipboardDataType

/**
 * Payloads of the pages that are being copied. The shorter one is for clipboards that have no room for the whole one.
 * Only set while `zyl_copyPages` runs.
 */
const copiedPages = new WeakMap<PdfEditor, { readonly whole: string; readonly shorter: string | undefined }>()

const clipboardCommands = {
  canCopy(editor: PdfEditor): boolean {
    const { viewer, drawings, document } = editor
    if (viewer.file?.hasSelection || copiedPages.has(editor)) return true
    const { selectedText } = document.active.current ?? {}
    if (selectedText !== undefined) return selectedText !== ''
    const text = getEditedText(drawings)
    if (text) return isSelectionUse(text)
    return drawingsToCopy(editor).length + annotationsToCopy(editor).length + stampsToCopy(editor).length > 0
  },

  /** Whether the user may paste. In a form field, permission to fill in forms is enough. */
  canPaste(editor: PdfEditor): boolean {
    return editor.permits(editor.document.active.current?.input ? 'fillForm' : 'edit')
  },

  fillCopyData(editor: PdfEditor, collector: CopyCollector, kinds: number): void {
    const pages = copiedPages.get(editor)
    if (pages) {
      collector.offerShorterPayload?.(() => pages.shorter)
      return collector.setData(Internal, pages.whole)
    }
    const { viewer, document } = editor
    const written = document.active.current?.selectedText
    if (written && !viewer.file?.hasSelection && kinds & Text) return collector.setData(Text, written)
    if (!viewer.file?.hasSelection) return copyCode.loaded?.fillCopyOfDrawings(editor, collector, kinds)
    const selected = viewer.file.selectedText
    if (!selected.text) return
    if (kinds & Text) collector.setData(Text, selected.text)
    if (kinds & Html) collector.setData(Html, selected.html)
  },

  /** Copies pages with all objects on them. Returns false if this is not allowed or failed. */
  async zyl_copyPages(editor: PdfEditor, indexes: readonly number[]): Promise<boolean> {
    if (!editor.isCopyingAllowed) {
      editor.refuse()
      return false
    }
    const { pagesPayload, shorterPagesPayload } = await import('./page-payload')
    const whole = await pagesPayload(editor, indexes)
    if (whole === undefined) return false
    const isTooLong = findNativeClipboard() && whole.length > longestFittingPayload
    const shorter = isTooLong ? await shorterPagesPayload(whole, longestFittingPayload) : undefined
    copiedPages.set(editor, { whole, shorter })
    try {
      return await editor.zyl_Copy()
    } finally {
      copiedPages.delete(editor)
    }
  },

  /** Loads the code for pasting ahead, so that the first paste takes no longer than the next ones. */
  loadPasteCode: (_editor: PdfEditor): Promise<unknown> =>
    Promise.all([import('./paste-content'), import('./pasted-text')]),

  prepareClipboardCommand(editor: PdfEditor): void {
    const { input } = editor
    input.acceptComposed()
  },

  /** Does nothing, because pasted content replaces the selection that exists when the content arrives. */
  holdSelection(_editor: PdfEditor): () => void {
    return () => {}
  },
}

const edits = {
  completeCut(editor: PdfEditor): void {
    editor.zyl_removeSelected()
  },

  async pasteData<Kind extends ClipboardDataType>(
    editor: PdfEditor,
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): Promise<void> {
    const content = pastedContent(kind, data, element, text)
    const { active } = editor.document
    const { current } = active
    if (current?.input) {
      const plain = content.text || (await (await import('./pasted-text')).textOfPasted(content))
      // Meanwhile, the user may have left the field.
      if (plain && active.current === current) {
        current.input.replaceAroundCaret(0, 0, plain.replace(/\r?\n$/, ''), 0)
      }
      return
    }
    const { pasteContent } = await import('./paste-content')
    await runWithCode(() => pasteContent(editor, content))
    const { current: pasted } = active
    // Copies are at the place of their original, which can be outside of the view.
    if (pasted?.page && pasted !== current) editor.viewer.showOneOf([{ page: pasted.page, bounds: pasted.bounds }])
  },
}

registerCommands(PdfEditor, 'none', clipboardCommands)
registerCommands(PdfEditor, 'none', copyButtons)
// Changes of anything but form fields need more permissions, which are checked later.
registerCommands(PdfEditor, 'fillForm', edits)
registerCommands(PdfEditor, 'fillForm', pasteButtons)
declare module './pdf-editor' {
  interface PdfEditor
    extends
      CommandMethods<typeof clipboardCommands>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof edits>,
      RestrictedCommandMethods<typeof pasteButtons> {}
}
