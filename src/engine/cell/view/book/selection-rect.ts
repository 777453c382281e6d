import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import { devicePixelsToLayout } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import { CellRectangle } from '../../model/cell-rectangle'
import { rangeArea } from '../sheet/cell-geometry'
import type { DrawingContext } from '../text/drawing-context'
import type { BookView } from './book-view'

export interface SelectionRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  readonly type: SelectionType
  /** Whether the upper left corner is in view, and not under headers or frozen cells. */
  readonly isStartShown: boolean
  /** Whether the lower right corner is in view, and not under headers or frozen cells. */
  readonly isEndShown: boolean
}

/**
 * Returns the position of the active range on the screen, in layout pixels, for its touch handles. Whole columns and
 * rows have their handles in the middle of the headers. Returns undefined while drawings or all cells are selected and,
 * with `visibleOnly`, for a range that is out of view.
 */
export function selectionRect(view: BookView, { visibleOnly = false } = {}): SelectionRect | undefined {
  const { activeSheetView: sheetView, shownSelection } = view
  if (view.isDrawingSelected) return undefined
  const { activeRange } = shownSelection
  const type = activeRange.getType()
  const { RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  if (type === RangeMax) return undefined
  const panes = sheetView.panes()
  const first = panes.find(({ range }) => range.intersects(activeRange))
  if (!first && visibleOnly) return undefined
  // A range that extends over frozen cells begins in one pane and ends in another.
  const paneOf = (row: number, column: number) => panes.find(({ range }) => range.containsCell(row, column)) ?? first
  const { r1, c1, r2, c2 } = activeRange
  const startPane = paneOf(r1, c1) ?? panes[0]
  const endPane = paneOf(r2, c2) ?? panes[0]
  if (!startPane || !endPane) return undefined
  const start = rangeArea(sheetView, new CellRectangle(c1, r1), startPane)
  const end = rangeArea(sheetView, new CellRectangle(c2, r2), endPane)
  const isColumns = type === RangeCol
  const isRows = type === RangeRow
  const isXShown = ({ clip }: typeof startPane, x: number): boolean => isRows || (x >= clip.left && x <= clip.right)
  const isYShown = ({ clip }: typeof startPane, y: number): boolean => isColumns || (y >= clip.top && y <= clip.bottom)
  const sides = [isXShown(startPane, start.left), isXShown(endPane, end.right)]
  const [isLeftShown = false, isRightShown = false] = sheetView.isRightToLeft ? sides.toReversed() : sides
  const middleX = sheetView.headersLeft + sheetView.headersWidth / 2
  const middleY = sheetView.headersTop + sheetView.headersHeight / 2
  const left = isRows ? middleX : start.left
  const right = isRows ? middleX : end.right
  const top = isColumns ? middleY : start.top
  const bottom = isColumns ? middleY : end.bottom
  return {
    x: devicePixelsToLayout(sheetView.toCanvasX(left, right - left)),
    y: devicePixelsToLayout(top),
    width: devicePixelsToLayout(right - left),
    height: devicePixelsToLayout(bottom - top),
    type,
    isStartShown: isLeftShown && isYShown(startPane, start.top),
    isEndShown: isRightShown && isYShown(endPane, end.bottom),
  }
}

/** Radius of a touch handle, in layout pixels. */
const handleRadius = 6
/** Width of the white rim of a touch handle, in layout pixels. */
const handleRim = 2
/** Number of corners of the polygon that is drawn as a circle. */
const handleCorners = 24

/** Draws the two handles with which the selection is changed by touch. */
export function drawTouchHandles(view: BookView, overlay: DrawingContext, color: number): void {
  const rect = selectionRect(view, { visibleOnly: true })
  if (!rect) return
  const ratio = view.activeSheetView.pixelRatio
  for (const [x, y, isShown] of [
    [rect.x, rect.y, rect.isStartShown],
    [rect.x + rect.width, rect.y + rect.height, rect.isEndShown],
  ] as const) {
    if (!isShown) continue
    for (const [radius, fill] of [
      [handleRadius + handleRim, 0xffffff],
      [handleRadius, color],
    ] as const) {
      overlay.setFillColor(fill)
      overlay.fillPolygon(circle(x * ratio, y * ratio, radius * ratio))
    }
  }
}

function circle(x: number, y: number, radius: number): readonly Point[] {
  return Array.from({ length: handleCorners }, (_, index) => {
    const angle = (2 * Math.PI * index) / handleCorners
    return { x: x + radius * Math.cos(angle), y: y + radius * Math.sin(angle) }
  })
}
