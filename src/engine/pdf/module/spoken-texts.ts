import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'

const key = (name: string): PDFName => PDFName.of(name)

const deepestStructure = 1000

/** Returns the entries that can contain a text of an element of the document structure. */
function textsOf(element: PDFDict): readonly (readonly [holder: PDFDict, name: PDFName])[] {
  const attributes = element.lookup(key('A'))
  const lists = attributes instanceof PDFArray ? attributes.asArray() : [attributes]
  const tables = lists.map(entry => element.context.lookup(entry)).filter(list => list instanceof PDFDict)
  return [
    ...['ActualText', 'Alt', 'E', 'T', 'AF'].map(name => [element, key(name)] as const),
    ...tables.map(table => [table, key('Summary')] as const),
  ]
}

/**
 * Removes the texts for screen readers that describe content of these pages. For each entry that stays, `onKept` is
 * called with its page, if that is known.
 */
export function forgetSpokenTexts(
  raw: PDFDocument,
  pages: ReadonlySet<PDFRef>,
  onKept?: (holder: PDFDict, name: PDFName, page: PDFObject | undefined) => void,
): void {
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
    for (const [holder, name] of textsOf(object)) {
      if (isMarked) holder.delete(name)
      else onKept?.(holder, name, elementPage)
    }
    return isMarked
  }
  look(catalog.lookup(key('StructTreeRoot')), undefined, 0)
}
