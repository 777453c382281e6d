/*
 * Tests that the removal of an equation left empty joins the undo step of the deletion before it,
 * by moving the cursor between two paragraphs and comparing their text.
 */
import { beforeEach, expect, test } from 'vitest'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { removeSelected } from '../blocks/enter-and-delete'
import { describeMath, mathParagraph } from '../math/math.test-model'
import { isParagraph } from '../text/layout/paragraph-spacing'
import '../text/registrations'
import { documentHistory, textDocument } from './document.test-model'
import { removeLeftItem } from '../blocks/left-items'

beforeEach(resetEngine)

test('removes an equation that the cursor leaves empty, restores it with its text on undo, and keeps redo possible', () => {
  const document = textDocument('|')
  runWithoutHistory(() => {
    document.takeOut(0, 1)
    document.putIn(0, [mathParagraph('a$x|$b', document), mathParagraph('c|', document)])
  })
  const text = () =>
    document.content
      .map(element => (isParagraph(element) ? describeMath(element) : ''))
      .join(' ')
      .replaceAll('|', '')
  const goTo = (paragraph: number): boolean => {
    document.cursor.index = paragraph
    return removeLeftItem(document, document)
  }
  goTo(0)
  documentHistory.runAction(0, () => removeSelected(document, 'backwards'))
  // The cursor is still inside the empty equation, so it stays and shows as two dollar signs. Only
  // the move to the second paragraph removes it.
  expect([goTo(0), text()]).toEqual([false, 'a$$b c'])
  expect([goTo(1), text()]).toEqual([true, 'ab c'])
  // One undo brings back both the equation and its x, because the removal added no step of its
  // own.
  documentHistory.undo()
  expect(text()).toBe('a$x$b c')
  documentHistory.redo()
  // Redo repeats both changes at once, after which nothing is left to redo.
  expect([text(), documentHistory.canRedo()]).toEqual(['ab c', false])
})
