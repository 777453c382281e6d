/*
 * Checks which options of a list box or combo box count as chosen when the value and the stored
 * indexes agree, contradict each other or are missing. A small PDF form is built in memory, with
 * entries written straight into the field dictionaries, and then opened as a user would see it.
 * Scripts run by tapping the field "run" and leaving it again. Most results are compared a second
 * time after reopening the form, so a choice must also survive that step.
 */
import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import type { CPdfComboBox } from './combo-box'
import { chosenIndexes } from './field-options'
import { addScripts, FormUser, textForm } from './form.test-model'

beforeEach(async () => {
  resetEngine()
  installTestFonts('gg')
  await realScriptEngine()
})

type Options = readonly (string | readonly [exportValue: string, text: string])[]

/**
 * Opens a form with the list box "list" and the combo box "combo". Both have the same options, and `entries` as further
 * entries. The text field "run" runs `script` when it is left.
 */
async function listForm(options: Options, entries: object = {}, script = ''): Promise<FormUser> {
  const file = await textForm({ run: {} })
  const { context } = file
  // `context.obj` turns plain strings into PDF names, so strings are wrapped as text first, at any
  // depth of nested arrays. Numbers, such as those in `I`, pass through unchanged.
  const texts = (value: unknown): unknown =>
    typeof value === 'string' ? PDFString.of(value) : Array.isArray(value) ? value.map(texts) : value
  const form = file.getForm()
  const [list, combo] = [form.createOptionList('list'), form.createDropdown('combo')]
  list.addToPage(file.getPage(0), { x: 50, y: 100, width: 100, height: 80 })
  list.enableMultiselect()
  combo.addToPage(file.getPage(0), { x: 50, y: 50, width: 100, height: 20 })
  for (const { acroField } of [list, combo]) {
    // `Opt` comes last, so `entries` cannot replace the options. Writing to the dictionary
    // directly allows a `V` and an `I` that don't fit together.
    for (const [name, value] of Object.entries({ ...entries, Opt: options }))
      acroField.dict.set(PDFName.of(name), context.obj(texts(value) as never))
  }
  const [widget] = form.getTextField('run').acroField.getWidgets()
  addScripts(form.getTextField('run'), {})
  // `Bl` is the event of losing the focus. The action type stays a plain string because it has to
  // become a name, while the script has to be a text.
  widget!.dict.set(PDFName.of('AA'), context.obj({ Bl: { S: 'JavaScript', JS: PDFString.of(script) } }))
  return FormUser.open(file)
}

function runScript(user: FormUser): void {
  user.tap('run')
  user.leave()
}

// With the value ['a', 'two'] and the index [1], the lengths differ, so the index is ignored and
// the search returns [2, 1] in the order of the values. 'shown' is no export value, so the index 5
// is accepted because its text matches.
test.each([
  ['two', [0], [1]],
  [['a', 'two'], [1], [2, 1]],
  ['one', undefined, [0]],
  [undefined, [0], []],
  // Each of the options 3 and 4 has the value that the other one shows.
  ['x', [3], [4]],
  ['shown', [5], [5]],
])('the value %j takes precedence over the indexes %j, and selects the options %j', async (V, I, chosen) => {
  const options = ['one', 'two', 'a', ['y', 'x'], ['x', 'y'], ['hidden', 'shown']] as const
  const user = await listForm(options, { ...(V && { V }), ...(I && { I }) })
  expect(chosenIndexes(user.field('list').data)).toEqual(chosen)
})

// The last script selects the option with the empty text. It would set "a" if the index 3 could
// not be read back, so the result '' shows that the index was kept.
test.each([
  ['f.value = f.value', ['a', 'c']],
  ['f.value = ["b", "c"]', ['b', 'c']],
  ['f.value = "b"', 'b'],
  ['resetForm("list")', ['a', 'b']],
  ['resetForm("list"); f.value = f.value.concat("c")', ['a', 'b', 'c']],
  ['f.value = f.defaultValue', ['a', 'b']],
  ['f.currentValueIndices = [2, 1]', ['b', 'c']],
  ['f.currentValueIndices = 3; if (f.currentValueIndices !== 3) f.value = "a"', ''],
])('a script can choose several options: %s', async (script, value) => {
  const entries = { V: ['a', 'c'], I: [0, 2], DV: ['a', 'b'] }
  const user = await listForm(['a', 'b', 'c', ''], entries, `var f = getField("list"); ${script}`)
  runScript(user)
  expect(user.value('list')).toEqual(value)
  await user.reopen()
  expect(user.value('list')).toEqual(value)
})

test('the chosen option is kept if another one has the same value', async () => {
  const options = [
    ['10', 'Small'],
    ['10', 'Medium'],
    ['20', 'Large'],
  ] as const
  const user = await listForm(options, {}, 'var f = getField("combo"); f.value = f.value; f.currentValueIndices = 1')
  const { editor } = user
  // The widget is looked up on each call, so that the function also works after the form has been
  // reopened.
  const combo = () => user.field('combo').widgets[0] as CPdfComboBox
  const choose = (name: string) => {
    const { choice } = combo()
    const item = choice?.type === 'list' && choice.obj.items.find(({ caption }) => caption === name)
    editor.zyl_selectControlItem(combo().id, item ? item.value : '')
    return combo().valueText
  }
  expect([choose('Medium'), choose('Large'), choose('Small'), user.value('combo')]).toEqual([
    'Medium',
    'Large',
    'Small',
    '10',
  ])
  runScript(user)
  expect(combo().valueText).toBe('Medium')
  await user.reopen()
  expect(combo().valueText).toBe('Medium')
  // A search by value alone would find "Small" first, so "Medium" shows that the earlier choice
  // still decides.
  editor.zyl_selectControlItem(combo().id, '')
  user.form.setValue(user.field('combo'), '10')
  expect(combo().valueText).toBe('Medium')
})
