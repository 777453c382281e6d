/*
 * Checks the formula parser through what it returns: the stack, the first error, the corrected
 * text, the text spans and the call at the cursor. The tests go through one helper that parses for
 * the first cell of a sheet and passes on the options of the test. Without a cursor the first
 * error ends parsing and no stack is returned, while the cursor tests read on past errors.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { sheetOf } from '../formula.test-model'
import { type ParseOptions, parseFormulaText } from './formula-parser'
import '../functions/logical'

const { ID } = c_oZylError

function parse(text: string, options?: ParseOptions) {
  return parseFormulaText(text, { sheet: sheetOf(), cell: new CellRectangle(0, 0) }, options)
}

// The place decides the error: a separator outside parentheses gives FormulaSeparatorError, but in
// plain parentheses FormulaOperatorError. "IF({1" fails on its argument count while the missing
// parenthesis is being added, so no correction is made.
test.each([
  ['', 'FormulaOperatorError'],
  ['1+', 'FormulaOperatorError'],
  ['*1', 'FormulaOperatorError'],
  ['1**2', 'FormulaOperatorError'],
  ['(1,2)', 'FormulaOperatorError'],
  ['(1+1,2)', 'FormulaOperatorError'],
  ['IF(1+,2)', 'FormulaOperatorError'],
  ['5% 3', 'FormulaOperatorError'],
  ['"a"5', 'FormulaOperatorError'],
  ['A1,B1', 'FormulaSeparatorError'],
  ['{1,2;3}', 'FormulaArrayError'],
  ['{-}', 'FormulaArrayError'],
  ['{A1}', 'FormulaArrayError'],
  ['1)', 'FormulaParenthesesError'],
  ['()', 'FormulaParenthesesError'],
  ['IF()', 'FormulaArgumentCountError'],
  ['IF(1,2,3,4)', 'FormulaArgumentCountError'],
  ['"a', 'FormulaSyntaxError'],
  ['1+]', 'FormulaSyntaxError'],
  ['1E999', 'FormulaSyntaxError'],
  ['IF({1', 'FormulaArgumentCountError'],
] as const)('the formula %j is refused with the error %s', (text, error) => {
  const { stack, result } = parse(text)
  expect(stack).toBeUndefined()
  expect(result).toMatchObject({ isFormula: false, error: ID[error] })
})

// Each case is just over a limit: 8192 letters and two quotes make 8194 characters, the 65th open
// call exceeds 64, and the 255th separator would begin argument 256.
test.each([
  ['a text of 8192 characters', `"${'a'.repeat(8192)}"`],
  ['65 nested functions', 'IF(1,'.repeat(65)],
  ['256 arguments', `AND(${'1,'.repeat(255)}1)`],
])('a formula with %s is refused', (_, text) => {
  expect(parse(text).result).toMatchObject({ isFormula: false, error: ID.FormulaLimitError })
})

// The corrected text is written from the output stack, so the blank at the end of the first case
// disappears, and the empty argument of "AND(1," remains.
test.each([
  ['IF(1,(2+3 ', 'IF(1,(2+3))'],
  ['AND({1', 'AND({1})'],
  ['AND(1,', 'AND(1,)'],
  ['-(1', '-(1)'],
])('missing parentheses are added to %s', (text, correctedText) => {
  expect(parse(text).result).toMatchObject({ isFormula: false, error: ID.FormulaCorrectedError, correctedText })
})

test('unknown names are accepted', () => {
  for (const text of ['foo', 'FOO(1)', 'Sheet9!A1']) {
    expect(parse(text).result).toMatchObject({ isFormula: true, error: ID.FormulaNameError })
  }
})

test('A list of references is accepted if the caller allows it', () => {
  const { stack, result } = parse('A1:A3,C1', { acceptsReferenceList: true })
  expect(stack).toHaveLength(2)
  expect(result.references.map(({ start, end }) => [start, end])).toEqual([
    [0, 5],
    [6, 8],
  ])
})

// Each IF level adds five entries: the condition, an argument gate, the parentheses, the argument
// count and the function. The innermost 1 is the extra entry.
test('Formulas from files can be long and deeply nested', () => {
  const depth = 20_000
  const text = `${'IF(1,('.repeat(depth)}1${'))'.repeat(depth)}`
  expect(parse(text, { isFromFile: true }).stack).toHaveLength(5 * depth + 1)
  expect(parse('1+'.repeat(depth) + 1, { isFromFile: true }).stack).toHaveLength(2 * depth + 1)
})

// Separators and constants are in neither list, and a function's name and its parenthesis are
// separate elements.
test('The result contains the positions of references, functions and operators in the text', () => {
  const text = 'IF( A1 >= $B$2, "x", Table1[a])'
  const { references, elements } = parse(text).result
  const textsOf = (spans: readonly { start: number; end: number }[]) =>
    spans.map(({ start, end }) => text.slice(start, end))
  expect(textsOf(references)).toEqual(['A1', '$B$2', 'Table1[a]'])
  expect(textsOf(elements)).toEqual(['IF', '(', '>=', ')'])
})

// Both ends of an argument count as inside it. In "IF(1,AND(2,3)|" the cursor is at 13 and the
// last argument of AND ends at 12, so IF is found.
test.each([
  // The cursor is at "|".
  ['IF(|', 'IF', 0],
  ['IF(1,|', 'IF', 1],
  ['IF(1,AND(2|', 'AND', 0],
  ['IF(1,AND(2,3)|', 'IF', 1],
  ['IF(1,AND(2,3|),4)', 'AND', 1],
  ['IF(1,|AND(2,3),4)', 'IF', 1],
  ['IF(1)+|', undefined, undefined],
  ['IF({1,},|2', 'IF', 1],
  ['IF(1,"a|', 'IF', 1],
  ['IF(1,2+|', 'IF', 1],
  ['(1,AND(|', 'AND', 0],
])('The editor finds the call and the argument at the cursor in %s', (marked, name, argument) => {
  const cursor = marked.indexOf('|')
  const { result } = parse(marked.replace('|', ''), { cursor })
  expect(result.activeCall?.declaration.name).toBe(name)
  expect(result.activeArgument).toBe(argument)
})

// The separator at 5 ends the first span. The second begins right after it, blank included, and
// ends with the text at 8.
test('An unfinished call has the positions of all its arguments', () => {
  const { result } = parse('IF(A1, 2', { cursor: 8 })
  expect(result.activeCall!.argumentSpans).toEqual([
    { start: 3, end: 5 },
    { start: 6, end: 8 },
  ])
})
