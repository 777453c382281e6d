/*
 * Copies pages from one editor, pastes them into another and checks that text, drawings, fields,
 * links and appearances come along. Source files are built with pdf-lib and opened in an editor,
 * `pagesPayload` turns their pages into clipboard data, and `pasteData` merges that into the open
 * file. Results are checked in the live document and, in most tests, in the saved file too,
 * sometimes with pdf.js or pdf-lib as an independent reader. Several tests also undo the paste,
 * and two of them then paste again.
 */
import { decodePDFRawStream, PDFDict, PDFDocument, PDFName, PDFNumber, PDFRawStream, PDFString } from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { beforeEach, expect, test } from 'vitest'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { pagesPayload } from '../editor/page-payload'
import { addScripts, FormUser } from '../forms/form.test-model'
import { openFile, pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

test('pasted pages from another file keep their text, drawings and fields', async () => {
  const source = await pdfOf({ lines: ['Secret'] }, { lines: ['Shown'] })
  source.getForm().createTextField('price').addToPage(source.getPage(1))
  const Rotate = PDFName.of('Rotate')
  for (const { node } of source.getPages()) node.delete(Rotate)
  const from = await openInEditor(new Uint8Array(await source.save()))
  // The page is moved and drawn on without saving, so the payload has to reflect the current state
  // of the editor and not the bytes it has opened.
  from.zyl_movePages([1], 0)
  from.AddShapeOnCurrentPage('ellipse')
  const payload = (await pagesPayload(from, [0]))!

  const target = await pdfOf({ lines: ['One'] }, { lines: ['Two'] })
  annotate(target, 'Text', { Contents: '(Why?)' })
  // All pages of this file inherit a rotation. The copied page has no rotation of its own.
  for (const { node } of target.getPages()) node.delete(Rotate)
  target.catalog.Pages().set(Rotate, PDFNumber.of(90))
  const bytes = new Uint8Array(await target.save())
  const editor = await openInEditor(bytes)
  await editor.pasteData(ClipboardDataType.Internal, payload)
  const texts = () => editor.document.pages.map((_page, index) => editor.viewer.file!.readText(index)[0]?.text)
  expect(texts()).toEqual(['One', 'Shown', 'Two'])
  expect(editor.document.pages.map(({ objects }) => objects.drawings.length)).toEqual([0, 1, 0])
  // The page tree now hands down 90 degrees to pages without a rotation of their own. The pasted
  // page has to state its 0 explicitly, or it would turn when it joins this tree.
  expect(editor.document.pages.map(({ rotation }) => rotation)).toEqual([90, 0, 90])

  const again = await openInEditor(await editor.writeFile())
  expect(again.document.pages.map(({ objects }) => [objects.drawings.length, objects.fields.length])).toEqual([
    [0, 0],
    [1, 1],
    [0, 0],
  ])
  expect(allAnnotations(again).map(({ comment }) => comment?.text)).toEqual(['Why?'])

  editor.zyl_undo()
  expect(texts()).toEqual(['One', 'Two'])
  // The comparison is byte for byte: undoing a paste has to bring back the exact file, not just
  // one that looks the same.
  expect(await editor.writeFile()).toEqual(bytes)
  editor.zyl_redo()
  expect(texts()).toEqual(['One', 'Shown', 'Two'])
})

test('fields of pasted pages can be filled in at once, and share their value with existing fields of the same name', async () => {
  const withFields = async (...names: readonly string[]) => {
    const file = await pdfOf({ lines: ['Form'] })
    names.forEach((name, row) => {
      const field = file.getForm().createTextField(name)
      // The value tells which file a field comes from: "n1" is from the file with one field, "n2"
      // and "p2" are from the file with two.
      field.setText(`${name[0]}${names.length}`)
      field.addToPage(file.getPage(0), { x: 50, y: 100 + 40 * row, width: 100, height: 20 })
    })
    return new Uint8Array(await file.save())
  }
  const payload = (await pagesPayload(await openInEditor(await withFields('name', 'price.net')), [0]))!
  const bytes = await withFields('name')
  const user = new FormUser(await openInEditor(bytes))
  const { editor } = user
  await editor.pasteData(ClipboardDataType.Internal, payload)
  const values = () => ['name', 'price.net'].map(name => [user.value(name), user.field(name)?.widgets.length])
  // The existing field wins: "name" keeps "n1" and gains the pasted widget, while the "n2" of the
  // pasted page is dropped. "price.net" is new here and keeps its "p2".
  expect(values()).toEqual([
    ['n1', 2],
    ['p2', 1],
  ])
  // The second widget is painted again, because its appearance in the file shows a different value.
  expect(user.field('name').widgets.map(({ isShownByFile }) => isShownByFile)).toEqual([true, false])
  user.type('price.net', '7')
  user.type('name', 'x')
  user.leave()
  const filled = values()
  // Typing adds to the end of the value, so "n1" becomes "n1x" and "p2" becomes "p27". Both
  // widgets of "name" belong to one field and share the result.
  expect(filled).toEqual([
    ['n1x', 2],
    ['p27', 1],
  ])
  // Saved before the undo steps, because this file is opened at the end to compare it with the
  // filled-in state.
  const saved = await editor.writeFile()
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(user.form.widgets.map(({ fullName }) => fullName)).toEqual(['name'])
  expect(await editor.writeFile()).toEqual(bytes)
  while (editor.history.canRedo()) editor.zyl_redo()
  expect(values()).toEqual(filled)
  await editor.openBytes(saved)
  expect(values()).toEqual(filled)
})

test('a pasted form works in a protected file, even if a check box there has the name of one of its fields', async () => {
  const source = await pdfOf({ lines: ['Order'] }, { lines: ['Terms'] }, {})
  const form = source.getForm()
  const page = source.getPage(0)
  // The link names its destination, and the name is defined in the catalog, outside the copied
  // pages. The paste has to carry the definition over as well.
  annotate(source, 'Link', { Dest: PDFName.of('terms') })
  source.catalog.set(PDFName.of('Dests'), source.context.obj({ terms: [source.getPage(1).ref, PDFName.of('Fit')] }))
  const boxOfRow = (row: number) => ({ x: 50, y: 50 + 30 * row, width: 100, height: 20 })
  const fields = ['agree', 'price.net', 'price.tax', 'total'].map(name => form.createTextField(name))
  fields.forEach((field, row) => field.addToPage(page, boxOfRow(row)))
  const size = form.createRadioGroup('size')
  for (const [row, name] of ['S', 'M'].entries()) size.addOptionToPage(name, page, boxOfRow(5 + row))
  const total = fields.at(-1)!
  addScripts(total, { C: 'AFSimple_Calculate("SUM", new Array("price.net", "price.tax"))' })
  // CO lists the fields to calculate, in order. A viewer goes through this list when a value
  // changes, so the total has to be on it to be updated.
  form.acroForm.dict.set(PDFName.of('CO'), source.context.obj([total.ref]))
  const payload = (await pagesPayload(await openInEditor(await source.save()), [0, 1]))!

  const target = await pdfOf({ lines: ['One'] })
  // A check box and a text field can't share one field, so the pasted "agree" is expected under
  // the name "agree 2".
  target.getForm().createCheckBox('agree').addToPage(target.getPage(0), boxOfRow(0))
  const plain = await openFile(await target.save({ useObjectStreams: false }))
  const bytes = plain.module.protect(plain.bytes, 'open')
  const editor = await openInEditor(await (await pdfOf({})).save())
  editor.viewer.on('onNeedPassword', () => editor.zyl_openWithPassword('open'))
  await editor.openBytes(bytes)
  await editor.pasteData(ClipboardDataType.Internal, payload)
  const user = new FormUser(editor)
  const values = () => ['agree', 'agree 2', 'price.net', 'total', 'size'].map(name => user.value(name))
  user.type('agree 2', 'yes')
  user.type('price.net', '4')
  user.type('price.tax', '1')
  user.tap('size', 1)
  user.leave()
  const filled = values()
  // The check box is untouched, the total is 4 + 1 = 5, and the tap at index 1 chose the second
  // radio button, "M".
  expect(filled).toEqual(['Off', 'yes', '4', '5', 'M'])
  const saved = await editor.writeFile()

  while (editor.history.canUndo()) editor.zyl_undo()
  // This file is encrypted, so equal bytes also mean that undo didn't encrypt it anew.
  expect(await editor.writeFile()).toEqual(bytes)
  while (editor.history.canRedo()) editor.zyl_redo()
  expect(values()).toEqual(filled)
  await editor.openBytes(saved)
  expect(values()).toEqual(filled)
  const [link] = editor.document.pages[1]!.entry.linksOf(editor.viewer.file!.module)
  // The target was at index 1 in the source. Here the page "One" comes first, which moves it to
  // index 2.
  expect(link?.destination?.page).toBe(2)
  // Adds a second 4 after reopening, which makes "44". The total of 44 + 1 = 45 shows that the
  // script and the calculation order were saved too.
  user.type('price.net', '4')
  user.leave()
  const loading = getDocument({ data: await editor.writeFile(), password: 'open', verbosity: 0 })
  const found = await (await loading.promise).getFieldObjects()
  await loading.destroy()
  const read = found as unknown as ReadonlyMap<string, readonly { readonly value: unknown }[]>
  const valueOf = (name: string) => read.get(name)?.map(({ value }) => value)
  expect(['agree 2', 'price.net', 'total'].map(valueOf)).toEqual([['yes'], ['44'], ['45']])
})

test('pages that are pasted after an undone paste keep their content', async () => {
  const marked = await pdfOf({ lines: ['Marked'] })
  // The many comments give the first paste far more objects than the second. After the undo, new
  // objects can get numbers that the first paste had used, so anything still remembered under
  // those numbers would spoil the second paste.
  for (let count = 0; count < 12; count++) annotate(marked, 'Text', { Contents: '(Why?)' })
  const payloads = []
  for (const file of [marked, await pdfOf({ lines: ['First'] }, { lines: ['Second'] })]) {
    payloads.push((await pagesPayload(await openInEditor(await file.save()), [0, 1]))!)
  }
  const editor = await openInEditor(await (await pdfOf({ lines: ['One'] })).save())
  await editor.pasteData(ClipboardDataType.Internal, payloads[0]!)
  editor.zyl_undo()
  await editor.pasteData(ClipboardDataType.Internal, payloads[1]!)
  // Moves "One" behind the two pasted pages, so the order of pages is also checked after saving.
  editor.zyl_movePages([0], 2)
  const { document, viewer } = await openInEditor(await editor.writeFile())
  const texts = document.pages.map((_page, index) => viewer.file!.readText(index)[0]?.text)
  expect(texts).toEqual(['First', 'Second', 'One'])
})

test('a page looks the same when it is pasted again after an undo', async () => {
  const file = await pdfOf({ lines: ['Form'] })
  const field = file.getForm().createTextField('name')
  field.setText('Ann')
  field.addToPage(file.getPage(0), { x: 50, y: 100, width: 100, height: 20 })
  annotate(file, 'Square', { C: [1, 0, 0] })
  const payload = (await pagesPayload(await openInEditor(await file.save()), [0]))!
  const editor = await openInEditor(await (await pdfOf({ lines: ['One'] })).save())
  const paste = async () => {
    await editor.pasteData(ClipboardDataType.Internal, payload)
    // The field value and the red square are annotations with appearances of their own, so the
    // picture covers more than the page content. It is drawn at half size from index 1, where the
    // pasted page lands.
    const piece = { width: 150, height: 200, matrix: new Matrix2D(0.5, 0, 0, 0.5), background: 0xffffff }
    return editor.viewer.file!.getPagePiece(1, piece)?.data
  }
  const seen = await paste()
  editor.zyl_undo()
  expect(await paste()).toEqual(seen)
})

test('a pasted button keeps its icon, even if the form already has a button of that name', async () => {
  const fileWith = async (isReadOnly: boolean) => {
    const file = await pdfOf({ lines: ['Form'] })
    const { context } = file
    const button = file.getForm().createButton('logo')
    button.addToPage('', file.getPage(0), { x: 50, y: 100, width: 80, height: 40 })
    if (isReadOnly) button.enableReadOnly()
    const [widget] = button.acroField.getWidgets()
    // The percent sign begins a comment, so both icons look alike but their content still tells
    // which file they come from.
    const icon = context.stream(`0 0 1 rg 0 0 80 40 re f % ${isReadOnly}`, { Subtype: 'Form', BBox: [0, 0, 80, 40] })
    widget!.setNormalAppearance(context.register(icon))
    // TP 1 makes the button show its icon without a caption.
    widget!.dict.set(PDFName.of('MK'), context.obj({ TP: 1 }))
    return new Uint8Array(await file.save())
  }
  const payload = (await pagesPayload(await openInEditor(await fileWith(false)), [0]))!
  const editor = await openInEditor(await fileWith(true))
  await editor.pasteData(ClipboardDataType.Internal, payload)
  const saved = await PDFDocument.load(await editor.writeFile())
  const widgets = saved.getForm().getButton('logo').acroField.getWidgets()
  const icons = widgets.map(widget => {
    const icon = widget.getAppearances()?.normal
    return icon instanceof PDFRawStream ? Buffer.from(decodePDFRawStream(icon).decode()).toString() : undefined
  })
  // The existing read-only button comes first and the pasted one second. They are widgets of one
  // field now, yet each has to keep the icon from its own file.
  expect(icons).toEqual([true, false].map(isReadOnly => expect.stringContaining(`re f % ${isReadOnly}`)))
})

test('a pasted signature keeps its picture, and boxes their signs, if a form has to be drawn again', async () => {
  const file = await pdfOf({ lines: ['Form'] })
  const { context } = file
  const N = context.register(context.stream('0 0 1 rg 0 0 80 40 re f', { Subtype: 'Form', BBox: [0, 0, 80, 40] }))
  const seal = { Type: 'Annot', Subtype: 'Widget', FT: 'Sig', T: PDFString.of('seal'), Rect: [50, 100, 130, 140] }
  const ref = context.register(context.obj({ ...seal, AP: { N } }))
  file.getPage(0).node.addAnnot(ref)
  const { acroForm } = file.getForm()
  acroForm.addField(ref)
  // This flag asks a viewer to draw the fields again. A signature's picture can't be derived from
  // a field value, so it would be lost if the paste followed the flag for it.
  acroForm.dict.set(PDFName.of('NeedAppearances'), context.obj(true))
  const ownFont = context.register(context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Times-Bold' }))
  // The form's resources define just "Own". The signs below also use "ZaDb" and "HeBo", and name
  // no resources themselves, so the paste has to find a suitable font for each name.
  acroForm.dict.set(PDFName.of('DR'), context.obj({ Font: { Own: ownFont } }))
  const fonts = { ZaDb: 'ZapfDingbats', HeBo: 'Helvetica-Bold', Own: 'Times-Bold' }
  for (const name of Object.keys(fonts)) {
    const sign = context.stream(`BT /${name} 12 Tf (4) Tj ET`, { Subtype: 'Form', BBox: [0, 0, 9, 9] })
    const box = { Type: 'Annot', Subtype: 'Widget', FT: 'Btn', T: PDFString.of(name), Rect: [50, 50, 70, 70] }
    // The widget has one appearance for each state, and "Yes" is the checked one. The test looks
    // up its font under this name later.
    const boxRef = context.register(context.obj({ ...box, AP: { N: { Yes: context.register(sign) } } }))
    file.getPage(0).node.addAnnot(boxRef)
    acroForm.addField(boxRef)
  }
  const payload = (await pagesPayload(await openInEditor(await file.save()), [0]))!
  const editor = await openInEditor(await (await pdfOf({})).save())
  await editor.pasteData(ClipboardDataType.Internal, payload)
  expect(new FormUser(editor).field('seal').source?.hasPicture).toBe(true)
  const merged = await PDFDocument.load(editor.viewer.file!.bytes)
  const added = Object.keys(fonts).map(name => {
    const [widget] = merged.getForm().getCheckBox(name).acroField.getWidgets()
    const states = widget!.getAppearances()!.normal as PDFDict
    const { dict } = states.lookup(PDFName.of('Yes')) as PDFRawStream
    // Takes the first font that the sign's own resources list. The paste has to have added them,
    // because the sign came without any.
    const [, font] = dict.lookup(PDFName.of('Resources'), PDFDict).lookup(PDFName.of('Font'), PDFDict).entries()[0]!
    return [name, merged.context.lookup(font, PDFDict).lookup(PDFName.of('BaseFont'), PDFName).decodeText()]
  })
  expect(Object.fromEntries(added)).toEqual(fonts)
})
