/*
 * Checks how slide comments are placed, found, saved, read back, removed and reported. Most tests
 * build an editor with `editorWithSlides`, change its presentation through the comment functions
 * or the editor's commands, and then look at `slideComments` or `getAllComments`. Saving is tested
 * by writing a presentation to the file format and reading that into an empty one. Two tests skip
 * the editor and feed records or texts straight to the conversion functions. Later steps in a test
 * often rely on the selection, current comment and undo steps left by earlier ones, so their order
 * matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import type { CommentCommands } from '../../common/editor/comments/comment-commands'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { removeSelection } from '../model/commands/text-input'
import {
  changeComment,
  findCommentAt,
  getAllComments,
  insertComment,
  removeCurrentComment,
} from '../model/comments/comment-commands'
import {
  buildAdditionalData,
  buildCommentsFromRecords,
  CWriteCommentData,
  readAdditionalData,
} from '../model/comments/comment-records'
import { CSlideComment, CSlideCommentData } from '../model/comments/slide-comment'
import { CPresentation } from '../model/presentation'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { editorWithSlides, textsOf } from './slides.test-model'

beforeEach(resetEngine)

/**
 * The user id is derived from the name, so a comment by "Ann" has the id "id of Ann", which a test
 * can give to `editor.user`. `more` is spread last and can override any of the other fields.
 */
const by = (userName: string, text: string, more: Partial<CSlideCommentData> = {}) =>
  new CSlideCommentData({ userName, userId: `id of ${userName}`, text, ...more }).share()

/**
 * Reads into a new presentation, so the result holds only what went through the file and nothing
 * left over in memory.
 */
const reopened = ({ presentation }: PresentationEditor): CPresentation => {
  const read = new CPresentation()
  readPptyFile(writePptyFile(presentation), read)
  return read
}

test('new comments are offset from each other and begin at the corner of a selected drawing', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  // A function rather than a value, because the positions are read again after more comments are
  // added.
  const positions = () => presentation.slides[0]!.slideComments.map(({ x, y }) => [x, y].map(Math.round))
  for (const text of ['a', 'b']) insertComment(presentation, by('Ann', text))
  expect(positions()).toEqual([
    [0, 0],
    [5, 4],
  ])
  editor.zyl_selectAll()
  for (const text of ['c', 'd']) insertComment(presentation, by('Ann', text))
  const { right, top } = presentation.slides[0]!.drawings[0]!.bounds
  // "c" starts at the drawing's top right corner and "d" lies 2.4 further right and down.
  // `slice(2)` skips "a" and "b".
  expect(positions().slice(2)).toEqual([[right, top].map(Math.round), [right + 2.4, top + 2.4].map(Math.round)])
  // The point is 3 from "c" but only 0.6 from "d" in both directions. Where comments overlap, the
  // one added later is found.
  expect(findCommentAt(presentation.slides[0]!, right + 3, top + 3)?.data.text).toBe('d')
})

test('new comments stay on the slide, beside a drawing at its edge and after many others', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const slide = presentation.slides[0]!
  // With steps of about 5 and 4, simply adding them up would put the hundredth comment near 495,
  // 396.
  for (let count = 0; count < 100; count++) insertComment(presentation, by('Ann', 'a'))
  selectDrawing(editor.drawings!, slide.drawings[0]!, 0)
  // The great width moves the drawing's right edge, where the next comment would otherwise begin,
  // far to the right.
  presentation.runAction(0, () => transformFields.extX.set(slide.drawings[0]!, 1000))
  insertComment(presentation, by('Ann', 'a'))
  const { width, height } = slide.size
  // A comment needs 4 units of room to the right and below, so one at exactly `width - 4` still
  // counts as inside.
  const isOutside = (comment: CSlideComment) => comment.x + 4 > width || comment.y + 4 > height
  expect(slide.slideComments.filter(isOutside)).toEqual([])
})

test('comments keep their users, replies and positions, however often they are saved', async () => {
  const editor = await editorWithSlides(['One', ''], ['Two', ''])
  const { presentation } = editor
  // Differs from `utcTime` by 123 milliseconds, so the comparison of the data fails if one time is
  // saved in place of the other.
  const time = '1700000000123'
  const comment = insertComment(
    presentation,
    by('Ann', 'first', {
      time,
      utcTime: '1700000000000',
      solved: true,
      guid: '{1}',
      replies: [by('Bob', 'answer'), by('Ann', 'thanks')],
    }),
  )!
  presentation.runAction(0, () => comment.setPosition(10, 77.7))
  editor.zyl_goToSlide(1)
  insertComment(presentation, by('Bob', 'second'))
  insertComment(presentation, by('Cid', 'about all'), true)

  const read = reopened(editor)
  expect(getAllComments(read).map(({ data }) => data)).toEqual(getAllComments(presentation).map(({ data }) => data))
  let saved = read
  // Five more rounds reveal a position that drifts a little with each save. The result is compared
  // with the first reading, not with the original, because the first save may round 77.7 slightly.
  for (let round = 0; round < 5; round++) {
    const next = new CPresentation()
    readPptyFile(writePptyFile(saved), next)
    saved = next
  }
  const [first, again] = [read, saved].map(({ slides }) => slides[0]!.slideComments[0]!)
  expect([again!.x, again!.y]).toEqual([first!.x, first!.y])
  expect([first!.x, first!.y].map(Math.round)).toEqual([10, 78])
})

test('comments with the same number or none are all read, and replies can come before their comment', () => {
  const comment = (text: string, number?: number) => new CWriteCommentData({ authorId: 1, number, text })
  const reply = Object.assign(comment('reply', 9), { parentAuthorId: 1, parentNumber: 5 })
  // "a" and "b" share the number 5, and the reply to number 5 goes to the first of them. "c" and
  // "d" have no number and must not be taken for one comment.
  const records = [reply, comment('a', 5), comment('b', 5), comment('c'), comment('d')]
  const found = buildCommentsFromRecords(records, new Map([[1, 'Ann']]))
  expect(found.map(({ data }) => [data.text, data.replies?.length])).toEqual([
    ['a', 1],
    ['b', undefined],
    ['c', undefined],
    ['d', undefined],
  ])
})

test('comments by unknown authors and replies to missing comments are kept, however often they are saved', async () => {
  const { presentation } = await editorWithSlides(['One', ''])
  // A reply is given the same author for itself and its parent. Without `parentNumber`, the `&&`
  // leaves `parentAuthorId` undefined too.
  const comment = (authorId: number, number: number, text: string, parentNumber?: number) =>
    new CWriteCommentData({ authorId, number, text, parentAuthorId: parentNumber && authorId, parentNumber })
  // Author 7 is not in the map and gets an empty name. Number 1 occurs for both authors, so the
  // reply finds "b" only by author and number together. No comment has number 9, so "lost reply"
  // becomes a comment of its own.
  const records = [comment(1, 1, 'a'), comment(7, 1, 'b'), comment(7, 2, 'reply', 1), comment(1, 2, 'lost reply', 9)]
  const [slide] = presentation.slides
  slide!.slideComments.push(...buildCommentsFromRecords(records, new Map([[1, 'Ann']])))
  const contents = ({ slides }: CPresentation) =>
    slides[0]!.slideComments.map(({ data }) => [data.userName, data.text, data.replies?.map(({ text }) => text)])
  const read = new CPresentation()
  readPptyFile(writePptyFile(presentation), read)
  for (const found of [presentation, read]) {
    expect(contents(found)).toEqual([
      ['Ann', 'a', undefined],
      ['', 'b', ['reply']],
      ['Ann', 'lost reply', undefined],
    ])
  }
})

test('comment data that other programs do not know is saved in a separate text', () => {
  const data = new CSlideCommentData({ userId: 'u1', userName: 'Ann', solved: true })
  // Each entry is a field number, the length of the value and the value, all ended by semicolons:
  // `1;3;Ann;` is field 1 with 3 characters.
  expect(buildAdditionalData(data)).toBe('pinwold_data:0;2;u1;1;3;Ann;2;1;1;')
  // The values contain semicolons and even look like entries. Reading succeeds only if the lengths
  // are followed instead of splitting at semicolons.
  const tricky = { userId: '1;2', userName: 'A;B;', quoteText: '0;1;x;' }
  expect(readAdditionalData(buildAdditionalData(new CSlideCommentData(tricky)))).toEqual(tricky)
  // A length beyond the end of the text yields the characters that are left.
  expect(readAdditionalData('pinwold_data:0;999999999;u1')).toEqual({ userId: 'u1' })
})

test('a key removes the current comment, unless it is hidden, something else is selected, or the user may not comment', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  editor.user = { id: 'id of Ann', name: 'Ann' }
  const { id } = insertComment(presentation, by('Bob', 'mine', { replies: [by('Ann', 'hers')] }))!
  // The current user is Ann, so only her reply goes and Bob's comment stays.
  removeCurrentComment(presentation, true)
  expect(getAllComments(presentation).map(({ data }) => [data.text, data.replies?.length ?? 0])).toEqual([['mine', 0]])
  changeComment(presentation, id, by('Bob', 'changed'))
  editor.zyl_enterText('x')
  const { drawings } = editor
  const [title] = presentation.slides[0]!.drawings
  selectDrawing(drawings!, title!, 0)
  drawings!.activeText = title
  // The first call runs with the title's text active, the second with just the drawing selected.
  // Neither may reach the comment.
  removeSelection(presentation)
  drawings!.activeText = undefined
  removeSelection(presentation)
  expect([getAllComments(presentation).length, textsOf(presentation.slides[0]!)[0]]).toEqual([1, ''])
  clearSelection(drawings!)
  editor.withholdRights(['comment'])
  removeSelection(presentation)
  expect(getAllComments(presentation)).toHaveLength(1)
  editor.withholdRights([])
  changeComment(presentation, id, by('Bob', 'changed', { solved: true }))
  removeSelection(presentation)
  expect(getAllComments(presentation)).toHaveLength(1)
  // Takes back the change to solved, which had hidden the comment. This works with one undo only
  // if the removal without effect added no undo step.
  editor.zyl_undo()
  removeSelection(presentation)
  expect(getAllComments(presentation)).toHaveLength(0)
  editor.zyl_undo()
  expect(getAllComments(presentation).map(({ data }) => data.text)).toEqual(['changed'])
})

test('adding and removing comments is reported, also when their slide is removed', async () => {
  const editor = await editorWithSlides(['One', ''], ['Two', ''])
  const commands: CommentCommands = editor
  const heard: string[] = []
  editor.zyl_registerCallback('zyl_onAddComment', (_id, comment) => void heard.push(`new ${comment.zyl_getText()}`))
  editor.zyl_registerCallback('zyl_onAddComments', comments => void heard.push(`came ${comments.length}`))
  editor.zyl_registerCallback('zyl_onRemoveComments', ids => void heard.push(`gone ${ids.length}`))
  for (const text of ['a', 'b']) {
    const comment = new commands.commentDataClass()
    comment.zyl_putText(text)
    expect(commands.zyl_addComment(comment)).toBe(true)
  }
  const [a, b] = editor.presentation.slides[0]!.slideComments.map(({ id }) => id)
  // The comment added last is the current one.
  expect(commands.zyl_getCommentsHere()).toEqual([b])
  editor.zyl_removeSlides()
  editor.zyl_undo()
  // Comments are reported singly when added, but together when their slide goes or comes back.
  expect(heard).toEqual(['new a', 'new b', 'gone 2', 'came 2'])
  // Takes back the adding of "b". "a" does not become current in its place.
  editor.zyl_undo()
  expect(commands.zyl_getCommentsHere()).toEqual([])
  editor.zyl_redo()
  editor.zyl_goToSlide(1)
  // Showing a comment from another slide also switches to its slide.
  commands.zyl_showComment(a!)
  expect([editor.presentation.currentSlide?.index, commands.zyl_getCommentsHere()]).toEqual([0, [a]])
  expect(commands.zyl_removeComment(a!)).toBe(true)
})
