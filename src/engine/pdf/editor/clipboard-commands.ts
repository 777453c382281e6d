/** Copying text out of PDF files. */
import { ClipboardDataType, type CopyCollector } from '../../common/clipboard/clipboard-kinds'
import { copyButtons } from '../../common/editor/clipboard/clipboards'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { PdfEditor } from './pdf-editor'

const { Text, Html } = ClipboardDataType

const clipboardCommands = {
  canCopy(editor: PdfEditor): boolean {
    const { viewer } = editor
    return viewer.file?.hasSelection ?? false
  },

  fillCopyData(editor: PdfEditor, collector: CopyCollector, kinds: number): void {
    const { viewer } = editor
    const selected = viewer.file?.selectedText
    if (!selected?.text) return
    if (kinds & Text) collector.setData(Text, selected.text)
    if (kinds & Html) collector.setData(Html, selected.html)
  },

  prepareClipboardCommand(editor: PdfEditor): void {
    const { input } = editor
    input.takeComposed()
  },

  // The pages themselves take nothing
  completeCut(_editor: PdfEditor): void {},
  pasteData(_editor: PdfEditor): void {},
  holdSelection(_editor: PdfEditor): () => void {
    return () => {}
  },
}

registerCommands(PdfEditor, 'none', clipboardCommands)
registerCommands(PdfEditor, 'none', copyButtons)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof clipboardCommands>, CommandMethods<typeof copyButtons> {}
}
