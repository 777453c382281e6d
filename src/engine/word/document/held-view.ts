import { refreshCursorPosition } from '../blocks/container-cursor'
import { getSelectionBounds } from '../blocks/container-selection'
import type { PageRect } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'

/** The text at the cursor comes to a place of the view, once layout has reached it. */
export interface ScrollRequest {
  /** In mm below the upper edge of the view; negative above it. */
  readonly distance: number
}

/** Where the cursor or the start of the selection is. */
export function findCursorPlace(document: Document): PageRect | undefined {
  const text = currentText(document)
  const { x, y, height, page } =
    getSelectionBounds(text)?.start ?? refreshCursorPosition(text, { keepsRealX: true }) ?? {}
  if (x === undefined || y === undefined || height === undefined || page === undefined) return undefined
  return { x, y, width: 0, height, page }
}

/** How the view shows the text at the cursor. Undefined where nobody shows it. */
export function holdView(document: Document): ScrollRequest | undefined {
  const { viewPort } = document
  const place = viewPort && findCursorPlace(document)
  return place && { distance: viewPort.toScreen(place).y * viewPort.pixelSize }
}

/** Called after each step of the layout: brings the text to where it stood in the view, if it is laid out. */
export function finishScrollRequest(document: Document): void {
  const { scrollRequest, viewPort, flow, pages, content, cursor } = document
  if (!scrollRequest || flow.reachedElement(pages) <= Math.min(cursor.index, content.length - 1)) return
  document.scrollRequest = undefined
  const place = findCursorPlace(document)
  if (place) viewPort?.scrollTo(place, scrollRequest.distance)
}
