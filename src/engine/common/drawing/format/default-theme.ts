import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { rgbColor, schemeColor, type CDrawingColor } from './colors'
import { solidFill } from './fills'
import { CEffectStyle, CThemeFormatScheme } from './format-scheme'
import { CLineSpec } from './lines'
import { CDrawingTheme, CThemeColorScheme, CThemeProps } from './theme'
import { CThemeFontCollection, CThemeFontScheme } from './theme-fonts'

const rgb = (value: number): CDrawingColor => rgbColor((value >> 16) & 255, (value >> 8) & 255, value & 255)

const colorScheme = new CThemeColorScheme({
  name: 'Default',
  dk1: rgb(0x000000),
  lt1: rgb(0xffffff),
  dk2: rgb(0x1f497d),
  lt2: rgb(0xeeece1),
  accent1: rgb(0x4f81bd),
  accent2: rgb(0xc0504d),
  accent3: rgb(0x9bbb59),
  accent4: rgb(0x8064a2),
  accent5: rgb(0x4bacc6),
  accent6: rgb(0xf79646),
  hlink: rgb(0x0000ff),
  folHlink: rgb(0x800080),
})

const fontScheme = new CThemeFontScheme({
  name: 'Default',
  major: new CThemeFontCollection({ latin: 'Cambria' }),
  minor: new CThemeFontCollection({ latin: 'Calibri' }),
})

const fill = solidFill(schemeColor(ThemeColorSlot.phClr))
const formatScheme = new CThemeFormatScheme({
  name: 'Default',
  fillStyleLst: [fill, fill, fill],
  lnStyleLst: [9_525, 25_400, 38_100].map(w => new CLineSpec({ fill, w })),
  effectStyleLst: [new CEffectStyle(), new CEffectStyle(), new CEffectStyle()],
  bgFillStyleLst: [fill, fill, fill],
})

/** What documents have that bring no theme. */
const props = new CThemeProps({ name: 'Default', clrScheme: colorScheme, fontScheme, fmtScheme: formatScheme }).share()

/** A theme of its own for a document that brings none. */
export function createDefaultTheme(): CDrawingTheme {
  return new CDrawingTheme(props)
}
