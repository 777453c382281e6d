import { bool, double, enumeration, string } from '../../common/base/records/records'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { cellColor } from './cell-colors'
import { styleRecord } from './style-record'

/** Font of the theme that a cell font follows. */
export const FontScheme = { major: 0, minor: 1, none: 2 } as const
export type FontScheme = (typeof FontScheme)[keyof typeof FontScheme]

export const CellUnderline = { double: 0, doubleAccounting: 1, none: 2, single: 3, singleAccounting: 4 } as const
export type CellUnderline = (typeof CellUnderline)[keyof typeof CellUnderline]

export const CellVertAlign = { baseline: 0, subscript: 1, superscript: 2 } as const
export type CellVertAlign = (typeof CellVertAlign)[keyof typeof CellVertAlign]

/** Font of a cell or of a text run in it. The fields are in the order of the property ids. */
export class CellFont extends styleRecord({
  name: string,
  scheme: enumeration(FontScheme),
  /** Font size, in points. */
  size: double,
  bold: bool,
  italic: bool,
  underline: enumeration(CellUnderline),
  strike: bool,
  color: cellColor,
  vertAlign: enumeration(CellVertAlign),
  /** Whether the run is empty space as wide as its text. */
  skip: bool,
  /** Whether the run is repeated until the cell is full. */
  repeat: bool,
}) {
  /**
   * Returns this font, completed by the fields of `lower`. An empty name or size counts as unset. If this font has a
   * name, it doesn't get the scheme of `lower`, because another font doesn't follow the theme.
   */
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

  /**
   * Keeps only the fields that are equal in both fonts. All others get the values of `blank`, or are cleared without
   * it.
   */
  override intersect(other: this, blank?: Readonly<CellFont>): this {
    blankFields(this, other, 'different', blank)
    return this
  }

  /**
   * Keeps only the fields in which this font differs from `other`. All others get the values of `blank`, or are cleared
   * without it.
   */
  keepDifferences(other: Readonly<CellFont>, blank?: Readonly<CellFont>): this {
    blankFields(this, other, 'equal', blank)
    return this
  }

  /** Sets the name to that of the theme's font if this font follows the theme. */
  checkSchemeFont(theme: Readonly<CDrawingTheme>): void {
    const { scheme = FontScheme.none } = this
    if (scheme === FontScheme.none) return
    const { major, minor } = theme.props.fontScheme
    const name = (scheme === FontScheme.major ? major : minor).latin
    if (name) this.name = name
  }
}

/** Properties that `CellFont.over` takes from the lower font even if the upper font sets them. */
export interface FontPriority {
  /**
   * Whether the lower font has priority for italics, underline, strikethrough and baseline. The colour is then only
   * that of the upper font.
   */
  readonly lowerStyle?: boolean
  /** Whether the lower font also has priority for the colour. Only used together with `lowerStyle`. */
  readonly lowerColor?: boolean
}

function blankFields(
  font: CellFont,
  other: Readonly<CellFont>,
  which: 'equal' | 'different',
  blank: Readonly<CellFont> | undefined,
): void {
  for (const { kind, get, set } of CellFont.fields) {
    const value = get(font)
    const otherValue = get(other)
    const isEqual =
      value === otherValue || (value !== undefined && otherValue !== undefined && kind.isSame(value, otherValue))
    if (isEqual === (which === 'equal')) set(font, blank && get(blank))
  }
}
