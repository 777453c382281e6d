/**
 * Highlights text that a finger is drawn over. The library highlights the selected text when the finger is lifted, but
 * in web views a finger can only select text after a long press. So the text is selected here.
 */

import type { ViewerApp } from './viewer-app'

/** Largest distances from a text at which a finger still starts to mark it, in CSS pixels. */
const REACH = { beside: 48, above: 12 }

/** Number of pixels beside a text that count as much as one pixel above or below it. */
const COST_OF_HEIGHT = 20

/** Smallest ratio of height to width at which a box counts as one of vertical text. */
const VERTICAL = 5

/** The text of a page, with one box for each of its pieces. */
interface PageText {
  layer: Element
  boxes: readonly DOMRect[]
}

export function connectFingerHighlight(app: ViewerApp): void {
  const pages = app.viewer.container
  let marking: { text: PageText; start: Range } | undefined

  function startMarking(event: PointerEvent): void {
    // A second finger is used for zooming.
    cancelMarking()
    // The library sets this class while text can be highlighted.
    const layer = event.target instanceof Element ? event.target.closest('.textLayer.highlighting') : null
    if (!layer || event.pointerType === 'mouse' || !event.isPrimary) return
    const text = { layer, boxes: boxesOf(layer) }
    const start = positionNear(text, event, REACH)
    if (!start) return
    marking = { text, start }
    app.annotations?.unselectAll()
    // Next to letters, the library would otherwise begin a free drawing.
    event.stopPropagation()
  }

  function markTo(event: PointerEvent): void {
    if (!marking) return
    const { startContainer, startOffset } = marking.start
    const end = positionNear(marking.text, event)
    if (!end) return
    document.getSelection()?.setBaseAndExtent(startContainer, startOffset, end.startContainer, end.startOffset)
  }

  function cancelMarking(): void {
    if (marking) document.getSelection()?.empty()
    marking = undefined
  }

  pages.addEventListener('pointerdown', startMarking, true)
  pages.addEventListener('pointermove', markTo)
  pages.addEventListener('pointercancel', cancelMarking)
  pages.addEventListener('pointerup', () => (marking = undefined))
}

function boxesOf(layer: Element): DOMRect[] {
  const pieces = [...layer.querySelectorAll('span')].filter(({ firstChild }) => firstChild instanceof Text)
  return pieces.map(piece => piece.getBoundingClientRect())
}

/** Returns the nearest number that is at least `margin` away from `start` and `end`. */
const within = (value: number, start: number, end: number, margin: number): number =>
  Math.min(Math.max(value, start + margin), end - margin)

/**
 * Returns the text position nearest to a point of the window, or undefined if it is out of `reach`. Text beside the
 * point is preferred to text above and below it, which belongs to another line.
 */
function positionNear({ layer, boxes }: PageText, { clientX, clientY }: PointerEvent, reach?: typeof REACH) {
  let nearest: { cost: number; beside: number; above: number; box?: DOMRect } = { cost: Infinity, beside: 0, above: 0 }
  for (const box of boxes) {
    const beside = Math.abs(clientX - within(clientX, box.left, box.right, 1))
    const above = Math.abs(clientY - within(clientY, box.top, box.bottom, 1))
    const cost = Math.hypot(beside, above * COST_OF_HEIGHT)
    if (cost < nearest.cost) nearest = { cost, beside, above, box }
  }
  const { box, beside, above } = nearest
  if (!box || (reach && (beside >= reach.beside || above >= reach.above))) return undefined
  const { left, top, right, bottom, width, height } = box
  // At the edge of a box, the browser finds the text of the next line if the lines are close together.
  const edge = height > VERTICAL * width ? 1 : height / 3
  const position = document.caretRangeFromPoint(within(clientX, left, right, 1), within(clientY, top, bottom, edge))
  return position && layer.contains(position.startContainer) ? position : undefined
}
