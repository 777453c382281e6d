import { setTableFrameProps } from '../../common/drawing/control/commands/table-frame-props'
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  addColumns,
  addRows,
  selectTablePart,
  type c_oZylTableSelectionType,
  type TableSide,
} from '../../word/blocks/container-table-commands'
import { mergeSelectedCells, splitSelectedCells } from '../../word/tables/merge-and-split'
import { removeColumns, removeRows } from '../../word/tables/rows-and-columns'
import { tableStyle } from '../../word/tables/table-changes'
import {
  setTableLook,
  type TableLookPart,
  type TableProperty,
  type TablePropertyValue,
} from '../../word/tables/table-properties'
import { distributeRows } from '../../word/tables/table-sizes'
import { changeTable, findTableText, insertTable } from '../model/commands/slide-tables'
import { updateInterface } from '../model/interface-state'
import { findOrAddTableStyle } from '../model/offered-table-styles'
import { PresentationEditor } from './presentation-editor'

/**
 * Table properties that can be changed on slides. The others are ignored, because the frame sets the position of a
 * table and its columns keep their widths.
 */
const propertiesOnSlides: ReadonlySet<TableProperty> = new Set(['background', 'borders'])

/** Commands that add a table, or change the table with the cursor, its selected cells, or the only selected table. */
const commands = {
  zyl_addTable(editor: PresentationEditor, columns: number, rows: number, styleName?: string): void {
    const { presentation } = editor
    insertTable(presentation, columns, rows, () =>
      styleName === undefined ? undefined : findOrAddTableStyle(presentation.tableStyles, styleName),
    )
  },

  zyl_setTableStyle(editor: PresentationEditor, name: string): void {
    const { presentation } = editor
    changeTable(presentation, table => {
      const id = findOrAddTableStyle(presentation.tableStyles, name)
      if (id !== undefined) tableStyle.set(table, id)
    })
  },

  zyl_addTableRows(editor: PresentationEditor, side: TableSide, count = 1): void {
    changeTable(editor.presentation, (_table, text) => void addRows(text, side, count))
  },

  zyl_addTableColumns(editor: PresentationEditor, side: TableSide, count = 1): void {
    changeTable(editor.presentation, (_table, text) => void addColumns(text, side, count))
  },

  zyl_removeTable(editor: PresentationEditor): void {
    changeTable(editor.presentation, () => false)
  },

  /** Removes the selected rows. Removing all rows also removes the table. */
  zyl_removeTableRows(editor: PresentationEditor): void {
    changeTable(editor.presentation, removeRows)
  },

  zyl_removeTableColumns(editor: PresentationEditor): void {
    changeTable(editor.presentation, removeColumns)
  },

  zyl_mergeTableCells(editor: PresentationEditor): void {
    changeTable(editor.presentation, table => void mergeSelectedCells(table), { selectsAll: true })
  },

  zyl_splitTableCell(editor: PresentationEditor, columns: number, rows: number): void {
    changeTable(editor.presentation, table => void splitSelectedCells(table, columns, rows))
  },

  /** Gives the selected rows, or all of them, the same height. */
  zyl_distributeTableRows(editor: PresentationEditor): void {
    changeTable(editor.presentation, table => void distributeRows(table))
  },

  /** Turns the special formatting of a part of the table on or off, for example that of the first column. */
  zyl_setTableLook(editor: PresentationEditor, part: TableLookPart, isOn: boolean): void {
    changeTable(editor.presentation, table => setTableLook(table, part, isOn))
  },

  zyl_setTableProperty(editor: PresentationEditor, name: TableProperty, value: TablePropertyValue): void {
    const { drawings } = editor
    if (drawings && propertiesOnSlides.has(name)) setTableFrameProps(drawings, { properties: { [name]: value } })
  },
}

const selectionCommands = {
  zyl_selectTablePart(editor: PresentationEditor, part: c_oZylTableSelectionType): void {
    const text = findTableText(editor.presentation)
    if (text && selectTablePart(text, part)) updateInterface(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'edit', commands)
registerCommands(PresentationEditor, 'none', selectionCommands)
declare module './presentation-editor' {
  interface PresentationEditor
    extends RestrictedCommandMethods<typeof commands>, CommandMethods<typeof selectionCommands> {}
}
