/** Copying out of PDF files, and what is written and drawn on their pages. */
import { runWithCode } from '../../common/base/needs-code'
import {
  ClipboardDataType,
  pastedContent,
  type ClipboardValues,
  type CopyCollector,
} from '../../common/clipboard/clipboard-kinds'
import type { HtmlNode } from '../../common/clipboard/html/html-node'
import { getEditedText } from '../../common/drawing/control/text-target'
import { copyButtons, pasteButtons } from '../../common/editor/clipboard/clipboards'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { copyCode, drawingsToCopy } from './copy-code'
import { PdfEditor } from './pdf-editor'

const { Text, Html } = ClipboardDataType

const clipboardCommands = {
  canCopy(editor: PdfEditor): boolean {
    const { viewer, drawings } = editor
    if (viewer.file?.hasSelection) return true
    const text = getEditedText(drawings)
    return text ? isSelectionUse(text) : drawingsToCopy(editor).length > 0
  },

  fillCopyData(editor: PdfEditor, collector: CopyCollector, kinds: number): void {
    const { viewer } = editor
    if (!viewer.file?.hasSelection) return copyCode.loaded?.fillCopyOfDrawings(editor, collector, kinds)
    const selected = viewer.file.selectedText
    if (!selected.text) return
    if (kinds & Text) collector.setData(Text, selected.text)
    if (kinds & Html) collector.setData(Html, selected.html)
  },

  prepareClipboardCommand(editor: PdfEditor): void {
    const { input } = editor
    input.takeComposed()
  },

  /** What is pasted goes where the user is by then. */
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
    const { pasteContent } = await import('./paste-content')
    return runWithCode(() => pasteContent(editor, pastedContent(kind, data, element, text)))
  },
}

registerCommands(PdfEditor, 'none', clipboardCommands)
registerCommands(PdfEditor, 'none', copyButtons)
registerCommands(PdfEditor, 'edit', edits)
registerCommands(PdfEditor, 'edit', pasteButtons)
declare module './pdf-editor' {
  interface PdfEditor
    extends
      CommandMethods<typeof clipboardCommands>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof edits>,
      RestrictedCommandMethods<typeof pasteButtons> {}
}
