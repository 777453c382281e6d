import { printPages as writePages } from '../../../common/page/print-pages'
import type { DocumentRenderer } from '../../../common/graphics/command-stream/document-renderer'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { paperRoom } from './print-layout'
import { calcPrintPages, drawPage, type PrintPages } from './print-pages'

/** Counted from 0; all pages when nothing is said. */
export interface PageSpan {
  readonly first?: number
  readonly last?: number
}

/** Writes the active sheet for paper, and what the document says of itself. */
export function printActiveSheet(workbook: Workbook, renderer: DocumentRenderer): void {
  const { title, creator, subject, keywords } = workbook.coreProps.props
  renderer.writeStrings({ title, author: creator, subject, keywords })
  const sheet = workbook.sheets[workbook.activeSheetIndex]
  if (sheet) printPages(calcPrintPages(workbook, {}, title), renderer, sheet)
}

/** Writes pages for paper. Where there are none to print, the sheet gives an empty one. */
export function printPages(
  print: PrintPages,
  renderer: DocumentRenderer,
  activeSheet: Worksheet,
  { first = 0, last = Infinity }: PageSpan = {},
): void {
  const pages = print.pages.flatMap(({ paper }, index) =>
    first <= index && index <= last
      ? [{ ...paper, draw: (target: RendererBase) => drawPage(print, index, target) }]
      : [],
  )
  const { width, height } = paperRoom(activeSheet.pageOptions)
  writePages(renderer, pages.length > 0 ? pages : [{ width, height, draw() {} }])
}
