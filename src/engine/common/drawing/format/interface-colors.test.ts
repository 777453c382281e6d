/*
 * Checks that colours survive the way to the user interface and back. Palettes are built from the
 * default theme, compared with fixed values and turned back into drawing colours, which must paint
 * the same. The last test turns the same kind of variations into tints for cells.
 */
import { expect, test } from 'vitest'
import { colorVariations, drawingMods, sheetTint, wordMods } from './color-variations'
import { CDrawingColor, CStyleColor } from './colors'
import { createDefaultTheme } from './default-theme'
import { fromInterfaceColor, themePalette, toInterfaceColor, type zyl_CColor } from './interface-colors'
import { RGBA } from './rgba'

const hex = ({ r, g, b }: zyl_CColor): string => new RGBA(r, g, b).number.toString(16).toUpperCase().padStart(6, '0')
const theme = createDefaultTheme()

test('the palette contains the theme colours and five variations of each', () => {
  const palette = themePalette({ theme })
  // The palette is stored row by row with ten colours each, so the index modulo 10 selects a theme
  // colour followed by its five variations.
  const column = (index: number): string[] => palette.filter((_color, i) => i % 10 === index).map(hex)
  expect(palette.slice(0, 10).map(hex).join(' ')).toBe(
    'FFFFFF 000000 EEECE1 1F497D 4F81BD C0504D 9BBB59 8064A2 4BACC6 F79646',
  )
  expect(column(4).join(' ')).toBe('4F81BD DCE6F2 B9CDE5 95B3D7 376092 254061')
  expect(column(0).join(' ')).toBe('FFFFFF F2F2F2 D9D9D9 BFBFBF A6A6A6 808080')
  expect(column(1).join(' ')).toBe('000000 808080 595959 404040 262626 0D0D0D')
})

test.each([
  ['drawings', drawingMods],
  ['text documents', wordMods],
] as const)('converts a palette colour of %s to the user interface and back unchanged', (_name, modsOf) => {
  const context = { theme }
  for (const color of themePalette(context, modsOf)) {
    const back = fromInterfaceColor(color)
    const painted = new RGBA()
    // Painting again from the theme and the modifiers shows that the link to the theme survived,
    // not just the channels.
    back.calculate(context, painted)
    expect([painted.R, painted.G, painted.B]).toEqual([color.r, color.g, color.b])
    expect([back.color?.toObject(), back.mods]).toEqual([{ id: expect.any(String) }, color.mods])
  }
})

test('shows colours as they were last painted, and converts them back to what files contain', () => {
  const ofChart = new CDrawingColor({ color: new CStyleColor({ val: 1 }) })
  ofChart.addMod('alpha', 50_000)
  // Without a context the last painted value is shown: the placeholder 1, 2, 3 with half of 255,
  // rounded to 128.
  const shown = toInterfaceColor(ofChart.calculated({ theme, placeholder: new RGBA(1, 2, 3) }))
  expect([shown.r, shown.g, shown.b, shown.a]).toEqual([1, 2, 3, 128])
  const back = fromInterfaceColor(shown)
  // Alpha goes through 8 bits, so 128 / 255 comes back as 50,196 instead of 50,000.
  expect([back.color?.toObject(), back.getModValue('alpha')]).toEqual([{ R: 1, G: 2, B: 3 }, 50_196])
})

test('the variations of a colour are converted to tints for cells', () => {
  const tints = (red: number, green: number, blue: number): number[] =>
    colorVariations(new RGBA(red, green, blue)).map(sheetTint)
  expect(tints(0x4f, 0x81, 0xbd)).toEqual([0.8, 0.6, 0.4, -0.25, -0.5])
  // White can only get darker, so all its tints are negative; the dark colour below gets only
  // positive ones.
  expect(tints(255, 255, 255)).toEqual([-0.05, -0.15, -0.25, -0.35, -0.5])
  expect(tints(10, 10, 40)).toEqual([0.9, 0.75, 0.5, 0.25, 0.1])
})
