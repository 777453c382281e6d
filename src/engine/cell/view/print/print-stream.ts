import { printPages as writePages } from '../../../common/page/print-pages'
import type { DocumentRenderer } from '../../../common/graphics/command-stream/document-renderer'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { Workbook } from '../../model/workbook'
import { calcPrintPages, drawPage, type PrintPages } from './print-pages'

/** Indexes of the first and last page to write, from 0. Without them, all pages are written. */
interface PageSpan {
  readonly first?: number
  readonly last?: number
}

/**
 * Writes the active sheet and the document's properties to a file for printing. `fileName` can appear in headers.
 * Returns the pages.
 */
export function printActiveSheet(workbook: Workbook, renderer: DocumentRenderer, fileName: string): PrintPages {
  const { title, creator, subject, keywords } = workbook.coreProps.props
  renderer.writeStrings({ title, author: creator, subject, keywords })
  const print = calcPrintPages(workbook, {}, fileName)
  printPages(print, renderer)
  return print
}

/** Writes pages to a file for printing. If there are none, it writes an empty page. */
export function printPages(
  print: PrintPages,
  renderer: DocumentRenderer,
  { first = 0, last = Infinity }: PageSpan = {},
): void {
  const pages = print.pages.flatMap(({ paper }, index) =>
    first <= index && index <= last
      ? [{ ...paper, draw: (target: RendererBase) => drawPage(print, index, target) }]
      : [],
  )
  writePages(renderer, pages.length > 0 ? pages : [{ ...print.emptyPaper, draw() {} }])
}
