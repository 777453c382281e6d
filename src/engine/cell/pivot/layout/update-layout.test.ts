/*
 * Checks the laid-out pivot table as text, where each line of the sheet joins its cells with `|`.
 * Tables name their fields by position: in the default data 0 is Region, 1 Product, 2 the year and
 * 3 Sales. An edit given to `PivotSheet` adjusts the draft, and later edits go through `change`,
 * after which the lines are read again. Except in the last test, the expected figures come from
 * the same default records, so they can be checked against each other, such as 40 + 45 + 27 = 112.
 */
import { expect, test } from 'vitest'
import type { PivotDraft } from '../pivot-draft'
import { toggleItem } from '../sheet/collapse-buttons'
import { applyDataFieldSettings } from '../table/data-fields'
import { BaseItem, DataFieldFunction, ShowDataAs } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'
import { applyPivotSettings } from '../table/pivot-settings'
import { PivotSheet, type TestTable } from './pivot-sheets.test-model'

type DraftEdit = (draft: PivotDraft) => void

/**
 * Without field indexes, the settings apply to all fields. Changed fields are copies in a new
 * array, so the field objects that the table had before stay as they were.
 */
const fieldsWith =
  (settings: Partial<PivotField>, ...fieldIndexes: readonly number[]): DraftEdit =>
  ({ table }) => {
    table.pivotFields = table.pivotFields!.map((field, index) =>
      fieldIndexes.length === 0 || fieldIndexes.includes(index) ? Object.assign(field.copy(), settings) : field,
    )
  }

const shown = (table: TestTable, edit: DraftEdit = () => {}): readonly string[] => {
  const sheet = new PivotSheet(table, undefined, edit)
  return sheet.lines
}

test('shows sums by rows and columns, with grand totals for both', () => {
  expect(shown({ rows: [0], columns: [2] })).toEqual([
    'Sum of Sales|Column Labels||',
    'Row Labels|2023|2024|Grand Total',
    'East||40|40',
    'North|40|5|45',
    'South|20|7|27',
    'Grand Total|60|52|112',
  ])
  // Without row and column fields, only the name of the data field and the grand total remain.
  expect(shown({})).toEqual(['Sum of Sales', '112'])
  expect(shown({ columns: [2] })).toEqual(['Sum of Sales|Column Labels||', '|2023|2024|Grand Total', 'Total|60|52|112'])
})

test('lays out several row fields in compact, outline and tabular form', () => {
  const table = { rows: [0, 1] }
  expect(shown(table)).toEqual([
    'Row Labels|Sum of Sales',
    'East|40',
    'Milk|40',
    'North|45',
    'Bread|15',
    'Milk|30',
    'South|27',
    'Bread|20',
    'Milk|7',
    'Grand Total|112',
  ])
  // Only Region changes its form here. With its subtotal below the items, the line of East itself
  // has no value, and 40 moves to "East Total".
  const outline: DraftEdit = draft => {
    draft.table.compact = false
    fieldsWith({ compact: false, subtotalTop: false }, 0)(draft)
  }
  expect(shown(table, outline).slice(0, 4)).toEqual([
    'Region|Product|Sum of Sales',
    'East||',
    '|Milk|40',
    'East Total||40',
  ])
  // In tabular form the first product shares the line of its region, so East has no line of its
  // own above Milk.
  const tabular: DraftEdit = draft => {
    draft.table.compact = false
    fieldsWith({ compact: false, outline: false })(draft)
  }
  expect(shown(table, tabular).slice(0, 6)).toEqual([
    'Region|Product|Sum of Sales',
    'East|Milk|40',
    'East Total||40',
    'North|Bread|15',
    '|Milk|30',
    'North Total||45',
  ])
})

test('several data fields form another level of labels', () => {
  expect(shown({ rows: [0], values: [3, 1] }).slice(0, 2)).toEqual([
    'Row Labels|Sum of Sales|Count of Product',
    'East|40|1',
  ])
  // The entry -2 marks the level of the data fields among the row fields. As the innermost level,
  // it gives each product one line per data field, and the subtotals and grand totals are repeated
  // in the same way.
  const onRows: DraftEdit = ({ table }) => {
    Object.assign(table, { rowFields: [0, 1, -2], colFields: undefined, dataOnRows: true })
  }
  expect(shown({ rows: [0, 1], values: [3, 1] }, onRows)).toEqual([
    'Row Labels|',
    'East|',
    'Milk|',
    'Sum of Sales|40',
    'Count of Product|1',
    'East Sum of Sales|40',
    'East Count of Product|1',
    'North|',
    'Bread|',
    'Sum of Sales|15',
    'Count of Product|2',
    'Milk|',
    'Sum of Sales|30',
    'Count of Product|1',
    'North Sum of Sales|45',
    'North Count of Product|3',
    'South|',
    'Bread|',
    'Sum of Sales|20',
    'Count of Product|1',
    'Milk|',
    'Sum of Sales|7',
    'Count of Product|1',
    'South Sum of Sales|27',
    'South Count of Product|2',
    'Total Sum of Sales|112',
    'Total Count of Product|6',
  ])
})

test('in tabular form the data fields have their own column of labels', () => {
  const tabular: DraftEdit = draft => {
    Object.assign(draft.table, { rowFields: [0, -2, 1], colFields: undefined, dataOnRows: true })
    applyPivotSettings(draft, { compact: false, outline: false }, () => undefined)
  }
  expect(shown({ rows: [0, 1], values: [3, 1] }, tabular).slice(0, 4)).toEqual([
    'Region|Values|Product|',
    'East|Sum of Sales|Milk|40',
    '|Count of Product|Milk|1',
    'East Sum of Sales|||40',
  ])
})

test('subtotals with several functions have their own lines, except for the last field', () => {
  // Product gets both functions too, yet no "Milk Sum" line is expected, because the innermost
  // field has no subtotals.
  const chosen = fieldsWith({ sumSubtotal: true, maxSubtotal: true })
  expect(shown({ rows: [0, 1] }, chosen).slice(0, 5)).toEqual([
    'Row Labels|Sum of Sales',
    'East|',
    'Milk|40',
    'East Sum|40',
    'East Max|40',
  ])
})

// The expected cells are East 2023, East 2024, North 2023, North 2024 and the total of North. East
// has no records in 2023, so its difference for 2024 is 40 - 0, while its percentage is empty for
// lack of a base. North gives 5 - 40 = -35 and 5 / 40 = 12.50%. Ranks compare the regions within a
// column: in 2024 they are 40, 7 and 5, so North is third. Product isn't on an axis, so a base
// field of 1 gives #N/A.
test.each<[keyof typeof ShowDataAs, Partial<Record<'baseField' | 'baseItem', number>>, string]>([
  ['difference', { baseField: 2, baseItem: 1_048_828 }, '|40||-35|'],
  ['difference', { baseField: 2, baseItem: 0 }, '|40||-35|'],
  ['percent', { baseField: 2, baseItem: 0 }, '100.00%||100.00%|12.50%|'],
  ['percentDiff', { baseField: 2, baseItem: 0 }, '|||-87.50%|'],
  ['runTotal', { baseField: 2 }, '0|40|40|45|'],
  ['percentOfRow', {}, '0.00%|100.00%|88.89%|11.11%|100.00%'],
  ['percentOfCol', {}, '0.00%|76.92%|66.67%|9.62%|40.18%'],
  ['rankDescending', { baseField: 0 }, '|1|1|3|1'],
  ['difference', { baseField: 1 }, '#N/A|#N/A|#N/A|#N/A|#N/A'],
])('shows values as %s with the settings %j', (mode, base, expected) => {
  const sheet = new PivotSheet({ rows: [0], columns: [2] }, undefined, ({ table }) => {
    const [field] = table.dataFields!
    table.dataFields = [Object.assign(field!.copy(), { showDataAs: ShowDataAs[mode], ...base })]
  })
  // Skips the two header lines, and drops the label of each remaining line.
  const [, , east, north] = sheet.lines.map(line => line.split('|').slice(1))
  expect([east![0], east![1], north![0], north![1], north![2]].join('|')).toBe(expected)
})

// South is the last region: the running total reaches 40 + 45 + 27 = 112, 27 is the lowest of
// three totals, and 27 - 45 = -18.
test.each<[keyof typeof ShowDataAs, string]>([
  ['runTotal', '112'],
  ['percentOfRunningTotal', '100.00%'],
  ['rankDescending', '3'],
  ['difference', '-18'],
])('collapsing items does not change the %s of other items', (mode, ofSouth) => {
  // These forms place the region totals differently or leave them out, so a comparison that relied
  // on visible subtotal lines would fail in one of them.
  for (const settings of [{ compact: false, outline: false }, { subtotalTop: false }, { defaultSubtotal: false }]) {
    const pivot = new PivotSheet({ rows: [0, 1] }, undefined, draft => {
      applyPivotSettings(draft, settings, () => undefined)
      const compared = { baseField: 0, baseItem: BaseItem.previous }
      applyDataFieldSettings(draft, 0, { showDataAs: ShowDataAs[mode], ...compared })
    })
    const before = pivot.lines
    pivot.change(draft => toggleItem(draft, 0, 0))
    // Collapsing East removes lines above North, so the comparison starts at North instead of at a
    // fixed index.
    const north = (lines: readonly string[]): readonly string[] =>
      lines.slice(lines.findIndex(line => line.startsWith('North')))
    expect(north(pivot.lines)).toEqual(north(before))
    pivot.change(draft => toggleItem(draft, 0, 2))
    // Once South is collapsed, its only line is the one before the grand total.
    expect(pivot.lines.at(-2)?.split('|').at(-1)).toBe(ofSouth)
  }
})

test('each function gives the expected result for numbers, texts, booleans, errors and blanks', () => {
  const data = ['Key|Value', 'a|2', 'a|4', 'a|text', 'a|', 'b|TRUE', 'c|#DIV/0!', 'd|']
  const functions = Object.values(DataFieldFunction)
  // Field 1 is added once per function, and the edit then gives each copy its own. The expected
  // columns therefore follow the order of the values in `DataFieldFunction`.
  const sheet = new PivotSheet({ rows: [0], values: functions.map(() => 1) }, data, ({ table }) => {
    table.dataFields = table.dataFields!.map((field, index) =>
      Object.assign(field.copy(), { subtotal: functions[index] }),
    )
  })
  // For "a", only 2 and 4 are numbers, but the text also counts in the third column. An error
  // passes through every function except the two counts, and a key with only blanks shows nothing,
  // not even a count of 0.
  expect(sheet.lines.slice(1, 5)).toEqual([
    'a|3|2|3|4|2|8|1.4142135623731|1|6|2|1',
    'b|#DIV/0!|0|1|0|0|0|#DIV/0!|#DIV/0!|0|#DIV/0!|#DIV/0!',
    'c|#DIV/0!|0|1|#DIV/0!|#DIV/0!|#DIV/0!|#DIV/0!|#DIV/0!|#DIV/0!|#DIV/0!|#DIV/0!',
    'd|||||||||||',
  ])
})
