import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary, numbersOf } from '../annotation-values'
import { coverTitles } from './cover-titles'
import type { MarkedText } from './covered-words'
import { isDrawnFont } from './drawn-letters'
import { boxAround, boxesOf, overlaps } from './mark-boxes'
import { preparePage } from './prepare-content'
import { loadRawFile, writeRawFile } from '../raw-file'
import { removeFromForm } from '../remove-from-form'
import type { Redaction } from '../rendering-module'
import { forgetSpokenTexts } from '../spoken-texts'
import { forgetUnused } from './unused-resources'

const key = (name: string): PDFName => PDFName.of(name)

/** Page entries besides the visible content. They can contain the same words, or a small picture of the page. */
const besideContent = ['PieceInfo', 'Thumb', 'Metadata', 'AF']

/**
 * Prepares pages for redaction. Everything that they share with other pages is copied, because pictures would otherwise
 * lose the same part there. Whatever else can contain the same words is removed, such as annotations under a mark and
 * texts for screen readers. `texts` are the texts of the marked pages.
 */
export async function isolatePages(
  bytes: Uint8Array,
  redactions: readonly Redaction[],
  texts: readonly MarkedText[],
): Promise<{ readonly bytes: Uint8Array<ArrayBuffer>; readonly hasDrawnLetters: boolean }> {
  const raw = await loadRawFile(bytes)
  coverTitles(raw, texts)
  const pages = raw.getPages()
  const marked = new Set<PDFRef>()
  const shown = new Set<PDFObject>()
  const form = raw.catalog.lookup(key('AcroForm'))
  // XFA forms can describe the pages a second time, with all their texts.
  if (isDictionary(form)) form.delete(key('XFA'))
  // The program that wrote the file can store the same texts again for itself.
  raw.catalog.delete(key('PieceInfo'))
  for (const redaction of redactions) {
    const { page: index } = redaction
    const page = pages[index]
    if (!page) continue
    marked.add(page.ref)
    const boxes = redaction.quads.map(boxAround)
    for (const entry of preparePage(raw, page, boxes)) shown.add(entry)
    for (const name of besideContent) page.node.delete(key(name))
    removeCovered(raw, page.node, redaction)
  }
  forgetSpokenTexts(raw, marked)
  forgetUnused(raw, shown)
  const hasDrawnLetters = [...shown].some(entry => isDrawnFont(raw.context.lookup(entry)))
  return { bytes: await writeRawFile(raw), hasDrawnLetters }
}

function removeCovered(raw: PDFDocument, page: PDFDict, { quads, covered }: Redaction): void {
  const boxes = quads.flatMap(boxesOf)
  const list = page.lookup(key('Annots'))
  if (!(list instanceof PDFArray)) return
  const isTouched = (entry: PDFObject | undefined, depth = 0): boolean => {
    const annotation = raw.context.lookup(entry)
    if (!(annotation instanceof PDFDict) || depth > deepestAnswer) return false
    const isKnown = entry instanceof PDFRef ? covered?.get(entry.objectNumber) : undefined
    if (isKnown !== undefined) return isKnown
    const rect = numbersOf(annotation.lookup(key('Rect')))
    if (rect && boxes.some(box => overlaps(box, boxAround(rect)))) return true
    // Replies and pop-up windows can repeat the text of their annotation.
    const isWindow = annotation.lookup(key('Subtype')) === key('Popup')
    return isTouched(annotation.get(key(isWindow ? 'Parent' : 'IRT')), depth + 1)
  }
  const gone = list.asArray().filter(entry => isTouched(entry))
  const keptAnnotations = PDFArray.withContext(raw.context)
  for (const entry of list.asArray()) if (!gone.includes(entry)) keptAnnotations.push(entry)
  page.set(key('Annots'), keptAnnotations)
  removeObjects(
    raw,
    gone.filter(entry => entry instanceof PDFRef),
  )
}

const deepestAnswer = 100

/**
 * Removes annotations and fields, with all parent fields that have no children left, because these contain the values.
 */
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
