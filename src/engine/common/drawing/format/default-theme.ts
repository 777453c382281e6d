/*
 * Builds the theme that a document gets if it contains none. The colour, font and format schemes
 * are created once when the module is loaded and combined into one shared set of properties,
 * around which each call creates a new theme.
 */
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { rgbColorOfNumber, schemeColor } from './colors'
import { solidFill } from './fills'
import { CEffectStyle, CThemeFormatScheme } from './format-scheme'
import { CLineSpec } from './lines'
import { CDrawingTheme, CThemeColorScheme, CThemeProps } from './theme'
import { CThemeFontCollection, CThemeFontScheme } from './theme-fonts'

/**
 * The slots `bg1` and `bg2` stay unset. Scheme colours that name them reach a colour here through
 * a colour mapping.
 */
const colorScheme = new CThemeColorScheme({
  name: 'Default',
  dk1: rgbColorOfNumber(0x000000),
  lt1: rgbColorOfNumber(0xffffff),
  dk2: rgbColorOfNumber(0x1f497d),
  lt2: rgbColorOfNumber(0xeeece1),
  accent1: rgbColorOfNumber(0x4f81bd),
  accent2: rgbColorOfNumber(0xc0504d),
  accent3: rgbColorOfNumber(0x9bbb59),
  accent4: rgbColorOfNumber(0x8064a2),
  accent5: rgbColorOfNumber(0x4bacc6),
  accent6: rgbColorOfNumber(0xf79646),
  hlink: rgbColorOfNumber(0x0000ff),
  folHlink: rgbColorOfNumber(0x800080),
})

const fontScheme = new CThemeFontScheme({
  name: 'Default',
  major: new CThemeFontCollection({ latin: 'Cambria' }),
  minor: new CThemeFontCollection({ latin: 'Calibri' }),
})

/**
 * The placeholder takes the colour of the style reference that uses the fill, or black if there is
 * none. This one object stands in every fill and line entry below, so changing it in place would
 * affect them all.
 */
const fill = solidFill(schemeColor(ThemeColorSlot.phClr))
const formatScheme = new CThemeFormatScheme({
  name: 'Default',
  fillStyleLst: [fill, fill, fill],
  lnStyleLst: [9_525, 25_400, 38_100].map(w => new CLineSpec({ fill, w })),
  effectStyleLst: [new CEffectStyle(), new CEffectStyle(), new CEffectStyle()],
  bgFillStyleLst: [fill, fill, fill],
})

/** Theme of documents that don't contain one. */
const props = new CThemeProps({ name: 'Default', clrScheme: colorScheme, fontScheme, fmtScheme: formatScheme }).share()

/** Creates a new theme for a document that doesn't contain one. */
export function createDefaultTheme(): CDrawingTheme {
  // Themes share `props`, so a change to one theme must replace its properties, not modify them.
  return new CDrawingTheme(props)
}
