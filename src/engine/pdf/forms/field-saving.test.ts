/*
 * Builds small forms with pdf-lib, opens them in the editor, ticks or types as a user would, and
 * inspects the file that the editor writes. The usual path is to change the raw dictionaries of a
 * form so that they resemble what other programs write, save and open it through `openForm`, act
 * through `FormUser`, and load the result of `writeFile` again with pdf-lib. Checks look either at
 * the saved entries or at `isShownByFile`, which tells whether a picture from the file is used.
 * Dictionaries must be changed before `openForm`, because the editor works on the bytes saved
 * there.
 */
import { PDFArray, PDFDict, PDFDocument, type PDFField, PDFName, PDFString, PDFTextField } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { PdfContentWriter } from '../module/content-writer'
import { contentOf, pdfOf } from '../module/pdf-files.test-model'
import { FormUser, textForm } from './form.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const key = (name: string): PDFName => PDFName.of(name)

/** Creates a form with the check box "agreed" and the radio buttons "size", which have never had a value. */
async function boxForm(): Promise<PDFDocument> {
  const file = await pdfOf({})
  const [page, form] = [file.getPage(0), file.getForm()]
  // The order of creation matters: `widgetsIn` then returns the widget of "agreed" first, followed
  // by those for S and L, and several tests pick widgets by that position.
  const [agreed, size] = [form.createCheckBox('agreed'), form.createRadioGroup('size')]
  agreed.addToPage(page, { x: 50, y: 200, width: 20, height: 20 })
  for (const [index, name] of ['S', 'L'].entries())
    size.addOptionToPage(name, page, { x: 50 + 50 * index, y: 100, width: 20, height: 20 })
  for (const { acroField } of [agreed, size]) acroField.dict.delete(key('V'))
  return file
}

/**
 * These are the live dictionaries of the document, so a test that changes one changes what
 * `openForm` saves.
 */
const widgetsIn = (file: PDFDocument): readonly PDFDict[] =>
  file
    .getForm()
    .getFields()
    .flatMap(({ acroField }) => acroField.getWidgets().map(({ dict }) => dict))

/**
 * By default pdf-lib draws missing or outdated appearances when it saves. That would undo the
 * pictures that the tests have removed or replaced.
 */
const openForm = async (file: PDFDocument): Promise<FormUser> =>
  new FormUser(await openInEditor(await file.save({ useObjectStreams: false, updateFieldAppearances: false })))

test.each(['the fields', 'their widgets'])('ticked boxes have names as values if %s have the type', async holder => {
  const file = await boxForm()
  const fields = file.getForm().getFields()
  // pdf-lib itself puts the type into the fields, so that case needs no change. For the other one,
  // the entries move down to the widgets.
  for (const { acroField } of holder === 'the fields' ? [] : fields) {
    for (const name of ['FT', 'Ff']) {
      const value = acroField.dict.get(key(name))
      // A field without the entry gets an empty list here, so nothing is set and `value!` is never
      // undefined.
      for (const { dict } of value ? acroField.getWidgets() : []) dict.set(key(name), value!)
      acroField.dict.delete(key(name))
    }
  }
  const user = await openForm(file)
  user.tap('agreed')
  user.tap('size', 1)
  const { context } = await PDFDocument.load(await user.editor.writeFile())
  // References keep their object numbers when the file is saved, so those of the original fields
  // also find the objects in the new file. pdf-lib names the states of radio buttons by index, so
  // the second option, L, has the value 1 and not L.
  expect(fields.map(({ ref }) => context.lookup(ref, PDFDict).get(key('V')))).toEqual([key('Yes'), key('1')])
})

test('a box whose tick has no name in the file can be ticked, and other programs show the tick', async () => {
  const file = await boxForm()
  for (const widget of widgetsIn(file)) {
    const pictures = widget.lookup(key('AP'), PDFDict).lookup(key('N'), PDFDict)
    // `PDFName.of` returns the same object for equal names, so names can be compared by identity.
    const [name] = pictures.keys().filter(state => state !== key('Off'))
    pictures.set(key(''), pictures.get(name!)!)
    pictures.delete(name!)
  }
  const user = await openForm(file)
  const drawn = (): string => {
    const writer = new PdfContentWriter(100, 100)
    user.field('agreed').widgets[0]!.draw(writer, 'screen')
    return writer.content.operators
  }
  const before = drawn()
  user.tap('agreed')
  expect(drawn().length).toBeGreaterThan(before.length)
  const [agreed] = widgetsIn(await PDFDocument.load(await user.editor.writeFile()))
  // AS selects a picture by its name among those in AP/N. The tick is visible elsewhere only if
  // both agree, hence the next check.
  expect(agreed!.get(key('AS'))).toBe(key('Yes'))
  expect(agreed!.lookup(key('AP'), PDFDict).lookup(key('N'), PDFDict).has(key('Yes'))).toBe(true)
})

/** Makes each field and its only widget one object, as most programs write them. */
function joinWithWidgets(fields: readonly PDFField[]): void {
  for (const { acroField, doc } of fields) {
    const [ref] = acroField.dict.lookup(key('Kids'), PDFArray).asArray()
    const widget = doc.context.lookup(ref, PDFDict)
    // Copying also replaces the widget's Parent, which was the field, with the parent of the
    // field. Kids is left out because the joined object would otherwise list itself as its child.
    for (const [name, value] of acroField.dict.entries()) if (name !== key('Kids')) widget.set(name, value)
    const siblings = doc.context.lookup(acroField.dict.get(key('Parent')), PDFDict).lookup(key('Kids'), PDFArray)
    // The widget takes the place of the field in the parent's list, so this works only for fields
    // inside another one, such as "form.name".
    siblings.set(siblings.indexOf(acroField.ref)!, ref!)
  }
}

test.each(['apart from', 'joined with'])('fields of the same name, %s their widgets, keep their values', async kind => {
  const file = await textForm({ 'form.name': {}, 'form.second': {}, more: {} })
  const form = file.getForm()
  const texts = ['form.name', 'form.second'].map(name => form.getTextField(name))
  for (const text of texts) text.setText('Ann')
  const boxes = ['form.agreed', 'form.other'].map(name => form.createCheckBox(name))
  boxes.forEach((box, row) => box.addToPage(file.getPage(0), { x: 50, y: 50 + 50 * row, width: 20, height: 20 }))
  if (kind === 'joined with') joinWithWidgets([...texts, ...boxes])
  form.acroForm.dict.set(key('NeedAppearances'), file.context.obj(true))
  // The fields are read again because after joining, `texts` and `boxes` still refer to the
  // replaced dictionaries.
  const second = form.getFields().filter(field => /second|other/.test(field.getName()))
  // pdf-lib refuses to create two fields with the same name, so they get distinct names first and
  // are renamed at the end.
  for (const { acroField } of second)
    acroField.setPartialName(acroField.getPartialName() === 'second' ? 'name' : 'agreed')
  const user = await openForm(file)
  for (const state of ['Yes', 'Off']) {
    user.type('more', 'x')
    user.tap('form.agreed')
    const fields = (await PDFDocument.load(await user.editor.writeFile())).getForm().getFields()
    const values = fields.map(field =>
      field instanceof PDFTextField ? field.getText() : field.acroField.dict.get(key('V')),
    )
    // One tap changes both boxes called "form.agreed". The first round gives Yes and "x"; the
    // second starts from the reopened file and gives Off and "xx".
    expect(values).toEqual(['Ann', 'Ann', key(state), key(state), state === 'Yes' ? 'x' : 'xx'])
    await user.reopen()
  }
})

test('a value that a widget had of its own is replaced by the value of its field', async () => {
  const file = await textForm({ name: {} })
  const field = file.getForm().getTextField('name')
  field.addToPage(file.getPage(0), { x: 50, y: 100, width: 120, height: 20 })
  field.setText('old')
  // The field itself has the text "old", so its widgets now contradict it.
  for (const widget of widgetsIn(file))
    for (const name of ['V', 'DV', 'RV']) widget.set(key(name), PDFString.of('older'))
  const user = await openForm(file)
  user.tap('name')
  user.editor.zyl_selectAll()
  user.editor.input.replaceAroundCaret(0, 0, 'new', 0)
  const saved = await PDFDocument.load(await user.editor.writeFile())
  expect(saved.getForm().getTextField('name').getText()).toBe('new')
  expect(widgetsIn(saved).flatMap(widget => ['V', 'DV', 'RV'].filter(name => widget.has(key(name))))).toEqual([])
})

test.each([
  ['', 'Ann', ['Ann', 'Ann']],
  ['Eve', 'Ann', ['Eve', 'Ann']],
])('fields of the same name with the texts "%s" and "%s" lose none of them', async (one, other, expected) => {
  const file = await textForm({ name: {}, second: {}, more: {} })
  const [first, second] = file.getForm().getFields() as [PDFTextField, PDFTextField]
  first.setText(one)
  second.setText(other)
  // Saving draws the appearances while the names still differ; `openForm` doesn't draw them.
  await file.save()
  second.acroField.setPartialName('name')
  const user = await openForm(file)
  // Without a change, the very same bytes are returned, although the form has fields with a common
  // name.
  expect(await user.editor.writeFile()).toBe(user.editor.viewer.file!.bytes)
  // Only a change makes the editor write fields, so another field is edited to show that these two
  // keep their texts.
  user.type('more', 'x')
  const saved = await PDFDocument.load(await user.editor.writeFile())
  const fields = saved.getForm().getFields() as PDFTextField[]
  expect(fields.map(field => field.getText())).toEqual([...expected, 'x'])
})

test.each([
  ['only a picture of the empty box', (states: PDFDict) => states.delete(key('Yes'))],
  ['no pictures', (states: PDFDict) => states.keys().forEach(name => states.delete(name))],
])('a tick is visible and saved if the file has %s', async (_kind, change) => {
  const file = await boxForm()
  change(widgetsIn(file)[0]!.lookup(key('AP'), PDFDict).lookup(key('N'), PDFDict))
  const user = await openForm(file)
  expect(user.field('agreed').widgets[0]!.isShownByFile).toBe(false)
  user.tap('agreed')
  const [box] = widgetsIn(await PDFDocument.load(await user.editor.writeFile()))
  const states = box!.lookup(key('AP'), PDFDict).lookup(key('N'), PDFDict)
  // Both pictures are written, even if the file had just one of them or the box is ticked.
  expect([box!.get(key('AS')), states.keys()]).toEqual([key('Yes'), [key('Yes'), key('Off')]])
})

test('a value is visible if the file has pictures only of the pressed field', async () => {
  const file = await textForm({ name: {} })
  file.getForm().getTextField('name').setText('Ann')
  // Saving creates the normal pictures, which are then moved from N to D, the entry for the
  // pressed state.
  await file.save()
  const [widget] = widgetsIn(file)
  const pictures = widget!.lookup(key('AP'), PDFDict)
  pictures.set(key('D'), pictures.get(key('N'))!)
  pictures.delete(key('N'))
  const user = await openForm(file)
  expect(user.field('name').widgets[0]!.isShownByFile).toBe(false)
})

test.each([
  ['that may be drawn again', true],
  ['that should stay as it is', false],
])('boxes whose pictures lack a font get new pictures with the first change of a form %s', async (_kind, mayBeOld) => {
  const file = await boxForm()
  const { context } = file
  // The stream uses the font ZaDb but has no Resources that define it.
  const picture = context.register(
    context.flateStream('BT /ZaDb 12 Tf (4) Tj ET', { Subtype: 'Form', BBox: [0, 0, 9, 9] }),
  )
  const [agreed, ...sizes] = widgetsIn(file)
  // Only "agreed" and the button S get this picture. L keeps the one from pdf-lib, which explains
  // the third value, true, in the check after opening.
  for (const box of [agreed!, sizes[0]!]) {
    const states = box.lookup(key('AP'), PDFDict).lookup(key('N'), PDFDict)
    for (const name of states.keys()) if (name !== key('Off')) states.set(name, picture)
  }
  file.getForm().acroForm.dict.set(key('NeedAppearances'), context.obj(mayBeOld))
  const user = await openForm(file)
  expect(user.form.widgets.map(({ isShownByFile }) => isShownByFile)).toEqual([false, false, true])
  user.tap('size', 1)
  const saved = await user.editor.writeFile()
  // A dictionary prints its references, so a box that still used the old picture would contain the
  // text of that reference.
  const used = widgetsIn(await PDFDocument.load(saved)).map(box =>
    String(box.lookup(key('AP'), PDFDict).lookup(key('N'))),
  )
  expect(used.filter(pictures => pictures.includes(String(picture)))).toEqual([])
  expect(await contentOf(saved)).not.toContain('NeedAppearances true')
})
