/*
 * Tests how one user's document stays consistent while changes of others arrive: held positions,
 * locks, and loading of changes in their binary form. The other user is simulated with the same
 * history, by making changes, taking their bytes with `changeBytes` and giving these to
 * `loadChanges`. History and root are new for each test, but `coEditing` is shared, so a test has
 * to release what it holds.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { History, useHistory } from '../history/history'
import { Heading, headingFields, headingsBelow } from '../history/outline.test-model'
import { changeBytes } from '../history/sent-changes'
import { objectRegistry } from '../object-registry'
import { coEditing } from './co-editing-manager'
import { loadChanges } from './load-changes'
import { LockType, ObjectLock } from './object-lock'

let history: History
let root: Heading

beforeEach(() => {
  history = useHistory(new History())
  // Objects made while loading don't count as changes of this user, so `changeBytes` later returns
  // only what a test itself does.
  root = objectRegistry.whileLoading(() => {
    const heading = new Heading()
    for (let i = 0; i < 6; i++) heading.below.push(new Heading())
    return heading
  })
  history.createPoint()
})

describe('held positions', () => {
  // In the case with two removals, position 4 is at offset 1 of the first and moves to 3, then at
  // offset 2 of the second and moves to 1. Undo goes backwards through these offsets: 1 + 2 = 3,
  // then 3 + 1 = 4.
  test.each([
    // Description, change, position before it, position after it
    ['an insertion before the position', () => insert(1, 2), 3, 5],
    ['an insertion at the position', () => insert(3, 2), 3, 5],
    ['an insertion after the position', () => insert(4, 2), 3, 3],
    ['a removal before the position', () => headingsBelow.remove(root, 0, 2), 3, 1],
    ['a removal around the position', () => headingsBelow.remove(root, 2, 3), 3, 2],
    [
      'two removals around the position',
      () => (headingsBelow.remove(root, 3, 2), headingsBelow.remove(root, 1, 3)),
      4,
      1,
    ],
    ['a removal after the position', () => headingsBelow.remove(root, 4, 2), 3, 3],
  ])('are updated after %s and its undo and redo', (_, change, before, after) => {
    const level = { container: root, position: before }
    coEditing.positions.hold([level])
    change()
    // The elements are evaluated in order, so this records the position after the change, its undo
    // and its redo.
    const seen = [level.position, (history.undo(), level.position), (history.redo(), level.position)]
    coEditing.positions.release([level])
    // The level is no longer held, so this undo must leave it at `after`.
    history.undo()
    expect([...seen, level.position]).toEqual([after, before, after, after])
  })

  function insert(position: number, count: number): void {
    headingsBelow.insert(
      root,
      position,
      Array.from({ length: count }, () => new Heading()),
    )
  }
})

test('a lock is granted unless another user has it or a rule forbids it', () => {
  const lock = new ObjectLock()
  const isLocked = () => coEditing.isLocked(check => check.add(lock, root.id))
  expect(isLocked()).toBe(false)
  lock.acquire(LockType.Other, 'someone')
  expect([isLocked(), coEditing.isLocked(check => check.refuse())]).toEqual([true, true])
})

test('a later own value is kept when an earlier value of another user arrives, which undo then restores', () => {
  const { Title, Level } = headingFields
  Title.set(root, 'theirs')
  Level.set(root, 1)
  // The bytes must be taken before the undo, which removes these changes from the document again.
  const theirs = changeBytes(history)
  history.undo()
  history.createPoint()
  Title.set(root, 'mine')
  Title.set(root, 'mine too')
  loadChanges(history, theirs)
  // `Level` has no unsent change of this user, so the other user's value is applied at once.
  expect([root.props.Title, root.props.Level]).toEqual(['mine too', 1])
  const sent = changeBytes(history)
  history.undo()
  // Undo leads to the value that arrived in the meantime, not to the one from before `mine`.
  expect([root.props.Title, root.props.Level]).toEqual(['theirs', 1])
  loadChanges(history, sent)
  expect(root.props.Title).toBe('mine too')
})

test('skips changes that are damaged, of unknown type or for missing objects', () => {
  const missing = objectRegistry.whileLoading(() => new Heading('missing'))
  headingFields.Title.set(missing, 'a')
  for (const title of ['b', 'c', 'd', 'e']) headingFields.Title.set(root, title)
  // Each title is different, so the final one tells which change was applied: `first` sets "b",
  // `second` "c", `third` "d" and `ofRegistry` "e".
  const [ofMissing, first, second, third, ofRegistry] = changeBytes(history)
  // Own changes now count as sent. Otherwise the unsent "e" would win over the loaded "b", as in
  // the test above.
  history.sentState = history.currentState
  if (!ofMissing || !first || !second || !third || !ofRegistry) throw new Error('Five changes were made')
  // A change begins with the id of its object: four bytes for the length, then two per character.
  // Index 4 is thus the first character, and the byte after the id is the one altered in `second`.
  ofMissing[4] = 0x7a
  second[4 + 2 * root.id.length] = 0xff
  ofRegistry[4] = objectRegistry.id.charCodeAt(0)
  // The intact change comes last, which shows that loading continues after each skipped one.
  const loaded = loadChanges(history, [ofMissing, third.subarray(0, -3), second, ofRegistry, first])
  expect([loaded.skipped, loaded.changes.length, root.props.Title]).toEqual([4, 1, 'b'])

  headingsBelow.insert(root, 0, [new Heading('new')])
  // The insertion itself is the last change, and the one before it made the heading.
  const [newHeading] = changeBytes(history).slice(-2)
  if (!newHeading) throw new Error('A heading was made')
  // This id, which begins with "N" instead of "n", doesn't exist yet.
  const bytes = newHeading.map(byte => (byte === 'n'.charCodeAt(0) ? 'N'.charCodeAt(0) : byte))
  expect(loadChanges(history, [bytes.subarray(0, -1)]).skipped).toBe(1)
})
