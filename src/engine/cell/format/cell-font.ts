import { bool, double, enumeration, string } from '../../common/base/records/records'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { cellColor } from './cell-colors'
import { styleRecord } from './style-record'

/** Whether the font follows that of the theme. */
export const FontScheme = { major: 0, minor: 1, none: 2 } as const
export type FontScheme = (typeof FontScheme)[keyof typeof FontScheme]

export const CellUnderline = { double: 0, doubleAccounting: 1, none: 2, single: 3, singleAccounting: 4 } as const
export type CellUnderline = (typeof CellUnderline)[keyof typeof CellUnderline]

export const CellVertAlign = { baseline: 0, subscript: 1, superscript: 2 } as const
export type CellVertAlign = (typeof CellVertAlign)[keyof typeof CellVertAlign]

/** The font of cells and of text runs in them. The rows stand in the order of the property ids. */
export class CellFont extends styleRecord({
  name: string,
  scheme: enumeration(FontScheme),
  /** In points. */
  size: double,
  bold: bool,
  italic: bool,
  underline: enumeration(CellUnderline),
  strike: bool,
  color: cellColor,
  vertAlign: enumeration(CellVertAlign),
  /** The run only takes up the width of its text. */
  skip: bool,
  /** The run is repeated until the cell is full. */
  repeat: bool,
}) {
  /** An empty name and size count as unset. A name brings its scheme: another font does not follow the theme. */
  override over(lower: Readonly<CellFont>, { lowerStyle = false, lowerColor = false }: FontPriority = {}): this {
    const [first, second] = lowerStyle ? [lower, this] : [this, lower]
    return Object.assign(this.copy(), {
      name: this.name || lower.name,
      scheme: this.scheme ?? (this.name ? undefined : lower.scheme),
      size: this.size || lower.size,
      bold: this.bold ?? lower.bold,
      italic: first.italic ?? second.italic,
      underline: first.underline ?? second.underline,
      strike: first.strike ?? second.strike,
      color: lowerStyle ? ((lowerColor ? lower.color : undefined) ?? this.color) : (this.color ?? lower.color),
      vertAlign: first.vertAlign ?? second.vertAlign,
      skip: this.skip || lower.skip,
      repeat: this.repeat || lower.repeat,
    })
  }

  /** Fields in which the two fonts differ take their value from `blank`: what remains is common to both. */
  override intersect(other: this, blank?: Readonly<CellFont>): this {
    blankFields(this, other, 'different', blank)
    return this
  }

  /** The reverse: what remains is what this font changes against the other. */
  keepDifferences(other: Readonly<CellFont>, blank?: Readonly<CellFont>): this {
    blankFields(this, other, 'equal', blank)
    return this
  }

  /** A font that follows the theme takes its name from there. */
  checkSchemeFont(theme: Readonly<CDrawingTheme>): void {
    const { scheme = FontScheme.none } = this
    if (scheme === FontScheme.none) return
    const { major, minor } = theme.props.fontScheme
    const name = (scheme === FontScheme.major ? major : minor).latin
    if (name) this.name = name
  }
}

/** What `CellFont.over` takes from the lower font although the upper one has it too. */
export interface FontPriority {
  /** Italics, underline, strike and baseline; the colour is then that of the upper font alone. */
  readonly lowerStyle?: boolean
  /** Together with `lowerStyle`: the colour too. */
  readonly lowerColor?: boolean
}

function blankFields(
  font: CellFont,
  other: Readonly<CellFont>,
  which: 'equal' | 'different',
  blank: Readonly<CellFont> | undefined,
): void {
  for (const { kind, get, set } of CellFont.fields) {
    const own = get(font)
    const others = get(other)
    const isEqual = own === others || (own !== undefined && others !== undefined && kind.isSame(own, others))
    if (isEqual === (which === 'equal')) set(font, blank && get(blank))
  }
}
