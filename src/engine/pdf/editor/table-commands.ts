import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { changeDrawnTable, findDrawnTable } from '../../common/drawing/control/table-changes'
import { addColumns, addRows, type TableSide } from '../../word/blocks/container-table-commands'
import { mergeSelectedCells, splitSelectedCells } from '../../word/tables/merge-and-split'
import { removeColumns, removeRows } from '../../word/tables/rows-and-columns'
import { PdfAction } from '../document/pdf-dfh'
import { PdfEditor } from './pdf-editor'

function change(editor: PdfEditor, step: Parameters<typeof changeDrawnTable>[1], selectsAll = false): void {
  changeDrawnTable(editor.drawings, step, { selectsAll, description: PdfAction.Drawings })
}

/** All are about the table with the cursor, or its selected cells, or the only selected table. */
const commands = {
  zyl_addTableRows(editor: PdfEditor, side: TableSide, count = 1): void {
    change(editor, (_table, text) => void addRows(text, side, count))
  },

  zyl_addTableColumns(editor: PdfEditor, side: TableSide, count = 1): void {
    change(editor, (_table, text) => void addColumns(text, side, count))
  },

  /** With its last row, the table goes. */
  zyl_removeTableRows(editor: PdfEditor): void {
    change(editor, removeRows)
  },

  zyl_removeTableColumns(editor: PdfEditor): void {
    change(editor, removeColumns)
  },

  zyl_removeTable(editor: PdfEditor): void {
    change(editor, () => false)
  },

  zyl_mergeTableCells(editor: PdfEditor): void {
    change(editor, table => void mergeSelectedCells(table), true)
  },

  zyl_splitTableCell(editor: PdfEditor, columns: number, rows: number): void {
    change(editor, table => void splitSelectedCells(table, columns, rows))
  },
}

const queries = {
  canChangeTable: (editor: PdfEditor): boolean => findDrawnTable(editor.drawings) !== undefined,
}

registerCommands(PdfEditor, 'edit', commands)
registerCommands(PdfEditor, 'none', queries)
declare module './pdf-editor' {
  interface PdfEditor extends RestrictedCommandMethods<typeof commands>, CommandMethods<typeof queries> {}
}
