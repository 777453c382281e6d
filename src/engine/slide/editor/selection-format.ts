import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { getDrawnTextFormat } from '../../common/editor/drawn-text-format'
import type { SelectionFormat } from '../../word/editor/selection-format'
import { getTableLines, type TableLinesFormat } from '../../word/tables/table-format'
import { findTableText } from '../model/commands/slide-tables'
import { PresentationEditor } from './presentation-editor'

const queries = {
  /**
   * Returns the format of the selected text, or undefined if nothing that can hold text is selected. Screens call this
   * when they show the format, not after every typed letter.
   */
  zyl_getSelectionFormat(editor: PresentationEditor): SelectionFormat | undefined {
    const { drawings, presentation } = editor
    const context = presentation.currentDrawings?.colorContext ?? {}
    return drawings && getDrawnTextFormat(drawings, context, presentation.tableStyles)
  },

  /** Returns the lines of the table with the cursor, or undefined outside of tables. */
  zyl_getTableLines(editor: PresentationEditor): TableLinesFormat | undefined {
    const text = findTableText(editor.presentation)
    return text && getTableLines(text)
  },
}

registerCommands(PresentationEditor, 'none', queries)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries> {}
}
