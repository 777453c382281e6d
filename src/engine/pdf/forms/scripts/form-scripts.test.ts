/*
 * Exercises form scripts from opening a PDF to saving it again. Forms are built in memory, opened
 * as a simulated user would, and changed by typing, tapping or setting values. The tests then
 * compare values, formatted texts, looks, the cursor and the undo history. The engine is reset
 * before each test, so that one test's state doesn't reach the next. What is typed becomes the
 * value of a field only when the field is left, which is why many tests leave it before they
 * compare. Several reopen the form to see whether a result survives saving.
 */
import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { realScriptEngine } from '../../../common/scripting/scripting.test-model'
import { openInEditor } from '../../annotations/annotated-file.test-model'
import { pressObjects, releaseObjects } from '../../document/active-object'
import { blackOut } from '../../document/redaction'
import { PdfFieldFlag } from '../../module/pdf-codes'
import { addScripts, FormUser, textForm } from '../form.test-model'
import type { CPdfTextField } from '../text-field'
import { setPlaceholder, setRegularExpression } from '../text-settings'
import { FormScripts, loadFormEngine } from './form-scripts'

// The script engine is awaited here because the tests read results directly after a change,
// without waiting for a script.
beforeEach(async () => {
  resetEngine()
  installTestFonts('gg')
  await realScriptEngine()
})

/** Opens a form with the field "input", and with fields that are calculated by these scripts. */
async function calculated(scripts: Readonly<Record<string, string>>): Promise<FormUser> {
  // The name of each entry becomes the name of a field. "input" has no script and serves to
  // trigger the others.
  const fields = Object.entries(scripts).map(([name, C]) => [name, { C }])
  return FormUser.open(await textForm({ input: {}, ...Object.fromEntries(fields) }))
}

/**
 * Black must equal the text colour of a new field, and pure black ink must convert to the grey
 * value 0.
 */
const colors = 'color.equal(event.target.textColor, color.black) && color.convert(["CMYK", 0, 0, 0, 1], "G")[1] === 0'
/**
 * Months count from 0 in scripts: month 1 is printed as 02, and June is read as 5.
 */
const dates = 'util.printd("yyyy-mm-dd", new Date(2024, 1, 3)) + " " + util.scand("dd.mm.yyyy", "5.6.2024").getMonth()'

test('scripts can calculate with fields, colours and dates, but cannot access the web page', async () => {
  // "plain" adds 2.5 and the two groups of digits in "a1b22", which gives 4.5. "walk" tries to
  // reach the page through the constructor of a function. "itself" writes to the field that is
  // being calculated, which throws an error that the script can catch.
  const user = await calculated({
    sum: 'event.value = this.getField("input").value + 1',
    plain: 'event.value = AFMakeNumber("2,5") + AFExtractNums("a1b22").length',
    colors: `event.value = ${colors}`,
    dates: `event.value = ${dates}`,
    outside: 'event.value = [typeof fetch, typeof window, typeof globalThis.process].join()',
    walk: 'event.value = event.constructor.constructor("return typeof document + typeof self")()',
    itself: 'try { getField("itself").value = 1 } catch (error) { event.value = error.message }',
  })
  // This one change runs all the calculations. The sum is 42 and not "411", because scripts see
  // "41" as a number.
  user.form.setValue(user.field('input'), '41')
  const values = ['sum', 'plain', 'colors', 'dates', 'outside', 'walk', 'itself'].map(name => user.value(name))
  expect(values).toEqual([
    '42',
    '4.5',
    'true',
    '2024-02-03 5',
    'undefined,undefined,undefined',
    'undefinedundefined',
    'InvalidSetError: Set not possible, invalid or unknown.',
  ])
})

test('a script can reset one field and change another, and undo restores both', async () => {
  const file = await textForm({ a: {}, b: {}, go: { V: 'this.resetForm("a"); getField("b").value += "!"' } })
  // Sets values but no defaults, so that a reset has to empty the field.
  for (const name of ['a', 'b']) file.getForm().getTextField(name).setText(name)
  const user = await FormUser.open(file)
  user.type('go', '1')
  // Leaving the field commits the entry and runs the script.
  user.leave()
  expect([user.value('a'), user.value('b')]).toEqual(['', 'b!'])
  // A single undo must take back the entry in "go" together with both changes by its script.
  user.editor.zyl_undo()
  expect([user.value('a'), user.value('b'), user.value('go')]).toEqual(['a', 'b', ''])
})

// Each row has a format script, the typed text and the text that is shown. The first two need a
// number as the value: "5.10" + 1 must be 6.1, not "5.101".
test.each([
  ['event.value = event.value.toFixed(2)', '5', '5.00'],
  ['event.value = event.value + 1', '5.10', '6.1'],
  ['AFNumber_Format(2, 0, 0, 0, "", true); event.value = event.value + " kg"', '5', '5.00 kg'],
  // A number would lose its last digits.
  ['event.value = "No. " + event.value', '12345678901234567890', 'No. 12345678901234567890'],
])('the format script %s shows %s as %s', async (F, typed, shown) => {
  const user = await FormUser.open(await textForm({ price: { F } }))
  user.type('price', typed)
  user.leave()
  // Formatting affects only what is shown. The value stays as it was typed.
  expect([user.value('price'), user.field('price').data.formatted]).toEqual([typed, shown])
})

test('an emptied percentage shows 0%, and one that nobody has filled in nothing, but hints are shown', async () => {
  const scripts = { F: 'AFPercent_Format(0, 0);' }
  const price = { F: 'if (event.willCommit) event.value += " EUR"' }
  // "share" will be filled and then emptied, while "free" is never filled. The script of "price"
  // adds its unit only on commit, so its result tells how the format was run.
  const file = await textForm({ share: scripts, free: scripts, name: { F: 'event.value ||= "Enter name"' }, price })
  file.getForm().getTextField('share').setText('0.5')
  file.getForm().getTextField('price').setText('5')
  // Without their stored appearances, these fields have to be formatted by the engine when the
  // file is opened.
  for (const name of ['free', 'name', 'price'])
    file.getForm().getTextField(name).acroField.getWidgets()[0]!.dict.delete(PDFName.of('AP'))
  // Saving must not create the appearances again that were just deleted.
  const user = new FormUser(await openInEditor(await file.save({ updateFieldAppearances: false })))
  // Emptying the field is a commit, so an empty value is formatted as 0% here, unlike in "free".
  user.form.setValue(user.field('share'), '')
  const shown = ['share', 'free', 'name', 'price'].map(name => user.field(name).data.formatted)
  expect(shown).toEqual(['0%', undefined, 'Enter name', '5 EUR'])
})

test('scripts calculate with numbers that are typed with a decimal comma, and can check them', async () => {
  // The second argument of the keystroke function selects the decimal comma. The other script
  // refuses numbers from 100.
  const price = { K: 'AFNumber_Keystroke(2, 2, 0, 0, "", true);', V: 'event.rc = event.value < 100' }
  const file = await textForm({ price, total: { C: 'event.value = getField("price").value * 2' } })
  const user = await FormUser.open(file)
  // Typing continues at the end of the existing text, so it grows to "12,50" and "12,500". The
  // number stays 12.5 and its double 25.
  const totals = ['12,5', '0', '0'].map(typed => {
    user.type('price', typed)
    user.leave()
    return [user.value('price'), user.value('total')]
  })
  expect(totals).toEqual([
    ['12,5', '25'],
    ['12,50', '25'],
    ['12,500', '25'],
  ])
  user.tap('price')
  user.editor.zyl_selectAll()
  // Everything is selected, so this replaces the whole entry instead of extending it.
  user.editor.input.replaceAroundCaret(0, 0, '100,5', 0)
  user.leave()
  // 100.5 is refused, so the total still belongs to the previous price.
  expect(user.value('total')).toBe('25')
})

test('a script reads what it has just changed', async () => {
  // All changes and reads happen in the same run, so the reads must see changes that are still in
  // progress.
  const script =
    'var f = getField("input"); f.display = 1; f.readonly = true; f.fillColor = color.red; ' +
    'event.value = [f.display, f.hidden, f.readonly, f.required, f.fillColor].join()'
  const user = await calculated({ state: script })
  user.form.setValue(user.field('input'), '1')
  // "hidden" is true because the script has set "display" to 1. "required" was not touched and
  // stays false.
  expect(user.value('state')).toBe('1,true,true,false,RGB,1,0,0')
})

test('a calculation that a script has set still runs after the form is reopened', async () => {
  const user = await FormUser.open(
    await textForm({
      input: { V: `getField("double").setAction("Calculate", "event.value = 2 * getField('input').value")` },
      double: {},
      sum: { C: 'event.value = getField("double").value + 1' },
    }),
  )
  // Committing "input" runs the script that gives "double" its calculation. That calculation
  // already applies to this same change: 2 * 2 = 4.
  user.type('input', '2')
  user.leave()
  expect(user.value('double')).toBe('4')
  await user.reopen()
  user.form.setValue(user.field('input'), '21')
  // "double" is calculated after "sum", because its calculation was added last. "sum" therefore
  // still sees 4 and gives 5, not 43.
  expect([user.value('double'), user.value('sum')]).toEqual(['42', '5'])
})

test('a calculation that is missing from the calculation order of the file does not run, even after saving', async () => {
  const file = await textForm({ input: {}, never: { C: 'event.value = 1' } })
  // Removes the calculation order from the file, while the field keeps its script.
  file.getForm().acroForm.dict.delete(PDFName.of('CO'))
  const user = await FormUser.open(file)
  // If the calculation ran at any time, it would replace this "x" with 1.
  user.type('never', 'x')
  user.type('input', 'y')
  await user.reopen()
  // Changes another field once more, in case saving has added the calculation to the order.
  user.type('input', 'z')
  user.leave()
  expect(user.value('never')).toBe('x')
})

test('a script can keep the cursor in a field whose entry is wrong', async () => {
  const file = await textForm({ a: {}, b: {}, c: {} })
  const [widget] = file.getForm().getTextField('a').acroField.getWidgets()
  // Asks for the cursor back only while the entry is "x", so that the test can end this state by
  // correcting the entry.
  const script = 'if (event.target.value == "x") event.target.setFocus()'
  // The script belongs to the widget and runs when the cursor leaves it.
  widget!.dict.set(PDFName.of('AA'), file.context.obj({ Bl: { S: 'JavaScript', JS: PDFString.of(script) } }))
  const user = await FormUser.open(file)
  const { editor } = user
  const { document } = editor
  const beside = { x: 290, y: 390, presses: 1, extend: false, isFinger: true }
  // Different ways to leave a field: another field, a press on the page, the Tab key and a direct
  // call.
  const ways = [
    () => user.tap('c'),
    () => {
      pressObjects(document, document.pages[0]!, beside)
      releaseObjects(document, document.pages[0], beside)
    },
    () => editor.input.keyDown({ key: 'Tab', shiftKey: false, ctrlKey: false, metaKey: false }),
    () => user.form.leave(),
  ]
  user.type('a', 'x')
  for (const leave of ways) {
    leave()
    const [a] = user.field('a').widgets
    // Besides the active object, the caret must be there too, or the user couldn't continue
    // typing.
    expect([document.active.current === a, a?.isActive, editor.viewer.caret !== undefined]).toEqual([true, true, true])
  }
  // The cursor can't stay if the user does something else with the pages.
  const others = [
    () => editor.zyl_addPage(0),
    () => editor.zyl_setFormEditing(true),
    () => editor.zyl_setFormEditing(false),
    () => blackOut(document, [{ page: 1, quads: [[0, 0, 9, 0, 0, 9, 9, 9]] }]),
  ]
  for (const change of others) {
    // Each change takes the cursor away, so the field is activated again before the next one.
    user.tap('a')
    // Some of these changes may finish later, and the cursor must be gone after that.
    await change()
    // Nothing is active afterwards, although the entry is still "x" and the script asks for the
    // cursor.
    expect([document.active.current, editor.viewer.caret]).toEqual([undefined, undefined])
  }
  user.tap('a')
  editor.zyl_selectAll()
  // With "y" the condition of the script no longer holds, so the next tap can move the cursor to
  // "c".
  editor.input.replaceAroundCaret(0, 0, 'y', 0)
  user.tap('c')
  expect([user.value('a'), user.field('a').widgets[0]?.isActive, user.field('c').widgets[0]?.isActive]).toEqual([
    'y',
    false,
    true,
  ])
})

test('a script cannot exceed the length limit of a field', async () => {
  const file = await textForm({ code: { K: 'event.change += "xy"' } })
  file.getForm().getTextField('code').setMaxLength(4)
  const user = await FormUser.open(file)
  user.type('code', 'ab')
  // The script runs for each letter. "a" becomes "axy", and "b" becomes "bxy", of which only one
  // letter still fits into the limit of 4.
  expect(user.field('code').widgets[0]?.props.typed).toBe('axyb')
})

test('a script that fails changes nothing, and a script that never ends is run only once', async () => {
  // "fails" changes another field and its own value before it breaks off. Neither change may
  // remain.
  const user = await calculated({
    fails: 'getField("other").value = "lost"; event.value = 1; nothing.here()',
    other: 'event.value = "kept"',
    endless: 'for (;;);',
  })
  user.form.setValue(user.field('input'), '1')
  // "endless" is stopped and leaves its field empty, and the calculation of "other" still works.
  expect(['fails', 'other', 'endless'].map(name => user.value(name))).toEqual(['', 'kept', ''])
  const start = performance.now()
  user.form.setValue(user.field('input'), '2')
  // The second change must be quick, because the endless script isn't started again.
  expect(performance.now() - start).toBeLessThan(900)
})

test('many endless scripts take a few seconds together, and harmless ones continue to work', async () => {
  // The number in the comment makes each script text different, so the 12 scripts can't be
  // recognised as one and the same.
  const endless = Array.from({ length: 12 }, (_, i) => [`endless ${i}`, `for (;;); // ${i}`])
  const user = await calculated({ ...Object.fromEntries(endless), sum: 'event.value = getField("input").value + 1' })
  const start = performance.now()
  user.form.setValue(user.field('input'), '1')
  // Limits the time of all scripts together, not of each one. The timeout of the test is longer,
  // so a slow run fails here with a clear result.
  expect(performance.now() - start).toBeLessThan(8000)
  user.form.setValue(user.field('input'), '2')
  // The endless scripts must not have switched off the calculation of the sum: 2 + 1 = 3.
  expect(user.value('sum')).toBe('3')
}, 15_000)

test('after a script has used up all memory, the others continue in a new interpreter', async () => {
  const user = await calculated({
    count: 'event.value = getField("input").value + 1',
    full: 'const all = []; for (;;) all.push(new Array(1e6).join("x"))',
  })
  // This change lets the second script fill the memory.
  user.form.setValue(user.field('input'), '1')
  let next = 1
  // The new interpreter isn't ready at once, so the change is repeated until the result is right.
  // Each attempt uses another number, because an old result could otherwise pass for a new one.
  await vi.waitFor(() => {
    user.form.setValue(user.field('input'), String(++next))
    expect(user.value('count')).toBe(String(next + 1))
  }, 20_000)
}, 30_000)

test('a button can activate a field, and everything that its script changes is one undo step', async () => {
  const file = await textForm({ input: {}, other: {} })
  const button = file.getForm().createButton('go')
  button.addToPage('Go', file.getPage(0), { x: 200, y: 350, width: 50, height: 20 })
  // Changes the value, the look and the active field in one run, to show that a single undo covers
  // them.
  const script =
    'var f = getField("other"); f.value = "x"; f.textColor = color.red; f.display = display.noPrint; f.setFocus()'
  const action = file.context.obj({ S: 'JavaScript', JS: PDFString.of(script) })
  // Attaches the script to the button's widget, so that a tap runs it.
  button.acroField.getWidgets()[0]!.dict.set(PDFName.of('A'), action)
  const user = await FormUser.open(file)
  user.tap('go')
  const [other] = user.field('other').widgets
  expect([user.value('other'), other?.props.textColor, other?.isActive]).toEqual(['x', [1, 0, 0], true])
  // One step is enough to restore both the value and the display setting.
  user.editor.zyl_undo()
  expect([user.value('other'), other?.props.display]).toEqual(['', 0])
})

test('scripts can change other fields while the user types, leaves a field or chooses an option', async () => {
  const file = await textForm({
    typed: {
      K: 'if (!event.willCommit) { event.change = event.change.toUpperCase(); getField("a").value = event.change }',
    },
    left: { V: 'getField("b").value = event.value + "!"; getField("a").display = display.hidden' },
    shown: {
      F: 'event.target.textColor = event.value < 0 ? color.red : color.black; event.value = "= " + event.value',
    },
    price: { F: 'AFNumber_Format(2, 0, 1, 0, "$", true);' },
    a: {},
    b: {},
  })
  // Set in the file and not by typing, so the format comes into play only when a script changes
  // the look of the field.
  file.getForm().getTextField('price').setText('1234.5')
  const size = file.getForm().createDropdown('size')
  size.setOptions(['small', 'large'])
  size.addToPage(file.getPage(0), { x: 50, y: 50, width: 80, height: 20 })
  // Colours another field for every choice that isn't committed yet, and refuses the item "large".
  addScripts(size, {
    K: 'if (!event.willCommit) getField("price").fillColor = color.red; event.rc = event.changeEx != "large"',
  })
  const user = await FormUser.open(file)
  const look = (name: string) => user.field(name).widgets[0]!.props
  user.type('typed', 'xy')
  user.leave()
  // The script ran once per letter, so "a" holds only the last change, "Y", and not "XY".
  expect([user.value('typed'), user.value('a')]).toEqual(['XY', 'Y'])
  // Undoing the typed letters also undoes what they have triggered.
  user.editor.zyl_undo()
  expect([user.value('typed'), user.value('a')]).toEqual(['', ''])
  user.type('left', 'x')
  // Tapping the next field leaves "left" and so runs its script.
  user.type('shown', '-5')
  user.leave()
  // The display value 1 means hidden, which the script has set on another field.
  expect([user.value('b'), look('a').display]).toEqual(['x!', 1])
  // The comparison with 0 needs the number -5. The script reads the value before it replaces it
  // with a text.
  expect([user.field('shown').data.formatted, look('shown').textColor]).toEqual(['= -5', [1, 0, 0]])
  const { id } = user.field('size').widgets[0]!
  user.editor.zyl_selectControlItem(id, '0')
  user.editor.zyl_selectControlItem(id, '1')
  // The first choice was accepted. The second was refused, so the list keeps "small".
  expect(user.value('size')).toBe('small')
  // The field is now drawn by the engine instead of the file, and keeps its format.
  expect([look('price').background, user.field('price').data.formatted]).toEqual([[1, 0, 0], '$1,234.50'])
})

test('after undo, a script that reacts to the cursor in a field does not change the field again', async () => {
  const file = await textForm({ name: {} })
  const [widget] = file.getForm().getTextField('name').acroField.getWidgets()
  // Adds a mark each time the field gets the cursor, so a second run would be visible in the
  // value.
  const Fo = { S: 'JavaScript', JS: PDFString.of('event.target.value += "!"') }
  widget!.dict.set(PDFName.of('AA'), file.context.obj({ Fo }))
  const user = await FormUser.open(file)
  user.type('name', 'Ann')
  // The script has already changed the value, while the typed letters are not committed yet.
  expect(user.value('name')).toBe('!')
  user.editor.zyl_undo()
  // If the script ran again after undo, the mark would come back and there would be nothing left
  // to redo.
  expect([user.value('name'), user.editor.history.canRedo()]).toEqual(['', true])
  user.editor.zyl_redo()
  // Redo has brought back "!Ann", and the new letter is added at its end.
  user.editor.input.replaceAroundCaret(0, 0, 'a', 0)
  user.leave()
  expect(user.value('name')).toBe('!Anna')
})

test('a script that changes a field when it is left does not prevent undo and redo in that field', async () => {
  const file = await textForm({ other: {}, name: {} })
  const [widget] = file.getForm().getTextField('name').acroField.getWidgets()
  // Adds a mark each time the cursor leaves the field, and undo and redo can also move the cursor.
  const Bl = { S: 'JavaScript', JS: PDFString.of('event.target.value += "!"') }
  widget!.dict.set(PDFName.of('AA'), file.context.obj({ Bl }))
  const user = await FormUser.open(file)
  const values = () => ['other', 'name'].map(name => user.value(name))
  user.type('other', 'x')
  user.type('name', 'Ann')
  // The first step takes back the name and the second the entry in the other field.
  for (const _step of [1, 2]) user.editor.zyl_undo()
  expect(values()).toEqual(['', ''])
  for (const _step of [1, 2]) user.editor.zyl_redo()
  user.leave()
  // Exactly one mark is there, from the real leaving at the end. None was added by the steps
  // before.
  expect(values()).toEqual(['x', 'Ann!'])
})

test("a placeholder is only shown in an empty field, and a pattern refuses entries that don't match", async () => {
  const user = await FormUser.open(await textForm({ name: {}, code: {} }))
  // The form contains no scripts when it is opened, so the engine is loaded explicitly before the
  // settings are used.
  await loadFormEngine()
  const [name, code] = ['name', 'code'].map(field => user.field(field).widgets[0]) as [CPdfTextField, CPdfTextField]
  // Replaces the whole entry as a user would, and returns the value after leaving. A refused entry
  // shows up as the old value.
  const write = (field: CPdfTextField, text: string): unknown => {
    user.tap(field.fullName)
    field.selectAll()
    user.editor.input.replaceAroundCaret(0, 0, text, 0)
    user.leave()
    return user.value(field.fullName)
  }
  // The quotation marks check that the text is kept unchanged, whatever characters it contains.
  const asked = 'Your "name"'
  setPlaceholder(name, asked)
  // The placeholder is stored as the value of the field, and only its grey colour sets it apart.
  expect([user.value('name'), name.props.textColor]).toEqual([asked, [0.5, 0.5, 0.5]])
  user.tap('name')
  // With the cursor in the field, the placeholder doesn't count as written text.
  expect(name.writtenText).toBe('')
  expect([write(name, 'Ann'), name.props.textColor]).toEqual(['Ann', [0, 0, 0]])
  // Leaving the field empty brings the placeholder back.
  expect(write(name, '')).toBe(asked)
  // Undo also restores the placeholder, and what is typed next replaces it.
  user.type('name', 'Eve')
  user.editor.zyl_undo()
  expect(user.value('name')).toBe(asked)
  // Nothing is selected here, yet the result must be "Bob" alone, without the placeholder before
  // or after it.
  user.editor.input.replaceAroundCaret(0, 0, 'Bob', 0)
  user.leave()
  expect([user.value('name'), name.props.textColor]).toEqual(['Bob', [0, 0, 0]])
  expect(write(name, '')).toBe(asked)
  // An empty placeholder removes the old one, also from a field that is showing it.
  setPlaceholder(name, '')
  expect(user.value('name')).toBe('')

  setRegularExpression(code, String.raw`^\d{3}$`)
  // The pattern demands exactly three digits. "12" is refused while the field is empty, and "1234"
  // leaves the accepted "123".
  expect([write(code, '12'), write(code, '123'), write(code, '1234')]).toEqual(['', '123', '123'])
  // This is no valid regular expression. It must not block the field, so the next entry is
  // accepted.
  setRegularExpression(code, '((')
  expect(write(code, '4')).toBe('4')
})

test('a script with many brackets or a very long text is left to the interpreter', () => {
  // The call begins like a simple format script, but 60,000 open brackets are too many to be read
  // without the interpreter.
  expect(FormScripts.needsEngine(`AFNumber_Format(${'['.repeat(60_000)}`)).toBe(true)
  expect(FormScripts.needsEngine(`AFNumber_Format("${'x'.repeat(3e7)}")`)).toBe(true)
  // A few nested arrays are still simple enough to do without the interpreter.
  expect(FormScripts.needsEngine('AFNumber_Format([[2]], new Array(1, [2]))')).toBe(false)
})

/** Opens a form with the lists "country" and "city". The script runs when a country is chosen. */
async function dependentLists(script: string, kind: 'createDropdown' | 'createOptionList'): Promise<FormUser> {
  const file = await textForm({ result: {} })
  const form = file.getForm()
  // The kind is a parameter so that the same cases run for a dropdown and for an open list.
  const [country, city] = [form.createDropdown('country'), form[kind]('city')]
  country.setOptions(['France', 'Italy'])
  city.setOptions(['Paris', 'Lyon', 'Nice'])
  // "Lyon" is the choice before each script, so the cases show whether it survives.
  city.select('Lyon')
  for (const [row, list] of [country, city].entries()) {
    list.addToPage(file.getPage(0), { x: 50, y: 200 - 80 * row, width: 80, height: 60 })
  }
  // Every script can use the variable "city", which is declared in front of it.
  addScripts(country, { V: `var city = getField("city"); ${script}` })
  return FormUser.open(file)
}

describe.each(['createDropdown', 'createOptionList'] as const)(
  'a script can change the items and the choice of a list (%s)',
  kind => {
    // Each row has a script, the items after it, with "=" before an export value that differs from
    // the text, and the choice. A choice survives as long as its item does. Without a position, an
    // item is inserted at the front, and -1 means the end. Deleting without a position removes the
    // chosen item. A position beyond the end and a list that isn't an array change nothing.
    test.each([
      ['city.setItems([["Rome", "r"], "Milan", 5])', 'Rome=r Milan 5', ''],
      ['city.setItems(["Rome", "Lyon"])', 'Rome Lyon', 'Lyon'],
      ['city.setItems(["Rome", "Milan"]); city.value = city.getItemAt(city.numItems - 1)', 'Rome Milan', 'Milan'],
      ['city.value = "Milan"; city.setItems(["Rome", "Milan"])', 'Rome Milan', 'Milan'],
      ['city.insertItemAt("Rome", "r"); city.currentValueIndices = 0', 'Rome=r Paris Lyon Nice', 'r'],
      ['city.insertItemAt("Rome", "r", -1); city.insertItemAt("Bari")', 'Bari Paris Lyon Nice Rome=r', 'Lyon'],
      ['city.deleteItemAt(0); city.deleteItemAt(9)', 'Lyon Nice', 'Lyon'],
      ['city.deleteItemAt(); getField("result").value = city.currentValueIndices', 'Paris Nice', ''],
      ['city.clearItems(); city.insertItemAt("Rome")', 'Rome', ''],
      ['city.setItems("Rome")', 'Paris Lyon Nice', 'Lyon'],
    ])('%s', async (script, expected, chosen) => {
      const user = await dependentLists(script, kind)
      const list = () => {
        const options = user.field('city').data.options ?? []
        // A missing export value counts as equal to the text, so such items appear only by their
        // text.
        const texts = options.map(({ text, exportValue }) =>
          (exportValue ?? text) === text ? text : `${text}=${exportValue}`,
        )
        return [texts.join(' '), user.value('city')]
      }
      // Chooses the second country, which runs the script.
      user.editor.zyl_selectControlItem(user.field('country').widgets[0]!.id, '1')
      expect([user.value('country'), ...list()]).toEqual(['Italy', expected, chosen])
      // The index -1 tells that no item is chosen after the chosen one was deleted.
      if (script.includes('result')) expect(user.value('result')).toBe('-1')
      user.editor.zyl_undo()
      // Undo must restore the items as well as the choice.
      expect(list()).toEqual(['Paris Lyon Nice', 'Lyon'])
      user.editor.zyl_redo()
      // Reopening after redo checks that the changed items are also written to the file.
      await user.reopen()
      expect(list()).toEqual([expected, chosen])
    })
  },
)

// Each row has a script, the text before and after it, and the length limit, comb and multiline
// settings. A new limit also shortens the existing text: "onetwo" becomes "one". Comb stays off
// without a limit, as the fourth row shows.
test.each([
  ['f.charLimit = 3', 'onetwo', 'one', [3, false, false]],
  ['f.value = "three"; f.charLimit = 3', 'one', 'thr', [3, false, false]],
  ['f.charLimit = 8; f.comb = true; f.readonly = true', 'onetwo', 'onetwo', [8, true, false]],
  ['f.comb = true', 'onetwo', 'onetwo', [0, false, false]],
  ['f.multiline = true; f.value += "!"', 'onetwo', 'onetwo!', [0, false, true]],
])(
  'a script can set the length limit, comb and multiline settings of a text field: %s',
  async (script, before, after, settings) => {
    // The script itself reports the settings at its end, so that its view can be compared with the
    // data of the field.
    const state = 'getField("state").value = [f.charLimit, f.comb, f.multiline].join()'
    const user = await FormUser.open(
      await textForm({ text: {}, go: { V: `var f = getField("text"); ${script}; ${state}` }, state: {} }),
    )
    user.form.setValue(user.field('text'), before)
    user.type('go', 'x')
    user.leave()
    const found = () => {
      // A limit of 0 stands for no limit.
      const { maxCharacters = 0, flags = 0 } = user.field('text').data
      return [maxCharacters, (flags & PdfFieldFlag.Comb) !== 0, (flags & PdfFieldFlag.Multiline) !== 0]
    }
    expect([user.value('text'), found(), user.value('state')]).toEqual([after, settings, settings.join()])
    await user.reopen()
    expect([user.value('text'), found()]).toEqual([after, settings])
  },
)

test('a value is cut to the length limit that a script has set, but a placeholder is not', async () => {
  // The limit is raised before the value is set, in the same run.
  const script = 'var f = getField("text"); f.charLimit = 4; f.value = "onetwo"'
  const file = await textForm({ text: {}, go: { V: script } })
  // The file allows only 2 characters, so a result of 4 shows that the limit from the script
  // counts.
  file.getForm().getTextField('text').setMaxLength(2)
  const user = await FormUser.open(file)
  const text = user.field('text').widgets[0] as CPdfTextField
  user.type('go', 'x')
  user.leave()
  expect(user.value('text')).toBe('onet')
  // The limit also applies to values that are set later without a script.
  user.form.setValue(text, 'three')
  expect(user.value('text')).toBe('thre')
  // The field must be empty, or the placeholder wouldn't be shown.
  user.form.setValue(text, '')
  setPlaceholder(text, 'Your name')
  // All 9 characters are there, although the limit is 4.
  expect(user.value('text')).toBe('Your name')
})
