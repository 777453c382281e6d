/** Calculates how far texts overflow into neighbouring cells. */
import { lastSheetColumn } from '../../model/cell-rectangle'
import type { LineAlign } from '../text/cell-text-layout'
import type { SheetGridView } from './sheet-grid-view'

export interface TextOverflow {
  /** Width of the cell and of the neighbours that the text uses, in pixels. */
  readonly maxWidth: number
  /** Number of columns that the text uses in front of its own. */
  readonly left: number
  /** Number of columns that the text uses after its own. */
  readonly right: number
}

/**
 * Returns the neighbours that a text of this width can use. `align` is the alignment on the screen: in a right-to-left
 * sheet, a left-aligned text overflows into the columns in front of its own.
 */
export function overflowWidth(
  view: SheetGridView,
  column: number,
  row: number,
  align: LineAlign,
  textWidth: number,
): TextOverflow {
  const { isRightToLeft, bookView, columnZoom } = view
  const isCentred = align === 'center'
  const part = isCentred ? 0.5 : 1
  const neededWidth = (textWidth + bookView.cellPadding * columnZoom) * part
  const ownWidth = view.columnWidth(column) * part
  const isAtStart = !isCentred && (align === 'right') === isRightToLeft
  const isAtEnd = !isCentred && !isAtStart

  const cover = (step: 1 | -1): { width: number; count: number } => {
    let width = ownWidth
    let count = 0
    for (let next = column + step; next >= 0 && next <= lastSheetColumn && width < neededWidth; next += step) {
      if (!mayCover(view, row, next)) break
      width += view.columnWidth(next)
      count++
    }
    return { width, count }
  }
  const before = isAtStart ? { width: 0, count: 0 } : cover(-1)
  const after = isAtEnd ? { width: 0, count: 0 } : cover(1)
  return { maxWidth: before.width + after.width, left: before.count, right: after.count }
}

/** Whether the cell has no value and isn't merged, so that a text can overflow into it. */
function mayCover({ model }: SheetGridView, row: number, column: number): boolean {
  if (model.getMergedArea(row, column)) return false
  if (!model.cellColumns[column]?.hasRecord(row)) return true
  return model.visitCell(row, column, cell => cell === undefined || cell.isEmpty())
}
