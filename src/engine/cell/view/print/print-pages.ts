/** What is printed of a workbook, as pages and as pictures of them. */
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
  /** Of the printed sheets; without them all of the workbook, or else the active one. */
  readonly sheetIndexes?: readonly number[]
  readonly firstPageOnly?: boolean
}

/** Nobody wants to print more. */
export const printLimit = 1500

/** A page with what a header can say of it. */
export interface PlacedPage extends PrintPage {
  /** Among the pages of its sheet, from 0. */
  readonly sheetPageIndex: number
}

/** The pages are those of the workbook as it was when they were laid out. */
export interface PrintPages {
  readonly pages: readonly PlacedPage[]
  /** Further pages were left out. */
  readonly isCut: boolean
  readonly papers: ReadonlyMap<number, PaperSheet>
  /** Of the document, for headers. */
  readonly title: string
  /** The paper of a page without cells, in millimetres. */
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
  const papers = new Map<number, PaperSheet>()
  for (const index of sheets) {
    const sheet = workbook.sheets[index]
    if (!sheet || pages.length >= limit) continue
    const paper = papers.get(index) ?? new PaperSheet(sheet)
    papers.set(index, paper)
    const ranges = kind === 'selection' ? endWithContents(paper, sheet.selection.ranges) : undefined
    const { pages: own } = layOutPages(paper, { ranges, limit: limit - pages.length })
    pages.push(...own.map((page, sheetPageIndex) => ({ ...page, sheetPageIndex })))
  }
  return {
    pages,
    isCut: !firstPageOnly && pages.length >= printLimit,
    papers,
    title,
    emptyPaper: paperRoom((workbook.activeSheet ?? workbook.sheets[0]!).pageOptions),
  }
}

/** Nothing is drawn for a page that there is not. `dotsPerMillimetre`: of a renderer that has whole dots. */
export function drawPage(print: PrintPages, index: number, renderer: RendererBase, dotsPerMillimetre?: number): void {
  const page = print.pages[index]
  const paper = page && print.papers.get(page.sheetIndex)
  if (!page || !paper) return
  const { context, model } = paper
  context.setPaper(renderer, page.paper, page.scale, dotsPerMillimetre)
  drawPageCells(paper, page)
  context.setPaper(renderer, page.paper, 1, dotsPerMillimetre)
  const { sheetPageIndex } = page
  const facts = { pageIndex: index, sheetPageIndex, pageCount: print.pages.length, sheet: model, title: print.title }
  drawPageHeaderFooter(context, page, facts)
}

const white = [255, 255, 255, 255] as const

/** The page on a new canvas. Undefined where there is no such page. */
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
