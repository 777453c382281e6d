import {
  type PDFContext,
  PDFCatalog,
  PDFDict,
  type PDFDocument,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from '@cantoo/pdf-lib'

const key = (name: string): PDFName => PDFName.of(name)
const Kids = key('Kids')
const Parent = key('Parent')
const Count = key('Count')

/**
 * Adds missing types to the catalog and to all pages, and corrects wrong parents and numbers of pages. The library
 * needs all this, but other programs also open files without it.
 */
export function typePages(raw: PDFDocument): void {
  const { context } = raw
  const document: { catalog: PDFCatalog } = raw
  document.catalog = typed(context, context.trailerInfo.Root, 'Catalog', PDFCatalog)
  const known = new Set<PDFObject>()
  const groups: { readonly ref: PDFObject; readonly node: PDFPageTree }[] = []
  const waiting: { readonly ref: PDFObject; readonly parent?: PDFObject }[] = []
  const root = raw.catalog.get(key('Pages'))
  if (root) waiting.push({ ref: root })
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { ref, parent } = next
    if (known.has(ref)) continue
    known.add(ref)
    const object = context.lookup(ref)
    const isGroup = object instanceof PDFDict && object.has(Kids)
    const node = isGroup ? typed(context, ref, 'Pages', PDFPageTree) : typed(context, ref, 'Page', PDFPageLeaf)
    if (parent && node.get(Parent) !== parent) node.set(Parent, parent)
    if (!(node instanceof PDFPageTree)) continue
    groups.push({ ref, node })
    for (const child of node.Kids().asArray()) waiting.push({ ref: child, parent: ref })
  }
  const counts = new Map<PDFObject, number>()
  // Each group is listed before the groups that it contains.
  for (const { ref, node } of groups.reverse()) {
    const count = node
      .Kids()
      .asArray()
      .reduce((sum, child) => sum + (counts.get(child) ?? 1), 0)
    counts.set(ref, count)
    const stated = node.lookup(Count)
    if (!(stated instanceof PDFNumber && stated.asNumber() === count)) node.set(Count, PDFNumber.of(count))
  }
}

interface TypedDictionary<Kind> {
  readonly prototype: Kind
  fromMapWithContext(entries: ReturnType<PDFDict['asMap']>, context: PDFContext): Kind
}

/** Replaces a dictionary in the file with an object of the given type, and returns that object. */
function typed<Kind extends PDFDict>(
  context: PDFContext,
  ref: PDFObject | undefined,
  name: string,
  kind: TypedDictionary<Kind>,
): Kind {
  const object = context.lookup(ref)
  if (object && Object.getPrototypeOf(object) === kind.prototype) return object as Kind
  const entries = object instanceof PDFDict ? object.asMap() : new Map<PDFName, PDFObject>()
  const dictionary = kind.fromMapWithContext(entries.set(key('Type'), PDFName.of(name)), context)
  if (ref instanceof PDFRef) context.assign(ref, dictionary)
  return dictionary
}
