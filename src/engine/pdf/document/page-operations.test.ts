/*
 * Checks what becomes of text, annotations, fields, links and headings when pages are added,
 * moved, deleted or merged. Most tests build a file with pdf-lib, change it through the editor and
 * then judge the written bytes, either by opening them again or by reading them with another
 * library. Several files are unusual on purpose: two pages share one list of annotations, or the
 * page tree counts fewer pages than it has. Where a test undoes everything, the written file must
 * often equal the opened one byte for byte.
 */
import { PDFDict, PDFDocument, PDFName, PDFNumber, type PDFPage, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import type { CPdfAnnotation } from '../annotations/annotation'
import { CPdfComment } from '../annotations/annotation-props'
import { addRedactMarks } from '../annotations/markup-commands'
import { FormUser, textForm } from '../forms/form.test-model'
import { asText } from '../module/annotation-values'
import { addLink, pdfOf } from '../module/pdf-files.test-model'
import { followLink } from '../viewer/viewer-touch'
import { activateObject, dragObjects, pressObjects, releaseObjects } from './active-object'
import { mergeFile } from './merge-file'

// State of the engine, such as the registered hooks of the page layers, lives in modules and would
// otherwise leak from one test into the next.
beforeEach(resetEngine)

/**
 * The text of each page is its original index, so a wrong order can be seen in the content too.
 */
const sixPages = () => pdfOf(...[0, 1, 2, 3, 4, 5].map(page => ({ lines: [`page ${page}`] })))

// The target is the index of a page before the move. Pages 0 and 1 moved to 3 land behind page 3,
// while 4 and 5 moved to 1 land in front of page 1. Pages 0 and 5 come from both sides of page 2
// and still end up next to each other. Index 7 doesn't exist, so that move changes nothing.
test.each([
  [[0, 1], 3, [2, 3, 0, 1, 4, 5]],
  [[4, 5], 1, [0, 4, 5, 1, 2, 3]],
  [[0, 5], 2, [1, 2, 0, 5, 3, 4]],
  [[7], 2, [0, 1, 2, 3, 4, 5]],
])('moving the pages %j to position %i gives the order %j', async (indexes, target, order) => {
  const bytes = new Uint8Array(await (await sixPages()).save())
  const editor = await openInEditor(bytes)
  editor.zyl_movePages(indexes, target)
  const origins = () => editor.document.pages.map(({ entry }) => entry.originIndex)
  expect(origins()).toEqual(order)
  // The text is read from the file and not from the page list of the document, so both must have
  // changed their order together.
  expect(editor.viewer.file!.readText(0)[0]!.text).toBe(`page ${order[0]}`)
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(origins()).toEqual([0, 1, 2, 3, 4, 5])
  // With everything undone, the writer has to return the opened bytes themselves, not just a file
  // with the same content.
  expect(await editor.writeFile()).toEqual(bytes)
})

test('deletes only pages that exist', async () => {
  const editor = await openInEditor(await (await sixPages()).save())
  // Of these, only 2 is the index of a page: -1 and 6 are out of range, and 0.5 isn't whole.
  editor.zyl_removePages([-1, 0.5, 6, 2])
  expect(editor.document.pages.map(({ entry }) => entry.originIndex)).toEqual([0, 1, 3, 4, 5])
})

test('a deleted page leaves nothing in the file, and a new page is as large as its neighbours', async () => {
  const file = await sixPages()
  const note = annotate(file, 'Text', { Contents: '(Secret remark)' })
  expect(note.objectNumber).toBeGreaterThan(0)
  const { context, catalog } = file
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  const field = file.getForm().createTextField('name')
  // The field gets two widgets on the same page, so its value may only vanish once both are gone.
  for (const y of [50, 100]) field.addToPage(first, { x: 50, y, width: 100, height: 20 })
  field.acroField.dict.set(PDFName.of('V'), PDFString.of('Secret value'))
  // The text goes into the dictionary of the picture, because the content stream is compressed and
  // couldn't be searched for it.
  const picture = (text: string) => {
    const Subtype = { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 9, 9], Name: text }
    return context.register(context.flateStream('0 0 9 9 re f', Subtype))
  }
  // The pages share one list of pictures.
  const XObject = context.obj({ One: picture('SecretPicture'), Two: picture('SharedPicture') })
  // Both pages list both pictures, but the second page paints only one. After the first page is
  // deleted, the other picture is still listed and yet unused, so the list alone can't decide what
  // is kept.
  for (const { node } of [first, second]) {
    node.Resources()!.set(PDFName.of('XObject'), XObject)
    node.addContentStream(context.register(context.flateStream(node === first.node ? '/One Do /Two Do' : '/Two Do')))
  }
  // Structure elements refer to their page and hold alternative texts, which would survive in the
  // file if only the page itself were removed.
  const spoken = [first, second].map(({ ref }, index) => {
    return { Type: 'StructElem', S: 'P', Pg: ref, K: 0, Alt: PDFString.of(index === 0 ? 'Secret words' : 'Words') }
  })
  catalog.set(PDFName.of('StructTreeRoot'), context.register(context.obj({ Type: 'StructTreeRoot', K: spoken })))
  const editor = await openInEditor(await file.save())
  editor.zyl_removePages([0])
  // The new page takes the place of the deleted one, so the file has six pages again. The shape
  // lands on it and is saved as a stamp.
  editor.zyl_addPage(0)
  editor.AddShapeOnCurrentPage('rect')
  const saved = await editor.writeFile()
  const again = await openInEditor(saved)
  expect(again.document.pages.map(({ width, height }) => [width, height])).toEqual(Array(6).fill([300, 400]))
  // Index 0 is the new page, which has no text. The pages behind it are back at their old indexes.
  expect([0, 1, 5].map(page => again.viewer.file!.readText(page)[0]?.text)).toEqual([undefined, 'page 1', 'page 5'])
  expect((await readByOtherLibrary(saved))[0]!.subtype).toBe('Stamp')
  const raw = await PDFDocument.load(saved)
  const texts = raw.context.enumerateIndirectObjects().map(([, object]) => object.toString())
  // Counts the objects that contain a text. The line break after "/Page" keeps the page tree node
  // "/Pages" out of the count, and the parentheses around "Words" require the whole string.
  const having = (text: string) => texts.filter(object => object.includes(text)).length
  expect(['Secret', '/Type /Page\n', 'SharedPicture', '(Words)'].map(having)).toEqual([0, 6, 1, 1])
})

test('the notes and fields of a deleted page stay on the other pages that share them', async () => {
  const file = await pdfOf({}, {})
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  annotate(file, 'Text', { Contents: '(Shared)' })
  file.getForm().createTextField('name').addToPage(first, { x: 50, y: 50, width: 100, height: 20 })
  // Both pages now refer to the same annotation and the same widget, so removing what the first
  // page lists would also empty the second.
  second.node.set(PDFName.of('Annots'), first.node.Annots()!)
  // The second page is also listed twice.
  const pages = file.catalog.Pages()
  // The page tree lists the first page once and the second twice. Deleting indexes 0 and 1
  // therefore leaves the second entry of the second page, whose annotations must stay.
  pages.Kids().push(second.ref)
  pages.set(PDFName.of('Count'), PDFNumber.of(3))
  const editor = await openInEditor(await file.save())
  editor.zyl_removePages([0, 1])
  const remaining = await readByOtherLibrary(await editor.writeFile())
  expect(remaining.map(({ subtype }) => subtype)).toEqual(['Text', 'Widget'])
})

test.each(['deleted', 'blacked out'])('a note that two pages share can be %s on one of them', async change => {
  const file = await pdfOf({}, {})
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  const note = annotate(file, 'Text', { Contents: '(Shared)' })
  annotate(file, 'Text', { Contents: '(Yes)', IRT: note })
  // The note and its reply now belong to both pages, although the file stores each of them once.
  second.node.set(PDFName.of('Annots'), first.node.Annots()!)
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  // Opening a file with shared notes must not count as a change.
  expect(await editor.writeFile()).toEqual(bytes)
  if (change === 'deleted') {
    activateObject(editor.document, editor.document.pages[0]!.objects.annotations[0]!)
    editor.zyl_removeSelected()
  } else {
    // The corners of an area go top left, top right, bottom left, bottom right, with y pointing
    // down.
    addRedactMarks(editor.document, [{ page: 0, quads: [[50, 90, 100, 90, 50, 120, 100, 120]] }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
  }
  const saved = await editor.writeFile()
  // This reader counts pages from 1. The first page has lost the note, while the second still has
  // the note and its reply.
  const remaining = await Promise.all([1, 2].map(page => readByOtherLibrary(saved, page)))
  expect(remaining.map(({ length }) => length)).toEqual([0, 2])
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test('a mark that two pages share loses its comment on both, and undo restores it', async () => {
  const file = await pdfOf({}, {})
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  const mark = annotate(file, 'Highlight', { Contents: '(Shared)' })
  annotate(file, 'Text', { Contents: '(Yes)', IRT: mark })
  second.node.set(PDFName.of('Annots'), first.node.Annots()!)
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  // The shared mark is listed once for each page. The comment is removed through the first of the
  // two, and the second must follow.
  editor.zyl_removeComment(allAnnotations(editor)[0]!.id)
  expect(allAnnotations(editor).map(({ comment }) => comment?.text)).toEqual([undefined, undefined])
  const saved = await editor.writeFile()
  const left = await Promise.all([1, 2].map(page => readByOtherLibrary(saved, page)))
  // A mark without contents yields just its subtype. Any remaining text would be appended to it,
  // and a remaining reply would add another entry.
  expect(left.flat().map(({ subtype, contentsObj }) => subtype + contentsObj.str)).toEqual(['Highlight', 'Highlight'])
  const { id, props } = allAnnotations(editor)[0]!
  // The mark itself is still there, so it can be given a comment again, which must reach the file
  // as well.
  const written = new zyl_CCommentData(props.comment, id)
  written.zyl_putText('New')
  editor.zyl_changeComment(id, written)
  expect((await readByOtherLibrary(await editor.writeFile()))[0]!.contentsObj.str).toBe('New')
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test.each(['Highlight', 'Text'])(
  'replies that are written on both pages of a shared %s are saved, and a deleted one is gone',
  async type => {
    const file = await pdfOf({}, {})
    const [first, second] = file.getPages() as [PDFPage, PDFPage]
    const mark = annotate(file, type, { Contents: '(Shared)' })
    annotate(file, 'Text', { Contents: '(Yes)', IRT: mark })
    second.node.set(PDFName.of('Annots'), first.node.Annots()!)
    let editor = await openInEditor(await file.save())
    // Looks the annotation up anew on each call, as `editor` is replaced after saving. The replies
    // are changed in a copy, so that the annotation itself changes only through the editor.
    const changeReplies = (page: number, change: (replies: readonly CPdfComment[]) => readonly CPdfComment[]): void => {
      const { id, props } = allAnnotations(editor)[page]!
      const comment = props.comment.copy()
      comment.replies = change(comment.replies ?? [])
      editor.zyl_changeComment(id, new zyl_CCommentData(comment, id))
    }
    // Continues with the reopened file, so later changes start from what was really saved.
    const savedReplies = async () => {
      editor = await openInEditor(await editor.writeFile())
      return allAnnotations(editor).map(({ comment }) => comment?.replies?.map(({ text }) => text))
    }
    // The index serves as the page: "One" is written on the first page and "Two" on the second.
    // The saved note has to unite both.
    for (const [page, text] of ['One', 'Two'].entries()) {
      changeReplies(page, replies => [...replies, new CPdfComment({ text })])
    }
    expect(await savedReplies()).toEqual([
      ['Yes', 'One', 'Two'],
      ['Yes', 'One', 'Two'],
    ])
    // Drops "Yes" on the second page only. The first page still holds that reply, but saving must
    // not bring it back.
    changeReplies(1, replies => replies.slice(1))
    expect(await savedReplies()).toEqual([
      ['One', 'Two'],
      ['One', 'Two'],
    ])
  },
)

test('a note that two pages share keeps its new place and its new text', async () => {
  const file = await pdfOf({}, {})
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  // File coordinates start at the bottom. On a page 400 points high, 280 to 300 becomes 100 to 120
  // from the top, so the press at 60, 110 hits the middle of the note.
  annotate(file, 'Text', { Rect: [50, 280, 70, 300], Contents: '(Shared)' })
  second.node.set(PDFName.of('Annots'), first.node.Annots()!)
  const editor = await openInEditor(await file.save())
  const [document, page] = [editor.document, editor.document.pages[0]!]
  pressObjects(document, page, { x: 60, y: 110, presses: 1, extend: false, isFinger: true })
  dragObjects(document, { x: 160, y: 110 })
  releaseObjects(document, page, { x: 160, y: 110 })
  const [{ id, props }] = allAnnotations(editor) as [CPdfAnnotation]
  const comment = new zyl_CCommentData(props.comment, id)
  comment.zyl_putText('New')
  editor.zyl_changeComment(id, comment)
  const saved = allAnnotations(await openInEditor(await editor.writeFile()))
  // Dragging from x = 60 to 160 moves the left side from 50 to 150. Place and text were changed on
  // one page but are expected on both.
  expect(saved.map(({ props: { rect }, comment: { text } = {} }) => [rect?.[0], text])).toEqual([
    [150, 'New'],
    [150, 'New'],
  ])
})

test('pages stay in a file that counts too few of them, and are still not shown', async () => {
  const file = await sixPages()
  // The tree still holds six pages, but only the first two are shown.
  file.catalog.Pages().set(PDFName.of('Count'), PDFNumber.of(2))
  const editor = await openInEditor(await file.save())
  editor.zyl_movePages([0], 1)
  const saved = await editor.writeFile()
  const texts = ({ document, viewer }: typeof editor) =>
    document.pages.map((_page, index) => viewer.file!.readText(index)[0]!.text)
  expect(texts(await openInEditor(saved))).toEqual(['page 1', 'page 0'])
  const corrected = await PDFDocument.load(saved)
  // Raising the count to the true number reveals the pages that were hidden, which proves that
  // they are still in the file and in their old order behind the moved ones.
  corrected.catalog.Pages().set(PDFName.of('Count'), PDFNumber.of(6))
  expect(texts(await openInEditor(await corrected.save()))).toEqual([1, 0, 2, 3, 4, 5].map(page => `page ${page}`))
})

test('pages that a file does not count stay hidden while it is open, and keep their notes and fields', async () => {
  const file = await sixPages()
  const form = file.getForm()
  const shared = form.createTextField('shared')
  for (const [index, page] of file.getPages().entries()) {
    // One field has widgets on a shown page and on a hidden one, so it can't be handled as
    // belonging to either group alone.
    const field = index === 0 || index === 5 ? shared : form.createTextField(`field ${index}`)
    field.addToPage(page, { x: 50, y: 100, width: 100, height: 20 })
  }
  const note = annotate(file, 'Text', { Contents: '(hidden note)' })
  // Moves the note from the first page to the third, which isn't shown.
  file.getPage(0).node.removeAnnot(note)
  file.getPage(2).node.addAnnot(note)
  file.catalog.Pages().set(PDFName.of('Count'), PDFNumber.of(2))
  const bytes = new Uint8Array(await file.save())
  const added = new Uint8Array(await (await pdfOf({ lines: ['new'] })).save())

  const editor = await openInEditor(bytes)
  const texts = () => editor.document.pages.map((_page, index) => editor.viewer.file!.readText(index)[0]?.text)
  /** Returns the notes and fields of all pages in the saved file, which another library finds without their number. */
  const saved = async () => {
    const read = await PDFDocument.load(await editor.writeFile())
    return read.getPages().map(({ node }) => {
      const entries = (node.Annots()?.asArray() ?? []).map(ref => read.context.lookup(ref, PDFDict))
      return entries.map(entry => {
        // A widget has its name in the parent field. Notes and marks have no parent and are
        // described by their own entries, so a highlight appears here with its author.
        const holder = entry.lookupMaybe(PDFName.of('Parent'), PDFDict) ?? entry
        return ['T', 'Contents'].map(name => asText(holder.lookup(PDFName.of(name))) ?? '').join('')
      })
    })
  }
  const hidden = [['field 2', 'hidden note'], ['field 3'], ['field 4'], ['shared']]
  const selectWord = (page: number) => {
    editor.viewer.file!.readText(page)
    editor.viewer.file!.selectWord(page, 20, 34)
  }
  selectWord(1)
  editor.zyl_addMarkup('highlight', { r: 255, g: 255, b: 0 })
  expect(await saved()).toEqual([['shared'], ['field 1', 'Ann Lee'], ...hidden])
  // The first file goes between the two shown pages. By then three are shown, so position 3 is
  // behind the last of them but still in front of the hidden ones.
  for (const position of [1, 3]) {
    expect(await mergeFile(editor.document, added, position)).toBe(true)
    selectWord(position)
    expect(await editor.zyl_blackOutSelected()).toBe(true)
  }
  // The word "new" was blacked out on both inserted pages, which leaves them without text.
  expect(texts()).toEqual(['page 0', undefined, 'page 1', undefined])
  // The highlighted page has moved from index 1 to 2, and the four hidden pages follow unchanged.
  expect(await saved()).toEqual([['shared'], [], ['field 1', 'Ann Lee'], [], ...hidden])
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(texts()).toEqual(['page 0', 'page 1'])
  expect(await editor.writeFile()).toEqual(bytes)
})

test('the comments of inserted pages are listed', async () => {
  const file = await pdfOf({})
  annotate(file, 'Text', { Contents: '(Why?)' })
  const editor = await openInEditor(await (await pdfOf({})).save())
  const changes: string[] = []
  // The callbacks are registered after opening, so they report only what the merge, the undo and
  // the redo do.
  editor.zyl_registerCallback('zyl_onAddComments', added => void changes.push(`${added.length} added`))
  editor.zyl_registerCallback('zyl_onRemoveComment', () => void changes.push('removed'))
  await mergeFile(editor.document, new Uint8Array(await file.save()))
  editor.zyl_undo()
  editor.zyl_redo()
  expect(changes).toEqual(['1 added', 'removed', '1 added'])
})

test('no text is selected after its page or its line has changed places', async () => {
  const editor = await openInEditor(await (await pdfOf({ lines: ['alpha', 'beta'] }, { lines: ['gamma'] })).save())
  const { file } = editor.viewer
  // Selects a line on the first page, runs the step and returns what is still selected. A
  // selection consists of page, line and glyph indexes, which would point at other text once these
  // have shifted.
  const selectedAfter = async (line: number, step: () => unknown) => {
    file!.readText(0)
    file!.select({ start: { page: 0, line, glyph: 0 }, end: { page: 0, line, glyph: 4 } })
    await step()
    return file!.selectedText.text
  }
  expect(await selectedAfter(0, () => editor.zyl_movePages([0], 1))).toBe('')
  expect(await selectedAfter(0, () => editor.zyl_undo())).toBe('')
  addRedactMarks(editor.document, [{ page: 0, quads: [[40, 85, 90, 85, 40, 105, 90, 105]] }])
  expect(await selectedAfter(1, () => editor.zyl_applyRedaction())).toBe('')
  expect(file!.readText(0).map(({ text }) => text)).toEqual(['beta'])
})

test.each<[string, (user: FormUser, other: Uint8Array<ArrayBuffer>) => unknown]>([
  ['adding a page', ({ editor }) => editor.zyl_addPage(0)],
  ['moving a page', ({ editor }) => editor.zyl_movePages([1], 0)],
  ['deleting the page of the field', ({ editor }) => editor.zyl_removePages([0])],
  ['merging a file', ({ editor }, other) => mergeFile(editor.document, other)],
])('undoing %s keeps the text that was being typed', async (_name, changePages) => {
  const file = await textForm({ age: {} })
  file.addPage()
  const user = await FormUser.open(file)
  user.type('age', '57')
  // The text is still being typed when the pages change, so it has to become an undo step of its
  // own before the page change.
  await changePages(user, new Uint8Array(await (await pdfOf({})).save()))
  user.editor.zyl_undo()
  // The first undo takes back only the page change: two pages again, with "57" in the field. The
  // next one takes back the typing.
  expect([user.editor.document.pages.length, user.value('age')]).toEqual([2, '57'])
  user.editor.zyl_undo()
  expect(user.value('age')).toBe('')
  user.editor.zyl_redo()
  expect(user.value('age')).toBe('57')
})

test("the last page can't be deleted", async () => {
  const editor = await openInEditor(await (await pdfOf({}, {})).save())
  // Asking for both pages deletes one of them, as a document must keep at least one page.
  editor.zyl_removePages([0, 1])
  expect(editor.document.pages).toHaveLength(1)
})

test('links and headings lead to their pages after these have moved, and nowhere after they are deleted', async () => {
  const file = await sixPages()
  const { context, catalog } = file
  addLink(file.getPage(0), [10, 10, 50, 50], file.getPage(4))
  // A heading refers to a page directly or by a name. The last heading is below the one before it.
  const [two, four, five] = [context.nextRef(), context.nextRef(), context.nextRef()]
  const destinationOf = (page: number) => [file.getPage(page).ref, PDFName.of('Fit')]
  context.assign(two, context.obj({ Title: PDFString.of('Two'), Dest: destinationOf(2), Next: four }))
  // This heading names its destination, which is looked up in the name list of the catalog below.
  // The negative count marks it as collapsed.
  const below = { Dest: PDFString.of('four'), First: five, Last: five, Count: -1 }
  context.assign(four, context.obj({ Title: PDFString.of('Four'), Prev: two, ...below }))
  context.assign(
    five,
    context.obj({ Title: PDFString.of('Five'), A: { S: 'GoTo', D: destinationOf(5) }, Parent: four }),
  )
  catalog.set(PDFName.of('Names'), context.obj({ Dests: { Names: [PDFString.of('four'), destinationOf(4)] } }))
  catalog.set(PDFName.of('Outlines'), context.register(context.obj({ First: two, Last: four, Count: 2 })))
  const editor = await openInEditor(await file.save())
  const { viewer } = editor
  const goTo = vi.spyOn(viewer, 'goTo')
  // Follows the link on the first page and the second heading, "Four", and returns the pages that
  // were opened. Calls from earlier rounds are cleared first. Both lead to the original page 4, so
  // they must agree.
  const follow = () => {
    goTo.mockClear()
    followLink(viewer, viewer.file!.pages[0]!.linksOf(viewer.file!.module)[0]!)
    editor.zyl_goToHeading('1')
    return goTo.mock.calls.map(([{ page }]) => page)
  }
  expect(follow()).toEqual([4, 4])
  editor.zyl_movePages([4], 1)
  expect(follow()).toEqual([1, 1])
  editor.zyl_removePages([1])
  // A target that was deleted must not lead to the page that has taken its index.
  expect(follow()).toEqual([])

  // Headings are only kept if they still lead to a page or have other headings below them.
  const headings = async () => {
    const again = await openInEditor(await editor.writeFile())
    const [shown, saved] = [editor, again].map(shower => shower.zyl_getOutline().map(({ text }) => text))
    // What the open editor shows has to match what a reader of the saved file would get.
    expect(shown).toEqual(saved)
    return saved
  }
  // "Four" has lost its page but stays, because "Five" is below it.
  expect(await headings()).toEqual(['Two', 'Four', 'Five'])
  // The pages left are 0, 1, 2, 3 and 5, so index 4 is the target of "Five". Once that heading
  // goes, "Four" has neither a page nor headings below it and goes too.
  editor.zyl_removePages([4])
  expect(await headings()).toEqual(['Two'])
})
