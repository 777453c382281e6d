/*
 * Checks `isFormFilled` with one row per case: the settings of a control, its text and the
 * expected answer. Every row builds its own document, which already holds a checked radio button
 * when the tested control is added, and passes that document as the place to search for group
 * members.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { textDocument } from '../document/document.test-model'
import {
  CCombProps,
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CFormProps,
  CTextFormProps,
} from './control-kinds'
import { addControl } from './control.test-model'
import { isFormFilled } from './form-completeness'

beforeEach(resetEngine)

const form = new CFormProps({ key: 'a' })
const list = new CContentControlList({ items: [new CControlListItem({ text: 'Red', value: 'r' })] })
/**
 * Three cells, so 'ab' leaves one empty and 'abc' fills them all.
 */
const comb = new CTextFormProps({ comb: new CCombProps(), maxCharacters: 3 })
const box = (checked: boolean, groupKey?: string) => ({ checkBox: new CContentControlCheckBox({ checked, groupKey }) })

// The first row has only two of three comb characters, so it is true only because the missing
// `form` setting is decided before the text is looked at.
test.each([
  ['a control outside of forms', { textForm: comb }, 'ab', true],
  ['an empty form', { form, textForm: new CTextFormProps() }, undefined, false],
  ['a text', { form, textForm: new CTextFormProps() }, 'a', true],
  ['a comb with an empty cell', { form, textForm: comb }, 'ab', false],
  ['a full comb', { form, textForm: comb }, 'abc', true],
  ["a text that isn't in the list", { form, dropDownList: list }, 'Blue', false],
  ['an item of the list', { form, dropDownList: list }, 'Red', true],
  ['any text of a combo box', { form, comboBox: list }, 'Blue', true],
  ['a date', { form, date: new CContentControlDate() }, '1 May', true],
  ['a picture', { form, isPicture: true }, '', true],
  ['a box that is not checked', { form, ...box(false) }, '☐', false],
  ['a checked box', { form, ...box(true) }, '☒', true],
  ['a radio button beside the checked one', { form, ...box(false, 'one') }, '○', true],
  ['one of a group without a checked one', { form, ...box(false, 'two') }, '○', false],
])('tells whether a form is filled in: %s', (_, settings, text, isFilled) => {
  const document = textDocument('|')
  // This button belongs to group 'one', so an unchecked button of that group passes, while group
  // 'two' has no checked button and fails.
  addControl(document, { form, ...box(true, 'one') }, '◉')
  expect(isFormFilled(addControl(document, settings, text), [document])).toBe(isFilled)
})
