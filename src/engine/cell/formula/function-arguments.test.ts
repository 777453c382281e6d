/*
 * Tests how arguments become the values that functions use, together with criteria, wildcards,
 * lookups and day counts. Most cases are written as formula texts, which are calculated on one
 * small sheet and turned back into constants by `describeValue`, so input and expectation read
 * alike. The tests only read the shared sheet and can run in any order. Cases that depend on the
 * position of the formula use E2 as its cell.
 */
import { expect, test } from 'vitest'
import { broadcastArguments, callFunction } from './array-helpers'
import { ArrayValue } from './array-value'
import { parseCriteria } from './criteria'
import { days360Count } from './day-count-360'
import { errorValue } from './error-value'
import { describeValue, formulaOf, sheetOf } from './formula.test-model'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import { applyElementwise, flattenToTexts, prepareArguments, singleValue, toArray } from './function-arguments'
import { LookupVector } from './lookup-vector'
import type { Operand } from './operand-types'
import type { AreaOperand } from './reference-operands'
import { NumberOperand, StringOperand, type ValueOperand } from './value-operands'
import { wildcardMatch } from './wildcard-match'

/**
 * `undefined` leaves B2 without a cell, and "#N/A" makes C2 an error. B3 holds the text "7", not a
 * number. Cells outside A1:C3, such as F1, serve as empty cells.
 */
const sheet = sheetOf([
  [1, 'a', true],
  [2, undefined, '#N/A'],
  [3, '7', 4],
])
const operandOf = (text: string): Operand => formulaOf(text, sheet).formula.calculate()
/**
 * Uses `place`, which is defined below, so it can only be called once the module is loaded. The
 * tables therefore contain texts, and the tests calculate them.
 */
const valueOf = (text: string): ValueOperand => singleValue(operandOf(text), place.cell)
const place: FormulaPlace = { cell: formulaOf('1', sheet, { cell: 'E2' }).formula.cell, sheet, isArrayFormula: false }

// A pattern has to match the whole text, so "a*c" doesn't match "abcd". "~" makes the next
// character literal, but stands for itself at the end of a pattern. A dot has no special meaning,
// unlike in a regular expression.
test.each([
  ['ABC', 'a*c', true],
  ['ac', 'a*c', true],
  ['abxc', 'a*c', true],
  ['abcd', 'a*c', false],
  ['ac', 'a?c', false],
  ['abc', 'a?c', true],
  ['*', '~*', true],
  ['a', '~*', false],
  ['', '*', true],
  ['', '?', false],
  ['what?', '*~?', true],
  ['what', '*~?', false],
  ['a~b', 'a~~b', true],
  ['a~', 'a~', true],
  ['mississippi', 'm*iss*pi', true],
  ['a.c', 'a.c', true],
  ['abc', 'a.c', false],
])('the text "%s" matches the pattern "%s": %s', (text, pattern, expected) => {
  expect(wildcardMatch(text, pattern)).toBe(expected)
})

test('Matching a long text with a pattern full of stars ends soon', () => {
  // The text has no "b", so no way of placing the 500 stars can succeed. A matcher that tried all
  // of them would practically never end.
  expect(wildcardMatch('a'.repeat(5000), `${'*a'.repeat(500)}b`)).toBe(false)
})

// Tested values: the number 5, the text 5, another text, an empty text, an empty cell, a boolean and an error.
const candidates = ['5', '"5"', '"Apple"', '""', 'F1', 'TRUE', '#N/A']
// The expected values are in the order of `candidates`, since filtering keeps it. A criterion with
// "<>" selects exactly what the one with "=" leaves, including errors. Comparisons such as ">4"
// skip the text "5", although "=5" accepts it. An empty criterion selects empty texts and empty
// cells, but "=" only empty cells.
test.each([
  ['5', ['5']],
  ['"5"', ['5', '"5"']],
  ['"=5"', ['5', '"5"']],
  ['"<>5"', ['"Apple"', '""', 'F1', 'TRUE', '#N/A']],
  ['">4"', ['5']],
  ['"<=5"', ['5']],
  ['">a"', ['"Apple"']],
  ['"a*"', ['"Apple"']],
  ['"=APPLE"', ['"Apple"']],
  ['"<>a*"', ['5', '"5"', '""', 'F1', 'TRUE', '#N/A']],
  ['""', ['""', 'F1']],
  ['"="', ['F1']],
  ['"<>"', ['5', '"5"', '"Apple"', '""', 'TRUE', '#N/A']],
  ['"true"', ['TRUE']],
  ['TRUE', ['TRUE']],
  ['"#n/a"', ['#N/A']],
])('the criterion %s selects %j', (criterion, expected) => {
  const { matches } = parseCriteria(valueOf(criterion))
  expect(candidates.filter(text => matches(valueOf(text)))).toEqual(expected)
})

// The result is the zero-based index of the last element that is not greater than the lookup
// value, or -1. Elements of another type are skipped, so 99 finds the 3 before "x". A text that is
// a number takes part as one: 7 finds "7", while 5 stops at the 3 before it. Texts are compared
// regardless of case.
test.each([
  ['5', '{1,3,"7",9}', 1],
  ['7', '{1,3,"7",9}', 2],
  ['0', '{1,3}', -1],
  ['99', '{1,3,"x"}', 1],
  ['3', '{1,3,3,3,4}', 3],
  ['3', '{3,3}', 1],
  ['"b"', '{1,2,3}', -1],
  ['"B"', '{1,"a","b","c"}', 2],
  ['TRUE', '{1,FALSE,"x",TRUE}', 3],
  ['5', '{"x"}', -1],
])('looking up %s in %s finds index %i', (lookup, vector, index) => {
  // A method taken from its object has no `this`, so `call` passes an array to it.
  const { getMatrix } = operandOf(vector) as ArrayValue
  expect(new LookupVector(getMatrix.call(operandOf(vector))[0]!).find(valueOf(lookup))).toBe(index)
})

// The US method counts the last day of February as day 30, so from February 28 to March 28 there
// are 30 + 28 - 30 = 28 days. The European one leaves it and gets 30. It always turns day 31 into
// 30, but the US method keeps it after a start on day 29, hence 2 days against 1. The order of the
// dates doesn't change the sign.
test.each([
  ['2023-02-28', '2023-03-28', 28, 30],
  ['2023-03-28', '2023-02-28', 28, 30],
  ['2023-03-31', '2023-05-31', 60, 60],
  ['2023-01-30', '2023-01-31', 0, 0],
  ['2023-01-29', '2023-01-31', 2, 1],
  ['2023-02-28', '2024-02-29', 360, 361],
])(
  'from %s to %s there are %i days with the US method, and %i with the European one',
  (from, to, american, european) => {
    const read = (text: string) => {
      const [year = 0, month = 0, day = 0] = text.split('-').map(Number)
      return { year, month, day }
    }
    expect(days360Count(read(from), read(to), true)).toBe(american)
    expect(days360Count(read(from), read(to), false)).toBe(european)
  },
)

test('An argument becomes the value that the formula in E2 uses', () => {
  const args = ['A1:A3', 'B3', '{5,6}', 'A1:B2'].map(operandOf)
  const describe = (options?: Parameters<typeof prepareArguments>[2]) => {
    const { values, arrayIndex } = prepareArguments(args, place.cell, options)
    return [...values.map(describeValue), arrayIndex]
  }
  // From row 2, A1:A3 gives the value of A2. A1:B2 has two cells in that row, so there is no
  // single value and the result is an error. The array stays whole, and its index 2 is reported.
  expect(describe()).toEqual(['2', '"7"', '{5,6}', '#VALUE!', 2])
  expect(describe({ takesFirstOfArray: true, takesFirstOfArea: true })).toEqual(['1', '"7"', '5', '1', undefined])
})

test('A computation is applied to each element of an array', () => {
  // `Number` also converts texts, so "2" adds up to 3 once texts are allowed.
  const add = ([a, b]: readonly unknown[]) => new NumberOperand(Number(a) + Number(b))
  const apply = (texts: readonly string[], allowsTexts = false) =>
    describeValue(applyElementwise(prepareArguments(texts.map(operandOf), place.cell), add, { allowsTexts }))
  expect(apply(['1', '2'])).toBe('3')
  expect(apply(['1', '"2"'])).toBe('#VALUE!')
  expect(apply(['1', '"2"'], true)).toBe('3')
  expect(apply(['1', '#N/A'], true)).toBe('#N/A')
  // In an array, an element that isn't a number becomes "#VALUE!" before errors are looked for, so
  // even #N/A turns into it.
  expect(apply(['{1,"x";3,#N/A}', '2'])).toBe('{3,#VALUE!;5,#VALUE!}')
  // The last array determines the size. The first one has no third element, which gives an error
  // only there.
  expect(apply(['{1,2}', '{10,20,30}'])).toBe('{11,22,#VALUE!}')
})

test('Arguments of different sizes are combined element by element', () => {
  const join = (args: readonly Operand[]) =>
    new StringOperand(args.map(arg => singleValue(arg, place.cell).value).join(''))
  const broadcast = (...texts: string[]) => {
    const array = broadcastArguments(texts.map(operandOf), join)
    return array && describeValue(array)
  }
  // One row of three and one column of two make two rows of three. The single value is repeated
  // everywhere.
  expect(broadcast('{1,2,3}', '{"a";"b"}', '0')).toBe('{"1a0","2a0","3a0";"1b0","2b0","3b0"}')
  // The single row is repeated for both rows, but a missing third column is filled with #N/A.
  // `join` writes the error as text, hence "#N/A3".
  expect(broadcast('{1,2;3,4}', '{1,2,3}')).toBe('{"11","22","#N/A3";"31","42","#N/A3"}')
  expect(broadcast('1', '2')).toBeUndefined()
})

test('A calculated array reads only the elements that are needed, and is the same however it is read', () => {
  let readCount = 0
  const array = ArrayValue.calculated(1_048_576, 1, row => {
    readCount++
    return new NumberOperand(row + 1)
  })
  expect([array.getElement(9, 0)?.value, array.getElement(9, 1), array.storedRowCount]).toEqual([
    10,
    undefined,
    1_048_576,
  ])
  // The walk ends as soon as the visitor returns something. It reads 20 elements, and
  // `getElement(9, 0)` read one before, which makes 21. Position (9, 1) is outside the array and
  // reads nothing.
  const found = array.visitElements(({ value }, count) => (value === 20 ? count : undefined))
  expect([found, readCount]).toEqual([1, 21])
  expect(describeValue(ArrayValue.calculated(2, 2, (row, column) => new NumberOperand(row + column)).toText())).toBe(
    '{"0","1";"1","2"}',
  )
})

test('Whole columns store only the used rows but have elements for all rows', () => {
  const array = (operandOf('A:B') as AreaOperand).toArrayValue()
  expect([array.rowCount, array.columnCount, array.storedRowCount]).toEqual([1_048_576, 2, 4])
  expect(array.getMatrix()).toHaveLength(3)
  expect(array.getElement(1_000_000, 0)!.value).toBeUndefined()
  expect(array.getElement(1_048_576, 0)).toBeUndefined()
  // One call can stand for many equal elements, so the counts have to be added up to get all cells
  // of both columns.
  let count = 0
  array.visitElements((_element, times) => {
    count += times
  })
  expect(count).toBe(2 * 1_048_576)
  expect(describeValue((operandOf('A1:C3') as AreaOperand).toArrayValue({ lastRow: 0 }))).toBe('{1,"a",TRUE}')
  const filler = new NumberOperand(0)
  // The area ends after its second row because of `lastRow`, and the filler takes the place of the
  // missing cell B2.
  expect(describeValue((operandOf('B1:B5') as AreaOperand).toArrayValue({ filler, lastRow: 1 }))).toBe('{"a";0}')
  // An area without any cells keeps its size, and its matrix still has one row, so code can read
  // the first row without a check.
  const empty = (operandOf('F5:G9') as AreaOperand).toArrayValue()
  expect([empty.rowCount, empty.columnCount, empty.getMatrix().length]).toEqual([5, 2, 1])
})

test('Arguments are converted to texts or rows, or to their first error', () => {
  expect(flattenToTexts(operandOf('A1:C1'))).toEqual(['1', 'a', 'TRUE'])
  // Values are read row by row, so the error in C2 is the first one.
  expect(flattenToTexts(operandOf('A1:C3'))).toEqual(errorValue('na'))
  expect(toArray(operandOf('A1:C3'), { stopsAtError: true })).toEqual(errorValue('na'))
  // Without `stopsAtError` a failed conversion stays in its place as an error.
  expect(toArray(operandOf('{1,"x"}'), { convert: value => value.toNumber() })).toMatchObject([
    [{ value: 1 }, { value: '#VALUE!' }],
  ])
})

test('A function declares which arguments accept whole arrays', () => {
  const count: FunctionDeclaration = {
    name: 'TEST.COUNT',
    minArguments: 0,
    maxArguments: 2,
    // Returns the arguments as one text, so the result shows what each call received:
    // `{"1|3","2|3"}` means two calls with single values, `"{1,2}|3"` one call with the whole
    // array.
    evaluate: args => new StringOperand(args.map(describeValue).join('|')),
  }
  const call = (texts: readonly string[], more: Partial<FunctionDeclaration>, isArrayFormula = false) => {
    const arrayRange = (operandOf('A1:A2') as AreaOperand).range
    const where = { ...place, isArrayFormula, arrayRange }
    return describeValue(callFunction({ ...count, ...more }, texts.map(operandOf), where)).replaceAll('""', "'")
  }
  expect(call(['{1,2}', '3'], {})).toBe('{"1|3","2|3"}')
  expect(call(['{1,2}', '3'], { returnKind: 'array' })).toBe('"{1,2}|3"')
  expect(call(['{1,2}', '3'], { arrayArguments: new Map([[0, 'always']]) })).toBe('"{1,2}|3"')
  expect(call(['{1,2}', '3'], { argumentKinds: ['reference', 'any'] })).toBe('"{1,2}|3"')
  // The first argument is only passed as a whole if the second is an array too.
  const withOther = { arrayArguments: new Map([[0, 1]]) }
  expect(call(['{1,2}', '3'], withOther)).toBe('{"1|3","2|3"}')
  // Now the first array is passed whole, and the function is called for each element of the second
  // one.
  expect(call(['{1,2}', '{3,4}'], withOther)).toBe('{"{1,2}|3","{1,2}|4"}')
  // An ordinary formula passes an area to the function as it is. In an array formula, the function
  // is called for each of its cells instead.
  expect(call(['A1:A2'], {})).toBe('"{1;2}"')
  expect(call(['A1:A2'], {}, true)).toBe('{"1";"2"}')
  // The call has no arguments, yet the function receives the range of the array formula, A1:A2.
  expect(call([], { returnKind: 'ownRange' }, true)).toBe('"{1;2}"')
  const index: Partial<FunctionDeclaration> = { name: 'INDEX', evaluate: ([array]) => array! }
  expect(call(['{1,2}'], index)).toBe('{1,2}')
})
