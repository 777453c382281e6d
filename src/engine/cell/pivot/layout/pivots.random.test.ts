/*
 * Checks pivot tables made from random data against rules that must hold whatever table comes out.
 * Values are compared with worksheet formulas, with the records behind them or with the same lines
 * before collapsing, and whole workbooks are compared through undo and redo. One seeded `Random`
 * drives data, layout and edits in each test, so a failing seed can be repeated, but an added or
 * moved draw changes everything drawn after it. `PivotSheet` creates the tables outside the
 * history, so undo reaches only the steps of the test itself.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle } from '../../model/cell-rectangle'
import { TopFilter } from '../../model/filters/top-filter'
import { describeWorkbook } from '../../model/workbook.test-model'
import { applyFieldFilter, clearFilters, getFieldFilterSettings } from '../edits/field-filters'
import { groupSelectedItems } from '../edits/field-grouping'
import { applyFieldSettings } from '../edits/field-settings'
import { applyFieldSort } from '../edits/field-sort'
import type { PivotEdit } from '../edits/pivot-change'
import { changeDataSource, refreshCache } from '../edits/source-change'
import { cellMembers, dataFieldAt } from '../sheet/cell-info'
import { toggleItem } from '../sheet/collapse-buttons'
import { layoutAreas } from '../sheet/layout-areas'
import { showDetails } from '../sheet/show-details'
import { addColumnField, addPageField, addRowField, removeFieldFromAxis } from '../table/axis-fields'
import { addDataField, applyDataFieldSettings, removeDataField } from '../table/data-fields'
import { BaseItem, DataConsolidateFunction, DataFieldFunction, PivotSortType, ShowDataAs } from '../table/pivot-codes'
import { applyPivotSettings } from '../table/pivot-settings'
import { linePaths } from './line-paths'
import { PivotSheet } from './pivot-sheets.test-model'

const names = ['A', 'B', 'C', 'D', 'Amount']
const amountField = 4
/**
 * Number of the last source row as it appears in addresses, counted from 1 with the header, so
 * there are 40 records in rows 2 to 41.
 */
const lastRow = 41

function randomData(random: Random): string[] {
  // Four possible items for each of four fields make records share items, so that cells aggregate
  // several of them. Subtracting 20 lets amounts be negative as well.
  const row = (): string =>
    [...['p', 'q', 'r', 's'].map(letter => `${letter}${random.below(4)}`), random.below(100) - 20].join('|')
  return [names.join('|'), ...Array.from({ length: lastRow - 1 }, row)]
}

/**
 * Leaves out the header row. Field 4 gives `Data!$E$2:$E$41`.
 */
const column = (field: number): string => {
  const letter = String.fromCharCode(65 + field)
  return `Data!$${letter}$2:$${letter}$${lastRow}`
}

/** Worksheet function that corresponds to each data field function. */
const formulas = new Map<DataFieldFunction, string>([
  [DataFieldFunction.sum, 'SUMIFS'],
  [DataFieldFunction.average, 'AVERAGEIFS'],
  [DataFieldFunction.max, 'MAXIFS'],
  [DataFieldFunction.min, 'MINIFS'],
])

test.each([1, 2, 3, 4, 5, 6])('seed %d: all values, including subtotals, equal those of worksheet formulas', seed => {
  const random = new Random(seed)
  // Shuffles the fields by a random comparison result of -1, 0 or 1.
  const fields = [0, 1, 2, 3].sort(() => random.below(3) - 1)
  const functions = [random.pick(...formulas.keys()), random.pick(...formulas.keys())]
  // Takes one or two row fields from the front and at most the last field for columns, so no field
  // is on both axes. With the order 2, 0, 3, 1, rows can be 2 and 0, and columns 1.
  const table = {
    rows: fields.slice(0, 1 + random.below(2)),
    columns: fields.slice(3, 3 + random.below(2)),
    values: random.below(2) === 0 ? [amountField] : [amountField, amountField],
  }
  const form = random.pick(
    { compact: true, outline: true },
    { compact: false, outline: true },
    { compact: false, outline: false },
  )
  const pivot = new PivotSheet(table, randomData(random), draft => {
    applyPivotSettings(draft, { ...form, subtotalTop: random.below(2) === 0 }, changeDataSource)
    // Changes copies of the data fields and assigns a new list. `functions` has two entries, and
    // the second is unused if there is only one data field.
    draft.table.dataFields = draft.table.dataFields!.map((field, index) =>
      Object.assign(field.copy(), { subtotal: functions[index] }),
    )
  })
  const { table: shown, sheet, workbook } = pivot
  const { r1, r2, c1, c2 } = layoutAreas(shown)!.data!
  // Scratch cell for the formulas. It is in row 1, above the table that starts at A3, and is read
  // back below as row 0, column 25.
  const check = sheet.getRangeByAddress('Z1')!
  let count = 0
  for (let row = r1; row <= r2; row++) {
    for (let at = c1; at <= c2; at++) {
      const value = sheet.visitCell(row, at, cell => cell?.number)
      const members = cellMembers(shown, { row, column: at })
      const dataField = dataFieldAt(shown, { row, column: at })
      // Skips cells without a number, so this test doesn't check that empty combinations stay
      // empty.
      if (value === undefined || !members || dataField === undefined) continue
      const conditions = members.map(({ field, item }) => {
        const text = workbook.pivotCaches.get('cache')!.cacheFields![field]!.items!.get(item).val
        return `,${column(field)},"${text}"`
      })
      // Without members, all records are included.
      const all = conditions.length > 0 ? conditions : [`,${column(0)},"*"`]
      // For the sum of item "p1" of field 0, this enters
      // `=SUMIFS(Data!$E$2:$E$41,Data!$A$2:$A$41,"p1")`. Subtotals have fewer members and so fewer
      // conditions.
      check.setValueText(`=${formulas.get(functions[dataField]!)}(${column(amountField)}${all.join('')})`)
      // Averages are fractions that can differ in their last digits, so the values are compared to
      // 8 decimal places.
      expect(sheet.visitCell(0, 25, cell => cell?.number)).toBeCloseTo(value, 8)
      count++
    }
  }
  // Fails if nearly all cells were skipped, because the loop would otherwise pass without
  // comparing anything.
  expect(count).toBeGreaterThan(3)
})

test.each([1, 2, 3, 4, 5, 6, 7, 8])('seed %d: undo and redo restore the exact state after random edits', seed => {
  const random = new Random(seed)
  const pivot = new PivotSheet({ rows: [0, 1], columns: [2], values: [amountField] }, randomData(random))
  const field = random.below.bind(random, 4)
  const flip = (): boolean => random.below(2) === 0
  // Each entry draws its random numbers when it is called and returns an edit that draws none. The
  // sequence therefore doesn't depend on whether or how often the edit runs.
  const edits: readonly (() => PivotEdit)[] = [
    () => {
      const fieldIndex = field()
      const hidden = random.below(4)
      return draft => {
        const options = getFieldFilterSettings(draft, fieldIndex, new CellRectangle(0, 0))!
        const values = options.values.map((value, at) => ({ ...value, visible: at !== hidden }))
        applyFieldFilter(draft, fieldIndex, { ...options, values, filter: undefined })
      }
    },
    () => {
      const [fieldIndex, type] = [field(), random.pick(PivotSortType.ascending, PivotSortType.descending)]
      const dataField = flip() ? 0 : undefined
      return draft => applyFieldSort(draft, fieldIndex, type, dataField)
    },
    () => draft => clearFilters(draft),
    () => {
      const [fieldIndex, item] = [field(), random.below(4)]
      return draft => toggleItem(draft, fieldIndex, item)
    },
    () => {
      const [fieldIndex, add] = [field(), random.pick(addRowField, addColumnField, addPageField)]
      return draft => add(draft, fieldIndex)
    },
    () => {
      const fieldIndex = field()
      return draft => void removeFieldFromAxis(draft, fieldIndex)
    },
    () => draft => void addDataField(draft, amountField),
    () => draft => void removeDataField(draft, amountField, 0),
    () => {
      const form = { compact: flip(), outline: flip() }
      return draft => applyPivotSettings(draft, form, changeDataSource)
    },
    () => {
      // `default` is a reserved word and can't be a variable name, so it is renamed.
      const { max, min, default: total } = DataConsolidateFunction
      const [fieldIndex, subtotalFunctions] = [field(), random.pick([max, min], [total], [min])]
      return draft => applyFieldSettings(draft, fieldIndex, { subtotalFunctions, insertBlankRow: flip() })
    },
    () => {
      const fieldIndex = field()
      return draft => groupSelectedItems(draft, { field: fieldIndex, items: new Set([0, 1]) })
    },
    () => refreshCache,
  ]
  const { history } = pivot.workbook
  // Undo activates this sheet.
  pivot.workbook.activeSheetIndex = 1
  // The state at index n is the workbook after n recorded edits, and index 0 is the state before
  // the first one.
  const states = [describeWorkbook(pivot.workbook)]
  for (let i = 0; i < 25; i++) {
    const points = history.currentIndex
    pivot.change(random.pick(...edits)(), true)
    // Some edits have no effect, such as removing a field that is on no axis. An edit without a
    // new history step must leave the workbook as it was, or undo couldn't restore it.
    if (history.currentIndex > points) states.push(describeWorkbook(pivot.workbook))
    else expect(describeWorkbook(pivot.workbook)).toBe(states.at(-1))
  }
  const last = states.length - 1
  // Starts one before the last state, because each undo comes before its comparison. With 20
  // recorded edits, it checks the states 19 down to 0.
  for (let step = last - 1; step >= 0; step--) {
    history.undo()
    expect(describeWorkbook(pivot.workbook)).toBe(states[step])
  }
  while (history.redo()) continue
  expect(describeWorkbook(pivot.workbook)).toBe(states[last])
})

/** Hides an item, or all items but the two with the largest totals. */
function filterAtRandom(random: Random, fieldIndex: number): PivotEdit {
  // Drawn before the edit is returned, so running the edit uses up no random numbers.
  const [hidden, isTop] = [random.below(4), random.below(2) === 0]
  return draft => {
    const options = getFieldFilterSettings(draft, fieldIndex, new CellRectangle(0, 0))!
    const values = options.values.map((value, at) => ({ ...value, visible: at !== hidden }))
    const filter = isTop ? new TopFilter({ top: true, val: 2 }) : undefined
    const pivot = { ...options.pivot!, filterBy: isTop ? 1 : 0 }
    applyFieldFilter(draft, fieldIndex, { ...options, values, filter, pivot })
  }
}

test.each([1, 2, 3, 4, 5, 6])('seed %d: the records behind each value add up to it after random filters', seed => {
  const random = new Random(seed)
  const pivot = new PivotSheet({ rows: [0, 1], columns: [2], pages: [3], values: [amountField] }, randomData(random))
  for (const field of [0, 1, 2, 3]) pivot.change(filterAtRandom(random, field), true)
  const { sheet, workbook } = pivot
  const { r1, r2, c1, c2 } = layoutAreas(pivot.table)!.data!
  for (let row = r1; row <= r2; row++) {
    for (let at = c1; at <= c2; at++) {
      const value = sheet.visitCell(row, at, cell => cell?.number)
      if (value === undefined) continue
      // The details are read from the sheet at position 1 below, so the pivot table's sheet is
      // kept in a variable and not looked up by position.
      showDetails(sheet, 'Pivot', { row, column: at })
      let sum = 0
      const amounts = new CellRectangle(amountField, 1, amountField, lastRow)
      workbook.sheets[1]!.visitExistingCells(amounts, ({ number = 0 }) => void (sum += number))
      // Exact comparison works because all amounts are whole numbers.
      expect(sum).toBe(value)
      // Takes the details back, so that the next cell starts from the same workbook and finds its
      // own details at position 1.
      workbook.history.undo()
    }
  }
})

test.each([1, 2, 3, 4, 5, 6])('seed %d: values that depend on other items are the same in a collapsed table', seed => {
  const random = new Random(seed)
  const { runTotal, percentOfRunningTotal, rankAscending, rankDescending, difference } = ShowDataAs
  const showDataAs = random.pick(runTotal, percentOfRunningTotal, rankAscending, rankDescending, difference)
  const table = { rows: [0, 1, 2], columns: [3], values: [amountField] }
  const pivot = new PivotSheet(table, randomData(random), draft => {
    // The base field is one of the three row fields, so the values depend on other lines, which
    // collapsing can hide.
    const baseItem = random.pick(0, 1, BaseItem.previous, BaseItem.next)
    applyDataFieldSettings(draft, 0, { showDataAs, baseField: random.below(3), baseItem })
  })
  for (const field of [0, 1]) pivot.change(filterAtRandom(random, field), true)
  /** Returns the texts of all lines by the items that they show. */
  const values = (): ReadonlyMap<string, string> => {
    // Row items store only what differs from the line before. The items `r` 0, `x` [0, 1] and then
    // `r` 1, `x` [2] give the paths "0,1" and "0,2".
    const paths = linePaths(pivot.table.rowItems!.map(({ r = 0, x = [] }) => ({ repeated: r, members: x })))
    // Drops the two header lines, so that the remaining lines match the row items by index.
    return new Map(pivot.lines.slice(2).map((line, index) => [paths[index]!.join(), line]))
  }
  const before = values()
  for (let step = 0; step < 8; step++) {
    const [field, item] = [random.below(2), random.below(4)]
    pivot.change(draft => toggleItem(draft, field, item), true)
    // Goes through the lines that are shown now, so lines hidden by collapsing aren't compared.
    // The toggles add up over the steps, but each result is compared with the table before the
    // first one.
    for (const [path, line] of values()) expect(line).toBe(before.get(path))
  }
})
