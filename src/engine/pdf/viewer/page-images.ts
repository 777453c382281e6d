import { platform } from '../../common/base/platform'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawnPart } from '../../common/page/page-pictures'
import { shownSize, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { drawPageObjects } from './page-layers'

/**
 * Longest time for drawing a piece of a page, in ms. If it takes longer, the page may be drawn once as a whole, and its
 * pieces are copied from that picture.
 */
const longestPiece = 30
const white = 0xffffff
/** Number of whole pages that are kept as pictures. Each needs up to 64 MB. */
const mostWholePictures = 2

/** Picture of a whole, unrotated page at a certain size. */
interface WholePicture {
  readonly canvas: HTMLCanvasElement
  readonly width: number
  readonly height: number
}

/** Paints the pages of a file in pieces. */
export class PageImages {
  private readonly file: CPdfFile
  /** Whether a page must be drawn as a whole, by page index. Pages whose pieces were always fast are missing. */
  private readonly isSlow = new Map<number, boolean>()
  /** Pictures of whole pages, by page index. The most recently used one is last. */
  private readonly wholePictures = new Map<number, WholePicture>()
  private memory = new Uint8ClampedArray()

  constructor(file: CPdfFile) {
    this.file = file
  }

  drawPage(page: CPdfPage, graphics: RendererBase, part: DrawnPart): void {
    const size = shownSize(page)
    const [scaleX, scaleY] = [part.pageWidth / size.width, part.pageHeight / size.height]
    const matrix = turnOf(page).scale(scaleX, scaleY).translate(-part.x, -part.y)
    if (this.isSlow.get(page.index)) this.cutOut(page, part, matrix)
    else this.paintPiece(page, part, matrix)
    drawPageObjects(page, graphics, 'screen')
  }

  /** Returns a buffer for the pixels of a piece. It is reused, because allocating it takes longer than drawing. */
  private memoryFor(length: number): Uint8ClampedArray<ArrayBuffer> {
    if (this.memory.length < length) this.memory = new Uint8ClampedArray(length)
    return this.memory
  }

  private paintPiece(page: CPdfPage, part: DrawnPart, matrix: Matrix2D): void {
    const { width, height } = part
    const memory = this.memoryFor(4 * width * height)
    const start = platform.elapsed()
    const pixels = this.file.getPagePiece(page.index, { width, height, matrix, background: white, memory })
    const time = platform.elapsed() - start
    if (time > longestPiece && !this.isSlow.has(page.index)) {
      this.isSlow.set(page.index, this.timeOfPixel(page) > time / 2)
    }
    if (pixels) part.canvas().putImageData(new ImageData(pixels.data, width, height), 0, part.canvasY)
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
    const whole = this.wholePicture(page.index, width, height)
    if (!whole) return
    const context = part.canvas()
    context.save()
    context.setTransform(a, b, c, d, e, f + part.canvasY)
    context.drawImage(whole.canvas, 0, 0, page.width, page.height)
    context.restore()
  }

  private wholePicture(page: number, width: number, height: number): WholePicture | undefined {
    const { wholePictures } = this
    let picture = wholePictures.get(page)
    this.drop(page, picture?.width === width && picture.height === height ? undefined : picture)
    if (picture?.width !== width || picture.height !== height) {
      const canvas = this.file.getPagePicture(page, width, height)
      if (!canvas) return undefined
      picture = { canvas, width, height }
    }
    wholePictures.set(page, picture)
    for (const [oldest, old] of wholePictures) {
      if (wholePictures.size <= mostWholePictures) break
      this.drop(oldest, old)
    }
    return picture
  }

  /**
   * Removes the picture of a page. Its canvas is emptied, because some web views otherwise keep its memory for a long
   * time.
   */
  private drop(page: number, picture: WholePicture | undefined): void {
    this.wholePictures.delete(page)
    if (picture) picture.canvas.width = picture.canvas.height = 0
  }

  /** Called when the appearance of a page has changed in the file. */
  forget(page: number): void {
    this.drop(page, this.wholePictures.get(page))
  }

  /** Called when another file is shown. */
  clear(): void {
    for (const [page, picture] of this.wholePictures) this.drop(page, picture)
    this.isSlow.clear()
  }
}
