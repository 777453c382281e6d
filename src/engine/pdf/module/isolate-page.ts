import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import { numbersOf } from './annotation-values'
import { loadRawFile } from './raw-objects'
import type { Redaction } from './rendering-module'

const key = (name: string): PDFName => PDFName.of(name)

/**
 * What stands on pages that are about to be redacted belongs to them alone: pictures that others show too would lose the same part there.
 * And what can hold the same words goes: annotations under a mark, small pictures of the page, texts for those who can't see it.
 */
export async function isolatePage(
  bytes: Uint8Array,
  redactions: readonly Redaction[],
): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await loadRawFile(bytes, '')
  const pages = raw.getPages()
  const marked = new Set<PDFRef>()
  for (const redaction of redactions) {
    const { page: index } = redaction
    const page = pages[index]
    if (!page) continue
    marked.add(page.ref)
    const resources = page.node.Resources()
    if (resources) page.node.set(key('Resources'), ownResources(raw, resources, 0))
    for (const name of ['PieceInfo', 'Thumb']) page.node.delete(key(name))
    removeCovered(raw, page.node, redaction)
  }
  forgetSpokenTexts(raw, marked)
  return new Uint8Array(await raw.save({ updateFieldAppearances: false }))
}

const deepestForm = 10

/** Copies of all pictures and forms; fonts and colours are shared. */
function ownResources(raw: PDFDocument, resources: PDFDict, depth: number): PDFDict {
  const { context } = raw
  const own = resources.clone(context)
  const objects = resources.lookup(key('XObject'))
  if (!(objects instanceof PDFDict) || depth > deepestForm) return own
  const copies = objects.clone(context)
  for (const [name, value] of objects.entries()) {
    const stream = context.lookup(value)
    if (!(stream instanceof PDFStream)) continue
    const copy = stream.clone(context) as PDFStream
    const inner = copy.dict.lookup(key('Resources'))
    if (inner instanceof PDFDict) copy.dict.set(key('Resources'), ownResources(raw, inner, depth + 1))
    for (const mask of ['SMask', 'Mask']) {
      const masked = copy.dict.lookup(key(mask))
      if (masked instanceof PDFStream) copy.dict.set(key(mask), context.register(masked.clone(context)))
    }
    copies.set(name, context.register(copy))
  }
  own.set(key('XObject'), copies)
  return own
}

function removeCovered(raw: PDFDocument, page: PDFDict, { quads, covered }: Redaction): void {
  const list = page.lookup(key('Annots'))
  if (!(list instanceof PDFArray)) return
  const isTouched = (entry: PDFObject): boolean => {
    const annotation = raw.context.lookup(entry)
    const rect = annotation instanceof PDFDict ? numbersOf(annotation.lookup(key('Rect'))) : undefined
    return rect !== undefined && quads.some(quad => touches(rect, quad))
  }
  const kept = PDFArray.withContext(raw.context)
  for (const entry of list.asArray()) {
    const isKnown = entry instanceof PDFRef ? covered?.get(entry.objectNumber) : undefined
    if (!(isKnown ?? isTouched(entry))) kept.push(entry)
    else if (entry instanceof PDFRef) raw.context.delete(entry)
  }
  page.set(key('Annots'), kept)
}

/** Both are in the same space; the order of corners has no meaning. */
export function touches(rect: readonly number[], quad: readonly number[]): boolean {
  const range = (values: readonly number[], axis: 0 | 1): readonly [number, number] => {
    const own = values.filter((_, index) => index % 2 === axis)
    return [Math.min(...own), Math.max(...own)]
  }
  return ([0, 1] as const).every(axis => {
    const [[from, to], [start, end]] = [range(rect, axis), range(quad, axis)]
    return from < end && to > start
  })
}

const deepestStructure = 1000

/** They say in words what a page shows. */
function forgetSpokenTexts(raw: PDFDocument, pages: ReadonlySet<PDFRef>): void {
  const root = raw.catalog.lookup(key('StructTreeRoot'))
  const seen = new Set<PDFObject>()
  const look = (object: PDFObject | undefined, isOnPage: boolean, depth: number): void => {
    if (!object || seen.has(object) || depth > deepestStructure) return
    seen.add(object)
    if (object instanceof PDFArray) {
      for (const entry of object.asArray()) look(raw.context.lookup(entry), isOnPage, depth + 1)
      return
    }
    if (!(object instanceof PDFDict)) return
    const page = object.get(key('Pg'))
    const isMarked = page instanceof PDFRef ? pages.has(page) : isOnPage
    if (isMarked) for (const name of ['ActualText', 'Alt', 'E']) object.delete(key(name))
    look(object.lookup(key('K')), isMarked, depth + 1)
  }
  look(root, true, 0)
}
