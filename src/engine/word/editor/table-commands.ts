import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  addColumns,
  addRows,
  removeTable,
  selectTablePart,
  type c_oZylTableSelectionType,
  type TableSide,
} from '../blocks/container-table-commands'
import { getTableAtCursor } from '../blocks/property-queries'
import { ActionFlag, request, runAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { addInlineTable } from '../document/inline-table'
import { currentText } from '../document/position-types'
import { Table } from '../tables/table'
import { tableStyle } from '../tables/table-changes'
import { WordEditor } from './word-editor'

function change(document: Document, step: () => unknown): void {
  runAction(document, DocumentAction.ChangeTable, () => void step())
}

/** All are about the table with the cursor, or its selected cells. */
const tableCommands = {
  zyl_addTable(editor: WordEditor, columns: number, rows: number): void {
    runAction(editor.document, DocumentAction.InsertTable, () => void addInlineTable(editor.document, columns, rows))
  },

  zyl_setTableStyle(editor: WordEditor, styleId: string): void {
    const table = getTableAtCursor(currentText(editor.document))
    if (table instanceof Table) change(editor.document, () => tableStyle.set(table, styleId))
  },

  zyl_addTableRows(editor: WordEditor, side: TableSide, count = 1): void {
    change(editor.document, () => addRows(currentText(editor.document), side, count))
  },

  zyl_addTableColumns(editor: WordEditor, side: TableSide, count = 1): void {
    change(editor.document, () => addColumns(currentText(editor.document), side, count))
  },

  zyl_removeTable(editor: WordEditor): void {
    change(editor.document, () => removeTable(currentText(editor.document)))
  },
}

const selectionCommands = {
  zyl_selectTablePart(editor: WordEditor, part: c_oZylTableSelectionType): void {
    if (selectTablePart(currentText(editor.document), part)) request(editor.document, ActionFlag.All)
  },
}

registerCommands(WordEditor, 'edit', tableCommands)
registerCommands(WordEditor, 'none', selectionCommands)
declare module './word-editor' {
  interface WordEditor
    extends RestrictedCommandMethods<typeof tableCommands>, RestrictedCommandMethods<typeof selectionCommands> {}
}
