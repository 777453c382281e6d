/** References to cells as texts: in A1 or R1C1 style, with the sheets and workbooks that they name. */
import { CellRectangle } from '../../model/cell-rectangle'
import { englishWords, localWords, referenceStyle } from './formula-language'
import { scanR1C1, toR1C1 } from './r1c1'

/** The sheets in front of "!". */
export interface SheetPrefix {
  /** The other workbook's number in this one's links, or its path and name; undefined for this workbook. */
  readonly book: string | undefined
  /** Empty when only a workbook is named. */
  readonly first: string
  /** The same as the first unless the reference goes over several sheets. */
  readonly last: string
}

export interface SheetRangeText extends SheetPrefix {
  readonly range: CellRectangle
}

const firstCell = new CellRectangle(0, 0)

/** All of these read and write the style that the user has chosen. */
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

  /** The whole text as cells of one sheet, in the user's style; `base` is the cell that relative places count from. */
  parseRange(text: string, base = firstCell): CellRectangle | undefined {
    const scanned = scanCells(text, 0, { isR1C1: referenceStyle.isR1C1, base })
    return scanned?.[1] === text.length ? scanned[0] : undefined
  },

  /** "Sheet1!A1:B2", "'My sheet'!A:A" or "Sheet1:Sheet3!A1". */
  parseSheetRange(text: string, base = firstCell): SheetRangeText | undefined {
    const scanned = scanSheetPrefix(text, 0)
    if (!scanned) return undefined
    const [prefix, end] = scanned
    const range = ReferenceParser.parseRange(text.slice(end), base)
    return range && { ...prefix, range }
  },

  /** Several ranges with commas between them; undefined when one of them is something else. */
  parseRanges(text: string, base = firstCell): readonly CellRectangle[] | undefined {
    const ranges = splitReferences(text).map(part => ReferenceParser.parseRange(part.trim(), base))
    return ranges.every(range => range !== undefined) ? ranges : undefined
  },

  rangeText(range: CellRectangle, base = firstCell): string {
    return referenceStyle.isR1C1 ? toR1C1(range, base) : range.toA1()
  },

  /** With the sheet in front. */
  sheetRangeText(sheetName: string, range: CellRectangle, base = firstCell): string {
    return (
      sheetPrefixText({ book: undefined, first: sheetName, last: sheetName }) + ReferenceParser.rangeText(range, base)
    )
  },

  /** Whether a defined name may be written so. */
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
  /** The formula's cell. */
  readonly base: CellRectangle
}

const a1 = String.raw`\$?[A-Z]{1,3}\$?[1-9]\d{0,6}`
const a1Pattern = new RegExp(
  String.raw`${a1}(?::${a1})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?[1-9]\d{0,6}:\$?[1-9]\d{0,6}`,
  'iy',
)

/** Reads the cells that stand at `start`, and answers where they end. What goes on as a name or a call is none. */
export function scanCells(text: string, start: number, style: CellStyle): [CellRectangle, number] | undefined {
  if (style.isR1C1) {
    const scanned = scanR1C1(text, start, style.base)
    return scanned && isReferenceEnd(text, scanned[1]) ? scanned : undefined
  }
  a1Pattern.lastIndex = start
  const found = a1Pattern.exec(text)?.[0]
  if (found === undefined) return undefined
  const whole = isReferenceEnd(text, start + found.length) ? CellRectangle.fromA1(found) : undefined
  if (whole) return [whole, start + found.length]
  // Of "A1:B2x" and "A1:LOG10(2)" the first cell is a reference.
  const colon = found.indexOf(':')
  const cell = colon > 0 ? CellRectangle.fromA1(found.slice(0, colon)) : undefined
  return cell && [cell, start + colon]
}

function isReferenceEnd(text: string, end: number): boolean {
  if (end === text.length) return true
  const code = text.charCodeAt(end)
  // "(" makes a function of it, "[" a table, "!" a sheet.
  return code !== 0x28 && code !== 0x5b && code !== 0x21 && !isNameCode(code)
}

/** Letters, digits and what else names consist of. */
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

/** True for a name that would be taken for cells, in one of the two styles. */
function readsAsReference(text: string): boolean {
  return [true, false].some(style => scanCells(text, 0, { isR1C1: style, base: firstCell })?.[1] === text.length)
}

const quotedPrefix = /'((?:[^']|'')+)'!/y
const plainPrefix = /(\[[^[\]]+\])?([\p{L}\p{N}\p{M}_.]*)(?::([\p{L}\p{N}\p{M}_.]+))?!/uy

/** Reads "Sheet1!", "'It''s'!", "Sheet1:Sheet3!" or "[1]Sheet1!" at `start`, and answers where it ends. */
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
  // "A1:Sheet1!B2" begins with a cell.
  if (last !== first && readsAsReference(first)) return undefined
  return [{ book: book && bookName(book), first, last }, start + all.length]
}

/** The brackets stay when there is a path in front of them. "[0]" is the workbook itself. */
function bookName(text: string): string | undefined {
  const name = text.startsWith('[') ? text.slice(1, -1) : text
  return name === '0' ? undefined : name
}

/** With "!", and in quotes where they are needed. */
export function sheetPrefixText({ book, first, last }: SheetPrefix): string {
  const bookText = book === undefined ? '' : book.includes('[') ? book : `[${book}]`
  const text = bookText + (first === last ? first : `${first}:${last}`)
  const isPlain = [first, last].every(isPlainSheetName) && (book === undefined || /^[\p{L}\p{N}_.]+$/u.test(book))
  return isPlain || (first === '' && book !== undefined) ? `${text}!` : `'${text.replaceAll("'", "''")}'!`
}

/** What begins with "." would be taken for a number. */
function isPlainSheetName(name: string): boolean {
  return /^[\p{L}_][\p{L}\p{N}_.]*$/u.test(name) && !readsAsReference(name)
}

/** Cuts a list of references at its commas, but not at those in quotes, brackets, braces and inner parentheses. */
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
      i++ // The name of a table's column escapes its special characters.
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
