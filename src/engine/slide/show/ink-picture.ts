/*
 * Paints all drawings of the page `ink` into a pixel rectangle of the caller's canvas, scaled as
 * if that page had the size in mm of `slide`.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { PixelRect } from '../../common/page/page-pictures'
import type { Slide } from '../model/slide'
import { drawDrawings } from '../model/slide-painting'
import type { PageSize } from '../model/slide-page'

/** Draws the pen strokes on the page `ink` over a slide, which fills `rect`. */
export function drawInk(context: CanvasRenderingContext2D, rect: PixelRect, ink: Slide, slide: PageSize): void {
  const { x, y, width, height } = rect
  const size = { width, height, widthMm: slide.width, heightMm: slide.height }
  const graphics = new CanvasGraphics(context, size, { isThumbnail: true })
  graphics.setOrigin(x, y)
  runWithoutHistory(() => drawDrawings(graphics, ink))
  // The context is left with the identity matrix, whatever transform the caller had set before.
  context.setTransform(1, 0, 0, 1, 0, 0)
}
