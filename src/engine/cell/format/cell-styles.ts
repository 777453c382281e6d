import { bool, int32, nested, record, string } from '../../common/base/records/records'
import { CellFormat } from './cell-format'
import { DefaultStyles } from './style-cache'

/** A named cell style, such as "Normal" or "Heading 1". */
export class CellStyle extends record({
  name: string,
  /** Set for styles that every program knows, whatever their name is in its language. */
  builtinId: int32,
  /** The outline level of built-in row and column styles. */
  level: int32,
  /** The user changed a built-in style. */
  customBuiltin: bool,
  /** The screens do not offer it. */
  hidden: bool,
  /** The number by which formats refer to the style. */
  xfId: int32,
  format: nested(CellFormat),
  /** Whether cells get this part of the format together with the style; false alone says no. */
  applyFont: bool,
  applyFill: bool,
  applyBorder: bool,
  applyNumberFormat: bool,
  applyAlignment: bool,
}) {
  /** The parts that a cell gets together with the style; undefined are those that it keeps. */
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

/** Programs in other languages give built-in styles other names. */
function isSameBuiltIn({ builtinId, level }: Readonly<CellStyle>): (style: Readonly<CellStyle>) => boolean {
  return style => style.builtinId === builtinId && style.level === level
}

/** The named styles of a workbook. */
export class CellStyles {
  private readonly builtIn: readonly Readonly<CellStyle>[]
  private readonly own: Readonly<CellStyle>[] = []
  private readonly byXfId = new Map<number | undefined, Readonly<CellStyle>>()
  private readonly byName = new Map<string, Readonly<CellStyle>>()

  /** `builtIn`: the styles that the workbook gets as soon as somebody asks for them. */
  constructor(builtIn: readonly Readonly<CellStyle>[]) {
    this.builtIn = builtIn
  }

  /** The styles that are saved with the workbook. */
  get all(): readonly Readonly<CellStyle>[] {
    return this.own
  }

  /**
   * Of the styles that the screens offer, each once: those that only this workbook has, then the built-in ones, which keep their
   * places when they are used and have the names that the workbook gives them. Outlines choose theirs themselves.
   */
  get offeredNames(): readonly string[] {
    const builtIn = this.builtIn.map(style => this.own.find(isSameBuiltIn(style)) ?? style)
    const others = this.own.filter(style => !builtIn.includes(style))
    const names = [...others, ...builtIn].flatMap(({ name, hidden, level }) =>
      name === undefined || hidden || level !== undefined ? [] : name,
    )
    return [...new Set(names)]
  }

  add(style: Readonly<CellStyle>): void {
    this.own.push(style)
    if (!this.byXfId.has(style.xfId)) this.byXfId.set(style.xfId, style)
    this.byName.clear()
  }

  /** A built-in style that the workbook does not have yet is added to it. */
  find(name: string): Readonly<CellStyle> | undefined {
    const known = this.byName.get(name)
    if (known !== undefined) return known
    const builtIn = this.builtIn.find(style => style.name === name)
    const isSought = builtIn ? isSameBuiltIn(builtIn) : (style: Readonly<CellStyle>) => style.name === name
    const style = this.own.find(isSought) ?? (builtIn && this.addBuiltIn(builtIn))
    if (style !== undefined) this.byName.set(name, style)
    return style
  }

  /** The default style's number for names that there are not. */
  findStyleXfId(name: string): number | undefined {
    return this.find(name)?.xfId ?? DefaultStyles.xfId
  }

  /** The name of the style that a format is based on. */
  getStyleName(format: Readonly<CellFormat> | undefined): string | undefined {
    return this.byXfId.get(format?.xfId ?? DefaultStyles.xfId)?.name
  }

  private addBuiltIn(builtIn: Readonly<CellStyle>): Readonly<CellStyle> {
    const style = builtIn.copy()
    style.xfId = this.own.reduce((largest, { xfId = -1 }) => Math.max(largest, xfId), -1) + 1
    this.add(style)
    return style
  }
}
