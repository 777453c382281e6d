/*
 * Runs short scripts that create and change conditional formats in a small sheet, then checks what
 * a script returns, which messages it reports and which cells end up bold. A case passes through a
 * fresh workbook, the script engine and the resolved cell formats, so bold text stands for "the
 * rule matches here". Afterwards the resulting rules are added again without their search text,
 * and the same cells must still be bold. That second pass ties the text of a rule to the formula
 * that is kept beside it.
 */
import { beforeAll, expect, test } from 'vitest'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { addCondFormatRule } from '../model/conditional/cond-format-list'
import { resolveCellFormat } from '../model/formatting-layers/layers'
import { runInSheet } from './scripts.test-model'

// Returns the engine's result instead of dropping it, because Vitest waits for a promise that a
// hook returns before it starts the tests.
beforeAll(() => realScriptEngine())

/**
 * A string is a row, and "|" separates its cells, so A1:A4 holds 1 to 4 and B1:B4 holds texts. The
 * quotes in B1 and B3 exercise the escaping in formulas. Values within a column differ, so a rule
 * for unique values matches the whole column.
 */
const sheets = { Marks: ['1|say "hi"', '2|hi', '3|"hi" he said', '4|no'] }

/** Returns the addresses of the bold cells in A1:B4. */
function boldCells({ sheet }: TestScreens): string {
  const cells: string[] = []
  sheet.prepareFormatting()
  // Goes down column A before column B. Expected lists need the same order, such as "A3 A4 B1".
  for (const column of [0, 1]) {
    for (const row of [0, 1, 2, 3]) {
      // Reads the resolved format rather than the cell's own, so that bold from a matching rule
      // counts. A cell without a resolved format counts as not bold.
      const { font } = resolveCellFormat(sheet.formattingLayers, sheet, row, column) ?? {}
      if (font?.bold) cells.push('AB'.charAt(column) + (row + 1))
    }
  }
  return cells.join(' ')
}

/**
 * Without `bold`, no cell may be bold. A case that expects messages must therefore give `bold`
 * too, even if it is ''.
 */
type Case = readonly [code: string, expected: unknown, bold?: string, ...messages: string[]]
/**
 * Code of a case is appended to this text and runs as one script, so it can use `rules` and
 * `rule`.
 */
const add =
  'const rules = at("A1:A4").GetFormatConditions(), rule = rules.AddUniqueValues(); rule.GetFont().SetBold(true);'
const text =
  'const rules = at("B1:B4").GetFormatConditions(), rule = rules.AddUniqueValues(); rule.GetFont().SetBold(true);'

// `test.for` passes a tuple as one argument, which lets the callback give `bold` a default and
// collect the messages. As an example of a result, `=A1>2` on A2:A4,B1 is counted from the corner
// A1, so a cell tests itself: 2 fails, 3 and 4 pass, and B1 passes because texts compare as
// greater than numbers.
test.for<Case>([
  [
    `${add} [rules.GetCount(), rules.GetItem(1) === rule, rules.GetItem(2), at("B1").GetFormatConditions().GetCount()]`,
    [1, true, null, 0],
    'A1 A2 A3 A4',
  ],
  [
    `${add} rule.Modify("xlCellValue", "xlBetween", 2, at("A3")); [rule.GetType(), rule.GetOperator()]`,
    ['xlCellValue', 'xlBetween'],
    'A2 A3',
  ],
  [
    `${add} rule.Modify("xlExpression", "none", "=A1>2"); rule.ModifyAppliesToRange(at("A2:A4,B1")); show([rule.GetAppliesTo()])`,
    ['A2:A4,B1'],
    'A3 A4 B1',
  ],
  [
    'const rules = at("A1:A2,A4").GetFormatConditions(); rules.AddTop10().GetFont().SetBold(true); rules.AddAboveAverage(); show([rules.GetItem(1).GetAppliesTo()])',
    ['A1:A2,A4'],
    'A1 A2 A4',
  ],
  [
    `${text} rule.Modify("xlTextString", "xlContains"); rule.SetText('"hi"'); [rule.GetType(), rule.GetOperator(), rule.GetTextOperator(), rule.GetDateOperator()]`,
    ['xlTextString', 'xlContains', 'xlContains', null],
    'B1 B3',
  ],
  [
    `${text} rule.Modify("xlTextString", "xlNotContains"); rule.SetText('"'); [rule.GetOperator(), rule.GetTextOperator()]`,
    ['xlNotContains', 'xlDoesNotContain'],
    'B2 B4',
  ],
  [`${text} rule.Modify("xlTextString", "xlBeginsWith"); rule.SetText('"HI'); rule.GetType()`, 'xlTextString', 'B3'],
  [
    `${text} rule.Modify("xlTextString", "xlContains"); rule.SetText("hi"); rule.Modify(null, null, '=B1="no"'); rule.GetOperator()`,
    'xlContains',
    'B4',
  ],
  [
    `${text} rule.Modify("xlTextString", "xlEndsWith"); rule.SetText('hi"'); rule.ModifyAppliesToRange(at("B3:B4,B1:B2")); rule.GetAxisPosition()`,
    null,
    'B1',
  ],
  [
    `${add} [rule.GetTextOperator(), rule.GetOperator()]`,
    [undefined, ''],
    'A1 A2 A3 A4',
    'Type must be one of the text-based types: containsText, notContainsText, beginsWith, endsWith',
  ],
  [
    `${add} const font = rule.GetFont(); font.SetBold(false); font.SetSuperscript(true); [font.GetBold(), font.GetSuperscript(), font.GetSubscript(), font.GetColor()]`,
    [null, true, false, null],
  ],
  [
    `${add} rule.Modify("xlTimePeriod"); rule.SetDateOperator("xlNextWeek"); rule.SetDateOperator("xlNever"); rule.GetDateOperator()`,
    'xlNextWeek',
  ],
  [
    `${add} rule.Modify("xlDatabar"); [rule.GetAxisPosition(), rule.GetDirection(), at("A1").GetFormatConditions().AddDatabar().GetDirection()]`,
    ['xlDataBarAxisAutomatic', 'xlContext', 'xlContext'],
  ],
  [
    `${add} rule.Modify("xlIconSets"); [rule.SetPercentileValues(1), rule.SetPercentileValues(true), rule.GetIconCriterion(4), rule.GetIconCriterion(3).SetIcon("xl4CRV.4"), rules.AddTop10().SetPercentileValues(true)]`,
    [false, undefined, null, undefined, false],
  ],
  [
    `${add} rule.SetScopeType("xlDataFieldScope"); rule.SetBorders("Top", "Thin"); show([rule.GetAppliesTo()])`,
    ['1:1048576'],
    'A1 A2 A3 A4 B1 B2 B3 B4',
  ],
  [
    `${add} rule.Modify("xlExpression", null, "=A1>2"); [rule.Modify("xlExpression", null, "=B1>("), rule.GetType()]`,
    [null, 'xlExpression'],
    'A3 A4',
    'FormulaOperatorError',
  ],
  [
    'const rule = at("A1:A4").GetFormatConditions().AddTop10(); rule.GetFont().SetBold(true); rule.SetRank(3); rule.SetRank(0); rule.SetBottom(true); rule.SetPercent(1); rule.SetAbove(false); [rule.GetRank(), rule.GetBottom(), rule.GetPercent(), rule.GetAbove()]',
    [3, true, false, null],
    'A1 A2 A3',
  ],
  [
    'const rule = at("A1:A4").GetFormatConditions().AddAboveAverage(); rule.GetFont().SetBold(true); rule.SetAbove(false); rule.SetStandardDeviations(1); [rule.GetAbove(), rule.GetStandardDeviations(), rule.GetRank()]',
    [false, 1, null],
    'A1',
  ],
  [
    `const rule = at("A1:A4").GetFormatConditions().AddDatabar(); rule.SetColor(Api.CreateColor(255, 0, 0)); const least = rule.GetThreshold(1)
    least.SetValue(5); const before = least.GetValue(); least.SetType("xlConditionValueNumber"); least.SetValue(2); least.SetValue("=A1+("); least.SetType("nothing")
    rule.GetThreshold(2).SetType("xlConditionValueFormula"); rule.GetThreshold(2).SetValue(at("A3"));
    [rule.GetColor().GetRGB(), before, least.GetType(), least.GetValue(), rule.GetThreshold(2).GetValue(), rule.GetThreshold(3), rule.GetIconSet()]`,
    [0xff0000, null, 'xlConditionValueNumber', 2, 'Marks!$A$3', null, null],
    '',
    'FormulaOperatorError',
  ],
  [
    `const rule = at("A1:A4").GetFormatConditions().AddIconSetCondition(); const before = rule.GetIconSet(); rule.SetIconSet("xl5CRV"); rule.SetIconSet("xl5Rating"); const last = rule.GetIconCriterion(5)
    last.SetValue(90); [before, rule.GetIconSet(), last.GetType(), last.GetValue(), rule.GetIconCriterion(4).GetValue(), rule.GetIconCriterion(6), rule.GetColor()]`,
    ['xl3TrafficLights1', 'xl5CRV', 'xlConditionValuePercent', 90, 60, null, null],
  ],
])('a script for conditional formats has the expected result: %s', async ([code, expected, bold = '', ...messages]) => {
  const screens = await TestScreens.open(sheets)
  // Compares the complete list of messages, so a case that names none also fails if the script
  // reports something.
  expect(await runInSheet(screens, code)).toEqual({ value: expected, error: undefined, lines: messages })
  expect(boldCells(screens)).toBe(bold)
  // Other programs use the formula instead of the text.
  const { sheet } = screens
  // Clears the text on copies, so the sheet's own rules keep theirs. The result is a separate
  // array, which adding rules to the sheet doesn't change during the loop.
  const withoutText = sheet.conditionalFormats.map(rule => Object.assign(rule.copy(), { text: undefined }))
  sheet.workbook.history.runAction(0, () => {
    for (const rule of withoutText) addCondFormatRule(sheet, rule.share())
  })
  // For the text "hi" with its quotes, the SEARCH formula has to find B1 and B3 again.
  expect(boldCells(screens)).toBe(bold)
  screens.undoAll()
})
