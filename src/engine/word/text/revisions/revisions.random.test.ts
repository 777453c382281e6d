/*
 * Makes random edits as two users with tracking on, and repeats each edit on a plain string.
 * Accepting all changes has to give that string, undoing this the tracked text, and rejecting all
 * changes the original text. The seed determines the edits, so a failing case can be repeated.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { History, useHistory } from '../../../common/base/history/history'
import { resetEngine } from '../../../common/base/reset-engine'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { removeSelection, setSelectionContentPos } from '../cursor/paragraph-selection'
import { getText } from '../paragraph/paragraph-text'
import { contentPosOf, type TextPlace } from '../cursor/text-walk'
import { typeTextAtCursor, removeAtCursor } from '../typing/typing'
import { ReviewType } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import { acceptRevisions, rejectRevisions } from './paragraph-revisions'

const textOf = (paragraph: CParagraph): string => getText(paragraph, { paragraphSeparator: '' })

/** Returns the place after `count` characters, not counting those that are marked as removed. */
function placeBehind(paragraph: CParagraph, count: number): TextPlace {
  // With the runs 'ab', a removed 'c' and 'd', the count 3 leads to position 1 in 'd'. The count 2
  // stays at the end of 'ab', because a place between two runs belongs to the earlier one.
  let remaining = count
  let last: TextPlace | undefined
  for (const run of runsOf(paragraph)) {
    if (run.reviewType === ReviewType.Removed || run.holdsEndMark()) continue
    if (remaining <= run.elements.length) return { run, position: remaining }
    remaining -= run.elements.length
    last = { run, position: run.elements.length }
  }
  const [first] = runsOf(paragraph)
  if (!last && !first) throw new Error('There is always a run')
  return last ?? { run: first!, position: 0 }
}

/**
 * Empty runs don't count, since a review type without content changes no text.
 */
function hasRevisions(paragraph: CParagraph): boolean {
  return [...runsOf(paragraph)].some(
    ({ reviewType, elements }) => reviewType !== ReviewType.Common && elements.length > 0,
  )
}

test.each(Array.from({ length: 30 }, (_, seed) => seed))(
  "seed %i: accepting two users' changes gives the edited text, rejecting them restores the original",
  seed => {
    resetEngine()
    const history = useHistory(new History())
    const random = new Random(seed)
    const start = 'one two three'
    // The braces and the slash are notation of the test model. The text itself equals `start`.
    const paragraph = textParagraph('one {two} thr/ee')
    let expected = start
    trackChanges.isOn = true
    for (let step = 0; step < 40; step++) {
      history.createPoint()
      trackChanges.userId = random.pick('a', 'b')
      const from = random.below(expected.length + 1)
      // About two of three steps edit at a cursor. The others choose a range, which can be empty
      // too.
      const to = random.below(3) === 0 ? from + random.below(expected.length - from + 1) : from
      removeSelection(paragraph)
      const [first, last] = [from, to].map(count => contentPosOf(placeBehind(paragraph, count)))
      if (!first || !last) throw new Error('Every place has a position')
      setContentPos(paragraph, last, { isExact: true })
      if (from < to) setSelectionContentPos(paragraph, first, last)
      const letter = random.pick('', 'x', 'y z')
      if (letter !== '') {
        typeTextAtCursor(paragraph, letter)
        expected = expected.slice(0, from) + letter + expected.slice(to)
      } else if (from < to) {
        removeAtCursor(paragraph, 'backwards')
        expected = expected.slice(0, from) + expected.slice(to)
      } else if (random.below(2) === 0) {
        removeAtCursor(paragraph, 'backwards')
        // At the start of the text there is nothing to remove: for `from` 0 both slices together
        // give the unchanged string.
        expected = expected.slice(0, Math.max(from - 1, 0)) + expected.slice(from)
      } else {
        removeAtCursor(paragraph, 'forwards')
        // At the end the second slice is empty, so the string stays unchanged as well.
        expected = expected.slice(0, from) + expected.slice(from + 1)
      }
    }
    trackChanges.isOn = false
    const tracked = textOf(paragraph)
    // Gives the acceptance its own point, so that the undo below doesn't take back the last edit
    // too.
    history.createPoint()
    acceptRevisions(paragraph, { isWhole: true })
    expect([textOf(paragraph), hasRevisions(paragraph)]).toEqual([expected, false])
    history.undo()
    expect(textOf(paragraph)).toBe(tracked)
    // One round may not be enough. Text that one user added and the other removed has two changes,
    // and rejecting the removal brings back the addition, which the next round rejects.
    for (let round = 0; round < 3 && hasRevisions(paragraph); round++) rejectRevisions(paragraph, { isWhole: true })
    expect([textOf(paragraph), hasRevisions(paragraph)]).toEqual([start, false])
  },
)
