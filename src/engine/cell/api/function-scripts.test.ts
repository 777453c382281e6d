/*
 * Runs scripts that add custom functions in the real script engine and checks what they return and
 * report, and what formulas in the sheet then show. The table covers single scripts, each in a new
 * workbook. The last test keeps one workbook over several runs to see which function survives a
 * failed one. Both remove their functions at the end, because the "Custom" group is shared by all
 * workbooks.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { FunctionGroups } from '../formula/function-registry'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { runInSheet } from './scripts.test-model'

beforeAll(() => realScriptEngine())

// With this clock only endless functions are interrupted, however slow the machine is.
beforeEach(() => {
  // Each reading adds 0.05, so a call passes its limit of 50 after about 1000 readings, whatever
  // the real time.
  let now = 0
  platform.elapsed = () => (now += 0.05)
})

const refusal = 'Invalid parameters type in JSDOC or options.'
const add = 'const functions = Api.GetCustomFunctions();'
const number = '{ type: "number" }'

/**
 * `expected` is the value of the script's last expression, and `messages` are the lines that it
 * reports.
 */
type Case = readonly [code: string, expected: unknown, ...messages: string[]]

// In the first case the second `Add` fails because the first one took the only description. In the
// third, SQUARES(3) gives the rows 0 0, 1 1 and 2 4, whose sum is 8, and `squares(2)` fills F1:G2.
// In the fourth, the interrupted call gives #N/A, the thrown error #VALUE!, and A1 stays 1 because
// functions can't change cells. In the last, only "Mine" is accepted, which leaves four wrong
// names, two wrong types and a number instead of a function: seven messages.
test.for<Case>([
  [
    `/** Adds.
      * @function
      * @param {number} one - first
      * @param {number} other
      * @returns {number} */
    function plus(one, other) { return one + other }
    [functions.Add(plus), functions.Add(plus), at("C1").GetValue(), at("C2").GetValue()]`,
    [undefined, null, 3, '#VALUE!'],
    refusal,
  ],
  [
    `/** @function ROWS.TEXT
      * @param {string[][]} rows
      * @param {any[]} all
      * @param {boolean} last
      * @return {string} */
    functions.Add((rows, all, last) => JSON.stringify([rows, all, last]))
    at("E1").SetValue("=ROWS.TEXT(A1:B2,A1:B2)"); at("E1").GetValue()`,
    '[[["1","a"],["2","b"]],[1,"a",2,"b"],null]',
  ],
  [
    `functions.Add(count => Array.from({ length: count }, (_, i) => [i, i * i]), { name: "Squares", params: [${number}], result: { type: "any" } })
    at("E1").SetValue("=SUM(SQUARES(3))"); at("F1").SetValue("=squares(2)"); at("E1:G2").GetValue()`,
    [
      [8, 0, 0],
      ['', 1, 1],
    ],
  ],
  [
    `functions.Add(() => { for (;;); }, { name: "endless" }); functions.Add(() => { throw 1 }, { name: "broken" }); functions.Add(() => at("A1").SetValue(9), { name: "writes" })
    at("E1:E3").SetValue([["=ENDLESS()"], ["=BROKEN()"], ["=WRITES()"]]); [at("E1:E3").GetValue(), at("A1").GetValue()]`,
    [[['#N/A'], ['#VALUE!'], [false]], 1],
  ],
  [
    `for (const name of ["Sum", "AB1", "a b", "", "Mine"]) functions.Add(() => 1, { name })
    functions.Add(() => 1, { name: "f", params: [{ type: "Number" }] }); functions.Add(() => 1, { name: "f", result: { type: "number?" } }); functions.Add(1, { name: "f" })`,
    null,
    ...Array.from({ length: 7 }, () => refusal),
  ],
])('a script that adds custom functions has the expected result: %s', async ([code, expected, ...messages]) => {
  const screens = await TestScreens.open({ Data: ['1|a|=PLUS(A1,A2)', '2|b|=PLUS(A1,B1)'] })
  const { workbook } = screens.editor
  expect(await runInSheet(screens, `${add} ${code}`)).toEqual({ value: expected, error: undefined, lines: messages })
  // Loops over a copy, so removing functions can't disturb the loop.
  for (const { name } of FunctionGroups.get('Custom')?.slice() ?? []) workbook.customFunctions.remove(name)
})

test('a custom function gives the same results as the built-in one, also after failed runs', async () => {
  const screens = await TestScreens.open({ Data: ['1|=PLUS(A1,5)|=SUM(A1,5)', '2|=PLUS(A1:A2)|=SUM(A1:A2)'] })
  // PLUS(A1,5) passes [1] and 5, which `flat` joins to 1 and 5. PLUS(A1:A2) passes [1, 2] and null
  // for the omitted number, which adds 0.
  const plus = (body: string) =>
    `${add} functions.Add((...all) => ${body}, { name: "plus", params: [{ type: "number[]" }, ${number}] })`
  await runInSheet(screens, plus('all.flat().reduce((sum, each) => sum + each, 0)'))
  const { sheet, editor } = screens
  const results = (): unknown => ['B1', 'C1', 'B2', 'C2'].map(cell => sheet.getRangeByAddress(cell)!.getValueText())
  expect(results()).toEqual(['6', '6', '3', '3'])
  sheet.getRangeByAddress('A1')!.setValueText('10')
  expect(results()).toEqual(['15', '15', '12', '12'])
  // This run replaces the function by one that returns 0 and then fails, so the earlier one must
  // come back. Otherwise B1 and B2 would show 0 instead of 25 and 22.
  const { error } = await runInSheet(screens, `${plus('0')}; throw new Error("no")`)
  sheet.getRangeByAddress('A1')!.setValueText('20')
  expect([error?.message, results()]).toEqual(['no', ['25', '25', '22', '22']])
  // Endless and ever larger, this run has to end with an error, and the function kept from the
  // first run must still work after it.
  const greedy = await runInSheet(screens, 'const all = []; for (;;) all.push("x".repeat(1e6) + all.length)')
  sheet.getRangeByAddress('A1')!.setValueText('30')
  expect([greedy.error !== undefined, results()]).toEqual([true, ['35', '35', '32', '32']])
  editor.workbook.customFunctions.remove('plus')
})
