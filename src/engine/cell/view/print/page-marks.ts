/** Shows on the grid where pages end. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { PageBreakList } from '../../model/page/page-break-list'
import type { CellPosition } from '../../model/sheet-selection'
import { SheetViewKind } from '../../model/sheet-view-record'
import { outlineInPane, OutlinePart } from '../sheet-painting/range-outlines'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../sheet-painting/sheet-layer'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import { fittedCounts, layOutPages } from './print-layout'
import { PaperSheet } from './print-measure'
import { printLimit } from './print-pages'
import { printAreaOf } from './print-ranges'

const previewColor = 0x0000d0
const normalColor = 0

/** Sheets whose page breaks are shown, because the user has used a command about pages. */
const shown = new WeakSet<SheetGridView>()
/** The workbook state and the last cell for which the page layout of each view was calculated. */
const states = new WeakMap<
  SheetGridView,
  { readonly state: object | undefined; readonly marks: unknown; readonly until: CellPosition }
>()

function isPageBreakPreview({ model }: SheetGridView): boolean {
  return model.view.view === SheetViewKind.pageBreakPreview
}

/**
 * Shows the sheet's page breaks from now on and has them calculated again. Called after commands about pages, because
 * the history doesn't record them in read-only mode.
 */
export function showPageMarks(view: SheetGridView): void {
  shown.add(view)
  view.pageLayout = undefined
}

/**
 * Smallest number of rows and columns below and beside the visible cells whose pages are calculated in advance, for
 * scrolling.
 */
const furtherLines = 100

/** Calculates the pages again if the workbook has changed or the sheet was scrolled past the known ones. */
function refreshPages(view: SheetGridView): void {
  const { model, visibleCellRange } = view
  const { r2, c2 } = visibleCellRange
  const state = model.workbook.history.currentState
  const known = states.get(view)
  const isKnown = view.pageLayout && known?.state === state && known?.marks === view.pageLayout
  if (isKnown && r2 <= known.until.row && c2 <= known.until.column) return
  const until = { row: 2 * r2 + furtherLines, column: 2 * c2 + furtherLines }
  const { pages, printRanges } = layOutPages(new PaperSheet(model), { limit: printLimit, until })
  view.pageLayout = { pages: pages.map(({ range }) => range), printRanges: printRanges.map(({ range }) => range) }
  states.set(view, { state, marks: view.pageLayout, until })
}

registerSheetLayer({
  level: SheetLayerLevel.Marks,
  moveLines(view) {
    view.pageLayout = undefined
  },
  drawOverlay(view, pane, overlay) {
    const isPreview = isPageBreakPreview(view)
    if (!isPreview && (!shown.has(view) || isFitted(view))) return
    refreshPages(view)
    if (isPreview) drawPageBreakPreview(view, pane, overlay)
    else drawPageBreaks(view, pane, overlay)
  },
})

/**
 * Whether the sheet is fitted to a number of pages in both directions. Its page breaks are then only shown in the page
 * break preview.
 */
function isFitted({ model }: SheetGridView): boolean {
  const { width, height } = fittedCounts(model)
  return width > 0 && height > 0
}

function drawPageBreaks(view: SheetGridView, pane: SheetPane, overlay: DrawingContext): void {
  for (const page of view.pageLayout?.pages ?? []) {
    if (pane.range.intersects(page)) outlineInPane(view, pane, overlay, page, OutlinePart.Dashed, normalColor)
  }
}

function drawPageBreakPreview(view: SheetGridView, pane: SheetPane, overlay: DrawingContext): void {
  const { pages = [], printRanges = [] } = view.pageLayout ?? {}
  const { Dashed, PrintRange } = OutlinePart
  for (const [ranges, parts] of [
    [pages, Dashed | PrintRange],
    [printRanges, PrintRange],
  ] as const) {
    for (const range of ranges) {
      if (pane.range.intersects(range)) outlineInPane(view, pane, overlay, range, parts, previewColor)
    }
  }
  const { rowBreaks, columnBreaks } = view.model
  const { width, height } = fittedCounts(view.model)
  if (width === 0) drawManualBreaks(view, pane, overlay, columnBreaks, false)
  if (height === 0) drawManualBreaks(view, pane, overlay, rowBreaks, true)
}

const breakWidth = 3

/** Draws the manual breaks. If there is a print area, only breaks that span one of its ranges are drawn. */
function drawManualBreaks(
  view: SheetGridView,
  pane: SheetPane,
  overlay: DrawingContext,
  { all }: PageBreakList,
  areRows: boolean,
): void {
  const { printRanges = [] } = view.pageLayout ?? {}
  const hasArea = printAreaOf(view.model).length > 0
  for (const { id = 0, min, max } of all) {
    const covered = hasArea
      ? printRanges.filter(({ r1, c1, r2, c2 }) => {
          const [first, last] = areRows ? [c1, c2] : [r1, r2]
          return min !== undefined && max !== undefined && min <= first && max >= last
        })
      : printRanges.slice(-1)
    for (const clip of covered) drawBreakLine(view, pane, overlay, { line: id, areRows, clip, width: breakWidth })
  }
}

interface BreakLine {
  readonly line: number
  readonly areRows: boolean
  /** Cells to which the line is limited. */
  readonly clip: CellRectangle
  /** Thickness of the line, in layout pixels. */
  readonly width: number
}

/** Draws the part of a break that is inside the pane, in front of a row or column. */
function drawBreakLine(
  view: SheetGridView,
  { range, offsetX, offsetY }: SheetPane,
  overlay: DrawingContext,
  { line, areRows, clip, width }: BreakLine,
): void {
  const part = range.intersection(clip)
  if (!part || (areRows ? line < part.r1 || line > part.r2 : line < part.c1 || line > part.c2)) return
  const thickness = overlay.lineWidth(width)
  overlay.setFillColor(previewColor)
  const [left, right] = [view.columnLeft(part.c1) - offsetX, view.columnLeft(part.c2 + 1) - offsetX]
  const [top, bottom] = [view.rowTop(part.r1) - offsetY, view.rowTop(part.r2 + 1) - offsetY]
  const half = Math.floor(thickness / 2)
  if (areRows) {
    overlay.fillRect(view.toCanvasX(left, right - left), view.rowTop(line) - offsetY - half, right - left, thickness)
  } else {
    const x = view.columnLeft(line) - offsetX - half
    overlay.fillRect(view.toCanvasX(x, thickness), top, thickness, bottom - top)
  }
}
