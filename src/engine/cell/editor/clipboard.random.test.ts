/*
 * For thirty seeds, this fills a sheet at random, copies and pastes an area, and then runs through
 * the paste options over and over. Whole descriptions of the workbook are compared, so a leftover
 * anywhere makes a test fail. The random choices come from the seed, which lets a failing case be
 * repeated by its number.
 */
import { expect, test } from 'vitest'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { CellRectangle } from '../model/cell-rectangle'
import { applyToColumn } from '../model/filters/filter-apply'
import { addFilterOrTable } from '../model/filters/filter-creation'
import { TopFilter } from '../model/filters/top-filter'
import { mergeCells } from '../model/range/range-merge'
import { describeWorkbook } from '../model/workbook.test-model'
import { TestScreens } from './spreadsheet.test-model'

/**
 * The empty text stands here twice, so blank cells are drawn twice as often as any other content.
 */
const contents = [
  '1',
  'a',
  '',
  '',
  '1/2/2024',
  '50%',
  '=A1',
  '=$A$1',
  '=A$2',
  '=SUM(A1:B3)',
  '=Other!A1',
  '=SUM(T[Sum])',
]
const options = [
  'valuesOnly',
  'valuesWithNumberFormats',
  'valuesWithFormatting',
  'formulasOnly',
  'formulasWithNumberFormats',
  'formattingOnly',
  'allButBorders',
  'allWithColumnWidths',
  'columnWidthsOnly',
  'transposed',
  'link',
]

function randomArea(random: Random): string {
  // Areas are one to three cells wide and high. The farthest one starts at column 5, row 8, and is
  // F9:H11.
  const [column, row] = [random.below(6), random.below(9)]
  return new CellRectangle(column, row, column + random.below(3), row + random.below(3)).toA1()
}

test.each(Array.from({ length: 30 }, (_, seed) => seed))(
  'every paste option can be chosen again and again, leaves filtered rows as they were, and is one undo step (seed %i)',
  async seed => {
    const random = new Random(seed)
    const phone = installTestPhone()
    resetEngine()
    const rows = Array.from({ length: 8 }, () => Array.from({ length: 5 }, () => random.pick(...contents)).join('|'))
    const screens = await TestScreens.open({ Other: ['7'], Sheet1: ['Name|Sum|State', ...rows] })
    const { editor } = screens
    const { workbook } = editor
    workbook.showSheet(workbook.sheets[1]!)
    const { sheet } = screens
    const describe = () => describeWorkbook(workbook)
    // Filter, table and merge stay out of the history, so that the undo at the end can lead back
    // to `before` with nothing left to undo.
    workbook.history.withoutRecording(() => {
      addFilterOrTable(sheet, CellRectangle.fromA1('A1:C5')!, random.pick(undefined, 'TableStyleMedium2'), {
        displayName: 'T',
      })
      // Every third seed hides rows by keeping the top value of the first column.
      if (seed % 3 === 0) applyToColumn(sheet, undefined, 'A1', { filter: new TopFilter({ val: 1 }) })
      mergeCells(sheet.getRangeByAddress(randomArea(random))!)
    })
    const before = describe()
    const lines = Array.from({ length: 9 }, (_, row) => row)
    const hiddenLines = lines.filter(row => sheet.isRowHidden(row))
    const hiddenCells = () => hiddenLines.map(row => screens.rows(`A${row + 1}:J${row + 1}`))
    const hiddenBefore = hiddenCells()
    screens.select(random.pick('A:B', randomArea(random), randomArea(random), randomArea(random)))
    await editor.zyl_Copy()
    // Other pages sometimes get only the HTML.
    if (random.below(4) === 0) phone.dropPayload()
    screens.select(random.pick('D1', randomArea(random)))
    const { r1, r2 } = sheet.selection.activeRange
    // When all target rows are hidden, the check of the hidden cells is skipped. `r2 + 1` is
    // needed because `slice` leaves out its end.
    const isSeen = lines.slice(r1, r2 + 1).some(row => !hiddenLines.includes(row))
    await editor.zyl_Paste()
    const pasted = describe()
    for (const option of options) {
      const { length } = screens.errors
      editor.zyl_SpecialPaste(option)
      if (isSeen) expect(hiddenCells()).toEqual(hiddenBefore)
      const [first, isRefused] = [describe(), screens.errors.length > length]
      // A refused option must leave the earlier paste in place, not an undone sheet.
      if (isRefused) expect(first).toBe(pasted)
      // Going back to 'pasteAll' and choosing the option once more must give the same two results,
      // which shows that nothing of one option survives into the next.
      editor.zyl_SpecialPaste('pasteAll')
      expect(describe()).toBe(pasted)
      editor.zyl_SpecialPaste(option)
      expect(describe()).toBe(first)
      editor.zyl_SpecialPaste('pasteAll')
    }
    // A paste may have changed nothing, and then there is no step. Otherwise one undo must be
    // enough, even after the 44 further pastes of the loop.
    if (editor.history.canUndo()) editor.zyl_undo()
    expect([describe(), editor.history.canUndo()]).toEqual([before, false])
  },
)
