/** Draws the objects above the pictures of pages, and whole pages for printing and for thumbnails. */
import { platform } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawingMode } from '../document/page-object'
import { stackOf } from '../document/page-stack'
import { shownSize, shownSizeInMillimetres, turnInMillimetres, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { pdfFileKind } from '../module/pdf-codes'
import type { PagePiece, Pixels } from '../module/rendering-module'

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
    for (const object of objects) object.drawBackground?.(renderer, mode)
    for (const object of objects) object.draw(renderer, mode)
  } finally {
    renderer.pageTurn = undefined
    renderer.visibleArea = visibleArea
    renderer.restoreState()
  }
}

/** Returns a piece that is the whole page as it is shown, at the size of the canvas. */
function pieceFor({ width, height }: HTMLCanvasElement, page: CPdfPage): PagePiece {
  const size = shownSize(page)
  const matrix = turnOf(page).scale(width / size.width, height / size.height)
  return { width, height, matrix, background: paper }
}

/** Puts the picture of a page and everything above it onto a canvas. Without `pixels`, the page is white. */
function showPage(
  canvas: HTMLCanvasElement,
  file: CPdfFile,
  page: CPdfPage,
  mode: DrawingMode,
  pixels: Pixels | undefined,
): void {
  const context = canvas.getContext('2d', { alpha: false })
  if (!context) return
  const { width, height } = canvas
  context.fillStyle = 'white'
  if (pixels) context.putImageData(new ImageData(pixels.data, width, height), 0, 0)
  else context.fillRect(0, 0, width, height)
  if (file.kind !== pdfFileKind) return
  const { width: widthMm, height: heightMm } = shownSizeInMillimetres(page)
  const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm }, { hasFixedScale: true })
  graphics.collectLetters(() => drawPageObjects(page, graphics, mode))
}

/**
 * Returns a picture of a page for printing. `width` and `height` are in pixels of the page as it is shown. The
 * background is white in every theme.
 */
export function getPrintPicture(file: CPdfFile, page: CPdfPage, width: number, height: number): HTMLCanvasElement {
  const canvas = platform.createCanvas(width, height)
  const pixels = file.getPagePiece(page.index, { ...pieceFor(canvas, page), isPrinted: true })
  showPage(canvas, file, page, 'print', pixels)
  return canvas
}

/** Time for drawing a thumbnail in one frame, in ms. */
const stepTime = 20

/** Paints the thumbnail of a page at the size of the canvas, in steps that each take one frame at most. */
export function* paintThumbnail(canvas: HTMLCanvasElement, file: CPdfFile, page: CPdfPage): Generator<undefined, void> {
  const painting = file.startPainting(page.index, pieceFor(canvas, page))
  try {
    while (painting?.draw(stepTime) === false) yield
    showPage(canvas, file, page, 'thumbnail', painting?.pixels)
  } finally {
    painting?.close()
  }
}
