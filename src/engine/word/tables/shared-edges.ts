import type { CBorder } from '../text/props/shading-border-measure'
import { borderWidth, getBorder, getCellSpacing, ownBorder, Side } from './cell-edges'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { getTableProps } from './table-formatting'
import type { CDocTableRow } from './table-row'
import { startOf } from './table-structure'

/** A part of the edge between two rows, from one grid column to another. */
interface EdgePiece {
  readonly from: number
  readonly to: number
  readonly border: Readonly<CBorder>
}

/**
 * Returns the border that is drawn where two cells meet. A border set on a cell itself takes precedence over an
 * inherited one.
 */
export function meetingBorder(
  table: Table,
  a: CDocTableCell | undefined,
  sideOfA: Side,
  b: CDocTableCell | undefined,
  sideOfB: Side,
): Readonly<CBorder> | undefined {
  if (!a || !b) return a ? getBorder(a, sideOfA) : b && getBorder(b, sideOfB)
  const [ownA, ownB] = [ownBorder(a, sideOfA), ownBorder(b, sideOfB)]
  if (ownA !== undefined && ownB === undefined) return ownA
  if (ownB !== undefined && ownA === undefined) return ownB
  return chooseWinningBorder(table, getBorder(a, sideOfA), getBorder(b, sideOfB))
}

/**
 * Returns the lines between two rows, or above the first or below the last row of a page. The rows must have no space
 * between cells.
 */
export function edgeBetween(
  table: Table,
  above: CDocTableRow | undefined,
  below: CDocTableRow | undefined,
): readonly EdgePiece[] {
  const pieces: EdgePiece[] = []
  const [upper, lower] = [above?.cells ?? [], below?.cells ?? []]
  let [i, j] = [0, 0]
  let column = Math.min(upper[0]?.column ?? Infinity, lower[0]?.column ?? Infinity)
  while (i < upper.length || j < lower.length) {
    const [a, b] = [upper[i], lower[j]]
    const isOverA = a !== undefined && a.column <= column
    const isOverB = b !== undefined && b.column <= column
    const end = Math.min(
      a ? (isOverA ? a.column + a.span : a.column) : Infinity,
      b ? (isOverB ? b.column + b.span : b.column) : Infinity,
    )
    const isMerged = isOverA && isOverB && b.start !== undefined && startOf(a) === b.start
    const border = isMerged
      ? undefined
      : meetingBorder(table, isOverA ? a : undefined, Side.Bottom, isOverB ? b : undefined, Side.Top)
    if (border?.hasLine) pieces.push({ from: column, to: end, border })
    column = end
    if (isOverA && a.column + a.span <= end) i++
    if (isOverB && b.column + b.span <= end) j++
  }
  return pieces
}

/** Returns the width of the widest line at the top of a row, in mm. `above` is the previous row on the same page. */
export function widestTopBorder(table: Table, above: CDocTableRow | undefined, row: CDocTableRow): number {
  if (areSpaced(row)) return Math.max(0, ...row.cells.map(cell => borderWidth(getBorder(cell, Side.Top))))
  return widest(edgeBetween(table, above && !areSpaced(above) ? above : undefined, row))
}

/**
 * Returns the height that a row needs for the lines below it, in mm, if it is the last one on a page. With space
 * between cells, this is the table's border and the half of that space that isn't part of the row's height. It is 0 for
 * the last row of such a table, whose height includes them.
 */
export function roomAtPartEnd(table: Table, row: CDocTableRow): number {
  const spacing = getCellSpacing(row)
  if (spacing === undefined) return widest(edgeBetween(table, row, undefined))
  return row.next ? spacing / 2 + borderWidth(getTableProps(table).TableBorders.Bottom) : 0
}

function widest(pieces: readonly EdgePiece[]): number {
  let width = 0
  for (const { border } of pieces) width = Math.max(width, borderWidth(border))
  return width
}

export function areSpaced(row: CDocTableRow): boolean {
  return getCellSpacing(row) !== undefined
}

interface BorderPreference {
  readonly prefersA?: boolean
  readonly prefersB?: boolean
  /**
   * Whether border `a` may be drawn. Only used for tables on slides, where a border that isn't allowed gives way to the
   * other.
   */
  readonly allowsA?: boolean
  /** Whether border `b` may be drawn, also for tables on slides only. */
  readonly allowsB?: boolean
}

type Border = Readonly<CBorder> | undefined

/**
 * Returns which of two borders that meet is drawn: the preferred one, or else the wider one, or the darker one if both
 * are equally wide.
 */
export function chooseWinningBorder(
  { presentation }: Pick<Table, 'presentation'>,
  a: Border,
  b: Border,
  { prefersA = false, prefersB = false, allowsA = true, allowsB = true }: BorderPreference = {},
): Border {
  if (prefersB) return b
  if (prefersA) return a
  if (!a?.hasLine) return b ?? a
  if (!b?.hasLine) return a
  if (presentation && !allowsA) return b
  if (presentation && !allowsB) return a
  const [widthA, widthB] = [borderWidth(a), borderWidth(b)]
  if (widthA !== widthB) return widthA > widthB ? a : b
  const [ofA, ofB] = [brightness(a), brightness(b)]
  const decisive = ofA.findIndex((value, i) => value !== ofB[i])
  return decisive < 0 || ofA[decisive]! < ofB[decisive]! ? a : b
}

/** Returns measures of a border's brightness, the most important one first. */
function brightness({ Color: color }: Readonly<CBorder>): readonly number[] {
  const { r = 0, g = 0, b = 0 } = color ?? {}
  return [r + b + 2 * g, b + 2 * g, g]
}
