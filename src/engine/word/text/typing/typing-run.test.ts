/*
 * Checks which run receives typed text, depending on whether changes are tracked and on the review
 * state of the run with the cursor. Paragraphs are built from a notation and a string of signs,
 * and after typing they are turned back into the same two strings for comparison. The setup before
 * each test only sets the user in the shared `trackChanges`, so each test switches tracking on or
 * off itself before it types.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import { CTextPrItem } from '../run/text-pr-item'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { addAtCursor, typeTextAtCursor } from './typing'

let history: History

beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
  trackChanges.userId = 'me'
})

/**
 * Creates a paragraph with tracked changes. `signs` has one character for each run: `+` and `-` are the user's own
 * additions and removals, `*` is another user's addition, and a blank is unchanged text.
 */
function tracked(notation: string, signs: string): CParagraph {
  const paragraph = textParagraph(notation)
  // A blank, or a place after the end of `signs`, finds no entry here, so that run gets undefined
  // and counts as unchanged.
  const types = new Map([
    ['+', new CReviewInfo({ Type: ReviewType.Added, UserId: 'me' })],
    ['-', new CReviewInfo({ Type: ReviewType.Removed, UserId: 'me' })],
    ['*', new CReviewInfo({ Type: ReviewType.Added, UserId: 'another' })],
  ])
  ;[...runsOf(paragraph)].forEach((run, i) => (run.reviewInfo = types.get(signs.charAt(i))))
  return paragraph
}

function signsOf(paragraph: CParagraph): string {
  // A removal is `-` whoever made it. Blanks at the end are dropped but those in front stay, so `
  // +` says that the second run is the user's addition.
  const signs = [...runsOf(paragraph)].map(({ reviewInfo: info }) =>
    !info ? ' ' : info.Type === ReviewType.Removed ? '-' : info.UserId === 'me' ? '+' : '*',
  )
  return signs.join('').trimEnd()
}

test.each([
  // before       signs   on     after          signs
  ['one| two', '', true, 'one/x|/ two', ' +'],
  ['one|/ two', ' +', true, 'one/x| two', ' +'],
  ['one|/ two', '+', true, 'onex|/ two', '+'],
  ['one| two', '*', true, 'one/x|/ two', '*+*'],
  ['one| two', '-', true, 'one/x|/ two', '-+-'],
  ['|one', '', true, 'x|/one', '+'],
  ['|', '', true, 'x|', '+'],
  ['a{b|c}d', '', true, 'a{b/x|/c}d', '  +'],
  ['one| two', '+', false, 'one/x|/ two', '+ +'],
  ['one| two', '', false, 'onex| two', ''],
])('typing into %j with the changes "%s" (tracking is on: %s) gives %j', (before, signs, isOn, after, signsAfter) => {
  const paragraph = tracked(before, signs)
  trackChanges.isOn = isOn
  typeTextAtCursor(paragraph, 'x')
  typeTextAtCursor(paragraph, 'y')
  // Both letters must end up in one run: the first may split a run, as from `*` to `*+*`, and the
  // second has to reuse the run made for the first.
  expect([describe(paragraph, { withRuns: true }), signsOf(paragraph)]).toEqual([after.replace('x', 'xy'), signsAfter])
  history.undo()
  // A run may still be in two parts after undoing, so a doubled sign counts as one: `*+*` becomes
  // `**` and then `*`.
  expect([describe(paragraph).replace('|', ''), signsOf(paragraph).replace(/(.)\1/, '$1')]).toEqual([
    before.replaceAll(/[|/]/g, ''),
    signs,
  ])
})

test('text typed while changes are tracked has the formatting that was chosen for it', () => {
  const paragraph = textParagraph('one| two')
  trackChanges.isOn = true
  addAtCursor(paragraph, new CTextPrItem({ Bold: true }))
  typeTextAtCursor(paragraph, 'x')
  expect([describe(paragraph, { withRuns: true }), signsOf(paragraph)]).toEqual(['one/x|/ two', ' +'])
  expect([...runsOf(paragraph)][1]?.pr.Bold).toBe(true)
})
