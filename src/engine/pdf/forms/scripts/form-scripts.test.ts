import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { realScriptEngine } from '../../../common/scripting/scripting.test-model'
import { FormUser, textForm } from '../form.test-model'

beforeEach(async () => {
  resetEngine()
  installTestFonts('gg')
  await realScriptEngine()
})

/** Fields that calculate something, beside one that somebody writes in. */
async function calculated(scripts: Readonly<Record<string, string>>): Promise<FormUser> {
  const fields = Object.entries(scripts).map(([name, C]) => [name, { C }])
  return FormUser.open(await textForm({ input: {}, ...Object.fromEntries(fields) }))
}

const colors = 'color.equal(event.target.textColor, color.black) && color.convert(["CMYK", 0, 0, 0, 1], "G")[1] === 0'
const dates = 'util.printd("yyyy-mm-dd", new Date(2024, 1, 3)) + " " + util.scand("dd.mm.yyyy", "5.6.2024").getMonth()'

test('scripts see the form, and nothing else', async () => {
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

test('a script that fails changes nothing, and one without an end is not waited for twice', async () => {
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

test('a script that takes all the memory is gone, and the others go on with another interpreter', async () => {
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

test('a button can lead to a field, and what a script sets is one step', async () => {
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
