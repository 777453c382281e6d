/*
 * Checks the conversion of cell colours to RGB values, their comparison, and their creation from
 * interface colours and palette numbers. Theme colours are resolved against the default theme, so
 * the expected values depend on it. Results that pass through a tint are compared per channel with
 * a small tolerance, the others exactly.
 */
import { expect, test } from 'vitest'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { themePalette, zyl_CColor } from '../../common/drawing/format/interface-colors'
import { RGBA } from '../../common/drawing/format/rgba'
import {
  areCellColorsEqual,
  CellThemeSlot,
  cellColorFromInterface,
  indexedColor,
  RgbColor,
  ThemeColor,
} from './cell-colors'

const theme = createDefaultTheme()
const hex = (color: number): string => color.toString(16).toUpperCase().padStart(6, '0')
/** Returns the largest difference between the channels of two colours. */
const distance = (a: number, b: number): number =>
  Math.max(...[16, 8, 0].map(shift => Math.abs(((a >> shift) & 255) - ((b >> shift) & 255))))

test('tints make a theme colour lighter or darker by the published amounts', () => {
  // Shades of `accent1` in the default theme, in the same order as the tints below.
  const published = [0xdce6f1, 0xb8cce4, 0x95b3d7, 0x366092, 0x244062]
  const tinted = [0.8, 0.6, 0.4, -0.25, -0.5].map(tint =>
    new ThemeColor({ theme: CellThemeSlot.accent1, tint }).getRgb(theme),
  )
  // Allows a difference of 1 per channel, since the lightness is truncated to a whole number.
  tinted.forEach((color, i) => expect(distance(color, published[i]!), hex(color)).toBeLessThanOrEqual(1))
})

test.each([
  ['light text', { theme: 0 }, 'FFFFFF'],
  ['dark text', { theme: 1, tint: 0 }, '000000'],
  ['the second dark colour', { theme: 3 }, '1F497D'],
  ['a followed link', { theme: 11 }, '800080'],
  ['an unknown theme colour', { theme: 12 }, '000000'],
])('returns the RGB value of %s', (_name, color, rgb) => {
  expect(hex(new ThemeColor(color).getRgb(theme))).toBe(rgb)
  // Without a theme, every theme colour is black, even the light one.
  expect(new ThemeColor(color).getRgb(undefined)).toBe(0)
})

test('colours are equal if they have the same type and value', () => {
  const black = new RgbColor({ rgb: 0 })
  expect(areCellColorsEqual(black, new RgbColor({ rgb: 0 }))).toBe(true)
  // Slot 1 is black in the default theme too, but a theme colour never equals an RGB colour.
  expect(areCellColorsEqual(black, new ThemeColor({ theme: 1 }))).toBe(false)
  expect(areCellColorsEqual(black, undefined)).toBe(false)
  expect(areCellColorsEqual(undefined, undefined)).toBe(true)
})

test('theme colours from the palette remain theme colours in cells', () => {
  for (const color of themePalette({ theme })) {
    const cellColor = cellColorFromInterface(color)
    // An RGB colour with the same value would pass the distance check below, so the type is
    // checked separately.
    expect(cellColor).toBeInstanceOf(ThemeColor)
    expect(distance(cellColor.getRgb(theme), new RGBA(color.r, color.g, color.b).number)).toBeLessThanOrEqual(2)
  }
  // A colour that doesn't come from the theme becomes an RGB colour, which needs no theme to be
  // resolved.
  expect(hex(cellColorFromInterface(new zyl_CColor(1, 2, 255)).getRgb(undefined))).toBe('0102FF')
})

test('numbers of the standard palette are converted to colours', () => {
  // 7 and 15 lead to the same entry, as 15 - 8 = 7. 63 leads to the last one, 55.
  expect([0, 7, 8, 15, 16, 63].map(index => hex(indexedColor(index)!))).toEqual([
    '000000',
    '00FFFF',
    '000000',
    '00FFFF',
    '800000',
    '333333',
  ])
  // -1 becomes index -9 and 64 becomes 56, just past the end of the 56 entries.
  expect([-1, 64, 65].map(indexedColor)).toEqual([undefined, undefined, undefined])
})
