/*
 * Converts comments from editor records to interface objects and back, for the lower-case field
 * names of cells and the capitalised ones of text. With one argument, `toRecord` builds the record
 * from the object alone. With an earlier record as well, it matches replies by author and time and
 * merges the changes into it.
 */
import { expect, test } from 'vitest'
import { CommentData } from '../../../cell/model/comments/comment-data'
import { DocCommentData } from '../../../word/text/marks/doc-comment'
import { zyl_CCommentData, zyl_CCommentDataWord } from './comment-data'

test('a comment on a cell keeps its content and replies on the way to the interface and back', () => {
  const answer = new CommentData({ text: 'Yes', userId: 'b', userName: 'Bob' })
  const record = new CommentData({ text: 'Right?', time: '10800000', utcTime: '0', solved: true, replies: [answer] })
  const shown = new zyl_CCommentData(record, 'sheet1_7')
  expect([shown.zyl_getId(), shown.zyl_getSolved(), shown.zyl_getDocumentFlag()]).toEqual(['sheet1_7', true, false])
  expect(shown.zyl_getReply(0)?.zyl_getUserName()).toBe('Bob')
  expect(shown.toRecord(CommentData).isEqual(record)).toBe(true)
  const another = new zyl_CCommentData()
  another.zyl_putText('No')
  // The constructor made its own array of replies, so this leaves `record` with one answer.
  shown.zyl_addReply(another)
  expect(shown.toRecord(CommentData).replies?.map(({ text }) => text)).toEqual(['Yes', 'No'])
})

test('a reply keeps its date when an older one without a date is deleted', () => {
  const [undated, dated] = [{ text: 'Yes' }, { text: 'No', time: '10800000', utcTime: '5' }]
  // Both replies share an author, so only the date tells them apart.
  const replies = [undated, dated].map(reply => new CommentData({ ...reply, userId: 'b' }))
  const record = new CommentData({ text: 'Right?', replies })
  const shown = new zyl_CCommentData({ text: 'Right?', replies: replies.slice(0, 1) })
  // The dated reply must not match index 0, where `hasTime` differs. `isOfTime` alone accepts an
  // undated predecessor, and `changesSince` would then drop '5' as unchanged.
  const other = new zyl_CCommentData({ text: 'Right?', replies: replies.slice(1) })
  expect(
    [shown, other].map(comment => comment.toRecord(CommentData, record).replies?.map(({ utcTime }) => utcTime)),
  ).toEqual([[undefined], ['5']])
})

test('a comment on text keeps its content and replies on the way to the interface and back', () => {
  const answer = new DocCommentData({ Text: 'Yes', UserName: 'Bob' })
  const record = new DocCommentData({ Text: 'Right?', QuoteText: 'all', UserId: 'a', UtcTime: '5', Replies: [answer] })
  const shown = new zyl_CCommentDataWord(record, '7')
  expect([shown.zyl_getQuoteText(), shown.zyl_getHollowMereTime(), shown.zyl_getRepliesCount()]).toEqual([
    'all',
    '5',
    1,
  ])
  // Without an earlier record, nothing can fill in a field lost between `Text` and `text`.
  expect(shown.toRecord(DocCommentData).isEqual(record)).toBe(true)
})
