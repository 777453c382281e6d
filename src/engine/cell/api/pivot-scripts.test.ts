/*
 * Runs scripts against a pivot table made from a small sheet of sales, and checks the value, the
 * messages and the cells that result. Each case gets a new workbook, in which the editor first
 * creates the table at G4. The script then runs after a shared beginning that finds the table and
 * defines helpers. Undoing everything has to take two steps, so all changes of a script together
 * form one.
 */
import { beforeAll, expect, test } from 'vitest'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import '../editor/commands/pivot-commands'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { sales } from '../pivot/pivot.test-model'
import { runInSheet } from './scripts.test-model'

beforeAll(() => realScriptEngine())

/**
 * `rows` are the expected texts of G4:L14, with the cells of a row separated by "|". Messages are
 * expected in the order in which the script causes them.
 */
type Case = readonly [code: string, expected: unknown, rows: readonly string[], ...messages: string[]]

const noField = 'There is no field with such an identifier.'
/**
 * Differs from `noField` in where it arises. In the first case, `AddFields` reports `noField` for
 * "Colour", and `GetDataFields(0)` then reports this one.
 */
const unknownField = 'A field with such an identifier does not exist.'
const samePosition = 'Invalid position (out of range or the same).'
/**
 * Put before the code of each case, after `table` is declared. The final semicolon separates it
 * from that code.
 */
const names = 'const names = list => list.map(each => each.GetName()), field = name => table.GetPivotFields(name);'
/**
 * Common start of most cases, with regions as rows and the sum of sales as values. It needs
 * `field` from `names`, and declares `sales`, so the code after it can't declare that name again.
 */
const byRegion =
  'table.AddFields({ rows: "Region" }); field("Sales").Move("Values"); const [sales] = table.GetDataFields();'
const totals = ['Row Labels|Sum of Sales', 'East|40', 'North|40', 'South|20', 'Grand Total|100']

// Some results can be worked out from the four sales, which are 40 in the East, 10 and 30 in the
// North and 20 in the South. StdDevP is 10 for the North, whose mean is 20, and the root of 500 /
// 4, about 11.18, for all. "Not between 15 and 30.5" drops the South with its 20. Changing to
// "Max" and back to "Sum" works only if the data field object follows its own change of name.
test.for<Case>([
  [
    'table.AddFields({ rows: "Region", columns: [2, "Colour"] }); table.GetDataFields(0); [table.GetName(), names(table.GetPivotFields()), table.GetTableRange().Address]',
    ['PivotTable1', ['Region', 'Product', 'Day', 'Sales'], 'G4:J9'],
    ['|Column Labels', 'Row Labels|Bread|Milk|Grand Total', 'East', 'North', 'South', 'Grand Total'],
    noField,
    unknownField,
  ],
  [
    `${byRegion} table.AddFields({ pages: 2, add: true }); [names(table.GetDataFields()), sales.GetPosition(), sales.GetFunction(), field("Sum of Sales").GetName(), table.GetDataFields(1).GetName(), table.GetTableRange().Address]`,
    [['Sum of Sales'], 1, 'Sum', 'Sum of Sales', 'Sum of Sales', 'G2:H8'],
    totals,
  ],
  [
    `${byRegion} field("Sales").SetOrientation("Values"); table.GetDataFields(2).SetFunction("StdDevP"); table.GetDataFields(2).SetFunction("Most"); const [, second] = table.GetDataFields(); second.Move("Up"); second.Move("Begin"); [names(table.GetDataFields()), second.GetFunction()]`,
    [['StdDevp of Sales', 'Sum of Sales'], 'StdDevP'],
    [
      'Row Labels|StdDevp of Sales|Sum of Sales',
      'East|0|40',
      'North|10|40',
      'South|0|20',
      'Grand Total|11.1803398874989|100',
    ],
    'Invalid function type.',
    samePosition,
  ],
  [
    `${byRegion} sales.SetFunction("Max"); sales.SetFunction("Sum"); [sales.GetName(), sales.GetFunction()]`,
    ['Sum of Sales', 'Sum'],
    totals,
  ],
  [
    `${byRegion} const region = field("Region"); region.Move("Up"); region.Move("Sideways"); region.SetOrientation("Rows"); region.SetOrientation("Everywhere"); region.SetPosition("1"); field("Day").Move("Down"); field("Product").Move("Rows", 1); [region.GetPosition(), field("Product").GetPosition()]`,
    [2, 1],
    [
      'Row Labels|Sum of Sales',
      'Bread|30',
      'North|10',
      'South|20',
      'Milk|70',
      'East|40',
      'North|30',
      'Grand Total|100',
    ],
    samePosition,
    'Bad move type.',
    'The field already has that orientation.',
    'Invalid "type" value.',
    'Invalid type of "position".',
    'Field is hidden.',
  ],
  [
    `${byRegion} const region = field("Region"); region.AutoSort("ascending", ""); region.AutoSort(1); region.AutoSort("xlDescending"); region.AutoSort("xlAscending", "Sum of Sales"); region.Remove(); region.GetPosition() === undefined`,
    true,
    ['Sum of Sales', '100'],
    'Invalid sort order. Use "xlAscending", "xlDescending", or "xlManual".',
    'Invalid type for "order" parameter. Expected string.',
    'Invalid type for "field" parameter. Expected string.',
    'The field is hidden.\nIf you need to get the position of the data field then use ApiPivotDataField.GetPosition.\nSee ApiPivotTable.GetDataFields or ApiPivotTable.GetPivotFields with dataField identifier to get ApiPivotDataField object',
  ],
  [
    `${byRegion} const region = field("Region"); region.AutoSort("xlAscending", "Sum of Sales"); [region.AddLabelFilter("xlCaptionContains", "th"), region.AddLabelFilter("xlCaptionBetween", "A"), region.AddLabelFilter("xlOther", 1), region.AddLabelFilter("xlCaptionEqual")]`,
    [true, false, false, false],
    ['Row Labels|Sum of Sales', 'South|20', 'North|40', 'Grand Total|60'],
    'Filter type "xlCaptionBetween" requires both value1 and value2 parameters.',
    'Label filter requires value1 parameter.',
  ],
  [
    `${byRegion} [field("Region").AddValueFilter("Sum of Sales", "xlValueNotBetween", 15, 30.5), field("Region").AddValueFilter("Other", "xlValueEqual", 1)]`,
    [true, false],
    ['Row Labels|Sum of Sales', 'East|40', 'North|40', 'Grand Total|80'],
  ],
  [
    `${byRegion} table.AddFields({ rows: ["Region", "Product"] }); const region = field("Region"); region.SetSubtotals(1); region.SetSubtotals({ Sum: 0 }); region.SetSubtotals({ Max: true, Count: 1 }); Object.entries(region.GetSubtotals()).filter(([, isOn]) => isOn)`,
    [
      ['Count', true],
      ['Max', true],
    ],
    [
      'Row Labels|Sum of Sales',
      'East',
      'Milk|40',
      'East Count|1',
      'East Max|40',
      'North',
      'Bread|10',
      'Milk|30',
      'North Count|2',
      'North Max|30',
      'South',
    ],
    'Invalid type of "subtotals".',
  ],
  [
    `${byRegion} at("G9").SetValue("mine"); table.AddFields({ rows: ["Region", "Product"] }); [at("G9").GetValue(), at("G6").SetValue("x")]`,
    ['mine', false],
    [...totals, 'mine'],
    'The pivot table would replace other cells.',
    'This range is protected.',
  ],
])('a script that changes a pivot table has the expected result: %s', async ([code, expected, rows, ...messages]) => {
  const screens = await TestScreens.open({ Sales: [...sales] })
  // The new table begins at the selected cell, so this has to come first. A page field is placed
  // above it, which is why one case expects the range to start at G2 while its rows still start at
  // G4.
  screens.select('G4')
  // The source is a heading row and four sales. If the command were absent, the optional call
  // would do nothing, and the script would find no table.
  screens.editor.zyl_addPivotTable?.('Sales!A1:D5')
  const run = await runInSheet(screens, `const [table] = sheet.GetPivotTables(); ${names} ${code}`)
  // Refused calls leave `error` undefined, as they report a message and let the script continue.
  expect(run).toEqual({ value: expected, error: undefined, lines: messages })
  // Reads eleven rows, so a longer table is cut off. The case with subtotals therefore ends at
  // "South", without its details or the grand total.
  expect(screens.rows('G4:L14')).toEqual(rows)
  // The first of the two actions has created the pivot table.
  expect(screens.undoAll()).toBe(2)
})
