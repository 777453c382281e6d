import { platform } from '../../common/base/platform'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { drawHighlights, type OverlayPage } from '../../common/page/highlights'
import { drawCursorOutline } from '../../common/page/outline-track'
import type { ShownPage } from '../../common/page/page-records'
import { drawSelectedText, drawTextHandles, type TurnedRect } from '../../common/page/selected-text'
import { transformAtCursor } from '../blocks/container-cursor'
import { selectedMarkers } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { isDrawingSelected } from '../document/document-pointer'
import { currentText } from '../document/position-types'
import { getDocumentSelectionBounds, hasSelection } from '../document/selected-texts'
import { drawSelectionOnPage } from '../document/selection-display'
import type { SelectionBounds, SelectionTarget } from '../text/block-element'
import { isDrawingToolInUse } from './drawing-pointer'
import type { WordDrawingDocument } from './word-drawing-document'

/** Returns the position and the scale of a page on the overlay, in device pixels. */
function placeOf(view: WordDrawingDocument, page: ShownPage): OverlayPage {
  const { pixelRatio } = platform.screen
  const { x, y } = view.cornerOf(page)
  return {
    left: x * pixelRatio,
    top: y * pixelRatio,
    scaleX: page.scaleX * pixelRatio,
    scaleY: page.scaleY * pixelRatio,
  }
}

/** Draws the highlighted rectangles on the visible pages. */
export function drawPageHighlights(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { first, last } = view.visiblePages
  const pages = view.places.pages.slice(first, last + 1)
  drawHighlights(
    overlay,
    pages.map(page => ({ ...placeOf(view, page), highlights: page.highlights })),
  )
}

/** Draws the selection on the visible pages. */
export function drawSelection(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { document } = view.editor
  if (!hasSelection(document)) return
  const rects: TurnedRect[] = []
  const target: SelectionTarget = { addSelectionRect: (rect, transform) => rects.push({ rect, transform }) }
  const { first, last } = view.visiblePages
  for (let page = first; page <= last; page++) drawSelectionOnPage(document, page, target)
  drawSelectedText(view, overlay, rects)
}

/** Draws an outline around the part of an equation that contains the cursor. */
export function drawTextOutline(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { document } = view.editor
  if (hasSelection(document)) return
  drawCursorOutline(overlay, currentText(document), index => {
    const page = view.places.pages[index]
    return page && placeOf(view, page)
  })
}

/**
 * Returns the positions of the handles for selected text. Selected list numbers have no handles, because their
 * selection can't be extended.
 */
export function findTextHandles(document: Document): SelectionBounds | undefined {
  if (!hasSelection(document) || isDrawingSelected(document) || selectedMarkers(currentText(document))) return undefined
  return getDocumentSelectionBounds(document)
}

export function drawSelectionHandles(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { document } = view.editor
  const bounds = isDrawingToolInUse(document) ? undefined : findTextHandles(document)
  if (bounds) drawTextHandles(view, overlay, bounds, transformAtCursor(currentText(document)))
}
