/** Functions that join, cut, replace and convert texts. */
import { broadcastArguments } from '../array-helpers'
import { errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { firstError, flattenToTexts, isArea, singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { StringOperand, type ValueOperand } from '../value-operands'
import { manyValues, visitArguments } from './argument-values'
import { integer, number, optional, type PlainResult, scalarFunction, text, value } from './scalar-function'
import { bytes, characters, type TextMeasure } from './text-width'

/** Largest length of a text in a cell. */
const longestText = 32_767
/** Largest length of an intermediate result. */
const longestInterim = 2 ** 24

/**
 * Builds the same five functions for either measure. Counts and positions in a formula are in
 * units of the measure, but `slice` needs character indexes, so they go through `countThatFit`
 * first. It also limits them to the end of the text, which makes huge counts harmless.
 */
function cutters({ lengthOf, countThatFit }: TextMeasure, suffix = ''): readonly FunctionDeclaration[] {
  return [
    scalarFunction(`LEN${suffix}`, [text], lengthOf),
    scalarFunction(`LEFT${suffix}`, [text, optional(number, 1)], (whole, count) =>
      count < 0 ? errorValue('value') : whole.slice(0, countThatFit(whole, 0, count)),
    ),
    scalarFunction(`RIGHT${suffix}`, [text, optional(number, 1)], (whole, count) => {
      if (count < 0) return errorValue('value')
      // Units in front of the part to keep. If more is asked for than there is, this is negative
      // and `start` becomes 0: RIGHT("abc",9) has 3 - 9 = -6 in front and returns the whole text.
      const inFront = lengthOf(whole) - Math.floor(count)
      // With wide characters, RIGHTB("aあい",3) has 5 - 3 = 2 bytes in front. Only "a" fits into
      // them, so `start` is 1 and covers one byte. As 1 < 2, the cut moves behind "あ" and leaves
      // "い".
      const start = countThatFit(whole, 0, inFront)
      // A wide character that would be cut in half is left out.
      return whole.slice(lengthOf(whole.slice(0, start)) < inFront ? start + 1 : start)
    }),
    scalarFunction(`MID${suffix}`, [text, number, number], (whole, start, count) => {
      if (start < 0 || count < 0) return errorValue('value')
      // A start of 0 counts as 1, hence the lower bound. A start behind the end leaves `first` at
      // the end, where no more characters fit, and the result is empty.
      const first = countThatFit(whole, 0, Math.max(0, Math.floor(start) - 1))
      return whole.slice(first, first + countThatFit(whole, first, count))
    }),
    scalarFunction(`REPLACE${suffix}`, [text, number, number, text], (whole, start, count, replacement) => {
      if (start < 1 || count < 0) return errorValue('value')
      // A position behind the end is moved to the end, so the replacement is appended:
      // REPLACE("ab",9,1,"c") has `first` = 2 and gives "abc".
      const first = countThatFit(whole, 0, Math.floor(start) - 1)
      return whole.slice(0, first) + replacement + whole.slice(first + countThatFit(whole, first, count))
    }),
  ]
}

/** Distance between the codes of half-width and full-width characters. It doesn't apply to the space. */
const fullWidthOffset = 65_248
/**
 * The ideographic space. Adding the offset to the code of a space, 0x20, would give 0xFF00
 * instead, so both directions treat it separately.
 */
const fullWidthBlank = '\u3000'

/**
 * The range from U+FF01 to U+FF5E lines up with "!" to "~": "Ａ" is 0xFF21, and 0xFF21 - 65,248 =
 * 0x41, which is "A". Kana lie outside it and stay as they are.
 */
function narrow(whole: string): string {
  return whole.replace(/[\uff01-\uff5e\u3000]/g, character =>
    character === fullWidthBlank ? ' ' : String.fromCharCode(character.charCodeAt(0) - fullWidthOffset),
  )
}

/**
 * Reverses `narrow`. Only printable ASCII is matched, so half-width katakana such as "ｶ" are not
 * widened.
 */
function widen(whole: string): string {
  return whole.replace(/[ -~]/g, character =>
    character === ' ' ? fullWidthBlank : String.fromCharCode(character.charCodeAt(0) + fullWidthOffset),
  )
}

/** Characters that end a word. A letter after one of them is capitalised, so "2nd o'neil" becomes "2Nd O'Neil". */
const wordEnd = /[\d\s`"\-#$+*/^&%<[\]='?_@!~>:;.)(,]/

function capitalise(whole: string): string {
  let isStart = true
  let result = ''
  // `isStart` carries over whether the previous character ended a word. It begins as true so that
  // the first letter is capitalised too.
  for (let i = 0; i < whole.length; i++) {
    const character = whole[i]!
    const isEnd = wordEnd.test(character)
    result += isStart && !isEnd ? character.toUpperCase() : character.toLowerCase()
    isStart = isEnd
  }
  return result
}

/**
 * Replaces all occurrences of `old`, or only the one with the number `instance`. If `instance` is 0 or greater than the
 * length of the text, all are replaced.
 */
function substitute(whole: string, old: string, replacement: string, instance: number): PlainResult {
  if (instance < 0) return errorValue('value')
  // The limit is the length of the text, not the number of occurrences. In "aaa", instance 5
  // replaces every "a", but instance 3 of "b" in "abab" is within the length, isn't found and
  // leaves the text unchanged.
  const isOnlyOne = instance > 0 && instance <= whole.length
  // This must come before the search: with an empty `old`, `indexOf` would go on from the same
  // position and never advance.
  if (old === '') return substituteNothing(whole, replacement, isOnlyOne ? instance : undefined)
  if (isOnlyOne) {
    let at = whole.indexOf(old)
    // Continues behind the previous occurrence, so occurrences don't overlap: "aaa" contains "aa"
    // once.
    for (let count = 1; at >= 0 && count < instance; count++) at = whole.indexOf(old, at + old.length)
    return at < 0 ? whole : whole.slice(0, at) + replacement + whole.slice(at + old.length)
  }
  const parts = whole.split(old)
  // The length is calculated before joining so that an enormous text is never built. Replacing
  // 30,000 characters by 30,000 each would give 900,000,000, far above the limit.
  const length = whole.length + (parts.length - 1) * (replacement.length - old.length)
  return length > longestInterim ? errorValue('value') : parts.join(replacement)
}

/** Inserts the replacement where the empty text occurs: in front of each character and at the end. */
function substituteNothing(whole: string, replacement: string, instance: number | undefined): PlainResult {
  if (instance !== undefined) return whole.slice(0, instance - 1) + replacement + whole.slice(instance - 1)
  // A text of n characters has n + 1 places for the replacement: "ab" with "x" becomes "xaxbx".
  if (whole.length + (whole.length + 1) * replacement.length > longestInterim) return errorValue('value')
  return (
    replacement +
    whole
      .split('')
      .map(character => character + replacement)
      .join('')
  )
}

/**
 * Joins the values of all arguments. An array adds all of its elements, an area only the one in the formula's row or
 * column.
 */
function concatenate(args: readonly Operand[], { cell }: FormulaPlace): ValueOperand {
  let joined = ''
  const error = visitArguments(
    args.map(argument => (argument.type === OperandType.Array ? argument : singleValue(argument, cell))),
    element => {
      const part = element.toText()
      if (part.type === OperandType.Error) return part
      joined += part.value
      // The interim limit applies here, so the result may be longer than a cell can hold, as long
      // as a surrounding function such as LEN uses it up.
      return joined.length > longestInterim ? errorValue('value') : undefined
    },
  )
  return error ?? new StringOperand(joined)
}

/**
 * Unlike `concatenate`, this passes areas on whole, so all their cells are joined, and it applies
 * the stricter limit for cells.
 */
function concat(args: readonly Operand[]): ValueOperand {
  let joined = ''
  const error = visitArguments(args, element => {
    const part = element.toText()
    if (part.type === OperandType.Error) return part
    joined += part.value
    return joined.length > longestText ? errorValue('value') : undefined
  })
  return error ?? new StringOperand(joined)
}

/**
 * Calculates TEXTJOIN. Several delimiters are used in turn. There is no delimiter before the first text that is not
 * empty.
 */
function joinTexts([delimiter, ignore, ...args]: readonly Operand[], { cell }: FormulaPlace): ValueOperand {
  const skipsEmpty = singleValue(ignore!, cell).toBool()
  // The flag is read first, but if both it and the delimiter hold errors, the delimiter's error is
  // returned.
  if (skipsEmpty.type === OperandType.Error) return firstError([delimiter!]) ?? skipsEmpty
  const delimiters = flattenToTexts(delimiter!)
  // `flattenToTexts` returns either a list or an error, and only the error has a `kind`.
  if ('kind' in delimiters) return delimiters
  const parts: string[] = []
  let length = 0
  let next = 0
  for (const argument of args) {
    const texts = flattenToTexts(argument)
    if ('kind' in texts) return texts
    for (const part of texts) {
      if (part === '' && skipsEmpty.value) continue
      // Tests the length so far, not the number of parts. For "", "b", "" without skipping, the
      // first empty text leaves it at 0 and "b" gets no delimiter, but the last one does: "b,". An
      // empty delimiter list must not reach the remainder below.
      if (length > 0 && delimiters.length > 0) {
        // `next` advances only when a delimiter is written, so skipped texts don't disturb the
        // turn.
        const between = delimiters[next++ % delimiters.length]!
        parts.push(between)
        length += between.length
      }
      parts.push(part)
      length += part.length
      if (length > longestInterim) return errorValue('value')
    }
  }
  return new StringOperand(parts.join(''))
}

/**
 * Last Unicode code point. `String.fromCodePoint` throws above it.
 */
const highestCharacter = 0x10_ff_ff

// CHAR wraps around at 65,536, so 65,601 gives code 65, "A". TRIM first shrinks each run of spaces
// to one, which is why its second pattern removes just a single space at either end.
registerFunctions('TextAndData', [
  ...cutters(characters),
  ...cutters(bytes, 'B'),
  scalarFunction('ASC', [text], narrow),
  scalarFunction('JIS', [text], widen),
  // Some files use this name for JIS.
  scalarFunction('DBCS', [text], widen),
  scalarFunction('CHAR', [number], code => String.fromCharCode(Math.trunc(code) % 65_536)),
  scalarFunction('CODE', [text], whole => (whole === '' ? errorValue('value') : whole.charCodeAt(0))),
  scalarFunction(
    'UNICHAR',
    [integer],
    code => {
      if (code < 1 || code > highestCharacter) return errorValue('value')
      // Surrogates are only halves of a character, so they get their own error.
      return code >= 0xd800 && code <= 0xdfff ? errorValue('na') : String.fromCodePoint(code)
    },
    { isNewer: true },
  ),
  scalarFunction('UNICODE', [text], whole => whole.codePointAt(0) ?? errorValue('value'), { isNewer: true }),
  // Removes control characters.
  scalarFunction('CLEAN', [text], whole =>
    whole
      .split('')
      .filter(character => character >= ' ')
      .join(''),
  ),
  scalarFunction('TRIM', [text], whole => whole.replace(/ +/g, ' ').replace(/^ | $/g, '')),
  scalarFunction('LOWER', [text], whole => whole.toLowerCase()),
  scalarFunction('UPPER', [text], whole => whole.toUpperCase()),
  scalarFunction('PROPER', [text], capitalise),
  scalarFunction('PHONETIC', [text], whole => whole),
  scalarFunction('T', [value], argument => (argument.type === OperandType.String ? argument : '')),
  scalarFunction('EXACT', [text, text], (first, second) => first === second),
  scalarFunction('REPT', [text, value], (whole, times) => {
    // Any text as count becomes -1 and thus ends in the error below.
    const count = times.type === OperandType.String ? -1 : Math.trunc(times.toNumber().value as number)
    // An empty text passes with any count that isn't negative, as its product stays 0, and is then
    // repeated zero times.
    return count < 0 || count * whole.length > longestText
      ? errorValue('value')
      : whole.repeat(whole === '' ? 0 : count)
  }),
  scalarFunction('SUBSTITUTE', [text, text, text, optional(integer, 0)], substitute),
  {
    name: 'CONCATENATE',
    minArguments: 1,
    maxArguments: 255,
    returnKind: 'array',
    evaluate(args, place) {
      // In an array formula, areas are turned into arrays and joined element by element. Otherwise
      // `concatenate` picks a single cell from each area.
      const isSplit = place.isArrayFormula && args.some(isArea)
      const split =
        isSplit &&
        broadcastArguments(
          args,
          parts => concatenate(parts, place),
          operand => (isArea(operand) ? operand.toArrayValue() : undefined),
        )
      return split || concatenate(args, place)
    },
  },
  { name: 'CONCAT', ...manyValues, isNewer: true, evaluate: concat },
  {
    name: 'TEXTJOIN',
    minArguments: 3,
    maxArguments: 254,
    argumentKinds: ['array', 'bool', 'array'],
    isNewer: true,
    evaluate: joinTexts,
  },
])
