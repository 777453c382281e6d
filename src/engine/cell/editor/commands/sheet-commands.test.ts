/*
 * Runs the commands of the spreadsheet editor on small workbooks and compares what a user would
 * see afterwards. A workbook is written as one string per row with "|" between the cells, and
 * `rows()` reads it back in the same form. Commands work on the current selection, so what one
 * step leaves selected is the input of the next. `undoAll()` returns the number of undo steps,
 * which shows whether a command made one step or none. Setup that must not count as a step runs in
 * `history.withoutRecording`.
 */
import { plainTextOf } from '../../../common/clipboard/plain-text'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import { moveCursorRight, moveCursorToStart } from '../../../word/blocks/container-cursor'
import { typeTextIn } from '../../../word/blocks/container-typing'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import { describe, expect, onTestFinished, test } from 'vitest'
import { c_oZylMergeOptions } from '../../../common/base/constants/merge-options'
import { zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { HorizontalAlign } from '../../format/cell-alignment'
import { BorderStyle } from '../../format/cell-border'
import { CellRectangle } from '../../model/cell-rectangle'
import { CommentData } from '../../model/comments/comment-data'
import { addComment } from '../../model/comments/comment-changes'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { applyFilter } from '../../model/filters/filter-rows'
import { FilterColumn } from '../../model/filters/filter-column'
import { ValueFilter } from '../../model/filters/value-filter'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { setFormat } from '../../model/range/range-format'
import { RgbColor } from '../../format/cell-colors'
import { CellUnderline } from '../../format/cell-font'
import { fontProperties, formatProperties } from '../../format/style-manager'
import { mergeCells } from '../../model/range/range-merge'
import { replaceSheetFilter } from '../../model/tables/table-changes'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { applySheetHidden } from '../../model/sheet-settings'
import { describeWorkbook } from '../../model/workbook.test-model'
import { openCellEditor } from '../../view/book/cell-editing'
import { freezePanes } from '../../view/sheet/freeze-panes'
import { TestScreens } from '../spreadsheet.test-model'

const { None, Merge } = c_oZylMergeOptions

describe('rows and columns', () => {
  // Two separate ranges are two insertions but one undo step. One row goes in above A1 and one
  // above the old A3, so the sum over A1:A3 becomes A2:A5. A1:B1 is two columns wide, so the
  // insertion of columns moves the formula from A to C. The three commands give the three steps.
  test('are inserted and deleted in the selected number, each time in one step', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1', '2', '3', '=SUM(A1:A3)'] })
    const { editor } = screens
    screens.select('A1', 'A3')
    editor.zyl_insertLines('rows')
    expect(screens.rows()).toEqual(['', '1', '2', '', '3', '=SUM(A2:A5)'])
    screens.select('A1:B1', 'B4')
    editor.zyl_deleteLines('rows')
    expect(screens.rows()).toEqual(['1', '2', '3', '=SUM(A1:A3)'])
    screens.select('A1:B1')
    editor.zyl_insertLines('columns')
    expect(screens.rows('C1:C4').at(-1)).toBe('=SUM(C1:C3)')
    expect(screens.undoAll()).toBe(3)
  })

  // Only a sum that ends directly above the new row and covers just its own column grows. B3 held
  // SUM(B1:B2) and takes in both new rows, giving B1:B4. The sum over two columns, the one that
  // ends at row 1 and the formula that divides its sum by 2 keep their ranges. The growth belongs
  // to the insertion, so there are two undo steps and not four.
  test('are added to the sums of their columns if they are inserted directly above them', async () => {
    const screens = await TestScreens.open({
      Sheet1: ['Milk|2||7', 'Tea|3|4|', 'Sum|=SUM(B1:B2)|=SUM(B1:C2)|=SUM(D1:D1)', 'Half|=SUM(B1:B2)/2'],
    })
    screens.select('A3')
    screens.editor.zyl_insertLines('rows')
    screens.editor.zyl_insertLines('rows')
    expect(screens.rows('A5:D6')).toEqual(['Sum|=SUM(B1:B4)|=SUM(B1:C2)|=SUM(D1)', 'Half|=SUM(B1:B2)/2'])
    expect(screens.undoAll()).toBe(2)
  })

  // Column A is frozen and holds the names. The active cell goes to column 0 if the row has no
  // name yet, so that it can be typed, and otherwise to column 1, the first one that scrolls.
  test('are selected with the cell for their frozen name, also after undo and redo', async () => {
    const screens = await TestScreens.open({ Sheet1: ['|Mon|Tue', 'Ann|E|L', 'Ben|L|E'] })
    const { editor, sheet } = screens
    freezePanes(editor.view!.activeSheetView, undefined, { column: 1, row: 1 })
    screens.select('3:3')
    // Row 3 is in turn the new empty row, "Ben" again after the undo, empty after the redo, "Ben"
    // after the first deletion and empty after the second. This gives the columns 0, 1, 0, 1, 0.
    const columns = [
      () => editor.zyl_insertLines('rows'),
      () => editor.zyl_undo(),
      () => editor.zyl_redo(),
      () => editor.zyl_deleteLines('rows'),
      () => editor.zyl_deleteLines('rows'),
    ].map(change => {
      change()
      return sheet.selection.activeCell.column
    })
    expect(columns).toEqual([0, 1, 0, 1, 0])
  })

  // The insertion at A2 would cut the array formula in B1:B2, while the one at A5 touches nothing.
  // Both have to be left out, because a half-finished command would shift some rows and leave a
  // step in the history. The error is reported once.
  test('are not inserted at all if one of the insertions is refused', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1 | 2', '3 | 4'] })
    const { sheet, editor } = screens
    // The formula is entered without recording, so `canUndo()` can be expected to be false after
    // the refused command.
    editor.workbook.history.withoutRecording(() =>
      sheet
        .getRangeByAddress('B1:B2')!
        .setValueText('=A1:A2', { arrayRange: sheet.getRangeByAddress('B1:B2')!.rectangle }),
    )
    const before = screens.rows()
    screens.select('A2', 'A5')
    editor.zyl_insertLines('rows')
    expect([screens.errors, screens.rows(), editor.workbook.history.canUndo()]).toEqual([
      ['ArrayFormulaCutError'],
      before,
      false,
    ])
  })

  test('can be hidden, and a single one shows its hidden neighbours again', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1', '2', '3', '4'] })
    const { editor, sheet } = screens
    const hidden = () => [0, 1, 2, 3].filter(row => sheet.isRowHidden(row))
    screens.select('A2:A3')
    editor.zyl_setLinesHidden('rows', true)
    expect(hidden()).toEqual([1, 2])
    // What is typed next must not go into a hidden cell.
    expect(sheet.selection.activeRange.toA1()).toBe('A4')
    // Only A4 is selected now, and it is visible itself. The command therefore has to reach out to
    // the hidden rows that touch it, here those with the indexes 1 and 2.
    editor.zyl_setLinesHidden('rows', false)
    expect(hidden()).toEqual([])
  })

  // The merged title in A1:D1 crosses column B. After B is hidden, the selection must be C:C
  // alone. If it grew to the whole merged area, the next call would hide columns nobody chose.
  test('can be hidden one after the other beside merged cells, and no others are selected', async () => {
    const screens = await TestScreens.open({ Sheet1: ['Title'] })
    const { editor, sheet } = screens
    editor.workbook.history.withoutRecording(() => mergeCells(sheet.getRangeByAddress('A1:D1')!))
    screens.select('B:B')
    editor.zyl_setLinesHidden('columns', true)
    expect(sheet.selection.activeRange.toA1()).toBe('C:C')
  })

  // The filter hides the two rows with "b", but A2:A6 spans them. Each change must pass them over:
  // both texts stay, both rows stay hidden and neither becomes bold. After the deletion of the
  // visible rows, they have moved up to the indexes 1 and 2, so the hidden rows are looked up
  // again after each change.
  test('that a filter hides are not changed', async () => {
    const screens = await TestScreens.open({ Sheet1: ['head', 'a', 'b', 'a', 'b', 'a'] })
    const { editor, sheet } = screens
    const onlyA = new FilterColumn({ colId: 0, filters: new ValueFilter({ values: ['a'] }) })
    // The rectangle takes the column before the row, so this is column 0 with the rows 0 to 5, the
    // header included.
    const filter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 5), filterColumns: [onlyA] })
    editor.workbook.history.withoutRecording(() => {
      replaceSheetFilter(sheet, filter)
      applyFilter(sheet, filter)
    })
    const before = describeWorkbook(editor.workbook)
    const changes: readonly (() => void)[] = [
      () => editor.zyl_emptyCells(),
      () => editor.zyl_emptyCells('all'),
      () => editor.zyl_deleteLines('rows'),
      () => editor.zyl_setRowHeight(40),
      () => editor.zyl_setCellProperty('bold', true),
    ]
    for (const change of changes) {
      screens.select('A2:A6')
      change()
      expect(screens.rows().filter(text => text === 'b')).toHaveLength(2)
      const hidden = [1, 2, 3, 4, 5].filter(row => sheet.isRowHidden(row))
      expect(hidden).toHaveLength(2)
      for (const row of hidden) expect(sheet.visitCell(row, 0, cell => cell?.format?.font?.bold)).toBeUndefined()
      // A single undo has to bring back the exact description of the workbook. The filter was
      // applied without recording, so the step undone here can only be that of the change.
      editor.workbook.history.undo()
      expect(describeWorkbook(editor.workbook)).toBe(before)
    }
  })

  test.each<[change: string, (editor: TestScreens['editor']) => void]>([
    ['number format', editor => editor.zyl_setCellProperty('numberFormat', '#,##0.00 "EUR"')],
    ['style', editor => editor.zyl_setCellProperty('style', 'Currency')],
    ['font size', editor => editor.zyl_setCellProperty('fontSize', 20)],
    ['font that is one step larger', editor => editor.zyl_changeFontSize(true)],
  ])('are widened for numbers in another %s', async (_change, change) => {
    // The number is entered in a column of the default width. Each change makes its text longer or
    // larger, and the column has to grow within the same command, without a call to autofit.
    const { editor } = await TestScreens.open({ Sheet1: ['12345678'] })
    const before = editor.zyl_getColumnWidth()
    change(editor)
    expect(editor.zyl_getColumnWidth()).toBeGreaterThan(before)
  })

  test('do not change if the same size is set again', async () => {
    const screens = await TestScreens.open({ Sheet1: ['a long text that takes more room than a column has', 'b'] })
    const { editor, sheet } = screens
    editor.zyl_setRowHeight(40)
    editor.zyl_setColumnWidth(20)
    expect([editor.zyl_getRowHeight(), editor.zyl_getColumnWidth()]).toEqual([40, 20])
    // The history state is compared by identity. Setting a size that is already set must not
    // create a new state, otherwise the user would have to undo steps that changed nothing. The
    // same holds for a repeated autofit below.
    const { currentState } = editor.history
    editor.zyl_setRowHeight(40)
    editor.zyl_setColumnWidth(20)
    expect(editor.history.currentState).toBe(currentState)
    editor.zyl_autofitLines('columns')
    expect(editor.zyl_getColumnWidth()).toBeGreaterThan(30)
    editor.zyl_autofitLines('rows')
    expect(sheet.rows.load(0)?.customHeight).toBe(false)
    const fitted = editor.history.currentState
    editor.zyl_autofitLines('rows')
    editor.zyl_autofitLines('columns')
    expect(editor.history.currentState).toBe(fitted)
    // The four steps are the height, the width and the first autofit of the columns and of the
    // rows. The repeated calls add none.
    expect(screens.undoAll()).toBe(4)
  })
})

describe('merging', () => {
  // The merge keeps one content per merged area, so data is lost only if an area has a second
  // filled cell. "1" above "2" are in one area with `Merge` but in two with `MergeAcross`, which
  // merges each row on its own. A lone "1" in B1 is not lost although it is not in the first cell.
  test.each<[rows: string[], option: keyof typeof c_oZylMergeOptions, loses: boolean]>([
    [['1', '2'], 'Merge', true],
    [['1', '2'], 'MergeAcross', false],
    [['1 | | 2'], 'MergeAcross', true],
    [['| 1'], 'MergeCenter', false],
    [['1', '2'], 'None', false],
  ])('%j with the option %s loses data: %s', async (rows, option, loses) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select('A1:C2')
    expect(screens.editor.zyl_mergeCellsDataLost(c_oZylMergeOptions[option])).toBe(loses)
  })

  // A1 stays the active cell, but after the merge its size is that of A1:C2: three columns and two
  // rows, all still as large as the first.
  test('the position of a merged cell includes all of its parts', async () => {
    const { editor, sheet } = await TestScreens.open({ Sheet1: ['1'] })
    const sizeOf = () => [editor.zyl_getActiveCellCoord()!.width, editor.zyl_getActiveCellCoord()!.height]
    const [width = 0, height = 0] = sizeOf()
    mergeCells(sheet.getRangeByAddress('A1:C2')!)
    expect(sizeOf()).toEqual([3 * width, 2 * height])
  })

  // A comment counts like a content: one in the area survives the merge even if it is not on the
  // first cell, as here in B1. The second one, in A1, makes the warning appear, and after the
  // merge a single comment is left.
  test('keeps one comment, and warns that a second one would be lost', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1'] })
    const { sheet, editor } = screens
    const comment = (column: number) => new CommentData({ row: 0, column, text: 'c', id: `c${column}` })
    addComment(sheet, comment(1))
    screens.select('A1:B2')
    expect(editor.zyl_mergeCellsDataLost(Merge)).toBe(false)
    addComment(sheet, comment(0))
    expect(editor.zyl_mergeCellsDataLost(Merge)).toBe(true)
    editor.zyl_mergeCells(Merge)
    expect([sheet.merges.all().length, sheet.comments.length]).toEqual([1, 1])
    editor.zyl_mergeCells(None)
    expect(sheet.merges.all()).toEqual([])
    screens.undoAll()
  })
})

describe('formats', () => {
  test('each property can be set, read and undone separately', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1 | 2'] })
    const { editor } = screens
    const red = new zyl_CColor(255, 0, 0)
    screens.select('A1:B2')
    editor.zyl_setCellProperty('fontName', 'Arial')
    editor.zyl_setCellProperty('fontSize', 14)
    for (const name of ['bold', 'italic', 'underline', 'strikeout', 'wrap'] as const) {
      editor.zyl_setCellProperty(name, true)
    }
    editor.zyl_setCellProperty('textColor', red)
    editor.zyl_setCellProperty('fill', red)
    editor.zyl_setCellProperty('horizontalAlign', HorizontalAlign.center)
    editor.zyl_setCellProperty('angle', 45)
    editor.zyl_setCellProperty('indent', 2)
    editor.zyl_setCellProperty('numberFormat', '0.00%')
    editor.zyl_setCellProperty('borders', { lines: ['top', 'horizontal'], style: BorderStyle.thick, color: red })
    // Colors are set as objects but read back as six lowercase hex digits, so they can be compared
    // as text. The borders are not part of this comparison; other tests read them with
    // `zyl_getDrawnBorders`.
    expect(editor.zyl_getSelectionFormat()).toMatchObject({
      fontName: 'Arial',
      fontSize: 14,
      bold: true,
      italic: true,
      underline: true,
      strikeout: true,
      wrap: true,
      textColor: 'ff0000',
      fill: 'ff0000',
      horizontalAlign: HorizontalAlign.center,
      angle: 45,
      indent: 2,
      numberFormat: '0.00%',
    })
    // Fourteen calls are fourteen steps: font name and size, five switches, two colors, alignment,
    // angle, indent, number format and borders.
    expect(screens.undoAll()).toBe(14)
  })

  test('the font size and the indent change by one step in each cell, and covered cells are not shown', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1 | 2', 'Title'] })
    const { editor } = screens
    // Selects the cells, runs the change on them and reads the size they have in common, which is
    // undefined if they differ. With an empty change it only reads.
    const sizeAfter = (cells: string, change: () => void) => {
      screens.select(cells)
      change()
      return editor.zyl_getSelectionFormat()?.fontSize
    }
    expect(sizeAfter('A1', () => editor.zyl_setCellProperty('fontSize', 20))).toBe(20)
    const step = (isMore: boolean) => () => {
      editor.zyl_changeFontSize(isMore)
      editor.zyl_changeIndent(isMore)
    }
    // A1 has size 20 and B1 the default 11. One step up leads to 22 and 12, so each cell takes the
    // step from its own size and the common size stays undefined. One step down brings A1 back to
    // 20 and its indent to 0.
    expect(sizeAfter('A1:B1', step(true))).toBeUndefined()
    expect(['A1', 'B1'].map(cell => sizeAfter(cell, () => {}))).toEqual([22, 12])
    expect([sizeAfter('A1', step(false)), editor.zyl_getSelectionFormat()?.indent]).toEqual([20, 0])
    // Only the first cell of each area gets size 30 before the merge is added. The covered cells
    // keep their own size, and counting them would make the result undefined. "E:F" checks the
    // same for whole columns.
    for (const title of ['A2:C3', 'E:F']) {
      const range = CellRectangle.fromA1(title)!
      sizeAfter(new CellRectangle(range.c1, range.r1).toA1(), () => editor.zyl_setCellProperty('fontSize', 30))
      screens.sheet.merges.add(range, undefined)
      expect(sizeAfter(title, () => {})).toBe(30)
    }
  })

  test('columns are widened for numbers in another format and for filled cells', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1234567 | 9/9/2026'] })
    const { editor, sheet } = screens
    const widths = () => [0, 1].map(column => sheet.columns[column]?.width ?? 0)
    screens.select('A1')
    editor.zyl_setCellProperty('numberFormat', '0.00%')
    // 0 means that the column has no width of its own. 1234567 becomes 123456700.00% in the new
    // format, which takes about 13.7, while column B is not touched. The widening belongs to the
    // step of the command, so two undos at the end clear both widths.
    expect(widths()).toEqual([expect.closeTo(13.7, 1), 0])
    screens.select('B1:B99')
    editor.zyl_fillHandleDone()
    expect(widths()[1]).toBeGreaterThan(8.5)
    expect(screens.undoAll()).toBe(2)
    expect(widths()).toEqual([0, 0])
  })

  test('dates are offered as users write them in their language', async () => {
    const { editor } = await TestScreens.open({ Sheet1: ['9/1/2026'] })
    // The reset runs even if an expectation fails, so that the locale does not stay German or
    // Japanese for what follows.
    onTestFinished(() => editor.zyl_setLocale('en'))
    const offered = async (language: string) => {
      editor.zyl_setLocale(language)
      const choices = await editor.zyl_getDateFormats('date')
      return choices.slice(0, 2).map(({ displayValue }) => displayValue)
    }
    expect(await offered('de')).toEqual(['01.09.2026', '01.09.26'])
    expect(await offered('ja')).toEqual(['2026/09/01', '2026年9月1日火曜日'])
  })

  // A clock format drops whole days, and "[h]" counts them as hours. For 36:30 the two differ
  // anyway: 12:30:00 and 36:30:00. For 8:00 both would read the same, so the example for "[h]" is
  // shown a day later, as 32:00:00.
  test('the example for the format of more than 24 hours differs from that of the clock', async () => {
    const screens = await TestScreens.open({ Sheet1: ['8:00 | 36:30'] })
    const offered = async (cell: string) => {
      screens.select(cell)
      const choices = await screens.editor.zyl_getDateFormats('time')
      return ['h:mm:ss;@', '[h]:mm:ss;@'].map(code => choices.find(({ value }) => value === code)?.displayValue)
    }
    expect(await offered('A1')).toEqual(['8:00:00', '32:00:00'])
    expect(await offered('B1')).toEqual(['12:30:00', '36:30:00'])
    // C1 is empty, so the example does not come from a value given here. The pattern only asks for
    // an hour from 24 to 49, which a clock cannot show.
    expect(await offered('C1')).toEqual([expect.any(String), expect.stringMatching(/^(2[4-9]|[34]\d):/)])
  })

  test('borders are shown and removed on both of their sides', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1 | 2'] })
    const { editor } = screens
    const color = new zyl_CColor()
    // Selects the cells and lists the lines that are drawn along their whole length. A line with a
    // gap is left out, since all its looks must be set. The selection stays, and the next change
    // of borders applies to it.
    const drawn = (cells: string): readonly string[] => {
      screens.select(cells)
      const sides = Array.from(editor.zyl_getDrawnBorders())
      return sides.flatMap(([line, looks]) => (looks.every(look => look) ? [line] : []))
    }
    expect(drawn('A1:B2')).toEqual([])
    // This applies to A1:B2, which the check before has left selected. "end" is the outer edge
    // beside column B, and "horizontal" the line between the two rows.
    editor.zyl_setCellProperty('borders', { lines: ['end', 'horizontal'], style: BorderStyle.thin, color })
    expect(drawn('A1:B2')).toEqual(['end', 'horizontal'])
    // An edge belongs to both of its neighbours. The end of B1:B2 is also the start of C1:C2, and
    // the line between the rows is the top of B2. Column B as a whole shows nothing, because its
    // end is drawn for two rows only.
    expect(drawn('C1:C2')).toEqual(['start'])
    expect(drawn('B:B')).toEqual([])
    expect(drawn('B2')).toEqual(['end', 'top'])
    // B2 is still selected. Removing its top has to clear the line also as the bottom of B1. Under
    // A1 the line remains, but for A1:B2 it now has a gap, so just "end" is reported.
    editor.zyl_setCellProperty('borders', { lines: ['top'], style: BorderStyle.none, color })
    expect([drawn('B2'), drawn('A1:B2')]).toEqual([['end'], ['end']])
    expect(screens.undoAll()).toBe(2)
  })

  test('each diagonal is drawn and removed without the other', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1'] })
    const { editor } = screens
    // Changes one diagonal of the active cell and returns those drawn afterwards, in the fixed
    // order down, up. The expected lists follow this order and not that of the calls.
    const diagonalsAfter = (line: 'diagonalDown' | 'diagonalUp', style: BorderStyle) => {
      editor.zyl_setCellProperty('borders', { lines: [line], style, color: new zyl_CColor() })
      const drawn = editor.zyl_getDrawnBorders()
      return (['diagonalDown', 'diagonalUp'] as const).filter(each => drawn.get(each)?.every(side => side))
    }
    expect(diagonalsAfter('diagonalUp', BorderStyle.thin)).toEqual(['diagonalUp'])
    expect(diagonalsAfter('diagonalDown', BorderStyle.thin)).toEqual(['diagonalDown', 'diagonalUp'])
    expect(diagonalsAfter('diagonalUp', BorderStyle.none)).toEqual(['diagonalDown'])
    expect(diagonalsAfter('diagonalDown', BorderStyle.none)).toEqual([])
    expect(screens.undoAll()).toBe(4)
  })

  test('the selected text in a cell has its own formats, which can be changed separately', async () => {
    const screens = await TestScreens.open({ Sheet1: ['one two'] })
    const { editor } = screens
    const { cellEditor } = editor.view!
    openCellEditor(editor.view!, {})
    // The positions 4 to 7 are the word "two". While the cell is being edited, the format goes to
    // these characters, so the whole text then has a mixed bold, which reads as undefined. A
    // cursor inside "one" reads false.
    cellEditor.select(4, 7)
    editor.zyl_setCellProperty('bold', true)
    expect(editor.zyl_getSelectionFormat()).toMatchObject({ bold: true, italic: false })
    cellEditor.select(0, 7)
    expect(editor.zyl_getSelectionFormat()).toMatchObject({ bold: undefined, italic: false, fill: 'transparent' })
    cellEditor.moveTo(2)
    expect(editor.zyl_getSelectionFormat()?.bold).toBe(false)
  })

  // Undefined means "mixed" and nothing else. The italic format for all of column A does not hide
  // that only A1 is bold. An empty cell such as C5 has definite values, false and "transparent".
  test('properties that differ are undefined, also for whole columns', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1 | 2', '3'] })
    const { editor } = screens
    screens.select('A1')
    editor.zyl_setCellProperty('bold', true)
    screens.select('A1:A2')
    expect(editor.zyl_getSelectionFormat()).toMatchObject({ bold: undefined, italic: false })
    screens.select('A:A')
    editor.zyl_setCellProperty('italic', true)
    expect(editor.zyl_getSelectionFormat()).toMatchObject({ bold: undefined, italic: true })
    screens.select('A:B')
    expect(editor.zyl_getSelectionFormat()?.italic).toBeUndefined()
    screens.select('C5')
    expect(editor.zyl_getSelectionFormat()).toMatchObject({ bold: false, fill: 'transparent' })
  })
})

describe('sorting', () => {
  const list = ['Name | Age', 'Cleo | 30', 'Ada | 50', 'Ben | 40']

  // A single cell inside the list extends without a question. Part of one column asks first, even
  // if it reaches past the end as B2:B9 does, since sorting it alone would tear the rows apart. A
  // selection across both columns, or one away from the list, is sorted as it is.
  test.each<[selected: string, advice: string]>([
    ['B2', 'SortExpandSilently'],
    ['B2:B4', 'SortAskExpand'],
    ['B2:B9', 'SortAskExpand'],
    ['A2:B4', 'SortAsIs'],
    ['A2:B2', 'SortAsIs'],
    ['F7:F9', 'SortAsIs'],
  ])('a selection of %s gives the advice %s, wherever it is tapped', async (selected, advice) => {
    const screens = await TestScreens.open({ Sheet1: list })
    const { editor, sheet } = screens
    screens.select(selected)
    expect(editor.zyl_getSortAdvice()).toBe(advice)
    // Moves the active cell to the last cell of the selection, as if it had been dragged the other
    // way. The advice must depend on the range and not on where it began.
    const { r2: row, c2: column } = sheet.selection.activeRange
    sheet.selection.activeCell = { row, column }
    expect(editor.zyl_getSortAdvice()).toBe(advice)
  })

  test('keeps the header, and includes the surrounding cells only if told so', async () => {
    const screens = await TestScreens.open({ Sheet1: list })
    const { editor } = screens
    screens.select('B3')
    // The first argument is true for descending order, the second includes the surrounding cells.
    // From B3 the list is sorted by age, with the names moving along.
    editor.zyl_sortCells(false, true)
    expect(screens.rows()).toEqual(['Name|Age', 'Cleo|30', 'Ben|40', 'Ada|50'])
    screens.select('A2:A4')
    editor.zyl_sortCells(true, false)
    expect(screens.rows()).toEqual(['Name|Age', 'Cleo|30', 'Ben|40', 'Ada|50'])
    // Without the surrounding cells only the names move, so Ada gets the 30 that belonged to Cleo.
    // The sort before found the names already in descending order and made no step, which is why
    // four sorts give three undo steps.
    editor.zyl_sortCells(false, false)
    expect(screens.rows()).toEqual(['Name|Age', 'Ada|30', 'Ben|40', 'Cleo|50'])
    screens.select('A1:B4')
    editor.zyl_sortCells(true, false)
    expect([screens.rows()[1], screens.sheet.selection.activeCell]).toEqual(['Cleo|50', { row: 0, column: 0 }])
    expect(screens.undoAll()).toBe(3)
  })

  // The list is extended sideways to the names but not down to the total, although that row
  // touches it. If the total were sorted too, its formula would move between the values it adds
  // up. The selection is not extended with the list.
  test('includes the cells beside the selected part of a column, but not the total below', async () => {
    const screens = await TestScreens.open({ Sheet1: ['Name|Age', 'Ben|40', 'Ada|50', 'Sum|=SUM(B2:B3)'] })
    screens.select('B2:B3')
    screens.editor.zyl_sortCells(true, true)
    expect(screens.rows()).toEqual(['Name|Age', 'Ada|50', 'Ben|40', 'Sum|=SUM(B2:B3)'])
    expect(screens.sheet.selection.activeRange.toA1()).toBe('B2:B3')
    expect(screens.undoAll()).toBe(1)
  })

  test('is refused for merged cells of different sizes', async () => {
    const screens = await TestScreens.open({ Sheet1: list })
    mergeCells(screens.sheet.getRangeByAddress('A2:A3')!)
    screens.select('A2:B4')
    screens.editor.zyl_sortCells(false, false)
    expect(screens.errors).toEqual(['SortMergedCellsError'])
  })
})

describe('sheets', () => {
  // Lists the tabs in their order, with hidden ones in parentheses.
  const names = ({ editor }: TestScreens) =>
    editor.zyl_getSheetTabs().map(({ name, hidden }) => (hidden ? `(${name})` : name))

  test('can be moved, renamed, copied, hidden and deleted, except the last visible one', async () => {
    const screens = await TestScreens.open({ One: ['1'], Two: ['2'], Three: ['=One!A1'] })
    const { editor } = screens
    // The target is the position before the sheet is taken out: "One" goes before "Three", which
    // had the index 2, and ends up at index 1.
    editor.zyl_moveWorksheet(0, 2)
    expect(names(screens)).toEqual(['Two', 'One', 'Three'])
    // "Three" goes to the front, and the call with -255 then takes it to the end again. The order
    // is the same as before these two calls.
    editor.zyl_moveWorksheet(2, 0)
    editor.zyl_moveWorksheet(0, -255)
    editor.zyl_renameWorksheet(1, ' First ')
    expect(names(screens)).toEqual(['Two', 'First', 'Three'])
    expect(screens.rows('A1', editor.workbook.sheets[2])).toEqual(['=First!A1'])
    editor.zyl_copyWorksheet(1)
    expect(names(screens)).toEqual(['Two', 'First', 'First (1)', 'Three'])
    expect(editor.zyl_getActiveWorksheetIndex()).toBe(2)
    editor.zyl_deleteWorksheet(2)
    // The first two sheets can be hidden because "Three" is still visible. Hiding or deleting it
    // is then refused with the same error, and "a/b" is refused as a name.
    editor.zyl_setWorksheetHidden(0, true)
    editor.zyl_setWorksheetHidden(1, true)
    editor.zyl_setWorksheetHidden(2, true)
    editor.zyl_deleteWorksheet(2)
    editor.zyl_renameWorksheet(2, 'a/b')
    expect(screens.errors).toEqual(['LastVisibleSheetError', 'LastVisibleSheetError', 'SheetNameError'])
    expect(names(screens)).toEqual(['(Two)', '(First)', 'Three'])
    screens.undoAll()
  })

  test('are added with the direction of the active one, in one step', async () => {
    const screens = await TestScreens.open({ One: ['1'] })
    const { editor } = screens
    const isRightToLeft = () => editor.zyl_getSheetViewSetting('rightToLeft')
    editor.zyl_addWorksheet()
    expect(isRightToLeft()).toBe(false)
    editor.zyl_setSheetViewSetting('rightToLeft', true)
    editor.zyl_addWorksheet()
    expect([isRightToLeft(), names(screens).length]).toEqual([true, 3])
    // One undo takes away the new sheet together with the direction it took over. The sheet before
    // it is active again and keeps its own setting, which was a separate step.
    editor.zyl_undo()
    expect([isRightToLeft(), names(screens).length]).toEqual([true, 2])
    screens.undoAll()
  })

  test('count as empty if they contain neither values nor drawings', async () => {
    const { editor } = await TestScreens.open({ One: ['1'], Two: [] })
    const areEmpty = () => [0, 1].map(index => editor.zyl_isWorksheetEmpty(index))
    expect(areEmpty()).toEqual([false, true])
    editor.zyl_showWorksheet(1)
    editor.zyl_addShapeOnSheet('rect')
    expect(areEmpty()).toEqual([false, false])
  })
})

test('a selected drawing hides the properties of the cell below, and has a format if it contains text', async () => {
  const { editor } = await TestScreens.open({ One: ['1'] })
  editor.zyl_addShapeOnSheet('rect')
  // While the drawing is selected, the cell's text must not be offered, although A1 contains "1".
  // The format is undefined until the text of the shape is edited.
  expect([editor.zyl_getCellInfo()?.text, editor.zyl_getSelectionFormat()]).toEqual(['', undefined])
  editor.zyl_editShapeText()
  expect(editor.zyl_getSelectionFormat()?.fontSize).toBeGreaterThan(0)
})

test.each(['abc', 'שלום'])('text in a new text box has the usual size of cells: %s', async text => {
  const { editor } = await TestScreens.open({ Sheet1: [] })
  editor.zyl_addShapeOnSheet('textRect')
  typeTextIn(getEditedText(drawingObjectsOf(editor.view!).controller)!, text)
  expect(editor.zyl_getSelectionFormat()?.fontSize).toBe(11)
})

describe('links', () => {
  test.each<[typed: string, address: string | undefined]>([
    ['www.example.com', 'http://www.example.com'],
    ['example.com/a b', 'http://example.com/a b'],
    ['me@example.com', 'mailto:me@example.com'],
    ['https://example.com', 'https://example.com'],
    ['file:///etc/passwd', undefined],
    ['data:text/html,x', undefined],
    ['just words', undefined],
    ['', undefined],
  ])('"%s" leads to %s', async (typed, address) => {
    const screens = await TestScreens.open({ Sheet1: [] })
    const { editor } = screens
    editor.zyl_insertLink({ address: typed, text: '', tip: '' })
    expect(editor.zyl_getLink()?.address).toBe(address)
  })

  test('a link into the workbook shows its target in the cell if it has no text', async () => {
    const screens = await TestScreens.open({ Sheet1: [], 'Monthly costs': [] })
    screens.editor.zyl_insertLink({ sheet: 'Monthly costs', range: 'B3', text: '', tip: '' })
    expect(screens.editor.zyl_getShownText()).toBe("'Monthly costs'!B3")
  })

  test('a link in a text box is shown with its own text, which stays when only the address changes', async () => {
    const { editor } = await TestScreens.open({ Sheet1: [] })
    editor.zyl_addShapeOnSheet('textRect')
    const text = getEditedText(drawingObjectsOf(editor.view!).controller)!
    editor.zyl_insertLink({ address: 'https://a.example', text: 'here', tip: '' })
    // The link is read at the cursor, so the cursor has to be inside it: one character after the
    // start is between "h" and "e".
    moveCursorToStart(text)
    moveCursorRight(text)
    const link = editor.zyl_getLink()!
    expect(link).toEqual({ address: 'https://a.example', text: 'here', tip: '' })
    editor.zyl_insertLink({ ...link, address: 'https://b.example' })
    // The text must appear once. An insertion at the cursor instead of a change of the link would
    // leave "here" twice.
    expect([plainTextOf(text.content), editor.zyl_getLink()]).toEqual([
      'here\r\n',
      { ...link, address: 'https://b.example' },
    ])
  })

  test('a link into the workbook can be read, followed and removed', async () => {
    const screens = await TestScreens.open({ Sheet1: ['here'], "It's": ['1'] })
    const { editor } = screens
    const link = { sheet: "It's", range: 'B2:C3', text: 'there', tip: 'Go' }
    // The result is 0 on success and another number if the sheet or the range does not exist. The
    // refused calls leave no undo step, as the count of two at the end shows: one for the link and
    // one for its removal.
    expect(editor.zyl_insertLink({ ...link, sheet: 'None' })).not.toBe(0)
    expect(editor.zyl_insertLink({ ...link, range: 'nowhere' })).not.toBe(0)
    expect(editor.zyl_insertLink(link)).toBe(0)
    expect(editor.zyl_getLink()).toEqual(link)
    editor.zyl_setWorksheetRange(editor.zyl_getCellInfo()!.zyl_getHyperlink()!)
    expect([editor.zyl_getActiveWorksheetIndex(), screens.sheet.selection.activeRange.toA1()]).toEqual([1, 'B2:C3'])
    expect([editor.zyl_goToPlace('Sheet1!A1'), editor.zyl_goToPlace('None!A1')]).toEqual([true, false])
    // The link is taken while its sheet is still visible and followed after the sheet is hidden.
    // The editor then stays on the first sheet and reports an error instead of showing a hidden
    // one.
    const found = editor.zyl_getCellInfo()!.zyl_getHyperlink()!
    applySheetHidden(editor.workbook.sheets[1]!, true)
    editor.zyl_setWorksheetRange(found)
    expect([editor.zyl_getActiveWorksheetIndex(), screens.errors]).toEqual([0, ['LinkTargetError']])
    applySheetHidden(editor.workbook.sheets[1]!, false)
    editor.zyl_removeLink()
    expect([editor.zyl_getLink(), screens.rows()]).toEqual([undefined, ['there']])
    expect(screens.undoAll()).toBe(2)
  })

  test('a text without its link looks like others, but keeps fonts that were chosen for it', async () => {
    const screens = await TestScreens.open({ Sheet1: ['a | b'] })
    const { editor, sheet } = screens
    const rangeOf = (address: string) => sheet.getRangeByAddress(address)!
    screens.select('A1:B1')
    editor.zyl_insertLink({ address: 'https://a.example', text: 'a', tip: '' })
    setFormat(rangeOf('A1:B1'), fontProperties.bold, true)
    setFormat(rangeOf('B1'), fontProperties.color, new RgbColor({ rgb: 0xff0000 }))
    editor.zyl_removeLink()
    const fonts: unknown[] = []
    sheet.visitExistingCells(rangeOf('A1:B1').rectangle, ({ format }) => {
      const { bold, underline, color } = format?.font ?? {}
      fonts.push([bold, underline, color?.getKey()])
    })
    const { color } = sheet.workbook.defaultFont
    // A1 loses the color and the underline of a link but stays bold. B1 was given a red of its
    // own, so it keeps this color and its underline too.
    expect(fonts).toEqual([
      [true, undefined, color?.getKey()],
      [true, CellUnderline.single, new RgbColor({ rgb: 0xff0000 }).getKey()],
    ])
    expect(screens.undoAll()).toBe(4)
  })
})

test('links are adjusted when their sheet is renamed, and removed with the contents of their cell', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', 'b', 'c', 'd'], 'My data': ['1'] })
  const { editor, sheet } = screens
  // The links cover both ways to store a place, as an address with "#" and as a location, and one
  // name in different case. The last two must survive the renaming unchanged: one leads to another
  // sheet, and in the other "#My" is part of a web address.
  const links = [
    new SheetHyperlink({ hyperlink: "#'My data'!A2", tooltip: 'Go' }),
    new SheetHyperlink({ location: "'my data'!$B$3" }).resolveLocation(),
    new SheetHyperlink({ location: 'Sheet1!A1' }).resolveLocation(),
    new SheetHyperlink({ hyperlink: 'http://example.com/#My' }),
  ]
  const { history } = editor.workbook
  history.withoutRecording(() => links.forEach((link, row) => sheet.hyperlinks.add(new CellRectangle(0, row), link)))
  const targets = () =>
    links.map((_, row) => {
      screens.select(`A${row + 1}`)
      const link = editor.zyl_getCellInfo()?.zyl_getHyperlink()
      return link?.place ?? link?.zyl_getHyperlinkUrl()
    })
  const before = describeWorkbook(editor.workbook)
  expect(targets()).toEqual(["'My data'!A2", "'my data'!$B$3", 'Sheet1!A1', 'http://example.com/#My'])
  screens.select('A1')
  expect(editor.zyl_getLink()).toEqual({ sheet: 'My data', range: 'A2', text: 'a', tip: 'Go' })
  expect(sheet.hyperlinks.at(0, 0)?.data.hyperlink).toBe("#'My data'!A2")
  editor.zyl_renameWorksheet(1, "It's")
  // Both spellings of the old name are replaced, and the apostrophe in the new name is doubled
  // inside the quotes. The link that was stored with "#" keeps that form.
  expect(targets()).toEqual(["'It''s'!A2", "'It''s'!$B$3", 'Sheet1!A1', 'http://example.com/#My'])
  expect(sheet.hyperlinks.at(0, 0)?.data.hyperlink).toBe("#'It''s'!A2")
  screens.select('A2:A9')
  editor.zyl_emptyCells()
  expect(targets()).toEqual(["'It''s'!A2", undefined, undefined, undefined])
  // The two steps are the emptied cells and the renaming. Reading the targets only moves the
  // selection and adds none.
  for (let steps = 0; steps < 2; steps++) editor.zyl_undo()
  expect(describeWorkbook(editor.workbook)).toBe(before)
})

test('a protected sheet tells what it forbids, and refuses it', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2'] })
  const { editor, sheet } = screens
  expect([editor.zyl_isProtectedSheet(), editor.zyl_getProtectedSheet()]).toEqual([false, undefined])
  setFormat(sheet.getRangeByAddress('A2')!, formatProperties.locked, false)
  sheet.protection = new SheetProtectionInfo({
    sheet: true,
    insertRows: false,
    deleteRows: false,
    objects: true,
  }).share()
  const options = editor.zyl_getProtectedSheet()!
  // True means that the action is forbidden. Inserting rows was set to false and is allowed, while
  // sorting was not mentioned and is forbidden by default.
  expect([options.zyl_getInsertRows(), options.zyl_getSort(), options.zyl_getObjects()]).toEqual([false, true, true])
  editor.zyl_insertLines('rows')
  expect(screens.rows()).toEqual(['', '1', '2'])
  editor.zyl_insertLines('columns')
  // The inserted row has moved the cells down: A2 now holds the former A1, which is still locked,
  // and the unlocked cell is A3. The row is therefore not deleted, although deleting rows is
  // allowed in general.
  screens.select('A2')
  editor.zyl_deleteLines('rows')
  editor.zyl_sortCells(true, true)
  expect(screens.errors).toEqual(Array(2).fill('ProtectedSheetCellError'))
  expect(screens.rows()).toEqual(['', '1', '2'])
})

test('the name box goes to cells of other sheets by address and by name', async () => {
  const { editor, errors } = await TestScreens.open({ One: ['1'], Two: ['2'] })
  const { names } = editor.workbook.dependencyGraph
  names.edit(undefined, { name: 'There', reference: 'Two!$B$3', sheetId: undefined, isTable: false })
  // The name is looked up while "One" is active and leads to the second sheet. The address then
  // has to lead back, so both entries change the sheet as well as the selection.
  const selections = ['There', 'One!C4'].map(text => {
    editor.zyl_setWorksheetRange(text)
    return [editor.zyl_getActiveWorksheetIndex(), editor.workbook.activeSheet?.selection.activeRange.toA1()]
  })
  expect([selections, errors]).toEqual([
    [
      [1, 'B3'],
      [0, 'C4'],
    ],
    [],
  ])
})
