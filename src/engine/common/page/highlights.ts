import type { OverlayCanvas } from '../graphics/overlay-canvas'

/** Highlighted rectangle of a page, in mm. */
export interface PageHighlight {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** Cosine and sine of the angle of the text, if it is turned. */
  readonly direction?: readonly [cosine: number, sine: number]
}

/** Position of a page on the overlay, with its scale in pixels per mm. */
export interface OverlayPage {
  readonly left: number
  readonly top: number
  readonly scaleX: number
  readonly scaleY: number
}

const highlightColor = '#ffc000'
const highlightAlpha = 0.4

/** Draws the highlights of all pages. */
export function drawHighlights(
  overlay: OverlayCanvas,
  pages: readonly (OverlayPage & { readonly highlights: readonly PageHighlight[] })[],
): void {
  const highlighted = pages.filter(({ highlights }) => highlights.length > 0)
  if (highlighted.length === 0) return
  overlay.paint(context => {
    context.globalAlpha = highlightAlpha
    context.fillStyle = highlightColor
    context.beginPath()
    for (const page of highlighted) traceHighlights(overlay, context, page, page.highlights)
    context.fill()
  })
}

/** Adds the highlights of a page to the path of the overlay. Even an empty highlight covers one pixel. */
export function traceHighlights(
  overlay: OverlayCanvas,
  context: CanvasRenderingContext2D,
  { left, top, scaleX, scaleY }: OverlayPage,
  highlights: readonly PageHighlight[],
): void {
  for (const { x, y, width, height, direction } of highlights) {
    if (!direction) {
      const [fromX, fromY] = [Math.trunc(left + scaleX * x) - 0.5, Math.trunc(top + scaleY * y) - 0.5]
      const [wide, high] = [Math.trunc(scaleX * width) + 1, Math.trunc(scaleY * height) + 1]
      overlay.checkRect(fromX, fromY, wide, high)
      context.rect(fromX, fromY, wide, high)
      continue
    }
    const [c, s] = direction
    const corners = [
      [x, y],
      [x + width * c, y + width * s],
      [x + width * c - height * s, y + width * s + height * c],
      [x - height * s, y + height * c],
    ]
    corners.forEach(([cornerX = 0, cornerY = 0], i) => {
      const [placeX, placeY] = [Math.trunc(left + scaleX * cornerX), Math.trunc(top + scaleY * cornerY)]
      overlay.checkPoint(placeX, placeY)
      if (i === 0) context.moveTo(placeX, placeY)
      else context.lineTo(placeX, placeY)
    })
    context.closePath()
  }
}
