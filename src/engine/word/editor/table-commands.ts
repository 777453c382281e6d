import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  addColumns,
  removeTable,
  selectTablePart,
  type c_oZylTableSelectionType,
  type TableSide,
} from '../blocks/container-table-commands'
import { getTableAtCursor } from '../blocks/property-queries'
import { ActionFlag, request, runAction } from '../document/actions'
import { isRemovalRefused } from '../document/control-rights'
import { addTableRows, changeTable } from '../document/commands/table-steps'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { addInlineTable } from '../document/inline-table'
import { currentText } from '../document/position-types'
import { hasSelection } from '../document/selected-texts'
import { Table } from '../tables/table'
import { convertTableToText, frameFor, type TableToTextSettings } from '../tables/table-to-text'
import { mergeSelectedCells, splitSelectedCells } from '../tables/merge-and-split'
import { cellsInSelected, removeColumns, removeRows } from '../tables/rows-and-columns'
import { targetCells } from '../tables/selected-cells'
import { tableStyle } from '../tables/table-changes'
import { distributeRows } from '../tables/table-sizes'
import { ownCells } from '../tables/table-structure'
import {
  setTableLook,
  setTableProperty,
  type TableLookPart,
  type TableProperty,
  type TablePropertyValue,
} from '../tables/table-properties'
import { addDefaultTableStyle } from '../text/styles/default-table-styles'
import { WordEditor } from './word-editor'

/**
 * Removes the selected rows or columns, or the table if nothing else would be left of it. Refuses if a content control
 * would go that can't be deleted.
 */
function removePart(editor: WordEditor, part: 'rows' | 'columns' | 'table'): void {
  const { document } = editor
  const table = getTableAtCursor(currentText(document))
  if (!(table instanceof Table)) return
  // More goes than the selected text, so it isn't enough that only this text may be changed.
  const isAllowed = editor.permits('edit', LockCheckKind.CheckContent)
  const cells = part === 'table' ? ownCells(table) : cellsInSelected(table, part)
  if (!isAllowed || isRemovalRefused(table, cells)) return editor.refuse()
  // Selected text that can't be changed may still be removed with its cell.
  const action = hasSelection(document) ? DocumentAction.Remove : DocumentAction.ChangeTable
  const remove = (): void => {
    const isDone = part === 'rows' ? removeRows(table) : part === 'columns' && removeColumns(table)
    if (!isDone) removeTable(currentText(document))
  }
  runAction(document, action, remove, { cells })
}

function setStyle({ styles }: Document, table: Table, name: string): void {
  const id = styles.findIdByName(name) ?? addDefaultTableStyle(styles, name)?.id
  if (id !== undefined) tableStyle.set(table, id)
}

/** Commands for the table with the cursor, or for its selected cells. */
const tableCommands = {
  /**
   * Inserts a table at the cursor. `styleName` is the name of a style preview. Without it, the table has lines around
   * all cells.
   */
  zyl_addTable(editor: WordEditor, columns: number, rows: number, styleName?: string): void {
    const { document } = editor
    runAction(document, DocumentAction.InsertTable, () => {
      const table = addInlineTable(document, columns, rows)
      if (table instanceof Table && styleName !== undefined) setStyle(document, table, styleName)
    })
  },

  zyl_setTableStyle(editor: WordEditor, name: string): void {
    const { document } = editor
    changeTable(document, table => setStyle(document, table, name))
  },

  zyl_addTableRows(editor: WordEditor, side: TableSide, count = 1): void {
    addTableRows(editor.document, side, count)
  },

  zyl_addTableColumns(editor: WordEditor, side: TableSide, count = 1): void {
    const { document } = editor
    const add = (): unknown => addColumns(currentText(document), side, count)
    changeTable(document, add, table => cellsInSelected(table, 'columns'))
  },

  zyl_removeTable(editor: WordEditor): void {
    removePart(editor, 'table')
  },

  /** Converts the table, or only its selected rows, to text. */
  zyl_convertTableToText(editor: WordEditor, settings: TableToTextSettings): void {
    changeTable(editor.document, table =>
      convertTableToText(table, settings, table.isFloating ? frameFor(table) : undefined),
    )
  },

  /** Removes the selected rows. If no row is left, the table is removed. */
  zyl_removeTableRows(editor: WordEditor): void {
    removePart(editor, 'rows')
  },

  /** Removes the selected columns. If no column is left, the table is removed. */
  zyl_removeTableColumns(editor: WordEditor): void {
    removePart(editor, 'columns')
  },

  zyl_mergeTableCells(editor: WordEditor): void {
    changeTable(editor.document, mergeSelectedCells, targetCells)
  },

  zyl_splitTableCell(editor: WordEditor, columns: number, rows: number): void {
    changeTable(editor.document, table => splitSelectedCells(table, columns, rows), targetCells)
  },

  /** Gives the selected rows, or all of them, the same height. */
  zyl_distributeTableRows(editor: WordEditor): void {
    changeTable(editor.document, distributeRows)
  },

  /** Sets whether the table shows a part of its style, such as the header row. */
  zyl_setTableLook(editor: WordEditor, part: TableLookPart, isOn: boolean): void {
    changeTable(editor.document, table => setTableLook(table, part, isOn))
  },

  zyl_setTableProperty(editor: WordEditor, name: TableProperty, value: TablePropertyValue): void {
    changeTable(editor.document, table => setTableProperty(table, name, value), targetCells)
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
    extends RestrictedCommandMethods<typeof tableCommands>, CommandMethods<typeof selectionCommands> {}
}
