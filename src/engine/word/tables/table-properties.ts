import type { Fields } from '../../common/base/records/records'
import { shadingOf, type ColorValue } from '../blocks/text-properties'
import { CDrawingPositionH, DrawingAlignH, DrawingRelationH } from '../text/floating/drawing-position'
import { CDocColor } from '../text/props/doc-color'
import { Jc } from '../text/props/paragraph-props'
import { BorderValue, CBorder, noBorder } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { setCellLines, type CellLine } from './cell-lines'
import { cellFields, rowFields } from './row-cell-changes'
import { targetCells } from './selected-cells'
import type { Table } from './table'
import { tableFields, tableInline, tableLook, tablePositionH } from './table-changes'
import { getTableProps } from './table-formatting'
import type { CTableLook } from './table-look'
import { changeCell, changeRow, changeTable as changeTableProps, setTableDistances } from './table-setters'

export type TableLookPart = keyof Fields<typeof CTableLook.rows>

/** Lines to draw, or to remove if `color` is null. */
interface TableLines {
  readonly lines: readonly CellLine[]
  readonly color: ColorValue
  /** Line width in mm. */
  readonly width: number
}

/** Distance between a floating table and the text on both sides of it, in mm. */
const distanceOfText = 3.2

const { left, center, right } = DrawingAlignH

/** Horizontal positions of a floating table in its column, by the alignment of the table. */
export const floatingAlignments: readonly (readonly [Jc, place: number])[] = [
  [Jc.Left, left],
  [Jc.Center, center],
  [Jc.Right, right],
]

function alignFloating(table: Table): void {
  const { Jc: tableAlignment } = getTableProps(table)
  const [, Value] = floatingAlignments.find(([alignment]) => alignment === tableAlignment) ?? [Jc.Left, left]
  tablePositionH.set(table, new CDrawingPositionH({ RelativeFrom: DrawingRelationH.column, Align: true, Value }))
}

/** Table properties that the app's screens can change, by their names in `zyl_setTableProperty`. */
export const tableProperties = {
  alignment(table: Table, alignment: Jc): void {
    changeTableProps(table, () => tableFields.Jc.set(table, alignment))
    if (!table.isInline) alignFloating(table)
  },
  /** Sets whether columns are as wide as their text requires. */
  fitsContent: (table: Table, isOn: boolean): void =>
    changeTableProps(table, () => tableFields.TableLayout.set(table, isOn ? TableLayout.AutoFit : TableLayout.Fixed)),
  /**
   * Sets whether the first row is repeated at the top of each page. Selected rows directly below it are included if it
   * is selected, too. All other rows are no longer repeated.
   */
  repeatsHeading(table: Table, isOn: boolean): void {
    const selected = new Set(targetCells(table).map(cell => cell.row?.index))
    const last = table.rows.findIndex(row => !selected.has(row.index))
    const count = Math.max(last < 0 ? table.rows.length : last, 1)
    for (const row of table.rows) changeRow(row, () => rowFields.TableHeader.set(row, isOn && row.index < count))
  },
  /** Sets the background of the selected cells; null removes it. */
  background(table: Table, color: ColorValue): void {
    const shading = shadingOf(color)
    for (const cell of targetCells(table)) changeCell(cell, () => cellFields.Shd.set(cell, shading))
  },
  /** Sets borders of the selected cells. */
  borders(table: Table, { lines, color, width }: TableLines): void {
    const [r, g, b] = color ?? [0, 0, 0]
    const Color = new CDocColor({ r, g, b })
    setCellLines(table, lines, color ? new CBorder({ Value: BorderValue.Single, Size: width, Color }) : noBorder)
  },
  /** Sets whether text flows around the table. */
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

/** Sets a property of the table, or of its selected cells, by its name. Must be called inside an undo step. */
export function setTableProperty(table: Table, name: TableProperty, value: TablePropertyValue): void {
  const set: (table: Table, value: never) => void = tableProperties[name]
  Reflect.apply(set, undefined, [table, value])
}

/** Sets whether the table shows a part of its style. Must be called inside an undo step. */
export function setTableLook(table: Table, part: TableLookPart, isOn: boolean): void {
  const look = table.look.copy()
  look[part] = isOn
  tableLook.set(table, look)
}
