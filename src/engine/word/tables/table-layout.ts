import { fontsVersion } from '../../common/libfont/fonts-version'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { RecalcResult, type Bounds } from '../text/layout/layout-records'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { ContentWidth } from '../text/paragraph/content-bounds'
import type { ElementPlacement } from '../text/paragraph/doc-element-base'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { HRule } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { isNear, positionTolerance } from '../text/props/text-constants'
import { lengthOf, validLength } from './cell-edges'
import { holdsNotes, shiftText } from './cell-layout'
import { getMinMaxWidth } from './cell-widths'
import { computeGrid, getColumnBounds, keepsGrid, type TableRoom } from './column-widths'
import { edgesOf } from './grid-edges'
import { headingRows, headingsFor, heightOf } from './heading-rows'
import type { TablePart } from './layout-state'
import { endPartBehind, limitOf, partOf, placeRow, type RowArea } from './row-layout'
import { roomAtPartEnd } from './shared-edges'
import type { Table } from './table'
import { formattingOf, getRowProps, getTableProps } from './table-formatting'
import { floatingPlace, isAtTopOfColumn, leftEdgeOn, tableRoom } from './table-placement'
import type { CDocTableRow } from './table-row'
import { startOf, updateStructure } from './table-structure'

/**
 * Lays out one part of the table. It is called for part 0 first, and then for the next parts as long as it returns
 * `NextColumn`. After a change of text, rows that haven't changed keep their layout, so that typing a letter lays out
 * only one cell.
 */
export function recalculatePart(table: Table, partIndex: number, offeredPlacement: ElementPlacement): RecalcResult {
  const { layout, rows } = table
  if (partIndex === 0) beginLayout(table, offeredPlacement)
  const placement = partIndex === 0 ? table.placement : offeredPlacement
  const x = table.isFloating && partIndex > 0 ? layout.parts[0]!.x : leftEdgeOn(table, placement)
  const first = firstRowOf(table, partIndex)
  const known = layout.parts[partIndex]
  // Floating drawings on the page can affect the text of every cell.
  const isBesideFloats = table.parent?.document?.floats?.isBesideText(placement.page) === true
  const isSame = known && !layout.isStale && isSamePlace(known, placement, x)
  const isPlain = !table.isFloating && !isBesideFloats && !known?.holdsNotes
  const old = isSame && isPlain ? known : undefined
  const isAsBefore = old && !layout.isSpoiled && isSameStart(old, first) && !hasChanged(table, old.first, old.lastSeen)
  if (table.isFloating && partIndex === 0) fillFloatingPart(table, { partIndex, placement, x, first, old })
  else if (!isAsBefore) layout.parts[partIndex] = fillPart(table, { partIndex, placement, x, first, old })
  const part = layout.parts[partIndex]!
  // Notes stay below the whole table, also below rows that are still where they were.
  const notes = table.isFloating ? undefined : containerOf(table.parent)?.noteRoom
  notes?.keepFree(part.page, part.x, part.x + (layout.edges.at(-1) ?? 0), part.bottom)
  if (part.isSplit || part.last < rows.length - 1) {
    if (!continuesLater(table, partIndex)) layout.isSpoiled = true
    return RecalcResult.NextColumn
  }
  layout.parts.length = partIndex + 1
  layout.isStale = layout.isSpoiled = false
  layout.changedCells.clear()
  return RecalcResult.Finished
}

/**
 * Whether the content after this part is in later parts. If not, an unfinished layout has tried to place it in this
 * part.
 */
function continuesLater({ layout, rows }: Table, partIndex: number): boolean {
  const { last, isSplit } = layout.parts[partIndex]!
  const next = rows[isSplit ? last : last + 1]
  return next !== undefined && next.firstPart + next.parts.length - 1 > partIndex
}

function beginLayout(table: Table, placement: ElementPlacement): void {
  const { layout } = table
  const formatting = formattingOf(table)
  if (layout.formatting !== formatting) {
    layout.formatting = formatting
    layout.forget()
  }
  updateStructure(table)
  if (layout.fontsVersion !== fontsVersion()) {
    layout.fontsVersion = fontsVersion()
    layout.bounds = undefined
    layout.isStale = true
    for (const { cells } of table.rows) for (const cell of cells) cell.laidOutWith = undefined
  }
  layout.isSpoiled = false
  const room = tableRoom(table, placement)
  table.placement = room.placement
  updateGrid(table, room)
  if (layout.isStale || hasChanged(table, 0, headingRows(table).length - 1)) layout.headingCopies = undefined
}

/** Computes the column widths again if anything that they depend on has changed. */
function updateGrid(table: Table, room: TableRoom): void {
  const { layout } = table
  const { width, base, beyond } = room
  const { room: before } = layout
  const isSameRoom = before?.width === width && before.base === base && before.beyond === beyond
  const isFixed = getTableProps(table).TableLayout === TableLayout.Fixed
  // An outer table also requests the column bounds, and has them computed before this table is laid out.
  const isSameContent = isFixed || (keepsGrid(table) && layout.bounds === layout.gridBounds)
  if (isSameRoom && layout.gridVersion === layout.version && isSameContent) return
  layout.gridVersion = layout.version
  layout.room = { width, base, beyond }
  const grid = computeGrid(table, room)
  layout.gridBounds = layout.bounds
  const { grid: old } = layout
  if (grid.length === old.length && grid.every((width, i) => isNear(width, old[i]!))) return
  layout.grid = grid
  layout.edges = edgesOf(grid)
  layout.isStale = true
}

interface FirstRow {
  readonly index: number
  /** Whether the row began in the previous part. */
  readonly isContinued: boolean
}

function firstRowOf({ layout, rows }: Table, partIndex: number): FirstRow {
  const before = layout.parts[partIndex - 1]
  if (!before) return { index: 0, isContinued: false }
  if (before.last < before.first) return { index: before.first, isContinued: before.isContinued }
  if (before.isSplit) return { index: before.last, isContinued: true }
  return { index: Math.min(before.last + 1, rows.length - 1), isContinued: false }
}

function isSameStart(part: TablePart, { index, isContinued }: FirstRow): boolean {
  return part.first === index && part.isContinued === isContinued
}

function isSamePlace(part: TablePart, { y, xLimit, yLimit, page }: ElementPlacement, x: number): boolean {
  return part.x === x && part.boxTop === y && part.xLimit === xLimit && part.yLimit === yLimit && part.page === page
}

/** Whether text has changed in one of these rows, or in a cell that reaches into them. */
function hasChanged({ layout }: Table, first: number, last: number): boolean {
  for (const cell of layout.changedCells) {
    const { row, lastRow } = startOf(cell)
    if (row && row.index <= last && lastRow >= first) return true
  }
  return false
}

function firstChangedRow({ layout }: Table): number {
  let first = Infinity
  for (const cell of layout.changedCells) first = Math.min(first, startOf(cell).row?.index ?? Infinity)
  return first
}

interface PartRequest {
  readonly partIndex: number
  readonly placement: ElementPlacement
  readonly x: number
  readonly first: FirstRow
  /** The previous layout of the part, or undefined if none of it can be reused. */
  readonly old: TablePart | undefined
}

/**
 * Lays out the first part of a floating table, whose position depends on its height. A table that is higher than the
 * page starts at the top of the text area and continues on the next page.
 */
function fillFloatingPart(table: Table, request: PartRequest): void {
  const { layout } = table
  const { placement } = request
  const notes = containerOf(table.parent)?.noteRoom
  const notesBefore = notes?.saveState(placement.page)
  const part = fillPart(table, { ...request, placement: { ...placement, yLimit: Infinity } })
  layout.parts[0] = part
  const { x, y, limits } = floatingPlace(table, placement, part.bottom - part.boxTop)
  if (!limits || part.bottom - part.boxTop <= limits.yLimit - limits.y) {
    const [dx, dy] = [x - part.x, y - part.boxTop]
    shiftPart(table, 0, dx, dy)
    // Drawings beside the text of the cells do not move with it, so the text has to be laid out again.
    const isBeside = table.parent?.document?.floats?.isBesideText(placement.page) === true
    if (isBeside && (dx !== 0 || dy !== 0)) {
      notes?.restoreState(placement.page, notesBefore)
      layout.parts[0] = fillPart(table, { ...request, x, placement: { ...table.placement, yLimit: Infinity } })
    }
    return
  }
  notes?.restoreState(placement.page, notesBefore)
  layout.parts[0] = fillPart(table, { ...request, x, placement: { ...placement, y: limits.y, yLimit: limits.yLimit } })
}

function fillPart(table: Table, request: PartRequest): TablePart {
  // Headings that continue from the previous part aren't repeated above themselves.
  const isInHeadings = request.first.index < headingRows(table).length
  const headings = isInHeadings ? [] : headingsFor(table, request.partIndex)
  return (headings.length > 0 ? tryToFill(table, request, headings) : undefined) ?? tryToFill(table, request, [])!
}

/** Lays out the part with the given headings repeated at the top. Returns undefined if no line fits below them. */
function tryToFill(table: Table, request: PartRequest, headings: readonly CDocTableRow[]): TablePart | undefined {
  const { rows, layout } = table
  const { partIndex, placement, x, first, old } = request
  const top = placement.y + heightOf(headings)
  const area: RowArea = {
    table,
    partIndex,
    placement,
    x,
    yLimit: placement.yLimit,
    first: first.index,
    top,
    lastHeading: headings.at(-1),
    notes: table.isFloating ? undefined : containerOf(table.parent)?.noteRoom,
  }
  const { notes } = area
  /** State of the page's notes before the table. */
  const notesAbove = notes?.saveState(placement.page)
  /** State of the page's notes before each row that was checked. */
  const notesBefore: unknown[] = []
  const limit = limitOf(area)
  const hasHeadings = headings.length > 0
  const isSameTop = old && isSameStart(old, first) && (old.headingTop !== undefined) === hasHeadings
  const canMoveWhole = partIndex === 0 && !table.isFloating && !isAtTopOfColumn(table, placement)
  const firstMayMove = hasHeadings ? 'belowHeadings' : canMoveWhole ? 'always' : 'never'
  // Rows above the first changed one keep their places.
  const firstChanged = old && isSameTop && !layout.isSpoiled ? firstChangedRow(table) : 0
  const startPart = firstChanged > first.index ? partOf(rows[firstChanged], partIndex) : undefined
  let index = startPart ? firstChanged : first.index
  let y = startPart?.y ?? top
  let isSplit = false
  /** Index of the last row that shares merged cells with a row that was laid out again. */
  let linked = -1
  let end: { readonly last: number; readonly firstSeen: number; readonly lastSeen: number } | undefined
  for (; index < rows.length; index++) {
    const row = rows[index]!
    notesBefore[index] = notes?.saveState(placement.page)
    // The last row may have given up space below its text, and the rows after it were only tried in this part.
    const mayKeepPlace = isSameTop && index > first.index && index > linked && index < old.last
    const part = mayKeepPlace ? movablePart(table, row, partIndex) : undefined
    if (part && old) {
      const dy = y - part.y
      const isSameRoom = !notes || limitOf(area) === limit
      if (
        isSameRoom &&
        Math.abs(dy) < positionTolerance &&
        !hasChanged(table, Math.min(index, old.firstSeen), old.lastSeen)
      ) {
        layout.isSpoiled = false
        return { ...old, first: first.index }
      }
      const isAlone = row.lastLinked === index && row.cells.every(cell => !cell.start)
      if (isAlone && y + part.height + roomAtPartEnd(table, row) <= limitOf(area)) {
        if (dy !== 0) shiftRow(row, partIndex, 0, dy)
        y += part.height
        continue
      }
    }
    linked = Math.max(linked, row.lastLinked)
    const isFirst = index === first.index
    const isContinued = isFirst && first.isContinued
    const placed = placeRow(area, row, y, { isContinued, mayMove: isFirst ? firstMayMove : 'always' })
    if (placed.wantsToMove) {
      const isWithoutHeadings = isFirst && hasHeadings
      const last = isWithoutHeadings ? index - 1 : withKeptRows(table, first.index, index, canMoveWhole)
      notes?.restoreState(placement.page, notesBefore[last + 1] ?? notesAbove)
      if (isWithoutHeadings) {
        // The row was tried further down than where it will be placed.
        layout.isSpoiled = true
        return undefined
      }
      end = { last, firstSeen: Math.min(last, index), lastSeen: index }
      break
    }
    y += placed.height
    if (!placed.isFinished) {
      isSplit = true
      end = { last: index, firstSeen: index, lastSeen: index }
      break
    }
  }
  layout.isSpoiled = true
  const { last, firstSeen, lastSeen } = end ?? {
    last: rows.length - 1,
    firstSeen: rows.length - 1,
    lastSeen: rows.length - 1,
  }
  const lastRow = last >= first.index ? rows[last] : undefined
  if (lastRow) endPartBehind(area, lastRow)
  const lastPart = partOf(lastRow, partIndex)
  const below = lastRow ? roomAtPartEnd(table, lastRow) : 0
  return {
    first: first.index,
    last,
    isContinued: first.isContinued,
    isSplit,
    x,
    boxTop: placement.y,
    top,
    bottom: lastPart ? lastPart.y + lastPart.height + below : placement.y,
    xLimit: placement.xLimit,
    yLimit: placement.yLimit,
    page: placement.page,
    headingTop: hasHeadings ? placement.y : undefined,
    firstSeen: Math.max(firstSeen - 1, 0),
    lastSeen,
    holdsNotes: notes !== undefined && rows.slice(first.index, lastSeen + 1).some(rowHoldsNotes),
  }
}

function rowHoldsNotes({ cells }: CDocTableRow): boolean {
  return cells.some(cell => holdsNotes(startOf(cell).content))
}

/** Returns the row's only part, if it is in this part of the table and nothing in it has changed. */
function movablePart(table: Table, row: CDocTableRow, partIndex: number) {
  if (row.firstPart !== partIndex || row.parts.length !== 1) return undefined
  return hasChanged(table, row.index, row.index) ? undefined : row.parts[0]
}

/**
 * Returns the last row that stays in the part when `next` moves to the next one. Rows that are kept with the next one
 * move along, unless this would leave no row in a part.
 */
function withKeptRows({ rows }: Table, first: number, next: number, canMoveWhole: boolean): number {
  let last = next - 1
  while (last >= first && isKeptWithNext(rows[last]!)) last--
  return last >= first || canMoveWhole ? last : next - 1
}

/** Whether all cells of the row begin with a paragraph that is kept with the next one. */
function isKeptWithNext({ cells }: CDocTableRow): boolean {
  return (
    cells.length > 0 &&
    cells.every(cell => {
      const [element] = startOf(cell).content.content
      return isParagraph(element) && compiledProps(element).ParaPr.KeepNext === true
    })
  )
}

/** Moves the part of the row that is in a part of the table. */
function shiftRow(row: CDocTableRow, partIndex: number, dx: number, dy: number): void {
  const part = partOf(row, partIndex)
  if (!part) return
  row.parts = row.parts.with(partIndex - row.firstPart, { ...part, y: part.y + dy })
  for (const cell of row.cells) if (!cell.start) shiftText(cell, partIndex, dx, dy)
}

/** Moves a part of the table that has been laid out, by `dx` and `dy` in mm. */
export function shiftPart(table: Table, partIndex: number, dx: number, dy: number): void {
  const { layout, rows, placement } = table
  const part = layout.parts[partIndex]
  if (!part) return
  if (partIndex === 0) {
    const { x, y, xLimit } = placement
    table.placement = { ...placement, x: x + dx, y: y + dy, xLimit: xLimit + dx }
  }
  for (let index = part.first; index <= part.last; index++) {
    const row = rows[index]!
    shiftRow(row, partIndex, dx, dy)
    if (index > part.first) continue
    // Merged cells that began in an earlier part show their text through the first row of this part.
    for (const { start } of row.cells)
      if (start && start.row!.firstPart < partIndex) shiftText(start, partIndex, dx, dy)
  }
  layout.parts[partIndex] = {
    ...part,
    x: part.x + dx,
    xLimit: part.xLimit + dx,
    boxTop: part.boxTop + dy,
    top: part.top + dy,
    bottom: part.bottom + dy,
    headingTop: part.headingTop === undefined ? undefined : part.headingTop + dy,
  }
}

export function getPartCount({ layout }: Table): number {
  return layout.parts.length
}

export function getPartBounds({ layout }: Table, partIndex: number): Bounds {
  const part = layout.parts[partIndex]
  if (!part) return { left: 0, top: 0, right: 0, bottom: 0 }
  return { left: part.x, top: part.boxTop, right: part.x + (layout.edges.at(-1) ?? 0), bottom: part.bottom }
}

/**
 * Returns the smallest and the largest width of the table, in mm. With `isRotated`, these are its smallest and largest
 * height. Widths in per cent are ignored, because they are relative to a width that depends on this result.
 */
export function getMinMaxContentWidth(table: Table, isRotated = false): ContentWidth {
  updateStructure(table)
  if (isRotated) return rowsAsWidth(table)
  const { bounds } = getColumnBounds(table, 0)
  const stated = lengthOf(getTableProps(table).TableW) ?? 0
  const [minimum, maximum] = [bounds[2], bounds[3]].map(widths => widths.reduce((sum, column) => sum + column, 0))
  return { minimum: Math.max(minimum!, stated), maximum: Math.max(maximum!, stated) }
}

function rowsAsWidth({ rows }: Table): ContentWidth {
  let [minimum, maximum] = [0, 0]
  for (const row of rows) {
    const { Height: height } = getRowProps(row)
    const value = validLength(height?.Value) ?? 0
    const widths = row.cells.map(cell => getMinMaxWidth(cell, true))
    const rule = height?.HRule ?? HRule.Auto
    const extent = (widest: number): number =>
      rule === HRule.Exact ? value : rule === HRule.AtLeast ? Math.max(value, widest) : widest
    minimum += extent(Math.max(0, ...widths.map(({ minimumContent }) => minimumContent)))
    maximum += extent(Math.max(0, ...widths.map(({ maximum: widest }) => widest)))
  }
  return { minimum, maximum }
}
