/*
 * Checks comments in text documents through the editor's commands, from adding and changing them
 * to what is left of them when their text is deleted, cut, pasted or hidden by a preview.
 * Documents come from a short notation: brackets enclose the selection, `|` is the cursor, `¶`
 * separates paragraphs, and `<c;d>` is a table with two rows. Tests begin with `resetEngine`,
 * because settings such as `trackChanges.isOn` are shared by all editors and would otherwise leak
 * from one test into the next. Many compare the bytes of the document before a change with those
 * after undoing it, so that a leftover mark is noticed too.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import type { CommentCommands } from '../../common/editor/comments/comment-commands'
import { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { moveCursorToEnd } from '../blocks/container-cursor'
import { bytesOf, describe } from '../blocks/container.test-model'
import { getSelectedText } from '../blocks/text-queries'
import { addControl } from '../controls/control.test-model'
import { CContentControlList, CControlListItem } from '../controls/control-kinds'
import { pressKey } from '../document/document-keys'
import { moveCursorToPlace } from '../document/field-edits'
import { c_oZylDisplayModeInReview } from '../document/review/display-modes'
import { setDisplayModeInReview } from '../document/review/review-display'
import { hasSelection } from '../document/selected-texts'
import { commentData, DocComment, DocCommentData } from '../text/marks/doc-comment'
import { isTextRun } from '../text/cursor/content-pos'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { trackChanges } from '../text/props/track-changes-state'
import { editorWith } from './word-editor.test-model'
import { WordEditor } from './word-editor'

/**
 * Waits 50 ms instead of for a real frame. That is enough for notifications that aren't sent
 * during the command itself, such as the one about the comments at the cursor.
 */
const nextFrame = () => new Promise(done => setTimeout(done, 50))

function commentOf(text: string, userName = 'Ann'): zyl_CCommentDataWord {
  const comment = new zyl_CCommentDataWord()
  comment.zyl_putText(text)
  comment.zyl_putUserName(userName)
  return comment
}

/** Returns a function that returns the comment notifications since its last call. */
function heardBy(editor: WordEditor): () => string[] {
  // The callbacks read this variable when they are called. Replacing the array on each call,
  // rather than emptying it, keeps the list that was handed out unchanged.
  let heard: string[] = []
  // The wording tells the callbacks apart: 'new' is a single added comment, 'came' a list of
  // comments that appear together, as after undo, redo or opening a file.
  editor.zyl_registerCallback('zyl_onAddComment', (_id, comment) => void heard.push(`new ${comment.zyl_getText()}`))
  editor.zyl_registerCallback('zyl_onAddComments', comments =>
    heard.push(`came ${comments.map(comment => comment.zyl_getText()).join()}`),
  )
  editor.zyl_registerCallback('zyl_onRemoveComment', () => void heard.push('gone'))
  editor.zyl_registerCallback('zyl_onRemoveComments', ids => void heard.push(`gone ${ids.length}`))
  // The number is the count of replies, so a changed comment without replies is heard as 'so 0'.
  editor.zyl_registerCallback('zyl_onChangeCommentData', (_id, comment) =>
    heard.push(`${comment.zyl_getText()} ${comment.zyl_getRepliesCount()}`),
  )
  editor.zyl_registerCallback('zyl_onShowComment', ids => void heard.push(`here ${ids.length}`))
  editor.zyl_registerCallback('zyl_onHideComment', () => void heard.push('none here'))
  return () => {
    const before = heard
    heard = []
    return before
  }
}

// The first case quotes the selection, the second the word at the cursor. In the third there is no
// word at the cursor, so the comment marks a mere position and has no `QuoteText`. The last one
// shows that a paragraph break is quoted as a line feed.
test.each([
  ['a [bc]| d', 'bc'],
  ['a bc| d', 'bc'],
  ['a |¶b', ''],
  ['a b[c¶d]|e', 'c\nd'],
])('a comment at %j quotes %j and is undone in one step', async (notation, quote) => {
  resetEngine()
  const editor = editorWith(notation)
  const commands: CommentCommands = editor
  const before = bytesOf(editor.document)
  const heard = heardBy(editor)
  expect(commands.zyl_addComment(commentOf('why?'))).toBe(true)
  const [comment] = editor.document.comments.items
  expect(comment?.data.QuoteText ?? '').toBe(quote)
  await nextFrame()
  expect(heard()).toEqual(['new why?', 'here 1'])
  expect(commands.zyl_getCommentsHere()).toEqual([comment!.id])
  editor.zyl_undo()
  // Adding writes both the marks and the comment's data. That a single undo restores the bytes and
  // leaves nothing more to undo proves that they are one step.
  expect([bytesOf(editor.document), editor.history.canUndo()]).toEqual([before, false])
  editor.zyl_redo()
  await nextFrame()
  // Nothing was read since the undo, so this list holds the undo's 'gone' and the redo's 'came'.
  expect(heard()).toEqual(['gone', 'came why?'])
})

test("adding a reply keeps the previous reply and all fields that the screens don't know", () => {
  resetEngine()
  const editor = editorWith('[text]|')
  editor.zyl_addComment(commentOf('why?'))
  const [comment] = editor.document.comments.items
  const answer = new DocCommentData({ Text: 'so', UserName: 'Bob', Initials: 'B', Time: '7', UtcTime: '5' })
  // Puts in fields and a reply as another program might have stored them, without adding an undo
  // step.
  runWithoutHistory(() => {
    const { data } = comment!
    commentData.set(comment!, Object.assign(data.copy(), { Initials: 'A', Time: '3', Replies: [answer] }).share())
  })
  const shown = new zyl_CCommentDataWord(comment!.data)
  // Screens only know the UTC time and set the local time by their own clock.
  shown.zyl_getReply(0)!.zyl_putTime('9')
  shown.zyl_addReply(commentOf('oh', 'Bob'))
  // The command passes the stored data along when it converts the shown comment. This is how
  // `Initials`, which the screens don't know, can survive the change.
  expect(editor.zyl_changeComment(comment!.id, shown)).toBe(true)
  const { Initials, Replies } = comment!.data
  expect([Initials, Replies?.map(({ Text }) => Text)]).toEqual(['A', ['so', 'oh']])
  // The whole reply has to be equal, so its time must still be '7', although the screen has set
  // '9'.
  expect(Replies?.[0]?.isEqual(answer)).toBe(true)
})

test('a comment on text in a footnote is removed, copied and restored with the footnote', async () => {
  resetEngine()
  installTestPhone()
  const editor = editorWith('a|')
  const { document } = editor
  editor.zyl_addFootnote()
  editor.zyl_enterText('note')
  // Finding the text also selects it, so the comment is on the footnote's word.
  editor.zyl_findText({ text: 'note' })
  editor.zyl_addComment(commentOf('why?'))
  pressKey(document, { key: 'Home', ctrlKey: true, shiftKey: false, metaKey: false })
  editor.zyl_selectAll()
  const count = () => document.comments.items.length
  await editor.zyl_Cut()
  expect(count()).toBe(0)
  editor.zyl_undo()
  expect(count()).toBe(1)
  editor.zyl_redo()
  // Each paste has to bring a comment of its own: one after the first paste, two after the second.
  for (let copies = 1; copies <= 2; copies++) {
    await editor.zyl_Paste()
    expect(count()).toBe(copies)
  }
})

test('notifies listeners when a comment is removed with its text and when it comes back', () => {
  resetEngine()
  const editor = editorWith('a¶[b]|¶c')
  editor.zyl_addComment(commentOf('why?'))
  const [{ id } = { id: '' }] = editor.document.comments.items
  // Listening starts after the comment was added, so the list begins with its removal.
  const heard = heardBy(editor)
  editor.zyl_removeSelected()
  editor.zyl_undo()
  editor.zyl_removeComment(id)
  editor.zyl_undo()
  // Deleting the text and removing the comment by its id sound the same to listeners, and so do
  // the two undos.
  expect(heard()).toEqual(['gone', 'came why?', 'gone', 'came why?'])
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyComments)
  const solved = commentOf('why?')
  solved.zyl_putSolved(true)
  // Changing a comment needs only the 'comment' permission, so it works while 'edit' is refused.
  expect([editor.permits('edit'), editor.zyl_changeComment(id, solved)]).toEqual([false, true])
  // The comment is solved by now, and is found at the cursor only once `zyl_showComments(true)`
  // has been called.
  expect(editor.zyl_getCommentsHere()).toEqual([])
  editor.zyl_showComments(true)
  expect(editor.zyl_getCommentsHere()).toEqual([id])
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  // A command without permission doesn't run and returns undefined, not the false of a comment
  // that doesn't exist.
  expect(editor.zyl_removeComment(id)).toBeUndefined()
})

test.each(['a [bc]| d', 'a b[c¶d]|e'])('cuts and pastes the comment of %j with its text', async notation => {
  resetEngine()
  installTestFonts('gg')
  installTestPhone()
  const editor = editorWith(notation)
  // Taken before the comment is added, because the loop at the end undoes the paste, the cut and
  // the comment as well.
  const before = bytesOf(editor.document)
  editor.zyl_addComment(commentOf('why?'))
  await editor.zyl_Cut()
  expect(editor.document.comments.items).toEqual([])
  moveCursorToEnd(editor.document)
  await editor.zyl_Paste()
  expect(editor.document.comments.items.map(({ data }) => data.Text)).toEqual(['why?'])
  expect(editor.zyl_getCommentsHere()).toHaveLength(1)
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(bytesOf(editor.document)).toBe(before)
})

/** Selects text from one letter to another, including both. */
function selectLetters({ document }: WordEditor, from: string, to: string): void {
  // Finds the first run with the letter, in document order. The notations therefore have to use
  // each selected letter only once, or the wrong place is selected.
  const placeOf = (letter: string) => {
    for (const run of document.paragraphs.flatMap(paragraph => [...runsOf(paragraph)])) {
      const position = run.elements.findIndex(({ codePoint }) => codePoint === letter.codePointAt(0))
      if (position >= 0) return { run, position }
    }
    // A letter that isn't there fails the test at once, instead of leaving the old selection in
    // use.
    throw new Error(`There is no ${letter}`)
  }
  const { run, position } = placeOf(to)
  // Positions lie between letters, so one is added to include the last letter: if it is at
  // position 0 of its run, the selection ends at 1.
  document.selectRange(placeOf(from), { run, position: position + 1 })
}

/** Returns the letters with a comment, or undefined if the comment is gone. */
function commentedLetters({ document }: WordEditor, id: string): string | undefined {
  const { start, end } = document.comments.getMarks(id) ?? {}
  const items = document.paragraphs.flatMap(({ content }) => content)
  // A missing mark counts as a missing comment. An empty string would instead mean a comment whose
  // marks enclose no letters.
  if (!document.comments.getComment(id) || !start || !end) return undefined
  const runs = items.slice(items.indexOf(start), items.indexOf(end)).filter(isTextRun)
  return runs
    .flatMap(({ elements }) => elements.flatMap(({ codePoint }) => codePoint ?? []))
    .map(code => String.fromCodePoint(code))
    .join('')
}

// When a deletion takes one end of the commented text, the mark there has to survive at the edge
// of what is left. In the fourth case, deleting from a to d also joins two paragraphs, and the
// comment then begins before e. Only when all of the text goes, as with 'bd' in the third case,
// does the comment go too.
test.each([
  // commented text, first and last deleted letter, commented text that is left
  ['a[bc]|d', 'ab', 'c'],
  ['a[bc]|d', 'cd', 'b'],
  ['a[bc]|d', 'bd', undefined],
  ['a[bc¶de¶fg]|h', 'ad', 'efg'],
  ['a[bc¶de¶fg]|h', 'ae', 'fg'],
  ['a[bc¶de¶fg]|h', 'ch', 'b'],
  ['a[bc¶de¶fg]|h', 'bg', undefined],
  ['a¶b[c¶d]|¶e', 'ac', 'd'],
  ['a¶[bc¶d]|e¶f', 'bd', undefined],
  ['a[b¶<c;d>¶e]|f', 'ab', 'cde'],
  ['a[b¶<c;d>¶e]|f', 'cf', 'b'],
])('of the comment on %j, deleting the letters %j leaves the text %j', (notation, [from = '', to = ''], remaining) => {
  resetEngine()
  const editor = editorWith(notation)
  editor.zyl_addComment(commentOf('why?'))
  const { document } = editor
  const [{ id } = { id: '' }] = document.comments.items
  const before = bytesOf(document)
  selectLetters(editor, from, to)
  editor.zyl_removeSelected()
  const after = bytesOf(document)
  expect(commentedLetters(editor, id)).toBe(remaining)
  editor.zyl_undo()
  expect([document.comments.getComment(id)?.data.Text, bytesOf(document)]).toEqual(['why?', before])
  editor.zyl_redo()
  expect(bytesOf(document)).toBe(after)
  // The undo brings the letters back together with their selection, so the same removal can run
  // again, now tracked. Accepting it has to leave the same commented text as the direct deletion.
  editor.zyl_undo()
  trackChanges.isOn = true
  editor.zyl_removeSelected()
  editor.zyl_AcceptAllChanges()
  expect(commentedLetters(editor, id)).toBe(remaining)
})

test('a comment on two paragraphs disappears with the paragraph mark that was left of its text', () => {
  resetEngine()
  const editor = editorWith('a[b¶c]|d')
  editor.zyl_addComment(commentOf('why?'))
  const { comments } = editor.document
  const countAfter = (key: string) => {
    // The handler gets only the two fields of a key event that matter here, hence the cast.
    editor.input.keyDown({ key, code: key } as never)
    return comments.items.length
  }
  // Step by step, the commented text shrinks from `b¶c` to `b¶` and then to `¶`, and the comment
  // is still there. Only Delete, which joins the paragraphs, takes the last of it.
  selectLetters(editor, 'c', 'c')
  expect(countAfter('Backspace')).toBe(1)
  selectLetters(editor, 'b', 'b')
  expect([countAfter('Backspace'), countAfter('Delete')]).toEqual([1, 0])
  editor.zyl_undo()
  expect(comments.items).toHaveLength(1)
})

test('deleting the row in which a commented text begins leaves the comment on the other rows', () => {
  resetEngine()
  const editor = editorWith('<c|;d>¶ef')
  // The comment begins in the first row and ends behind the table. Its start has to move on twice:
  // to d when the first row goes, and to e when the table goes.
  selectLetters(editor, 'c', 'e')
  editor.zyl_addComment(commentOf('why?'))
  const [{ id } = { id: '' }] = editor.document.comments.items
  expect(commentedLetters(editor, id)).toBe('cde')
  selectLetters(editor, 'c', 'c')
  editor.zyl_removeTableRows()
  expect(commentedLetters(editor, id)).toBe('de')
  editor.zyl_removeTable()
  expect(commentedLetters(editor, id)).toBe('e')
})

test('deleting a link in which a commented text begins leaves the comment on the text behind it', () => {
  resetEngine()
  const editor = editorWith('[ab]|cd')
  editor.zyl_addHyperlink({ address: 'https://example.com' })
  // The comment begins in the middle of the link and ends outside it. Deleting a and b takes the
  // whole link, in which the comment started, so only c can keep it.
  selectLetters(editor, 'b', 'c')
  editor.zyl_addComment(commentOf('why?'))
  const [{ id } = { id: '' }] = editor.document.comments.items
  selectLetters(editor, 'a', 'b')
  editor.zyl_removeSelected()
  expect(commentedLetters(editor, id)).toBe('c')
})

test('choosing another value in a control leaves the comment on the text before it', () => {
  resetEngine()
  const editor = editorWith('ab|')
  const dropDownList = new CContentControlList({ items: [new CControlListItem({ text: 'new', value: '1' })] })
  const control = addControl(editor.document, { dropDownList }, 'old')
  // Choosing a value replaces the control's text, in which the comment ends. Both direct and
  // tracked replacement have to keep the comment's beginning.
  for (const isTracked of [false, true]) {
    trackChanges.isOn = isTracked
    selectLetters(editor, 'b', 'o')
    editor.zyl_addComment(commentOf('why?'))
    // The undo at the end of a round takes back only the choice, so the comment of the first round
    // is still there and the new one is the last.
    const { id } = editor.document.comments.items.at(-1)!
    editor.zyl_selectControlItem(control.id, '1')
    // Only the beginning is checked, because the letters in the control aren't seen by
    // `commentedLetters`.
    expect(commentedLetters(editor, id)).toMatch(/^b/)
    editor.zyl_undo()
  }
  trackChanges.isOn = false
})

test('a comment on the value of a control is also on the value that is chosen next', () => {
  resetEngine()
  const editor = editorWith('ab|')
  const { document } = editor
  const dropDownList = new CContentControlList({ items: [new CControlListItem({ text: 'new', value: '1' })] })
  const control = addControl(document, { dropDownList }, 'old')
  // The cursor is within 'old' and nothing is selected, so the comment takes the whole word.
  moveCursorToPlace(document, { run: [...runsOf(control)][0]!, position: 1 })
  editor.zyl_addComment(commentOf('why?'))
  const [{ id }] = document.comments.items as [DocComment]
  // Reads the text by selecting the comment, since `commentedLetters` would skip the runs in the
  // control.
  const commentedText = () => {
    editor.zyl_selectComment(id)
    return getSelectedText(document)
  }
  editor.zyl_selectControlItem(control.id, '1')
  expect(commentedText()).toBe('new')
  editor.zyl_undo()
  expect(commentedText()).toBe('old')
})

test('neither shows nor selects comments of authors whom the user may not see', () => {
  resetEngine()
  const editor = editorWith('a [b]| c')
  editor.zyl_addComment(commentOf('secret', UserInfoParser.storedName('board', 'Cid')))
  const [{ id } = { id: '' }] = editor.document.comments.items
  // Set only after the comment was added, so the comment exists in the document while this user
  // may not see it.
  UserInfoParser.setAuthorGroups({ commentGroups: { view: [''] } })
  editor.zyl_selectAll()
  expect(editor.zyl_getCommentsHere()).toEqual([])
  // Without this, the selection of the whole text would remain, and the last check couldn't tell
  // whether one of the two commands had selected something.
  editor.document.removeSelection()
  editor.zyl_selectComment(id)
  editor.zyl_showComment(id)
  expect(hasSelection(editor.document)).toBe(false)
})

test('finds the comments of all selected paragraphs and cells', () => {
  resetEngine()
  installTestFonts('gg')
  const editor = editorWith('a|¶b¶<c;d>¶e¶f')
  // There are six paragraphs, a to f, two of them in table cells, and each gets a comment at its
  // end. The cursor is then in the last one, which is why only one comment is found before
  // everything is selected.
  for (const paragraph of editor.document.paragraphs) {
    moveCursorToPlace(editor.document, { run: endRunOf(paragraph)!, position: 0 })
    editor.zyl_addComment(commentOf('why?'))
  }
  expect(editor.zyl_getCommentsHere()).toHaveLength(1)
  editor.zyl_selectAll()
  expect(editor.zyl_getCommentsHere()).toHaveLength(6)
})

test('in a preview of accepted changes, comments can be changed but not added', () => {
  resetEngine()
  const editor = editorWith('a [b]| c')
  editor.zyl_addComment(commentOf('why?'))
  const [comment] = editor.document.comments.items
  trackChanges.isOn = true
  // The removal is tracked, so b stays in the document with its comment, and the preview of
  // accepted changes merely hides it. What is shown then has two spaces between a and c.
  editor.zyl_removeSelected()
  const text = () => describe(editor.document, { withMarks: false })
  setDisplayModeInReview(editor.document, c_oZylDisplayModeInReview.Final)
  const heard = heardBy(editor)
  expect([text(), editor.zyl_canAddComment(), editor.zyl_addComment(commentOf('new'))]).toEqual(['a  c', false, false])
  // The change is made in the document itself, outside the preview, which is why it works although
  // the commented text isn't shown. The next line checks that the preview is back afterwards.
  expect(editor.zyl_changeComment(comment!.id, commentOf('so'))).toBe(true)
  expect([text(), heard()]).toEqual(['a  c', ['so 0']])
  setDisplayModeInReview(editor.document, c_oZylDisplayModeInReview.Edit)
  expect([text(), comment!.data.Text, editor.document.comments.items.length]).toEqual(['a b c', 'so', 1])
  // Switching the display mode is no undo step, so this takes back the change of the comment.
  editor.zyl_undo()
  expect(comment!.data.Text).toBe('why?')
})

test('a document that is opened as a preview of rejected changes reports its comments', async () => {
  resetEngine()
  const editor = editorWith('a [b]| c')
  editor.zyl_addComment(commentOf('why?'))
  trackChanges.isOn = true
  editor.zyl_enterText('d')
  const file = writeDocyFile(editor.document)
  const opened = new WordEditor()
  const heard = heardBy(opened)
  // The screens choose the display mode as soon as they learn that the document is there.
  opened.zyl_registerCallback('zyl_onDocumentContentReady', () =>
    opened.zyl_SetDisplayModeInReview(c_oZylDisplayModeInReview.Original),
  )
  opened.zyl_openDocumentBytes(file)
  // Opening goes on after the call, so the list is asked for repeatedly. Each time it is emptied,
  // and the message has to be in one of these portions.
  await expect.poll(heard).toContain('came why?')
  expect(opened.document.isReviewPreview).toBe(true)
})

// Each function leaves the cursor in the new object, so the text that is typed next lands there
// and not in the body.
test.each<[name: string, enter: (editor: WordEditor) => unknown]>([
  ['a text box', editor => editor.AddShapeOnCurrentPage('textRect')],
  ['a footnote', editor => editor.zyl_addFootnote()],
  ['a table', editor => editor.zyl_addTable(2, 2)],
])('a word in %s can have a comment, which can be shown from elsewhere', (_name, enter) => {
  resetEngine()
  installTestFonts('gg')
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('Text')
  enter(editor)
  editor.zyl_enterText('hello you')
  editor.zyl_addComment(commentOf('why?'))
  const [{ id, data } = new DocComment()] = document.comments.items
  // With nothing selected, the quote is the word at the cursor: 'you' out of 'hello you'.
  expect([data.QuoteText, editor.zyl_getCommentsHere()]).toEqual(['you', [id]])
  // Back in the first paragraph of the body, the comment is no longer at the cursor. Only then
  // does `zyl_showComment` have to select the commented text, wherever it is.
  moveCursorToPlace(document, { run: endRunOf(document.paragraphs[0]!)!, position: 0 })
  expect(editor.zyl_getCommentsHere()).toEqual([])
  editor.zyl_showComment(id)
  expect([hasSelection(document), editor.zyl_getCommentsHere()]).toEqual([true, [id]])
})
