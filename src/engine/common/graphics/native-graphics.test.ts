/*
 * Checks how NativeGraphics combines text properties, a font slot and an optional theme into the
 * font that the host reads. Properties must be set before the slot is chosen, since `setFontSlot`
 * builds the font from them.
 */
import { expect, test } from 'vitest'
import type { CDrawingTheme } from '../drawing/format/theme'
import { FontSlot } from '../libfont/font-types'
import { NativeGraphics } from './native-graphics'

test('a native host gets the fonts of each slot, with the font names of the theme', () => {
  const graphics = new NativeGraphics({})
  const fonts = { Latin: { Name: '+mn-lt' }, CS: { Name: 'Arial' }, EastAsia: { Name: 'SimSun' } }
  const props = { RFonts: fonts, FontSize: 10, FontSizeCS: 14, Bold: true, ItalicCS: true }
  graphics.setTextProps(props)
  graphics.setFontSlot(FontSlot.Latin)
  expect(graphics.font).toEqual({ name: '+mn-lt', index: -1, size: 10, bold: true, italic: false })
  const resolveFontName = (name: string): string => (name === '+mn-lt' ? 'Calibri' : name)
  const theme = { props: { fontScheme: { resolveFontName } } } as unknown as CDrawingTheme
  graphics.setTextProps(props, theme)
  // The scale of 2 doubles the size from 10 to 20. The CS slot below takes its size and style from
  // the CS properties instead.
  graphics.setFontSlot(FontSlot.Latin, 2)
  expect(graphics.font).toEqual({ name: 'Calibri', index: -1, size: 20, bold: true, italic: false })
  graphics.setFontSlot(FontSlot.CS)
  expect(graphics.font).toEqual({ name: 'Arial', index: -1, size: 14, bold: false, italic: true })
})
