/** Lays out and draws the printed pages of a workbook. */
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

export function calcPrintPages(
  workbook: Workbook,
  { kind = 'activeSheets', sheetIndexes, firstPageOnly = false }: PrintOptions = {},
  title = '',
): PrintPages {
  const usual = kind === 'workbook' ? workbook.sheets.map(({ index }) => index) : [workbook.activeSheetIndex]
  const chosen = sheetIndexes ?? usual
  const sheets = chosen.slice(0, firstPageOnly || kind === 'selection' ? 1 : undefined)
  const limit = firstPageOnly ? 1 : printLimit
  const pages: PlacedPage[] = []
  const printedSheets = new Map<number, PaperSheet>()
  for (const index of sheets) {
    const sheet = workbook.sheets[index]
    if (!sheet || pages.length >= limit) continue
    const printedSheet = printedSheets.get(index) ?? new PaperSheet(sheet)
    printedSheets.set(index, printedSheet)
    const ranges = kind === 'selection' ? endWithContents(printedSheet, sheet.selection.ranges) : undefined
    const { pages: sheetPages } = layOutPages(printedSheet, { ranges, limit: limit - pages.length })
    pages.push(...sheetPages.map((page, sheetPageIndex) => ({ ...page, sheetPageIndex })))
  }
  return {
    pages,
    isCut: !firstPageOnly && pages.length >= printLimit,
    printedSheets,
    title,
    emptyPaper: paperRoom((workbook.activeSheet ?? workbook.sheets[0]!).pageOptions),
  }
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
