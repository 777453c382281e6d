/*
 * Times the steps that bring text to the canvas: shaping, measuring single characters, rasterizing
 * outlines and painting bitmaps. `measure` runs every pass 20 times untimed, then repeats it for
 * at least 300 ms and divides the time by the operations in a pass. The test fonts are installed
 * first, because the code below looks up Arial and SimSun. The two painting passes draw the same
 * glyphs, and their quotient is printed last.
 */
import { createCanvas } from '@napi-rs/canvas'
import { codePointsOf } from '../src/engine/common/base/code-points'
import { rasterizeOutline } from '../src/engine/common/libfont/font-engine/glyph-raster'
import { GlyphBitmap } from '../src/engine/common/libfont/glyphs/glyph-bitmap'
import { openStyle } from '../src/engine/common/libfont/open-face'
import { fontRegistry } from '../src/engine/common/libfont/font-registry'
import { FontTextMeasurer } from '../src/engine/common/libfont/text-measurer'
import { installTestFonts } from '../test/fonts'

installTestFonts()

const text = 'The quick brown fox jumps over the lazy dog, and 14 others watch. '
const codePoints = codePointsOf(text)
const arabic = codePointsOf('النص العربي متصل من اليمين إلى اليسار ')
const chinese = codePointsOf('每个字符都有自己的宽度和图形')

/** Prints and returns the time for one of the `count` operations in a pass, in microseconds. */
function measure(what: string, count: number, pass: () => void): number {
  // Gives the JIT compiler time to optimise the pass, and lets caches fill before the clock
  // starts.
  for (let warmUp = 0; warmUp < 20; warmUp++) pass()
  const start = performance.now()
  let passes = 0
  while (performance.now() - start < 300) {
    pass()
    passes++
  }
  // Reads the clock again, since the last pass ends after the 300 ms. For example, 100 passes of
  // 3,000 glyphs in 300 ms give 300,000 / 300,000 = 1 µs.
  const microseconds = ((performance.now() - start) * 1000) / (passes * count)
  console.log(`${what.padEnd(46)} ${microseconds.toFixed(3).padStart(8)} µs each`)
  return microseconds
}

const measurer = new FontTextMeasurer()
measurer.setFont({ name: 'Arial', size: 12, bold: false, italic: false })
measure('shape Latin text, a character', codePoints.length, () => void measurer.shape(codePoints))
measure('shape Arabic text, a character', arabic.length, () => void measurer.shape(arabic))
measure('shape Chinese text, a character', chinese.length, () => void measurer.shape(chinese))

const many = Array.from({ length: 100 }, () => codePoints).flat()
/**
 * The sum is used in the last line of output, so the measuring calls can't be dropped as dead
 * code.
 */
let width = 0
measure('measure a known character', many.length, () => {
  for (const codePoint of many) width += measurer.measureCodePoint(codePoint)
})

for (const [name, characters] of [
  ['Arial', codePoints],
  ['SimSun', chinese],
] as const) {
  const face = openStyle(fontRegistry.findFamily(name)!, 0)!
  const outlines = characters.map(character => face.outline(face.module.glyphIndex(character)))
  // Converts font units to pixels. With 2,048 units per em, the scale is 1/128, and 1,024 units
  // become 8 pixels.
  const scale = 16 / face.unitsPerEm
  measure(`rasterize a glyph of ${name} at 16 pixels`, outlines.length, () => {
    for (const outline of outlines) rasterizeOutline(outline, { xx: scale, xy: 0, yx: 0, yy: scale })
  })
}

const face = openStyle(fontRegistry.findFamily('Arial')!, 0)!
const scale = 16 / face.unitsPerEm
const bitmaps = codePoints.map(character => {
  const outline = face.outline(face.module.glyphIndex(character))
  const rasterize = () => rasterizeOutline(outline, { xx: scale, xy: 0, yx: 0, yy: scale })
  return new GlyphBitmap(rasterize()!, rasterize)
})
const context = createCanvas(1000, 1000).getContext('2d') as unknown as CanvasRenderingContext2D
const glyphCount = 3000

/**
 * Places 100 glyphs in a row, 10 pixels apart, and the rows 20 pixels apart. Glyph 250 stands at x
 * = 500, y = 40, and all 3,000 fit into the upper 600 pixels of the canvas.
 */
function paint(reds: readonly number[]): void {
  for (let i = 0; i < glyphCount; i++) {
    const bitmap = bitmaps[i % bitmaps.length]!
    bitmap.setColor(reds[i % reds.length]!, 0, 0)
    bitmap.draw(context, (i % 100) * 10, Math.floor(i / 100) * 20)
  }
  // Reading a pixel waits until everything is painted.
  context.getImageData(0, 0, 1, 1)
}

const one = measure('paint a glyph, 3,000 in one colour', glyphCount, () => paint([0]))
const two = measure('paint a glyph, 3,000 in two colours', glyphCount, () => paint([0, 255]))
console.log(`two colours take ${(two / one).toFixed(2)} times as long (width ${width > 0})`)
