import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { devicePixelsToLayout, platform } from '../../../common/base/platform'
import { selectedDrawingsBox } from '../drawings/drawing-gestures'
import { scrollPosition, scrollStep, scrollTo } from '../sheet/visible-range'
import type { BookView } from './book-view'
import { selectionRect } from './selection-rect'

/**
 * A panel covers so many layout pixels of the view's lower part, or of its right one: what is selected moves into the rest.
 */
export function coverView(view: BookView, height: number, width = 0): void {
  const { pixelRatio } = platform.screen
  const [coveredHeight, coveredWidth] = [Math.max(height, 0) * pixelRatio, Math.max(width, 0) * pixelRatio]
  if (coveredHeight === view.coveredHeight && coveredWidth === view.coveredWidth) return
  Object.assign(view, { coveredHeight, coveredWidth })
  if (coveredHeight === 0 && coveredWidth === 0) return
  const { activeSheetView } = view
  const { horizontal, vertical } = scrollPosition(activeSheetView)
  const { down, aside } = waysIntoSight(view)
  const isScrolled = scrollTo(activeSheetView, {
    vertical: down === 0 ? undefined : vertical + down / scrollStep,
    horizontal: aside === 0 ? undefined : horizontal + aside / scrollStep,
  })
  if (isScrolled) view.sheetScrolled()
}

/** In layout pixels. Below a panel over the whole width, nothing moves aside. */
function waysIntoSight(view: BookView): { readonly down: number; readonly aside: number } {
  const { activeSheetView, coveredHeight, coveredWidth } = view
  const { cellsLeft, cellsTop, cellCanvas } = activeSheetView
  const { offsetX, offsetY } = activeSheetView.frozenOffsets()
  const box = selectedDrawingsBox(view, true) ?? scrollingCells(view)
  if (!box) return { down: 0, aside: 0 }
  const rows = { start: cellsTop + offsetY, end: cellCanvas.height - coveredHeight }
  const columns = { start: cellsLeft + offsetX, end: cellCanvas.width - coveredWidth }
  return {
    down: wayIntoSight(box.top, box.bottom, rows),
    // From right to left, a sheet begins below the panel.
    aside: coveredWidth > 0 && !activeSheetView.isRightToLeft ? wayIntoSight(box.left, box.right, columns) : 0,
  }
}

/** Of a long selection, a part that fills half of the room is enough. @param open what can be seen, in pixels of the canvas */
function wayIntoSight(first: number, last: number, open: { readonly start: number; readonly end: number }): number {
  const [start, end] = [devicePixelsToLayout(open.start), devicePixelsToLayout(open.end)]
  const seen = Math.min(last, end) - Math.max(first, start)
  const isPartSeen = last - first > end - start && seen > (end - start) / 2
  if (first === last || isPartSeen) return 0
  return first < start ? first - start : Math.max(0, Math.min(last - end, first - start))
}

/** Whole columns and rows, and frozen ones, stay where they are: there the two sides are equal. Undefined for drawings. */
function scrollingCells(view: BookView) {
  const { activeRange } = view.shownSelection
  const { frozenRows, frozenColumns } = view.activeSheetView
  const type = activeRange.getType()
  const rect = selectionRect(view)
  if (!rect) return undefined
  const { x, y, width, height } = rect
  const isStillDown = type === c_oZylSelectionType.RangeCol || activeRange.r1 < frozenRows
  const isStillAside = type === c_oZylSelectionType.RangeRow || activeRange.c1 < frozenColumns
  return { left: x, right: isStillAside ? x : x + width, top: y, bottom: isStillDown ? y : y + height }
}
