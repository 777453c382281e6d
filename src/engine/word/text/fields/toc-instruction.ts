import { inQuotes, parseFieldInstruction, type FieldInstruction } from './field-instruction'

/** A style whose paragraphs are listed in the table of contents. */
interface TocStyle {
  readonly name: string
  /** Level of the entries, from 1 to 9. */
  readonly level?: number | undefined
}

/** Settings for a table of contents or of figures, as the app's screens show them. */
export interface ContentsChoice {
  readonly styles: readonly TocStyle[]
  /** First level of headings that is listed, from 1 to 9. */
  readonly outlineStart: number
  /** Last level of headings that is listed, from 1 to 9. */
  readonly outlineEnd: number
  readonly hyperlink: boolean
  readonly showPageNumbers: boolean
  readonly rightAlignTab: boolean
  /** Label of the listed captions in a table of figures. Undefined for a table of contents. */
  readonly captionLabel?: string | null | undefined
  readonly includesLabelAndNumber?: boolean
}

/** Settings of a table of contents, as the switches of its field define them. Levels are counted from 1. */
export class CTocFieldSettings {
  /** First level of headings that is listed, or -1 if headings aren't listed. */
  outlineStart = -1
  /** Last level of headings that is listed, or -1 if headings aren't listed. */
  outlineEnd = -1
  omitsPageNumbers = false
  /** First level without page numbers, if `omitsPageNumbers` is set. With -1, no entry has one. */
  omitStart = -1
  /** Last level without page numbers, if `omitsPageNumbers` is set. */
  omitEnd = -1
  hasHyperlinks = false
  /** Whether to leave out the switch that keeps line breaks in entries. */
  withoutLineBreakSwitch = false
  keepsTabs = false
  /** Text between an entry and its page number. If it is empty, the page number is at the right edge. */
  separator = ''
  styles: readonly TocStyle[] = []
  /** Label of the captions that are listed completely. An empty label means captions of every kind. */
  captionLabel: string | undefined = undefined
  /** Label of the captions that are listed without their label and number. */
  captionTextLabel: string | undefined = undefined
}

/** Applies the settings that the user has chosen. */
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

/** Reads the settings from the switches of a field. This includes switches that the app itself never writes. */
export function parseTocInstruction(
  instructionOrText: FieldInstruction | string,
  listSeparator: string,
): CTocFieldSettings {
  const instruction =
    typeof instructionOrText === 'string' ? parseFieldInstruction(instructionOrText) : instructionOrText
  const settings = new CTocFieldSettings()
  const readRange = (name: string): readonly [start: number, end: number] => {
    const [, start, end] = /^\s*(\d+)\s*-\s*(\d+)/.exec(instruction.argumentOf(name) ?? '') ?? []
    return start && end ? [Number(start), Number(end)] : [-1, -1]
  }
  ;[settings.outlineStart, settings.outlineEnd] = readRange('o')
  ;[settings.omitStart, settings.omitEnd] = readRange('n')
  settings.omitsPageNumbers = instruction.has('n')
  settings.hasHyperlinks = instruction.has('h')
  settings.withoutLineBreakSwitch = !instruction.has('x')
  settings.keepsTabs = instruction.has('w')
  settings.separator = instruction.argumentOf('p') ?? ''
  settings.styles = readStyles(instruction.argumentOf('t') ?? '', listSeparator)
  settings.captionLabel = instruction.has('c') ? (instruction.argumentOf('c') ?? '') : undefined
  settings.captionTextLabel = instruction.has('a') ? (instruction.argumentOf('a') ?? '') : undefined
  const isOfHeadings = ['t', 'c', 'a'].every(name => !instruction.has(name))
  if (settings.outlineStart < 0 && (instruction.has('o') || instruction.has('u') || isOfHeadings)) {
    settings.outlineStart = 1
    settings.outlineEnd = 9
  }
  return settings
}

/**
 * Reads the names of styles, each followed by its level if it has one. Documents from other programs can use a
 * different separator.
 */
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
