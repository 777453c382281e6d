/*
 * Checks `copyParagraph` on paragraphs written as short strings, in which `|` is the cursor, `[ ]`
 * the selection, `{ }` a hyperlink and `/` a border between runs. The copy is described in the
 * same notation or read property by property. Besides the text, the tests cover the ids, the
 * styles and tracked changes, and the undo history.
 */
import { expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraphProps } from '../props/paragraph-props'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { isTextRun } from '../cursor/content-pos'
import { typeTextAtCursor } from '../typing/typing'
import { copyParagraph } from './copy'
import { describe, textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'

// The copy has an end run of its own, so a selection that includes the mark, as in `a[b¶]|`, must
// not bring in a second one. Without a selection, as in `ab|`, no items are copied, but the new
// paragraph still has its mark.
test.each([
  ['a/b{c}d', {}, '|a/b{c}d'],
  ['a[b/c/d]|e', { isSelectedOnly: true }, '|b/c/d'],
  ['a[b¶]|', { isSelectedOnly: true }, '|b'],
  ['ab|', { isSelectedOnly: true }, '|'],
])('copying %j with the options %j gives %j', (notation, options, after) => {
  const paragraph = textParagraph(notation)
  const copy = copyParagraph(paragraph, options)
  expect(describe(copy, { withRuns: true })).toBe(after)
  const ids = new Set([paragraph.id, ...[...runsOf(paragraph)].map(run => run.id)])
  expect([copy.id, ...[...runsOf(copy)].map(run => run.id)].filter(id => ids.has(id))).toEqual([])
  expect([...runsOf(copy)].filter(run => run.holdsEndMark())).toHaveLength(1)
})

test('a copy for another document uses the styles of that document, and has tracked changes only on request', () => {
  const paragraph = textParagraph('a')
  const info = new CReviewInfo({ Type: ReviewType.Removed }).share()
  const before = new CParagraphProps({ PStyle: 'old' })
  paragraph.pr = new CParagraphProps({ PStyle: 'old', PrChange: { before, info } }).share()
  for (const run of paragraph.content.filter(isTextRun)) {
    run.pr = new CRunProps({ RStyle: 'other' }).share()
    run.reviewInfo = info
  }
  const seen = [true, false].map(withReviewInfo => {
    // The map has no entry for `other`, so the runs are expected to have no style rather than an
    // id from the old document.
    const { pr, content } = copyParagraph(paragraph, { withReviewInfo, styleIds: new Map([['old', 'new']]) })
    const runs = content.filter(isTextRun)
    const { info: change, before: unchanged } = pr.PrChange ?? {}
    const runTypes = runs.map(run => run.reviewInfo?.Type)
    return [pr.PStyle, unchanged?.PStyle, change?.Type, runs.map(run => run.pr.RStyle), runTypes]
  })
  const { Removed } = ReviewType
  expect(seen).toEqual([
    ['new', 'new', Removed, [undefined, undefined], [Removed, Removed]],
    ['new', undefined, undefined, [undefined, undefined], [undefined, undefined]],
  ])
})

test('copying changes nothing in the document, so that an undone change can still be redone', () => {
  const history = useHistory(new History())
  const paragraph = textParagraph('a[{b}]|')
  // Undoing one of the two steps leaves `d` to be redone. The text goes into other paragraphs, so
  // the selection to copy stays as it is.
  for (const text of ['c', 'd']) {
    history.createPoint()
    typeTextAtCursor(textParagraph('|'), text)
  }
  history.undo()
  copyParagraph(paragraph, { isSelectedOnly: true })
  expect(history.canRedo()).toBe(true)
})
