/*
 * Records 100,000 cell changes as one undo step, then undoes and redoes them, and prints the times
 * and the memory for each change. Everything runs twice in the same process, with a new workbook
 * each time, so the second round shows the speed of warmed-up code. Recording only describes the
 * changes to the history and writes no cell itself.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue, CellValueData } from '../src/engine/cell/model/cells/cell-value'
import { ZylCH } from '../src/engine/cell/model/history/change-kinds'
import { CellChangeData } from '../src/engine/cell/model/history/undo-data'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'

/** Number of changed cells, as when a user pastes a table. */
const count = 100_000
const columns = 10

function measure(what: string, step: () => void): void {
  const start = performance.now()
  step()
  console.log(`${what.padEnd(44)} ${((performance.now() - start) / 1000).toFixed(3).padStart(8)} s`)
}

// The flag has to be set before the new context is created, because V8 only adds `gc` to contexts
// made afterwards.
setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')

function memory(): number {
  collectGarbage()
  // Array buffers lie outside the heap of V8, so they are added.
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  return heapUsed + arrayBuffers
}

for (const round of ['cold', 'warm']) {
  const workbook = testWorkbook()
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  // The values exist before the first look at the memory, so they don't count as memory of the
  // changes.
  const values = Array.from({ length: count }, (_, i) => new CellValueData(CellValue.number(i + 0.5)))
  const before = memory()
  measure(`100,000 cell changes recorded, ${round}`, () =>
    history.runAction(0, () => {
      for (let i = 0; i < count; i++) {
        const row = Math.floor(i / columns)
        const column = i % columns
        const data = new CellChangeData(row, column, undefined, values[i])
        // The rectangle takes the column first, the change data the row.
        history.addChange(ZylCH.Cell.ValueChanged, sheet.id, new CellRectangle(column, row), data)
      }
    }),
  )
  console.log(
    `${'memory of each of these changes'.padEnd(44)} ${((memory() - before) / count).toFixed(0).padStart(8)} bytes`,
  )
  workbook.dependencyGraph.lockRecalc()
  measure('undo of them, without calculation', () => history.undo())
  measure('redo of them, without calculation', () => history.redo())
}
