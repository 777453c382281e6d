/** Reads and writes the headers and footers of printed sheets with the codes that files use. */
import { areCellColorsEqual, CellColorType, RgbColor, ThemeColor, type CellColor } from '../../format/cell-colors'
import { CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'

/** Kind of a portion. All kinds except `lineBreak` and `text` are fields. */
export type PortionKind =
  | 'pageNumber'
  | 'pageCount'
  | 'date'
  | 'time'
  | 'picture'
  | 'fileName'
  | 'filePath'
  | 'tabName'
  | 'lineBreak'
  | 'text'

/** Part of a section with the same format. */
export interface HeaderFooterPortion {
  readonly kind: PortionKind
  /** Text of a portion of the kind `text`. */
  readonly text?: string
  /** Number that is added to the page number. */
  readonly offset?: number
  /** Differences from the default font. */
  readonly font: Readonly<CellFont>
}

export interface HeaderFooterSection {
  readonly portions: readonly HeaderFooterPortion[]
  /** Text of the section as it was read, including unknown codes. Has to be omitted if the section was edited. */
  readonly source?: string
}

export type SectionPlace = 'left' | 'center' | 'right'
export interface HeaderFooterSections extends Readonly<Record<SectionPlace, HeaderFooterSection>> {
  /** Whole text as it was read. Only used if no section was edited. */
  readonly source?: string
}

const sectionCodes = new Map<string, SectionPlace>([
  ['L', 'left'],
  ['C', 'center'],
  ['R', 'right'],
])
const fieldCodes = new Map<string, PortionKind>([
  ['P', 'pageNumber'],
  ['N', 'pageCount'],
  ['D', 'date'],
  ['T', 'time'],
  ['G', 'picture'],
  ['F', 'fileName'],
  ['Z', 'filePath'],
  ['A', 'tabName'],
])
const codeOfField = new Map([...fieldCodes].map(([code, kind]) => [kind, code]))

const noFont = new CellFont().share()

// Reading

export function parseHeaderFooter(text: string): HeaderFooterSections {
  const readers = { left: new SectionReader(), center: new SectionReader(), right: new SectionReader() }
  let reader = readers.center
  reader.begin()
  for (const piece of text.match(/&(?:"[^"]*"?|.)?|[^&]+/gsu) ?? []) {
    const section = piece.startsWith('&') ? sectionCodes.get(piece.slice(1).toUpperCase()) : undefined
    if (section) {
      reader = readers[section]
      reader.begin()
    } else reader.add(piece)
  }
  const { left, center, right } = readers
  return { left: left.finish(), center: center.finish(), right: right.finish(), source: text }
}

/**
 * Reads a section in pieces, which are either a text or a code. Some codes continue in the following text, such as font
 * sizes with several digits.
 */
class SectionReader {
  private readonly portions: HeaderFooterPortion[] = []
  private source = ''
  private isInPieces = false
  private font = new CellFont()
  /** Last code, if the next text can continue it. */
  private open: 'K' | 'P' | 'size' | undefined

  begin(): void {
    this.isInPieces ||= this.source !== ''
    this.open = undefined
  }

  add(piece: string): void {
    // An incomplete code at the end is changed, because it would otherwise include the text that is written after it.
    if (piece !== '&') this.source += /^&"[^"]*$/.test(piece) ? `${piece}"` : piece
    if (!piece.startsWith('&')) {
      this.appendText(this.finishCode(piece))
      return
    }
    this.open = undefined
    const code = piece.slice(1)
    if (code === '&') this.appendText('&')
    else if (code.startsWith('"')) this.setFont(code.slice(1, code.endsWith('"') && code.length > 1 ? -1 : undefined))
    else if (/\d/.test(code)) {
      this.open = 'size'
      this.change({ size: Number(code) })
    } else this.readLetter(code.toUpperCase())
  }

  private readLetter(code: string): void {
    const { underline, strike, vertAlign, bold, italic } = this.font
    const toggled = <Value>(present: Value | undefined, value: Value): Value | undefined =>
      present === value ? undefined : value
    const field = fieldCodes.get(code)
    if (field) {
      this.portions.push({ kind: field, font: this.sharedFont() })
      if (field === 'pageNumber') this.open = 'P'
    } else if (code === 'K') this.open = 'K'
    else if (code === 'B') this.change({ bold: toggled(bold, true) })
    else if (code === 'I') this.change({ italic: toggled(italic, true) })
    else if (code === 'U') this.change({ underline: toggled(underline, CellUnderline.single) })
    else if (code === 'E') this.change({ underline: toggled(underline, CellUnderline.double) })
    else if (code === 'S') this.change({ strike: toggled(strike, true) })
    else if (code === 'X') this.change({ vertAlign: toggled(vertAlign, CellVertAlign.superscript) })
    else if (code === 'Y') this.change({ vertAlign: toggled(vertAlign, CellVertAlign.subscript) })
  }

  /** Reads the part of a text that belongs to the code before it, and returns the rest. */
  private finishCode(text: string): string {
    const { open } = this
    this.open = undefined
    if (open === 'size') {
      const [all, digits = ''] = /^(\d*)(?: (?=\d))?/.exec(text) ?? ['']
      const size = Number(String(this.font.size) + digits)
      if (size > 0 && size <= maximumSize) this.change({ size })
      else this.change({ size: undefined })
      return text.slice(all.length)
    }
    if (open === 'P') {
      const [offset] = /^[+-]\d{1,9}/.exec(text) ?? []
      if (offset === undefined) return text
      this.portions.push({ ...this.portions.pop()!, offset: Number(offset) })
      return text.slice(offset.length)
    }
    if (open === 'K') {
      const [code] = /^(?:[\dA-F]{6}|\d\d[+-]\d{3})/i.exec(text) ?? []
      if (code === undefined) return text
      this.change({ color: colorOfCode(code) })
      return text.slice(code.length)
    }
    return text
  }

  private setFont(text: string): void {
    const comma = text.lastIndexOf(',')
    const name = comma < 0 ? text : text.slice(0, comma)
    const style = comma < 0 ? undefined : text.slice(comma + 1).toLowerCase()
    if (name !== '-' && name !== '') this.change({ name })
    if (style === undefined || style === '-') return
    this.change({ bold: style.includes('bold') || undefined, italic: /italic|oblique/.test(style) || undefined })
  }

  private appendText(text: string): void {
    for (const part of text.split(/(\r?\n)/)) {
      if (part === '') continue
      const font = this.sharedFont()
      const last = this.portions.at(-1)
      if (part.endsWith('\n')) this.portions.push({ kind: 'lineBreak', font })
      else if (last?.kind === 'text' && last.font === font) {
        this.portions[this.portions.length - 1] = { ...last, text: last.text! + part }
      } else this.portions.push({ kind: 'text', text: part, font })
    }
  }

  private change(fields: Partial<Pick<CellFont, (typeof fontFields)[number]>>): void {
    this.font = Object.assign(this.font.copy(), fields)
  }

  private sharedFont(): Readonly<CellFont> {
    const last = this.portions.at(-1)?.font ?? noFont
    return last.isEqual(this.font) ? last : this.font.share()
  }

  finish(): HeaderFooterSection {
    const { portions, source, isInPieces } = this
    return { portions, source: isInPieces ? portionsText(portions) : source }
  }
}

const maximumSize = 409
const fontFields = ['name', 'size', 'bold', 'italic', 'underline', 'strike', 'vertAlign', 'color'] as const

function colorOfCode(code: string): CellColor {
  const theme = /^(\d\d)([+-]\d{3})$/.exec(code)
  if (!theme) return new RgbColor({ rgb: parseInt(code, 16) })
  const tint = Number(theme[2]) / 100
  return new ThemeColor(tint === 0 ? { theme: Number(theme[1]) } : { theme: Number(theme[1]), tint })
}

// Writing

/** Returns the text for files. Sections that weren't edited are written as they were read. */
export function headerFooterText(sections: HeaderFooterSections): string {
  const isUnchanged = [...sectionCodes.values()].every(section => sections[section].source !== undefined)
  if (sections.source !== undefined && isUnchanged) return sections.source
  let text = ''
  for (const [code, section] of sectionCodes) {
    const { source, portions } = sections[section]
    const content = source ?? portionsText(portions)
    if (content !== '') text += `&${code}${content}`
  }
  return text
}

function portionsText(portions: readonly HeaderFooterPortion[]): string {
  let text = ''
  let font = noFont
  for (const portion of portions) {
    text += fontCodes(font, portion.font)
    font = portion.font
    const { kind, offset = 0 } = portion
    if (kind === 'lineBreak') text += '\n'
    else if (kind === 'text') text = joinText(text, (portion.text ?? '').replaceAll('&', '&&'))
    else text += `&${codeOfField.get(kind)}${offset === 0 ? '' : (offset > 0 ? '+' : '') + offset}`
  }
  return text
}

/** Appends a text. If a code before it would include the first characters of the text, the two are separated. */
function joinText(text: string, next: string): string {
  const [, code = ''] = /(?<!&)(?:&&)*&(\d+|P(?:[+-]\d+)?)$/.exec(text) ?? []
  const isSize = /^\d/.test(code)
  if (isSize && /^\d/.test(next)) return `${text} ${next}`
  const isTaken = isSize ? /^ \d/ : code === 'P' ? /^[+-]\d/ : /^\d/
  // This turns bold on and off again.
  return code !== '' && isTaken.test(next) ? `${text}&B&B${next}` : text + next
}

/**
 * Returns the codes that change one font to another. No code resets the name, size or colour, so the default value is
 * written instead.
 */
function fontCodes(from: Readonly<CellFont>, to: Readonly<CellFont>): string {
  const { font: defaults } = DefaultStyles
  let codes = ''
  if (from.name !== to.name || from.bold !== to.bold || from.italic !== to.italic) {
    const style = [to.bold && 'Bold', to.italic && 'Italic'].filter(Boolean).join(' ') || 'Regular'
    const name = to.name ?? (from.name === undefined ? '-' : defaults.name) ?? '-'
    codes += `&"${name.replaceAll('"', '')},${style}"`
  }
  if (from.underline !== to.underline) {
    codes += (to.underline ?? from.underline) === CellUnderline.double ? '&E' : '&U'
  }
  if (from.strike !== to.strike) codes += '&S'
  if (from.vertAlign !== to.vertAlign) {
    codes += (to.vertAlign ?? from.vertAlign) === CellVertAlign.superscript ? '&X' : '&Y'
  }
  if (!areCellColorsEqual(from.color, to.color)) codes += `&K${cellColorCode(to.color)}`
  const size = to.size ?? (from.size === undefined ? undefined : defaults.size)
  if (size !== undefined && size !== from.size) codes += `&${Math.round(size)}`
  return codes
}

/** Returns the code of a colour, which has six characters. Without a colour, it is the text colour of the theme. */
export function cellColorCode(color: Readonly<CellColor> | undefined): string {
  if (color?.type === CellColorType.rgb) return (color.getRgb() & 0xffffff).toString(16).padStart(6, '0')
  const { theme = 1, tint = 0 } = color instanceof ThemeColor ? color : {}
  const percent = String(Math.round(Math.abs(tint) * 100)).padStart(3, '0')
  return `${String(theme).padStart(2, '0')}${tint < 0 ? '-' : '+'}${percent}`
}
