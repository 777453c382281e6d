import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import { numbersOf } from './annotation-values'
import { loadRawFile } from './raw-objects'
import { removeFromForm } from './remove-from-form'
import type { Redaction } from './rendering-module'
import { forgetSpokenTexts } from './spoken-texts'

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
    for (const row of ['Alternates', 'OPI', 'PieceInfo', 'Metadata']) copy.dict.delete(key(row))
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
  const isTouched = (entry: PDFObject | undefined, depth = 0): boolean => {
    const annotation = raw.context.lookup(entry)
    if (!(annotation instanceof PDFDict) || depth > deepestAnswer) return false
    const isKnown = entry instanceof PDFRef ? covered?.get(entry.objectNumber) : undefined
    if (isKnown !== undefined) return isKnown
    const rect = numbersOf(annotation.lookup(key('Rect')))
    if (rect && quads.some(quad => touches(rect, quad))) return true
    // Answers and windows say what the annotation says.
    const isWindow = annotation.lookup(key('Subtype')) === key('Popup')
    return isTouched(annotation.get(key(isWindow ? 'Parent' : 'IRT')), depth + 1)
  }
  const gone = list.asArray().filter(entry => isTouched(entry))
  const kept = PDFArray.withContext(raw.context)
  for (const entry of list.asArray()) if (!gone.includes(entry)) kept.push(entry)
  page.set(key('Annots'), kept)
  removeObjects(
    raw,
    gone.filter(entry => entry instanceof PDFRef),
  )
}

const deepestAnswer = 100

/** With the fields above them that are left without any place: their values stand there. */
function removeObjects(raw: PDFDocument, refs: readonly PDFRef[]): void {
  const { context } = raw
  const find = (ref: PDFObject | undefined): PDFDict | undefined => {
    const object = context.lookup(ref)
    return object instanceof PDFDict ? object : undefined
  }
  let gone = refs
  while (gone.length > 0) {
    const above = new Set(gone.map(ref => find(ref)?.get(key('Parent'))))
    removeFromForm(raw, new Set(gone.map(({ objectNumber }) => objectNumber)))
    for (const ref of gone) context.delete(ref)
    gone = [...above].filter((ref): ref is PDFRef => {
      const kids = find(ref)?.lookup(key('Kids'))
      return ref instanceof PDFRef && kids instanceof PDFArray && kids.size() === 0
    })
  }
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
