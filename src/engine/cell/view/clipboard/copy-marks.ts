/** Shows a dashed frame around copied or cut cells until the user continues with something else. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { PastedSource } from '../../model/book/workbook-links'
import { shiftOffset } from '../../model/structure/cell-shift'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { viewSettings } from '../sheet/view-settings'
import { outlineInPane, OutlinePart } from '../sheet-painting/range-outlines'
import { registerSheetLayer, SheetLayerLevel } from '../sheet-painting/sheet-layer'

export interface CopiedCells {
  readonly sheet: Worksheet
  readonly ranges: readonly CellRectangle[]
  /** Clipboard text by which the cells are recognised when they are pasted. */
  readonly payload: string
  /** Describes the workbook, so that other ones can link to the copied cells. */
  readonly source: PastedSource
  /**
   * Whether rows or columns were inserted or deleted, or the list of sheets was changed, since the cells were copied.
   * This can change their formulas.
   */
  readonly isOutdated?: boolean
  /** Whether pasting moves the cells. */
  readonly isCut: boolean
}

const marked = new WeakMap<object, CopiedCells>()
/** Positions that the cells copied last had in earlier states of the workbook. */
let earlier = new WeakMap<object, CopiedCells>()

/** Returns the cells in the frame, unless their sheet has been deleted. */
export function markedCells(view: BookView): CopiedCells | undefined {
  const cells = marked.get(view)
  return cells && view.workbook.sheets.includes(cells.sheet) ? cells : undefined
}

/** Shows the frame around cells that have just been copied or cut, or removes it if `cells` is undefined. */
export function markCopiedCells(view: BookView, cells: CopiedCells | undefined): void {
  earlier = new WeakMap()
  if (cells) keepMarks(view, cells)
  else if (marked.delete(view)) view.requestMarks()
}

/**
 * Keeps the frame, which the current step may have removed. It also comes back when undo or redo restores the current
 * state. Does nothing if `cells` is undefined.
 */
export function keepMarks(view: BookView, cells: CopiedCells | undefined): void {
  if (!cells) return
  marked.set(view, cells)
  earlier.set(stateOf(view), cells)
  view.requestMarks()
}

const stateOf = ({ workbook }: BookView): object => workbook.history.currentState ?? workbook

/**
 * Removes the frame. Must be called when a step begins, and after undo and redo. If these restore a state in which cells
 * were marked, they get their frame again, so that cut cells can be moved elsewhere.
 */
export function updateMarks(view: BookView): void {
  const cells = marked.get(view)
  const isStep = view.workbook.history.isInAction
  if (isStep && cells) earlier.set(stateOf(view), cells)
  if (marked.delete(view)) view.requestMarks()
  if (!isStep) keepMarks(view, earlier.get(stateOf(view)))
}

/** Insertion or deletion of whole rows or columns. */
export interface LineChange {
  readonly areRows: boolean
  readonly isInsertion: boolean
  /** Inserted or deleted cells in ascending order, at their positions before the change. */
  readonly blocks: readonly CellRectangle[]
}

/**
 * Returns marked cells at the positions that they have after a change of `sheet`. Returns undefined if some of them were
 * deleted.
 */
export function followLines(
  cells: CopiedCells | undefined,
  sheet: Worksheet,
  { areRows, isInsertion, blocks }: LineChange,
): CopiedCells | undefined {
  if (!cells) return undefined
  if (cells.sheet !== sheet) return { ...cells, isOutdated: true }
  if (!isInsertion && blocks.some(block => cells.ranges.some(range => range.intersects(block)))) return undefined
  const follow = (range: CellRectangle): CellRectangle | undefined =>
    blocks.reduceRight<CellRectangle | undefined>(
      (moved, block) => moved?.shift(block, shiftOffset(block, areRows, isInsertion)),
      range,
    )
  const ranges = cells.ranges.flatMap(range => follow(range) ?? [])
  return ranges.length > 0 ? { ...cells, ranges, isOutdated: true } : undefined
}

registerSheetLayer({
  level: SheetLayerLevel.Marks,
  drawOverlay(view, pane, context) {
    const { sheet, ranges } = marked.get(view.bookView) ?? {}
    if (sheet !== view.model || !ranges) return
    for (const range of ranges) {
      if (pane.range.intersects(range)) {
        outlineInPane(view, pane, context, range, OutlinePart.Dashed, viewSettings().selectionColor)
      }
    }
  },
})
