/** Copies pages from one file to another. */
import { type PDFDict, type PDFDocument, PDFName, PDFPage, PDFPageLeaf } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'
import { Destinations } from './destinations'
import { detachFields, joinForm } from './merged-form'
import { ObjectCopier } from './object-copier'
import { appendPages, setPages, statePageCount, ungroupPages } from './page-tree'
import { writeRawFile } from './raw-file'

const annotationsOf = (page: PDFPageLeaf): readonly PDFDict[] =>
  (page.Annots()?.asArray() ?? []).map(entry => page.context.lookup(entry)).filter(isDictionary)

/** Catalog entries that are kept when pages are extracted. */
const takenAlong: ReadonlySet<string> = new Set(['Type', 'Pages', 'AcroForm'])

/**
 * Removes all pages except those with the given indexes from `raw`, and returns the file without protection. It still
 * contains objects that nothing refers to.
 */
export async function extractPages(raw: PDFDocument, indexes: readonly number[]): Promise<Uint8Array<ArrayBuffer>> {
  const { catalog, context } = raw
  const before = ungroupPages(raw)
  const pages = indexes.flatMap(index => before[index] ?? [])
  const destinations = new Destinations(raw)
  for (const link of pages.flatMap(({ node }) => annotationsOf(node))) destinations.spellOut(link)
  for (const name of catalog.keys()) if (!takenAlong.has(name.decodeText())) catalog.delete(name)
  for (const name of ['Info', 'Encrypt'] as const) delete context.trailerInfo[name]
  detachFields(raw)
  setPages(raw, before, pages)
  return writeRawFile(raw)
}

/**
 * Adds all pages of the file `other` after the first `shown` pages of the file `raw`, and returns the result without
 * protection. `raw` can have more pages, if it says a wrong number itself. These stay at its end and aren't shown. The
 * objects of `raw` keep their numbers.
 */
export async function mergePages(
  raw: PDFDocument,
  other: PDFDocument,
  shown: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const copier = new ObjectCopier(other.context, raw.context)
  const others = ungroupPages(other)
  detachFields(other)
  for (const { node } of others) forgetGroups(node)
  const pages = others.flatMap(({ ref }) => {
    const copy = copier.copy(ref)
    const node = raw.context.lookup(copy)
    return node instanceof PDFPageLeaf ? PDFPage.of(node, copy, raw) : []
  })
  joinForm(raw, other, copier)
  if (shown < raw.getPageCount()) {
    const before = ungroupPages(raw)
    setPages(raw, before, [...before.slice(0, shown), ...pages, ...before.slice(shown)])
    statePageCount(raw, shown + pages.length)
  } else appendPages(raw, pages)
  return writeRawFile(raw)
}

/** Removes references to the page tree and to the document structure, which aren't valid in another file. */
function forgetGroups(page: PDFPageLeaf): void {
  page.delete(PDFName.of('Parent'))
  page.delete(PDFName.of('StructParents'))
  for (const annotation of annotationsOf(page)) annotation.delete(PDFName.of('StructParent'))
}
