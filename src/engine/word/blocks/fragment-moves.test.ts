/*
 * Copies selected text from small text models, marks the copy as the destination of a tracked
 * move, and checks where the marks land and whether the move stays active. The move is shared
 * state in `trackChanges`, so each test sets its own first.
 */
import { expect, test } from 'vitest'
import { RunElementKind } from '../text/item-contract'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { describe as describeParagraph } from '../text/paragraph/paragraph.test-model'
import { c_oZylRevisionsMove } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import '../text/registrations'
import { copySelected } from './container-copy'
import { textContainer } from './container.test-model'
import { markAsMoveDestination } from './fragment-moves'

// In `a[bc]|` the closing mark follows `bc` inside the paragraph. In the second row the selection
// includes the paragraph mark after `c`, so the closing mark is a run element and the end run
// counts as moved too.
test.each([
  ['a[bc]|', ['<moveMark>bc<moveMark>'], false],
  ['a[b¶c¶]|d', ['<moveMark>b', `c<${RunElementKind.MoveMark}>`], true],
])('the new place of the moved text in %s has marks at both ends', (source, texts, isMarkMoved) => {
  trackChanges.move = { name: 'move1', userId: 'me', isFrom: false }
  const fragment = copySelected(textContainer(source))
  markAsMoveDestination(fragment, {})
  expect(fragment.getParagraphs().map(paragraph => describeParagraph(paragraph).replace('|', ''))).toEqual(texts)
  const endRun = endRunOf(fragment.getParagraphs().at(-1)!)!
  // An end run without review info also gives false here, which is enough for the first row.
  expect(endRun.reviewInfo?.MoveType === c_oZylRevisionsMove.MoveTo).toBe(isMarkMoved)
})

test('text with a table counts as inserted instead of moved, unless the move is forced', () => {
  const move = (trackChanges.move = { name: 'move1', userId: 'me', isFrom: false })
  const fragment = copySelected(textContainer('a[b¶<c>¶d]|'))
  markAsMoveDestination(fragment, {}, { isForced: true })
  expect([trackChanges.move, describeParagraph(fragment.getParagraphs()[0]!)]).toEqual([move, '<moveMark>b|'])
  // The unforced call has to come last, because it clears the move that the forced call needs.
  markAsMoveDestination(fragment, {})
  expect(trackChanges.move).toBeUndefined()
})
