/**
 * Marks the text that a finger is drawn over. The library highlights what is selected when the finger leaves; but web
 * views let a finger select only after a long press, so the selecting is done here.
 */

import type { ViewerApp } from './viewer-app'

/** CSS pixels beside a text where a finger still means it. */
const REACH = 12

/** A text on the page, as one box for each of its pieces. */
interface PageText {
  layer: Element
  boxes: readonly DOMRect[]
}

export function connectFingerHighlight(app: ViewerApp): void {
  const pages = app.viewer.container
  let marking: { text: PageText; start: Range } | undefined

  function startMarking(event: PointerEvent): void {
    // A second finger zooms.
    cancelMarking()
    // The library names texts so while they can be highlighted.
    const layer = event.target instanceof Element ? event.target.closest('.textLayer.highlighting') : null
    if (!layer || event.pointerType === 'mouse' || !event.isPrimary) return
    const text = { layer, boxes: boxesOf(layer) }
    const start = positionNear(text, event, REACH)
    if (!start) return
    marking = { text, start }
    app.annotations?.unselectAll()
    // Beside the letters the library would begin a free drawing.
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

/** The place between two letters that is nearest to a point of the window; undefined when it is farther than `reach`. */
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
