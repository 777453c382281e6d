/*
 * Exercises sheet tables through the editor's own commands: making them, changing their rows and
 * columns, growing them while typing, and resizing and selecting them. Sheets are written as one
 * string per row with bars between the cells, and are read back in the same form. Many tests start
 * with `openTable`, act through a command or `typeAt`, and then compare `tableOf` and `rows` with
 * the expected state. Refused commands show up in `screens.errors`. `undoAll` returns the number
 * of undone steps, so some tests use it to check how a command is split into undo steps.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylPopUpSelectorType } from '../../../common/base/constants/pop-up-selector'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CondFormatType } from '../../format/format-names'
import { alignmentProperties, fontProperties, formatProperties } from '../../format/style-manager'
import { codeOf } from '../../model/cells/typed-value'
import { addCondFormatRule } from '../../model/conditional/cond-format-list'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { applyToColumn } from '../../model/filters/filter-apply'
import { resizeTable, TableChangeKind } from '../../model/filters/table-structure'
import { writeTableCells } from '../../model/filters/totals-row'
import { TopFilter } from '../../model/filters/top-filter'
import { setFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { TotalsRowFunction, type TablePart } from '../../model/tables/table-part'
import { replaceTable } from '../../model/tables/table-changes'
import { applyToSelection } from '../../model/validation/validation-list'
import { ValidationFormula } from '../../model/validation/validation-formula'
import { ValidationRule, ValidationType } from '../../model/validation/validation-rule'
import { closeCellEditor, openCellEditor } from '../../view/book/cell-editing'
import { checkTableResizeRange, tableResizeDrag } from '../../view/filters/table-resize'
import { selectTableAround } from '../../view/filters/table-selection'
import { pressLayer } from '../../view/sheet-painting/pane-elements'
import { TestScreens } from '../spreadsheet.test-model'

// Timers that the editor starts don't fire by themselves in these tests, because nothing here
// advances the fake clock.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const { rowAbove, rowBelow } = TableChangeKind

/** Opens a sheet with a table "Table1" in B2:C4, and with cells beside and below it. */
async function openTable(changes: Partial<TablePart> = {}): Promise<TestScreens> {
  // Column E holds the original row numbers and A6:C6 have contents under the table, so tests can
  // tell which cells beside and below it have moved.
  const screens = await TestScreens.open({
    Sheet1: ['', '|a|b||r2', '|1|2||r3', '|3|4||r4', '||||r5', 'below|x|y||r6'],
  })
  screens.select('B2:C4')
  // Making the table is an undo step of its own. A test that makes one change afterwards therefore
  // expects `undoAll` to return 2.
  screens.editor.zyl_addTable('TableStyleMedium2')
  const [table] = screens.sheet.tables
  // The stored table is replaced by a changed copy instead of being edited in place. This changes
  // only its description: with `totalsRowCount: 1`, row 4 becomes the totals row, but its cells
  // still contain 3 and 4.
  if (Object.keys(changes).length > 0) replaceTable(screens.sheet, table, Object.assign(table!.copy(), changes))
  return screens
}

/**
 * Enters text through the cell editor, as a user does, so that the consequences of an entry, such
 * as table growth, happen too. The sheet needs an open view.
 */
function typeAt(screens: TestScreens, cell: string, text: string): void {
  const view = screens.editor.view!
  screens.select(cell)
  openCellEditor(view, { text })
  closeCellEditor(view)
}

/**
 * Describes the first table as its range followed by its column names, for example "B2:C4 a b".
 * Without a table the result is an empty string, because `join` writes undefined as nothing.
 */
const tableOf = ({ sheet }: TestScreens): string => {
  const { ref, columns = [] } = sheet.tables[0] ?? {}
  return [ref?.toA1(), ...columns.map(({ name }) => name)].join(' ')
}

describe('making a table', () => {
  test('of the cells around the active one changes numbers in the header to texts, and separates merged cells', async () => {
    const screens = await TestScreens.open({ Sheet1: ['2020 | a | A', '1 | 2 | 3', '4 | 5 | 6'] })
    mergeCells(screens.sheet.getRangeByAddress('B2:C2')!)
    screens.select('A1')
    screens.editor.zyl_setFilter(true)
    screens.editor.zyl_addTable('TableStyleMedium2')
    // Column names must differ even when case is ignored, so "A" beside "a" becomes "A2". The
    // range A1:C3 was found from the single selected cell A1.
    expect(tableOf(screens)).toBe('A1:C3 2020 a A2')
    expect(screens.sheet.visitCell(0, 0, cell => cell?.text)).toBe('2020')
    expect([screens.sheet.autoFilter, screens.sheet.merges.all().length]).toEqual([undefined, 0])
    screens.undoAll()
  })

  test('without a header row moves the cells down, but not those beside them', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1|2|x', '3|4|y', '||z'] })
    screens.select('A1:B2')
    screens.editor.zyl_addTable('TableStyleMedium2', false)
    // The table gets one row more than the selection: the new header takes row 1, and the values
    // of A1:B2 move to row 2 and 3. Column C isn't selected, so x, y and z stay where they are.
    expect(tableOf(screens)).toBe('A1:B3 Column1 Column2')
    expect(screens.rows()).toEqual(['Column1|Column2|x', '1|2|y', '3|4|z'])
    screens.undoAll()
  })

  test('of whole rows and columns ends with the data', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1|2|x', '3|4|y', '||z'], Empty: [] })
    // The cases cover a column with data, an empty column, rows with data, rows below the data,
    // and the whole sheet. Where the selection is unbounded, the used area A1:C3 limits it, so the
    // empty column E still gets three rows.
    const tables = ['B:B', 'E:E', '2:3', '7:8', '1:1048576'].map(address => {
      screens.select(address)
      screens.editor.zyl_addTable('TableStyleMedium2')
      // The range has to be read before the undo, which removes the table so that the next address
      // starts with the same sheet.
      const { ref } = screens.sheet.tables[0] ?? {}
      screens.undoAll()
      return ref?.toA1()
    })
    expect(tables).toEqual(['B1:B3', 'E1:E3', 'A2:C3', 'A7:C8', 'A1:C3'])
    screens.editor.workbook.showSheet(screens.editor.workbook.sheets[1]!)
    screens.select('1:1048576')
    screens.editor.zyl_addTable('TableStyleMedium2')
    // An empty sheet has no data to end with, so the table gets the smallest size: a header and
    // one row for data.
    expect(tableOf(screens)).toBe('A1:A2 Column1')
  })

  test('without a header row moves a filter below it, but cannot cut a filter', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1|2', '3|4', 'a|b', '5|6'] })
    screens.select('A3:B4')
    screens.editor.zyl_setFilter(true)
    // This selection contains the first row of the filter A3:B4 but not its second. Moving the
    // cells down would tear the filter apart, so the command reports an error and makes no table.
    screens.select('A1:B3')
    screens.editor.zyl_addTable('TableStyleMedium2', false)
    expect([screens.sheet.tables.length, screens.errors]).toEqual([0, ['SheetFilterOverlapError']])
    screens.select('A1:B2')
    screens.editor.zyl_addTable('TableStyleMedium2', false)
    // The selection now ends above the filter, so the filter moves as a whole by the one row that
    // the header needs, from A3:B4 to A4:B5.
    expect([tableOf(screens), screens.sheet.autoFilter?.ref?.toA1()]).toEqual(['A1:B3 Column1 Column2', 'A4:B5'])
    screens.undoAll()
  })

  test('completes formulas that already refer to its columns', async () => {
    const screens = await TestScreens.open({ Sheet1: ['a|b|sum', '1|2|=[@a]+[@b]', '3|4|'] })
    screens.select('A1:C3')
    screens.editor.zyl_addTable('TableStyleMedium2')
    // Reads the calculated result, since `rows` returns the text of formulas. An error has no
    // number, so its text is used. `visitCell` takes the row first: 1, 2 is C2.
    const value = (): unknown => screens.sheet.visitCell(1, 2, cell => cell?.number ?? cell?.text)
    expect(value()).toBe(3)
    screens.editor.zyl_undo()
    expect(value()).toBe('#REF!')
    screens.editor.zyl_redo()
    expect(value()).toBe(3)
    screens.undoAll()
  })

  test('of headers only adds a row for data', async () => {
    const screens = await TestScreens.open({ Sheet1: ['', 'a|b', 'below'] })
    screens.select('A2:B2')
    screens.editor.zyl_addTable('TableStyleMedium2')
    // A table needs at least one row for data. Row 3 is taken for it, so "below" moves from A3 to
    // A4.
    expect([tableOf(screens), ...screens.rows()]).toEqual(['A2:B3 a b', '', 'a|b', '', 'below'])
    screens.undoAll()
  })

  test('over a part of another table is refused', async () => {
    const screens = await openTable()
    // C3:E6 shares C3:C4 with the table but doesn't contain all of it.
    screens.select('C3:E6')
    screens.editor.zyl_addTable('TableStyleMedium2')
    expect([screens.sheet.tables.length, screens.errors.length]).toEqual([1, 1])
  })
})

describe('rows and columns', () => {
  // The columns are the selected cells, the change, whether the new row comes from outside of the
  // table, the expected table, and the expected cells of A1:E6. Only cells in the table's own
  // columns move when rows change: after `rowAbove` at B3, x and y leave row 6, but "below" and r6
  // stay. The row from outside is the empty row 5, so nothing has to move. Deleting column B pulls
  // the cells at its right to the left, but only in the rows of the table, so r2 to r4 move to
  // column D while r5 stays in E.
  test.each<[string, keyof typeof TableChangeKind, boolean, string, readonly string[]]>([
    ['B3', 'rowAbove', false, 'B2:C5 a b', ['', '|a|b||r2', '||||r3', '|1|2||r4', '|3|4||r5', 'below||||r6']],
    ['B4', 'rowBelow', true, 'B2:C5 a b', ['', '|a|b||r2', '|1|2||r3', '|3|4||r4', '||||r5', 'below|x|y||r6']],
    ['B3:C3', 'deleteRows', false, 'B2:C3 a b', ['', '|a|b||r2', '|3|4||r3', '||||r4', '|x|y||r5', 'below||||r6']],
    ['C3', 'columnLeft', false, 'B2:D4 a Column1 b', []],
    ['C3', 'columnRight', false, 'B2:D4 a b Column1', []],
    ['B3', 'columnLeft', false, 'B2:D4 Column1 a b', []],
    ['B2', 'deleteColumns', false, 'B2:B4 b', ['', '|b||r2', '|2||r3', '|4||r4', '||||r5', 'below|x|y||r6']],
    ['B2', 'deleteTable', false, '', ['', '||||r2', '||||r3', '||||r4', '||||r5', 'below|x|y||r6']],
  ])(
    'at %s, the change %s (outside of the table: %s) results in the table %j',
    async (selected, kind, isOutside, table, rows) => {
      const screens = await openTable()
      screens.select(selected)
      // The name is written in lower case on purpose: tables are found regardless of case.
      expect(screens.editor.zyl_changeTable('table1', TableChangeKind[kind], isOutside)).toBe(true)
      expect([screens.errors, tableOf(screens)]).toEqual([[], table])
      // The cases that insert a column have an empty list here and check only the table and its
      // header cells.
      if (rows.length > 0) expect(screens.rows('A1:E6')).toEqual(rows)
      const [, ...names] = table.split(' ')
      // Names are stored both in the table and in its header cells, and the two must agree. For
      // the deleted table, `names` is empty and so is the slice.
      expect(screens.rows('B2:D2').join('|').split('|').slice(0, names.length)).toEqual(names)
      expect(screens.undoAll()).toBe(2)
    },
  )

  test.each<[selected: string, insert: (screens: TestScreens) => unknown, rows: string[]]>([
    ['A3', ({ editor }) => editor.zyl_insertLines('rows'), ['1|=A2*2|5', '|=A3*2', '2|=A4*2|=C2+1', '3|=A5*2|7']],
    ['A2', ({ editor }) => editor.zyl_insertLines('rows'), ['|=A2*2', '1|=A3*2|5', '2|=A4*2|=C3+1', '3|=A5*2|7']],
    [
      'A3:A4',
      ({ editor }) => editor.zyl_insertLines('rows'),
      ['1|=A2*2|5', '|=A3*2', '|=A4*2', '2|=A5*2|=C2+1', '3|=A6*2|7'],
    ],
    [
      'A3',
      ({ editor }) => editor.zyl_changeTable('Table1', rowBelow, false),
      ['1|=A2*2|5', '2|=A3*2|=C2+1', '|=A4*2', '3|=A5*2|7'],
    ],
    [
      'A4',
      ({ editor }) => editor.zyl_changeTable('Table1', rowBelow, false),
      ['1|=A2*2|5', '2|=A3*2|=C2+1', '3|=A4*2|7', '|=A5*2'],
    ],
  ])('new rows at %s get the formulas that their neighbours share', async (selected, insert, rows) => {
    // Column b has the same relative formula in every row, so new rows get it, adapted to their
    // own row. In column c the formula is in one row only, so new cells there stay empty. The
    // references of existing formulas still have to follow the moved rows: for a row inserted at
    // A2, `=A2*2` becomes `=A3*2`.
    const screens = await TestScreens.open({ Sheet1: ['a|b|c', '1|=A2*2|5', '2|=A3*2|=C2+1', '3|=A4*2|7'] })
    screens.select('A1:C4')
    screens.editor.zyl_addTable('TableStyleMedium2')
    screens.select(selected)
    insert(screens)
    expect(screens.rows()).toEqual(['a|b|c', ...rows])
    expect(screens.undoAll()).toBe(2)
  })

  test('a row that is added below the table only moves cells in its columns', async () => {
    const screens = await openTable()
    screens.select('B4')
    screens.editor.zyl_changeTable('Table1', rowBelow, true)
    screens.select('B5')
    screens.editor.zyl_changeTable('Table1', rowBelow, true)
    expect(tableOf(screens)).toBe('B2:C6 a b')
    // The first added row uses the empty row 5. The second needs row 6, so x and y move to row 7,
    // while "below" in column A and r6 in column E lie outside of the table's columns and stay.
    expect(screens.rows('A1:E7').slice(4)).toEqual(['||||r5', 'below||||r6', '|x|y'])
  })

  test('totals stay in the last row', async () => {
    const screens = await openTable()
    const { editor, sheet } = screens
    const [table] = sheet.tables
    const columns = table!.columns!.map(column =>
      Object.assign(column.copy(), { totalsRowFunction: TotalsRowFunction.sum }),
    )
    replaceTable(sheet, table, Object.assign(table!.copy(), { columns, totalsRowCount: 1 }))
    screens.select('B3')
    // Even with `isOutside`, the row is added above the totals row, not below it. The last row
    // moves from 4 to 5, and the empty row 4 becomes the new data row.
    editor.zyl_changeTable('Table1', rowBelow, true)
    expect([tableOf(screens), sheet.tables[0]!.hasTotalsRow]).toEqual(['B2:C5 a b', true])
    expect(screens.rows('B2:C5')).toEqual(['a|b', '1|2', '', '3|4'])
  })
})

test('a cell in the totals row offers functions, and its column stores the chosen one', async () => {
  const screens = await openTable({ totalsRowCount: 1 })
  const { editor, sheet } = screens
  const offers = screens.hear('zyl_onEntriesListMenu')
  screens.select('C4')
  const view = editor.view!
  view.resize({ width: 600, height: 500 })
  // `getVisibleCell` takes the column first, unlike `visitCell`: 2, 3 is C4.
  const { left, top, width, height } = view.activeSheetView.getVisibleCell(2, 3)!
  const press = (x: number, y: number): boolean =>
    pressLayer(view.activeSheetView, left + width + x, top + height / 2 + y)
  // Positions are measured from the right edge and the vertical middle of the cell. The button
  // lies around that edge and reacts from 15 pixels inside the cell to 35 pixels outside of it,
  // but no longer at 17 and 37.
  expect([press(-17, 0), press(37, 0), press(0, -31)]).toEqual([false, false, false])
  expect([press(10, 0), press(-15, 0), press(35, 29)]).toEqual([true, true, true])
  // Captions and values are parallel lists, so the value to insert is found at the index of its
  // caption.
  const [, captions, values] = offers[0] as [boolean, string[], string[]]
  editor.zyl_insertInCell(values[captions.indexOf('Sum')]!, c_oZylPopUpSelectorType.None)
  expect(screens.rows('C4')).toEqual(['=SUBTOTAL(109,Table1[b])'])
  expect(sheet.tables[0]!.columns![1]!.totalsRowFunction).toBe(TotalsRowFunction.sum)
  screens.undoAll()
})

describe('table growth', () => {
  test('adds a row or a column for a typed value, which is kept if the growth is undone', async () => {
    const screens = await openTable()
    const offers = screens.hear('zyl_onToggleAutoCorrectOptions')
    typeAt(screens, 'C5', '6')
    expect(tableOf(screens)).toBe('B2:C5 a b')
    // `hear` records the arguments of each event, so the last entry is a list with one object.
    expect(offers.at(-1)).toEqual([expect.objectContaining({ options: ['undoTableExpansion'] })])
    screens.editor.zyl_applyAutoCorrectOption('undoTableExpansion')
    // Typing and growing are separate steps. Taking back only the growth leaves the 6 in C5, now
    // below the table.
    expect([tableOf(screens), screens.rows('C5')]).toEqual(['B2:C4 a b', ['6']])
    expect(offers.at(-1)).toEqual([expect.objectContaining({ options: ['redoTableExpansion'] })])
    screens.editor.zyl_applyAutoCorrectOption('redoTableExpansion')
    expect(tableOf(screens)).toBe('B2:C5 a b')
    typeAt(screens, 'D3', '7')
    expect([tableOf(screens), ...screens.rows('D2:D3')]).toEqual(['B2:D5 a b Column1', 'Column1', '7'])
    // The five steps are making the table, two typed values and two growths. Undoing and redoing
    // the growth through the option adds no step.
    expect(screens.undoAll()).toBe(5)
  })

  test('adds a row for a value that was chosen from a list', async () => {
    const screens = await openTable()
    screens.select('C5')
    screens.editor.zyl_insertInCell('6', c_oZylPopUpSelectorType.None)
    expect(tableOf(screens)).toBe('B2:C5 a b')
  })

  test('can be undone with the offered option only until something else is undone or redone', async () => {
    const screens = await openTable()
    const { editor } = screens
    const offers = screens.hear('zyl_onToggleAutoCorrectOptions')
    typeAt(screens, 'C5', '6')
    editor.zyl_undo()
    expect(offers.at(-1)).toEqual([undefined])
    // The first undo has taken back the growth, and this one removes the typed 6. If the option
    // still worked now, it would undo the making of the table, so the table must still be there
    // afterwards.
    editor.zyl_undo()
    editor.zyl_applyAutoCorrectOption('undoTableExpansion')
    expect([tableOf(screens), screens.rows('C5')]).toEqual(['B2:C4 a b', []])
  })

  test('gives new rows the number formats of their columns, unless the typed value has a different one', async () => {
    const screens = await openTable()
    const { editor, sheet } = screens
    sheet.getRangeByAddress('B3:B4')!.setNumberFormat('0.00')
    sheet.getRangeByAddress('C3:C4')!.setNumberFormat('0.0')
    const codes = (address: string): string[] => {
      const found: string[] = []
      sheet.visitExistingCells(
        sheet.getRangeByAddress(address)!.rectangle,
        cell => void found.push(codeOf(cell.format)),
      )
      return found
    }
    typeAt(screens, 'C5', '50%')
    // The typed 50% brings its own format and keeps it, while B5, where nothing was typed, takes
    // 0.00 from its column.
    expect(codes('B5:C5')).toEqual(['0.00', '0%'])
    screens.select('B3')
    editor.zyl_changeTable('Table1', rowAbove, false)
    // Above the new row there is only the header, so the formats must come from the data rows
    // below.
    expect(codes('B3:C3')).toEqual(['0.00', '0.0'])
    screens.undoAll()
  })

  test('gives new rows the look that the two nearest rows share, unless the typed value has its own', async () => {
    const screens = await openTable()
    const { sheet } = screens
    const rangeOf = (address: string) => sheet.getRangeByAddress(address)!
    const looks = (address: string) => {
      const found: unknown[] = []
      sheet.visitEveryCell(rangeOf(address).rectangle, ({ format }) => {
        found.push([format?.align?.horizontal, format?.font?.bold ?? false, codeOf(format), format?.quotePrefix])
      })
      return found
    }
    const { left, right } = HorizontalAlign
    // The header is bold so that a new row copying from it would be noticed.
    setFormat(rangeOf('B2:C2'), fontProperties.bold, true)
    setFormat(rangeOf('B3:B4'), alignmentProperties.horizontal, left)
    setFormat(rangeOf('B4'), formatProperties.quotePrefix, true)
    setFormat(rangeOf('C4'), alignmentProperties.horizontal, right)
    typeAt(screens, 'B5', '3/2/2026')
    const date = [left, false, 'm/d/yyyy', undefined]
    const plain = [undefined, false, 'General', undefined]
    // B3 and B4 are both aligned left, so B5 is too. Only B4 has the quote prefix and only C4 is
    // aligned right, so neither is passed on. The date format comes from the typed value.
    expect(looks('B5:C5')).toEqual([date, plain])
    // x and y have to go first, because a table doesn't grow into a row that has other contents.
    screens.select('B6:C6')
    screens.editor.zyl_emptyCells()
    setFormat(rangeOf('B6'), alignmentProperties.horizontal, right)
    typeAt(screens, 'B6', '7')
    // The alignment that B6 already had wins over the left alignment of the rows above. The number
    // format doesn't need two matching rows: B5 is a date and B4 is not, and B6 still gets the
    // date format.
    expect(looks('B6')).toEqual([[right, false, 'm/d/yyyy', undefined]])
    // The row above is the header.
    screens.select('B3')
    screens.editor.zyl_changeTable('Table1', rowAbove, false)
    expect(looks('B3')).toEqual([[left, false, 'General', undefined]])
    screens.undoAll()
  })

  test('gives new rows the formulas of their columns, except those in single cells', async () => {
    const screens = await TestScreens.open({
      Sheet1: ['a|b|c|d', '1|=A2*2|5|=SUM(A$2:A2)', '2|=A3*2|=C2+1|=SUM(A$2:A3)'],
    })
    const { editor } = screens
    screens.select('A1:D3')
    editor.zyl_addTable('TableStyleMedium2')
    typeAt(screens, 'A4', '3')
    // Column c stays empty because only C3 has a formula. The running total in column d keeps its
    // fixed start and ends at the new row.
    expect(screens.rows('A4:D4')).toEqual(['3|=A4*2||=SUM(A$2:A4)'])
    editor.zyl_undo()
    expect(screens.rows('A4:D4')).toEqual(['3'])
    editor.zyl_redo()
    typeAt(screens, 'B5', '9')
    // The typed 9 replaces the formula that column b would have got, but column d is still filled
    // in.
    expect(screens.rows('A5:D5')).toEqual(['|9||=SUM(A$2:A5)'])
    screens.undoAll()
  })

  test('extends rules that apply to whole columns', async () => {
    const screens = await openTable()
    const { sheet } = screens
    const rangesOf = (address: string) => [sheet.getRangeByAddress(address)!.rectangle]
    applyToSelection(sheet, rangesOf('B3:B4'), new ValidationRule({ type: ValidationType.whole }).share())
    addCondFormatRule(sheet, new CondFormatRule({ type: CondFormatType.duplicateValues, ranges: rangesOf('B3:C4') }))
    addCondFormatRule(sheet, new CondFormatRule({ type: CondFormatType.uniqueValues, ranges: rangesOf('C4') }))
    const cells = () =>
      [...sheet.validations, ...sheet.conditionalFormats].map(({ ranges = [] }) =>
        ranges.map(range => range.toA1()).join(),
      )
    typeAt(screens, 'C5', '6')
    // The first two rules cover all data rows of their columns and grow, even though B5 itself
    // wasn't typed into. The rule for C4 touches the last row but not the whole column, so it
    // stays.
    expect(cells()).toEqual(['B3:B5', 'B3:C5', 'C4'])
    screens.editor.zyl_undo()
    expect(cells()).toEqual(['B3:B4', 'B3:C4', 'C4'])
    screens.undoAll()
  })

  test('extends references to all rows of the table, but not running totals', async () => {
    const screens = await openTable()
    const { editor, sheet } = screens
    const { names } = editor.workbook.dependencyGraph
    // Only G1 refers to all rows of the column with both ends written alike. G2 names a single
    // cell, and the fixed start and relative end in G4 mark a running total, which must keep its
    // end.
    const formulas = { G1: '=SUM(B3:B4)', G2: '=SUM(B3)', G4: '=SUM(B$3:B4)' }
    for (const [cell, text] of Object.entries(formulas)) sheet.getRangeByAddress(cell)!.setValueText(text)
    names.edit(undefined, { name: 'Amounts', reference: 'Sheet1!$C$3:$C$4', isTable: false, sheetId: undefined })
    const formula1 = new ValidationFormula({ text: '=$B$3:$B$4' })
    const cells = [sheet.getRangeByAddress('H1')!.rectangle]
    applyToSelection(sheet, cells, new ValidationRule({ type: ValidationType.list, formula1 }).share())
    const texts = () => [
      ...Object.keys(formulas).flatMap(cell => screens.rows(cell)),
      names.find('Amounts', undefined)?.reference,
      sheet.validations[0]?.formula1?.text,
    ]
    const before = texts()
    typeAt(screens, 'B5', '6')
    // Defined names and the list source of a validation rule are extended like the formula in G1,
    // and their absolute references stay absolute.
    const after = ['=SUM(B3:B5)', formulas.G2, formulas.G4, 'Sheet1!$C$3:$C$5', '$B$3:$B$5']
    expect(texts()).toEqual(after)
    editor.zyl_undo()
    expect(texts()).toEqual(before)
    editor.zyl_redo()
    expect(texts()).toEqual(after)
  })

  test('does not include a total that is typed below the table', async () => {
    const screens = await openTable()
    // Both formulas add up the column above, once by cells and once by the column's name, with a
    // further calculation around it. Including them in the table would make them part of their own
    // sum.
    for (const sum of ['=SUM(C3:C4)', '=SUM(Table1[b])*1.2']) {
      typeAt(screens, 'C5', sum)
      expect(tableOf(screens)).toBe('B2:C4 a b')
    }
    // A formula that only reads the cell above is treated as data, so the table grows.
    typeAt(screens, 'C5', '=C4+1')
    expect(tableOf(screens)).toBe('B2:C5 a b')
  })

  test('does not include a total of a column whose name has the digits of another script', async () => {
    const screens = await openTable()
    // Typing into a header cell renames the column.
    typeAt(screens, 'C2', 'سنة ٢')
    typeAt(screens, 'C5', '=SUM(Table1[سنة ٢])+٢')
    // The digit outside of the brackets is converted to 2, but the one in the column name must
    // stay, or the name would no longer match the column.
    expect([tableOf(screens), ...screens.rows('C5')]).toEqual(['B2:C4 a سنة ٢', '=SUM(Table1[سنة ٢])+2'])
  })

  test('stops before rows that already have contents', async () => {
    const screens = await openTable()
    typeAt(screens, 'C5', '6')
    // Row 6 with x and y lies between the table and B7.
    typeAt(screens, 'B7', '1')
    expect(tableOf(screens)).toBe('B2:C5 a b')
  })

  test('can be switched off', async () => {
    const screens = await openTable()
    screens.editor.zyl_setTableGrowth(false)
    typeAt(screens, 'C5', '6')
    // The switch is shared by the whole module. It is turned on again before the check, so that a
    // failing check doesn't leave growth off for the tests that follow.
    screens.editor.zyl_setTableGrowth(true)
    expect(tableOf(screens)).toBe('B2:C4 a b')
  })
})

test('a number that is typed, filled or pasted below a list changes no formula elsewhere', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Rent|500', 'Food|300', 'Income', 'Sum|=SUM(B1:B2)'] })
  const { editor, sheet } = screens
  const sum = () => [...screens.rows('B3:B4'), sheet.visitCell(3, 1, cell => cell?.number)]
  typeAt(screens, 'B3', '2000')
  expect(sum()).toEqual(['2000', '=SUM(B1:B2)', 800])
  editor.zyl_undo()
  screens.select('B1:B3')
  editor.zyl_fillHandleDone()
  // The fill continues the series 500, 300 with 100. As with typing, the sum below must still end
  // at B2 and remain 800.
  expect(sum()).toEqual(['100', '=SUM(B1:B2)', 800])
  editor.zyl_undo()
  screens.select('B1')
  await editor.zyl_Copy()
  screens.select('B3')
  await editor.zyl_Paste()
  expect(sum()).toEqual(['500', '=SUM(B1:B2)', 800])
})

test('totals below a table include rows that are added to it', async () => {
  const screens = await TestScreens.open({
    Sheet1: ['a|b', '1|2', '3|4', '', '', '|=SUM(B2:B3)+B3', '|=B6/5', '|=MAX(B2:B3)'],
  })
  screens.select('A1:B3')
  screens.editor.zyl_addTable('TableStyleMedium2')
  // B4 is typed into twice: the first entry adds a row, while the second only changes a cell
  // inside the table, so the formulas stay as they are. B5 then adds another row. The ranges grow
  // from B3 to B4 and B5, but the single reference `+B3` doesn't.
  const sums = ['B4', 'B4', 'B5'].map(cell => {
    typeAt(screens, cell, '10')
    return screens.rows('B6:B8').join(' ')
  })
  expect(sums).toEqual([4, 4, 5].map(last => `=SUM(B2:B${last})+B3 =B6/5 =MAX(B2:B${last})`))
})

describe('resizing a table', () => {
  // A new range must overlap the table, keep its header row and have a row for data. Row 6 has
  // contents, which matters only with a totals row, since that would be written over them. In row
  // 5 there is room for it.
  test.each([
    ['E2:F4', 'TableResizeRangeError', {}],
    ['B2:C2', 'TableResizeRangeError', {}],
    ['B3:C5', 'TableResizeRangeError', {}],
    ['B2:D5', undefined, {}],
    ['B2:C6', undefined, {}],
    ['B2:C6', 'TableResizeContentError', { totalsRowCount: 1 }],
    ['B2:C5', undefined, { totalsRowCount: 1 }],
  ])('to %s causes the error %s if the table has the properties %j', async (address, error, changes) => {
    const screens = await openTable(changes)
    const range = screens.sheet.getRangeByAddress(address)!.rectangle
    const { c_oZylError } = await import('../../../common/base/constants/error-ids')
    // Without an expected error this is undefined, which is also what the check returns for a
    // valid range.
    const expected = error && c_oZylError.ID[error as keyof typeof c_oZylError.ID]
    expect(checkTableResizeRange(screens.editor.view!.activeSheetView, range)).toBe(expected)
  })

  test.each([
    ['into another cell', -20, 'B2:D5 a b Column1'],
    ['down, by a finger that is beside it and hardly moves aside', 5, 'B2:C5 a b'],
  ])('is done by dragging its corner %s', async (_way, start, expected) => {
    const screens = await openTable()
    const { view } = screens.editor
    view!.resize({ width: 600, height: 500 })
    const drag = tableResizeDrag(view!, screens.sheet.tables[0]!, () => {})
    // This is D5, the cell diagonally next to the table's corner.
    const { left, top } = view!.activeSheetView.getVisibleCell(3, 4)!
    drag.move({ x: left + start, y: top - 20 })
    // Both drags end in D5, but what counts is how far the pointer has moved. From -20 it goes 32
    // pixels aside and adds column D. From 5 it goes only 7 pixels aside, so just row 5 is added.
    drag.move({ x: left + 12, y: top + 5 })
    drag.end()
    expect(tableOf(screens)).toBe(expected)
    screens.undoAll()
  })
})

test('resizing a table keeps its totals row', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a | b', '1 | 2', '3 | 4'] })
  const { editor, sheet } = screens
  screens.select('A1:B3')
  editor.zyl_addTable('TableStyleMedium2')
  const totals = [{ totalsRowLabel: 'All' }, { totalsRowFunction: TotalsRowFunction.sum }]
  // One action keeps the new description and the cells written for it in a single undo step.
  // `replaceTable` alone wouldn't write the totals.
  editor.workbook.history.runAction(0, () => {
    const [table] = sheet.tables
    const columns = table!.columns!.map((column, i) => Object.assign(column.copy(), totals[i]))
    const ref = sheet.getRangeByAddress('A1:B4')!.rectangle
    replaceTable(sheet, table, Object.assign(table!.copy(), { ref, columns, totalsRowCount: 1 }))
    writeTableCells(sheet, sheet.tables[0]!)
  })
  // The table first grows and then shrinks, so the totals row has to move down to row 6 and back
  // up to row 3.
  for (const address of ['A1:B6', 'A1:B3']) {
    resizeTable(sheet, sheet.tables[0]!, sheet.getRangeByAddress(address)!.rectangle)
    const { columns = [], ref } = sheet.tables[0]!
    const [label, sum] = columns
    expect([ref?.toA1(), label?.totalsRowLabel, sum?.totalsRowFunction]).toEqual([
      address,
      'All',
      TotalsRowFunction.sum,
    ])
    // `rows` ends with the last used row, so this also shows that no old totals are left further
    // down.
    expect(screens.rows().at(-1)).toBe('All|=SUBTOTAL(109,Table1[b])')
  }
  screens.undoAll()
})

test('making a filtered table smaller shows all rows that are no longer part of it', async () => {
  const screens = await openTable()
  const { sheet } = screens
  applyToColumn(sheet, 'Table1', 'B2', { filter: new TopFilter({ val: 1, top: false }) })
  // Keeping the one smallest value of column a leaves the 1 in row 3 visible and hides the 3 in
  // row 4. The row indexes start at 0.
  expect([2, 3].map(row => sheet.isRowHidden(row))).toEqual([false, true])
  resizeTable(sheet, sheet.tables[0]!, sheet.getRangeByAddress('B2:C3')!.rectangle)
  // Row 4 is outside of the table now, so the table's filter must not keep it hidden.
  expect([2, 3].map(row => sheet.isRowHidden(row))).toEqual([false, false])
  screens.undoAll()
})

test('the selection can be extended from a header cell to its column, and to the data of the table', async () => {
  const screens = await openTable()
  const { editor, sheet } = screens
  const selected = (): string => sheet.selection.activeRange.toA1()
  screens.select('C2')
  // Each of these selections starts from the one before: C2 extends to its column, then loses the
  // header, and then widens to the full rows of the table.
  selectTableAround(editor.view!.activeSheetView, sheet.selection.activeRange)
  expect(selected()).toBe('C2:C4')
  editor.zyl_selectTablePart('Table1', 'data')
  expect(selected()).toBe('C3:C4')
  editor.zyl_selectTablePart('Table1', 'row')
  expect(selected()).toBe('B3:C4')
  expect(editor.zyl_selectTablePart('none', 'all')).toBe(false)
  screens.select('B2')
  // The active cell is in the header, which must stay the first row and can't be deleted.
  expect(editor.zyl_getTableEditOptions()).toMatchObject({ rowAboveAllowed: false, rowDeleteAllowed: false })
  screens.select('C4')
  expect(editor.zyl_getTableEditOptions()).toMatchObject({ rowBelowAllowed: true, columnRightAllowed: true })
})
