/*
 * Runs 25 random commands per seed on a small workbook and checks that undo and redo lead back
 * through the same states. After a step, the test stores a text description of the workbook under
 * the current history index. It then walks the history down, up and down again, comparing the
 * description at each index with the stored one. All randomness comes from one seeded generator,
 * so a failing seed can be repeated.
 */
import { expect, test } from 'vitest'
import { installTestPhone } from '../../../../../test/phone'
import { Random } from '../../../../../test/random'
import { c_oZylMergeOptions } from '../../../common/base/constants/merge-options'
import { resetEngine } from '../../../common/base/reset-engine'
import { CellRectangle } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { describeWorkbook } from '../../model/workbook.test-model'
import { TestScreens } from '../spreadsheet.test-model'

/**
 * Some formulas can end up referring to their own cell, such as =A1 typed in A1 or =SUM(B2:B6)
 * typed in B3. The empty text clears a cell through the same path as typing.
 */
const texts = [
  '25',
  '50%',
  '3/4/2024',
  'word',
  'a text that is wider than its column',
  "'007",
  'www.example.com',
  '',
  '=SUM(B2:B6)',
  '=B2:B5*2',
  '=Other!A1+1',
  '=COUNTIF(A:A,"word")',
  '=SUBTOTAL(9,D2:D9)',
  '=SEQUENCE(3,2)',
  '=A1',
] as const

/**
 * Rows and columns count from 0, but addresses count rows from 1. Column 1 and row 2 with a width
 * offset of 2 and a height offset of 3 give B3, B3:D6 or the whole rows 3:6. The area is listed
 * twice to make it the more likely choice.
 */
function randomArea(random: Random): string {
  const [column, row] = [random.below(6), random.below(12)]
  const area = new CellRectangle(column, row, column + random.below(4), row + random.below(5))
  const [first, last] = [row + 1, area.r2 + 1]
  return random.pick(new CellRectangle(column, row).toA1(), area.toA1(), area.toA1(), `${first}:${last}`, 'B:C')
}

/** Runs a random command on the selection, as if the user had tapped a button. Copied cells are pasted at `target`. */
async function act(screens: TestScreens, random: Random, target: string): Promise<void> {
  const { editor, sheet } = screens
  const { Merge, MergeAcross, None } = c_oZylMergeOptions
  const { activeCell } = sheet.selection
  const lines = random.pick('rows', 'columns')
  const isOn = random.pick(true, false)
  const type = (text: string) =>
    editor.workbook.history.runAction(0, () => {
      sheet.changeCell(activeCell.row, activeCell.column, cell => setTypedText(cell, text))
    })
  // The copy has already started when this is called, so it must finish before the selection moves
  // to the target.
  const paste = async (copied: Promise<unknown> | undefined) => {
    await copied
    screens.select(target)
    await editor.zyl_Paste()
  }
  // Only the picked function runs, and its own random arguments are drawn at that moment. Typing
  // is listed three times, so that cells fill up often enough for the other commands to matter.
  await random.pick<readonly (() => unknown)[]>(
    () => type(random.pick(...texts)),
    () => type(random.pick(...texts)),
    () => type(random.pick(...texts)),
    () => editor.zyl_setCellProperty('fontSize', random.pick(8, 11, 36)),
    () => editor.zyl_setCellProperty(random.pick('bold', 'wrap'), isOn),
    () => editor.zyl_setCellProperty('angle', random.pick(0, 45)),
    () => editor.zyl_setCellProperty('numberFormat', random.pick('0.00', '@', 'd/m/yyyy')),
    () => editor.zyl_setCellProperty('style', random.pick('Heading 1', 'Normal')),
    () => editor.zyl_insertLines(lines),
    () => editor.zyl_deleteLines(lines),
    () => editor.zyl_setLinesHidden(lines, isOn),
    () => editor.zyl_changeOutline(isOn),
    () => editor.zyl_setRowHeight(random.pick(15, 40)),
    () => editor.zyl_setColumnWidth(random.pick(5, 20)),
    () => editor.zyl_autofitLines(lines),
    () => editor.zyl_mergeCells(random.pick(Merge, MergeAcross, None)),
    () => editor.zyl_emptyCells(random.pick(undefined, 'formats', 'all')),
    () => editor.zyl_fillHandleDone(),
    () => editor.zyl_setFilter(isOn),
    () => editor.zyl_sortCells(isOn, random.pick(true, false)),
    () => editor.zyl_addTable('TableStyleMedium2'),
    () => editor.zyl_freezePane(),
    () => paste(editor.zyl_Copy()),
    () => paste(editor.zyl_Cut()),
  )()
}

test.each([1, 2, 3, 4])('random commands can be undone and redone step by step (seed %i)', async seed => {
  installTestPhone()
  resetEngine()
  const random = new Random(seed)
  // D4 sums 50 and 30 to 80, and B1 on the other sheet reads it, so changes to lines here also
  // affect a formula elsewhere.
  const screens = await TestScreens.open({
    List: [
      'Name | Town | Since | Spent',
      'Ada | Bergen | 3/1/2021 | 50',
      'Ben | Oslo | 5/2/2020 | 30',
      '| | | =SUM(D2:D3)',
    ],
    Other: ['1 | =List!D4'],
  })
  const { editor } = screens
  const { view, workbook } = editor
  view!.resize({ width: 600, height: 700 })
  view!.start()
  const describe = () => {
    view!.canvases.flush()
    const heights = Array.from({ length: 20 }, (_, row) => view!.activeSheetView.rowHeight(row))
    // Blank cells are left out, because those with the formats of their neighbours are hardly different from missing
    // cells.
    return `${describeWorkbook(workbook).replaceAll(/^[A-Z]+\d+ Empty.*\n/gm, '')}\n${heights.join(' ')}`
  }
  const states = new Map([[workbook.history.currentIndex, describe()]])
  for (let step = 0; step < 25; step++) {
    screens.select(randomArea(random))
    await act(screens, random, randomArea(random))
    // A step that adds nothing to the history overwrites the entry of the same index. A step that
    // added two entries would leave a gap in the map, and the comparison below would fail there.
    states.set(workbook.history.currentIndex, describe())
  }
  // The third pass undoes what was redone, which shows that redoing leaves the history fit for
  // another undo.
  for (const isUndo of [true, false, true]) {
    while (isUndo ? editor.history.canUndo() : editor.history.canRedo()) {
      if (isUndo) editor.zyl_undo()
      else editor.zyl_redo()
      expect(describe()).toBe(states.get(workbook.history.currentIndex))
    }
  }
})
