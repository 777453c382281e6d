import { getCurrentParagraph, transformAtCursor } from '../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { getCursorOutline } from '../../word/text/cursor/cursor-outline'
import type { Matrix2D, Point } from '../graphics/matrix-2d'
import type { OverlayCanvas } from '../graphics/overlay-canvas'
import type { OverlayPage } from './highlights'

/**
 * Outline of the part of a text that is being edited, such as a part of an equation. Points are in mm, in the
 * coordinates of the text.
 */
interface OutlinePolygon {
  readonly page: number
  readonly points: readonly Point[]
}

// The white line is shifted by one pixel, so that the outline is visible on any background.
const lines = [
  { color: '#939393', shift: 0 },
  { color: '#FFFFFF', shift: 1 },
] as const

/** Draws outlines over their pages. `transform` maps the text to the page. */
export function drawOutlines(
  overlay: OverlayCanvas,
  polygons: readonly OutlinePolygon[],
  transform: Readonly<Matrix2D> | undefined,
  placeOf: (page: number) => OverlayPage | undefined,
): void {
  overlay.paint(context => {
    for (const { page, points } of polygons) {
      const pagePlace = placeOf(page)
      if (!pagePlace) continue
      for (const { color, shift } of lines) {
        context.strokeStyle = color
        context.beginPath()
        for (const { x, y } of points) {
          const [pageX, pageY] = transform ? [transform.mapX(x, y), transform.mapY(x, y)] : [x, y]
          const placeX = pagePlace.left + pageX * pagePlace.scaleX + shift
          const placeY = pagePlace.top + pageY * pagePlace.scaleY + shift
          overlay.checkPoint(placeX, placeY)
          context.lineTo(placeX, placeY)
        }
        context.closePath()
        context.stroke()
      }
    }
  })
}

/** Outlines the part of an equation that contains the cursor. */
export function drawCursorOutline(
  overlay: OverlayCanvas,
  text: CBlockContainer,
  placeOf: (page: number) => OverlayPage | undefined,
): void {
  const paragraph = isSelectionUse(text) ? undefined : getCurrentParagraph(text)
  const outline = paragraph && getCursorOutline(paragraph)
  if (!outline) return
  const { x, y, width, height, page } = outline
  const right = x + width
  const bottom = y + height
  const points = [
    { x, y },
    { x: right, y },
    { x: right, y: bottom },
    { x, y: bottom },
  ]
  drawOutlines(overlay, [{ page, points }], transformAtCursor(text), placeOf)
}
