import { formatListNumber } from '../numbering/list-number-text'
import { NumberingFormat } from '../numbering/numbering-format'

const { decimal, lowerRoman, upperRoman, lowerLetter, upperLetter, ordinal, cardinalText, ordinalText, hex } =
  NumberingFormat

/** Names of number formats as fields have them: in small letters, and for results in capitals. */
const numberFormats: ReadonlyMap<string, readonly [small: NumberingFormat, capital?: NumberingFormat]> = new Map([
  ['arabic', [decimal]],
  ['roman', [lowerRoman, upperRoman]],
  ['alphabetic', [lowerLetter, upperLetter]],
  ['ordinal', [ordinal]],
  ['cardtext', [cardinalText]],
  ['ordtext', [ordinalText]],
  ['hex', [hex]],
])

export function hasNumberFormat(formats: readonly string[]): boolean {
  return formats.some(format => numberFormats.has(format.toLowerCase()))
}

/** The number as the last of the formats that is one for numbers writes it, and then as the others say. */
export function formatFieldNumber(value: number, formats: readonly string[]): string {
  const name = formats.findLast(format => numberFormats.has(format.toLowerCase()))
  if (!name) return formatFieldText(String(value), formats)
  const [small, capital] = numberFormats.get(name.toLowerCase()) ?? [decimal]
  const text = formatListNumber(value, name[0] === name[0]?.toUpperCase() ? (capital ?? small) : small)
  const isInWords = small === cardinalText || small === ordinalText
  return formatFieldText(isInWords ? text.toLowerCase() : text, formats)
}

/** A whole number or any other text, as the formats ask for it. */
export function formatFieldValue(value: string, formats: readonly string[]): string {
  return /^\d{1,15}$/.test(value) ? formatFieldNumber(Number(value), formats) : formatFieldText(value, formats)
}

const textFormats: ReadonlyMap<string, (text: string) => string> = new Map([
  ['upper', text => text.toUpperCase()],
  ['lower', text => text.toLowerCase()],
  ['firstcap', text => capitalized(text)],
  ['caps', text => text.replace(/[^\s-]+/g, capitalized)],
])

/** The text with the capitals that the formats ask for. */
export function formatFieldText(text: string, formats: readonly string[]): string {
  return formats.reduce((result, format) => textFormats.get(format.toLowerCase())?.(result) ?? result, text)
}

function capitalized(text: string): string {
  const [first = ''] = text
  return first.toUpperCase() + text.slice(first.length)
}
