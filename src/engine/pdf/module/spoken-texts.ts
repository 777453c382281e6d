import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'

const key = (name: string): PDFName => PDFName.of(name)

const deepestStructure = 1000

/** Removes the texts of an element of the document structure. */
function forgetTexts(element: PDFDict): void {
  for (const name of ['ActualText', 'Alt', 'E', 'T', 'AF']) element.delete(key(name))
  const attributes = element.lookup(key('A'))
  const lists = attributes instanceof PDFArray ? attributes.asArray() : [attributes]
  for (const list of lists.map(entry => element.context.lookup(entry))) {
    if (list instanceof PDFDict) list.delete(key('Summary'))
  }
}

/** Removes the texts for screen readers that describe content of these pages. Those for other pages are kept. */
export function forgetSpokenTexts(raw: PDFDocument, pages: ReadonlySet<PDFRef>): void {
  const { context, catalog } = raw
  const known = new Map<PDFObject, boolean>()
  const isShown = (page: PDFObject | undefined): boolean => !(page instanceof PDFRef) || pages.has(page)
  const look = (object: PDFObject | undefined, page: PDFObject | undefined, depth: number): boolean => {
    if (!object || depth > deepestStructure) return isShown(page)
    const before = known.get(object)
    if (before !== undefined) return before
    if (object instanceof PDFArray) {
      return object.asArray().filter(entry => look(context.lookup(entry), page, depth + 1)).length > 0
    }
    if (!(object instanceof PDFDict)) return isShown(page)
    // Prevents endless recursion if the element contains itself.
    known.set(object, false)
    const elementPage = object.get(key('Pg')) ?? page
    const isMarked = look(object.lookup(key('K')), elementPage, depth + 1)
    known.set(object, isMarked)
    if (isMarked) forgetTexts(object)
    return isMarked
  }
  look(catalog.lookup(key('StructTreeRoot')), undefined, 0)
}
