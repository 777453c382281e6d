import { PDFArray, type PDFContext, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const known = new WeakMap<PDFContext, readonly PDFRef[]>()

/** Remembers the order that the pages had when the file was opened. Must be called before the order changes. */
export function keepOpenedPages(context: PDFContext, pages: readonly PDFRef[]): void {
  known.set(context, pages)
}

/**
 * Returns the pages in the order they had when the file was opened. Page numbers in field actions refer to this order.
 */
export function openedPagesOf(context: PDFContext): readonly PDFRef[] {
  return known.get(context) ?? readPages(context)
}

function readPages(context: PDFContext): readonly PDFRef[] {
  const root = context.lookup(context.trailerInfo.Root)
  const pages: PDFRef[] = []
  const passed = new Set<unknown>()
  const visit = (entry: unknown): void => {
    const node = entry instanceof PDFRef ? context.lookup(entry) : entry
    if (!isDictionary(node) || passed.has(node)) return
    passed.add(node)
    const Kids = node.lookup(PDFName.of('Kids'))
    if (Kids instanceof PDFArray) for (const kid of Kids.asArray()) visit(kid)
    else if (entry instanceof PDFRef) pages.push(entry)
  }
  if (isDictionary(root)) visit(root.get(PDFName.of('Pages')))
  return pages
}
