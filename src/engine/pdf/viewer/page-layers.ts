/** Draws pages with everything above their pictures, for printing and for thumbnails. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawingMode } from '../document/page-object'
import { stackOf } from '../document/page-stack'
import { shownSize, turnInMillimetres, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { pdfFileKind } from '../module/pdf-codes'

const paper = 0xffffff
const unturned = Object.freeze(new Matrix2D())

/** Draws the objects above the picture of a page, with the rotation of the page. */
export function drawPageObjects(page: CPdfPage, renderer: RendererBase, mode: DrawingMode): void {
  const objects = [...stackOf(page), ...page.objects.fields]
  if (objects.length === 0) return
  renderer.saveState()
  const { visibleArea } = renderer
  if (page.rotation !== 0) {
    renderer.pageTurn = turnInMillimetres(page)
    // The visible area is in the coordinates of the rotated page, which don't apply to the objects.
    renderer.visibleArea = undefined
  }
  renderer.setTransformMatrix(unturned)
  try {
    for (const object of objects) object.draw(renderer, mode)
  } finally {
    renderer.pageTurn = undefined
    renderer.visibleArea = visibleArea
    renderer.restoreState()
  }
}

/** Paints a page as it is shown, at the size of the canvas. If the page has no picture, it is white. */
function paintPage(canvas: HTMLCanvasElement, file: CPdfFile, page: CPdfPage, mode: DrawingMode): void {
  const context = canvas.getContext('2d', { alpha: false })
  if (!context) return
  const { width, height } = canvas
  const size = shownSize(page)
  const matrix = turnOf(page).scale(width / size.width, height / size.height)
  const pixels = file.getPagePiece(page.index, {
    width,
    height,
    matrix,
    background: paper,
    isPrinted: mode === 'print',
  })
  context.fillStyle = 'white'
  if (pixels) context.putImageData(new ImageData(pixels.data, width, height), 0, 0)
  else context.fillRect(0, 0, width, height)
  if (file.kind !== pdfFileKind) return
  const [widthMm, heightMm] = [size.width * millimetresPerPoint, size.height * millimetresPerPoint]
  const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm }, { hasFixedScale: true })
  graphics.collectLetters(() => drawPageObjects(page, graphics, mode))
}

/**
 * Returns a picture of a page for printing. `width` and `height` are in pixels of the page as it is shown. The
 * background is white in every theme.
 */
export function getPrintPicture(file: CPdfFile, page: CPdfPage, width: number, height: number): HTMLCanvasElement {
  const canvas = platform.createCanvas(width, height)
  paintPage(canvas, file, page, 'print')
  return canvas
}

/** Paints the thumbnail of a page at the size of the canvas. */
export function paintThumbnail(canvas: HTMLCanvasElement, file: CPdfFile, page: CPdfPage): void {
  paintPage(canvas, file, page, 'thumbnail')
}
