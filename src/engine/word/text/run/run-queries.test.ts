/*
 * Checks scans that go through a paragraph run by run, the spaces put around a link, and the
 * search for the next matching element. Paragraphs are written in a notation where a slash
 * separates runs, square brackets enclose the selection, a bar is the cursor and braces enclose a
 * link. The scanning objects collect results over several calls, so they must be given the runs in
 * text order.
 */
import { expect, test } from 'vitest'
import { RunElementKind } from '../item-contract'
import { findNextTarget } from '../paragraph/paragraph-queries'
import { runsOf } from '../paragraph/paragraph-content'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { surroundWithSpaces } from '../typing/surround-spaces'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { SelectedCharacters, SeparatorScan } from './run-queries'

test('finds separators in all runs except removed ones', () => {
  const paragraph = textParagraph('a;b/;\t/;')
  const [, , removed] = [...runsOf(paragraph)]
  removed!.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed }).share()
  const scan = new SeparatorScan(({ codePoint }) => codePoint === 0x3b)
  for (const run of runsOf(paragraph)) scan.scan(run)
  expect(scan.positions.map(position => [position.get(0), position.get(1)])).toEqual([
    [0, 1],
    [1, 0],
  ])
  // Both flags are independent of the separator callback, which accepts no tab here.
  expect([scan.hasTab, scan.hasSemicolon]).toEqual([true, true])
})

test.each([
  ['a[b/c]|d', 'bc', false],
  ['a|[bc]d', 'cb', false],
  ['a[b\tc]|d', 'b', true],
])('collects the characters selected in %j, in the direction of the selection', (notation, expected, isStopped) => {
  const selected = new SelectedCharacters()
  // `collect` doesn't check `isStopped` itself, so the caller has to stop; otherwise characters
  // after the tab could follow.
  for (const run of runsOf(textParagraph(notation))) if (!selected.isStopped) selected.collect(run)
  const characters = selected.characters.map(({ codePoint }) => String.fromCodePoint(codePoint)).join('')
  expect([characters, selected.isStopped]).toEqual([expected, isStopped])
})

test.each([
  ['a{b}c', 'a {b} c'],
  ['a {b} c', 'a {b} c'],
  ['a\n{b}\nc', 'a {b} c'],
])('separates a link from the words beside it by spaces: %j', (before, after) => {
  const paragraph = textParagraph(before)
  const link = () => paragraph.content.find(({ itemKind }) => itemKind === 'hyperlink') as never
  surroundWithSpaces(link())
  // The second call finds the spaces in place and must not add more.
  surroundWithSpaces(link())
  expect(describe(paragraph).replace('|', '')).toBe(after)
})

test('finds the next target in both directions, from the cursor or from the edge of the paragraph', () => {
  const paragraph = textParagraph('\ta|b\t')
  const tabs = [...runsOf(paragraph)].flatMap(run => run.elements).filter(({ kind }) => kind === RunElementKind.Tab)
  const next = (forward: boolean, fromCursor: boolean) =>
    tabs.indexOf(findNextTarget(paragraph, ({ kind }) => kind === RunElementKind.Tab, { forward, fromCursor })!)
  // From the cursor, the search finds the tab on that side; from the edge, forward begins at the
  // first tab and backward at the last.
  expect([next(true, true), next(false, true), next(true, false), next(false, false)]).toEqual([1, 0, 0, 1])
})
