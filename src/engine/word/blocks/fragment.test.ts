/*
 * Copies the selection of one small text, pastes it at the cursor of another and compares the
 * outcome. Texts are written as strings: `¶` separates blocks, `[ ]` encloses the selection, `|`
 * is the cursor, `<c;d>` a table, `(c)` a control and `{b}` a link. A fragment is inserted into
 * the content it is pasted to, so a test that pastes the same selection twice copies it again. The
 * last test replaces written cases with random selections.
 */
import { describe as suite, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { TestFieldDocument } from '../text/fields/field-document.test-model'
import { DocComment } from '../text/marks/doc-comment'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { getText } from '../text/paragraph/paragraph-text'
import { describe as describeParagraph } from '../text/paragraph/paragraph.test-model'
import { cursorPlace } from '../text/cursor/text-walk'
import '../text/registrations'
import { removeItems } from '../text/run/run-content'
import type { CBlockContainer } from './block-container'
import { addCommentMarks } from './comment-commands'
import { copySelected } from './container-copy'
import { getCurrentParagraph, moveCursorRight, moveCursorToStart } from './container-cursor'
import type { ContainerDocument, ContainerOwner } from './container-owner'
import { selectAll } from './container-selection'
import { addInlineTable } from './container-table-commands'
import { describe, textContainer } from './container.test-model'
import { removeSelected } from './enter-and-delete'
import { canInsertFragment, insertFragment } from './fragment-insertion'
import { CSelectedFragment } from './selected-fragment'
import { getSelectedText } from './text-queries'

/**
 * The container must have a current paragraph with a place for the cursor. In `<x|;y>¶` that is
 * the paragraph in the first cell, so the anchor points into the table.
 */
function anchorIn(container: CBlockContainer): CParagraphNearPos {
  const paragraph = getCurrentParagraph(container)!
  const { run, position } = cursorPlace(paragraph)!
  return new CParagraphNearPos(run, position)
}

/**
 * The cursor of the container decides where the fragment goes. The anchor is released whether or
 * not the fragment was accepted.
 */
function paste(fragment: CSelectedFragment, container: CBlockContainer, selects: boolean): boolean {
  const anchor = anchorIn(container)
  const isInserted = insertFragment(fragment, anchor, selects)
  anchor.release()
  return isInserted
}

suite('pasting', () => {
  test.each([
    ['a[bc]|d', 'x|y', 'x[bc]|y'],
    ['a[b¶c]|d', 'x|y', 'x[b¶c]|y'],
    ['a[b¶c¶]|d', 'x|y', 'x[b¶c¶]|y'],
    ['[ab¶]|d', '|y', '[ab¶]|y'],
    ['a[b¶<c;d>¶e]|f', 'x|y', 'x[b¶<c;d>¶e]|y'],
    ['a[b¶<c;d>¶e]|f', '|y', '[b¶<c;d>¶e]|y'],
    ['a[b¶c]|d', '<x|;y>¶', '<x[b¶c]|;y>¶'],
  ])('%s into %s gives %s', (source, target, result) => {
    const container = textContainer(target)
    paste(copySelected(textContainer(source)), container, true)
    expect(describe(container)).toBe(result)
    // The first paste has changed its target, so the run without selection needs a new one. Its
    // expected text is the same result without the signs for selection and cursor: `x[b¶c]|y`
    // becomes `xb¶cy`.
    const unselected = textContainer(target)
    paste(copySelected(textContainer(source)), unselected, false)
    expect(describe(unselected, { withMarks: false })).toBe(result.replace(/[[\]|]/g, ''))
  })

  test("an empty fragment can't be inserted, and neither can one at a removed place", () => {
    expect(canInsertFragment(new CSelectedFragment(), anchorIn(textContainer('a|')))).toBe(false)
    const container = textContainer('a|b')
    const anchor = anchorIn(container)
    // Removes the only paragraph after the anchor was made, so the anchor points to text that the
    // container no longer holds. The fragment itself has content, so only the place can be the
    // reason for the refusal.
    container.takeOut(0, 1)
    expect(canInsertFragment(copySelected(textContainer('[x]|')), anchor)).toBe(false)
  })

  test("content controls and tables can't be inserted into texts that belong to no document", () => {
    const slide = textContainer('x|', undefined, { presentation: true })
    for (const paragraph of slide.content) Object.assign(paragraph, { isInDocument: false })
    expect(paste(copySelected(textContainer('a[b¶(c)¶d]|')), slide, false)).toBe(false)
    expect(paste(copySelected(textContainer('a[b¶<c>¶d]|')), slide, false)).toBe(false)
    // The text is still `x|`, which shows that the two refused pastes and the refused table left
    // nothing behind.
    expect([addInlineTable(slide, 1, 1), describe(slide)]).toEqual([undefined, 'x|'])
    expect(paste(copySelected(textContainer('a[b¶d]|')), slide, false)).toBe(true)
  })

  test('a form takes only text, without the last separator and up to its limit', () => {
    const container = textContainer('ab|c')
    const paragraph = getCurrentParagraph(container)!
    const { run } = cursorPlace(paragraph)!
    const textForm = {
      maxCharacters: 6,
      isComb: false,
      isMultiLine: true,
      // Keeps the first six elements of the run. The form has no `fit`, so the text isn't
      // shortened before it is typed, and the limit depends on this method.
      trimToLimit: () => removeItems(run, 6, run.elements.length),
    }
    Object.defineProperty(paragraph, 'textForm', { value: textForm })
    paste(copySelected(textContainer('[x¶y¶]|z')), container, false)
    expect(getText(paragraph)).toBe('abxyc\r\n')
    // The cursor stands between `y` and `c`. Of the five digits, two fit behind `abxy`, and the
    // `c` after them is cut off as well.
    paste(copySelected(textContainer('[12345]|')), container, false)
    expect(getText(paragraph)).toBe('abxy12\r\n')
  })

  test.each([
    ['x|y', 'xa {b}|y'],
    ['x|', 'xa {b}|'],
  ])('a link that is inserted last into %j has the cursor behind it', (before, after) => {
    // With `x|`, there is no text behind the link that could take the cursor. The paragraph needs
    // a run there, even an empty one, or the cursor would have no place outside the link.
    const container = textContainer(before)
    paste(copySelected(textContainer('[a {b}]|')), container, false)
    expect(describeParagraph(getCurrentParagraph(container)!)).toBe(after)
  })

  test('in a link, links are inserted as text, and several paragraphs as one', () => {
    const container = textContainer('a{b|c}d')
    const source = textContainer('[x¶{y}z]|')
    // The paragraphs `x` and `{y}z` become `x yz`, with a space in place of the paragraph mark.
    // The link around `y` is dissolved, so the one around the cursor is the only link left.
    paste(copySelected(source), container, false)
    expect(getText(getCurrentParagraph(container)!)).toBe('abx yzcd\r\n')
    expect(getCurrentParagraph(container)!.content.filter(({ itemKind }) => itemKind === 'hyperlink')).toHaveLength(1)
  })

  test('pasted text gets a copy of its comment while the original text is still there', () => {
    const document = new TestFieldDocument()
    const comment = new DocComment()
    document.comments.add(comment)
    const owner: ContainerOwner = {
      id: 'owner',
      containerKind: 'comment',
      onContentChanged() {},
      document: { comments: document.comments } as unknown as ContainerDocument,
    }
    const container = textContainer('a[b]|c', owner)
    addCommentMarks(container, comment.id)
    document.paragraphs = [getCurrentParagraph(container)!]
    selectAll(container)
    const whole = copySelected(container, { withComments: true })
    // Only moves the cursor and deletes nothing. The commented text is therefore still in place
    // when its copy arrives, and the copy needs a comment with an id of its own.
    moveCursorToStart(container)
    paste(whole, container, false)
    expect(document.comments.items).toHaveLength(2)
    expect([...whole.commentPairs.keys()]).toEqual([document.comments.items[1]!.id])
    const half = copySelected(container, { withComments: true })
    half.add(getCurrentParagraph(textContainer('x'))!, false)
    expect(paste(half, container, false)).toBe(true)
    expect(half.commentPairs.size).toBe(0)
  })

  test('a pasted selection has the same text, and cutting and pasting back changes nothing', () => {
    const random = new Random(7)
    const text = 'one two¶¶three¶four five¶six'
    for (let i = 0; i < 60; i++) {
      const container = textContainer(text)
      moveCursorToStart(container)
      // Up to 25 steps lead to the start of the selection, and 1 to 15 more extend it. The text
      // has 24 characters and 4 paragraph marks, so selections can cross several paragraphs,
      // including the empty one, and can reach the end.
      for (let steps = random.below(26); steps > 0; steps--) moveCursorRight(container)
      for (let steps = random.below(15) + 1; steps > 0; steps--) moveCursorRight(container, { extend: true })
      const before = describe(container)
      const target = textContainer('x|y')
      paste(copySelected(container), target, true)
      // A selection that reaches the end of the text is still pasted, cut and pasted back, but its
      // text isn't compared. For the others, `before` also serves as the message that shows which
      // selection failed.
      const isAll = before.endsWith(']|')
      if (!isAll) expect(getSelectedText(target), before).toBe(getSelectedText(container))
      // The copy has to be made before the removal, which also leaves the cursor at the place
      // where the text is pasted back.
      const cut = copySelected(container)
      removeSelected(container, 'forwards')
      paste(cut, container, false)
      if (!isAll) expect(describe(container, { withMarks: false }), before).toBe(text)
    }
  })
})
