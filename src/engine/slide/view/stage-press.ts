import { cancelPress, cursorInfoAt } from '../../common/drawing/control/controller'
import {
  askCursorBelowHandles,
  countPresses,
  currentPointer,
  withoutKeys,
  type DrawingPointer,
  type PressPlace,
} from '../../common/drawing/control/gestures/pointer-state'
import { CMarqueeSelectState } from '../../common/drawing/control/states/marquee'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { takesFinger } from '../../common/drawing/control/gestures/touch-answers'
import { hitDistances, setHitDistances } from '../../common/drawing/geometry/hit-distances'
import { hitInBounds } from '../../common/drawing/objects/drawing-hit-tests'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { hitFillArea } from '../../common/drawing/objects/shape/shape-hit-tests'
import { showsPrompt } from '../../common/drawing/shape-text/shape-text-drawing'
import { hitTextRect } from '../../common/drawing/shape-text/shape-text-hits'
import type { Point } from '../../common/graphics/matrix-2d'
import type { FingerTrack } from '../../common/input/touch/gestures'
import { pointerDown, pointerMove, pointerUp } from '../model/commands/slide-pointer'
import { drawingsOn } from '../model/slide-drawings'
import type { SlidePage } from '../model/slide-page'
import { dragComment, isOnCurrentComment, pressComment } from './comment-press'
import type { SlideView } from './slide-view'

/** Drag that follows a pointer until it is released. Points are in layout pixels of the view. */
export interface StageDrag {
  move(point: Point): void
  end(point: Point): void
  /** Ends the drag as if there had been no press. */
  cancel(): void
}

export interface StagePress {
  readonly isFinger: boolean
  /** Whether this is a long press. It selects a word, or a drawing if there is no text at the point. */
  readonly isResting?: boolean
  /** Whether the finger drags something, such as a drawing or a comment, instead of scrolling the slide. */
  readonly isOnTrack?: boolean
  /** Number of quick presses in a row: 2 for a double click. */
  readonly presses: number
}

/** Handles a press on the slide. It can hit a comment, a drawing or a text. */
export function pressSlide(view: SlideView, point: Point, press: StagePress): StageDrag | undefined {
  const { host, page } = view
  const { presentation } = host.editor
  if (!page) return undefined
  host.focus('slide')
  const { controller } = drawingsOn(page)
  const isOnComment = !press.isOnTrack || isOnCurrentComment(view, point)
  const comment = isOnComment ? pressComment(view, point, press) : undefined
  if (comment) return dragComment(view, comment, point)
  const isTap = press.isFinger && !press.isOnTrack
  const touched = view.toPage(point)
  const hitsDrawing = (): boolean =>
    !controller.isIdle || !!cursorInfoAt(controller, withoutKeys(currentPointer(true)), touched.x, touched.y, 0)
  const target = isTap ? touchTarget(page, touched, view.pixelSize, hitsDrawing) : touched
  const isOnText = !press.isOnTrack && isTextAt(view, target)
  // On text without a fill behind it, a finger sets the cursor at once, like a mouse.
  // On a filled shape it may be about to move the shape.
  const isFinger = press.isFinger && !(isOnText && (press.isResting || isFreeText(page, target)))
  const pointerNow = (): DrawingPointer => {
    setHitDistances(view.pixelSize, isFinger)
    return currentPointer(isFinger, press.isResting)
  }
  const clickCount = Math.min(countPresses(press, isOnText), 3)
  const isTaken = pointerDown(presentation, { ...pointerNow(), isPressed: true, clickCount }, target)
  // Beside all drawings, a finger that moves at once scrolls. Any other drag selects the drawings in a rectangle.
  if (!isTaken && controller.isIdle && (!press.isFinger || press.isResting))
    controller.setPointerState(new CMarqueeSelectState(controller, target.x, target.y))
  return {
    move: to => pointerMove(presentation, { ...pointerNow(), isPressed: true }, view.toPage(to)),
    end: to => pointerUp(presentation, pointerNow(), view.toPage(to)),
    cancel: () => cancelPress(controller),
  }
}

/**
 * Returns the point that a touch is meant for.
 * In an empty placeholder that isn't selected, this is inside the text area, even if the finger is near the edge.
 * If the finger hits no drawing but is in the frame of a text, it is the nearest point of the text.
 */
function touchTarget(page: SlidePage, touch: Point, pixelSize: number, hitsDrawing: () => boolean): Point {
  const { x, y } = touch
  setHitDistances(pixelSize, true)
  const touched = page.drawings.findLast(drawing => hitInBounds(drawing, x, y))
  if (touched instanceof Shape && !touched.selected && showsPrompt(touched) && hitTextRect(touched, x, y)) {
    return awayFromEdge(touched, touch, pixelSize)
  }
  if (hitsDrawing()) return touch
  const shape = page.drawings.findLast(drawing => drawing instanceof Shape && hitTextRect(drawing, x, y))
  const { transform, measured } = (shape instanceof Shape && shape.shownText) || {}
  const toText = transform?.inverse()
  if (!transform || !measured || !toText) return touch
  const within = (at: number, length: number): number => Math.max(0, Math.min(at, length))
  const [ownX, ownY] = [within(toText.mapX(x, y), measured.width), within(toText.mapY(x, y), measured.height)]
  return { x: transform.mapX(ownX, ownY), y: transform.mapY(ownX, ownY) }
}

/** Returns the nearest point in a shape where a press doesn't hit the outline. */
function awayFromEdge({ transform, invertTransform, extX, extY }: Shape, { x, y }: Point, pixelSize: number): Point {
  if (!invertTransform) return { x, y }
  setHitDistances(pixelSize, false)
  const edge = hitDistances.outline + pixelSize
  const within = (at: number, length: number): number =>
    length > 2 * edge ? Math.max(edge, Math.min(at, length - edge)) : length / 2
  const [ownX, ownY] = [within(invertTransform.mapX(x, y), extX), within(invertTransform.mapY(x, y), extY)]
  return { x: transform.mapX(ownX, ownY), y: transform.mapY(ownX, ownY) }
}

/** Whether there is no fill behind the text at a point. Empty placeholders and text that is being edited count too. */
function isFreeText({ drawings, control }: SlidePage, { x, y }: Point): boolean {
  const drawing = drawings.findLast(drawing => drawing instanceof Shape && hitFillArea(drawing, x, y))
  if (!drawing || (drawing instanceof Shape && showsPrompt(drawing))) return true
  return control !== undefined && getTextTargetDrawing(control.controller) === drawing
}

/** Whether a press at a point goes into a text. */
function isTextAt(view: SlideView, { x, y }: Point): boolean {
  const { page } = view
  if (!page) return false
  const { controller } = drawingsOn(page)
  if (!controller.isIdle) return false
  setHitDistances(view.pixelSize, false)
  const pointer = { ...withoutKeys(currentPointer(false)), clickCount: 1 }
  return cursorInfoAt(controller, pointer, x, y, 0)?.cursor === 'text'
}

/**
 * Returns what a tap on a handle means for the drawing below it. On text without a fill behind it, it sets the cursor
 * at once, like any other tap.
 */
export function tapBelowHandle({ page, pixelSize }: SlideView, tap: PressPlace): PressPlace {
  if (!page) return tap
  const { controller } = drawingsOn(page)
  const target = touchTarget(page, tap, pixelSize, () => askCursorBelowHandles(controller, tap) !== false)
  const movedTap = { ...tap, x: target.x, y: target.y, pointer: { ...tap.pointer, isFinger: false } }
  setHitDistances(pixelSize, false)
  const below = askCursorBelowHandles(controller, movedTap)
  if (typeof below === 'object' && below.cursor === 'text' && isFreeText(page, movedTap)) return movedTap
  setHitDistances(pixelSize, true)
  return tap
}

/** Returns the mouse cursor at a point, which depends on the drawing that a press would hit. */
export function slideCursorAt(view: SlideView, point: Point): string {
  const { page } = view
  if (!page) return 'default'
  setHitDistances(view.pixelSize, false)
  const { x, y } = view.toPage(point)
  const { controller } = drawingsOn(page)
  return cursorInfoAt(controller, currentPointer(false), x, y, 0)?.cursor ?? 'default'
}

/** Returns what a finger at a point does with a drawing or comment, or undefined if it scrolls the slide. */
export function fingerTrackAt(view: SlideView, point: Point): FingerTrack | undefined {
  const { page, host } = view
  if (!page) return undefined
  const { controller } = drawingsOn(page)
  // A pen draws even if the slide doesn't have the focus.
  if (controller.isIdle && host.editor.presentation.focus !== 'slide') return undefined
  if (isOnCurrentComment(view, point)) return 'drag'
  setHitDistances(view.pixelSize, true)
  return takesFinger(controller, view.toPage(point))
}
