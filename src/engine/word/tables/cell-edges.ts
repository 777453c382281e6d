import type { Bounds } from '../text/layout/layout-records'
import { MeasureType, noBorder, type CBorder, type CTableMeasure } from '../text/props/shading-border-measure'
import type { CDocTableCell } from './table-cell'
import { getCellProps, getRowProps, getTableProps } from './table-formatting'
import type { CDocTableRow } from './table-row'
import { startOf } from './table-structure'

export const Side = { Top: 0, Right: 1, Bottom: 2, Left: 3 } as const
export type Side = (typeof Side)[keyof typeof Side]
export const sideNames = ['Top', 'Right', 'Bottom', 'Left'] as const

/** A length out of a file in mm: what can't be one counts as unset. */
export function validLength(length: number | null | undefined): number | undefined {
  return typeof length === 'number' && length >= 0 && length < Infinity ? length : undefined
}

/** Undefined when the measure says nothing in mm. */
export function lengthOf(measure: Readonly<CTableMeasure> | undefined): number | undefined {
  return measure?.Type === MeasureType.Mm ? validLength(measure.W) : undefined
}

export function borderWidth(border: Readonly<CBorder> | undefined): number {
  return border?.hasLine ? (validLength(border.Size) ?? 0) : 0
}

/** Between cells, in mm; undefined without space. */
export function getCellSpacing(row: CDocTableRow): number | undefined {
  const { table } = row
  const ofRow = validLength(row.pr.TableCellSpacing ?? getRowProps(row).TableCellSpacing)
  const spacing = ofRow ?? (table && validLength(getTableProps(table).TableCellSpacing))
  return spacing || undefined
}

/** The border that the cell itself has on the side, "none" too. A merged cell has those of its first one. */
export function ownBorder(cell: CDocTableCell, side: Side): Readonly<CBorder> | undefined {
  return cell.pr.TableCellBorders[sideNames[side]] ?? startOf(cell).pr.TableCellBorders[sideNames[side]]
}

/** The border of a side: the cell's, or what the table has there. */
export function getBorder(cell: CDocTableCell, side: Side): Readonly<CBorder> {
  const { table, row } = cell
  const border = ownBorder(cell, side) ?? getCellProps(cell).TableCellBorders[sideNames[side]]
  if (border || !table || !row) return border ?? noBorder
  const { TableBorders: borders } = getTableProps(table)
  const hasSpacing = getCellSpacing(row) !== undefined
  const isInside =
    hasSpacing ||
    (side === Side.Top && row.index > 0) ||
    (side === Side.Bottom && row.index < table.rows.length - 1) ||
    (side === Side.Left && cell.index > 0) ||
    (side === Side.Right && !cell.isLastCellOfRow())
  const inside = side === Side.Top || side === Side.Bottom ? borders.InsideH : borders.InsideV
  return (isInside ? inside : borders[sideNames[side]]) ?? noBorder
}

/** The distances of the text to the edges of the cell, in mm. All cells of a row in a document have the same on top. */
export function getMargins(cell: CDocTableCell, isOwnOnly = false): Bounds {
  const { table, row } = cell
  const own = ownMargins(cell)
  if (isOwnOnly || table?.presentation === true) return own
  let { top } = own
  for (const other of row?.cells ?? []) top = Math.max(top, ownMargins(other).top)
  return top === own.top ? own : { ...own, top }
}

/** Layout asks for them all the time: they are kept until the table's formatting changes. */
function ownMargins(cell: CDocTableCell): Bounds {
  const { table } = cell
  const version = table?.layout.version
  if (cell.margins && cell.marginsVersion === version) return cell.margins
  const own = getCellProps(cell).TableCellMar
  const ofTable = table && getTableProps(table).TableCellMar
  const margin = (side: 'Left' | 'Top' | 'Right' | 'Bottom'): number =>
    lengthOf(own?.[side]) ?? lengthOf(ofTable?.[side]) ?? 0
  const margins = { left: margin('Left'), top: margin('Top'), right: margin('Right'), bottom: margin('Bottom') }
  cell.margins = margins
  cell.marginsVersion = version
  return margins
}

/** What lies between the edges of the cell's columns and its text on both sides, the space between cells left out. */
export function getSideFrame(cell: CDocTableCell): { readonly left: number; readonly right: number } {
  const { left, right } = getMargins(cell, true)
  const hasSpacing = cell.row !== undefined && getCellSpacing(cell.row) !== undefined
  const [leftBorder, rightBorder] = [borderWidth(getBorder(cell, Side.Left)), borderWidth(getBorder(cell, Side.Right))]
  if (hasSpacing) return { left: left + leftBorder, right: right + rightBorder }
  return { left: Math.max(left, leftBorder / 2), right: Math.max(right, rightBorder / 2) }
}

/** Edges in mm from the left edge of the table. */
interface CellMetrics {
  /** The first column of the grid that the cell covers. */
  readonly column: number
  readonly gridLeft: number
  readonly gridRight: number
  readonly left: number
  readonly right: number
  readonly textLeft: number
  readonly textRight: number
}

export function getCellMetrics(cell: CDocTableCell): CellMetrics {
  const { column, span, row, table } = cell
  const edges = table?.layout.edges ?? []
  const gridLeft = edges[column] ?? 0
  const gridRight = edges[column + span] ?? gridLeft
  const spacing = (row && getCellSpacing(row)) ?? 0
  const left = gridLeft + (cell.index === 0 ? spacing : spacing / 2)
  const right = Math.max(gridRight - (cell.isLastCellOfRow() ? spacing : spacing / 2), left)
  const frame = getSideFrame(cell)
  const textLeft = left + frame.left
  return { column, gridLeft, gridRight, left, right, textLeft, textRight: Math.max(right - frame.right, textLeft) }
}
