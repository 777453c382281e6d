import {
  PDFArray,
  PDFBool,
  PDFDict,
  type PDFDocument,
  PDFName,
  type PDFObject,
  PDFRef,
  PDFStream,
} from '@cantoo/pdf-lib'
import { externalPathFromText } from '../../../cell/model/external/external-path'
import { plainTextOf } from '../../annotations/rich-contents'
import { asName, asNumbers, asText, isDictionary } from '../annotation-values'
import { levelsOf } from '../forms-info'
import { forgetPrivateEntries } from '../private-entries'
import { readRichText } from '../rich-text'
import { removeFromForm } from '../remove-from-form'
import type { Redaction } from '../rendering-module'
import { coverText } from './cover-entries'
import { hideCovered, type MarkedText } from './covered-words'
import { boxAround } from './mark-boxes'
import { hits, isNear, quadOfRect, quadsOverlap } from './mark-hits'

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
  { quads, covered }: Redaction,
  texts: readonly MarkedText[],
): void {
  const isSecret = (text: string): boolean => hideCovered(text, texts) !== text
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
    if (subtype === 'Link') return isSecret(wordsOf(addressOf(annotation)))
    return isGone(annotation.get(key('IRT')), depth + 1)
  }
  const entries = annotationsOf(page)
  const gone = new Set(entries.filter(entry => isGone(entry)))
  if (gone.size === 0) return
  // A long address can continue in the next line, with a second link. Links that are added meanwhile are visited as well.
  const links = linksOf(page)
  for (const entry of gone) {
    const link = links.get(entry)
    for (const [other, { address, area }] of links) {
      if (link?.address === address && isNear(link.area, area)) gone.add(other)
    }
  }
  const keptAnnotations = PDFArray.withContext(raw.context)
  for (const entry of entries) if (!gone.has(entry)) keptAnnotations.push(entry)
  page.set(key('Annots'), keptAnnotations)
  // Other pages can list the same annotations, and still show them.
  const listed = new Set(raw.getPages().flatMap(({ node }) => annotationsOf(node)))
  removeObjects(
    raw,
    [...gone].filter((entry): entry is PDFRef => entry instanceof PDFRef && !listed.has(entry)),
  )
}

function annotationsOf(page: PDFDict): readonly PDFObject[] {
  const list = page.lookup(key('Annots'))
  return list instanceof PDFArray ? list.asArray() : []
}

interface OutgoingLink {
  /** Web address or file that the link leads to. */
  readonly address: string
  readonly area: readonly number[]
}

/** Returns the links of a page that lead out of the file. */
function linksOf(page: PDFDict): ReadonlyMap<PDFObject, OutgoingLink> {
  const links = new Map<PDFObject, OutgoingLink>()
  for (const entry of annotationsOf(page)) {
    const link = page.context.lookup(entry)
    if (!isDictionary(link) || link.lookup(key('Subtype')) !== key('Link')) continue
    const [address, rect] = [addressOf(link), asNumbers(link.lookup(key('Rect')))]
    if (address && rect) links.set(entry, { address, area: quadOfRect(boxAround(rect)) })
  }
  return links
}

/** Matches an address. The groups are its host, without "www", and the rest. */
const addressParts = /^[a-z]+:(?:\/\/)?(?:www\.)?([^/?#]*)(.*)$/is
/** Matches the usual endings of hosts, such as ".com" and ".co.uk". */
const hostEnding = /(?:\.com?)?\.(?:com|org|net|info|[a-z]{2})$/i

/** Returns the address or file that a link leads to, or an empty text if it leads to a place in this file. */
function addressOf(link: PDFDict): string {
  const action = link.lookup(key('A'))
  if (!isDictionary(action)) return ''
  const file = action.lookup(key('F'))
  const entry = isDictionary(file) ? (file.lookup(key('UF')) ?? file.lookup(key('F'))) : file
  return externalPathFromText(asText(action.lookup(key('URI')) ?? entry) ?? '')
}

/** Returns an address without the words that most addresses have in common. */
function wordsOf(address: string): string {
  const [, host = '', rest = address] = addressParts.exec(address) ?? []
  return host.replace(hostEnding, '') + rest
}

/**
 * Hides covered words in the comments on a page and in the descriptions of links and fields, and deletes what other
 * programs have stored there for themselves. Texts that the page shows stay, because people see them and can black them
 * out.
 */
export function coverAnnotations(page: PDFDict, texts: readonly MarkedText[]): void {
  const listed = annotationsOf(page).map(entry => page.context.lookup(entry))
  for (const annotation of listed.filter(isDictionary)) {
    for (const { dictionary } of levelsOf(annotation, 0)) {
      forgetPrivateEntries(dictionary)
      coverText(dictionary, key('TU'), texts)
    }
    // The window of a comment isn't always listed.
    for (const holder of [annotation, annotation.lookup(key('Popup'))].filter(isDictionary)) {
      forgetPrivateEntries(holder)
      coverText(holder, key('Subj'), texts)
      const isOnPage = holder.lookup(key('Subtype')) === key('FreeText') || holder.lookup(key('Cap')) === PDFBool.True
      if (isOnPage) continue
      coverText(holder, key('Contents'), texts)
      const formatted = holder.lookup(key('RC'))
      const text = plainTextOf(readRichText(asText(formatted) ?? '') ?? [])
      // Very long texts are streams, which aren't read.
      if (formatted instanceof PDFStream || hideCovered(text, texts) !== text) holder.delete(key('RC'))
    }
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
