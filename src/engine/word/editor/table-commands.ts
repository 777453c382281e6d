import type { Fields } from '../../common/base/records/records'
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
import { setCellLines, type CellLine } from '../tables/cell-lines'
import { Table } from '../tables/table'
import { mergeSelectedCells, splitSelectedCells } from '../tables/merge-and-split'
import { cellFields, rowFields } from '../tables/row-cell-changes'
import { removeColumns, removeRows } from '../tables/rows-and-columns'
import { meantCells } from '../tables/selected-cells'
import { tableFields, tableInline, tableLook, tablePositionH, tableStyle } from '../tables/table-changes'
import { getTableProps } from '../tables/table-formatting'
import type { CTableLook } from '../tables/table-look'
import { changeCell, changeRow, changeTable as changeTableProps, setTableDistances } from '../tables/table-setters'
import { CDocColor } from '../text/props/doc-color'
import { CDrawingPositionH, DrawingAlignH, DrawingRelationH } from '../text/floating/drawing-position'
import { Jc } from '../text/props/paragraph-props'
import { BorderValue, CBorder, noBorder } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { addDefaultTableStyle } from '../text/styles/default-table-styles'
import { shadingOf, type ColorValue } from './text-commands'
import { WordEditor } from './word-editor'

function change(document: Document, step: () => unknown): void {
  runAction(document, DocumentAction.ChangeTable, () => void step())
}

function changeTable(document: Document, step: (table: Table) => unknown): void {
  const table = getTableAtCursor(currentText(document))
  if (table instanceof Table) change(document, () => step(table))
}

function setStyle({ styles }: Document, table: Table, name: string): void {
  const id = styles.findIdByName(name) ?? addDefaultTableStyle(styles, name)?.id
  if (id !== undefined) tableStyle.set(table, id)
}

export type TableLookPart = keyof Fields<typeof CTableLook.rows>

/** Lines to draw or, without a colour, to take away. */
interface TableLines {
  readonly lines: readonly CellLine[]
  readonly color: ColorValue
  /** In mm. */
  readonly width: number
}

/** In mm, on both sides of a table with text around it. */
const distanceOfText = 3.2

const { left, center, right } = DrawingAlignH

/** Where a table with text around it stands in its column, by its alignment. */
export const floatingAlignments: readonly (readonly [Jc, place: number])[] = [
  [Jc.Left, left],
  [Jc.Center, center],
  [Jc.Right, right],
]

function alignFloating(table: Table): void {
  const { Jc: wanted } = getTableProps(table)
  const [, Value] = floatingAlignments.find(([alignment]) => alignment === wanted) ?? [Jc.Left, left]
  tablePositionH.set(table, new CDrawingPositionH({ RelativeFrom: DrawingRelationH.column, Align: true, Value }))
}

/** What the screens can change of tables, by the names of `zyl_setTableProperty`. */
const tableProperties = {
  alignment(table: Table, alignment: Jc): void {
    changeTableProps(table, () => tableFields.Jc.set(table, alignment))
    if (!table.isInline) alignFloating(table)
  },
  /** Columns are as wide as their text needs. */
  fitsContent: (table: Table, isOn: boolean): void =>
    changeTableProps(table, () => tableFields.TableLayout.set(table, isOn ? TableLayout.AutoFit : TableLayout.Fixed)),
  /** The first row stands again on top of each page, with those below it that are selected together with it. */
  repeatsHeading(table: Table, isOn: boolean): void {
    const selected = new Set(meantCells(table).map(cell => cell.row?.index))
    const last = table.rows.findIndex(row => !selected.has(row.index))
    const count = Math.max(last < 0 ? table.rows.length : last, 1)
    for (const row of table.rows) changeRow(row, () => rowFields.TableHeader.set(row, isOn && row.index < count))
  },
  /** Of the selected cells; null takes it away. */
  background(table: Table, color: ColorValue): void {
    const shading = shadingOf(color)
    for (const cell of meantCells(table)) changeCell(cell, () => cellFields.Shd.set(cell, shading))
  },
  /** Of the selected cells. */
  borders(table: Table, { lines, color, width }: TableLines): void {
    const [r, g, b] = color ?? [0, 0, 0]
    const Color = new CDocColor({ r, g, b })
    setCellLines(table, lines, color ? new CBorder({ Value: BorderValue.Single, Size: width, Color }) : noBorder)
  },
  /** Text stands beside it. */
  hasTextAround(table: Table, isOn: boolean): void {
    if (isOn === !table.isInline) return
    tableInline.set(table, !isOn)
    if (!isOn) return
    alignFloating(table)
    setTableDistances(table, distanceOfText, 0, distanceOfText, 0)
  },
}

export type TableProperty = keyof typeof tableProperties
type TablePropertyValue = Parameters<(typeof tableProperties)[TableProperty]>[1]

/** All are about the table with the cursor, or its selected cells. */
const tableCommands = {
  /** In a style of the previews; without one, it has lines around all cells. */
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
    change(editor.document, () => addRows(currentText(editor.document), side, count))
  },

  zyl_addTableColumns(editor: WordEditor, side: TableSide, count = 1): void {
    change(editor.document, () => addColumns(currentText(editor.document), side, count))
  },

  zyl_removeTable(editor: WordEditor): void {
    change(editor.document, () => removeTable(currentText(editor.document)))
  },

  /** With its last row, the table goes. */
  zyl_removeTableRows(editor: WordEditor): void {
    changeTable(editor.document, table => removeRows(table) || removeTable(currentText(editor.document)))
  },

  zyl_removeTableColumns(editor: WordEditor): void {
    changeTable(editor.document, table => removeColumns(table) || removeTable(currentText(editor.document)))
  },

  zyl_mergeTableCells(editor: WordEditor): void {
    changeTable(editor.document, mergeSelectedCells)
  },

  zyl_splitTableCell(editor: WordEditor, columns: number, rows: number): void {
    changeTable(editor.document, table => splitSelectedCells(table, columns, rows))
  },

  /** Which parts of its style the table shows. */
  zyl_setTableLook(editor: WordEditor, part: TableLookPart, isOn: boolean): void {
    changeTable(editor.document, table => {
      const look = table.look.copy()
      look[part] = isOn
      tableLook.set(table, look)
    })
  },

  zyl_setTableProperty(editor: WordEditor, name: TableProperty, value: TablePropertyValue): void {
    const set: (table: Table, value: never) => void = tableProperties[name]
    changeTable(editor.document, table => Reflect.apply(set, undefined, [table, value]))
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
