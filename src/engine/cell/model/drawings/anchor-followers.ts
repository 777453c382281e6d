/**
 * Updates drawings when rows and columns are inserted, deleted or resized, and when cells are sorted or moved. Drawings
 * that are tied to two cells grow and shrink with them. The others keep their size, and some of them also their place.
 */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
import { AnchorKind, type CAnchorCoords, setDrawingBaseCoords } from '../../../common/drawing/objects/sheet-anchor'
import { type CellOffset, CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { sheetSeams } from '../sheet-seams'
import { transferOffset } from '../structure/copied-cells'
import { registerStructureFollower, type LineSpan } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import {
  type AnchorSpan,
  keepHeight,
  keepsPlace,
  keepsSize,
  keptHeightOf,
  type MovedAnchor,
  spanOf,
  withSpan,
} from './anchor-spans'
import { moveAnchors } from './anchors-change'
import { distanceBetween, type LineMarker, type LinePlaces, markerAt, markerFrom, placeTolerance } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from './sheet-drawings'

/** Returns the new position of a drawing, or undefined if it is deleted together with its cells. */
type Follow = (span: AnchorSpan, anchor: DrawingAnchor) => AnchorSpan | undefined

function followLines(sheet: Worksheet, areRows: boolean, follow: Follow): void {
  const { drawings } = sheet
  const moved: MovedAnchor[] = []
  const gone: GraphicObjectBase[] = []
  for (const drawing of drawings.list) {
    const anchor = anchorOf(drawing)
    const { coords, kind } = anchor
    if (kind === AnchorKind.Absolute) continue
    const before = spanOf(coords, areRows)
    const now = follow(before, anchor)
    if (!now) gone.push(drawing)
    else if (!isSame(before.from, now.from) || !isSame(before.to, now.to)) moved.push({ drawing, before, now })
  }
  moveAnchors(drawings, areRows, moved)
  for (const drawing of gone) removeDrawingFromSheet(drawing)
  const members = gone.flatMap(leavesOf)
  const slicers = members.filter(({ kind }) => kind === 'slicer')
  if (slicers.length > 0) sheetSeams.removeSlicers(sheet.workbook, slicers)
}

const isSame = (one: LineMarker, other: LineMarker): boolean => one.line === other.line && one.offset === other.offset

const linesOf = ({ drawings }: Worksheet, areRows: boolean): LinePlaces | undefined =>
  areRows ? drawings.places?.rows : drawings.places?.columns

function insertLines(sheet: Worksheet, areRows: boolean, first: number, count: number): void {
  const lines = linesOf(sheet, areRows)
  const lastLine = areRows ? lastSheetRow : lastSheetColumn
  const push = ({ line, offset }: LineMarker): LineMarker => ({ line: Math.min(line + count, lastLine), offset })
  followLines(sheet, areRows, (span, anchor) => {
    const { from, to } = span
    if (keepsPlace(anchor) && keepsSize(anchor)) return lines ? stayInPlace(lines, span, first, count) : span
    if (from.line >= first) return { from: push(from), to: push(to) }
    // A drawing that ends where the new lines begin is not extended over them.
    const isUnder = to.line > first || (to.line === first && to.offset > 0)
    if (!isUnder) return span
    if (!keepsSize(anchor)) return { from, to: push(to) }
    // The new lines under the end of the drawing can have another size than those that were there.
    return lines ? stayInPlace(lines, span, first, count) : span
  })
}

/** Returns the new cells of a drawing that keeps its place and size when lines are inserted before it or under it. */
function stayInPlace(lines: LinePlaces, { from, to }: AnchorSpan, first: number, count: number): AnchorSpan {
  const sizeBefore = (line: number): number => lines.exactSize(line)
  const sizeNow = (line: number): number => lines.nextSize(line)
  const size = distanceBetween(from, to, sizeBefore)
  let start = from
  if (from.line >= first) {
    let added = 0
    for (let line = first; line < first + count; line++) added += sizeNow(line)
    start = markerFrom({ line: from.line + count, offset: from.offset }, -added, sizeNow, lines.lastLine)
  }
  return { from: start, to: markerFrom(start, size, sizeNow, lines.lastLine) }
}

function deleteLines(sheet: Worksheet, areRows: boolean, first: number, count: number): void {
  const lines = linesOf(sheet, areRows)
  const end = first + count
  const pull = ({ line, offset }: LineMarker): LineMarker =>
    line < first ? { line, offset } : line < end ? { line: first, offset: 0 } : { line: line - count, offset }
  followLines(sheet, areRows, (span, anchor) => {
    const { from, to } = span
    const areAllRemoved = from.line >= first && (to.line < end || (to.line === end && to.offset === 0))
    if (areAllRemoved && anchor.kind === AnchorKind.TwoCell && !keepsSize(anchor)) return undefined
    const pulled = { from: pull(from), to: pull(to) }
    // No calculation is needed if the drawing grows and shrinks with its cells. The same is true if it lies completely
    // before or after the deleted lines, unless it has to keep its place.
    if (!keepsSize(anchor) || (!keepsPlace(anchor) && (from.line >= end || to.line < first))) return pulled
    if (!lines) return { from: pulled.from, to: { line: pulled.from.line + to.line - from.line, offset: to.offset } }
    const sizeNow = (line: number): number => lines.nextSize(line)
    const size = distanceBetween(from, to, line => lines.exactSize(line))
    let start = pulled.from
    if (keepsPlace(anchor) && from.line >= first) {
      const lost = distanceBetween(
        { line: first, offset: 0 },
        from.line < end ? from : { line: end, offset: 0 },
        line => lines.exactSize(line),
      )
      start = markerFrom(start, lost, sizeNow, lines.lastLine)
    }
    return { from: start, to: markerFrom(start, size, sizeNow, lines.lastLine) }
  })
}

/** Updates drawings after lines were resized, hidden or shown. */
function resizeLines(sheet: Worksheet, span: LineSpan): void {
  const lines = linesOf(sheet, span.areRows)
  if (!lines) return
  followLines(sheet, span.areRows, (before, anchor) => {
    if (!isConcerned(before, anchor, span)) return before
    const now = spanOfSize(lines, before, anchor, span, sizeBefore(anchor, span.areRows, lines))
    // A drawing that is hidden together with all lines after it stays with its cells.
    if (now.to.line === lines.lastLine && lines.nextSize(now.to.line) === 0) return before
    return { from: now.from, to: isNear(now.to, before.to) ? before.to : now.to }
  })
}

/** Returns the height or width of a drawing before its cells change. A hidden drawing has that of its frame. */
function sizeBefore(anchor: DrawingAnchor, areRows: boolean, lines: LinePlaces): number {
  const { width, height } = anchor.frame
  if (anchor.isHidden) return areRows ? height : width
  const { from, to } = spanOf(anchor.coords, areRows)
  return distanceBetween(from, to, line => lines.exactSize(line))
}

/** Whether the drawing needs new coordinates to keep its size or place when these lines are resized. */
const isConcerned = ({ from, to }: AnchorSpan, anchor: DrawingAnchor, { first, last }: Omit<LineSpan, 'areRows'>) =>
  keepsSize(anchor) && to.line >= first && (keepsPlace(anchor) || from.line <= last)

/** Returns the new cells of a drawing that keeps this size, and possibly its place, while lines are resized. */
function spanOfSize(
  lines: LinePlaces,
  { from }: AnchorSpan,
  anchor: DrawingAnchor,
  { first, last }: Omit<LineSpan, 'areRows'>,
  size: number,
): AnchorSpan {
  const sizeNow = (line: number): number => lines.nextSize(line)
  let start = from
  if (keepsPlace(anchor)) {
    let grown = 0
    for (let line = first; line <= Math.min(last, from.line - 1); line++) grown += sizeNow(line) - lines.exactSize(line)
    // The line in which the drawing begins may now be smaller than the offset.
    const offset = Math.min(from.offset, lines.exactSize(from.line))
    const stays = grown === 0 && offset <= sizeNow(from.line)
    // The end is calculated from the rounded start, so that repeating the calculation changes nothing.
    if (!stays) start = rounded(markerFrom({ line: from.line, offset: 0 }, offset - grown, sizeNow, lines.lastLine))
  }
  return { from: start, to: markerFrom(start, size, sizeNow, lines.lastLine) }
}

/**
 * Updates drawings after the heights of rows were fitted to their contents. Neither change is recorded, because both
 * follow from the cells. When the rows have their old heights again, the drawings get exactly their old coordinates.
 */
export function followRowContents(sheet: Worksheet, first: number, last: number): void {
  const { list, places } = sheet.drawings
  if (!places) return
  const { rows } = places
  for (const drawing of list) {
    const anchor = anchorOf(drawing)
    const { coords } = anchor
    const before = spanOf(coords, true)
    const keptHeight = isConcerned(before, anchor, { first, last }) ? keptHeightOf(anchor) : undefined
    if (!keptHeight) continue
    const now = spanOfSize(rows, before, anchor, { first, last }, keptHeight.height)
    const old = spanOf(keptHeight.coords, true)
    const oldHeight = distanceBetween(old.from, old.to, row => rows.nextSize(row))
    const isBack = isNear(now.from, old.from) && Math.abs(oldHeight - keptHeight.height) < placeTolerance
    const next = isBack
      ? withRowsOf(coords, keptHeight.coords)
      : withSpan(coords, true, { from: rounded(now.from), to: rounded(now.to) })
    if (next.isEqual(coords)) continue
    keepHeight(next, keptHeight)
    anchor.coords = next
    anchor.outdate()
  }
}

/** Rounds the offset, so that equal row heights always lead to equal offsets. */
const rounded = ({ line, offset }: LineMarker): LineMarker => ({
  line,
  offset: Math.round(offset / placeTolerance) * placeTolerance,
})

function withRowsOf(coords: Readonly<CAnchorCoords>, other: Readonly<CAnchorCoords>): Readonly<CAnchorCoords> {
  const { fromRow, fromRowOff, toRow, toRowOff } = other
  return Object.assign(coords.copy(), { fromRow, fromRowOff, toRow, toRowOff }).share()
}

/** Distance, in mm, by which a drawing can extend beyond its cells, because fingers place drawings inexactly. */
const overhang = 2

/** Returns the cells under a drawing, or undefined if it keeps its place or if no view shows its sheet. */
function cellsUnder(anchor: DrawingAnchor): CellRectangle | undefined {
  const { coords, kind } = anchor.heldByCells()
  if (kind !== AnchorKind.TwoCell || keepsPlace(anchor)) return undefined
  const places = anchor.sheet?.places
  const { y, height } = anchor.boundsFromCells()
  const { from, to } = spanOf(coords, true)
  // On a phone, rows are higher than on paper, so that a drawing can lie in fewer of them.
  const shownEnd = places && height > 0 ? markerAt(places.rows, y + height) : to
  const [r1, r2] = linesUnder({ from, to: shownEnd }, places?.rows)
  const [c1, c2] = linesUnder(spanOf(coords, false), places?.columns)
  return new CellRectangle(c1, r1, c2, r2)
}

/** Returns the first and the last line under a drawing, without those into which it only extends a little. */
function linesUnder({ from, to }: AnchorSpan, lines: LinePlaces | undefined): readonly [number, number] {
  const last = to.line > from.line && to.offset <= overhang ? to.line - 1 : to.line
  const isNextFirst =
    last > from.line && from.offset > 0 && lines !== undefined && lines.exactSize(from.line) - from.offset <= overhang
  return [isNextFirst ? from.line + 1 : from.line, last]
}

/** Whether the drawing belongs to cells that it refers to, wherever it lies itself. */
const hasReferences = (drawing: GraphicObjectBase): boolean =>
  leavesOf(drawing).some(({ kind }) => kind === 'chart' || kind === 'control' || kind === 'slicer')

/** Cells that are sorted or moved, also to another sheet. */
interface MovedCells {
  readonly sheet: Worksheet
  readonly targetSheet: Worksheet
  /** Whether whole rows or columns are moved, which then get their old sizes again. */
  readonly areWhole: boolean
  /** Returns how far a drawing goes with the cells under it, or undefined if it stays. */
  distanceOf(cells: CellRectangle, drawing: GraphicObjectBase): CellOffset | undefined
}

/** Moves the drawings that lie completely in moved cells. */
function followMovedCells(moved: MovedCells): void {
  const { sheet, targetSheet } = moved
  const isSameSheet = sheet === targetSheet
  const places: (readonly [GraphicObjectBase, Readonly<CAnchorCoords>])[] = []
  for (const drawing of sheet.drawings.list) {
    const anchor = anchorOf(drawing)
    const cells = cellsUnder(anchor)
    const distance = cells && moved.distanceOf(cells, drawing)
    if (!distance || (isSameSheet && distance.rows === 0 && distance.columns === 0)) continue
    const rows = movedSpan(anchor, true, moved, cells.r1, distance.rows)
    const columns = movedSpan(anchor, false, moved, cells.c1, distance.columns)
    places.push([drawing, withSpan(withSpan(anchor.coords, true, rows), false, columns)])
  }
  for (const [drawing, coords] of places) {
    if (!isSameSheet) {
      removeDrawingFromSheet(drawing)
      insertDrawingIntoSheet(targetSheet, drawing)
    }
    setDrawingBaseCoords(drawing, coords)
  }
}

/** Returns the position of a drawing after the cells under it have moved. `first` is the first line under it before. */
function movedSpan(
  anchor: DrawingAnchor,
  areRows: boolean,
  { sheet, targetSheet, areWhole }: MovedCells,
  first: number,
  distance: number,
): AnchorSpan {
  const span = spanOf(anchor.coords, areRows)
  if (distance === 0 && sheet === targetSheet) return span
  // The line before the first one can have another size at the new place.
  const from = { line: first + distance, offset: span.from.line < first ? 0 : span.from.offset }
  const to = { line: span.to.line + distance, offset: span.to.offset }
  const [before, now] = [linesOf(sheet, areRows), linesOf(targetSheet, areRows)]
  if (!before || !now || !keepsSize(anchor)) return { from, to }
  const sizeNow = (line: number): number => now.nextSize(line)
  // In hidden cells, the drawing is hidden too.
  if (distanceBetween({ line: from.line, offset: 0 }, { line: to.line + 1, offset: 0 }, sizeNow) === 0)
    return { from, to }
  // In a smaller line, the drawing would otherwise begin after it.
  const start = areWhole || from.offset < sizeNow(from.line) ? from : { line: from.line, offset: 0 }
  return { from: start, to: markerFrom(start, sizeBefore(anchor, areRows, before), sizeNow, now.lastLine) }
}

const isNear = (one: LineMarker, other: LineMarker): boolean =>
  one.line === other.line && Math.abs(one.offset - other.offset) < placeTolerance

registerStructureFollower({
  hasRecords: true,
  shift(sheet, block, offset) {
    if (sheet.drawings.list.length === 0) return
    const { RangeRow, RangeCol } = c_oZylSelectionType
    const type = block.getType()
    if (type !== RangeRow && type !== RangeCol) return
    const areRows = type === RangeRow
    const isInsertion = offset.rows > 0 || offset.columns > 0
    const [first, count] = areRows ? [block.r1, block.height] : [block.c1, block.width]
    if (isInsertion) insertLines(sheet, areRows, first, count)
    else deleteLines(sheet, areRows, first, count)
  },
  resize(sheet, span) {
    if (sheet.drawings.list.length > 0) resizeLines(sheet, span)
  },
  reorder(sheet, order) {
    followMovedCells({
      sheet,
      targetSheet: sheet,
      areWhole: false,
      // Sorting doesn't change references, so a check box stays beside the cell with its value.
      distanceOf: (cells, drawing) =>
        order.range.contains(cells) && !hasReferences(drawing) ? order.distanceOf(cells) : undefined,
    })
  },
  move(transfer) {
    const { sheet, source, targetSheet } = transfer
    const offset = transferOffset(transfer)
    followMovedCells({
      sheet,
      targetSheet,
      areWhole: source.width > lastSheetColumn || source.height > lastSheetRow,
      distanceOf: (cells, drawing) =>
        source.contains(cells) && (sheet === targetSheet || !hasReferences(drawing)) ? offset : undefined,
    })
  },
})
