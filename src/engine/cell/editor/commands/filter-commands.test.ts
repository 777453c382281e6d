/*
 * Checks filtering and sorting of lists by running editor commands on small sheets, which are
 * written as rows of text with | between the cells. A typical test opens a sheet, selects a cell,
 * runs a command, and compares the cells, the hidden rows, the range of the filter and the
 * reported errors. menuOf fetches the options of a column's menu, and showOnly sends them back
 * with other ticks, so the two are used in this order. Sheet rows count from 0, whereas addresses
 * such as A1 count from 1.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylMergeOptions } from '../../../common/base/constants/merge-options'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { RgbColor } from '../../format/cell-colors'
import { CellFormat } from '../../format/cell-format'
import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { DefaultStyles } from '../../format/style-cache'
import { CellRectangle } from '../../model/cell-rectangle'
import { ColorFilter } from '../../model/filters/color-filter'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { CustomFilter, CustomFilters, FilterOperator } from '../../model/filters/custom-filter'
import { applyFilter } from '../../model/filters/filter-rows'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { colorSettings } from '../../model/filters/filter-sort'
import { TopFilter } from '../../model/filters/top-filter'
import { setNumberFormat } from '../../model/range/range-format'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { UserProtectedRange } from '../../model/protection/user-protected-range'
import { createWorkbook } from '../../model/book/workbook-opening'
import { ValidationFormula } from '../../model/validation/validation-formula'
import { ValidationRule, ValidationType } from '../../model/validation/validation-rule'
import { openFilterMenuAtCursor } from '../../view/filters/filter-buttons'
import { applySortSettings, prepareSortSettings } from '../../view/filters/sort-changes'
import { moveRange } from '../../view/input/cell-move'
import { freezePanes } from '../../view/sheet/freeze-panes'
import { pressLayer } from '../../view/sheet-painting/pane-elements'
import { mergeCells } from '../../model/range/range-merge'
import { TestScreens } from '../spreadsheet.test-model'

// menuOf depends on the fake clock, which it runs forward to receive the menu. Real timers return
// after each test, so that no fake clock is left behind.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The list fills A1:D5 and contains the awkward cases: Bergen in two spellings, Dan without a
 * town, and dates of two years in mixed order.
 */
const customers = [
  'Name | Town | Since | Spent',
  'Ada | Bergen | 3/1/2021 | 50',
  'Ben | Oslo | 5/2/2020 | 30',
  'Cleo | bergen | 7/9/2020 | 70',
  'Dan || 1/1/2021 | 10',
]

/**
 * One selected cell is enough, as the filter spreads to the list around B2. Switching it on is a
 * step in the history too, so tests that count undo steps must include it.
 */
async function openList(rows = customers): Promise<TestScreens> {
  const screens = await TestScreens.open({ Sheet1: rows })
  screens.select('B2')
  screens.editor.zyl_setFilter(true)
  return screens
}

/** Opens the filter menu of a header cell and returns its options. */
function menuOf(screens: TestScreens, cell: string): AutoFilterDialogOptions {
  // Listening has to begin before the menu opens. As a side effect the header cell becomes the
  // selection, so tests that need another selection must make it after calling this.
  const heard = screens.hear('zyl_onFilterMenu')
  screens.select(cell)
  expect(openFilterMenuAtCursor(screens.editor.view!.activeSheetView)).toBe(true)
  vi.runAllTimers()
  return heard[0]![0] as AutoFilterDialogOptions
}

/**
 * Index i in A2:A9 belongs to sheet row i + 1, because row 0 holds the headers. If rows 2 and 4 of
 * the customers are hidden, indexes 1 and 3 drop out and "Ada Cleo" remains.
 */
const names = (screens: TestScreens): string =>
  screens
    .rows('A2:A9')
    .filter((_, i) => !screens.sheet.isRowHidden(i + 1))
    .join(' ')

/**
 * A minus marks a value that is not ticked. The blank entry has an empty text, so it appears as ''
 * if ticked and as a lone '-' if not.
 */
const ticked = ({ values }: AutoFilterDialogOptions): string[] =>
  values.map(({ text, visible }) => (visible ? text : `-${text}`))

/**
 * The items are copied instead of changed, so the same menu can be applied several times with
 * different texts. The condition is cleared so that the ticks are what is applied; an empty text
 * ticks the blank entry.
 */
function showOnly(screens: TestScreens, menu: AutoFilterDialogOptions, ...texts: string[]): void {
  const values = menu.values.map(item => ({ ...item, visible: texts.includes(item.text) }))
  screens.editor.zyl_applyFilter({ ...menu, values, filter: undefined })
}

test('a column can be filtered by its values, and each value is offered once', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  expect(sheet.autoFilter?.ref?.toA1()).toBe('A1:D5')
  const notices = screens.hear('zyl_onFilterInfo')
  const menu = menuOf(screens, 'B1')
  // Bergen and bergen share one entry, spelled as in the first row that has it, and the blank
  // entry of Dan comes last.
  expect([menu.columnName, menu.columnKind, ...ticked(menu)]).toEqual(['Town', 'text', 'Bergen', 'Oslo', ''])
  showOnly(screens, menu, 'Bergen')
  expect(names(screens)).toBe('Ada Cleo')
  expect(notices.at(-1)).toEqual([2, 4])
  expect(ticked(menuOf(screens, 'B1'))).toEqual(['Bergen', '-Oslo', '-'])
  // Values in rows that another filter hides are not offered.
  expect(ticked(menuOf(screens, 'A1'))).toEqual(['Ada', 'Cleo'])
  // The id may carry more than the address of the cell: B1af0 clears the same column as the plain
  // B1 does below.
  editor.zyl_clearColumnFilter('B1af0')
  expect([names(screens), sheet.autoFilter?.filterColumns]).toEqual(['Ada Ben Cleo Dan', undefined])
  // Neither clearing a column that has no filter nor ticking all of its values may add a step to
  // the history, so its state is compared before and after both.
  const { currentState } = editor.history
  editor.zyl_clearColumnFilter('B1')
  showOnly(screens, menuOf(screens, 'B1'), 'Bergen', 'Oslo', '')
  expect(editor.history.currentState).toBe(currentState)
  expect(sheet.autoFilter?.filterColumns).toBeUndefined()
  screens.undoAll()
})

test('a filter button reacts wherever it is touched, even if the cell below it offers a list', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  const formula1 = new ValidationFormula({ text: '"Bergen,Oslo"' })
  // This is B2, the selected cell directly below the header B1, so the button for its list and the
  // filter button of B1 lie close together.
  const ranges = [new CellRectangle(1, 1)]
  sheet.validations = [new ValidationRule({ type: ValidationType.list, ranges, formula1 }).share()]
  const [lists, menus] = [screens.hear('zyl_onEntriesListMenu'), screens.hear('zyl_onFilterMenu')]
  const view = editor.view!
  view.resize({ width: 600, height: 500 })
  view.activeSheetView.scrollToCell(0, 0)
  const { left, top, width, height } = view.activeSheetView.getVisibleCell(1, 0)!
  // Offsets count from the bottom right corner of B1. At (-5, -3) the press is inside B1 and must
  // open the filter menu alone; at (5, -3) it is just right of B1, where the list of B2 opens and
  // no second menu does.
  const press = (x: number, y: number) => pressLayer(view.activeSheetView, left + width + x, top + height + y)
  press(-5, -3)
  vi.runAllTimers()
  expect([menus.length, lists.length]).toEqual([1, 0])
  press(5, -3)
  expect([menus.length, lists.length]).toEqual([1, 1])
})

test('bold can be turned on and off again for visible cells between filtered ones', async () => {
  const screens = await openList()
  const { editor } = screens
  showOnly(screens, menuOf(screens, 'B1'), 'Bergen')
  screens.select('A2:A5')
  // A3 and A5 are hidden within the selection. The reported format has to equal the value just set
  // in both passes, so hidden cells must not spoil the answer.
  for (const isBold of [true, false]) {
    editor.zyl_setCellProperty('bold', isBold)
    expect(editor.zyl_getSelectionFormat()?.bold).toBe(isBold)
  }
  screens.undoAll()
})

test('the selection moves to the next visible row if its row is filtered out, or deleted in front of hidden rows', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  const selected = (): string => sheet.selection.activeRange.toA1()
  // The menu is fetched first because menuOf moves the selection to B1.
  const menu = menuOf(screens, 'B1')
  screens.select('A3:B3')
  showOnly(screens, menu, 'Bergen')
  // Row 3, Ben's, is now hidden. The selection goes down to Cleo in row 4 and keeps its two
  // columns.
  expect(selected()).toBe('A4:B4')
  screens.select('A2')
  editor.zyl_deleteLines('rows')
  // Deleting Ada's row moves the hidden Ben up to row 2 and Cleo to row 3, so the selection may
  // not stay at A2 but has to skip to A3.
  expect([selected(), names(screens)]).toEqual(['A3', 'Cleo'])
  screens.undoAll()
})

test('dates are listed by year, and a year can be shown with all of its days', async () => {
  const screens = await openList()
  const menu = menuOf(screens, 'C1')
  // The latest year comes first, but the days within a year run forwards: 1/1/2021 and 3/1/2021
  // stand before 5/2/2020 and 7/9/2020.
  expect([menu.columnKind, ...ticked(menu)]).toEqual(['date', '1/1/2021', '3/1/2021', '5/2/2020', '7/9/2020'])
  showOnly(screens, menu, '5/2/2020', '7/9/2020')
  expect(names(screens)).toBe('Ben Cleo')
})

test('a date that some cells contain as text is offered once, and all of its rows are shown', async () => {
  // The apostrophe makes Ben's entry a text, while Ada's is a real date. Both look the same on the
  // sheet, so one entry has to stand for both kinds of value.
  const screens = await openList(['Name | Since', 'Ada | 1/2/2024', "Ben | '1/2/2024", 'Cleo | 3/4/2023'])
  const menu = menuOf(screens, 'B1')
  expect(ticked(menu)).toEqual(['1/2/2024', '3/4/2023'])
  showOnly(screens, menu, '1/2/2024')
  expect(names(screens)).toBe('Ada Ben')
  showOnly(screens, menu, '3/4/2023')
  expect(names(screens)).toBe('Cleo')
})

test('the menu shows conditions as the user has written them', async () => {
  const screens = await openList()
  const condition = new CustomFilter({ operator: FilterOperator.contains, val: 'e' })
  const filter = new CustomFilters({ customFilters: [condition] })
  screens.editor.zyl_applyFilter({ ...menuOf(screens, 'A1'), filter })
  expect(names(screens)).toBe('Ben Cleo')
  const menu = menuOf(screens, 'A1')
  // The letter e occurs in Ben and Cleo but not in Ada or Dan. The ticks are derived from the
  // condition, which itself comes back unchanged.
  expect(ticked(menu)).toEqual(['-Ada', 'Ben', 'Cleo', '-Dan'])
  expect((menu.filter as CustomFilters).isEqual(filter)).toBe(true)
})

// Read as numbers or dates, the first three values would lose their form, for instance the leading
// zero of 0171234567. They have to match the texts as typed and return to the menu in the same
// form. The 7 of Dan is a number in the cell and is found as well.
test.each([
  ['0171234567', 'Ada'],
  ['12-05', 'Ben'],
  ['01/2', 'Cleo'],
  ['7', 'Dan'],
])('in a column of texts, the condition %s finds the same text', async (val, found) => {
  const screens = await openList([
    'Name | Code',
    "Ada | '0171234567",
    "Ben | '12-05",
    "Cleo | '01/2",
    'Dan | 7',
    'Eve |',
  ])
  const filter = new CustomFilters({ customFilters: [new CustomFilter({ operator: FilterOperator.equal, val })] })
  screens.editor.zyl_applyFilter({ ...menuOf(screens, 'B1'), filter })
  expect(names(screens)).toBe(found)
  const { customFilters = [] } = menuOf(screens, 'B1').filter as CustomFilters
  expect(customFilters.map(each => each.val)).toEqual([val])
})

test('blank cells can be filtered out, and cells without a format are found by "no fill"', async () => {
  const screens = await openList(['Name | Note', 'Ada | x', "Ben | '  ", 'Cleo |'])
  showOnly(screens, menuOf(screens, 'B1'), 'x')
  // Ben's note consists of two spaces, which count as blank just like the empty cell of Cleo, so
  // both rows disappear.
  expect(names(screens)).toBe('Ada')
  // An undefined value stands for "no fill". None of the three cells has a format, so all rows
  // have to come back.
  const noFill = new ColorFilter(colorSettings({ ofText: false, value: undefined }))
  screens.editor.zyl_applyFilter({ ...menuOf(screens, 'B1'), filter: noFill })
  expect(names(screens)).toBe('Ada Ben Cleo')
})

test('a date in a condition is shown as the user types it, and converted back to the same number', () => {
  const before = currentLocale()
  setCurrentLocale(findLocaleByTag('de-DE')!)
  const condition = new CustomFilter({ operator: FilterOperator.greaterThan, val: '3.2.2024 10:30' }).toStored()
  const offered = condition.toOffered({ isDate: true })
  const again = offered.toStored()
  // The locale is restored before anything is compared, so a failed comparison can't leave German
  // settings to the tests that follow.
  setCurrentLocale(before)
  // In German order 3.2.2024 is 3 February, which is day 45325 of the spreadsheet calendar. 10:30
  // is 10.5 / 24 = 0.4375 of a day, which gives 45325.4375 both before and after the trip through
  // the menu.
  expect([offered.val, condition.val, again.val]).toEqual(['03.02.2024 10:30:00', '45325.4375', '45325.4375'])
})

test('rows that were added below the list are filtered too, and redo hides the same rows as before', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  sheet.getRangeByAddress('A6')!.setValueText('Eve')
  sheet.getRangeByAddress('D6')!.setValueText('90')
  // The two largest amounts are 90 and 70, so Eve and Cleo remain. Eve's row lies below the
  // original range, which therefore has to grow from D5 to D6 in the same step.
  editor.zyl_applyFilter({ ...menuOf(screens, 'D1'), filter: new TopFilter({ val: 2 }) })
  expect([names(screens), sheet.autoFilter?.ref?.toA1()]).toEqual(['Cleo Eve', 'A1:D6'])
  const { history } = editor.workbook
  history.undo()
  expect([names(screens), sheet.autoFilter?.ref?.toA1()]).toEqual(['Ada Ben Cleo Dan Eve', 'A1:D5'])
  // With 100 Ada would now belong to the two largest. Redo still has to show Cleo and Eve, which
  // proves that it repeats the recorded rows instead of evaluating the filter again. The change
  // bypasses the history, as a new step would discard the redo.
  history.withoutRecording(() => sheet.getRangeByAddress('D2')!.setValueText('100'))
  history.redo()
  expect(names(screens)).toBe('Cleo Eve')
})

test.each<[kind: string, list: string, rows: string[]]>([
  ['have contents only beside it', 'A1:A3', ['a|note', 'x|n', 'y|n', '|n', '|n', 'total']],
  ['count another column', 'A1:B3', ['Guest|Town', 'x|Rome', 'y|Oslo', 'Number|=COUNTA(A2:A3)']],
  ['are its total and another list', 'A1:B3', ['In|Sum', 'x|3', 'y|7', '|=SUM(B2:B3)', 'Out|Sum', 'z|9', '|=SUM(B6)']],
])('rows below a list that %s are not filtered', async (_kind, list, rows) => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { sheet } = screens
  addFilterOrTable(sheet, CellRectangle.fromA1(list)!)
  showOnly(screens, menuOf(screens, 'A1'), 'x')
  // In all three sheets the row with y is the one item to be hidden. None of the rows further down
  // has x in column A, so any of them that was wrongly taken into the list would be hidden and
  // show up here.
  expect(rows.filter((_, row) => sheet.isRowHidden(row))).toEqual([rows[2]])
})

test('filtering scrolls back to the beginning of the list if the rest does not fill the screen', async () => {
  // With the heading in A1, Cleo stands in A2, A51 and A100 (i = 0, 49, 98), Ada fills A3 to A50,
  // and Ben fills A52 to A99.
  const rows = Array.from({ length: 99 }, (_, i) => (i % 49 === 0 ? 'Cleo' : i < 50 ? 'Ada' : 'Ben'))
  const screens = await openList(['Name', ...rows])
  const { editor, sheet } = screens
  const view = editor.view!.activeSheetView
  editor.view!.resize({ width: 600, height: 500 })
  const selectedAfter = (name: string, from: string): string => {
    // The menu must be opened before the start cell is selected, since menuOf itself selects A1.
    const menu = menuOf(screens, 'A1')
    screens.select(from)
    showOnly(screens, menu, name)
    // Clearing makes all rows visible for the next call, while the selection that the filter has
    // chosen stays and is returned.
    editor.zyl_clearFilters()
    return sheet.selection.activeRange.toA1()
  }
  freezePanes(view, 'firstRow')
  // A100 is hidden and nothing visible follows it, so the selection goes to the first Ada in A3.
  // The value 2 is the same row counted from 0, now at the top of the part that scrolls.
  expect([selectedAfter('Ada', 'A100'), view.visibleCellRange.r1]).toEqual(['A3', 2])
  // A100 itself contains Cleo and stays visible, but three rows don't fill the screen, so the
  // selection returns to the first of them.
  expect(selectedAfter('Cleo', 'A100')).toBe('A2')
  // The 48 rows with Ben are more than the screen can hold, so a start cell that remains visible
  // keeps its place.
  expect(selectedAfter('Ben', 'A80')).toBe('A80')
  // The first row that the filter shows is frozen.
  freezePanes(view, undefined, { column: 0, row: 3 })
  // Rows 1 to 3 are frozen, so A2 is on the screen in any case, and A51 is the first match in the
  // part that scrolls.
  expect(selectedAfter('Cleo', 'A100')).toBe('A51')
})

test('undoing a filter shows the list again, even if the active cell is in its frozen header', async () => {
  // Index 40 puts Ben into sheet row 41, the only data row that the filter leaves visible.
  const screens = await openList(['Name', ...Array.from({ length: 50 }, (_, i) => (i === 40 ? 'Ben' : 'Ada'))])
  const { editor } = screens
  const view = editor.view!.activeSheetView
  editor.view!.resize({ width: 600, height: 500 })
  freezePanes(view, 'firstRow')
  screens.select('A1')
  showOnly(screens, menuOf(screens, 'A1'), 'Ben')
  editor.view!.showCell(view, { row: 90, column: 0 })
  editor.zyl_undo()
  // The screen was far below the list. Undo brings the first row under the frozen header back into
  // view, while the selection stays in the header.
  expect([view.visibleCellRange.r1, screens.sheet.selection.activeRange.toA1()]).toEqual([1, 'A1'])
  // Redo hides the rows on the screen, and the only one that remains is above it.
  editor.view!.showCell(view, { row: 60, column: 0 })
  // Coming from row 60 below, the view stops with row 45 near its upper edge, so that Ben's row 41
  // is out of sight.
  editor.view!.showCell(view, { row: 45, column: 0 })
  editor.zyl_redo()
  expect(view.visibleCellRange.r1).toBe(41)
  // Other steps don't scroll if they concern the header, which is visible.
  editor.zyl_setRowHeight(40)
  editor.view!.showCell(view, { row: 90, column: 0 })
  // The height belongs to row 0, where the active cell is. This row is frozen and therefore in
  // view already, so undo has no reason to leave the area around row 90.
  editor.zyl_undo()
  expect(view.visibleCellRange.r1).toBeGreaterThan(60)
})

describe('range that the sort page offers to sort', () => {
  // No settings are returned if the range can't be sorted. The reported errors then take the place
  // of the address, so one comparison covers both outcomes.
  const prepare = (screens: TestScreens) => {
    const settings = prepareSortSettings(screens.editor.view!.activeSheetView, false)
    return settings ? settings.range.toA1() : screens.errors
  }

  // Selections that stay within the columns of the table are fitted to its rows without the
  // header, even if they reach below it like A1:B6. Those that also touch column C beside the
  // table are refused.
  test.each([
    ['A2', 'A2:B3'],
    ['A1:B6', 'A2:B3'],
    ['A1:C3', ['DataRangeError']],
    ['B2:D3', ['DataRangeError']],
  ])('with %s selected and a table in A1:B3, is %j', async (selected, expected) => {
    const screens = await TestScreens.open({ Sheet1: ['t|u|k', '3|1|k', '2|1|k'] })
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A1:B3')!, 'Any')
    screens.select(selected)
    expect(prepare(screens)).toEqual(expected)
  })

  test('is missing for a filter that has only headers, until rows are added', async () => {
    const screens = await TestScreens.open({ Sheet1: ['t|u'] })
    screens.select('A1')
    screens.editor.zyl_setFilter(true)
    // A filter on A1:B1 has no row to sort, so the page reports an error, and sorting by the
    // button leaves no sort state behind. One value in A2 is enough to make A2:B2 sortable.
    expect(prepare(screens)).toEqual(['DataRangeError'])
    screens.editor.zyl_sortByColumn({ cellId: 'A1', displayName: undefined }, {})
    expect(screens.sheet.autoFilter?.sortState).toBeUndefined()
    screens.sheet.getRangeByAddress('A2')!.setValueText('1')
    expect(prepare(screens)).toBe('A2:B2')
  })

  test('is not sorted if a password unlocks only one of its cells', async () => {
    const screens = await TestScreens.open({ Sheet1: ['3|x', '2|y', '1|z'] })
    const { editor, sheet } = screens
    sheet.passwordRanges = [new UserProtectedRange({ ranges: [CellRectangle.fromA1('A1')!], hashValue: 'x' })]
    // Flags of a sheet protection name what is locked, so sort: false permits sorting as such. The
    // cells other than A1 remain locked, though, and sorting would overwrite them.
    sheet.protection = new SheetProtectionInfo({ sheet: true, sort: false }).share()
    screens.select('A1:B3')
    const view = editor.view!.activeSheetView
    const settings = prepareSortSettings(view, false)
    if (settings) applySortSettings(view, Object.assign(settings, { levels: [{ key: 0 }] }))
    expect([screens.rows(), screens.errors]).toEqual([['3|x', '2|y', '1|z'], ['ProtectedSheetCellError']])
  })
})

test('sorting cells that extend beyond a filter does not change the range of the filter', async () => {
  // The added column E is empty, so the list around B2 still ends at D although F has contents.
  const screens = await openList(customers.map(row => `${row} | | 1`))
  const { editor, sheet } = screens
  editor.zyl_sortByColumn({ cellId: 'D1', displayName: undefined }, {})
  screens.select('D2:F4')
  editor.zyl_sortCells(true, false)
  // Sorting D2:F4 moves only a part of the filtered cells, so the order by D that was stored
  // before no longer holds and is dropped. The range must not grow to F.
  expect([sheet.autoFilter?.ref?.toA1(), sheet.autoFilter?.sortState]).toEqual(['A1:D5', undefined])
})

describe('sorting cells beside a filter', () => {
  const paid = ['Due in May|', 'Name|Sum|Paid', 'Cleo|3|yes', 'Ada|1|no', 'Ben|2|maybe']

  // Ascending order of Paid is maybe, no, yes. If the selection expands, whole rows follow and the
  // names read Ben, Ada, Cleo. If it doesn't, the other cells stay and just the selected column
  // changes, so Cleo gets maybe. The title and the headings in rows 1 and 2 keep their places
  // either way.
  test.each<[selected: string, advice: string, expands: boolean, sorted: string[]]>([
    ['C4', 'SortExpandSilently', true, ['Name|Sum|Paid', 'Ben|2|maybe', 'Ada|1|no', 'Cleo|3|yes']],
    ['C2:C5', 'SortAskExpand', true, ['Name|Sum|Paid', 'Ben|2|maybe', 'Ada|1|no', 'Cleo|3|yes']],
    ['C2:C5', 'SortAskExpand', false, ['Name|Sum|Paid', 'Cleo|3|maybe', 'Ada|1|no', 'Ben|2|yes']],
    ['C3:C5', 'SortAskExpand', false, ['Name|Sum|Paid', 'Cleo|3|maybe', 'Ada|1|no', 'Ben|2|yes']],
    ['A2:A5', 'SortAskExpand', false, ['Name|Sum|Paid', 'Ada|3|yes', 'Ben|1|no', 'Cleo|2|maybe']],
    ['A1:A5', 'SortAskExpand', false, ['Name|Sum|Paid', 'Ada|3|yes', 'Ben|1|no', 'Cleo|2|maybe']],
  ])('with %s selected (%s, %s) leaves the headings in place', async (selected, advice, expands, sorted) => {
    const screens = await TestScreens.open({ Sheet1: paid })
    const { editor, sheet } = screens
    addFilterOrTable(sheet, CellRectangle.fromA1('A2:B5')!)
    screens.select(selected)
    expect(editor.zyl_getSortAdvice()).toBe(advice)
    editor.zyl_sortCells(false, expands)
    expect(screens.rows()).toEqual(['Due in May', ...sorted])
    expect(sheet.autoFilter?.ref?.toA1()).toBe('A2:B5')
  })

  test('that begins far below other rows leaves these and the headings in place', async () => {
    // The twelve notes touch the headings in row 13 without an empty row between them, so all of
    // it is one block of cells. Just rows 14 to 16 may move.
    const above = Array.from({ length: 12 }, (_, i) => `Note ${i}`)
    const screens = await TestScreens.open({ Sheet1: [...above, ...paid.slice(1)] })
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A13:B16')!)
    screens.select('C15')
    screens.editor.zyl_sortCells(false, true)
    const sorted = ['Name|Sum|Paid', 'Ben|2|maybe', 'Ada|1|no', 'Cleo|3|yes']
    expect(screens.rows('A1:C16')).toEqual([...above, ...sorted])
  })

  test('or a table leaves the heading in place', async () => {
    const screens = await TestScreens.open({ Sheet1: paid.slice(1) })
    // A table is treated differently from a filter: although expansion is requested, its rows
    // stay, and column C beside it is sorted alone.
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A1:B4')!, 'Any')
    screens.select('C3')
    screens.editor.zyl_sortCells(false, true)
    expect(screens.rows()).toEqual(['Name|Sum|Paid', 'Cleo|3|maybe', 'Ada|1|no', 'Ben|2|yes'])
  })

  test('above it leaves the filtered rows alone', async () => {
    // A1 and A2 lie directly on top of the filtered list. They are sorted between themselves, and
    // Cleo stays before Ada.
    const screens = await TestScreens.open({ Sheet1: ['b', 'a', 'Name|Sum', 'Cleo|3', 'Ada|1'] })
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A3:B5')!)
    screens.select('A1')
    screens.editor.zyl_sortCells(false, true)
    expect(screens.rows()).toEqual(['a', 'b', 'Name|Sum', 'Cleo|3', 'Ada|1'])
  })
})

// Numbers come before texts in ascending order, so the column First becomes 6, 7, x. The x stands
// right below the heading, where it could pass for a second heading, but its row has to move like
// the others.
test.each<[selected: string, expands: boolean, sorted: string[]]>([
  ['B2:B4', true, ['Ben|6|8', 'Cleo|7|9', 'Ada|x|5']],
  ['B2:B4', false, ['Ada|6|5', 'Cleo|7|9', 'Ben|x|8']],
  ['A2:C4', false, ['Ben|6|8', 'Cleo|7|9', 'Ada|x|5']],
])('a text instead of a number is sorted like the other selected rows (%s, %s)', async (selected, expands, sorted) => {
  const screens = await TestScreens.open({ Sheet1: ['Name|First|Second', 'Ada|x|5', 'Cleo|7|9', 'Ben|6|8'] })
  screens.select(selected)
  // The active cell decides which column gives the order. This matters for A2:C4, which would
  // otherwise begin with the names in column A.
  screens.sheet.selection.activeCell = { row: 1, column: 1 }
  screens.editor.zyl_sortCells(false, expands)
  expect(screens.rows()).toEqual(['Name|First|Second', ...sorted])
})

// Only the selected part of the list is compared. Its first row is an ordinary item in both cases,
// although Eva has texts where other rows have numbers, and although the second list has no
// headings at all.
test.each<[kind: string, rows: string[], selected: string, sorted: string[]]>([
  [
    'all selected rows are sorted, even if the first one has only texts',
    ['Name|First|Second', 'Ada|2|5', 'Eva|x|x', 'Dan|6|8'],
    'A3:C4',
    ['Dan|6|8', 'Eva|x|x'],
  ],
  ['no names are expected if the list has none', ['3|6', '5|7', '?|9', '2|8'], 'A2:C4', ['2|8', '5|7', '?|9']],
])('in the middle of a list, %s', async (_kind, rows, selected, sorted) => {
  const screens = await TestScreens.open({ Sheet1: rows })
  screens.select(selected)
  screens.editor.zyl_sortCells(false, false)
  expect(screens.rows(selected)).toEqual(sorted)
  screens.undoAll()
})

describe('sorting selected columns', () => {
  // The empty rows 3 and 7 set the list in A4:C6 apart from the title above and the note below.
  // Selecting whole columns must therefore swap rows 5 and 6 and nothing else.
  const rows = ['Guests||', 'Host|Ben', '', 'Name|Town|Paid', 'Cleo|Rome|5', 'Ada|Oslo|9', '', 'Note|Bring cake']
  const whole = ['Ada|Oslo|9', 'Cleo|Rome|5']

  test.each<[selected: string, advice: string, expands: boolean, sorted: string[]]>([
    ['A:A', 'SortAskExpand', true, whole],
    ['A:A', 'SortAskExpand', false, ['Ada|Rome|5', 'Cleo|Oslo|9']],
    ['B:B', 'SortAskExpand', true, whole],
    ['A:C', 'SortAsIs', false, whole],
  ])('leaves titles and notes around the list in place with %s (%s, %s)', async (selected, advice, expands, sorted) => {
    // A merged title lies inside the selected columns but outside the list, so it must not lead to
    // an error. Both forms of the title have to give the same result.
    for (const isMerged of [false, true]) {
      const screens = await TestScreens.open({ Sheet1: rows })
      const { editor, sheet } = screens
      if (isMerged) editor.workbook.history.withoutRecording(() => mergeCells(sheet.getRangeByAddress('A1:C1')!))
      screens.select(selected)
      expect(editor.zyl_getSortAdvice()).toBe(advice)
      editor.zyl_sortCells(false, expands)
      expect([screens.rows(), screens.errors]).toEqual([
        ['Guests', ...rows.slice(1, 4), ...sorted, ...rows.slice(6)],
        [],
      ])
      expect(sheet.selection.activeRange.toA1()).toBe(selected)
    }
  })

  test('includes all cells of a column without neighbours', async () => {
    // Here the gap does not end the range, unlike in the list with several columns: the 1 below
    // the empty cell takes part, and the empty cell moves to the end.
    const screens = await TestScreens.open({ Sheet1: ['3', '2', '', '1'] })
    screens.select('A:A')
    screens.editor.zyl_sortCells(false, false)
    expect(screens.rows()).toEqual(['1', '2', '3'])
  })
})

test('sorting by a filter button keeps headers and hidden rows in place, and is stored with the filter', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  // Dan has no town and is hidden. Sorting by the amounts 70, 50, 30 then gives Cleo, Ada, Ben,
  // and Dan keeps the last row although he is part of the range.
  showOnly(screens, menuOf(screens, 'B1'), 'Bergen', 'Oslo')
  editor.zyl_sortByColumn({ cellId: 'D1', displayName: undefined }, { isDescending: true })
  expect(screens.rows('A1:A5')).toEqual(['Name', 'Cleo', 'Ada', 'Ben', 'Dan'])
  // The stored condition covers the whole column below its header, including the hidden row 5.
  expect(sheet.autoFilter?.sortState?.sortConditions?.[0]?.ref?.toA1()).toBe('D2:D5')
  expect(menuOf(screens, 'D1').sortState?.sortConditions?.[0]?.descending).toBe(true)
  editor.zyl_clearFilters()
  expect([sheet.autoFilter?.sortState, names(screens)]).toEqual([undefined, 'Cleo Ada Ben Dan'])
  const steps = screens.undoAll()
  // The four steps are switching the filter on, choosing the towns, sorting, and clearing the
  // filters.
  expect(steps).toBe(4)
})

test('sorting takes the rows into a filter that has only headers, and undo removes them again', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Name|Sum'] })
  const { editor, sheet } = screens
  screens.select('A1:B1')
  editor.zyl_setFilter(true)
  // These rows are entered after the filter was created, so its range is still A1:B1 when the sort
  // begins.
  for (const [cell, text] of Object.entries({ A2: 'Ben', A3: 'Ada' })) sheet.getRangeByAddress(cell)!.setValueText(text)
  editor.zyl_sortByColumn({ cellId: 'A1', displayName: undefined }, {})
  expect(names(screens)).toBe('Ada Ben')
  // The range grows to the two new rows, and the sort state begins at r1 = 1, which is the row
  // below the headers. One undo has to revert both the order and the range.
  expect([sheet.autoFilter?.ref?.toA1(), menuOf(screens, 'A1').sortState]).toMatchObject(['A1:B3', { ref: { r1: 1 } }])
  editor.zyl_undo()
  expect([sheet.autoFilter?.ref?.toA1(), names(screens)]).toEqual(['A1:B1', 'Ben Ada'])
})

test('colours that look the same are offered once, and rows can be sorted and filtered by colour', async () => {
  const screens = await openList()
  const { editor, sheet } = screens
  const paint = (row: number, rgb: number): void => {
    // The font is copied because the default style is shared, and changing it directly would
    // recolour more than this cell.
    const font = DefaultStyles.font.copy()
    font.color = new RgbColor({ rgb })
    sheet.changeCell(row, 0, cell => (cell.format = new CellFormat({ font })))
  }
  paint(1, 0)
  paint(3, 0xff0000)
  const menu = menuOf(screens, 'A1')
  // Ada's explicit black looks like the automatic colour of Ben and Dan, so both make one entry,
  // and Cleo's red is the second. Without any filled cell there is no choice of fills.
  expect([menu.fillColors.length, menu.fontColors.length]).toEqual([0, 2])
  const value = menu.fontColors.find(color => color?.getRgb(undefined) === 0xff0000)
  // Sorting by a colour brings the matching rows to the top and leaves the others in their order,
  // so Cleo goes before Ada, Ben and Dan.
  editor.zyl_sortByColumn(menu, { color: { ofText: true, value } })
  expect(names(screens)).toBe('Cleo Ada Ben Dan')
  editor.zyl_applyFilter({ ...menu, filter: new ColorFilter(colorSettings({ ofText: true, value })) })
  expect(names(screens)).toBe('Cleo')
})

test('a saved filter hides the same rows when it is opened again', async () => {
  const screens = await openList()
  const { editor } = screens
  showOnly(screens, menuOf(screens, 'C1'), '5/2/2020', '3/1/2021')
  const opened = createWorkbook()
  new XlsyFileReader().read(new XlsyFileWriter(editor.workbook).write(), opened)
  const [sheet] = opened.sheets
  // Ada and Ben have the chosen dates, so rows 3 and 4 are hidden. Row 5 is below the list and
  // checks that hiding doesn't go too far.
  const hidden = [1, 2, 3, 4, 5].filter(row => sheet!.isRowHidden(row))
  expect(hidden).toEqual([3, 4])
  // The hidden rows may simply have been read from the file. Applying the filter again shows that
  // its saved conditions lead to the same rows.
  applyFilter(sheet!, sheet!.autoFilter!)
  expect([1, 2, 3, 4, 5].filter(row => sheet!.isRowHidden(row))).toEqual(hidden)
})

describe('in a selection with rows that a filter hides', () => {
  async function selectFiltered(): Promise<TestScreens> {
    // Both rows with b are hidden, sheet rows 3 and 5, so the selection A2:B5 consists of the
    // visible rows 2 and 4 with gaps.
    const screens = await openList(['Kind|Sum', 'a|1', 'b|2', 'a|3', 'b|4'])
    showOnly(screens, menuOf(screens, 'A1'), 'a')
    screens.select('A2:B5')
    return screens
  }
  const rangesOf = (areas: readonly { readonly range: CellRectangle }[]): string =>
    areas.map(({ range }) => range.toA1()).join(' ')

  test('cells are only merged row by row, and links only put on visible cells', async () => {
    const { editor, errors, sheet } = await selectFiltered()
    const { Merge, MergeAcross, None } = c_oZylMergeOptions
    // Several selected cells have contents, but no loss is announced for a merge that is refused
    // in the next step. One merged area over A2:B5 would swallow the hidden rows.
    expect(editor.zyl_mergeCellsDataLost(Merge)).toBe(false)
    editor.zyl_mergeCells(Merge)
    expect([errors, rangesOf(sheet.merges.all())]).toEqual([['SheetFilterOverlapError'], ''])
    editor.zyl_mergeCells(MergeAcross)
    // Merging across treats the rows one by one, so it can leave out rows 3 and 5. The links below
    // are divided in the same way.
    expect(rangesOf(sheet.merges.all())).toBe('A2:B2 A4:B4')
    editor.zyl_mergeCells(None)
    editor.zyl_insertLink({ address: 'https://a.example', text: 'a', tip: '' })
    expect([rangesOf(sheet.merges.all()), rangesOf(sheet.hyperlinks.all())]).toEqual(['', 'A2:B2 A4:B4'])
  })

  test('as many rows are inserted as are visible', async () => {
    const screens = await selectFiltered()
    screens.editor.zyl_insertLines('rows')
    // Four rows are selected, but just two of them are visible, so two empty rows appear above the
    // selection.
    expect(screens.rows()).toEqual(['Kind|Sum', '', '', 'a|1', 'b|2', 'a|3', 'b|4'])
  })

  test('empty cells are filled, although hidden cells below them have contents', async () => {
    const screens = await openList(['Kind|Sum', 'a|1', 'b|2', 'a|', 'b|4', 'a|'])
    showOnly(screens, menuOf(screens, 'A1'), 'a')
    screens.select('B2:B6')
    screens.editor.zyl_fillHandleDone()
    // B4 and B6 take the 1 from the visible cell above them. The hidden 2 and 4 are neither copied
    // nor overwritten.
    expect(screens.rows('B1:B6')).toEqual(['Sum', '1', '2', '1', '4', '1'])
  })

  test('no cells are dragged over hidden ones', async () => {
    const screens = await selectFiltered()
    const { editor, errors } = screens
    const move = (from: string, to: string): void =>
      moveRange(editor.view!.activeSheetView, CellRectangle.fromA1(from)!, CellRectangle.fromA1(to)!)
    // The target includes B3, which is hidden, so the move is refused and the column stays as it
    // was.
    move('B1:B2', 'B2:B3')
    expect([errors, screens.rows('B1:B5')]).toEqual([['SheetFilterOverlapError'], ['Sum', '1', '2', '3', '4']])
    // Moving sideways keeps the cells in their rows, so it is allowed, and the hidden 2 and 4 go
    // along.
    move('B1:B5', 'D1:D5')
    expect(screens.rows('D1:D5')).toEqual(['Sum', '1', '2', '3', '4'])
  })
})

test('a filter by numbers keeps its rows after these have got another number format', async () => {
  const screens = await openList(['Size|Kind', '1.46|a', '1.5|a', '2.5|a', '1.5|b'])
  const { editor, sheet } = screens
  showOnly(screens, menuOf(screens, 'A1'), '1.5')
  showOnly(screens, menuOf(screens, 'B1'), 'a')
  screens.select('A2:A5')
  editor.zyl_setCellProperty('numberFormat', '0.00')
  // Just the visible cell A3 gets the new format, so the menu lists 1.50 next to the unchanged
  // 2.5. It must stay ticked, which requires the filter to compare numbers rather than displayed
  // texts.
  expect(ticked(menuOf(screens, 'A1'))).toEqual(['-1.46', '1.50', '-2.5'])
  screens.select('A2:A5')
  editor.zyl_setCellProperty('numberFormat', 'General')
  expect(ticked(menuOf(screens, 'A1'))).toEqual(['-1.46', '1.5', '-2.5'])
  screens.select('B1')
  editor.zyl_clearColumnFilter('B1')
  // Row 4 was hidden by the other column alone. Its 1.5 still passes the filter by size, so it
  // returns together with row 2.
  expect([1, 2, 3, 4].filter(row => !sheet.isRowHidden(row))).toEqual([2, 4])
})

test('a filter by a number shows no rows with similar numbers after one of them was typed', async () => {
  // In binary arithmetic 0.1 + 0.2 is 0.30000000000000004. The entry 0.30 chosen from the menu has
  // to keep matching this cell, even after its format is changed.
  const screens = await openList(['Size|Town', '4|Bergen', '4.4|Oslo', '4|Bergen', '=0.1+0.2|Lund'])
  const { sheet } = screens
  setNumberFormat(sheet.getRangeByAddress('A5')!, '0.00')
  showOnly(screens, menuOf(screens, 'A1'), '4', '0.30')
  // Typing doesn't apply the filter again, so row 1 remains visible for now, and the menu of Town
  // still leaves out Oslo.
  sheet.getRangeByAddress('A2')!.setValueText('4.4')
  setNumberFormat(sheet.getRangeByAddress('A5')!, 'General')
  const menu = menuOf(screens, 'B1')
  expect(ticked(menu)).toEqual(['Bergen', 'Lund'])
  showOnly(screens, menu, 'Bergen', 'Lund')
  // The second filter evaluates the first one anew: row 1 now holds 4.4, which is close to 4 but
  // not chosen, and disappears. Rows 3 and 4 still have 4 and 0.3.
  expect([1, 2, 3, 4].filter(row => !sheet.isRowHidden(row))).toEqual([3, 4])
})

test('a filter by numbers shows the same rows on a device with another decimal sign', async () => {
  const screens = await openList(['Name | Size', 'a | 1.5', 'b | 2.5', 'c | 1234.5', 'd | 3'])
  const { workbook } = screens.editor
  setNumberFormat(screens.sheet.getRangeByAddress('B4')!, '#,##0.0')
  showOnly(screens, menuOf(screens, 'B1'), '1.5', '1,234.5', '3')
  const file = new XlsyFileWriter(workbook).write()
  const before = currentLocale()
  // The file is written with the former locale and read with the German one, as if it had changed
  // devices.
  setCurrentLocale(findLocaleByTag('de-DE')!)
  try {
    const opened = createWorkbook()
    new XlsyFileReader().read(file, opened)
    const filter = opened.sheets[0]!.autoFilter
    // These are the same three numbers in German spelling, with a comma for decimals and a dot for
    // thousands. They stand in numeric order: 1.5, 3, 1234.5.
    expect(filter?.filterColumns?.[0]?.filters?.values).toEqual(['1,5', '3', '1.234,5'])
  } finally {
    setCurrentLocale(before)
  }
})

describe('switching filters on and off', () => {
  test('switching off shows all rows in the same step', async () => {
    const screens = await openList()
    const { editor, sheet } = screens
    showOnly(screens, menuOf(screens, 'A1'), 'Ada')
    // Removing the filter and showing its rows have to form one step, so that a single undo brings
    // back both and Ada is alone again.
    editor.zyl_setFilter(false)
    expect([sheet.autoFilter, names(screens)]).toEqual([undefined, 'Ada Ben Cleo Dan'])
    editor.workbook.history.undo()
    expect(names(screens)).toBe('Ada')
    screens.undoAll()
  })

  test('filters selected columns from the names of their list on, not from a title above it', async () => {
    // The constant prices is declared further down. This works because the body of a test runs
    // after the whole module has been evaluated.
    const screens = await TestScreens.open({ Sheet1: ['Prices||', '', ...prices] })
    const { editor, sheet } = screens
    for (const selected of ['B:B', 'A:B']) {
      screens.select(selected)
      editor.zyl_setFilter(true)
      // The names stand in row 3, and the items end in row 6. The title, the empty row and the
      // totals are left out, and a single selected column limits the filter to that column.
      expect(sheet.autoFilter?.ref?.toA1()).toBe(selected === 'B:B' ? 'B3:B6' : 'A3:B6')
      editor.zyl_setFilter(false)
      expect(sheet.autoFilter).toBeUndefined()
    }
  })

  // H9 is empty and has nothing around it, and A4:B6 lies partly in the table A1:D5. Both are
  // reported as a wrong range, and no filter is created.
  test.each([
    ['there is nothing to filter around an empty cell without neighbours', 'H9'],
    ['cells of a table cannot get another filter', 'A4:B6'],
  ])('%s', async (_, selected) => {
    const screens = await TestScreens.open({ Sheet1: customers })
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A1:D5')!, 'Any')
    screens.select(selected)
    screens.editor.zyl_setFilter(true)
    expect([screens.sheet.autoFilter, screens.errors]).toEqual([undefined, ['DataRangeError']])
  })

  test('on a protected sheet nothing happens, without an error', async () => {
    const screens = await TestScreens.open({ Sheet1: customers })
    screens.sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
    screens.editor.zyl_setFilter(true)
    expect([screens.sheet.autoFilter, screens.errors]).toEqual([undefined, []])
    // The filter is put into the model directly, since the command does nothing here. The menu
    // must still refuse to open on the protected sheet.
    addFilterOrTable(screens.sheet, CellRectangle.fromA1('A1:D5')!)
    expect(openFilterMenuAtCursor(screens.editor.view!.activeSheetView)).toBe(false)
  })
})

/**
 * The totals follow the items without an empty row and build on each other: Sum reads the items,
 * Tax reads Sum, and Total reads both. Moving any of them, or an item past them, would change the
 * results.
 */
const prices = ['Name | Price', 'c | 3', 'a | 1', 'b | 2', 'Sum | =SUM(B2:B4)', 'Tax | =B5*0.2', 'Total | =B5+B6']
/**
 * Expected rows have no spaces around |, which is how the cells are read back. The formulas are
 * the same as before because the items move only within B2:B4.
 */
const sortedPrices = ['Name|Price', 'a|1', 'b|2', 'c|3', 'Sum|=SUM(B2:B4)', 'Tax|=B5*0.2', 'Total|=B5+B6']

describe('totals below a list keep their places', () => {
  // In the last case the user has included the totals in the filter. They are then subject to it,
  // but sorting still has to leave them in rows 5 to 7.
  test.each([
    ['the list around a cell', 'A3', 'A1:B4'],
    ['the data alone', 'A1:B4', 'A1:B4'],
    ['whole columns', 'A:B', 'A1:B4'],
    ['the list and its totals', 'A1:B7', 'A1:B7'],
  ])('when the list is sorted with a filter on %s', async (_name, selected, filtered) => {
    const screens = await TestScreens.open({ Sheet1: prices })
    const { editor, sheet } = screens
    screens.select(selected)
    editor.zyl_setFilter(true)
    expect(sheet.autoFilter?.ref?.toA1()).toBe(filtered)
    editor.zyl_sortByColumn({ cellId: 'A1', displayName: undefined }, {})
    expect(screens.rows()).toEqual(sortedPrices)
    showOnly(screens, menuOf(screens, 'A1'), 'b')
    const hidden = [1, 2, 3, 4, 5, 6].filter(row => sheet.isRowHidden(row))
    // After sorting, b is in sheet row 2, so a and c in rows 1 and 3 are hidden. The totals in
    // rows 4 to 6 are hidden too if the filter covers them.
    expect(hidden).toEqual(filtered === 'A1:B7' ? [1, 3, 4, 5, 6] : [1, 3])
    screens.undoAll()
  })

  // These rows follow the total directly and look like items to varying degrees: plain texts, a
  // label with a number, a number first, or calculations with the total. None of them may be
  // sorted or filtered.
  test.each([
    [['Please pay by 31 January']],
    [['Account | 12345678', 'Please pay by 31 January']],
    [['12345678 | Account', '20030400 | Bank']],
    [['Account | 12345678', 'Customer | 777', 'Invoice | 2026']],
    [['Paid | 10', 'Open | =B5-B6']],
    [['Paid in May | 10', 'Paid in June | 5', 'Open | =B5-B6-B7']],
    [['Shipping | 12', 'Discount | -2', 'Net | =SUM(B5:B7)', 'Gross | =B8*1.2']],
  ])('with %j below them', async notes => {
    const debts = ['Owner | Debt', 'Rossi | 30', 'Meyer | -5', 'Berger | 20', 'Total | =SUM(B2:B4)', ...notes]
    // From the largest debt down, the items are 30, 20 and -5. The rows from Total on are copied
    // from the input, with just the spaces removed.
    const sorted = [
      'Owner|Debt',
      'Rossi|30',
      'Berger|20',
      'Meyer|-5',
      ...debts.slice(4).map(row => row.replace(' | ', '|')),
    ]
    // The first three passes sort by the filter button, the undefined one sorts around B3 without
    // a filter. All four must agree on where the list ends.
    for (const filtered of ['A1:B4', 'A3', 'A:B', undefined]) {
      const screens = await TestScreens.open({ Sheet1: debts })
      const { editor, sheet } = screens
      screens.select(filtered ?? 'B3')
      if (filtered) {
        editor.zyl_setFilter(true)
        editor.zyl_sortByColumn({ cellId: 'B1', displayName: undefined }, { isDescending: true })
      } else {
        editor.zyl_sortCells(true, true)
      }
      expect(screens.rows()).toEqual(sorted)
      if (!filtered) continue
      showOnly(screens, menuOf(screens, 'A1'), 'Rossi')
      // Berger and Meyer are hidden, while the total and the notes from row 4 on stay visible.
      expect([2, 3, 4, 5, 6].filter(row => sheet.isRowHidden(row))).toEqual([2, 3])
      screens.undoAll()
    }
  })

  // The first Sum lies between items and is part of the list, but the last one stands below it as
  // a total, so the filter ends at row 6. Items may not cross a subtotal: a and b change places,
  // and so do c and d.
  test.each([[[]], [['Total | =B4+B7']], [['Total | =SUBTOTAL(9,B2:B7)']]])(
    'but subtotals of groups belong to the list, and each group is sorted by itself, also with %j below them',
    async total => {
      const groups = ['a | 1', 'b | 2', 'Sum | =SUBTOTAL(9,B2:B3)', 'c | 3', 'd | 4', 'Sum | =SUBTOTAL(9,B5:B6)']
      const screens = await TestScreens.open({ Sheet1: ['Item | Cost', ...groups, ...total] })
      screens.select('A2')
      screens.editor.zyl_setFilter(true)
      expect(screens.sheet.autoFilter?.ref?.toA1()).toBe('A1:B6')
      const sorted = ['b|2', 'a|1', 'Sum|=SUBTOTAL(9,B2:B3)', 'd|4', 'c|3', 'Sum|=SUBTOTAL(9,B5:B6)']
      const sorts = [
        () => screens.editor.zyl_sortByColumn({ cellId: 'B1', displayName: undefined }, { isDescending: true }),
        () => screens.editor.zyl_sortCells(true, true),
      ]
      for (const sort of sorts) {
        screens.select('B2')
        sort()
        // The slice leaves out the heading and a possible total, so one expected list serves all
        // three sheets.
        expect(screens.rows().slice(1, 7)).toEqual(sorted)
        screens.editor.zyl_undo()
        // Undo also has to restore the selection, which was B2 before the sort.
        expect(screens.sheet.selection.activeRange.toA1()).toBe('B2')
      }
    },
  )

  test('and sorting changes no sum of a group, also with headings, a single row or the last sum as the total', async () => {
    const food = ['Food |', 'a | 1', 'b | 2', 'Sum | =SUM(B3:B4)']
    const rent = ['Rent |', 'c | 3', 'Sum | =SUM(B7:B7)']
    const screens = await TestScreens.open({
      Sheet1: ['Item | Cost', ...food, ...rent, 'Fun |', 'd | 4', 'e | 5', 'Sum | =SUM(B10:B11)'],
    })
    // The heading of the first group is merged. It must neither prevent the sort nor move.
    mergeCells(screens.sheet.getRangeByAddress('A2:B2')!)
    screens.select('B3')
    screens.editor.zyl_sortCells(true, true)
    // The items are in descending order within their groups, b before a and e before d. The group
    // Rent has one item and stays as it is.
    expect(screens.rows('A1:A12').join(' ')).toBe('Item Food b a Sum Rent c Sum Fun e d Sum')
    // A range of one cell is written in its short form, so SUM(B7:B7) is read back as SUM(B7).
    // Apart from this the sums are unchanged.
    expect(screens.rows('B1:B12').filter(text => text.startsWith('='))).toEqual([
      '=SUM(B3:B4)',
      '=SUM(B7)',
      '=SUM(B10:B11)',
    ])
  })

  // The last column gives the names expected after the heading. In the first row Pay stays on top
  // because the others are subtracted from it. Two sums over B2:B3 and B4:B5 divide four items
  // into pairs, so c, a, d, b becomes a, c, b, d instead of one sorted run.
  test.each([
    ['a difference', ['Item|Cost', 'Pay|900', 'Rent|500', 'Food|300', 'Left|=B2-SUM(B3:B4)'], 'Pay Food Rent'],
    ['a difference of single cells', ['Item|Cost', 'Pay|9', 'Rent|5', 'Food|3', 'Left|=B2-B3-B4'], 'Pay Food Rent'],
    ['two sums of its rows', ['Item|Cost', 'c|3', 'a|1', 'd|4', 'b|2', '', '|=SUM(B2:B3)', '|=SUM(B4:B5)'], 'a c b d'],
    ['a sum of only some rows', ['Item|Cost', 'c|3', 'a|1', 'd|4', 'b|2', 'Sum|=SUM(B2:B3)'], 'a c b d Sum'],
    ['added cells', ['Item|Cost', 'c|3', 'a|1', 'b|2', 'Sum|=B2+B3+B4'], 'a b c'],
    ['an average of added cells', ['Item|Cost', 'c|3', 'a|1', 'b|2', 'Average|=(B2+B3+B4)/3'], 'a b c'],
    ['a number of names', ['Item|Cost', 'c|3', 'a|1', 'b|2', 'Items|=COUNTA(A2:A4)'], 'a b c'],
    [
      'the numbers of its answers',
      ['Item|Answer', 'c|yes', 'a|no', 'b|yes', 'yes|=COUNTIF(B$2:B$4,A5)', 'no|=COUNTIF(B$2:B$4,A6)'],
      'a c b yes no',
    ],
    ['a power of single cells', ['Item|Value', 'c|3', 'b|2', 'Result|=POWER(B2,B3)'], 'c b'],
    ['a sum without the name of the column', ['Item|2023', 'c|3', 'a|1', 'b|2', 'Sum|=SUM(B2:B4)'], 'a b c'],
  ])('and sorting a list never changes %s below it', async (_kind, rows, sorted) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select('B3')
    screens.editor.zyl_sortCells(false, true)
    // The pattern fixes the beginning of the column, so an expected text may stop before the
    // totals.
    expect(screens.rows('A1:A9').join(' ')).toMatch(new RegExp(`^Item ${sorted}`))
    screens.undoAll()
  })

  // In the first sheet each total has a single item, so there is nothing that could change places.
  // In the second, the selected results depend on the rows beside them, and sorting them alone
  // can't reorder them.
  test.each([
    ['a list with a single row for each total', ['Item|Cost', 'Food|=SUM(B3)', 'a|1', 'Rent|=SUM(B5)', 'b|2'], 'B3'],
    ['results of the rows beside them', ['Name|Points||Share', 'Ada|5||=B2/8', 'Ben|3||=B3/8'], 'D2'],
  ])('and %s cannot be sorted, which is reported', async (_kind, rows, selected) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select(selected)
    for (const isDescending of [false, true]) screens.editor.zyl_sortCells(isDescending, true)
    // One error for each direction and no step to undo: a refused sort must not leave an empty
    // step in the history.
    expect([screens.undoAll(), screens.errors]).toEqual([0, ['DataRangeError', 'DataRangeError']])
  })

  // The sums are 1 + 2 = 3 for Food and 9 + 3 = 12 for Rent, so Rent, Fun (5) and Food is the
  // descending order. Both sums read cells outside the sorted list. Their references must not
  // shift by two rows with the formulas, or Food would add up the cells of Rent.
  test.each([
    ['fixed cells', '=SUM(B$7:B$8)', '=SUM(B$9:B$10)'],
    ['other cells', '=SUM(B7:B8)', '=SUM(B9:B10)'],
  ])('but the sums of %s elsewhere are sorted with their rows, and stay the same', async (_kind, food, rent) => {
    const details = ['', 'Item | Cost', 'a | 1', 'b | 2', 'c | 9', 'd | 3']
    const screens = await TestScreens.open({
      Sheet1: ['Kind | Cost', `Food | ${food}`, 'Fun | 5', `Rent | ${rent}`, ...details],
    })
    screens.select('B2')
    screens.editor.zyl_sortCells(true, true)
    expect(screens.rows('A1:B4')).toEqual(['Kind|Cost', `Rent|${rent}`, 'Fun|5', `Food|${food}`])
    screens.undoAll()
  })

  test.each([['A3'], ['A1:B7'], ['A2:B7']])('when %s is selected and sorted', async selected => {
    const screens = await TestScreens.open({ Sheet1: prices })
    screens.select(selected)
    // A single cell has to be expanded to its list. The larger selections are sorted as they are,
    // with or without the heading, and the totals within them still stay.
    screens.editor.zyl_sortCells(false, !selected.includes(':'))
    expect(screens.rows()).toEqual(sortedPrices)
  })
})

describe.each(['merged', 'separate'])('a title in %s cells above a list keeps its place', cells => {
  // The sums in the second case stand in row 6, below the items. The one in C6 makes the list a
  // column wider, so the filter reaches C5, but not the sums themselves.
  test.each([
    ['', [], 'A2:B5'],
    [' with a sum in another column', ['|=SUM(B3:B5)|=SUM(B3:B4)'], 'A2:C5'],
  ])('when a list%s is sorted and filtered', async (_kind, foot, filtered) => {
    const screens = await TestScreens.open({ Sheet1: ['Prices|', 'Name|Price', 'b|3', 'c|1', 'a|2', ...foot] })
    const { editor, sheet } = screens
    if (cells === 'merged') mergeCells(sheet.getRangeByAddress('A1:B1')!)
    screens.select('B4')
    editor.zyl_sortCells(false, true)
    expect([screens.errors, screens.rows('A2:B5')]).toEqual([[], ['Name|Price', 'c|1', 'a|2', 'b|3']])
    editor.zyl_setFilter(true)
    expect(sheet.autoFilter?.ref?.toA1()).toBe(filtered)
  })
})

test('two titles above names without a corner keep their places', async () => {
  // The first cell of row 3 is empty, so the names Jan and Feb have to be recognised without a
  // name above the items. The list then begins there, below both titles.
  const rows = ['Budget|', 'in euros|', '|Jan|Feb', 'Rent|5|2', 'Food|3|4']
  const screens = await TestScreens.open({ Sheet1: rows })
  screens.select('B4')
  screens.editor.zyl_sortCells(false, true)
  expect(screens.rows()).toEqual(['Budget', 'in euros', '|Jan|Feb', 'Food|3|4', 'Rent|5|2'])
  screens.editor.zyl_setFilter(true)
  expect(screens.sheet.autoFilter?.ref?.toA1()).toBe('A3:C5')
})

test('totals above the names of a list keep their places', async () => {
  // One total reads the sum below the list, the other the items themselves. Neither reference
  // makes the rows above the names part of the list.
  const totals = ['Total|=B7', 'Shown|=SUBTOTAL(9,B4:B6)']
  const sum = 'Sum|=SUM(B4:B6)'
  const screens = await TestScreens.open({ Sheet1: [...totals, 'Name|Cost', 'b|3', 'c|1', 'a|2', sum] })
  screens.select('B5')
  screens.editor.zyl_sortCells(false, true)
  expect(screens.rows()).toEqual([...totals, 'Name|Cost', 'c|1', 'a|2', 'b|3', sum])
  screens.editor.zyl_setFilter(true)
  expect(screens.sheet.autoFilter?.ref?.toA1()).toBe('A3:B6')
})

describe('sorting and filtering find the names of a list', () => {
  const groups = ['|Plan||Real|', 'Name|Jan|Feb|Jan|Feb']
  // A case consists of the rows above the items, the addresses to merge, and those rows of the
  // first group that are items in spite of having no number.
  test.each([
    ['names of several columns above them', groups, [], []],
    ['merged names of several columns', groups, ['B1:C1', 'D1:E1'], []],
    ['a merged name beside them', ['Name|Plan||Real|', '|Jan|Feb|Jan|Feb'], ['A1:A2', 'B1:C1', 'D1:E1'], []],
    ['a title and a heading beside them', ['Budget|', ...groups, 'Home|'], [], ['Home']],
    ['only texts below merged names', [...groups, 'x|free|free|free'], ['B1:C1', 'D1:E1'], ['x|free|free|free']],
    ['a constant above them', ['Rate|1.2', 'Name|Price|Net'], [], []],
    ['several constants above more names', ['Host|Ben', 'Rate|1.2', 'Name|Jan|Feb'], [], []],
    ['a constant and names of several columns above years', ['Rate|1.2', '|Plan||Real', 'Name|2024|2025|2026'], [], []],
    ['only texts in the first row', ['Name|Price', 'x|free'], [], ['x|free']],
    ['only texts below names without a corner', ['|Jan|Feb', 'x|free|free'], [], ['x|free|free']],
    ['years as names', ['Name|2024|2025'], [], []],
    ['dates as names', ['Name|1/1/2024'], [], []],
  ])('with %s', async (_kind, head, merged, texts) => {
    const rows = [...head, 'b|3|3|3|3', 'c|1|1|1|1', 'a|2|2|2|2']
    const open = async (selected: string): Promise<TestScreens> => {
      const screens = await TestScreens.open({ Sheet1: rows })
      for (const address of merged) mergeCells(screens.sheet.getRangeByAddress(address)!)
      screens.select(selected)
      return screens
    }
    // Counted from 1, this is the first row that can move. With four rows in head, of which Home
    // is an item, it is 4 + 1 - 1 = 4, and the filter is expected to begin one row higher at the
    // names.
    const firstRow = head.length + 1 - texts.length
    // Column B decides the order: 1, 2, 3. Rows without a number there, such as Home or x, go to
    // the end.
    const sorted = ['c|1|1|1|1', 'a|2|2|2|2', 'b|3|3|3|3', ...texts]
    const last = rows.length
    for (const selected of [`B${last}`, `B${last}:B1`, `A1:E${last}`]) {
      const screens = await open(selected)
      // The active cell is set to the last row of column B, so the order comes from B even if the
      // selection begins in A.
      screens.sheet.selection.activeCell = { row: last - 1, column: 1 }
      screens.editor.zyl_sortCells(false, selected !== `A1:E${last}`)
      expect([selected, screens.errors, screens.rows(`A${firstRow}:E9`)]).toEqual([selected, [], sorted])
    }
    const screens = await open(`B${last}`)
    screens.editor.zyl_setFilter(true)
    expect(screens.sheet.autoFilter?.ref?.toA1()).toBe(`A${firstRow - 1}:E${last}`)
  })

  // In the first sheet the budget is read by a formula below the list but isn't part of it. In the
  // other two, a first row without an amount, whether item or heading, must not push the beginning
  // of the list down.
  test.each([
    [
      'below an amount from which their column is subtracted',
      ['Budget|500', 'Item|Cost', 'b|300', 'a|100', 'Left|=B1-SUM(B3:B4)'],
      'A2:B4',
    ],
    [
      'above a first row without an amount',
      ['Day|What|Cost', '3/5/2024|walk', '3/1/2024|read|5', '2/7/2024|cook|6', 'Sum||=SUM(C3:C4)'],
      'A1:C4',
    ],
    ['above the heading of a group', ['Item|Cost', 'Home', 'b|300', 'a|100', 'Sum|=SUM(B3:B4)'], 'A1:B4'],
  ])('%s', async (_place, rows, filtered) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select('B3')
    screens.editor.zyl_setFilter(true)
    expect(screens.sheet.autoFilter?.ref?.toA1()).toBe(filtered)
  })

  test('even below the first row of a filter', async () => {
    const screens = await TestScreens.open({ Sheet1: [...groups, 'b|3|3|3|3', 'c|1|1|1|1'] })
    screens.select('A1:E4')
    screens.editor.zyl_setFilter(true)
    // The filter buttons are in row 1, but the names of the columns are in row 2. The sort has to
    // leave both in place and move just b and c.
    screens.editor.zyl_sortByColumn({ cellId: 'B1', displayName: undefined }, {})
    expect(screens.rows('A2:A4')).toEqual(['Name', 'c', 'b'])
  })
})

// The number is the count of rows that stay above the items. Neighbouring cases differ in small
// details: 2000 above 500 and 900 is an ordinary amount, whereas 2024 and 2025 side by side above
// such amounts are names.
test.each<[kind: string, rows: string[], firstRow: number]>([
  ['without names, with a text instead of a number', ['c|3', 'b|?', 'a|2'], 0],
  ['without names, with some years', ['c|1998|1999', 'a|1990|2001', 'b|1992|2000'], 0],
  ['without names, with two successive numbers in its first row', ['c|1|2', 'a|5|7', 'b|3|9'], 0],
  ['without names, with a first amount that looks like a year', ['c|2000', 'a|500', 'b|900'], 0],
  ['without names, with a first amount that is calculated', ['c|=5+1', 'a|7', 'b|3'], 0],
  ['with years above amounts that look like years', ['City|2024|2025', 'c|2000|15', 'a|500|70', 'b|90|2100'], 1],
  ['with years above a sum', ['City|2025|2024', 'c|2000|15', 'a|500|70', 'b|90|2100', 'Left|=SUM(B2:B4)'], 1],
  ['without names, with a number among dates', ['c|5/3/2024', 'a|7', 'b|2/3/2024'], 0],
  ['without names, with a number of items below it', ['c|yes', 'a|no', 'b|yes', 'Left|=COUNTA(A1:A3)'], 0],
  ['of texts with a number of items below it', ['Guest|Coming', 'c|yes', 'a|no', 'b|yes', 'Left|=COUNTA(A2:A4)'], 1],
  ['with a formula beside its last row', ['Item|Price|Most before', 'c|3', 'b|1', 'a|2|=MAX(B2:B3)'], 1],
  ['with notes in a column without a name', ['Item|Price', 'd|3', 'c|sold out|soon', 'b|4|new', 'a|5'], 1],
  ['with the same name twice', ['Name|Phone|Phone', 'c|none|ask b', 'a|1|2', 'b|3|4'], 1],
  ['without names, with a missing number', ['d', 'c|3', 'a|1', 'b|2', 'Left|=SUM(B1:B4)'], 0],
  [
    'with a text among the numbers that are counted',
    ['Guest|Votes', 'c|?', 'a|3', 'b|4', 'Left|=COUNTIF(B$2:B$4,3)', 'Left|=COUNTIF(B$2:B$4,3)'],
    1,
  ],
  ['without names below a title', ['Party', 'c|2000', 'a|1', 'b|2'], 1],
  ['of a single column that is counted', ['Guest', 'c', 'a', 'b', 'Left|=COUNTA(A2:A4)'], 1],
  ['of texts below names without a corner', ['|May|June', 'c|x', 'a||x', 'b|x|x'], 1],
  ['of texts with a formula below a name', ['Name|Answer', ...['c', 'a', 'b'].map(name => `${name}|=UPPER("no")`)], 1],
  ['with numbers as names', ['Name|1|2|3', 'c|x||x', 'a|x|5', 'b||x'], 1],
  ['with a price that is the same as another', ['Item|Price', 'a|1', 'd|4', 'b|=B2', 'c|3'], 1],
  ['with a rate as a name', ['Item|Price|1.2', 'c|5|6', 'a|10|12', 'b|15|18'], 1],
  ['with a year as a name below a title', ['Budget', 'Item|Price|2024', 'c|5|6', 'a|10|12', 'b|15|18'], 2],
  [
    'with a single number as a name below a title',
    ['Homework', 'Pupil|Class|1', 'c|5b|done', 'a|5a|done', 'b|5b|open'],
    2,
  ],
  ['with days as names below a title', ['Class', 'Name|9/1/2026|9/2/2026', 'c|x', 'a||x', 'b|x|x'], 2],
  ['with a number among amounts with units', ['b', 'a', 'd|12', 'c|2 kg', 'd|3 kg'], 0],
  ['with a formula beside a row that it counts', ['c|yes', 'b|no|=COUNTIF(B1:B4,"yes")', 'd|yes', 'a|no'], 0],
  [
    'with totals of whole columns',
    ['Item|Cost', 'c|30', 'a|500', 'b|20', ...['SUM', 'MAX', 'MIN'].map(name => `Left||=${name}(B:B)`)],
    1,
  ],
  ['with a total that includes its own row', ['Item|Cost', 'z|2', 'y|1', 'x|5', 'Left||=SUM(B2:B5)'], 1],
  ['below a constant that is read', ['Budget|500', 'Item|Cost', 'b|300', 'a|100', 'Left|=B1-SUM(B3:B4)'], 2],
])('a list %s is sorted from its first item on', async (_kind, rows, firstRow) => {
  const screens = await TestScreens.open({ Sheet1: rows })
  // Items are named by single letters, and the word boundary keeps out longer words. Headings
  // begin with a capital letter, and totals with Left, so the expected order can be put together
  // from the input.
  const isItem = (row: string): boolean => /^[a-dx-z]\b/.test(row)
  const sorted = [
    ...rows.slice(0, firstRow),
    ...rows.filter(isItem).sort(),
    ...rows.filter(row => row.startsWith('Left')),
  ]
  // A cell, a range and whole columns must lead to the same result. Undoing after each pass gives
  // the next one the same start.
  for (const selected of ['A3', `A1:D${rows.length}`, 'A:D']) {
    screens.select(selected)
    screens.editor.zyl_sortCells(false, selected === 'A3')
    expect([selected, screens.rows()]).toEqual([selected, sorted])
    screens.undoAll()
  }
})

/**
 * The weights stay fixed in row 2 while the rest follows its row. With weights 2 and 3, the values
 * 8|7, 5|6 and 4|9 give 37, 28 and 35, so the sorted order is 5|6, 4|9, 8|7.
 */
const meanOf = (row: number): string => `=SUMPRODUCT(B${row}:C${row},B$2:C$2)`
/**
 * The lookup covers rows 2 to 4, which are the rows that get sorted. The two formulas below them
 * read the same cells but have no item of their own.
 */
const boss = (row: number): string => `=VLOOKUP(C${row},A$2:B$4,2,FALSE)`
/**
 * The fixed range ends at row 3 although the list goes on to row 5, so the range in the formulas
 * must not be mistaken for the extent of the list.
 */
const sameAnswers = (row: number): string => `=COUNTIF(B$2:B$3,B${row})`

// The touched cell gives the list and the column to sort by. Formulas in the last array show how
// references must follow. =B3/B$2 moves with Cleo from row 3 to row 5 and becomes =B5/B$2. A
// running balance instead keeps reading the row above its new place. Where balances were typed in
// different ways, they follow their source: day 2 reads D2 of day 4, and once that is in row 4,
// the formula is =D4-C2.
test.each<[kind: string, touched: string, before: string[], after: string[]]>([
  [
    'leaves sums above their rows in place',
    'B3',
    ['Item|Cost', 'Food|=SUM(B3:B4)', 'a|2', 'b|1', 'Rent|=SUM(B6)', 'c|3'],
    ['Item|Cost', 'Food|=SUM(B3:B4)', 'b|1', 'a|2', 'Rent|=SUM(B6)', 'c|3'],
  ],
  [
    'leaves two titles above a sum in place',
    'A5',
    ['Budget', 'April', 'Food|=SUM(B4:B5)', 'b|2', 'a|1'],
    ['Budget', 'April', 'Food|=SUM(B4:B5)', 'a|1', 'b|2'],
  ],
  [
    'leaves averages of groups in place',
    'B3',
    ['Item|Cost', 'a|2', 'b|1', 'Average|=AVERAGE(B2:B3)', 'c|4', 'd|3', '|=AVERAGE(B5:B6)'],
    ['Item|Cost', 'b|1', 'a|2', 'Average|=AVERAGE(B2:B3)', 'd|3', 'c|4', '|=AVERAGE(B5:B6)'],
  ],
  [
    'changes neither sums beside groups nor formulas that read a row of another group',
    'B3',
    ['Item|Cost|Sum', 'c|3|=SUM(B2:B3)', 'a|1', 'd|=B2*2|=SUM(B4:B5)', 'b|2'],
    ['Item|Cost|Sum', 'a|1', 'c|3|=SUM(B2:B3)', 'b|2', 'd|=B3*2|=SUM(B4:B5)'],
  ],
  [
    'moves rows above the first group if they are no headings',
    'B3',
    ['Item|Cost', 'Food|500', 'Rent|300', 'Car|=SUM(B5:B6)', 'Fuel|70', 'Tax|50'],
    ['Item|Cost', 'Rent|300', 'Food|500', 'Car|=SUM(B5:B6)', 'Tax|50', 'Fuel|70'],
  ],
  [
    'of days leaves their names below two titles in place',
    'A4',
    ['Diary', 'of Zoe', 'Day|What', '3/5/2024|walk', '3/1/2024|read', '2/7/2024|rest'],
    ['Diary', 'of Zoe', 'Day|What', '2/7/2024|rest', '3/1/2024|read', '3/5/2024|walk'],
  ],
  [
    'leaves names of months in place, also between groups',
    'B3',
    ['Budget', 'In|1/1/2024', 'a|2', 'b|1', '|=SUM(B3:B4)', 'Out|1/1/2024', 'c|4', 'd|3', '|=SUM(B7:B8)'],
    ['Budget', 'In|1/1/2024', 'b|1', 'a|2', '|=SUM(B3:B4)', 'Out|1/1/2024', 'd|3', 'c|4', '|=SUM(B7:B8)'],
  ],
  [
    'leaves numbers of weeks in place, also between groups',
    'D2',
    ['In|1|2|3', 'a|7|9|2', 'b|5|9|1', '|||=SUM(D2:D3)', 'Out|1|2|3', 'c|6|8|2', 'd|4|8|1', '|||=SUM(D6:D7)'],
    ['In|1|2|3', 'b|5|9|1', 'a|7|9|2', '|||=SUM(D2:D3)', 'Out|1|2|3', 'd|4|8|1', 'c|6|8|2', '|||=SUM(D6:D7)'],
  ],
  [
    'keeps the order of several headings',
    'A4',
    ['Item|Cost', 'Spent', 'Food', 'b|1', 'a|2', 'Sum|=SUM(B4:B5)'],
    ['Item|Cost', 'Spent', 'Food', 'a|2', 'b|1', 'Sum|=SUM(B4:B5)'],
  ],
  [
    'leaves notes below totals in place if a total is touched',
    'B4',
    ['Item|Cost', 'b|2', 'a|1', 'Sum|=SUM(B2:B3)', 'Paid|9', 'Open|7'],
    ['Item|Cost', 'a|1', 'b|2', 'Sum|=SUM(B2:B3)', 'Paid|9', 'Open|7'],
  ],
  [
    'moves only the rows below a total if one of them is touched',
    'A6',
    ['Item|Cost', 'b|3', 'a|5', 'Sum|=SUM(B2:B3)', 'd|7', 'c|9'],
    ['Item|Cost', 'b|3', 'a|5', 'Sum|=SUM(B2:B3)', 'c|9', 'd|7'],
  ],
  [
    'includes a last row that the total misses',
    'A4',
    ['Item|Cost', 'c|3', 'a|5', 'b|1', 'Sum|=SUM(B2:B3)'],
    ['Item|Cost', 'a|5', 'b|1', 'c|3', 'Sum|=SUM(B2:B3)'],
  ],
  [
    'leaves a budget above the costs in place',
    'B3',
    ['Budget|500', 'Rent|200', 'Food|100', 'Fun|50', 'Spent|=SUM(B2:B4)', 'Left|=B1-B5'],
    ['Budget|500', 'Fun|50', 'Food|100', 'Rent|200', 'Spent|=SUM(B2:B4)', 'Left|=B1-B5'],
  ],
  [
    'includes a first row that only one of the totals misses',
    'A3',
    ['Item|Cost', 'c|3', 'a|5', 'b|1', 'Sum|=SUM(B2:B4)', 'Most|=MAX(B3:B4)'],
    ['Item|Cost', 'a|5', 'b|1', 'c|3', 'Sum|=SUM(B2:B4)', 'Most|=MAX(B3:B4)'],
  ],
  [
    'leaves an opening balance in place',
    'A3',
    ['Day|Change|Balance', 'Start||100', '3|5|=C2+B3', '1|-8|=C3+B4', '2|7|=C4+B5', 'Sum|=SUM(B3:B5)'],
    ['Day|Change|Balance', 'Start||100', '1|-8|=C2+B3', '2|7|=C3+B4', '3|5|=C4+B5', 'Sum|=SUM(B3:B5)'],
  ],
  [
    'leaves a value in place with which all rows calculate',
    'A3',
    ['Name|Test|Result', 'Most|20', 'Cleo|5|=B3/B$2', 'Ada|8|=B4/B$2', 'Ben|4|=B5/B$2'],
    ['Name|Test|Result', 'Most|20', 'Ada|8|=B3/B$2', 'Ben|4|=B4/B$2', 'Cleo|5|=B5/B$2'],
  ],
  [
    'leaves a row of weights in place',
    'A3',
    ['Mean|Test|Work', 'Weight|2|3', `${meanOf(3)}|8|7`, `${meanOf(4)}|5|6`, `${meanOf(5)}|4|9`],
    ['Mean|Test|Work', 'Weight|2|3', `${meanOf(3)}|5|6`, `${meanOf(4)}|4|9`, `${meanOf(5)}|8|7`],
  ],
  [
    'moves rows that look up each other, even if the formulas go on below them',
    'A2',
    [
      'Id|Name|Boss|Name',
      `3|Cleo|1|${boss(2)}`,
      `2|Ben|3|${boss(3)}`,
      `1|Ada|2|${boss(4)}`,
      `|||${boss(5)}`,
      `|||${boss(6)}`,
    ],
    [
      'Id|Name|Boss|Name',
      `1|Ada|2|${boss(2)}`,
      `2|Ben|3|${boss(3)}`,
      `3|Cleo|1|${boss(4)}`,
      `|||${boss(5)}`,
      `|||${boss(6)}`,
    ],
  ],
  [
    'moves whole rows that count a column which is still filled',
    'A2',
    ['Name|Number|Team|Points', 'Ben|=COUNTIF(C:C,A2)|x|1', 'Cleo|=COUNTIF(C:C,A3)|y|2', 'Ada|=COUNTIF(C:C,A4)'],
    ['Name|Number|Team|Points', 'Ada|=COUNTIF(C:C,A2)', 'Ben|=COUNTIF(C:C,A3)|x|1', 'Cleo|=COUNTIF(C:C,A4)|y|2'],
  ],
  [
    'moves whole rows that add up a column which is still filled',
    'A2',
    ['Name|Sum|Team|Points', 'Ben|=SUMIF(C:C,C2,D:D)|x|1', 'Cleo|=SUMIF(C:C,C3,D:D)|y|2', 'Ada|=SUMIF(C:C,C4,D:D)'],
    ['Name|Sum|Team|Points', 'Ada|=SUMIF(C:C,C2,D:D)', 'Ben|=SUMIF(C:C,C3,D:D)|x|1', 'Cleo|=SUMIF(C:C,C4,D:D)|y|2'],
  ],
  [
    'includes rows below the cells that all formulas read',
    'A3',
    [
      'Item|Answer|Same',
      `c|yes|${sameAnswers(2)}`,
      `d|no|${sameAnswers(3)}`,
      `b|yes|${sameAnswers(4)}`,
      `a|no|${sameAnswers(5)}`,
    ],
    [
      'Item|Answer|Same',
      `a|no|${sameAnswers(2)}`,
      `b|yes|${sameAnswers(3)}`,
      `c|yes|${sameAnswers(4)}`,
      `d|no|${sameAnswers(5)}`,
    ],
  ],
  [
    'includes rows below the cells that nearly all formulas read',
    'A3',
    ['Item|Answer|Same', `c|yes|${sameAnswers(2)}`, 'd|no|1', `b|yes|${sameAnswers(4)}`, `a|no|${sameAnswers(5)}`],
    ['Item|Answer|Same', `a|no|${sameAnswers(2)}`, `b|yes|${sameAnswers(3)}`, `c|yes|${sameAnswers(4)}`, 'd|no|1'],
  ],
  [
    'keeps amounts with quantities in another list that are one row higher',
    'C3',
    ['Count||Item|Price|Cost', '5||c|2', '7||a|3|=D3*A2', '9||d|1|=D4*A3', '||b|4|=D5*A4'],
    ['Count||Item|Price|Cost', '5||a|3|=D2*A2', '7||b|4|=D3*A4', '9||c|2', '||d|1|=D5*A3'],
  ],
  [
    'leaves averages of the last days in place',
    'A3',
    ['Day|Sold|Average', '4|8', '1|2', '5|6|=AVERAGE(B2:B4)', '3|4|=AVERAGE(B3:B5)', '2|9|=AVERAGE(B4:B6)'],
    ['Day|Sold|Average', '1|2', '2|9', '3|4|=AVERAGE(B2:B4)', '4|8|=AVERAGE(B3:B5)', '5|6|=AVERAGE(B4:B6)'],
  ],
  [
    'leaves errors above averages of the last days in place',
    'A3',
    ['Day|Sold|Average', '4|8|#N/A', '1|2|#N/A', '5|6|=AVERAGE(B2:B4)', '3|4|=AVERAGE(B3:B5)', '2|9|=AVERAGE(B4:B6)'],
    ['Day|Sold|Average', '1|2|#N/A', '2|9|#N/A', '3|4|=AVERAGE(B2:B4)', '4|8|=AVERAGE(B3:B5)', '5|6|=AVERAGE(B4:B6)'],
  ],
  [
    'keeps typed results in their rows, although the formulas below them are copies of each other',
    'A3',
    [
      'Item|Points|Share|Sum',
      'd|4|1|5',
      'a|1|=B3/SUM(B$2:B$5)|6',
      'c|3|=B4/SUM(B$2:B$5)|=D3+B4',
      'b|2|=B5/SUM(B$2:B$5)|=D4+B5',
    ],
    [
      'Item|Points|Share|Sum',
      'a|1|=B2/SUM(B$2:B$5)|6',
      'b|2|=B3/SUM(B$2:B$5)|=D4+B3',
      'c|3|=B4/SUM(B$2:B$5)|=D2+B4',
      'd|4|1|5',
    ],
  ],
  [
    'moves rows whose balances were each typed in their own way',
    'A3',
    ['Day|In|Out|Balance', '4|50||50', '2||30|=D2-C3', '5|20||=SUM(D3,B4)', '3||10|=D4-C5'],
    ['Day|In|Out|Balance', '2||30|=D4-C2', '3||10|=D5-C3', '4|50||50', '5|20||=SUM(D2,B5)'],
  ],
])('sorting a list %s', async (_kind, touched, before, after) => {
  const screens = await TestScreens.open({ Sheet1: before })
  screens.select(touched)
  screens.editor.zyl_sortCells(false, true)
  // The area is larger than the lists, so cells beside them are compared too. In the sheet with
  // quantities, 5, 7 and 9 stay in column A, and =D3*A2 becomes =D2*A2 when its row moves up,
  // still 3 times 5.
  expect(screens.rows('A1:E9')).toEqual(after)
  screens.undoAll()
})

test('a running balance is part of the list instead of a total below it', async () => {
  const screens = await TestScreens.open({
    Sheet1: ['Day | Spent | Left', '3 | 1 | =100-B2', '2 | 4 | =C2-B3', '1 | 5 | =C3-B4', '0 | 6 | =C4-B5'],
  })
  screens.select('A2')
  screens.editor.zyl_setFilter(true)
  // Each balance reads the one above it, so the last row depends on the others like a total would.
  // It is still an item, and the filter has to include row 5.
  expect(screens.sheet.autoFilter?.ref?.toA1()).toBe('A1:C5')
})
