/** Table styles that every workbook has: nine patterns, most of them in seven colours. */
import { BorderSide, BorderStyle, CellBorder } from './cell-border'
import { CellThemeSlot, ThemeColor } from './cell-colors'
import { CellFill, FillPattern } from './cell-fill'
import { CellFont } from './cell-font'
import { CellFormat } from './cell-format'

/** Parts of a table that the built-in styles format. All other parts have the format of the whole table. */
const builtInTableParts = [
  'wholeTable',
  'headerRow',
  'totalRow',
  'firstColumn',
  'lastColumn',
  'firstRowStripe',
  'firstColumnStripe',
  'secondRowStripe',
  'secondColumnStripe',
] as const
type BuiltInTablePart = (typeof builtInTableParts)[number]
type BuiltInTableLook = Readonly<Partial<Record<BuiltInTablePart, Readonly<CellFormat>>>>

/**
 * Without `tint`, the theme colour stays unchanged.
 */
const color = (theme: number, tint?: number): ThemeColor => new ThemeColor({ theme, tint })
const { lt1, dk1, accent1 } = CellThemeSlot
const white = color(lt1)
const text = color(dk1)
const { thin, medium, thick, double } = BorderStyle

/** Colour of a style, and the colours derived from it. */
interface Palette {
  readonly main: ThemeColor
  readonly light: ThemeColor
  readonly mid: ThemeColor
  readonly soft: ThemeColor
  /** Whether the main colour is the text colour. */
  readonly isText: boolean
  /**
   * Tints the main colour: negative values darken it and positive ones lighten it.
   */
  readonly shade: (tint: number) => ThemeColor
}

/** Returns the palette of a colour. `number` is 0 for the text colour, or 1 to 6 for an accent colour. */
function paletteOf(number: number): Palette {
  if (number === 0) {
    const shade = (tint: number): ThemeColor => color(dk1, tint)
    // `light` and `mid` are darkened forms of `lt1` here, not lightened forms of the main colour
    // as in accent palettes. With a white `lt1`, -0.15 leaves 85% of the lightness.
    return { main: text, light: color(lt1, -0.15), mid: color(lt1, -0.35), soft: text, isText: true, shade }
  }
  // Number 1 gives slot 4 (`accent1`) and number 6 gives slot 9 (`accent6`).
  const shade = (tint: number): ThemeColor => color(accent1 + number - 1, tint)
  const main = color(accent1 + number - 1)
  return { main, light: shade(0.8), mid: shade(0.6), soft: shade(0.4), isText: false, shade }
}

type LineName = 'start' | 'top' | 'end' | 'bottom' | 'horizontal' | 'vertical'
type Lines = Readonly<Partial<Record<LineName, BorderSide>>>

/**
 * Gives all named sides the same `BorderSide` object. Sides that aren't named stay unset.
 */
function lines(style: BorderStyle, lineColor: ThemeColor, ...names: readonly LineName[]): Lines {
  const side = new BorderSide({ style, color: lineColor })
  return Object.fromEntries(names.map(name => [name, side]))
}

const frame = ['start', 'top', 'end', 'bottom'] as const
const rows = ['horizontal'] as const
const all = [...frame, 'horizontal', 'vertical'] as const

interface Look {
  /** Text colour. Null means that the style sets none, not even the default colour. */
  readonly font?: ThemeColor | null
  readonly fill?: ThemeColor
  readonly lines?: Lines
  readonly isBold?: boolean
}

/**
 * Looks that a pattern leaves out are not all treated alike by `lookOf`: the header, total, first
 * and last parts still become bold in the table's text colour, while missing stripes get no entry
 * at all.
 */
interface Pattern {
  readonly whole: Look
  readonly header?: Look
  readonly total?: Look
  readonly first?: Look
  readonly last?: Look
  readonly rowStripe?: Look
  readonly columnStripe?: Look
  /** Whether the second stripes have the same format as the first ones. */
  readonly hasAllStripes?: boolean
}

type MakePattern = (palette: Palette) => Pattern

const striped = (fill: ThemeColor): Pick<Pattern, 'rowStripe' | 'columnStripe'> => ({
  rowStripe: { fill },
  columnStripe: { fill },
})

/**
 * The text is a darker shade of the accent colour. For the text palette it stays the plain text
 * colour.
 */
const light1: MakePattern = ({ main, light, isText, shade }) => ({
  whole: { font: isText ? text : shade(-0.25), lines: lines(thin, main, 'top', 'bottom') },
  header: { lines: lines(thin, main, 'bottom') },
  total: { lines: lines(thin, main, 'top') },
  ...striped(light),
})

/**
 * Stripes are lines here, not fills. Each row draws its own top line and each column its own start
 * line, so the second stripes need the same format, or every other line would be missing.
 */
const light8: MakePattern = ({ main }) => ({
  whole: { lines: lines(thin, main, ...frame) },
  header: { font: white, fill: main },
  total: { lines: lines(double, main, 'top') },
  rowStripe: { lines: lines(thin, main, 'top') },
  columnStripe: { lines: lines(thin, main, 'start') },
  hasAllStripes: true,
})

const light15: MakePattern = ({ main, light }) => ({
  whole: { lines: lines(thin, main, ...all) },
  header: { lines: lines(medium, main, 'bottom') },
  total: { lines: lines(double, main, 'top') },
  ...striped(light),
})

const medium1: MakePattern = ({ main, light, soft }) => ({
  whole: { lines: lines(thin, soft, ...frame, ...rows) },
  header: { font: white, fill: main },
  total: { lines: lines(double, main, 'top') },
  ...striped(light),
})

const medium8: MakePattern = ({ main, light, mid }) => {
  const edge = { font: white, fill: main }
  return {
    whole: { fill: light, lines: lines(thin, white, 'horizontal', 'vertical') },
    header: { ...edge, lines: lines(thick, white, 'bottom') },
    total: { ...edge, lines: lines(thick, white, 'top') },
    first: edge,
    last: edge,
    ...striped(mid),
  }
}

/**
 * Accent colours get only the top and bottom lines of the table, because `others` is empty for
 * them. The text colour also gets thin lines at the sides and between the cells.
 */
const medium15: MakePattern = ({ main, isText }) => {
  const edge = { font: white, fill: main }
  const others = isText ? lines(thin, text, 'start', 'end', 'horizontal', 'vertical') : {}
  return {
    whole: { lines: { ...lines(medium, text, 'top', 'bottom'), ...others } },
    header: { ...edge, lines: lines(medium, text, 'bottom') },
    total: { font: null, isBold: false, lines: lines(double, text, 'top') },
    first: edge,
    last: edge,
    ...striped(color(lt1, -0.15)),
  }
}

/**
 * There is no header look, so the header differs from the body only by its bold text.
 */
const medium22: MakePattern = ({ main, light, mid, soft }) => ({
  whole: { fill: light, lines: lines(thin, soft, ...all) },
  total: { lines: lines(medium, main, 'top') },
  ...striped(mid),
})

/**
 * Accent colours are darkened for stripes, edge columns and totals. The text colour is lightened
 * instead, because a negative tint leaves black unchanged: a lightness of 0 times 0.75 is still 0.
 * Its body therefore has the lightest shade, 0.45, followed by 0.25 for stripes and 0.15 for the
 * total row.
 */
const dark1: MakePattern = ({ main, isText, shade }) => {
  const darker = shade(isText ? 0.25 : -0.25)
  return {
    whole: { font: white, fill: isText ? shade(0.45) : main },
    header: { fill: text, lines: lines(medium, white, 'bottom') },
    total: { fill: shade(isText ? 0.15 : -0.5), lines: lines(medium, white, 'top') },
    first: { fill: darker, lines: lines(medium, white, 'end') },
    last: { fill: darker, lines: lines(medium, white, 'start') },
    ...striped(darker),
  }
}

/** Creates a pattern whose header has the accent colour after `number`, or the text colour if `number` is 0. */
function dark8(number: number): MakePattern {
  // The slot is one past the accent of the same number: 1 gives 4 + 1 = 5, which is `accent2`. The
  // number must not exceed 5, since 6 would give slot 10, the hyperlink colour.
  const header = number === 0 ? text : color(accent1 + number)
  // The null font leaves the text of the whole table unset, but `lookOf` still makes the total row
  // and the edge columns bold in the text colour.
  return ({ light, mid }) => ({
    whole: { font: null, fill: light },
    header: { font: white, fill: header, isBold: false },
    total: { lines: lines(double, text, 'top') },
    ...striped(mid),
  })
}

/**
 * The order determines the style names. Each pattern takes seven numbers, so the second one in a
 * list starts at 8 and the third at 15. Moving or inserting a pattern would rename the styles
 * after it.
 */
const groups: readonly (readonly [name: string, patterns: readonly MakePattern[]])[] = [
  ['Light', [light1, light8, light15]],
  ['Medium', [medium1, medium8, medium15, medium22]],
  ['Dark', [dark1]],
]

/**
 * Only creates the parts that the look mentions. A null font without bold gives no font at all,
 * and `isBold: false` leaves boldness unset instead of switching it off.
 */
function formatOf({ font, fill, lines: sides, isBold }: Look): CellFormat {
  const format = new CellFormat()
  if (font || isBold) format.font = new CellFont({ color: font ?? undefined, bold: isBold || undefined })
  if (fill) format.fill = new CellFill({ patternType: FillPattern.solid, fgColor: fill, bgColor: fill })
  if (sides) format.border = new CellBorder(sides)
  return format.share()
}

function lookOf(pattern: Pattern): BuiltInTableLook {
  const { whole, header, total, first, last, rowStripe, columnStripe, hasAllStripes = false } = pattern
  // The default replaces only undefined. Null is kept, so that `wholeTable` gets no font.
  const { font = text } = whole
  // The look is spread last, so its own keys replace the bold text set here. The total row of
  // `medium15` uses this to end up with neither a colour nor bold, by giving `font: null` and
  // `isBold: false`.
  const edge = (look: Look = {}): CellFormat => formatOf({ font: font ?? text, isBold: true, ...look })
  // Stays undefined for a pattern without row stripes, and the spread below then adds no key.
  const rowLook = rowStripe && formatOf(rowStripe)
  const columnLook = columnStripe && formatOf(columnStripe)
  return {
    wholeTable: formatOf({ ...whole, font }),
    headerRow: edge(header),
    totalRow: edge(total),
    firstColumn: edge(first),
    lastColumn: edge(last),
    ...(rowLook && { firstRowStripe: rowLook, ...(hasAllStripes && { secondRowStripe: rowLook }) }),
    ...(columnLook && { firstColumnStripe: columnLook, ...(hasAllStripes && { secondColumnStripe: columnLook }) }),
  }
}

/** Creates the formats of the built-in table styles, by style names such as "TableStyleMedium9". */
export function createBuiltInTableLooks(): ReadonlyMap<string, BuiltInTableLook> {
  const looks = new Map<string, BuiltInTableLook>()
  for (const [name, patterns] of groups) {
    patterns.forEach((make, group) => {
      // Number 0 is the text colour and comes first in each group of seven, followed by the six
      // accents.
      for (let number = 0; number < 7; number++) {
        // `medium8` is at index 1 of its list, so with accent 1 it becomes 1 * 7 + 1 + 1 = 9,
        // `TableStyleMedium9`.
        looks.set(`TableStyle${name}${group * 7 + number + 1}`, lookOf(make(paletteOf(number))))
      }
    })
  }
  ;[0, 1, 3, 5].forEach((number, i) => {
    // These four follow `TableStyleDark1` to `TableStyleDark7`. The same number selects the body
    // colour and, one accent further, the header: `TableStyleDark9` has a body in accent 1 and a
    // header in accent 2.
    looks.set(`TableStyleDark${8 + i}`, lookOf(dark8(number)(paletteOf(number))))
  })
  return looks
}
