import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { drawSlidePage } from './slide-drawing'
import type { SlidePage } from './slide-page'

/** A stored picture has a third of the size that a slide has on the screen. */
const pictureScale = 1 / 3

/** Fills a canvas with a page as others see it: without prompts, marks and comments. */
export function paintPicture(canvas: HTMLCanvasElement, page: SlidePage): void {
  const context = canvas.getContext('2d')
  if (!context) return
  const { width, height } = canvas
  const size = { width, height, widthMm: page.size.width, heightMm: page.size.height }
  const graphics = new CanvasGraphics(context, size, { isThumbnail: true })
  whileExportingPicture(() => drawSlidePage(graphics, page, { isForShow: true }))
}

/** The same on a new canvas, so many pixels wide. Undefined where there is none. */
export function drawToCanvas(page: SlidePage, width: number): HTMLCanvasElement | undefined {
  const height = Math.round((width * page.size.height) / page.size.width)
  if (width <= 0 || height <= 0) return undefined
  const canvas = platform.createCanvas(width, height)
  if (!canvas.getContext('2d')) return undefined
  paintPicture(canvas, page)
  return canvas
}

/** The address of a small picture of the page, which is kept until the page changes. Empty where none can be made. */
export function getThumbnail(page: SlidePage): string {
  const width = Math.round((page.size.width / millimetresPerPixel) * pictureScale)
  return (page.thumbnail ??= drawToCanvas(page, width)?.toDataURL('image/png') ?? '')
}
