import { platform } from '../../common/base/platform'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { traceHighlights } from '../../common/page/highlights'
import { transformAtCursor } from '../blocks/container-cursor'
import { isDrawingSelected } from '../document/document-pointer'
import { currentText } from '../document/position-types'
import { getDocumentSelectionBounds, hasSelection } from '../document/selected-texts'
import { drawSelectionOnPage } from '../document/selection-display'
import type { PageRect, SelectionTarget } from '../text/block-element'
import { isDrawingToolInUse } from './drawing-pointer'
import type { TurnedRect, WordDrawingDocument } from './word-drawing-document'

const selectionColor = 'rgb(51, 102, 204)'
const selectionAlpha = 0.2
const highlightColor = '#ffc000'
const highlightAlpha = 0.4

/** The diameter of the handles for fingers, in layout pixels. */
const handleSize = 14

/** The rectangles that are highlighted on the visible pages. */
export function drawHighlights(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { first, last } = view.visiblePages
  const pages = view.places.pages.slice(first, last + 1).filter(({ highlights }) => highlights.length > 0)
  if (pages.length === 0) return
  const { pixelRatio } = platform.screen
  overlay.paint(context => {
    context.globalAlpha = highlightAlpha
    context.fillStyle = highlightColor
    context.beginPath()
    for (const page of pages) {
      const { x, y } = view.cornerOf(page)
      const [scaleX, scaleY] = [page.scaleX * pixelRatio, page.scaleY * pixelRatio]
      traceHighlights(overlay, context, { left: x * pixelRatio, top: y * pixelRatio, scaleX, scaleY }, page.highlights)
    }
    context.fill()
  })
}

/** Draws what is selected on the visible pages. Where rectangles touch, nothing is darker. */
export function drawSelection(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { document } = view.editor
  if (!hasSelection(document)) return
  const rects: TurnedRect[] = []
  const target: SelectionTarget = { addSelectionRect: (rect, transform) => rects.push({ rect, transform }) }
  const { first, last } = view.visiblePages
  for (let page = first; page <= last; page++) drawSelectionOnPage(document, page, target)
  if (rects.length === 0) return
  overlay.paint(context => {
    context.globalAlpha = selectionAlpha
    context.fillStyle = selectionColor
    context.beginPath()
    for (const { rect, transform } of rects) {
      const corners = cornersOf(view, rect, transform).map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }))
      corners.forEach(({ x, y }, i) => {
        overlay.checkPoint(x, y)
        if (i === 0) context.moveTo(x, y)
        else context.lineTo(x, y)
      })
      context.closePath()
    }
    context.fill()
  })
}

/** The line below what the keyboard still composes. */
export function drawComposedText(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  if (view.composedText.length === 0) return
  overlay.paint(context => {
    context.strokeStyle = '#000'
    context.beginPath()
    for (const { rect, transform } of view.composedText) {
      const [, , right, left] = cornersOf(view, rect, transform)
      overlay.checkPoint(left!.x, left!.y)
      overlay.checkPoint(right!.x, right!.y)
      context.moveTo(left!.x, left!.y)
      context.lineTo(right!.x, right!.y)
    }
    context.stroke()
  })
}

/** The handles stand where fingers grab them: at the first and the last corner of the selection. */
export function drawSelectionHandles(view: WordDrawingDocument, overlay: OverlayCanvas): void {
  const { document } = view.editor
  const text = currentText(document)
  if (!hasSelection(document) || isDrawingSelected(document) || isDrawingToolInUse(document)) return
  const bounds = getDocumentSelectionBounds(document)
  if (!bounds) return
  const { pixelRatio } = platform.screen
  const transform = transformAtCursor(text)
  const [start] = cornersOf(view, bounds.start, transform)
  const [, , end] = cornersOf(view, bounds.end, transform)
  // Beside the text, so that it can still be read.
  const aside = (handleSize / 3) * pixelRatio
  const places = [
    { x: start!.x - aside, y: start!.y - aside },
    { x: end!.x + aside, y: end!.y + aside },
  ]
  for (const { x, y } of places) {
    if (x < 0 || y < 0 || x > overlay.canvas.width || y > overlay.canvas.height) continue
    overlay.drawCircle(x, y, handleSize * pixelRatio, { fill: selectionColor, stroke: '#fff' })
  }
}

/** Upper left, upper right, lower right, lower left; in device pixels. */
function cornersOf(view: WordDrawingDocument, rect: PageRect, transform?: Readonly<Matrix2D>): readonly Point[] {
  const { x, y, width, height, page } = rect
  const { pixelRatio } = platform.screen
  const toPage = transform ?? new Matrix2D()
  return [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ].map(([left, top]) => {
    const point = view.toScreen({ x: toPage.mapX(left!, top!), y: toPage.mapY(left!, top!), page })
    return { x: point.x * pixelRatio, y: point.y * pixelRatio }
  })
}
