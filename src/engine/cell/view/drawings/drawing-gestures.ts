/** Handles pointer input on drawings. Points are in pixels of the canvas. */
import { objectRegistry } from '../../../common/base/object-registry'
import { platform } from '../../../common/base/platform'
import {
  cancelPress,
  cursorInfoAt,
  pointerDown,
  pointerMove,
  pointerUp,
} from '../../../common/drawing/control/controller'
import {
  askCursorBelowHandles,
  countPresses,
  currentPointer,
  withoutKeys,
} from '../../../common/drawing/control/gestures/pointer-state'
import { getSelectionBounds } from '../../../common/drawing/control/selection/selection-bounds'
import { getTouchAnswers, takesFinger } from '../../../common/drawing/control/gestures/touch-answers'
import { setHitDistances } from '../../../common/drawing/geometry/hit-distances'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { FingerTrack } from '../../../common/input/touch/gestures'
import { isTapOnCaret, textCaret } from '../../../common/page/text-ends'
import type { BookView } from '../book/book-view'
import { closeCellEditor } from '../book/cell-editing'
import type { GridDrag } from '../input/grid-drags'
import { drawingAreaAt, drawingAreaNow, type SheetDrawingArea } from './sheet-drawing-area'
import { drawingObjectsOf, type SheetDrawingObjects } from './sheet-drawing-objects'

/** Sets the distances at which drawings are hit. They depend on the zoom, because they are constant on the screen. */
function prepareHits({ pixelsPerMillimetre }: SheetDrawingArea, isFinger: boolean): void {
  setHitDistances(platform.screen.pixelRatio / pixelsPerMillimetre, isFinger)
}

/**
 * Returns a position on the sheet for hits on drawings. Undefined while cells are picked, and if there is nothing to
 * hit.
 */
function placeOnDrawings(book: BookView, point: Point) {
  if (book.isPickingReferences || book.dialogSelection) return undefined
  const objects = drawingObjectsOf(book)
  if (objects.sheet.drawings.list.length === 0 && objects.controller.isIdle) return undefined
  const area = drawingAreaAt(book.activeSheetView, point)
  return area && { objects, area, ...area.toSheet(point) }
}

function drawingUnder(book: BookView, point: Point) {
  const drawingPoint = placeOnDrawings(book, point)
  if (!drawingPoint) return undefined
  const { objects, area, x, y } = drawingPoint
  prepareHits(area, false)
  const info = cursorInfoAt(objects.controller, currentPointer(false), x, y, 0)
  if (!info) return undefined
  const cursor = info.cursor === 'text' || objects.canEdit ? info.cursor : 'default'
  return { cursor, drawing: objectRegistry.get(info.objectId), x, y }
}

/** Returns the mouse cursor for a press at this point, or undefined if there is no drawing. */
export const drawingCursorAt = (book: BookView, point: Point): string | undefined => drawingUnder(book, point)?.cursor

/** Drawing under the mouse in each view. */
const hovered = new WeakMap<BookView, GraphicObjectBase>()

/**
 * Informs drawings about the position of the mouse, and returns the mouse cursor for it. `point` is undefined if the
 * mouse has left the grid.
 */
export function hoverDrawings(book: BookView, point: Point | undefined): string | undefined {
  const { cursor, drawing, x = 0, y = 0 } = (point && drawingUnder(book, point)) ?? {}
  const before = hovered.get(book)
  if (before && before !== drawing) {
    hovered.delete(book)
    before.onHovered?.(undefined)
  }
  if (drawing instanceof GraphicObjectBase && drawing.onHovered) {
    hovered.set(book, drawing)
    drawing.onHovered({ x, y })
  }
  return cursor
}

/**
 * Returns what a finger at this point moves in the drawings, or undefined if it scrolls the sheet. While a cell is
 * edited, fingers are only for drawing tools.
 */
export function fingerTrackAt(book: BookView, point: Point): FingerTrack | undefined {
  const isForCells = book.cellEditor.isOpen && drawingObjectsOf(book).controller.isIdle
  const drawingPoint = isForCells ? undefined : placeOnDrawings(book, point)
  if (!drawingPoint) return undefined
  prepareHits(drawingPoint.area, true)
  return takesFinger(drawingPoint.objects.controller, { x: drawingPoint.x, y: drawingPoint.y, page: 0 })
}

/**
 * Whether a drawing is selected and a tap at this point is beside all drawings. It can still hit a handle, because
 * fingers hit these from a distance.
 */
export function isBesideDrawings(book: BookView, point: Point): boolean {
  const drawingPoint = book.isDrawingSelected ? placeOnDrawings(book, point) : undefined
  if (!drawingPoint) return false
  const { objects, area, x, y } = drawingPoint
  const { controller } = objects
  prepareHits(area, true)
  if (!controller.isIdle || controller.activeGeometry) return false
  return !askCursorBelowHandles(controller, { pointer: currentPointer(true), x, y, page: 0 })
}

/**
 * Starts a press on a drawing, which closes the cell editor. The selected cells stay selected. Returns undefined if the
 * cell editor has to stay open, and for a press elsewhere, which deselects the drawings and has to be handled by the
 * cells. `isResting` is true for a long press.
 */
export function pressDrawings(
  book: BookView,
  point: Point,
  isFinger: boolean,
  isResting = false,
): GridDrag | undefined {
  const drawingPoint = placeOnDrawings(book, point)
  const objects = drawingObjectsOf(book)
  if (!drawingPoint) {
    objects.deselect()
    return undefined
  }
  const { area, x, y } = drawingPoint
  const { controller } = objects
  const pointer = currentPointer(isFinger, isResting)
  prepareHits(area, isFinger)
  const hit = cursorInfoAt(controller, withoutKeys(pointer), x, y, 0)
  if (!hit) {
    objects.deselect()
    return undefined
  }
  const clickCount = countPresses({ presses: pointer.clickCount, isResting }, hit.cursor === 'text')
  if (!closeCellEditor(book) || !pointerDown(controller, { ...pointer, clickCount }, x, y, 0)) return undefined
  objects.selectionChanged()
  return drawingDrag(objects, area, point, isFinger)
}

/** Returns a drag that stays in the pane in which it has begun. */
function drawingDrag(objects: SheetDrawingObjects, area: SheetDrawingArea, start: Point, isFinger: boolean): GridDrag {
  const { controller, sheetView } = objects
  let last = start
  const send = (act: typeof pointerMove): void => {
    const now = drawingAreaNow(sheetView, area)
    prepareHits(now, isFinger)
    const { x, y } = now.toSheet(last)
    act(controller, currentPointer(isFinger), x, y, 0)
  }
  return {
    move(point) {
      last = point
      send(pointerMove)
      return undefined
    },
    end() {
      send(pointerUp)
      objects.selectionChanged()
    },
    cancel: () => cancelPress(controller),
  }
}

// Queries for touch handles and menus, with points in layout pixels of the view

/**
 * Returns the box around the selected drawings on the screen. Undefined while text in a drawing is edited, unless
 * `ignoresText` is true.
 */
export function selectedDrawingsBox(book: BookView, ignoresText = false) {
  const objects = drawingObjectsOf(book)
  if (!objects.hasSelection) return undefined
  const { controller } = objects
  const box = ignoresText ? getSelectionBounds(controller, true)?.union : getTouchAnswers(controller).object
  if (!box) return undefined
  const { left, top, right, bottom } = box
  const { viewPort } = objects.view
  const [start, end] = [viewPort.toScreen({ x: left, y: top }), viewPort.toScreen({ x: right, y: bottom })]
  return { left: start.x, top: start.y, right: end.x, bottom: end.y, page: 0 }
}

/**
 * Called when a tap begins. Returns a function that answers, when the tap has ended, whether it was on the cursor in the
 * text of a drawing, so that the menu opens. A tap that brings the keyboard back doesn't count.
 */
export function watchShapeCaret(book: BookView, point: Point): () => boolean {
  const { controller, view } = drawingObjectsOf(book)
  const before = book.textInput?.hasFocus ? textCaret(controller) : undefined
  return () => isTapOnCaret(point, view.viewPort, before, textCaret(controller))
}
