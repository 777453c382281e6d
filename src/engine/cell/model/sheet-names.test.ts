/*
 * Checks which names are refused for a sheet and which name is generated when a number has to be
 * added. Every case builds its own workbook, so the cases don't depend on each other.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { makeUniqueSheetName, refuseSheetName } from './sheet-names'
import { testWorkbook } from './workbook.test-model'

const { SheetNameError, SheetNameInUseError } = c_oZylError.ID

// Apostrophes are refused at either end but allowed inside. "DATA" collides with the sheet "Data"
// because the lookup ignores case.
test.each([
  ['Budget', undefined],
  ["it's", undefined],
  ['x'.repeat(31), undefined],
  ['x'.repeat(32), SheetNameError],
  ['', SheetNameError],
  ['  ', SheetNameError],
  ["'quoted'", SheetNameError],
  ['a/b', SheetNameError],
  ['[1]', SheetNameError],
  ['DATA', SheetNameInUseError],
])('the error for the sheet name "%s" is %s', (name, error) => {
  expect(refuseSheetName(testWorkbook({ Data: [] }), name)).toBe(error)
})

const long = 'x'.repeat(31)

// The suffix " (1)" leaves 27 of 31 characters for the base. In the last case that cut would split
// the emoji's surrogate pair, so 26 remain. A two-digit number isn't recognized as a suffix, so
// "Data (12)" gets another one.
test.each([
  // Existing sheets, base name, in parentheses, expected name
  [['sheet1'], 'Sheet', false, 'Sheet2'],
  [['Data'], 'Data', true, 'Data (1)'],
  [['Data (1)', 'Data (2)'], 'Data (1)', true, 'Data (3)'],
  [[long], long, true, `${'x'.repeat(27)} (1)`],
  [[], 'Data (12)', true, 'Data (12) (1)'],
  [[], `${'x'.repeat(26)}😀`, true, `${'x'.repeat(26)} (1)`],
])(
  'in a workbook with the sheets %j, the free name for "%s" (number in parentheses: %s) is "%s"',
  (names, base, inParentheses, name) => {
    const workbook = testWorkbook(Object.fromEntries(names.map(other => [other, []])))
    expect(makeUniqueSheetName(workbook, base, { inParentheses })).toBe(name)
  },
)
