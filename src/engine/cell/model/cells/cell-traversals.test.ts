/*
 * Checks which positions the traversals of a sheet visit, in which order and with which counts of
 * skipped rows, and what is stored when a callback changes a cell or throws. Test data is written
 * with `sheetOf` and `change`, which themselves use a traversal, so a test writes and reads by the
 * same path. One accessor serves many positions, so callbacks copy out plain values instead of
 * collecting cells. Rows and columns count from 0, while addresses such as "A1" count from 1.
 */
import { expect, test } from 'vitest'
import { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../cell-rectangle'
import { SheetRow } from '../lines/rows-columns'
import { Workbook } from '../workbook'
import { Worksheet } from '../worksheet'
import type { Cell } from './cell'
import { TextRun } from './cell-access'
import { registerCellSeams } from './cell-seams'
import { CellValue, emptyValue } from './cell-value'

const bold = new CellFormat({ font: new CellFont({ bold: true }) })

/**
 * Strings are stored as they are, without being interpreted as typed text: "12" would be a text
 * here.
 */
function sheetOf(values: Readonly<Record<string, number | string>> = {}): Worksheet {
  const sheet = new Worksheet(new Workbook(), 0)
  for (const [address, value] of Object.entries(values)) {
    change(sheet, address, cell => {
      cell.value = typeof value === 'number' ? CellValue.number(value) : CellValue.text(value)
    })
  }
  return sheet
}

/**
 * If `step` returns a value, as an assignment in an arrow function does, the traversal ends. That
 * is harmless for the single cell of an address like "A3", but would leave out the rest of a
 * larger range.
 */
function change(sheet: Worksheet, address: string, step: (cell: Cell) => void): void {
  sheet.visitEveryCell(CellRectangle.fromA1(address)!, step)
}

/**
 * A boolean comes out as 0 or 1 because the number has precedence. A missing cell and one with
 * runs both give undefined.
 */
function contentOf(cell: Cell | undefined): number | string | undefined {
  return cell && (cell.number ?? cell.text)
}

/**
 * The indexes count from 0, so `hideRows(sheet, 2)` hides the row of A3.
 */
function hideRows(sheet: Worksheet, ...rows: number[]): void {
  for (const index of rows) sheet.rows.store(Object.assign(new SheetRow(index), { hidden: true }))
}

test('a cell is read as it was stored', () => {
  const sheet = sheetOf({ A1: 1.5, A2: 'text' })
  const runs = [new TextRun('a', new CellFont({ bold: true })), new TextRun('b')]
  change(sheet, 'A3', cell => (cell.value = CellValue.bool(true)))
  change(sheet, 'A4', cell => (cell.value = CellValue.error('#N/A')))
  change(sheet, 'A5', cell => (cell.value = CellValue.runs(runs)))
  change(sheet, 'A6', cell => (cell.format = bold))
  // Storing the empty value still creates a cell: A7 is read as `emptyValue`, but A8, which nobody
  // touched, as undefined.
  change(sheet, 'A7', cell => (cell.value = emptyValue))
  const values = [1, 2, 3, 4, 5, 6, 7, 8].map(row => sheet.visitCell(row - 1, 0, cell => cell?.value))
  expect(values.slice(0, 4)).toEqual([
    CellValue.number(1.5),
    CellValue.text('text'),
    CellValue.bool(true),
    CellValue.error('#N/A'),
  ])
  // `isEqual` compares the fonts of runs by their keys, so the stored runs needn't hold the same
  // font objects.
  expect(values[4]!.isEqual(CellValue.runs(runs))).toBe(true)
  expect(values.slice(5)).toEqual([emptyValue, emptyValue, undefined])
  expect(sheet.visitCell(5, 0, cell => cell?.format?.font?.bold)).toBe(true)
})

test('visiting an open cell again gives the same accessor, and inner changes are kept', () => {
  const sheet = sheetOf({ B2: 1, C2: 5 })
  sheet.visitCell(1, 1, outer => {
    sheet.visitExistingCells(wholeSheet, inner => {
      // C2 is a different cell from the open one, so the identity check applies to B2 alone.
      if (inner.column === 2) return
      expect(inner).toBe(outer)
      inner.value = CellValue.number(2)
    })
    // Set after the inner traversal has ended. Both the inner value 2 and this format must arrive
    // in the stored cell.
    outer!.format = bold
  })
  expect(sheet.visitCell(1, 1, cell => [cell?.number, cell?.format?.font?.bold])).toEqual([2, true])
  // A missing cell releases the accessor, so the cell visited before it is no longer open.
  sheet.visitPositions(new CellRectangle(0, 0, 2, 1), (cell, row, column) => {
    if (cell === undefined && row === 1) return
    // Writes B2 while the traversal is at C2, one position after it. If B2 still counted as open,
    // the nested change would get the old accessor.
    if (column === 2 && row === 1) change(sheet, 'B2', before => (before.value = CellValue.number(3)))
  })
  expect(sheet.visitCell(1, 1, contentOf)).toBe(3)
})

test('after an exception, the cells are closed and earlier changes are kept', () => {
  const sheet = sheetOf({ A1: 1 })
  // Changes the cell before it throws. The two failing visits therefore count 1 up to 3.
  const fail = (cell: Cell) => {
    cell.value = CellValue.number(cell.number! + 1)
    throw new Error('stop')
  }
  expect(() => sheet.visitEveryCell(new CellRectangle(0, 0), fail)).toThrow('stop')
  expect(() => sheet.visitCell(0, 0, cell => fail(cell!))).toThrow('stop')
  expect(sheet.workbook.openCells.find(sheet, 0, 0)).toBeUndefined()
  expect(sheet.visitCell(0, 0, contentOf)).toBe(3)
})

test('each traversal visits its positions in a fixed order, and a result ends it', () => {
  const sheet = sheetOf({ A1: 1, C1: 2, B3: 3, A5: 4 })
  hideRows(sheet, 2)
  const visited: unknown[] = []
  // The braces matter: `push` returns the new length, and any result other than undefined would
  // end the traversal after the first cell.
  const note = (cell: Cell | undefined, row: number, column: number, skipped?: number) => {
    visited.push([contentOf(cell), new CellRectangle(column, row).toA1(), skipped])
  }
  const takeVisited = () => visited.splice(0)
  sheet.visitExistingCells(wholeSheet, note)
  expect(takeVisited()).toEqual([
    [1, 'A1', 0],
    [2, 'C1', 0],
    [3, 'B3', 0],
    [4, 'A5', 0],
  ])
  sheet.visitExistingCells(wholeSheet, note, { skipHiddenRows: true })
  expect(takeVisited()).toEqual([
    [1, 'A1', 0],
    [2, 'C1', 0],
    [4, 'A5', 1],
  ])
  // The count of skipped rows starts again in each column, so C1 has 0 although A5 before it had
  // 1.
  sheet.visitExistingByColumn(wholeSheet, note, { skipHiddenRows: true })
  expect(takeVisited()).toEqual([
    [1, 'A1', 0],
    [4, 'A5', 1],
    [2, 'C1', 0],
  ])
  sheet.skipsHiddenRows = true
  // The range reaches to the end of the sheet but is cut to the used area, columns up to C and
  // rows up to 5. Row 3 is hidden, which leaves B2, C2, B4, C4, B5 and C5.
  sheet.visitPositions(new CellRectangle(1, 1, lastSheetColumn, lastSheetRow), note)
  expect(takeVisited().map(String)).toEqual([',B2,', ',C2,', ',B4,', ',C4,', ',B5,', ',C5,'])
  // Blank cells return undefined here and the walk goes on, until A5 returns 4 and ends it. The
  // blank cells passed on the way must not be stored, so there are still three columns.
  expect(sheet.visitEveryCell(wholeSheet, (cell, row) => (row === 4 ? cell.number : undefined))).toBe(4)
  expect(sheet.cellColumnCount).toBe(3)
})

test('rows are visited before their cells, and changes of a row are stored', () => {
  const sheet = sheetOf({ A1: 1, A4: 2 })
  hideRows(sheet, 1)
  sheet.rows.store(new SheetRow(3))
  sheet.rows.store(new SheetRow(6))
  const visited: unknown[] = []
  sheet.visitExistingCells(wholeSheet, cell => void visited.push(cell.number), {
    skipHiddenRows: true,
    // Row 1 has a record too, but it is hidden and so never gets here; its height stays undefined.
    // Row 6 has no cells and is visited for its record alone.
    visitRow(row, skipped) {
      visited.push(`row ${row.index}, ${skipped} skipped`)
      row.height = 20
    },
  })
  expect(visited).toEqual([1, 'row 3, 1 skipped', 2, 'row 6, 1 skipped'])
  expect([1, 3, 6].map(row => sheet.rows.load(row)?.height)).toEqual([undefined, 20, 20])
})

test('a traversal that skips hidden rows finds the cells of columns that begin or end in these rows', () => {
  // Columns A and D begin in row 3, which is hidden. Their later cells A9 and D5 must still be
  // found.
  const sheet = sheetOf({ C1: 1, D3: 2, A3: 3, D5: 4, B8: 5, A9: 6, C9: 7 })
  hideRows(sheet, 2, 3)
  const visited: unknown[] = []
  const walk = { skipHiddenRows: true }
  sheet.visitExistingCells(wholeSheet, cell => void visited.push(cell.number), walk)
  expect(visited).toEqual([1, 4, 5, 6, 7])
})

test('a new cell gets the format of its row, otherwise of its column, otherwise of all columns', () => {
  const sheet = sheetOf()
  const fontOfSize = (size: number) => new CellFormat({ font: new CellFont({ size }) })
  const formatted = (size: number) => Object.assign(new SheetRow(1), { format: fontOfSize(size) })
  sheet.rows.store(formatted(1))
  sheet.getColumn(2).format = fontOfSize(2)
  sheet.allColumns.format = fontOfSize(3)
  const sizes: unknown[] = []
  // Row 1 has a format, which wins in both columns and gives 1, 1. Row 2 has none, so column 2
  // gives 2 and column 3 falls back to the 3 of all columns.
  sheet.visitEveryCell(new CellRectangle(2, 1, 3, 2), cell => void sizes.push(cell.format?.font?.size))
  expect(sizes).toEqual([1, 1, 2, 3])
  expect(sheet.cellColumnCount).toBe(0)
})

test('the contents of a withheld cell are hidden, but kept when its format changes', () => {
  const sheet = sheetOf({ A1: 7 })
  // From here on every cell counts as withheld. The format is set while the contents are hidden,
  // and must not overwrite the stored 7 with nothing.
  registerCellSeams({ isCellWithheld: () => true })
  sheet.visitCell(0, 0, cell => {
    expect(contentOf(cell)).toBeUndefined()
    cell!.format = bold
  })
  registerCellSeams({ isCellWithheld: () => false })
  expect(sheet.visitCell(0, 0, cell => [cell?.number, cell?.format?.font?.bold])).toEqual([7, true])
})
