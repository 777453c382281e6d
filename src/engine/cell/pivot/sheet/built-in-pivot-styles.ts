/** Built-in pivot table styles of every workbook: twelve patterns, each in seven colours. */
import { lazy } from '../../../common/base/lazy'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { CellThemeSlot, ThemeColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { TableStyle, TableStyleElement } from '../../model/tables/table-styles'

/** Appearance of each part of a pivot table. The second text is for styles in an accent colour, if it differs. */
type Pattern = Readonly<Partial<Record<keyof TableStyle, readonly [look: string, inColor?: string]>>>

/**
 * Patterns by the group in their style names. A text such as "bold font accent-25, top thin text+50" lists the font,
 * the fill and the borders, each with its colour. A colour is "text", "back" (background) or "accent" (that of the
 * style). The number after it makes it lighter or darker, in percent.
 */
const patterns: Readonly<Record<string, readonly Pattern[]>> = {
  Light: [
    {
      wholeTable: ['font text, horizontal thin back-15', 'font text, horizontal thin accent+80'],
      headerRow: ['bold font text, top bottom thin text+50', 'bold font text, top bottom thin accent'],
      totalRow: [
        'bold font text, fill back, top bottom thin text+50',
        'bold font text, fill back, top bottom thin accent',
      ],
      firstRowStripe: ['fill back-15, top bottom thin back-35', 'fill accent+80, top bottom thin accent+60'],
      firstColumnStripe: [
        'fill back-15, start end top bottom vertical horizontal thin back-35',
        'fill accent+80, start end top bottom vertical horizontal thin accent+60',
      ],
      firstSubtotalRow: ['bold font text'],
      secondSubtotalRow: ['bold font text+50', 'bold font accent'],
      firstRowSubheading: ['bold font text'],
      secondRowSubheading: ['bold font text+50', 'bold font accent'],
      pageFieldLabels: ['top bottom thin text+50', 'top bottom thin accent'],
      pageFieldValues: ['top bottom thin text+50', 'top bottom thin accent'],
    },
    {
      wholeTable: ['font text, horizontal thin back-15', 'font accent-25, horizontal thin accent+80'],
      headerRow: [
        'bold font text, frame medium text+50, horizontal thin back',
        'bold font text, frame medium accent, horizontal thin back',
      ],
      totalRow: ['bold font text, frame medium text+50', 'bold font text, frame medium accent'],
      firstColumn: ['end thin text+50', 'end thin accent'],
      firstRowStripe: ['frame thin back-35', 'frame thin accent+60'],
      firstColumnStripe: ['frame thin back-45', 'frame thin accent'],
      firstSubtotalRow: [
        'bold font text, fill back-15, top bottom thin back-35',
        'bold font text, fill accent+80, top bottom thin accent+60',
      ],
      secondSubtotalRow: ['bold font text'],
      secondColumnSubheading: ['top thin back-35', 'top thin accent+80'],
      thirdColumnSubheading: ['', 'top thin accent+80'],
      firstRowSubheading: [
        'bold font text, fill back-15, bottom thin back',
        'bold font text, fill accent+80, bottom thin back',
      ],
      secondRowSubheading: ['bold font text'],
    },
    {
      headerRow: [
        'bold font text, fill back-15, bottom thin back-35',
        'bold font text, fill accent+80, bottom thin accent+40',
      ],
      totalRow: [
        'bold font text, fill back-15, top thin back-35',
        'bold font text, fill accent+80, top thin accent+40',
      ],
      firstRowStripe: ['fill back-15'],
      firstColumnStripe: ['fill back-15, start end thin back-25'],
      firstSubtotalColumn: ['fill back-15'],
      firstSubtotalRow: ['bold font text, top bottom thin text+50', 'bold font text, top bottom thin accent'],
      secondSubtotalRow: ['bold font text'],
      firstRowSubheading: ['bold font text, bottom thin back-35', 'bold font text, bottom thin accent+40'],
      secondRowSubheading: ['bold font text'],
      pageFieldLabels: ['fill back-15, bottom thin back-35', 'fill accent+80, bottom thin accent+40'],
      pageFieldValues: ['fill back-15, bottom thin back-35', 'fill accent+80, bottom thin accent+40'],
    },
    {
      wholeTable: [
        'font text, start end top bottom vertical thin text+50',
        'font accent-25, start end top bottom vertical thin accent',
      ],
      headerRow: ['bold font text, bottom thin text+50', 'font accent-25, bottom thin accent'],
      totalRow: ['bold font text, top thin text+50', 'font accent-25, top thin accent'],
      firstColumn: ['bold font text', 'font accent-25'],
      firstRowStripe: ['fill back-15, top bottom thin text+50', 'fill accent+80, top bottom thin text+50'],
      firstColumnStripe: ['fill back-15', 'fill accent+80'],
      firstSubtotalColumn: ['bold font text, start end thin back-35', 'font accent-25'],
      firstSubtotalRow: ['bold font text', 'font accent-25'],
      secondSubtotalRow: ['bold font text', 'font accent-25'],
      pageFieldLabels: ['bold font text', 'font accent-25'],
    },
  ],
  Medium: [
    {
      wholeTable: ['font text, horizontal thin back-15', 'font text, horizontal thin accent+80'],
      headerRow: [
        'font back, fill text+50, horizontal thin text+50',
        'font back, fill accent-25, horizontal thin accent-25',
      ],
      firstHeaderCell: ['bold font back'],
      totalRow: ['bold font text, top double text+50', 'bold font text, top double accent-25'],
      firstRowStripe: ['top bottom horizontal thin text+50', 'top bottom horizontal thin accent-25'],
      firstColumnStripe: ['start end thin text+50', 'start end thin accent-25'],
      firstSubtotalRow: ['bold font back, fill back-35', 'bold font back, fill accent+40'],
      secondSubtotalRow: ['bold font text, fill back-15'],
      firstColumnSubheading: ['bottom thin back-15', 'bottom thin accent+60'],
      firstRowSubheading: [
        'font back, fill back-35, bottom horizontal thin back-15',
        'font back, fill accent+40, bottom thin accent+80, horizontal thin accent+40',
      ],
      secondRowSubheading: ['fill back-15, bottom thin back-15', 'fill accent+80, bottom thin accent'],
      pageFieldLabels: ['top bottom thin back-15', 'top bottom thin accent+80'],
      pageFieldValues: ['top bottom thin back-15', 'top bottom thin accent+80'],
    },
    {
      wholeTable: ['font text'],
      headerRow: [
        'bold font back, fill text+50, top medium text+50',
        'bold font back, fill accent, top medium accent-25',
      ],
      totalRow: [
        'bold font text, top thin text, bottom medium text+50',
        'bold font text, top thin accent-25, bottom medium accent-25',
      ],
      firstRowStripe: ['top bottom horizontal thin back-25', 'top bottom horizontal thin accent+40'],
      firstColumnStripe: ['start end medium back-15', 'start end thin accent+40'],
      firstSubtotalColumn: ['bold font text, frame medium back-25', 'bold font text, frame medium accent+60'],
      firstSubtotalRow: ['bold font text, fill back-25', 'bold font text, fill accent+60'],
      secondSubtotalRow: ['bold font text'],
      firstRowSubheading: ['bold font text, fill back-15', 'bold font text, fill accent+80'],
      secondRowSubheading: ['bold font text'],
      pageFieldLabels: ['fill back-15', 'fill accent+80'],
      pageFieldValues: ['fill back-15', 'fill accent+80'],
    },
    {
      wholeTable: [
        'font text, fill back-5, start end vertical thin back-15',
        'font text, fill accent+80, start end vertical thin accent+60',
      ],
      headerRow: ['font back, fill text'],
      totalRow: ['font back, fill text'],
      firstRowStripe: ['fill back-15, top bottom thin back-25', 'fill accent+80, top bottom thin accent+60'],
      firstColumnStripe: ['fill back-15, start end thin back-25', 'fill accent+80, start end thin accent+60'],
      firstSubtotalColumn: [
        'font text, fill back-25, start end top thin back-35',
        'font text, fill accent+60, start end top thin accent+40',
      ],
      firstSubtotalRow: ['bold font text, bottom thin back-25', 'bold font text, bottom thin accent+60'],
      secondSubtotalRow: ['bold font text+50'],
      firstRowSubheading: ['bold font text'],
      secondRowSubheading: ['bold font text+50'],
      thirdRowSubheading: ['bold font text'],
      pageFieldLabels: ['top bottom thin text'],
      pageFieldValues: ['top bottom thin text'],
    },
    {
      wholeTable: [
        'font text+50, fill back-15, vertical thin back',
        'font accent-25, fill accent+80, vertical thin back',
      ],
      headerRow: ['bold font text+50, bottom thin back', 'bold font accent-25, bottom thin back'],
      totalRow: ['bold font text+50', 'bold font accent-25'],
      firstColumn: ['bold font text+50, fill back-25', 'bold font accent-25, fill accent+60'],
      secondRowStripe: ['fill back-25', 'fill accent+60'],
      secondColumnStripe: ['fill back-25', 'fill accent+60'],
      firstSubtotalRow: ['bold font text'],
      secondSubtotalRow: ['bold font text'],
      firstRowSubheading: ['bold font text'],
      pageFieldLabels: ['bold font text+50, fill back-25', 'bold font accent-25, fill accent+60'],
    },
  ],
  Dark: [
    {
      wholeTable: [
        'font text, fill back-25, horizontal thin back-15',
        'font text, fill accent+60, horizontal thin accent+80',
      ],
      headerRow: [
        'bold font back, fill text+50, bottom thin back, horizontal thin text+50',
        'bold font back, fill accent-50, bottom thin accent, horizontal thin accent-50',
      ],
      totalRow: ['bold font back, fill text+50', 'bold font back, fill accent-50'],
      secondRowStripe: ['fill back-35', 'fill accent+40'],
      secondColumnStripe: ['start end thin back-15', 'start end thin accent+80'],
      firstSubtotalRow: ['bold font text, bottom thin back-35', 'bold font text, bottom thin accent+80'],
      firstRowSubheading: [
        'bold font text, fill back-15, top bottom thin back-35',
        'bold font text, fill accent+80, top bottom thin accent+40',
      ],
      secondRowSubheading: ['bold font text'],
      pageFieldLabels: [
        'bold font back, fill text+50, horizontal thin text+50',
        'bold font back, fill accent-50, horizontal thin accent-50',
      ],
      pageFieldValues: [
        'font back, fill text+50, horizontal thin text+50',
        'font back, fill accent-50, horizontal thin accent-50',
      ],
    },
    {
      wholeTable: ['font text, fill back-15, frame medium text+50', 'font text, fill accent+80, frame medium text+50'],
      headerRow: ['bold font back, fill text+25'],
      totalRow: ['bold font back, fill text+25'],
      secondRowStripe: ['top bottom thin back-25', 'top bottom thin accent+60'],
      firstColumnStripe: ['start end thin back-45', 'start end thin accent+40'],
      secondColumnStripe: ['start end thin back-45', 'start end thin accent+40'],
      firstSubtotalRow: ['bold font text, fill back-25', 'bold font text, fill accent+60'],
      secondColumnSubheading: ['top medium back-25', 'top medium accent+80'],
      thirdColumnSubheading: ['top medium back-25', 'top medium accent+80'],
      firstRowSubheading: [
        'bold font text, fill back-25, bottom medium back-15',
        'bold font text, fill accent+60, bottom medium accent+80',
      ],
      secondRowSubheading: ['bold font text'],
      pageFieldLabels: ['start top bottom medium text+50'],
      pageFieldValues: ['end top bottom medium text+50'],
    },
    {
      wholeTable: ['font back-15, fill back-45', 'font accent+80, fill accent'],
      headerRow: ['bold font back, fill text'],
      totalRow: ['bold font back, fill text'],
      firstRowStripe: ['top bottom thin back-35', 'top bottom thin accent+40'],
      firstColumnStripe: ['start end thin back-25', 'start end thin accent+40'],
      firstSubtotalColumn: ['fill text+50, frame thin back-35', 'fill accent-25, frame thin accent+40'],
      firstSubtotalRow: ['bold font back'],
      firstColumnSubheading: ['bottom thin back-35', 'bottom thin accent+40'],
      firstRowSubheading: ['bold font back, fill text+50, bottom thin accent1+80', 'bold font back, fill accent-25'],
      secondRowSubheading: ['bold font back'],
      pageFieldLabels: ['bold font back'],
    },
    {
      wholeTable: ['font back-15, fill back-50, vertical thin back', 'font accent+80, fill accent, vertical thin back'],
      headerRow: ['fill text+50, bottom medium back', 'fill accent-25, bottom medium back'],
      firstHeaderCell: ['bold font back'],
      totalRow: ['bold font back, top medium back'],
      firstColumn: ['fill text+50', 'fill accent-25'],
      secondRowStripe: ['fill back-45', 'fill accent+40'],
      secondColumnStripe: ['fill back-45', 'fill accent+40'],
      firstSubtotalRow: ['bold font back-15', 'font accent+80'],
      secondSubtotalRow: ['bold font text', 'bold font back'],
      firstRowSubheading: ['bold font back'],
      secondRowSubheading: ['bold font back'],
      pageFieldLabels: ['fill text+50', 'fill accent-25'],
    },
  ],
}

/**
 * One neutral variant in shades of the text and background colours, with the number 0, and one for
 * each of the six accent colours of a theme. It is also the step between two patterns in the style
 * names: another value would rename all styles from the second pattern of a group on. With four
 * patterns, the numbers in a group run from 1 to 28.
 */
const stylesOfPattern = 7

/**
 * Reads the colour at the end of a part of a look. `accent` is the number of the variant, from 0
 * to 6, and matters only for the colour name "accent". The result refers to a slot of the theme
 * and not to a fixed colour.
 */
function colorOf(text: string, accent: number): ThemeColor {
  // Splits "accent+80" into "accent" and "+80". The optional 1 belongs to the name, so
  // "accent1+80" gives "accent1" and "+80". Without a sign and digits, `tint` is undefined.
  const [, name = '', tint] = /^([a-z]+1?)([+-]\d+)?$/.exec(text) ?? []
  // The sum in the next statement relies on the six accent slots having consecutive numbers from
  // `accent1` on.
  const { lt1, dk1, accent1 } = CellThemeSlot
  // Variant 3 gives `accent1 + 2`, the third accent colour. Variant 0 has no accent: the sum would
  // give the slot before the first one. The neutral looks must therefore not use "accent".
  // "accent1" is allowed in them, because it means the first accent colour in every variant. A
  // name that isn't listed here is treated like "accent", without an error.
  const theme = name === 'text' ? dk1 : name === 'back' ? lt1 : name === 'accent1' ? accent1 : accent1 + accent - 1
  // Percent become a fraction: "-25" gives -0.25 and "+80" gives 0.8. A colour without a number
  // gets no tint at all.
  return new ThemeColor({ theme, tint: tint === undefined ? undefined : Number(tint) / 100 })
}

const { thin, medium, double } = BorderStyle
/**
 * The words for lines that a border in `patterns` can use. Another word would leave the side
 * without a style, because `formatOf` doesn't check the result of its lookup.
 */
const lineStyles = new Map([
  ['thin', thin],
  ['medium', medium],
  ['double', double],
])
/**
 * Short for the four outer sides. The inner lines, "vertical" and "horizontal", must be named in a
 * part of their own. These words are used unchanged as the property names of `CellBorder`.
 */
const frame = ['start', 'end', 'top', 'bottom']

/**
 * Translates one look into a format. In "bold font text, fill back, top bottom thin text+50", the
 * first part sets the font, the second the fill, and the third adds two sides to the border. Parts
 * of a look that aren't mentioned stay unset in the format.
 */
function formatOf(look: string, accent: number): CellFormat {
  const format = new CellFormat()
  // Collects the sides of all border parts, since a look can have several. "bottom thin accent+80,
  // horizontal thin accent+40" gives one border with two lines in different colours. If two parts
  // named the same side, the later one would win.
  const sides: [string, BorderSide][] = []
  // The separator is a comma with one space. Without the space, two parts would be read as one.
  for (const part of look.split(', ')) {
    const words = part.split(' ')
    // The colour is the last word in parts of all three kinds, so it can be read before the kind
    // is known.
    const color = colorOf(words.at(-1)!, accent)
    // "font" may be the first or the second word, after "bold", so the whole part is searched for
    // it. Without "bold", the property stays undefined and isn't set to false: the look then says
    // nothing about bold text, instead of ruling it out.
    if (words.includes('font')) format.font = new CellFont({ color, bold: words[0] === 'bold' || undefined })
    else if (words[0] === 'fill') {
      // Both colours are set because a solid fill is read in two ways: ordinary cell formats take
      // its colour from the foreground, differential formats such as those of table styles from
      // the background.
      format.fill = new CellFill({ patternType: FillPattern.solid, fgColor: color, bgColor: color })
    } else {
      // In a border part, the line style comes just before the colour. All words before these two
      // are sides: "top bottom thin text+50" gives "top" and "bottom", which share one
      // `BorderSide`.
      const side = new BorderSide({ style: lineStyles.get(words.at(-2)!), color })
      const names = words[0] === 'frame' ? frame : words.slice(0, -2)
      for (const name of names) sides.push([name, side])
    }
  }
  // A look without border parts leaves the border unset, rather than giving the format an empty
  // one.
  if (sides.length > 0) format.border = new CellBorder(Object.fromEntries(sides))
  return format.share()
}

/**
 * The styles are the same for all workbooks, so one map serves them all. It is built when a style
 * is first looked up: three groups of four patterns in seven variants give 84 styles.
 */
const styles = lazy((): ReadonlyMap<string, Readonly<TableStyle>> => {
  const stylesByName = new Map<string, Readonly<TableStyle>>()
  for (const [group, ofGroup] of Object.entries(patterns)) {
    // The position of a pattern in its group determines the numbers of its styles. Adding a
    // pattern anywhere but at the end, or changing the order, would give existing names another
    // appearance.
    ofGroup.forEach((pattern, index) => {
      for (let accent = 0; accent < stylesOfPattern; accent++) {
        // "PivotStyleLight16" is 2 * 7 + 1 + 1, so it is the third pattern of the group in the
        // first accent colour. The neutral variants of a group have the numbers 1, 8, 15 and 22.
        const name = `PivotStyle${group}${index * stylesOfPattern + accent + 1}`
        // The two flags offer the style for pivot tables and not for ordinary tables.
        const style = new TableStyle({ name, displayName: name, pivot: true, table: false })
        // A pattern with one text for a part uses it for all seven variants. That text may still
        // contain "accent" only if the neutral variant doesn't need it, as `colorOf` explains.
        for (const [element, [look, inColor = look]] of Object.entries(pattern)) {
          const chosen = accent === 0 ? look : inColor
          // An empty look adds no element, so a pattern can format a part in some variants and
          // leave it out in others. The keys of a pattern are property names of `TableStyle`,
          // which its type ensures, so they can be assigned directly.
          if (chosen) Object.assign(style, { [element]: new TableStyleElement({ dxf: formatOf(chosen, accent) }) })
        }
        // The style is shared only now, after its last element has been set, because callers get
        // this very record from the map and not a copy.
        stylesByName.set(name, style.share())
      }
    })
  }
  return stylesByName
})

/** Returns the built-in style with a name such as "PivotStyleLight16", or undefined if there is none. */
export const builtInPivotStyle = (name: string): Readonly<TableStyle> | undefined => styles().get(name)
