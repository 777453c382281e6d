/** Cell styles that every workbook has. Their numbers and names are the same in all spreadsheet programs. */
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { BorderSide, BorderStyle, CellBorder } from './cell-border'
import { CellThemeSlot, RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFill, FillPattern } from './cell-fill'
import { CellFont, CellUnderline, FontScheme } from './cell-font'
import { CellFormat, CellNumberFormat } from './cell-format'
import { CellStyle } from './cell-styles'
import { builtInFormatCode } from './numbers/format-codes'
import { DefaultStyles } from './style-cache'

/**
 * Only these parts replace those of the default font. The name of the font isn't among them, so a
 * style can influence it only through `scheme`.
 */
type Font = Partial<Pick<CellFont, 'bold' | 'italic' | 'underline' | 'size' | 'color' | 'scheme'>>
/**
 * The object goes to the constructor of `CellBorder` as it is. Sides may be missing: Heading 1
 * gives just `bottom`.
 */
type Sides = Readonly<Partial<Record<'start' | 'top' | 'end' | 'bottom', BorderSide>>>

/** Built-in style. A cell that gets the style keeps the parts that are missing here. */
interface StyleRow {
  /**
   * Not unique: the seven row levels share 1 and the seven column levels share 2, so those styles
   * are told apart by `level`.
   */
  readonly id: number
  readonly name: string
  /**
   * An empty object isn't the same as a missing one. With `{}` the style applies the default font,
   * and without `font` the cell keeps its own.
   */
  readonly font?: Font
  /**
   * Becomes the foreground colour of a solid pattern.
   */
  readonly fill?: CellColor
  readonly border?: Sides
  /** Number of a built-in number format. */
  readonly numberFormat?: number
  /** Outline level of a row or column style, from 0. */
  readonly level?: number
}

const rgb = (color: number): RgbColor => new RgbColor({ rgb: color })
/**
 * `theme` is a slot number from `CellThemeSlot`. A positive `tint` lightens the colour: 0.8 leaves
 * about 20% of its strength, as in "20% - Accent1".
 */
const ofTheme = (theme: number, tint?: number): ThemeColor => new ThemeColor({ theme, tint })
const { lt1: background, dk2: secondText, accent1, hlink, folHlink } = CellThemeSlot
const { thin, medium, thick, double } = BorderStyle
const line = (style: BorderStyle, color: CellColor): BorderSide => new BorderSide({ style, color })

/**
 * All four sides are the same `BorderSide` object, so changing one of them in place would change
 * the others too.
 */
function frame(style: BorderStyle, color: number): Sides {
  const side = line(style, rgb(color))
  return { start: side, top: side, end: side, bottom: side }
}

/**
 * Without a size the key is left out altogether. A key holding `undefined` would be copied by
 * `Object.assign` and wipe out the default size.
 */
const heading = (size?: number): Font => ({ bold: true, color: ofTheme(secondText), ...(size && { size }) })
const link = (color: number): Font => ({ underline: CellUnderline.single, color: ofTheme(color) })

/**
 * The position in this list isn't the id: Comma is at index 1 but has id 3. The list is built
 * once, so its colours and border sides are reused each time the styles are created.
 */
const rows: readonly StyleRow[] = [
  { id: 0, name: 'Normal' },
  { id: 3, name: 'Comma', numberFormat: 43 },
  { id: 4, name: 'Currency', numberFormat: 44 },
  { id: 5, name: 'Percent', numberFormat: 9 },
  { id: 6, name: 'Comma [0]', numberFormat: 41 },
  { id: 7, name: 'Currency [0]', numberFormat: 42 },
  { id: 8, name: 'Hyperlink', font: link(hlink) },
  { id: 9, name: 'Followed Hyperlink', font: link(folHlink) },
  { id: 10, name: 'Note', fill: rgb(0xffffcc), border: frame(thin, 0xb2b2b2) },
  { id: 11, name: 'Warning Text', font: { color: rgb(0xff0000) } },
  { id: 15, name: 'Title', font: { ...heading(18), scheme: FontScheme.major } },
  { id: 16, name: 'Heading 1', font: heading(15), border: { bottom: line(thick, ofTheme(accent1)) } },
  { id: 17, name: 'Heading 2', font: heading(13), border: { bottom: line(thick, ofTheme(accent1, 0.5)) } },
  { id: 18, name: 'Heading 3', font: heading(), border: { bottom: line(medium, ofTheme(accent1, 0.4)) } },
  { id: 19, name: 'Heading 4', font: heading() },
  {
    id: 20,
    name: 'Input',
    font: { color: rgb(0x3f3f76) },
    fill: rgb(0xffcc99),
    border: frame(thin, 0x7f7f7f),
  },
  {
    id: 21,
    name: 'Output',
    font: { bold: true, color: rgb(0x3f3f3f) },
    fill: rgb(0xf2f2f2),
    border: frame(thin, 0x3f3f3f),
  },
  {
    id: 22,
    name: 'Calculation',
    font: { bold: true, color: rgb(0xfa7d00) },
    fill: rgb(0xf2f2f2),
    border: frame(thin, 0x7f7f7f),
  },
  {
    id: 23,
    name: 'Check Cell',
    font: { bold: true, color: ofTheme(background) },
    fill: rgb(0xa5a5a5),
    border: frame(double, 0x3f3f3f),
  },
  { id: 24, name: 'Linked Cell', font: { color: rgb(0xfa7d00) }, border: { bottom: line(double, rgb(0xff8001)) } },
  {
    id: 25,
    name: 'Total',
    font: { bold: true },
    border: { top: line(thin, ofTheme(accent1)), bottom: line(double, ofTheme(accent1)) },
  },
  { id: 26, name: 'Good', font: { color: rgb(0x006100) }, fill: rgb(0xc6efce) },
  { id: 27, name: 'Bad', font: { color: rgb(0x9c0006) }, fill: rgb(0xffc7ce) },
  { id: 28, name: 'Neutral', font: { color: rgb(0x9c6500) }, fill: rgb(0xffeb9c) },
  ...[1, 2, 3, 4, 5, 6].flatMap((number): StyleRow[] => {
    // Each accent takes four ids in a row: accent 1 gets 29 to 32 and accent 6 gets 49 to 52,
    // which fills the gap between Neutral (28) and Explanatory Text (53).
    const id = 25 + 4 * number
    // Relies on the accents having consecutive slot numbers. Accent 3 is `accent1 + 2`.
    const color = accent1 + number - 1
    // The colour comes from the theme's `lt1` slot, so it is white only if the theme has white
    // there.
    const white = { color: ofTheme(background) }
    return [
      { id, name: `Accent${number}`, font: white, fill: ofTheme(color) },
      { id: id + 1, name: `20% - Accent${number}`, font: {}, fill: ofTheme(color, 0.8) },
      { id: id + 2, name: `40% - Accent${number}`, font: {}, fill: ofTheme(color, 0.6) },
      { id: id + 3, name: `60% - Accent${number}`, font: white, fill: ofTheme(color, 0.4) },
    ]
  }),
  { id: 53, name: 'Explanatory Text', font: { italic: true, color: rgb(0x7f7f7f) } },
  ...['RowLevel', 'ColLevel'].flatMap((name, i) =>
    [{ bold: true }, { italic: true }, {}, {}, {}, {}, {}].map((font, level): StyleRow => ({
      id: i + 1,
      name: `${name}_${level + 1}`,
      font,
      level,
    })),
  ),
]

/**
 * Creates the styles with the fonts of the theme. Parts that a style doesn't set are the defaults of the open workbook.
 */
export function createBuiltInCellStyles(theme: Readonly<CDrawingTheme>): readonly Readonly<CellStyle>[] {
  // `DefaultStyles` is read during the call, so the defaults of the workbook must be in place
  // before it.
  return rows.map(row => {
    const { id: builtinId, name, level, font, fill, border, numberFormat } = row
    // Each style needs its own copy, because the lines below replace parts of it and would
    // otherwise change the defaults.
    const format: CellFormat = DefaultStyles.format.copy()
    if (font) {
      const ownFont = Object.assign(DefaultStyles.font.copy(), font)
      // Must follow the assignment, so that the style's own scheme counts, such as `major` for
      // Title, and not the one of the default font.
      ownFont.checkSchemeFont(theme)
      format.font = ownFont
    }
    if (fill) format.fill = new CellFill({ patternType: FillPattern.solid, fgColor: fill })
    if (border) format.border = new CellBorder(border)
    // The test would skip a format number of 0, although `applyNumberFormat` below would then be
    // true. No row uses 0.
    if (numberFormat) format.num = new CellNumberFormat({ code: builtInFormatCode(numberFormat) })
    if (builtinId === 0) return new CellStyle({ builtinId, name, format }).share()
    // The format is complete, with defaults in the parts that the row lacks, so these flags tell
    // which parts count. For Comma only `applyNumberFormat` is true, and the default font in its
    // format isn't applied. Comparing with `undefined` makes `{}` count as a font.
    return new CellStyle({
      builtinId,
      name,
      level,
      format,
      applyFont: font !== undefined,
      applyFill: fill !== undefined,
      applyBorder: border !== undefined,
      applyNumberFormat: numberFormat !== undefined,
      applyAlignment: false,
    }).share()
  })
}
