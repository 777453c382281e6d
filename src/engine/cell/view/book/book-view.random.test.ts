/*
 * Drives a simulated user through 300 pseudo-random steps per seed and checks that the undo
 * history leads back to the initial state and forward again to the final one. `stateOf` turns the
 * workbook and its row heights into texts, so that states can be compared. All choices of a run
 * come from one generator, so an added or removed draw changes the steps that follow it.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { formatProperties } from '../../format/style-manager'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { setFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { setFrozenCell } from '../../model/sheet-settings'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { describeWorkbook } from '../../model/workbook.test-model'
import { TestUser } from './book-view.test-model'
import { closeCellEditor } from './cell-editing'
import { moveSelectionPoint } from './selection-moves'

/**
 * Undo and redo are among the keys, so the history also moves back and forth in the middle of a
 * run.
 */
const keys = [
  'ArrowLeft',
  'ArrowRight',
  'ArrowUp',
  'ArrowDown',
  'Enter',
  'Tab',
  'Home',
  'PageDown',
  'PageUp',
  'F2',
  'Escape',
  'Shift+ArrowRight',
  'Shift+ArrowDown',
  'Shift+Enter',
  'Shift+Tab',
  'Control+ArrowUp',
  'Control+Home',
  'Delete',
  'Backspace',
  'Control+b',
  'Control+i',
  'Control+z',
  'Control+y',
  'Control+a',
  'Alt+Enter',
] as const
/**
 * Some of these are unfinished or malformed formulas, such as "=NOT(B2" and "=1+)". The emoji is
 * two UTF-16 units, but `type` enters it as one character.
 */
const texts = ['7', '12.5', 'word', '=A1+1', '=NOT(B2', '=', '+', '50%', "'3", 'two words', '=1+)', '😀'] as const

/** Describes the contents of the workbook and the displayed row heights. */
function stateOf({ view, workbook }: TestUser): readonly string[] {
  // Flushing first makes states comparable whether or not the last step has flushed.
  view.canvases.flush()
  const sheet = view.activeSheetView
  const heights = Array.from({ length: 30 }, (_, row) => sheet.rowHeight(row))
  return [describeWorkbook(workbook), heights.join(' ')]
}

test.each([1, 2, 3, 4])('seed %d: random keys, taps and typed texts can be undone and redone', seed => {
  const random = new Random(seed)
  const user = new TestUser(['1 | 2 | =A1*B1', 'a | b', '', '4 | =A4'])
  const { sheet, view, workbook } = user
  // The preparation isn't recorded, so undoing everything stops at this prepared sheet, which is
  // what `before` describes.
  workbook.history.withoutRecording(() => {
    mergeCells(sheet.getRangeByAddress('B2:C3')!)
    setRowsHidden(sheet, true, 4, 5)
    setFrozenCell(sheet, { row: 1, column: 1 })
    // Seeds 1 and 3 run on a protected sheet in which only A1:D20 has been unlocked, seeds 2 and 4
    // on an unprotected one.
    if (seed % 2) {
      setFormat(sheet.getRangeByAddress('A1:D20')!, formatProperties.locked, false)
      sheet.protection = new SheetProtectionInfo({ sheet: true, formatCells: false }).share()
    }
  })
  const before = stateOf(user)
  for (let step = 0; step < 300; step++) {
    // The ranges match the default size of the test view, 600 by 500.
    const [x, y] = [random.below(600), random.below(500)]
    const isStart = random.below(3) > 0
    // Key presses are listed twice to give them twice the weight of typing or selecting.
    const act = random.pick(
      () => user.press(keys[random.below(keys.length)]!),
      () => user.press(keys[random.below(keys.length)]!),
      () => user.type(texts[random.below(texts.length)]!),
      () => moveSelectionPoint(view, x, y, { isStart, isPointer: true, addRange: random.below(5) === 0 }),
    )
    act()
    if (random.below(20) === 0) view.canvases.flush()
  }
  // Text still being edited is discarded, so that it can't affect the states compared below.
  closeCellEditor(view, { discards: true })
  const { history } = workbook
  // The run may end with steps undone. Redoing them first makes `after` the end of the history,
  // which is where the last redo loop arrives.
  while (history.canRedo()) history.redo()
  const after = stateOf(user)
  while (history.canUndo()) history.undo()
  expect(stateOf(user)).toEqual(before)
  while (history.canRedo()) history.redo()
  expect(stateOf(user)).toEqual(after)
})
