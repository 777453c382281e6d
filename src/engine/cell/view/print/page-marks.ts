/** Where pages end, on the grid. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { PageBreakList } from '../../model/page/page-break-list'
import { SheetViewKind } from '../../model/sheet-view-record'
import { outlineInPane, OutlinePart } from '../sheet-drawing/range-outlines'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../sheet-drawing/sheet-layer'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import { fittedCounts, layOutPages } from './print-layout'
import { PaperSheet } from './print-measure'
import { printLimit } from './print-pages'
import { printAreaOf } from './print-ranges'

const previewColor = 0x0000d0
const normalColor = 0

/** Sheets whose pages the user has asked for: they show from then on. */
const shown = new WeakSet<SheetGridView>()
/** The state of the workbook for which the pages of a view were laid out. */
const states = new WeakMap<SheetGridView, { readonly state: object | undefined; readonly marks: unknown }>()

function isPageBreakPreview({ model }: SheetGridView): boolean {
  return model.view.view === SheetViewKind.pageBreakPreview
}

/** After a command about pages, which are laid out again: the history knows nothing of what a reader chooses. */
export function showPageMarks(view: SheetGridView): void {
  shown.add(view)
  view.pageLayout = undefined
}

/** Lays the pages out again when something has changed since they were shown. */
function refreshPages(view: SheetGridView): void {
  const state = view.model.workbook.history.currentState
  if (view.pageLayout && states.get(view)?.state === state && states.get(view)?.marks === view.pageLayout) return
  const { pages, printRanges } = layOutPages(new PaperSheet(view.model), { limit: printLimit })
  view.pageLayout = { pages: pages.map(({ range }) => range), printRanges: printRanges.map(({ range }) => range) }
  states.set(view, { state, marks: view.pageLayout })
}

registerSheetLayer({
  level: SheetLayerLevel.Marks,
  moveLines(view) {
    view.pageLayout = undefined
  },
  drawOverlay(view, pane, overlay) {
    const isPreview = isPageBreakPreview(view)
    if (!isPreview && !shown.has(view)) return
    refreshPages(view)
    if (isPreview) drawPageBreakPreview(view, pane, overlay)
    else drawPageBreaks(view, pane, overlay)
  },
})

function drawPageBreaks(view: SheetGridView, pane: SheetPane, overlay: DrawingContext): void {
  const { width, height } = fittedCounts(view.model)
  if (width > 0 && height > 0) return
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

/** With a print area, only breaks whose extent covers a range of it. */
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
  /** The line ends with these cells. */
  readonly clip: CellRectangle
  /** In layout pixels. */
  readonly width: number
}

/** A line in front of a row or column, as far as it lies in the pane. */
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
