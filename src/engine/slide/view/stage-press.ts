import { cancelPress, cursorInfoAt } from '../../common/drawing/control/controller'
import { currentPointer, withoutKeys, type DrawingPointer } from '../../common/drawing/control/pointer-state'
import { CMarqueeSelectState } from '../../common/drawing/control/states/marquee'
import { getTextTargetDrawing } from '../../common/drawing/control/text-target'
import { takesFinger } from '../../common/drawing/control/touch-answers'
import { hitDistances, setHitDistances } from '../../common/drawing/geometry/hit-distances'
import { hitInBounds } from '../../common/drawing/objects/drawing-hit-tests'
import { Shape } from '../../common/drawing/objects/shape'
import { hitFillArea } from '../../common/drawing/objects/shape-hit-tests'
import { showsPrompt } from '../../common/drawing/shape-text/shape-text-drawing'
import { hitTextRect } from '../../common/drawing/shape-text/shape-text-hits'
import type { Point } from '../../common/graphics/matrix-2d'
import type { FingerTrack } from '../../common/input/touch/gestures'
import { pointerDown, pointerMove, pointerUp } from '../model/commands/slide-pointer'
import { drawingsOn } from '../model/slide-drawings'
import type { SlidePage } from '../model/slide-page'
import { dragComment, isOnCurrentComment, pressComment } from './comment-press'
import type { SlideView } from './slide-view'

/** What goes along with a pointer until it is let go. Points are layout pixels of the view. */
export interface StageDrag {
  move(point: Point): void
  end(point: Point): void
  /** As if there had been no press. */
  cancel(): void
}

export interface StagePress {
  readonly isFinger: boolean
  /** A long press, which selects a drawing, or a word where the text of one is edited. */
  readonly isResting?: boolean
  /** The finger holds a drawing, which follows it. */
  readonly isOnTrack?: boolean
  /** 2 for the second of two quick ones. */
  readonly presses: number
}

/** A press on the slide: what it means is the affair of the drawings there. */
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
  const place = isTap ? meantPlace(page, touched, view.pixelSize) : touched
  const isOnText = !press.isOnTrack && isTextAt(view, place)
  // On text that stands free, a finger does the same as a mouse: it sets the cursor at once. It may want to move a filled shape.
  const isFinger = press.isFinger && !(isOnText && (press.isResting || isFreeText(page, place)))
  const pointerNow = (): DrawingPointer => {
    setHitDistances(view.pixelSize, isFinger)
    return currentPointer(isFinger, press.isResting)
  }
  const clickCount = press.isResting ? (isOnText ? 2 : 1) : Math.min(Math.max(press.presses, 1), 3)
  const isTaken = pointerDown(presentation, { ...pointerNow(), isPressed: true, clickCount }, place)
  // Beside all drawings, a finger that moves at once scrolls. Any other pointer draws a rectangle around those that it selects.
  if (!isTaken && controller.isIdle && (!press.isFinger || press.isResting))
    controller.setPointerState(new CMarqueeSelectState(controller, place.x, place.y))
  return {
    move: to => pointerMove(presentation, { ...pointerNow(), isPressed: true }, view.toPage(to)),
    end: to => pointerUp(presentation, pointerNow(), view.toPage(to)),
    cancel: () => cancelPress(controller),
  }
}

/**
 * A finger in an empty placeholder wants to write there, also near its edge. One that finds no drawing, but lies in the frame of a
 * text, means the letters there that are nearest to it.
 */
function meantPlace(page: SlidePage, place: Point, pixelSize: number): Point {
  const { controller } = drawingsOn(page)
  const { x, y } = place
  setHitDistances(pixelSize, true)
  const touched = page.drawings.findLast(drawing => hitInBounds(drawing, x, y))
  if (touched instanceof Shape && !touched.selected && showsPrompt(touched) && hitTextRect(touched, x, y)) {
    return awayFromEdge(touched, place, pixelSize)
  }
  if (!controller.isIdle || cursorInfoAt(controller, withoutKeys(currentPointer(true)), x, y, 0)) return place
  const shape = page.drawings.findLast(drawing => drawing instanceof Shape && hitTextRect(drawing, x, y))
  const { transform, measured } = (shape instanceof Shape && shape.shownText) || {}
  const toText = transform?.inverse()
  if (!transform || !measured || !toText) return place
  const within = (at: number, length: number): number => Math.max(0, Math.min(at, length))
  const [ownX, ownY] = [within(toText.mapX(x, y), measured.width), within(toText.mapY(x, y), measured.height)]
  return { x: transform.mapX(ownX, ownY), y: transform.mapY(ownX, ownY) }
}

/** The nearest place in a shape where a press is not meant for its outline. */
function awayFromEdge({ transform, invertTransform, extX, extY }: Shape, { x, y }: Point, pixelSize: number): Point {
  if (!invertTransform) return { x, y }
  setHitDistances(pixelSize, false)
  const edge = hitDistances.outline + pixelSize
  const within = (at: number, length: number): number =>
    length > 2 * edge ? Math.max(edge, Math.min(at, length - edge)) : length / 2
  const [ownX, ownY] = [within(invertTransform.mapX(x, y), extX), within(invertTransform.mapY(x, y), extY)]
  return { x: transform.mapX(ownX, ownY), y: transform.mapY(ownX, ownY) }
}

/** Nothing is filled behind the text there, or it is still to be written, or written into already. */
function isFreeText({ drawings, control }: SlidePage, { x, y }: Point): boolean {
  const drawing = drawings.findLast(held => held instanceof Shape && hitFillArea(held, x, y))
  if (!drawing || (drawing instanceof Shape && showsPrompt(drawing))) return true
  return control !== undefined && getTextTargetDrawing(control.controller) === drawing
}

/** Whether a press there goes into a text. */
function isTextAt(view: SlideView, { x, y }: Point): boolean {
  const { page } = view
  if (!page) return false
  const { controller } = drawingsOn(page)
  if (!controller.isIdle) return false
  setHitDistances(view.pixelSize, false)
  const pointer = { ...withoutKeys(currentPointer(false)), clickCount: 1 }
  return cursorInfoAt(controller, pointer, x, y, 0)?.cursor === 'text'
}

/** The cursor over a drawing that a press would take. */
export function slideCursorAt(view: SlideView, point: Point): string {
  const { page } = view
  if (!page) return 'default'
  setHitDistances(view.pixelSize, false)
  const { x, y } = view.toPage(point)
  const { controller } = drawingsOn(page)
  return cursorInfoAt(controller, currentPointer(false), x, y, 0)?.cursor ?? 'default'
}

/** What a finger that goes down there moves, in place of the slide. */
export function fingerTrackAt(view: SlideView, point: Point): FingerTrack | undefined {
  const { page, host } = view
  if (!page) return undefined
  const { controller } = drawingsOn(page)
  // A pen draws, wherever the last tap was.
  if (controller.isIdle && host.editor.presentation.focus !== 'slide') return undefined
  if (isOnCurrentComment(view, point)) return 'drag'
  setHitDistances(view.pixelSize, true)
  return takesFinger(controller, view.toPage(point))
}
