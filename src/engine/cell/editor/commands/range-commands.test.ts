/*
 * These tests run commands on selected cells, such as inserting, linking, merging, filling,
 * moving, deleting and autofit, each in a newly opened workbook. A test usually selects cells,
 * calls the editor or an input function of the view, and compares the contents, the selection and
 * the reported errors. The number of steps that undoAll takes back shows whether a command was
 * recorded as one step, or not at all. Starting states such as filters and protection are
 * therefore set directly or without recording, so that they don't count as steps.
 */
import { describe, expect, test } from 'vitest'
import { c_oZylRestrictionType } from '../../../common/base/constants/restriction-type'
import { c_oZylMergeOptions } from '../../../common/base/constants/merge-options'
import { c_oZylPopUpSelectorType } from '../../../common/base/constants/pop-up-selector'
import { CellRectangle } from '../../model/cell-rectangle'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { UserProtectedRange } from '../../model/protection/user-protected-range'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { applyToColumn } from '../../model/filters/filter-apply'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { findSparklineStyle } from '../../model/sparklines/sparkline-styles'
import { SparklineType } from '../../model/sparklines/sparkline-group'
import { replaceSheetFilter } from '../../model/tables/table-changes'
import { ValidationFormula } from '../../model/validation/validation-formula'
import { ValidationRule, ValidationType } from '../../model/validation/validation-rule'
import { fillFrom } from '../../view/input/cell-fill'
import { moveRange } from '../../view/input/cell-move'
import { fitLine } from '../../view/input/grid-drags'
import { startPress } from '../../view/input/grid-press'
import { refreshLayout } from '../../view/sheet/visible-range'
import { fitColumns } from '../autofit'
import { addSparklineGroup } from './range-commands'
import { numberFormatChoices } from '../format-choices'
import { mergeCells } from '../../model/range/range-merge'
import { TestScreens } from '../spreadsheet.test-model'

const rangeOf = ({ sheet }: TestScreens, address: string): CellRectangle => sheet.getRangeByAddress(address)!.rectangle
/**
 * Protects a sheet without an undo step. An option that is false, such as formatCells, means that
 * the protection does not block this action.
 */
const protect = (sheet: TestScreens['sheet'], options = {}): void =>
  void (sheet.protection = new SheetProtectionInfo({ sheet: true, ...options }).share())

test('texts that are chosen from the column are inserted as texts', async () => {
  // Typed into a cell, the first three would become a number, a date and a formula. The apostrophe
  // added below keeps them as texts.
  const texts = ['0171234', '1-2', '=A1', 'plain']
  const screens = await TestScreens.open({ One: texts.map(text => `'${text}`) })
  const { editor, sheet } = screens
  const offers = screens.hear('zyl_onEntriesListMenu')
  screens.select('A5')
  editor.zyl_chooseFromColumn()
  const [, captions, values] = offers[0] as [boolean, string[], string[] | undefined]
  expect(captions.toSorted()).toEqual(texts.toSorted())
  // A caption may differ from what has to be inserted for it, so the value at the same index is
  // used where there is one.
  for (const [index, caption] of captions.entries()) {
    editor.zyl_insertInCell(values?.[index] ?? caption, c_oZylPopUpSelectorType.None)
    // The cell must contain the caption itself, with its leading zero or equals sign, and no
    // formula.
    expect(sheet.visitCell(4, 0, cell => [cell?.text, cell?.formula])).toEqual([caption, undefined])
  }
})

// Without a style the list is a plain filter, with one it is a table. The header must be
// recognised in both.
test.each([undefined, 'TableStyleMedium2'])('the header of a list is not offered in its column (%s)', async style => {
  const screens = await TestScreens.open({ One: ['Name', 'Scone', 'Danish'] })
  const { editor, sheet } = screens
  sheet.workbook.history.withoutRecording(() => addFilterOrTable(sheet, rangeOf(screens, 'A1:A3'), style))
  const offers = screens.hear('zyl_onEntriesListMenu')
  screens.select('A3')
  editor.zyl_chooseFromColumn()
  // The texts come in alphabetical order, not in that of the column, and the header Name is
  // missing.
  expect(offers[0]?.[1]).toEqual(['Danish', 'Scone'])
})

test('a cell with allowed values offers only these, and not the texts of its column', async () => {
  const screens = await TestScreens.open({ One: ['paid', 'late'] })
  // The quotes inside the text make it a fixed list of values instead of a reference to cells.
  const formula1 = new ValidationFormula({ text: '"yes,no"' })
  const ranges = [new CellRectangle(0, 2)]
  screens.sheet.validations = [new ValidationRule({ type: ValidationType.list, ranges, formula1 }).share()]
  const offers = screens.hear('zyl_onEntriesListMenu')
  screens.select('A3')
  screens.editor.zyl_chooseFromColumn()
  // The allowed values keep the order of the rule, unlike texts from the column, which are sorted.
  // They are sent both as captions and as values.
  expect(offers).toEqual([[false, ['yes', 'no'], ['yes', 'no']]])
})

test('a chosen value goes only into the active cell', async () => {
  const screens = await TestScreens.open({ One: ['', '2', '3'] })
  screens.select('A1:A3')
  screens.editor.zyl_insertInCell('5', c_oZylPopUpSelectorType.None)
  // Three cells are selected, but only A1, the active one, receives the 5.
  expect(screens.rows()).toEqual(['5', '2', '3'])
})

test('commands for a merged area use its first cell, whichever corner was tapped', async () => {
  const screens = await TestScreens.open({ One: ['0.5', '', 'word'] })
  const { editor, sheet } = screens
  const offers = screens.hear('zyl_onEntriesListMenu')
  screens.select('A1:B2')
  editor.zyl_mergeCells(c_oZylMergeOptions.Merge)
  // Makes B2 the active cell, as if that corner had been tapped. The contents of the merged area
  // are in A1, so each command has to find its way there.
  sheet.selection.activeCell = { row: 1, column: 1 }
  // B2 itself is empty. The preview can only show 50.00% if it uses the 0.5 in A1.
  expect(numberFormatChoices(sheet).map(({ displayValue }) => displayValue)).toContain('50.00%')
  editor.zyl_chooseFromColumn()
  // Only texts of the column are offered, so the number 0.5 is not among them.
  expect(offers).toEqual([[false, ['word'], ['word']]])
  editor.zyl_insertInCell('=HYPERLINK("https://a.example")', c_oZylPopUpSelectorType.None)
  expect(editor.zyl_getCellInfo()?.zyl_getHyperlink()?.zyl_getHyperlinkUrl()).toBe('https://a.example')
  // Replaces the formula in A1 with the text b, and puts the link on the cell itself.
  editor.zyl_insertLink({ address: 'https://b.example', text: 'b', tip: '' })
  expect([screens.rows(), editor.zyl_getLink()?.text]).toEqual([['b', '', 'word'], 'b'])
  editor.zyl_removeLink()
  expect(editor.zyl_getLink()).toBeUndefined()
})

describe('sparklines', () => {
  // The location decides how the data is divided. Three cells below each other take one row of
  // A1:B3 each, and two cells side by side take one column each. Nine cells match neither the
  // three rows nor the two columns, which is an error. Without data, A1:C2 and E4:E5 are used,
  // even though a location is given.
  test.each<[data: string | undefined, location: string | undefined, cells: string]>([
    [undefined, 'A9', 'One!A1:C1 One!A2:C2 in One!E4:E5'],
    ['Two!a1:b3', 'c1:c3', 'Two!A1:B1 Two!A2:B2 Two!A3:B3 in One!C1:C3'],
    ['A1:B3', 'Two!C1:D1', 'One!A1:A3 One!B1:B3 in Two!C1:D1'],
    ['A1:B3', 'None!C1:C3', 'DataRangeError'],
    ['None!A1:B3', 'C1:C3', 'DataRangeError'],
    ['A1:B3', 'C1:C9', 'SparklineRangeError'],
  ])('with the data %s and the location %s, the result is %s', async (data, location, cells) => {
    const screens = await TestScreens.open({ One: ['1 | 2'], Two: ['3'] })
    const { editor, errors } = screens
    // No type is given, so columns in the style with index 30 are expected below.
    addSparklineGroup(editor.view!.activeSheetView, undefined, data, location)
    const groups = editor.workbook.sheets.flatMap(({ name, sparklineGroups }) =>
      sparklineGroups.map(group => {
        const { type, sparklines = [] } = group
        const [first, last] = [sparklines[0]!.location!, sparklines.at(-1)!.location!]
        // Joins the places of the first and the last sparkline into one range, which shows where
        // the whole group lies.
        const range = new CellRectangle(first.c1, first.r1, last.c2, last.r2).toA1()
        expect(type).toBe(SparklineType.column)
        expect(findSparklineStyle(group)).toBe(30)
        return `${sparklines.map(({ formula }) => formula).join(' ')} in ${name}!${range}`
      }),
    )
    // Groups and errors are compared together: a case has to give either one group or one error,
    // never both.
    expect([...groups, ...errors]).toEqual([cells])
    // Undo shows the sheet that contained the sparklines.
    while (editor.workbook.history.undo());
    editor.zyl_showWorksheet(0)
    screens.undoAll()
  })

  test('replace other sparklines, and are refused on a protected sheet', async () => {
    const { editor, errors } = await TestScreens.open({ One: ['1 | 2'], Two: ['3'] })
    const [one, two] = editor.workbook.sheets
    const add = (location: string) => editor.zyl_addSparklineGroup(SparklineType.line, 'One!A1:B3', location)
    add('D1:D3')
    // D3 belongs to both places. The new group takes it over, and the older one keeps only D1 and
    // D2.
    add('D3:D5')
    const rows = one!.sparklineGroups.map(({ sparklines }) => sparklines?.map(({ location }) => location?.r1))
    expect(rows).toEqual([
      [0, 1],
      [2, 3, 4],
    ])
    // The sheet One stays active, so this checks that the protection of the sheet that receives
    // the sparklines counts, not that of the visible one.
    protect(two!)
    add('Two!D1:D3')
    expect([errors, two!.sparklineGroups]).toEqual([['ProtectedSheetCellError'], []])
  })
})

test('permission to format cells and add links does not allow changing the contents of locked cells', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | 2'] })
  const { editor, sheet } = screens
  protect(sheet, { formatCells: false, insertHyperlinks: false })
  // Tries to add a link with this text to A1, and tells whether the cell has a link afterwards.
  const linkOn = (text: string): boolean => {
    editor.zyl_insertLink({ address: 'https://example.com', text, tip: '' })
    return sheet.hyperlinks.at(0, 0) !== undefined
  }
  // A1 contains 1. The text x would replace the contents of a locked cell, so the link is refused.
  // With the text 1 the contents stay the same, and the link is allowed.
  expect([linkOn('x'), linkOn('1')]).toEqual([false, true])
  screens.select('A1:B1')
  editor.zyl_mergeCells(c_oZylMergeOptions.Merge)
  // Merging would discard the 2 in B1, so it is refused although formatting is permitted. The two
  // errors come from the first link and from the merge.
  expect([screens.rows(), screens.errors.length]).toEqual([['1|2'], 2])
})

test('the format painter applies its formats once, or several times if it was started that way', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | 2 | 3'] })
  const { editor, sheet, errors } = screens
  const stops = screens.hear('zyl_onStopFormatPainter')
  const areBold = () => [0, 1, 2].map(column => sheet.visitCell(0, column, cell => cell?.format?.font?.bold ?? false))
  // Stands for a user who selects a target while the format painter is running.
  const paint = (address: string): void => {
    screens.select(address)
    editor.zyl_applyFormatPainter()
  }
  editor.zyl_setCellProperty('bold', true)
  editor.zyl_startFormatPainter()
  paint('B1')
  paint('C1')
  // The painter stops after B1, so selecting C1 afterwards changes nothing.
  expect([areBold(), stops.length]).toEqual([[true, true, false], 1])
  screens.select('A1')
  // With true, the painter goes on after it was applied.
  editor.zyl_startFormatPainter(true)
  protect(sheet)
  paint('C1')
  // The refused attempt reports an error but doesn't end the painter, which is why it can be
  // applied again below.
  expect([areBold()[2], errors]).toEqual([false, ['ProtectedSheetCellError']])
  // Everybody may change this range.
  sheet.passwordRanges = [new UserProtectedRange({ name: 'open', ranges: [rangeOf(screens, 'C1')] })]
  paint('C1')
  // C1 is bold now, and the single stop is still the one from the first painter.
  expect([areBold()[2], stops.length]).toEqual([true, 1])
})

describe('filling', () => {
  // The data in the next column decides how far the filling goes. In the first case the fifth row
  // is empty, so it ends at A4, although there is another x in the sixth. A total below is kept.
  // When B3 with =B1+B2 is filled down to B5, the formulas ending in +9 are replaced: B4 becomes 1
  // + 1 = 2 and B5 becomes 1 + 2 = 3. Where no end is given, the selection stays as it is.
  test.each<[rows: string[], selected: string, filled: string | undefined]>([
    [['1 | x', '2 | x', ' | x', ' | x', '', ' | x'], 'A1:A2', 'A1:A4'],
    [['x | 1', 'x | 2', 'x | | y', ' | | y'], 'B1:B2', 'B1:B3'],
    [['1', '2', '', '4'], 'A1:A2', undefined],
    [['1 | x'], 'A1', undefined],
    [['x | 1', 'x | 2', 'x', 'Sum | =SUM(B1:B2)', 'Note'], 'B1:B2', 'B1:B3'],
    [['x | 0', 'x | =B1+1', 'x', 'Sum | =SUM(B1:B2)'], 'B2', 'B2:B3'],
    [['x | 0', 'x | 1', 'x | =B1+B2', 'x | =B2+B3+9', 'x | =B3+B4+9'], 'B3', 'B3:B5'],
    // Some rows of a list are incomplete, such as those of invoices that aren't paid yet.
    [['a | 5 | | 1', 'b | 5 | 5 | 2', 'c | 5', 'd | 5 | 5', 'e | 5', 'Sum | =SUM(B1:B5)'], 'D1:D2', 'D1:D5'],
  ])('continues %j down from %s as far as the data beside it', async (rows, selected, filled = selected) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select(selected)
    screens.editor.zyl_fillDown()
    const { selection } = screens.sheet
    expect(selection.activeRange.toA1()).toBe(filled)
    const { r1, r2, c1 } = selection.activeRange
    const numbers = Array.from({ length: r2 - r1 + 1 }, (_, i) =>
      screens.sheet.visitCell(r1 + i, c1, cell => cell?.number),
    )
    // The data is chosen so that a correct result always counts 1, 2, 3 and so on, whether it
    // comes from a series or from formulas.
    expect(numbers).toEqual(numbers.map((_, i) => i + 1))
    // If nothing could be filled, there must be no empty step in the history.
    expect(screens.undoAll()).toBe(filled === selected ? 0 : 1)
  })

  test('the end of the selection does not scroll back to its beginning', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1', '2'] })
    const view = screens.editor.view!
    const { activeSheetView } = view
    view.resize({ width: 600, height: 500 })
    screens.select('A1:A60')
    // The user has scrolled to the end of the selection. After filling, the view must still show
    // the same cells, although the source is far above.
    view.showCell(activeSheetView, { row: 59, column: 0 })
    const shown = activeSheetView.visibleCellRange.toA1()
    screens.editor.zyl_fillHandleDone()
    expect([screens.rows('A60'), activeSheetView.visibleCellRange.toA1()]).toEqual([['60'], shown])
  })

  // Old contents directly below the source are replaced, but those after a gap stop the filling.
  // In the second case the 5 in B2 is replaced, while the 7 in C3 lies below the empty C2. It ends
  // the filling for both columns, so B3 stays empty too.
  test.each<[name: string, rows: string[], selected: string, after: string[]]>([
    ['below a gap', ['x | Food', 'x', 'x', 'x | Travel', 'x | Rent'], 'B1', ['Food', 'Food', 'Food', 'Travel', 'Rent']],
    ['below a gap in one column', ['x|1|1', 'x|5|', 'x||7'], 'B1:C1', ['1|1', '1|1', '|7']],
    ['directly below', ['x | =A1', 'x | old', 'x | old', 'x'], 'B1', ['=A1', '=A2', '=A3', '=A4']],
  ])('replaces only contents directly below, not those %s', async (_name, rows, selected, after) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    screens.select(selected)
    screens.editor.zyl_fillDown()
    // A selection longer than two characters, such as B1:C1, covers two columns, so both of them
    // are compared.
    expect(screens.rows(`B1:${selected.length > 2 ? 'C' : 'B'}${rows.length}`)).toEqual(after)
    expect(screens.undoAll()).toBe(1)
  })

  // The filled beginning of the selection is the source, and its empty rest is the target. The
  // direction follows from where the rest lies: in A1:B4 the columns go on with 3, 4 and 30, 40,
  // and in A1:D2 each row goes on to the right.
  test.each<[rows: string[], selected: string, after: string[]]>([
    [['1 | 10', '2 | 20'], 'A1:B4', ['1|10', '2|20', '3|30', '4|40']],
    [['1 | 2', '3 | 4'], 'A1:D2', ['1|2|3|4', '3|4|5|6']],
    [['Monday'], 'A1:A3', ['Monday', 'Tuesday', 'Wednesday']],
    // Whole columns and rows are filled as far as the sheet has contents.
    [['=B1*2 | 1', '| 2', '| 3'], 'A:A', ['=B1*2|1', '=B2*2|2', '=B3*2|3']],
    [['1 | 2', 'a | b | c | d'], '1:1', ['1|2|3|4', 'a|b|c|d']],
  ])('continues %j in the rest of %s', async (rows, selected, after) => {
    const screens = await TestScreens.open({ Sheet1: rows })
    const { editor } = screens
    // At the start no more than a single cell is selected, so there is no rest to fill.
    expect(editor.zyl_canFillSelection()).toBe(false)
    screens.select(selected)
    expect(editor.zyl_canFillSelection()).toBe(true)
    editor.zyl_fillHandleDone()
    // The same selection has no empty rest after filling, so the command is no longer available.
    expect([screens.rows(), editor.zyl_canFillSelection()]).toEqual([after, false])
    expect(screens.undoAll()).toBe(1)
  })

  test('extends a table and its total, but emptying cells does not', async () => {
    const screens = await TestScreens.open({ Sheet1: ['a', '1', '2', '', '', '=SUM(A2:A3)'] })
    const { editor, sheet } = screens
    screens.select('A1:A3')
    editor.zyl_addTable('TableStyleMedium2')
    // Remembers the place in the history, to check below that a single undo takes back the cells,
    // the table and the total together.
    const { currentIndex } = sheet.workbook.history
    screens.select('A2:A5')
    editor.zyl_fillHandleDone()
    // The cells A4 and A5 were between the data and the total. Now they belong to the data, so the
    // formula has to include them.
    expect(screens.rows('A4:A6')).toEqual(['3', '4', '=SUM(A2:A5)'])
    expect(sheet.tables.map(({ ref }) => ref?.toA1())).toEqual(['A1:A5'])
    editor.zyl_undo()
    expect([screens.rows('A6')[0], sheet.workbook.history.currentIndex]).toEqual(['=SUM(A2:A3)', currentIndex])
    // Keeps only one row of A2:A3, which empties A3, as when the fill handle is dragged back into
    // the selection. The total must keep its range.
    fillFrom(editor.view!, sheet.getRangeByAddress('A2:A3')!, { isVertical: true, count: 1 })
    expect(screens.rows('A2:A6')).toEqual(['1', '', '', '', '=SUM(A2:A3)'])
    screens.undoAll()
  })

  test('goes on below contents that a filter hides', async () => {
    const screens = await TestScreens.open({ Sheet1: ['a|b', 'x|new', 'x', 'y|old', 'x'] })
    const { editor, sheet } = screens
    editor.workbook.history.withoutRecording(() => {
      addFilterOrTable(sheet, rangeOf(screens, 'A1:B5'))
      // Shows only rows with an x, so the fourth row with y and old is hidden.
      applyToColumn(sheet, undefined, 'A1', { values: ['x', 'y'].map(text => ({ text, isShown: text === 'x' })) })
    })
    screens.select('B2')
    editor.zyl_fillDown()
    // The hidden cell with old neither ends the filling nor is replaced. The visible B3 and B5 get
    // the new text.
    expect(screens.rows('B2:B5')).toEqual(['new', 'new', 'old', 'new'])
  })

  test('repeats merged cells at the end of the filled part', async () => {
    const screens = await TestScreens.open({ Sheet1: ['1'] })
    const { editor, sheet } = screens
    mergeCells(sheet.getRangeByAddress('A1:B2')!)
    screens.select('A1:B6')
    editor.zyl_fillHandleDone()
    // A single number is repeated, not counted up. The empty texts are the second rows of the
    // merged areas.
    expect(screens.rows()).toEqual(['1', '', '1', '', '1'])
    expect(sheet.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:B2', 'A3:B4', 'A5:B6'])
    // The cells covered by the merged areas are empty, but they don't count as a rest that could
    // still be filled.
    expect(editor.zyl_canFillSelection()).toBe(false)
  })
})

test('moved cells stay selected, and contents are overwritten only if the user agrees', async () => {
  const screens = await TestScreens.open({ One: ['1 | =A1', '2'], Two: ['x'] })
  const { editor, sheet, errors } = screens
  const view = editor.view!
  const sheetView = view.activeSheetView
  const questions: unknown[] = []
  let isConfirmed = false
  // Answers each question at once with the current value of isConfirmed, so changing the variable
  // later changes the following answers.
  editor.zyl_registerCallback('zyl_onConfirmAction', (kind, answer) => {
    questions.push(kind)
    answer(isConfirmed)
  })
  moveRange(sheetView, rangeOf(screens, 'A1'), rangeOf(screens, 'D3'))
  // The formula in B1 follows the moved cell from A1 to D3, and the selection goes with it.
  expect([screens.rows(), sheet.selection.activeRange.toA1()]).toEqual([['|=D3', '2', '|||1'], 'D3'])
  moveRange(sheetView, rangeOf(screens, 'D3'), rangeOf(screens, 'A2'))
  // A2 is not empty, so the user is asked. After the refusal the 2 is still there, and nothing has
  // moved.
  expect([screens.rows()[1], questions]).toEqual(['2', ['ReplaceContentsConfirm']])
  isConfirmed = true
  const two = editor.workbook.sheets[1]!
  protect(two)
  // The user would agree to overwrite the x now, but the protection of the target sheet still
  // prevents the move.
  moveRange(sheetView, rangeOf(screens, 'D3'), rangeOf(screens, 'A1'), view.sheetViewOf(two.id))
  expect([errors, screens.rows('A1', two)]).toEqual([['ProtectedSheetCellError'], ['x']])
  two.protection = undefined
  moveRange(sheetView, rangeOf(screens, 'D3'), rangeOf(screens, 'A1'), view.sheetViewOf(two.id))
  // The formula that stays behind now refers to the cell on the other sheet.
  expect([screens.rows('A1', two), screens.rows()]).toEqual([['1'], ['|=Two!A1', '2']])
  // Only the two moves that were carried out are in the history, not the declined one or the
  // refused one.
  expect(screens.undoAll()).toBe(2)
})

test('a mouse drags the border of the selected cells to another place, but neither a finger nor a short move does', async () => {
  const screens = await TestScreens.open({ One: ['', '| 1 | 2', '| 3 | 4'] })
  const { editor, sheet } = screens
  const view = editor.view!
  const sheetView = view.activeSheetView
  view.resize({ width: 600, height: 400 })
  // Selects B2:C3 again, presses next to its border and moves by parts of a cell. The distance is
  // given in columns and rows, so it doesn't depend on their sizes.
  const drag = (pointerType: string, [across, down]: readonly [columns: number, rows: number]) => {
    screens.select('B2:C3')
    refreshLayout(sheetView)
    const { left, top, width, height } = sheetView.getVisibleCell(1, 2)!
    // One pixel to the left of B3 is close enough to grab the border, but it lies in column A. If
    // nothing is dragged, the press therefore selects A3.
    const press = { x: left - 1, y: top + height / 2 }
    const keys = { pointerType, shiftKey: false, ctrlKey: false, metaKey: false }
    const running = startPress(view, press, 1, keys)
    running?.move({ x: press.x + width * across, y: press.y + height * down })
    running?.end()
    return [screens.rows(), sheet.selection.activeRange.toA1()]
  }
  const before = ['', '|1|2', '|3|4']
  // A fifth of a cell is too short for a drag. The contents stay where they are, and only the
  // pressed cell is selected.
  expect(drag('mouse', [0.2, 0.2])).toEqual([before, 'A3'])
  // A finger extends the selection from the pressed A3 to B4 instead of moving the cells.
  expect(drag('touch', [1, 1])).toEqual([before, 'A3:B4'])
  expect(drag('mouse', [1, 1])).toEqual([['', '', '||1|2', '||3|4'], 'C3:D4'])
  expect(screens.undoAll()).toBe(1)
  // The cells stop at the edge of the sheet.
  expect(drag('mouse', [-1, -9])).toEqual([['1|2', '3|4'], 'A1:B2'])
})

test('emptying deletes the selected drawing instead of the contents of cells behind it', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1'] })
  const { editor, sheet } = screens
  // The new shape stays selected, so it is what the first call empties. Only the second call
  // reaches the cell A1.
  editor.zyl_addShapeOnSheet('rect')
  editor.zyl_emptyCells()
  expect([sheet.drawings.list.length, screens.rows()]).toEqual([0, ['1']])
  editor.zyl_emptyCells()
  expect(screens.rows()).toEqual([])
})

test("while filters are not shared, columns and the header row of a filter can't be deleted, but other rows can", async () => {
  const screens = await TestScreens.open({ Sheet1: ['', 'head', 'a', 'b'] })
  const { editor, sheet, errors } = screens
  editor.workbook.history.withoutRecording(() =>
    replaceSheetFilter(sheet, new AutoFilterModel({ ref: rangeOf(screens, 'A2:A4') })),
  )
  // This setting is shared, so it is turned on again even if a command fails.
  sharedFilteringMode.isOn = false
  try {
    // The filter covers A2:A4. Deleting its header row is refused, and so is deleting column B,
    // which lies beside it. The third row is only data of the filter, and the first one lies above
    // it, so both can go.
    for (const [address, kind] of [
      ['A2', 'rows'],
      ['B1', 'columns'],
      ['A3', 'rows'],
      ['A1', 'rows'],
    ] as const) {
      screens.select(address)
      editor.zyl_deleteLines(kind)
    }
  } finally {
    sharedFilteringMode.isOn = true
  }
  expect([errors, screens.rows()]).toEqual([Array(2).fill('SheetFilterOverlapError'), ['head', 'b']])
})

test('autofit changes a single column, or all selected columns if it is one of them', async () => {
  const long = 'a text that takes more room than a column has'
  const screens = await TestScreens.open({ Sheet1: [`${long} | ${long} | ${long}`] })
  const { editor, sheet, errors } = screens
  // A column has no width of its own until one is set, so a defined width shows that it was
  // fitted.
  const areFitted = () => [0, 1, 2].map(column => sheet.columns[column]?.width !== undefined)
  const fit = (column?: number): void => fitColumns(editor.view!.activeSheetView, column)
  fitLine(editor.view!, 1, false)
  expect(areFitted()).toEqual([false, true, false])
  editor.zyl_undo()
  screens.select('A:B')
  // C is not one of the selected columns A and B, so it is fitted alone.
  fit(2)
  expect(areFitted()).toEqual([false, false, true])
  // A is part of the selection, so B is fitted along with it. C keeps its width from before.
  fit(0)
  expect(areFitted()).toEqual([true, true, true])
  // Takes back all widths, so that the check on the protected sheet starts with none.
  while (editor.workbook.history.undo());
  protect(sheet)
  fit()
  editor.zyl_autofitLines('rows')
  // A protected sheet keeps its widths, and no error is reported for it.
  expect([areFitted(), errors]).toEqual([[false, false, false], []])

  // In read-only mode, the widths only change in the user's own view.
  sheet.protection = undefined
  screens.select('A1')
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  fitLine(editor.view!, 1, false)
  // The width of B has changed in the view, but no undo step was recorded for it.
  expect([areFitted(), editor.workbook.history.canUndo()]).toEqual([[false, true, false], false])
})
