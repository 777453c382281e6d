/** Inserts new shapes and pictures at the active cell. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { runObjectsCommand } from '../../../common/drawing/control/commands/command-protocol'
import { pointerDown, pointerUp } from '../../../common/drawing/control/controller'
import { DrawingAction } from '../../../common/drawing/control/commands/drawing-actions'
import { fillPictureShape } from '../../../common/drawing/control/commands/drawing-builders'
import { startDrawing, startFreeLine } from '../../../common/drawing/control/commands/drawing-tools'
import { newDrawingStep } from '../../../common/drawing/control/commands/pasted-copies'
import type { DrawingPointer } from '../../../common/drawing/control/gestures/pointer-state'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CPictureShape } from '../../../common/drawing/objects/picture/picture-shape'
import { getDefaultShapeSize } from '../../../common/drawing/objects/shape/shape-factory'
import type { Point } from '../../../common/graphics/matrix-2d'
import { imageLoader } from '../../../common/images/image-loader'
import { type LinePlaces, mirroredCorner } from '../../model/drawings/cell-places'
import { cellForInsertion } from '../selection/selection-from-pointer'
import { drawingAreas } from './sheet-drawing-area'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

interface Size {
  readonly width: number
  readonly height: number
}

/**
 * Returns the position, in mm, of a new drawing with this size whose corner is at the start of a selected cell: its upper
 * left corner or, on a right-to-left sheet, its upper right one. At the end of the sheet, the drawing begins before the
 * cell.
 */
export function placeAtCell({ places, sheetView }: SheetDrawingObjects, { width, height }: Size): Point {
  if (!places) return { x: 0, y: 0 }
  const { row, column } = cellForInsertion(sheetView)
  const x = startWithRoom(places.columns, column, width)
  return { x: places.isRightToLeft ? mirroredCorner - x - width : x, y: startWithRoom(places.rows, row, height) }
}

function startWithRoom(lines: LinePlaces, line: number, size: number): number {
  const end = lines.start(lines.lastLine) + lines.size(lines.lastLine)
  return Math.max(0, Math.min(lines.start(line), end - size))
}

/** Scrolls to the selected drawing, so that new drawings are visible. */
export function showSelected({ controller, view }: SheetDrawingObjects): void {
  const [drawing] = controller.selectedDrawings
  if (!drawing) return
  const { x, y, extX: width, extY: height } = drawing
  view.viewPort.scrollTo({ x, y, width, height })
}

/**
 * Returns by how much a new drawing must be moved, in mm, so that it doesn't begin almost where another drawing does. The
 * view can have been scrolled a little since that one was inserted in its middle.
 */
function stepAside(objects: SheetDrawingObjects, place: Point, width: number): Point {
  objects.layOutAll()
  const isRightToLeft = objects.places?.isRightToLeft === true
  const beginningOf = (x: number, length: number): number => (isRightToLeft ? x + length : x)
  const beginning = beginningOf(place.x, width)
  const aside = { x: 0, y: 0 }
  const isNear = (one: number, other: number): boolean => Math.abs(one - other) < newDrawingStep / 2
  const isTaken = ({ x, y, extX }: GraphicObjectBase): boolean =>
    isNear(beginningOf(x, extX), beginning + aside.x) && isNear(y, place.y + aside.y)
  while (objects.getDrawings().some(isTaken)) {
    aside.x += isRightToLeft ? -newDrawingStep : newDrawingStep
    aside.y += newDrawingStep
  }
  return aside
}

/** Whether drawings can be inserted. Reports an error if the sheet is protected. */
export function mayInsertDrawings({ book, sheet, canEdit }: SheetDrawingObjects): boolean {
  if (!canEdit) return false
  const isForbidden = sheet.isForbidden('objects')
  if (isForbidden) book.editor.reportError(c_oZylError.ID.ProtectedSheetCellError)
  return !isForbidden
}

const tap: DrawingPointer = {
  button: 'left',
  clickCount: 1,
  isPressed: true,
  ctrl: false,
  shift: false,
  isFinger: true,
}

/**
 * Inserts a shape with the size that it gets by a tap. It begins where no earlier one does. Free lines are not inserted;
 * the user has to draw them.
 */
export function addShapeByPreset(objects: SheetDrawingObjects, preset: string): void {
  const { controller } = objects
  if (!mayInsertDrawings(objects)) return
  if (startFreeLine(controller, preset)) return
  const size = getDefaultShapeSize(preset)
  const place = placeAtCell(objects, size)
  const aside = stepAside(objects, place, size.width)
  const [x, y] = [place.x + aside.x, place.y + aside.y]
  startDrawing(controller, preset)
  pointerDown(controller, tap, x, y, 0)
  pointerUp(controller, { ...tap, isPressed: false }, x, y, 0)
  showSelected(objects)
}

/** Returns a size that is reduced in proportion, if necessary, to fit into the visible part of the sheet. */
export function fitPictureToView({ sheetView }: SheetDrawingObjects, size: Size): Size {
  const { visibleCellRange: shown, cellCanvas } = sheetView
  const scrolling = drawingAreas(sheetView).find(({ pane }) => !pane.hasFrozenColumns && !pane.hasFrozenRows)
  const { left = 0, top = 0, right = 0, bottom = 0 } = scrolling?.visibleArea ?? {}
  // The last column and row are left out, because they may be visible only in part. If there is only one, the visible
  // area is the limit.
  const width = (sheetView.columnLeft(shown.c2) - sheetView.columnLeft(shown.c1)) * cellCanvas.millimetresPerPixelX
  const height = (sheetView.rowTop(shown.r2) - sheetView.rowTop(shown.r1)) * cellCanvas.millimetresPerPixelY
  const [mostWidth, mostHeight] = [
    Math.min(width || Infinity, right - left),
    Math.min(height || Infinity, bottom - top),
  ]
  const factor = Math.min(1, mostWidth > 0 ? mostWidth / size.width : 1, mostHeight > 0 ? mostHeight / size.height : 1)
  return { width: size.width * factor, height: size.height * factor }
}

/** Returns a frame in the middle of the visible area, or beside an earlier drawing there. It is no larger than the area. */
export function frameInView(objects: SheetDrawingObjects, size: Size) {
  const { width, height } = fitPictureToView(objects, size)
  const scrolling = drawingAreas(objects.sheetView).find(({ pane }) => !pane.hasFrozenColumns && !pane.hasFrozenRows)
  const { left = 0, top = 0, right = width, bottom = height } = scrolling?.visibleArea ?? {}
  const [x, y] = [Math.max(left, (left + right - width) / 2), Math.max(top, (top + bottom - height) / 2)]
  const aside = stepAside(objects, { x, y }, width)
  return { offX: x + aside.x, offY: y + aside.y, extX: width, extY: height }
}

/** Distance between pictures in a column, in mm. */
const pictureGap = 5
/** Size, in mm, of pictures that don't specify one, such as some vector graphics. */
const usualSize: Size = { width: 50, height: 50 }

/**
 * Inserts pictures in one undo step, and selects them. The pictures must already be loaded. They are placed below each
 * other if `isColumn` is true. Otherwise, each covers most of the previous one. The first one begins beside earlier
 * drawings at the active cell.
 */
export function insertPictures(objects: SheetDrawingObjects, ids: readonly string[], { isColumn = false } = {}): void {
  const { controller, places } = objects
  if (!mayInsertDrawings(objects)) return
  const insert = (): void => {
    clearSelection(controller)
    const direction = places?.isRightToLeft ? -1 : 1
    let height = 0
    const pictures = ids.map((id, index) => {
      const size = fitPictureToView(objects, imageLoader.getNaturalSize(id) ?? usualSize)
      const top = isColumn && index > 0 ? height + pictureGap : index * newDrawingStep
      height = Math.max(height, top + size.height)
      return { id, size, top }
    })
    const corner = placeAtCell(objects, { width: 0, height })
    const aside = stepAside(objects, corner, 0)
    pictures.forEach(({ id, size, top }, index) => {
      const { x } = placeAtCell(objects, size)
      const across = aside.x + (isColumn ? 0 : direction * index * newDrawingStep)
      const picture = new CPictureShape()
      fillPictureShape(picture, id, { x: x + across, y: corner.y + aside.y + top, ...size })
      objects.insertDrawing(picture)
      selectDrawing(controller, picture, 0)
    })
  }
  runObjectsCommand(controller, insert, [], { description: DrawingAction.AddShape })
  showSelected(objects)
}
