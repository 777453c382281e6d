/** The pointers on drawings. Points are pixels of the canvas. */
import { objectRegistry } from '../../../common/base/object-registry'
import { platform } from '../../../common/base/platform'
import {
  cancelPress,
  cursorInfoAt,
  pointerDown,
  pointerMove,
  pointerUp,
} from '../../../common/drawing/control/controller'
import { currentPointer, withoutKeys } from '../../../common/drawing/control/pointer-state'
import { getSelectionBounds } from '../../../common/drawing/control/selection-bounds'
import { getTouchAnswers, takesFinger } from '../../../common/drawing/control/touch-answers'
import { setHitDistances } from '../../../common/drawing/geometry/hit-distances'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { FingerTrack } from '../../../common/input/touch/gestures'
import type { SelectionBounds } from '../../../common/input/touch/touch-delegate'
import {
  dragTextEnd as dragEnd,
  isOnEditedText,
  selectedTextEnds as getTextEnds,
  textCaretPlace,
} from '../../../common/page/text-ends'
import type { BookView } from '../book/book-view'
import { closeCellEditor } from '../book/cell-editing'
import type { GridDrag } from '../input/grid-drags'
import { drawingAreaAt, drawingAreaNow, type SheetDrawingArea } from './sheet-drawing-area'
import { drawingObjectsOf, type SheetDrawingObjects } from './sheet-drawing-objects'

/** What is the same on the screen differs with the zoom. */
function prepareHits({ pixelsPerMillimetre }: SheetDrawingArea, isFinger: boolean): void {
  setHitDistances(platform.screen.pixelRatio / pixelsPerMillimetre, isFinger)
}

/** Where drawings take no part: cells are edited or picked, or there is nothing to hit. */
function placeOnDrawings(book: BookView, point: Point) {
  if (book.isPickingReferences || book.dialogSelection) return undefined
  const objects = drawingObjectsOf(book)
  if (objects.sheet.drawings.list.length === 0 && objects.controller.isIdle) return undefined
  const area = drawingAreaAt(book.activeSheetView, point)
  return area && { objects, area, ...area.toSheet(point) }
}

function drawingUnder(book: BookView, point: Point) {
  const place = placeOnDrawings(book, point)
  if (!place) return undefined
  const { objects, area, x, y } = place
  prepareHits(area, false)
  const info = cursorInfoAt(objects.controller, currentPointer(false), x, y, 0)
  if (!info) return undefined
  const cursor = info.cursor === 'text' || objects.canEdit ? info.cursor : 'default'
  return { cursor, drawing: objectRegistry.get(info.objectId), x, y }
}

/** What a press there would do; undefined beside all drawings. */
export const drawingCursorAt = (book: BookView, point: Point): string | undefined => drawingUnder(book, point)?.cursor

/** Of each view, the drawing under the mouse. */
const hovered = new WeakMap<BookView, GraphicObjectBase>()

/** The same while the mouse moves there: drawings hear of it. Undefined: it has left. */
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

/** What a finger that goes down there moves of the drawings, in place of the sheet. While a cell is edited, only pens draw. */
export function fingerTrackAt(book: BookView, point: Point): FingerTrack | undefined {
  const isForCells = book.cellEditor.isOpen && drawingObjectsOf(book).controller.isIdle
  const place = isForCells ? undefined : placeOnDrawings(book, point)
  if (!place) return undefined
  prepareHits(place.area, true)
  return takesFinger(place.objects.controller, { x: place.x, y: place.y, page: 0 })
}

/**
 * A press on a drawing. What was typed into a cell is written, and the selected cells stay. A press elsewhere leaves the drawings,
 * and is one on the cells: then the answer is undefined. `isResting`: a long press.
 */
export function pressDrawings(
  book: BookView,
  point: Point,
  isFinger: boolean,
  isResting = false,
): GridDrag | undefined {
  const place = placeOnDrawings(book, point)
  const objects = drawingObjectsOf(book)
  if (!place) {
    objects.deselect()
    return undefined
  }
  const { area, x, y } = place
  const { controller } = objects
  const pointer = currentPointer(isFinger, isResting)
  prepareHits(area, isFinger)
  if (!cursorInfoAt(controller, withoutKeys(pointer), x, y, 0)) {
    objects.deselect()
    return undefined
  }
  if (!closeCellEditor(book) || !pointerDown(controller, pointer, x, y, 0)) return undefined
  objects.selectionChanged()
  return drawingDrag(objects, area, point, isFinger)
}

/** It stays in the pane in which it has begun. */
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

// What the fingers' handles and menus ask. These points are layout pixels of the view.

/** Around the selected drawings on the screen; undefined while text in one is edited, unless that doesn't matter. */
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

/** Below the cursor in a drawing's text, or so far down on it: 0 is its upper end. */
export function shapeCaretPlace(book: BookView, part?: number): Point | undefined {
  const { controller, view } = drawingObjectsOf(book)
  return textCaretPlace(controller, view.viewPort, part)
}

/** A tap there is one for the menu, and not for another place in the text. */
export function isOnShapeText(book: BookView, point: Point): boolean {
  const { controller, view } = drawingObjectsOf(book)
  return isOnEditedText(controller, view.viewPort, point)
}

export function selectedTextEnds(book: BookView): SelectionBounds | undefined {
  const { controller, view } = drawingObjectsOf(book)
  return getTextEnds(controller, view.viewPort)
}

/** A finger has taken one end of the selected text. Answers what follows it. */
export function dragTextEnd(book: BookView, handle: 1 | 2): ((point: Point) => void) | undefined {
  const { controller, view } = drawingObjectsOf(book)
  const drag = dragEnd(controller, view.viewPort, handle)
  return (
    drag &&
    (point => {
      drag(point)
      book.requestMarks()
    })
  )
}
