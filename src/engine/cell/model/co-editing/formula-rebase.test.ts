/*
 * Checks that two users who change the same workbook at the same time end up with equal workbooks.
 * The second user rebases both lists of changes against the common starting state, applies the
 * first user's changes and sends back its own, which the first user applies without rebasing.
 * Offsets are set by hand here to stand for an inserted row that only one side has.
 */
import { expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { setTypedText } from '../cells/cell-values'
import { SheetChangeItem } from '../history/change-item'
import { insertRows } from '../structure/insert-delete'
import type { Workbook } from '../workbook'
import { createWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { applyIncomingChanges, collectChangesToSend, readIncomingChanges } from './change-stream'
import { noOffsets, type PlaceMap } from './co-edit-offsets'
import { rebaseFormulaChanges } from './formula-rebase'

const row = 1
/**
 * Has to be the id that Data gets after `resetEngine`, otherwise `afterRow` would shift nothing.
 */
const dataId = '3'
const afterRow: PlaceMap = {
  row: (sheetId, index) => (sheetId === dataId && index >= row ? index + 1 : index),
  column: (_sheetId, index) => index,
}

function open(): Workbook {
  resetEngine()
  return testWorkbook({ Data: ['1', '2', '3'], Sums: ['=Data!A2'] })
}

function insertRow(workbook: Workbook): void {
  insertRows(workbook.sheets[0]!, row)
}

function typeCells(workbook: Workbook): void {
  const [data, sums] = workbook.sheets
  workbook.history.runAction(0, () => {
    // This is B3, showing 3*10=30. Once the other user's row is inserted above it, it has to
    // become `=A4*10` in B4.
    data!.changeCell(2, 1, cell => setTypedText(cell, '=A3*10'))
    data!.changeCell(0, 1, cell => setTypedText(cell, 'first'))
    sums!.changeCell(4, 0, cell => setTypedText(cell, '=Data!A1+Data!A3'))
  })
}

const itemsOf = ({ history }: Workbook) =>
  history.unsentPoints.flatMap(({ items }) => items).filter(item => item instanceof SheetChangeItem)

/** Sends the changes of one user to the other, who has made changes too, and then sends those back. */
test.each([
  ['one user inserts a row while the other types formulas', insertRow, typeCells, { ...noOffsets, toShared: afterRow }],
  ['one user types formulas while the other inserts a row', typeCells, insertRow, { ...noOffsets, toLocal: afterRow }],
])('%s: both get the same workbook', (_name, changeFirst, changeSecond, offsets) => {
  const first = open()
  changeFirst(first)
  const fromFirst = collectChangesToSend(first).map(({ bytes }) => bytes)

  const second = open()
  // Taken before the second user's edits, because both lists of changes must start from this
  // state.
  const base = second.snapshot
  changeSecond(second)
  // Needed before applying and collecting: `toLocal` turns a received row index 2 into 3, and
  // `toShared` does the same for a sent one.
  second.coEditOffsets = offsets
  const arrived = readIncomingChanges(second, fromFirst)
  const others = arrived.filter(item => item instanceof SheetChangeItem)
  // Rewrites the items in place. `others` holds the same objects as `arrived`, so this has to come
  // before they are applied, and before the own changes are collected.
  rebaseFormulaChanges(second, base, itemsOf(second), others)
  applyIncomingChanges(second, arrived)
  const fromSecond = collectChangesToSend(second).map(({ bytes }) => bytes)
  const both = describeWorkbook(second)
  expect(both).toContain('B4 =A4*10 Number 30')
  expect(both).toContain('A5 =Data!A1+Data!A4 Number 4')

  // Opening the second workbook reset the shared state, so the first user's workbook is built
  // again by repeating its edit.
  const firstAgain = open()
  changeFirst(firstAgain)
  applyIncomingChanges(firstAgain, readIncomingChanges(firstAgain, fromSecond))
  expect(describeWorkbook(firstAgain)).toBe(both)
})

test("two users' new sheets with the same name get different names", () => {
  const first = open()
  createWorksheet(first, 2, 'Plan')
  const fromFirst = collectChangesToSend(first).map(({ bytes }) => bytes)
  const second = open()
  const base = second.snapshot
  createWorksheet(second, 0, 'plan', 'x')
  const arrived = readIncomingChanges(second, fromFirst)
  // The names differ only in case but still collide. The sheet added here is renamed, while the
  // received one keeps its name.
  rebaseFormulaChanges(
    second,
    base,
    itemsOf(second),
    arrived.filter(item => item instanceof SheetChangeItem),
  )
  applyIncomingChanges(second, arrived)
  // Plan was created at index 2, behind Sums. The receiver has one more sheet in front, so the
  // same index now lies before Sums.
  expect(second.sheets.map(({ name }) => name)).toEqual(['plan (1)', 'Data', 'Plan', 'Sums'])
})
