import { platform } from '../../common/base/platform'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawnPart } from '../../common/page/page-pictures'
import { shownSize, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { drawPageObjects } from './page-layers'

/** In ms: a page whose piece takes longer is drawn once as a whole, and its pieces are cut out of that. */
const longestPiece = 30
/** Each takes up to 64 MB. */
const mostWholePictures = 2

/** The unturned page at one size. */
interface WholePicture {
  readonly canvas: HTMLCanvasElement
  readonly width: number
  readonly height: number
}

/** Paints the pages of a file piece by piece. */
export class PageImages {
  private readonly file: CPdfFile
  private readonly slowPages = new Set<number>()
  /** The one used last stands last. */
  private readonly wholePictures = new Map<number, WholePicture>()

  constructor(file: CPdfFile) {
    this.file = file
  }

  drawPage(page: CPdfPage, graphics: RendererBase, part: DrawnPart): void {
    const size = shownSize(page)
    const [scaleX, scaleY] = [part.pageWidth / size.width, part.pageHeight / size.height]
    const matrix = turnOf(page).scale(scaleX, scaleY).translate(-part.x, -part.y)
    if (this.slowPages.has(page.index)) this.cutOut(page, part, matrix)
    else this.paintPiece(page, part, matrix)
    drawPageObjects(page, graphics, 'screen')
  }

  private paintPiece(page: CPdfPage, part: DrawnPart, matrix: Matrix2D): void {
    const { width, height } = part
    const start = platform.elapsed()
    const pixels = this.file.getPagePiece(page.index, { width, height, matrix, background: 0xffffff })
    if (platform.elapsed() - start > longestPiece) this.slowPages.add(page.index)
    if (pixels) part.canvas().putImageData(new ImageData(pixels.data, width, height), 0, part.canvasY)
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

  /** Some web views keep the memory of a canvas long after it is gone. */
  private drop(page: number, picture: WholePicture | undefined): void {
    this.wholePictures.delete(page)
    if (picture) picture.canvas.width = picture.canvas.height = 0
  }

  /** Another file is shown. */
  clear(): void {
    for (const [page, picture] of this.wholePictures) this.drop(page, picture)
    this.slowPages.clear()
  }
}
