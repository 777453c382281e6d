/*
 * Checks what a redaction does to a PDF: content under the marks must leave the saved file, what
 * lies beside them must read and look the same, and copies of the removed words in other places
 * must be hidden. A typical test builds a file with pdfOf, opens it in an editor, adds marks
 * directly or through a selection, and applies them. It then looks at the text read again, at
 * rendered pixels or at the saved bytes. Applying is asynchronous, so these checks have to wait
 * for it. PDF content counts y from the lower edge, while marks and pixels count from the upper
 * one.
 */
import { inflateSync } from 'node:zlib'
import {
  AFRelationship,
  degrees,
  PDFDict,
  PDFDocument,
  type PDFFont,
  PDFName,
  PDFRawStream,
  PDFString,
  type PDFPage,
  type PDFTextField,
  rgb,
  StandardFonts,
} from '@cantoo/pdf-lib'
import { createCanvas, ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import type { CPdfAnnotation } from '../annotations/annotation'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { annotationFields } from '../annotations/annotation-props'
import { addRedactMarks } from '../annotations/markup-commands'
import { FormUser, textForm } from '../forms/form.test-model'
import { contentOf, pdfOf } from '../module/pdf-files.test-model'
import { doAction } from './history-actions'
import { pageLayers } from './page-object'
import { PdfAction } from './pdf-dfh'
import { applyRedaction } from './redaction'

beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  vi.stubGlobal('ImageData', ImageData)
})

/**
 * The corners go from left to right in the upper row and then in the lower row, not around the
 * rectangle. y counts from the top of the page: quad(50, 270, 70, 300) gives 50 270, 70 270, 50
 * 300 and 70 300.
 */
const quad = (left: number, top: number, right: number, bottom: number) => [
  left,
  top,
  right,
  top,
  left,
  bottom,
  right,
  bottom,
]

/** Returns a text as it is written in the content of a page. */
const codesOf = (text: string) => Buffer.from(text).toString('hex').toUpperCase()

async function picture(file: PDFDocument) {
  const canvas = createCanvas(40, 40)
  const context = canvas.getContext('2d')
  context.fillStyle = '#f00'
  context.fillRect(0, 0, 40, 40)
  return file.embedPng(new Uint8Array(canvas.toBuffer('image/png')))
}

test('blacked-out content is gone from the file, and everything beside it stays the same', async () => {
  const file = await pdfOf({ lines: ['Agreed price', 'secret 4711 end', 'Last line'] }, { lines: ['Other page'] })
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  const image = await picture(file)
  // Both pages show the same picture, at 50 to 90 across and 260 to 300 down. Only the first page
  // gets marks, so the second one shows whether the shared picture was changed for other pages as
  // well.
  for (const page of [first, second]) page.drawImage(image, { x: 50, y: 100, width: 40, height: 40 })
  first.drawSvgPath('M 0 0 C 30 30 60 0 90 40', { x: 150, y: 140, borderColor: rgb(0, 0, 1), borderWidth: 2 })
  // This note lies at 115 to 125 from the top, on the number in the second line, and has to go
  // with it. The next one has the same height but starts at x = 250, beyond the marks.
  annotate(file, 'Text', { Rect: [90, 275, 110, 285], Contents: '(4711 it is)' })
  annotate(file, 'Text', { Rect: [250, 275, 270, 285], Contents: '(Beside it)' })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const { document, viewer } = editor
  const found = viewer.file!.readText(0)[1]!
  const start = found.text.indexOf('4711')
  const { x, y, ascent, descent } = found.metrics
  const { start: from, end: to } = found.spanOf(start, start + 4)
  addRedactMarks(document, [
    {
      page: 0,
      quads: [quad(x + from, y - ascent, x + to, y + descent), quad(50, 270, 70, 300), quad(150, 250, 200, 300)],
    },
  ])
  const pixelAt = (page: number, left: number, top: number) => {
    const { data, width } = viewer.file!.module.getPagePixmap(page, 300, 400, 0xffffff)!
    return [...data.subarray(4 * (top * width + left), 4 * (top * width + left) + 3)]
  }
  expect([pixelAt(0, 60, 285), pixelAt(1, 60, 285)]).toEqual([
    [255, 0, 0],
    [255, 0, 0],
  ])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(viewer.file!.readText(0).map(({ text }) => text)).toEqual(['Agreed price', 'secret end', 'Last line'])
  expect(viewer.file!.readText(1)[0]!.text).toBe('Other page')
  // The mark ends at x = 70 within the picture, so the point at 60 turns black and the one at 80
  // stays red.
  expect([pixelAt(0, 60, 285), pixelAt(0, 80, 285), pixelAt(1, 60, 285)]).toEqual([
    [0, 0, 0],
    [255, 0, 0],
    [255, 0, 0],
  ])
  const saved = await editor.writeFile()
  const content = await contentOf(saved)
  // Page content stores the letters of the number as hexadecimal codes.
  expect(['Beside it', '4711', '34373131'].map(text => content.includes(text))).toEqual([true, false, false])
  const again = await openInEditor(saved)
  expect(again.viewer.file!.readText(0)[1]!.text).toBe('secret end')

  // Undo runs until nothing is left, as adding marks and applying them needn't be one step. The
  // file must then equal the opened one byte for byte, so a document without changes has to be
  // written as it was read.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
  expect(viewer.file!.readText(0)[1]!.text).toBe('secret 4711 end')
})

test.each([0, 90, 180, 270])(
  'letters in forms are removed too, on a cropped page that is rotated by %i°',
  async turn => {
    const file = await pdfOf({ lines: ['Agreed price', 'secret 4711 end', 'Last line'] })
    const inner = await pdfOf({ lines: ['inner 0815 text'] })
    const page = file.getPage(0)
    page.setRotation(degrees(turn))
    page.setCropBox(20, 30, 250, 300)
    // The embedded page is drawn as a form, so its text isn't in the content of the page itself.
    // Its number has to be removed inside the form.
    page.drawPage(await file.embedPage(inner.getPage(0)), { x: 0, y: -100 })
    const editor = await openInEditor(new Uint8Array(await file.save()))
    const { document, viewer } = editor
    const lines = () => viewer.file!.readText(0)
    for (const word of ['4711', '0815']) {
      const line = lines().find(({ text }) => text.includes(word))!
      const from = line.text.indexOf(word)
      const { start, end } = line.spanOf(from, from + word.length)
      const { x, y, ascent, descent, cosine, sine } = line.metrics
      // Turns a place in the line into one on the page. y grows downwards, so going up subtracts:
      // with cosine 1 and sine 0, at(10, 8) is (x + 10, y - 8). With cosine 0 and sine 1 it is (x
      // + 8, y + 10).
      const at = (along: number, up: number) => [x + along * cosine + up * sine, y + along * sine - up * cosine]
      const quad = [...at(start, ascent), ...at(end, ascent), ...at(start, -descent), ...at(end, -descent)]
      addRedactMarks(document, [{ page: 0, quads: [quad] }])
    }
    expect(await editor.zyl_applyRedaction()).toBe(true)
    expect(lines().map(({ text }) => text)).toEqual(['Agreed price', 'secret end', 'Last line', 'inner text'])
    const content = await contentOf(await editor.writeFile())
    expect(['34373131', '30383135'].map(codes => content.includes(codes))).toEqual([false, false])
  },
)

// The added page isn't in the opened file, so saving has to write the page together with its black
// area. The mark spans 30 to 50 from the top: the point at 40 is black, and the one at 60 isn't.
// The mark itself must be gone from the annotations afterwards.
test('a blacked-out area on a new page is saved as part of the page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines: ['One'] })).save()))
  editor.zyl_addPage(1)
  addRedactMarks(editor.document, [{ page: 1, quads: [quad(20, 30, 60, 50)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const again = await openInEditor(await editor.writeFile())
  const { data, width } = again.viewer.file!.module.getPagePixmap(1, 300, 400, 0xffffff)!
  const isBlack = (left: number, top: number) => data[4 * (top * width + left)] === 0
  expect([isBlack(40, 40), isBlack(40, 60)]).toEqual([true, false])
  expect(again.document.pages[1]!.objects.annotations).toEqual([])
})

test('a stamp is removed if it was moved under a mark, and stays if it was moved away', async () => {
  const file = await pdfOf({})
  // The comment in the stream is never drawn, but it tells the two equal stamps apart in the saved
  // file.
  const look = (text: string) =>
    file.context.register(
      file.context.flateStream(`% ${text}\n1 0 0 rg 0 0 60 40 re f`, { Subtype: 'Form', BBox: [0, 0, 60, 40] }),
    )
  annotate(file, 'Stamp', { Rect: [50, 280, 110, 320], AP: { N: look('moved away') } })
  annotate(file, 'Stamp', { Rect: [50, 80, 110, 120], AP: { N: look('moved below') } })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [away, below] = allAnnotations(editor)
  // The distance is converted from points to millimetres: 100 points are 100 * 25.4 / 72, about
  // 35.3 mm. The old selection is cleared first, so that the move applies to this stamp alone.
  const move = (annotation: CPdfAnnotation, distance: number) => {
    clearSelection(editor.drawings)
    selectDrawing(editor.drawings, annotation.drawing!, 0)
    moveSelectionBy(editor.drawings, 0, (distance * 25.4) / 72)
  }
  // The first stamp goes from 80 to 120 below the upper edge down to 180 to 220, out of the mark
  // at 70 to 130. The second one goes from 280 to 320 up to 80 to 120, into it. A redaction that
  // used the places from the file would remove the wrong stamp.
  move(away!, 100)
  move(below!, -200)
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 70, 120, 130)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await editor.writeFile()
  const content = await contentOf(saved)
  expect([content.includes('moved away'), content.includes('moved below')]).toEqual([true, false])
  const { data } = (await openInEditor(saved)).viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  expect([...data.subarray(4 * (200 * 300 + 80)).subarray(0, 3)]).toEqual([255, 0, 0])
})

test('a mark of another program that has only a rectangle removes what is in it', async () => {
  const file = await pdfOf({ lines: ['secret 4711', 'Last line'] })
  // The annotation has no QuadPoints, so Rect alone says what to remove. It spans 85 to 108 from
  // the top, around the first line at 100 and above the letters of the second one at 120.
  annotate(file, 'Redact', { Rect: [40, 292, 140, 315] })
  const editor = await openInEditor(await file.save())
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(editor.viewer.file!.readText(0).map(({ text }) => text)).toEqual(['Last line'])
})

test('notes beside a slanted mark stay', async () => {
  const draw = (page: PDFPage, font: PDFFont) =>
    page.drawText('confidential', { x: 60, y: 60, size: 30, font, rotate: degrees(45) })
  const file = await pdfOf({ draw })
  // The text climbs at 45° from (60, 60), so an upright box around it would reach both notes. Only
  // the slanted shape tells them apart: this note is to the right of the letters, and the next one
  // is on them.
  annotate(file, 'Text', { Rect: [150, 60, 170, 80], Contents: '(Beside it)' })
  annotate(file, 'Text', { Rect: [90, 100, 110, 120], Contents: '(Below it)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  editor.viewer.file!.readText(0)
  editor.viewer.file!.selectAll()
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  const again = await openInEditor(await editor.writeFile())
  expect(allAnnotations(again).map(({ comment }) => comment?.text)).toEqual(['Beside it'])
})

test("fields, pop-up windows and alternative texts don't reveal what was blacked out", async () => {
  const file = await pdfOf({ lines: ['One'] }, {})
  const { context, catalog } = file
  const [first, second] = file.getPages().map(({ ref }) => ref)
  const widget = annotate(file, 'Widget', { Rect: [50, 200, 150, 220] })
  const say = (text: string) => PDFString.of(text)
  const field = context.register(context.obj({ FT: 'Tx', T: say('f'), V: say('hidden value'), Kids: [widget] }))
  // The field and its widget point at each other, so the widget is created first and gets its
  // parent afterwards.
  context.lookup(widget, PDFDict).set(PDFName.of('Parent'), field)
  const xfa = context.register(context.stream('<f>hidden data</f>'))
  catalog.set(PDFName.of('AcroForm'), context.obj({ Fields: [field], XFA: xfa }))
  const note = annotate(file, 'Text', { Rect: [50, 170, 70, 190], Contents: '(hidden remark)' })
  // The window is far below the mark, at 340 to 390 from the top, but it belongs to the covered
  // note and has to go with it.
  annotate(file, 'Popup', { Rect: [200, 10, 280, 60], Contents: '(hidden window)', Parent: note })
  const figure = (text: string, Pg: typeof first) =>
    context.register(
      context.obj({
        S: 'Table',
        Alt: say(text),
        A: [{ O: 'Table', Summary: say(text) }],
        K: [{ Type: 'MCR', Pg: Pg!, MCID: 0 }],
      }),
    )
  // Pg ties each figure to a page. The figure of the blacked-out page must lose its texts. The
  // other one is on a page without marks and loses only the word that also stood in the covered
  // field: the six letters of hidden become six blocks.
  const K = [figure('hidden figure', first), figure('Other hidden figure', second)]
  catalog.set(PDFName.of('StructTreeRoot'), context.register(context.obj({ Type: 'StructTreeRoot', K })))

  const editor = await openInEditor(new Uint8Array(await file.save()))
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 170, 160, 240)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const content = await contentOf(await editor.writeFile())
  expect([content.match(/hidden \w+/g), content.includes('Other ██████ figure')]).toEqual([null, true])
})

// The mark covers a field with Lux and a text box with Zoe. Their copies have to be hidden
// wherever they stand: in the title, in a note outside the mark, in a hidden widget, in a selected
// or default value, and under a key that isn't one of the usual field keys.
test('the words of blacked-out entries and texts are hidden in titles, comments and hidden entries, too', async () => {
  const file = await pdfOf({ lines: ['Name:'] }, {})
  file.setTitle('Offer for Zoe Lux')
  const field = file.getForm().createTextField('name')
  field.setText('Lux')
  field.addToPage(file.getPage(0), { x: 100, y: 290, width: 80, height: 20 })
  field.addToPage(file.getPage(1), { hidden: true })
  const copy = file.getForm().createDropdown('copy')
  copy.select('Lux')
  copy.acroField.dict.set(PDFName.of('DV'), PDFString.of('Lux'))
  copy.addToPage(file.getPage(1), { y: 50, hidden: true })
  const beside = file.getForm().createTextField('beside')
  beside.addToPage(file.getPage(0), { y: 20 })
  beside.acroField.dict.set(PDFName.of('ABCD_Copy'), PDFString.of('Lux'))
  annotate(file, 'FreeText', { Rect: [200, 290, 280, 310], Contents: '(Zoe)' })
  annotate(file, 'Text', { Rect: [200, 100, 220, 120], Contents: '(Lux or Zoe?)' })
  const editor = await openInEditor(await file.save())
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(95, 80, 290, 120)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const hidden = ['Offer for ███ ███', '███ or ███?']
  const content = await contentOf(await editor.writeFile())
  // The two covered texts must be in the file and the three others must not. The codes are checked
  // as well, because letters in drawn content are written that way.
  expect([...hidden, 'Zoe', 'Lux', codesOf('Lux')].map(text => content.includes(text))).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
  // The open document has to show the covered text too, not only the saved file.
  expect(allAnnotations(editor).map(({ comment }) => comment?.text)).toContain(hidden[1])
})

test('hidden copies of a blacked-out number lose it, even though the field shows it in another format', async () => {
  // The script shows two decimals, so 1250 appears as 1,250.00 on the page. The copies hold the
  // plain 1250 and still have to be recognised as the same number.
  const file = await textForm({ sum: { F: 'AFNumber_Format(2, 0, 0, 0, "", true);' }, copy: {} })
  const [sum, copy] = file.getForm().getFields() as [PDFTextField, PDFTextField]
  copy.setText('1250')
  sum.addToPage(file.addPage(), { hidden: true })
  // The flag 2 hides an annotation, so this copy can't be seen on the page although its value is
  // in the file.
  copy.acroField.getWidgets()[0]!.dict.set(PDFName.of('F'), file.context.obj(2))
  const list = file.getForm().createOptionList('list')
  // The list shows 900 for a and 1250 for b, and both are selected. Afterwards only a may be left,
  // even though the value b itself doesn't contain the number.
  const [values, texts] = [
    ['a', 'b'],
    ['900', '1250'],
  ].map(row => row.map(text => PDFString.of(text)))
  list.acroField.setOptions(values!.map((value, index) => ({ value, display: texts![index]! })))
  list.enableMultiselect()
  list.acroField.setValues(values!)
  list.addToPage(file.getPage(1), { hidden: true })
  const user = await FormUser.open(file)
  user.type('sum', '1250')
  user.leave()
  const { editor } = user
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 20, 180, 55)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  await user.reopen()
  expect(['sum', 'copy', 'list'].map(name => user.value(name))).toEqual(['████', '████', 'a'])
})

// With 0 the list is there but empty, so the message has to depend on data that were really
// removed and not on the presence of the key.
test.each([1, 0])('users are told that data of a page were removed if there were any: %i', async count => {
  const file = await pdfOf({ lines: ['Secret'] })
  const data = Array(count).fill({ Type: 'Filespec', AFRelationship: 'Data' })
  file.getPage(0).node.set(PDFName.of('AF'), file.context.obj(data))
  const editor = await openInEditor(await file.save())
  const errors: number[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 85, 140, 108)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(errors).toEqual(Array(count).fill(c_oZylError.ID.AttachedDataRemovedError))
})

test('attached files that are another form of the document are removed, and others lose blacked-out words', async () => {
  const file = await pdfOf({ lines: ['secret 471108', 'Ann de Lee', 'Ann Fox and Tim Lee'] })
  const attach = (name: string, text: string, afRelationship?: AFRelationship) =>
    file.attach(Buffer.from(text), name, afRelationship && { afRelationship })
  // The word has to be found in spite of its capital letter, and the number in spite of the blanks
  // between its digits: 47 11 08 becomes ██ ██ ██, and the 1 and 2 beside it stay.
  await attach('a.txt', '<name>Secret</name> 1;47 11 08;2 for Ann de Lee')
  await attach('secret.txt', '')
  // A file attached as Data is removed as a whole, even though 4711.00 isn't the covered number.
  // The one attached as Supplement and those without a relationship stay and are only searched for
  // covered words.
  await attach('data.xml', '4711.00', AFRelationship.Data)
  await attach('prices.txt', 'Other prices', AFRelationship.Supplement)
  await attach('unnamed.txt', 'Other prices')
  // The last two bytes are letters in Central Europe.
  await file.attach(Buffer.from('Name;Sécret;\x9D\xF8', 'latin1'), 'list.csv')
  const packed = [0x1f, 0x8b, 0x08, ...Buffer.from(' 471108 '), 0xe4]
  await file.attach(new Uint8Array(packed), 'packed.gz')
  // The attachments enter the catalog only when the file is flushed, and the next lines need them
  // there.
  await file.flush()
  const { catalog, context } = file
  const files = catalog.lookup(PDFName.of('Names'), PDFDict).lookup(PDFName.of('EmbeddedFiles'), PDFDict)
  // Moves the names one level down, into a branch of the name tree. The limits of the branch
  // repeat its first and last name, so secret.txt stands in the file a second time and has to be
  // covered there, too.
  const branch = context.obj({
    Names: files.get(PDFName.of('Names'))!,
    Limits: [PDFString.of('a.txt'), PDFString.of('secret.txt')],
  })
  files.set(PDFName.of('Kids'), context.obj([context.register(branch)]))
  files.delete(PDFName.of('Names'))
  const content = context.register(context.stream('Secret on a page'))
  // This file hangs on an annotation and isn't in the name tree, so going through the tree alone
  // would miss it. Its annotation is outside both marks, but the name and the content still have
  // to lose the word.
  const paperClip = { F: PDFString.of('secret.csv'), EF: { F: content } }
  annotate(file, 'FileAttachment', { Rect: [200, 100, 220, 120], FS: paperClip })
  const editor = await openInEditor(await file.save())
  const errors: number[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  // The first round covers the line with the word and the number, and the second one covers Ann de
  // Lee in the next line. The third line stays, although it also has the words Ann and Lee.
  for (const quads of [[quad(40, 85, 140, 108)], [quad(40, 108, 140, 125)]]) {
    addRedactMarks(editor.document, [{ page: 0, quads }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
    // Users are told only once that a file was removed.
    expect(errors).toEqual([c_oZylError.ID.AttachedDataRemovedError])
  }
  const saved = await editor.writeFile()
  const all = await contentOf(saved)
  // The dot in the pattern also finds the word with an accent. The content is compared with one
  // character for each byte, so the blocks have to be spelled that way, too: each █ becomes three
  // characters.
  expect([all.match(/s.cret\W/gi), all.includes(Buffer.from('██████ on a page').toString('latin1'))]).toEqual([
    null,
    true,
  ])
  const attached = (await PDFDocument.load(saved)).getAttachments()
  // The list isn't valid UTF-8, so its word is covered with asterisks of one byte, and the last
  // two bytes keep their values. Sécret counts as secret despite the accent. The packed file must
  // stay the same in each byte, even though the digits of the number stand in it.
  expect(Object.fromEntries(attached.map(({ name, data }) => [name, new TextDecoder().decode(data)]))).toEqual({
    'a.txt': '<name>██████</name> 1;██ ██ ██;2 for ███ ██ ███',
    '██████.txt': '',
    'prices.txt': 'Other prices',
    'unnamed.txt': 'Other prices',
    'list.csv': new TextDecoder().decode(Buffer.from('Name;******;\x9D\xF8', 'latin1')),
    'packed.gz': new TextDecoder().decode(new Uint8Array(packed)),
  })
})

test('signs beside a blacked-out word keep the text for which they stand, and those of the word lose it', async () => {
  const file = await pdfOf({ lines: [' '] })
  const { context } = file
  const { node } = file.getPage(0)
  const [font] = node.Resources()!.lookup(PDFName.of('Font'), PDFDict).keys()
  const listed = context.register(context.obj({ ActualText: PDFString.of('listed') }))
  node.Resources()!.set(PDFName.of('Properties'), context.obj({ P: listed }))
  const [secret, kept] = ['secret', 'kept'].map(text => `/Span <</ActualText (${text})>> BDC`)
  // Each Td counts from the one before, so x stands at 50, y at 59, and the two signs z at 79 and
  // 99. The last z gets its text through the name P in the resources instead of a dictionary in
  // the content, so both ways of giving a text are tested.
  const shown = `${secret} (x) Tj 9 0 Td (y) Tj EMC 20 0 Td ${kept} (z) Tj EMC 20 0 Td /Span /P BDC (z) Tj EMC`
  node.addContentStream(context.register(context.stream(`BT ${font} 12 Tf 50 200 Td ${shown} ET`)))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // Only the second sign of the word is covered, but both stand for it.
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(58, 185, 70, 205)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await editor.writeFile()
  const codes = Buffer.from('secret').toString('hex')
  expect((await contentOf(saved)).match(new RegExp(`secret|${codes}`, 'i'))).toBeNull()
  const lines = (await openInEditor(saved)).viewer.file!.readText(0)
  expect(
    lines
      .map(({ text }) => text.trim())
      .join(' ')
      .trim(),
  ).toBe('kept listed')
})

test('only the covered parts of forms and masked pictures are removed', async () => {
  const curve = 'M 0 0 C 30 30 60 0 90 40'
  const inner = await pdfOf({
    lines: ['Words in a form'],
    draw: page => page.drawSvgPath(curve, { x: 150, y: 140, borderColor: rgb(0, 0, 1), borderWidth: 6 }),
  })
  const file = await pdfOf({})
  const page = file.getPage(0)
  page.drawPage(await file.embedPage(inner.getPage(0)))
  const canvas = createCanvas(40, 40)
  // Only the 20 columns in the middle are filled, so the picture gets a mask with transparent
  // sides. On the page it spans 50 to 90, with its black part at 60 to 80.
  canvas.getContext('2d').fillRect(10, 0, 20, 40)
  const image = await file.embedPng(new Uint8Array(canvas.toBuffer('image/png')))
  page.drawImage(image, { x: 50, y: 100, width: 40, height: 40 })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // The first mark covers the lower half of the picture and the second one the right end of the
  // curve. The form is covered only in part, so its words and the left end of its curve have to
  // stay.
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(50, 280, 90, 300), quad(200, 250, 250, 320)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)

  const saved = await editor.writeFile()
  const { module, readText } = await openInEditor(saved).then(({ viewer }) => ({
    module: viewer.file!.module,
    readText: viewer.file!.readText(0),
  }))
  expect(readText.map(({ text }) => text)).toEqual(['Words in a form'])
  const { data } = module.getPagePixmap(0, 300, 400, 0xffffff)!
  const colorAt = (x: number, y: number) => [...data.subarray(4 * (y * 300 + x), 4 * (y * 300 + x) + 3)]
  // In the upper half of the picture, the side is still transparent and the middle still black.
  // The curve is still blue where it begins.
  expect([colorAt(55, 270), colorAt(70, 270), colorAt(152, 261)]).toEqual([
    [255, 255, 255],
    [0, 0, 0],
    [0, 0, 255],
  ])
  // The picture is the only square one in the file. Its original mask and all intermediate masks must be gone.
  const raw = await PDFDocument.load(saved)
  const masks = raw.context.enumerateIndirectObjects().flatMap(([, object]) => {
    if (!(object instanceof PDFRawStream) || !object.dict.toString().includes('DeviceGray')) return []
    const [width, height] = ['Width', 'Height'].map(side => String(object.dict.get(PDFName.of(side))))
    // flatMap flattens arrays but not byte buffers, so each mask becomes a single entry and any
    // other object none.
    return width === height ? inflateSync(object.contents) : []
  })
  // The mark starts at half the height of the picture, and 0.55 leaves some room for its edge.
  // Below that, each value must equal the last one, so the mask no longer shows the shape of the
  // covered part. The single false also proves that just one such mask is in the file.
  expect(masks.map(mask => mask.subarray(mask.length * 0.55).some(value => value !== mask.at(-1)))).toEqual([false])
})

test('a large mark removes all lines under it, including the first and the last one', async () => {
  const lines = Array.from({ length: 12 }, (_, index) => `line${index}`)
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines })).save()))
  // The lines are 20 points apart, and the first one is at y = 100.
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 106, 200, 305)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  // The mark from 106 to 305 covers line1 at 120 up to line10 at 300. line0 at 100 ends above it,
  // and the letters of line11 at 320 begin below it.
  expect(editor.viewer.file!.readText(0).map(({ text }) => text)).toEqual(['line0', 'line11'])
})

test('a pattern is removed together with its box, even if a mark covers only a part of the box', async () => {
  const file = await pdfOf({})
  const { context } = file
  const tile = { PatternType: 1, PaintType: 1, TilingType: 1, BBox: [0, 0, 100, 100], XStep: 100, YStep: 100 }
  // The comment isn't painted, but it shows whether the stream of the pattern is still in the
  // file.
  const PT = context.register(context.flateStream('% hidden\n0 0 1 rg 0 0 100 100 re f', { ...tile, Resources: {} }))
  const { node } = file.getPage(0)
  node.set(PDFName.of('Resources'), context.obj({ Pattern: { PT } }))
  node.set(PDFName.of('Contents'), context.register(context.stream('/Pattern cs /PT scn 50 100 100 100 re f')))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // The box spans 200 to 300 from the top, and the mark starts at 250. The pattern may not stay
  // for the sake of the upper half, but that half must look the same: the point at 220 is still
  // blue.
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 250, 160, 320)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(await contentOf(await editor.writeFile())).not.toContain('hidden')
  const { data } = editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  expect([...data.subarray(4 * (220 * 300 + 100)).subarray(0, 3)]).toEqual([0, 0, 255])
})

test('gradients beside a mark stay the same, also in letters, and letters under a mark are removed', async () => {
  const file = await pdfOf({ lines: ['secret end'] })
  const { context } = file
  const { node } = file.getPage(0)
  const Function = { FunctionType: 2, Domain: [0, 1], C0: [1, 0, 0], C1: [0, 0, 1], N: 1 }
  const S = context.obj({ ShadingType: 2, ColorSpace: 'DeviceRGB', Coords: [0, 0, 300, 0], Function })
  const resources = node.Resources()!
  resources.set(PDFName.of('Shading'), context.obj({ S }))
  resources.set(PDFName.of('Pattern'), context.obj({ P: { PatternType: 2, Shading: S } }))
  const font = resources.lookup(PDFName.of('Font'), PDFDict).keys()[0]!.toString()
  // Mode 7 adds letters to the clip instead of painting them, so the paint that follows shows only
  // inside them. The whole content is scaled by 0.5, so size 120 gives 60 points, and 2 * y makes
  // y the height on the page.
  const title = (text: string, y: number, paint: string) =>
    `q BT ${font} 120 Tf 7 Tr 100 ${2 * y} Td (${text}) Tj ET ${paint} Q`
  // The bracket and the Q in the first text must not be taken for the end of the string or of the
  // saved state. The blue set before ET has to apply to the box after Fade. Gone and Lost have
  // their baselines at 340 and 350 from the top, under the second mark; Fill and Fade are above
  // it.
  const titles = [
    title('Clip \\( Q', 200, '/S sh'),
    title('Fill', 140, '/Pattern cs /P scn 0 260 600 140 re f'),
    title('Gone', 60, '/S sh'),
    `/Pattern cs /P scn BT ${font} 60 Tf 400 300 Td (Fade) Tj 0 0 1 rg ET 420 360 50 30 re f`,
    '/Pattern cs /P scn 500 360 50 30 re f /Pattern CS /P SCN 9 w 20 30 m 300 60 l S',
    `BT ${font} 60 Tf 400 100 Td (Lost) Tj ET`,
  ]
  const content = context.register(
    context.stream(`q 0.5 0 0 0.5 0 0 cm ${titles.join('\n')} Q 0 0 1 rg 250 10 20 20 re f`),
  )
  node.normalizedEntries().Contents!.push(content)
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { module } = editor.viewer.file!
  // slice copies the rows, so what was taken before can't change when the page is rendered again.
  // The two bands lie between the marks and below them, and there each pixel must stay equal.
  const rows = (from: number, to: number) =>
    module.getPagePixmap(0, 300, 400, 0xffffff)!.data.slice(4 * 300 * from, 4 * 300 * to)
  const [above, below] = [rows(130, 285), rows(360, 400)]
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 90, 90, 105), quad(40, 290, 280, 355)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(rows(130, 285)).toEqual(above)
  expect(rows(360, 400)).toEqual(below)
  const saved = await contentOf(await editor.writeFile())
  // Letters filled with a gradient must still be letters in the file, whether spelled plainly or
  // as codes. The covered ones may appear in neither form.
  expect(['Fill', 'Fade', 'Gone', 'Lost'].map(text => saved.includes(text) || saved.includes(codesOf(text)))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test("selected text is blacked out in one undo step, and a mark that is undone meanwhile isn't applied", async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines: ['Agreed price'] })).save()))
  const { file } = editor.viewer
  const text = () => file!.readText(0)[0]?.text
  file!.readText(0)
  file!.select({ start: { page: 0, line: 0, glyph: 0 }, end: { page: 0, line: 0, glyph: 6 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  expect(text()?.trim()).toBe('price')
  editor.zyl_undo()
  // After a single undo the text is back and nothing is left to undo, so the command may not
  // record the mark and its application as two steps.
  expect([text(), editor.history.canUndo()]).toEqual(['Agreed price', false])

  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 80, 100, 110)] }])
  // The promise is awaited only after the undo, so the mark vanishes while the work is under way.
  // It then has to give false and leave the text alone.
  const applied = applyRedaction(editor.document)
  editor.zyl_undo()
  expect([await applied, text()]).toEqual([false, 'Agreed price'])
})

const shading = {
  ShadingType: 2,
  ColorSpace: 'DeviceRGB',
  Coords: [0, 0, 300, 0],
  Function: { FunctionType: 2, Domain: [0, 1], C0: [1, 0, 0], C1: [0, 0, 1], N: 1 },
}
/**
 * A tint runs from white at 0 to the dark green at 1, so 0.7 gives [0.3, 0.65, 0.3].
 */
const spot = { FunctionType: 2, Domain: [0, 1], C0: [1, 1, 1], C1: [0, 0.5, 0], N: 1 }

test.each([
  ['a gradient', 'q 20 20 200 80 re W n /S sh Q', { Shading: { S: shading } }],
  [
    'a gradient fill that is also a clip',
    'q /Pattern cs /P scn 20 20 m 220 20 l 120 99 l W f 0 g 90 20 30 30 re f Q',
    { Pattern: { P: { PatternType: 2, Shading: shading } } },
  ],
  ['a spot colour', '/C cs 0.7 scn 20 20 99 40 re f', { ColorSpace: { C: ['Separation', 'Spot', 'DeviceRGB', spot] } }],
  [
    'a calibrated white',
    '0 0 200 99 re f /C cs 1 1 1 scn 20 20 99 40 re f',
    {
      ColorSpace: { C: ['CalRGB', { WhitePoint: [0.95, 1, 1.08] }] },
    },
  ],
  ['an outline of letters', 'q 0.5 0 0 0.5 0 0 cm 1 Tr 8 w BT /F 90 Tf 40 40 Td (Wide) Tj ET Q', {}],
])('%s beside a mark stays the same', async (_name, look, resources) => {
  const file = await pdfOf({ lines: ['secret'] })
  const { context } = file
  const { node } = file.getPage(0)
  const pageResources = node.Resources()!
  const fonts = pageResources.lookup(PDFName.of('Font'), PDFDict)
  // The drawing with the outlined letters asks for a font called F, so the font of the page is
  // listed under that name as well.
  fonts.set(PDFName.of('F'), fonts.values()[0]!)
  for (const [kind, list] of Object.entries(resources)) pageResources.set(PDFName.of(kind), context.obj(list))
  node.normalizedEntries().Contents!.push(context.register(context.stream(look)))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // Only the lower half is compared. The mark ends at 110 from the top, and the drawings begin at
  // 300 or further down, so nothing in these rows is covered.
  const below = () => editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!.data.slice(4 * 300 * 200)
  const before = below()
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 80, 100, 110)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(editor.viewer.file!.readText(0).some(({ text }) => text.includes('secret'))).toBe(false)
  // A difference of up to 2 in a colour value is accepted, which leaves room for rounding when the
  // content is rewritten.
  expect(below().some((value, index) => Math.abs(value - before[index]!) > 2)).toBe(false)
})

test('an uncoloured pattern keeps its colour, and covered letters of a font made of drawings are removed', async () => {
  const file = await pdfOf({})
  const { context } = file
  // PaintType 2 gives the pattern a shape but no colour. The colour comes from the scn that
  // selects the pattern, here 0 0 1, and would be lost if only the name of the pattern were kept.
  const tile = { PatternType: 1, PaintType: 2, TilingType: 1, BBox: [0, 0, 9, 9], XStep: 9, YStep: 9, Resources: {} }
  const P = context.register(context.stream('0 0 9 9 re f', tile))
  // In such a font each letter is a stream of its own. Taking the letter off the page isn't
  // enough: the stream with the word hidden has to leave the file, too.
  const draw = (content: string) => context.register(context.stream(`9 0 0 0 9 9 d1 0 0 9 9 re f % ${content}`))
  const F = {
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 9, 9],
    FontMatrix: [0.1, 0, 0, 0.1, 0, 0],
    Resources: {},
    FirstChar: 97,
    LastChar: 98,
    Widths: [9, 9],
    Encoding: { Differences: [97, 'a', 'b'] },
    CharProcs: { a: draw('hidden'), b: draw('seen') },
  }
  const resources = { Font: { F }, ColorSpace: { C: ['Pattern', 'DeviceRGB'] }, Pattern: { P } }
  const { node } = file.getPage(0)
  node.set(PDFName.of('Resources'), context.obj(resources))
  // The letter a is 9 * 0.1 * 20 = 18 points wide and high, at 82 to 100 from the top and so
  // within the mark. The letter b is 100 points further right and stays.
  const content = 'BT /F 20 Tf 50 300 Td (a) Tj 100 0 Td (b) Tj ET /C cs 0 0 1 /P scn 20 20 200 80 re f'
  node.set(PDFName.of('Contents'), context.register(context.stream(content)))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 70, 100, 110)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await contentOf(await editor.writeFile())
  expect([saved.includes('hidden'), saved.includes('seen')]).toEqual([false, true])
  const { data } = editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  expect([...data.subarray(4 * (350 * 300 + 100)).subarray(0, 3)]).toEqual([0, 0, 255])
})

test.each([
  ['another page lists it without showing it', {}],
  ['its format is unknown', { Filter: 'Unknown' }],
])('a covered picture is removed, even if %s', async (_name, format) => {
  const file = await pdfOf({}, {})
  const { context } = file
  // The 600 bytes are exactly 20 * 10 pixels with three colours each, so the pixels can be
  // searched for as a word.
  const pixels = new Uint8Array(Buffer.from('hidden'.repeat(100)))
  const size = { Width: 20, Height: 10, ColorSpace: 'DeviceRGB', BitsPerComponent: 8, ...format }
  const I = context.register(context.stream(pixels, { Type: 'XObject', Subtype: 'Image', ...size }))
  const shared = context.register(context.obj({ XObject: { I } }))
  // Both pages share one dictionary, but only the first one draws the picture. The mere entry for
  // the second page may not keep the covered picture in the file.
  for (const { node } of file.getPages()) node.set(PDFName.of('Resources'), shared)
  const content = context.stream('100 0 0 50 50 100 cm /I Do')
  file.getPage(0).node.set(PDFName.of('Contents'), context.register(content))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 200, 160, 320)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(await contentOf(await editor.writeFile())).not.toContain('hidden')
})

test.each([0, 90])(
  'a partly blacked-out picture loses what its page crops, even if that is rotated by %i°',
  async turn => {
    const file = await pdfOf({})
    const { context } = file
    // Each of the ten rows has 60 bytes, which are 20 pixels: ten of seen!! on the left and ten of
    // hidden on the right. The page shows a picture 200 points wide through a window of 100, so
    // the right half is in the file without being visible.
    const pixels = new Uint8Array(Buffer.from(('seen!!'.repeat(5) + 'hidden'.repeat(5)).repeat(10)))
    const size = { Width: 20, Height: 10, ColorSpace: 'DeviceRGB', BitsPerComponent: 8 }
    const I = context.register(context.stream(pixels, { Type: 'XObject', Subtype: 'Image', ...size }))
    const page = file.getPage(0)
    page.setRotation(degrees(turn))
    page.node.set(PDFName.of('Resources'), context.obj({ XObject: { I } }))
    // Only the left half is visible.
    const content = context.stream('50 100 100 100 re W n 200 0 0 100 50 100 cm /I Do')
    page.node.set(PDFName.of('Contents'), context.register(content))
    const editor = await openInEditor(new Uint8Array(await file.save()))
    // The mark ends at 220, so the rows from 240 on have to stay exactly the same, even though the
    // picture is written anew.
    const belowMark = () => editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!.data.slice(4 * 300 * 240)
    const before = belowMark()
    addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 200, 80, 220)] }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
    expect(belowMark()).toEqual(before)
    const saved = await contentOf(await editor.writeFile())
    expect([saved.includes('seen!!'), saved.includes('hidden')]).toEqual([true, false])
  },
)

test('a damaged page can not be blacked out, but the pages beside it can', async () => {
  const file = await pdfOf({ lines: ['secret end'] }, { lines: ['Damaged'] })
  const { context } = file
  const broken = new Uint8Array(Buffer.from('no compressed data'))
  // The filter promises compressed data, but the bytes are none, so the content of this page can't
  // be decoded.
  file.getPage(1).node.set(PDFName.of('Contents'), context.register(context.stream(broken, { Filter: 'FlateDecode' })))
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const isBlackedOut = (page: number) => {
    addRedactMarks(editor.document, [{ page, quads: [quad(40, 90, 84, 105)] }])
    return editor.zyl_applyRedaction()
  }
  expect(await isBlackedOut(0)).toBe(true)
  expect(editor.viewer.file!.readText(0)[0]!.text.trim()).toBe('end')
  // Where the content can't be read, nobody can tell what is under the mark. The answer has to be
  // false, so that the user doesn't take the page for blacked out.
  expect(await isBlackedOut(1)).toBe(false)
})

test('a partly blacked-out photo is still saved as a photo', async () => {
  const file = await pdfOf({})
  const canvas = createCanvas(40, 40)
  const context = canvas.getContext('2d')
  context.fillStyle = '#fc0'
  context.fillRect(0, 0, 40, 40)
  const photo = await file.embedJpg(new Uint8Array(canvas.toBuffer('image/jpeg')))
  file.getPage(0).drawImage(photo, { x: 50, y: 100, width: 40, height: 40 })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 250, 70, 310)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await contentOf(await editor.writeFile())
  // One picture is left, and it is a JPEG. So the whole photo is gone, and the new one wasn't
  // stored as plain pixels, which could make the file much larger.
  expect(saved.match(/DCTDecode|Subtype \/Image/g)).toEqual(['DCTDecode', 'Subtype /Image'])
  const { data } = editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  // JPEG is lossy, so the colour #fc0, which is 255, 204, 0, is compared only roughly. The
  // defaults make the check fail if there is no such pixel.
  const [red = 0, green = 0, blue = 255] = data.subarray(4 * (280 * 300 + 85))
  expect(red > 240 && green > 190 && blue < 20).toBe(true)
})

test('a partly blacked-out photo with a mask stays transparent and a photo, even if another page shows it', async () => {
  const file = await pdfOf({}, {})
  const { context } = file
  const canvas = createCanvas(40, 40)
  canvas.getContext('2d').fillStyle = '#fc0'
  canvas.getContext('2d').fillRect(0, 0, 40, 40)
  const photo = await file.embedJpg(new Uint8Array(canvas.toBuffer('image/jpeg')))
  // The stream of the photo would otherwise be created only on saving, but the mask has to be
  // added to it here.
  await photo.embed()
  // The upper half is transparent.
  const alpha = new Uint8Array(1600).fill(255, 800)
  const size = { Width: 40, Height: 40, ColorSpace: 'DeviceGray', BitsPerComponent: 8 }
  const mask = context.register(context.flateStream(alpha, { Type: 'XObject', Subtype: 'Image', ...size }))
  ;(context.lookup(photo.ref) as PDFRawStream).dict.set(PDFName.of('SMask'), mask)
  for (const page of file.getPages()) page.drawImage(photo, { x: 50, y: 100, width: 40, height: 40 })
  const editor = await openInEditor(await file.save())
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(40, 250, 70, 310)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const kinds = (await contentOf(await editor.writeFile())).match(/DCTDecode|SMask/g)?.toSorted()
  // There are two of each, because the second page keeps the whole photo and the first one gets a
  // blacked-out copy, both with a mask. Sorting makes the check independent of their order in the
  // file.
  expect(kinds).toEqual(['DCTDecode', 'DCTDecode', 'SMask', 'SMask'])
  const { data } = editor.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  const colorAt = (x: number, y: number) => [...data.subarray(4 * (y * 300 + x), 4 * (y * 300 + x) + 3)]
  // Both points are to the right of the mark, which ends at x = 70. The one at 270 is in the
  // transparent half and shows white paper, and the one at 290 shows the photo.
  expect(colorAt(85, 270)).toEqual([255, 255, 255])
  const [red = 0, green = 0, blue = 255] = colorAt(85, 290)
  expect(red > 240 && green > 190 && blue < 20).toBe(true)
})

test('blacked-out search results are no longer found until that is undone', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines: ['4711', 'or 4711'] })).save()))
  const { search } = editor.viewer
  // The search needn't be finished when a command returns, so both counts are checked again and
  // again until they are right or the time is up.
  const finds = (count: number) => vi.waitFor(() => expect([search.count, search.on(0).length]).toEqual([count, count]))
  editor.zyl_findText({ text: '4711' })
  await finds(2)
  editor.zyl_redactFound(true)
  expect(await editor.zyl_applyRedaction()).toBe(true)
  await finds(0)
  editor.zyl_undo()
  await finds(2)
})

test('all search results, and text over several pages, can be marked before these pages have been read', async () => {
  const bytes = new Uint8Array(await (await pdfOf(...Array<object>(5).fill({ lines: ['4711'] }))).save())
  // Each step gets an editor of its own in which the test has read no page. Reading one beforehand
  // would hide whether the command gets the text by itself.
  const mark = async (step: (editor: Awaited<ReturnType<typeof openInEditor>>) => void) => {
    const editor = await openInEditor(bytes)
    step(editor)
    return allAnnotations(editor).length
  }
  const found = await mark(editor => {
    editor.zyl_findText({ text: '4711' })
    editor.zyl_redactFound(true)
  })
  const selected = await mark(editor => {
    const { file } = editor.viewer
    // The selection starts on the first page and is then extended to the fifth, so the highlight
    // has to give one annotation on each of the five pages.
    file!.startSelection(0, 0, 0)
    file!.startSelection(4, 100, 130, true)
    editor.zyl_addMarkup('highlight', { r: 255, g: 255, b: 0, a: 100 })
  })
  expect([found, selected]).toEqual([5, 5])
})

test('blacking out a word in a hyphenated paragraph leaves the lines above it unchanged', async () => {
  const lines = ['It is agreed that the pay-', 'ment will arrive on Thurs-', 'day in room 4711 here']
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines })).save()))
  const { file } = editor.viewer
  const line = file!.readText(0).findIndex(({ text }) => text.includes('4711'))
  const glyph = file!.readText(0)[line]!.text.indexOf('4711')
  file!.select({ start: { page: 0, line, glyph }, end: { page: 0, line, glyph: glyph + 4 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  // The hyphens at the line ends have to stay, although the words continue in the next line. Of
  // the two blanks around the number, one is left.
  expect(file!.readText(0).map(({ text }) => text)).toEqual([...lines.slice(0, 2), 'day in room here'])
})

test('blacking out a word leaves all letters of lines that are closer together than letters are high', async () => {
  const lines = ['(quick) fjord', 'secret,_here', 'Äpfel [quer]']
  const file = await pdfOf({ size: [300, 400] })
  const font = await file.embedFont(StandardFonts.Helvetica)
  // The lines are 10 points apart at size 12, so brackets, descenders and the dots of the Ä reach
  // into the neighbouring line. An area as high as the whole font would touch letters of the lines
  // above and below.
  for (const [row, line] of lines.entries())
    file.getPage(0).drawText(line, { x: 50, y: 300 - 10 * row, size: 12, font })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const open = editor.viewer.file!
  const line = open.readText(0).findIndex(({ text }) => text === lines[1])
  open.select({ start: { page: 0, line, glyph: 0 }, end: { page: 0, line, glyph: lines[1]!.length } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  expect(open.readText(0).map(({ text }) => text)).toEqual([lines[0], lines[2]])
})

test.each([
  ['Île', 'l'],
  ['affig', 'i'],
])('in the small slanted word %s, only the letter %s is blacked out', async (word, letter) => {
  const file = await pdfOf({ size: [300, 400] })
  const font = await file.embedFont(StandardFonts.HelveticaOblique)
  file.getPage(0).drawText(word, { x: 50, y: 300, size: 9, font, rotate: degrees(15) })
  const editor = await openInEditor(await file.save())
  const open = editor.viewer.file!
  const glyph = open.readText(0)[0]!.text.indexOf(letter)
  open.select({ start: { page: 0, line: 0, glyph }, end: { page: 0, line: 0, glyph: glyph + 1 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  // A blank stands where the letter was, so affig becomes 'aff g'. Slanted letters lean over their
  // neighbours, and the f beside the i may not be lost with it.
  expect(open.readText(0).map(({ text }) => text)).toEqual([word.replace(letter, ' ')])
})

// Only the part of the crop box that lies on the page of 300 x 400 counts. [-50, -50, 250, 350]
// leaves 0 to 250 across and 0 to 350 up, so the upper edge is at 350. A box that misses the page
// has no effect, and the edge stays at 400.
test.each([
  ['reaches above', [0, 0, 300, 600], 400],
  ['reaches below', [-50, -50, 250, 350], 350],
  ['lies beside', [500, 500, 600, 600], 400],
])('text and objects keep their places if the crop box %s the page', async (_name, crop, top) => {
  const file = await pdfOf({ lines: ['One', 'secret', 'Three'] })
  file.getPage(0).node.set(PDFName.of('CropBox'), file.context.obj(crop))
  annotate(file, 'Square', { Rect: [50, 250, 90, 270] })
  const field = file.getForm().createTextField('name')
  field.addToPage(file.getPage(0), { x: 50, y: 200, width: 100, height: 20, borderWidth: 0 })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const positionsOf = ({ document }: typeof editor) =>
    pageLayers.flatMap(layer => document.pages[0]!.objects[layer]).map(({ bounds }) => [bounds.left, bounds.top])
  // The upper edges of the square and the field are at y = 270 and y = 220. With the upper edge of
  // the page at 350, that makes 80 and 130 from the top.
  const expected = [
    [50, top - 270],
    [50, top - 220],
  ]
  expect(positionsOf(editor)).toEqual(expected)
  const { file: open } = editor.viewer
  open!.readText(0)
  open!.select({ start: { page: 0, line: 1, glyph: 0 }, end: { page: 0, line: 1, glyph: 6 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  expect(open!.readText(0).map(({ text }) => text)).toEqual(['One', 'Three'])

  const paint = () => annotationFields.strokeColor.set(allAnnotations(editor)[0]!, [0, 0, 1])
  // The new colour changes the annotation, so saving has to turn its place on the screen back into
  // one in the file. A different page edge in that step would shift the square.
  doAction(editor.document, PdfAction.Unnamed, paint)
  expect(positionsOf(await openInEditor(await editor.writeFile()))).toEqual(expected)
})

test('covered letters are removed from all copies of a text that is drawn twice to look bold', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    // Each copy is a text of its own, 0.3 points beside the other. If only one lost its digits,
    // the number could still be read.
    for (const x of [50, 50.3]) page.drawText('phone 4711', { x, y: 300, size: 12, font })
  }
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ draw })).save()))
  const [line] = editor.viewer.file!.readText(0)
  // The mark covers only the lower half of the digits, and a part of the last one.
  const [left, right] = [50 + line!.distanceTo(6), 50 + line!.distanceTo(9) + 3]
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(left, 96, right, 103)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const content = await contentOf(await editor.writeFile())
  const texts = Array.from(content.matchAll(/<([\dA-F]+)> Tj/g), ([, codes = '']) =>
    Buffer.from(codes, 'hex').toString(),
  )
  // The last digit is gone as well, although the mark covers just 3 points of its width.
  expect(texts).toEqual(['phone ', 'phone '])
})

test('covered letters that are blanks according to their font are removed', async () => {
  const file = await pdfOf({ lines: ['Price ZZZZ, ZZ'] })
  // The table tells readers that the code 5A, drawn as a Z, is a blank. The text read from the
  // page then has blanks where letters are visible, and a redaction that skips blanks would leave
  // them.
  const codes = '1 begincodespacerange <00> <FF> endcodespacerange 1 beginbfchar <5A> <0020> endbfchar'
  const fonts = file.getPage(0).node.Resources()!.lookup(PDFName.of('Font'), PDFDict)
  // The dictionary of the font has to be written before ToUnicode can be added to it.
  await file.flush()
  const font = fonts.lookup(fonts.keys()[0]!, PDFDict)
  font.set(PDFName.of('ToUnicode'), file.context.register(file.context.stream(codes)))
  const editor = await openInEditor(await file.save())
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(82, 85, 110, 108)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await contentOf(await editor.writeFile())
  // The ZZ after the comma has the same codes as the covered letters but lies beside the mark, so
  // it stays.
  expect(['Price', 'ZZZZ', ', ZZ'].map(text => saved.includes(codesOf(text)))).toEqual([true, false, true])
})

/**
 * Each word is a text of its own and starts 50 points after the one before. After three words the
 * position is 150 points to the right, so -150 leads back to the start of the line.
 */
const apart = (...parts: readonly string[]) => parts.map(part => `(${part}) Tj 50 0 Td`).join(' ')

test.each([
  ['spaced letters', '4 Tc (City 100031 China) Tj', ['City China']],
  ['separate words', apart('City', '100031', 'China'), ['City China']],
  [
    'separate words and a blank',
    `${apart('City', '100031', 'China')} -150 -30 Td (In Asia) Tj`,
    ['City China', 'In Asia'],
  ],
  ['separate letters', apart('1', '0', '0', '0', '3', '1'), []],
  ['separate letters in a single text', '[(1) -200 (0) -200 (0) -200 (0) -200 (3) -200 (1)] TJ', []],
  ['no blanks', '(abcdefghijklmnopqrstuvwxyz) Tj', ['pqrstuvwxyz']],
])(
  'words recognised in a scan are removed completely, because their letters lie beside those of the picture: %s',
  async (_name, texts, rest) => {
    const file = await pdfOf({ lines: [' '], size: [500, 400] })
    const { node } = file.getPage(0)
    const [font] = node.Resources()!.lookup(PDFName.of('Font'), PDFDict).keys()
    // Mode 3 draws invisible text, as programs do that put recognised words on a scan.
    const content = file.context.stream(`BT 3 Tr ${font} 12 Tf 50 300 Td ${texts} ET`)
    node.set(PDFName.of('Contents'), file.context.register(content))
    const editor = await openInEditor(await file.save())
    const { file: open } = editor.viewer
    // The mark covers only two letters, in most cases the 10 of 100031. The rest of the number has
    // to go as well, even if each of its letters is a text of its own.
    const digits = open!.readText(0)[0]!.spanOf(5, 7)
    addRedactMarks(editor.document, [{ page: 0, quads: [quad(50 + digits.start, 90, 50 + digits.end, 130)] }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
    // The alphabet has no blank at which a word could end. With f and g covered, it loses a to o
    // and keeps the rest from p on, so the removal has a limit there instead of taking the whole
    // line.
    expect(open!.readText(0).map(({ text }) => text)).toEqual(rest)
  },
)

test.each([
  ['below a scan, the whole word is removed', '', 'City', 'City ██████'],
  [
    'below a hidden part of a picture, only the covered letters are removed',
    '0 0 500 50 re W n',
    'City 31',
    'City ████31',
  ],
])('%s, also from the title of the file', async (_name, crop, rest, title) => {
  const file = await pdfOf({ size: [500, 400], lines: ['City 100031'] })
  file.setTitle('City 100031')
  const { context } = file
  const { node } = file.getPage(0)
  const size = { Width: 1, Height: 1, ColorSpace: 'DeviceGray', BitsPerComponent: 8 }
  const I = context.register(context.stream(' ', { Type: 'XObject', Subtype: 'Image', ...size }))
  node.Resources()!.set(PDFName.of('XObject'), context.obj({ I }))
  // The picture is a single pixel stretched over the whole page, above the text. The crop leaves
  // only its lower 50 points visible, far from the text at 100 from the top. There the text isn't
  // hidden by a scan, and its letters are removed one by one.
  node.addContentStream(context.register(context.stream(`${crop} 500 0 0 400 0 0 cm /I Do`)))
  const editor = await openInEditor(await file.save())
  const digits = editor.viewer.file!.readText(0)[0]!.spanOf(5, 9)
  // The mark covers 1000 and leaves 31 beside it. Whether these two digits stay shows which of the
  // two rules was used.
  addRedactMarks(editor.document, [{ page: 0, quads: [quad(50 + digits.start, 90, 50 + digits.end, 103)] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(editor.viewer.file!.readText(0).map(({ text }) => text.trim())).toEqual([rest])
  // The title follows the page: six blocks if the whole number was removed, and four blocks before
  // 31 if only the covered digits were.
  expect((await PDFDocument.load(await editor.writeFile())).getTitle()).toBe(title)
})
