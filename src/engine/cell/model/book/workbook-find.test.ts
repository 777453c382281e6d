/*
 * Runs repeated searches over a small workbook with one hidden sheet, with a simple search of
 * single sheets plugged into the seams. The searches build on the active sheet, active cells and
 * search state that earlier ones left, so the order of the expectations matters.
 */
import { afterAll, expect, test } from 'vitest'
import { wholeSheet } from '../cell-rectangle'
import type { CellPosition } from '../sheet-selection'
import { testWorkbook } from '../workbook.test-model'
import { findInWorkbook, FindOptions } from './workbook-find'
import { registerWorkbookSeams, workbookSeams } from './workbook-seams'

const before = { ...workbookSeams }
afterAll(() => registerWorkbookSeams(before))

/** Finds the next cell after the active one that contains exactly the text, and starts again at the first cell. */
registerWorkbookSeams({
  findInSheet(sheet, { text }) {
    const found: CellPosition[] = []
    sheet.visitExistingCells(wholeSheet, cell => {
      if (cell.text === text) found.push({ row: cell.row, column: cell.column })
    })
    const { row, column } = sheet.selection.activeCell
    const next = found.find(cell => cell.row > row || (cell.row === row && cell.column > column)) ?? found[0]
    // Moving the active cell lets the next call go on from here. Otherwise "A 1 0" would never be
    // reached.
    if (next) sheet.selection.activeCell = next
    return next
  },
})

test('a search in the workbook finds each matching cell of the visible sheets once, and then starts again', () => {
  const workbook = testWorkbook({ A: ['| x', 'x'], B: ['| x'], Hidden: ['x'], C: ['x'] })
  workbook.sheets[2]!.isHidden = true
  const options = new FindOptions({ text: 'x', inWorkbook: true })
  const next = () => {
    const found = findInWorkbook(workbook, options)
    return found && `${found.sheet.name} ${found.row} ${found.column}`
  }
  const round = ['A 0 1', 'A 1 0', 'B 0 1', 'C 0 0']
  expect([next(), next(), next(), next()]).toEqual(round)
  // Only the set is compared, because the order differs: the third call wrapped the active cell of
  // A to 0 1, so the second round begins with "A 1 0".
  expect(new Set([next(), next(), next(), next()])).toEqual(new Set(round))
  expect(workbook.activeSheet?.name).toBe('C')
  expect(findInWorkbook(workbook, new FindOptions({ text: 'x' }))?.sheet.name).toBe('C')
  expect(findInWorkbook(workbook, new FindOptions({ text: 'y', inWorkbook: true }))).toBeUndefined()
  workbook.showSheet(workbook.sheets[1]!)
  expect(findInWorkbook(workbook, new FindOptions({ text: 'x', inWorkbook: true, backwards: true }))?.sheet.name).toBe(
    'B',
  )
  // The cell in B was just shown, so the search goes on to the other sheets, backwards: A, then C.
  // Forwards, C would come first.
  expect(findInWorkbook(workbook, new FindOptions({ text: 'x', inWorkbook: true, backwards: true }))?.sheet.name).toBe(
    'A',
  )
})
