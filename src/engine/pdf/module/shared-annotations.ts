/**
 * Annotations and form fields that are listed by several pages of a file, as in pages that other programs have copied.
 */
import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { pageLayers } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import { pagesOf } from './page-tree'

/** An annotation that the user has deleted on one page, while another page still shows it. */
interface DeletedShare {
  /** Index of the page on which it was deleted. */
  readonly page: number
  /** Index of a page that still shows it. */
  readonly other: number
  readonly objectNumber: number
}

export function findDeletedShares({ pages, sharedAnnotations }: CPdfDocument): readonly DeletedShare[] {
  if (sharedAnnotations.size === 0) return []
  const numbers = pages.map(
    ({ objects }) =>
      new Set(pageLayers.flatMap(layer => objects[layer].flatMap(({ fileNumbers = [] }) => fileNumbers))),
  )
  return Array.from(sharedAnnotations).flatMap(([objectNumber, origins]) => {
    const other = numbers.findIndex(numbersOnPage => numbersOnPage.has(objectNumber))
    if (other < 0) return []
    const listing = pages.filter(({ entry }) => entry.originIndex !== undefined && origins.has(entry.originIndex))
    return listing.flatMap(({ index }) =>
      numbers[index]?.has(objectNumber) ? [] : { page: index, other, objectNumber },
    )
  })
}

/** Removes the annotations from the lists of the pages on which they were deleted. */
export function removeShares(raw: PDFDocument, shares: readonly DeletedShare[]): void {
  const [pages, Annots] = [pagesOf(raw), PDFName.of('Annots')]
  for (const { page, other, objectNumber } of shares) {
    const node = pages[page]?.node
    // A page can be listed twice, and then always shows the same.
    if (!node || node === pages[other]?.node) continue
    const list = PDFArray.withContext(raw.context)
    for (const entry of node.Annots()?.asArray() ?? [])
      if (!(entry instanceof PDFRef && entry.objectNumber === objectNumber)) list.push(entry)
    node.set(Annots, list)
  }
}
