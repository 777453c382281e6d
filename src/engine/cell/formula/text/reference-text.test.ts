/*
 * Checks which cells a reference text covers, and how formula texts, array constants and operands
 * are evaluated without a cell that holds them. Defined names are looked up through a registered
 * function, which makeSheets() replaces with one that knows two names. That registration is shared
 * state, so the original is put back after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { formulaOf, sheetOf } from '../formula.test-model'
import { calculateFormulaText, readArrayConstant, readOperandValue } from '../formula-services'
import { formulaSeams, registerFormulaSeams } from '../formula-seams'
import '../functions/logical'
import { getNameRangesInFormula, getRangesOfReference, type ReferenceTextOptions } from './reference-text'

const { resolveName } = formulaSeams
afterEach(() => registerFormulaSeams({ resolveName }))

/**
 * Returns a sheet with 1 in A1 and 2 in B1. The second sheet has a comma in its name, so a list
 * that is split without regard to quotes would break.
 */
function makeSheets() {
  const sheet = sheetOf([[1, 2]])
  sheetOf([], sheet.workbook).name = 'A,B'
  registerFormulaSeams({
    resolveName: name => {
      const text = { area: 'A1:B2', elsewhere: "'A,B'!C3" }[name]
      return text === undefined ? undefined : formulaOf(text, sheet).formula.calculate()
    },
  })
  return sheet
}

// With isFormula, IF is evaluated and only the chosen branch counts. Without it, each reference in
// the text is collected, so B1 appears too. Text that can't be parsed yields no ranges.
test.each<[text: string, ranges: string[], options?: ReferenceTextOptions]>([
  ['Sheet1!$A$1:$B$2', ['Sheet1!A1:B2']],
  ["(Sheet1!A1,'A,B'!C3)", ['Sheet1!A1', 'A,B!C3']],
  ['A1,[0]!area', ['Sheet1!A1', 'Sheet1!A1:B2']],
  ['A1,area', ['Sheet1!A1'], { resolvesNames: false }],
  ["'Sheet1:A,B'!A1", ['Sheet1!A1', 'A,B!A1']],
  ['IF(TRUE,A1:A2,B1)', ['Sheet1!A1:A2'], { isFormula: true }],
  ['IF(TRUE,A1:A2,B1)', ['Sheet1!A1:A2', 'Sheet1!B1']],
  ['unknown,', []],
  ['1+', []],
])('the reference %s covers %j', (text, expected, options) => {
  const ranges = getRangesOfReference(text, makeSheets(), options)
  expect(ranges.map(({ sheet, rectangle }) => `${sheet.name}!${rectangle.toA1()}`)).toEqual(expected)
})

test('getNameRangesInFormula returns only ranges on the given sheet', () => {
  // Only "area" remains: "elsewhere" lies on the other sheet, "unknown" has no cells, and C5 is
  // not a name.
  const ranges = getNameRangesInFormula('area+elsewhere+unknown+C5', makeSheets())
  expect(ranges.map(({ rectangle }) => rectangle.toA1())).toEqual(['A1:B2'])
  expect(getNameRangesInFormula('', makeSheets())).toEqual([])
})

test('formula texts, array constants and operands can be evaluated outside of cells', () => {
  expect(calculateFormulaText('A1+B1*2', makeSheets())).toMatchObject({ text: '5', value: { value: 5 } })
  expect(calculateFormulaText('1+', makeSheets())).toBeUndefined()
  // The outer braces and blanks are optional, and both separators give the same flat list of
  // values.
  for (const text of ['1,"a",TRUE', '{1,"a",TRUE}', ' {1;"a";TRUE} ']) {
    expect(readArrayConstant(text)!.map(({ value }) => value)).toEqual([1, 'a', true])
  }
  expect(['A1', '1,', '{1}+1', ''].map(text => readArrayConstant(text))).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
  ])
  expect([5, 'x', '5%', false].map(value => readOperandValue(value).value)).toEqual([5, 'x', 0.05, false])
})
