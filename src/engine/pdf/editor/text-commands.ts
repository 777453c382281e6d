/** How the texts look that stand in drawings, tables and free texts on PDF pages. */
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { type DrawnTextCommands, registerDrawnTextCommands } from '../../common/editor/drawn-text-commands'
import { getDrawnTextFormat } from '../../common/editor/drawn-text-format'
import type { SelectionFormat } from '../../word/editor/selection-format'
import { PdfEditor } from './pdf-editor'

const queries = {
  /** Screens ask for it when they show it, not with every letter. Undefined where nothing is selected that can hold text. */
  zyl_getSelectionFormat(editor: PdfEditor): SelectionFormat | undefined {
    const { drawings, document } = editor
    return getDrawnTextFormat(drawings, document.colorContext, document.surroundings.styles)
  },
}

registerCommands(PdfEditor, 'none', queries)
// Who may only comment writes in annotations: the drawings say so
registerDrawnTextCommands(PdfEditor, 'none')
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof queries>, DrawnTextCommands {}
}
