import { expect, test } from 'vitest'
import { CParagraphProps } from '../props/paragraph-props'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { copyParagraph } from './copy'
import { isTextRun } from './content-pos'
import { describe, textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'

test.each([
  ['a/b{c}d', {}, '|a/b{c}d'],
  ['a[b/c/d]|e', { isSelectedOnly: true }, '|b/c/d'],
  ['a[b¶]|', { isSelectedOnly: true }, '|b'],
  ['ab|', { isSelectedOnly: true }, '|'],
])('%j, copied with %j', (notation, options, after) => {
  const paragraph = textParagraph(notation)
  const copy = copyParagraph(paragraph, options)
  expect(describe(copy, { withRuns: true })).toBe(after)
  const ids = new Set([paragraph.id, ...[...runsOf(paragraph)].map(run => run.id)])
  expect([copy.id, ...[...runsOf(copy)].map(run => run.id)].filter(id => ids.has(id))).toEqual([])
  expect([...runsOf(copy)].filter(run => run.holdsEndMark())).toHaveLength(1)
})

test('a copy for another document has the styles of that one, and tracked changes only on request', () => {
  const paragraph = textParagraph('a')
  const info = new CReviewInfo({ Type: ReviewType.Removed }).share()
  const before = new CParagraphProps()
  paragraph.pr = new CParagraphProps({ PStyle: 'old', PrChange: { before, info } }).share()
  for (const run of paragraph.content.filter(isTextRun)) {
    run.pr = new CRunProps({ RStyle: 'other' }).share()
    run.reviewInfo = info
  }
  const seen = [true, false].map(withReviewInfo => {
    const { pr, content } = copyParagraph(paragraph, { withReviewInfo, styleIds: new Map([['old', 'new']]) })
    const runs = content.filter(isTextRun)
    return [pr.PStyle, pr.PrChange?.info.Type, runs.map(run => run.pr.RStyle), runs.map(run => run.reviewInfo?.Type)]
  })
  const { Removed } = ReviewType
  expect(seen).toEqual([
    ['new', Removed, [undefined, undefined], [Removed, Removed]],
    ['new', undefined, [undefined, undefined], [undefined, undefined]],
  ])
})
