/*
 * Exercises PDF forms from the outside: a file is built with pdf-lib, opened through `FormUser`,
 * and then filled in by taps, typed characters, keys and `zyl_` calls. Results are checked in two
 * places, in the values and fields of the open editor and in the bytes from `writeFile`, read back
 * by another library or by pdf-lib. An entry becomes a value when its field is left, so tests call
 * `leave`, tap another field or save before they look at sums and stored values. Larger tests
 * start from `orderForm`, whose fields depend on each other through scripts.
 */
import { readFileSync } from 'node:fs'
import { PDFDocument, PDFName, PDFRawStream, PDFString } from '@cantoo/pdf-lib'
import { ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { MemoryStream } from '../../common/base/memory-stream'
import { resetEngine } from '../../common/base/reset-engine'
import { annotate, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { mergeFile } from '../document/merge-file'
import { hoverObject, pressObjects, releaseObjects } from '../document/active-object'
import { PdfFieldFlag } from '../module/pdf-codes'
import { addLink, pdfOf } from '../module/pdf-files.test-model'
import { addScripts, FormUser, textForm } from './form.test-model'
import type { CPdfField } from './field'
import { textOfContent } from './field-content'
import { dataFields, widgetFields } from './field-props'
import { copyField } from './form-editing'
import type { CPdfPushButton } from './push-button'
import { WrittenField } from './written-field'

beforeEach(() => {
  // Form code reads a `history` object that belongs to a module and not to an editor, so tests in
  // this file would share it. The reset therefore runs before every test.
  resetEngine()
  installTestFonts('gg')
})

/**
 * `K` checks what is typed and `F` makes the text that is shown, so the stored value and the
 * visible text differ: 1012.5 is stored and "$1,012.50" is shown.
 */
const amounts = { K: 'AFNumber_Keystroke(2, 0, 0, 0, "", true);', F: 'AFNumber_Format(2, 0, 1, 0, "$", true);' }

/**
 * The four text fields take the rows from y = 350 down to y = 260, and the other fields start at y
 * = 200, so no field covers another one that a test wants to tap. Only `sum` has a `C` script, so
 * it is the only field that `textForm` puts into the calculation order.
 */
async function orderForm(): Promise<PDFDocument> {
  const file = await textForm({
    name: {},
    first: amounts,
    second: { ...amounts, V: 'AFRange_Validate(true, 0, true, 5000);' },
    sum: { ...amounts, C: 'AFSimple_Calculate("SUM", new Array("first", "second"));' },
  })
  const [page, form] = [file.getPage(0), file.getForm()]
  // Row 0 is at y = 200 and row 2 at y = 140. Row 3 stays empty, because the list in row 4 starts
  // at y = 80 and is 45 high, so it reaches up to y = 125.
  const boxOfRow = (row: number, width = 120) => ({ x: 50, y: 200 - 30 * row, width, height: 20 })
  form.createCheckBox('agreed').addToPage(page, boxOfRow(0, 20))
  const color = form.createDropdown('color')
  color.setOptions(['red', 'green'])
  color.addToPage(page, boxOfRow(1))
  const size = form.createRadioGroup('size')
  size.addOptionToPage('small', page, boxOfRow(2, 20))
  // Both options are widgets of the one field `size`. Their order matters to the tests:
  // `tap('size', 0)` chooses small and `tap('size', 1)` chooses large.
  size.addOptionToPage('large', page, { ...boxOfRow(2, 20), x: 100 })
  const colors = form.createOptionList('several')
  colors.setOptions(['one', 'two', 'three'])
  colors.enableMultiselect()
  colors.addToPage(page, { ...boxOfRow(4), height: 45 })
  return file
}

interface ReadField {
  readonly fieldName: string
  readonly fieldValue: unknown
}

/** Returns the values of the fields on the first page, as another library reads them. */
async function otherValues(bytes: Uint8Array): Promise<Record<string, unknown>> {
  const fields = (await readByOtherLibrary(bytes)) as unknown as readonly ReadField[]
  // If two fields have the same name, the later one replaces the earlier one in this record. Tests
  // about equal names must read the list itself.
  return Object.fromEntries(fields.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
}

test('other programs can read the saved values, including sums', async () => {
  const user = await FormUser.open(await orderForm())
  user.type('name', '安娜 Berg')
  // The keystroke script refuses only the "x", so "12.5" remains. The tap on the next field then
  // commits it.
  user.type('first', '12.5x')
  user.type('second', '1000')
  user.tap('agreed')
  user.tap('size', 1)
  // The screen passes the index of an option as text, so "1" is the second option, green.
  user.editor.zyl_selectControlItem(user.field('color').widgets[0]!.id, '1')
  // The shares are measured from the top of the list, which is 45 points high: 0.1 hits the first
  // option and 0.5 the second. As several options may be selected, the second tap adds to the
  // first.
  user.tap('several', 0, 0.1)
  user.tap('several', 0, 0.5)
  // 12.5 + 1000 = 1012.5. The sum is up to date here because the tap on `agreed` has left
  // `second`.
  expect(user.field('sum').data).toMatchObject({ value: '1012.5', formatted: '$1,012.50' })
  const values = { name: '安娜 Berg', first: '12.5', second: '1000', sum: '1012.5', size: 'large', agreed: 'Yes' }
  const saved = await user.editor.writeFile()
  expect(await otherValues(saved)).toMatchObject({ ...values, color: ['green'], several: ['one', 'two'] })
  // The reopened fields are shown with their new pictures.
  await user.reopen()
  expect(user.value('several')).toEqual(['one', 'two'])
  expect(user.form.widgets.every(widget => widget.isShownByFile)).toBe(true)
  // `toBe` compares identity: as long as nothing was changed, saving returns the very bytes that
  // were opened and doesn't write a new file.
  expect(await user.editor.writeFile()).toBe(user.editor.viewer.file!.bytes)
})

test('an entry is one undo step, together with everything that follows from it', async () => {
  const user = await FormUser.open(await orderForm())
  const values = () => ['first', 'second', 'sum', 'size'].map(name => user.value(name))
  user.type('first', '12')
  user.type('second', '30')
  // The first tap changes `size` from "Off" to small and the second from small to large. These are
  // two undo steps, so with the two entries there are four.
  user.tap('size', 0)
  user.tap('size', 1)
  expect(values()).toEqual(['12', '30', '42', 'large'])
  const steps = Array.from({ length: 4 }, () => {
    user.editor.zyl_undo()
    return values()
  })
  // The first undo takes back only the second tap on `size`. The third one removes "30" and also
  // brings the sum from 42 back to 12, so the calculation must belong to the step of the entry
  // that caused it.
  expect(steps).toEqual([
    ['12', '30', '42', 'small'],
    ['12', '30', '42', 'Off'],
    ['12', '', '12', 'Off'],
    ['', '', '', 'Off'],
  ])
  for (let step = 0; step < 4; step++) user.editor.zyl_redo()
  expect(values()).toEqual(['12', '30', '42', 'large'])
  // Typing replaces the selected text.
  user.tap('first')
  user.editor.zyl_selectAll()
  // Nothing before or after the caret is deleted here (0, 0). The old text disappears because it
  // is selected, and the sum becomes 7 + 30 = 37.
  user.editor.input.replaceAroundCaret(0, 0, '7', 0)
  user.leave()
  expect(values()).toEqual(['7', '30', '37', 'large'])
  // Text can be undone while it is still being typed, and the next text is typed into the same field.
  user.type('name', 'An')
  // One undo removes both letters, although they were typed one by one. The field must stay active
  // afterwards, because the next calls type without another tap.
  user.editor.zyl_undo()
  expect(user.value('name')).toBe('')
  user.editor.input.replaceAroundCaret(0, 0, 'Ev', 0)
  user.editor.zyl_undo()
  user.editor.zyl_redo()
  // After undo and redo the caret has to be behind "Ev" again, or the "e" would not complete
  // "Eve". The empty list of drawings shows that the text didn't end up on the page as an object
  // of its own.
  user.editor.input.replaceAroundCaret(0, 0, 'e', 0)
  user.leave()
  expect([user.value('name'), user.editor.document.objectsOf('drawings')]).toEqual(['Eve', []])
})

test('undo and redo scroll to the entry, not to a sum that follows from it', async () => {
  const file = await textForm({ price: {}, sum: { C: 'AFSimple_Calculate("SUM", new Array("price"));' } })
  // Read-only stops the user, not the calculation: `sum` still follows `price`.
  file.getForm().getField('sum').enableReadOnly()
  const user = await FormUser.open(file)
  user.type('price', '5')
  user.leave()
  // The spy is set after the entry was left, so it records only the calls that undo and redo
  // cause.
  const show = vi.spyOn(user.editor.viewer, 'showOneOf')
  user.editor.zyl_undo()
  user.editor.zyl_redo()
  expect(user.value('sum')).toBe('5')
  const { bounds } = user.field('price').widgets[0]!
  // One call for the undo and one for the redo, each with a single place. If the calculated field
  // were offered as well, the inner lists would have two entries.
  expect(show.mock.calls.map(([places]) => places.map(place => place.bounds))).toEqual([[bounds], [bounds]])
})

test("a refused entry doesn't change the field, and the user is told why", async () => {
  const user = await FormUser.open(await orderForm())
  const notices: string[] = []
  user.editor.zyl_registerCallback('zyl_onFormNotice', text => notices.push(text))
  user.type('second', '70')
  user.leave()
  // The new digits are added to "70", which makes 7000. Each key is accepted, but the range check
  // on leaving refuses the whole entry because it is above 5000, and the field returns to 70.
  user.type('second', '00')
  user.leave()
  // A minus sign can begin a number, so it may be typed, but it is no number by itself. It is
  // refused when the field is left, and the value stays empty.
  user.type('first', '-')
  user.leave()
  expect([user.value('second'), user.value('first'), user.value('sum')]).toEqual(['70', '', '70'])
  expect(notices).toEqual(['The value must be from 0 to 5000', 'The entry does not fit the format of first'])
})

// Columns: language, separator style, typed text, stored value, and the number of notices for each
// of the two fields. The decimal sign of the user's language is turned into that of the field: in
// English, "12.5" is stored as "12,5" with style 2. Other separators are refused: in German, the
// second comma of "1,2,5" is dropped with one notice, which leaves "1.25".
test.each([
  ['en', 0, '1,234.50', '1234.50', 1],
  ['en', 2, '12.5', '12,5', 0],
  ['de', 0, '12,5', '12.5', 0],
  ['de', 0, '1,2,5', '1.25', 1],
  ['de', 2, '1.234,5', '1234,5', 1],
])(
  'in the language "%s", a field with separator style %i reads "%s" as %s',
  async (language, style, typed, value, refused) => {
    const file = await textForm({
      price: { K: `AFNumber_Keystroke(2, ${style});` },
      share: { K: `AFPercent_Keystroke(2, ${style});` },
    })
    const user = await FormUser.open(file)
    const notices: string[] = []
    user.editor.zyl_registerCallback('zyl_onFormNotice', text => notices.push(text))
    user.editor.zyl_setLocale(language)
    // The tap on `share` leaves `price`, so only `share` still has to be left after the loop. This
    // also fixes the order of the notices.
    for (const name of ['price', 'share']) user.type(name, typed)
    user.leave()
    expect([user.value('price'), user.value('share')]).toEqual([value, value])
    expect(notices).toEqual(
      ['price', 'share'].flatMap(name => Array(refused).fill(`The entry does not fit the format of ${name}`)),
    )
  },
)

test('every key that a percentage refuses is explained, and letters in numbers are refused silently', async () => {
  const user = await FormUser.open(
    await textForm({ price: { K: 'AFNumber_Keystroke(2, 0);' }, share: { K: 'AFPercent_Keystroke(2, 0);' } }),
  )
  const notices: string[] = []
  user.editor.zyl_registerCallback('zyl_onFormNotice', text => notices.push(text))
  for (const name of ['price', 'share']) user.type(name, '5%')
  // The percent sign is refused in both fields, but only `share` reports it. A misplaced
  // separator, in contrast, is reported by number fields too.
  expect(notices).toEqual(['The entry does not fit the format of share'])
})

test('a number that was stored with a point can be continued in a field with decimal commas', async () => {
  const file = await textForm({ price: { K: 'AFNumber_Keystroke(2, 2);' } })
  // The value is put into the file directly, so it hasn't passed the keystroke script and has a
  // point where this field expects a comma.
  file.getForm().getTextField('price').setText('12.5')
  const user = await FormUser.open(file)
  // The tap hits the middle of a field 120 points wide, to the right of the short text, so the "7"
  // is added at the end. The point must become a comma for the result to be a valid number,
  // "12,57".
  user.type('price', '7')
  user.leave()
  expect(user.value('price')).toBe('12,57')
})

// The limit counts characters as a reader sees them, not code units. The last row has five letters
// "e" with a combining accent, ten code units in all; four letters remain, which are eight code
// units. Cutting at four units would leave only two of them.
test.each([
  ['नमस्ते', 'नमस्ते'],
  ['สวัสดีครับ', 'สวัสดี'],
  ['e\u0301e\u0301e\u0301e\u0301e\u0301', 'e\u0301e\u0301e\u0301e\u0301'],
])('a field for four characters keeps %s as %s when it is left', async (typed, expected) => {
  const file = await textForm({ code: {} })
  file.getForm().getTextField('code').setMaxLength(4)
  const user = await FormUser.open(file)
  user.type('code', typed)
  user.leave()
  expect(user.value('code')).toBe(expected)
})

test('the search also finds entries and text boxes as they are now, but no passwords', async () => {
  const file = await textForm({ name: {}, secret: {} })
  // The password field gets the same text as `name`, so a search that looked into it would find
  // one place more.
  file.getForm().getTextField('secret').enablePassword()
  annotate(file, 'FreeText', { Contents: '(For Ann)', DA: '(0 g /Helv 12 Tf)' })
  const user = await FormUser.open(file)
  const { editor } = user
  user.type('name', 'Ann')
  user.type('secret', 'Ann')
  user.leave()
  // The line break lies between the two words on purpose: the search for "dear ann" must match
  // across it.
  await editor.pasteData(1, 'Dear\nAnn')
  editor.viewer.file!.readText(0)
  // The three places are the field `name`, the annotation "For Ann" and the pasted text box.
  expect(editor.zyl_findText({ text: 'ann' })).toBe(3)
  expect(editor.zyl_findText({ text: 'dear ann' })).toBe(1)
  expect(editor.zyl_findText({ text: 'ann' })).toBe(3)
  user.tap('name')
  editor.zyl_selectAll()
  editor.input.replaceAroundCaret(0, 0, 'Jo', 0)
  user.leave()
  // The entry in `name` is now "Jo", so only the annotation and the pasted text are left. A result
  // kept from the earlier search would still give 3.
  expect(editor.zyl_findText({ text: 'ann' })).toBe(2)
})

test('the search continues from its place after the page has changed', async () => {
  const user = await FormUser.open(await textForm({ first: {}, second: {}, third: {}, other: {} }))
  const { editor } = user
  const { file, search } = editor.viewer
  for (const name of ['first', 'second', 'third']) user.type(name, 'Ann')
  file!.readText(0)
  // Every round first changes the field `other`, so the finds on the page have to be made anew
  // before the search moves on. Three steps forward and one back must give the places 0, 1, 2 and
  // 1, not the first place again and again.
  const places = [true, true, true, false].map(forward => {
    user.type('other', 'x')
    user.leave()
    editor.zyl_findText({ text: 'ann' }, forward)
    // `indexOf` compares objects, so the current find must be one of the finds that are listed
    // now. One from before the change would give -1.
    return search.on(0).indexOf(search.current!)
  })
  expect(places).toEqual([0, 1, 2, 1])
  user.tap('second')
  editor.zyl_selectAll()
  editor.input.replaceAroundCaret(0, 0, 'Jo', 0)
  user.leave()
  // The search last stood on `second`, whose text has just been replaced. There is nothing left to
  // redact at that place, so no annotation may appear.
  editor.zyl_redactFound(false)
  expect(editor.document.pages[0]!.objects.annotations).toEqual([])
})

test('a word that the keyboard still composes is not underlined after its field was left', async () => {
  const user = await FormUser.open(await textForm({ name: {} }))
  const { viewer } = user.editor
  user.tap('name')
  // The last argument says that the three letters are still being composed. `FormUser.type` passes
  // 0 there, because its letters are final.
  user.editor.input.replaceAroundCaret(0, 0, 'Ann', 3)
  expect(viewer.composedText).toHaveLength(1)
  user.leave()
  expect([viewer.composedText, user.value('name')]).toEqual([[], 'Ann'])
})

test('text fields support passwords, length limits, cells and several lines', async () => {
  const file = await textForm({ secret: {}, code: {}, lines: {}, fixed: {} })
  const form = file.getForm()
  form.getTextField('secret').enablePassword()
  form.getTextField('code').setMaxLength(4)
  form.getTextField('code').enableCombing()
  form.getTextField('lines').enableMultiline()
  form.getTextField('fixed').enableReadOnly()
  const user = await FormUser.open(file)
  // These are four visible characters in five code units, as the emoji takes two. The input method
  // gets one star for each character.
  user.type('secret', 'pä😀s')
  expect(user.editor.input.textAroundCaret(9).before).toBe('****')
  // Deleting two characters before the caret removes "s" and the whole emoji, and "o" is added:
  // "päo". Counting code units instead would leave half of the emoji behind.
  user.editor.input.replaceAroundCaret(2, 0, 'o', 0)
  user.editor.zyl_selectAll()
  expect(user.editor.canCopy()).toBe(false)
  user.type('code', '123456')
  user.type('lines', 'one\ntwo')
  user.type('fixed', 'x')
  // `code` stops after four characters, the line break is stored as "\r", and the read-only field
  // takes nothing.
  expect(['secret', 'code', 'lines', 'fixed'].map(name => user.value(name))).toEqual(['päo', '1234', 'one\rtwo', ''])
  // The file contains the password neither as a value nor in a picture.
  const saved = await user.editor.writeFile()
  expect(await otherValues(saved)).toMatchObject({ secret: '', code: '1234', lines: 'one\rtwo' })
  expect(user.value('secret')).toBe('päo')
  const [widget] = user.field('code').widgets
  // With cells, the text is as wide as the whole widget, however narrow its digits are. 121 points
  // are 121 * 25.4 / 72, about 42.7 mm, and the precision of 0 digits allows a difference of less
  // than 0.5.
  expect(widget instanceof WrittenField && widget.getParagraphs()[0]?.getMinMaxContentWidth().maximum).toBeCloseTo(
    ((121 - 0) * 25.4) / 72,
    0,
  )
})

test('a field that does not scroll takes what fits: all its cells, and at least one character', async () => {
  const file = await textForm({ cells: {}, narrow: {} })
  const form = file.getForm()
  form.getTextField('cells').setMaxLength(4)
  form.getTextField('cells').enableCombing()
  for (const name of ['cells', 'narrow']) form.getTextField(name).disableScrolling()
  const [widget] = form.getTextField('narrow').acroField.getWidgets()
  // At the font size of 12 set below, 7 points have room for one digit but not for two. The first
  // character must be accepted anyway, or nothing could be entered at all.
  widget!.setRectangle({ x: 50, y: 100, width: 7, height: 20 })
  for (const name of ['cells', 'narrow']) form.getTextField(name).setFontSize(12)
  const user = await FormUser.open(file)
  user.type('cells', '12345')
  user.type('narrow', '78')
  user.leave()
  expect([user.value('cells'), user.value('narrow')]).toEqual(['1234', '7'])
})

test('fields with the same name are one field in the editor, and several fields for other programs', async () => {
  const file = await textForm({ a: {}, b: {}, other: {} })
  const [first, second] = file.getForm().getFields()
  // Careless programs give the same name to two fields.
  second!.acroField.dict.set(PDFName.of('T'), PDFString.of('a'))
  expect(first).toBeDefined()
  const user = await FormUser.open(file)
  expect(user.field('a').widgets).toHaveLength(2)
  user.type('a', 'x')
  user.leave()
  const saved = (await readByOtherLibrary(await user.editor.writeFile())) as unknown as readonly ReadField[]
  expect(saved.map(({ fieldName, fieldValue }) => [fieldName, fieldValue])).toEqual([
    ['a', 'x'],
    ['a', 'x'],
    ['other', ''],
  ])
  // Each round starts again from the file in which both fields contain "x". The empty value
  // matters as much as the new one: it has to remove the old "x" from both objects, not only from
  // the first.
  for (const value of ['new', '']) {
    const next = await FormUser.open(await PDFDocument.load(await user.editor.writeFile()))
    next.form.setValue(next.field('a'), value)
    const again = (await readByOtherLibrary(await next.editor.writeFile())) as unknown as readonly ReadField[]
    expect(again.map(({ fieldValue }) => fieldValue)).toEqual([value, value, ''])
  }
})

test('fields with the same name are calculated together', async () => {
  const C = 'AFSimple_Calculate("SUM", new Array("price"));'
  const file = await textForm({ price: {}, sum: { C }, other: { C } })
  // `textForm` has already put both fields into the calculation order of the file. After the
  // renaming, its two entries mean the same field, which the editor must list only once.
  file.getForm().getTextField('other').acroField.setPartialName('sum')
  const user = await FormUser.open(file)
  user.type('price', '5')
  user.leave()
  expect([user.value('sum'), user.form.calculationOrder]).toEqual(['5', [user.field('sum')]])
})

/** Adds an invisible signature to the file. */
function sign(file: PDFDocument): void {
  const { context } = file
  const V = context.obj({
    Type: 'Sig',
    Filter: 'Adobe.PPKLite',
    ByteRange: [0, 10, 20, 30],
    Contents: PDFString.of('seal'),
  })
  const seal = { Type: 'Annot', Subtype: 'Widget', FT: 'Sig', T: PDFString.of('seal'), Rect: [0, 0, 0, 0] }
  // Field and widget are one object here, so it is added both to the annotations of the page and
  // to the fields of the form. The empty rectangle makes it invisible.
  const ref = context.register(context.obj({ ...seal, V: context.register(V) }))
  file.getPage(0).node.addAnnot(ref)
  const { acroForm } = file.getForm()
  acroForm.addField(ref)
  acroForm.dict.set(PDFName.of('SigFlags'), context.obj(3))
}

test('saving keeps the bytes of a signed file, and the user can go on typing', async () => {
  const file = await orderForm()
  sign(file)
  const user = await FormUser.open(file)
  const { bytes } = user.editor.viewer.file!
  // The field isn't left before saving, so `writeFile` has to commit the entry itself.
  user.type('name', 'Ann')
  const saved = await user.editor.writeFile()
  // A signature covers ranges of bytes in the file. Changes may therefore only be appended, and
  // the saved file must begin with the opened one, byte for byte.
  expect(saved.subarray(0, bytes.length)).toEqual(bytes)
  expect(await otherValues(saved)).toMatchObject({ name: 'Ann', seal: null })
  // The user continues the same entry.
  user.editor.input.replaceAroundCaret(1, 0, 'a', 0)
  const typed = (name: string) => user.field(name).widgets[0]?.props.typed
  expect(typed('name')).toBe('Ana')
  // An entry that the form doesn't accept yet is not saved, but remains in the field.
  user.type('second', '-5')
  expect(await otherValues(await user.editor.writeFile())).toMatchObject({ name: 'Ana', second: '' })
  expect(typed('second')).toBe('-5')
})

test('damaged forms can be opened', async () => {
  const file = await pdfOf({})
  const { context } = file
  // `lost` never gets an object, so the parent of `odd` points to nothing. `one` and `other` name
  // each other as parent, and following them without a check would never end.
  const [one, other, lost] = [context.nextRef(), context.nextRef(), context.nextRef()]
  const widget = { Type: 'Annot', Subtype: 'Widget', Rect: [10, 10, 50, 30] }
  // A field that is its own ancestor, options of the wrong type, and a missing parent.
  context.assign(one, context.obj({ ...widget, FT: 'Tx', T: PDFString.of('one'), Parent: other }))
  context.assign(other, context.obj({ T: PDFString.of('other'), Parent: one }))
  const odd = context.obj({
    ...widget,
    FT: 'Ch',
    T: PDFString.of('odd'),
    Opt: [[], 3, PDFString.of('x')],
    Parent: lost,
  })
  const endless = context.obj({ ...widget, FT: 'Tx', T: PDFString.of('wide'), Rect: [0, 0, 1e300, 5] })
  file.getPage(0).node.set(PDFName.of('Annots'), context.obj([one, context.register(odd), context.register(endless)]))
  const careless = await FormUser.open(file)
  // With an empty text this is only a tap. It makes the choice field deal with its odd options, an
  // empty list and a number.
  careless.type('odd', '')
  expect(careless.form.widgets.map(({ fullName }) => fullName)).toContain('odd')
})

test('undo and redo restore exactly the same fields after random edits', async () => {
  const user = await FormUser.open(await orderForm())
  // Records each widget and the holder of its value. The two widgets of `size` share a holder, and
  // the `Set` keeps it from being recorded twice.
  const record = () =>
    [...new Set(user.form.widgets.flatMap(widget => [widget, widget.holder]))].map(field => {
      const stream = new MemoryStream()
      field.writeRecord(stream)
      return String(stream.getData())
    })
  let seed = 7
  // The fixed seed makes each run do the same edits. With seed 7, the first call gives 7 * 16807 =
  // 117649, which is 0 modulo the seven edits, so `first` is filled in; the next state is
  // 1977326743, and modulo 50 this types "43". The products stay far below 2^53 and are exact. An
  // additional call anywhere changes all edits after it.
  const random = (below: number): number => (seed = (seed * 16_807) % 2_147_483_647) % below
  const edits = [
    () => user.type('first', String(random(50))),
    () => user.type('second', 'x9'),
    () => user.type('name', 'ab'),
    () => user.tap('size', random(2)),
    () => user.tap('several', 0, random(10) / 10),
    () => user.tap('agreed'),
    () => user.form.reset(['first', 'size']),
  ]
  const states = [record()]
  for (let edit = 0; edit < 40; edit++) {
    edits[random(edits.length)]!()
    // Ends the entry, so that its calculation and checks are part of the recorded state.
    user.leave()
    states.push(record())
  }
  const last = states.at(-1)
  const { history } = user.editor
  // Goes on until the history is empty instead of counting 40 steps, since an edit that changes
  // nothing need not leave a step.
  while (history.canUndo()) user.editor.zyl_undo()
  expect(record()).toEqual(states[0])
  while (history.canRedo()) user.editor.zyl_redo()
  expect(record()).toEqual(last)
})

test('the visible text of a field is always its value, whatever keys are pressed', async () => {
  const file = await textForm({ lines: {} })
  file.getForm().getTextField('lines').enableMultiline()
  const user = await FormUser.open(file)
  const field = user.field('lines').widgets[0] as WrittenField
  let seed = 11
  const random = (below: number): number => (seed = (seed * 16_807) % 2_147_483_647) % below
  // Each text is difficult in its own way: an emoji of two code units, a letter written from right
  // to left, an accent that joins the letter before it, and a line break.
  const texts = ['a', 'word ', '😀', 'ع', 'e\u0301', 'x\ny']
  const keys = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'Backspace', 'Delete', 'Enter']
  user.tap('lines')
  for (let edit = 0; edit < 400; edit++) {
    const key = keys[random(keys.length)]!
    // About half of the edits insert a text. Of the others, about one in 40 selects everything,
    // and the rest press a key, sometimes with Shift or Ctrl, so that insertions also meet
    // selections and whole words.
    if (random(2) === 0) user.editor.input.replaceAroundCaret(0, 0, texts[random(texts.length)]!, 0)
    else if (random(40) === 0) user.editor.zyl_selectAll()
    else user.editor.input.keyDown({ key, shiftKey: random(3) === 0, ctrlKey: random(4) === 0, metaKey: false })
    // Checked after every edit, because a later one could hide a difference, for example by
    // replacing the whole text.
    expect(textOfContent(field.text!)).toBe(field.writtenText)
  }
})

test('a tap next to a small field still hits it, unless the finger is on a link or scrolls away', async () => {
  const file = await orderForm()
  addLink(file.getPage(0), [73, 195, 95, 225], 'https://example.org')
  const user = await FormUser.open(file)
  const { document, viewer } = user.editor
  // Fixes the zoom: 25.4 / 72 is the size of one point in millimetres. The distances in this test
  // would otherwise depend on the size of the view.
  vi.spyOn(viewer, 'pixelSize', 'get').mockReturnValue(25.4 / 72)
  const { top, left, right, bottom } = user.field('agreed').widgets[0]!.bounds
  const y = (top + bottom) / 2
  const tap = (x: number, isFinger = true, end = x) => {
    pressObjects(document, document.pages[0]!, { x, y, presses: 1, extend: false, isFinger })
    // The release may be at another place than the press, which is how a finger that scrolls is
    // imitated.
    releaseObjects(document, document.pages[0], { x: end, y })
    return user.value('agreed')
  }
  // None of these may check the box: the first isn't a finger and gets no tolerance, the second is
  // too far away, and the third moves 35 to the left before it is released.
  expect([tap(left - 5, false), tap(left - 15), tap(left - 5, true, left - 40)]).toEqual(['Off', 'Off', 'Off'])
  // The first tap checks the box and the second clears it again. The box is thus off before the
  // tap on the link, and a wrong hit there would show as "Yes".
  expect([tap(left - 5), tap(right + 1)]).toEqual(['Yes', 'Off'])
  expect(tap(right + 5)).toBe('Off')
})

test('Tab moves between fields, and the space key checks a box', async () => {
  const user = await FormUser.open(await orderForm())
  const press = (key: string, shiftKey = false) =>
    user.editor.input.keyDown({ key, shiftKey, ctrlKey: false, metaKey: false })
  // Typing an empty text only taps the field, which makes `sum` the starting point for the Tab
  // key.
  user.type('sum', '')
  press('Tab')
  press(' ')
  expect(user.value('agreed')).toBe('Yes')
  // Going back twice leads from `agreed` over `sum` to `second`, where the "5" is typed. Enter
  // then commits the entry and leaves the form, so no object is active.
  press('Tab', true)
  press('Tab', true)
  user.editor.input.replaceAroundCaret(0, 0, '5', 0)
  press('Enter')
  expect([user.value('second'), user.editor.document.active.current]).toEqual(['5', undefined])
})

test('a button runs its other actions even if one fails', async () => {
  const file = await textForm({ name: {}, hidden: {} })
  const button = file.getForm().createButton('go')
  button.addToPage('Go', file.getPage(0), { x: 200, y: 350, width: 50, height: 20 })
  const next = { S: 'Hide', T: PDFString.of('hidden'), Next: { S: 'ResetForm' } }
  // The actions form a chain: the address that can't be opened, then hiding a field, then
  // resetting the form. The last two must still run after the first has failed.
  const failing = { S: 'URI', URI: PDFString.of('file:///etc/hosts'), Next: next }
  button.acroField.getWidgets()[0]!.dict.set(PDFName.of('A'), file.context.obj(failing))
  addScripts(file.getForm().getTextField('name'), { F: 'AFSpecial_Format(2);' })
  const user = await FormUser.open(file)
  user.type('name', '5551234567')
  user.leave()
  expect(user.field('name').data.formatted).toBe('(555) 123-4567')
  user.tap('go')
  // The empty name shows that the reset was reached, and the hidden field that the action before
  // it ran.
  expect([user.value('name'), user.field('hidden').widgets[0]?.isShown('screen')]).toEqual(['', false])
  await user.reopen()
  expect(user.field('hidden').widgets[0]?.props.display).toBe(1)
  // A read-only button does nothing.
  user.type('name', '5')
  // The flags are set as a whole, so `PushButton` has to be repeated, or the field would no longer
  // be a button.
  dataFields.flags.set(user.field('go'), PdfFieldFlag.PushButton | PdfFieldFlag.ReadOnly)
  user.tap('go')
  expect(user.value('name')).toBe('5')
})

test('a button leads to its page after the page was moved and the button was changed', async () => {
  const file = await textForm({})
  const target = file.addPage([300, 400])
  const button = file.getForm().createButton('go')
  button.addToPage('Go', file.getPage(0), { x: 200, y: 350, width: 50, height: 20 })
  // The destination names the page object and not its number. It must still be found after the
  // page has moved from index 1 to 0.
  const action = { S: 'GoTo', D: [target.ref, PDFName.of('Fit')] }
  const { dict } = button.acroField.getWidgets()[0]!
  dict.set(PDFName.of('A'), file.context.obj(action))
  dict.set(PDFName.of('AA'), file.context.obj({ E: action }))
  const user = await FormUser.open(file)
  user.editor.zyl_movePages([1], 0)
  // Changing the background forces the button to be written again on saving. Its actions then have
  // to be written with it, still pointing to the moved page.
  widgetFields.background.set(user.field('go').widgets[0]!, [1])
  await user.reopen()
  const goTo = vi.spyOn(user.editor.viewer, 'goTo')
  user.tap('go')
  hoverObject(user.editor.document, user.field('go').widgets[0])
  // One call comes from the tap and one from the mouse entering the button. Both must lead to
  // index 0, the new place of the page.
  expect(goTo.mock.calls.map(([{ page }]) => page)).toEqual([0, 0])
})

test('a button shows a hint and another caption while the mouse is over it', async () => {
  const file = await textForm({ hint: {} })
  const button = file.getForm().createButton('go')
  button.addToPage('Go', file.getPage(0), { x: 200, y: 350, width: 50, height: 20 })
  const { dict } = button.acroField.getWidgets()[0]!
  const hide = { S: 'Hide', T: PDFString.of('hint') }
  // `E` runs when the mouse enters the button and `X` when it leaves. A `Hide` action with `H:
  // false` shows the field, so the hint is visible only in between.
  dict.set(PDFName.of('AA'), file.context.obj({ E: { ...hide, H: false }, X: hide }))
  // `CA` is the normal caption and `RC` the one for a mouse over the button.
  dict.set(PDFName.of('MK'), file.context.obj({ CA: PDFString.of('Go'), RC: PDFString.of('Now') }))
  const user = await FormUser.open(file)
  const go = user.field('go').widgets[0] as CPdfPushButton
  const state = () => [textOfContent({ content: go.getParagraphs() }), user.field('hint').widgets[0]!.isShown('screen')]
  // Without a change, the file would show the button with its only picture.
  widgetFields.background.set(go, [1])
  hoverObject(user.editor.document, go)
  expect(state()).toEqual(['Now', true])
  hoverObject(user.editor.document, undefined)
  expect(state()).toEqual(['Go', false])
})

/** Adds a button with an icon and a visible signature, each with an appearance that only the file has. */
async function picturedForm(): Promise<PDFDocument> {
  const file = await textForm({ name: {} })
  const { context } = file
  const looks = {
    logo: { FT: 'Btn', Ff: PdfFieldFlag.PushButton, MK: { TP: 1 } },
    seal: { FT: 'Sig' },
  }
  for (const [row, [name, look]] of Object.entries(looks).entries()) {
    const BBox = [0, 0, 80, 40]
    // The name stands behind "%", which starts a comment in the content of a PDF. It draws
    // nothing, but it lets the tests tell the two pictures apart in the saved bytes.
    const N = context.register(context.stream(`0 0 1 rg 0 0 80 40 re f % ${name}`, { Subtype: 'Form', BBox }))
    const Rect = [50, 100 + 60 * row, 130, 140 + 60 * row]
    const field = { Type: 'Annot', Subtype: 'Widget', T: PDFString.of(name), F: 4, Rect, AP: { N }, ...look }
    const ref = context.register(context.obj(field))
    file.getPage(0).node.addAnnot(ref)
    file.getForm().acroForm.addField(ref)
  }
  return file
}

/** Returns the appearances of the button and the signature as the file contains them. */
async function savedPictures(bytes: Uint8Array): Promise<readonly string[]> {
  const file = await PDFDocument.load(bytes)
  return ['logo', 'seal'].map(name => {
    const field = file.getForm().getField(name)
    const N = field.acroField.getWidgets()[0]?.getAppearances()?.normal
    // A missing picture gives an empty text, so comparing two results isn't enough: at least one
    // of them must also be known to contain something.
    return N instanceof PDFRawStream ? Buffer.from(N.contents).toString('latin1') : ''
  })
}

test("a field that was reset doesn't show an old text from the file again, unless this is undone", async () => {
  const file = await textForm({ price: {} })
  const price = file.getForm().getTextField('price')
  price.setText('5')
  // Saving lets pdf-lib draw the picture for "5". The value is deleted afterwards, so the file
  // shows a text that no longer is the value of the field.
  await file.save()
  price.acroField.dict.delete(PDFName.of('V'))
  const user = await FormUser.open(file)
  const [widget] = user.field('price').widgets
  user.type('price', '7')
  user.leave()
  user.form.reset()
  // The value is empty again as it was in the opened file, but the picture of the file still says
  // "5". It must not come back merely because the values are equal.
  expect([user.value('price'), widget!.isShownByFile]).toEqual(['', false])
  user.editor.zyl_undo()
  user.editor.zyl_undo()
  // The two undo steps take back the reset and the entry. The field is then untouched, and the
  // picture from the file is right again.
  expect(widget!.isShownByFile).toBe(true)
})

test('a pasted field that was reset shows its default value, although its picture was made for another', async () => {
  const file = await textForm({ price: {} })
  const price = file.getForm().getTextField('price')
  price.setText('1')
  price.acroField.dict.set(PDFName.of('DV'), PDFString.of('1'))
  const user = await FormUser.open(file)
  user.type('price', '5')
  user.leave()
  // The field is saved with a picture for "5" and inserted as a second page. Both widgets now
  // belong to one field named `price`.
  await mergeFile(user.editor.document, await user.editor.writeFile(), 1)
  user.form.reset()
  expect(user.value('price')).toBe('1')
  // After the reset to "1", the picture of the first widget fits, since it was made for "1" when
  // the file was opened. The pasted one was made for "5" and has to be drawn by the editor.
  expect(user.field('price').widgets.map(({ isShownByFile }) => isShownByFile)).toEqual([true, false])
})

test.each([false, true])('icons and signatures keep their pictures (NeedAppearances: %s)', async needsAppearances => {
  const file = await picturedForm()
  file.getForm().acroForm.dict.set(PDFName.of('NeedAppearances'), file.context.obj(needsAppearances))
  const user = await FormUser.open(file)
  const before = await savedPictures(user.editor.viewer.file!.bytes)
  const [logo, seal] = ['logo', 'seal'].map(name => user.field(name).widgets[0]!) as [CPdfField, CPdfField]
  // These changes would make other buttons be drawn anew. The editor can't draw this icon itself,
  // so the original picture must stay.
  dataFields.flags.set(logo, PdfFieldFlag.PushButton | PdfFieldFlag.ReadOnly)
  widgetFields.background.set(logo, [1])
  expect(await savedPictures(await user.editor.writeFile())).toEqual(before)
  for (const field of [logo, seal]) widgetFields.rect.set(field, [150, 20, 250, 70])
  user.type('name', 'Ann')
  const saved = await user.editor.writeFile()
  expect(await savedPictures(saved)).toEqual(before)
  // Makes sure that the pictures were really read. Without this, two empty results would count as
  // equal above.
  expect(before.join()).toMatch(/logo.*seal/)
  await user.reopen()
  expect(user.field('seal').widgets[0]!.props.rect).toEqual([150, 20, 250, 70])
})

test('a copied button keeps its icon, even if only the file has it', async () => {
  // Node.js has no global `ImageData`, which reading the icon from its picture needs. The stub is
  // removed when the test ends, so that it doesn't reach other tests.
  vi.stubGlobal('ImageData', ImageData)
  onTestFinished(() => void vi.unstubAllGlobals())
  const user = await FormUser.open(await picturedForm())
  expect(copyField(user.field('logo'))?.props.button?.icon).toMatch(/^data:image/)
})

test('deleting a page also removes its fields and their values from the file', async () => {
  const file = await textForm({ secret: {}, other: {} })
  file.addPage([300, 400])
  const form = file.getForm()
  form.createTextField('kept').addToPage(file.getPage(1), { x: 50, y: 350, width: 100, height: 20 })
  form.getTextField('secret').setText('Nobody reads this')
  const user = await FormUser.open(file)
  user.editor.zyl_removePages([0])
  // Removing, undoing and removing again checks that the fields come back with their page, can be
  // filled in, and then disappear once more.
  user.editor.zyl_undo()
  user.type('other', 'x')
  user.editor.zyl_removePages([0])
  expect(user.form.fieldOf('other')).toBeUndefined()
  user.type('kept', 'y')
  const saved = await user.editor.writeFile()
  const { context, catalog } = await PDFDocument.load(saved)
  // Looks through every object of the file, not only the form, as a removed field could remain
  // there without being used.
  expect([...context.enumerateIndirectObjects()].join('')).not.toContain('Nobody')
  // Exactly one reference may be left in the form, the one to `kept`. An entry for a removed field
  // would add another.
  expect(String(catalog.lookup(PDFName.of('AcroForm'))).match(/ R/g)).toHaveLength(1)
  expect(await otherValues(saved)).toEqual({ kept: 'y' })
})

test("a field that doesn't scroll accepts only as much text as it can show", async () => {
  const file = await textForm({ short: {} })
  file.getForm().getTextField('short').disableScrolling()
  const user = await FormUser.open(file)
  user.type('short', 'M'.repeat(60))
  // The field isn't left, so the text is still in `typed`. Of the 60 letters, only those that fit
  // into 120 points may have been accepted.
  expect(String(user.field('short').widgets[0]?.props.typed).length).toBeLessThan(20)
})

test('text in a field has the font from the file, unless that font is damaged', async () => {
  const font = readFileSync('node_modules/@expo-google-fonts/tinos/400Regular/Tinos_400Regular.ttf')
  const widths: number[] = []
  // The first round embeds the complete font and the second only its first 300 bytes, which can't
  // be used as a font.
  for (const FontFile2 of [font, font.subarray(0, 300)]) {
    const file = await textForm({ own: {} })
    const { context } = file
    const FontDescriptor = { Type: 'FontDescriptor', FontFile2: context.register(context.flateStream(FontFile2)) }
    const ownFont = { Type: 'Font', Subtype: 'TrueType', BaseFont: 'Own', FontDescriptor }
    const form = file.getForm().acroForm.dict
    // The field refers to the font by its resource name `Own`, which is looked up in the `DR`
    // resources of the form.
    form.set(PDFName.of('DR'), context.obj({ Font: { Own: ownFont } }))
    const [widget] = file.getForm().getTextField('own').acroField.getWidgets()
    widget!.dict.set(PDFName.of('DA'), PDFString.of('/Own 20 Tf 0 g'))
    const user = await FormUser.open(file)
    user.type('own', 'wide')
    const [written] = user.field('own').widgets
    const [line] = written instanceof WrittenField ? written.getParagraphs() : []
    widths.push(line?.getMinMaxContentWidth().maximum ?? 0)
  }
  expect(widths[0]).toBeGreaterThan(5)
  // The second width is larger because a substitute font is used, in which "wide" takes more room.
  // Equal widths would mean that the embedded font was ignored in the first round, and 0 that no
  // text was there.
  expect(widths[1]).toBeGreaterThan(widths[0]!)
})

test('a chosen date gets the format of its field, and an editable list opens only when its arrow is tapped', async () => {
  const format = { K: 'AFDate_KeystrokeEx("dd.mm.yyyy");', F: 'AFDate_FormatEx("dd.mm.yyyy");' }
  const file = await textForm({ day: format })
  const list = file.getForm().createDropdown('list')
  list.setOptions(['one', 'two'])
  list.enableEditing()
  list.addToPage(file.getPage(0), { x: 50, y: 50, width: 80, height: 20 })
  const user = await FormUser.open(file)
  const asked: unknown[] = []
  user.editor.zyl_registerCallback('zyl_onShowPDFFormsActions', ({ choice }) => asked.push(choice))
  const [day, other] = ['day', 'list'].map(name => user.field(name).widgets[0]!) as [CPdfField, CPdfField]
  // The screen passes the day as year, month and day. The field stores it in its own format, and
  // `choice` turns it back for the calendar.
  user.editor.zyl_setControlDate(day.id, '2024-03-09')
  expect([user.value('day'), day.choice]).toEqual([
    '09.03.2024',
    { type: 'date', obj: { id: day.id, day: '2024-03-09' } },
  ])
  // "three" isn't one of the options, but an editable list accepts it like a text field.
  user.editor.zyl_setControlText(other.id, 'three')
  user.tap('list')
  expect(asked).toEqual([])
  const { right, top } = other.bounds
  // The point is 2 to the left of the right edge, where the arrow is. The tap in the middle before
  // only placed the caret and asked for nothing.
  user.form.fieldTapped(other, { x: right - 2, y: top + 2 })
  expect(asked).toMatchObject([{ type: 'list', obj: { text: 'three', isComboBox: true } }])
})
