/*
 * Types text into small workbooks and compares what the cells show after each step, and after undo
 * and redo. The steps of a test build on one another, so their order matters. The formulas call
 * the small SUM registered up front, which has to exist before a workbook is built.
 */
import { beforeAll, expect, test } from 'vitest'
import { CellRectangle } from '../model/cell-rectangle'
import { setTypedText } from '../model/cells/cell-values'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import type { Workbook } from '../model/workbook'
import { isArea } from './function-arguments'
import { registerFunctions } from './function-registry'
import { NumberOperand } from './value-operands'

beforeAll(() =>
  registerFunctions('Mathematical', [
    {
      name: 'SUM',
      minArguments: 1,
      maxArguments: 255,
      argumentKinds: ['array'],
      evaluate(args) {
        // An area gives its values that are not empty, a reference to one cell gives one, and an
        // operand without `getValue` adds nothing.
        const values = args.flatMap(arg => (isArea(arg) ? arg.getValues() : 'getValue' in arg ? [arg.getValue()] : []))
        return new NumberOperand(
          values.reduce((sum, value) => sum + (typeof value.value === 'number' ? value.value : 0), 0),
        )
      },
    },
  ]),
)

function type(workbook: Workbook, address: string, text: string, sheet = workbook.sheets[0]!): void {
  const { r1, c1 } = CellRectangle.fromA1(address)!
  // One action per typed text, so one undo takes back exactly one call.
  workbook.history.runAction(0, () => sheet.changeCell(r1, c1, cell => setTypedText(cell, text)))
}

/** What the cells hold, row by row. */
function show(workbook: Workbook, range: string, sheet = workbook.sheets[0]!): string {
  const found: unknown[] = []
  sheet.visitPositions(CellRectangle.fromA1(range)!, cell => void found.push(cell?.number ?? cell?.text))
  // An empty cell is joined as empty text, so only its separator shows.
  return found.join(' ')
}

test('a chain is calculated in one go, and undone', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =A1*2 | =B1+1 | =SUM(A1:C1)'] })
  const before = describeWorkbook(workbook)
  type(workbook, 'A1', '5')
  expect(show(workbook, 'A1:D1')).toBe('5 10 11 26')
  // Overwrites the formula in B1: C1 becomes 1+1 and D1 5+1+2.
  type(workbook, 'B1', '1')
  expect(show(workbook, 'A1:D1')).toBe('5 1 2 8')
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  workbook.history.redo()
  expect(show(workbook, 'A1:D1')).toBe('5 10 11 26')
})

test('results spill over free cells, and take them when they become free', () => {
  const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
  type(workbook, 'C1', '=A1:A3*2')
  expect(show(workbook, 'C1:C3')).toBe('2 4 6')
  type(workbook, 'C2', 'x')
  expect(show(workbook, 'C1:C3')).toBe('#SPILL! x ')
  // C3 is empty while the spill is blocked, so D1 is 1 until C2 is free and C3 holds 6 again.
  type(workbook, 'D1', '=C3+1')
  type(workbook, 'C2', '')
  expect(show(workbook, 'C1:D3')).toBe('2 7 4  6 ')
  // C3 only shows a result of C1, so emptying it changes nothing.
  type(workbook, 'C3', '')
  expect(show(workbook, 'C1:C3')).toBe('2 4 6')
  type(workbook, 'C1', '')
  expect(show(workbook, 'C1:D3')).toBe(' 1    ')
  workbook.history.undo()
  expect(show(workbook, 'C1:C3')).toBe('2 4 6')
})

test('formulas that read themselves keep their values, or settle with iteration', () => {
  const workbook = testWorkbook()
  type(workbook, 'A1', '=B1/2+1')
  type(workbook, 'B1', '=A1')
  // A1 was calculated while B1 was still empty, 0/2+1.
  expect(show(workbook, 'A1:B1')).toBe('1 0')
  workbook.dependencyGraph.iteration = { iterative: true, maximumIterations: 100, maximumChange: 0.001 }
  // No formula reads C1, but the edit starts a calculation with iteration. Both cells approach 2,
  // where x = x/2+1.
  type(workbook, 'C1', '1')
  const [a, b] = show(workbook, 'A1:B1').split(' ').map(Number)
  expect([Math.abs(a! - 2) < 0.002, Math.abs(b! - 2) < 0.002]).toEqual([true, true])
})

test('names', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | 2 | =Total+1'] })
  expect(show(workbook, 'C1')).toBe('#NAME?')
  const { names } = workbook.dependencyGraph
  const name = names.edit(undefined, {
    name: 'Total',
    reference: 'SUM(Sheet1!$A$1:$B$1)',
    sheetId: undefined,
    isTable: false,
  })!
  expect(show(workbook, 'C1')).toBe('4')
  type(workbook, 'A1', '5')
  expect(show(workbook, 'C1')).toBe('8')
  // Renaming rewrites the formulas that use the name, and undo restores their text.
  names.edit(name, { name: 'Sum', reference: name.reference, sheetId: undefined, isTable: false })
  expect(workbook.sheets[0]!.visitCell(0, 2, cell => cell?.formula?.text)).toBe('Sum+1')
  workbook.history.undo()
  expect(workbook.sheets[0]!.visitCell(0, 2, cell => cell?.formula?.text)).toBe('Total+1')
})
