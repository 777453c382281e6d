/** Lays out and draws the printed pages of a workbook. */
import { BoundsCollector } from '../../../common/graphics/bounds-collector'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { platform } from '../../../common/base/platform'
import type { Workbook } from '../../model/workbook'
import { drawPageCells } from './page-drawing'
import { drawPageHeaderFooter } from './page-header-footer'
import { layOutPages, paperRoom, type PrintPage } from './print-layout'
import { PaperSheet } from './print-measure'
import { endWithContents } from './print-ranges'

type PrintKind = 'activeSheets' | 'workbook' | 'selection'

export interface PrintOptions {
  readonly kind?: PrintKind
  /** Indexes of the printed sheets. If missing, `kind` decides: all sheets of the workbook or only the active one. */
  readonly sheetIndexes?: readonly number[]
  readonly firstPageOnly?: boolean
}

/** Largest number of pages that are printed at once. */
export const printLimit = 1500

/** A page and its position in the sheet, on which its header and footer depend. */
export interface PlacedPage extends PrintPage {
  /** Index among the pages of its sheet, from 0. */
  readonly sheetPageIndex: number
}

/** The printed pages of a workbook, as it was when they were laid out. */
export interface PrintPages {
  readonly pages: readonly PlacedPage[]
  /** Whether the page limit was reached, so that further pages may be missing. */
  readonly isCut: boolean
  /** The laid-out sheets, by their index in the workbook. */
  readonly printedSheets: ReadonlyMap<number, PaperSheet>
  /** Title of the document, which headers can show. */
  readonly title: string
  /** Paper size in millimetres of the empty page that is used if there is nothing to print. */
  readonly emptyPaper: PrintPage['paper']
}

/**
 * Lays out the printed pages. Blank ones are left out, for example those between the end of a short list and a note
 * beside a long one, but each sheet has at least one page.
 */
export function calcPrintPages(
  workbook: Workbook,
  { kind = 'activeSheets', sheetIndexes, firstPageOnly = false }: PrintOptions = {},
  title = '',
): PrintPages {
  const usual = kind === 'workbook' ? workbook.sheets.map(({ index }) => index) : [workbook.activeSheetIndex]
  const chosen = sheetIndexes ?? usual
  const sheets = chosen.slice(0, firstPageOnly || kind === 'selection' ? 1 : undefined)
  const pages: PlacedPage[] = []
  let isCut = false
  const printedSheets = new Map<number, PaperSheet>()
  for (const index of sheets) {
    const sheet = workbook.sheets[index]
    const limit = printLimit - pages.length
    if (!sheet || limit <= 0) continue
    const printedSheet = printedSheets.get(index) ?? new PaperSheet(sheet)
    printedSheets.set(index, printedSheet)
    const ranges = kind === 'selection' ? endWithContents(printedSheet, sheet.selection.ranges) : undefined
    const { pages: all } = layOutPages(printedSheet, { ranges, limit })
    isCut ||= all.length >= limit
    const filled = all.filter(page => !isBlank(printedSheet, page))
    const sheetPages = filled.length > 0 ? filled : all.slice(0, 1)
    const wanted = firstPageOnly ? sheetPages.slice(0, 1) : sheetPages
    pages.push(...wanted.map((page, sheetPageIndex) => ({ ...page, sheetPageIndex })))
  }
  return {
    pages,
    isCut: isCut && !firstPageOnly,
    printedSheets,
    title,
    emptyPaper: paperRoom((workbook.activeSheet ?? workbook.sheets[0]!).pageOptions),
  }
}

/** Resolution at which pages are searched for something to print, in dots per millimetre. */
const searchedDots = 10

/**
 * Whether nothing can be seen on a page, apart from header, footer and repeated titles. A page with a filled cell is
 * never blank.
 */
function isBlank(printedSheet: PaperSheet, page: PrintPage): boolean {
  const { context, model } = printedSheet
  if (model.hasContents(page.range)) return false
  const { width, height } = page.paper
  const size = { width: width * searchedDots, height: height * searchedDots, widthMm: width, heightMm: height }
  const collector = new BoundsCollector(size)
  context.setPaper(collector, page.paper, page.scale, searchedDots)
  context.skipsWhite = true
  try {
    drawPageCells(printedSheet, { ...page, titleRows: undefined, titleColumns: undefined })
  } finally {
    context.skipsWhite = false
  }
  return !collector.bounds
}

/**
 * Draws a page, or nothing if there is no page with this index. `dotsPerMillimetre` is the resolution of a renderer
 * that draws whole dots.
 */
export function drawPage(print: PrintPages, index: number, renderer: RendererBase, dotsPerMillimetre?: number): void {
  const page = print.pages[index]
  const printedSheet = page && print.printedSheets.get(page.sheetIndex)
  if (!page || !printedSheet) return
  const { context, model } = printedSheet
  context.setPaper(renderer, page.paper, page.scale, dotsPerMillimetre)
  drawPageCells(printedSheet, page)
  context.setPaper(renderer, page.paper, 1, dotsPerMillimetre)
  const { sheetPageIndex } = page
  const facts = { pageIndex: index, sheetPageIndex, pageCount: print.pages.length, sheet: model, title: print.title }
  drawPageHeaderFooter(context, page, facts)
}

const white = [255, 255, 255, 255] as const

/**
 * Draws a page on a new canvas. Returns undefined if there is no page with this index, or if the browser can't draw on
 * the canvas.
 */
export function drawPagePicture(
  print: PrintPages,
  index: number,
  dotsPerMillimetre: number,
): HTMLCanvasElement | undefined {
  const paper = print.pages[index]?.paper
  if (!paper) return undefined
  const [width, height] = [Math.ceil(paper.width * dotsPerMillimetre), Math.ceil(paper.height * dotsPerMillimetre)]
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) return undefined
  const [widthMm, heightMm] = [width / dotsPerMillimetre, height / dotsPerMillimetre]
  const renderer = new CanvasGraphics(context, { width, height, widthMm, heightMm }, { hasFixedScale: true })
  renderer.setBrushColor(...white)
  renderer.fillRect(0, 0, widthMm, heightMm)
  drawPage(print, index, renderer, dotsPerMillimetre)
  return canvas
}
