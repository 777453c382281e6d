/*
 * Runs ten random scripts, one for each seed, against a small sheet and checks rules that hold
 * whatever the script did. The values that the script reads at its end must equal those that the
 * model gives for the same cells. The written workbook is compared before the script, after it,
 * after one undo and after a redo, so these steps must stay in this order.
 */
import { beforeAll, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { XlsyFileWriter } from '../../common/binary/xlsy/xlsy-file-writer'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { valueOfCell } from './script-values'
import { runInSheet } from './scripts.test-model'

beforeAll(() => realScriptEngine())

/** Calls for random scripts, in which `any` is a range and `n` is a small number. Some of the calls are refused. */
const calls = [
  'any.SetValue(n)',
  'any.SetValue([[n, "=A1+B2", "w" + n], [null, "=SUM(A1:C3)"]])',
  'any.SetValue("=A1&" + n + "*")',
  'any.SetValue("w" + n)',
  'any.GetCells(1, 1).SetValue("=A1:B2*" + n)',
  'any.GetCells(1, 1).SetValue("=C2+INDIRECT(\\"A" + (n + 1) + "\\")")',
  'any.SetValue()',
  'any.SetArrayFormula("=A1:B2+" + n)',
  'any.Delete(["up", "left"][n % 2])',
  'any.SetBorders(["Top", "Left", "DiagonalUp"][n % 3], "Thin", Api.CreateColor(n, 0, 0))',
  'any.Replace("w", "v" + n)',
  'any.GetCharacters(2, n % 3).Insert("x" + n)',
  'any.GetCharacters(n % 4, 2).GetFont().SetItalic(n % 2 > 0)',
  'any.GetFormatConditions().AddTop10().GetFont().SetSize(n + 1)',
  'any.GetFormatConditions().GetItem(n % 4)?.Modify("xlTextString", "xlEndsWith"); any.GetFormatConditions().GetItem(1)?.SetText("" + n)',
  'any.GetFormatConditions().GetItem(n % 3)?.ModifyAppliesToRange(any)',
  'any.GetFormatConditions().AddTop10().SetRank(n); any.GetFormatConditions().GetItem(n % 3)?.SetBottom(true)',
  'any.GetFormatConditions().AddIconSetCondition().SetIconSet(["xl4Arrows", "xl5CRV"][n % 2])',
  'any.GetFormatConditions().GetItem(n % 3)?.GetThreshold(2)?.SetType("xlConditionValueNumber")',
  'sheet.SetHyperlink(any.GetCells(1, 1).Address, "example.com/" + n)',
  'sheet.AddShape(null, "w" + n, "rect").SetPosition(n, 0, n, 0)',
  'sheet.AddChart(any.Address, false, "line", 2, n, n, n + 3, n + 3)?.SetLegendPosition("left")',
  'sheet.AddProtectedRange("r" + n, any.Address)',
]

/**
 * Builds 40 blocks, each with its own `any` and `n`, so the names don't clash. For row 1, column 2
 * and sizes 0 and 2, `any` is C2:E2. The order of the random draws matters: another order gives
 * other scripts for the same seeds.
 */
function scriptOf(random: Random): string {
  const steps = Array.from({ length: 40 }, () => {
    const [row, column, n] = [random.below(5), random.below(5), random.below(9)]
    const cells = `sheet.GetRange(sheet.GetCells(${row + 1}, ${column + 1}), sheet.GetCells(${row + 1 + random.below(3)}, ${column + 1 + random.below(3)}))`
    return `{ const any = ${cells}, n = ${n}; ${calls[random.below(calls.length)]} }`
  })
  // The last expression becomes the value of the script. Its 12 rows and 10 columns have to match
  // the loops that build `shown`.
  return `${steps.join('\n')}; at("A1:J12").GetValue()`
}

test.for([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])(
  'seed %i: getters return what the sheet shows, and the whole script is one undo step',
  async seed => {
    const screens = await TestScreens.open({ Data: ['1|2|word', '=A1+1|w3|5', 'wow|=B1*2|7'] })
    const { editor, sheet } = screens
    // Joined to a string, because two separate byte arrays are never equal with `===`.
    const bytes = (): string => new XlsyFileWriter(editor.workbook).write({ form: 'raw' }).join()
    const before = bytes()
    const { value, error } = await runInSheet(screens, scriptOf(new Random(seed)))
    // Refused calls may occur in the script, but they must not end it with an error.
    expect(error).toBeUndefined()
    const shown = Array.from({ length: 12 }, (_, row) =>
      Array.from({ length: 10 }, (_column, column) => sheet.visitCell(row, column, valueOfCell)),
    )
    expect(value).toEqual(shown)
    const after = bytes()
    editor.zyl_undo()
    expect(bytes() === before).toBe(true)
    // Nothing is left after a single undo, so all 40 steps were recorded as one.
    expect(editor.history.canUndo()).toBe(false)
    editor.zyl_redo()
    expect(bytes() === after).toBe(true)
  },
)
