import { bool, int32, nested, record, string } from '../../common/base/records/records'
import { CellFormat } from './cell-format'
import { DefaultStyles } from './style-cache'

/** Named cell style, such as "Normal" or "Heading 1". */
export class CellStyle extends record({
  name: string,
  /** Number of a built-in style. It is the same in all programs, while the name depends on the language. */
  builtinId: int32,
  /** Outline level of a built-in row or column style. */
  level: int32,
  /** Whether the user has changed a built-in style. */
  customBuiltin: bool,
  /** Whether the style is not offered to the user. */
  hidden: bool,
  /** Number by which formats refer to the style. */
  xfId: int32,
  format: nested(CellFormat),
  /** Whether cells get the font of the style. True if undefined. */
  applyFont: bool,
  /** Whether cells get the fill of the style. True if undefined. */
  applyFill: bool,
  /** Whether cells get the border of the style. True if undefined. */
  applyBorder: bool,
  /** Whether cells get the number format of the style. True if undefined. */
  applyNumberFormat: bool,
  /** Whether cells get the alignment of the style. True if undefined. */
  applyAlignment: bool,
}) {
  /** Returns the parts that a cell gets from the style. The cell keeps its own parts where the result is undefined. */
  getParts(): Partial<Pick<CellFormat, 'font' | 'fill' | 'border' | 'num'>> {
    const { font, fill, border, num } = this.format ?? DefaultStyles.format
    return {
      font: this.applyFont === false ? undefined : (font ?? DefaultStyles.font),
      fill: this.applyFill === false ? undefined : (fill ?? DefaultStyles.fill),
      border: this.applyBorder === false ? undefined : (border ?? DefaultStyles.border),
      num: this.applyNumberFormat === false ? undefined : (num ?? DefaultStyles.num),
    }
  }
}

/**
 * Returns a function that checks whether another style is the same built-in style. Names are not compared, because they
 * depend on the language.
 */
function isSameBuiltIn({ builtinId, level }: Readonly<CellStyle>): (style: Readonly<CellStyle>) => boolean {
  return style => style.builtinId === builtinId && style.level === level
}

/** Named styles of a workbook. */
export class CellStyles {
  private readonly builtIn: readonly Readonly<CellStyle>[]
  private readonly savedStyles: Readonly<CellStyle>[] = []
  private readonly byXfId = new Map<number | undefined, Readonly<CellStyle>>()
  private readonly byName = new Map<string, Readonly<CellStyle>>()

  /** `builtIn` contains the styles that are added to the workbook when they are first used. */
  constructor(builtIn: readonly Readonly<CellStyle>[]) {
    this.builtIn = builtIn
  }

  /** Styles that are saved with the workbook. */
  get all(): readonly Readonly<CellStyle>[] {
    return this.savedStyles
  }

  /**
   * Names of the styles that the user can choose, without duplicates. The styles that only this workbook has come
   * first, then the built-in ones. Built-in styles keep their order when they are used, and have the names that the
   * workbook gives them. Outline styles are left out, because outlines choose them themselves.
   */
  get offeredNames(): readonly string[] {
    const builtIn = this.builtIn.map(style => this.savedStyles.find(isSameBuiltIn(style)) ?? style)
    const others = this.savedStyles.filter(style => !builtIn.includes(style))
    const names = [...others, ...builtIn].flatMap(({ name, hidden, level }) =>
      name === undefined || hidden || level !== undefined ? [] : name,
    )
    return [...new Set(names)]
  }

  add(style: Readonly<CellStyle>): void {
    this.savedStyles.push(style)
    if (!this.byXfId.has(style.xfId)) this.byXfId.set(style.xfId, style)
    this.byName.clear()
  }

  /** Returns the style with this name. A built-in style is added to the workbook if it is not there yet. */
  find(name: string): Readonly<CellStyle> | undefined {
    const known = this.byName.get(name)
    if (known !== undefined) return known
    const builtIn = this.builtIn.find(style => style.name === name)
    const isSought = builtIn ? isSameBuiltIn(builtIn) : (style: Readonly<CellStyle>) => style.name === name
    const style = this.savedStyles.find(isSought) ?? (builtIn && this.addBuiltIn(builtIn))
    if (style !== undefined) this.byName.set(name, style)
    return style
  }

  /** Returns the `xfId` of the style with this name, or of the default style if there is none. */
  findStyleXfId(name: string): number | undefined {
    return this.find(name)?.xfId ?? DefaultStyles.xfId
  }

  /** Returns the name of the style that a format is based on. */
  getStyleName(format: Readonly<CellFormat> | undefined): string | undefined {
    return this.byXfId.get(format?.xfId ?? DefaultStyles.xfId)?.name
  }

  private addBuiltIn(builtIn: Readonly<CellStyle>): Readonly<CellStyle> {
    const style = builtIn.copy()
    style.xfId = this.savedStyles.reduce((largest, { xfId = -1 }) => Math.max(largest, xfId), -1) + 1
    this.add(style)
    return style
  }
}
