/*
 * Checks `ModuleFace` against a real font file from the installed packages, so the expected
 * numbers belong to that font. The first two tests open a face and read single glyphs or a shaped
 * run from it. The last group passes damaged or foreign bytes, which must be refused on opening.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { FontData, ModuleFace } from './font-module'
import { outlineBox, traceOutline } from './glyph-outline'

const arimo = '@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf'

function openFont(file: string): ModuleFace {
  return ModuleFace.open(new FontData(readFileSync(`node_modules/${file}`)))!
}

test('a face returns the widths, kerning and outlines of its file', () => {
  const face = openFont(arimo)
  const [a, v, space] = ['A', 'V', ' '].map(char => face.glyphIndex(char.codePointAt(0)!)) as [number, number, number]
  expect(face.unitsPerEm).toBe(2048)
  expect([a, space].map(glyph => face.advance(glyph))).toEqual([1366, 569])
  expect(face.kerning(a, v)).toBe(-152)
  expect(outlineBox(face.outline(a))).toMatchObject({ bottom: 0, top: 1409 })
  expect(face.outline(space).points).toHaveLength(0)
})

test('a line of text is traced as a path, glyph by glyph', () => {
  const face = openFont(arimo)
  const starts: number[] = []
  const pen = {
    moveTo: (x: number) => starts.push(x),
    lineTo: () => {},
    quadraticCurveTo: () => {},
    bezierCurveTo: () => {},
    closePath: () => {},
  }
  let x = 0
  for (const item of face.shape([0x49, 0x49], { features: { kern: false } })) {
    traceOutline(face.outline(item.glyph), pen, x, 0, 16 / face.unitsPerEm)
    x += (item.advance * 16) / face.unitsPerEm
  }
  expect(starts).toHaveLength(2)
  // With kerning off, both advances are equal. After the loop `x` holds two of them, so the second
  // glyph must start `x / 2` after the first.
  expect(starts[1]! - starts[0]!).toBeCloseTo(x / 2)
})

test.each([
  ['an empty file', new Uint8Array(0)],
  ['a page that says "not found"', new TextEncoder().encode('<html>not found</html>'.repeat(20))],
  ['the beginning of a font', readFileSync(`node_modules/${arimo}`).subarray(0, 400)],
  ['a font without its last part', readFileSync(`node_modules/${arimo}`).subarray(0, -100_000)],
])('%s is rejected as a font', (_name, bytes) => {
  // `readFaceTables` finds no whole face in these bytes, so `FontData` creates no blob and no
  // `Face` is built.
  expect(ModuleFace.open(new FontData(bytes))).toBeUndefined()
})
