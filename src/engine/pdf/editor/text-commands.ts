/** Commands for the formatting of text in drawings, tables and free texts on PDF pages. */
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { type DrawnTextCommands, registerDrawnTextCommands } from '../../common/editor/drawn-text-commands'
import { getDrawnTextFormat } from '../../common/editor/drawn-text-format'
import type { SelectionFormat } from '../../word/editor/selection-format'
import { PdfEditor } from './pdf-editor'

const queries = {
  /**
   * Returns the format of the selection, or undefined if nothing is selected that can contain text. Called by screens
   * when they show the format, not after each typed character.
   */
  zyl_getSelectionFormat(editor: PdfEditor): SelectionFormat | undefined {
    const { drawings, document } = editor
    return getDrawnTextFormat(drawings, document.colorContext, document.surroundings.styles)
  },
}

registerCommands(PdfEditor, 'none', queries)
// The drawings check permissions themselves, because text in annotations can also be changed with permission to
// comment.
registerDrawnTextCommands(PdfEditor, 'none')
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof queries>, DrawnTextCommands {}
}
