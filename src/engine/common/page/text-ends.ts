/** Finds the ends of the selection in the text of a drawing, and lets fingers drag them. */
import type { GraphicObjectsController } from '../drawing/control/controller'
import { getEditedText, syncTextCursor } from '../drawing/control/text/text-target'
import { getTouchAnswers } from '../drawing/control/gestures/touch-answers'
import { columnAt } from '../drawing/shape-text/shape-text-hits'
import { Matrix2D, type Point } from '../graphics/matrix-2d'
import type { DocumentRect, SelectionBounds } from '../input/touch/touch-delegate'
import { isPointInSelection } from '../../word/blocks/container-hit-tests'
import { isSelectionEmpty } from '../../word/blocks/container-selection'
import { isInFingerReach, PointerSelection } from '../../word/blocks/pointer-selection'
import type { SelectionBounds as TextSelectionBounds, PageRect } from '../../word/text/block-element'
import type { TurnedRect } from './selected-text'
import type { PagePoint, ViewPort } from './view-port'

export const mapped = ({ x, y }: Point, transform: Readonly<Matrix2D>): Point => ({
  x: transform.mapX(x, y),
  y: transform.mapY(x, y),
})

const viewOf = ({ owner }: GraphicObjectsController): ViewPort | undefined => owner.view?.viewPort

/**
 * Returns the ends of the selected text in a drawing, in layout pixels of the view, or undefined if no text is selected.
 * Both have no width.
 */
export function selectedTextEnds(controller: GraphicObjectsController): SelectionBounds | undefined {
  const { selection, transform } = getTouchAnswers(controller)
  const view = viewOf(controller)
  if (!selection || !view) return undefined
  const toScreen = (point: Point): Point =>
    view.toScreen({ ...(transform ? mapped(point, transform) : point), page: 0 })
  const { start, end } = selection
  const first = toScreen(start)
  const last = toScreen({ x: end.x + end.width, y: end.y + end.height })
  return { start: { ...first, width: 0, height: 1 }, end: { x: last.x, y: last.y - 1, width: 0, height: 1 } }
}

/**
 * Returns the upright rectangle around selected text, in mm on its page. If several lines are selected, or if `end` is
 * missing, it is only the edge at their beginning.
 */
export function selectedTextRect(
  { start, end = start }: Pick<TextSelectionBounds, 'start'> & Partial<TextSelectionBounds>,
  transform: Readonly<Matrix2D> = new Matrix2D(),
): PageRect {
  const { x, y, height } = start.page === end.page && start.y === end.y ? end : start
  // In turned text, the upper left corner can be any corner on the page.
  const [one, other] = [mapped(start, transform), mapped({ x, y: y + height }, transform)]
  return {
    x: Math.min(one.x, other.x),
    y: Math.min(one.y, other.y),
    width: Math.abs(other.x - one.x),
    height: Math.abs(other.y - one.y),
    page: start.page,
  }
}

/**
 * Returns the upper and the lower end of the caret in the text of a drawing, in layout pixels of the view. The list is
 * empty if there is no caret.
 */
export function textCaretEnds(controller: GraphicObjectsController): readonly Point[] {
  const caret = textCaret(controller)
  return caret ? caretEnds(caret).flatMap(end => viewOf(controller)?.toScreen({ ...end, page: 0 }) ?? []) : []
}

/**
 * Returns the caret in the text of a drawing, in layout pixels of the view and without a width, or undefined if there is
 * none. In turned text, it is a vertical line from the height of its upper end.
 */
export function textCaretRect(controller: GraphicObjectsController): DocumentRect | undefined {
  const [from, to] = textCaretEnds(controller)
  return from && to && { ...from, width: 0, height: to.y - from.y }
}

/** Returns the caret in the text of a drawing, or undefined if there is none. */
export function textCaret(controller: GraphicObjectsController): TurnedRect | undefined {
  const { caret, transform } = getTouchAnswers(controller)
  return caret && { rect: { ...caret, width: 0 }, transform }
}

/**
 * Whether a tap was on the caret, so that the menu opens. The tap may have moved the caret from `before` to `now`, but
 * not to another line. This is the way to paste at the caret, because a long press would select a word, which pasting
 * replaces.
 */
export function isTapOnCaret(
  tap: Point,
  view: Pick<ViewPort, 'toScreen'>,
  before: TurnedRect | undefined,
  now: TurnedRect | undefined,
): boolean {
  if (!before || !now || now.rect.page !== before.rect.page) return false
  const [[upper, lower], [upperNow]] = [caretEnds(before), caretEnds(now)]
  const [x, y] = [lower.x - upper.x, lower.y - upper.y]
  const isInOtherLine = Math.abs((upperNow.x - upper.x) * x + (upperNow.y - upper.y) * y) > (x * x + y * y) / 2
  if (isInOtherLine) return false
  const { page } = before.rect
  return isInFingerReach(tap, nearestPoint(tap, view.toScreen({ ...upper, page }), view.toScreen({ ...lower, page })))
}

/** Returns the point of a line that is nearest to another point. */
function nearestPoint(point: Point, from: Point, to: Point): Point {
  const [x, y] = [to.x - from.x, to.y - from.y]
  const part = ((point.x - from.x) * x + (point.y - from.y) * y) / (x * x + y * y || 1)
  const within = Math.max(0, Math.min(part, 1))
  return { x: from.x + x * within, y: from.y + y * within }
}

/** Returns the ends of a caret on its page, in mm. In turned text, the first one can be below or beside the other. */
function caretEnds({ rect: { x, y, height }, transform = new Matrix2D() }: TurnedRect): readonly [Point, Point] {
  return [mapped({ x, y }, transform), mapped({ x, y: y + height }, transform)]
}

/** Whether a tap hits the selected text in a drawing. */
export function isOnSelectedText(controller: GraphicObjectsController, point: Point): boolean {
  const text = getEditedText(controller)
  const pagePoint = viewOf(controller)?.toPage(point)
  if (!text || !pagePoint) return false
  return isPointInSelection(text, pagePoint.x, pagePoint.y, columnAt(text, pagePoint.x, pagePoint.y))
}

/**
 * Starts to drag one end of the selected text in a drawing. The other end remains at its place in the text. Returns a
 * function that makes the end follow the pointer, or undefined if no text is selected. `toPage` converts a point of the
 * view to the page of the drawing. It can be missing if the view has only one page.
 */
export function dragTextEnd(
  controller: GraphicObjectsController,
  handle: 'start' | 'end',
  toPage = (point: Point): PagePoint | undefined => viewOf(controller)?.toPage(point),
): ((point: Point) => void) | undefined {
  const text = getEditedText(controller)
  if (!text || isSelectionEmpty(text)) return undefined
  const selection = new PointerSelection(text)
  selection.grabHandle(handle)
  return point => {
    const pagePoint = toPage(point)
    if (!pagePoint) return
    selection.move(pagePoint.x, pagePoint.y, columnAt(text, pagePoint.x, pagePoint.y))
    selection.release()
    syncTextCursor(controller)
    controller.owner.selectionChanged()
  }
}
