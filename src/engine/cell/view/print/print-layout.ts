/** Divides a sheet into printed pages. */
import { CellRectangle } from '../../model/cell-rectangle'
import type { PageBreakList } from '../../model/page/page-break-list'
import type { PageOptions } from '../../model/page/page-options'
import { PageOrder, PageOrientation } from '../../model/page/page-setup'
import { getPrintTitles } from '../../model/page/print-titles'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { pixelsPerMillimetre } from './page-context'
import { fittedScale, largestScale, type LineRange, type PageLines, pagesAlong, smallestScale } from './page-lines'
import type { PaperSheet } from './print-measure'
import { printRangesOf } from './print-ranges'

/**
 * A rectangle on a page, in millimetres from the upper left corner of the paper. In a right-to-left sheet, x is
 * measured from the right.
 */
export interface PageBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface PrintPage {
  /** Index of the sheet in the workbook. */
  readonly sheetIndex: number
  readonly range: CellRectangle
  readonly rows: PageLines
  readonly columns: PageLines
  /** Rows that are repeated above the cells of the page. */
  readonly titleRows: LineRange | undefined
  /** Columns that are repeated in front of the cells of the page. */
  readonly titleColumns: LineRange | undefined
  /** Scale of the page as a factor, where 1 is the natural size. */
  readonly scale: number
  /** Size of the paper in millimetres, already turned for landscape pages. */
  readonly paper: { readonly width: number; readonly height: number }
  /** The area of all cells on the page, including repeated titles. */
  readonly clip: PageBox
  /** Position of the first cell after the titles, in millimetres like `clip`. */
  readonly cellOrigin: { readonly x: number; readonly y: number }
}

/** A printed range and the indexes of its first and last page among those of the sheet. */
export interface PrintRange {
  readonly range: CellRectangle
  readonly firstPage: number
  readonly lastPage: number
}

interface SheetPages {
  readonly pages: readonly PrintPage[]
  readonly printRanges: readonly PrintRange[]
}

/** Returns the numbers of pages that the sheet is fitted to. 0 means as many as necessary. */
export function fittedCounts({ properties, pageOptions }: Worksheet): {
  readonly width: number
  readonly height: number
} {
  const { fitToWidth = 1, fitToHeight = 1 } = pageOptions.pageSetup
  const isFitted = properties.pageSetUpPr.fitToPage === true
  return { width: isFitted ? Math.max(0, fitToWidth) : 0, height: isFitted ? Math.max(0, fitToHeight) : 0 }
}

// Paper

interface PaperRoom {
  readonly width: number
  readonly height: number
  readonly left: number
  readonly top: number
  readonly roomWidth: number
  readonly roomHeight: number
}

const smallestPaper = 20
/** Smallest part of the paper that margins leave free. */
const smallestRoom = 0.1

/**
 * Returns the size of the paper and of the area inside its margins, in millimetres. Missing or invalid paper sizes are
 * replaced by those of A4, and margins that are too large are reduced.
 */
export function paperRoom({ pageMargins, pageSetup }: Readonly<PageOptions>): PaperRoom {
  const sizeOf = (size: number | undefined, usual: number): number =>
    size !== undefined && size > 0 && Number.isFinite(size) ? Math.max(size, smallestPaper) : usual
  const [short, long] = [sizeOf(pageSetup.width, 210), sizeOf(pageSetup.height, 297)]
  const isTurned = pageSetup.orientation === PageOrientation.landscape
  const [width, height] = isTurned ? [long, short] : [short, long]
  const inside = (size: number, before = 0, behind = 0): [start: number, room: number] => {
    const [first, second] = [Math.max(0, before), Math.max(0, behind)]
    const room = Math.max(size - first - second, size * smallestRoom)
    return [Math.min(first, size - room), room]
  }
  const [left, roomWidth] = inside(width, pageMargins.left, pageMargins.right)
  const [top, roomHeight] = inside(height, pageMargins.top, pageMargins.bottom)
  return { width, height, left, top, roomWidth, roomHeight }
}

// Headings

/**
 * Returns the sizes of the printed row and column headings, in pixels before scaling. They are 0 if headings aren't
 * printed.
 */
export function headingSizes({ view, model }: PaperSheet): { readonly width: number; readonly height: number } {
  if (!model.pageOptions.headings) return { width: 0, height: 0 }
  const digits = Math.max(String(model.cellRowCount).length, 3)
  const width = digits * model.workbook.maxDigitWidth + 2 * view.bookView.cellPadding
  return { width, height: view.textMeasurer.measureText('A').height + 2 }
}

// Pages

export interface LayoutOptions {
  /** Ranges to print instead of the print area. */
  readonly ranges?: readonly CellRectangle[] | undefined
  /** Largest number of pages to lay out. */
  readonly limit?: number
  /** Pages that begin below this cell or to the right of it are left out. */
  readonly until?: CellPosition
}

export function layOutPages(
  printedSheet: PaperSheet,
  { ranges = printRangesOf(printedSheet), limit = Infinity, until }: LayoutOptions = {},
): SheetPages {
  const percent = scaleOf(printedSheet, ranges)
  const pages: PrintPage[] = []
  const printRanges: PrintRange[] = []
  for (const range of ranges) {
    if (pages.length >= limit) break
    const firstPage = pages.length
    const rest = limit - firstPage
    const rows = pagesOf(printedSheet, range, true, percent, { limit: rest, until: until?.row })
    const columns = pagesOf(printedSheet, range, false, percent, { limit: rest, until: until?.column })
    const isOverFirst = printedSheet.model.pageOptions.pageSetup.pageOrder === PageOrder.overThenDown
    const [outer, inner] = isOverFirst ? [rows, columns] : [columns, rows]
    for (const one of outer) {
      for (const other of inner) {
        if (pages.length < limit)
          pages.push(
            isOverFirst ? pageOf(printedSheet, one, other, percent) : pageOf(printedSheet, other, one, percent),
          )
      }
      if (pages.length >= limit) break
    }
    printRanges.push({ range, firstPage, lastPage: pages.length - 1 })
  }
  return { pages, printRanges }
}

/**
 * Returns the scale in per cent: that of the sheet's options, or the largest at which the sheet fits on the wanted
 * number of pages.
 */
export function scaleOf(
  printedSheet: PaperSheet,
  ranges: readonly CellRectangle[],
  pageCounts = fittedCounts(printedSheet.model),
): number {
  const { width, height } = pageCounts
  if (width === 0 && height === 0) {
    const { scale: percent = 100 } = printedSheet.model.pageOptions.pageSetup
    return percent > 0 ? Math.max(smallestScale, Math.min(Math.round(percent), largestScale)) : 100
  }
  const fits = (percent: number, range: CellRectangle, areRows: boolean, count: number): boolean =>
    count === 0 || pagesOf(printedSheet, range, areRows, percent, { limit: count + 1 }, pageCounts).length <= count
  return fittedScale(percent =>
    ranges.every(range => fits(percent, range, false, width) && fits(percent, range, true, height)),
  )
}

function pagesOf(
  printedSheet: PaperSheet,
  range: CellRectangle,
  areRows: boolean,
  percent: number,
  { limit, until = Infinity }: { readonly limit: number; readonly until?: number | undefined },
  pageCounts = fittedCounts(printedSheet.model),
): readonly PageLines[] {
  const { model } = printedSheet
  const { roomWidth, roomHeight } = paperRoom(model.pageOptions)
  const headings = headingSizes(printedSheet)
  const pixels = (pixelsPerMillimetre * 100) / percent
  const { r1, c1, r2, c2 } = range
  const lines = {
    offset: (line: number) => printedSheet.offset(areRows, line),
    lineAt: (offset: number, last: number) => printedSheet.lineAt(areRows, offset, last),
  }
  const isFitted = (areRows ? pageCounts.height : pageCounts.width) > 0
  return pagesAlong(lines, areRows ? { first: r1, last: r2 } : { first: c1, last: c2 }, {
    room: areRows ? roomHeight * pixels - headings.height : roomWidth * pixels - headings.width,
    titles: titleLines(model, areRows),
    breaks: isFitted ? [] : breaksFor(areRows ? model.rowBreaks : model.columnBreaks, areRows ? [c1, c2] : [r1, r2]),
    limit,
    until,
  })
}

/** Returns the page breaks that span the whole range. */
function breaksFor({ all }: PageBreakList, [first, last]: readonly [number, number]): readonly number[] {
  return all.flatMap(({ id = 0, min = 0, max = Infinity }) => (min <= first && (max >= last || max === 0) ? id : []))
}

function titleLines(sheet: Worksheet, areRows: boolean): LineRange | undefined {
  const { rows, columns } = getPrintTitles(sheet)
  const range = CellRectangle.fromA1((areRows ? rows : columns) ?? '')
  return range && (areRows ? { first: range.r1, last: range.r2 } : { first: range.c1, last: range.c2 })
}

function pageOf(printedSheet: PaperSheet, rows: PageLines, columns: PageLines, percent: number): PrintPage {
  const { model } = printedSheet
  const { pageOptions } = model
  const { width, height, left, top, roomWidth, roomHeight } = paperRoom(pageOptions)
  const scale = percent / 100
  const titleRows = rows.hasTitles ? titleLines(model, true) : undefined
  const titleColumns = columns.hasTitles ? titleLines(model, false) : undefined
  const sizeOf = (areRows: boolean, titles: LineRange | undefined): number =>
    titles ? printedSheet.offset(areRows, titles.last + 1) - printedSheet.offset(areRows, titles.first) : 0
  const headings = headingSizes(printedSheet)
  const length = (pixels: number): number => (pixels * scale) / pixelsPerMillimetre
  const [titleWidth, titleHeight] = [length(sizeOf(false, titleColumns)), length(sizeOf(true, titleRows))]
  const [headingWidth, headingHeight] = [length(headings.width), length(headings.height)]
  const [cellsWidth, cellsHeight] = [titleWidth + length(columns.size), titleHeight + length(rows.size)]
  const middle = (isCentred: boolean | undefined, room: number, used: number): number =>
    isCentred ? Math.max(0, (room - used) / 2) : 0
  const start = model.view.rightToLeft ? width - left - roomWidth : left
  const x = start + headingWidth + middle(pageOptions.horizontalCentered, roomWidth, cellsWidth + headingWidth)
  const y = top + headingHeight + middle(pageOptions.verticalCentered, roomHeight, cellsHeight + headingHeight)
  return {
    sheetIndex: model.index,
    range: new CellRectangle(columns.first, rows.first, columns.last, rows.last),
    rows,
    columns,
    titleRows,
    titleColumns,
    scale,
    paper: { width, height },
    clip: { x, y, width: cellsWidth, height: cellsHeight },
    cellOrigin: { x: x + titleWidth, y: y + titleHeight },
  }
}
