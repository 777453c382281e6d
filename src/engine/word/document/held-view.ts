import { refreshCursorPosition } from '../blocks/container-cursor'
import { getSelectionBounds } from '../blocks/container-selection'
import type { PageRect } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'

/** A request to scroll the text at the cursor to a position in the view, as soon as it is laid out. */
export interface ScrollRequest {
  /** Distance from the upper edge of the view, in mm. Negative above it. */
  readonly distance: number
}

/** Returns the position of the cursor or of the start of the selection. */
export function findCursorPlace(document: Document): PageRect | undefined {
  const text = currentText(document)
  const { x, y, height, page } = getSelectionBounds(text)?.start ?? refreshCursorPosition(text, { keepsX: true }) ?? {}
  if (x === undefined || y === undefined || height === undefined || page === undefined) return undefined
  return { x, y, width: 0, height, page }
}

/**
 * Returns a request that restores the current position of the text at the cursor. Returns undefined if the document
 * isn't shown.
 */
export function holdView(document: Document): ScrollRequest | undefined {
  const { viewPort } = document
  const place = viewPort && findCursorPlace(document)
  return place && { distance: viewPort.toScreen(place).y * viewPort.pixelSize }
}

/** Carries out the scroll request if its text is laid out. Called after each step of the layout. */
export function finishScrollRequest(document: Document): void {
  const { scrollRequest, viewPort, flow, columns, content, cursor } = document
  if (!scrollRequest || flow.reachedElement(columns) <= Math.min(cursor.index, content.length - 1)) return
  document.scrollRequest = undefined
  const place = findCursorPlace(document)
  if (place) viewPort?.scrollTo(place, scrollRequest.distance)
}
