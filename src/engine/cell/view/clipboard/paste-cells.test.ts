/*
 * Drives copy, cut, paste and the paste options through the editor's own commands on small
 * workbooks, and compares the resulting cells, tables, rules and sizes. Sheets are written as one
 * string per row with `|` between the cells, and are read back in the same form without blank
 * cells or rows at the end. Most tests put something on the clipboard, paste it at a selected
 * target, and may then choose a paste option. Such an option replaces the paste before it, so both
 * count as one step when the history is undone. Content from outside the engine comes from the
 * test phone's clipboard.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestPhone, type TestPhone } from '../../../../../test/phone'
import { resetEngine } from '../../../common/base/reset-engine'
import { TestScreens } from '../../editor/spreadsheet.test-model'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CellFont, CellVertAlign } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { CondFormatType } from '../../format/format-names'
import { NameData } from '../../formula/defined-names'
import { CellRectangle } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { addComment } from '../../model/comments/comment-changes'
import { CommentData } from '../../model/comments/comment-data'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { CondFormulaElement } from '../../model/conditional/cond-formula'
import { applyToColumn } from '../../model/filters/filter-apply'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { TopFilter } from '../../model/filters/top-filter'
import { SheetChangeItem } from '../../model/history/change-item'
import { ZylCH } from '../../model/history/change-kinds'
import { addMerge } from '../../model/range/area-changes'
import { moveRange } from '../input/cell-move'

/**
 * Replaced before each test, so clipboard content set with `phone.copy` does not pass from one
 * test to the next.
 */
let phone: TestPhone

beforeEach(() => {
  resetEngine()
  phone = installTestPhone()
})

/**
 * Leaves the clipboard as it is, so one copy can be followed by several pastes, also into another
 * workbook opened by the same test.
 */
async function paste(screens: TestScreens, target: string): Promise<void> {
  screens.select(target)
  await screens.editor.zyl_Paste()
}

/**
 * The target stays as the last paste, which is what a following `zyl_SpecialPaste` changes.
 */
async function copy(screens: TestScreens, source: string, target: string): Promise<void> {
  screens.select(source)
  await screens.editor.zyl_Copy()
  await paste(screens, target)
}

/**
 * Takes the sheet from `screens` only to parse the address. The result is a plain rectangle
 * without a sheet, so it can also be applied to a sheet that is not shown.
 */
const rangeOf = ({ sheet }: TestScreens, address: string) => sheet.getRangeByAddress(address)!.rectangle

test('one pasted cell fills a merged area, and several pasted cells replace it', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', '', '1|2', '3|4'] })
  const { editor, sheet } = screens
  const merges = () => sheet.merges.all().length
  // `addMerge` changes the model directly and therefore needs an action around it.
  sheet.workbook.history.runAction(0, () => addMerge(sheet, rangeOf(screens, 'A1:B2')))
  await copy(screens, 'A3', 'A1:B2')
  expect([screens.rows('A1:B2'), merges()]).toEqual([['1'], 1])
  // Content from elsewhere must behave like the copied cell: one value goes into the merged area,
  // which stays merged.
  for (const type of ['text', 'html']) {
    phone.copy(type, type)
    await paste(screens, 'A1:B2')
    expect([screens.rows('A1:B2'), merges()]).toEqual([[type], 1])
  }
  // Four cells go into four cells here, so the merge has to be given up to show all of them, and
  // the count drops to 0.
  await copy(screens, 'A3:B4', 'A1:B2')
  expect([screens.rows('A1:B2'), merges()]).toEqual([['1|2', '3|4'], 0])
  // The merged area would hide three of the values.
  editor.zyl_SpecialPaste('valuesOnly')
  // The refused option leaves the result of the normal paste in place, so the merge is still gone
  // and the values are still those of A3:B4.
  expect([screens.rows('A1:B2'), merges(), screens.errors]).toEqual([['1|2', '3|4'], 0, ['MergedAreaCutError']])
  screens.undoAll()
})

test('a single text fills all selected cells, but whole columns only down to the last used row', async () => {
  phone.copy('text', 'x')
  const screens = await TestScreens.open({ Sheet1: ['1|2', '3|4', '5|6'] })
  await paste(screens, 'A1:B2')
  expect(screens.rows()).toEqual(['x|x', 'x|x', '5|6'])
  // Three rows are in use, so C1:C3 are filled and the row count stays 3 instead of growing to the
  // end of the sheet.
  await paste(screens, 'C:C')
  expect([screens.rows('C1:C4'), screens.sheet.cellRowCount]).toEqual([['x', 'x', 'x'], 3])
  // The used area is now A1:C3. Blocks of two by two cells are pasted whole, so two blocks in each
  // direction are needed to cover it, and the result ends at D4 rather than C3.
  await copy(screens, 'A1:B2', 'A1:XFD1048576')
  expect(screens.rows('A1:E5')).toEqual(['x|x|x|x', 'x|x|x|x', 'x|x|x|x', 'x|x|x|x'])
})

describe('a paste into a filtered list', () => {
  /** Opens a list in A1:C8 that shows only the rows 3, 5, 6 and 8, and cells to copy in A10:B13. */
  async function openList(): Promise<TestScreens> {
    // The sums land in A2:A8. The four largest are 9, 8, 7 and 6, in rows 3, 5, 6 and 8, which is
    // why those rows stay visible below.
    const rows = [1, 9, 2, 8, 7, 3, 6].map(sum => `${sum}|open`)
    const screens = await TestScreens.open({ Sheet1: ['Sum|State|Note', ...rows, '', 'a|b', 'c', 'e', '=$A$3+B12'] })
    addFilterOrTable(screens.sheet, rangeOf(screens, 'A1:C8'))
    applyToColumn(screens.sheet, undefined, 'A1', { filter: new TopFilter({ val: 4 }) })
    return screens
  }
  // Reads hidden rows too, so an overwritten hidden cell would show up. A cleared cell leaves an
  // empty string, seen as an additional space between its neighbours.
  const states = (screens: TestScreens) => screens.rows('B2:B8').join(' ')

  // Rows 2, 4 and 7 are hidden and must keep "open". Three cells put at B5 thus go to B5, B6 and
  // B8, and two cells put at B3:B8 are repeated to fill its four visible rows. The formula from
  // A13 lands in B8, where its relative B12, one column right and one row up, becomes C7, although
  // row 7 is hidden.
  test.each([
    ['A10', 'B2:B8', 'open a open a a open a'],
    ['A10:A11', 'B3', 'open a open c open open open'],
    ['A10:A12', 'B5', 'open open open a c open e'],
    ['A10:A11', 'B3:B8', 'open a open c a open c'],
    ['A10:A12', 'B3:B6', 'open a open c e open open'],
    ['A10:A13', 'B3', 'open a open c e open =$A$3+C7'],
  ])('puts %s at %s into visible rows only', async (source, target, expected) => {
    const screens = await openList()
    await copy(screens, source, target)
    expect(states(screens)).toBe(expected)
  })

  test('the same is true for transposed cells, links, text and whole columns', async () => {
    const screens = await openList()
    const { editor } = screens
    await copy(screens, 'A10:B10', 'B3')
    // The copied row a, b becomes a column, and its second cell skips hidden row 4 to reach B5.
    editor.zyl_SpecialPaste('transposed')
    expect(states(screens)).toBe('open a open b open open open')
    await copy(screens, 'A10:A12', 'B3')
    // Each link names the row its cell came from, so A11 is linked in B5 although the target has
    // moved on by two rows.
    editor.zyl_SpecialPaste('link')
    expect(states(screens)).toBe('open =A10 open =A11 =A12 open open')
    phone.copy('text', 'x\ny\nz')
    await paste(screens, 'B3')
    expect(states(screens)).toBe('open x open y z open open')
    // Column E is blank, so this clears the visible cells B3, B5, B6 and B8. The last one is
    // missing from the expected text because blank rows at the end are left out.
    await copy(screens, 'E:E', 'B:B')
    expect(states(screens)).toBe('open  open   open')
    screens.undoAll()
  })

  // The visible rows form three separate blocks, B3, B5:B6 and B8. They have to be added to the
  // one existing rule, as a rule for duplicates gives other results if it is divided.
  test('extends a conditional format to visible rows only, and records it once', async () => {
    const screens = await openList()
    const { editor, sheet } = screens
    screens.select('A10')
    editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.duplicateValues })])
    await copy(screens, 'A10', 'B2:B8')
    const ranges = () => sheet.conditionalFormats.map(rule => rule.ranges?.map(range => range.toA1()).join())
    expect(ranges()).toEqual(['A10,B3,B5:B6,B8'])
    const { history } = sheet.workbook
    // Looks only at the last history point, the paste itself. One replacement there shows that the
    // blocks were joined into a single change of the rule, not recorded one after the other.
    const changes = history.points
      .at(-1)!
      .items.filter(item => item instanceof SheetChangeItem && item.kind === ZylCH.ConditionalFormat.RuleReplaced)
    expect(changes).toHaveLength(1)
    history.undo()
    expect(ranges()).toEqual(['A10'])
    history.redo()
    expect(ranges()).toEqual(['A10,B3,B5:B6,B8'])
  })

  // The cut range contains hidden rows, so moving it to other rows would mix hidden and visible
  // cells.
  test('hidden cells are neither cut nor replaced by cut ones, except within their rows or with the whole list', async () => {
    const screens = await openList()
    const { editor } = screens
    screens.select('B2:B8')
    await editor.zyl_Cut()
    // C1 would shift the cells up by one row and E20 would take them out of the list, so both are
    // refused. The cut stays pending, since the paste at C2 below needs no new one.
    for (const target of ['C1', 'E20']) await paste(screens, target)
    expect([screens.errors, screens.rows('C2:C8')]).toEqual([Array(2).fill('SheetFilterOverlapError'), []])
    await paste(screens, 'C2')
    // Within the same rows all seven cells move, including those in hidden rows 2, 4 and 7.
    expect([states(screens), screens.rows('C2:C8').join(' ')]).toEqual(['', 'open open open open open open open'])
    screens.select('A1:C8')
    await editor.zyl_Cut()
    await paste(screens, 'E20')
    expect([screens.rows('A1:C8'), screens.sheet.autoFilter?.ref?.toA1()]).toEqual([[], 'E20:G27'])
    // The four steps are the filter, its condition and the two successful moves. The refused
    // pastes add none.
    expect(screens.undoAll()).toBe(4)
  })

  // Rows 10 to 12 would go to rows 3, 5 and 6, and a table cannot have a gap at row 4. The count
  // therefore stays at the one source table, and its look is put into the cells themselves.
  test('a copied table that would be split becomes plain cells that look the same', async () => {
    const screens = await openList()
    const { sheet } = screens
    addFilterOrTable(sheet, rangeOf(screens, 'A10:B12'), 'TableStyleMedium2')
    await copy(screens, 'A10:B12', 'B3')
    expect(screens.rows('B2:C8')).toEqual(['open', 'a|b', 'open', 'c', 'e', 'open', 'open'])
    // Rows are counted from 0 here, so 2 and 3 are sheet rows 3 and 4. The header in row 3 has a
    // fill of its own, while hidden row 4 must not get one.
    const hasFill = [2, 3].map(row => sheet.visitCell(row, 1, cell => cell?.format?.fill?.hasVisibleFill() ?? false))
    expect([sheet.tables.length, hasFill]).toEqual([1, [true, false]])
  })
})

test('cells are pasted with the widths of all their columns, but whole rows only with those that were changed', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b|c'], Sheet2: ['x'] })
  const { editor, sheet } = screens
  const setWidth = (address: string, width: number): void => {
    screens.select(address)
    editor.zyl_setColumnWidth(width)
  }
  // Reading a width moves the selection, because the editor's command answers for the selected
  // cells.
  const widthOf = (address: string): number => {
    screens.select(address)
    return editor.zyl_getColumnWidth()
  }
  setWidth('B1', 30)
  // H receives column C, whose width was not changed. Its 40 must be replaced by the usual width,
  // which shows that unchanged widths are pasted as well.
  setWidth('H1', 40)
  await copy(screens, 'A1:C1', 'F1')
  editor.zyl_SpecialPaste('allWithColumnWidths')
  expect(['F1', 'G1', 'H1'].map(widthOf)).toEqual(['A1', 'B1', 'C1'].map(widthOf))
  await copy(screens, '1:1', 'A3')
  editor.zyl_SpecialPaste('allWithColumnWidths')
  // A whole row spans every column of the sheet. Pasting its widths must not create an entry for
  // each of them.
  expect(sheet.columns.length).toBeLessThan(20)
  // No width has been set on Sheet2, so its whole row brings none, and H1 must still be as wide as
  // A1.
  editor.zyl_showWorksheet(1)
  screens.select('1:1')
  await editor.zyl_Copy()
  editor.zyl_showWorksheet(0)
  await paste(screens, 'A3')
  editor.zyl_SpecialPaste('allWithColumnWidths')
  expect(widthOf('H1')).toBe(widthOf('A1'))
})

test('whole rows are pasted with their heights, and other cells without', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', 'b', '', 'd', 'e', 'f', 'g'] })
  const { editor } = screens
  // Selects each row in turn, so the selection is no longer at the target when the option is
  // applied below. The option still changes the last paste.
  const heights = () =>
    [1, 2, 3, 4, 5, 6, 7].map(row => {
      screens.select(`A${row}`)
      return editor.zyl_getRowHeight()
    })
  const [usual] = heights()
  for (const [row, height] of [
    [1, 40],
    [3, 50],
    [5, 60],
  ] as const) {
    screens.select(`${row}:${row}`)
    editor.zyl_setRowHeight(height)
  }
  // Row 1 has height 40, but only three of its cells are copied, so row 7 must keep the usual
  // height.
  await copy(screens, 'A1:C1', 'A7')
  // The single target row grows to the three copied rows, 4 to 6. Row 5 loses its 60, since the
  // unchanged height of row 2 is pasted as well.
  await copy(screens, '1:3', '4:4')
  expect(heights()).toEqual([40, usual, 50, 40, usual, 50, usual])
  editor.zyl_SpecialPaste('valuesOnly')
  // With values only, the heights from before the paste return: 60 for row 5 and the usual height
  // for rows 4 and 6.
  expect(heights()).toEqual([40, usual, 50, usual, 60, usual, usual])
})

test('whole rows and columns that are cut keep their heights and widths', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b'] })
  const { editor } = screens
  // Returns the height and width together, so one look at E5, where row 5 and column E cross,
  // covers both moves.
  const sizeAt = (address: string) => {
    screens.select(address)
    return [editor.zyl_getRowHeight(), editor.zyl_getColumnWidth()]
  }
  const usual = sizeAt('E5')
  screens.select('1:1')
  editor.zyl_setRowHeight(40)
  screens.select('A:A')
  editor.zyl_setColumnWidth(30)
  const size = sizeAt('A1')
  for (const [source, target] of [
    ['1:1', '5:5'],
    ['A:A', 'E:E'],
  ] as const) {
    screens.select(source)
    await editor.zyl_Cut()
    await paste(screens, target)
  }
  expect(sizeAt('E5')).toEqual(size)
  // The loop values are unused. There is one undo for each of the two moves, the column first
  // because it was moved last.
  for (const _ of ['E:E', '5:5']) editor.zyl_undo()
  expect(sizeAt('E5')).toEqual(usual)
})

test('a whole sheet is pasted with the default width of its columns', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b'], Sheet2: [] })
  const [first, second] = screens.sheet.workbook.sheets
  // Set directly on the sheet's format, not by an editor command, so that the paste is the step
  // undone below.
  first!.format.baseColumnWidth = 20
  const defaultWidth = second!.format.defaultColumnWidth
  // All 1048576 rows are the whole sheet, and that lets the default width be pasted too.
  screens.select('1:1048576')
  await screens.editor.zyl_Copy()
  screens.editor.zyl_showWorksheet(1)
  await paste(screens, 'A1')
  // The width must arrive as the sheet's default. An undefined entry shows that no column got a
  // width of its own instead.
  expect([second!.format.defaultColumnWidth, second!.columns.map(column => column?.width)]).toEqual([
    first!.format.defaultColumnWidth,
    [undefined],
  ])
  second!.workbook.history.undo()
  expect(second!.format.defaultColumnWidth).toBe(defaultWidth)
})

describe('cells that are put over the end of a table', () => {
  // A1:B3 becomes the table, F1:H3 supplies the cells to be put over its end, and B6 totals the
  // second column. Row 6 stays free of pasted cells in each case.
  const list = ['a|b||||5|6|7', '1|2||||5|6|7', '3|4||||5|6|7', '', '', '|=SUM(B2:B3)']
  const ways: Readonly<Record<string, (screens: TestScreens, source: string, target: string) => Promise<void>>> = {
    copied: copy,
    async cut(screens, source, target) {
      screens.select(source)
      await screens.editor.zyl_Cut()
      await paste(screens, target)
    },
    // Moves the cells without select, cut or paste, so the clipboard plays no part.
    async dragged(screens, source, target) {
      moveRange(screens.editor.view!.activeSheetView, rangeOf(screens, source), rangeOf(screens, target))
    },
  }

  // Cells that overlap the end of the table or touch it from below enlarge it, and the total
  // follows. F1:G2 at A4 fills A4:B5, so A1:B3 becomes A1:B5. F1:H3 at B3 also adds columns C and
  // D. F1 at B5 leaves row 4 blank in between, so the table and the total stay as they are.
  test.each([
    ['copied', 'F1:G3', 'A2', 'A1:B4', '=SUM(B2:B4)'],
    ['copied', 'F1:G2', 'A4', 'A1:B5', '=SUM(B2:B5)'],
    ['copied', 'F1:H3', 'B3', 'A1:D5', '=SUM(B2:B5)'],
    ['copied', 'F1', 'B5', 'A1:B3', '=SUM(B2:B3)'],
    ['cut', 'F1:G3', 'A3', 'A1:B5', '=SUM(B2:B5)'],
    ['dragged', 'F1:G3', 'A3', 'A1:B5', '=SUM(B2:B5)'],
  ])('%s from %s to %s leave the table in %s with the total %s', async (way, source, target, table, total) => {
    const screens = await TestScreens.open({ Sheet1: list })
    const { editor, sheet } = screens
    // Questions for confirmation are answered with yes at once, so the paste can go on.
    editor.zyl_registerCallback('zyl_onConfirmAction', (_, answer) => answer(true))
    screens.select('A1:B3')
    editor.zyl_addTable('TableStyleMedium2')
    await ways[way]!(screens, source, target)
    const result = () => [sheet.tables[0]?.ref?.toA1(), ...screens.rows('B6')]
    expect(result()).toEqual([table, total])
    // A single undo has to take back the cells, the larger table and the changed total together.
    editor.zyl_undo()
    expect(result()).toEqual(['A1:B3', '=SUM(B2:B3)'])
    editor.zyl_redo()
    expect(result()).toEqual([table, total])
  })

  // The table covers the first two of the three rows. At A5 it becomes A5:B6, and the note below
  // in A7 stays outside, although it touches the table.
  test.each(['copied', 'cut', 'dragged'])('a table that is %s with a note does not include the note', async way => {
    const screens = await TestScreens.open({ Sheet1: ['a|b', '1|2', 'note'] })
    const { editor, sheet } = screens
    screens.select('A1:B2')
    editor.zyl_addTable('TableStyleMedium2')
    await ways[way]!(screens, 'A1:B3', 'A5')
    expect(sheet.tables.map(({ ref }) => ref?.toA1())).toEqual(way === 'copied' ? ['A1:B2', 'A5:B6'] : ['A5:B6'])
  })
})

test('a paste option that is refused leaves the cells unchanged', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1|2'] })
  const { editor, sheet } = screens
  sheet.workbook.history.runAction(0, () => addMerge(sheet, rangeOf(screens, 'A4:B4')))
  await copy(screens, 'A1:B1', 'A3')
  // Transposed, the two cells need A3:A4, which would cut the merged area A4:B4 in half. The
  // normal paste in A3:B3 has to survive the refusal, and the next option still works on it.
  editor.zyl_SpecialPaste('transposed')
  expect([screens.rows('A3:B4'), screens.errors]).toEqual([['1|2'], ['MergedAreaCutError']])
  editor.zyl_SpecialPaste('link')
  expect(screens.rows('A3:B4')).toEqual(['=A1|=B1'])
  // Two steps: the merge, and the paste in the form its last option gave it.
  expect(screens.undoAll()).toBe(2)
})

test('transposed formulas refer to the transposed cells', async () => {
  // C1:I1 hold these and go to C7:C13. A1 is the copied cell that lands in C5, so `A1` becomes
  // `C5`. A fixed column becomes a fixed row: `$A1` turns into `C$1`. In F1, `A$1` looks five
  // columns left, so from C10 it looks five rows up, which gives `$A5`. Whole column A becomes
  // whole row 5.
  const formulas = ['=A1+1', '=$A$1', '=$A1', '=A$1', '=Other!A1', '=SUM(A:A)', '=SUM(A1:B1)']
  const screens = await TestScreens.open({ Other: ['7'], Sheet1: [`5|6|${formulas.join('|')}`] })
  const { editor } = screens
  editor.workbook.showSheet(editor.workbook.sheets[1]!)
  await copy(screens, 'A1:I1', 'C5')
  editor.zyl_SpecialPaste('transposed')
  expect(screens.rows('C5:C13')).toEqual([
    '5',
    '6',
    '=C5+1',
    '=$A$1',
    '=C$1',
    '=$A5',
    '=Other!C5',
    '=SUM(5:5)',
    '=SUM(C5:C6)',
  ])
})

test('formulas with names that another workbook lacks are pasted as values', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Sum|=Tax*2|=SUM(T[Sum])|=Missing', '3'] })
  const { sheet } = screens
  // The table and the name are only preparation and stay out of the history.
  sheet.workbook.history.withoutRecording(() => {
    addFilterOrTable(sheet, rangeOf(screens, 'A1:A2'), 'TableStyleMedium2', { displayName: 'T' })
    sheet.workbook.dependencyGraph.names.edit(
      undefined,
      new NameData({ name: 'Tax', reference: '5', isTable: false, sheetId: undefined }),
    )
  })
  await copy(screens, 'B1:D1', 'B4')
  expect(screens.rows('B4:D4')).toEqual(['=Tax*2|=SUM(T[Sum])|=Missing'])
  const other = await TestScreens.open({ Sheet1: [] })
  await paste(other, 'A1')
  // Tax is 5 and T[Sum] is 3, so the values 10 and 3 replace the formulas. `=Missing` is a name
  // that the source lacks as well, so it stays a formula.
  expect(other.rows()).toEqual(['10|3|=Missing'])
})

test('formulas that read several copied tables read the copies, unless only their values can be pasted', async () => {
  // One[A] holds 2 and 1, and Two[C] holds 10 and 20. Each table is used by formulas outside it,
  // and One also reads Two, so a copy has to know the names of both new tables before its formulas
  // are written.
  const rows = [
    'A|B||C|D',
    '2|=SUM(Two[C])||10|5',
    '1|=SUM(Two[C])||20|6',
    '',
    '=SUM(One[A])+SUM(Two[C])|=SORT(One[A])',
  ]
  const screens = await TestScreens.open({ Sheet1: rows, Rates: ['7'] })
  const { sheet } = screens
  const { history, dependencyGraph } = sheet.workbook
  history.withoutRecording(() => {
    for (const [displayName, cells] of Object.entries({ One: 'A1:B3', Two: 'D1:E3' })) {
      addFilterOrTable(sheet, rangeOf(screens, cells), 'TableStyleMedium2', { displayName })
    }
    const arrayRange = rangeOf(screens, 'D5:D6')
    // Each cell of D5:D6 gets the same array formula with the shared range, and the results are 4
    // and 2.
    sheet.visitEveryCell(arrayRange, cell => void setTypedText(cell, '=One[A]*2', { arrayRange }))
    sheet.changeCell(4, 4, cell => setTypedText(cell, '=SUM(One[A])*Rates!$A$1'))
    dependencyGraph.recalculate()
  })
  // Compares formulas and numbers, since a formula could have the right text but read the wrong
  // table. Blank cells add empty strings to the joined numbers, which keeps the others at their
  // places.
  const expectCopy = (copied: TestScreens, address: string, [one, two]: readonly string[], last: string) => {
    const numbers: (number | undefined)[] = []
    copied.sheet.visitPositions(rangeOf(copied, address), cell => void numbers.push(cell?.number))
    expect([copied.rows(address), numbers.join(' ')]).toEqual([
      [
        `1|=SUM(${two}[C])||20|6`,
        '',
        `=SUM(${one}[A])+SUM(${two}[C])|=SORT(${one}[A])||=${one}[A]*2|${last}`,
        `|=SORT(${one}[A])||=${one}[A]*2`,
      ],
      '1 30  20 6      33 1  4 21  2  2 ',
    ])
  }
  // 33 is 3 + 30, and 21 is 3 * 7. Rates exists in this workbook, so the last formula is kept,
  // while the other workbook below gets the number 21.
  const expectHere = () => expectCopy(screens, 'J3:N6', ['Table1', 'Table2'], '=SUM(Table1[A])*Rates!$A$1')
  await copy(screens, 'A1:E6', 'J1')
  expectHere()
  history.undo()
  history.redo()
  expectHere()
  const other = await TestScreens.open({ Sheet1: [] })
  await paste(other, 'A1')
  await paste(other, 'A11')
  // The second paste finds Table1 and Table2 taken. Its formulas must use Table3 and Table4, not
  // the tables of the first paste.
  expectCopy(other, 'A3:E6', ['Table1', 'Table2'], '21')
  expectCopy(other, 'A13:E16', ['Table3', 'Table4'], '21')
  expect(other.undoAll()).toBe(2)
})

test('a result that fills several cells is pasted as a formula or as all of its values', async () => {
  const screens = await TestScreens.open({ Sheet1: ['3|=SORT(A1:A3)', '1', '2'], Data: ['5', '4'] })
  screens.sheet.changeCell(0, 2, cell => setTypedText(cell, '=SORT(Data!A1:A2)'))
  screens.sheet.workbook.dependencyGraph.recalculate()
  const { editor } = screens
  await copy(screens, 'A1:C3', 'E1')
  // Each cell of a spilled result reads as its formula. `Data!A1:A2` moves four columns right like
  // any relative reference and so becomes `Data!E1:E2`.
  expect(screens.rows('E1:G3')).toEqual([
    '3|=SORT(E1:E3)|=SORT(Data!E1:E2)',
    '1|=SORT(E1:E3)|=SORT(Data!E1:E2)',
    '2|=SORT(E1:E3)',
  ])
  editor.zyl_SpecialPaste('valuesOnly')
  // The numbers come from the copied results, 4 and 5 for the Data column, not from the moved
  // formulas, which would read blank cells.
  expect(screens.rows('E1:G3')).toEqual(['3|1|4', '1|2|5', '2|3'])
  // B1, the cell that holds the formula, is not copied. Without it the rest of the result can only
  // be pasted as values.
  await copy(screens, 'B2:B3', 'I1')
  expect(screens.rows('I1:I2')).toEqual(['2', '3'])
  const other = await TestScreens.open({ Sheet1: [] })
  screens.select('A1:C3')
  await editor.zyl_Copy()
  await paste(other, 'A1')
  // The first SORT reads cells that were copied along and stays a formula. The second needs the
  // sheet Data, so both of its results are pasted as values.
  expect(other.rows()).toEqual(['3|=SORT(A1:A3)|4', '1|=SORT(A1:A3)|5', '2|=SORT(A1:A3)'])
})

test.each([[['A1:B3']], [['A1:B1', 'A3:B3']]])(
  'results of cells that another workbook lacks are pasted, also from %j',
  async ranges => {
    const formulas = '=SUM(OFFSET(Data!$A$1,0,0,2,1))|=SUM(Data!A:A)'
    const screens = await TestScreens.open({ Data: ['5', '4'], Sheet1: [formulas, '', formulas] })
    const { workbook } = screens.editor
    workbook.showSheet(workbook.sheets[1]!)
    screens.select(...ranges)
    await screens.editor.zyl_Copy()
    const other = await TestScreens.open({ Sheet1: [] })
    await paste(other, 'A1')
    // Both formulas add 5 and 4. The filter drops the blank row that is part of A1:B3 but not of
    // the two separate ranges, so both cases share one expectation.
    expect(other.rows().filter(Boolean)).toEqual(['9|9', '9|9'])
  },
)

describe('rows of a table with a calculated column', () => {
  const formula = '=T[[#This Row],[Price]]*T[[#This Row],[Count]]'
  const rows = ['Price|Count|Sum', ...['1|10', '2|20', '3|30'].map(row => `${row}|${formula}`)]

  async function openTable(): Promise<TestScreens> {
    const screens = await TestScreens.open({ Sheet1: rows, Sheet2: [] })
    const { history } = screens.sheet.workbook
    const range = rangeOf(screens, 'A1:C4')
    history.withoutRecording(() => addFilterOrTable(screens.sheet, range, 'TableStyleMedium2', { displayName: 'T' }))
    return screens
  }

  // Rows that leave the table with their price and count get ordinary references, such as `A1*B1`.
  // The sum column alone is copied as values, 2 * 20 = 40 and 3 * 30 = 90, but when cut it points
  // back to the cells that stayed on Sheet1. Rows put over the end of the table or directly below
  // it join it and keep the table formula.
  test.each([
    ['copied', 'A3:C4', 'Sheet2', 'A1', ['2|20|=A1*B1', '3|30|=A2*B2']],
    ['copied', 'C3:C4', 'Sheet2', 'A1', ['40', '90']],
    ['copied', 'A3:C4', 'Sheet1', 'E2', ['2|20|=E2*F2', '3|30|=E3*F3']],
    ['copied', 'C3:C4', 'Sheet2', 'A3', ['40', '90']],
    ['copied', 'A2:C3', 'Sheet1', 'A5', ['1|10|=T[@Price]*T[@Count]', '2|20|=T[@Price]*T[@Count]']],
    ['copied', 'A2:C3', 'Sheet1', 'A4', ['1|10|=T[@Price]*T[@Count]', '2|20|=T[@Price]*T[@Count]']],
    ['cut', 'A3:C4', 'Sheet2', 'A1', ['2|20|=A1*B1', '3|30|=A2*B2']],
    ['cut', 'C3:C4', 'Sheet2', 'A1', ['=Sheet1!A3*Sheet1!B3', '=Sheet1!A4*Sheet1!B4']],
    ['cut', 'A4:C4', 'Sheet1', 'A5', ['3|30|=T[@Price]*T[@Count]']],
  ])('have the same sums where they are pasted: %s from %s to %s!%s', async (way, source, name, target, expected) => {
    const screens = await openTable()
    const { editor } = screens
    const { sheets, history } = editor.workbook
    screens.select(source)
    await (way === 'cut' ? editor.zyl_Cut() : editor.zyl_Copy())
    editor.workbook.showSheet(sheets.find(sheet => sheet.name === name)!)
    await paste(screens, target)
    const pasted = screens.sheet
    const { r1, c1 } = rangeOf(screens, target)
    // Three columns and two rows from the target, which fits the largest source. Blank cells
    // beyond a smaller one are not reported.
    const cells = `${target}:${new CellRectangle(c1 + 2, r1 + 1).toA1()}`
    expect(screens.rows(cells)).toEqual(expected)
    history.undo()
    expect(screens.rows('A1:C4', sheets[0])).toEqual(
      rows.map(row => row.replaceAll('[[#This Row],[', '[@').replaceAll(']]', ']')),
    )
    history.redo()
    expect(screens.rows(cells, pasted)).toEqual(expected)
  })

  test('keep their formulas if the rows of two tables are copied or moved together', async () => {
    const screens = await TestScreens.open({ Sheet1: rows.map(row => `${row}||${row.replaceAll('T[', 'U[')}`) })
    const { editor, sheet } = screens
    for (const [displayName, cells] of Object.entries({ T: 'A1:C4', U: 'E1:G4' })) {
      addFilterOrTable(sheet, rangeOf(screens, cells), 'TableStyleMedium2', { displayName })
    }
    await copy(screens, 'A2:G2', 'A3')
    // The target overlaps the source by one row. Both tables move down together, and the three
    // formulas of U must still name U and not T.
    screens.select('A1:G4')
    await editor.zyl_Cut()
    await paste(screens, 'A2')
    expect(screens.rows('G3:G5')).toEqual(Array(3).fill('=U[@Price]*U[@Count]'))
  })

  test('keep no stripes of their own when they are pasted below the table, which includes them', async () => {
    const screens = await openTable()
    await copy(screens, 'A2:C2', 'A5:A6')
    // Rows 4 and 5 counted from 0 are the two new rows. The table, now A1:C6, gives them their
    // stripes, and a fill of their own would cover those.
    const fills = [4, 5].map(row => screens.sheet.visitCell(row, 0, cell => cell?.format?.fill))
    expect([screens.sheet.tables[0]?.ref?.toA1(), fills]).toEqual(['A1:C6', [undefined, undefined]])
  })
})

test('a conditional format is extended to copies of its cells, and remains one rule on another sheet', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2'], Other: [] })
  const { editor } = screens
  const { workbook } = editor
  const rules = () =>
    screens.sheet.conditionalFormats.map(({ ranges = [] }) => ranges.map(range => range.toA1()).join())
  screens.select('A1:A2')
  editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.duplicateValues })])
  // The target holds six copies, two across and three down, and all of them must end up in one
  // range of the same rule.
  await copy(screens, 'A1:A2', 'C1:D6')
  expect(rules()).toEqual(['A1:A2,C1:D6'])
  workbook.showSheet(workbook.sheets[1]!)
  await paste(screens, 'B1:D10')
  expect(rules()).toEqual(['B1:D10'])
  // Three steps: the new rule and the two pastes.
  expect(screens.undoAll()).toBe(3)
})

test('a conditional format of a table remains one rule if its cells fill a filtered list on another sheet', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Sum', '1', '2'], Other: ['Kind|Sum', 'a', 'b', 'a', 'a'] })
  const { editor, sheet } = screens
  screens.select('A1:A3')
  editor.zyl_addTable('TableStyleMedium2')
  screens.select('A2:A3')
  // The formula is written for A2, the first cell of the rule, and tests that cell itself. On the
  // other sheet the rule starts at B2 and must therefore read `B2>1`, although A3 was the copied
  // cell.
  const ruleElements = [new CondFormulaElement({ Text: 'A2>1' })]
  editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.expression, ruleElements })])
  const other = sheet.workbook.sheets[1]!
  addFilterOrTable(other, rangeOf(screens, 'A1:B5'))
  // Hides row 3, the one with "b", so the four selected target rows contain the two blocks B2 and
  // B4:B5.
  applyToColumn(other, undefined, 'A1', { values: ['a', 'b'].map(text => ({ text, isShown: text === 'a' })) })
  screens.select('A3')
  await editor.zyl_Copy()
  sheet.workbook.showSheet(other)
  await paste(screens, 'B2:B5')
  const [rule, ...others] = other.conditionalFormats
  expect([others, rule?.ranges?.map(range => range.toA1()), rule?.ruleElements]).toEqual([
    [],
    ['B2', 'B4:B5'],
    [expect.objectContaining({ Text: 'B2>1' })],
  ])
  screens.undoAll()
})

test('a conditional format in a table is extended to copies there, and to a new row', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Name|Sum', 'a|1', 'b|2', 'c|3'] })
  const { editor, sheet } = screens
  screens.select('A1:B4')
  editor.zyl_addTable('TableStyleMedium2')
  screens.select('B2:B4')
  editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.duplicateValues })])
  // Row 5 lies directly below the table and becomes part of it. The later copies go to cells that
  // the rule already covers, and must neither split it nor list a range twice.
  await copy(screens, 'A4:B4', 'A5')
  await copy(screens, 'B5', 'B2:B3')
  await copy(screens, '2:2', '4:4')
  expect(sheet.conditionalFormats.map(({ ranges = [] }) => ranges.map(range => range.toA1()))).toEqual([['B2:B5']])
  expect(screens.undoAll()).toBe(5)
})

// The last value tells whether D1 has a fill of its own. It needs one if the look is pasted
// without the table, and none if a second table supplies it.
test.each([
  ['formattingOnly', ['A1:A2', 'D1:D2'], 1, true],
  ['valuesWithFormatting', ['A1:A2', 'D1:D2'], 1, true],
  ['valuesOnly', ['A1:A2'], 1, false],
  ['allButBorders', ['A1:A2', 'D1:D2'], 2, false],
])(
  'the paste option "%s" decides which conditional formats and tables are pasted',
  async (option, ranges, tableCount, hasOwnFill) => {
    const screens = await TestScreens.open({ Sheet1: ['Sum', '2'] })
    const { editor, sheet } = screens
    sheet.workbook.history.withoutRecording(() =>
      addFilterOrTable(sheet, rangeOf(screens, 'A1:A2'), 'TableStyleMedium2'),
    )
    screens.select('A1:A2')
    editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.duplicateValues })])
    await copy(screens, 'A1:A2', 'D1')
    editor.zyl_SpecialPaste(option)
    expect(sheet.conditionalFormats.flatMap(rule => rule.ranges?.map(range => range.toA1()))).toEqual(ranges)
    expect(sheet.tables.length).toBe(tableCount)
    expect(sheet.visitCell(0, 3, cell => cell?.format?.fill?.hasVisibleFill() ?? false)).toBe(hasOwnFill)
  },
)

test('empty rows at the end of a pasted table clear the cells below', async () => {
  // Only the first of the three rows has text. The other two must clear A2 and A3, while A4 lies
  // below the pasted rows and keeps its 4.
  phone.copy('html', '<table><tr><td>a<td><tr><td><td><tr><td><td></table>')
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3', '4'] })
  await paste(screens, 'A1')
  expect(screens.rows()).toEqual(['a', '', '', '4'])
})

test('pasted HTML gets default formats where it has none, and its font does not follow the theme', async () => {
  phone.copy('html', '<table><tr><td style="font-family:Arial">a</td></tr></table>')
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens, 'A1')
  const font = screens.sheet.visitCell(0, 0, cell => cell?.format?.font)
  // The page gives no size, so the default 11 is used. A font with a scheme would follow the theme
  // and could lose Arial.
  expect([font?.name, font?.size, font?.scheme]).toEqual(['Arial', 11, undefined])
})

test('Hebrew texts of a web page stay on the left', async () => {
  // The table runs from right to left. The first cell states its alignment and must keep it, and
  // the second states none and must not get one from its text or the table.
  phone.copy('html', '<table dir=rtl><tr><td align=left>שלום<td>שלום')
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens, 'A1')
  const alignments = [0, 1].map(column => screens.sheet.visitCell(0, column, cell => cell?.format?.align?.horizontal))
  expect(alignments).toEqual([HorizontalAlign.left, undefined])
})

test('raised and lowered letters of a web page stay so, and powers do not become other numbers', async () => {
  // Without its raised 2 kept apart, 10² would be read as the number 102. The style of the last
  // cell applies to the cell and not to a part of its text, so no runs are expected there.
  phone.copy('html', '<table><tr><td>x<sup>2</sup><td>10<sup>2</sup><td>CO<sub>2</sub><td style="vertical-align:sub">5')
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens, 'A1')
  const looks = [0, 1, 2, 3].map(column =>
    screens.sheet.visitCell(0, column, cell => cell?.runs?.map(({ text, font }) => [text, font?.vertAlign])),
  )
  const { subscript, superscript } = CellVertAlign
  expect(looks).toEqual([
    [
      ['x', undefined],
      ['2', superscript],
    ],
    [
      ['10', undefined],
      ['2', superscript],
    ],
    [
      ['CO', undefined],
      ['2', subscript],
    ],
    undefined,
  ])
})

test('pasting without formatting removes the fonts within a text', async () => {
  phone.copy('html', '<p>a<b>b</b></p>')
  const screens = await TestScreens.open({ Sheet1: [] })
  const { editor, sheet } = screens
  // Counts the separately formatted parts of a text. A plain text has none, which gives undefined.
  const runCount = (row: number) => sheet.visitCell(row, 0, cell => cell?.runs?.length)
  await paste(screens, 'A1')
  await copy(screens, 'A1', 'A2')
  expect([runCount(0), runCount(1)]).toEqual([2, 2])
  // Changes only A2, the last paste. A1 keeps its two parts and still serves as the copied source.
  editor.zyl_SpecialPaste('valuesOnly')
  phone.copy('html', '<p>a<b>b</b></p>')
  await paste(screens, 'A3')
  editor.zyl_SpecialPaste('textOnly')
  expect([screens.rows(), runCount(1), runCount(2)]).toEqual([['ab', 'ab', 'ab'], undefined, undefined])
})

// Comments are replaced by a full paste or by the option for comments, and B1 keeps its old one if
// only values or only formats are pasted.
test.each([
  ['pasteAll', ['A1 new', 'B1 new']],
  ['extraPartOnly', ['A1 new', 'B1 new']],
  ['formattingOnly', ['A1 new', 'B1 old']],
  ['valuesOnly', ['A1 new', 'B1 old']],
])('with the paste option "%s", the target cells have the comments %j', async (option, comments) => {
  const screens = await TestScreens.open({ Sheet1: ['1|2'] })
  const { editor, sheet } = screens
  for (const [column, text] of ['new', 'old'].entries()) {
    addComment(sheet, new CommentData({ id: text, row: 0, column, text }).share())
  }
  await copy(screens, 'A1', 'B1')
  editor.zyl_SpecialPaste(option)
  // Compares position and text, because a pasted comment gets a new id.
  const commentTexts = sheet.comments.map(
    ({ row, column, text }) => `${new CellRectangle(column!, row!).toA1()} ${text}`,
  )
  expect(commentTexts).toEqual(comments)
})

// Both sums are 1, so the rule makes them italic in the source. The table's fill has to become
// part of the copied cells, but the italics depend on the rule and must not.
test('a copied table row keeps the format of its table, but not that of conditional formats', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Name|Sum', 'a|1', 'b|1'] })
  const { editor, sheet } = screens
  sheet.workbook.history.withoutRecording(() => addFilterOrTable(sheet, rangeOf(screens, 'A1:B3'), 'TableStyleMedium2'))
  screens.select('B2:B3')
  const dxf = new CellFormat({ font: new CellFont({ italic: true }).share() }).share()
  editor.zyl_setConditionalFormats([new CondFormatRule({ type: CondFormatType.duplicateValues, dxf })])
  await copy(screens, 'A2:B2', 'D5')
  const looks = [3, 4].map(column => sheet.visitCell(4, column, cell => cell?.format))
  expect(looks.map(format => [format?.fill?.hasVisibleFill(), format?.font?.italic ?? false])).toEqual([
    [true, false],
    [true, false],
  ])
})

test('copied blank cells and whole columns keep their formats', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1|2'] })
  const { editor, sheet } = screens
  // A cell that exists decides by its own format, even if it has none. Only where there is no cell
  // does the column's format count.
  const isItalic = (row: number, column: number) =>
    sheet.visitCell(row, column, cell => (cell ? cell.format : sheet.getColumnFormat(column))?.font?.italic === true)
  screens.select('A:A')
  editor.zyl_setCellProperty('italic', true)
  await copy(screens, 'A:B', 'D1')
  // Row 500 has no cells, so the italics there come from the format of column D itself. Column B
  // has no format, and so E stays plain.
  expect([isItalic(0, 3), isItalic(500, 3), isItalic(500, 4)]).toEqual([true, true, false])
  await copy(screens, 'A1:B3', 'G1')
  // The blank cell A3 passes on the format of its column to G3. The copy ends there, so G4 is not
  // italic.
  expect([isItalic(2, 6), isItalic(3, 6), isItalic(2, 7)]).toEqual([true, false, false])
  await copy(screens, 'B2:B3', 'A2')
  // B2:B3 are blank and unformatted, and clear the italics of A2:A3 although column A is italic.
  // A4 is below the target and keeps them.
  expect([1, 2, 3].map(row => isItalic(row, 0))).toEqual([false, false, true])
  expect(screens.undoAll()).toBe(4)
})
