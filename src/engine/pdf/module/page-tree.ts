import { PDFArray, type PDFDocument, PDFName, PDFNumber, type PDFPage, PDFPageTree } from '@cantoo/pdf-lib'
import { deletePages } from './deleted-pages'
import { keepOpenedPages } from './opened-pages'

/** Page attributes that can be inherited from the page tree. */
const inherited = ['Resources', 'MediaBox', 'CropBox', 'Rotate'] as const

const orders = new WeakMap<PDFDocument, readonly PDFPage[]>()

/** Returns the pages in the order in which the file will be saved. */
export function pagesOf(raw: PDFDocument): readonly PDFPage[] {
  return orders.get(raw) ?? raw.getPages()
}

/**
 * Copies inherited attributes into the pages themselves and returns the pages. Must be called before pages are added,
 * because new pages must not inherit anything.
 */
export function ungroupPages(raw: PDFDocument): readonly PDFPage[] {
  const pages = [...raw.getPages()]
  for (const { node } of pages) {
    for (const name of inherited) {
      const key = PDFName.of(name)
      const value = node.get(key) ?? node.getInheritableAttribute(key)
      if (value) node.set(key, value)
    }
  }
  return pages
}

/**
 * Lets the file say that it has only `count` pages. Some files do, and are shown without their other pages. These must
 * not appear while the file is open.
 */
export function statePageCount(raw: PDFDocument, count: number): void {
  const [pages, Count] = [raw.catalog.Pages(), PDFName.of('Count')]
  if (count < pages.lookup(Count, PDFNumber).asNumber()) pages.set(Count, PDFNumber.of(count))
}

/** Adds pages at the end of the file. */
export function appendPages(raw: PDFDocument, pages: readonly PDFPage[]): void {
  const { context, catalog } = raw
  const count = raw.getPageCount()
  const [known, Parent] = [PDFName.of('Pages'), PDFName.of('Parent')]
  // The attributes of the old root are meant only for its own pages, so it becomes a child of a new root.
  if (inherited.some(name => catalog.Pages().has(PDFName.of(name)))) {
    const root = PDFPageTree.withContext(context)
    root.Kids().push(catalog.get(known)!)
    const ref = context.register(root)
    catalog.Pages().set(Parent, ref)
    catalog.set(known, ref)
  }
  const root = catalog.Pages()
  for (const { node, ref } of pages) {
    root.Kids().push(ref)
    node.set(Parent, catalog.get(known)!)
  }
  root.set(PDFName.of('Count'), PDFNumber.of(count + pages.length))
}

/**
 * Gives the file exactly the pages in `ordered`, in this order. Other pages in `before` are deleted, with everything
 * that only they show.
 */
export function setPages(raw: PDFDocument, before: readonly PDFPage[], ordered: readonly PDFPage[]): void {
  const { context, catalog } = raw
  keepOpenedPages(
    context,
    before.map(({ ref }) => ref),
  )
  const kids = PDFArray.withContext(context)
  for (const { ref } of ordered) kids.push(ref)
  const tree = PDFPageTree.withContext(context)
  tree.set(PDFName.of('Kids'), kids)
  tree.set(PDFName.of('Count'), PDFNumber.of(ordered.length))
  const root = context.register(tree)
  for (const { node } of ordered) node.setParent(root)
  catalog.set(PDFName.of('Pages'), root)
  orders.set(raw, ordered)
  const keptPages = new Set(ordered)
  deletePages(
    raw,
    before.filter(page => !keptPages.has(page)),
    ordered,
  )
}
