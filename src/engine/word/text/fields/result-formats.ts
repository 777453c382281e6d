import { formatListNumber } from '../numbering/list-number-text'
import { NumberingFormat } from '../numbering/numbering-format'

const { decimal, lowerRoman, upperRoman, lowerLetter, upperLetter, ordinal, cardinalText, ordinalText, hex } =
  NumberingFormat

/** Number formats by their names in fields. The second format applies if the name begins with a capital letter. */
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

/** Returns the number in the last number format of the list. Text formats in the list are applied to the result. */
export function formatFieldNumber(value: number, formats: readonly string[]): string {
  const name = formats.findLast(format => numberFormats.has(format.toLowerCase()))
  if (!name) return formatFieldText(String(value), formats)
  const [small, capital] = numberFormats.get(name.toLowerCase()) ?? [decimal]
  const text = formatListNumber(value, name[0] === name[0]?.toUpperCase() ? (capital ?? small) : small)
  const isInWords = small === cardinalText || small === ordinalText
  return formatFieldText(isInWords ? text.toLowerCase() : text, formats)
}

/** Returns a text in the given formats. Number formats only apply to whole numbers. */
export function formatFieldValue(value: string, formats: readonly string[]): string {
  return /^\d{1,15}$/.test(value) ? formatFieldNumber(Number(value), formats) : formatFieldText(value, formats)
}

const textFormats: ReadonlyMap<string, (text: string) => string> = new Map([
  ['upper', text => text.toUpperCase()],
  ['lower', text => text.toLowerCase()],
  ['firstcap', text => capitalized(text)],
  ['caps', text => text.replace(/[^\s-]+/g, capitalized)],
])

/** Returns the text with the capitals that the formats define. */
export function formatFieldText(text: string, formats: readonly string[]): string {
  return formats.reduce((result, format) => textFormats.get(format.toLowerCase())?.(result) ?? result, text)
}

function capitalized(text: string): string {
  const [first = ''] = text
  return first.toUpperCase() + text.slice(first.length)
}
