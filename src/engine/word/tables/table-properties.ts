import type { Fields } from '../../common/base/records/records'
import { shadingOf, type ColorValue } from '../blocks/text-properties'
import { CDrawingPositionH, DrawingAlignH, DrawingRelationH } from '../text/floating/drawing-position'
import { CDocColor } from '../text/props/doc-color'
import { Jc } from '../text/props/paragraph-props'
import { BorderValue, CBorder, noBorder } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { setCellLines, type CellLine } from './cell-lines'
import { cellFields, rowFields } from './row-cell-changes'
import { meantCells } from './selected-cells'
import type { Table } from './table'
import { tableFields, tableInline, tableLook, tablePositionH } from './table-changes'
import { getTableProps } from './table-formatting'
import type { CTableLook } from './table-look'
import { changeCell, changeRow, changeTable as changeTableProps, setTableDistances } from './table-setters'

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
export const tableProperties = {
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
export type TablePropertyValue = Parameters<(typeof tableProperties)[TableProperty]>[1]

/** Changes the table, or its selected cells, as the screens ask for it. Part of a step. */
export function setTableProperty(table: Table, name: TableProperty, value: TablePropertyValue): void {
  const set: (table: Table, value: never) => void = tableProperties[name]
  Reflect.apply(set, undefined, [table, value])
}

/** Whether the table shows that part of its style. Part of a step. */
export function setTableLook(table: Table, part: TableLookPart, isOn: boolean): void {
  const look = table.look.copy()
  look[part] = isOn
  tableLook.set(table, look)
}
