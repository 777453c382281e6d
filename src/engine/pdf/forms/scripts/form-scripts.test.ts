import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { realScriptEngine } from '../../../common/scripting/scripting.test-model'
import { addScripts, FormUser, textForm } from '../form.test-model'
import type { CPdfTextField } from '../text-field'
import { setPlaceholder, setRegularExpression } from '../text-settings'
import { FormScripts, loadFormEngine } from './form-scripts'

beforeEach(async () => {
  resetEngine()
  installTestFonts('gg')
  await realScriptEngine()
})

/** Opens a form with the field "input", and with fields that are calculated by these scripts. */
async function calculated(scripts: Readonly<Record<string, string>>): Promise<FormUser> {
  const fields = Object.entries(scripts).map(([name, C]) => [name, { C }])
  return FormUser.open(await textForm({ input: {}, ...Object.fromEntries(fields) }))
}

const colors = 'color.equal(event.target.textColor, color.black) && color.convert(["CMYK", 0, 0, 0, 1], "G")[1] === 0'
const dates = 'util.printd("yyyy-mm-dd", new Date(2024, 1, 3)) + " " + util.scand("dd.mm.yyyy", "5.6.2024").getMonth()'

test('scripts can access the form and nothing else', async () => {
  const user = await calculated({
    sum: 'event.value = this.getField("input").value + 1',
    plain: 'event.value = AFMakeNumber("2,5") + AFExtractNums("a1b22").length',
    colors: `event.value = ${colors}`,
    dates: `event.value = ${dates}`,
    outside: 'event.value = [typeof fetch, typeof window, typeof globalThis.process].join()',
    walk: 'event.value = event.constructor.constructor("return typeof document + typeof self")()',
    itself: 'try { getField("itself").value = 1 } catch (error) { event.value = error.message }',
  })
  user.form.setValue(user.field('input'), '41')
  const values = ['sum', 'plain', 'colors', 'dates', 'outside', 'walk', 'itself'].map(name => user.value(name))
  expect(values).toEqual([
    ...['42', '4.5', 'true', '2024-02-03 5', 'undefined,undefined,undefined', 'undefinedundefined'],
    'InvalidSetError: Set not possible, invalid or unknown.',
  ])
})

test('a script cannot exceed the length limit of a field', async () => {
  const file = await textForm({ code: { K: 'event.change += "xy"' } })
  file.getForm().getTextField('code').setMaxLength(4)
  const user = await FormUser.open(file)
  user.type('code', 'ab')
  expect(user.field('code').widgets[0]?.props.typed).toBe('axyb')
})

test('a script that fails changes nothing, and a script that never ends is run only once', async () => {
  const user = await calculated({
    fails: 'getField("other").value = "lost"; event.value = 1; nothing.here()',
    other: 'event.value = "kept"',
    endless: 'for (;;);',
  })
  user.form.setValue(user.field('input'), '1')
  expect(['fails', 'other', 'endless'].map(name => user.value(name))).toEqual(['', 'kept', ''])
  const start = performance.now()
  user.form.setValue(user.field('input'), '2')
  expect(performance.now() - start).toBeLessThan(900)
})

test('many endless scripts take a few seconds together, and harmless ones continue to work', async () => {
  const endless = Array.from({ length: 12 }, (_, i) => [`endless ${i}`, `for (;;); // ${i}`])
  const user = await calculated({ ...Object.fromEntries(endless), sum: 'event.value = getField("input").value + 1' })
  const start = performance.now()
  user.form.setValue(user.field('input'), '1')
  expect(performance.now() - start).toBeLessThan(4000)
  user.form.setValue(user.field('input'), '2')
  expect(user.value('sum')).toBe('3')
}, 10_000)

test('after a script has used up all memory, the others continue in a new interpreter', async () => {
  const user = await calculated({
    count: 'event.value = getField("input").value + 1',
    full: 'const all = []; for (;;) all.push(new Array(1e6).join("x"))',
  })
  user.form.setValue(user.field('input'), '1')
  let next = 1
  await vi.waitFor(() => {
    user.form.setValue(user.field('input'), String(++next))
    expect(user.value('count')).toBe(String(next + 1))
  }, 20_000)
}, 30_000)

test('a button can activate a field, and everything that its script changes is one undo step', async () => {
  const file = await textForm({ input: {}, other: {} })
  const button = file.getForm().createButton('go')
  button.addToPage('Go', file.getPage(0), { x: 200, y: 350, width: 50, height: 20 })
  const script =
    'var f = getField("other"); f.value = "x"; f.textColor = color.red; f.display = display.noPrint; f.setFocus()'
  const action = file.context.obj({ S: 'JavaScript', JS: PDFString.of(script) })
  button.acroField.getWidgets()[0]!.dict.set(PDFName.of('A'), action)
  const user = await FormUser.open(file)
  user.tap('go')
  const [other] = user.field('other').widgets
  expect([user.value('other'), other?.props.textColor, other?.isActive]).toEqual(['x', [1, 0, 0], true])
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
  file.getForm().getTextField('price').setText('1234.5')
  const size = file.getForm().createDropdown('size')
  size.setOptions(['small', 'large'])
  size.addToPage(file.getPage(0), { x: 50, y: 50, width: 80, height: 20 })
  addScripts(size, {
    K: 'if (!event.willCommit) getField("price").fillColor = color.red; event.rc = event.changeEx != "large"',
  })
  const user = await FormUser.open(file)
  const look = (name: string) => user.field(name).widgets[0]!.props
  user.type('typed', 'xy')
  user.leave()
  expect([user.value('typed'), user.value('a')]).toEqual(['XY', 'Y'])
  // Undoing the typed letters also undoes what they have triggered.
  user.editor.zyl_undo()
  expect([user.value('typed'), user.value('a')]).toEqual(['', ''])
  user.type('left', 'x')
  user.type('shown', '-5')
  user.leave()
  expect([user.value('b'), look('a').display]).toEqual(['x!', 1])
  expect([user.field('shown').data.formatted, look('shown').textColor]).toEqual(['= -5', [1, 0, 0]])
  const { id } = user.field('size').widgets[0]!
  user.editor.zyl_selectControlItem(id, '0')
  user.editor.zyl_selectControlItem(id, '1')
  expect(user.value('size')).toBe('small')
  // The field is now drawn by the engine instead of the file, and keeps its format.
  expect([look('price').background, user.field('price').data.formatted]).toEqual([[1, 0, 0], '$1,234.50'])
})

test("a placeholder is only shown in an empty field, and a pattern refuses entries that don't match", async () => {
  const user = await FormUser.open(await textForm({ name: {}, code: {} }))
  await loadFormEngine()
  const [name, code] = ['name', 'code'].map(field => user.field(field).widgets[0]) as [CPdfTextField, CPdfTextField]
  const write = (field: CPdfTextField, text: string): unknown => {
    user.tap(field.fullName)
    field.selectAll()
    user.editor.input.replaceAroundCaret(0, 0, text, 0)
    user.leave()
    return user.value(field.fullName)
  }
  const asked = 'Your "name"'
  setPlaceholder(name, asked)
  expect([user.value('name'), name.props.textColor]).toEqual([asked, [0.5, 0.5, 0.5]])
  user.tap('name')
  expect(name.writtenText).toBe('')
  expect([write(name, 'Ann'), name.props.textColor]).toEqual(['Ann', [0, 0, 0]])
  expect(write(name, '')).toBe(asked)
  setPlaceholder(name, '')
  expect(user.value('name')).toBe('')

  setRegularExpression(code, String.raw`^\d{3}$`)
  expect([write(code, '12'), write(code, '123'), write(code, '1234')]).toEqual(['', '123', '123'])
  setRegularExpression(code, '((')
  expect(write(code, '4')).toBe('4')
})

test('a script with many brackets is left to the interpreter', () => {
  expect(FormScripts.needsEngine(`AFNumber_Format(${'['.repeat(60_000)}`)).toBe(true)
  expect(FormScripts.needsEngine('AFNumber_Format([[2]], new Array(1, [2]))')).toBe(false)
})
