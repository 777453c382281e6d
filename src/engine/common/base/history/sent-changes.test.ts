/*
 * Checks how history points are prepared for other users: describing them, splitting their
 * changes, estimating their size and asking whether their undo is locked. Each test starts with a
 * fresh history whose single point sets a field and inserts three letters, which makes two items.
 * The tests then compare the item types, the bytes or the order of lock checks.
 */
import { beforeEach, expect, test } from 'vitest'
import { objectRegistry } from '../object-registry'
import type { Change, UndoLockContext } from './change'
import { History, useHistory } from './history'
import { Heading, headingFields, insertText } from './outline.test-model'
import {
  changeBytes,
  estimateChangesSize,
  insertPointDescription,
  isUndoLocked,
  splitContentChanges,
} from './sent-changes'
import { PointDescriptionChange } from './stream-only-changes'

let history: History
let heading: Heading

beforeEach(() => {
  history = useHistory(new History())
  heading = objectRegistry.whileLoading(() => new Heading())
  history.createPoint(7)
  headingFields.Level.set(heading, 1)
  insertText(heading, 0, 'abc')
})
const types = () => history.points[0]?.items.map(({ change }) => change.type)

test('an undo step has one description, which comes before its changes', () => {
  const changes = types() ?? []
  insertPointDescription(history, 0, [1, 2, 3, 4])
  insertPointDescription(history, 0, [5, 6, 7, 8])
  expect(types()).toEqual([2, ...changes])
  const description = history.points[0]?.items[0]?.change
  // `itemCount` stays 2 because the first description is removed before the items are counted for
  // the second.
  expect(description).toMatchObject({ description: 7, itemCount: 2, pointIndex: 0, further: [5, 6, 7, 8] })
  expect(changeBytes(history)[0]).toHaveLength(4 + 2 * objectRegistry.id.length + 4 + PointDescriptionChange.bodySize)
})

test('splits a change of several items into one change per item, and can still undo and redo them', () => {
  const state = history.currentState
  splitContentChanges(history, 0)
  expect(types()).toEqual([952, 953, 953, 953])
  // The item of the last letter is the original one, so the split doesn't look like a new state.
  expect(history.currentState).toBe(state)
  history.undo()
  expect(heading.letters).toEqual([])
  history.redo()
  expect(heading.letters.join('')).toBe('abc')
})

test('estimates the size of unsent changes as that of their counted base64 texts', () => {
  const texts = () =>
    changeBytes(history, history.savedIndex + 1).map(
      bytes => `${bytes.length};${Buffer.from(bytes).toString('base64')}`,
    )
  // Taken before the point has a description, yet it already counts one. Adding the real one must
  // therefore leave the estimate unchanged.
  const estimate = estimateChangesSize(history)
  insertPointDescription(history, 0, [0, 0, 0, 0])
  expect(texts().join('')).toHaveLength(estimate)
  expect(estimateChangesSize(history)).toBe(estimate)
  history.sentState = history.currentState
  expect(estimateChangesSize(history)).toBe(0)
})

test('undo is locked as soon as one change locks it, and each change sees its nesting', () => {
  const asked: string[] = []
  const change = (name: string, locks = false): Change => ({
    target: heading,
    type: 0,
    undo() {},
    redo() {},
    writeBody() {},
    readBody() {},
    checkLock(context: UndoLockContext) {
      asked.push(`${name} ${context.isOutsideNesting()}`)
      if (locks) context.lock()
    },
  })
  history.createPoint()
  for (const name of ['a', 'b', 'c']) history.add(change(name))
  // Nesting starts at 1 in each point, drops to 0 at 'b' and returns to 1 at 'c', so only 'b' is
  // outside.
  history.points[1]?.nesting.push({ itemIndex: 1, delta: -1 }, { itemIndex: 2, delta: 1 })
  history.createPoint()
  history.add(change('d'))
  // There are three points. Asking for four returns false before any change is checked, so `asked`
  // holds just the calls for two.
  expect([isUndoLocked(history, 2), isUndoLocked(history, 4)]).toEqual([false, false])
  expect(asked).toEqual(['d false', 'a false', 'b true', 'c false'])
  history.add(change('e', true))
  asked.length = 0
  // Points are checked from the newest back, but items within a point go forward. The lock by 'e'
  // ends the search before 'a'.
  expect([isUndoLocked(history, 2), asked]).toEqual([true, ['d false', 'e false']])
})
