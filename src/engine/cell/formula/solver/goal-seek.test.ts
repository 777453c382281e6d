/*
 * Tests the search first on plain functions, then on workbooks, where a failed search must leave
 * the cells as they were and a successful one must be a single undo step.
 */
import { expect, test } from 'vitest'
import { setTypedText } from '../../model/cells/cell-values'
import { describeWorkbook, testWorkbook } from '../../model/workbook.test-model'
import { goalSeek, seekInput } from './goal-seek'

const settings = { maximumIterations: 100, maximumChange: 0.001 }

// The step function is flat around its start, so the search has to get past 5 to reach 10+7. The
// last two targets can't be reached: a square is never negative, and the sign is only -1, 0 or 1.
test.each([
  // start, target, result
  ['x * x', (x: number) => x * x, 0, 2, Math.SQRT2],
  ['3 * x - 6', (x: number) => 3 * x - 6, 100, 0, 2],
  ['a step', (x: number) => (x < 5 ? 1 : 10 + x), 0, 17, 7],
  ['1 / x, which has no result for 0', (x: number) => (x === 0 ? undefined : 1 / x), 0, 4, 0.25],
  ['x * x with a negative target', (x: number) => x * x, 3, -1, undefined],
  ['a jump over the target', (x: number) => Math.sign(x - 2), 0, 0.5, undefined],
])(
  'seekInput() returns the input that leads to the target, or undefined if it finds none: %s',
  (_what, calculate, start, target, expected) => {
    const found = seekInput(calculate, start, target, settings)
    if (expected === undefined) expect(found).toBeUndefined()
    else expect(found).toBeCloseTo(expected, 2)
  },
)

test('Goal seek changes the cell in one step, or not at all if no value is found', () => {
  const workbook = testWorkbook({ Sheet1: ['3 | =A1*A1 | =B1+1 | =E1 | =D1'] })
  const [sheet] = workbook.sheets as [(typeof workbook.sheets)[0]]
  const before = describeWorkbook(workbook)
  const errors: number[] = []
  workbook.eventBus.handle('zyl_onError', id => void errors.push(id))
  const seek = (formula: string, target: number, changing: string) =>
    workbook.history.runAction(0, () => goalSeek(workbook, formula, target, changing, sheet, sheet))

  expect(seek('B1', -1, 'A1')).toEqual({ found: false, value: undefined })
  // A1 holds no formula to aim at, and C1 holds a formula, so it can't be the changing cell. Both
  // calls run before `errors` is compared, and the failed search above has added no error.
  expect([seek('A1', 2, 'A1').found, seek('B1', 2, 'C1').found, errors]).toEqual([false, false, [321, 322]])
  expect([describeWorkbook(workbook), workbook.history.points.length]).toEqual([before, 0])

  // Starts from 3 in A1 and ends near the square root of 2, so C1 follows with about 2+1.
  const { found, value } = seek('$B$1', 2, 'A1')
  expect([found, value!.toFixed(3)]).toEqual([true, '1.414'])
  expect(sheet.visitCell(0, 2, cell => cell?.number)).toBeCloseTo(3, 2)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('Circular references get their values back if goal seek finds no value', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =C1/2+A1 | =B1/2 | =B1*0+1'] })
  workbook.dependencyGraph.iteration = { iterative: true, maximumIterations: 20, maximumChange: 0.001 }
  workbook.history.runAction(0, () => workbook.sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, '2')))
  const before = describeWorkbook(workbook)
  const [sheet] = workbook.sheets as [(typeof workbook.sheets)[0]]
  // D1 is 1 for whatever input, so 5 is never reached. The inputs tried also move B1 and C1, which
  // read each other, and iterating again need not end at exactly the same values.
  expect(goalSeek(workbook, 'D1', 5, 'A1', sheet, sheet).found).toBe(false)
  expect(describeWorkbook(workbook)).toBe(before)
})
