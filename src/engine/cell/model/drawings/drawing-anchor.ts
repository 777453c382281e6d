import { isNormalRotation } from '../../../common/drawing/format/rotation'
import { shapeFields } from '../../../common/drawing/objects/drawing-props'
import { StaleAfter } from '../../../common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import {
  AnchorKind,
  CAnchorCoords,
  setDrawingBaseCoords,
  type SheetAnchor,
} from '../../../common/drawing/objects/sheet-anchor'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { keepsSize } from './anchor-spans'
import {
  type CellPlaces,
  distanceBetween,
  type LineMarker,
  type LinePlaces,
  markerAt,
  markerFrom,
  mirroredCorner,
  positionOfMarker,
  placeTolerance,
} from './cell-places'
import type { CellPosition } from '../sheet-selection'
import { hasOwnSize, isInHiddenLines, startBesideHidden } from './lines-under'
import type { SheetDrawings } from './sheet-drawings'

/** Position and size on the sheet, in mm. */
interface AnchorBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

type AnchorOptions = { readonly [Name in 'kind' | 'editAs' | 'coords']?: SheetAnchor[Name] | undefined }

const noCoords = new CAnchorCoords().share()
const noBox: AnchorBox = { x: 0, y: 0, width: 0, height: 0 }

/**
 * Ties a drawing to the cells of its sheet, or to a fixed place on it. The frame that the drawing itself stores is
 * calculated from the anchor whenever cells are displayed in other places. When a command changes the frame, the anchor
 * is calculated from it instead.
 */
export class DrawingAnchor implements SheetAnchor {
  /**
   * Drawings of the sheet that contains this one, or contained it last. Undefined for a drawing that has never been on
   * a sheet.
   */
  sheet: SheetDrawings | undefined = undefined
  readonly drawing: GraphicObjectBase
  readonly kind: AnchorKind
  readonly editAs: AnchorKind
  coords: Readonly<CAnchorCoords>
  private box = noBox
  /** Version of the cell positions for which `box` was calculated. */
  private version = -1
  /** Version of the cell positions to which the drawing's frame belongs. */
  private frameVersion = -1

  constructor(
    drawing: GraphicObjectBase,
    { kind = AnchorKind.TwoCell, editAs = kind, coords = noCoords }: AnchorOptions = {},
  ) {
    this.drawing = drawing
    this.kind = kind
    this.editAs = editAs
    this.coords = soundCoords(coords)
  }

  get width(): number {
    return this.boundsFromCells().width
  }

  get height(): number {
    return this.boundsFromCells().height
  }

  /**
   * Returns the area that the anchor gives to the drawing. All values are 0 if no view shows the sheet. If the drawing
   * is turned on its side, `height` is the drawing's own width.
   */
  boundsFromCells(): AnchorBox {
    const { placesVersion = 0, places } = this.sheet ?? {}
    if (this.version !== placesVersion) {
      this.version = placesVersion
      this.box = this.calculateBounds(places)
    }
    return this.box
  }

  private calculateBounds(places: CellPlaces | undefined): AnchorBox {
    const { kind, coords } = this
    const { posX = 0, posY = 0, extX = 0, extY = 0 } = coords
    if (!places) return noBox
    const [from, to] = [markersOf(coords, 'from'), markersOf(coords, 'to')]
    const isAbsolute = kind === AnchorKind.Absolute
    const left = isAbsolute ? posX : positionOfMarker(places.columns, from.column)
    const y = isAbsolute ? posY : positionOfMarker(places.rows, from.row)
    const isTwoCell = kind === AnchorKind.TwoCell
    const width = isTwoCell ? Math.max(0, positionOfMarker(places.columns, to.column) - left) : extX
    const height = isTwoCell ? this.heightFromCells(places.rows, from.row, to.row) : extY
    return { x: places.isRightToLeft ? mirroredCorner - left - width : left, y, width, height }
  }

  /**
   * Returns the height between two markers. A drawing that keeps its size has it on the screen too, where rows can be
   * displayed higher than they are.
   */
  private heightFromCells(rows: LinePlaces, from: LineMarker, to: LineMarker): number {
    if (keepsSize(this)) return distanceBetween(from, to, row => rows.exactSize(row))
    return Math.max(0, positionOfMarker(rows, to) - positionOfMarker(rows, from))
  }

  /**
   * Whether the drawing's frame belongs to the cells as they are displayed now. Later changes by a command don't count.
   */
  get isPlaced(): boolean {
    return this.sheet !== undefined && this.frameVersion === this.sheet.placesVersion
  }

  /** Whether the drawing is hidden because all of its columns or rows are hidden. */
  get isHidden(): boolean {
    const { places } = this.sheet ?? {}
    return places !== undefined && isInHiddenLines(this, places)
  }

  /** Area on the sheet according to the frame that the drawing stores. A hidden drawing keeps its last frame. */
  get frame(): AnchorBox {
    const { offX = 0, offY = 0, extX = 0, extY = 0, rot } = this.drawing.props.spPr.xfrm
    return turnedBox({ x: offX, y: offY, width: extX, height: extY }, rot)
  }

  /**
   * Sets the drawing's frame to the displayed position of its cells. This is only recorded as a change of the document
   * with `isRecorded`.
   */
  place({ isRecorded = false } = {}): void {
    const { drawing } = this
    if (!this.sheet?.places || this.isPlaced || this.isHidden) return
    this.frameVersion = this.sheet.placesVersion
    const { xfrm } = drawing.props.spPr
    const box = turnedBox(this.boundsFromCells(), xfrm.rot)
    const { offX, offY, extX, extY } = xfrm
    if (sameBox({ x: offX, y: offY, width: extX, height: extY }, box)) return
    const frame = xfrm.copy()
    Object.assign(frame, { offX: box.x, offY: box.y, extX: box.width, extY: box.height })
    if (isRecorded) shapeFields.xfrm.set(drawing, frame)
    else shapeFields.xfrm.put(drawing, frame.share())
  }

  /**
   * Ties the drawing to the cells under it, after a command has moved or resized it. Must be called within an undo
   * step.
   */
  cellsFromBounds(): void {
    const { drawing } = this
    const { places } = this.sheet ?? {}
    if (!places) return
    const { frame } = this
    if (sameBox(frame, this.boundsFromCells())) return
    const { placesVersion = -1 } = this.sheet ?? {}
    const box = hasOwnSize(this) ? besideHiddenLines(frame, places) : frame
    const start = startOf(box, places)
    setDrawingBaseCoords(drawing, coordsUnder(box, places, keepsSize(this)))
    // A drawing that was rotated or enlarged beyond the edge of the sheet is moved back.
    const isInPlace = start >= -placeTolerance && box.y >= -placeTolerance && sameBox(box, frame)
    this.frameVersion = isInPlace ? placesVersion : -1
    if (!isInPlace) this.place({ isRecorded: true })
  }

  /**
   * Returns an anchor for the same place that is tied to cells at both ends. Returns this anchor if it already is, or
   * if no view shows the sheet.
   */
  heldByCells(): DrawingAnchor {
    const { drawing, kind, sheet } = this
    if (kind === AnchorKind.TwoCell || !sheet?.places) return this
    const coords = coordsUnder(this.boundsFromCells(), sheet.places, true).copy()
    // A hidden drawing still begins in its hidden cell, and not in the next one that is shown.
    if (kind === AnchorKind.OneCell) {
      const { fromCol, fromColOff, fromRow, fromRowOff } = this.coords
      Object.assign(coords, { fromCol, fromColOff, fromRow, fromRowOff })
    }
    return new DrawingAnchor(drawing, { kind: AnchorKind.TwoCell, editAs: kind, coords: coords.share() })
  }

  onCoordsChanged(): void {
    this.outdate()
    this.drawing.invalidate(StaleAfter.Extents)
  }

  refreshFromTransform(): void {
    if (!this.sheet?.workbook.isReplaying) this.cellsFromBounds()
  }

  outdate(): void {
    this.version = this.frameVersion = -1
    this.sheet?.anchorsChanged()
  }

  /** Cell in the last row and the last column of the drawing. */
  get lastCell(): CellPosition {
    const { coords, kind } = this
    const { places } = this.sheet ?? {}
    const { row, column } = markersOf(coords, kind === AnchorKind.TwoCell ? 'to' : 'from')
    if (kind === AnchorKind.TwoCell || !places) return { row: row.line, column: column.line }
    const { x, y, width, height } = this.boundsFromCells()
    const right = places.isRightToLeft ? mirroredCorner - x : x + width
    return { row: markerAt(places.rows, y + height).line, column: markerAt(places.columns, right).line }
  }

  /** Whether resizing the lines from `first` on can move or resize the drawing, or move other cells under it. */
  isAffectedFrom({ areRows, first }: { readonly areRows: boolean; readonly first: number }): boolean {
    const { kind, coords } = this
    const lineAt = (end: 'from' | 'to'): number => markersOf(coords, end)[areRows ? 'row' : 'column'].line
    if (kind === AnchorKind.OneCell) return lineAt('from') >= first
    if (kind === AnchorKind.TwoCell) return Math.max(lineAt('from'), lineAt('to')) >= first
    return this.lastCell[areRows ? 'row' : 'column'] >= first
  }
}

/** Returns an anchor with the same position for another drawing. */
export function copyAnchor({ kind, editAs, coords }: DrawingAnchor, drawing: GraphicObjectBase): DrawingAnchor {
  return new DrawingAnchor(drawing, { kind, editAs, coords })
}

// Coordinates

/** Position of a drawing's corner in the cells. */
interface CellMarker {
  readonly column: LineMarker
  readonly row: LineMarker
}

function markersOf(coords: Readonly<CAnchorCoords>, end: 'from' | 'to'): CellMarker {
  const { fromCol = 0, fromColOff = 0, fromRow = 0, fromRowOff = 0 } = coords
  const { toCol = 0, toColOff = 0, toRow = 0, toRowOff = 0 } = coords
  return end === 'from'
    ? { column: { line: fromCol, offset: fromColOff }, row: { line: fromRow, offset: fromRowOff } }
    : { column: { line: toCol, offset: toColOff }, row: { line: toRow, offset: toRowOff } }
}

/** Returns the distance between the box and the edge at which the columns begin. */
const startOf = ({ x, width }: AnchorBox, { isRightToLeft }: CellPlaces): number =>
  isRightToLeft ? mirroredCorner - x - width : x

/**
 * Moves a box that begins just in front of hidden lines to the line after them. Otherwise it would belong to the hidden
 * ones, and disappear.
 */
function besideHiddenLines(box: AnchorBox, places: CellPlaces): AnchorBox {
  const start = startOf(box, places)
  const shift = startBesideHidden(places.columns, start) - start
  return { ...box, x: places.isRightToLeft ? box.x - shift : box.x + shift, y: startBesideHidden(places.rows, box.y) }
}

/**
 * Returns the coordinates of a box. If `isSizeKept`, its height counts in the exact heights of rows, which can be smaller
 * than the displayed ones.
 */
function coordsUnder(box: AnchorBox, places: CellPlaces, isSizeKept: boolean): Readonly<CAnchorCoords> {
  const { columns, rows } = places
  const start = startOf(box, places)
  const left = Math.max(0, start)
  const top = Math.max(0, box.y)
  const right = Math.max(0, left + box.width)
  const bottom = Math.max(0, top + box.height)
  const from = { column: markerAt(columns, left), row: markerAt(rows, top) }
  const lastRow = isSizeKept
    ? markerFrom(from.row, bottom - top, row => rows.exactSize(row), rows.lastLine)
    : markerAt(rows, bottom)
  const to = { column: markerAt(columns, right), row: lastRow }
  return coordsOf(from, to, { posX: left, posY: top, extX: box.width, extY: box.height })
}

function coordsOf(
  from: CellMarker,
  to: CellMarker,
  { posX, posY, extX, extY }: Pick<CAnchorCoords, 'posX' | 'posY' | 'extX' | 'extY'>,
): Readonly<CAnchorCoords> {
  return new CAnchorCoords({
    fromCol: from.column.line,
    fromColOff: from.column.offset,
    fromRow: from.row.line,
    fromRowOff: from.row.offset,
    toCol: to.column.line,
    toColOff: to.column.offset,
    toRow: to.row.line,
    toRowOff: to.row.offset,
    posX,
    posY,
    extX,
    extY,
  }).share()
}

/**
 * Returns the coordinates with invalid values from a file, such as cells outside the sheet, replaced by the nearest
 * valid ones.
 */
function soundCoords(coords: Readonly<CAnchorCoords>): Readonly<CAnchorCoords> {
  const line = (value: number | undefined, last: number): number | undefined =>
    value === undefined ? undefined : Math.max(0, Math.min(value, last))
  const length = (value: number | undefined): number | undefined =>
    value === undefined ? undefined : Number.isFinite(value) ? Math.max(0, value) : 0
  const { fromColOff, fromRowOff, toColOff, toRowOff, posX, posY, extX, extY } = coords
  const sound = new CAnchorCoords({
    fromCol: line(coords.fromCol, lastSheetColumn),
    fromRow: line(coords.fromRow, lastSheetRow),
    toCol: line(coords.toCol, lastSheetColumn),
    toRow: line(coords.toRow, lastSheetRow),
    fromColOff: length(fromColOff),
    fromRowOff: length(fromRowOff),
    toColOff: length(toColOff),
    toRowOff: length(toRowOff),
    posX: length(posX),
    posY: length(posY),
    extX: length(extX),
    extY: length(extY),
  })
  return sound.isEqual(coords) ? coords : sound.share()
}

/**
 * Converts the frame of a drawing that is turned on its side to the area that it covers on the sheet, or the other way
 * round. Other drawings keep their box.
 */
export function turnedBox(box: AnchorBox, rot = 0): AnchorBox {
  if (rot === 0 || !Number.isFinite(rot) || isNormalRotation(rot)) return box
  const { x, y, width, height } = box
  const shift = (width - height) / 2
  return { x: x + shift, y: y - shift, width: height, height: width }
}

const isNear = (value: number | undefined, other: number): boolean =>
  value !== undefined && Math.abs(value - other) <= placeTolerance

const sameBox = (one: { readonly [Side in keyof AnchorBox]: number | undefined }, other: AnchorBox): boolean =>
  isNear(one.x, other.x) && isNear(one.y, other.y) && isNear(one.width, other.width) && isNear(one.height, other.height)
