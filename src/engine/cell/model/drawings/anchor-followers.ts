/**
 * What rows and columns do to the drawings above them. Those that hang between two cells grow and shrink with these; the others
 * keep their size, and perhaps their place.
 */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { copyDrawings } from '../../../common/drawing/objects/connector-ties'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, type CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { registerSheetPart } from '../sheet-parts'
import { registerStructureFollower, type LineSpan } from '../structure/structure-followers'
import { registerWorkbookSeams } from '../workbook-seams'
import type { Worksheet } from '../worksheet'
import { type AnchorSpan, moveAnchors, type MovedAnchor } from './anchors-change'
import { distanceBetween, type LineMarker, type LinePlaces, markerFrom } from './cell-places'
import { copyAnchor, type DrawingAnchor } from './drawing-anchor'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from './sheet-drawings'

/** Where the drawing is afterwards; undefined when it goes with its cells. */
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
}

function spanOf(coords: Readonly<CAnchorCoords>, areRows: boolean): AnchorSpan {
  if (areRows) {
    const { fromRow = 0, fromRowOff = 0, toRow = 0, toRowOff = 0 } = coords
    return { from: { line: fromRow, offset: fromRowOff }, to: { line: toRow, offset: toRowOff } }
  }
  const { fromCol = 0, fromColOff = 0, toCol = 0, toColOff = 0 } = coords
  return { from: { line: fromCol, offset: fromColOff }, to: { line: toCol, offset: toColOff } }
}

const isSame = (one: LineMarker, other: LineMarker): boolean => one.line === other.line && one.offset === other.offset

const linesOf = ({ drawings }: Worksheet, areRows: boolean): LinePlaces | undefined =>
  areRows ? drawings.places?.rows : drawings.places?.columns

/** What a drawing does whose cells change. */
const keepsSize = ({ kind, editAs }: DrawingAnchor): boolean =>
  kind === AnchorKind.TwoCell && editAs !== AnchorKind.TwoCell
const keepsPlace = ({ editAs }: DrawingAnchor): boolean => editAs === AnchorKind.Absolute

function insertLines(sheet: Worksheet, areRows: boolean, first: number, count: number): void {
  const lines = linesOf(sheet, areRows)
  const lastLine = areRows ? lastSheetRow : lastSheetColumn
  const push = ({ line, offset }: LineMarker): LineMarker => ({ line: Math.min(line + count, lastLine), offset })
  followLines(sheet, areRows, (span, anchor) => {
    const { from, to } = span
    if (keepsPlace(anchor) && keepsSize(anchor)) return lines ? stayInPlace(lines, span, first, count) : span
    if (from.line >= first) return { from: push(from), to: push(to) }
    // One that ends where the new lines begin does not lie over them.
    const isUnder = to.line > first || (to.line === first && to.offset > 0)
    return keepsSize(anchor) || !isUnder ? span : { from, to: push(to) }
  })
}

/** Lines that come in front of the drawing move others under it. */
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
    const isAllGone = from.line >= first && (to.line < end || (to.line === end && to.offset === 0))
    if (isAllGone && anchor.kind === AnchorKind.TwoCell && !keepsSize(anchor)) return undefined
    const pulled = { from: pull(from), to: pull(to) }
    // Far behind or in front of the lines nothing but the count changes.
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

/** Lines have other sizes, or were hidden or shown. */
function resizeLines(sheet: Worksheet, { areRows, first, last }: LineSpan): void {
  const lines = linesOf(sheet, areRows)
  if (!lines) return
  const sizeBefore = (line: number): number => lines.exactSize(line)
  const sizeNow = (line: number): number => lines.nextSize(line)
  followLines(sheet, areRows, (span, anchor) => {
    const { from, to } = span
    if (!keepsSize(anchor) || to.line < first || (!keepsPlace(anchor) && from.line > last)) return span
    const size = distanceBetween(from, to, sizeBefore)
    let start = from
    if (keepsPlace(anchor)) {
      let grown = 0
      for (let line = first; line <= Math.min(last, from.line - 1); line++) grown += sizeNow(line) - sizeBefore(line)
      start = grown === 0 ? from : markerFrom(from, -grown, sizeNow, lines.lastLine)
    }
    const end = markerFrom(start, size, sizeNow, lines.lastLine)
    return { from: start, to: isNear(end, to) ? to : end }
  })
}

/** In mm: what the calculation leaves over. */
const rounding = 1e-6
const isNear = (one: LineMarker, other: LineMarker): boolean =>
  one.line === other.line && Math.abs(one.offset - other.offset) < rounding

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

registerWorkbookSeams({
  getDrawings: ({ sheets }) =>
    sheets.flatMap(({ id: sheetId, drawings }) =>
      drawings.list.map(drawing => ({ id: drawing.id, sheetId, refresh: () => drawing.onParentChanged() })),
    ),
})

registerSheetPart({
  copyRecorded(source, target) {
    const { list } = source.drawings
    copyDrawings(list).forEach((copy, i) => {
      const drawing = list[i]
      if (drawing) copy.drawingBase = copyAnchor(anchorOf(drawing), copy)
      insertDrawingIntoSheet(target, copy)
    })
  },
})
