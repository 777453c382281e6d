/*
 * Runs copy, cut, paste and paste options through a spreadsheet editor, with a simulated phone as
 * the clipboard. Tests open sheets from lines of text in which `|` separates cells, select a
 * place, await the clipboard command and compare the lines read back, which end at the last filled
 * row and cell. Content of other programs is put on the phone first, and `dropPayload` leaves the
 * editor only the HTML of its own copy. Several tests finish with undo to show that a paste and
 * its side effects form one step.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestPhone, type TestPhone } from '../../../../../test/phone'
import { c_oZylRestrictionType } from '../../../common/base/constants/restriction-type'
import { clipboardOf } from '../../../common/editor/clipboard/clipboards'
import { resetEngine } from '../../../common/base/reset-engine'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import { paragraphsOf, selectAll } from '../../../word/blocks/container-selection'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { describe } from '../../../word/blocks/container.test-model'
import { selectDrawing } from '../../../common/drawing/control/selection/selection'
import { zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { CConnectionProps } from '../../../common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../../common/drawing/objects/drawing-props'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import { readSheetPayload } from '../../../common/clipboard/sheet-payload'
import { NameData } from '../../formula/defined-names'
import { BorderStyle } from '../../format/cell-border'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { replaceFormat } from '../../model/cells/cell-changes'
import { openCellEditor } from '../../view/book/cell-editing'
import { markedCells } from '../../view/clipboard/copy-marks'
import { CellRectangle } from '../../model/cell-rectangle'
import { addComment } from '../../model/comments/comment-changes'
import { CommentData } from '../../model/comments/comment-data'
import { applyToColumn } from '../../model/filters/filter-apply'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { TopFilter } from '../../model/filters/top-filter'
import { promote } from '../../model/fill/promote'
import { SeriesFill, SeriesType } from '../../model/fill/series-fill'
import { setFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { fontProperties, formatProperties } from '../../format/style-manager'
import { addSparklineGroup } from '../../model/sparklines/sparkline-changes'
import { SparklineGroup } from '../../model/sparklines/sparkline-group'
import { sparklinesFromRanges } from '../../model/sparklines/sparkline-ranges'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { TestScreens } from '../spreadsheet.test-model'

/**
 * Holds the phone of the running test. Tests put foreign content on its clipboard with `copy` and
 * read what the editor wrote there from `clip`.
 */
let phone: TestPhone

beforeEach(() => {
  resetEngine()
  phone = installTestPhone()
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

/**
 * Rows and columns of the result count from zero, so `B3` has `r1` 2 and `c1` 1. The assertion is
 * fine for the fixed, valid addresses used here.
 */
const rangeOf = (address: string): CellRectangle => CellRectangle.fromA1(address)!

/**
 * Pastes at the current selection. The paste is asynchronous, so a test has to await it before it
 * reads cells, errors or the undo history.
 */
async function paste({ editor }: TestScreens): Promise<void> {
  await editor.zyl_Paste()
}

test('pasting copied cells adjusts their formulas', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | =A1*2', '2 | =A2*2'] })
  screens.select('A1:B2')
  await screens.editor.zyl_Copy()
  screens.select('A4')
  await paste(screens)
  // The target is three rows below the source, so `A1` becomes `A4` and `A2` becomes `A5`.
  expect(screens.rows('A4:B5')).toEqual(['1|=A4*2', '2|=A5*2'])
  expect(screens.errors).toEqual([])
  screens.editor.zyl_undo()
  expect(screens.rows('A4:B5')).toEqual([])
  // Nothing is left to undo after one step, so the paste was a single step and copying recorded
  // none.
  expect(screens.editor.history.canUndo()).toBe(false)
})

test('copied cells keep their sparklines, which show the numbers beside them, also without filtered rows', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b|', '1|2|', '3|4|', '5|6|'] })
  const { editor, sheet } = screens
  const sparklines = sparklinesFromRanges({ sheetName: 'Sheet1', range: rangeOf('A2:B4') }, rangeOf('C2:C4'))
  addSparklineGroup(sheet, new SparklineGroup({ sparklines }))
  addFilterOrTable(sheet, rangeOf('A1:B4'))
  // The filter shows 1 and 5 and hides 3, which is in row 3. Of the copied rows 2 to 4, two are
  // left.
  const values = ['1', '3', '5'].map(text => ({ text, isShown: text !== '3' }))
  editor.workbook.history.runAction(0, () => applyToColumn(sheet, undefined, 'A1', { values }))
  screens.select('A2:C4')
  await editor.zyl_Copy()
  screens.select('A8')
  await paste(screens)
  // The first three sparklines are the originals, and the rest are the copies. Rows 2 and 4 land
  // in rows 8 and 9 without a gap, and each copy must read the cells beside it there, not those of
  // its source.
  const copies = sheet.sparklineGroups.flatMap(group => group.sparklines!).slice(3)
  expect(copies.map(({ location, formula }) => `${location!.r1 + 1}: ${formula}`)).toEqual([
    '8: Sheet1!A8:B8',
    '9: Sheet1!A9:B9',
  ])
})

test('a formula that is pasted one column to the right refers to the next column of its table', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b|c', '1|2|3', '', ''] })
  screens.select('A1:C2')
  screens.editor.zyl_addTable('TableStyleMedium2')
  // The reference names a column instead of an address. It still has to move like a relative one:
  // one column to the right, `a` becomes `b`.
  screens.sheet.getRangeByAddress('A4')!.setValueText('=SUM(Table1[a])')
  screens.select('A4')
  await screens.editor.zyl_Copy()
  screens.select('B4')
  await paste(screens)
  expect(screens.rows('A4:B4')).toEqual(['=SUM(Table1[a])|=SUM(Table1[b])'])
})

test.each(['zyl_Cut', 'zyl_Copy'] as const)(
  'after %s, headings can be pasted over those of a table in another order, and formulas keep their columns',
  async command => {
    const screens = await TestScreens.open({ Sheet1: ['a|b||b|a', '1|2', '', ''] })
    const { editor, sheet } = screens
    screens.select('A1:B2')
    editor.zyl_addTable('TableStyleMedium2')
    sheet.getRangeByAddress('A4')!.setValueText('=SUM(Table1[a])')
    screens.select('D1:E1')
    await editor[command]()
    screens.select('A1')
    await paste(screens)
    // The formula text changes although nothing was pasted onto it, because the first column of
    // the table is now called `b`.
    expect(screens.rows('A1:B4')).toEqual(['b|a', '1|2', '', '=SUM(Table1[b])'])
    // The formula still sums column A, so its result stays 1. Had it followed the name `a` to the
    // second column, it would be 2.
    expect(sheet.visitCell(3, 0, cell => cell?.number)).toBe(1)
    editor.zyl_undo()
    expect(screens.rows('A1:B4')).toEqual(['a|b', '1|2', '', '=SUM(Table1[a])'])
  },
)

test('cells that are pasted right below or beside a table are added to it in the same step', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b', '1|2', '', '', '|Sum'] })
  const { editor, sheet } = screens
  screens.select('A1:B2')
  editor.zyl_addTable('TableStyleMedium2')
  // Pastes a text at the given cell and returns the range that the table covers afterwards.
  const pasteAt = async (cell: string, text: string): Promise<string | undefined> => {
    phone.copy('text', text)
    screens.select(cell)
    await paste(screens)
    return sheet.tables[0]?.ref?.toA1()
  }
  // The text has two rows of two columns, as wide as the table, so the table grows from row 2 to
  // row 4. The closing line break doesn't count as a third row.
  expect(await pasteAt('A3', '3\t4\n5\t6\n')).toBe('A1:B4')
  editor.zyl_undo()
  // One undo takes back both the cells and the growth of the table.
  expect([sheet.tables[0]?.ref?.toA1(), screens.rows('A3:B4')]).toEqual(['A1:B2', []])
  expect(await pasteAt('C1', 'c\n7')).toBe('A1:C2')
  // Neither text may extend the table `A1:C2`. The first is four columns wide, one more than the
  // table, and the second fills rows 3 to 5, where `B5` already holds `Sum`.
  for (const text of ['3\t4\t5\t6', '3\n4\n5']) {
    expect(await pasteAt('A3', text)).toBe('A1:C2')
    editor.zyl_undo()
  }
  screens.undoAll()
})

test('a table that is pasted over itself does not take in a note below it, but rows up to the first blank one', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|b', '1|2', '', '|note'] })
  const { editor, sheet } = screens
  screens.select('A1:B2')
  editor.zyl_addTable('TableStyleMedium2')
  const pasteAt = async (cell: string): Promise<string | undefined> => {
    screens.select(cell)
    await paste(screens)
    // Joining the ranges also reveals a second table: it would add a comma and another address to
    // the result.
    return sheet.tables.map(({ ref }) => ref?.toA1()).join()
  }
  screens.select('A1:B4')
  await editor.zyl_Copy()
  // The copied range reaches down to the note in row 4, but the table keeps its two rows when it
  // is pasted onto itself.
  expect([await pasteAt('A1'), screens.rows()]).toEqual(['A1:B2', ['a|b', '1|2', '', '|note']])
  phone.copy('text', '3\t\n\t\n5\t6')
  // The table takes in row 3 and stops at the blank row 4, so `5` and `6` in row 5 stay outside.
  // The blank row of the text also clears the note that was in `B4`.
  expect([await pasteAt('A3'), screens.rows()]).toEqual(['A1:B3', ['a|b', '1|2', '3', '', '5|6']])
  screens.undoAll()
})

test('formulas that are pasted below a table and a blank row read their own row, although the table ends before', async () => {
  const formula = '=Table1[[#This Row],[a]]*2'
  const screens = await TestScreens.open({ Sheet1: ['a|b', '1', '', '3'] })
  const { editor, sheet } = screens
  screens.select('A1:B4')
  editor.zyl_addTable('TableStyleMedium2')
  for (const cell of ['B2', 'B4']) sheet.getRangeByAddress(cell)!.setValueText(formula)
  screens.select('A2:B4')
  await editor.zyl_Copy()
  screens.select('A5')
  await paste(screens)
  expect(sheet.tables[0]?.ref?.toA1()).toBe('A1:B5')
  expect(screens.rows('A5:B7')).toEqual(['1|=Table1[@a]*2', '', '3|=A7*2'])
  screens.undoAll()
})

test('a pasted array formula fills all cells that its result needs', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | =A1:A2*2', '2'] })
  // The first round copies the whole result of the array formula, the second one only its first
  // cell. Both must fill two cells, because the formula yields two rows.
  for (const [selected, target] of [
    ['B1:B2', 'D1'],
    ['B1', 'F1'],
  ] as const) {
    screens.select(selected)
    await screens.editor.zyl_Copy()
    screens.select(target)
    await paste(screens)
  }
  // Pasting from column B to column D shifts the source of the array from `A1:A2` to `C1:C2`.
  // These cells are filled only now, so the 10 in `D2` shows that the pasted array is recalculated
  // as 5 * 2.
  screens.sheet.getRangeByAddress('C1:C2')!.setValueText('5')
  expect(screens.rows('D1:F2')).toEqual(['=C1:C2*2||=E1:E2*2', '=C1:C2*2||=E1:E2*2'])
  expect(screens.sheet.visitCell(1, 3, cell => cell?.number)).toBe(10)
})

test.each(['text', 'html'] as const)(
  '%s is pasted into the cells that were selected at the tap, in one step',
  async type => {
    phone.copy(type, type === 'html' ? '<table><tr><td>7</td></tr></table>' : '7')
    const screens = await TestScreens.open({ Sheet1: [] })
    screens.select('A1')
    // The promise is kept and awaited later, so that the selection changes between the tap and the
    // end of the paste. The text must still arrive in `A1`.
    const pasted = paste(screens)
    screens.select('C3')
    await pasted
    expect(screens.rows('A1:C3')).toEqual(['7'])
    screens.editor.zyl_undo()
    expect([screens.rows('A1:C3'), screens.editor.history.canUndo()]).toEqual([[], false])
  },
)

test('pasted, copied and moved dates widen their columns', async () => {
  phone.copy('text', '12/24/2026')
  const screens = await TestScreens.open({ Sheet1: [] })
  const { editor, sheet } = screens
  // A column without a width of its own gives `undefined`, which the check after the undo steps
  // filters out.
  const widths = () => ['A', 'B', 'C'].map(name => sheet.columns[rangeOf(`${name}1`).c1]?.width)
  screens.select('A1')
  await paste(screens)
  const [width] = widths()
  expect(width).toBeGreaterThan(0)
  await editor.zyl_Copy()
  screens.select('B1')
  await paste(screens)
  // The selection is still at `B1`, so the copy there is cut and moved to `C1`. Column B keeps its
  // width although its date has gone.
  await editor.zyl_Cut()
  screens.select('C1')
  await paste(screens)
  expect(widths()).toEqual([width, width, width])
  // Three undo steps match the three pastes. Each one must also take back the width that its paste
  // has set, and neither copying nor cutting may have added a step.
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect([widths().filter(Boolean), editor.history.canUndo()]).toEqual([[], false])
})

test('pasting cut cells moves them and adjusts formulas that refer to them', async () => {
  const screens = await TestScreens.open({ Sheet1: ['5 | | =A1'], Sheet2: [] })
  screens.select('A1')
  await screens.editor.zyl_Cut()
  // Cutting changes no cells yet. They stay in place, with the formulas that refer to them, until
  // they are pasted.
  expect(screens.rows('A1:C1')).toEqual(['5||=A1'])
  screens.select('B3')
  await paste(screens)
  expect(screens.rows('A1:C3')).toEqual(['||=B3', '', '|5'])
})

test('cut cells are moved even to a row or a sheet that was added after cutting them', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3 | =A3'] })
  const { editor, sheet } = screens
  screens.select('A3')
  await editor.zyl_Cut()
  screens.select('A2')
  editor.zyl_insertLines('rows')
  // The inserted row pushes the cut cell from `A3` to `A4`, and its neighbour `=A3` along with it.
  // The paste has to fetch the cell from its new place, and the formula then reads `A2`.
  await paste(screens)
  expect(screens.rows('A1:B4')).toEqual(['1', '3', '2', '|=A2'])
  await editor.zyl_Cut()
  editor.zyl_addWorksheet()
  editor.zyl_renameWorksheet(1, 'New')
  // The paste goes to the added sheet, which is now the shown one. The formula left behind has to
  // name that sheet, under the name it got after the cut.
  await paste(screens)
  expect([screens.rows('A1'), screens.rows('A1:B4', sheet)]).toEqual([['3'], ['1', '', '2', '|=New!A1']])
})

test('a row that is pasted into a row inserted for it refers to the same cells below', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | =A1*$A$4', '2 | =A2*$A$4', '', '10'] })
  const { editor } = screens
  screens.select('1:1')
  await editor.zyl_Copy()
  screens.select('3:3')
  // Inserting a row and undoing it must leave no shift in the copied formula. The same goes for
  // the paste into row 4 further down, which is undone too.
  editor.zyl_insertLines('rows')
  editor.zyl_undo()
  screens.select('2:2')
  editor.zyl_insertLines('rows')
  screens.select('4:4')
  await paste(screens)
  editor.zyl_undo()
  screens.select('2:2')
  await paste(screens)
  // The row inserted at row 2 moves the 10 from row 4 to row 5, so the pasted formula reads
  // `$A$5`, while its relative part follows the target row to `A2`.
  expect(screens.rows()).toEqual(['1|=A1*$A$5', '1|=A2*$A$5', '2|=A3*$A$5', '', '10'])
  await editor.zyl_Cut()
  // Deleting rows 1 and 4 moves the cut row from row 2 to row 1 and the 10 from row 5 to row 3.
  // Pasting at row 2 then replaces the row with the 2 and leaves row 1 blank.
  screens.select('1:1', '4:4')
  editor.zyl_deleteLines('rows')
  screens.select('2:2')
  await paste(screens)
  expect(screens.rows()).toEqual(['', '1|=A2*$A$3', '10'])
})

test('a copied row refers to the same cells even if a row above them was deleted', async () => {
  const screens = await TestScreens.open({ Sheet1: ['title', '1 | =A2*$A$4', '', '10'] })
  const { editor } = screens
  screens.select('2:2')
  await editor.zyl_Copy()
  screens.select('1:1')
  editor.zyl_deleteLines('rows')
  screens.select('2:2')
  await paste(screens)
  // Deleting row 1 turns the source formula into `=A1*$A$3`. Pasted one row below, it becomes
  // `=A2*$A$3`; the addresses from the time of copying would read a blank cell instead of the 10.
  expect(screens.rows()).toEqual(['1|=A1*$A$3', '1|=A2*$A$3', '10'])
})

test('a copied formula still works after a sheet was renamed and the first paste was undone and redone', async () => {
  const screens = await TestScreens.open({ Data: ['4'], Sheet1: ['=Data!A1*2'] })
  const { editor } = screens
  editor.zyl_showWorksheet(1)
  screens.select('A1')
  await editor.zyl_Copy()
  // The copied formula still says `Data` at this point. The pastes have to use the new name, also
  // after undo and redo have run over the first one.
  editor.zyl_renameWorksheet(0, 'Prices')
  screens.select('A2')
  await paste(screens)
  editor.zyl_undo()
  editor.zyl_redo()
  screens.select('A3')
  await paste(screens)
  expect(screens.rows()).toEqual(['=Prices!A1*2', '=Prices!A2*2', '=Prices!A3*2'])
})

test('copied cells can be pasted with their values after what they refer to was deleted', async () => {
  const screens = await TestScreens.open({ Sheet1: ['2 | =A1*3'] })
  const { editor } = screens
  screens.select('B1')
  await editor.zyl_Copy()
  screens.select('A1')
  editor.zyl_deleteLines('columns')
  screens.select('C1')
  await paste(screens)
  editor.zyl_SpecialPaste('valuesOnly')
  // The source lost its column A, so it can't be calculated any more. The pasted 6 is the result 2
  // * 3 from the time of copying.
  expect(screens.rows()).toEqual(['=#REF!*3||6'])
})

test('copied cells get a frame only if the workbook can be edited', async () => {
  const screens = await TestScreens.open({ Sheet1: ['5'] })
  const { editor } = screens
  const hasFrame = () => markedCells(editor.view!) !== undefined
  await editor.zyl_Copy()
  expect(hasFrame()).toBe(true)
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  await editor.zyl_Copy()
  // Copying still works in a restricted workbook, but no frame may be left, not even that of the
  // first copy.
  expect(hasFrame()).toBe(false)
})

test('after undo, cut cells can be moved elsewhere', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3 | =A3'] })
  const { editor } = screens
  screens.select('A3')
  await editor.zyl_Cut()
  screens.select('A1')
  editor.zyl_insertLines('rows')
  editor.zyl_undo()
  screens.select('A1')
  await paste(screens)
  editor.zyl_undo()
  editor.zyl_redo()
  // The last undo brings the cells back to `A3`, so the next paste has to move them again instead
  // of copying them.
  editor.zyl_undo()
  screens.select('C1')
  await paste(screens)
  expect(screens.rows()).toEqual(['1||3', '2', '|=C1'])
  editor.zyl_undo()
  // Redo puts the cells back into `C1`, so the move counts as done. The following paste therefore
  // only adds a copy in `C2`, and the formula goes on referring to `C1`.
  editor.zyl_redo()
  screens.select('C2')
  await paste(screens)
  expect(screens.rows()).toEqual(['1||3', '2||3', '|=C1'])
})

test('cut cells that were refused at one place can be moved to another one', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '=A1'] })
  const { editor, sheet } = screens
  mergeCells(sheet.getRangeByAddress('C1:D1')!)
  screens.select('A1:A2')
  await editor.zyl_Cut()
  // `D1` is the second half of the merged area `C1:D1`, which the cut cells would overwrite in
  // part. The paste is refused and must leave both the sheet and the cut intact.
  sheet.selection.reset(rangeOf('D1'))
  await paste(screens)
  expect([screens.errors, screens.rows()]).toEqual([['MergedAreaCutError'], ['1', '2', '=A1']])
  screens.select('F1:F9')
  // The last tap in the selected cells, which opened the menu, doesn't move the target.
  sheet.selection.activeCell = { row: 5, column: 5 }
  await paste(screens)
  // The two cut cells arrive once at the top of the selection, although it has nine rows: `F3`
  // stays blank.
  expect(screens.rows('A1:F3')).toEqual(['|||||1', '|||||2', '=F1'])
})

test('protected cells are not moved when they are cut and pasted', async () => {
  const screens = await TestScreens.open({ Sheet1: ['5'], Sheet2: [] })
  const { editor, sheet } = screens
  const { workbook } = editor
  screens.select('A1')
  await editor.zyl_Cut()
  // The sheet is protected only after the cut, so the check has to take place at the paste, and
  // for the sheet that the cells would leave.
  sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
  workbook.showSheet(workbook.sheets[1]!)
  await paste(screens)
  expect([screens.rows('A1', sheet), screens.rows('A1', workbook.sheets[1])]).toEqual([['5'], []])
  expect(screens.errors).toEqual(['ProtectedSheetCellError'])
})

test('changing formats never locks or unlocks cells of a protected sheet', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | a | | x', '2'] })
  const { editor, sheet } = screens
  const open = sheet.getRangeByAddress('B1:B4')!
  // `B1:B4` and the whole column D are unlocked, while column A keeps the default, which is
  // locked.
  for (const part of [open, sheet.getRangeByAddress('D:D')!]) setFormat(part, formatProperties.locked, false)
  setFormat(sheet.getRangeByAddress('A1')!, fontProperties.bold, true)
  // `formatCells: false` means that formatting is not barred, so the commands below run without an
  // error and only the lock state is at stake.
  sheet.protection = new SheetProtectionInfo({ sheet: true, formatCells: false }).share()
  // Returns the lock state and the bold setting of one cell; `undefined` stands for a setting that
  // the cell doesn't have.
  const shown = (address: string): unknown[] => {
    const { r1, c1 } = rangeOf(address)
    return sheet.visitCell(r1, c1, cell => [cell?.format?.locked, cell?.format?.font?.bold])
  }
  screens.select('A1')
  await editor.zyl_Copy()
  screens.select('B2')
  await paste(screens)
  screens.select('A1')
  editor.zyl_startFormatPainter()
  screens.select('B3')
  editor.zyl_applyFormatPainter()
  promote(sheet.getRangeByAddress('A1')!, false, 1)
  new SeriesFill(sheet.getRangeByAddress('A1:B1')!, { byColumns: false, type: SeriesType.Growth }).run()
  // The bold font of `A1` has arrived in the three cells by fill, paste and format painter, but
  // they are still unlocked.
  expect(['B1', 'B2', 'B3'].map(shown)).toEqual(Array(3).fill([false, true]))
  screens.select('B1:B3')
  editor.zyl_emptyCells('formats')
  screens.select('D:D')
  editor.zyl_emptyCells('formats')
  // Clearing formats removes the bold font and nothing of the lock state, neither for cells nor
  // for the column as a whole.
  expect(['B1', 'B2', 'B3', 'D1'].map(shown)).toEqual(Array(4).fill([false, undefined]))
  expect(sheet.getColumnFormat(3)?.locked).toBe(false)
  screens.select('B1')
  await editor.zyl_Cut()
  screens.select('B4')
  await paste(screens)
  expect(screens.rows('B1:B4')).toEqual(['', '1', '', '1'])
  screens.select('B2:B3')
  editor.zyl_emptyCells('all')
  // Three more ways are covered here: `B1` was emptied by the move, `B4` was its target, and
  // `B2:B3` were cleared completely.
  expect(['B1', 'B2', 'B3', 'B4'].map(shown)).toEqual(Array(4).fill([false, undefined]))
  screens.select('B1')
  editor.zyl_startFormatPainter()
  screens.select('A2')
  editor.zyl_applyFormatPainter()
  // This is the opposite direction: painting the format of an unlocked cell must not unlock `A2`.
  // A missing setting counts as locked.
  expect([shown('A2')[0] ?? true, screens.errors]).toEqual([true, []])
})

/**
 * A data URL carries the picture itself, so no test has to load one.
 */
const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test('a picture of a web page is pasted onto the sheet, and the cell below keeps its text', async () => {
  phone.copy('html', `<p><img src="${pixel}"></p>`)
  const screens = await TestScreens.open({ Sheet1: ['5'] })
  screens.select('A1')
  await paste(screens)
  expect([screens.rows('A1'), screens.sheet.drawings.list.map(({ kind }) => kind)]).toEqual([['5'], ['picture']])
})

test('pictures between texts get rows of their own and are pasted in the same step', async () => {
  // The picture is as high as four rows.
  const picture = `<img src="${pixel}" width="80" height="80">`
  phone.copy('html', `<p>a</p><p>${picture}</p><table><tr><td>b${picture}<td>c<tr><td>d</table>`)
  const screens = await TestScreens.open({ Sheet1: [] })
  const { editor, sheet } = screens
  screens.select('B2')
  await paste(screens)
  const anchors = () => sheet.drawings.list.map(({ drawingBase }) => drawingBase?.coords.toObject())
  // Starting at row 2, `a` is followed by four rows for the first picture. The text of the table
  // cell comes in row 7, its picture takes rows 8 to 11, and `d` moves down to row 12.
  expect(screens.rows('B2:C12')).toEqual(['a', '', '', '', '', 'b|c', '', '', '', '', 'd'])
  // Anchors count from zero: rows 2 and 7 are the sheet's rows 3 and 8, and column 1 is B.
  expect(anchors()).toMatchObject([
    { fromRow: 2, fromCol: 1 },
    { fromRow: 7, fromCol: 1 },
  ])
  editor.zyl_SpecialPaste('textOnly')
  // Without pictures the rows keep their places, so `d` is still the eleventh line.
  expect([screens.rows('B2:C12').length, anchors()]).toEqual([11, []])
  editor.zyl_undo()
  expect([screens.rows(), editor.history.canUndo()]).toEqual([[], false])
})

test('a pasted picture takes up fewer rows if they are higher', async () => {
  phone.copy('html', `<p>a<p><img src="${pixel}" width="80" height="80"><p>b`)
  const screens = await TestScreens.open({ Sheet1: [] })
  // 30 points are 40 pixels at 96 pixels per inch, so a picture of 80 pixels needs two rows
  // instead of four.
  screens.editor.view!.activeSheetView.defaultRowHeightPt = 30
  await paste(screens)
  expect(screens.rows()).toEqual(['a', '', '', 'b'])
})

test('a copied connector is attached to the copy of its shape', async () => {
  const screens = await TestScreens.open({ Sheet1: [] })
  const { sheet, editor } = screens
  const box = { x: 10, y: 10, width: 10, height: 10 }
  const [shape, line] = [createShape('rect', box), createShape('straightConnector1', box)]
  // The connector names the shape by its id. If that id were copied as it is, the new connector
  // would hang on the old shape.
  nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps({ stCxnId: shape.id, stCxnIdx: 2 }).share())
  sheet.workbook.history.runAction(0, () => {
    for (const drawing of [shape, line]) insertDrawingIntoSheet(sheet, drawing)
  })
  const { controller } = drawingObjectsOf(editor.view!)
  for (const drawing of [shape, line]) selectDrawing(controller, drawing, 0)
  await editor.zyl_Copy()
  await paste(screens)
  // The two originals come first in the list, followed by their copies in the same order.
  const [, , shapeCopy, lineCopy, ...others] = sheet.drawings.list
  expect(others).toEqual([])
  expect(lineCopy?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: shapeCopy?.id, stCxnIdx: 2 })
})

test('text in a shape is copied and pasted with its formatting', async () => {
  phone.copy('html', '<p>one <b style="color:red">two</b></p><ul><li>three</ul>')
  const screens = await TestScreens.open({ Sheet1: [] })
  const { sheet, editor } = screens
  const shape = createShape('rect', { x: 10, y: 10, width: 40, height: 20 })
  sheet.workbook.history.runAction(0, () => insertDrawingIntoSheet(sheet, shape))
  const { controller } = drawingObjectsOf(editor.view!)
  selectDrawing(controller, shape, 0)
  editor.zyl_editShapeText()
  await paste(screens)
  const text = getEditedText(controller)!
  expect(describe(text)).toBe('one two¶three|')
  const looks = () =>
    paragraphsOf(text).flatMap(paragraph => Array.from(runsOf(paragraph), ({ pr }) => pr.Bold === true))
  expect(looks()).toContain(true)
  editor.zyl_SpecialPaste('textOnly')
  expect(describe(text)).toBe('one two¶three|')
  // The paste option replaces the pasted text instead of adding it again: the text is the same,
  // but nothing in it is bold.
  expect(looks()).not.toContain(true)
  editor.zyl_SpecialPaste('withSourceFormatting')
  expect(describe(text)).toBe('one two¶three|')
  // There is only a cursor in the text now. Copying becomes possible once text is selected.
  expect(editor.canCopy()).toBe(false)
  selectAll(text)
  await editor.zyl_Copy()
  expect(phone.clip).toMatch(/one <.*font-weight:bold.*color:#ff0000.*two/)
  await paste(screens)
  expect(describe(text, { withMarks: false })).toMatch(/^one two¶three/)
  selectAll(text)
  const selected = describe(text)
  phone.copy('html', '<p><b></b></p>')
  await paste(screens)
  // Pasting HTML without any text must not delete the selected text or change the selection.
  expect(describe(text)).toBe(selected)
})

// Both kinds of line break end a row. `1,000` is read as the number 1000 and `=1+1` as a formula.
test.each([
  ['a\tb\r\nc', ['a|b', 'c']],
  ['1,000\t=1+1\n', ['1000|=1+1']],
])('pasting the text %j fills rows and columns', async (text, rows) => {
  phone.copy('text', text)
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens)
  expect(screens.rows('A1:B2')).toEqual(rows)
})

// In the first case the `<br>` at the end of a paragraph adds no row, but a paragraph with nothing
// else is a blank row. The last case uses `constructor` because plain objects inherit a property
// of that name, so a careless lookup in a table of known values would find a function.
test.each([
  ['ignores the last line break of a block', '<p>a<br></p><p><br></p>b', ['a', '', 'b']],
  [
    'puts text after a tab into the next cell',
    '<p>a<span style="mso-tab-count:1"> </span>b</p><pre>\tc\nd\te</pre>',
    ['a|b', '|c', 'd|e'],
  ],
  ['puts the caption of a table above it', '<table><caption>a</caption><tr><td>b</table>', ['a', 'b']],
  [
    'leaves out hidden elements',
    '<p>a<i style="display:none">b</i><div style="mso-element:comment-list">c</div>',
    ['a'],
  ],
  [
    'ignores unknown values that are names of built-in object properties',
    '<p align=constructor style="mso-number-format:constructor">a',
    ['a'],
  ],
])('pasting from a web page %s', async (_name, html, rows) => {
  phone.copy('html', html)
  const screens = await TestScreens.open({ Sheet1: [] })
  await paste(screens)
  expect(screens.rows()).toEqual(rows)
})

test('links are copied as links, even if a formula adds them', async () => {
  const screens = await TestScreens.open({ Sheet1: ['=HYPERLINK("http://a.example/","a") | =HYPERLINK("#A1") | b'] })
  const { editor, sheet } = screens
  sheet.hyperlinks.add(rangeOf('C1'), new SheetHyperlink({ hyperlink: 'http://b.example/' }).share())
  screens.select('A1:C1')
  await editor.zyl_Copy()
  // Three cells hold links, but only two appear. `#A1` leads to a place in the workbook and means
  // nothing to other programs.
  expect(phone.clip.match(/<a .*?<\/a>/g)).toEqual([
    '<a href="http://a.example/" style="color:inherit">a</a>',
    '<a href="http://b.example/" style="color:inherit">b</a>',
  ])
})

test.each([
  ['with', 'a'],
  ['without', ''],
])('a merged area %s text is copied with the lines around it, which belong to several cells', async (_, text) => {
  const screens = await TestScreens.open({ Sheet1: [text] })
  const { editor, sheet } = screens
  mergeCells(sheet.getRangeByAddress('A1:B2')!)
  screens.select('A1:B2')
  const color = new zyl_CColor()
  editor.zyl_setCellProperty('borders', { lines: ['end', 'bottom'], style: BorderStyle.thin, color })
  await editor.zyl_Copy()
  // The right line belongs to `B1` and `B2` and the bottom line to `A2` and `B2`, but the area is
  // written as one cell, so each line must appear exactly once.
  expect(phone.clip.match(/border-\w+:\.5pt solid/g)).toEqual(['border-right:.5pt solid', 'border-bottom:.5pt solid'])
})

test('links of web pages are pasted, and comments on the cells are kept', async () => {
  // The first link is part of a line of text, the second one encloses a whole paragraph. Both have
  // to end up on the cell that takes the text.
  phone.copy(
    'html',
    '<p><b>See</b> <a href="http://a.example/">a</a></p><a href="http://b.example/"><p><i>b</i></p></a>',
  )
  const screens = await TestScreens.open({ Sheet1: ['old'] })
  const { sheet } = screens
  addComment(sheet, new CommentData({ id: 'c', row: 0, column: 0, text: 'Why?' }).share())
  await paste(screens)
  expect(sheet.hyperlinks.all().map(({ range, data }) => [range.toA1(), data.hyperlink])).toEqual([
    ['A1', 'http://a.example/'],
    ['A2', 'http://b.example/'],
  ])
  expect([screens.rows(), sheet.comments.length]).toEqual([['See a', 'b'], 1])
})

test('texts that look like numbers or formulas are copied as texts for other programs, with all blanks', async () => {
  const texts = ["'007", "'=1+1", "'1/2", 'a   b']
  const screens = await TestScreens.open({ Sheet1: texts, Other: [] })
  const { workbook } = screens.editor
  screens.select('A1:A4')
  await screens.editor.zyl_Copy()
  // Without the payload the editor has to read its own HTML, as another program would. The HTML
  // therefore must say that these are texts and keep the three blanks, which HTML normally merges
  // into one.
  phone.dropPayload()
  workbook.showSheet(workbook.sheets[1]!)
  await paste(screens)
  expect(screens.rows()).toEqual(['007', '=1+1', '1/2', 'a   b'])
  expect(screens.sheet.visitCell(0, 0, cell => cell?.text)).toBe('007')
})

test.each(['text', 'html'])('%s from other programs is read as if it were typed into the cells', async type => {
  const texts = ['=SUM(A1:A2)', '=Other!A1', '== Title ==', '007']
  phone.copy(type, type === 'text' ? texts.join('\n') : `<p>${texts.join('<p>')}`)
  const screens = await TestScreens.open({ Sheet1: ['1', '2'], Other: ['5'] })
  const asText = new CellFormat({ num: new CellNumberFormat({ code: '@' }) }).share()
  screens.sheet.workbook.history.withoutRecording(() => {
    // Row 6 and column 1 are `B7`, which receives `007`. Its text format `@` keeps the zeros, as
    // it does for typed input.
    screens.sheet.changeCell(6, 1, cell => replaceFormat(cell, asText))
  })
  screens.select('B4')
  await paste(screens)
  // Formulas from outside are not shifted: `=SUM(A1:A2)` stays the same in `B4`. `== Title ==` is
  // no valid formula and stays a text without raising an error.
  expect(screens.rows('B4:B7')).toEqual(texts)
  expect(screens.errors).toEqual([])
})

test('rows and cells that are pasted while typing into a cell become lines and words', async () => {
  phone.copy('html', '<style>p{}</style><table><tr><td>a<td>b<tr><td>c</table>')
  const screens = await TestScreens.open({ Sheet1: [] })
  const { view } = screens.editor
  openCellEditor(view!, {})
  await paste(screens)
  // Cells of a row are joined by a blank and rows by a line break. The content of the `<style>`
  // element is left out.
  expect(view!.cellEditor.text).toBe('a b\nc')
})

test('text that is pasted while typing into a cell keeps its fonts only if the clipboard is set to do so', async () => {
  phone.copy('html', '<p>a <b style="font-family:Courier New">b</b></p>')
  const screens = await TestScreens.open({ Sheet1: [] })
  const { editor } = screens
  openCellEditor(editor.view!, {})
  const { cellEditor } = editor.view!
  await paste(screens)
  clipboardOf(editor).keepsFontsInCells = true
  await paste(screens)
  // The first paste drops the fonts, so its `a b` and the plain `a ` of the second paste form one
  // run. Only the `b` of the second paste is bold and in its own font.
  expect(cellEditor.runs.map(({ text, font }) => [text, font.bold === true, font.name === 'Courier New'])).toEqual([
    ['a ba ', false, false],
    ['b', true, true],
  ])
})

test('a long copied table takes little room on the clipboard, and can be pasted from the payload and from the HTML', async () => {
  const row = 'some words|1234.5|=B1*2'
  const screens = await TestScreens.open({ Sheet1: Array.from({ length: 1500 }, () => row), Sheet2: [] })
  screens.select('A1:C1500')
  await screens.editor.zyl_Copy()
  // This allows about 266 characters for each of the 1500 rows, for the HTML and the payload
  // together.
  expect(phone.clip.length).toBeLessThan(400_000)
  const other = await TestScreens.open({ Sheet1: [] })
  await paste(other)
  expect(other.rows('A1500:C1500')).toEqual(['some words|1234.5|=B1*2'])
  other.editor.zyl_undo()
  phone.dropPayload()
  await paste(other)
  // From the payload the formula came as a formula; from the HTML only its result can be read,
  // which is 1234.5 * 2 = 2469.
  expect(other.rows('A1500:C1500')).toEqual(['some words|1234.5|2469'])
})

test('only what is selected is copied', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a|secret'] })
  const { editor, sheet } = screens
  const shape = createShape('rect', { x: 10, y: 10, width: 10, height: 10 })
  sheet.workbook.history.runAction(0, () => {
    insertDrawingIntoSheet(sheet, shape)
    sheet.hyperlinks.add(rangeOf('B1'), new SheetHyperlink({ hyperlink: 'http://secret.example/' }).share())
    addComment(sheet, new CommentData({ id: 'c', row: 0, column: 1, text: 'secret' }).share())
  })
  const copied = async () => {
    await editor.zyl_Copy()
    // The payload stands in the HTML after `xslData;` and ends at the next quotation mark.
    const pasted = readSheetPayload(/xslData;([^"]*)/.exec(phone.clip)![1]!)!.sheet
    const { drawings, comments, hyperlinks, cellRowCount } = pasted
    return [cellRowCount, drawings.list.length, comments.length, hyperlinks.all().length]
  }
  // The shape, the link and the comment exist from the start, so a count of zero means that they
  // were left out of the copy.
  screens.select('A1')
  expect(await copied()).toEqual([1, 0, 0, 0])
  screens.select('B1')
  expect(await copied()).toEqual([1, 0, 1, 1])
  selectDrawing(drawingObjectsOf(editor.view!).controller, shape, 0)
  // With a shape selected, the copy holds the shape and no cells.
  expect(await copied()).toEqual([0, 1, 0, 0])
})

test('copying a filtered table includes only its visible rows, and no other tables or names', async () => {
  const rows = ['Name|Sum', 'a|3', 'b|9', 'c|4', 'd|8', 'x|=Rate*2']
  const screens = await TestScreens.open({ Sheet1: rows, Other: [] })
  const { editor, sheet } = screens
  const { workbook } = editor
  workbook.history.withoutRecording(() => {
    addFilterOrTable(sheet, rangeOf('A1:B5'), 'TableStyleMedium2', { displayName: 'Sums' })
    const name = { name: 'Rate', reference: '5', isTable: false, sheetId: undefined }
    workbook.dependencyGraph.names.edit(undefined, new NameData(name))
  })
  // The two largest of 3, 9, 4 and 8 are 9 and 8, so the rows of `b` and `d` stay visible.
  applyToColumn(sheet, 'Sums', 'B1', { filter: new TopFilter({ val: 2 }) })
  screens.select('A6:B6')
  await editor.zyl_Copy()
  const { sheet: copied } = readSheetPayload(/xslData;([^"]*)/.exec(phone.clip)![1]!)!
  // The formula in `B6` uses the name `Rate`, but even so the payload must not carry the name
  // along.
  expect([copied.tables, copied.workbook.dependencyGraph.names.all()]).toEqual([[], []])
  screens.select('A1:B6')
  await editor.zyl_Copy()
  workbook.showSheet(workbook.sheets[1]!)
  await paste(screens)
  expect(screens.rows('A1:A4')).toEqual(['Name', 'b', 'd', 'x'])
  // The copied table shrinks from five rows to three, its header and the two visible rows. The row
  // with `x` was below the table and stays outside.
  expect(screens.sheet.tables.map(({ ref }) => ref?.toA1())).toEqual(['A1:B3'])
})

test('a table of a web page is pasted cell by cell, with its merged cells', async () => {
  const html = `<table><tr><th colspan=2>Sum<td rowspan=2>x<tr><td>1.5<td x:num="0.25">25%</table><p>below</p>`
  phone.copy('html', html)
  // `A2` starts as a percentage. The pasted 1.5 must not be read as 1.5 percent, which would be
  // 0.015.
  const screens = await TestScreens.open({ Sheet1: ['', '50%'] })
  await paste(screens)
  expect(screens.rows('A1:C3')).toEqual(['Sum||x', '1.5|0.25', 'below'])
  expect(screens.sheet.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:B1', 'C1:C2'])
})

test('tables, merged areas, links and comments are pasted with their cells if the paste option includes them', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Name|Sum', 'a|1', 'b|=B2*2', '', 'x|y'], Other: [] })
  const { editor, sheet } = screens
  const { workbook } = editor
  workbook.history.withoutRecording(() => {
    addFilterOrTable(sheet, rangeOf('A1:B3'), 'TableStyleMedium2', { displayName: 'Sums' })
    sheet.merges.add(rangeOf('A5:B5'), undefined)
    sheet.hyperlinks.add(rangeOf('A2'), new SheetHyperlink({ hyperlink: 'http://a.example/' }).share())
    addComment(sheet, new CommentData({ id: 'c', row: 1, column: 1, text: 'Why?' }).share())
  })
  screens.select('A1:B5')
  await editor.zyl_Copy()
  workbook.showSheet(workbook.sheets[1]!)
  const [, other] = workbook.sheets
  // Collects what the other sheet holds after each paste option, so that one comparison covers
  // cells, tables, merged areas, links and comments.
  const found = () => ({
    rows: screens.rows('C3:D7', other),
    tables: other!.tables.map(({ ref }) => ref?.toA1()),
    merges: other!.merges.all().map(({ range }) => range.toA1()),
    links: other!.hyperlinks.all().map(({ range }) => range.toA1()),
    comments: other!.comments.map(({ row, column, text }) => [row, column, text]),
  })
  screens.select('C3')
  const before = found()
  await paste(screens)
  expect(screens.errors).toEqual([])
  // Everything moves two rows down and two columns to the right: the table from `A1:B3` to
  // `C3:D5`, and the comment from `B2` to `D4`, which is row 3 and column 3 counted from zero.
  expect(found()).toEqual({
    rows: ['Name|Sum', 'a|1', 'b|=D4*2', '', 'x|y'],
    tables: ['C3:D5'],
    merges: ['C7:D7'],
    links: ['C4'],
    comments: [[3, 3, 'Why?']],
  })
  editor.zyl_SpecialPaste('valuesOnly')
  expect(found()).toMatchObject({ rows: ['Name|Sum', 'a|1', 'b|2', '', 'x|y'], tables: [], merges: [], comments: [] })
  editor.zyl_SpecialPaste('link')
  expect(found().rows).toEqual([
    '=Sheet1!A1|=Sheet1!B1',
    '=Sheet1!A2|=Sheet1!B2',
    '=Sheet1!A3|=Sheet1!B3',
    '',
    '=Sheet1!A5|=Sheet1!B5',
  ])
  editor.zyl_SpecialPaste('transposed')
  // The formula read the cell above it, and after transposing it reads the cell to its left, which
  // is `D4`.
  expect(screens.rows('C3:G4', other)).toEqual(['Name|a|b||x', 'Sum|1|=D4*2||y'])
  editor.zyl_undo()
  // Each option has replaced the paste before it, so a single undo brings back the blank sheet.
  expect([found(), editor.history.canUndo()]).toEqual([before, false])
})

test('choosing another paste option undoes only the paste, even if that has changed nothing', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1'] })
  const { editor, sheet } = screens
  sheet.workbook.history.runAction(0, () => sheet.getRangeByAddress('B1')!.setValueText('5'))
  screens.select('A1')
  await editor.zyl_Copy()
  // Pasting `A1` onto itself changes nothing. If the option then simply undid the latest change,
  // it would remove the 5 in `B1`.
  await paste(screens)
  editor.zyl_SpecialPaste('valuesOnly')
  expect(screens.rows()).toEqual(['1|5'])
})

test('several ranges are pasted without the gaps between them, and repeated to fill the selection', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3', '4', '5', '6'] })
  screens.select('A1:A2', 'A5:A6')
  await screens.editor.zyl_Copy()
  screens.select('C1')
  await paste(screens)
  expect(screens.rows('C1:C6')).toEqual(['1', '2', '5', '6'])
  screens.select('A1:A2')
  await screens.editor.zyl_Copy()
  screens.select('E1:F4')
  await paste(screens)
  // The source has two rows and one column, so it fits twice downwards and twice across.
  expect(screens.rows('E1:F4')).toEqual(['1|1', '2|2', '1|1', '2|2'])
  screens.select('G1', 'G4')
  await paste(screens)
  screens.editor.zyl_SpecialPaste('valuesOnly')
  // With two selected places the source is pasted at both, and the paste option has to redo both
  // as well.
  expect(screens.rows('G1:G5')).toEqual(['1', '2', '', '1', '2'])
  // These ranges share neither their rows nor their columns, so they can't be joined into one
  // block and copying is refused.
  screens.select('A1:A2', 'C3:D4')
  await screens.editor.zyl_Copy()
  expect(screens.errors).toEqual(['CopyRangesError'])
})

// Closing the gap puts column D right beside column A, or row 4 right below row 1. References to
// copied cells can follow, but cells in the gap have no place in the copy: `=B3+A3` becomes 8 + 7
// = 15, and `=SUM(A1:A3)` becomes 1 + 3 + 5 = 9.
test.each([
  [
    ['A1:A3', 'D1:D3'],
    ['1|2|3|=A1*2|9', '4|5|6|=A2*$E$1', '7|8|9|=B3+A3'],
    ['1|=G1*2', '4|=G2*$E$1', '7|15'],
    ['1|2', '4|36', '7|15'],
  ],
  [
    ['A1:B1', 'A4:B4'],
    ['1|2', '3|4', '5|6', '=SUM(A1:A3)|=B1+$B$5', '7|8'],
    ['1|2', '9|=H1+$B$5'],
    ['1|2', '9|10'],
  ],
])('formulas in %j that read cells between the ranges are pasted as results', async (ranges, rows, pasted, values) => {
  const screens = await TestScreens.open({ Sheet1: rows })
  screens.select(...ranges)
  await screens.editor.zyl_Copy()
  screens.select('G1')
  await paste(screens)
  // `$E$1` and `$B$5` lie outside the gap, so formulas that use them stay formulas.
  expect(screens.rows('G1:H3')).toEqual(pasted)
  screens.editor.zyl_SpecialPaste('valuesOnly')
  // As values, the formulas give 4 * 9 = 36 and 2 + 8 = 10.
  expect(screens.rows('G1:H3')).toEqual(values)
})

test.each(['payload', 'HTML'])('rows that a filter hides are missing in the copied %s', async pasted => {
  const screens = await TestScreens.open({ Sheet1: ['Sum', '3|Header', '9|1', '4', '8'], Other: [] })
  const { editor, sheet } = screens
  const { workbook } = editor
  addFilterOrTable(sheet, rangeOf('A1:A5'))
  // The header of this table is in row 2. The filter on column A hides that row, because 3 is not
  // among the two largest values 9 and 8.
  addFilterOrTable(sheet, rangeOf('B2:B3'), 'Any')
  applyToColumn(sheet, undefined, 'A1', { filter: new TopFilter({ val: 2 }) })
  screens.select('A1:B5')
  await editor.zyl_Copy()
  if (pasted === 'HTML') phone.dropPayload()
  workbook.showSheet(workbook.sheets[1]!)
  await paste(screens)
  expect(screens.rows('A1:B5', workbook.sheets[1])).toEqual(['Sum', '9|1', '8'])
  // A table whose header was not copied is pasted as ordinary cells.
  expect(workbook.sheets[1]!.tables).toEqual([])
})
