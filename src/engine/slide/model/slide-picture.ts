import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { onResetEngine } from '../../common/base/reset-engine'
import { imageLoader } from '../../common/images/image-loader'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { isMarginal, placeholderOf } from './placeholders'
import { drawSlidePage } from './slide-drawing'
import type { SlidePage } from './slide-page'

/** A stored picture has a third of the size that a slide has on the screen. */
const pictureScale = 1 / 3

/** Of the places for content, on light pages and dark ones. */
const frameGrey = 150

/**
 * Fills a canvas with a slide as others see it: without prompts, marks and comments. Layouts and masters show what is asked for.
 * `draw` stands for another look of the slide.
 */
export function paintPicture(
  canvas: HTMLCanvasElement,
  page: SlidePage,
  draw = (graphics: CanvasGraphics): void => drawSlidePage(graphics, page, { isForShow: true }),
): void {
  const context = canvas.getContext('2d')
  if (!context) return
  const { width, height } = canvas
  const size = { width, height, widthMm: page.size.width, heightMm: page.size.height }
  if (page.drawingParentKind === 'layout' || page.drawingParentKind === 'master') {
    paintPattern(new CanvasGraphics(context, size), page)
    return
  }
  const graphics = new CanvasGraphics(context, size, { isThumbnail: true })
  whileExportingPicture(() => graphics.collectLetters(() => draw(graphics)))
}

/** What a layout or master is like, with the places for content. */
function paintPattern(graphics: CanvasGraphics, page: SlidePage): void {
  drawSlidePage(graphics, page, { isForShow: true })
  graphics.transform(1, 0, 0, 1, 0, 0)
  graphics.setPenColor(frameGrey, frameGrey, frameGrey, 255)
  graphics.setPenWidth(0)
  for (const drawing of page.drawings) {
    const placeholder = placeholderOf(drawing)
    if (!placeholder || isMarginal(placeholder)) continue
    const { left, top, right, bottom } = drawing.bounds
    graphics.rect(left, top, right - left, bottom - top)
    graphics.stroke()
  }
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

/** The address of a small picture of the page, which is kept until that changes. Empty where none can be made. */
export function getThumbnail(page: SlidePage): string {
  const width = Math.round((page.size.width / millimetresPerPixel) * pictureScale)
  const draw = (): void => void (page.thumbnail = drawToCanvas(page, width)?.toDataURL('image/png') ?? '')
  if (page.thumbnail === undefined && imageLoader.isLacking(draw)) incomplete.add(page)
  return page.thumbnail ?? ''
}

/** Their small pictures were drawn before all that they show had come. */
const incomplete = new Set<SlidePage>()
onResetEngine(() => incomplete.clear())

/** A picture has come late: those that may show it are drawn anew. */
export function renewThumbnails(): void {
  for (const page of incomplete) page.thumbnail = undefined
  incomplete.clear()
}
