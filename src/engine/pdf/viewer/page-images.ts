import { platform } from '../../common/base/platform'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawnPart } from '../../common/page/page-pictures'
import { shownSize, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { drawPageObjects } from './page-layers'
import { SlowPictures, type SlowPicturesHost } from './slow-pictures'

/**
 * Longest time for drawing a piece of a page, in ms. If it takes longer, the page may be drawn once as a whole, and its
 * pieces are copied from that picture.
 */
const longestPiece = 30
/** Time after which drawing a piece is given up, in ms. Its page is then drawn as a whole, step by step. */
const longestWait = 100
const white = 0xffffff

/** Paints the pages of a file in pieces. */
export class PageImages {
  private readonly file: CPdfFile
  /** Whether a page must be drawn as a whole, by page index. Pages whose pieces were always fast are missing. */
  private readonly isSlow = new Map<number, boolean>()
  private readonly slowPictures: SlowPictures
  private memory = new Uint8ClampedArray()

  constructor(file: CPdfFile, host: SlowPicturesHost) {
    this.file = file
    this.slowPictures = new SlowPictures(file, host)
  }

  drawPage(page: CPdfPage, graphics: RendererBase, part: DrawnPart): void {
    const size = shownSize(page)
    const [scaleX, scaleY] = [part.pageWidth / size.width, part.pageHeight / size.height]
    const matrix = turnOf(page).scale(scaleX, scaleY).translate(-part.x, -part.y)
    if (this.isSlow.get(page.index) || !this.paintPiece(page, part, matrix)) this.cutOut(page, part, matrix)
    drawPageObjects(page, graphics, 'screen')
  }

  /** Returns a buffer for the pixels of a piece. It is reused, because allocating it takes longer than drawing. */
  private memoryFor(length: number): Uint8ClampedArray<ArrayBuffer> {
    if (this.memory.length < length) this.memory = new Uint8ClampedArray(length)
    return this.memory
  }

  /** Draws a piece of a page. Returns false if this takes too long. */
  private paintPiece(page: CPdfPage, part: DrawnPart, matrix: Matrix2D): boolean {
    const { width, height } = part
    const memory = this.memoryFor(4 * width * height)
    const start = platform.elapsed()
    const painting = this.file.startPainting(page.index, { width, height, matrix, background: white, memory })
    if (!painting) return true
    const isWhole = painting.draw(longestWait)
    const time = platform.elapsed() - start
    const pixels = isWhole ? painting.pixels : undefined
    painting.close()
    if (!isWhole) this.isSlow.set(page.index, true)
    else if (time > longestPiece && !this.isSlow.has(page.index)) {
      this.isSlow.set(page.index, this.timeOfPixel(page) > time / 2)
    }
    if (pixels) part.canvas().putImageData(new ImageData(pixels.data, width, height), 0, part.canvasY)
    return isWhole
  }

  /**
   * Returns how long it takes to draw a single pixel, in ms. On most pages the time depends on the size of the drawn
   * part. On others, a single pixel takes as long as a whole piece.
   */
  private timeOfPixel(page: CPdfPage): number {
    const matrix = new Matrix2D().translate(-page.width / 2, -page.height / 2)
    const start = platform.elapsed()
    this.file.getPagePiece(page.index, { width: 1, height: 1, matrix, background: white })
    return platform.elapsed() - start
  }

  private cutOut(page: CPdfPage, part: DrawnPart, { a, b, c, d, e, f }: Matrix2D): void {
    const { pageWidth, pageHeight } = part
    const [width, height] = page.rotation % 180 === 0 ? [pageWidth, pageHeight] : [pageHeight, pageWidth]
    const picture = this.slowPictures.get(page.index, width, height)
    if (!picture) return
    const context = part.canvas()
    context.save()
    context.setTransform(a, b, c, d, e, f + part.canvasY)
    context.drawImage(picture, 0, 0, page.width, page.height)
    context.restore()
  }

  /** Called when objects on a page have changed. */
  renew(page: number): void {
    this.slowPictures.renew(page)
  }

  /** Called when the content of a page has changed in the file. */
  forget(page: number): void {
    this.slowPictures.forget(page)
  }

  /** Called when another file is shown, or when pages have moved. */
  clear(): void {
    this.slowPictures.clear()
    this.isSlow.clear()
  }
}
