/** Draws what is visible above the pages, such as search results, and the selection with its handles. */
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { cornersOfRectangle, Matrix2D } from '../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { platform } from '../../common/base/platform'
import { type PageHighlight, traceHighlights } from '../../common/page/highlights'
import { cornerOf } from '../../common/page/pages-on-screen'
import { drawComposedText, drawSelectedText, drawTextHandles } from '../../common/page/selected-text'
import type { PageRect, SelectionBounds } from '../../word/text/block-element'
import { turnInMillimetres } from '../document/page-transforms'
import type { CPdfViewer } from './pdf-viewer'

interface HighlightLook {
  readonly color: string
  readonly alpha: number
}

const selected: HighlightLook = { color: 'rgb(51,102,204)', alpha: 0.2 }
const found: HighlightLook = { color: '#ffc000', alpha: 0.4 }
/** Colour of the search result that the last search step selected. */
const current: HighlightLook = { color: '#ff7f00', alpha: 0.4 }

/** Clears the overlay and draws everything again. */
export function repaintOverlay(viewer: CPdfViewer, overlay: OverlayCanvas, hasHandles: boolean): void {
  overlay.clearOverlay()
  const { file, search, showsFound } = viewer
  if (!file) return
  const { first, last } = viewer.visiblePages
  for (let page = first; page <= last; page++) {
    if (showsFound) {
      const others = search.on(page).filter(match => match !== search.current)
      drawBoxes(
        viewer,
        overlay,
        page,
        others.flatMap(({ boxes }) => boxes),
        found,
      )
    }
    if (search.current?.page === page) drawBoxes(viewer, overlay, page, search.current.boxes, current)
    drawBoxes(viewer, overlay, page, file.selectedBoxes(page), selected)
  }
  drawActiveOutlines(viewer, overlay)
  overlay.paint(context => {
    clipToField(viewer, context)
    drawSelectedText(viewer, overlay, viewer.selectedText)
    drawComposedText(viewer, overlay, viewer.composedText)
  })
  const ends = hasHandles ? findSelectionEnds(viewer) : undefined
  if (ends) drawTextHandles(viewer, overlay, ends.bounds, ends.transform)
}

/** Draws rectangles, which are given in the coordinates of the unrotated page. */
function drawBoxes(
  viewer: CPdfViewer,
  overlay: OverlayCanvas,
  index: number,
  boxes: readonly PageHighlight[],
  { color, alpha }: HighlightLook,
): void {
  const page = viewer.places.at(index)
  if (!page || boxes.length === 0) return
  const { pixelRatio } = platform.screen
  const { x, y } = cornerOf(viewer, page)
  const overlayPage = {
    left: x * pixelRatio,
    top: y * pixelRatio,
    scaleX: page.scaleX * pixelRatio,
    scaleY: page.scaleY * pixelRatio,
  }
  overlay.paint(context => {
    context.globalAlpha = alpha
    context.fillStyle = color
    context.beginPath()
    traceHighlights(overlay, context, overlayPage, viewer.shownBoxes(index, boxes))
    context.fill()
  })
}

/** Limits drawing to the active form field, if there is one. Its text can be longer than the field. */
function clipToField(viewer: CPdfViewer, context: CanvasRenderingContext2D): void {
  const { current } = viewer.editor.document.active
  const toScreen = current?.page && viewer.getPageTransforms(current.page.index)?.pointsToScreen
  if (current?.layer !== 'fields' || !toScreen) return
  const { pixelRatio } = platform.screen
  context.beginPath()
  for (const { x, y } of cornersOfRectangle(current.bounds)) {
    context.lineTo(toScreen.mapX(x, y) * pixelRatio, toScreen.mapY(x, y) * pixelRatio)
  }
  context.clip()
}

/** Draws outlines around the active object, unless it has a frame with handles. */
function drawActiveOutlines(viewer: CPdfViewer, overlay: OverlayCanvas): void {
  const { current } = viewer.editor.document.active
  const { outlines, page, drawing } = current ?? {}
  const toScreen = page && viewer.getPageTransforms(page.index)?.pointsToScreen
  if (!outlines || !toScreen || drawing) return
  const { pixelRatio } = platform.screen
  overlay.paint(context => {
    context.strokeStyle = selected.color
    context.lineWidth = Math.max(1, Math.round(pixelRatio))
    context.beginPath()
    for (const outline of outlines) {
      outline.forEach(({ x, y }, index) => {
        const [left, top] = [toScreen.mapX(x, y) * pixelRatio, toScreen.mapY(x, y) * pixelRatio]
        const position = [Math.trunc(left) + 0.5, Math.trunc(top) + 0.5] as const
        overlay.checkPoint(...position)
        if (index === 0) context.moveTo(...position)
        else context.lineTo(...position)
      })
      context.closePath()
    }
    context.stroke()
  })
}

interface SelectionEnds {
  readonly bounds: SelectionBounds
  /** Rotation of the text at the start of the selection, or undefined if the text is horizontal. */
  readonly transform: Readonly<Matrix2D> | undefined
}

/** Returns the ends of the text selection in a drawing, or undefined if no text is selected there. */
function findEditedEnds({ editor }: CPdfViewer): SelectionEnds | undefined {
  const { selection, transform } = getTouchAnswers(editor.drawings)
  const page = selection && editor.document.pages[selection.start.page]
  if (!page) return undefined
  if (page.rotation === 0) return { bounds: selection, transform }
  return { bounds: selection, transform: (transform?.copy() ?? new Matrix2D()).multiply(turnInMillimetres(page)) }
}

/**
 * Returns where the selected text begins and ends, on the pages or in a drawing. Returns undefined if no text is
 * selected.
 */
export function findSelectionEnds(viewer: CPdfViewer): SelectionEnds | undefined {
  const { file } = viewer
  if (!file?.hasSelection) return findEditedEnds(viewer)
  const { start, end } = file.selectionEnds ?? {}
  const [first] = start ? viewer.shownBoxes(start.page, [start.edge]) : []
  const [last] = end ? viewer.shownBoxes(end.page, [end.edge]) : []
  if (!start || !end || !first || !last) return undefined
  const [c, s] = first.direction ?? [1, 0]
  const transform = c === 1 ? undefined : new Matrix2D(c, s, -s, c)
  const back = transform?.inverse() ?? new Matrix2D()
  const uprightEdge = ({ x, y, height }: PageHighlight, page: number): PageRect => {
    return { x: back.mapX(x, y), y: back.mapY(x, y), width: 0, height, page }
  }
  return {
    bounds: { start: uprightEdge(first, start.page), end: uprightEdge(last, end.page), direction: 1 },
    transform,
  }
}
