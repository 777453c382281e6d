/** Functions that find patterns and delimiters in texts, or cut texts there. */
import { ArrayValue } from '../array-value'
import { ErrorValue, errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { flattenToTexts } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { emptyOperand, StringOperand, type ValueOperand } from '../value-operands'
import { anyCharacters, oneCharacter, type PatternPart, readPattern } from '../wildcard-match'
import { fitsArray } from './array-results'
import {
  anyValue,
  bool,
  integer,
  operand,
  optional,
  orEmpty,
  type PlainResult,
  scalarFunction,
  text,
  type ArgumentReader,
} from './scalar-function'
import { bytes, characters, type TextMeasure } from './text-width'

/** Converts a text to lower case without moving any character. Letters that would become two characters are kept. */
function foldCase(text: string): string {
  const lower = text.toLowerCase()
  if (lower.length === text.length) return lower
  return Array.from({ length: text.length }, (_character, i) => {
    const character = text[i]!.toLowerCase()
    return character.length === 1 ? character : text[i]!
  }).join('')
}

/**
 * Returns the first position from `start` on at which the piece of a pattern matches, or -1. The piece contains no "*".
 */
function findPiece(text: string, piece: readonly PatternPart[], start: number): number {
  for (let at = start; at + piece.length <= text.length; at++) {
    if (piece.every((part, i) => part === oneCharacter || part === text[at + i])) return at
  }
  return -1
}

/** Returns the first position from `start` on at which part of the text matches the pattern, ignoring case, or -1. */
function searchPattern(text: string, pattern: string, start: number): number {
  const folded = foldCase(text)
  const pieces: PatternPart[][] = [[]]
  for (const part of readPattern(foldCase(pattern))) {
    if (part === anyCharacters) pieces.push([])
    else pieces.at(-1)!.push(part)
  }
  // If the other pieces don't follow the first match of the first piece, they don't follow a later match either.
  const found = findPiece(folded, pieces[0]!, start)
  let end = found
  for (const [i, piece] of pieces.entries()) {
    if (end >= 0 && i > 0) end = findPiece(folded, piece, end)
    if (end < 0) return -1
    end += piece.length
  }
  return found
}

/**
 * Declares a function that returns the position of a text and takes a position to start at. Both are counted from 1 in
 * the units of the measure.
 */
function finder(
  name: string,
  { lengthOf, countThatFit }: TextMeasure,
  find: (within: string, searchedText: string, start: number) => number,
): FunctionDeclaration {
  return scalarFunction(name, [text, text, optional(integer, 1)], (searchedText, within, start) => {
    const skipped = start > 0 ? start - 1 : start
    if (skipped < 0 || skipped > lengthOf(within)) return errorValue('value')
    const found = find(within, searchedText, countThatFit(within, 0, skipped))
    return found < 0 ? errorValue('value') : lengthOf(within.slice(0, found)) + 1
  })
}

function findExactly(within: string, searchedText: string, start: number): number {
  return within.indexOf(searchedText.replaceAll('""', '"'), start)
}

interface Piece {
  readonly start: number
  readonly end: number
}

/**
 * Returns the places of all delimiters from left to right, without overlap. If two delimiters begin in the same place,
 * the longer one is used.
 */
function findDelimiters(text: string, delimiters: readonly string[], ignoresCase: boolean): readonly Piece[] {
  const fold = ignoresCase ? foldCase : (plain: string) => plain
  const searched = fold(text)
  const candidates = delimiters
    .filter(delimiter => delimiter !== '')
    .map(delimiter => ({ delimiter: fold(delimiter), next: -1 }))
    .sort((a, b) => b.delimiter.length - a.delimiter.length)
  const found: Piece[] = []
  for (let end = 0; ;) {
    let first: { delimiter: string; next: number } | undefined
    for (const each of candidates) {
      if (each.next < end) {
        const next = searched.indexOf(each.delimiter, end)
        each.next = next < 0 ? Infinity : next
      }
      if (each.next < (first?.next ?? Infinity)) first = each
    }
    if (!first) return found
    const start = first.next
    end = start + first.delimiter.length
    found.push({ start, end })
  }
}

const delimiterList: ArgumentReader<readonly string[]> = { kind: 'array', read: argument => flattenToTexts(argument) }

/**
 * Declares TEXTBEFORE or TEXTAFTER. `instance` is the number of the delimiter to use, counted from the end if negative.
 */
function textBeside(name: string, cut: (text: string, delimiter: Piece) => string): FunctionDeclaration {
  return scalarFunction(
    name,
    [
      text,
      delimiterList,
      orEmpty(integer, 1),
      orEmpty(integer, 0),
      orEmpty(integer, 0),
      orEmpty(anyValue, errorValue('na')),
    ],
    (whole, delimiters, instance, matchMode, matchEnd, ifMissing) => {
      if (instance === 0 || (whole !== '' && Math.abs(instance) > whole.length)) return errorValue('value')
      const isFromEnd = instance < 0
      const edge = isFromEnd ? whole.length : 0
      if (delimiters.includes('')) return cut(whole, { start: edge, end: edge })
      const found = [...findDelimiters(whole, delimiters, matchMode === 1)]
      const farEdge = isFromEnd ? 0 : whole.length
      if (matchEnd === 1) found.splice(isFromEnd ? 0 : found.length, 0, { start: farEdge, end: farEdge })
      const delimiter = found.at(isFromEnd ? instance : instance - 1)
      return delimiter ? cut(whole, delimiter) : ifMissing
    },
    { isNewer: true },
  )
}

function split(whole: string, delimiters: readonly string[], ignoresCase: boolean, skipsEmpty: boolean): string[] {
  let start = 0
  const parts: string[] = []
  for (const delimiter of findDelimiters(whole, delimiters, ignoresCase)) {
    parts.push(whole.slice(start, delimiter.start))
    start = delimiter.end
  }
  parts.push(whole.slice(start))
  return skipsEmpty ? parts.filter(part => part !== '') : parts
}

function delimitersOf(argument: Operand): readonly string[] | ErrorValue {
  return argument.type === OperandType.Empty ? [] : flattenToTexts(argument)
}

function splitText(
  whole: string,
  columns: Operand,
  rows: Operand,
  skipsEmpty: boolean,
  matchMode: number,
  padding: ValueOperand,
): PlainResult {
  const [columnDelimiters, rowDelimiters] = [delimitersOf(columns), delimitersOf(rows)]
  if (columnDelimiters instanceof ErrorValue) return columnDelimiters
  if (rowDelimiters instanceof ErrorValue) return rowDelimiters
  if (columnDelimiters.includes('') || rowDelimiters.includes('')) return errorValue('value')
  const cut = (part: string, delimiters: readonly string[]) => split(part, delimiters, matchMode === 1, skipsEmpty)
  const cells = cut(whole, rowDelimiters).map(row => cut(row, columnDelimiters))
  const width = Math.max(0, ...cells.map(row => row.length))
  if (width === 0) return errorValue('calc')
  if (!fitsArray(cells.length, width)) return errorValue('value')
  return ArrayValue.of(cells.length, width, (row, column) => {
    const part = cells[row]![column]
    return part === undefined ? padding : new StringOperand(part)
  })
}

registerFunctions('TextAndData', [
  finder('FIND', characters, findExactly),
  finder('FINDB', bytes, findExactly),
  finder('SEARCH', characters, searchPattern),
  finder('SEARCHB', bytes, searchPattern),
  textBeside('TEXTBEFORE', (whole, { start }) => whole.slice(0, start)),
  textBeside('TEXTAFTER', (whole, { end }) => whole.slice(end)),
  scalarFunction(
    'TEXTSPLIT',
    [
      text,
      operand,
      optional(operand, emptyOperand),
      orEmpty(bool, false),
      orEmpty(integer, 0),
      orEmpty(anyValue, errorValue('na')),
    ],
    splitText,
    { isNewer: true, givesSeveral: 'always' },
  ),
])
