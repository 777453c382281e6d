/** Reads and writes references to cells in A1 or R1C1 style, including the names of sheets and workbooks. */
import { CellRectangle } from '../../model/cell-rectangle'
import { englishWords, localWords, referenceStyle } from './formula-language'
import { scanR1C1, toR1C1 } from './r1c1'

/** The part of a reference that names its sheets and ends with "!". */
export interface SheetPrefix {
  /** Number of the other workbook in this workbook's links, or its path and name. Undefined for this workbook. */
  readonly book: string | undefined
  /** Name of the first sheet, or an empty text if only a workbook is named. */
  readonly first: string
  /** Name of the last sheet. It equals `first` unless the reference includes several sheets. */
  readonly last: string
}

export interface SheetRangeText extends SheetPrefix {
  readonly range: CellRectangle
}

const firstCell = new CellRectangle(0, 0)

/** Reads and writes references in the style that the user has chosen. */
export const ReferenceParser = {
  runWithStyle<Result>(style: 'A1' | 'R1C1', run: () => Result): Result {
    const before = referenceStyle.isR1C1
    referenceStyle.isR1C1 = style === 'R1C1'
    try {
      return run()
    } finally {
      referenceStyle.isR1C1 = before
    }
  },

  /** Reads a text that consists of a range only. Relative references in R1C1 style are counted from `base`. */
  parseRange(text: string, base = firstCell): CellRectangle | undefined {
    const scanned = scanCells(text, 0, { isR1C1: referenceStyle.isR1C1, base })
    return scanned?.[1] === text.length ? scanned[0] : undefined
  },

  /** Reads a range with its sheets, such as "Sheet1!A1:B2", "'My sheet'!A:A" or "Sheet1:Sheet3!A1". */
  parseSheetRange(text: string, base = firstCell): SheetRangeText | undefined {
    const scanned = scanSheetPrefix(text, 0)
    if (!scanned) return undefined
    const [prefix, end] = scanned
    const range = ReferenceParser.parseRange(text.slice(end), base)
    return range && { ...prefix, range }
  },

  /** Reads several ranges with commas between them. Returns undefined if one of them is anything else. */
  parseRanges(text: string, base = firstCell): readonly CellRectangle[] | undefined {
    const ranges = splitReferences(text).map(part => ReferenceParser.parseRange(part.trim(), base))
    return ranges.every(range => range !== undefined) ? ranges : undefined
  },

  rangeText(range: CellRectangle, base = firstCell): string {
    return referenceStyle.isR1C1 ? toR1C1(range, base) : range.toA1()
  },

  /** Returns the text of a range with its sheet, such as "Sheet1!A1:B2". */
  sheetRangeText(sheetName: string, range: CellRectangle, base = firstCell): string {
    return (
      sheetPrefixText({ book: undefined, first: sheetName, last: sheetName }) + ReferenceParser.rangeText(range, base)
    )
  },

  /** Whether the text is allowed as a defined name. */
  isNameText(text: string): boolean {
    return (
      /^[\p{L}_\\][\p{L}\p{N}\p{M}_.\\?]*$/u.test(text) &&
      !readsAsReference(text) &&
      [englishWords, localWords()].every(words => words.readTruthWord(text) === undefined)
    )
  },
}

export interface CellStyle {
  readonly isR1C1: boolean
  /** The formula's cell, from which relative references are counted. */
  readonly base: CellRectangle
}

const a1 = String.raw`\$?[A-Z]{1,3}\$?[1-9]\d{0,6}`
const a1Pattern = new RegExp(
  String.raw`${a1}(?::${a1})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?[1-9]\d{0,6}:\$?[1-9]\d{0,6}`,
  'iy',
)

/**
 * Returns the range that begins at `start`, and its end. Returns undefined if the text continues as a name or a
 * function call. In R1C1 style, a text that is only a reference in A1 style is read as one, because it can't be a name.
 */
export function scanCells(text: string, start: number, style: CellStyle): [CellRectangle, number] | undefined {
  const other = scanA1(text, start)
  if (!style.isR1C1) return other
  const scanned = scanR1C1(text, start, style.base)
  if (!scanned || !isReferenceEnd(text, scanned[1])) return other
  // "C2" is the second column, but "C2:D2" are two cells.
  return other && other[1] > scanned[1] ? other : scanned
}

function scanA1(text: string, start: number): [CellRectangle, number] | undefined {
  a1Pattern.lastIndex = start
  const found = a1Pattern.exec(text)?.[0]
  if (found === undefined) return undefined
  const whole = isReferenceEnd(text, start + found.length) ? CellRectangle.fromA1(found) : undefined
  if (whole) return [whole, start + found.length]
  // In "A1:B2x" and "A1:LOG10(2)", the first cell is a reference.
  const colon = found.indexOf(':')
  const cell = colon > 0 ? CellRectangle.fromA1(found.slice(0, colon)) : undefined
  return cell && [cell, start + colon]
}

function isReferenceEnd(text: string, end: number): boolean {
  if (end === text.length) return true
  const code = text.charCodeAt(end)
  // A name before "(" is a function, before "[" a table, and before "!" a sheet.
  return code !== 0x28 && code !== 0x5b && code !== 0x21 && !isNameCode(code)
}

/** Whether the character with this code can be part of a name or of a cell's address. */
export function isNameCode(code: number): boolean {
  if (code >= 0x80) return /[\p{L}\p{N}\p{M}\p{Cs}]/u.test(String.fromCharCode(code))
  return (
    (code >= 0x30 && code <= 0x39) ||
    (code >= 0x41 && code <= 0x5a) ||
    (code >= 0x61 && code <= 0x7a) ||
    code === 0x5f || // _
    code === 0x2e || // .
    code === 0x5c || // \
    code === 0x3f || // ?
    code === 0x24 // $
  )
}

/** Whether the text can be read as a reference in one of the two styles. */
function readsAsReference(text: string): boolean {
  return [true, false].some(style => scanCells(text, 0, { isR1C1: style, base: firstCell })?.[1] === text.length)
}

const quotedPrefix = /'((?:[^']|'')+)'!/y
const plainPrefix = /(\[[^[\]]+\])?([\p{L}\p{N}\p{M}_.]*)(?::([\p{L}\p{N}\p{M}_.]+))?!/uy

/** Reads "Sheet1!", "'It''s'!", "Sheet1:Sheet3!" or "[1]Sheet1!" at `start`. Returns the prefix and its end. */
export function scanSheetPrefix(text: string, start: number): [SheetPrefix, number] | undefined {
  if (text[start] === "'") {
    quotedPrefix.lastIndex = start
    const [all, inner] = quotedPrefix.exec(text) ?? []
    if (all === undefined || inner === undefined) return undefined
    const name = inner.replaceAll("''", "'")
    const bookEnd = name.lastIndexOf(']') + 1
    const [first = '', last = first] = name.slice(bookEnd).split(':')
    return [{ book: bookEnd === 0 ? undefined : bookName(name.slice(0, bookEnd)), first, last }, start + all.length]
  }
  plainPrefix.lastIndex = start
  const [all, book, first = '', last = first] = plainPrefix.exec(text) ?? []
  if (all === undefined || (book === undefined && first === '')) return undefined
  // The text "A1:Sheet1!B2" begins with a cell.
  if (last !== first && readsAsReference(first)) return undefined
  return [{ book: book && bookName(book), first, last }, start + all.length]
}

/**
 * Returns the name of a workbook. The brackets are kept if there is a path in front of them. For "[0]", which is this
 * workbook, the result is undefined.
 */
function bookName(text: string): string | undefined {
  const name = text.startsWith('[') ? text.slice(1, -1) : text
  return name === '0' ? undefined : name
}

/** Returns the sheet part of a reference, quoted if necessary: "'Plan 1'!". */
export function sheetPrefixText({ book, first, last }: SheetPrefix): string {
  const bookText = book === undefined ? '' : book.includes('[') ? book : `[${book}]`
  const text = bookText + (first === last ? first : `${first}:${last}`)
  const isPlain = [first, last].every(isPlainSheetName) && (book === undefined || /^[\p{L}\p{N}_.]+$/u.test(book))
  return isPlain || (first === '' && book !== undefined) ? `${text}!` : `'${text.replaceAll("'", "''")}'!`
}

/** Whether a sheet name needs no quotes. A name that begins with "." would be read as a number. */
function isPlainSheetName(name: string): boolean {
  return /^[\p{L}_][\p{L}\p{N}_.]*$/u.test(name) && !readsAsReference(name)
}

/** Splits a list of references at its commas, except inside quotes, brackets, braces and parentheses. */
export function splitReferences(text: string): string[] {
  const parts: string[] = []
  let depth = 0
  let brackets = 0
  let quote = ''
  let start = 0
  for (let i = 0; i < text.length; i++) {
    const character = text[i]!
    if (quote !== '') {
      if (character === quote) quote = ''
    } else if (character === "'" && brackets > 0) {
      i++ // An apostrophe in the name of a table's column escapes the next character.
    } else if (character === "'" || character === '"') quote = character
    else if ('([{'.includes(character)) {
      depth++
      if (character === '[') brackets++
    } else if (')]}'.includes(character)) {
      depth--
      if (character === ']') brackets--
    } else if (character === ',' && depth === 0) {
      parts.push(text.slice(start, i))
      start = i + 1
    }
  }
  return [...parts, text.slice(start)]
}
