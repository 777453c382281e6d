import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { devicePixelsToLayout, platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import { selectedDrawingsBox } from '../drawings/drawing-gestures'
import { scrollPosition, scrollStep, scrollTo } from '../sheet/visible-range'
import type { BookView } from './book-view'
import { selectionRect } from './selection-rect'

/**
 * Sets the height and width, in layout pixels, that a panel covers at the lower and right edges of the view. The
 * selection stays visible.
 */
export function coverView(view: BookView, height: number, width = 0): void {
  const { pixelRatio } = platform.screen
  const [coveredHeight, coveredWidth] = [Math.max(height, 0) * pixelRatio, Math.max(width, 0) * pixelRatio]
  if (coveredHeight === view.coveredHeight && coveredWidth === view.coveredWidth) return
  Object.assign(view, { coveredHeight, coveredWidth })
  const { activeSheetView } = view
  const getScroll = (): Point => {
    const { horizontal: x, vertical: y } = scrollPosition(activeSheetView)
    return { x, y }
  }
  const before = getScroll()
  activeSheetView.scrollBesidePanel.coverChanged(coveredHeight > 0 || coveredWidth > 0, {
    getScroll,
    scrollTo({ x, y }) {
      // Any scrolling leaves hidden lines at the edge out of the visible range. They would stay out of view when they are
      // shown again.
      if (x !== before.x || y !== before.y) scrollTo(activeSheetView, { horizontal: x, vertical: y })
    },
    findSelected: () => {
      const box = selectedDrawingsBox(view, true) ?? scrollingCells(view)
      return box && { ...box, x: box.left, y: box.top }
    },
    show: box => {
      if (!box) return
      const { down, aside } = distancesIntoSight(view, box)
      const { x, y } = getScroll()
      scrollTo(activeSheetView, {
        vertical: down === 0 ? undefined : y + down / scrollStep,
        horizontal: aside === 0 ? undefined : x + aside / scrollStep,
      })
    },
  })
  const after = getScroll()
  if (after.x !== before.x || after.y !== before.y) view.sheetScrolled()
}

/**
 * Returns the distances, in layout pixels, by which the sheet must scroll to show a box. Without a panel at the right
 * edge, `aside` is 0.
 */
function distancesIntoSight(
  view: BookView,
  box: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number },
): { readonly down: number; readonly aside: number } {
  const { activeSheetView, coveredHeight, coveredWidth } = view
  const { cellsLeft, cellsTop, cellCanvas } = activeSheetView
  const { offsetX, offsetY } = activeSheetView.frozenOffsets()
  const rows = { start: cellsTop + offsetY, end: cellCanvas.height - coveredHeight }
  const columns = { start: cellsLeft + offsetX, end: cellCanvas.width - coveredWidth }
  return {
    down: distanceIntoSight(box.top, box.bottom, rows),
    // A right-to-left sheet begins under the panel.
    aside: coveredWidth > 0 && !activeSheetView.isRightToLeft ? distanceIntoSight(box.left, box.right, columns) : 0,
  }
}

/**
 * Returns the distance, in layout pixels, to scroll until the span from `first` to `last` is visible. If the span is
 * longer than the visible part, it is enough that it fills half of it. `open` is the visible part, in pixels of the
 * canvas.
 */
function distanceIntoSight(
  first: number,
  last: number,
  open: { readonly start: number; readonly end: number },
): number {
  const [start, end] = [devicePixelsToLayout(open.start), devicePixelsToLayout(open.end)]
  const seen = Math.min(last, end) - Math.max(first, start)
  const isPartSeen = last - first > end - start && seen > (end - start) / 2
  if (first === last || isPartSeen) return 0
  return first < start ? first - start : Math.max(0, Math.min(last - end, first - start))
}

/**
 * Returns the box of the selected cells, or undefined if drawings or all cells are selected. Whole columns and frozen
 * rows don't have to be scrolled up or down, and whole rows and frozen columns don't have to be scrolled sideways. If
 * no scrolling is needed in a direction, both sides of the box are equal in that direction.
 */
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
