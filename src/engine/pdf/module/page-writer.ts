import {
  degrees,
  PDFArray,
  type PDFDocument,
  PDFName,
  PDFNumber,
  type PDFPage,
  PDFPageTree,
  PDFRef,
} from '@cantoo/pdf-lib'
import type { CPdfPage } from '../document/pdf-page'

/** What pages take from the groups that they stand in. */
const inherited = ['Resources', 'MediaBox', 'CropBox', 'Rotate'] as const

const orders = new WeakMap<PDFDocument, readonly PDFPage[]>()

/** In the order in which the file will have them. */
export function pagesOf(raw: PDFDocument): readonly PDFPage[] {
  return orders.get(raw) ?? raw.getPages()
}

/** Gives the file these pages in this order. Those that it has no more are taken away with what stands on them. */
export function writePages(raw: PDFDocument, pages: readonly CPdfPage[]): void {
  const { context, catalog } = raw
  const before = [...raw.getPages()]
  for (const page of before) keepInherited(page)
  const ordered = pages.map(({ entry, width, height, rotation }) => {
    const known = entry.originIndex === undefined ? undefined : before[entry.originIndex]
    if (known) return known
    const added = raw.addPage([width, height])
    added.setRotation(degrees(rotation))
    return added
  })
  const kids = PDFArray.withContext(context)
  for (const { ref } of ordered) kids.push(ref)
  const tree = PDFPageTree.withContext(context)
  tree.set(PDFName.of('Kids'), kids)
  tree.set(PDFName.of('Count'), PDFNumber.of(ordered.length))
  const root = context.register(tree)
  for (const { node } of ordered) node.setParent(root)
  catalog.set(PDFName.of('Pages'), root)
  orders.set(raw, ordered)
  for (const page of before) if (!ordered.includes(page)) deletePage(raw, page)
}

function keepInherited({ node }: PDFPage): void {
  for (const name of inherited) {
    const key = PDFName.of(name)
    const value = node.get(key) ?? node.getInheritableAttribute(key)
    if (value) node.set(key, value)
  }
}

function deletePage({ context }: PDFDocument, { node, ref }: PDFPage): void {
  for (const entry of node.Annots()?.asArray() ?? []) if (entry instanceof PDFRef) context.delete(entry)
  context.delete(ref)
}
