/*
 * Checks filter conditions, value lists, colour filters and subtotals by the rows that stay
 * visible on a small test sheet. Most cases go through `filterColumn`, which writes the values
 * below a header, sets up a column, applies the filter and reads the row states back. Tests of
 * storage formats and date periods call the condition objects directly. The clock is replaced
 * before each test, because the dynamic filters choose their periods relative to the current day.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { isRowFiltered } from '../lines/filtered-rows'
import { setRowsHidden } from '../lines/sheet-sizes'
import { testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { AutoFilterModel } from './auto-filter'
import { ColorFilter } from './color-filter'
import { CustomFilter, CustomFilters, FilterOperator } from './custom-filter'
import { DateGroupItem, DateTimeGrouping } from './date-group'
import { DynamicFilter, DynamicFilterType } from './dynamic-filter'
import { applyToColumn } from './filter-apply'
import { applyFilter, withCurrentLimits } from './filter-rows'
import { FilterColumn, type FilterSettings } from './filter-column'
import { TopFilter } from './top-filter'
import type { OfferedValue } from './value-filter'
import '../../formula/functions/subtotal'

// Months count from zero here, so the clock stands at noon on 16 June 2021. The expected periods
// below, such as the week from 13 to 19 June, hold only for this day.
beforeEach(() => {
  // This is a Wednesday.
  platform.now = () => new Date(2021, 5, 16, 12).getTime()
})
afterEach(resetEngine)

/** Opens a sheet with one column, which has a header and these values. */
function openColumn(values: readonly string[]): { readonly sheet: Worksheet; readonly ref: CellRectangle } {
  // Each string becomes one row, so the header is in row 0 and `values[i]` in row `i + 1`. The
  // rectangle takes the first column and row, then the last ones, so it ends exactly at the last
  // value.
  const [sheet] = testWorkbook({ Sheet1: ['Head', ...values] }).sheets
  return { sheet: sheet!, ref: new CellRectangle(0, 0, 0, values.length) }
}

/** Returns the values in the rows that the filter shows. */
function filterColumn(values: readonly string[], settings: FilterSettings): string[] {
  const { sheet, ref } = openColumn(values)
  const column = new FilterColumn({ colId: 0 })
  column.setFilter(settings)
  const filter = new AutoFilterModel({ ref })
  // A top or average filter depends on all values of the column, so the column gets its limits
  // from the sheet before it is applied.
  const summary = applyFilter(sheet, filter, withCurrentLimits(sheet, filter, column))
  const shown = values.filter((_, i) => !sheet.isRowHidden(i + 1))
  // The reported count must agree with the rows that are really visible. The header is not
  // counted.
  expect(summary.shownRows).toBe(shown.length)
  return shown
}

/**
 * These two are needed outside the tables, where operators are looked up by name.
 */
const { greaterThan, lessThanOrEqual } = FilterOperator

type Operator = keyof typeof FilterOperator

describe('Custom filters', () => {
  // The apostrophe makes the second 12 a text. Equality with 12 finds both, but an order
  // comparison with a number, such as "greater than 4.5", passes over it.
  const values = ['5', 'box', 'Ox', '', '12', "'12", 'a*b', '-3']
  // Letter case is ignored, so "OX" excludes "Ox". A tilde makes the asterisk an ordinary
  // character, which is why "~*" finds only "a*b". Negative conditions such as "doesNotContain"
  // keep the blank cell, while "notEqual" with nothing but spaces hides it.
  test.each<[Operator, string, readonly string[]]>([
    ['equal', '12', ['12', "'12"]],
    ['equal', '', ['']],
    ['notEqual', '  ', values.filter(value => value !== '')],
    ['notEqual', 'OX', values.filter(value => value !== 'Ox')],
    ['greaterThan', '4.5', ['5', '12']],
    ['lessThanOrEqual', '5', ['5', '-3']],
    ['greaterThan', 'b', ['box', 'Ox']],
    ['beginsWith', 'b', ['box']],
    ['contains', 'ox', ['box', 'Ox']],
    ['contains', '~*', ['a*b']],
    ['doesNotContain', 'o', ['5', '', '12', "'12", 'a*b', '-3']],
    ['doesNotEndWith', 'x', ['5', '', '12', "'12", 'a*b', '-3']],
  ])('the condition "%s" with "%s" shows %j', (name, val, shown) => {
    const operator = FilterOperator[name]
    const filter = new CustomFilters({ customFilters: [new CustomFilter({ operator, val })] })
    expect(filterColumn(values, { filter })).toEqual(shown)
  })

  test('Two conditions are combined by "and" or by "or"', () => {
    const customFilters = [
      new CustomFilter({ operator: greaterThan, val: '0' }),
      new CustomFilter({ operator: lessThanOrEqual, val: '5' }),
    ]
    // With "and", only 5 is both above 0 and at most 5. Without it, one match is enough: 12 passes
    // the first condition and -3 the second. Texts and the blank cell pass neither.
    expect(filterColumn(values, { filter: new CustomFilters({ and: true, customFilters }) })).toEqual(['5'])
    expect(filterColumn(values, { filter: new CustomFilters({ customFilters }) })).toEqual(['5', '12', '-3'])
  })

  // The stored form expresses text conditions as equality with wildcards. Values made of asterisks
  // alone must come back as "equal", because no text is left between the wildcards that "contains"
  // or "beginsWith" could offer.
  test.each<[Operator, string, Operator, string]>([
    ['contains', 'x', 'equal', '*x*'],
    ['doesNotEndWith', 'x', 'notEqual', '*x'],
    ['beginsWith', 'x', 'equal', 'x*'],
    ['equal', '**', 'equal', '**'],
    ['equal', '*', 'equal', '*'],
  ])('the condition "%s" with "%s" is stored as "%s" with "%s" and converted back', (name, val, stored, text) => {
    const operator = FilterOperator[name]
    const condition = new CustomFilter({ operator, val }).toStored()
    expect([condition.operator, condition.val]).toEqual([FilterOperator[stored], text])
    // Converting a stored condition again must change nothing, or wildcards would pile up with
    // each conversion.
    expect(condition.toStored().isEqual(condition)).toBe(true)
    const offered = condition.toOffered()
    expect([offered.operator, offered.val]).toEqual([operator, val])
  })

  test('Dates are stored as numbers and offered as dates', () => {
    // The serial number of 29 February 2020 is 43890. The number alone does not show that it means
    // a date, so the caller says so with `isDate`.
    const stored = new CustomFilter({ operator: greaterThan, val: '2/29/2020' }).toStored()
    expect(stored.val).toBe('43890')
    expect(stored.toOffered({ isDate: true }).val).toBe('2/29/2020')
  })
})

describe('Filters for the largest or smallest values', () => {
  // The five numbers in descending order are 7, 7, 5, 3, 1. Equal values each take a place but are
  // shown together, so the top 1 shows both sevens and the top 3 ends at 5. Half of five numbers
  // is 2.5, which counts as 2, while 1 percent still gives one value. The text and the blank cell
  // are never shown.
  const values = ['1', '7', '3', 'text', '7', '5', '']
  test.each<[ConstructorParameters<typeof TopFilter>[0], readonly string[]]>([
    [{ val: 1 }, ['7', '7']],
    [{ val: 3 }, ['7', '7', '5']],
    [{ val: 2, top: false }, ['1', '3']],
    [{ val: 50, percent: true }, ['7', '7']],
    [{ val: 1, percent: true, top: false }, ['1']],
    [{ val: 1000 }, ['1', '7', '3', '7', '5']],
    [{ val: -1 }, []],
    [{ val: 0, percent: true }, []],
  ])('%j shows the values %j', (options, shown) => {
    expect(filterColumn(values, { filter: new TopFilter(options) })).toEqual(shown)
  })
})

describe('Dynamic filters', () => {
  // The dates lie on both sides of the period limits. Weeks run from Sunday to Saturday, so 12
  // June belongs to the week before and 20 June to the next one.
  const dates = ['6/12/2021', '6/13/2021', '6/16/2021', '6/19/2021', '6/20/2021', '3/31/2021', '12/31/2020', '6/1/2019']
  const { aboveAverage } = DynamicFilterType
  // "yearToDate" ends with the current day and leaves out 19 and 20 June. The month and quarter
  // filters ignore the year, so "M6" and "Q2" also show the date in 2019.
  test.each<[keyof typeof DynamicFilterType, readonly string[]]>([
    ['thisWeek', ['6/13/2021', '6/16/2021', '6/19/2021']],
    ['nextWeek', ['6/20/2021']],
    ['lastQuarter', ['3/31/2021']],
    ['lastYear', ['12/31/2020']],
    ['yearToDate', ['6/12/2021', '6/13/2021', '6/16/2021', '3/31/2021']],
    ['M6', dates.filter(date => date.startsWith('6/'))],
    ['Q2', dates.filter(date => date.startsWith('6/'))],
    ['Q4', ['12/31/2020']],
  ])('the filter "%s" shows the dates in its period', (name, shown) => {
    expect(filterColumn(dates, { filter: new DynamicFilter({ type: DynamicFilterType[name] }) })).toEqual(shown)
  })

  test('The average is calculated from numbers only', () => {
    const filter = new DynamicFilter({ type: aboveAverage })
    // The average is (1 + 2 + 9) / 3 = 4, so 9 is the only number above it.
    expect(filterColumn(['1', '2', 'x', '', '9'], { filter })).toEqual(['9'])
  })
})

describe('Value lists', () => {
  const offer = (texts: Readonly<Record<string, boolean>>): OfferedValue[] =>
    Object.entries(texts).map(([text, isShown]) => ({ text, isShown }))

  test('Rows with selected texts are shown, whatever the letter case', () => {
    // "three" is not offered at all and gets hidden, since only selected texts are shown. The
    // space at the end of "ONE " does not prevent a match.
    const values = offer({ One: true, two: false, '': true })
    expect(filterColumn(['one', 'ONE ', 'two', '', 'three'], { values })).toEqual(['one', 'ONE ', ''])
  })

  test('Hiding only blank cells shows all other values, and selecting all values removes the filter', () => {
    const column = new FilterColumn({ colId: 0 })
    // The result tells whether the column is now without a filter: false while a condition
    // remains, true once everything is selected.
    expect(column.setFilter({ values: offer({ a: true, '': false }) })).toBe(false)
    // The choice is kept as one condition against blanks, not as a list of texts, so values that
    // were not offered can still pass.
    expect(column.customFilters?.customFilters?.[0]?.val).toBe(' ')
    expect(column.setFilter({ values: offer({ a: true, '': true }) })).toBe(true)
    expect(column.isFree).toBe(true)
    // "b" was not offered, but it stays visible because no filter is left.
    expect(filterColumn(['a', 'b', ''], { values: offer({ a: true, '': true }) })).toEqual(['a', 'b', ''])
  })

  test('A date in the list matches its whole period, such as an hour', () => {
    const times = ['2/29/2020 10:00', '2/29/2020 10:59:30', '2/29/2020 11:00', '2/28/2020 10:10']
    // The serial number means 10:30 on 29 February 2020. Grouped by hour, it covers the times from
    // 10:00 up to, but not including, 11:00.
    const [serial, grouping] = [43890 + 10.5 / 24, DateTimeGrouping.hour]
    // The unselected entry is needed, because a list with everything selected would remove the
    // filter.
    const values = [{ text: 'x', isShown: true, date: { serial, grouping } }, ...offer({ y: false })]
    expect(filterColumn(times, { values })).toEqual(times.slice(0, 2))
  })

  // The end of a period is the first day after it, so December 2020 ends at 44197, which is 1
  // January 2021. Dates that do not exist, years that are too large and groups without a needed
  // field give no range.
  test.each<[Partial<ConstructorParameters<typeof DateGroupItem>[0]>, readonly [number, number] | undefined]>([
    [{ dateTimeGrouping: DateTimeGrouping.day, year: 2020, month: 2, day: 29 }, [43890, 43891]],
    [{ dateTimeGrouping: DateTimeGrouping.month, year: 2020, month: 12 }, [44166, 44197]],
    [{ dateTimeGrouping: DateTimeGrouping.year, year: 2020 }, [43831, 44197]],
    [{ dateTimeGrouping: DateTimeGrouping.day, year: 2021, month: 2, day: 29 }, undefined],
    [{ dateTimeGrouping: DateTimeGrouping.month, year: 2020, month: 13 }, undefined],
    [{ dateTimeGrouping: DateTimeGrouping.year, year: 2_000_000_000 }, undefined],
    [{ dateTimeGrouping: DateTimeGrouping.day, year: 2020 }, undefined],
  ])('the date group %j covers the serial dates %j', (fields, period) => {
    const item = new DateGroupItem(fields)
    const range = item.toRange()
    expect(range && [range.start, range.end]).toEqual(period)
    // The range must lead back to the same group, including its grouping.
    if (range) expect(DateGroupItem.fromRange(range)?.isEqual(item)).toBe(true)
  })
})

test('A colour filter compares cell backgrounds, and treats black like no colour', () => {
  const red = new CellFormat({
    fill: new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xff0000 }) }),
  })
  const { sheet, ref } = openColumn(['1', '2'])
  // `changeCell` takes the row before the column, so this colours the cell with the value 2.
  sheet.changeCell(2, 0, cell => (cell.format = red))
  // All calls use the same sheet, so each one must also show rows again that the previous colour
  // had hidden.
  const shownBy = (dxf: CellFormat | undefined): boolean[] => {
    applyFilter(
      sheet,
      new AutoFilterModel({ ref }),
      new FilterColumn({ colId: 0, colorFilter: new ColorFilter({ dxf }) }),
    )
    return [1, 2].map(row => !sheet.isRowHidden(row))
  }
  expect(shownBy(red)).toEqual([false, true])
  // A fill without a colour finds the cell that has no background. Without any format, as in the
  // next line, no row matches.
  expect(shownBy(new CellFormat({ fill: new CellFill() }))).toEqual([true, false])
  expect(shownBy(undefined)).toEqual([false, false])
})

describe('A filter with several columns', () => {
  // Column A hides row 1, and column B hides rows 3 and 5, so rows 2 and 4 pass both.
  const open = () => {
    const workbook = testWorkbook({ Sheet1: ['A | B', '1 | x', '2 | x', '3 | y', '4 | x', '5 | y'] })
    const sheet = workbook.sheets[0]!
    const columnA = new FilterColumn({ colId: 0 })
    const condition = new CustomFilter({ operator: greaterThan, val: '1' })
    columnA.setFilter({ filter: new CustomFilters({ customFilters: [condition] }) })
    const columnB = new FilterColumn({ colId: 1 })
    columnB.setFilter({
      values: [
        { text: 'x', isShown: true },
        { text: 'y', isShown: false },
      ],
    })
    const filter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 1, 5), filterColumns: [columnA, columnB] })
    return { workbook, sheet, filter, columnB }
  }
  const hidden = (sheet: Worksheet): number[] => [0, 1, 2, 3, 4, 5].filter(row => sheet.isRowHidden(row))

  test('shows the rows that match all columns, and is undone in one step', () => {
    const { workbook, sheet, filter, columnB } = open()
    expect(applyFilter(sheet, filter, columnB)).toEqual({ shownRows: 2, dataRows: 5, firstChanged: 1 })
    expect(hidden(sheet)).toEqual([1, 3, 5])
    // Nothing changes the second time, so no first changed row is reported.
    expect(applyFilter(sheet, filter, columnB).firstChanged).toBeUndefined()
    // The column that is passed in replaces the one with the same position in the filter. Column A
    // still hides row 1, which leaves four rows.
    expect(applyFilter(sheet, filter, columnB.withoutFilter()).shownRows).toBe(4)
    expect(hidden(sheet)).toEqual([1])
    // Two undo steps are enough for three calls, because the one without changes recorded none.
    workbook.history.undo()
    workbook.history.undo()
    expect(hidden(sheet)).toEqual([])
  })

  test('only counts hidden rows inside its range as filtered', () => {
    const { sheet, filter } = open()
    sheet.autoFilter = filter
    applyFilter(sheet, filter)
    // Row 8 is hidden by its own row settings and lies below the filter range, which ends at row
    // 5.
    sheet.workbook.history.runAction(0, () =>
      sheet.rows.store(Object.assign(sheet.allRows.copyFor(8), { hidden: true })),
    )
    expect([1, 2, 8].map(row => isRowFiltered(sheet, row))).toEqual([true, false, false])
  })
})

test('Subtotals leave out a row that was hidden by the user as soon as a filter hides it, too', () => {
  const { sheet, ref } = openColumn(['1', '2', '4'])
  // Function 9 of SUBTOTAL adds up its cells, including rows hidden by the user but not those
  // hidden by a filter.
  sheet.getRangeByAddress('C9')!.setValueText('=SUBTOTAL(9,A2:A4)')
  setRowsHidden(sheet, true, 3)
  const subtotal = () => sheet.getRangeByAddress('C9')!.getValueText()
  expect(subtotal()).toBe('7')
  sheet.autoFilter = new AutoFilterModel({ ref })
  const customFilters = [new CustomFilter({ operator: lessThanOrEqual, val: '2' })]
  // The row with 4 is already hidden, so its visibility stays the same. The subtotal must still be
  // recalculated, from 7 to 1 + 2 = 3.
  applyToColumn(sheet, undefined, 'A1', { filter: new CustomFilters({ customFilters }) })
  expect(subtotal()).toBe('3')
  sheet.workbook.history.undo()
  expect(subtotal()).toBe('7')
})

test('Times without a date are compared as texts', () => {
  const { sheet, ref } = openColumn(['0.5'])
  // Half a day is displayed as 12:00, which is the text that the list offers.
  sheet.changeCell(1, 0, cell => (cell.format = new CellFormat({ num: new CellNumberFormat({ code: 'h:mm' }) })))
  const column = new FilterColumn({ colId: 0 })
  column.setFilter({
    values: [
      { text: '12:00', isShown: true },
      { text: '13:00', isShown: false },
    ],
  })
  applyFilter(sheet, new AutoFilterModel({ ref }), column)
  expect(sheet.isRowHidden(1)).toBe(false)
})
