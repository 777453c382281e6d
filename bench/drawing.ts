/**
 * Measures how long it takes to paint a screen full of text and lines. This happens at every scroll step, and with new
 * glyphs after every zoom.
 */
import { createCanvas } from '@napi-rs/canvas'
import { codePointsOf } from '../src/engine/common/base/code-points'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'
import { LineAlignment } from '../src/engine/common/graphics/renderer-base'
import { drawClusters } from '../src/engine/common/libfont/graphemes'
import { FontTextMeasurer } from '../src/engine/common/libfont/text-measurer'
import { installTestFonts } from '../test/fonts'

installTestFonts()

const size = 11
const rowCount = 40
const millimetres = 200

const measurer = new FontTextMeasurer()
/**
 * The rows are shaped once here, so the measurements below contain painting but no text shaping.
 * Even rows are Latin text and odd rows Chinese characters.
 */
const rows = Array.from({ length: rowCount }, (_, row) => {
  const name = row % 2 === 0 ? 'Arial' : 'SimSun'
  // The font has to be set before `shape`, which measures with the current font.
  measurer.setFont({ name, size, bold: false, italic: false })
  const text =
    row % 2 === 0
      ? 'The quick brown fox jumps over the lazy dog, and 14 others watch it from a tree.'
      : String.fromCodePoint(...Array.from({ length: 40 }, (_, i) => 0x4e00 + row * 40 + i))
  // Each Chinese row starts 40 code points after the place of the row above it in the list, so no
  // character occurs twice: row 1 starts at 0x4e00 + 40, row 3 at 0x4e00 + 120.
  return measurer.shape(codePointsOf(text)).clusters
})
const glyphCount = rows.reduce((sum, clusters) => sum + clusters.length, 0)

const pixels = 1500
const context = createCanvas(pixels, pixels).getContext('2d') as unknown as CanvasRenderingContext2D

function paint(zoom: number): void {
  // The canvas keeps its 1500 pixels, and zooming shows fewer millimetres on it. Zoom 1 gives 200
  // mm and 7.5 pixels per millimetre; zoom 2 would give 100 mm and 15 pixels.
  const side = millimetres / zoom
  const graphics = new CanvasGraphics(context, { width: pixels, height: pixels, widthMm: side, heightMm: side })
  rows.forEach((clusters, row) => {
    // Rows are 4.5 mm apart and the text sits 4 mm below the line of its row, so at zoom 1 the 40
    // rows take 180 of the 200 mm.
    drawClusters(clusters, graphics, 0, 4 + row * 4.5, size)
    graphics.drawHorizontalLine(LineAlignment.After, row * 4.5, 0, side, 0)
  })
  // Reading a pixel waits until everything is painted.
  context.getImageData(0, 0, 1, 1)
}

function measure(what: string, zoomOf: (pass: number) => number): void {
  const passes = 20
  // Pass 0 is painted before the clock starts. It leaves the glyphs of its zoom ready, which is
  // what the measurement without a zoom change needs.
  paint(zoomOf(0))
  const start = performance.now()
  for (let pass = 1; pass <= passes; pass++) paint(zoomOf(pass))
  const milliseconds = (performance.now() - start) / passes
  console.log(`${what.padEnd(40)} ${milliseconds.toFixed(1).padStart(6)} ms`)
}

measure(`${glyphCount} glyphs and ${rowCount} lines redrawn`, () => 1)
// The warm-up uses zoom 1.1 and the timed passes go from 1.11 to 1.3, so no zoom is painted twice.
measure('the same redrawn at a new zoom', pass => 1.1 + pass / 100)
