/*
 * Types formulas into small workbooks and compares the values, formats and events that follow.
 * Texts go in through `type`, which makes one undoable action of them, and values are read back
 * through `show`. Where undo and redo matter, snapshots from `describeWorkbook` also reveal
 * differences outside the shown cells. The topics range from chains of formulas, spilled results
 * and circular references to asynchronous functions, time limits and the formats that formulas
 * pass on.
 */
import { beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { platform } from '../../../common/base/platform'
import { CellNumberFormat } from '../../format/cell-format'
import { formatProperties } from '../../format/style-manager'
import { mergeCells, unmergeCells } from '../../model/range/range-merge'
import { CellRectangle } from '../../model/cell-rectangle'
import { setFormatPart } from '../../model/cells/cell-changes'
import { attachFormula } from '../../model/cells/cell-formula'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import { CellValue } from '../../model/cells/cell-value'
import { setTypedText } from '../../model/cells/cell-values'
import { removeColumns } from '../../model/structure/insert-delete'
import { describeWorkbook, testWorkbook } from '../../model/workbook.test-model'
import type { Workbook } from '../../model/workbook'
import { singleValue } from '../function-arguments'
import type { FunctionDeclaration } from '../formula-function'
import { registerFunctions } from '../function-registry'
import { ParsedFormula } from '../parsed-formula'
import { registerMissingFunctions } from '../missing-functions.test-model'
import { NumberOperand } from '../value-operands'

beforeAll(registerMissingFunctions)

/** Types the texts into their cells in one action. The results are false for texts that were refused. */
function type(workbook: Workbook, texts: Readonly<Record<string, string>>, arrayRange?: string): boolean[] {
  // With a range, all texts of the call are entered as parts of one array formula over it. Without
  // one, each text stands for itself.
  const entry = arrayRange === undefined ? {} : { arrayRange: CellRectangle.fromA1(arrayRange)! }
  return workbook.history.runAction(0, () =>
    Object.entries(texts).map(([address, text]) => {
      const { r1, c1 } = CellRectangle.fromA1(address)!
      return workbook.sheets[0]!.changeCell(r1, c1, cell => setTypedText(cell, text, entry))
    }),
  )
}

/** Returns the values of the cells, row by row. */
function show(workbook: Workbook, range: string): string {
  const found: unknown[] = []
  // `??` keeps a number 0, and `join` turns undefined into an empty text. An empty position that
  // is visited thus still leaves its space: an error, x and nothing give '#SPILL! x '.
  workbook.sheets[0]!.visitPositions(CellRectangle.fromA1(range)!, cell => void found.push(cell?.number ?? cell?.text))
  return found.join(' ')
}

test('A chain of formulas is calculated at once, also by undo and redo', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | =A1*2 | =B1+1 | =SUM(A1:C1)'] })
  const before = describeWorkbook(workbook)
  type(workbook, { A1: '5' })
  expect(show(workbook, 'A1:D1')).toBe('5 10 11 26')
  type(workbook, { B1: '1' })
  expect(show(workbook, 'A1:D1')).toBe('5 1 2 8')
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  workbook.history.redo()
  expect(show(workbook, 'A1:D1')).toBe('5 10 11 26')
})

test('The view is informed of all cells with new values, and nothing is calculated while recalculation is locked', () => {
  // B1 spills 2 and 3 over B1:B2, and C1 follows B1. D1 reads the unrelated C9, so it must not
  // appear among the cells reported later.
  const workbook = testWorkbook({ Sheet1: ['1 | =A1:A2+1 | =B1 | =C9', '2'] })
  const heard: string[] = []
  workbook.eventBus.handle('cleanCellCache', (_sheetId, ranges) => {
    heard.push(ranges.map(range => range.toA1()).join())
  })
  const graph = workbook.dependencyGraph
  graph.lockRecalc()
  type(workbook, { A1: '5' })
  graph.recalculate(() => heard.push('done'))
  expect([show(workbook, 'B1:C2'), heard]).toEqual(['2 2 3 ', ['A1', 'done']])
  heard.length = 0
  graph.unlockRecalc(() => heard.push('done'))
  expect(show(workbook, 'B1:C2')).toBe('6 6 3 ')
  // The whole result range B1:B2 is reported although B2 keeps its 3. All ranges come in one
  // event, before the callback.
  expect(heard).toEqual(['A1,C1,B1:B2', 'done'])
})

describe('results that fill several cells', () => {
  test('spill over free cells, and over others when they become free', () => {
    const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
    const before = describeWorkbook(workbook)
    type(workbook, { C1: '=A1:A3*2' })
    expect(show(workbook, 'C1:C3')).toBe('2 4 6')
    type(workbook, { C2: 'x' })
    expect(show(workbook, 'C1:C3')).toBe('#SPILL! x ')
    // D1 reads C3 while it is empty and gets 1. Once C2 is free again, C3 is filled by the formula
    // in C1, and D1 must follow to 6 + 1 = 7.
    type(workbook, { D1: '=C3+1' })
    type(workbook, { C2: '' })
    expect(show(workbook, 'C1:D3')).toBe('2 7 4  6 ')
    // C3 holds a part of the result, not an entry of its own, so clearing it changes nothing.
    type(workbook, { C3: '' })
    expect(show(workbook, 'C1:C3')).toBe('2 4 6')
    type(workbook, { C1: '' })
    expect(show(workbook, 'C1:D3')).toBe(' 1    ')
    workbook.history.undo()
    expect(show(workbook, 'C1:D3')).toBe('2 7 4  6 ')
    while (workbook.history.undo()) continue
    expect(describeWorkbook(workbook)).toBe(before)
    while (workbook.history.redo()) continue
    expect(show(workbook, 'C1:D3')).toBe(' 1    ')
    type(workbook, { C1: '=SUMS(A1:A3)' })
    expect(show(workbook, 'C1:C3')).toBe('#NAME?  ')
  })

  test.each([['B3', 'C2'] as const, ['C2', 'B3'] as const])(
    'leave cells that two of them could fill to the upper one, if typed first in %s and then in %s',
    (...addresses) => {
      const workbook = testWorkbook({ Sheet1: ['1 | 2 | 3'] })
      // B3 would fill B3:D3 and C2 would fill C2:C4, so both want C3. C2 gets it in either order
      // of typing. A2 and A3 are empty, so C3 and C4 show 0 + 1 = 1.
      for (const address of addresses) type(workbook, { [address]: address === 'B3' ? '=A1:C1*2' : '=A1:A3+1' })
      expect(show(workbook, 'B3:C4')).toBe('#SPILL! 1  1')
      const state = describeWorkbook(workbook)
      type(workbook, { C2: '' })
      expect(show(workbook, 'B3:D3')).toBe('2 4 6')
      workbook.history.undo()
      expect(describeWorkbook(workbook)).toBe(state)
    },
  )

  test.each([false, true])('don’t fill cells on which they depend, with iteration: %s', iterative => {
    const workbook = testWorkbook({ Sheet1: ['1 | 2 | 3 | =B3'] })
    workbook.dependencyGraph.iteration = { iterative, maximumIterations: 5, maximumChange: 0.001 }
    // A2 would fill A2:C2 and so overwrite B2 and C2, which it reads. A3 would fill A3:D3, but it
    // reads D1, which in turn reads B3. The number typed into D1 below breaks only the second
    // circle, so A2 keeps its error.
    type(workbook, { A2: '=B2:D2+1', A3: '=A1:D1*2' })
    expect(show(workbook, 'A2:D3')).toBe('#SPILL!    #SPILL!   ')
    const state = describeWorkbook(workbook)
    type(workbook, { D1: '4' })
    expect(show(workbook, 'A2:D3')).toBe('#SPILL!    2 4 6 8')
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(state)
  })

  test('fill the range of an array formula, which is parsed once', () => {
    const workbook = testWorkbook({ Sheet1: ['1 | 2', '3 | 4'] })
    const before = describeWorkbook(workbook)
    type(workbook, { D1: '=A1:B2*2', E1: '=A1:B2*2', D2: '=A1:B2*2', E2: '=A1:B2*2' }, 'D1:E2')
    expect(show(workbook, 'D1:E2')).toBe('2 4 6 8')
    // The set compares formulas by identity, so one entry means that the four cells share one
    // object.
    const formulas = new Set(
      ['D1', 'E1', 'D2', 'E2'].map(address => {
        const { r1, c1 } = CellRectangle.fromA1(address)!
        return workbook.sheets[0]!.visitCell(r1, c1, cell => cell?.formula)
      }),
    )
    expect(formulas.size).toBe(1)
    const entered = describeWorkbook(workbook)
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
    workbook.history.redo()
    expect(describeWorkbook(workbook)).toBe(entered)
    type(workbook, { A1: '5' })
    expect(show(workbook, 'D1:E2')).toBe('10 4 6 8')
  })

  test('are missing if the first cell of an array formula has the text format', () => {
    const workbook = testWorkbook({ Sheet1: ['1 | 2'] })
    const code = new CellNumberFormat({ code: '@' })
    // Row 0 and column 2 are C1, the first cell of the range. Its text format turns the entry into
    // plain text, so D1 gets no result.
    workbook.sheets[0]!.changeCell(0, 2, cell => setFormatPart(cell, formatProperties.num, code))
    type(workbook, { C1: '=A1:B1*2', D1: '=A1:B1*2' }, 'C1:D1')
    expect(show(workbook, 'A1:D1')).toBe('1 2 =A1:B1*2')
    // Only the format of the first cell matters.
    workbook.sheets[0]!.changeCell(1, 3, cell => setFormatPart(cell, formatProperties.num, code))
    type(workbook, { C2: '=A1:B1*2', D2: '=A1:B1*2' }, 'C2:D2')
    expect(show(workbook, 'C2:D2')).toBe('2 4')
  })

  test('become an array formula of one cell if only a single value results', () => {
    const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
    // In C2, `A1:A3>0` has to be calculated for each cell before `AND` makes one value of it,
    // which needs an array formula: 6 + TRUE is 7. In C3, the range A1:A1 is a single cell, so an
    // ordinary formula is enough.
    type(workbook, { C1: '=SUM(A1:A3)', C2: '=SUM(A1:A3)+AND(A1:A3>0)', C3: '=IF(A1:A1>0,A3)' })
    const arrays = [0, 1, 2].map(row =>
      workbook.sheets[0]!.visitCell(row, 2, cell => cell?.formula?.array?.range.toA1()),
    )
    expect([show(workbook, 'C1:C3'), arrays]).toEqual(['6 7 3', [undefined, 'C2', undefined]])
  })

  test('don’t fill merged cells until these are unmerged', () => {
    const workbook = testWorkbook({ Sheet1: ['1'] })
    const merged = workbook.sheets[0]!.getRangeByAddress('C2:C3')!
    mergeCells(merged)
    // With A1 = 1 the result is one value, which fits into C1. With 3 it needs the merged cells as
    // well.
    type(workbook, { C1: '=SEQUENCE(A1)' })
    type(workbook, { A1: '3' })
    expect(show(workbook, 'C1:C3')).toBe('#SPILL!')
    unmergeCells(merged)
    expect(show(workbook, 'C1:C3')).toBe('1 2 3')
    workbook.history.undo()
    expect(show(workbook, 'C1:C3')).toBe('#SPILL!')
  })

  // The change to B2 and A4 affects the size of a result, its values or both. `INDEX` with 0
  // returns the whole column, 1 2 3, but with 1 only the first value, which is then repeated in
  // each row. `XLOOKUP` first finds 0 in row 2, which gives 2 0, and later 1 in row 1, which gives
  // 1 1. The formulas start in row 3, where a full column would not fit, so results for A:A have
  // to end with the last filled cell.
  test.each([
    // formula                     at first    after B2 = 1 and A4 = 4
    ['=FILTER(A1:A3,B1:B3=1)', '1 3', '1 2 3'],
    ['=SEQUENCE(B1+B2)', '1', '1 2'],
    ['=IF(B2=1,A1:A3,"none")', 'none', '1 2 3'],
    ['=INDEX(A1:A3,B2)+A1:A3*0', '1 2 3', '1 1 1'],
    ['=OFFSET(A1,0,0,B1+B2)', '1', '1 2'],
    ['=XLOOKUP(B2,B1:B3,A1:B3)', '2 0', '1 1'],
    ['=SEQUENCE(2)/(B2=1)', '#DIV/0! #DIV/0!', '1 2'],
    ['=A:A*2', '2 4 6', '2 4 6 8'],
    ['=SORT(A:A,1,-1)', '3 2 1', '4 3 2 1'],
  ])('%s gives %s, and later %s', (formula, first, later) => {
    const workbook = testWorkbook({ Sheet1: ['1 | 1', '2 | 0', '3 | 1'] })
    const shown = () => show(workbook, 'C3:D8').trim().replace(/ +/g, ' ')
    type(workbook, { C3: formula })
    expect(shown()).toBe(first)
    type(workbook, { A4: '5' })
    // Results for whole columns make the sheet longer, but this doesn't make the results longer.
    type(workbook, { B2: '1', A4: '4' })
    expect(shown()).toBe(later)
    workbook.history.undo()
    workbook.history.undo()
    expect(shown()).toBe(first)
  })
})

describe('formulas that read themselves', () => {
  test('keep their values without iteration, and settle with it', () => {
    const workbook = testWorkbook()
    type(workbook, { A1: '=B1/2+1' })
    type(workbook, { B1: '=A1' })
    expect(show(workbook, 'A1:B1')).toBe('1 0')
    workbook.dependencyGraph.iteration = { iterative: true, maximumIterations: 100, maximumChange: 0.001 }
    // Neither formula reads C1. Typing there merely starts a calculation, in which the circular
    // formulas take part again. The solution of x = x / 2 + 1 is 2, and each round halves the
    // distance to it.
    type(workbook, { C1: '1' })
    for (const value of show(workbook, 'A1:B1').split(' ').map(Number)) expect(Math.abs(value - 2)).toBeLessThan(0.002)
  })

  test.each([false, true])('get their values back after undo, with iteration: %s', iterative => {
    const workbook = testWorkbook({ Sheet1: ['1 | =A1+1 | =B1*2 | =C1'] })
    workbook.dependencyGraph.iteration = { iterative, maximumIterations: 5, maximumChange: 0.001 }
    type(workbook, { A1: '=C1/5' })
    const states = [describeWorkbook(workbook)]
    // Removes column B. The formula from C1 moves to B1 and loses its reference, and the error
    // passes on to A1 and C1, which read it.
    removeColumns(workbook.sheets[0]!, 1, 1)
    expect(show(workbook, 'A1:C1')).toBe('#REF! #REF! #REF!')
    states.push(describeWorkbook(workbook))
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(states[0])
    workbook.history.redo()
    expect(describeWorkbook(workbook)).toBe(states[1])
  })

  test('get the values of each iteration back after undo and redo', () => {
    const workbook = testWorkbook({ Sheet1: ['1'] })
    workbook.dependencyGraph.iteration = { iterative: true, maximumIterations: 3, maximumChange: 0 }
    // B1 adds A1 to itself in each of three rounds, which gives 3. With A1 = 10 it goes on from
    // there to 3 + 3 * 10 = 33. The result depends on the earlier value, so undo has to restore
    // the 3 and can't find it by calculating again.
    type(workbook, { B1: '=B1+A1' })
    type(workbook, { A1: '10' })
    expect(show(workbook, 'A1:B1')).toBe('10 33')
    const { history } = workbook
    const walk = [history.undo, history.undo, history.redo, history.redo].map(step => {
      step.call(history)
      return show(workbook, 'A1:B1')
    })
    expect(walk).toEqual(['1 3', '1', '1 3', '10 33'])
  })

  test('are calculated from the start after undo if they came from a file and were never calculated', () => {
    const workbook = testWorkbook()
    const sheet = workbook.sheets[0]!
    workbook.dependencyGraph.iteration = { iterative: true, maximumIterations: 100, maximumChange: 0.0001 }
    // Without recording, this setup leaves nothing to undo, and the undo below takes back just the
    // removal of the column.
    workbook.history.withoutRecording(() => {
      for (const [column, text] of ['C1/4', 'A1+1', 'B1*2'].entries()) {
        const formula = new ParsedFormula(text, new CellFormulaParent(sheet, 0, column), sheet)
        formula.parse({ isFromFile: true })
        sheet.changeCell(0, column, cell => {
          attachFormula(cell, formula)
          // The values 1, 2 and 3 don't solve the circle, but 1, 2 and 4 do: 4 / 4 = 1, 1 + 1 = 2
          // and 2 * 2 = 4. A final 4 in C1 thus shows that undo led to a calculation and did not
          // merely bring back the stored 3.
          cell.value = CellValue.number(column + 1)
        })
      }
    })
    workbook.dependencyGraph.buildAfterOpen()
    removeColumns(sheet, 1, 1)
    expect(show(workbook, 'A1:B1')).toBe('#REF! #REF!')
    workbook.history.undo()
    for (const [i, value] of show(workbook, 'A1:C1').split(' ').entries())
      expect(Number(value)).toBeCloseTo([1, 2, 4][i]!, 2)
  })

  test('become ordinary formulas when the circle is broken', () => {
    const workbook = testWorkbook({ Sheet1: ['=B1+1 | =A1+1 | =B1*2'] })
    type(workbook, { B1: '3' })
    expect(show(workbook, 'A1:C1')).toBe('4 3 6')
    // A1 itself is not edited here, yet it has to lose its mark when B1 stops reading it.
    expect(workbook.sheets[0]!.visitCell(0, 0, cell => cell?.formula?.isCalculatedAlways)).toBe(false)
  })

  test('are marked as circular in every state that undo and redo restore, unlike ordinary formulas', () => {
    const workbook = testWorkbook()
    const states = [describeWorkbook(workbook)]
    for (const [address, text] of [['A1', '=B1/2'] as const, ['B1', '=A1+1'] as const, ['A1', '=C1+1'] as const]) {
      type(workbook, { [address]: text })
      states.push(describeWorkbook(workbook))
    }
    // Splitting at a word gives one part more than the word occurs. Only the third state contains
    // the circle, and both of its formulas are marked.
    expect(states.map(state => state.split('always').length - 1)).toEqual([0, 0, 2, 0])
    const { history } = workbook
    // `currentIndex` has to be the index of the last action in effect, or -1 if there is none. As
    // the first state precedes all actions, the state after action n is at n + 1.
    while (history.undo()) expect(describeWorkbook(workbook)).toBe(states[history.currentIndex + 1])
    while (history.redo()) expect(describeWorkbook(workbook)).toBe(states[history.currentIndex + 1])
  })
})

test('An action ends when asynchronous functions have their results', async () => {
  const requested: unknown[] = []
  const later: FunctionDeclaration = {
    name: 'LATER',
    minArguments: 1,
    maxArguments: 1,
    evaluate([argument], { cell, sheet }) {
      const value = singleValue(argument!, cell).value
      // The value as text identifies the request. When C1 is evaluated again with its results, it
      // must find them under this key rather than ask again.
      return sheet.workbook.dependencyGraph.asyncResults.request(
        String(value),
        async () => {
          requested.push(value)
          return Number(value) * 2
        },
        result => new NumberOperand(Number(result)),
      )
    },
  }
  registerFunctions('Custom', [later])
  const workbook = testWorkbook({ Sheet1: ['1 | 2'] })
  // Listens before anything is typed, so that the end of the action can't be missed.
  const ended = new Promise<void>(resolve => workbook.eventBus.handle('zyl_onUserActionEnd', resolve))
  type(workbook, { C1: '=LATER(A1)+LATER(B1)', D1: '=LATER(C1)' })
  expect(show(workbook, 'C1:D1')).toBe('#GETTING_DATA #GETTING_DATA')
  await ended
  // C1 is 1 * 2 + 2 * 2 = 6. Only then can D1 ask for the double of 6, so the action has to last
  // through two rounds of requests.
  expect(show(workbook, 'C1:D1')).toBe('6 12')
  // D1 may also have asked with the interim error of C1, which doesn't count here. Each number may
  // be requested only once.
  expect(requested.filter(value => typeof value === 'number')).toEqual([1, 2, 6])
})

/** Replaces the clock with one that advances by `step` ms each time it is read. */
function useSlowClock(step: number): void {
  let time = 0
  // Time passes only when it is read, so a limit is reached after a certain number of reads,
  // whatever the speed of the machine.
  vi.spyOn(platform, 'elapsed').mockImplementation(() => (time += step))
  // Without this, later tests would go on with the slow clock.
  onTestFinished(() => void vi.restoreAllMocks())
}

describe('formulas that take too long', () => {
  test.each(['SUM(ROW(1:9999)*COLUMN(A:ZZ))', 'SUM(LEN(REPT("a",ROW(1:99))))', 'SUM(-ROW(A:A))', 'IRR({-9,1,1,1})'])(
    '=%s is an error when typed, and keeps the value that it has in a file',
    text => {
      useSlowClock(100)
      const workbook = testWorkbook({ Sheet1: ['7'] })
      const keptCells: string[] = []
      workbook.eventBus.handle('zyl_onFormulaKept', cell => void keptCells.push(cell))
      // `IFERROR` must not catch the exceeded time, or the cell would show 0.
      type(workbook, { A1: `=IFERROR(${text},0)` })
      expect([show(workbook, 'A1'), keptCells]).toEqual(['#NUM!', []])
      // Puts a 7 into the cell without typing, like a value that came with a file. Marking the
      // cell then forces a calculation, which again takes too long. This time the 7 has to stay,
      // and A1 is reported as kept.
      workbook.sheets[0]!.changeCell(0, 0, cell => {
        cell.value = CellValue.number(7)
      })
      workbook.dependencyGraph.markCellDirty(workbook.sheets[0]!.id, 0, 0)
      workbook.dependencyGraph.recalculate()
      expect([show(workbook, 'A1'), keptCells]).toEqual(['7', ['A1']])
    },
  )

  test('have time of their own, and formulas that read them don’t lose any', () => {
    useSlowClock(80)
    const slow = 'SUM(LEN(REPT("a",ROW(1:5))))'
    const workbook = testWorkbook({ Sheet1: ['2'] })
    // Each slow part adds the lengths 1 to 5, which is 15. C1 is 15 * 2 = 30, and B1 is 15 + 30 *
    // 15 = 465. D1 fails with three slow parts. B1 has two and would also come to three with the
    // one in C1, so the time for C1 must not count for B1.
    type(workbook, { B1: `=${slow}+SUM(C1*${slow})`, C1: `=${slow}*A1`, D1: `=${slow}+${slow}+${slow}` })
    expect(show(workbook, 'B1:D1')).toBe('465 30 #NUM!')
    type(workbook, { A1: '3' })
    expect(show(workbook, 'B1:D1')).toBe('690 45 #NUM!')
  })

  test('take less and less time if there are many', () => {
    useSlowClock(10)
    const workbook = testWorkbook({
      Sheet1: ['1', ...new Array<string>(50).fill('=SUM(LEN(REPT("a",ROW(1:999))))+A$1')],
    })
    const start = platform.elapsed()
    type(workbook, { A1: '2' })
    // For 50 formulas, 6000 ms are 120 ms each on average, or 12 reads of the clock.
    expect(platform.elapsed() - start).toBeLessThan(6000)
  })
})

test('A wrong formula doesn’t change its cell, and is reported once per action', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | 2'] })
  const before = describeWorkbook(workbook)
  const errors: number[] = []
  workbook.eventBus.handle('zyl_onError', id => void errors.push(id))
  // Two texts are refused, but only one error is reported. A lone = is accepted, so the undo below
  // has one change to take back.
  expect(type(workbook, { A1: '=1+*', B1: '=1+*', C1: '=' })).toEqual([false, false, true])
  expect(errors).toHaveLength(1)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('Missing parentheses are added to an entered formula, but not to a text', () => {
  const workbook = testWorkbook({ Sheet1: ['1 | 2'] })
  const code = new CellNumberFormat({ code: '@' })
  workbook.sheets[0]!.changeCell(0, 3, cell => setFormatPart(cell, formatProperties.num, code))
  // C1 becomes SUM((1 + 2) * 2) = 6. D1 has the text format and keeps its text as typed.
  expect(type(workbook, { C1: '=SUM((A1+B1)*2', D1: '=SUM(A1' })).toEqual([true, true])
  expect(show(workbook, 'C1:D1')).toBe('6 =SUM(A1')
})

// These cases show which formats carry over. A date plus or minus a number remains a date, but the
// difference of two dates is a plain number. A sum of times gets [h]:mm, which can show more than
// 24 hours, while an average keeps h:mm. Dates that are only compared in the condition of `IF`
// don't count. The format 0.000 of B1 is not taken over, and a product such as A1*2 gets no
// format.
test.each([
  ['=A1', '0.00%'],
  ['=SUM(A1:B1)+1', '0.00%'],
  ['=A1*2', undefined],
  ['=B1', undefined],
  ['=C1-A1', 'h:mm'],
  ['=SUM(C1:C1)', '[h]:mm'],
  ['=AVERAGE(C1:C1)', 'h:mm'],
  ['=SUBTOTAL(109,A1:B1)', '0.00%'],
  ['=SUBTOTAL(9,C1:C1)', '[h]:mm'],
  ['=SUBTOTAL(3,A1:B1)', undefined],
  ['=MOD(C1-C1,1)', 'h:mm'],
  ['=C1-C1+(C1<C1)', 'h:mm'],
  ['=MOD(D1,7)', undefined],
  ['=IF(D1>E1,C1+1-C1,C1)', 'h:mm'],
  ['=IF(D1,1,2)', undefined],
  ['=IF(OR(C1="",COUNT(C1:D1)<2),"",C1-C1)', 'h:mm'],
  ['=IF(C1*24>8,C1*24,C1)', undefined],
  ['=IFERROR(+C1-C1,"")', 'h:mm'],
  ['=C1+B1/24', 'h:mm'],
  ['=C1+C1*24', undefined],
  ['=SUM(F1,C1)', '[h]:mm:ss.00'],
  ['=SUMIF(B1:B1,2,C1:C1)', '[h]:mm'],
  ['=AVERAGEIF(A1:A1,">0")', '0.00%'],
  ['=MAX(D1:E1)', 'm/d/yyyy'],
  ['=(E1-7)', 'm/d/yyyy'],
  ['=E1-D1', undefined],
  ['=MAX(D1:E1)-MIN(D1:E1)+1', undefined],
  ['=E1-D1+D1', 'm/d/yyyy'],
  ['=TODAY()+7', 'm/d/yyyy'],
  ['=TODAY()-D1', undefined],
  ['=YEAR(E1)-YEAR(D1)', undefined],
])('The formula %s gives a cell without a format the format %s', (formula, expected) => {
  const workbook = testWorkbook({ Sheet1: ['1 | 2 | 3 | 46027 | 46029 | 0'] })
  const sheet = workbook.sheets[0]!
  for (const [column, code] of ['0.00%', '0.000', 'h:mm', 'm/d/yyyy', 'm/d/yyyy', 'mm:ss.00'].entries()) {
    sheet.changeCell(0, column, cell => setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code })))
  }
  type(workbook, { A2: formula })
  // Each `?.` turns a missing part into undefined, which the table expects for formulas that pass
  // no format on.
  expect(sheet.visitCell(1, 0, cell => cell?.format?.num?.code)).toBe(expected)
})

// The workbook has no Sheet9. The rows 1 to 1048576 include the formula's own cell, so it reads
// itself and shows 0. The two ranges separated by a space have no cell in common. The product
// exceeds the largest double, which is about 1.8E308.
test.each([
  ['=Sheet9!A1', '#REF!'],
  ['=SUM(1:1048576)', '0'],
  ['=A1:B2 C3:D4', '#NULL!'],
  [`=1E308*10`, '#NUM!'],
])('%s gives %s', (formula, value) => {
  const workbook = testWorkbook({ Sheet1: [`${formula} | =A1`] })
  expect(show(workbook, 'A1')).toBe(value)
})
