/*
 * Checks that accepting tracked changes gives the edited text and rejecting them gives back the
 * text from before. Most tests build a container from a notation string without tracking, run
 * editing commands on it while tracking is on, review everything and compare the text that is
 * left. In the notation, `|` is the cursor, `[` and `]` enclose a selection, `¶` separates
 * paragraphs and `<a;b>` is a table. Where a particular state of a paragraph mark matters, the
 * tests write the review info straight to the end run instead of editing.
 */
import { beforeEach, describe as suite, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import type { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { moveCursorLeft, moveCursorRight } from '../blocks/container-cursor'
import { addInlineTable, addRows, removeTable } from '../blocks/container-table-commands'
import { typeTextIn } from '../blocks/container-typing'
import { describe, textContainer } from '../blocks/container.test-model'
import { addNewParagraph, removeSelected } from '../blocks/enter-and-delete'
import { insertAtCursor } from '../blocks/fragment-insertion'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { Jc } from '../text/props/paragraph-props'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { runWithoutTrackedRevisions, trackChanges } from '../text/props/track-changes-state'
import '../text/registrations'
import { acceptRevisions, rejectRevisions } from './content-revisions'

beforeEach(() => {
  resetEngine()
  // With tracking on for every test, any setup that must not count as a change has to run inside
  // `runWithoutTrackedRevisions`.
  Object.assign(trackChanges, { isOn: true, userId: 'me' })
})

/** Returns a container whose text has no tracked changes. */
const oldText = (notation: string): CBlockContainer => runWithoutTrackedRevisions(() => textContainer(notation))
const textOf = (container: CBlockContainer): string => describe(container, { withMarks: false })

/**
 * The table is copied from a separate container without tracked changes, so the insertion into
 * `container` is what gets tracked.
 */
function pasteTable(container: CBlockContainer): void {
  insertAtCursor(copySelected(oldText('[<x>]|¶')), container)
}

suite('while changes are tracked', () => {
  // Each row holds a name, the text before, the edit, and the text after accepting and after
  // rejecting. For Backspace in `a¶|b`, the mark of the first paragraph is tracked as removed:
  // accepting joins both to `ab`, rejecting keeps `a¶b`.
  test.each([
    ['Enter', 'a|b¶c', addNewParagraph, 'a¶b¶c', 'ab¶c'],
    ['Enter at the end of the text', 'a¶b|', addNewParagraph, 'a¶b¶', 'a¶b'],
    ['Backspace', 'ab|c', (c: CBlockContainer) => removeSelected(c, 'backwards'), 'ac', 'abc'],
    ['Backspace at the start', 'a¶|b', (c: CBlockContainer) => removeSelected(c, 'backwards'), 'ab', 'a¶b'],
    ['Delete at the end', 'a|¶b¶c', (c: CBlockContainer) => removeSelected(c, 'forwards'), 'ab¶c', 'a¶b¶c'],
    ['removing a selection', 'a[b¶c¶d]|e', (c: CBlockContainer) => removeSelected(c, 'forwards'), 'ae', 'ab¶c¶de'],
    ['typing over a selection', 'a[b¶c]|d', (c: CBlockContainer) => typeTextIn(c, 'x'), 'axd', 'ab¶cd'],
    ['removing a table', 'a[b¶<c;d>¶e]|f', (c: CBlockContainer) => removeSelected(c, 'forwards'), 'af', 'ab¶<c;d>¶ef'],
    ['typing lines in a cell', '<ab|>¶c', (c: CBlockContainer) => typeTextIn(c, 'x\ny'), '<abx¶y>¶c', '<ab>¶c'],
    ['a new table', 'a|b¶c', (c: CBlockContainer) => addInlineTable(c, 1, 1), 'a¶<>¶b¶c', 'ab¶c'],
    ['a pasted table', 'a|b¶c', pasteTable, 'a¶<x>¶b¶c', 'ab¶c'],
    ['typing over tables', '[<a>¶<b>¶c]|¶d', (c: CBlockContainer) => typeTextIn(c, 'x'), 'x¶d', '<a>¶<b>¶c¶d'],
  ])('%s: the tracked change can be accepted and rejected', (_, before, edit, accepted, rejected) => {
    // A review uses up the changes, so each decision gets a new container with the same edit.
    for (const [review, text] of [[acceptRevisions, accepted] as const, [rejectRevisions, rejected] as const]) {
      const container = oldText(before)
      edit(container)
      // Without `isWhole`, a review does nothing unless there is a selection, and most of these
      // edits leave just a cursor.
      review(container, { isWhole: true })
      expect(textOf(container)).toBe(text)
    }
  })

  test.each([
    [
      'is removed and the removal is accepted',
      '[intro¶]|title¶body',
      (c: CBlockContainer) => removeSelected(c, 'forwards'),
      acceptRevisions,
    ],
    [
      'is added and the addition is rejected',
      '|title¶body',
      (c: CBlockContainer) => typeTextIn(c, 'intro\n'),
      rejectRevisions,
    ],
  ])('a heading keeps its formatting when a line above it %s', (_, notation, edit, review) => {
    // The title is second to last in both notations, whether or not the intro line exists yet.
    const container = oldText(notation)
    const title = container.content.at(-2)
    // Centered without tracking, as rejecting would otherwise undo the alignment too.
    if (isParagraph(title)) runWithoutTrackedRevisions(() => paragraphFields.Jc.set(title, Jc.Center))
    edit(container)
    review(container, { isWhole: true })
    expect(textOf(container)).toBe('title¶body')
    expect(container.content.map(element => isParagraph(element) && element.pr.Jc)).toEqual([Jc.Center, undefined])
  })

  test('the cursor passes over text that is only marked as removed', () => {
    const container = oldText('one¶|two')
    // The first step marks the paragraph mark as removed, the second the `e`. Both stay in the
    // text.
    for (let i = 0; i < 2; i++) removeSelected(container, 'backwards')
    expect(describe(container)).toBe('on|e¶two')
    // The `e` and the paragraph mark are already removed, so the cursor skips them and the two
    // steps mark `t` and `w`.
    for (let i = 0; i < 2; i++) removeSelected(container, 'forwards')
    expect(describe(container)).toBe('one¶tw|o')
  })

  test('rejecting all changes restores the original text, whatever was edited', () => {
    for (let seed = 0; seed < 12; seed++) {
      const random = new Random(seed)
      const start = 'one two¶three¶¶four'
      const container = oldText(start)
      const done: string[] = []
      for (let step = 0; step < 25; step++) {
        const extend = random.below(4) === 0
        for (let steps = random.below(6); steps > 0; steps--) {
          if (random.below(2) === 0) moveCursorLeft(container, { extend })
          else moveCursorRight(container, { extend })
        }
        const edit = random.below(5)
        // Logged before the edit, so that a failure lists each state together with the number of
        // the edit applied to it.
        done.push(`${describe(container)} ${edit}`)
        if (edit === 0) addNewParagraph(container)
        else if (edit === 1) typeTextIn(container, random.pick('x', 'a\nb'))
        else removeSelected(container, random.pick('backwards', 'forwards'))
      }
      rejectRevisions(container, { isWhole: true })
      expect(textOf(container), done.join('\n')).toBe(start)
    }
  })
})

test('rejecting the removal of an added paragraph mark makes it an addition again', () => {
  const container = oldText('a¶b')
  const run = endRunOf(container.content[0] as CParagraph)!
  const added = new CReviewInfo({ Type: ReviewType.Added, UserId: 'other' })
  // Describes a mark that was added and then removed. Rejecting restores `PrevInfo` and joins
  // nothing, so `run` still ends the first paragraph when its type is read below.
  run.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed, PrevType: ReviewType.Added, PrevInfo: added }).share()
  rejectRevisions(container, { isWhole: true })
  expect([textOf(container), run.reviewInfo?.Type]).toEqual(['a¶b', ReviewType.Added])
})

test('accepting the removal of the last paragraph mark keeps the paragraph if it still has text', () => {
  // No paragraph follows the last one to take its text, so it goes only when empty: `b` stays in
  // `a¶b`, while the empty paragraph of `a¶` disappears.
  for (const [before, after] of [
    ['a¶b', 'a¶b'],
    ['a¶', 'a'],
    ['', ''],
  ] as const) {
    const container = oldText(before)
    const run = endRunOf(container.content.at(-1) as CParagraph)!
    run.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed }).share()
    acceptRevisions(container, { isWhole: true })
    expect(textOf(container)).toBe(after)
  }
})

// The added row must not come back on rejection: the table has two rows when it is removed, but
// only `<a>` is restored.
test('a row that was just added is removed at once with its table', () => {
  const container = oldText('<a|>¶b')
  addRows(container, 'after', 1)
  removeTable(container)
  rejectRevisions(container, { isWhole: true })
  expect(textOf(container)).toBe('<a>¶b')
})
