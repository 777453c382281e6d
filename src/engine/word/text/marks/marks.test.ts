/*
 * Tests how bookmark and comment marks behave when text around them is marked, deleted, reordered
 * or restored by undo. Most cases write a paragraph as a string in which square brackets enclose
 * the selected text and a bar is the cursor; `open` turns it into a paragraph of the shared
 * document, and `describe` turns the result back into such a string, with the marks shown as tags.
 * The document and the history are replaced before each test, so nothing carries over. Undo goes
 * back to the latest history point, which decides how much of a test it reverts.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { TestFieldDocument } from '../fields/field-document.test-model'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { setContentPos } from '../paragraph/content-correction'
import { runsOf } from '../paragraph/paragraph-content'
import { removeSelection, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf } from '../cursor/text-walk'
import { removeAtCursor } from '../typing/typing'
import { BookmarkPairing, pairBookmarks } from './bookmark-manager'
import { CParagraphBookmark } from './bookmark-mark'
import { addCommentMarks } from './comment-range'
import { DocComment, DocCommentData } from './doc-comment'

let document: TestFieldDocument
let history: History

beforeEach(() => {
  history = useHistory(new History())
  document = new TestFieldDocument()
  history.createPoint()
})

/**
 * Gives the paragraphs to the document as well as returning them, because comment marks are looked
 * up through the document's paragraph lists.
 */
function open(...notations: readonly string[]): readonly CParagraph[] {
  const paragraphs = notations.map(notation => textParagraph(notation))
  document.setParagraphs(paragraphs)
  return paragraphs
}

/**
 * Pairs bookmark marks. "+1_Toc12" is the start mark of a bookmark with the id 1 and the name "_Toc12", "-1" is its end
 * mark.
 */
function pair(...marks: readonly string[]): readonly [BookmarkPairing, readonly boolean[]] {
  const pairing = new BookmarkPairing()
  const items = marks.map(mark => {
    // The id takes lower-case letters and digits only, so the name begins at the first other
    // character: "+x_Tocx" gives the id "x" and the name "_Tocx".
    const [, sign, bookmarkId = '', name = ''] = /^([+-])([a-z\d]+)(.*)$/.exec(mark) ?? []
    return new CParagraphBookmark({ bookmarkId, name, isStart: sign === '+' })
  })
  for (const item of items) pairBookmarks(pairing, item)
  // Validity is read after all marks have been paired.
  return [pairing, items.map(({ isValid }) => isValid)]
}

// In the second row, the repeated start mark is the invalid one, and the first start keeps the end
// mark. In the third row, start marks without an end are valid but form no pair; "_Ref3a" counts
// as 3, and the id "x" doesn't count towards the highest id.
test.each([
  // marks                         pairs  valid                 highest _Toc, _Ref, id
  [['+1', '-1', '-1'], 1, [true, true, false], [0, 0, 1]],
  [['+1', '+1', '-1'], 1, [true, false, true], [0, 0, 1]],
  [['+7_Toc12', '+9_Ref3a', '+x_Tocx'], 0, [true, true, true], [12, 3, 9]],
  [['+2', '+3', '-2', '-3'], 2, [true, true, true, true], [0, 0, 3]],
])('the number of pairs among the marks %j is %i', (marks, pairs, valid, highest) => {
  const [pairing, isValid] = pair(...marks)
  const { highestToc, highestRef, highestId } = pairing
  expect([pairing.pairs.length, isValid, [highestToc, highestRef, highestId]]).toEqual([pairs, valid, highest])
})

// The two numbers are places between characters, so [0, 3] deletes "abc". While a part of "cd" is
// left, both marks stay around it; [1, 5] deletes "bcde", and the bookmark goes too.
test.each([
  // marked     deleted     left
  ['ab[cd]|ef', [0, 3], '|<bookmark>d<bookmark>ef'],
  ['ab[cd]|ef', [3, 5], 'ab<bookmark>c|<bookmark>f'],
  ['ab[cd]|ef', [1, 5], 'a|f'],
] as const)('in %s with a bookmark, deleting the characters %j leaves %s', (text, [from, to], remaining) => {
  const [paragraph] = open(text)
  if (!paragraph) throw new Error('There is one')
  document.bookmarks.add('Here', paragraph)
  // Computed after the bookmark is added, because its marks change the paragraph's content. Marks
  // aren't run elements, so they don't shift the character numbers.
  const positions = [...runsOf(paragraph)].flatMap(run =>
    run.elements.map((_, position) => contentPosOf({ run, position })),
  )
  const [start, end] = [positions[from], positions[to]]
  if (start && end) setSelectionContentPos(paragraph, start, end)
  removeAtCursor(paragraph, 'backwards')
  expect(describe(paragraph)).toBe(remaining)
  expect(document.bookmarks.bookmarks).toHaveLength(remaining.includes('bookmark') ? 1 : 0)
})

test('a bookmark can be added, found, moved, renamed and removed', () => {
  const [first, second] = open('a[bc]|d', 'e|f')
  if (!first || !second) throw new Error('There are two')
  const { bookmarks } = document
  bookmarks.add('Here', first)
  expect(describe(first)).toBe('a<bookmark>[bc]|<bookmark>d')
  // The name is found regardless of case, and the new id is one above the highest in use.
  expect([bookmarks.find('here')?.start.paragraph, bookmarks.newBookmarkId()]).toEqual([first, '2'])
  // Adding a name that exists moves the bookmark. Nothing is selected in the second paragraph, so
  // both marks land at its cursor.
  bookmarks.add('Here', second)
  expect([describe(first), describe(second)]).toEqual(['a[bc]|d', 'e|<bookmark><bookmark>f'])
  bookmarks.rename('Here', 'There')
  expect([bookmarks.find('Here'), bookmarks.getParagraphs('There')]).toEqual([undefined, [second]])
  bookmarks.remove('There')
  expect(describe(second)).toBe('e|f')
  // No further history point was created in this test, so this reverts more than the last removal,
  // which alone would bring "There" back.
  history.undo()
  expect(bookmarks.bookmarks).toEqual([])
})

/** Adds a comment on the selected text. */
function comment(paragraph: CParagraph, text = 'x'): DocComment {
  const added = new DocComment(new DocCommentData({ Text: text }))
  document.comments.add(added)
  addCommentMarks(paragraph, added.id)
  return added
}

// A comment goes only if the deletion takes its last text. In the last row it has no text from the
// start, so it isn't emptied by the deletion and stays.
test.each([
  // commented   then selected    after                                             the comment is there
  ['a[bc]|d', 'ab[c]|d', 'a<commentMark>b|<commentMark>d', true],
  ['a[bc]|d', 'a[bc]|d', 'a|d', false],
  ['a[bc]|d', '[ab]|cd', '|<commentMark>c<commentMark>d', true],
  ['a[bc]|d', 'ab[cd]|', 'a<commentMark>b|<commentMark>', true],
  ['a[bc]|d', 'abc|d', 'a<commentMark>b|<commentMark>d', true],
  ['a[b]|cd', 'ab|cd', 'a|cd', false],
  ['a|d', 'a|d', '|<commentMark><commentMark>d', true],
])('with a comment on %j, deleting the selection or character in %j leaves %j', (commented, deleted, after, isLeft) => {
  const [paragraph] = open(commented)
  if (!paragraph) throw new Error('There is one')
  const { id } = comment(paragraph)
  const before = describe(paragraph)
  // Separates the deletion from adding the comment; otherwise the undo below would take back the
  // comment too.
  history.createPoint()
  select(paragraph, deleted)
  removeAtCursor(paragraph, 'backwards')
  expect([describe(paragraph), document.comments.getComment(id) !== null]).toEqual([after, isLeft])
  history.undo()
  // Brackets and bars are stripped, so only text and marks are compared, not the cursor or
  // selection.
  expect([describe(paragraph).replace(/[|[\]]/g, ''), document.comments.getComment(id)?.data.Text]).toEqual([
    before.replace(/[|[\]]/g, ''),
    'x',
  ])
})

/** Selects text in the paragraph, as given by a notation of the same text. */
function select(paragraph: CParagraph, notation: string): void {
  // Counts the text characters before the sign, then walks through the runs. If these are "a",
  // "bc" and "d", the "]" in "[ab]|cd" has offset 2, passes "a" and becomes position 1 in "bc". At
  // a border between runs, the end of the earlier run wins unless that run is empty. A missing
  // sign starts at -1 and gives undefined.
  const placeOf = (sign: string) => {
    const index = notation.indexOf(sign)
    let offset = index < 0 ? -1 : notation.slice(0, index).replace(/[|[\]]/g, '').length
    for (const run of runsOf(paragraph)) {
      const { length } = run.elements
      if (offset <= length && offset >= 0 && !(offset === length && run.isEmpty()))
        return contentPosOf({ run, position: offset })
      offset -= length
    }
    return undefined
  }
  const [start, end, cursor] = [placeOf('['), placeOf(']'), placeOf('|')]
  // The selection made by `open` is still there after commenting. Without this, "abc|d" would
  // delete "bc" instead of "c".
  removeSelection(paragraph)
  if (cursor) setContentPos(paragraph, cursor, { isExact: true })
  if (start && end) setSelectionContentPos(paragraph, start, end)
}

test('comments are listed in reading order, and those without a place are last', () => {
  const [first, second] = open('a|b', 'c|d')
  if (!first || !second) throw new Error('There are two')
  const { comments } = document
  const loose = new DocComment()
  comments.add(loose)
  // The later comment is added first, so that the order of adding differs from the reading order.
  const [late, early] = [comment(second), comment(first)]
  const changed = new Map<string, number>()
  for (const added of [loose, late, early]) comments.updateCommentOrder(added, changed)
  expect(comments.orderedComments).toEqual([early, late, loose])
  // A map keeps the place of a key's first entry, so the ids are in the order of the updates, but
  // with the final indexes 2, 1 and 0.
  expect([...changed]).toEqual([loose, late, early].map(({ id, index }) => [id, index]))
  // A full sort finds the same order as the single updates, so no index changes.
  expect(comments.refresh().size).toBe(0)
  comments.removeComment(early.id)
  expect([[...comments.refresh()], describe(first)]).toEqual([
    [
      [late.id, 0],
      [loose.id, 1],
    ],
    'a|b',
  ])
  comments.setCurrentId(late.id)
  expect([comments.getCurrentComment(), comments.getComment(early.id)]).toEqual([late, null])
})

test('replies to replies are removed', () => {
  const reply = new DocCommentData({ Text: 'b', Replies: [new DocCommentData({ Text: 'c' })] })
  const { data } = new DocComment(new DocCommentData({ Text: 'a', Replies: [reply] }))
  expect(data.Replies?.map(({ Text, Replies }) => [Text, Replies])).toEqual([['b', undefined]])
})
