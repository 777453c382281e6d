/** Draws a whole sheet on its canvas, or a range of cells on any context. */
import { isNativeEditor } from '../../../common/base/native-host'
import type { CellRectangle } from '../../model/cell-rectangle'
import { recalcPendingRanges } from '../sheet/automatic-row-heights'
import { expandOverMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { changeZoom } from '../sheet/sheet-updates'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import { drawOutline } from '../outline/outline-painter'
import { drawBackgrounds, drawGridLines } from './cell-backgrounds'
import { drawBorders } from './cell-borders'
import { drawTexts, findOverflow } from './cell-texts'
import { drawConditionMarks } from './format-marks'
import { drawColumnHeaders, drawCorner, drawFrozenLines, drawRowHeaders } from './header-painter'
import { drawInPanes } from './pane-elements'
import { redrawSelectionMarks } from './selection-marks'
import { sheetLayers, type SheetPane } from './sheet-layer'
import { buttonCells, drawnButtonArea, drawTableMarks, filterButtons } from './table-marks'

/**
 * Draws the whole view of a sheet. Draws nothing in a print preview, in a native host, and while changes of other users
 * are applied.
 */
export function drawSheet(view: SheetGridView): void {
  const { cellCanvas, bookView, model } = view
  // The native host records drawing in its own way.
  if (model.workbook.isApplyingCoEditChanges || isNativeEditor() || bookView.isPrintPreview) return
  if (!cellCanvas.renderer) return
  if (view.needsZoomUpdate) changeZoom(view, true)
  bookView.bus.trigger('updateEyedropper')
  recalcPendingRanges(view)
  bookView.bus.trigger('checkLastWork')
  cellCanvas.clear()
  drawCorner(view)
  drawColumnHeaders(view)
  drawRowHeaders(view)
  const panes = view.panes()
  for (const pane of panes) if (!pane.hasFrozenColumns && !pane.hasFrozenRows) drawPane(view, pane)
  drawFrozenAreas(view)
  drawFrozenLines(view)
  drawOutline(view)
  expandOverMerges(view, undefined, true)
  view.commentLayer?.draw()
  for (const layer of sheetLayers) {
    if (layer.draw) drawInPanes(view, cellCanvas, (pane, context) => layer.draw?.(view, pane, context))
  }
  if (!bookView.isStarting) redrawSelectionMarks(view)
}

/** Draws the panes with frozen rows or columns above the one that scrolls. */
function drawFrozenAreas(view: SheetGridView, { onlyHeaders = false } = {}): void {
  const { frozenColumns, frozenRows } = view
  if (frozenRows > 0) drawRowHeaders(view, 0, frozenRows - 1)
  if (frozenColumns > 0) drawColumnHeaders(view, 0, frozenColumns - 1)
  if (onlyHeaders) return
  for (const pane of view.panes()) if (pane.hasFrozenColumns || pane.hasFrozenRows) drawPane(view, pane)
}

function drawPane(view: SheetGridView, pane: SheetPane): void {
  drawCells(view, view.cellCanvas, pane.range, pane.offsetX, pane.offsetY, { clip: pane.clip })
}

interface CellPaintingOptions {
  /** Area to draw in, measured like the positions of columns. If missing, the whole range is drawn. */
  readonly clip?: Readonly<PixelArea>
  /** Whether grid lines are drawn. If missing, the setting of the sheet decides. */
  readonly gridLines?: boolean
  /** Whether filter buttons and the corners of tables are drawn. If missing, they are only drawn on the screen. */
  readonly tableMarks?: boolean
  /** Whether fills, data bars and icons are drawn. True if missing. */
  readonly colors?: boolean
}

/**
 * Draws a range of cells on the screen or for printing. The offsets are subtracted from the positions of its columns
 * and rows.
 */
export function drawCells(
  view: SheetGridView,
  context: DrawingContext,
  range: CellRectangle,
  offsetX: number,
  offsetY: number,
  options: CellPaintingOptions = {},
): void {
  const clip = options.clip ?? {
    left: view.columnLeft(range.c1) - offsetX,
    top: view.rowTop(range.r1) - offsetY,
    right: view.columnLeft(range.c2 + 1) - offsetX,
    bottom: view.rowTop(range.r2 + 1) - offsetY,
  }
  const area = view.gridArea.fill(context, range, offsetX, offsetY, clip)
  if (area.columns.length === 0 || area.rows.length === 0) return
  findOverflow(area)
  context.clip(area.canvasX(clip.left, clip.right), clip.top, clip.right - clip.left, clip.bottom - clip.top)
  const { colors = true } = options
  if (colors) drawBackgrounds(area)
  drawGridLines(area, options.gridLines)
  if (colors) drawConditionMarks(area)
  const buttons = (options.tableMarks ?? context === view.cellCanvas) ? filterButtons(view, range) : undefined
  area.buttons = buttons ? buttonCells(view, range).map(cell => drawnButtonArea(area, cell)) : []
  context.collectLetters(() => drawTexts(area))
  if (buttons) drawTableMarks(area, range, buttons)
  drawBorders(area)
  context.restore()
}
