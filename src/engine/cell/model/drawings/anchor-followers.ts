/**
 * Updates drawings when rows and columns are inserted, deleted or resized. Drawings that are tied to two cells grow and
 * shrink with them. The others keep their size, and some of them also their place.
 */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
import { AnchorKind, type CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { sheetSeams } from '../sheet-seams'
import { registerStructureFollower, type LineSpan } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import {
  type AnchorSpan,
  keepHeight,
  keepsPlace,
  keepsSize,
  keptHeightOf,
  linesOf,
  type MovedAnchor,
  sizeBefore,
  spanOf,
  withSpan,
} from './anchor-spans'
import { moveAnchors } from './anchors-change'
import { distanceBetween, type LineMarker, type LinePlaces, markerFrom, placeTolerance } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'
import { anchorOf, removeDrawingFromSheet } from './sheet-drawings'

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
    const isAtOldPlace = !keepsPlace(anchor) || isNear(now.from, old.from)
    const isBack = isAtOldPlace && Math.abs(oldHeight - keptHeight.height) < placeTolerance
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
})
