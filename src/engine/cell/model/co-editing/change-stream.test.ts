/*
 * Checks that the changes recorded by one user rebuild the same workbook for another. A sender
 * makes a long series of edits, its description is kept as the expected result, and the collected
 * messages are read and applied in a newly opened receiver: intact in the first test, with
 * overwritten bytes in the second. The sender is finished before the receiver opens, since opening
 * resets state that both share.
 */
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { encodeCountedBase64 } from '../../../common/base/counted-base64'
import { resetEngine } from '../../../common/base/reset-engine'
import { themeFields } from '../../../common/drawing/format/theme'
import { CellRectangle } from '../cell-rectangle'
import { addCellWatch } from '../cell-watches'
import { setTypedText } from '../cells/cell-values'
import { applyToColumn } from '../filters/filter-apply'
import { addFilterOrTable } from '../filters/filter-creation'
import { TopFilter } from '../filters/top-filter'
import { changePageBreak } from '../page/page-breaks'
import { UserAccessRange } from '../protection/user-access-range'
import { setFrozenCell } from '../sheet-settings'
import { setColumnWidth, setRowHeight } from '../lines/sheet-sizes'
import { insertRows, removeColumns } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import type { Workbook } from '../workbook'
import { createWorksheet, moveWorksheet, removeWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { applyIncomingChanges, collectChangesToSend, readIncomingChanges } from './change-stream'

/**
 * Opens the workbook for one user. All users share the counter of object ids in this page, so each one has to finish
 * before the next one is opened.
 */
function openInstance(): Workbook {
  resetEngine()
  return testWorkbook({ Data: ['1 | 2 | =A1+B1', '3 | x'], Sums: ['=Data!C1*2'], Last: [] })
}

function type(workbook: Workbook, sheet: number, row: number, column: number, text: string): void {
  workbook.history.runAction(0, () => workbook.sheets[sheet]!.changeCell(row, column, cell => setTypedText(cell, text)))
}

function edit(workbook: Workbook): void {
  const [data, , last] = workbook.sheets
  // Rows from index 1 on move down by two, so `3 | x` is now in A4:B4, which is the block that
  // `moveBlock` takes to Last.
  insertRows(data!, 1, 2)
  removeColumns(data!, 4)
  moveBlock(data!, new CellRectangle(0, 3, 1, 3), { row: 5, column: 1 }, { targetSheet: last! })
  setRowHeight(data!, 30, 2, 4)
  setColumnWidth(data!, 3, 7)
  changePageBreak(data!, false, undefined, { id: 2 })
  addCellWatch(data!, new CellRectangle(3, 3))
  setFrozenCell(last!, { row: 1, column: 1 })
  data!.editProtectedRange(undefined, new UserAccessRange({ id: 'a', range: new CellRectangle(1, 1) }))
  addFilterOrTable(data!, new CellRectangle(0, 0, 1, 4))
  applyToColumn(data!, undefined, 'A1', { filter: new TopFilter({ val: 1 }) })
  type(workbook, 0, 0, 0, '10')
  // Indexes count from zero, so this is B5. With A1 now 10, C1 is 10+2=12 and Sums!A1 is 24, which
  // B5 shows too.
  type(workbook, 0, 4, 1, '=Sums!A1')
  createWorksheet(workbook, 1, 'New')
  type(workbook, 1, 0, 0, "it's text")
  moveWorksheet(workbook, 0, 2)
  workbook.dependencyGraph.editName(undefined, {
    name: 'Total',
    sheetId: undefined,
    reference: 'Data!$C$1',
    isTable: false,
  })
  // The new sheet took index 1, so Last is at index 3. It goes only after receiving the moved
  // block and the frozen cell, so the receiver has to replay changes to a sheet that is deleted in
  // the end.
  removeWorksheet(workbook, 3)
  // Renaming a copy leaves the current scheme as it was until `set` replaces it within the action.
  const colors = workbook.theme.props.clrScheme.copy()
  colors.name = 'Own'
  workbook.history.runAction(0, () => themeFields.clrScheme.set(workbook.theme, colors))
}

describe('changes sent to other users', () => {
  test('produce the same workbook, whether they are sent as bytes or as text', () => {
    const sender = openInstance()
    edit(sender)
    const expected = describeWorkbook(sender)
    const changes = collectChangesToSend(sender)
    // `readIncomingChanges` tells the two forms apart by type: a string is read as counted base64,
    // anything else as bytes.
    for (const message of [(bytes: Uint8Array) => bytes, encodeCountedBase64]) {
      const receiver = openInstance()
      applyIncomingChanges(
        receiver,
        readIncomingChanges(
          receiver,
          changes.map(({ bytes }) => message(bytes)),
        ),
      )
      expect(describeWorkbook(receiver)).toBe(expected)
      expect(receiver.theme.props.clrScheme.name).toBe('Own')
      expect(receiver.history.canUndo()).toBe(false)
    }
  })

  test('can be damaged without an exception on the receiving side', () => {
    const sender = openInstance()
    edit(sender)
    const changes = collectChangesToSend(sender)
    const random = new Random(1)
    const receiver = openInstance()
    for (let round = 0; round < 300; round++) {
      // The copy keeps the collected message intact for later rounds, while the receiver is never
      // reopened, so the effects of damage add up.
      const bytes = changes[random.below(changes.length)]!.bytes.slice()
      // Bytes after the part that identifies the change.
      for (let i = 0; i < 2; i++) bytes[32 + random.below(bytes.length - 32)] = random.below(256)
      applyIncomingChanges(receiver, readIncomingChanges(receiver, [bytes]))
    }
    // What the damaged changes leave behind is unpredictable, so only the ability to describe the
    // workbook is checked.
    expect(describeWorkbook(receiver)).toBeTypeOf('string')
  })
})
