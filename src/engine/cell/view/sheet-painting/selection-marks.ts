/** Draws the marks above the cells: the selection, the ranges of an edited formula, and locked cells. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { platform } from '../../../common/base/platform'
import { CellRectangle } from '../../model/cell-rectangle'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { formulaRangeColors, lockedByMeColor, lockedByOthersColor, viewSettings } from '../sheet/view-settings'
import type { FormulaRange } from '../view-events'
import { drawSelectedHeaders } from './header-painter'
import { drawInPanes } from './pane-elements'
import { outlineRange, OutlinePart } from './range-outlines'
import { sheetLayers } from './sheet-layer'

/** Removes all marks from the overlay. */
export function eraseSelectionMarks({ overlayCanvas }: SheetGridView): void {
  overlayCanvas?.clear()
}

/**
 * The overlay is cleared and painted from the bottom up, so later steps cover earlier ones: locked
 * ranges, selection, formula ranges, then the layers. Without a renderer, nothing is cleared or
 * drawn.
 */
export function redrawSelectionMarks(view: SheetGridView): void {
  const { overlayCanvas, bookView, model } = view
  if (!overlayCanvas?.renderer) return
  overlayCanvas.clear()
  // Own locks come first, so where both kinds overlap, the outlines of other users' locks lie on
  // top.
  for (const areOwn of [true, false]) drawLockedRanges(view, areOwn)
  if (!bookView.isDrawingSelected) {
    drawSelectedHeaders(view)
    outlineSelection(view)
  }
  const formulaRanges = bookView.bus.trigger('getFormulaRangesOnSheet', model.id)
  if (formulaRanges) drawFormulaRanges(view, formulaRanges)
  for (const layer of sheetLayers) {
    if (layer.drawOverlay) drawInPanes(view, overlayCanvas, (pane, context) => layer.drawOverlay?.(view, pane, context))
    // Called even for a layer without `drawOverlay`. It runs after this layer's own panes but
    // before the next higher layer draws.
    layer.finishOverlay?.(view)
  }
}

function outlineSelection(view: SheetGridView): void {
  const { Selection, ActiveCellMark, SingleRangeMark, DragOutline } = OutlinePart
  const { selection } = view.model
  const { selectionColor } = viewSettings()
  selection.ranges.forEach((range, index) => {
    // With several ranges, only the one at `activeIndex` leaves its active cell untinted, and none
    // gets a fill handle.
    let parts: number = Selection
    // Fingers have round handles instead of the fill handle.
    if (selection.isSingleRange()) parts |= ActiveCellMark | (platform.screen.isTouch ? 0 : SingleRangeMark)
    else if (index === selection.activeIndex) parts |= ActiveCellMark
    const event = view.selectionDrag?.event
    // Replaces the flags instead of adding to them, so the last range loses its tint and handle
    // during a drag. With Ctrl it keeps a frame in the selection colour, otherwise the frame is
    // grey.
    if (event && index === selection.ranges.length - 1) parts = event.ctrlKey ? ActiveCellMark : DragOutline
    outlineRange(view, cutToLayout(view, range), parts, selectionColor)
  })
  view.bookView.bus.trigger('drawMobileSelection', view.overlayCanvas, selectionColor)
}

/** Shortens whole rows and columns so that they end with the part of the sheet that is laid out. */
function cutToLayout({ columnCount, rowCount }: SheetGridView, range: CellRectangle): CellRectangle {
  const { RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  // With a `rowCount` of 50, a whole column ends at row index 49. The start of the range stays as
  // it is.
  const type = range.getType()
  return new CellRectangle(
    range.c1,
    range.r1,
    type === RangeRow || type === RangeMax ? columnCount - 1 : range.c2,
    type === RangeCol || type === RangeMax ? rowCount - 1 : range.r2,
  )
}

/** Draws outlines around the ranges of an edited formula. Equal ranges have the same colour. */
export function drawFormulaRanges(view: SheetGridView, ranges: readonly FormulaRange[]): void {
  const { Selection, ResizeHandles } = OutlinePart
  const indexes = new Map<string, number>()
  let next = 0
  for (const { range, hasFirstColor, colorIndex, isFixed } of ranges) {
    // Without the dollar signs, `$A$1` and `A1` give the same key and so share a colour.
    const key = range.normalise().toA1().replaceAll('$', '')
    // `next` only advances for a range with neither a preset nor a remembered index: A1, B2, A1
    // get 0, 1, 0.
    const index = hasFirstColor ? 0 : (colorIndex ?? indexes.get(key) ?? next++)
    indexes.set(key, index)
    // Colours repeat from the first once the indexes exceed the palette.
    const color = formulaRangeColors[index % formulaRangeColors.length]!
    outlineRange(view, range, isFixed ? Selection : Selection | ResizeHandles, color)
  }
}

function drawLockedRanges(view: SheetGridView, areOwn: boolean): void {
  // If the event returns nothing, no range is outlined.
  const ranges = view.bookView.bus.trigger('getLockedRanges', view.model.id, areOwn) ?? []
  for (const range of ranges)
    outlineRange(view, range, OutlinePart.Dashed, areOwn ? lockedByMeColor : lockedByOthersColor)
}
