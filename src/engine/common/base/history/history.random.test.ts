/*
 * Runs random edits on a small tree of headings and compares its text form with what undo, redo
 * and the loading of sent changes must give. The first test keeps the expected text for every
 * history index, the second nests actions and takes some of them back, and the third loads the
 * changes of one user into the document of another. Every simulated user starts from the same
 * content, so their texts can be compared directly.
 */
import { describe as group, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { loadChanges } from '../co-editing/load-changes'
import { objectRegistry } from '../object-registry'
import { resetEngine } from '../reset-engine'
import { History, useHistory } from './history'
import { describe, Heading, headingFields, headingsBelow, insertText, letters } from './outline.test-model'
import { runWithoutHistory } from './run-without-history'
import { changeBytes } from './sent-changes'
import { ActionDescription } from './zyl-dfh'

/** Opens the same document for each simulated user. */
function openOutline(): { root: Heading; history: History } {
  resetEngine()
  const history = useHistory(new History())
  const root = objectRegistry.whileLoading(() => {
    // The content is set directly, not through the recorded lists, so the history starts without
    // steps and `index` is -1.
    const heading = new Heading()
    heading.letters.push('a', 'b', 'c')
    heading.below.push(new Heading(), new Heading())
    return heading
  })
  return { root, history }
}

function headings(root: Heading): Heading[] {
  return [root, ...root.below.flatMap(headings)]
}

/**
 * An edit can turn out to change nothing, for example when a removal starts at the end of the list
 * or has the count 0. Steps can therefore stay empty. The headings are collected again for each
 * edit, because earlier edits add, move and remove them.
 */
function editOnce(root: Heading, random: Random): void {
  const all = headings(root)
  const heading = all[random.below(all.length)] ?? root
  const kind = random.below(7)
  if (kind === 0) headingFields.Title.set(heading, random.pick('x', 'yy', undefined))
  else if (kind === 1) headingFields.Level.set(heading, random.below(3))
  else if (kind === 2) insertText(heading, random.below(heading.letters.length + 1), 'typed'.slice(random.below(5)))
  else if (kind === 3) letters.remove(heading, random.below(heading.letters.length + 1), random.below(4))
  else if (kind === 4) headingsBelow.remove(heading, random.below(heading.below.length + 1), 1 + random.below(2))
  else if (kind === 5) headingsBelow.insert(heading, random.below(heading.below.length + 1), [newHeading(random)])
  else moveHeading(root, heading, random)
}

/**
 * Creates a heading that is partly filled before a change refers to it, and that can contain headings that no change
 * refers to.
 */
function newHeading(random: Random): Heading {
  const heading = new Heading()
  runWithoutHistory(() => {
    insertText(heading, 0, 'n')
    if (random.below(2)) headingsBelow.insert(heading, 0, [new Heading(), new Heading()])
  })
  // While recording is on, this change comes before the one that inserts the heading, so a replay
  // meets a target that is not in the tree yet.
  if (random.below(2)) headingFields.Title.set(heading, 'new')
  return heading
}

function moveHeading(root: Heading, from: Heading, random: Random): void {
  const [moved] = headingsBelow.remove(from, random.below(from.below.length + 1))
  // Collected after the removal, so the moved heading and those below it are not among the
  // targets. Otherwise a heading could land inside itself, and `headings` would never end.
  const targets = headings(root)
  if (moved) headingsBelow.insert(targets[random.below(targets.length)] ?? root, 0, [moved])
}

/**
 * Fixed seeds, so a failing case can be repeated from the number in its name.
 */
const seeds = Array.from({ length: 20 }, (_, seed) => seed)

group('random edits', () => {
  test.each(seeds)('seed %i: undo, redo and replay give the same document', seed => {
    const random = new Random(seed)
    const { root, history } = openOutline()
    // The expected text is `states[history.index + 1]`: entry 0 belongs to index -1, before the
    // first step.
    const states = [describe(root)]
    for (let step = 0; step < 30; step++) {
      const action = random.below(12)
      if (action === 0) {
        history.undo()
      } else if (action === 1) {
        history.redo()
      } else if (action === 2) {
        history.createPoint()
        editOnce(root, random)
        history.removeLastPoint()
      } else if (action === 3) {
        history.beginPreview()
        for (let count = random.below(5); count > 0; count--) editOnce(root, random)
        history.endPreview()
      } else {
        history.createPoint()
        for (let count = random.below(4); count > 0; count--) editOnce(root, random)
        // Steps that an empty point has cut off can be redone after that point is removed.
        if (!history.isLastPointEmpty()) states.length = history.index + 1
        // `createPoint` has already advanced the index. If it is now 2 and the point has changes,
        // `states` was cut to 3 entries and the new text becomes entry 3.
        states.splice(history.index + 1, 0, describe(root))
      }
      expect(describe(root)).toBe(states[history.index + 1])
    }

    while (history.undo()) expect(describe(root)).toBe(states[history.index + 1])
    // `redo` returns an empty array when nothing is left, which is truthy, so its result can't end
    // the loop as the null of `undo` does.
    while (history.canRedo()) {
      history.redo()
      expect(describe(root)).toBe(states[history.index + 1])
    }

    const sent = sentChanges(history)
    const other = openOutline()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(describe(other.root)).toBe(states[history.index + 1])
  })

  test.each(seeds)('seed %i: nested actions are undone in steps, and failed actions leave no changes', seed => {
    const random = new Random(seed)
    const { root, history } = openOutline()
    const act = (depth: number): void => {
      const before = describe(root)
      const { TypeText, AutoCorrectText, ComposeText, ReplaceAll } = ActionDescription
      history.startAction(random.pick(TypeText, TypeText, AutoCorrectText, ComposeText, ReplaceAll))
      for (let count = random.below(4); count > 0; count--) {
        if (depth < 3 && random.below(2)) act(depth + 1)
        else editOnce(root, random)
      }
      // Taking back an action must also revert the finished actions inside it. `finishAction`
      // still follows, to match `startAction`.
      if (random.below(4) === 0) {
        history.removeLastPoint()
        expect(describe(root)).toBe(before)
      }
      history.finishAction()
    }
    const first = describe(root)
    for (let step = 0; step < 12; step++) {
      if (random.below(5) === 0) history.undo()
      else act(0)
    }
    expect(history.points.every(({ items }) => items.length > 0)).toBe(true)
    const last = describe(root)
    const { index } = history
    history.undo({ all: true })
    expect(describe(root)).toBe(first)
    // Stops at the earlier index, not at the last step, because a random undo at the end may have
    // left further steps that can be redone.
    while (history.index < index) history.redo()
    expect(describe(root)).toBe(last)
  })

  test.each(seeds)('seed %i: two users who edit at the same time get the same content', seed => {
    const first = openOutline()
    editContent(first.root, first.history, new Random(seed))
    const firstOnly = describe(first.root)
    const sentFirst = sentChanges(first.history)

    const second = openOutline()
    editContent(second.root, second.history, new Random(seed + 1000))
    loadChanges(second.history, sentFirst)
    const both = describe(second.root)
    // Undoes the second user's own steps. The loaded changes of the first user must stay, although
    // they were applied later.
    second.history.undo({ all: true })
    expect(describe(second.root)).toBe(firstOnly)
    while (second.history.canRedo()) second.history.redo()
    expect(describe(second.root)).toBe(both)
    const sentSecond = sentChanges(second.history)

    const firstAgain = openOutline()
    loadChanges(firstAgain.history, sentFirst)
    loadChanges(firstAgain.history, sentSecond)
    expect(describe(firstAgain.root)).toBe(both)
  })
})

function editContent(root: Heading, history: History, random: Random): void {
  // Collected once, so later steps can also edit a heading that has been removed from the root.
  const all = headings(root)
  for (let step = 0; step < 8; step++) {
    const heading = all[random.below(all.length)] ?? root
    const { length } = heading.letters
    history.createPoint()
    if (random.below(2)) insertText(heading, random.below(length + 1), 'typed'.slice(random.below(5)))
    else letters.remove(heading, random.below(length + 1), 1 + random.below(4))
    if (random.below(3) === 0) headingFields.Title.set(heading, random.pick('x', 'yy', undefined))
    if (random.below(8) === 0) headingsBelow.remove(root, random.below(root.below.length))
  }
}

function sentChanges(history: History): Uint8Array[] {
  return changeBytes(history)
}
