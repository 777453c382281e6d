import {
  type PDFContext,
  PDFCatalog,
  PDFDict,
  type PDFDocument,
  PDFName,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from '@cantoo/pdf-lib'

const [Type, Kids, Pages] = ['Type', 'Kids', 'Pages'].map(name => PDFName.of(name)) as [PDFName, PDFName, PDFName]

/**
 * Adds missing types to the catalog and to all pages. The library finds pages only by their type, but other programs
 * also open files without these types.
 */
export function typePages(raw: PDFDocument): void {
  const { context } = raw
  const document: { catalog: PDFCatalog } = raw
  document.catalog = typed(context, context.trailerInfo.Root, 'Catalog', PDFCatalog)
  const known = new Set<PDFObject | undefined>()
  const waiting = [raw.catalog.get(Pages)]
  for (let ref = waiting.pop(); ref; ref = waiting.pop()) {
    const node = context.lookup(ref)
    if (known.has(ref)) continue
    known.add(ref)
    if (node instanceof PDFDict && node.has(Kids)) {
      waiting.push(...typed(context, ref, 'Pages', PDFPageTree).Kids().asArray())
    } else typed(context, ref, 'Page', PDFPageLeaf)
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
  const given = context.lookup(ref)
  if (given && Object.getPrototypeOf(given) === kind.prototype) return given as Kind
  const entries = given instanceof PDFDict ? given.asMap() : new Map<PDFName, PDFObject>()
  const dictionary = kind.fromMapWithContext(entries.set(Type, PDFName.of(name)), context)
  if (ref instanceof PDFRef) context.assign(ref, dictionary)
  return dictionary
}
