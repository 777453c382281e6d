import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { devicePixelsToLayout, platform } from '../../../common/base/platform'
import { selectedDrawingsBox } from '../drawings/drawing-gestures'
import { scrollPosition, scrollStep, scrollTo } from '../sheet/visible-range'
import type { BookView } from './book-view'
import { selectionRect } from './selection-rect'

/** A panel covers so many layout pixels of the view's lower part: what is selected moves into the rest. */
export function coverView(view: BookView, height: number): void {
  const covered = Math.max(height, 0) * platform.screen.pixelRatio
  if (covered === view.coveredHeight) return
  view.coveredHeight = covered
  const way = covered > 0 ? wayIntoSight(view) : 0
  if (way === 0) return
  const { activeSheetView } = view
  const { vertical } = scrollPosition(activeSheetView)
  if (scrollTo(activeSheetView, { vertical: vertical + way / scrollStep })) view.sheetScrolled()
}

/** In layout pixels, down the sheet. Of a long selection, a part is enough. */
function wayIntoSight(view: BookView): number {
  const { activeSheetView, coveredHeight } = view
  const { cellsTop, cellCanvas } = activeSheetView
  const { top, bottom } = selectedDrawingsBox(view, true) ?? scrollingCells(view) ?? { top: 0, bottom: 0 }
  if (top === bottom) return 0
  const start = devicePixelsToLayout(cellsTop + activeSheetView.frozenOffsets().offsetY)
  const end = devicePixelsToLayout(cellCanvas.height - coveredHeight)
  const isPartSeen = bottom - top > end - start && top < end && bottom > start
  if (isPartSeen) return 0
  return top < start ? top - start : Math.max(0, Math.min(bottom - end, top - start))
}

/** Undefined for whole columns and for frozen rows, which stay where they are. */
function scrollingCells(view: BookView): { readonly top: number; readonly bottom: number } | undefined {
  const { activeRange } = view.shownSelection
  const isStill =
    activeRange.getType() === c_oZylSelectionType.RangeCol || activeRange.r1 < view.activeSheetView.frozenRows
  const rect = isStill ? undefined : selectionRect(view)
  return rect && { top: rect.y, bottom: rect.y + rect.height }
}
