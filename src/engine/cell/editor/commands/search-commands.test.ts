/*
 * Checks searching, counting, listing and replacing texts through the editor's commands, with
 * `TestScreens` as the workbook. Searches and replacements can go on after the command returns, so
 * the tests wait for a callback, an event or a timer before they compare results.
 * `zyl_onSearchCount` reports a number and whether counting is complete, and
 * `zyl_onRenameCellTextEnd` reports how many texts were found and replaced. Several tests change
 * cells, filters or sheets while a search is active, because its results have to follow without a
 * new search. Undo steps are counted to show that a replacement is one step and that a cancelled
 * or failed one leaves none.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { CoEditingManager, useCoEditing } from '../../../common/base/co-editing/co-editing-manager'
import { platform } from '../../../common/base/platform'
import { RgbColor } from '../../format/cell-colors'
import { CellFont } from '../../format/cell-font'
import { CellRectangle } from '../../model/cell-rectangle'
import { TextRun } from '../../model/cells/cell-access'
import { setRuns } from '../../model/cells/cell-values'
import { applyToColumn } from '../../model/filters/filter-apply'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { setNumberFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { setSheetHidden } from '../../model/sheet-settings'
import { moveBlock } from '../../model/structure/move-block'
import { searchOf } from '../../view/search/book-search'
import type { SearchOptions } from '../../model/search/search-options'
import { TestScreens } from '../spreadsheet.test-model'

// Gives the real clock back after tests that use `steps`. Otherwise the stopped clock would also
// apply to the long searches further down.
afterEach(() => vi.restoreAllMocks())

/**
 * Reads `sheet` from the screens again on each call, because a search in the workbook can activate
 * another sheet.
 */
const selected = ({ sheet }: TestScreens) => `${sheet.name} ${sheet.selection.activeRange.toA1()}`

/** Returns the cells that the steps of a search select, beginning with the first result from the active cell. */
function steps(screens: TestScreens, options: SearchOptions, ...directions: readonly boolean[]): string[] {
  const { editor } = screens
  // Stops the clock, because a slow machine would continue the search only later.
  vi.spyOn(platform, 'elapsed').mockReturnValue(0)
  // Starting the search already selects a result, so the returned list has one entry more than
  // there are directions.
  editor.zyl_findText(options)
  const selections = [selected(screens)]
  for (const isForward of directions) {
    editor.zyl_findNext(isForward)
    selections.push(selected(screens))
  }
  return selections
}

/**
 * B2 of the first sheet shows "abb". The cells therefore contain "b" in upper and lower case, as a
 * whole cell, inside a text and in the result of a formula.
 */
const table = { One: ['ab | b', 'B | =A1&"b"'], Two: ['x | ab'], Three: ['b'] }

// The places are the first result, four steps forward and one step back. For example, the
// case-sensitive search leaves out A2 with "B", goes through A1, B1 and B2, begins again with A1
// and B1, and returns to A1. The last case finds nothing, because a point is an ordinary character
// and no pattern, so A1 stays selected.
test.each<[options: Partial<SearchOptions>, places: string[]]>([
  [{}, ['One A1', 'One B1', 'One A2', 'One B2', 'One A1', 'One B2']],
  [{ isByRows: false }, ['One A1', 'One A2', 'One B1', 'One B2', 'One A1', 'One B2']],
  [{ isCaseSensitive: true }, ['One A1', 'One B1', 'One B2', 'One A1', 'One B1', 'One A1']],
  [{ isWholeCell: true }, ['One B1', 'One A2', 'One B1', 'One A2', 'One B1', 'One A2']],
  [{ scope: 'workbook' }, ['One A1', 'One B1', 'One A2', 'One B2', 'Two B1', 'One B2']],
  [{ findText: '&"', inFormulas: true }, ['One B2', 'One B2', 'One B2', 'One B2', 'One B2', 'One B2']],
  [{ findText: '.' }, ['One A1', 'One A1', 'One A1', 'One A1', 'One A1', 'One A1']],
])('searching step by step with the options %j selects %j', async (options, expected) => {
  const screens = await TestScreens.open(table)
  expect(steps(screens, { findText: 'b', ...options }, true, true, true, true, false)).toEqual(expected)
})

test('a search continues from the cell that the user selects, and includes changes between steps', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', 'a', 'a', 'a'] })
  const { editor, sheet } = screens
  const counts = screens.hear('zyl_onSearchCount')
  expect(steps(screens, { findText: 'A' }, true)).toEqual(['Sheet1 A1', 'Sheet1 A2'])
  screens.select('A3')
  editor.zyl_findNext(true)
  // The step begins at the selected A3 and not at A2, the last result, so A4 is next.
  expect(selected(screens)).toBe('Sheet1 A4')
  sheet.getRangeByAddress('A1')!.setValueText('gone')
  expect(counts.at(-1)).toEqual([3, true])
  // After A4 the search begins again at the top. A1 no longer matches, so A2 is next.
  editor.zyl_findNext(true)
  expect(selected(screens)).toBe('Sheet1 A2')
  // Fake timers let the work that the insertion schedules finish before the next step.
  vi.useFakeTimers()
  editor.zyl_insertLines('rows')
  vi.runAllTimers()
  vi.useRealTimers()
  editor.zyl_findNext(true)
  // The new row is inserted at A2, which moves the old result there to A3. The count stays at 3.
  expect([selected(screens), counts.at(-1)]).toEqual(['Sheet1 A3', [3, true]])
  // The last two calls have no expectation of their own. They must not throw when the searched
  // sheet is to be deleted during a search.
  editor.zyl_deleteWorksheet(0)
  editor.zyl_endFindText()
})

test('a search also finds texts that a formula, another cell or another sheet shows later', async () => {
  const screens = await TestScreens.open({ One: ['a-1', 'a-1', 'b', '=A1'], Two: ['| a-1'] })
  const { editor, sheet } = screens
  const counts = screens.hear('zyl_onSearchCount')
  expect(steps(screens, { findText: 'a-1' }, true, true)).toEqual(['One A1', 'One A2', 'One A4'])
  screens.select('A1')
  editor.zyl_emptyCells()
  // A4 shows the text of A1, so emptying A1 removes two results at once and leaves A2.
  expect(counts.at(-1)).toEqual([1, true])
  editor.zyl_undo()
  // Row 8 and column 1 count from 0, so the text moves to B9. With A1 and A4 restored by the undo,
  // there are three results again.
  moveBlock(sheet, sheet.getRangeByAddress('A2')!.rectangle, { row: 8, column: 1 })
  expect(counts.at(-1)).toEqual([3, true])
  // Going back from A1, the first result, leads to the last one, which is now B9.
  editor.zyl_findNext(false)
  expect(selected(screens)).toBe('One B9')
  editor.zyl_showWorksheet(1)
  editor.zyl_findNext(true)
  // The search has followed to the second sheet and counts its single result there.
  expect([selected(screens), counts.at(-1)]).toEqual(['Two B1', [1, true]])
})

test('a search in selected cells only moves the active cell', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a | a', 'a'] })
  const { editor, sheet } = screens
  screens.select('A1:A3')
  const selections = steps(screens, { findText: 'a' })
  selections.push(JSON.stringify(sheet.selection.activeCell))
  editor.zyl_findNext(false)
  selections.push(selected(screens), JSON.stringify(sheet.selection.activeCell))
  editor.zyl_findNext(false)
  selections.push(selected(screens))
  // By rows, the results are A1, B1 and A2. Going back from A1 leads to A2, which is in the
  // selection, so just the active cell moves. The next step back leads to B1 outside it, and B1
  // becomes the selection.
  expect(selections).toEqual([
    'Sheet1 A1:A3',
    '{"row":0,"column":0}',
    'Sheet1 A1:A3',
    '{"row":1,"column":0}',
    'Sheet1 B1',
  ])
})

test('results in filtered rows and on hidden sheets are left out until they are visible again', async () => {
  const screens = await TestScreens.open({ One: ['Code', 'ab', 'b', 'ac', 'ad'], Two: ['a'] })
  const { editor, sheet } = screens
  const [, two] = editor.workbook.sheets
  const counts = screens.hear('zyl_onSearchCount')
  const ends = screens.hear('zyl_onRenameCellTextEnd')
  const hide = (...texts: readonly string[]): void => {
    // Lists the state of every value, so each call replaces the previous filter. A value that
    // should stay hidden has to be named again, as "ac" is below.
    const values = ['ab', 'b', 'ac', 'ad'].map(text => ({ text, isShown: !texts.includes(text) }))
    editor.workbook.history.runAction(0, () => applyToColumn(sheet, undefined, 'A1', { values }))
  }
  addFilterOrTable(sheet, CellRectangle.fromA1('A1:A5')!)
  hide('ac')
  setSheetHidden(two!, true)
  const options = { findText: 'a', scope: 'workbook', isCaseSensitive: true } as const
  const selections = steps(screens, options, true, true)
  // A4 is filtered out and the second sheet is hidden, which leaves A2 and A5. The third step
  // returns to A2.
  expect([selections, counts.at(-1)]).toEqual([
    ['One A2', 'One A5', 'One A2'],
    [2, true],
  ])
  hide('ac', 'ad')
  expect(counts.at(-1)).toEqual([1, true])
  await new Promise<void>(done => editor.zyl_replaceText(options, 'x', true, done))
  editor.zyl_clearFilters()
  // Just "ab" was visible, so one text is replaced. "ac", "ad" and the text on the hidden sheet
  // keep their "a".
  expect([screens.rows(), screens.rows('A1', two), ends]).toEqual([['Code', 'xb', 'b', 'ac', 'ad'], ['a'], [[1, 1]]])
  setSheetHidden(two!, false)
  // The results are now A4, A5 and A1 of the second sheet. A2 has become "xb" and no longer
  // matches.
  expect(counts.at(-1)).toEqual([3, true])
})

test('texts are replaced one after the other, even if the new text contains the old one', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', 'b', 'a'] })
  const { editor } = screens
  editor.zyl_findText({ findText: 'a' })
  // The second call has to go on to A3, although A1 still contains "a" after the first. The
  // characters "$&" must arrive unchanged, while a JavaScript replacement pattern would insert the
  // found text for them.
  for (let i = 0; i < 2; i++) editor.zyl_replaceText({ findText: 'a' }, '$&a', false)
  expect(screens.rows()).toEqual(['$&a', 'b', '$&a'])
  expect(screens.undoAll()).toBe(2)
})

test('texts in protected cells and in cells that another user has locked are not replaced', async () => {
  const screens = await TestScreens.open({ Sheet1: ['aa', 'a', 'b'] })
  const { editor, sheet, errors } = screens
  const ends = screens.hear('zyl_onRenameCellTextEnd')
  const replace = (all: boolean): Promise<void> =>
    new Promise(done => editor.zyl_replaceText({ findText: 'a' }, 'b', all, done))
  sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
  await replace(false)
  // The refused replacement reports an error and no end event, but it still has to call `done`, or
  // the line before would never finish.
  expect([errors, ends, selected(screens)]).toEqual([['ProtectedSheetCellError'], [], 'Sheet1 A1'])
  sheet.protection = undefined
  useCoEditing(
    new (class extends CoEditingManager {
      override isSingleUser = () => false
      override requestLocks(ids: ReadonlySet<string>, answer: (granted: boolean) => void): void {
        // Refuses a request if one of its ids ends with A1. The answer comes later, as from a
        // server, so the replacement has to wait for it.
        setTimeout(() => answer(![...ids].some(id => id.endsWith('/A1'))))
      }
    })(),
  )
  await replace(false)
  await replace(true)
  // The single replacement tries A1 and changes nothing. Replacing all counts occurrences and not
  // cells: two in "aa" and one in "a" make 3, of which the one in A2 is replaced. The selection
  // stays on the locked A1.
  expect([ends, screens.rows(), selected(screens)]).toEqual([
    [
      [1, 0],
      [3, 1],
    ],
    ['aa', 'b', 'b'],
    'Sheet1 A1',
  ])
  // The manager is shared, so the one that refuses locks must not stay for later tests.
  useCoEditing(new CoEditingManager())
  await replace(false)
  // A single replacement changes both letters in A1, which is reported as 1 found and 2 replaced.
  expect([ends.at(-1), screens.rows()]).toEqual([
    [1, 2],
    ['bb', 'b', 'b'],
  ])
})

test('a long replacement cannot be interrupted, but ending the search before it begins cancels it', async () => {
  const screens = await TestScreens.open({ Sheet1: Array.from({ length: 20_000 }, () => 'a') })
  const { editor } = screens
  const actions = [screens.hear('zyl_onStartAction'), screens.hear('zyl_onEndAction')]
  const replace = (): Promise<void> => new Promise(done => editor.zyl_replaceText({ findText: 'a' }, 'b', true, done))
  const isGivenUp = replace()
  // Runs before the replacement has begun, so it is cancelled. `done` is still called, and the
  // start event is still matched by an end event.
  editor.zyl_endFindText()
  await isGivenUp
  expect([screens.rows('A1'), actions.map(each => each.length)]).toEqual([['a'], [1, 1]])
  const isDone = replace()
  // Waits until cells are really being replaced. From then on, ending the search must not leave
  // half of the cells changed, which the last cell, A20000, shows below.
  await vi.waitUntil(() => searchOf(editor.view!).isReplacing, { timeout: 10_000 })
  editor.zyl_endFindText()
  await isDone
  expect([screens.rows('A20000'), actions.map(each => each.length)]).toEqual([['b'], [2, 2]])
  expect(searchOf(editor.view!).count).toBe(0)
  // The cancelled attempt left no undo step, so the finished one is the only step.
  expect(screens.undoAll()).toBe(1)
})

test('an error in a cell ends the replacement, and later changes can be undone separately', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a', 'a'] })
  const { editor, sheet } = screens
  const failures = screens.hear('zyl_onInternalFailure')
  // Fails at the first changed cell and then behaves normally again.
  const change = vi.spyOn(sheet, 'changeCell').mockImplementationOnce(() => {
    throw new Error('damaged')
  })
  await new Promise<void>(done => editor.zyl_replaceText({ findText: 'a' }, 'b', true, done))
  change.mockRestore()
  editor.zyl_setCellProperty('bold', true)
  editor.zyl_setCellProperty('italic', true)
  // If the failed replacement left its undo step open, bold and italic would be joined in it and
  // the count would not be 2.
  expect([failures.length, screens.rows(), screens.undoAll()]).toEqual([1, ['a', 'a'], 2])
})

test('all texts are replaced in one step, but formulas remain formulas and locked cells are not changed', async () => {
  const screens = await TestScreens.open({
    One: ['banana | =B2&"an"', '| can'],
    Two: ['an'],
    Three: ['an | an'],
  })
  const { editor } = screens
  const [, two, three] = editor.workbook.sheets
  two!.protection = new SheetProtectionInfo({ sheet: true }).share()
  mergeCells(three!.getRangeByAddress('B1:C2')!)
  // Merging cells may have added a step already, so the number is compared with this one and not
  // with zero.
  const steps = editor.workbook.history.points.length
  const ends = screens.hear('zyl_onRenameCellTextEnd')
  editor.zyl_showWorksheet(2)
  const options = { findText: 'AN', scope: 'workbook', inFormulas: true } as const
  await new Promise<void>(done => editor.zyl_replaceText(options, 'o', true, done))
  // "banana" contains the text twice, the formula and "can" once each, the protected sheet once
  // and the third sheet twice. That makes 7, and the protected one is not replaced.
  expect(ends).toEqual([[7, 6]])
  expect(screens.rows('A1:B2', editor.workbook.sheets[0])).toEqual(['booa|=B2&"o"', '|co'])
  expect(screens.rows('A1:B2', three)).toEqual(['o|o'])
  expect(screens.rows('A1', two)).toEqual(['an'])
  expect(editor.workbook.history.points.length).toBe(steps + 1)
  editor.zyl_undo()
  expect(screens.rows('A1:B2', editor.workbook.sheets[0])).toEqual(['banana|=B2&"an"', '|can'])
  expect(screens.rows('A1:B2', three)).toEqual(['an|an'])
})

test('columns are widened for replaced numbers, and texts that would get too long stay as they are', async () => {
  const long = 'a'.repeat(20_000)
  const screens = await TestScreens.open({ Sheet1: ['x1234567', long] })
  const { editor, sheet } = screens
  const ends = screens.hear('zyl_onRenameCellTextEnd')
  const replace = (findText: string, text: string): Promise<void> =>
    new Promise(done => editor.zyl_replaceText({ findText }, text, true, done))
  await replace('x', '1234567')
  // "x1234567" becomes the number 12345671234567, whose 14 digits need a wider column.
  expect(sheet.columns[0]?.width).toBeGreaterThan(12)
  await replace('a', 'bb')
  // Doubling each letter would give 40,000 characters. The 20,000 occurrences are counted, but
  // none is replaced and no undo step is added.
  expect([screens.rows('A2'), ends.at(-1)]).toEqual([[long], [20_000, 0]])
  expect(screens.undoAll()).toBe(1)
})

test('replacing keeps the fonts of single words, and cells where only the number format contains the text', async () => {
  const screens = await TestScreens.open({ Sheet1: ['', 'abc'] })
  const { editor, sheet } = screens
  const [bold, red] = [new CellFont({ bold: true }), new CellFont({ color: new RgbColor({ rgb: 0xff0000 }) })]
  // The text is "old and older old", and its last word is split between the red and the bold run.
  sheet.changeCell(0, 0, cell => {
    setRuns(cell, [
      new TextRun('old', bold),
      new TextRun(' and '),
      new TextRun('older ol', red),
      new TextRun('d', bold),
    ])
  })
  // A2 shows "old abc", but "old" comes from the number format. The cell's own text has nothing to
  // replace.
  setNumberFormat(sheet.getRangeByAddress('A2')!, '"old "@')
  editor.zyl_replaceText({ findText: 'old' }, 'new', true)
  await vi.waitFor(() => expect(screens.rows()).toEqual(['new and newer new', 'abc']))
  const runs = sheet.visitCell(0, 0, cell => cell?.runs)
  // The split word takes the font of the run in which it begins. Its last letter was the whole
  // bold run at the end, so that run disappears.
  expect(runs?.map(({ text, font }) => [text, font])).toEqual([
    ['new', bold],
    [' and ', undefined],
    ['newer new', red],
  ])
})

test('many results are listed in several batches, followed by an event for the end', async () => {
  const rows = Array.from({ length: 10_000 }, (_, row) => `a${row}`)
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor } = screens
  const batches = screens.hear('zyl_onSearchResults')
  const ends = screens.hear('zyl_onSearchResultsEnd')
  const counts = screens.hear('zyl_onSearchCount')
  const patience = { timeout: 10_000 }
  editor.zyl_findText({ findText: 'a' })
  // Waits until the count is complete before the results are listed.
  await vi.waitUntil(() => counts.at(-1)?.[1], patience)
  editor.zyl_listSearchResults()
  await vi.waitUntil(() => ends.length > 0, patience)
  const listed = batches.flatMap(([batch]) => batch as unknown[][])
  expect([counts.at(-1), listed.length, listed[1]]).toEqual([
    [10_000, true],
    10_000,
    [1, 'Sheet1', undefined, 'A2', 'a1', undefined],
  ])
})

test('numbers stored as text become numbers when a part of them is replaced by itself', async () => {
  const screens = await TestScreens.open({ Sheet1: ["'1.5", "'1.5"] })
  const { editor, sheet } = screens
  // Without its format, the cell no longer keeps its content as text, so writing "1.5" again gives
  // a number. A2 keeps its format and stays a text.
  sheet.changeCell(0, 0, cell => (cell.format = undefined))
  await new Promise<void>(done => editor.zyl_replaceText({ findText: '.' }, '.', true, done))
  expect([0, 1].map(row => sheet.visitCell(row, 0, cell => cell?.number ?? cell?.text))).toEqual([1.5, '1.5'])
})

test('when displayed texts are replaced, formulas are counted but not changed, and numbers are read as displayed', async () => {
  const screens = await TestScreens.open({ Sheet1: ['4', '=A1+4', '=0.4*1', '1900', '1234.5'] })
  const { editor, sheet } = screens
  const ends = screens.hear('zyl_onRenameCellTextEnd')
  // With this format, 1900 is shown as "1,900" and 1234.5 as "1,235".
  setNumberFormat(sheet.getRangeByAddress('A4:A5')!, '#,##0')
  const replace = (findText: string, text: string, inFormulas = false): Promise<void> =>
    new Promise(done => editor.zyl_replaceText({ findText, inFormulas }, text, true, done))
  // A1 and A3 show "4", but A3 is a formula, so two texts are found and one is replaced. A2 shows
  // 8 and doesn't match.
  await replace('4', '5')
  expect(screens.rows()).toEqual(['5', '=A1+4', '=0.4*1', '1900', '1234.5'])
  // "1,900" becomes "2,800", which is read as the number 2800.
  await replace('1,9', '2,8')
  // This is the displayed text of 1234.5, which would lose its decimals.
  await replace('1,235', '7')
  // Searches the contents instead of the displayed texts. Both formulas match now, and 1234.5
  // becomes 1233.5 with its decimals intact.
  await replace('4', '3', true)
  expect(screens.rows()).toEqual(['5', '=A1+3', '=0.3*1', '2800', '1233.5'])
  expect(ends).toEqual([
    [2, 1],
    [1, 1],
    [1, 0],
    [3, 3],
  ])
})
