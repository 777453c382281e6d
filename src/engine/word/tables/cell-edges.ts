import type { Bounds } from '../text/layout/layout-records'
import { MeasureType, noBorder, type CBorder, type CTableMeasure } from '../text/props/shading-border-measure'
import type { CDocTableCell } from './table-cell'
import { getCellProps, getRowProps, getTableProps } from './table-formatting'
import type { CDocTableRow } from './table-row'
import { startOf } from './table-structure'

export const Side = { Top: 0, Right: 1, Bottom: 2, Left: 3 } as const
export type Side = (typeof Side)[keyof typeof Side]
export const sideNames = ['Top', 'Right', 'Bottom', 'Left'] as const

/** Returns a length from a file, in mm, or undefined if it isn't a valid length. */
export function validLength(length: number | null | undefined): number | undefined {
  return typeof length === 'number' && length >= 0 && length < Infinity ? length : undefined
}

/** Returns the length of a measure, in mm, or undefined if it has a different unit or no valid value. */
export function lengthOf(measure: Readonly<CTableMeasure> | undefined): number | undefined {
  return measure?.Type === MeasureType.Mm ? validLength(measure.W) : undefined
}

export function borderWidth(border: Readonly<CBorder> | undefined): number {
  return border?.hasLine ? (validLength(border.Size) ?? 0) : 0
}

/** Returns the space between the cells of a row, in mm, or undefined if there is none. */
export function getCellSpacing(row: CDocTableRow): number | undefined {
  const { table } = row
  const ofRow = validLength(row.pr.TableCellSpacing ?? getRowProps(row).TableCellSpacing)
  const spacing = ofRow ?? (table && validLength(getTableProps(table).TableCellSpacing))
  return spacing || undefined
}

/**
 * Returns the border set on the cell itself, which can be "none". Merged cells use the border of the first one if they
 * have none.
 */
export function ownBorder(cell: CDocTableCell, side: Side): Readonly<CBorder> | undefined {
  return cell.pr.TableCellBorders[sideNames[side]] ?? startOf(cell).pr.TableCellBorders[sideNames[side]]
}

/** Returns the border on a side of the cell: its own, or else the one that the table defines for that place. */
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

/**
 * Returns the distances between the text and the edges of the cell, in mm. In a text document, all cells of a row share
 * the largest top margin, unless `isOwnOnly` is set.
 */
export function getMargins(cell: CDocTableCell, isOwnOnly = false): Bounds {
  const { table, row } = cell
  const margins = ownMargins(cell)
  if (isOwnOnly || table?.presentation === true) return margins
  let { top } = margins
  for (const other of row?.cells ?? []) top = Math.max(top, ownMargins(other).top)
  return top === margins.top ? margins : { ...margins, top }
}

/**
 * Returns the cell's own margins. They are cached until the table's formatting changes, because layout needs them very
 * often.
 */
function ownMargins(cell: CDocTableCell): Bounds {
  const { table } = cell
  const version = table?.layout.version
  if (cell.margins && cell.marginsVersion === version) return cell.margins
  const ofCell = getCellProps(cell).TableCellMar
  const ofTable = table && getTableProps(table).TableCellMar
  const margin = (side: 'Left' | 'Top' | 'Right' | 'Bottom'): number =>
    lengthOf(ofCell?.[side]) ?? lengthOf(ofTable?.[side]) ?? 0
  const margins = { left: margin('Left'), top: margin('Top'), right: margin('Right'), bottom: margin('Bottom') }
  cell.margins = margins
  cell.marginsVersion = version
  return margins
}

/** Returns the widths of margin and border on both sides of the text, in mm, without the space between cells. */
export function getSideFrame(cell: CDocTableCell): { readonly left: number; readonly right: number } {
  const { left, right } = getMargins(cell, true)
  const hasSpacing = cell.row !== undefined && getCellSpacing(cell.row) !== undefined
  const [leftBorder, rightBorder] = [borderWidth(getBorder(cell, Side.Left)), borderWidth(getBorder(cell, Side.Right))]
  if (hasSpacing) return { left: left + leftBorder, right: right + rightBorder }
  return { left: Math.max(left, leftBorder / 2), right: Math.max(right, rightBorder / 2) }
}

/** Positions of the left and right edges of a cell, in mm from the left edge of the table. */
interface CellMetrics {
  /** Index of the first grid column that the cell covers. */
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
