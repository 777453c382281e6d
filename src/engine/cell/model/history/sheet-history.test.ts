/*
 * Runs user actions on a test workbook, undoes and redoes them, and checks what is left on the
 * sheets, in the selection and in the list of points. A change is just a text stored per sheet: it
 * is recorded with its old and new value, and replaying it writes one of the two back through the
 * registered handler. Because the texts live outside the workbook, each test compares them with
 * the history's own indexes and return values. The kinds are registered once for the file, before
 * the first test runs.
 */
import { describe, expect, test, vi } from 'vitest'
import { string } from '../../../common/base/records/records'
import { CellRectangle } from '../cell-rectangle'
import type { Workbook } from '../workbook'
import { testWorkbook } from '../workbook.test-model'
import type { ChangeKind } from './change-kinds'
import { fromTo, type UndoDataFromTo } from './undo-data'
import { registerKind, setsValue } from './undo-handlers'

/** Text by sheet. Changing it represents any change of a sheet in these tests. */
const marks = new WeakMap<object, string>()
const setMark = setsValue(string, ({ sheet }, mark) => void marks.set(sheet, mark ?? ''))
// The handler is that of cell changes, because only these can be merged into one step.
const MarkChanged: ChangeKind<UndoDataFromTo<string>> = { handler: 3, number: 99 }
// The rule looks only at the new value, because the item before a change can be the marker that
// starts the point, which has no data.
registerKind(MarkChanged, { ...setMark, canMerge: (_previous, { to }) => to !== 'alone' })
const MarkRepaired: ChangeKind<UndoDataFromTo<string>> = { handler: 99, number: 2 }
// A change of a kind with `onlyOnUndo` is local by default, so `addChange` keeps it as an item but
// doesn't write it to the stream.
registerKind(MarkRepaired, { ...setMark, onlyOnUndo: true })

function mark(
  { history, activeSheet }: Workbook,
  text: string,
  { sheet = activeSheet!, kind = MarkChanged, isLocalOnly = false } = {},
): void {
  // Recording has to come before the new text is stored. Otherwise the old value would equal the
  // new one, and undo would change nothing.
  history.addChange(kind, sheet.id, new CellRectangle(1, 1), fromTo(marks.get(sheet) ?? '', text), { isLocalOnly })
  marks.set(sheet, text)
}

const markOf = (workbook: Workbook) => marks.get(workbook.activeSheet!)
const act = (workbook: Workbook, ...texts: string[]) =>
  workbook.history.runAction(0, () => texts.forEach(text => mark(workbook, text)))

describe('Actions', () => {
  test('are undone and redone as a whole, including inner actions', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    history.runAction(0, () => {
      mark(workbook, 'a')
      act(workbook, 'b')
    })
    // This makes the second point. The inner action above made none, because `createPoint` returns
    // false while a transaction is open, so 'a' and 'b' share the first one.
    act(workbook, 'c')
    expect(history.undo()).toBe(true)
    expect(markOf(workbook)).toBe('b')
    expect(history.undo()).toBe(true)
    expect(markOf(workbook)).toBe('')
    expect(history.undo()).toBe(false)
    expect([history.redo(), history.redo(), history.redo()]).toEqual([true, true, false])
    expect(markOf(workbook)).toBe('c')
    history.undo({ all: true })
    expect([markOf(workbook), history.currentIndex]).toEqual(['', -1])
  })

  test('leave no trace if they fail, are refused or change nothing, and redo is still possible', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    act(workbook, 'a')
    act(workbook, 'b')
    // From here on, 'b' is a point that can be redone. Each action that is recorded below cuts it
    // off when it begins, and gets it back only because it ends without a change.
    history.undo()
    const fail = () => {
      mark(workbook, 'x')
      throw new Error('failed')
    }
    expect(() => history.runAction(0, () => history.runAction(0, fail))).toThrow('failed')
    history.runAction(0, () => {
      mark(workbook, 'y')
      history.refuseAction()
    })
    history.runAction(0, () => {})
    // With recording off there is no open point, so the refusal has nothing to revert. The point
    // of 'a' must not be taken back instead.
    history.withoutRecording(() => history.runAction(0, () => history.refuseAction()))
    expect([markOf(workbook), history.points.length]).toEqual(['a', 2])
    history.redo()
    expect(markOf(workbook)).toBe('b')
  })

  test('can fail inside another action without affecting it', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    history.runAction(0, () => {
      mark(workbook, 'a')
      const fail = () => {
        mark(workbook, 'x')
        throw new Error('failed')
      }
      // The inner action begins at item count 2, the start marker and 'a'. Only items from index 2
      // on are reverted, which removes 'x' at once, while the outer action is still open.
      expect(() => history.runAction(0, fail)).toThrow('failed')
      expect(markOf(workbook)).toBe('a')
      mark(workbook, 'b')
    })
    expect(markOf(workbook)).toBe('b')
    history.undo()
    expect(markOf(workbook)).toBe('')
  })

  test('notify the view of changed cells, and of their end after the calculation', () => {
    const workbook = testWorkbook()
    const events: string[] = []
    workbook.eventBus.handle('cleanCellCache', (_id, ranges) => void events.push(ranges[0]!.toA1()))
    workbook.eventBus.handle('zyl_onUserActionEnd', () => void events.push('end'))
    let calculated: (() => void) | undefined
    // Keeps the callback instead of calling it, like a calculation that hasn't finished yet.
    vi.spyOn(workbook.dependencyGraph, 'unlockRecalc').mockImplementation(done => void (calculated = done))
    act(workbook, 'a')
    expect(events).toEqual(['B2'])
    // The action isn't finished while a function is still being calculated. The next action is a separate step
    // nevertheless.
    act(workbook, 'b')
    expect(workbook.history.points).toHaveLength(2)
    calculated?.()
    expect(events.at(-1)).toBe('end')
  })
})

describe('Undo and redo restore the selection', () => {
  test('and the sheet on which something was changed', () => {
    const workbook = testWorkbook({ A: [], B: [], C: [] })
    const { history, sheets } = workbook
    const [a, b, c] = sheets
    // Columns and rows count from 0, so this is C4:E6. It must be selected before the action,
    // because the point copies the selection when it is created.
    a!.selection.reset(new CellRectangle(2, 3, 4, 5))
    history.runAction(0, () => {
      mark(workbook, 'x')
      history.setPointSelectionRedo(new CellRectangle(7, 7))
      // Represents a dependent formula on another sheet.
      mark(workbook, 'y', { sheet: b!, isLocalOnly: true })
    })
    // Moves both the selection and the shown sheet away, so that the expected values can only come
    // from undo.
    a!.selection.reset(new CellRectangle(0, 0))
    workbook.showSheet(c!)
    history.undo()
    expect([workbook.activeSheet?.name, a!.selection.activeRange.toA1()]).toEqual(['A', 'C4:E6'])
    workbook.showSheet(c!)
    history.redo()
    expect([workbook.activeSheet?.name, a!.selection.activeRange.toA1()]).toEqual(['A', 'H8'])
    workbook.showSheet(c!)
    // A hidden sheet can't be shown, so undo leaves the user on sheet C.
    a!.isHidden = true
    history.undo()
    expect(workbook.activeSheet?.name).toBe('C')
  })

  test.each([
    ['A B C', 'A'],
    ['C A B', 'A'],
    // A formula is completed while the sheet with its arguments is shown.
    ['C B', 'B'],
  ])('and, if one step changes the sheets %s from sheet A, show sheet %s', (changed, expected) => {
    const workbook = testWorkbook({ A: [], B: [], C: [] })
    const { history, sheets } = workbook
    const sheetOf = (name: string) => sheets.find(sheet => sheet.name === name)!
    history.runAction(0, () => changed.split(' ').forEach(name => mark(workbook, 'x', { sheet: sheetOf(name) })))
    for (const replay of ['undo', 'redo'] as const) {
      // No case expects sheet C, so each replay has to switch the sheet to pass.
      workbook.showSheet(sheetOf('C'))
      history[replay]()
      expect(workbook.activeSheet?.name).toBe(expected)
    }
  })

  test('from before the first undo when everything was redone', () => {
    const workbook = testWorkbook()
    act(workbook, 'a')
    act(workbook, 'b')
    const restored: unknown[] = []
    // The handlers are added after both actions, so the points hold no selection state of their
    // own. 'top' is only read by the undo that starts with nothing to redo, and given back by the
    // redo that reaches the last point.
    workbook.eventBus.handle('getSelectionState', () => 'top')
    workbook.eventBus.handle('setSelectionState', state => void restored.push(state))
    workbook.history.undo({ all: true })
    workbook.history.redo()
    expect(restored).toEqual([])
    workbook.history.redo()
    expect(restored).toEqual(['top'])
  })
})

test('Repair changes are applied by undo, but not by redo', () => {
  const workbook = testWorkbook()
  workbook.history.runAction(0, () => {
    mark(workbook, 'lost', { kind: MarkRepaired })
    mark(workbook, 'b')
  })
  workbook.history.undo()
  expect(markOf(workbook)).toBe('')
  marks.set(workbook.activeSheet!, 'unchanged')
  workbook.history.redo()
  expect(markOf(workbook)).toBe('b')
  // The items are the start marker, the repair and the normal change. The repair has no span
  // because it was never written to the stream.
  expect(workbook.history.points[0]!.items.map(({ spanLength }) => spanLength > 0)).toEqual([true, false, true])
})

test('The document counts as modified after saving, undoing, editing and undoing again', () => {
  const workbook = testWorkbook()
  const { history } = workbook
  // States are compared as objects, not by index. After the last undo below, `savedIndex` and
  // `currentIndex` are both -1, although the saved text was 'a' and the current one is empty.
  const isModified = () => history.currentState !== history.sentState
  expect(isModified()).toBe(false)
  act(workbook, 'a')
  history.sentState = history.currentState
  history.undo()
  expect(isModified()).toBe(true)
  history.redo()
  expect(isModified()).toBe(false)
  history.undo()
  act(workbook, 'b')
  history.undo()
  expect(isModified()).toBe(true)
})

describe('The last two steps', () => {
  // With the start marker, 62 texts give 63 items, the largest first point that can still be
  // merged, and 63 texts give 64.
  const texts = (count: number) => Array.from({ length: count }, (_, i) => String(i))

  test.each([
    // The item that marks the start of the step is counted, too.
    ['are merged', texts(62), ['b'], 1],
    ['are not merged if the first one has too many changes', texts(63), ['b'], 2],
    ['are not merged if the rules of a change prevent it', ['a'], ['b', 'alone'], 2],
  ])('%s', (_what, first, second, count) => {
    const workbook = testWorkbook()
    const { history } = workbook
    act(workbook, ...first)
    act(workbook, ...second)
    history.mergeLastPoints()
    expect(history.points).toHaveLength(count)
    history.undo()
    expect(markOf(workbook)).toBe(count === 1 ? '' : first.at(-1))
  })

  test('are merged while a button is held', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    act(workbook, 'a')
    history.heldStep = {}
    // Points with the same held object are joined without asking `canMerge`, so even 'alone'
    // doesn't separate them.
    for (const text of ['b', 'alone', 'c']) act(workbook, text)
    history.heldStep = undefined
    act(workbook, 'd')
    const undone: unknown[] = []
    while (history.undo()) undone.push(markOf(workbook))
    expect(undone).toEqual(['c', 'a', ''])
  })

  test('are not merged while a button is held if the workbook was saved between them', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    history.heldStep = {}
    act(workbook, 'a')
    // Sets `sentIndex` to 0, the index of the first of the two points, which prevents joining
    // them.
    history.sentState = history.currentState
    act(workbook, 'b')
    const isInside = [history.isInHeldStep]
    while (history.undo()) isInside.push(history.isInHeldStep)
    expect(isInside).toEqual([false, true, false])
  })

  test('are not merged if only the first one was sent', () => {
    const workbook = testWorkbook()
    const { history } = workbook
    act(workbook, 'a')
    history.sentState = history.currentState
    act(workbook, 'b')
    history.mergeLastPoints()
    expect(history.points).toHaveLength(2)
    history.sentState = history.currentState
    history.mergeLastPoints()
    // Both points were sent, so merging is allowed. `sentIndex` goes from 1 to 0 and still covers
    // the merged point, while `savedIndex` falls to -1.
    expect([history.points.length, history.unsentPoints.length, history.savedIndex]).toEqual([1, 0, -1])
  })
})
