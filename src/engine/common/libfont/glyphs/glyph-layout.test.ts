/*
 * Checks how text becomes placed glyphs, from the choice of a font and its fallbacks to pen
 * positions, kerning, transforms and bitmaps. The engine is reset and the test fonts are installed
 * before each test. Layout tests open a font through a FontFaceManager, lay out a text and then
 * read the glyphs back. Fallback tests split code points into runs directly, without a layout.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { codePointsOf } from '../../base/code-points'
import { resetEngine } from '../../base/reset-engine'
import { splitTextByFallback } from '../fallback-runs'
import { FontFaceManager } from './font-face-manager'
import { fontRegistry } from '../font-registry'
import type { PlacedGlyph } from './glyph-layout'
import type { TextTransform } from './loaded-font-face'
import { openFontByName, openStyle } from '../open-face'
import { remapSymbolChar } from '../selection/symbol-fonts'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/** Size at which a pixel is one font unit of a font with 2048 units per em. */
const unitSize = { size: 2048, dpiX: 72, dpiY: 72, style: 0 } as const

/**
 * Values in `request` replace those of `unitSize`, so a size of 20 at 72 dpi gives 20 pixels per
 * em.
 */
function manager(
  name = 'Arial',
  request: { size?: number; style?: 0 | 1; transform?: TextTransform } = {},
): FontFaceManager {
  const fonts = new FontFaceManager()
  openFontByName(name, fonts, { ...unitSize, ...request })
  return fonts
}

function glyphsOf(fonts: FontFaceManager): PlacedGlyph[] {
  const glyphs: PlacedGlyph[] = []
  for (let glyph = fonts.nextGlyph(); glyph; glyph = fonts.nextGlyph()) glyphs.push(glyph)
  return glyphs
}

test('glyphs are placed by their advances, and closer together with kerning', () => {
  const fonts = manager()
  // A and V both advance by 1366. The returned end includes the origin 10, whereas glyph positions
  // are relative to the origin, so neither 10 nor 20 appears in them.
  expect(fonts.layoutText('AVA', 10, 20)).toBe(10 + 3 * 1366)
  expect(glyphsOf(fonts).map(({ x, y }) => [x, y])).toEqual([0, 1366, 2 * 1366].map(x => [x, 0]))
  fonts.face!.useKerning = true
  fonts.face!.characterSpacing = 5
  // Spacing follows the last glyph too, and the kerning of -152 applies once, between the two:
  // 2742 - 152 = 2590.
  expect(fonts.layoutText('AV', 0, 0)).toBe(2 * (1366 + 5) - 152)
})

test('there is no kerning with a character of another font, nor with one that no font has', () => {
  const fonts = manager()
  fonts.face!.useKerning = true
  fonts.layoutText('A字\u{10ffff}V', 0, 0)
  expect(glyphsOf(fonts).map(({ info }) => info.state)).toEqual(['own', 'fallback', 'absent', 'own'])
  // An absent glyph still advances the pen, so it counts in the sum. Kerning would make the end
  // differ from it.
  const sum = fonts.string.glyphs.reduce((pen, { info }) => pen + info.metrics.advance, 0)
  expect(fonts.string.endX).toBeCloseTo(sum)
})

test('positions and shapes of glyphs follow the transform', () => {
  const quarterTurn: TextTransform = [0, 1, -1, 0, 0, 0]
  const fonts = manager('Arial', { size: 20, transform: quarterTurn })
  fonts.layoutText('ll', 0, 0)
  const [first, second] = glyphsOf(fonts) as [PlacedGlyph, PlacedGlyph]
  // The pen moves along x before the transform, which maps (advance, 0) to (0, advance), so the
  // second glyph lies below the first.
  expect([second.x, second.y].map(Math.round)).toEqual([0, Math.round(first.info.metrics.advance)])
  expect(first.info.bitmap!.width).toBeGreaterThan(first.info.bitmap!.height * 3)
})

test('a glyph is drawn by its index, and a glyph that is too large as a path', () => {
  const fonts = manager('Arial', { size: 20 })
  fonts.layoutChar(0x41, 0, 0)
  const { info } = fonts.nextGlyph()!
  fonts.layoutGlyphIndex(info.glyph, 0, 0)
  expect(fonts.nextGlyph()!.info.bitmap!.width).toBe(info.bitmap!.width)

  const large = manager()
  large.layoutChar(0x49, 0, 0)
  const stem = large.nextGlyph()!.info
  expect(stem.bitmap).toBeUndefined()
  const canvas = createCanvas(600, 1600)
  const context = canvas.getContext('2d')
  // The baseline is at y = 1500 and a pixel is one font unit, so the point (280, 800) lies 700
  // units above it, inside the stem of the I.
  large.face!.traceGlyph(stem, context, 0, 1500)
  expect(context.isPointInPath(280, 800)).toBe(true)
})

test('a combining mark uses the font of its base, and the next character the original font again', () => {
  const face = openStyle(fontRegistry.findFamily('Arial')!, 0)!
  const text = codePointsOf('a字\u0301b')
  expect(splitTextByFallback(text, face).map(run => [run.face.family, run.codePoints.length])).toEqual([
    ['Arial', 1],
    ['SimSun', 2],
    ['Arial', 1],
  ])
})

test('a letter whose font lacks its mark uses one that has both, but not if the font has the accented letter', () => {
  const face = openStyle(fontRegistry.findFamily('Calibri')!, 0)!
  const facesOf = (text: string) =>
    splitTextByFallback(codePointsOf(text), face).map(run => [run.face.family, String.fromCodePoint(...run.codePoints)])
  // Calibri keeps e with its acute accent because it has é. U+20D7 leads to Cambria Math, and a
  // zero width joiner doesn't move its letter.
  expect(facesOf('ae\u0301x\u0304v\u20d7b\u200d')).toEqual([
    ['Calibri', 'ae\u0301'],
    ['Arial', 'x\u0304'],
    ['Cambria Math', 'v\u20d7'],
    ['Calibri', 'b\u200d'],
  ])
})

test.each([
  ['Wingdings', 0xf0fc, '✓'],
  ['Wingdings', 0xf0a7, '▪'],
  ['Wingdings', 0xf0d8, '➢'],
  ['Wingdings', 0x6c, '●'],
  ['Webdings', 0x61, '✔'],
  ['Webdings', 0xf035, '⏶'],
  ['Webdings', 0xf0ff, '🕊'],
  ['Symbol', 0xf0b7, '•'],
  ['Symbol', 0xf061, 'α'],
  ['Symbol', 0xf020, ' '],
])('the font %s shows the code %i as %s', (name, code, sign) => {
  const fonts = new FontFaceManager()
  const { remapping } = openFontByName(name, fonts, unitSize)!
  const character = remapSymbolChar(code, remapping!)
  expect(String.fromCodePoint(character)).toBe(sign)
  fonts.layoutChar(character, 0, 0)
  // A fallback font may supply the sign, so both 'own' and 'fallback' pass.
  expect(fonts.nextGlyph()!.info.state).not.toBe('absent')
})
