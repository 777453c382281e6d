import { inQuotes, parseFieldInstruction, type FieldInstruction } from './field-instruction'

/** Paragraphs in the style stand in the table of contents. */
interface TocStyle {
  readonly name: string
  /** From 1 to 9. */
  readonly level?: number | undefined
}

/** What the screens know of a table of contents or of figures. */
export interface ContentsChoice {
  readonly styles: readonly TocStyle[]
  /** Levels from 1 to 9. */
  readonly outlineStart: number
  readonly outlineEnd: number
  readonly hyperlink: boolean
  readonly showPageNumbers: boolean
  readonly rightAlignTab: boolean
  /** Of a table of figures: what their captions begin with. Undefined for a table of contents. */
  readonly captionLabel?: string | null | undefined
  readonly includesLabelAndNumber?: boolean
}

/** What stands in a table of contents, as its field's switches say. Levels are counted from 1. */
export class CTocFieldSettings {
  /** -1: headings don't count. */
  outlineStart = -1
  outlineEnd = -1
  omitsPageNumbers = false
  /** Only entries of these levels have none; -1: no entry has. */
  omitStart = -1
  omitEnd = -1
  hasHyperlinks = false
  /** Leaves out the switch that keeps line breaks in entries. */
  withoutLineBreakSwitch = false
  keepsTabs = false
  /** Between entry and page number; without one, that stands at the right edge. */
  separator = ''
  styles: readonly TocStyle[] = []
  /** Captions with this label, whole. An empty one stands for captions of every kind. */
  captionLabel: string | undefined = undefined
  /** Captions with this label, without label and number. */
  captionTextLabel: string | undefined = undefined
}

/** Takes over what the user has chosen. */
export function setTocFromInterface(settings: CTocFieldSettings, chosen: ContentsChoice): void {
  settings.styles = chosen.styles
  settings.outlineStart = chosen.outlineStart
  settings.outlineEnd = chosen.outlineEnd
  settings.hasHyperlinks = chosen.hyperlink
  settings.omitsPageNumbers = !chosen.showPageNumbers
  settings.separator = chosen.rightAlignTab ? '' : ' '
  const { captionLabel, includesLabelAndNumber = false } = chosen
  if (typeof captionLabel !== 'string' || (captionLabel === '' && chosen.styles.length === 0)) return
  if (includesLabelAndNumber) settings.captionLabel = captionLabel
  else settings.captionTextLabel = captionLabel
  settings.outlineStart = settings.outlineEnd = -1
}

export function buildTocInstruction(settings: CTocFieldSettings, listSeparator: string): string {
  const { separator, styles, captionLabel, captionTextLabel } = settings
  const label = (text: string | undefined, name: string): string =>
    text === undefined ? '' : `\\${name} ${text && inQuotes(text)}`
  return [
    'TOC ',
    rangeText('\\o ', settings.outlineStart, settings.outlineEnd),
    settings.omitsPageNumbers ? `\\n ${rangeText('', settings.omitStart, settings.omitEnd)}` : '',
    settings.hasHyperlinks ? '\\h ' : '',
    settings.withoutLineBreakSwitch ? '' : '\\x ',
    settings.keepsTabs ? '\\w ' : '',
    separator && `\\p ${inQuotes(separator)}`,
    styles.length > 0 ? `\\t ${inQuotes(stylesText(styles, listSeparator))} ` : '',
    label(captionLabel, 'c'),
    label(captionTextLabel, 'a'),
  ].join('')
}

function rangeText(prefix: string, start: number, end: number): string {
  return start >= 1 && start <= end && end <= 9 ? `${prefix}"${start}-${end}" ` : ''
}

function stylesText(styles: readonly TocStyle[], listSeparator: string): string {
  return styles.flatMap(({ name, level }) => (level === undefined ? [name] : [name, String(level)])).join(listSeparator)
}

/** Reads the switches of the field. Those that nobody writes here count too. */
export function parseTocInstruction(given: FieldInstruction | string, listSeparator: string): CTocFieldSettings {
  const instruction = typeof given === 'string' ? parseFieldInstruction(given) : given
  const settings = new CTocFieldSettings()
  const readRange = (name: string): readonly [start: number, end: number] => {
    const [, start, end] = /^\s*(\d+)\s*-\s*(\d+)/.exec(instruction.given(name) ?? '') ?? []
    return start && end ? [Number(start), Number(end)] : [-1, -1]
  }
  ;[settings.outlineStart, settings.outlineEnd] = readRange('o')
  ;[settings.omitStart, settings.omitEnd] = readRange('n')
  settings.omitsPageNumbers = instruction.has('n')
  settings.hasHyperlinks = instruction.has('h')
  settings.withoutLineBreakSwitch = !instruction.has('x')
  settings.keepsTabs = instruction.has('w')
  settings.separator = instruction.given('p') ?? ''
  settings.styles = readStyles(instruction.given('t') ?? '', listSeparator)
  settings.captionLabel = instruction.has('c') ? (instruction.given('c') ?? '') : undefined
  settings.captionTextLabel = instruction.has('a') ? (instruction.given('a') ?? '') : undefined
  const isOfHeadings = ['t', 'c', 'a'].every(name => !instruction.has(name))
  if (settings.outlineStart < 0 && (instruction.has('o') || instruction.has('u') || isOfHeadings)) {
    settings.outlineStart = 1
    settings.outlineEnd = 9
  }
  return settings
}

/** Names, each with its level behind it if it has one. Documents from elsewhere can part them by another sign. */
function readStyles(text: string, listSeparator: string): readonly TocStyle[] {
  const separator = text.includes(listSeparator) ? listSeparator : text.includes(';') ? ';' : ','
  const styles: TocStyle[] = []
  const parts = text.split(separator).map(part => part.trim())
  for (let i = 0; i < parts.length; i++) {
    const name = parts[i]
    const hasLevel = /^[1-9]$/.test(parts[i + 1] ?? '')
    if (name) styles.push({ name, level: hasLevel ? Number(parts[i + 1]) : undefined })
    if (hasLevel) i++
  }
  return styles
}
