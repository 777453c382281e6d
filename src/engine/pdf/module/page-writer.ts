import {
  degrees,
  PDFArray,
  type PDFDocument,
  PDFName,
  PDFNumber,
  type PDFPage,
  PDFPageTree,
  PDFRef,
  rgb,
} from '@cantoo/pdf-lib'
import { CPdfAnnotation } from '../annotations/annotation'
import { pdfColorToRgb } from '../annotations/pdf-colors'
import type { PdfPageObject } from '../document/page-object'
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
  const ordered = pages.map(({ entry, width, height, rotation, objects }) => {
    const known = entry.originIndex === undefined ? undefined : before[entry.originIndex]
    if (known) return known
    const added = raw.addPage([width, height])
    added.setRotation(degrees(rotation))
    drawAppliedMarks(added, objects.annotations)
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

/** They are no annotations any more, and in pages of the file they are drawn already. */
function drawAppliedMarks(page: PDFPage, objects: readonly PdfPageObject[]): void {
  for (const object of objects) {
    if (!(object instanceof CPdfAnnotation) || object.props.redactionId === undefined) continue
    const { r, g, b } = pdfColorToRgb(object.props.interiorColor)
    for (const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] of object.props.quads ?? []) {
      const path = `M ${x1} ${y1} L ${x2} ${y2} L ${x4} ${y4} L ${x3} ${y3} Z`
      page.drawSvgPath(path, { x: 0, y: page.getHeight(), color: rgb(r / 255, g / 255, b / 255) })
    }
  }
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
