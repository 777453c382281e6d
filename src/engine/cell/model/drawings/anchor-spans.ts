/** Positions of drawings along the rows or columns of a sheet, and their heights while rows under them change. */
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, type CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import type { Worksheet } from '../worksheet'
import { distanceBetween, type LineMarker, type LinePlaces } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'

export interface AnchorSpan {
  readonly from: LineMarker
  readonly to: LineMarker
}

/** A drawing with its old and new position. */
export interface MovedAnchor {
  readonly drawing: GraphicObjectBase
  readonly before: AnchorSpan
  readonly now: AnchorSpan
}

export function spanOf(coords: Readonly<CAnchorCoords>, areRows: boolean): AnchorSpan {
  if (areRows) {
    const { fromRow = 0, fromRowOff = 0, toRow = 0, toRowOff = 0 } = coords
    return { from: { line: fromRow, offset: fromRowOff }, to: { line: toRow, offset: toRowOff } }
  }
  const { fromCol = 0, fromColOff = 0, toCol = 0, toColOff = 0 } = coords
  return { from: { line: fromCol, offset: fromColOff }, to: { line: toCol, offset: toColOff } }
}

/**
 * Returns the coordinates with another span. Only fields that differ are set, because inserted rows can move thousands
 * of drawings.
 */
export function withSpan(
  coords: Readonly<CAnchorCoords>,
  areRows: boolean,
  { from, to }: AnchorSpan,
): Readonly<CAnchorCoords> {
  const next = coords.copy()
  if (areRows) {
    if (next.fromRow !== from.line) next.fromRow = from.line
    if ((next.fromRowOff ?? 0) !== from.offset) next.fromRowOff = from.offset
    if (next.toRow !== to.line) next.toRow = to.line
    if ((next.toRowOff ?? 0) !== to.offset) next.toRowOff = to.offset
  } else {
    if (next.fromCol !== from.line) next.fromCol = from.line
    if ((next.fromColOff ?? 0) !== from.offset) next.fromColOff = from.offset
    if (next.toCol !== to.line) next.toCol = to.line
    if ((next.toColOff ?? 0) !== to.offset) next.toColOff = to.offset
  }
  return next.share()
}

/** Whether the drawing is tied to two cells, but keeps its size when cells are resized. */
export const keepsSize = ({ kind, editAs, drawing }: DrawingAnchor): boolean =>
  kind === AnchorKind.TwoCell && (editAs !== AnchorKind.TwoCell || drawing.hidesRows)

/** Whether the drawing keeps its place when rows above it or columns before it change. */
export const keepsPlace = ({ editAs }: DrawingAnchor): boolean => editAs === AnchorKind.Absolute

/** Returns the positions of rows or columns. Undefined if no view shows the sheet. */
export const linesOf = ({ drawings }: Worksheet, areRows: boolean): LinePlaces | undefined =>
  areRows ? drawings.places?.rows : drawings.places?.columns

/**
 * Returns the height or width of a drawing before its cells change. If all cells between its corners are hidden, this is
 * the size of its frame.
 */
export function sizeBefore(anchor: DrawingAnchor, areRows: boolean, lines: LinePlaces): number {
  const { from, to } = spanOf(anchor.coords, areRows)
  // The old heights of rows far below the visible ones are not known any more, but the anchor knows its own height.
  const size =
    keptHeightAt(anchor, areRows) ??
    (areRows && keepsSize(anchor) ? anchor.height : distanceBetween(from, to, line => lines.exactSize(line)))
  if (size > 0 || !anchor.isHidden) return size
  const { width, height } = anchor.frame
  return areRows ? height : width
}

const keptHeightAt = ({ coords }: DrawingAnchor, areRows: boolean): number | undefined =>
  areRows ? keptHeights.get(coords)?.height : undefined

/** Position and height that a drawing gets again when the rows under it have their old heights. */
export interface KeptHeight {
  /** Old coordinates, of which only the rows are used. */
  readonly coords: Readonly<CAnchorCoords>
  /** Height in mm, based on the exact heights of the rows. */
  readonly height: number
}

/** Kept heights by coordinates. When undo restores the coordinates, it finds the height with them. */
const keptHeights = new WeakMap<Readonly<CAnchorCoords>, KeptHeight>()

export function keepHeight(coords: Readonly<CAnchorCoords>, keptHeight: KeptHeight | undefined): void {
  if (keptHeight) keptHeights.set(coords, keptHeight)
}

/**
 * Returns the height that the drawing keeps. Returns undefined if it is resized with its rows, or if no height is known
 * and no view shows the sheet.
 */
export function keptHeightOf(anchor: DrawingAnchor): KeptHeight | undefined {
  const { coords, sheet } = anchor
  if (!keepsSize(anchor)) return undefined
  const known = keptHeights.get(coords)
  const rows = sheet?.places?.rows
  if (known || !rows) return known
  return { coords, height: sizeBefore(anchor, true, rows) }
}
