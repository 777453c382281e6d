import { PDFArray, type PDFDocument, PDFName, type PDFObject, type PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from '../annotation-values'
import { statePageCount } from '../page-tree'
import { loadRawFile, writeRawFile } from '../raw-file'
import type { Redaction } from '../rendering-module'
import { forgetSpokenTexts } from '../spoken-texts'
import { coverLinkedWith } from './cover-entries'
import { coverTitles } from './cover-titles'
import { coverAnnotations, removeCovered } from './covered-annotations'
import { coverAttachments } from './covered-attachments'
import { hideCovered, type MarkedText } from './covered-words'
import { isDrawnFont } from './drawn-letters'
import { boxAround } from './mark-boxes'
import { preparePage } from './prepare-content'
import { forgetUnused } from './unused-resources'

const key = (name: string): PDFName => PDFName.of(name)

/** Page entries besides the visible content. They can contain the same words, or a small picture of the page. */
const besideContent = ['PieceInfo', 'Thumb', 'Metadata', 'AF']

interface IsolatedPages {
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly hasDrawnLetters: boolean
  /** Largest object number in the file. Pictures that lose a part later get larger ones. */
  readonly lastObject: number
}

/**
 * Prepares pages for redaction. Everything that they share with other pages is copied, because pictures would otherwise
 * lose the same part there. Whatever else can contain the same words is removed, such as annotations under a mark and
 * texts for screen readers. `texts` are the texts of the marked pages and of the removed objects on them,
 * `pageCount` is the number of pages that are shown, and `readPage` returns the text of a page.
 */
export async function isolatePages(
  bytes: Uint8Array,
  redactions: readonly Redaction[],
  texts: readonly MarkedText[],
  pageCount: number,
  readPage: (index: number) => string,
): Promise<IsolatedPages> {
  const raw = await loadRawFile(bytes)
  const coverLinked = coverLinkedWith(raw, texts, readPage)
  coverTitles(raw, texts, coverLinked)
  const isDataRemoved = cleanCatalog(raw, texts)
  const pages = raw.getPages()
  const marked = new Set<PDFRef>()
  const shown = new Set<PDFObject>()
  for (const redaction of redactions) {
    const { page: index } = redaction
    const page = pages[index]
    if (!page) continue
    marked.add(page.ref)
    const boxes = redaction.quads.map(boxAround)
    for (const entry of preparePage(raw, page, boxes)) shown.add(entry)
    const data = page.node.lookup(key('AF'))
    const hasData = data instanceof PDFArray ? data.size() > 0 : data !== undefined
    for (const name of besideContent) page.node.delete(key(name))
    const textsOfPage = texts.filter(text => text.page === index)
    removeCovered(raw, page.node, redaction, textsOfPage)
    coverAnnotations(page.node, textsOfPage)
    redaction.onWordsFound?.(text => hideCovered(text, textsOfPage))
    if (isDataRemoved || hasData) redaction.onDataRemoved?.()
  }
  forgetSpokenTexts(raw, marked, coverLinked)
  forgetUnused(raw, shown)
  const hasDrawnLetters = [...shown].some(entry => isDrawnFont(raw.context.lookup(entry)))
  statePageCount(raw, pageCount)
  return { bytes: await writeRawFile(raw), hasDrawnLetters, lastObject: raw.context.largestObjectNumber }
}

/**
 * Removes what else the file stores for the document as a whole and can contain the same words as its pages. Returns
 * whether attached files were removed.
 */
function cleanCatalog(raw: PDFDocument, texts: readonly MarkedText[]): boolean {
  const isDataRemoved = coverAttachments(raw, texts)
  const form = raw.catalog.lookup(key('AcroForm'))
  // XFA forms can describe the pages a second time, with all their texts.
  if (isDictionary(form)) form.delete(key('XFA'))
  // The program that wrote the file can store the same texts again for itself.
  raw.catalog.delete(key('PieceInfo'))
  return isDataRemoved
}
