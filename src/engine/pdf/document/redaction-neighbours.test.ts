/** What happens to marks, comments, links and form fields beside a word that is blacked out. */
import { degrees, type PDFDocument, PDFName, PDFString, StandardFonts } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import type { CPdfAnnotation } from '../annotations/annotation'
import { FormUser } from '../forms/form.test-model'
import { addLink, contentOf, pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

type Editor = Awaited<ReturnType<typeof openInEditor>>

/**
 * The word to black out is in capitals here, while comments and addresses below mostly write it in
 * small letters. The tests therefore also check that case doesn't matter.
 */
const lines = ['The first line here', 'At www.ZEBRA.com now', 'The third line here, with its end']
// Position at which the first line begins, in points
const x = 150
const y = 200

/** Creates a file with `lines` in 12 points, rotated anticlockwise by `turn` degrees. */
async function fileOfLines(distance: number, turn = 0): Promise<PDFDocument> {
  const file = await pdfOf({ size: [400, 400] })
  const font = await file.embedFont(StandardFonts.Helvetica)
  // Direction from one line to the next, at a right angle to the text. Without rotation it is
  // straight down; at 90° it points right; at 30° and a distance of 12, each line starts 6 points
  // further right and about 10.4 lower.
  const [across, down] = [Math.sin((turn * Math.PI) / 180), Math.cos((turn * Math.PI) / 180)]
  for (const [row, line] of lines.entries()) {
    const start = { x: x + across * row * distance, y: y - down * row * distance }
    file.getPage(0).drawText(line, { ...start, size: 12, font, rotate: degrees(turn) })
  }
  return file
}

/**
 * Selects the first occurrence of the word on the first page, with matching case. A word that
 * isn't there makes the helper throw, so a misspelt word can't pass unnoticed.
 */
function select({ viewer }: Editor, word: string): void {
  const { file } = viewer
  const line = file!.readText(0).findIndex(({ text }) => text.includes(word))
  const glyph = file!.readText(0)[line]!.text.indexOf(word)
  file!.select({ start: { page: 0, line, glyph }, end: { page: 0, line, glyph: glyph + word.length } })
}

/**
 * Finds the new mark by comparing the annotations before and after, then gives it a comment, which
 * is the marked word itself unless another is passed.
 */
function highlight(editor: Editor, word: string, comment = word): void {
  const known = allAnnotations(editor)
  select(editor, word)
  editor.zyl_addMarkup('highlight', { r: 255, g: 255, b: 0 })
  const { id } = allAnnotations(editor).find(annotation => !known.includes(annotation))!
  editor.zyl_changeComment(id, new zyl_CCommentData({ text: comment }, id))
}

/**
 * Checks the result as well, so that a test can't go on after a step that did nothing.
 */
async function blackOut(editor: Editor, word: string): Promise<void> {
  select(editor, word)
  expect(await editor.zyl_blackOutSelected()).toBe(true)
}

/**
 * Annotations without a comment are left out, while an empty comment would still be listed.
 */
const commentsOf = (editor: Editor) => allAnnotations(editor).flatMap(({ comment }) => comment?.text ?? [])

test.each([
  [12, 0],
  [14, 0],
  [16, 0],
  [12, 90],
  [12, 30],
])(
  'in lines %i points apart, rotated by %i°, only the mark of a blacked-out word is removed',
  async (distance, turn) => {
    const editor = await openInEditor(await (await fileOfLines(distance, turn)).save())
    for (const word of ['first', 'ZEBRA', 'third']) highlight(editor, word)
    const again = await openInEditor(await editor.writeFile())
    // Runs the same steps on marks that were just made and on marks read back from a file, because
    // `again` was opened before anything was blacked out.
    for (const marked of [editor, again]) {
      await blackOut(marked, 'ZEBRA')
      expect(commentsOf(marked)).toEqual(['first', 'third'])
      expect(commentsOf(await openInEditor(await marked.writeFile()))).toEqual(['first', 'third'])
    }
    // A mark covers less of a narrow letter than the rim of the line.
    await blackOut(again, 't li')
    // The selection takes the last letter of the first marked word and the beginning of the next,
    // unmarked one. The comment loses that one letter, while the t in "third" stays.
    expect(commentsOf(again)).toEqual(['firs█', 'third'])
  },
)

test.each([0, 30])('marked text rotated by %i° loses only what is blacked out, until undo', async turn => {
  const editor = await openInEditor(await (await fileOfLines(14, turn)).save())
  // The mark includes the blank after the comma, but the comment doesn't.
  highlight(editor, 'The third line here, ', 'The third line')
  const saved = await editor.writeFile()
  /** Returns the length of each marked piece, with the comment. */
  const shown = () => {
    // Measures from the first corner to the second, which gives the length along the text at any
    // rotation.
    const quads = allAnnotations(editor).flatMap(({ marksText, props }) => (marksText && props.quads) || [])
    const lengths = quads.map(([x1 = 0, y1 = 0, x2 = 0, y2 = 0]) => Math.round(Math.hypot(x2 - x1, y2 - y1)))
    return [...lengths, ...commentsOf(editor)]
  }
  // The mark is new at first, and then comes from the file.
  for (const isNew of [true, false]) {
    if (!isNew) await editor.openBytes(saved)
    await blackOut(editor, 'third')
    editor.zyl_undo()
    // Undo must join the pieces again: the whole mark is about 103 points long in 12-point
    // Helvetica.
    expect(shown()).toEqual([103, 'The third line'])
    editor.zyl_redo()
    // The blank at the end is too narrow to keep its mark.
    await blackOut(editor, 'here,')
    // What remains is "The " with 24 points and " line " with 25. The last blank would have been
    // about 3 points long. The comment never contained "here,", so it changes only once.
    expect(shown()).toEqual([24, 25, 'The █████ line'])
    await editor.openBytes(await editor.writeFile())
    expect(shown()).toEqual([24, 25, 'The █████ line'])
  }
})

test.each(['go around the text', 'are missing'])('a mark whose corners %s is cut, too', async example => {
  const file = await fileOfLines(40)
  // The third line has its baseline at y - 80, so the mark reaches from 3 points below it to 11
  // above.
  const [left, right, bottom, top] = [x, x + 97, y - 83, y - 69]
  // These corners run around the rectangle, whereas other marks in these tests list the upper two
  // and then the lower two. With an empty list only `Rect` tells where the mark is.
  const QuadPoints = example === 'are missing' ? [] : [left, bottom, right, bottom, right, top, left, top]
  annotate(file, 'Highlight', { QuadPoints, Rect: [left, bottom, right, top] })
  const editor = await openInEditor(await file.save())
  await blackOut(editor, 'third')
  const [first = [], second = []] = allAnnotations(editor)[0]!.props.quads ?? []
  // Keeps the horizontal positions, which are at the even indexes.
  const edgesOf = (quad: readonly number[]) => quad.filter((_, index) => index % 2 === 0).map(Math.round)
  // The word covers 174 to 197, so one piece ends where it begins and the other starts where it
  // ends. Each position appears twice, for the upper and the lower corners.
  expect([edgesOf(first), edgesOf(second)]).toEqual([
    [150, 174, 150, 174],
    [197, 247, 197, 247],
  ])
})

test('the comment of a text mark without corners stays if only the line above is blacked out', async () => {
  const file = await fileOfLines(14)
  annotate(file, 'StrikeOut', { Rect: [x, y - 31, x + 97, y - 15], Contents: '(Why?)' })
  const editor = await openInEditor(await file.save())
  await blackOut(editor, 'ZEBRA')
  expect(commentsOf(editor)).toEqual(['Why?'])
})

test.each([14, 24])(
  'links and fields %i points from a blacked-out word stay, but nothing repeats it',
  async distance => {
    const file = await fileOfLines(distance)
    const page = file.getPage(0)
    const secret = 'https://www.example.com/our%20zebra'
    addLink(page, [x, y - 3, x + 60, y + 11], 'https://shop.com/')
    // This link lies on the third line, away from the word, but its address repeats it. It has to
    // go for that reason alone, while the link on the first line stays.
    addLink(page, [x, y - 2 * distance - 3, x + 60, y - 2 * distance + 11], secret)
    const field = file.getForm().createTextField('name')
    field.setText('Ann')
    // The upper edge of the field is 2 points below the baseline of the word.
    field.addToPage(page, { x, y: y - distance - 2 - 20, width: 100, height: 20, borderWidth: 0 })
    // `TU` is the description that viewers show for a field. It contains the word, although the
    // field's value doesn't.
    field.acroField.dict.set(PDFName.of('TU'), PDFString.of('Name of the zebra'))
    const bytes = new Uint8Array(await file.save())
    const editor = await openInEditor(bytes)
    highlight(editor, 'first', 'Which one?')
    highlight(editor, 'end', 'Zebra, I think')
    const comments = ['Which one?', 'Zebra, I think']
    const annotated = await editor.writeFile()
    const blackedOut: Uint8Array<ArrayBuffer>[] = []
    // The marks are new at first, and then come from the file.
    for (const isNew of [true, false]) {
      if (!isNew) await editor.openBytes(annotated)
      await blackOut(editor, 'www.ZEBRA.com')
      blackedOut.push(await editor.writeFile())
      editor.zyl_undo()
      expect(commentsOf(editor)).toEqual(comments)
      // After undo the written file must equal the earlier one byte for byte, so nothing of the
      // blacking out may linger in the document.
      expect(await editor.writeFile()).toEqual(annotated)
      editor.zyl_redo()
      blackedOut.push(await editor.writeFile())
    }
    // Four files are checked: one after blacking out and one after redo, for both new and reopened
    // marks.
    for (const saved of blackedOut) {
      expect(await contentOf(saved)).not.toMatch(/zebra|5a45425241/i)
      await editor.openBytes(saved)
      // The selection was the whole web address, yet the comment loses the single word from it
      // that it repeats.
      expect(commentsOf(editor)).toEqual(['Which one?', '█████, I think'])
      const links = editor.document.pages[0]!.entry.linksOf(editor.viewer.file!.module)
      expect(links.map(({ address }) => address)).toEqual(['https://shop.com/'])
      expect(new FormUser(editor).value('name')).toBe('Ann')
    }
  },
)

test('a comment loses a word with its last occurrence on the page', async () => {
  const file = await fileOfLines(14)
  // A second occurrence far below the lines. While it can still be read on the page, the comment
  // needn't hide the word.
  file.getPage(0).drawText('Another ZEBRA', { x, y: 50, size: 12 })
  const editor = await openInEditor(await file.save())
  highlight(editor, 'first', 'A zebra?')
  await blackOut(editor, 'ZEBRA')
  expect(commentsOf(editor)).toEqual(['A zebra?'])
  // `select` takes the first match that is left, so the second call reaches the other occurrence.
  await blackOut(editor, 'ZEBRA')
  expect(commentsOf(editor)).toEqual(['A █████?'])
  editor.zyl_undo()
  expect(commentsOf(editor)).toEqual(['A zebra?'])
})

test('comments of all kinds stay and lose only the blacked-out word, until undo', async () => {
  const file = await fileOfLines(14)
  // These corners are far from all lines, so no annotation here is touched by the blacked-out
  // area. Only their texts are at stake.
  const far = { Rect: [10, 10, 30, 30], QuadPoints: [10, 30, 30, 30, 10, 10, 30, 10] }
  const shapes = { L: [10, 10, 30, 30], Vertices: [10, 10, 30, 30, 10, 30], InkList: [[10, 10, 30, 30]] }
  // In the rich text the word is split by a tag, so a plain search for it would miss it there.
  const texts = { Contents: '(Mrs Zebra)', Subj: '(On zebra)', RC: '(<body><p>A <b>ze</b>bra</p></body>)', T: '(Ann)' }
  const marks = ['Text', 'Highlight', 'Underline', 'Squiggly', 'StrikeOut']
  const kinds = [...marks, 'Line', 'Square', 'Circle', 'Polygon', 'PolyLine', 'Stamp', 'Caret', 'Ink']
  for (const kind of kinds) {
    const IRT = annotate(file, kind, { ...far, ...shapes, ...texts })
    annotate(file, 'Popup', { ...far, Contents: '(Mrs Zebra)', Parent: IRT })
    // Each annotation gets a popup and a reply. The reply repeats the same texts and must be
    // changed with it.
    annotate(file, 'Text', { ...far, ...texts, IRT })
  }
  // The contents of a free text, and of a line with `Cap`, are painted on the page themselves.
  // They are not remarks about it, and the expected result leaves them alone.
  annotate(file, 'FreeText', { ...far, Contents: '(Zoo: zebra)', DA: '(/Helv 12 Tf)' })
  annotate(file, 'Line', { ...far, ...shapes, Contents: '(Zoo: zebra)', Cap: true })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  highlight(editor, 'third', 'A zebra?')
  await blackOut(editor, 'ZEBRA')
  const expected = [...kinds.map(() => 'Mrs █████'), 'Zoo: zebra', 'Zoo: zebra', 'A █████?']
  expect(commentsOf(editor)).toEqual(expected)
  const saved = await editor.writeFile()
  const again = await openInEditor(saved)
  expect(commentsOf(again)).toEqual(expected)
  for (const { comment } of allAnnotations(again).slice(0, kinds.length)) {
    expect([comment?.subject, comment?.replies?.map(({ text }) => text)]).toEqual(['On █████', ['Mrs █████']])
  }
  // The pattern takes five characters before the word, which shows where it was left. Besides the
  // two painted texts nothing may match, nor may the split word in the rich text.
  expect((await contentOf(saved)).match(/.{5}zebra|<b>ze/gi)).toEqual(['Zoo: zebra', 'Zoo: zebra'])
  // Undoes the highlight and its comment, too, so the file must come out exactly as it was opened.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test.each(['Text', 'Highlight'])(
  'a blacked-out word also goes from a changed %s that another page shows',
  async kind => {
    const file = await fileOfLines(14)
    annotate(file, kind, { Rect: [10, 10, 30, 30], QuadPoints: [10, 30, 30, 30, 10, 10, 30, 10] })
    // Both pages now list the same annotation object, so its comment is found twice, once for each
    // page.
    file.addPage().node.set(PDFName.of('Annots'), file.getPage(0).node.Annots()!)
    const editor = await openInEditor(await file.save())
    const [{ id }] = allAnnotations(editor) as [CPdfAnnotation]
    editor.zyl_changeComment(id, new zyl_CCommentData({ text: 'A zebra?' }, id))
    await blackOut(editor, 'ZEBRA')
    const saved = await editor.writeFile()
    expect(commentsOf(await openInEditor(saved))).toEqual(['A █████?', 'A █████?'])
    expect(await contentOf(saved)).not.toMatch(/zebra/i)
  },
)

test('a note above a blacked-out word stays, however small the page is shown', async () => {
  const file = await fileOfLines(14)
  // The word spans about x + 44 to x + 84 on the second line. Both notes are within that width,
  // but this one begins 20 points above the first baseline, whereas the next one covers the word.
  annotate(file, 'Text', { Rect: [x + 60, y + 20, x + 80, y + 40], Contents: '(Stays)' })
  annotate(file, 'Text', { Rect: [x + 60, y - 17, x + 80, y + 3], Contents: '(Goes)' })
  const editor = await openInEditor(await file.save())
  // Pretends that the page is shown at a coarse scale. The area of a note must not depend on the
  // view, or the upper note could be taken for one on the word.
  vi.spyOn(editor.viewer, 'pixelSize', 'get').mockReturnValue(1)
  await blackOut(editor, 'ZEBRA')
  expect(commentsOf(editor)).toEqual(['Stays'])
})

test('what other programs have stored for themselves in comments is gone from a page with blacked-out words', async () => {
  const file = await fileOfLines(14)
  // `XXCopy`, like `ABCD:Copy` below, is no entry of the PDF standard. The popup is created first
  // because the square refers to it.
  const Popup = annotate(file, 'Popup', { XXCopy: '(A zebra?)' })
  annotate(file, 'Square', { Contents: '(Why?)', 'ABCD:Copy': '(A zebra?)', Popup })
  const editor = await openInEditor(await file.save())
  await blackOut(editor, 'ZEBRA')
  expect(await contentOf(await editor.writeFile())).not.toMatch(/zebra/i)
})

test('an address over several lines goes with its blacked-out part, even if the same word stays elsewhere', async () => {
  const file = await fileOfLines(14)
  const page = file.getPage(0)
  page.drawText('Another ZEBRA', { x, y: 50, size: 12 })
  // The first three links form one address that runs over three lines, of which only the first
  // lies on the word. The fourth adjoins them but leads elsewhere, so it stays.
  const addresses = ['https://zoo.com/zebra', 'https://zoo.com/zebra', 'https://zoo.com/zebra', 'https://zoo.com/']
  addresses.forEach((address, row) => addLink(page, [x, y - 17 - 14 * row, x + 90, y - 3 - 14 * row], address))
  // Has the same address as the removed links, but lies on the other occurrence, which isn't
  // blacked out.
  addLink(page, [x, 50, x + 90, 64], 'https://zoo.com/zebra')
  const editor = await openInEditor(await file.save())
  await blackOut(editor, 'ZEBRA')
  const links = editor.document.pages[0]!.entry.linksOf(editor.viewer.file!.module)
  expect(links.map(({ address }) => address)).toEqual(['https://zoo.com/', 'https://zoo.com/zebra'])
})

test.each(['before', 'after'])(
  'a comment that is changed or deleted %s blacking out leaves no word in the file',
  async when => {
    const file = await fileOfLines(40)
    const QuadPoints = [x, y + 11, x + 40, y + 11, x, y - 3, x + 40, y - 3]
    // Both comments belong to marks at the beginning of the first line, 40 points above the word,
    // so neither mark is itself covered.
    for (const Contents of ['(Zebra, I think)', '(Or a zebra?)']) {
      annotate(file, 'Highlight', { QuadPoints, Rect: [x, y - 3, x + 40, y + 11], Contents })
    }
    // Without object streams, the objects stand uncompressed in the file, where the search in its
    // bytes below could find them.
    const editor = await openInEditor(await file.save({ useObjectStreams: false }))
    const [changed, deleted] = allAnnotations(editor)
    const tidyUp = () => {
      editor.zyl_changeComment(changed!.id, new zyl_CCommentData({ text: 'A horse' }, changed!.id))
      editor.zyl_removeComment(deleted!.id)
    }
    if (when === 'before') tidyUp()
    await blackOut(editor, 'ZEBRA')
    if (when === 'after') tidyUp()
    const saved = await editor.writeFile()
    // Searches the raw bytes, so an outdated copy of a comment that nothing refers to any more
    // would be found as well. In Latin-1 each byte becomes one character.
    expect(Buffer.from(saved).toString('latin1')).not.toMatch(/zebra/i)
    expect(commentsOf(await openInEditor(saved))).toEqual(['A horse'])
  },
)
