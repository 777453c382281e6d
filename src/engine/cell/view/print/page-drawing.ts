/** Draws one page of a sheet on any renderer. */
import { CellRectangle } from '../../model/cell-rectangle'
import { drawCells } from '../sheet-painting/sheet-painter'
import { SheetLayerLevel, sheetLayers } from '../sheet-painting/sheet-layer'
import { columnHeaderText } from '../sheet/sheet-metrics'
import { CellTextLayout } from '../text/cell-text-layout'
import { drawText } from '../text/text-painter'
import { pixelsPerMillimetre } from './page-context'
import type { LineRange } from './page-lines'
import { headingSizes, type PrintPage } from './print-layout'
import type { PaperSheet } from './print-measure'

/** Rows or columns on a page, and their position from `start` to `end` in pixels. */
interface PlacedLines {
  readonly span: LineRange
  /** Number of pixels that are left out at the beginning of the first line. */
  readonly skipped: number
  /**
   * Pixels of the context, counted from the corner of the paper before the page's scale is
   * applied. The area from `start` to `end` is also what drawArea clips to.
   */
  readonly start: number
  readonly end: number
}

/**
 * Draws the cells of a page with titles, headings and drawings. The context must already have the paper and scale of
 * the page.
 */
export function drawPageCells(printedSheet: PaperSheet, page: PrintPage): void {
  const { context, model } = printedSheet
  const columns = placedLines(printedSheet, page, false)
  const rows = placedLines(printedSheet, page, true)
  // The flag belongs to the context, which outlives this call, so it is reset even if drawing
  // throws. Otherwise whatever is drawn next with this context would turn black too.
  context.isBlackAndWhite = model.pageOptions.pageSetup.blackAndWhite ?? false
  try {
    // With titles in both directions this makes four areas: the corner, the title rows, the title
    // columns and the page's own cells.
    for (const down of rows) for (const across of columns) drawArea(printedSheet, across, down)
    if (model.pageOptions.headings) drawHeadings(printedSheet, columns, rows)
  } finally {
    context.isBlackAndWhite = false
  }
}

/** Returns the position of the repeated titles, if there are any, and that of the page's own rows or columns. */
function placedLines(printedSheet: PaperSheet, page: PrintPage, areRows: boolean): readonly PlacedLines[] {
  const { clip, cellOrigin, scale } = page
  // The context multiplies by the scale, so lengths on paper are divided by it first. At scale
  // 0.5, 10 mm become about 75.6 pixels, which are shrunk to 10 mm again.
  const pixels = pixelsPerMillimetre / scale
  const titles = areRows ? page.titleRows : page.titleColumns
  const { first, last, skipped, size } = areRows ? page.rows : page.columns
  const start = (areRows ? cellOrigin.y : cellOrigin.x) * pixels
  const pageLines = { span: { first, last }, skipped, start, end: start + size }
  printedSheet.cover(page.range)
  // Titles fill the space between the edge of the page's clip and the first own line, so they end
  // exactly where `pageLines` starts.
  return titles
    ? [{ span: titles, skipped: 0, start: (areRows ? clip.y : clip.x) * pixels, end: start }, pageLines]
    : [pageLines]
}

function drawArea(printedSheet: PaperSheet, columns: PlacedLines, rows: PlacedLines): void {
  const { view, context, model } = printedSheet
  const range = new CellRectangle(columns.span.first, rows.span.first, columns.span.last, rows.span.last)
  // Subtracting the offset from a position in the sheet gives the position on the page. With a
  // column at 640, `start` 72 and `skipped` 100, the offset is 668. The column then begins at -28,
  // and the clip hides its first 100 pixels.
  const offsetX = view.columnLeft(range.c1) + columns.skipped - columns.start
  const offsetY = view.rowTop(range.r1) + rows.skipped - rows.start
  const clip = { left: columns.start, top: rows.start, right: columns.end, bottom: rows.end }
  // A page whose lines are all hidden has size 0, so nothing may be left to draw.
  if (clip.right <= clip.left || clip.bottom <= clip.top) return
  const { gridLines = false } = model.pageOptions
  drawCells(view, context, range, offsetX, offsetY, {
    clip,
    gridLines,
    tableMarks: false,
    colors: !context.isBlackAndWhite,
  })
  const pane = { range, offsetX, offsetY, clip, hasFrozenColumns: false, hasFrozenRows: false }
  for (const layer of sheetLayers) {
    // Layers of the Marks level, such as the page break lines, belong to the grid on the screen
    // and not on paper.
    if (layer.level === SheetLayerLevel.Marks || !layer.draw) continue
    context.clip(
      view.toCanvasX(clip.left, clip.right - clip.left),
      clip.top,
      clip.right - clip.left,
      clip.bottom - clip.top,
    )
    layer.draw(view, pane, context)
    context.restore()
  }
}

const headingLine = 0x808080

function drawHeadings(printedSheet: PaperSheet, columns: readonly PlacedLines[], rows: readonly PlacedLines[]): void {
  const { view } = printedSheet
  const { width, height } = headingSizes(printedSheet)
  // The first entry is the titles if there are any, so the headings are placed outside them.
  const [left, top] = [columns[0]!.start - width, rows[0]!.start - height]
  for (const [areRows, parts] of [
    [false, columns],
    [true, rows],
  ] as const) {
    const records = areRows ? view.rowRecords : view.columnRecords
    for (const { span, skipped, start, end } of parts) {
      const origin = records.offset(span.first) + skipped - start
      for (let line = records.nextShown(span.first); line <= span.last; line = records.nextShown(line + 1)) {
        // A line that continues on other pages gets a heading only for the part shown here. For a
        // row of 1500 pixels with 900 skipped and `start` 40, the limits are 40 and 640, not -860
        // and 640.
        const from = Math.max(start, records.offset(line) - origin)
        const to = Math.min(end, records.offset(line + 1) - origin)
        if (areRows) drawHeading(printedSheet, String(line + 1), left, from, width, to - from)
        else drawHeading(printedSheet, columnHeaderText(line), from, top, to - from, height)
      }
    }
  }
}

function drawHeading(
  { view, context }: PaperSheet,
  text: string,
  left: number,
  top: number,
  width: number,
  height: number,
): void {
  if (width <= 0 || height <= 0) return
  const x = view.toCanvasX(left, width)
  context.setFillColor(headingLine)
  context.fillRect(x, top + height - 1, width, 1)
  // The separator is on the side where the next column follows, which is the left one in a
  // right-to-left sheet.
  context.fillRect(x + (view.isRightToLeft ? 0 : width - 1), top, 1, height)
  const layout = new CellTextLayout(context)
  const metrics = layout.measureText(text, { align: 'center' })
  layout.clip = { left: x, top, right: x + width, bottom: top + height }
  drawText(layout, x, top + (height - metrics.height) / 2, width)
}
