import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { externalPathFromText } from '../../../cell/model/external/external-path'
import { asName, asNumbers, asText, isDictionary } from '../annotation-values'
import { levelsOf } from '../forms-info'
import { removeFromForm } from '../remove-from-form'
import type { Redaction } from '../rendering-module'
import { coverText } from './cover-titles'
import { hideCovered, type MarkedText } from './covered-words'
import { boxAround } from './mark-boxes'
import { hits, quadOfRect, quadsOverlap } from './mark-hits'

const key = (name: string): PDFName => PDFName.of(name)

/** Longest chain of replies that is followed. In a damaged file, two annotations can reply to each other. */
const longestThread = 100

/**
 * Removes the annotations and fields of a page that are covered, and links whose address repeats a covered word. `texts`
 * are the texts of the page.
 */
export function removeCovered(
  raw: PDFDocument,
  page: PDFDict,
  { quads, findCovered }: Redaction,
  texts: readonly MarkedText[],
): void {
  const isSecret = (text: string): boolean => hideCovered(text, texts) !== text
  const covered = findCovered?.(isSecret)
  const isGone = (entry: PDFObject | undefined, depth = 0): boolean => {
    const annotation = raw.context.lookup(entry)
    if (!(annotation instanceof PDFDict) || depth > longestThread) return false
    const isCovered = entry instanceof PDFRef ? covered?.get(entry.objectNumber) : undefined
    if (isCovered !== undefined) return isCovered
    const subtype = asName(annotation.lookup(key('Subtype')))
    // Windows and replies can repeat the text of their annotation. It doesn't matter where a window is.
    if (subtype === 'Popup' && annotation.has(key('Parent'))) return isGone(annotation.get(key('Parent')), depth + 1)
    const rect = asNumbers(annotation.lookup(key('Rect')))
    const isUnder = subtype === 'Link' ? hits : quadsOverlap
    if (rect && quads.some(quad => isUnder(quad, quadOfRect(boxAround(rect))))) return true
    // A long address can continue in the next line, with a second link that contains the whole address.
    if (subtype === 'Link') return isSecret(addressOf(annotation))
    return isGone(annotation.get(key('IRT')), depth + 1)
  }
  const entries = annotationsOf(page)
  const gone = entries.filter(entry => isGone(entry))
  if (gone.length === 0) return
  const keptAnnotations = PDFArray.withContext(raw.context)
  for (const entry of entries) if (!gone.includes(entry)) keptAnnotations.push(entry)
  page.set(key('Annots'), keptAnnotations)
  // Other pages can list the same annotations, and still show them.
  const listed = new Set(raw.getPages().flatMap(({ node }) => annotationsOf(node)))
  removeObjects(
    raw,
    gone.filter((entry): entry is PDFRef => entry instanceof PDFRef && !listed.has(entry)),
  )
}

function annotationsOf(page: PDFDict): readonly PDFObject[] {
  const list = page.lookup(key('Annots'))
  return list instanceof PDFArray ? list.asArray() : []
}

/** Matches an address. The groups are its host, without "www", and the rest. */
const addressParts = /^[a-z]+:(?:\/\/)?(?:www\.)?([^/?#]*)(.*)$/is
/** Matches the usual endings of hosts, such as ".com" and ".co.uk". */
const hostEnding = /(?:\.com?)?\.(?:com|org|net|info|[a-z]{2})$/i

/**
 * Returns the address or file that a link leads to, without the words that most addresses have in common. Returns an
 * empty text if it leads to a place in this file.
 */
function addressOf(link: PDFDict): string {
  const action = link.lookup(key('A'))
  if (!isDictionary(action)) return ''
  const file = action.lookup(key('F'))
  const entry = isDictionary(file) ? (file.lookup(key('UF')) ?? file.lookup(key('F'))) : file
  const address = externalPathFromText(asText(action.lookup(key('URI')) ?? entry) ?? '')
  const [, host = '', rest = address] = addressParts.exec(address) ?? []
  return host.replace(hostEnding, '') + rest
}

/** Hides covered words in the descriptions of links and fields, which often repeat the text beside them. */
export function coverHints(page: PDFDict, texts: readonly MarkedText[]): void {
  for (const entry of annotationsOf(page)) {
    const annotation = page.context.lookup(entry)
    if (!isDictionary(annotation)) continue
    if (annotation.lookup(key('Subtype')) === key('Link')) coverText(annotation, key('Contents'), texts)
    for (const { dictionary } of levelsOf(annotation, 0)) coverText(dictionary, key('TU'), texts)
  }
}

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
