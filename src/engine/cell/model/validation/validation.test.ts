/*
 * Tests validation from a typed rule to the answer for a typed value. Cases build a small workbook
 * from row strings, and many add rules through `ruled`, which uses the same `applyToSelection`
 * path as an edit by a user, so formulas are converted to their stored form on the way. The
 * results are then read back through the checking, listing and selection functions. Where a call
 * must leave no trace or be undone, `describeWorkbook` is compared before and after.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ValidationOperator } from '../../format/format-names'
import { CellRectangle } from '../cell-rectangle'
import { findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { setTypedText } from '../cells/cell-values'
import { renameWorksheet } from '../sheet-settings'
import { copyWorksheet, removeWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { checkMinMax, toInterfaceForm, toStoredForm } from './formula-texts'
import { inputMessageAt, listEntries, listValues } from './list-entries'
import { checkTypedValue } from './typed-value-check'
import { ValidationFormula } from './validation-formula'
import { applyToSelection, ruleForSelection, validationAt } from './validation-list'
import { ValidationErrorStyle, ValidationRule, ValidationType } from './validation-rule'

const { whole, decimal, list, date, time, textLength, custom } = ValidationType
const range = (text: string) => CellRectangle.fromA1(text)!
const formula = (text: string) => new ValidationFormula({ text })

/** Adds a validation rule to the cells. `texts` are its formulas as the user types them. */
function ruled(sheet: Worksheet, cells: string, settings: Partial<ValidationRule>, ...texts: string[]): void {
  // Missing texts leave `formula1` or `formula2` undefined, which the cases about incomplete rules
  // depend on.
  const [formula1, formula2] = texts.map(formula)
  // The settings come last so that a case can turn `showErrorMessage` off. Without that flag,
  // `checkTypedValue` accepts everything.
  const rule = new ValidationRule({ showErrorMessage: true, formula1, formula2, ...settings })
  applyToSelection(sheet, cells.split(' ').map(range), rule)
}

const { greaterThan, notBetween } = ValidationOperator

// Each row holds a name, the settings, the formulas as typed, and typed texts with whether A1
// accepts them. For example, the whole number limits are 1 and C1, which is 5, so 3 passes and 9
// fails. The text length of 12 is 2, which is not greater than 2. The custom formula counts cells
// equal to A1: A2 already holds 5, so 5 gives 2 and is refused, while 6 gives 1.
test.each<[string, Partial<ValidationRule>, string[], Record<string, boolean>]>([
  ['whole numbers', { type: whole }, ['1', '=C1'], { 3: true, 3.5: false, 9: false, x: false, '': false }],
  [
    'decimal numbers outside two limits',
    { type: decimal, operator: notBetween, allowBlank: true },
    ['1', '2'],
    { 1.5: false, 2.5: true, '': true },
  ],
  ['dates', { type: date, operator: greaterThan }, ['1/1/2020'], { '1/2/2020': true, '12/31/2019': false }],
  ['times', { type: time, operator: greaterThan }, ['12:00'], { '13:00': true, '11:00': false }],
  ['text length', { type: textLength, operator: greaterThan }, ['2'], { abc: true, 12: false, 123: true }],
  ['typed list entries', { type: list }, ['a, b,1'], { a: true, B: false, b: true, 1: true, c: false }],
  ['list entries in cells', { type: list }, ['=$D$1:$D$3'], { RED: true, 7: true, '7.0': true, blue: false }],
  ['list entries with spaces', { type: list }, ['a ,b'], { 'a ': true, a: true, c: false }],
  ['list entries that are numbers stored as text', { type: list }, ['=$D$1:$D$4'], { "'007": true, 7: true, 8: false }],
  [
    'list entries with more digits than are shown',
    { type: list },
    ['=$D$5:$D$6'],
    { '0.333333333333333': true, 0.3: true, 0.33: false },
  ],
  [
    'a list given by a formula',
    { type: list, allowBlank: true },
    ['=IF(TRUE,"a,1","b")'],
    { a: true, 1: true, b: false },
  ],
  ['a list of numbers', { type: list, allowBlank: true }, ['={1,2}'], { 1: true, 3: false }],
  ['a rule without its second limit', { type: whole }, ['1'], { 0: true, x: true }],
  ['a rule without a formula', { type: custom }, [], { x: true }],
  ['a limit that is an error', { type: whole, operator: greaterThan, allowBlank: true }, ['=1/0'], { 1: false }],
  [
    'an empty cell as limit, with blank cells allowed',
    { type: whole, operator: greaterThan, allowBlank: true },
    ['=$F$9'],
    { '-4': true },
  ],
  ['an empty cell as limit that counts as 0', { type: whole, operator: greaterThan }, ['=$F$9'], { '-4': false }],
  ['a custom formula', { type: custom }, ['=SUMPRODUCT((A$1:A$9=A1)*1)=1'], { 5: false, 6: true }],
  ['a rule without an error message', { type: whole, showErrorMessage: false }, ['1', '2'], { 9: true }],
])('checks typed values against %s', (_name, settings, texts, expected) => {
  // Each string is a row with cells separated by "|". A1 is empty, C1 is 5, A2 is 5, and D1:D6
  // hold the list entries. D6 calculates to slightly more than 0.3 in binary arithmetic, yet
  // typing 0.3 has to match it.
  const [sheet] = testWorkbook({ Data: ['||5|red', '5|||7', '|||Red', "|||'007", '|||=1/3', '|||=0.1+0.2'] }).sheets
  ruled(sheet!, 'A1:A9', settings, ...texts)
  const before = describeWorkbook(sheet!.workbook)
  const answers = Object.keys(expected).map(text => [text, checkTypedValue(sheet!, 0, 0, text) === 'yes'])
  expect(Object.fromEntries(answers)).toEqual(expected)
  // Custom rules are calculated with the typed value in A1 for a moment, so the check must not
  // leave that value behind.
  expect(describeWorkbook(sheet!.workbook)).toBe(before)
})

test('A formula that is removed to check a typed value is put back', () => {
  // The rule reads A1 through A2. Typing 7 makes A2 equal 7 only if the typed value takes the
  // place of the formula "=B1", which would give 2.
  const [sheet] = testWorkbook({ Data: ['=B1|2', '=A1'] }).sheets
  ruled(sheet!, 'A1', { type: custom }, '=A2=7')
  const before = describeWorkbook(sheet!.workbook)
  // Two checks run in a row, one accepted and one refused, so the formula has to be restored after
  // both outcomes.
  expect(['7', '8'].map(text => checkTypedValue(sheet!, 0, 0, text) === 'yes')).toEqual([true, false])
  expect(describeWorkbook(sheet!.workbook)).toBe(before)
})

test('A refused value is reported with the style and text of the rule', () => {
  const [sheet] = testWorkbook().sheets
  ruled(sheet!, 'A1', { type: whole, errorStyle: ValidationErrorStyle.warning, error: 'No!' }, '1', '2')
  expect(checkTypedValue(sheet!, 0, 0, '3')).toMatchObject({ style: 'warning', text: 'No!' })
})

test('A cell has an input message if its rule shows one and the sheet allows it', () => {
  const [sheet] = testWorkbook().sheets
  ruled(sheet!, 'A1', { type: whole, prompt: 'A number', showInputMessage: true }, '1', '2')
  ruled(sheet!, 'A2', { type: whole, prompt: 'A number', showInputMessage: false }, '1', '2')
  ruled(sheet!, 'A3', { type: whole, prompt: '', showInputMessage: true }, '1', '2')
  // Row 1 has its message turned off, row 2 has an empty prompt, and row 3 has no rule at all.
  expect([0, 1, 2, 3].map(row => inputMessageAt(sheet!, { row, column: 0 }))).toEqual([
    { title: '', text: 'A number' },
    undefined,
    undefined,
    undefined,
  ])
  sheet!.hidesInputMessages = true
  expect(inputMessageAt(sheet!, { row: 0, column: 0 })).toBeUndefined()
})

// Each row holds the type, the typed text and the stored formula. Stored formulas have no "=",
// texts are quoted with inner quotes doubled, and dates become serial numbers, where noon adds
// 0.5.
test.each<[keyof typeof ValidationType, string, string]>([
  ['list', '1', '"1"'],
  ['list', 'a,b', '"a,b"'],
  ['list', '=A1:A5', 'A1:A5'],
  ['whole', '=5', '5'],
  ['whole', 'x', '"x"'],
  ['whole', 'a"b', '"a""b"'],
  ['custom', '="a"&B1', '"a"&B1'],
  ['date', '5/17/2020', '43968'],
  ['date', '5/17/2020 12:00:00', '43968.5'],
  ['time', '12:00:00 PM', '0.5'],
  // Numbers that aren't a date or time stay as they are.
  ['time', '1.5', '1.5'],
  ['date', '0.5', '0.5'],
  ['date', '-3', '-3'],
])('in a rule for the type "%s", %s is stored as %s, and shown as it was typed', (type, typed, stored) => {
  const [sheet] = testWorkbook().sheets
  const rule = toStoredForm(new ValidationRule({ type: ValidationType[type], formula1: formula(typed) }), sheet!)
  expect(rule.formula1?.text).toBe(stored)
  const shown = toInterfaceForm(rule, sheet!)
  // What the user sees must be stored as the same formula again, otherwise opening and confirming
  // a rule would change it.
  expect(toStoredForm(shown, sheet!).formula1?.text).toBe(stored)
  // "=5" is left out because the stored 5 no longer tells that an equals sign was typed.
  if (typed !== '=5') expect(shown.formula1?.text).toBe(typed)
})

test('A minimum above the maximum is an error', () => {
  const limits = (type: ValidationType, ...texts: string[]) =>
    checkMinMax(new ValidationRule({ type, formula1: formula(texts[0]!), formula2: formula(texts[1]!) }))
  const { MinimumAboveMaximumError, No } = c_oZylError.ID
  // The formulas of a list are not limits, so 10 and 5 are no error there.
  expect([limits(whole, '10', '5'), limits(whole, '5', '10'), limits(list, '10', '5')]).toEqual([
    MinimumAboveMaximumError,
    No,
    No,
  ])
})

test('The user is asked whether to extend a rule that applies to only a part of the selection', () => {
  const [sheet] = testWorkbook().sheets
  // The rule covers A3:A4 of the later selection A3:A6, which makes it a partial match.
  ruled(sheet!, 'A1:A4', { type: whole, prompt: 'old' }, '=B1', '9')
  const cells = [range('A3:A6')]
  expect(ruleForSelection(sheet!, cells)).toBe(c_oZylError.ID.PartlyValidatedError)
  const extended = ruleForSelection(sheet!, cells, true)
  // References are relative to the first cell of the rule. Extending moves that cell from A1 to
  // A3, so "=B1" becomes "=B3".
  expect(extended).toMatchObject({ prompt: 'old', formula1: { text: '=B3' } })
  expect([false, null].map(choice => ruleForSelection(sheet!, cells, choice))).toMatchObject([
    { type: ValidationType.none, allowBlank: true },
    { type: ValidationType.none, showErrorMessage: true },
  ])
  const { history } = sheet!.workbook
  const before = describeWorkbook(sheet!.workbook)
  if (typeof extended === 'object') applyToSelection(sheet!, cells, extended)
  // Applying the extended rule cuts its cells out of the old one, which keeps A1:A2.
  expect(sheet!.validations.map(({ ranges }) => ranges?.map(one => one.toA1()).join())).toEqual(['A1:A2', 'A3:A6'])
  const again = ruleForSelection(sheet!, cells)
  const states = history.currentIndex
  if (typeof again === 'object') applyToSelection(sheet!, cells, again)
  // The cells now match a rule exactly and no setting differs, so applying it again must add
  // nothing to the history.
  expect(history.currentIndex).toBe(states)
  // One undo is enough because cutting the old rule and adding the new one are recorded as a
  // single action.
  history.undo()
  expect(describeWorkbook(sheet!.workbook)).toBe(before)
})

test('A list from cells offers each value once, as the cells show it', () => {
  const [sheet] = testWorkbook({ Data: ['||5|1/2/2020', '||5|x', "||'007|X"] }).sheets
  ruled(sheet!, 'A1:A2', { type: list }, '=$C$1:$D$3')
  // Cells are read row by row. The second 5 is dropped, but "x" and "X" both stay. A caption is
  // what the cell shows, while a value is what has to be typed to get the same content: the date
  // as its serial number, and the text 007 with an apostrophe.
  expect(listEntries(sheet!, { row: 0, column: 0 })).toEqual({
    captions: ['5', '1/2/2020', 'x', '007', 'X'],
    values: ['5', '43832', 'x', "'007", 'X'],
  })
  // Without `formula1`, the separately stored list is used. `listValues` trims the entries but
  // keeps duplicates, and the empty second array means that no cells supply them.
  const apart = new ValidationRule({ type: list, list: formula('"a, b,a"') })
  expect(listValues(sheet!, apart)).toEqual([['a', 'b', 'a'], []])
})

test('List entries that are typed into a rule are texts, except for numbers in the form that files use', () => {
  const [sheet] = testWorkbook().sheets
  // With a decimal comma, the entry 0.5 is still read as a number but shown as "0,5". The entries
  // "007" and "1.50" are not how a file writes a number, so they stay texts.
  setCurrentLocale(findLocaleByTag('de-DE')!)
  ruled(sheet!, 'A1', { type: list }, '1-2, 007,0.5 ,1.50,=A1,a')
  const { captions, values } = listEntries(sheet!, { row: 0, column: 0 })!
  expect(captions).toEqual(['1-2', '007', '0,5', '1.50', '=A1', 'a'])
  // Each offered value must pass the check and then give the intended content when typed. A
  // refused value would appear as false in the result.
  const chosen = values.map(typed => {
    const isAllowed = checkTypedValue(sheet!, 0, 0, typed) === 'yes'
    return isAllowed && sheet!.changeCell(0, 0, cell => (setTypedText(cell, typed), cell.number ?? cell.text))
  })
  expect(chosen).toEqual(['1-2', '007', 0.5, '1.50', '=A1', 'a'])
})

test('Rules of a copied sheet refer to the copy, and undo restores references to a removed sheet', () => {
  const { workbook } = testWorkbook({ Data: [], Other: [] }).sheets[0]!
  const [data, other] = workbook.sheets
  ruled(data!, 'A1', { type: custom }, '=Data!B1>Other!B1')
  copyWorksheet(workbook, data!)
  const text = (sheet: Worksheet | undefined) => validationAt(sheet!, { row: 0, column: 0 })?.formula1?.text
  // The reference to the rule's own sheet follows the copy, with quotes because of the new name's
  // space and parentheses. The reference to the other sheet stays.
  expect(text(workbook.sheets[2])).toMatch(/^'Data \(1\)'!B1>Other!B1$/)
  renameWorksheet(data!, 'New')
  expect(text(data)).toBe('New!B1>Other!B1')
  // Taken after the copy and the renaming, so that the single undo below has to revert just the
  // removal.
  const before = describeWorkbook(workbook)
  removeWorksheet(workbook, other!.index)
  expect(text(data)).toContain('#REF!')
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})
