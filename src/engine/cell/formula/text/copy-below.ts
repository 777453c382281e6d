/**
 * Recognises formulas that were filled down, without parsing them. In files, each cell of a long column has its own
 * text.
 */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { isNameCode } from './reference-parser'

const Sign = {
  DoubleQuote: 0x22,
  Dollar: 0x24,
  Quote: 0x27,
  Call: 0x28,
  Zero: 0x30,
  Colon: 0x3a,
  Sheet: 0x21,
  Bracket: 0x5b,
} as const

/**
 * Whether `lower` is the text of a copy of the formula `upper` one row further down. Both must be in the stored form.
 * If this is not certain, the result is false.
 */
export function isCopyBelow(upper: string, lower: string): boolean {
  // A row number can have one more digit in the lower text, which shifts the rest of that text.
  let shift = 0
  for (let i = 0; i < upper.length;) {
    const isWord = isNameCode(upper.charCodeAt(i))
    const end = isWord ? wordEnd(upper, i) : signEnd(upper, i)
    const row = isWord ? relativeRow(upper, i, end) : end
    if (row === undefined || upper.charCodeAt(i) === Sign.Bracket) return false
    for (; i < row; i++) if (upper.charCodeAt(i) !== lower.charCodeAt(i + shift)) return false
    let below = row + shift
    if (row < end) {
      const nextNumber = numberIn(upper, row, end) + 1
      const start = below
      while (isDigit(lower.charCodeAt(below))) below++
      const isNext = lower.charCodeAt(start) !== Sign.Zero && numberIn(lower, start, below) === nextNumber
      if (!isNext || nextNumber > lastSheetRow + 1) return false
      shift = below - end
      i = end
    }
    if (isWord && isNameCode(lower.charCodeAt(below))) return false
  }
  return upper.length + shift === lower.length
}

function wordEnd(text: string, start: number): number {
  let end = start + 1
  while (end < text.length && isNameCode(text.charCodeAt(end))) end++
  return end
}

/** Returns the end of the quoted text or the single character that begins at `start`. */
function signEnd(text: string, start: number): number {
  const code = text.charCodeAt(start)
  const isQuote = code === Sign.DoubleQuote || code === Sign.Quote
  const close = isQuote ? text.indexOf(text.charAt(start), start + 1) : start
  return close < 0 ? text.length : close + 1
}

/**
 * Returns the start of the row number that is different in a copy further down. Without such a number it returns the
 * end of the word, and undefined if this is not certain.
 */
function relativeRow(text: string, start: number, end: number): number | undefined {
  const [before, behind] = [text.charCodeAt(start - 1), text.charCodeAt(end)]
  // References to several sheets or to whole rows are not certain.
  if (before === Sign.Colon && behind === Sign.Sheet) return undefined
  if (behind === Sign.Call || behind === Sign.Sheet) return end
  let i = text.charCodeAt(start) === Sign.Dollar ? start + 1 : start
  if (isDigit(text.charCodeAt(i))) return before === Sign.Colon || behind === Sign.Colon ? undefined : end
  let column = 0
  // The value of a letter is the same in upper and lower case.
  for (; i < end && isLetter(text.charCodeAt(i)); i++) column = column * 26 + (text.charCodeAt(i) & 0x1f)
  const isCell = column > 0 && column <= lastSheetColumn + 1 && isDigit(text.charCodeAt(i))
  if (!isCell || text.charCodeAt(i) === Sign.Zero) return end
  const row = i
  while (i < end && isDigit(text.charCodeAt(i))) i++
  return i === end && numberIn(text, row, end) <= lastSheetRow + 1 ? row : end
}

function isDigit(code: number): boolean {
  return code >= Sign.Zero && code <= 0x39
}

function isLetter(code: number): boolean {
  return (code >= 0x41 && code <= 0x5a) || (code >= 0x61 && code <= 0x7a)
}

function numberIn(text: string, start: number, end: number): number {
  let number = 0
  for (let i = start; i < end; i++) number = number * 10 + text.charCodeAt(i) - Sign.Zero
  return number
}
