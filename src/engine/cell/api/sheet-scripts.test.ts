/*
 * Runs short scripts in the real script engine on small test workbooks and compares their results,
 * reported messages and effects on the undo history. A large table covers single calls of the cell
 * API, with a new workbook for each case. The tests after it need more preparation: another
 * language, merged and hidden cells, a clock that runs out, and writes to many cells at once.
 * Those last tests compare descriptions of the whole workbook, so that side effects outside the
 * written cells are noticed too.
 */
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { setRowsHidden } from '../model/lines/sheet-sizes'
import { describeWorkbook } from '../model/workbook.test-model'
import type { Range } from '../model/range/range'
import { mergeCells } from '../model/range/range-merge'
import { runInSheet } from './scripts.test-model'

/**
 * Each string is a row, with its cells separated by "|". The formulas give C1 = 2, C2 = 4 and C3 =
 * 6, and with 5 in B1 both C1 and C3 become 10. "Apple" in A1 and "apple" in D2 differ only in
 * case, which the searches rely on. Many expected results depend on these cells, so a change here
 * affects cases throughout the table.
 */
const sheets = {
  Fruit: ['Apple|1|=B1*2|abcd', 'Pear|2|=B2*2|apple', 'Plum|3|=SUM(B1:B3)', '', '=B1|=B2'],
  Other: ['x'],
}

beforeAll(() => realScriptEngine())
// Without this, the replaced clock of the time limit tests would stay in place for the tests that
// run after them.
afterEach(() => vi.restoreAllMocks())

/**
 * The messages are all the lines that the script reports, in order. A case without messages
 * therefore also checks that nothing was reported.
 */
type Case = readonly [code: string, expected: unknown, ...messages: string[]]

/**
 * The number of rows in a sheet, which is part of the message that `GetRows` reports for a wrong
 * row.
 */
const last = 1_048_576

// Positions count from 1, and a single number counts cells row by row through 16,384 columns. So
// `GetCells(16386)` has index 16385, which is row 1 and column 1 from 0, or B2. Fractions are cut
// off: 7.5 and 3.9 give C7. A search with a start cell begins after it, so "apple" after A1 is
// found in D2. Overlapping areas are deleted once: "A1:A3,A2:A4" removes four cells, and the 5
// from A5 moves up to A1.
test.for<Case>([
  // Cells
  [
    'show([sheet.GetCells(1, 1), sheet.GetCells(1048576, 16384), sheet.GetCells(16386), sheet.GetCells(null, 3)])',
    ['A1', 'XFD1048576', 'B2', 'C1'],
  ],
  [
    '[sheet.GetCells(0, 1), sheet.GetCells(0), sheet.GetCells(null, 0)]',
    [null, null, null],
    'Invalid paremert "row" or "col".',
    'Invalid paremert "row".',
    'Invalid paremert "col".',
  ],
  // A position that isn't a number is invalid, and must not be treated like a missing one.
  [
    'show([sheet.GetCells(NaN, NaN), sheet.GetCells("2"), sheet.GetCells(2.5), sheet.GetCells(7.5, 3.9), sheet.GetCells(null, Infinity)])',
    [null, null, 'B1', 'C7', null],
    'Invalid paremert "row" or "col".',
    'Invalid paremert "row" or "col".',
    'Invalid paremert "col".',
  ],
  [
    'const cells = at("B2:C4"); show([cells.GetCells(NaN, NaN), cells.GetCells(2, NaN), cells.GetCells(2.5), cells.GetCells(Infinity), Api.GetSheet(NaN), at("D1").GetCharacters(NaN)])',
    [null, null, 'C2', 'B1048576', null, null],
  ],
  [
    'show([sheet.GetRows("3:5"), sheet.GetRows(2), sheet.GetRows(), sheet.GetRows("0:5")])',
    ['3:5', '2:2', '1:1048576', null],
    `The nRow must be greater than 0 and less then ${last}`,
  ],
  [
    'show([at("C1:C3", "A2"), at(at("B2"), "D1"), at("A1, C2:D3"), at("nowhere"), at()])',
    ['A1:C3', 'B1:D2', 'A1,C2:D3', null, null],
    'Incorrect "Range1" or it is empty.',
    'Incorrect "Range1" or it is empty.',
  ],
  [
    'const other = Api.GetRange("Other!A1"); [other.GetValue(), other.GetWorksheet().GetName(), Api.GetSheet("other").GetIndex(), Api.GetSheets().length, Api.GetSheet(0) === sheet]',
    ['x', 'Other', 1, 2, true],
  ],
  [
    'show([at("B2:C4").GetCells(5), at("B2:C4").GetCells(9, 9), at("B2").GetCells(null, -5), at("A1,C3").GetCells()])',
    ['B4', 'J10', 'A2', 'A1'],
  ],
  [
    'show(["xlUp", "xlDown", "xlToRight", "xlToLeft", "up"].map(way => at("B4:C9").End(way)))',
    ['B3', 'B5', 'XFD4', 'A4', 'B4:C9'],
  ],
  [
    'show([at("A1").End("xlUp"), at("A9").End("xlUp"), at("D1").End("xlToLeft"), at("B1").End("xlDown"), at("B5").End("xlDown")])',
    ['A1', 'A5', 'C1', 'B2', 'B1048576'],
  ],

  // Values
  [
    'at("A1:C2").GetValue()',
    [
      ['Apple', 1, 2],
      ['Pear', 2, 4],
    ],
  ],
  ['at("B1").SetValue(5); [at("C1").GetValue(), at("C3").GetValue(), at("E9").GetValue()]', [10, 10, '']],
  [
    'at("E1:F3").SetValue([[1, "2", true], [null, "=E1*2"], "text"]); at("E1:F3").GetValue()',
    [
      [1, 2],
      ['', 2],
      ['text', ''],
    ],
  ],
  [
    'at("E1,F2:F3").SetValue("hi"); at("E1").SetValue("=1/0"); at("E1:F3").GetValue()',
    [
      ['#DIV/0!', ''],
      ['', 'hi'],
      ['', 'hi'],
    ],
  ],
  [
    '[at("E1").SetValue("=1+"), at("E1").GetValue(), at("E:E").GetValue().length, at("1:1048576").SetValue(1)]',
    [false, '', 5, false],
    'FormulaOperatorError',
    'This range has too many cells.',
  ],
  [
    '[at("E1:E2").SetArrayFormula("=B1:B2*10"), at("E1:E2").GetValue(), at("E1:E2").GetArrayFormula(), at("E1").SetValue(1)]',
    [true, [[10], [20]], '=B1:B2*10', false],
    'This range is protected.',
  ],
  [
    '[at("E1").SetArrayFormula("=1+"), at("E1:F1").SetArrayFormula(7), at("E1:F1").GetArrayFormula(), at("A1:A2").GetArrayFormula(), at("C1").GetArrayFormula(), at("E1:E2").GetArrayFormula()]',
    [false, true, '7', null, '=B1*2', null],
    'FormulaOperatorError',
  ],

  // Texts
  [
    'show([at("A1:D3").Find("apple"), at("A1:D3").Find("apple", at("A1")), at("A1:D3").Find({ What: "apple", MatchCase: true }), at("A1:D3").Find("app", null, null, "xlWhole"), at("A1:D3").Find("4"), at("A1:D3").Find("B2", null, "xlFormulas"), at("A1").Find("pear")])',
    ['A1', 'D2', 'D2', null, 'C2', 'C2', null],
  ],
  [
    'const all = at("A1:C3"); all.Find("p"); show([all.FindNext(at("A1")), all.FindNext(at("A3")), all.FindPrevious(at("A2")), all.FindPrevious(at("A1")), all.FindNext()])',
    ['A2', 'A1', 'A1', 'A3', 'A1'],
  ],
  [
    'const all = at("B1:C3"); all.Find({ What: "2", SearchOrder: "xlByColumns" }); show([all.FindNext(at("B2")), all.FindNext(at("C1")), all.FindPrevious(at("B2"))])',
    ['C1', 'B2', 'C1'],
  ],
  ['at("A1").FindNext()', null, 'You should use "Find" method before this.'],
  [
    'at("A1:D3").Replace({ What: "p", Replacement: "b" }); at("A1:D3").GetValue().map(([a, , , d]) => a + d)',
    ['Abbleabcd', 'bearabble', 'blum'],
  ],
  [
    'at("A1:D3").Replace("p", "b", null, "xlByRows", "xlNext", true, false); at("B1:B3").Replace("B", "C"); [at("A1").GetValue(), at("D2").GetValue(), at("A1").Replace("A"), at("A1").Replace(1, 2)]',
    ['Abble', 'apple', null, undefined],
    'Invalid type of parametr "What" or "Replacement".',
  ],
  ['at("C1:C2").Replace("*2", "*3"); at("C1:C2").GetValue()', [[3], [6]]],
  // Several areas
  [
    'const parts = at("A1:A3,D1:D3,D2"); const found = [parts.Find("apple"), parts.FindNext(at("A1")), parts.FindNext(at("D2")), parts.FindPrevious(at("A1")), parts.FindPrevious(at("D2"))]; parts.Replace("apple", "Z"); [...show(found), at("A1").GetValue(), at("D2").GetValue()]',
    ['A1', 'D2', 'A1', 'D2', 'A1', 'Z', 'Z'],
  ],

  // Characters
  [
    'const text = (start, length) => at("D1").GetCharacters(start, length); text(2, 2).Delete(); text(5).Insert("!"); text(2, 1).Insert("𝒳Y"); text(3, 1).Delete(); at("D1").GetValue()',
    'a𝒳!',
  ],
  [
    'const font = (start, length) => at("D1").GetCharacters(start, length).GetFont(); font(1, 2).SetBold(true); [font(1, 2).GetBold(), font(1, 3).GetBold(), font(3).GetBold(), font(9).GetBold(), font().GetSize()]',
    [true, null, null, null, 11],
  ],
  [
    'const font = at("D1").GetCharacters(2, 1).GetFont(); font.SetSize(410); font.SetSize(409); font.SetColor("red"); font.SetColor(Api.CreateColor(300, 0, -2)); font.SetName("Arial"); font.SetSuperscript(true); font.SetBold(1); [font.GetSize(), font.GetColor().GetRGB(), font.GetName(), font.GetSuperscript(), font.GetSubscript()]',
    [409, 0xff0000, 'Arial', true, null],
    'Invalid type of parametr "Size".',
    'Invalid type of parametr "Color".',
    'Invalid type of parametr "isBold".',
  ],
  [
    'at("B1").GetCharacters().Delete(); at("E1").GetCharacters().Insert("12"); at("E1").GetCharacters(1, 1).Delete(); at("E1").GetCharacters(1).GetFont().SetBold(true); [at("B1").GetValue(), at("E1").GetValue()]',
    [1, '2'],
    'Parts of numbers and formulas cannot be changed.',
  ],
  [
    'const text = (...span) => at("D1").GetCharacters(...span); text(2, 2).Insert(5); text(9).Insert(null); text(1.5, 1.5).Delete(); at("D1").GetValue()',
    '5d',
  ],
  // Numbers and formulas have one font.
  [
    'at("B1").SetValue(12); const font = (cell, ...span) => at(cell).GetCharacters(...span).GetFont(); font("B1").SetBold(true); font("C1", 1, 2).SetItalic(true); font("C1", 1, 1).SetSize(20); [font("B1").GetBold(), font("C1").GetItalic(), font("C1").GetSize(), at("C1").GetValue()]',
    [true, true, 11, 24],
    'Parts of numbers and formulas cannot be changed.',
  ],
  [
    'at("E1").SetValue("x".repeat(40000)); at("E1").GetCharacters(99999).Insert("y"); at("E1").GetValue().length',
    32_767,
    'Max symbols in one cell.',
  ],

  // Structure and appearance
  [
    'at("A1,A3").Delete("LEFT"); sheet.GetRows(2).Delete(); at("A1:B2").GetValue()',
    [
      [1, 2],
      [3, 6],
    ],
  ],
  // Adjacent areas and overlapping areas
  [
    'at("A1:C3").SetValue([[1, 2, 3], [4, 5, 6], [7, 8, 9]]); at("B1:B3,A2").Delete("left"); at("A1:A3").GetValue()',
    [[1], [6], [7]],
  ],
  ['at("A1:A5").SetValue([[1], [2], [3], [4], [5]]); at("A1:A3,A2:A4").Delete("up"); at("A1").GetValue()', 5],
  [
    'at("A1:C1").Delete(); at("A1:A2").Delete(); at("A1:B2").GetValue()',
    [
      [2, 4],
      [3, 5],
    ],
  ],
  [
    'at("A1:B1").SetBorders("Bottom", "Thick", Api.CreateColor(255, 0, 0)); at("A1").SetBorders("nowhere", "Thin")',
    undefined,
  ],
  [
    '[sheet.SetHyperlink("A1"), sheet.SetHyperlink("A1:A2", "x"), sheet.SetHyperlink("A1", "javascript:x"), sheet.SetHyperlink("A1", "x", "No!A1"), sheet.SetHyperlink("A9", "example.com", "", "", "tip"), sheet.SetHyperlink("A8", "Section.two", "Other!B2"), at("A8:A9").GetValue()]',
    [false, undefined, false, false, undefined, undefined, [['Other!B2'], ['http://example.com']]],
    'Incorrect required parameters',
    'Incorrect "sAddress".',
    'Invalid "subAddress".',
  ],
  ['sheet.SetHyperlink("A1", "https://example.com/" + "x".repeat(3000))', false, 'Incorrect "sAddress".'],

  // Protected ranges
  [
    'const range = sheet.AddProtectedRange("Mine", "A1:B2"); [range !== null, range.AddUser("u", "Ann", "CanView") !== null, range.AddUser(" ", "Bob"), sheet.AddProtectedRange(" ", "A1"), sheet.AddProtectedRange("Other", "nowhere")]',
    [true, true, null, null, null],
    'The title or dataRange is invalid',
    'Protected range cannot be added.',
  ],
])('a script for cells has the expected result: %s', async ([code, expected, ...messages]) => {
  // Every case gets its own workbook, so cases can change cells freely and don't depend on their
  // order.
  const screens = await TestScreens.open(sheets)
  expect(await runInSheet(screens, code)).toEqual({ value: expected, error: undefined, lines: messages })
  // A refused call shows up in the lines of the script, and must not cause an error in the editor
  // as well.
  expect(screens.errors).toEqual([])
  // A script that only reads leaves no step to undo, and one that makes changes leaves one,
  // however many calls it has.
  expect(screens.undoAll()).toBeLessThan(2)
})

test('a number is found as cells show it in the current language', async () => {
  const screens = await TestScreens.open({ Data: ['10.5|0.5'] })
  // Numbers now have a decimal comma, so the cells show 10,5 and 0,5. The number 0.5 in the script
  // has to be turned into the same form before it is compared.
  screens.editor.zyl_setLocale('de-DE')
  // Registered before the script runs, so the language is also set back if the expectation below
  // fails.
  onTestFinished(() => screens.editor.zyl_setLocale('en'))
  // "xlWhole" matters here: 10,5 contains 0,5, so a search for a part of the text would stop at
  // A1.
  const { value } = await runInSheet(screens, 'show([at("A1:B1").Find(0.5, null, null, "xlWhole")])')
  expect(value).toEqual(['B1'])
})

test('values are written to the first cell of a merged area and to hidden rows', async () => {
  const screens = await TestScreens.open({ Data: ['1|2|3', '4|5|6', '7|8|9'] })
  const { sheet, editor } = screens
  // The preparation is kept out of the undo history, because it isn't part of what the script
  // does.
  editor.workbook.history.withoutRecording(() => {
    mergeCells(sheet.getRangeByAddress('A1:B1')!)
    setRowsHidden(sheet, true, 1, 1)
  })
  const code = 'at("A1:C2").SetValue("x"); at("A3:B3").SetValue([[1, 2]]); at("B1").SetValue(5); at("A1:C3").GetValue()'
  const { value } = await runInSheet(screens, `${code}`)
  // In the merged area A1:B1 only A1 takes the "x". B1 stays empty, even after the script writes 5
  // to it directly. The second row is hidden but still gets its values, and C3 keeps its 9 because
  // the last write covers only A3:B3.
  expect(value).toEqual([
    ['x', '', 'x'],
    ['x', 'x', 'x'],
    [1, 2, 9],
  ])
  // An array formula for the merged area isn't found in its covered cell either, so B1 returns an
  // empty text.
  expect((await runInSheet(screens, 'at("A1:B1").SetArrayFormula("=C3"); at("B1").GetArrayFormula()')).value).toBe('')
})

// In each case a single call does the long work, either in its own loop or in the recalculation
// that it causes. The time limit therefore has to take effect inside a call, and not just between
// two statements of the script.
test.each([
  ['a call that fills many cells', 'at("K:K").SetValue("x")'],
  ['a call with a list of formulas', 'at("K1:K200").SetValue(Array(200).fill(["=ROW()"]))'],
  ['the recalculation of many formulas', 'at("K1:K20000").SetValue("=ROW()")'],
  ['a call that gives borders to many cells', 'at("A1:D20000").SetBorders("InsideHorizontal", "Thin")'],
])('%s stops when its script runs out of time, and is undone', async (_, code) => {
  const screens = await TestScreens.open(sheets)
  const before = describeWorkbook(screens.editor.workbook)
  // The time depends only on how often the clock is read. The limit is reached after the same
  // number of reads on a fast and a slow computer, and the test doesn't have to wait for it.
  let time = 0
  // Each look at the clock takes a tenth of a second.
  vi.spyOn(platform, 'elapsed').mockImplementation(() => (time += 100))
  // The write to B1 is complete before the long call starts. It has to be undone too, which shows
  // that the whole script is taken back and not only the interrupted call.
  const { error } = await runInSheet(screens, `at("B1").SetValue(7); ${code}`)
  expect(error?.wasInterrupted).toBe(true)
  expect(describeWorkbook(screens.editor.workbook)).toBe(before)
})

type CellsAt = (address: string) => Range

// The values are pieces of script code, so `5` writes a number and `"3"` writes a text that looks
// like one. The first eight are written to empty cells. The other cases write "7" over cells that
// `prepare` made special. Those special cells lie in the first 20 rows of the written range or
// cross it as a whole row or column.
test.for<readonly [value: string, where: string, prepare?: (at: CellsAt) => void]>([
  ...['"x"', '5', 'true', '"3"', '"50%"', '"\'007"', '"=B1*2"', '"#N/A"'].map(value => [value, 'empty cells'] as const),
  ['"7"', 'a row of text cells', at => at('5:5').setNumberFormat('@')],
  ['"7"', 'a column of text cells', at => at('L:L').setNumberFormat('@')],
  ['"7"', 'a few text cells', at => at('K9:K20').setNumberFormat('@')],
  ['"7"', 'a formula', at => at('K7').setValueText('=B1')],
  ['"7"', 'merged cells', at => mergeCells(at('K3:L4'))],
])(
  'writing %s to 2,000 cells at once, among them %s, has the same result as writing it in several parts',
  async ([value, , prepare]) => {
    // K1:L1000 has 2,000 cells, and the parts have 800, 800 and 400. The parts begin at different
    // rows, so "=B1*2" gives equal results only if the formula isn't shifted along the range: K401
    // has to refer to B1 in both workbooks.
    const [states, expected] = await Promise.all(
      [['K1:L1000'], ['K1:L400', 'K401:L800', 'K801:L1000']].map(async parts => {
        const screens = await TestScreens.open(sheets)
        const { workbook } = screens.editor
        // Removes "#" with the digits after it, so that two workbooks don't count as different
        // because of these numbers alone. An error value such as "#N/A" stays, as it has no digit
        // after the "#".
        const describe = () => describeWorkbook(workbook).replaceAll(/#\d+/g, '')
        workbook.history.withoutRecording(() => prepare?.(address => screens.sheet.getRangeByAddress(address)!))
        // Taken after the preparation, so this is the state that an undo has to bring back. The
        // list ends up with five states: before, after, undone, redone and undone again.
        const found = [describe()]
        const { error } = await runInSheet(screens, parts.map(part => `at("${part}").SetValue(${value})`).join('; '))
        expect(error).toBeUndefined()
        found.push(describe())
        // One undo is enough for the three writes as well, because they belong to one script. The
        // second undo shows that a redo leaves a step that can be undone again.
        for (const direction of ['undo', 'redo', 'undo'] as const) {
          workbook.history[direction]()
          found.push(describe())
        }
        return found
      }),
    )
    // Compares all five states, so writing at once and in parts must also agree after each undo
    // and redo.
    expect(states).toEqual(expected)
    // Equal lists alone could both be wrong in the same way. This checks that the undo gives the
    // state before the script and the redo the state after it.
    expect([states![2], states![3]]).toEqual([states![0], states![1]])
  },
)
