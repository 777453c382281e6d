import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { onResetEngine } from '../../common/base/reset-engine'
import { imageLoader } from '../../common/images/image-loader'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { isMarginal, placeholderOf } from './placeholders'
import { drawSlidePage } from './slide-painting'
import type { SlidePage } from './slide-page'

/** Size of a thumbnail as a fraction of the slide's size at 100% zoom. */
const pictureScale = 1 / 3

/** Grey value of the frames around placeholders, on light and dark pages. */
const frameGrey = 150

/**
 * Paints a page on a canvas without placeholder texts, marks and comments. Layouts and masters are painted with their
 * placeholder texts. `draw` can paint a slide in another way.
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

/** Paints a layout or master with frames around its placeholders, except for date, header, footer and slide number. */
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

/** Paints a page on a new canvas that is `width` px wide. Returns undefined if no canvas can be created. */
export function drawToCanvas(page: SlidePage, width: number): HTMLCanvasElement | undefined {
  const height = Math.round((width * page.size.height) / page.size.width)
  if (width <= 0 || height <= 0) return undefined
  const canvas = platform.createCanvas(width, height)
  if (!canvas.getContext('2d')) return undefined
  paintPicture(canvas, page)
  return canvas
}

/**
 * Returns the data URL of a page's thumbnail, which is kept until the page changes. Returns "" if it can't be created.
 */
export function getThumbnail(page: SlidePage): string {
  const width = Math.round((page.size.width / millimetresPerPixel) * pictureScale)
  const draw = (): void => void (page.thumbnail = drawToCanvas(page, width)?.toDataURL('image/png') ?? '')
  if (page.thumbnail === undefined && imageLoader.isLacking(draw)) incomplete.add(page)
  return page.thumbnail ?? ''
}

/** Pages whose thumbnails were drawn before all of their pictures were loaded. */
const incomplete = new Set<SlidePage>()
onResetEngine(() => incomplete.clear())

/** Removes thumbnails that lack a picture, so that they are drawn again. Called when a picture has been loaded late. */
export function renewThumbnails(): void {
  for (const page of incomplete) page.thumbnail = undefined
  incomplete.clear()
}
