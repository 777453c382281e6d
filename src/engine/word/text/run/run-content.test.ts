/*
 * Checks how editing a run's elements affects what depends on them: cursor, selection, colour
 * marks, held positions, the history and copies. Most tests build a paragraph from a short
 * notation, in which `|` is the cursor and brackets enclose the selection, change its first run,
 * and compare the result in the same notation or as plain text. The changes are recorded in the
 * history that is set up before each test, so they can be undone and redone.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraphNearPos, isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { CCollabMarks } from './collab-marks'
import { type MathRunPart, CTextRun } from './text-run'
import { addText, removeItems } from './run-content'
import { copyRun } from './run-copy'
import { splitRun } from './run-split'
import { getSelectedText } from './run-text'
import { CRunElement } from './run-element'

let history: History

// A new history with an open point for each test keeps changes of earlier tests out of undo and
// out of the item count.
beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
})

function runOf({ content }: CParagraph, index = 0): CTextRun {
  const item = content[index]
  if (!item || !isTextRun(item)) throw new Error(`Item ${index} is no run`)
  return item
}

// An empty list of arguments adds the letter at the end. A count of 0 changes nothing, and a count
// of 9 stops at the end of the run.
test.each<[string, string, [position?: number, count?: number], string]>([
  // before     change     position, count     after
  ['one| two', 'adding a letter', [3], 'onex| two'],
  ['one| two', 'adding a letter', [4], 'one| xtwo'],
  ['one| two', 'adding a letter', [], 'one| twox'],
  ['a[bc]|d', 'adding a letter', [1], 'ax[bc]|d'],
  ['a[bc]|d', 'adding a letter', [2], 'a[bxc]|d'],
  ['ab|cd', 'removing text', [1, 2], 'a|d'],
  ['ab[cde]|f', 'removing text', [4, 2], 'ab[cd]|'],
  ['ab|[cde]f', 'removing text', [0, 4], '|[e]f'],
  ['abc|', 'removing text', [1, 0], 'abc|'],
  ['abc|', 'removing text', [1, 9], 'a|'],
])(
  'in "%s", %s (position, count: %j) adjusts the cursor and selection to "%s", and can be undone and redone',
  (before, change, [position, count], after) => {
    const paragraph = textParagraph(before)
    if (change === 'adding a letter') addText(runOf(paragraph), 'x', position)
    else removeItems(runOf(paragraph), position!, count!)
    expect(describe(paragraph)).toBe(after)
    const text = after.replace(/[|[\]]/g, '')
    // The array is evaluated from left to right, so the text is read once after undo and once
    // after redo. Only the text is compared, without cursor and selection.
    expect([history.undo() && describeText(paragraph), history.redo() && describeText(paragraph)]).toEqual([
      before.replace(/[|[\]]/g, ''),
      text,
    ])
  },
)

function describeText(paragraph: CParagraph): string {
  return describe(paragraph).replace(/[|[\]]/g, '')
}

test('splitting a run moves the cursor, selection, marks and held positions with their elements', () => {
  const paragraph = textParagraph('ab[cdef]|g')
  const run = runOf(paragraph)
  run.reviewInfo = new CReviewInfo({ Type: ReviewType.Added }).share()
  run.collabMarks = new CCollabMarks()
  // The mark crosses the split at 4, so it has to be divided: 3 to 4 stays on the left, and 4 to 6
  // becomes 0 to 2 on the right.
  run.collabMarks.mark(3, 6, { r: 255, g: 0, b: 0 })
  const places = [2, 4, 6].map(position => new CParagraphNearPos(run, position))
  // Positions that end a range behave differently at the split itself. The end at 4 stays with the
  // text before it, as 'left 4', while the ordinary position 4 becomes 'right 0'.
  const ends = [4, 6].map(position => new CParagraphNearPos(run, position, { isEnd: true }))
  const heldPlaces = () =>
    [...places, ...ends].map(place => `${place.run === run ? 'left' : 'right'} ${place.position}`)

  const right = splitRun(run, 4)
  // Cursor and selection end were at 6, which is 2 in the right run. The selection began before
  // the split, so it begins at 0 there.
  expect([right.cursor, right.selectionStart, right.selectionEnd, right.reviewType]).toEqual([
    2,
    0,
    2,
    ReviewType.Added,
  ])
  expect([run, right].map(({ collabMarks }) => collabMarks?.ranges)).toMatchObject([
    [{ start: 3, end: 4 }],
    [{ start: 0, end: 2 }],
  ])
  expect(describe(paragraph)).toBe('ab[cd]|')
  const split = ['left 2', 'right 0', 'right 2', 'left 4', 'right 2']
  expect(heldPlaces()).toEqual(split)
  history.undo()
  expect(heldPlaces()).toEqual(['left 2', 'left 4', 'left 6', 'left 4', 'left 6'])
  history.redo()
  expect(heldPlaces()).toEqual(split)
})

test('undoing a removal restores a held range in the removed text', () => {
  const run = runOf(textParagraph('abcdef|'))
  const range = [new CParagraphNearPos(run, 2), new CParagraphNearPos(run, 4, { isEnd: true })]
  removeItems(run, 2, 2)
  // The positions are read before undo, because the same objects move back to 2 and 4 afterwards.
  const removed = range.map(({ position }) => position)
  history.undo()
  expect([removed, range.map(({ position }) => position)]).toEqual([
    [2, 2],
    [2, 4],
  ])
})

test('added text stays the same, except for control characters and halves of surrogate pairs', () => {
  const run = new CTextRun()
  const text = 'a\tb\nc d\u00a0e\u0301 👩‍👩‍👧 🇩🇪 \u{10ffff}'
  // Without a position the text goes to the end of the empty run, so the returned position equals
  // the number of elements.
  expect(addText(run, `${text}\r\u0000\v\u0085\f\ud800`)).toBe(run.elements.length)
  expect(getSelectedText(run, { all: true, tabText: '\t', lineBreakText: '\n' })).toBe(`${text}\n\n\ufffd`)
  // The number of history items doesn't grow with the text, since `addText` inserts its elements
  // in one call.
  expect(history.points[0]?.items.length).toBe(2)
})

test('an element is told about its removal while it is still in the run', () => {
  const run = new CTextRun()
  addText(run, 'abc')
  const indexes: number[] = []
  const element = run.elements[1]
  // After the removal, `indexOf` would return -1 instead of 1.
  if (element) element.onRemoved = () => indexes.push(run.elements.indexOf(element))
  removeItems(run, 0, 2)
  expect(indexes).toEqual([1])
})

test('a text form ignores tabs and line breaks, and cuts text that is too long', () => {
  const run = new CTextRun()
  // `trimToLimit` is called after the insertion, so `elements.length` already includes the excess.
  // `removeItems` stops at the end of the run, which makes this count large enough.
  const textForm = { maxCharacters: 3, isComb: false, trimToLimit: () => removeItems(run, 3, run.elements.length) }
  run.setParent({ id: 'form', content: [run], onItemChanged() {}, textForm })
  // Without the three control characters, six elements are inserted. Three are left after
  // trimming, and the returned position is limited to 3 rather than 6.
  expect([addText(run, 'a\tb\n\vc de'), getSelectedText(run, { all: true })]).toEqual([3, 'abc'])
})

test('a copy has its own elements and the style ids of the new document, but tracked changes only on request', () => {
  const run = runOf(textParagraph('ab[\td]|e'))
  const before = new CRunProps({ Bold: true })
  run.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed }).share()
  run.pr = new CRunProps({ RStyle: '1', PrChange: { before, info: run.reviewInfo } }).share()

  const plain = copyRun(run, { isSelectedOnly: true, styleIds: new Map([['1', '7']]) })
  expect([plain && getSelectedText(plain, { all: true }), plain?.pr.toObject()]).toEqual([' d', { RStyle: '7' }])
  // The compared element is the tab, which belongs to a single run. Letters are shared, so the
  // same check on a letter would say nothing about copying.
  expect([plain?.reviewInfo, plain?.paragraph, plain?.elements[0] === run.elements[2]]).toEqual([
    undefined,
    undefined,
    false,
  ])

  // Without `isSelectedOnly` all five elements are copied, although only two are selected.
  const tracked = copyRun(run, { withReviewInfo: true })
  expect([tracked?.elements.length, tracked?.pr.PrChange?.before.Bold, tracked?.reviewType]).toEqual([
    5,
    true,
    ReviewType.Removed,
  ])
  expect(copyRun(runOf(textParagraph('|')), { isSelectedOnly: true })).toBe(undefined)
})

test('a run in an equation creates special elements for characters, and splits into two runs of its kind', () => {
  class MathText extends CRunElement {
    readonly kind = 30
    copy(): MathText {
      return new MathText()
    }
  }
  // The smallest equation part that works here. It turns every code point into a `MathText`, even
  // the line feed, and `copy` returns a new object each time.
  const part: MathRunPart = {
    copy: () => ({ ...part }),
    releaseStart() {},
    createText: () => new MathText(),
    convert: () => undefined,
    write: () => {},
    read: () => part,
  }
  const run = new CTextRun()
  run.math = part
  addText(run, 'a b\n')
  const right = splitRun(run, 2)
  expect([...run.elements, ...right.elements].map(element => element.kind)).toEqual([30, 30, 30, 30])
  // The right run needs a part of its own: neither none at all nor the same object as the left
  // run.
  expect([right.math === undefined, right.math === part]).toEqual([false, false])
})
