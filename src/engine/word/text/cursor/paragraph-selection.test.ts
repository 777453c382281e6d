/*
 * Tests how the cursor and selection of a paragraph are kept, saved, restored and set from a path.
 * Paragraphs come from a notation in which `/` separates runs, `|` is the cursor, `[ ]` the
 * selection and `¶` the end mark. Each test changes the content or the state and then checks
 * either the raw item indexes or the text that `describe` gives back.
 */
import { expect, test } from 'vitest'
import type { DocPosEdge } from '../block-element'
import type { CInlineContainer } from '../containers/inline-container'
import { CTextRun } from '../run/text-run'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { insertContentItem, isItemParent, removeContentItem, runsOf } from '../paragraph/paragraph-content'
import { CParagraphContentPos, isTextRun } from './content-pos'
import {
  isCursorAtEnd,
  isCursorAtStart,
  isSelectionEmpty,
  removeSelection,
  selectAll,
  setSelectionContentPos,
} from './paragraph-selection'
import {
  getDocSelectionState,
  restoreParagraphSelection,
  saveParagraphSelection,
  setContentPosFromDocPos,
  setDocSelectionState,
} from './selection-states'

const indexes = ({ cursor, selection }: CParagraph) =>
  selection.isUsed ? [cursor.index, selection.start, selection.end] : [cursor.index]

// `a/b/c/d` makes items 0 to 3, with the end mark in item 4. If a selected end is removed, the
// selection shrinks to what is left: removing item 3 from the backward selection 3 to 1 gives 2 to
// 1. Removing items 1 to 3 leaves nothing of the selection 1 to 3, so it ends, and the cursor
// lands on the item that moved up to index 1.
test.each([
  // change, number, position   cursor and selection before and after
  ['adding', 1, 1, [1, 1, 3], [2, 2, 4]],
  ['adding', 1, 2, [1, 1, 3], [1, 1, 4]],
  ['removing', 2, 2, [1, 1, 3], [1, 1, 1]],
  ['removing', 1, 1, [2, 1, 3], [1, 1, 2]],
  ['removing', 3, 1, [3, 1, 3], [1]],
  ['removing', 1, 3, [3, 3, 1], [3, 2, 1]],
  ['removing', 2, 1, [1, 3, 1], [1, 1, 1]],
  ['removing', 1, 4, [4, 0, 4], [3, 0, 3]],
])(
  '%s items (number: %i, position: %i) changes the indexes of the cursor and selection from %j to %j',
  (change, count, position, [cursor = 0, start = 0, end = 0], after) => {
    const paragraph = textParagraph('a/b/c/d')
    setSelectionContentPos(paragraph, new CParagraphContentPos(start, 0), new CParagraphContentPos(end, 0))
    // Set separately, because `setSelectionContentPos` leaves the cursor where it is.
    paragraph.cursor.index = cursor
    if (change === 'adding') insertContentItem(paragraph, position, new CTextRun())
    else removeContentItem(paragraph, position, count)
    expect(indexes(paragraph)).toEqual(after)
  },
)

test.each(['a/b|c/d', 'a[b/{c}d]|', 'a|[b/{c}d]', '|[a¶]'])('restores the cursor and selection of %j', notation => {
  const paragraph = textParagraph(notation)
  const state = saveParagraphSelection(paragraph)
  const states = getDocSelectionState(paragraph)
  const seen = [-1, 1].map(direction => {
    // Overwrites the selection and the cursor before each restore, so that a restore that did
    // nothing would show. The two directions also cover the two ways of saving: one state for the
    // paragraph, and a list of states.
    selectAll(paragraph, direction === 1 ? 1 : -1)
    paragraph.cursor.index = 0
    if (direction === 1) restoreParagraphSelection(paragraph, state)
    else setDocSelectionState(paragraph, states, 0)
    return describe(paragraph)
  })
  // An empty list of states must leave the paragraph as it is.
  setDocSelectionState(paragraph, [], 0)
  // `describe` doesn't show the borders between runs, so the slashes are dropped from the expected
  // text.
  expect([...seen, describe(paragraph)]).toEqual([notation, notation, notation].map(text => text.replaceAll('/', '')))
})

test('ignores empty runs and the end mark at the edges of a paragraph', () => {
  const edges = ['|a', 'a|', 'a|/', '/|a', '|', 'a|{b}'].map(notation => {
    const paragraph = textParagraph(notation)
    return [isCursorAtStart(paragraph), isCursorAtEnd(paragraph)]
  })
  // An empty run next to the cursor doesn't matter, but a link with text does: in `a|{b}` the
  // cursor is at neither edge.
  expect(edges).toEqual([
    [true, false],
    [false, true],
    [false, true],
    [true, false],
    [true, true],
    [false, false],
  ])
  const selections = ['a[]|', 'a[¶]|', 'a[b]|'].map(notation => {
    const paragraph = textParagraph(notation)
    const seen = [isSelectionEmpty(paragraph), isSelectionEmpty(paragraph, { ignoresEndMark: true })]
    removeSelection(paragraph)
    return [...seen, isSelectionEmpty(paragraph)]
  })
  // The columns are the plain check, the check that ignores the end mark, and the check after the
  // selection is removed. Only `a[¶]|` tells the first two apart.
  expect(selections).toEqual([
    [true, true, true],
    [false, true, true],
    [false, false, true],
  ])
})

test.each([
  [1, 'a{b|c}d'],
  [9, 'a{bc}|d'],
])('follows a path to position %i in the run of a hyperlink', (position, after) => {
  const paragraph = textParagraph('|a{bc}d')
  const index = paragraph.content.findIndex(isItemParent)
  const link = paragraph.content[index] as CInlineContainer
  const [run] = runsOf(link)
  const runIndex = link.content.indexOf(run!)
  // Each step names an object and an index in it, from the paragraph down to the run. Position 9
  // is beyond the two elements of the run and must end up behind them.
  const path = [
    { object: paragraph, position: index },
    { object: link, position: runIndex },
    { object: run!, position },
  ]
  setContentPosFromDocPos(paragraph, path, 0)
  expect([describe(paragraph), run!.cursor <= 2]).toEqual([after, true])
})

// A removed item makes the rest of the path meaningless, so the cursor goes to the start of
// whatever is now at that index, or to the end of the text if the index is too large. An `edge`
// overrides the path altogether.
test.each<[string, number, number, { isRemoved?: boolean; edge?: DocPosEdge }, string]>([
  ['ab/cd', 1, 1, {}, 'abc|d'],
  ['ab/cd', 1, 9, {}, 'abcd|'],
  ['ab/cd', 1, 1, { isRemoved: true }, 'ab|cd'],
  ['ab/cd', 9, 1, { isRemoved: true }, 'abcd|'],
  ['ab/cd', 2, 0, {}, 'abcd|'],
  ['ab/cd', 1, 1, { edge: 'start' }, '|abcd'],
  ['ab/cd', 0, 0, { edge: 'end' }, 'abcd|'],
])(
  'in %j, the path to item %i, position %i (%j) leads to %s',
  (text, item, position, { isRemoved = false, edge }, after) => {
    const paragraph = textParagraph(text)
    const run = paragraph.content[item]
    // There is no item 9, so that path ends at the paragraph.
    const path = [{ object: paragraph, position: item, isRemoved }, ...(run ? [{ object: run, position }] : [])]
    setContentPosFromDocPos(paragraph, path, 0, edge)
    expect(describe(paragraph)).toBe(after)
    // The description alone could hide a cursor stored beyond the run's two elements.
    expect(run && isTextRun(run) ? run.cursor : 0).toBeLessThanOrEqual(2)
  },
)
