import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { drawSlidePage } from './slide-drawing'
import type { SlidePage } from './slide-page'

/** A stored picture has a third of the size that a slide has on the screen. */
const pictureScale = 1 / 3

/** A page as others see it, so many pixels wide: without prompts, marks and comments. Undefined where there is no canvas. */
export function drawToCanvas(page: SlidePage, width: number): HTMLCanvasElement | undefined {
  const { width: widthMm, height: heightMm } = page.size
  const height = Math.round((width * heightMm) / widthMm)
  if (width <= 0 || height <= 0) return undefined
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) return undefined
  const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm }, { isThumbnail: true })
  whileExportingPicture(() => drawSlidePage(graphics, page, { isForShow: true }))
  return canvas
}

/** The address of a small picture of the page, which is kept until the page changes. Empty where none can be made. */
export function getThumbnail(page: SlidePage): string {
  const width = Math.round((page.size.width / millimetresPerPixel) * pictureScale)
  return (page.thumbnail ??= drawToCanvas(page, width)?.toDataURL('image/png') ?? '')
}
