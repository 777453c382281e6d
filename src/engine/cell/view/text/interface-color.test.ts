/*
 * Checks which palette slot a cell colour gets for the interface, and that converting it there and
 * back keeps an equal colour.
 */
import { expect, test } from 'vitest'
import { createDefaultTheme } from '../../../common/drawing/format/default-theme'
import { areCellColorsEqual, cellColorFromInterface, RgbColor, ThemeColor } from '../../format/cell-colors'
import { toInterfaceColor } from './interface-color'

const theme = createDefaultTheme()

test('a theme colour refers to the palette if the palette contains its tint', () => {
  const slotOf = (index: number, tint?: number) => toInterfaceColor(new ThemeColor({ theme: index, tint }), theme).value
  expect([0, 1, 2, 3, 4, 9, 10].map(index => slotOf(index))).toEqual([6, 15, 7, 16, 0, 5, undefined])
  // A tint matches if it differs by less than 0.005 from one that the palette offers, so 0.399
  // still finds its slot while 0.39 is too far from all of them.
  expect([0.399, 0.39].map(tint => slotOf(4, tint))).toEqual([0, undefined])
  for (const color of [
    new ThemeColor({ theme: 5, tint: -0.25 }),
    new ThemeColor({ theme: 1 }),
    new RgbColor({ rgb: 0x123456 }),
  ]) {
    const { r, g, b } = toInterfaceColor(color, theme)
    expect((r << 16) | (g << 8) | b).toBe(color.getRgb(theme))
    expect(areCellColorsEqual(cellColorFromInterface(toInterfaceColor(color, theme)), color)).toBe(true)
  }
  expect(toInterfaceColor(undefined, theme)).toMatchObject({ r: 0, g: 0, b: 0, Auto: true })
})
