/*
 * Checks the arrows that TraceDependents keeps for a sheet, in a workbook whose second sheet also
 * reads A1 of the first. The helper sets the active cell before each trace, collects error ids and
 * turns the arrows into sorted text. Sheet changes are passed to the trace by hand, so the tests
 * decide their order.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { testWorkbook } from '../../model/workbook.test-model'
import { TraceDependents } from './trace-dependents'

function traced(rows: readonly string[]) {
  const workbook = testWorkbook({ Sheet1: rows, Data: ['=Sheet1!A1'] })
  const [sheet] = workbook.sheets as [(typeof workbook.sheets)[0]]
  let active = 'A1'
  const errors: number[] = []
  workbook.eventBus.handle('zyl_onError', id => void errors.push(id))
  const positionOf = (address: string) => {
    const { r1: row, c1: column } = CellRectangle.fromA1(address)!
    return { row, column }
  }
  const trace = new TraceDependents(sheet, {
    documentTitle: 'Budget',
    getActiveCell: () => positionOf(active),
    // Points are plain cell indexes, so an arrow that starts at B1 is written as "1,0".
    getCellPoint: (row, column) => ({ x: column, y: row }),
  })
  /** Returns each arrow as text: "A1:A2>B1" between cells, "1,0>[Book]Sheet!A1" for one to cells outside the sheet. */
  const arrows = () =>
    trace.arrows
      .map(arrow => {
        if ('entries' in arrow) return `${arrow.from.x},${arrow.from.y}>${arrow.entries.map(({ path }) => path).join()}`
        return [arrow.from, arrow.to].map(({ cell, area }) => (area ?? cell).toA1()).join('>')
      })
      .sort()
  return {
    trace,
    errors,
    arrows,
    precedents(address: string) {
      active = address
      trace.tracePrecedents()
    },
    dependents(address: string) {
      active = address
      trace.traceDependents()
    },
    type: (address: string, text: string) => {
      const { row, column } = positionOf(address)
      workbook.history.runAction(0, () => sheet.changeCell(row, column, cell => setTypedText(cell, text)))
    },
  }
}

test('Tracing precedents adds arrows from all cells that a formula reads, and lists the ones outside the sheet', () => {
  // Both references outside the sheet share one arrow with two entries, and A1 gets no arrow of
  // its own beside A1:A2.
  const { precedents, arrows, errors } = traced(['1 | =SWITCH(A1,A1:A2,Data!B2,[1]Sheet2!A1:B2) | text'])
  precedents('B1')
  expect(arrows()).toEqual(['1,0>[Budget]Data!B2,[]Sheet2!A1:B2', 'A1:A2>B1'])
  // C1 holds text, so the trace reports an error and the two arrows of B1 stay.
  precedents('C1')
  expect([errors, arrows().length]).toEqual([[320], 2])
})

test('Tracing dependents adds arrows to all readers of a cell, which follow edits and disappear when cells move', () => {
  const { dependents, type, arrows, trace, errors } = traced(['1 | =A1+1 | =B1', '2'])
  dependents('A1')
  // C1 reads A1 only through B1, so a single trace doesn't reach it.
  expect(arrows()).toEqual(['0,0>[Budget]Data!A1', 'A1>B1'])
  // B1 no longer reads A1, so its arrow must go without a new trace, while the one to Data stays.
  type('B1', '=A2')
  trace.onSheetChange({ kind: 'cell', row: 0, column: 0 })
  expect(arrows()).toEqual(['0,0>[Budget]Data!A1'])
  // Moved cells leave the arrows alone until the end of the group of changes is reported.
  trace.onSheetChange({ kind: 'manyCells', isBeginning: true })
  trace.onSheetChange({ kind: 'cellsMoved' })
  expect(trace.isEmpty).toBe(false)
  trace.onSheetChange({ kind: 'manyCells', isBeginning: false, range: CellRectangle.fromA1('A1:B2')! })
  trace.onSheetChange({ kind: 'cellsMoved' })
  expect([trace.isEmpty, arrows()]).toEqual([true, []])
  // No formula reads C1.
  dependents('C1')
  expect(errors).toEqual([320])
})
