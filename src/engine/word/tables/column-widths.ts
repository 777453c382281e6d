import type { ContentWidth } from '../text/paragraph/content-bounds'
import { MeasureType } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { isNear, positionTolerance } from '../text/props/text-constants'
import { borderWidth, getBorder, getCellSpacing, getMargins, lengthOf, Side, validLength } from './cell-edges'
import { getMinMaxWidth, statedWidth } from './cell-widths'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { getTableProps } from './table-formatting'
import type { CDocTableRow } from './table-row'
import { columnsBefore, updateStructure } from './table-structure'

/** The horizontal room that is available for a table, in mm. */
export interface TableRoom {
  readonly width: number
  /** The width to which widths in per cent refer. */
  readonly base: number
  /**
   * How far the table may extend beyond the text, on both sides together. This is only possible in older documents: see
   * `getLeftEdgeShift`.
   */
  readonly beyond: number
}

/** What the width of a table depends on, even if it is wider than the room. */
export type WidthBase = Omit<TableRoom, 'width'>

/**
 * Widths from which the columns are computed, in mm. There are four for each column: its margins and borders, its
 * narrowest content, its minimum with stated widths, and its maximum. Each is at least as large as the one before.
 */
type Bounds = readonly [number[], number[], number[], number[]]

/** Widths that a cell, or the empty space before or after a row, requires of its columns. */
interface Claim {
  readonly column: number
  readonly span: number
  readonly widths: readonly number[]
  /** Width of margins and borders in the first and in the last column. */
  readonly edges: readonly [left: number, right: number]
  readonly isStated: boolean
}

/** Bounds of all columns. They are kept as long as only text changes. */
export interface ColumnBounds {
  readonly bounds: Bounds
  readonly base: number
  /** Bounds that follow from cells of one column, before cells with several columns are added. */
  readonly ofSingle: Bounds
  /** Indexes of the levels in `bounds` between which the grid lies. */
  usedLevels: readonly number[]
  /** Whether the levels that the grid doesn't use may be out of date. */
  isRough: boolean
}

/**
 * Computes the width of every column, in mm. The result is kept beside the stored grid, which doesn't change: opening a
 * document changes nothing in it.
 */
export function computeGrid(table: Table, room: TableRoom): readonly number[] {
  updateStructure(table)
  if (getTableProps(table).TableLayout === TableLayout.Fixed) return fixedGrid(table, room)
  return fittingGrid(table, getColumnBounds(table, room.base), room)
}

/** Returns the stored column widths, in mm. There is one for each column, and 0 if none is stored. */
function storedWidths({ grid, layout }: Table): number[] {
  return Array.from({ length: layout.columnCount }, (_, i) => validLength(grid[i]) ?? 0)
}

/** Computes column widths that follow the content. */
function fittingGrid(table: Table, known: ColumnBounds, room: TableRoom): readonly number[] {
  const { bounds } = known
  const sums = bounds.map(sum)
  const ownWidth = targetWidth(table, room)
  const target = Math.max(ownWidth ?? Math.min(sums[3]!, room.width), Math.min(sums[1]!, room.width))
  const [lowest, , , highest] = bounds
  known.usedLevels = allLevels
  if (target <= sums[0]!) return lowest
  const upper = sums.findIndex(total => total >= target)
  if (upper > 0) {
    const [from, to] = [bounds[upper - 1]!, bounds[upper]!]
    const share = (target - sums[upper - 1]!) / (sums[upper]! - sums[upper - 1]!)
    if (sums[upper]! - target < positionTolerance) {
      // Without a width of its own, the table becomes wider with its largest content.
      known.usedLevels = ownWidth === undefined ? [upper, 3] : [upper]
      return to
    }
    return from.map((width, i) => width + (to[i]! - width) * share)
  }
  const { stated } = table.layout
  const isFree = highest.map((_, i) => !stated.has(i))
  const grows = isFree.includes(true) ? isFree : highest.map(() => true)
  return spread(highest, target - sums[3]!, grows, highest)
}

/** Returns the width set for the table, in mm, or undefined. */
function targetWidth(table: Table, room: WidthBase): number | undefined {
  const { TableW: width } = getTableProps(table)
  if (width?.Type !== MeasureType.Pct) return lengthOf(width) || undefined
  const share = validLength(width.W)
  return share ? ((room.base + room.beyond) * share) / 100 : undefined
}

export function sum(widths: readonly number[]): number {
  return widths.reduce((total, width) => total + width, 0)
}

/** Distributes `more` among the widths for which `grows` is true, in proportion to `weights`. */
function spread(
  widths: readonly number[],
  more: number,
  grows: readonly boolean[],
  weights: readonly number[],
): readonly number[] {
  const total = weights.reduce((all, weight, i) => (grows[i] ? all + weight : all), 0)
  const count = grows.filter(Boolean).length
  return widths.map((width, i) =>
    grows[i] ? width + (total > positionTolerance ? (more * weights[i]!) / total : more / count) : width,
  )
}

/** Indexes of all levels of `Bounds`. */
const allLevels: readonly number[] = [0, 1, 2, 3]

/** Whether the grid is still valid: only text has changed since it was computed, and none of it affects the columns. */
export function keepsGrid({ layout }: Table): boolean {
  const { bounds: known, unmeasured } = layout
  if (!known || ![...unmeasured].every(cell => keepsBounds(cell, known))) {
    layout.bounds = undefined
    return false
  }
  if (unmeasured.size > 0 && known.usedLevels !== allLevels) known.isRough = true
  unmeasured.clear()
  return true
}

export function getColumnBounds(table: Table, base: number): ColumnBounds {
  const { layout } = table
  const { bounds: known } = layout
  if (known?.base === base && keepsGrid(table) && !known.isRough) return known
  layout.unmeasured.clear()
  const claims = table.rows.flatMap(row => claimsOf(row, base))
  const count = layout.columnCount
  const bounds: Bounds = [filled(count), filled(count), filled(count), filled(count)]
  const stated = new Set<number>()
  const isSet = Array.from({ length: count }, () => false)
  const wide = claims.filter(({ span }) => span > 1).toSorted((a, b) => a.span - b.span)
  for (const claim of claims) {
    if (claim.span > 1) continue
    const { column } = claim
    isSet[column] = true
    if (claim.isStated) stated.add(column)
    bounds.forEach((widths, level) => (widths[column] = Math.max(widths[column]!, claim.widths[level]!)))
  }
  for (const i of stated) bounds[3][i] = Math.min(bounds[3][i]!, Math.max(bounds[2][i]!, bounds[1][i]!))
  const ofSingle: Bounds = [[...bounds[0]], [...bounds[1]], [...bounds[2]], [...bounds[3]]]
  const weights = storedWidths(table)
  for (const claim of wide) claimSeveral(claim, bounds, weights, isSet, stated)
  for (let i = 0; i < count; i++) {
    for (let level = 1; level < bounds.length; level++) {
      bounds[level]![i] = Math.max(bounds[level]![i]!, bounds[level - 1]![i]!)
    }
    if (stated.has(i)) bounds[3][i] = bounds[2][i]!
  }
  layout.stated = stated
  return (layout.bounds = { bounds, base, ofSingle, usedLevels: allLevels, isRough: false })
}

/** Whether the changed text of a cell leaves all column bounds that the grid uses as they are. */
function keepsBounds(cell: CDocTableCell, { ofSingle, base, usedLevels }: ColumnBounds): boolean {
  const { column, span, widths: before } = cell
  if (span > 1 || !before) return false
  const old = claimOf(cell, base, before)
  const now = claimOf(cell, base)
  const isStated = cell.table?.layout.stated.has(column)
  return usedLevels.every(used => {
    // A column with a stated width is never wider than its minimum.
    const level = used === 3 && isStated ? 2 : used
    const [was, is, bound] = [old.widths[level]!, now.widths[level]!, ofSingle[level]![column]!]
    return isNear(was, is) || Math.max(was, is) < bound - positionTolerance
  })
}

function filled(count: number): number[] {
  return Array.from({ length: count }, () => 0)
}

/**
 * Widens the columns under a cell if together they are too narrow for it. Only columns that no cell has set yet are
 * widened, if there are any.
 */
function claimSeveral(
  { column, span, widths, edges, isStated }: Claim,
  bounds: Bounds,
  weights: readonly number[],
  isSet: boolean[],
  stated: Set<number>,
): void {
  const end = Math.min(column + span, isSet.length)
  const free = isSet.slice(column, end).map(isTaken => !isTaken)
  const grows = free.includes(true) ? free : free.map(() => true)
  const [lowest, ...others] = bounds
  lowest[column] = Math.max(lowest[column]!, edges[0])
  lowest[end - 1] = Math.max(lowest[end - 1]!, edges[1])
  others.forEach((all, i) => {
    const coveredWidths = all.slice(column, end)
    const lack = widths[i + 1]! - sum(coveredWidths)
    if (lack <= 0) return
    spread(coveredWidths, lack, grows, weights.slice(column, end)).forEach((width, c) => (all[column + c] = width))
  })
  for (let i = column; i < end; i++) {
    if (isStated && !isSet[i]) stated.add(i)
    isSet[i] = true
  }
}

function claimsOf(row: CDocTableRow, base: number): readonly Claim[] {
  const claims: Claim[] = row.cells.map(cell => claimOf(cell, base))
  const before = columnsBefore(row)
  const last = row.cells.at(-1)
  const behind = last ? last.column + last.span : before
  const { count: countAfter, width: widthAfter } = row.getAfter()
  for (const [column, span, stated] of [
    [0, before, lengthOf(row.getBefore().width)],
    [behind, Math.min(countAfter, (row.table?.layout.columnCount ?? 0) - behind), lengthOf(widthAfter)],
  ] as const) {
    if (span > 0)
      claims.push({ column, span, widths: [0, 0, stated ?? 0, stated ?? 0], edges: [0, 0], isStated: !!stated })
  }
  return claims
}

function claimOf(cell: CDocTableCell, base: number, text?: ContentWidth): Claim {
  const { minimumContent, minimum, maximum } = getMinMaxWidth(cell, false, base, text)
  const spacing = spacingBeside(cell)
  const [left, right] = edgeRooms(cell)
  const widths = [left + right, minimumContent + spacing, minimum + spacing, maximum + spacing]
  return {
    column: cell.column,
    span: cell.span,
    widths,
    edges: [left, right],
    isStated: statedWidth(cell, base) !== undefined,
  }
}

/** Returns the space on both sides of a cell, in mm. A stated width includes it. */
function spacingBeside(cell: CDocTableCell): number {
  const spacing = (cell.row && getCellSpacing(cell.row)) ?? 0
  return (cell.index === 0 ? spacing : spacing / 2) + (cell.isLastCellOfRow() ? spacing : spacing / 2)
}

/** Returns the widths of margin and border on the left and on the right of the text, in mm. */
function edgeRooms(cell: CDocTableCell): readonly [left: number, right: number] {
  const margins = getMargins(cell, true)
  const isSpaced = cell.row !== undefined && getCellSpacing(cell.row) !== undefined
  const room = (side: Side, margin: number): number => {
    const width = borderWidth(getBorder(cell, side))
    return isSpaced ? margin + width : Math.max(margin, width / 2)
  }
  return [room(Side.Left, margins.left), room(Side.Right, margins.right)]
}

/** Returns the width, in mm, that the table has even if there is less room. It is 0 if its columns follow the content. */
export function getOwnWidth(table: Table, room: WidthBase): number {
  updateStructure(table)
  if (getTableProps(table).TableLayout === TableLayout.Fixed) return sum(fixedGrid(table, room))
  return targetWidth(table, room) ?? 0
}

/** Returns the smallest width of every column that the margins and borders of its cells allow, in mm. */
export function getMinColumnWidths(table: Table): readonly number[] {
  updateStructure(table)
  const widths = filled(table.layout.columnCount)
  for (const { cells } of table.rows) {
    for (const cell of cells) {
      const [left, right] = edgeRooms(cell)
      const { column, span } = cell
      const last = column + span - 1
      if (span === 1) widths[column] = Math.max(widths[column]!, left + right)
      else {
        widths[column] = Math.max(widths[column]!, left)
        widths[last] = Math.max(widths[last]!, right)
      }
    }
  }
  return widths
}

/** Computes column widths that ignore the content. Each cell ends where its stated width ends. */
function fixedGrid(table: Table, room: WidthBase): readonly number[] {
  const edges = [0]
  for (const width of storedWidths(table)) edges.push(edges.at(-1)! + width)
  const isPlaced = edges.map((_, i) => i === 0)
  for (const row of table.rows) {
    const before = columnsBefore(row)
    const width = before > 0 ? lengthOf(row.getBefore().width) : undefined
    if (width) placeEdge(edges, isPlaced, 0, before, width)
    for (const cell of row.cells) {
      const stated = statedWidth(cell, room.base)
      if (stated) placeEdge(edges, isPlaced, cell.column, cell.column + cell.span, stated)
    }
  }
  const widths = edges.slice(1).map((edge, i) => Math.max(edge - edges[i]!, 0))
  const target = targetWidth(table, room)
  const total = sum(widths)
  const isShare = getTableProps(table).TableW?.Type === MeasureType.Pct
  if (!target || total < positionTolerance || (!isShare && total <= target)) return widths
  return widths.map(width => (width * target) / total)
}

/**
 * Moves the edge with index `right` so that it is `width` away from `left`. An edge that already has its place is only
 * pushed to the right. Edges without a place move along.
 */
function placeEdge(edges: number[], isPlaced: boolean[], left: number, right: number, width: number): void {
  const old = edges[right]!
  const position = edges[left]! + width
  if (isPlaced[right]) {
    if (position > old) pushFrom(edges, right, position - old)
    return
  }
  const inner = isPlaced.lastIndexOf(true, right - 1)
  const next = isPlaced.indexOf(true, right + 1)
  const edge = Math.max(position, edges[inner]!)
  const base = edges[inner]!
  for (let i = inner + 1; i < right; i++) {
    edges[i] = old > base ? base + ((edges[i]! - base) * (edge - base)) / (old - base) : edge
  }
  const end = next < 0 ? edges.length : next
  if (next >= 0 && edge > edges[next]!) pushFrom(edges, next, edge - edges[next]!)
  for (let i = right + 1; i < end; i++) {
    edges[i] = next < 0 ? edges[i]! + edge - old : Math.min(edges[i]! + edge - old, edges[next]!)
  }
  edges[right] = edge
  isPlaced[right] = true
}

function pushFrom(edges: number[], first: number, distance: number): void {
  for (let i = first; i < edges.length; i++) edges[i]! += distance
}
