/*
 * Checks that pages drawn in steps end up with the right pixels, also after blacking out and undo.
 * A fake clock makes drawing seem slow, so `PageImages` turns from pieces to pictures of whole
 * pages. A minimal view passes changes from the viewer on to `PageImages`, and `draw` repaints a
 * page onto a new canvas. Pictures grow in timer callbacks, so the tests repeat `draw` until the
 * pixels are as expected.
 */
import { type PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { createCanvas, ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { pdfOf } from '../module/pdf-files.test-model'
import { PageImages } from './page-images'
import type { PdfPageView } from './pdf-viewer'

beforeEach(resetEngine)

const width = 300
const height = 400

/** Shows the pages of a file on a device so slow that the module pauses whenever it can. */
async function showSlowly(source: PDFDocument) {
  platform.createCanvas = (wide, high) => createCanvas(wide, high) as unknown as HTMLCanvasElement
  vi.stubGlobal('ImageData', ImageData)
  let time = 0
  // Each reading is 1000 ms after the last, so a piece timed with two readings is far above the 30
  // ms of `longestPiece`.
  platform.elapsed = () => (time += 1000)
  platform.requestFrame = step => Number(setTimeout(step))
  const editor = await openInEditor(new Uint8Array(await source.save()))
  const { viewer, document } = editor
  const file = viewer.file!
  const grown: number[] = []
  const host = { isMoving: false, view: { visiblePages: { first: 0, last: 1 } }, pictureGrown: grown.push.bind(grown) }
  const images = new PageImages(file, host)
  onTestFinished(() => images.clear())
  viewer.pagesView = {
    overlayChanged() {},
    pageChanged() {},
    caretMoved() {},
    scrollTo() {},
    pictureOutdated: page => images.forget(page),
    objectsOutdated: page => images.renew(page),
  } as Partial<PdfPageView> as PdfPageView
  /** Draws a page as the view does, and returns its pixels. */
  const draw = (page = 0) => {
    const context = createCanvas(width, height).getContext('2d')
    const canvas = () => context as unknown as CanvasRenderingContext2D
    const part = { x: 0, y: 0, width, height, pageWidth: width, pageHeight: height, canvas, canvasY: 0 }
    images.drawPage(document.pages[page]!, silentRenderer({}), part)
    return context.getImageData(0, 0, width, height).data
  }
  return { editor, document, file, grown, draw }
}

test('a page that is slow to draw is drawn again after blacking out, and after undo', async () => {
  const { editor, document, draw } = await showSlowly(await pdfOf({ lines: ['secret'] }))
  // Reads the red value at x = 95, y = 90, which is inside the area marked below (40 to 100 by 85
  // to 105) but not black before.
  const isBlack = () => draw()[4 * (90 * width + 95)] === 0
  const isText = () => draw().some((value, index) => index % 4 === 0 && value < 100)
  // A canvas without a picture is transparent, with red at 0, and would count as both text and
  // black. Only a drawn page gives true and false.
  await vi.waitFor(() => expect([isText(), isBlack()]).toEqual([true, false]))
  addRedactMarks(document, [{ page: 0, quads: [[40, 85, 100, 85, 40, 105, 100, 105]] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  await vi.waitFor(() => expect(isBlack()).toBe(true))
  editor.zyl_undo()
  await vi.waitFor(() => expect([isText(), isBlack()]).toEqual([true, false]))
})

test('pages with many gradients are drawn little by little, and are complete in the end', async () => {
  const source = await pdfOf({ lines: ['One'] }, { lines: ['Two'] })
  const { context } = source
  const colors = { FunctionType: 2, Domain: [0, 1], C0: [1, 0, 0], C1: [0, 0, 1], N: 1 }
  const shading = { ShadingType: 2, ColorSpace: 'DeviceRGB', Coords: [0, 0, width, height], Function: colors }
  for (const { node } of source.getPages()) {
    node.Resources()!.set(PDFName.of('Shading'), context.obj({ S: shading }))
    // Row 3 is a strip at x = 20, y = 60, 30 wide and 15 high. `W n` clips to it and `sh` fills
    // the clip. Without `q` and `Q`, the clips would add up and leave nothing to fill.
    const content = Array.from({ length: 20 }, (_, row) => `q 20 ${20 * row} ${10 * row} 15 re W n /S sh Q`)
    node.addContentStream(context.register(context.stream(content.join('\n'))))
  }
  const { file, document, grown, draw } = await showSlowly(source)
  const piece = { width, height, matrix: new Matrix2D(), background: 0xffffff }
  const expected = document.pages.map(({ index }) => file.getPagePiece(index, piece)!.data)
  // Proves that the first picture is unfinished, as the test would otherwise pass without any
  // drawing in steps.
  expect(draw(0)).not.toEqual(expected[0])
  await vi.waitFor(() => expect(grown.length).toBeGreaterThan(5))
  for (const [index, pixels] of expected.entries()) {
    const differences = () => draw(index).filter((value, at) => value !== pixels[at]).length
    await vi.waitFor(() => expect(differences()).toBe(0))
  }
})
