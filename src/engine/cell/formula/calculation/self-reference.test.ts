/*
 * Checks which formulas get isCalculatedAlways because they read their own cell, and which count
 * as a single call for a position. Each case parses a formula in a small sheet, so branches and
 * criteria are judged with the values of that sheet.
 */
import { afterEach, expect, test } from 'vitest'
import { formulaOf, sheetOf } from '../formula.test-model'
import { formulaSeams, registerFormulaSeams } from '../formula-seams'
import '../functions/logical'
import { isSinglePositionCall } from './self-reference'

const { resolveName } = formulaSeams
// One test replaces resolveName for the whole module, so the function kept at load time is put
// back after each test.
afterEach(() => registerFormulaSeams({ resolveName }))

/**
 *     A    B      C
 * 1   1    x      10
 * 2   2    y      20
 */
const makeSheet = () =>
  sheetOf([
    [1, 'x', 10],
    [2, 'y', 20],
  ])

// In the SUMIFS rows, C2 counts as read only if row 2 meets both criteria: B2 is "y", but A2 is 2,
// which passes ">1" and fails ">2".
test.each([
  // The formula's cell, the formula, and whether it reads its own cell
  ['A1', 'SUM(A1:A3)', true],
  ['A1', 'A1', true],
  ['A1', "SUM('Sheet1:Sheet2'!A1)", true],
  ['A1', 'Sheet2!A1', false],
  ['A1', 'B1+C1', false],
  // Functions that read a position and not a value
  ['A1', 'ROW(A1)+COLUMNS(A1:C1)', false],
  ['A1', 'ROW(A1)+A1', true],
  ['A1', 'CELL("address",A1)', false],
  ['A1', 'CELL("contents",A1)', true],
  // Only the chosen branch matters
  ['A1', 'IF(TRUE,B1,A1)', false],
  ['A1', 'IF(FALSE,B1,A1)', true],
  ['A1', 'IF(A2=2,SUM(B1),SUM(A1))', false],
  ['A1', 'IF(A2=3,SUM(B1),SUM(A1))', true],
  ['A1', 'IF(A1,1,2)', true],
  ['A1', 'IF(FALSE,A1)', false],
  ['A1', 'IF(TRUE,IF(FALSE,A1,B1),A1)', false],
  ['A1', 'IF(IF(A2=2,TRUE,FALSE),IF(B1="x",B1,A1),A1)', false],
  ['A1', 'IF(IF(A2=2,TRUE,FALSE),IF(B1="y",B1,A1),B1)', true],
  ['A1', 'SWITCH(2,1,A1,2,B1)', false],
  ['A1', 'SWITCH(A2,1,B1,2,A1)', true],
  ['A1', 'SWITCH(3,1,B1,A1)', true],
  // Only rows that meet the criteria matter
  ['C2', 'SUMIF(B1:B2,"x",C1:C2)', false],
  ['C2', 'SUMIF(B1:B2,"y",C1:C2)', true],
  ['C2', 'SUMIFS(C:C,B:B,"y",A:A,">2")', false],
  ['C2', 'SUMIFS(C:C,B:B,"y",A:A,">1")', true],
  ['C2', 'COUNTIF(C1:C2,5)', true],
  ['C2', 'COUNTIF(B1:B2,C2)', true],
])('in %s, %s reads its own cell: %s', (cell, text, expected) => {
  const sheet = makeSheet()
  // Rows that name Sheet2 need a second sheet in the workbook before their formula is parsed.
  sheetOf([], sheet.workbook)
  expect(formulaOf(text, sheet, { cell }).formula.isCalculatedAlways).toBe(expected)
})

test('Names are resolved to find references to the own cell, except while a document is read', () => {
  // Every name now leads to A1, so "total" reads its own cell in A1 but not in B1.
  registerFormulaSeams({ resolveName: (_name, sheet) => formulaOf('A1', sheet).formula.calculate() })
  const { formula } = formulaOf('total', makeSheet(), { cell: 'A1' })
  expect(formula.isCalculatedAlways).toBe(true)
  expect(formulaOf('total', makeSheet(), { cell: 'B1' }).formula.isCalculatedAlways).toBe(false)
  // The flag is cleared by hand, so it would turn true again if parsing from a file resolved the
  // name.
  formula.isCalculatedAlways = false
  formula.parse({ isFromFile: true })
  expect(formula.isCalculatedAlways).toBe(false)
})

test('Formulas that only ask for a position are recognised', () => {
  const formulas = [
    'ROW(A1)',
    '-ROW(A1)',
    'CELL("row",A1)',
    'ROW(A1)+1',
    'ROW(INDEX(A1,1))',
    'SUM(A1)',
    'CELL("Contents",A1)',
  ]
  const isPosition = (text: string) => isSinglePositionCall(formulaOf(text, sheetOf()).formula.stack)
  // The order matters: exactly the first three must pass. A leading minus is ignored, but "+1" or
  // INDEX adds a second operation, and "Contents" asks for a value in any letter case.
  expect(formulas.filter(isPosition)).toEqual(formulas.slice(0, 3))
})
