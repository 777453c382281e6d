/*
 * Checks adding, renaming, moving, copying and configuring form fields from end to end, on small
 * PDFs built inside the tests. A test opens its file as a `FormUser`, changes fields through
 * editor commands, simulated input or the settings functions, and then reads back names, values
 * and properties. Where `reopen` is called, the file is saved and read again, so later checks
 * cover what was written and fields must be looked up anew. Steps that a test takes back with undo
 * run through `change` or an editor command.
 */
import { AnnotationFlags, degrees } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { doAction } from '../document/history-actions'
import { pdfOf } from '../module/pdf-files.test-model'
import { PdfButtonLayout, PdfFieldType, PdfTriggerType } from '../module/pdf-codes'
import { setCaption, setIconPosition, setLayout } from './button-settings'
import { scriptOf } from './field-actions'
import { FormAction } from './field-dfh'
import { fieldsPayload, pasteFields } from './field-payload'
import { setCharLimit } from './field-values'
import { copyField, renameField, setFormEditing } from './form-editing'
import { setButtonIcon } from './form-steps'
import { FormUser, textForm } from './form.test-model'
import { addOption, removeOption } from './option-settings'
import type { CPdfPushButton } from './push-button'
import { CPdfTextField } from './text-field'
import { getFormatKind, PdfFormatKind } from './text-formats'
import { getValidateArguments, setComb, setMultiline, setPlaceholder, setRegularExpression } from './text-settings'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Wraps direct changes of field data in one undo step, which the functions that set this data
 * need. Passes on the result of `step`; the type also allows for `false` from `doAction` itself.
 */
const change = <Result>(user: FormUser, step: () => Result): Result | false =>
  doAction(user.editor.document, FormAction.Edit, step)

// Columns are the turn of the page, the expected rotation of the widget and the width of its
// rectangle. The rectangle is in coordinates of the unturned page, so a quarter turn swaps the
// sides: a box of 120 by 22 is 22 wide at 90° and 270°. Without a turn, the rotation is left
// undefined instead of being 0.
test.each([
  [0, undefined, 120],
  [90, 90, 22],
  [180, 180, 120],
  [270, 270, 22],
])('a new field is upright on a page that is rotated by %i°', async (turn, rotation, width) => {
  const user = new FormUser(await openInEditor(await (await pdfOf({ turn })).save()))
  await user.editor.zyl_addFormField(PdfFieldType.Text)
  await user.reopen()
  const { props, bounds } = user.field('Text1').widgets[0]!
  expect([props.rotation, Math.round(bounds.right - bounds.left)]).toEqual([rotation, width])
})

test('new fields are saved, and new radio buttons form one group', async () => {
  const file = await pdfOf({})
  file.getPage(0).setRotation(degrees(90))
  const user = new FormUser(await openInEditor(await file.save()))
  const { Text, CheckBox, RadioButton, ComboBox, PushButton } = PdfFieldType
  // The order determines the expected names. Numbers are counted for each kind of field, so the
  // last text field is Text2, while the three radio buttons share the name Group1.
  for (const kind of [Text, CheckBox, RadioButton, RadioButton, RadioButton, ComboBox, PushButton, Text]) {
    expect(await user.editor.zyl_addFormField(kind)).toBe(true)
  }
  const names = ['Text1', 'Checkbox1', 'Group1', 'Group1', 'Group1', 'Dropdown1', 'Button1', 'Text2']
  expect(user.form.widgets.map(({ fullName }) => fullName)).toEqual(names)
  const [first] = user.form.widgets
  // The page is turned by 90°, so the width is the short side of the text field. No rounding is
  // needed, because the rectangle hasn't been through a file yet.
  expect([first!.props.rotation, first!.bounds.right - first!.bounds.left]).toEqual([90, 22])
  // All fields are at the same place.
  for (const [name, value] of Object.entries({ Text1: 'Ann', Group1: 'Choice2', Checkbox1: 'Yes' })) {
    user.form.setValue(user.field(name), value)
  }
  await user.reopen()
  expect(user.form.widgets.map(({ fullName }) => fullName)).toEqual(names)
  expect(['Text1', 'Group1', 'Checkbox1'].map(name => user.value(name))).toEqual(['Ann', 'Choice2', 'Yes'])
  // After reopening, the fields belong to the opened file and not to steps in the history, so
  // undoing as far as possible must leave all eight.
  while (user.editor.history.canUndo()) user.editor.zyl_undo()
  expect(user.form.widgets).toHaveLength(8)
})

test('the name of a field is free again after the field was removed', async () => {
  const user = await FormUser.open(await textForm({}))
  const add = () => user.editor.zyl_addFormField(PdfFieldType.Text)
  const names = () => user.form.widgets.map(({ fullName }) => fullName)
  await add()
  user.editor.zyl_undo()
  await add()
  expect(names()).toEqual(['Text1'])
  // Unlike the undo above, this removal is itself a step. Undoing it brings Text1 back, so the
  // name is taken again and the next field becomes Text2.
  change(user, () => user.field('Text1').removeFromPage())
  expect(user.form.fieldOf('Text1')).toBeUndefined()
  user.editor.zyl_undo()
  await add()
  expect(names()).toEqual(['Text1', 'Text2'])
})

test('a new radio button gets a value that no other button of its group has', async () => {
  const file = await pdfOf({})
  const group = file.getForm().createRadioGroup('Group1')
  // The file names the states "0" and "1", and lists their values separately.
  for (const [index, value] of ['Choice1', 'Choice3'].entries()) {
    group.addOptionToPage(value, file.getPage(0), { x: 50, y: 50 + 30 * index, width: 20, height: 20 })
  }
  const user = await FormUser.open(file)
  // The first new button fills the gap between Choice1 and Choice3, and the second one continues
  // with Choice4. New widgets come after those from the file, whatever their value.
  for (const _ of [1, 2]) await user.editor.zyl_addFormField(PdfFieldType.RadioButton)
  const values = () => user.field('Group1').widgets.map(({ props }) => props.exportValue)
  expect(values()).toEqual(['Choice1', 'Choice3', 'Choice2', 'Choice4'])
  // The index counts the widgets of the group from 0, so 3 is the button with Choice4.
  user.tap('Group1', 3)
  await user.reopen()
  expect([values(), user.value('Group1')]).toEqual([['Choice1', 'Choice3', 'Choice2', 'Choice4'], 'Choice4'])
})

test('hidden fields are shown and can be moved while the form is edited', async () => {
  const file = await textForm({ hidden: {} })
  const text = file.getForm().getTextField('hidden')
  text.setText('Secret')
  text.acroField.getWidgets()[0]!.setFlagTo(AnnotationFlags.Hidden, true)
  const user = await FormUser.open(file)
  const { document, drawings, viewer } = user.editor
  const [field] = user.field('hidden').widgets
  // The picture of the page without the shapes that are drawn over it.
  const picture = () => Buffer.from(viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!.data).toString('base64')
  const before = picture()
  setFormEditing(document, true)
  // While the form is edited, `isShown` is true even for hidden fields, and `tellFile` makes the
  // file include the field in its page picture. Leaving the mode must take this back, so that the
  // picture is identical to the first one.
  expect(picture() === before).toBe(false)
  user.tap('hidden')
  expect(drawings.selectedDrawings).toEqual([field!.drawing])
  setFormEditing(document, false)
  expect(picture() === before).toBe(true)
  // `hitTest` fails for a field that isn't shown on the screen, so this tap must not give it the
  // focus.
  user.tap('hidden')
  expect(document.active.current).toBeUndefined()
})

test('a renamed field joins another one that has the same name', async () => {
  const user = await FormUser.open(await textForm({ one: {}, two: {}, three: {} }))
  const widget = (name: string) => user.field(name).widgets[0]!
  user.type('one', 'first')
  user.leave()
  const [one, two] = [widget('one'), widget('two')]
  const rename = (name: string) => change(user, () => renameField(user.form, two, name))
  // The first four names are refused and leave the field as it was: 21 nested levels, a name below
  // the existing field `one`, and two names without any non-empty part. Its own current name is
  // accepted.
  const names = ['a.'.repeat(21), 'one.more', '..', '', 'two']
  expect(names.map(rename)).toEqual([false, false, false, false, true])
  expect([two.fullName, user.field('two').widgets]).toEqual(['two', [two]])
  // Empty parts are dropped, so the field becomes `a.b.c`, and the parents `a` and `a.b` are
  // created for it.
  expect(rename('a..b.c')).toBe(true)
  expect([two.fullName, user.form.fieldOf('a.b')?.kids]).toEqual(['a.b.c', [two]])
  expect(rename('one')).toBe(true)
  // Both widgets now have the same `holder`, so the renamed one takes over the value of the field
  // it joins.
  expect([two.holder === one.holder, user.value('one')]).toEqual([true, 'first'])
  await user.reopen()
  expect(user.field('one').widgets).toHaveLength(2)
  expect(user.form.fieldOf('two')).toBeUndefined()
})

test('a field can be moved by its shape, and copied with all its properties', async () => {
  const file = await textForm({ one: { F: 'AFPercent_Format(0, 0);' } })
  file.getForm().getTextField('one').setText('0.25')
  const user = await FormUser.open(file)
  const [field] = user.field('one').widgets
  setFormEditing(user.editor.document, true)
  user.tap('one')
  expect(user.editor.drawings.selectedDrawings).toEqual([field!.drawing])
  const { left } = field!.bounds
  user.editor.input.keyDown({ key: 'ArrowRight', shiftKey: false, ctrlKey: false, metaKey: false })
  // The moved rectangle no longer matches the one in the file, so `applyDrawing` has the value
  // formatted: 0.25 is shown as 25%.
  expect([field!.bounds.left > left, field!.fieldData.formatted]).toEqual([true, '25%'])
  const payload = fieldsPayload([field!])!
  expect(pasteFields(user.form, payload.replace('pdfData;', ''))).toBe(true)
  expect(user.field('Text1').data.formatted).toBe('25%')
  setFormEditing(user.editor.document, false)
  // Typing continues the stored value and not the formatted one: 0.25 followed by 1 gives 0.251.
  // This shows that pasting copied both.
  user.type('Text1', '1')
  user.leave()
  expect(user.value('Text1')).toBe('0.251')
  // In contrast to pasting, which gave the new name Text1, `copyField` keeps the name.
  expect(copyField(field!)?.props.name).toBe('one')
})

test('a field that is copied, or leaves others of its name, has its own calculation', async () => {
  const file = await textForm({ price: {}, sum: { C: 'AFSimple_Calculate("SUM", new Array("price"));' } })
  file.getForm().getTextField('sum').addToPage(file.getPage(0), { x: 50, y: 50, width: 100, height: 20 })
  const user = await FormUser.open(file)
  const [first, second] = user.field('sum').widgets
  pasteFields(user.form, fieldsPayload([first!])!.replace('pdfData;', ''))
  // Until now, the second widget used the data of the shared holder. On leaving, it needs its own
  // copy of the calculation, or its value would stay behind when the price changes.
  change(user, () => renameField(user.form, second!, 'other'))
  const sumsFor = (price: string) => {
    user.form.setValue(user.field('price'), price)
    return ['sum', 'Text1', 'other'].map(name => user.value(name))
  }
  expect(sumsFor('5')).toEqual(['5', '5', '5'])
  await user.reopen()
  // A different price than before, so that the saved results of 5 can't pass for a new
  // calculation.
  expect(sumsFor('7')).toEqual(['7', '7', '7'])
})

test('the settings of text fields can be changed', async () => {
  const user = await FormUser.open(
    await textForm({ one: { V: "AFRange_Validate(1, 'a', true, null);" }, two: { F: 'AFPercent_Format(0, 0);' } }),
  )
  const [field, share] = ['one', 'two'].map(name => user.field(name).widgets[0]) as [CPdfTextField, CPdfTextField]
  user.form.setValue(field, 'one\rtwo')
  // The comb is refused here, but accepted below once the field has a character limit and a single
  // line.
  expect([setComb(field, true), setMultiline(field, true), setMultiline(share, true)]).toEqual([false, true, false])
  // Going back to a single line removes the line break from the value.
  expect([setMultiline(field, false), user.value('one')]).toEqual([true, 'onetwo'])
  expect([setCharLimit(field, 600), user.value('one')]).toEqual([true, 'onetwo'])
  // 3.6 is rounded to 4, and `setCharLimit` then puts the value again, which cuts "onetwo" to
  // "onet".
  expect([setCharLimit(field, 3.6), user.value('one'), setComb(field, true)]).toEqual([true, 'onet', true])
  expect(getValidateArguments(field)).toEqual([1, 'a', true, null])
  expect([getFormatKind(field), getFormatKind(share)]).toEqual([PdfFormatKind.None, PdfFormatKind.Percent])
  setRegularExpression(share, '^"[a-z]$')
  expect(getFormatKind(share)).toBe(PdfFormatKind.RegularExpression)
  // The quotation mark in the pattern must be escaped, as it would otherwise end the string in the
  // script. The same goes for the placeholder below.
  expect(scriptOf(share, PdfTriggerType.Validate)).toContain('RegExp("^\\"[a-z]$")')
  setPlaceholder(share, 'Your "name"')
  expect(scriptOf(share, PdfTriggerType.Blur)).toContain('event.target.value = "Your \\"name\\""')
  setPlaceholder(share, '')
  expect(scriptOf(share, PdfTriggerType.Focus)).toBe('')
})

test('a new button gets a caption, a layout and a place for its icon', async () => {
  const user = new FormUser(await openInEditor(await (await pdfOf({})).save()))
  await user.editor.zyl_addFormField(PdfFieldType.PushButton)
  const button = () => user.field('Button1').widgets[0] as CPdfPushButton
  const { IconTextV, TextOnly } = PdfButtonLayout
  change(user, () => {
    setCaption(button(), 'Go')
    setCaption(button(), 'Now', 'downCaption')
    setLayout(button(), IconTextV)
    // Expected to be stored as 0.3 and 1, as listed in `all`.
    setIconPosition(button(), -0.3, 2)
  })
  setButtonIcon(user.form, button(), 'photo.png')
  const all = { caption: 'Go', downCaption: 'Now', layout: IconTextV, iconX: 0.3, iconY: 1 }
  expect(button().props.button).toMatchObject({ ...all, icon: 'photo.png' })
  await user.reopen()
  // `toMatchObject` ignores properties that aren't listed, so nothing is checked about the icon
  // here. It is set again below, to test that a layout with only text removes it.
  expect(button().props.button).toMatchObject(all)
  setButtonIcon(user.form, button(), 'photo.png')
  change(user, () => setLayout(button(), TextOnly))
  expect(button().props.button).toMatchObject({ caption: 'Go', icon: undefined })
  user.editor.zyl_undo()
  expect(button().props.button).toMatchObject({ ...all, icon: 'photo.png' })
})

test('the chosen option stays the same when options are added and removed', async () => {
  const file = await textForm({ other: {} })
  const list = file.getForm().createOptionList('list')
  list.setOptions(['Red', 'Blue'])
  list.addToPage(file.getPage(0), { x: 50, y: 50, width: 80, height: 60 })
  const user = await FormUser.open(file)
  const field = user.field('list')
  addOption(field, 'Green', 'g')
  // No option has this value. A list box, unlike a combo box, can't hold other text, so `putValue`
  // chooses nothing and the value becomes empty.
  user.form.setValue(field, 'e')
  expect(user.value('list')).toBe('')
  user.form.setValue(field, 'g')
  // The elements are evaluated in order: Green is at index 2 before the removals, index 5 doesn't
  // exist, and removing Red then moves Green to index 1. The value must still be "g" afterwards.
  expect([field.data.indexes, removeOption(field, 5), removeOption(field, 0)?.text]).toEqual([[2], undefined, 'Red'])
  expect(user.value('list')).toBe('g')
})
