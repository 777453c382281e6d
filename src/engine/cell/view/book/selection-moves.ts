/** Moves the selection by pointer and keys: on the sheet, in a formula, or for a dialog. */
import { platform } from '../../../common/base/platform'
import type { SheetSelection } from '../../model/sheet-selection'
import { PickedCells } from '../cell-editor/picked-references'
import { extendSelection, startSelection } from '../selection/change-selection'
import type { ScrollDelta } from '../selection/selection-scroll'
import type { MouseMoveInfo } from '../sheet/resize-guides'
import type { BookView } from './book-view'
import { closeCellEditor } from './cell-editing'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised with information about what is under the pointer. */
    zyl_onMouseMove: [infos: readonly MouseMoveInfo[]]
    /** Raised when cells were selected for a dialog. `text` refers to them. */
    zyl_onSelectionRangeChanged: [text: string]
  }
}

interface SelectionMove {
  /** Whether a new selection starts; otherwise the end of the selection moves. */
  readonly isStart: boolean
  /**
   * Whether the coordinates are a point of the canvas; otherwise they are a number of columns to the right and rows
   * down.
   */
  readonly isPointer: boolean
  /** Whether a range is added to the selected ones. */
  readonly addRange?: boolean
}

/**
 * Starts or extends the selection. Returns the direction in which the sheet scrolls while a pointer stays at the point,
 * or undefined if nothing may be selected now.
 */
export function moveSelectionPoint(
  view: BookView,
  x: number,
  y: number,
  { isStart, isPointer, addRange = false }: SelectionMove,
): ScrollDelta | undefined {
  const { activeSheetView: sheetView } = view
  const selection = selectionToMove(view, isStart)
  if (!selection) return undefined
  const isPicking = selection !== sheetView.model.selection
  let delta: ScrollDelta = { rows: 0, columns: 0 }
  if (isStart) {
    if (!startSelection(sheetView, x, y, { isPointer, addRange: addRange && !isPicking, selection })) return undefined
  } else {
    delta = extendSelection(sheetView, x, y, { isPointer, selection })
  }
  if (isPointer) waitForHint(view)
  return delta
}

/** Returns the selection to change, or undefined if the edited cell has to stay open. */
function selectionToMove(view: BookView, isStart: boolean): SheetSelection | undefined {
  const { cellEditor, activeSheetView, dialogSelection } = view
  const sheet = activeSheetView.model
  if (dialogSelection) return dialogSelection
  if (!cellEditor.isOpen) return sheet.selection
  if (!view.isPickingReferences) return isStart && closeCellEditor(view) ? sheet.selection : undefined
  if (view.picked?.sheet !== sheet) view.picked = new PickedCells(sheet)
  return view.picked.selection
}

const hintDelay = 1000

/** Hides hints beside the pointer after a while. */
function waitForHint(view: BookView): void {
  if (view.hint.hasFired || view.hint.timer !== undefined || platform.screen.isTouch) return
  view.hint.timer = setTimeout(() => {
    view.hint.timer = undefined
    view.hint.hasFired = true
    view.bus.trigger('zyl_onMouseMove', [{ kind: 'none', sizeInUnits: 0, sizeInPixels: 0, x: 0, y: 0 }])
  }, hintDelay)
}
