/** Constant arrays in formulas, such as `{1,2;"a",TRUE}`. */
import { ArrayValue } from '../array-value'
import { errorValue } from '../error-value'
import { OperandType } from '../operand-types'
import { boolOperand, NumberOperand, StringOperand, type ValueOperand } from '../value-operands'
import type { FormulaNotation } from './formula-language'
import { numberText, quotedText, scanNumber, scanText } from './literals'

/**
 * Both patterns are sticky: they match only at `lastIndex`, which therefore has to be set before
 * each `exec()`. The patterns are shared by all calls, and a match moves that index.
 */
const wordPattern = /\p{L}+/uy
const errorPattern = /#[\p{L}\p{N}/_]+[!?]?/uy

/**
 * Reads the array that begins at `start`, up to its closing brace or the end of the text. Returns the array and its
 * end, or undefined if the array contains anything but constants or has rows of different lengths.
 */
export function scanArrayLiteral(
  text: string,
  start: number,
  notation: FormulaNotation,
): [ArrayValue, number] | undefined {
  const { arrayColumn, arrayRow } = notation.separators
  const rows: ValueOperand[][] = [[]]
  let at = start + 1
  const skipBlanks = () => {
    while (/\s/.test(text.charAt(at))) at++
  }
  // Each round reads one element and the separator behind it, so a separator without a constant
  // after it makes the whole array invalid.
  for (;;) {
    skipBlanks()
    const element = scanElement(text, at, notation)
    if (!element) return undefined
    rows.at(-1)!.push(element[0])
    at = element[1]
    skipBlanks()
    const separator = text[at++]
    // The end of the text counts as a closing brace. For `{1,2` the separator is read at index 4
    // and `at` becomes 5, which is why the returned end is limited to the length of the text.
    if (separator === undefined || separator === '}') break
    if (separator === arrayRow) rows.push([])
    else if (separator !== arrayColumn) return undefined
  }
  const isEven = rows.every(row => row.length === rows[0]!.length)
  return isEven ? [new ArrayValue(rows), Math.min(at, text.length)] : undefined
}

function scanElement(text: string, start: number, notation: FormulaNotation): [ValueOperand, number] | undefined {
  const { words, separators } = notation
  const character = text[start]
  if (character === '"') {
    const found = scanText(text, start)
    return found && [new StringOperand(found[0]), found[1]]
  }
  if (character === '#') {
    const found = words.scanErrorText(text, start)
    if (found) return [errorValue(found[0]), found[1]]
    // An error text that the language doesn't know is still a constant. `#FOO!` is read as the
    // error `na`, and its five characters are skipped.
    errorPattern.lastIndex = start
    const unknown = errorPattern.exec(text)?.[0]
    return unknown === undefined ? undefined : [errorValue('na'), start + unknown.length]
  }
  const isSigned = character === '-' || character === '+'
  // The number is scanned behind the sign, which is applied afterwards. A sign without a number
  // fails below, since no word begins with one; `-TRUE` is therefore not a constant.
  const number = scanNumber(text, isSigned ? start + 1 : start, separators.decimal)
  if (number) return [new NumberOperand(character === '-' ? -number[0] : number[0]), number[1]]
  wordPattern.lastIndex = start
  // Takes all letters in a row, so `TRUEX` isn't mistaken for `TRUE`.
  const word = wordPattern.exec(text)?.[0] ?? ''
  const truth = words.readTruthWord(word)
  return truth === undefined ? undefined : [boolOperand(truth), start + word.length]
}

/**
 * Writes the form that `scanArrayLiteral()` reads with the same notation. With English words, the
 * array `{1,2;"a",TRUE}` becomes `{1\2;"a"\TRUE}` if the decimal separator is a comma.
 */
export function arrayLiteralText(array: ArrayValue, notation: FormulaNotation): string {
  const { arrayColumn, arrayRow } = notation.separators
  const rows = array.getMatrix().map(row => row.map(element => elementText(element, notation)).join(arrayColumn))
  return `{${rows.join(arrayRow)}}`
}

/** Returns the element as a constant in a formula. */
export function elementText(element: ValueOperand, { words, separators }: FormulaNotation): string {
  // Texts are quoted, which keeps the text "TRUE" apart from the truth value.
  switch (element.type) {
    case OperandType.Number:
      return numberText(element.value, separators.decimal)
    case OperandType.String:
      return quotedText(element.value)
    case OperandType.Bool:
      return words.truthWord(element.value)
    case OperandType.Error:
      return words.errorText(element.kind)
    case OperandType.Empty:
      return ''
  }
}
