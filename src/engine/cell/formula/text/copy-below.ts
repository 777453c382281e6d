/** Recognises formulas that were filled down, without parsing them: in files, each cell of a long column has its own text. */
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
 * Whether the lower text is what a copy of the upper formula says one row further down. Both are in the stored form. In doubt it
 * is none.
 */
export function isCopyBelow(upper: string, lower: string): boolean {
  // Rows can have one digit more below: so much further stands the same there.
  let shift = 0
  for (let i = 0; i < upper.length;) {
    const isWord = isNameCode(upper.charCodeAt(i))
    const end = isWord ? wordEnd(upper, i) : signEnd(upper, i)
    const row = isWord ? relativeRow(upper, i, end) : end
    if (row === undefined || upper.charCodeAt(i) === Sign.Bracket) return false
    for (; i < row; i++) if (upper.charCodeAt(i) !== lower.charCodeAt(i + shift)) return false
    let below = row + shift
    if (row < end) {
      const wanted = numberIn(upper, row, end) + 1
      const start = below
      while (isDigit(lower.charCodeAt(below))) below++
      const isNext = lower.charCodeAt(start) !== Sign.Zero && numberIn(lower, start, below) === wanted
      if (!isNext || wanted > lastSheetRow + 1) return false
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

/** What stands in quotes is taken as a whole. */
function signEnd(text: string, start: number): number {
  const code = text.charCodeAt(start)
  const isQuote = code === Sign.DoubleQuote || code === Sign.Quote
  const close = isQuote ? text.indexOf(text.charAt(start), start + 1) : start
  return close < 0 ? text.length : close + 1
}

/** Where the row begins that a copy further down has other than the word; the word's end without one, undefined in doubt. */
function relativeRow(text: string, start: number, end: number): number | undefined {
  const [before, behind] = [text.charCodeAt(start - 1), text.charCodeAt(end)]
  // Several sheets, and whole rows.
  if (before === Sign.Colon && behind === Sign.Sheet) return undefined
  if (behind === Sign.Call || behind === Sign.Sheet) return end
  let i = text.charCodeAt(start) === Sign.Dollar ? start + 1 : start
  if (isDigit(text.charCodeAt(i))) return before === Sign.Colon || behind === Sign.Colon ? undefined : end
  let column = 0
  // Small letters are as good as capitals.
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
