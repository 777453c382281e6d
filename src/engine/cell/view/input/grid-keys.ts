/** Keyboard handling of the grid. */
import { commandLetter, isCommand, undoStepOf } from '../../../common/input/command-keys'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { changeCells } from '../book/cell-changes'
import { openCellEditor } from '../book/cell-editing'
import { clearCells, setTextStyle, switchedStyle } from '../book/cell-edits'
import { moveSelectionPoint } from '../book/selection-moves'
import { markCopiedCells, markedCells } from '../clipboard/copy-marks'
import { openFilterMenuAtCursor } from '../filters/filter-buttons'
import { moveActiveCell } from '../selection/active-cell-moves'
import { selectCurrentRegion, setSelection, tellSelection } from '../selection/change-selection'
import { shownColumn, shownRow } from '../selection/reachable-lines'
import { blockEdge, lastUsedCell } from '../selection/selection-from-keys'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { keyIsTaken, mirroredKey, type KeyInput } from './key-flags'

/**
 * The property names give the `Arrow` type and the run-time test in `isArrow`, and the values are
 * the directions passed to `blockEdge`. A new arrow needs only an entry here to count as one in
 * `targetOf`.
 */
const arrows = { ArrowLeft: 'left', ArrowRight: 'right', ArrowUp: 'up', ArrowDown: 'down' } as const
type Arrow = keyof typeof arrows
const isArrow = (key: string): key is Arrow => key in arrows

/** Handles a pressed key and returns a sum of `KeyFlag` values, or 0 if the key has no effect here. */
export function handleGridKey(view: BookView, event: KeyInput): number {
  const { activeSheetView: sheetView } = view
  const { key, shiftKey } = event
  const withCommand = isCommand(event)
  // This must come before the movement keys, because `targetOf` ignores Alt for arrows. If no menu
  // opens, the key falls through and moves the selection like an arrow without Alt.
  if (key === 'ArrowDown' && event.altKey && openFilterMenuAtCursor(sheetView)) return keyIsTaken
  if (moveSelectionByKey(view, event)) return keyIsTaken
  // With both modifiers held, the command key wins and whole columns are selected. A space without
  // either goes on to the switch below and returns 0.
  if (key === ' ' && (withCommand || shiftKey)) {
    selectLines(sheetView, withCommand)
    return keyIsTaken
  }
  const { editor } = view
  const step = undoStepOf(event)
  if (step) {
    // The method name is built from the result of `undoStepOf`, so a step renamed there needs an
    // editor method of the matching name.
    editor[`zyl_${step}`]()
    return keyIsTaken
  }
  // Command presses end here, so the switch below sees only keys without the command modifier.
  if (withCommand) return handleCommand(view, commandLetter(event))
  switch (key) {
    case 'Enter':
      moveActiveCell(sheetView, { columns: 0, rows: shiftKey ? -1 : 1, isRound: true })
      return keyIsTaken
    case 'Tab':
      moveActiveCell(sheetView, { columns: shiftKey ? -1 : 1, rows: 0, isRound: true })
      return keyIsTaken
    case 'F2':
      openCellEditor(view, {})
      return keyIsTaken
    case 'Backspace':
      openCellEditor(view, { text: '', isTyping: true })
      return keyIsTaken
    case 'Delete':
      // The key counts as taken even if the edit is refused, so the caller doesn't handle it a
      // second time.
      if (editor.permits('edit')) changeCells(sheetView, clearCells, undefined)
      else editor.refuse()
      return keyIsTaken
    case 'Escape':
      // Without marked cells there is nothing to cancel, and 0 tells the caller that Escape is
      // still free for other uses.
      if (!markedCells(view)) return 0
      markCopiedCells(view, undefined)
      return keyIsTaken
    default:
      return 0
  }
}

/**
 * Moves the selection of the sheet, or that of the cells picked for a formula or a dialog. Returns false if the key
 * moves no selection.
 */
export function moveSelectionByKey(view: BookView, event: KeyInput): boolean {
  const { shiftKey } = event
  // The same starting cell is used to find the target and to measure the distance to it, since the
  // move is passed on as a number of columns and rows.
  const from = movingCell(view.activeSheetView.model, view.shownSelection, shiftKey)
  const target = targetOf(view.activeSheetView, event, from)
  if (!target) return false
  const [columns, rows] = [target.column - from.column, target.row - from.row]
  // A distance of zero skips the move, but the key still counts as handled. Page Up in row 0, for
  // example, is clamped to row 0 and gives no distance. Arrow keys aren't clamped in `targetOf`,
  // so Arrow Up in row 0 passes on -1.
  if (columns !== 0 || rows !== 0) moveSelectionPoint(view, columns, rows, { isStart: !shiftKey, isPointer: false })
  return true
}

/**
 * Returns the cell that an arrow key starts from: the active cell, or with Shift the corner of the active range that
 * moves.
 */
function movingCell(model: Worksheet, { activeCell, activeRange }: SheetSelection, extends_: boolean): CellPosition {
  if (!extends_) return activeCell
  // The anchor is the side of the range that stays put, and a merged area counts as a whole. With
  // the active cell in row 1 and a range of rows 1 to 4, 4 > 1 makes row 4 move. With rows 0 to 1,
  // the range doesn't reach below the anchor, so row 0 moves. Columns are decided separately in
  // the same way.
  const anchor =
    model.getMergedArea(activeCell.row, activeCell.column) ?? new CellRectangle(activeCell.column, activeCell.row)
  return {
    row: activeRange.r2 > anchor.r2 ? activeRange.r2 : activeRange.r1,
    column: activeRange.c2 > anchor.c2 ? activeRange.c2 : activeRange.c1,
  }
}

/** Returns the cell that a key leads to, or undefined if the key doesn't move the selection. */
function targetOf(view: SheetGridView, event: KeyInput, from: CellPosition): CellPosition | undefined {
  const { model, visibleCellRange } = view
  const { key: pressed, altKey } = event
  const withCommand = isCommand(event)
  // The key is mirrored before any comparison, so the code below can treat left as the lower
  // column number on sheets of both directions.
  const key = view.isRightToLeft ? mirroredKey(pressed) : pressed
  const { row, column } = from
  if (isArrow(key)) {
    if (withCommand) return blockEdge(model, from, arrows[key])
    if (key === 'ArrowLeft' || key === 'ArrowRight') return { row, column: column + (key === 'ArrowLeft' ? -1 : 1) }
    return { row: row + (key === 'ArrowUp' ? -1 : 1), column }
  }
  // The search starts just behind the frozen lines: with 2 frozen rows it begins at index 2. If no
  // shown line is found, the current one is kept.
  const firstFree = {
    row: shownRow(model, view.frozenRows, 1) ?? row,
    column: shownColumn(model, view.frozenColumns, 1) ?? column,
  }
  switch (key) {
    case 'Home':
      // Home alone searches from column 0 and so can reach frozen columns, while with the command
      // key it goes to the first cell beyond them.
      return withCommand ? firstFree : { row, column: shownColumn(model, 0, 1) ?? column }
    case 'End':
      return withCommand ? lastUsedCell(model) : undefined
    case 'PageUp':
    case 'PageDown': {
      const step = key === 'PageUp' ? -1 : 1
      const { r1, c1, r2, c2 } = visibleCellRange
      // The last visible row or column can be cut off, so it stays visible after scrolling by a page.
      if (altKey) return { row, column: within(column + step * Math.max(1, c2 - c1), lastSheetColumn) }
      // With visible rows 10 to 30 the step is 20, so Page Down leads from row 25 to 45, and Page
      // Up from row 5 to 0 instead of -15. The step is at least 1, so the key still works when
      // only one row is visible.
      return { row: within(row + step * Math.max(1, r2 - r1), lastSheetRow), column }
    }
    default:
      return undefined
  }
}

const within = (line: number, last: number): number => Math.max(0, Math.min(line, last))

/** Selects the whole columns or rows of all selected cells. */
function selectLines(view: SheetGridView, areColumns: boolean): void {
  const { selection } = view.model
  // The active cell is remembered before `setSelection`, which is given nothing but the ranges.
  const { activeCell } = selection
  const ranges = selection.ranges.map(({ c1, r1, c2, r2 }) =>
    areColumns ? new CellRectangle(c1, 0, c2, lastSheetRow) : new CellRectangle(0, r1, lastSheetColumn, r2),
  )
  setSelection(view, ranges)
  // `selection` was read before the change, so this relies on `setSelection` updating the same
  // object. The old active cell returns only if the new active range contains it, and is then
  // announced.
  if (!selection.activeRange.containsCell(activeCell.row, activeCell.column)) return
  selection.activeCell = activeCell
  tellSelection(view, selection, { hasScrolled: false, hasSettled: true })
}

function handleCommand(view: BookView, letter: string): number {
  const { editor, activeSheetView } = view
  // The digit 5 is mapped to style 's', while `letter` keeps what was pressed. Below, that tells
  // the two apart: 5 switches the style, and the letter s returns 0.
  const style = letter === '5' ? 's' : letter
  switch (style) {
    case 'a':
      selectCurrentRegion(activeSheetView)
      return keyIsTaken
    case 'b':
    case 'i':
    case 'u':
    case 's':
      if (letter === 's') return 0
      if (editor.permits('edit'))
        changeCells(activeSheetView, setTextStyle, switchedStyle(activeSheetView.model, style))
      else editor.refuse()
      return keyIsTaken
  }
  if (!'cxv'.includes(letter)) return 0
  // The method is looked up by name at run time. If it doesn't exist or returns anything but
  // `true`, the key counts as not handled.
  const press: unknown = Reflect.get(editor, 'zyl_pressClipboardKey')
  return typeof press === 'function' && Reflect.apply(press, editor, [letter]) === true ? keyIsTaken : 0
}
