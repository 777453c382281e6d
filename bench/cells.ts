/*
 * Measures how fast a sheet writes, reads and moves large numbers of cells, and then what typing
 * and bold text cost with their undo. The first part runs twice on new workbooks, so the second
 * round shows the speed of warm code. The second part uses one workbook whose history links the
 * steps: each undo or redo acts on what the step before has left.
 */
import { DefaultStyles } from '../src/engine/cell/format/style-cache'
import { CellRectangle, lastSheetRow } from '../src/engine/cell/model/cell-rectangle'
import { setCellFont } from '../src/engine/cell/model/cells/cell-fonts'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'

function measure(what: string, count: number, step: () => void): void {
  const start = performance.now()
  step()
  const time = performance.now() - start
  // Cells per millisecond, divided by 1000, are millions per second: 1,000,000 cells in 50 ms give
  // 20.00.
  console.log(
    `${what.padEnd(48)} ${time.toFixed(0).padStart(6)} ms ${(count / time / 1000).toFixed(2).padStart(8)} million a second`,
  )
}

function usedBytes(): number {
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  return heapUsed + arrayBuffers
}

const rows = lastSheetRow + 1
const column = new CellRectangle(0, 0, 0, lastSheetRow)
/**
 * Starts at column 1, so the full column of numbers in column 0 stays as it is.
 */
const block = new CellRectangle(1, 0, 10, 99_999)

for (let round = 0; round < 2; round++) {
  const { activeSheet: sheet } = testWorkbook()
  if (!sheet) break
  const before = usedBytes()
  measure('a full column of numbers is written', rows, () => {
    sheet.visitEveryCell(column, (cell, row) => {
      cell.value = CellValue.number(row)
    })
  })
  // Printed only for the first round, since in the second one the garbage of the earlier workbook
  // could be collected in between and distort the difference.
  if (round === 0) console.log(`${((usedBytes() - before) / rows).toFixed(1)} bytes a cell`)
  // All reading steps add to this sum, and the check at the end uses it, so the reads cannot be
  // dropped as work without a result.
  let sum = 0
  measure('a full column of numbers is read', rows, () => {
    sheet.visitExistingCells(column, cell => {
      sum += cell.number!
    })
  })
  measure('a million cells in ten columns are written', 1_000_000, () => {
    sheet.visitEveryCell(block, (cell, row) => {
      cell.value = CellValue.number(row)
    })
  })
  measure('a million cells are read row by row', 1_000_000, () => {
    sheet.visitExistingCells(block, cell => {
      sum += cell.number!
    })
  })
  measure('a million cells are read column by column', 1_000_000, () => {
    sheet.visitExistingByColumn(block, cell => {
      sum += cell.number!
    })
  })
  measure('a million cells are read one by one', 1_000_000, () => {
    for (let row = 0; row < 100_000; row++) {
      // The block was filled above, so a cell exists at each of these places.
      for (let c = 1; c <= 10; c++) sum += sheet.visitCell(row, c, cell => cell!.number!)
    }
  })
  measure('a row is inserted above two million cells', 2_000_000, () => {
    // Works on the stores of the columns directly, so the time is that of moving the cells alone.
    // Columns without a store are skipped.
    for (const store of sheet.cellColumns) store?.insertRows(0, 1)
  })
  if (sum === 0) throw new Error('Nothing was read')
}

const { activeSheet: sheet, history } = testWorkbook()
const cells = new CellRectangle(0, 0, 9, 9_999)
/**
 * The default font is shared, so it is copied before it becomes bold.
 */
const bold = DefaultStyles.font.copy()
bold.bold = true
measure('100,000 values are typed', 100_000, () => {
  // One action encloses all 100,000 cells, so a single undo takes all of them back.
  history.runAction(0, () => sheet!.visitEveryCell(cells, (cell, row) => void setTypedText(cell, String(row))))
})
measure('undo of the typed values', 100_000, () => history.undo())
// Brings the typed values back, so the cells that become bold next have contents again.
measure('redo of the typed values', 100_000, () => history.redo())
measure('100,000 cells become bold', 100_000, () => {
  history.runAction(0, () => sheet!.visitEveryCell(cells, cell => setCellFont(cell, bold)))
})
measure('undo of the bold text', 100_000, () => history.undo())
