import { describe, expect, test } from 'vitest'
import { string } from '../../../common/base/records/records'
import { CellRectangle } from '../cell-rectangle'
import type { Workbook } from '../workbook'
import { testWorkbook } from '../workbook.test-model'
import type { ChangeKind } from './change-kinds'
import { fromTo, type UndoDataFromTo } from './undo-data'
import { registerKind, setsValue } from './undo-handlers'

/** Marks on sheets, in place of all that can change there. */
const marks = new WeakMap<object, string>()
const MarkChanged: ChangeKind<UndoDataFromTo<string>> = { handler: 99, number: 1 }
registerKind(MarkChanged, {
  ...setsValue(string, ({ sheet }, mark) => void marks.set(sheet, mark ?? '')),
  canMerge: () => true,
})

function mark(workbook: Workbook, text: string, sheet = workbook.activeSheet!): void {
  const data = fromTo(marks.get(sheet) ?? '', text)
  workbook.history.addChange(MarkChanged, sheet.id, new CellRectangle(1, 1), data)
  marks.set(sheet, text)
}

const markOf = (workbook: Workbook): string | undefined => marks.get(workbook.activeSheet!)

describe('actions', () => {
  test('are undone and redone as a whole, with what they call', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    history.runAction(0, () => {
      mark(workbook, 'a')
      history.runAction(0, () => mark(workbook, 'b'))
    })
    history.runAction(0, () => mark(workbook, 'c'))
    expect(history.undo()).toBe(true)
    expect(markOf(workbook)).toBe('b')
    expect(history.undo()).toBe(true)
    expect(markOf(workbook)).toBe('')
    expect(history.undo()).toBe(false)
    history.redo()
    history.redo()
    expect(markOf(workbook)).toBe('c')
    expect(history.redo()).toBe(false)
  })

  test('that fail, are refused or change nothing leave no trace, and what could be redone still can', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    history.runAction(0, () => mark(workbook, 'a'))
    history.runAction(0, () => mark(workbook, 'b'))
    history.undo()
    expect(() =>
      history.runAction(0, () => {
        mark(workbook, 'x')
        throw new Error('failed')
      }),
    ).toThrow('failed')
    history.runAction(0, () => {
      mark(workbook, 'y')
      history.refuseAction()
    })
    history.runAction(0, () => {})
    expect(markOf(workbook)).toBe('a')
    expect(history.points).toHaveLength(2)
    history.redo()
    expect(markOf(workbook)).toBe('b')
  })
})
