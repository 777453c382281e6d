/**
 * Inserting drawings. New ones are at the point of a long press, or else in the middle of the visible part of the page.
 * They are upright even if the page is rotated.
 */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { history } from '../../common/base/history/history'
import type { Point } from '../../common/graphics/matrix-2d'
import { startFreeLine } from '../../common/drawing/control/commands/drawing-tools'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { moveAside } from '../../common/drawing/control/commands/pasted-copies'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import { fitShape, typeText } from '../../common/drawing/control/text/text-commands'
import { ensureTextTarget } from '../../common/drawing/control/text/text-editing'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { createShape, getDefaultShapeSize } from '../../common/drawing/objects/shape/shape-factory'
import type { PagePoint } from '../../common/page/view-port'
import { setMouseDownObject } from '../document/active-object'
import { doAction } from '../document/history-actions'
import { PdfAction } from '../document/pdf-dfh'
import { shownSizeInMillimetres, sizeInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { type Box, boxAround, cornersOf } from './places'
import { cornerAsShown, turnAsShown, turnOntoPage } from './turned-drawings'

interface Size {
  readonly width: number
  readonly height: number
}

/** Returns the page of a long press, or else the current one of the viewer. Returns undefined if there are no pages. */
export function currentPageOf(document: CPdfDocument): CPdfPage | undefined {
  return document.pages[pressedPoint(document)?.page ?? document.editor?.viewer.currentPage ?? 0]
}

/**
 * Returns the page for copies of objects. Without a long press, it is the page of the selected object, as long as the
 * middle of this object is visible. Otherwise, it is the same page as for new objects.
 */
export function pageForCopies(document: CPdfDocument): CPdfPage | undefined {
  const { active, editor } = document
  const { page, bounds } = active.current ?? {}
  if (!page || !bounds || pressedPoint(document)) return currentPageOf(document)
  const [x, y] = [(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2]
  const isVisible = editor?.viewer.isVisible({ page, bounds: { left: x, top: y, right: x, bottom: y } })
  return isVisible ? page : currentPageOf(document)
}

/** Returns the point of a long press on a free place, in mm. Undefined if it is no longer visible. */
function pressedPoint({ editor }: CPdfDocument): PagePoint | undefined {
  const { viewer, longPressPoint } = editor ?? {}
  const toScreen = longPressPoint && viewer?.getPageTransforms(longPressPoint.page)?.pointsToScreen
  if (!toScreen) return undefined
  const [x, y] = [longPressPoint.x / millimetresPerPoint, longPressPoint.y / millimetresPerPoint]
  const [screenX, screenY] = [toScreen.mapX(x, y), toScreen.mapY(x, y)]
  const { width, height } = viewer!.size
  return screenX >= 0 && screenX <= width && screenY >= 0 && screenY <= height ? longPressPoint : undefined
}

/**
 * Returns the position, in mm, at which the centre of an object of this size is at the point of a long press, or else in
 * the middle of the visible part of the page. Objects that would leave the page there are at its edge. `isTurned`:
 * whether the object gets a quarter turn, as new ones do on a page that has one.
 */
function centerOn(
  document: CPdfDocument,
  page: CPdfPage,
  { width, height }: Size,
  isTurned = page.rotation % 180 !== 0,
): Point {
  const size = sizeInMillimetres(page)
  const visible = document.editor?.viewer.getCenterPosition(page.index)
  const middle = pressedPoint(document) ?? visible ?? { x: size.width / 2, y: size.height / 2 }
  const [across, down] = isTurned ? [height, width] : [width, height]
  const within = (point: number, length: number, room: number): number =>
    Math.max(length / 2, Math.min(point, room - length / 2))
  return { x: within(middle.x, across, size.width) - width / 2, y: within(middle.y, down, size.height) - height / 2 }
}

/**
 * Returns the distances, in mm, by which pasted objects must be moved so that they are at the point of a long press.
 * Undefined if there is no such point. `frames` are their frames on the page, in mm.
 */
export function wayToPress(document: CPdfDocument, frames: readonly Box[]): Point | undefined {
  const page = currentPageOf(document)
  if (!page || !pressedPoint(document) || frames.length === 0) return undefined
  const all = boxAround(frames.flatMap(cornersOf))
  const { x, y } = centerOn(document, page, all, false)
  return { x: x - all.x, y: y - all.y }
}

/** Puts new drawings onto the page and selects them. Must be called in an action. */
function placeDrawings(document: CPdfDocument, page: CPdfPage, drawings: readonly GraphicObjectBase[]): void {
  const { controller } = document.pageDrawings
  clearSelection(controller)
  const rot = (-page.rotation * Math.PI) / 180
  for (const drawing of drawings) {
    document.pageDrawings.insertDrawing(drawing, page.index)
    drawing.recalculate()
    const { extX, extY, flipH, flipV } = drawing
    const position = centerOn(document, page, { width: extX, height: extY })
    writeFrame(drawing, { ...position, extX, extY, flipH, flipV, rot })
    drawing.recalculate()
    selectDrawing(controller, drawing, page.index)
  }
}

/**
 * Inserts new drawings on a page and selects them, in one undo step. The previously active object is deactivated. `place`
 * is called in the same step, to move them beside earlier ones. Returns false if the action was refused.
 */
export function insert(
  document: CPdfDocument,
  page: CPdfPage,
  drawings: readonly GraphicObjectBase[],
  place: () => void,
): boolean {
  setMouseDownObject(document, undefined)
  const isDone = doAction(document, PdfAction.Drawings, () => {
    placeDrawings(document, page, drawings)
    place()
    return true
  })
  document.pageDrawings.selectionChanged()
  return isDone
}

const textBox = 'textRect'

/** Largest part of the view's width and height that a new shape covers, so that its handles are visible. */
const shareOfView = 2 / 3

/** Returns the largest factor by which a shape of this size, in mm, can be enlarged. Infinite if there is no view. */
function largestFactor({ editor }: CPdfDocument, { width, height }: Size): number {
  if (!editor?.viewer.size.width) return Infinity
  const { size: view, pixelSize } = editor.viewer
  return shareOfView * pixelSize * Math.min(view.width / width, view.height / height)
}

/**
 * Inserts a shape by its name in the gallery, by default on the current page. It begins where no earlier one does. A text
 * box gets the cursor. A free line isn't inserted immediately: the user draws it next.
 */
export function addShape(document: CPdfDocument, preset: string, page = currentPageOf(document)): boolean {
  const { controller } = document.pageDrawings
  if (startFreeLine(controller, preset)) return true
  if (!page) return false
  const { width: pageWidth, height: pageHeight } = sizeInMillimetres(page)
  const size = getDefaultShapeSize(preset)
  const usualFactor = Math.min(pageWidth, pageHeight) / 3 / Math.max(size.width, size.height)
  const factor = Math.min(usualFactor, largestFactor(document, size))
  const newBox = { x: 0, y: 0, width: size.width * factor, height: size.height * factor }
  const shape = createShape(preset, newBox, { theme: document.colorContext.theme })
  return insert(document, page, [shape], () => {
    if (preset === textBox) {
      ensureTextTarget(controller)
      fitShape(controller, shape)
    }
    turnAsShown([shape], page)
    const { x, y, extX: width, extY: height } = shape
    const box = { x, y, width, height }
    const others = document.pageDrawings.getDrawings(page.index).filter(other => other !== shape)
    const corners = others.map(other => cornerAsShown(other, page))
    moveAside(box, corners, shownSizeInMillimetres(page))
    if (box.x !== x || box.y !== y) writeFrame(shape, { ...copyFrame(shape), x: box.x, y: box.y })
    turnOntoPage([shape], page)
  })
}

/**
 * Creates a text box for text that is typed while no object is active. Adds one undo step. Returns false if the text is
 * blank or the action was refused.
 */
export function typeIntoNewBox(document: CPdfDocument, text: string, description: number): boolean {
  if (text.trim() === '') return false
  const { heldStep } = history
  history.heldStep ??= {}
  try {
    return addShape(document, textBox) && typeText(document.pageDrawings.controller, text, description)
  } finally {
    history.heldStep = heldStep
  }
}
