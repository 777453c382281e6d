/*
 * Checks that drawings written as PDF content look like the same drawings on a canvas. A random
 * scene is drawn twice, once directly on a canvas and once through `PdfContentWriter` into a small
 * file. The app's own module and pdfjs then paint that file at the same size as the canvas.
 * Average colours of small squares are compared instead of pixels, with a limit for the difference
 * of a square and another for the share of squares that exceed it.
 */
import { createCanvas } from '@napi-rs/canvas'
import { PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { loadScenePicture, randomScene, side } from '../../common/graphics/command-stream/random-scene.test-model'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { setDocumentFolder } from '../../common/images/image-addresses'
import { PdfContentWriter } from './content-writer'
import { packContent } from './pdf-content'
import { openFile } from './pdf-files.test-model'
import { addContent } from './save-file'

beforeEach(() => {
  installTestFonts()
  setDocumentFolder('https://example.com/letter/')
})

/**
 * Width and height of all three pictures, so that their data can be compared index by index.
 */
const pixels = 400

function paintOnCanvas(draw: (renderer: RendererBase) => void): Uint8ClampedArray {
  const context = createCanvas(pixels, pixels).getContext('2d') as unknown as CanvasRenderingContext2D
  context.fillStyle = 'white'
  context.fillRect(0, 0, pixels, pixels)
  const graphics = new CanvasGraphics(context, { width: pixels, height: pixels, widthMm: side, heightMm: side })
  graphics.setIntegerGrid(false)
  draw(graphics)
  return context.getImageData(0, 0, pixels, pixels).data
}

/** Returns a file whose page shows the drawing. */
async function writeFile(draw: (renderer: RendererBase) => void): Promise<Uint8Array> {
  const writer = new PdfContentWriter(side, side)
  draw(writer)
  const file = await PDFDocument.create()
  const page = file.addPage([side / millimetresPerPoint, side / millimetresPerPoint])
  const form = await addContent(file, packContent(writer.content))
  const { context } = file
  // The page's resources contain nothing but the form, so the form has to bring along its own
  // pictures and opacities.
  page.node.set(PDFName.of('Resources'), context.obj({ XObject: { Scene: form } }))
  page.node.set(PDFName.of('Contents'), context.register(context.stream('/Scene Do')))
  return file.save()
}

async function paintByModule(bytes: Uint8Array): Promise<Uint8ClampedArray> {
  const { module } = await openFile(bytes)
  return module.getPagePixmap(0, pixels, pixels, 0xffffff)!.data
}

async function paintByOtherLibrary(bytes: Uint8Array): Promise<Uint8ClampedArray> {
  // The library can take over the buffer that it gets, which would make `bytes` unusable for later
  // calls. So it gets a copy.
  const loading = getDocument({ data: new Uint8Array(bytes), verbosity: 0 })
  const page = await (await loading.promise).getPage(1)
  const canvas = createCanvas(pixels, pixels)
  // A page has `side / millimetresPerPoint` points, so this scale makes it exactly `pixels` wide.
  const viewport = page.getViewport({ scale: (pixels * millimetresPerPoint) / side })
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport }).promise
  await loading.destroy()
  return canvas.getContext('2d').getImageData(0, 0, pixels, pixels).data
}

/**
 * Returns the average colours of small squares. Single pixels can't be compared, because edges are smoothed and hatches
 * are placed differently.
 */
function squaresOf(data: Uint8ClampedArray): readonly number[] {
  const size = 10
  const across = pixels / size
  const sums = new Array<number>(3 * across * across).fill(0)
  for (let i = 0; i < data.length; i++) {
    // Each pixel has four values: red, green, blue and alpha. For example, index 4005 is the green
    // of pixel 1001, in row 2 and column 201. That is square 20, so it is added to sum 61.
    const [pixel, part] = [i >> 2, i & 3]
    if (part === 3) continue
    const square = Math.floor(Math.floor(pixel / pixels) / size) * across + Math.floor((pixel % pixels) / size)
    // Dividing each value by the 100 pixels of a square makes the sum an average.
    sums[3 * square + part]! += data[i]! / size ** 2
  }
  return sums
}

test('drawings in a PDF file look the same as on a canvas, also when another library shows them', async () => {
  await loadScenePicture()
  for (let seed = 1; seed <= 12; seed++) {
    const draw = randomScene(new Random(seed))
    // `draw` runs on two renderers, so it has to make the same calls each time.
    const [expected, bytes] = [squaresOf(paintOnCanvas(draw)), await writeFile(draw)]
    for (const paint of [paintByModule, paintByOtherLibrary]) {
      const found = squaresOf(await paint(bytes))
      // There are 40 × 40 squares with three colours, so 4800 values. At most 47 of them may
      // differ by more than 40.
      const differing = expected.filter((value, index) => Math.abs(value - found[index]!) > 40).length
      expect(differing / expected.length, `seed ${seed}, ${paint.name}`).toBeLessThan(0.01)
    }
  }
})
