/**
 * Measures a page of 3,000 characters with a table and a picture: as printing commands, played on a canvas, and as
 * outlines.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { platform } from '../src/engine/common/base/platform'
import { TextPathDrawer } from '../src/engine/common/drawing/text-path/text-path-drawer'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'
import { DocumentRenderer } from '../src/engine/common/graphics/command-stream/document-renderer'
import { StreamPlayer } from '../src/engine/common/graphics/command-stream/stream-player'
import type { RendererBase } from '../src/engine/common/graphics/renderer-base'
import { imageLoader } from '../src/engine/common/images/image-loader'
import { textDocument } from '../src/engine/word/document/document.test-model'
import { drawDocumentPage } from '../src/engine/word/layout/page-drawing'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { installTestFonts } from '../test/fonts'
import { measure } from './support/measure'

// Comes before finishLayout, since where lines and pages break depends on the widths that the
// fonts give.
installTestFonts()

const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '
/**
 * The sentence has 70 characters, so a trimmed paragraph has 6 × 70 − 1 = 419. Seven of them make
 * 2,933, which together with the cells of the table comes close to 3,000.
 */
const paragraph = sentence.repeat(6).trim()
const cells = Array.from({ length: 8 }, (_, row) => `Boat ${row}`).join(';')
const document = textDocument([...Array.from({ length: 7 }, () => paragraph), `<${cells}>`].join('¶'))
finishLayout(document)
const { width, height } = document.pages[0]!

const picture = await loadImage(createCanvas(200, 100).toBuffer('image/png'))
// Hands out the picture made in memory, whatever path is asked for. This must be in place before
// the image loader runs, and the promise below holds back the first drawing until the loader
// reports that it is done.
platform.loadPicture = async () => picture as unknown as HTMLImageElement
await new Promise<void>(done => imageLoader.load(['boat.png'], done))

function draw(renderer: RendererBase): void {
  drawDocumentPage(document, 0, renderer)
  renderer.drawImage('boat.png', 20, 240, 40, 20)
}

function write(): Uint8Array {
  const renderer = new DocumentRenderer()
  renderer.beginPage(width, height)
  draw(renderer)
  renderer.endPage()
  return renderer.stream.getData()
}

/**
 * Pixels per millimetre: a page 210 wide would get 840 pixels.
 */
const dots = 4
const context = createCanvas(width * dots, height * dots).getContext('2d') as unknown as CanvasRenderingContext2D
const size = { width: Math.floor(width * dots), height: Math.floor(height * dots), widthMm: width, heightMm: height }
/**
 * Written once ahead of the measurements, so that playing the stream is timed without the cost of
 * writing it.
 */
const bytes = write()
console.log(`${'Size of the stream of a page'.padEnd(40)} ${(bytes.length / 1024).toFixed(1).padStart(8)} KB`)
measure('Page written as a stream', write)
measure('Page drawn directly', () => draw(new CanvasGraphics(context, size)))
measure('Page drawn from its stream', () => {
  // A new player in each pass starts at the beginning of the bytes again.
  const player = new StreamPlayer(bytes)
  player.nextPage()
  player.play(new CanvasGraphics(context, size))
})
// Calls drawDocumentPage itself instead of draw, so the picture is not part of this case.
measure('Page drawn with outlines of its letters', () => drawDocumentPage(document, 0, new TextPathDrawer()))
