/** Where drawings begin and end along the rows, or along the columns, and how high they are when rows grow under them. */
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, type CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { distanceBetween, type LineMarker } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'

export interface AnchorSpan {
  readonly from: LineMarker
  readonly to: LineMarker
}

/** A drawing that is tied to other lines from now on. */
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

/** Only what differs is set: rows that come in front of thousands of drawings change two numbers of each. */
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

/** What a drawing does whose cells change. */
export const keepsSize = ({ kind, editAs, drawing }: DrawingAnchor): boolean =>
  kind === AnchorKind.TwoCell && (editAs !== AnchorKind.TwoCell || drawing.hidesRows)
export const keepsPlace = ({ editAs }: DrawingAnchor): boolean => editAs === AnchorKind.Absolute

/** What a drawing goes back to when the rows under it have their old heights again. */
export interface KeptHeight {
  /** Only the rows of these count. */
  readonly coords: Readonly<CAnchorCoords>
  /** In mm, along the exact heights of the rows. */
  readonly height: number
}

/** Held by the coordinates, so that undo finds it with them. */
const keptHeights = new WeakMap<Readonly<CAnchorCoords>, KeptHeight>()

export function keepHeight(coords: Readonly<CAnchorCoords>, kept: KeptHeight | undefined): void {
  if (kept) keptHeights.set(coords, kept)
}

/** Undefined for drawings that grow with their rows, and without a view. */
export function keptHeightOf(anchor: DrawingAnchor): KeptHeight | undefined {
  const { coords, sheet } = anchor
  if (!keepsSize(anchor)) return undefined
  const known = keptHeights.get(coords)
  const rows = sheet?.places?.rows
  if (known || !rows) return known
  const { from, to } = spanOf(coords, true)
  return { coords, height: distanceBetween(from, to, row => rows.exactSize(row)) }
}
