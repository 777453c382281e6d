/*
 * Checks which items remain after a correction of the content, and where the cursor goes if it
 * can't stay at a position. Item tests write a paragraph as one letter per item, while cursor
 * tests write its text with braces around a container, a bar for the cursor and square brackets
 * around a selection. In both cases the paragraph is built from the notation, changed, and written
 * back in the same notation to be compared.
 */
import { expect, test } from 'vitest'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import type { ParagraphItem } from '../item-contract'
import { CTextRun } from '../run/text-run'
import { CParagraphContentPos, CParagraphNearPos, isTextRun } from '../cursor/content-pos'
import { getContentPos, getEndPos, getStartPos, selectAll, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, placeAt } from '../cursor/text-walk'
import { removeAtCursor } from '../typing/typing'
import { TestContainer } from './container.test-model'
import { correctContent, correctPosToRun, setContentPos } from './content-correction'
import { CParagraph } from './paragraph'
import { describe, textParagraph } from './paragraph.test-model'
import { insertContentItem, detachContentItems } from './paragraph-content'

/**
 * Creates a paragraph. "a" is a run with text, "-" an empty run, "L" a hyperlink with text and "l" an empty hyperlink.
 * The last run, with the end mark, has no letter.
 */
function paragraphOf(letters: string): CParagraph {
  const paragraph = new CParagraph()
  paragraph.fill(Array.from(letters, createItem))
  return paragraph
}

function createItem(letter: string): ParagraphItem {
  // The link for "l" isn't without items: it contains an empty run, and still counts as empty.
  const run = textParagraph(letter === 'a' || letter === 'L' ? 'a' : '').content[0]?.copy({}) ?? new CTextRun()
  return letter.toUpperCase() === 'L' ? new CHyperlinkContainer().fill([run]) : run
}

function lettersOf({ content }: CParagraph): string {
  const letters = content.map(item => (isTextRun(item) ? (item.isEmpty() ? '-' : 'a') : item.isEmpty() ? 'l' : 'L'))
  // The run with the end mark is dropped, as it has no letter in the notation.
  return letters.slice(0, -1).join('')
}

// An empty run is removed only between a preceding item and a run that isn't the last one. In
// "-a--", this removes the third item: the first has nothing before it, and the fourth is followed
// by the end mark. Two links share the one empty run between them.
test.each([
  // before  cursor  after
  ['', 0, '-'],
  ['L', 0, '-L-'],
  ['LL', 0, '-L-L-'],
  ['l', 0, '-l-'],
  ['al', 0, 'a'],
  ['ala', 0, 'aa'],
  ['ala', 1, 'ala'],
  ['a-a', 0, 'aa'],
  ['a-a', 1, 'a-a'],
  ['-a--', 1, '-a-'],
])('the items %j with the cursor in item %i become %j ("-": empty run, "l": empty link)', (before, cursor, after) => {
  const paragraph = paragraphOf(before)
  paragraph.cursor.index = cursor
  correctContent(paragraph)
  expect(lettersOf(paragraph)).toBe(after)
})

test('empty items are kept on request, and while a place in them is held', () => {
  const paragraph = paragraphOf('a-l-a')
  const [, run] = paragraph.content
  if (!run || !isTextRun(run)) throw new Error('The second item is a run')
  correctContent(paragraph, 0, 4, { keepsEmpty: true })
  const place = new CParagraphNearPos(run, 0)
  // The comma operator corrects the content first and then reads the letters. While the place is
  // held, the link and the run after it go, but the run with the place stays.
  const seen = [lettersOf(paragraph), (correctContent(paragraph), lettersOf(paragraph))]
  place.release()
  expect([...seen, (correctContent(paragraph), lettersOf(paragraph))]).toEqual(['a-l-a', 'a-a', 'aa'])
})

test.each([
  ['a{|b}c', 'a|{b}c'],
  ['a{b|}c', 'a{b}|c'],
  ['a{b|c}d', 'a{b|c}d'],
  ['ab|¶', 'ab|'],
])('setting the cursor to %s moves it to %s', (notation, after) => {
  const paragraph = textParagraph(notation)
  // The position is the one the cursor already has, so any movement comes from the correction.
  setContentPos(paragraph, getContentPos(paragraph))
  expect(describe(paragraph)).toBe(after)
})

test.each([
  ['a|b{cd}e', 'ab{|cd}e'],
  ['ab{c|d}e', 'ab{c|d}e'],
  ['ab{cd}e|', 'ab{cd|}e'],
])('in a fixed form, setting the cursor to %s moves it to %s', (notation, after) => {
  const paragraph = textParagraph(notation, { parent: Object.assign(new TestContainer(), { isFixedForm: true }) })
  // Item 0 is the text before the brace, so item 1 is the container that becomes the form.
  Object.assign(paragraph.content[1] ?? {}, { isForm: true })
  const position = getContentPos(paragraph)
  for (const isExact of [false, true]) {
    // Both passes begin at the start of the form, so the second can't profit from where the first
    // left the cursor. Even an exact position is kept in the form, because that limit is applied
    // before `isExact` is looked at.
    setContentPos(paragraph, new CParagraphContentPos(1, 0, 0))
    setContentPos(paragraph, position, { isExact })
    expect(describe(paragraph)).toBe(after)
  }
  selectAll(paragraph)
  const all = describe(paragraph)
  setSelectionContentPos(paragraph, getStartPos(paragraph), getEndPos(paragraph))
  // The bar is removed because the comparison is about the selected text, not about the end at
  // which the cursor is.
  expect([all, describe(paragraph)].map(text => text.replace('|', ''))).toEqual(['ab{[cd]}e', 'ab{[cd]}e'])
  // Removing all the text leaves the empty form in place, with the cursor in it.
  removeAtCursor(paragraph, 'backwards')
  expect(describe(paragraph)).toBe('ab{|}e')
})

class ClosedLink extends CHyperlinkContainer {
  override canHoldCursor(): boolean {
    return false
  }
}

test("a position in an item that can't hold the cursor leads to the previous item, or else to the next one", () => {
  const paragraph = textParagraph('ab')
  const closed = new ClosedLink().fill([new CTextRun()])
  const corrected = [0, 1].flatMap(index => {
    insertContentItem(paragraph, index, closed)
    // One position leads down to a run in the link, the other stops at the link itself. Both have
    // to give the same result.
    const positions = [new CParagraphContentPos(index, 0, 0), new CParagraphContentPos(index)]
    const places = positions.map(position => placeAt(paragraph, correctPosToRun(paragraph, position)))
    detachContentItems(paragraph, index, 1)
    // The places are turned into positions after the link is detached, so indexes count without
    // it. With the link at 0, the start of "ab" is found, and with the link at 1, its end, which
    // is offset 2.
    return places.map(place => place && contentPosOf(place))
  })
  const [start, end] = [new CParagraphContentPos(0, 0), new CParagraphContentPos(0, 2)]
  expect(corrected).toEqual([start, start, end, end])
})
