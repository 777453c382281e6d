/**
 * Highlights text that a finger is drawn over. The library highlights the selected text when the finger is lifted, but
 * in web views a finger can only select text after a long press. So the text is selected here.
 */

import type { ViewerApp } from './viewer-app'

/** Largest distance from a text at which a finger still starts to mark it, in CSS pixels. */
const REACH = 12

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

/** Returns the text position nearest to a point of the window, or undefined if its distance isn't less than `reach`. */
function positionNear({ layer, boxes }: PageText, { clientX, clientY }: PointerEvent, reach = Infinity) {
  let nearest = { distance: reach, x: 0, y: 0 }
  for (const { left, top, right, bottom } of boxes) {
    const x = Math.min(Math.max(clientX, left + 1), right - 1)
    const y = Math.min(Math.max(clientY, top + 1), bottom - 1)
    const distance = Math.hypot(clientX - x, clientY - y)
    if (distance < nearest.distance) nearest = { distance, x, y }
  }
  if (nearest.distance === reach) return undefined
  const position = document.caretRangeFromPoint(nearest.x, nearest.y)
  return position && layer.contains(position.startContainer) ? position : undefined
}
