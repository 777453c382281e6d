import { describe, expect, test } from 'vitest'
import '../model/registrations'
import { evaluateStack } from './evaluate-formula'
import { argumentKind, type FunctionDeclaration } from './formula-function'
import { formulaOf, sheetOf } from './formula.test-model'
import { FunctionGroups } from './function-registry'
import { type Operand, OperandType } from './operand-types'
import { canGiveSeveral } from './several-values'

const sheet = sheetOf([
  [1, 2, 3],
  [2, 3, 5],
  [3, 5, 9],
])

const isSeveral = (result: Operand): boolean =>
  result.type === OperandType.Array
    ? result.rowCount * result.columnCount > 1
    : 'range' in result && !result.range.isOneCell()

/**
 * Returns calls with an area at each position in turn. The other arguments are areas if the function expects them,
 * otherwise 1.
 */
function callsOf(declaration: FunctionDeclaration): string[] {
  const { name, minArguments, maxArguments } = declaration
  const calls: string[] = []
  for (let count = minArguments; count <= Math.min(maxArguments, minArguments + 3); count++) {
    const usual = Array.from({ length: count }, (_argument, i): string =>
      ['array', 'reference'].includes(argumentKind(declaration, i)) ? 'A1:A3' : '1',
    )
    for (let index = 0; index < count; index++) {
      for (const area of ['A1:A3', 'A1:C3']) calls.push(`${name}(${usual.with(index, area).join()})`)
    }
  }
  return calls
}

test('Whether a function returns several values is known without calculating it', () => {
  const missed: string[] = []
  const wronglyExpected: string[] = []
  for (const declaration of [...FunctionGroups.values()].flat()) {
    for (const call of callsOf(declaration)) {
      const { formula, result } = formulaOf(call, sheet)
      if (!result.isFormula) continue
      const value = evaluateStack(formula.stack, { cell: formula.cell, sheet, isArrayFormula: true })
      const isExpected = canGiveSeveral(formula.stack)
      if (isSeveral(value) && !isExpected) missed.push(call)
      // A result that depends on values may be a single one now and several ones after a change.
      const depends = declaration.givesSeveral ?? declaration.needsNextArgument ?? value.type === OperandType.Error
      if (isExpected && !isSeveral(value) && !depends) wronglyExpected.push(call)
    }
  }
  // INDEX(A1:C3,1) returns a whole row because its column number is missing. This is not known in advance.
  expect([missed, wronglyExpected]).toEqual([['INDEX(A1:C3,1)'], []])
})

describe('formulas that can return several values', () => {
  test.each([
    ['A1*2+SUM(A1:A3)', false],
    ['A1:A3*2', true],
    ['B1:INDEX(B1:B3,A1)', true],
    ['IF(A1=7,A1:A3,"none")', true],
    ['SUM(IF(A1:A3>1,A1:A3))', false],
    ['XLOOKUP(2,A1:A3,B1:B3)', false],
    ['XLOOKUP(2,A1:A3,A1:C3)', true],
    ['XLOOKUP(2,A1:A3,XLOOKUP(3,A1:C1,A1:C3))', false],
    ['OFFSET(A1,1,1)', false],
    ['OFFSET(A1,1,1,,A1)', true],
    ['VLOOKUP(A1,A1:C3,2,FALSE)', false],
  ])('include %s: %s', (text, isExpected) => {
    expect(canGiveSeveral(formulaOf(text, sheet).formula.stack)).toBe(isExpected)
  })
})
