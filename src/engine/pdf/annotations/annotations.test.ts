/*
 * Checks how comments and drawings stored as PDF annotations survive the way into the editor and
 * back to a file. A typical test builds a small PDF with raw annotation dictionaries, saves it,
 * opens the bytes in an editor, and changes something through comment calls or simulated pointer
 * input. The result is then judged from the editor's own list, from a second opening, from another
 * library's reading, or by comparing bytes. Rectangles in the dictionaries count y upwards from
 * the lower edge of a page 300 wide and 400 high, while pointer positions count it downwards. So a
 * Rect from 280 to 300 has its middle at y 110.
 */
import { PDFArray, PDFDict, PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import type { PdfEditor } from '../editor/pdf-editor'
import { dragObjects, pressObjects, releaseObjects, setMouseDownObject } from '../document/active-object'
import { objectAt } from '../document/page-object'
import { PdfContentWriter } from '../module/content-writer'
import { PdfAnnotationFlag, PdfAnnotationType } from '../module/pdf-codes'
import { contentOf, pdfOf } from '../module/pdf-files.test-model'
import { PdfViewerPage } from '../viewer/viewer-page'
import type { CPdfAnnotation } from './annotation'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from './annotated-file.test-model'

beforeEach(resetEngine)

const yellow = { r: 255, g: 255, b: 0, a: 100 }

/**
 * Returns a file with a question, an answer, and an answer to that one. The last answer is the first one in the file.
 */
async function talk() {
  const file = await pdfOf({ lines: ['Text'] })
  const question = annotate(file, 'Text', { Contents: '(question)', T: '(A)' })
  const answer = annotate(file, 'Text', { Contents: '(answer)', IRT: question, T: '(B)' })
  const last = annotate(file, 'Text', { Contents: '(answer to the answer)', IRT: answer, T: '(C)' })
  // The new page has just these three annotations, so index 2 is the last answer. Moving it to the
  // front gives the order last, question, answer: a reply then precedes the comment it refers to,
  // and its chain can't be resolved in a single pass through the list.
  const list = file.getPage(0).node.Annots()!
  list.remove(2)
  list.insert(0, last)
  return { file, question, answer }
}

/**
 * Only comments at the top of a chain have their own entry here. Their replies appear as texts
 * within that entry, in the order of the file.
 */
const toldBy = (editor: PdfEditor) =>
  allAnnotations(editor).map(({ comment }) => [
    comment!.text,
    comment!.solved,
    comment!.replies?.map(({ text }) => text),
  ])

test('replies belong to the comment at the end of their chain, even if a reply between them is deleted', async () => {
  const { file } = await talk()
  const editor = await openInEditor(await file.save())
  expect(toldBy(editor)).toEqual([['question', undefined, ['answer to the answer', 'answer']]])
  const [{ id, props }] = allAnnotations(editor) as [CPdfAnnotation]
  const comment = props.comment.copy()
  // The replies are in file order, so the first one is the answer to the answer. Keeping only that
  // one deletes the annotation its IRT entry pointed to, and the saved file must still lead from
  // it to the question.
  comment.replies = comment.replies!.slice(0, 1)
  editor.zyl_changeComment(id, new zyl_CCommentData(comment, id))
  const again = await openInEditor(await editor.writeFile())
  expect(toldBy(again)).toEqual([['question', undefined, ['answer to the answer']]])
})

test('replies that are not shown stay in the file as long as their comment', async () => {
  const { file, question, answer } = await talk()
  const StateModel = '(Review)'
  const solved = annotate(file, 'Text', { IRT: question, StateModel, State: '(Completed)' })
  // This state answers the earlier state, not the question itself. The chain Completed, then
  // Rejected must leave the question with solved undefined, and so must the states attached to the
  // answer and the one with the model Marked.
  annotate(file, 'Text', { IRT: solved, StateModel, State: '(Rejected)' })
  annotate(file, 'Text', { IRT: answer, StateModel, State: '(Completed)' })
  annotate(file, 'Text', { IRT: question, StateModel: '(Marked)', State: '(Marked)' })
  // The new reference has no object behind it, so this reply leads to no comment. It isn't listed
  // in the editor, but must still be in the file at the end.
  annotate(file, 'Text', { IRT: file.context.nextRef(), Contents: '(nobody)' })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  expect(toldBy(editor)).toEqual([['question', undefined, ['answer to the answer', 'answer']]])
  expect(await editor.writeFile()).toEqual(bytes)
  editor.AddShapeOnCurrentPage('rect')
  // Three annotations from the conversation, five added above and the new rectangle make nine. The
  // added shape forces a real change, as an unchanged file is written with its old bytes and would
  // prove nothing about the hidden replies.
  expect(await readByOtherLibrary(await editor.writeFile())).toHaveLength(9)
  editor.zyl_removeComment(allAnnotations(editor)[0]!.id)
  const remaining = await readByOtherLibrary(await editor.writeFile())
  // Removing the question takes seven annotations with it: itself, both answers and the four
  // states that hang on them directly or through another reply. Of the nine, only the reply to
  // nobody and the rectangle without text are left.
  expect(remaining.map(({ contentsObj }) => contentsObj.str)).toEqual(['nobody', ''])
})

test.each([
  ['Text', false],
  ['Highlight', true],
])('after its comment is resolved, an annotation of the type %s stays: %s', async (type, isShown) => {
  const file = await pdfOf({})
  annotate(file, type, { Rect: [40, 280, 200, 300], Contents: '(Why?)' })
  const editor = await openInEditor(await file.save())
  const [annotation] = allAnnotations(editor)
  // The annotation is selected before it is resolved, so that the check below shows whether hiding
  // it also ends the selection.
  setMouseDownObject(editor.document, annotation)
  const solved = new zyl_CCommentData(annotation!.props.comment, annotation!.id)
  solved.zyl_putSolved(true)
  editor.zyl_changeComment(annotation!.id, solved)
  // What is hidden can't stay selected, or be selected in the list of comments.
  expect([annotation!.isShown('screen'), editor.canRemoveSelected()]).toEqual([isShown, isShown])
  editor.zyl_selectComment(annotation!.id)
  expect(editor.canRemoveSelected()).toBe(isShown)
})

test('a tap on the icon of a note hits the note, even if a newer text mark covers it', async () => {
  const file = await pdfOf({})
  annotate(file, 'Text', { Rect: [50, 280, 70, 300], Contents: '(Note)' })
  annotate(file, 'Highlight', { Rect: [40, 280, 200, 300], QuadPoints: [40, 300, 200, 300, 40, 280, 200, 280] })
  const editor = await openInEditor(await file.save())
  const typeAt = (x: number) => (objectAt(editor.document.pages[0]!, { x, y: 110 }) as CPdfAnnotation | undefined)?.type
  // At x 60 both rectangles are hit, and the note wins although the highlight comes later in the
  // list. At 150 only the highlight is there, as the note ends at 70, and 250 is outside both.
  expect([typeAt(60), typeAt(150), typeAt(250)]).toEqual([
    PdfAnnotationType.Text,
    PdfAnnotationType.Highlight,
    undefined,
  ])
})

test('a note whose icon reaches beyond the page stays there in a tap, and comes onto the page when it is dragged', async () => {
  const file = await pdfOf({})
  annotate(file, 'Text', { Rect: [280, 280, 300, 300] })
  const editor = await openInEditor(await file.save())
  const { document } = editor
  const [note, page] = [allAnnotations(editor)[0]!, document.pages[0]!]
  const moveTo = (x: number): number => {
    // Both gestures start at x 290 on the same note. The first ends 5 points away and still counts
    // as a tap of a finger, the second ends 20 points away and is a drag.
    pressObjects(document, page, { x: 290, y: 110, presses: 1, extend: false, isFinger: true })
    dragObjects(document, { x, y: 110 })
    releaseObjects(document, page, { x, y: 110 })
    return note.bounds.right
  }
  // The moves run in this order, so the second starts from a note that the first left in place.
  // Its right edge is at 301, one point outside the page. A drag by 20 would bring it to 321, but
  // it is held at the page width of 300.
  expect([moveTo(295), moveTo(310)]).toEqual([301, 300])
})

test('a comment that has only a creation date is shown with that date', async () => {
  const file = await pdfOf({})
  annotate(file, 'Text', { Contents: '(Why?)', CreationDate: '(D:20260102030405Z)' })
  annotate(file, 'Text', { Contents: '(When?)' })
  const editor = await openInEditor(await file.save())
  const times: string[] = []
  editor.zyl_registerCallback('zyl_onAddComments', comments => {
    times.push(...comments.map(comment => comment.zyl_getHollowMereTime()))
  })
  // The file was opened before the callback was registered, so the event is raised again to have
  // its comments announced.
  editor.raise('zyl_onDocumentReplaced')
  // Months count from 0 in Date.UTC, so 0 is the 01 of the date in the file. A comment without any
  // date gives an empty string, not the current time.
  expect(times).toEqual([String(Date.UTC(2026, 0, 2, 3, 4, 5)), ''])
})

test('other programs read a highlight and a note with a reply, but not the stamp that was removed', async () => {
  const file = await pdfOf({ lines: ['Some text', 'and more'] })
  annotate(file, 'Stamp', { Contents: '(Draft)' })
  const editor = await openInEditor(await file.save())
  const { viewer } = editor
  viewer.file!.readText(0)
  // The line is given in millimetres: 60 and 96 points, at 0.3528 mm each, are about 21.2 and 33.9
  // mm.
  viewer.file!.selectLine(0, 60 * 0.3528, 96 * 0.3528)
  expect(editor.zyl_addMarkup('highlight', yellow)).toBe(true)
  const comment = new zyl_CCommentData()
  comment.zyl_putText('Why?')
  expect(editor.zyl_addComment(comment)).toBe(true)
  // The list has the stamp from the file first, then the new annotations in the order they were
  // added. The three are fetched before the stamp is removed, because their positions shift
  // afterwards.
  const [stamp, highlight, note] = allAnnotations(editor)
  const answered = new zyl_CCommentData(note!.props.comment, note!.id)
  const reply = new zyl_CCommentData()
  reply.zyl_putText('Because')
  reply.zyl_putUserName('Bo')
  answered.zyl_addReply(reply)
  answered.zyl_putSolved(true)
  expect(editor.zyl_changeComment(note!.id, answered)).toBe(true)
  setMouseDownObject(editor.document, stamp)
  editor.zyl_removeSelected()

  const bytes = await editor.writeFile()
  const read = await readByOtherLibrary(bytes)
  const isHidden = (flags: number): boolean => (flags & PdfAnnotationFlag.Hidden) !== 0
  expect(read.map(mark => [mark.subtype, mark.contentsObj.str, isHidden(mark.annotationFlags)])).toEqual([
    ['Highlight', '', false],
    ['Text', 'Why?', false],
    ['Text', 'Because', false],
    // This reply only says that the comment is resolved.
    ['Text', '', true],
  ])
  const [marked, question, because] = read
  expect([...marked!.color]).toEqual([255, 255, 0])
  expect(marked!.titleObj.str).toBe('Ann Lee')
  // The reply must point to the note as the other library identifies it, which shows that the
  // reference between the two was written, not just the text.
  expect(because!.inReplyTo).toBe(question!.id)
  expect(highlight!.props.quads).toHaveLength(1)

  const again = await openInEditor(bytes)
  const [mark, told] = allAnnotations(again)
  // Coordinates are rounded because they have been through the number format of the file and may
  // differ in their decimals.
  expect(mark!.props.quads![0]!.map(Math.round)).toEqual(highlight!.props.quads![0]!.map(Math.round))
  expect([told!.props.comment.solved, told!.props.comment.replies?.[0]?.text]).toEqual([true, 'Because'])
  // A file without changes is saved with the same bytes.
  expect(await again.writeFile()).toEqual(bytes)
})

test.each([
  ['a', 'right'],
  ['\u05d0', 'left'],
] as const)('a note about words with the letter %s is placed at their end, on the %s', async (letter, side) => {
  const file = await pdfOf({ lines: ['AAAA'] })
  // The library creates the font objects only when it flushes or saves. Without this call, the
  // loop below would find no font to change.
  await file.flush()
  // A CMap needs the character as four hexadecimal digits: the letter a gives 0061, and the Hebrew
  // letter gives 05d0.
  const code = letter.charCodeAt(0).toString(16).padStart(4, '0')
  // The page still shows the glyphs of AAAA, but code 41, the letter A, is now read as the letter
  // of this case. This gives text that runs from right to left without a font for it.
  const letters = file.context.register(
    file.context.stream(`begincmap 1 begincodespacerange <00> <ff> endcodespacerange
      1 beginbfchar <41> <${code}> endbfchar endcmap`),
  )
  for (const [, object] of file.context.enumerateIndirectObjects()) {
    if (object instanceof PDFDict && object.has(PDFName.of('BaseFont'))) object.set(PDFName.of('ToUnicode'), letters)
  }
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { file: opened } = editor.viewer
  expect(opened!.readText(0)[0]!.text).toBe(letter.repeat(4))
  opened!.selectLine(0, 60 * 0.3528, 96 * 0.3528)
  // A quad starts with x and y of one upper corner, followed by those of the other, so its first
  // and third numbers are the left and right ends of the words. They are read before the note is
  // added.
  const [[left, , right]] = opened!.selectionQuads[0]!.quads as [number[]]
  editor.zyl_addComment(new zyl_CCommentData())
  const { rect } = allAnnotations(editor)[0]!
  // For text from right to left, the end is on the left, so the right edge of the note touches the
  // words. Otherwise its left edge touches their right end.
  expect(side === 'left' ? rect.right : rect.left).toBeCloseTo(side === 'left' ? left! : right!)
})

test('a deleted comment leaves its mark, which can get a new one, but no word in the file', async () => {
  const file = await pdfOf({})
  const words = '(old words)'
  const Popup = annotate(file, 'Popup', { Contents: words, RC: words, 'ABCD:Copy': words })
  // The same words are also put in the rich text, the subject and keys that belong to other
  // programs. Clearing only Contents would leave copies behind.
  const texts = { Contents: words, RC: '(<body><p>old words</p></body>)', Subj: words, ABCD_Copy: words, XXCopy: words }
  const mark = annotate(file, 'Ink', { ...texts, Popup, T: '(Bo)', M: '(D:2020)', InkList: [[60, 290, 80, 300]] })
  const answer = annotate(file, 'Text', { IRT: mark, Contents: words })
  const solved = annotate(file, 'Text', { IRT: mark, StateModel: '(Review)', State: '(Completed)', Contents: words })
  // These replies hang on other replies, so deletion has to follow the chain more than one step.
  for (const IRT of [answer, solved]) annotate(file, 'Text', { IRT, StateModel: '(Review)', Contents: words })
  const other = annotate(file, 'Highlight', { Subj: words, ABCD_Copy: words })
  annotate(file, 'Text', { IRT: other, StateModel: '(Marked)', State: '(Marked)', Contents: words })
  annotate(file, 'FreeText', { Contents: words })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  // The comments are announced once before the callbacks are registered, so the list of events
  // holds only what the removals cause.
  editor.raise('zyl_onDocumentReplaced')
  const events: string[] = []
  editor.zyl_registerCallback('zyl_onRemoveComment', () => events.push('removed'))
  editor.zyl_registerCallback('zyl_onAddComments', comments => events.push(`added ${comments[0]?.zyl_getText()}`))
  for (const { id } of allAnnotations(editor)) expect(editor.zyl_removeComment(id)).toBe(true)
  // The ink and the highlight each lose their comment and get an empty one in its place, hence
  // removed and added with no text. The free text consists of its comment, so it disappears and
  // only removed is reported.
  expect(events).toEqual(['removed', 'added ', 'removed', 'added ', 'removed'])
  const saved = await editor.writeFile()
  expect(await contentOf(saved)).not.toContain('old')
  // The marks have no new pictures, because they look the same.
  const left = await readByOtherLibrary(saved)
  expect(left.map(({ subtype, hasAppearance }) => [subtype, hasAppearance])).toEqual([
    ['Ink', false],
    ['Highlight', false],
    ['Popup', false],
  ])
  const [{ id, props }] = allAnnotations(editor) as [CPdfAnnotation]
  const written = new zyl_CCommentData(props.comment, id)
  written.zyl_putText('new words')
  editor.zyl_changeComment(id, written)
  const { comment } = allAnnotations(editor)[0]!
  expect(comment).toMatchObject({ text: 'new words', userName: 'Ann Lee' })
  // The mark was dated 2020 in the file, so a time after the start of 2021 shows that the new
  // comment has its own date.
  expect(Number(comment!.utcTime)).toBeGreaterThan(Date.UTC(2021))
  // Undoing everything must bring back the deleted words, replies and foreign keys too, down to
  // the same bytes.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test('moving a note keeps what other programs have stored in it', async () => {
  const file = await pdfOf({})
  annotate(file, 'Text', { Rect: [50, 280, 70, 300], Contents: '(Why?)', 'ABCD:Data': '(kept)' })
  const editor = await openInEditor(await file.save())
  const [document, page] = [editor.document, editor.document.pages[0]!]
  pressObjects(document, page, { x: 60, y: 110, presses: 1, extend: false, isFinger: true })
  dragObjects(document, { x: 160, y: 110 })
  releaseObjects(document, page, { x: 160, y: 110 })
  const saved = await PDFDocument.load(await editor.writeFile())
  const note = saved.getPage(0).node.Annots()!.lookup(0, PDFDict)
  // The drag by 100 moves the left edge from 50 to 150. The foreign key survives only if the
  // existing dictionary is updated or its unknown entries are carried over.
  expect([note.lookup(PDFName.of('Rect'), PDFArray).asRectangle().x, note.has(PDFName.of('ABCD:Data'))]).toEqual([
    150,
    true,
  ])
})

test('choosing a comment in the list selects its drawing, but a finger scrolls over it until it is tapped', async () => {
  const file = await pdfOf({})
  annotate(file, 'Square', { Rect: [50, 200, 150, 300], Contents: '(Why?)' })
  const editor = await openInEditor(await file.save())
  const { document, drawings } = editor
  const point = { page: document.pages[0]!, x: 50, y: 150 }
  const viewerPage = { editor, view: { pointOnPage: () => point } } as unknown as PdfViewerPage
  const fingerTrack = () => PdfViewerPage.prototype.fingerTrackAt.call(viewerPage, point)
  const [box] = allAnnotations(editor)
  editor.zyl_selectComment(box!.id)
  // The drawing is selected, yet undefined means that the finger gets no drag. Only the tap below
  // on the left edge of the square, at half its height, changes that.
  expect([drawings.selectedDrawings, fingerTrack()]).toEqual([[box!.drawing], undefined])
  pressObjects(document, point.page, { ...point, presses: 1, extend: false, isFinger: true })
  releaseObjects(document, point.page, point)
  expect(fingerTrack()).toBe('drag')
})

test('without the right to comment, only existing comments can be opened', async () => {
  const file = await pdfOf({})
  annotate(file, 'Square', { Contents: '(Why?)' })
  annotate(file, 'Square')
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // Each annotation is selected in turn, and the comments offered for it are counted. The second
  // square has no text, so what is offered for it is an empty comment to fill in, which needs the
  // right to comment.
  const offered = () =>
    allAnnotations(editor).map(annotation => {
      setMouseDownObject(editor.document, annotation)
      return editor.zyl_getCommentsHere().length
    })
  expect(offered()).toEqual([1, 1])
  editor.withholdRights(['comment'])
  expect(offered()).toEqual([1, 0])
})

test('a new note covers no other note, and is placed at the point of a long press', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  const add = () => editor.zyl_addComment(new zyl_CCommentData())
  // The notes reach the lower edge of the page, and continue above the first one.
  const many = 12
  for (let count = 0; count < many; count++) add()
  const rects = allAnnotations(editor).map(({ rect }) => rect)
  // Two notes are apart if their upper edges differ by more than 10 points, whatever their
  // horizontal positions. A note isn't compared with itself.
  const isApart = (one: number) =>
    rects.every(({ top }, other) => one === other || Math.abs(top - rects[one]!.top) > 10)
  expect(rects.map((_, index) => isApart(index))).toEqual(Array(many).fill(true))
  editor.longPressPoint = { page: 0, x: 10, y: 20 }
  add()
  const { left, top } = allAnnotations(editor).at(-1)!.rect
  // The long press is given in millimetres and the rectangle in points: 10 and 20 mm are about
  // 28.3 and 56.7 points. With no decimals asked for, a difference below half a point passes.
  expect(left).toBeCloseTo(10 / 0.3528, 0)
  expect(top).toBeCloseTo(20 / 0.3528, 0)
})

// Each row holds the rotation, the Rect of the mark and the expected left and top of the note. In
// the first, the note starts at 200, the right edge of the mark. In the last, the mark fills the
// whole page, so no place beside it is left and the note has to stay within the page.
test.each([
  [0, [40, 280, 200, 300], [200, 89.5]],
  [270, [40, 280, 200, 300], [210.5, 120]],
  [90, [0, 0, 300, 400], [0, 21]],
])(
  'on a page rotated by %i°, a note is added beside the selected mark, but not outside',
  async (turn, Rect, corner) => {
    const file = await pdfOf({ turn })
    annotate(file, 'Highlight', { Rect })
    const editor = await openInEditor(await file.save())
    setMouseDownObject(editor.document, allAnnotations(editor)[0])
    editor.zyl_addComment(new zyl_CCommentData())
    const { left, top } = allAnnotations(editor).at(-1)!.rect
    expect([left, top].map(length => Number(length.toFixed(3)))).toEqual(corner)
  },
)

test('a free text shows the new text of its comment', async () => {
  const file = await pdfOf({})
  const look = file.context.flateStream('1 0 0 rg 0 0 50 30 re f', { Subtype: 'Form', BBox: [0, 0, 50, 30] })
  annotate(file, 'FreeText', { Contents: '(Old)', AP: { N: file.context.register(look) } })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const redOf = ({ viewer }: typeof editor) => {
    const { data } = viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
    // Each pixel has four bytes, and the second is green. Red has no green, while the white
    // background has 255, so this counts red pixels, but also other dark ones. At one pixel per
    // point, the look of 50 by 30 gives 1500.
    return data.filter((value, index) => index % 4 === 1 && value < 100).length
  }
  expect(redOf(editor)).toBe(1500)
  const [{ id, props }] = allAnnotations(editor) as [CPdfAnnotation]
  const written = new zyl_CCommentData(props.comment, id)
  written.zyl_putText('New\n'.repeat(6))
  editor.zyl_changeComment(id, written)
  expect(redOf(editor)).toBe(0)
  const [{ rect }] = allAnnotations(editor) as [CPdfAnnotation]
  // The text has six lines, so the box must grow to more than 72 points in height. The rectangle
  // is read from the list again after the change.
  expect(rect.bottom - rect.top).toBeGreaterThan(6 * 12)
  // The saved file is drawn with the new look. The limit is not 0, because dark letters would
  // count as well, but it is far below the 1500 of the old red area.
  expect(redOf(await openInEditor(await editor.writeFile()))).toBeLessThan(500)
})

test('attached files and sounds without a picture in the file are drawn as symbols, and all others as in the file', async () => {
  const file = await pdfOf({})
  const look = file.context.flateStream('1 0 0 rg 0 0 50 30 re f', { Subtype: 'Form', BBox: [0, 0, 50, 30] })
  const AP = { N: file.context.register(look) }
  // The order is attachment with a picture, attachment without, then the same for the sound, which
  // explains the alternating results below.
  for (const type of ['FileAttachment', 'Sound']) for (const rest of [{ AP }, {}]) annotate(file, type, rest)
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const drawn = (mode: 'print' | 'screen') =>
    allAnnotations(editor).map(annotation => {
      const writer = new PdfContentWriter(100, 150)
      annotation.draw(writer, mode)
      // The operator for a straight line occurs only where a symbol is drawn. For an annotation
      // with its own picture, the writer receives no such line.
      return writer.content.operators.includes(' l')
    })
  expect(drawn('print')).toEqual([false, true, false, true])
  // Like the pictures, the symbols are still shown when comments are hidden.
  editor.zyl_hideComments()
  expect(drawn('screen')).toEqual([false, true, false, true])
})

test('of text marks without corners, only highlights are drawn, because lines could hide their text', async () => {
  const file = await pdfOf({})
  const marks = ['Highlight', 'Underline', 'Squiggly', 'StrikeOut']
  // None of the marks has QuadPoints, only a Rect. A highlight can fill that area, but the
  // position of a line within it isn't known.
  for (const type of marks) annotate(file, type, { Rect: [40, 200, 200, 300], C: [1, 0, 0] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const drawn = allAnnotations(editor).map(annotation => {
    const writer = new PdfContentWriter(100, 150)
    annotation.draw(writer, 'screen')
    // A fill or a stroke operator standing alone counts as drawn. The word boundaries keep letters
    // inside longer names from matching.
    return /\b[fS]\b/.test(writer.content.operators)
  })
  expect(drawn).toEqual([true, false, false, false])
})

test('undoing all changes restores the original bytes of the file', async () => {
  const file = await pdfOf({ lines: ['Some text'] })
  annotate(file, 'Square', { C: [1, 0, 0], IC: [0, 1, 0], BS: { W: 3 }, Contents: '(box)' })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const [box] = allAnnotations(editor)
  const changed = new zyl_CCommentData(box!.props.comment, box!.id)
  changed.zyl_putText('a box')
  editor.zyl_changeComment(box!.id, changed)
  setMouseDownObject(editor.document, box)
  editor.zyl_removeSelected()
  expect(allAnnotations(editor)).toEqual([])
  editor.zyl_undo()
  const saved = await editor.writeFile()
  const [read] = await readByOtherLibrary(saved)
  // The first undo reverses only the removal, so the box returns with the changed text and with
  // its border width of 3. The second one reverses the text as well.
  expect([read!.subtype, read!.contentsObj.str, read!.borderStyle.width]).toEqual(['Square', 'a box', 3])
  editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})
