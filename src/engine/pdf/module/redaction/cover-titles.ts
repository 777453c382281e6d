import { type PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { lazy } from '../../../common/base/lazy'
import { decodeXmlText } from '../../../common/base/package/xml-sax-parser'
import { fileText, isDictionary, asText } from '../annotation-values'
import { Destinations } from '../destinations'
import { readMetadata, writeMetadata } from '../file-metadata'
import { RawObjects } from '../raw-objects'
import { hideCovered, type MarkedText, shownTextOf } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

const dates: ReadonlySet<PDFName> = new Set(['CreationDate', 'ModDate'].map(key))

/** Returns the texts of a page, or none if the page isn't known. */
type ReadTexts = (page: PDFObject | undefined) => readonly MarkedText[]

/** Returns a function that finds the texts of a page among `texts`, or else reads them with `readPage`, but only once. */
export function textsByPage(
  raw: PDFDocument,
  texts: readonly MarkedText[],
  readPage: (index: number) => string,
): ReadTexts {
  const found = new Map<PDFObject | undefined, () => readonly MarkedText[]>(
    raw.getPages().map(({ ref }, index) => {
      const marked = texts.filter(({ page }) => page === index)
      return [ref, lazy(() => (marked.length > 0 ? marked : [shownTextOf(index, readPage(index))]))]
    }),
  )
  return page => found.get(page)?.() ?? []
}

/** Hides covered words in the outline and the properties of a file, which often repeat the headings of its pages. */
export function coverTitles(raw: PDFDocument, texts: readonly MarkedText[], readTexts: ReadTexts): void {
  const { context } = raw
  const indexes = new Map(raw.getPages().map(({ ref }, index) => [ref, index]))
  const destinations = new Destinations(raw)
  const headings = headingsOf(raw)
  for (const heading of headings) {
    const page = destinations.pageOf(heading)
    const index = page && indexes.get(page)
    const textsThere = texts.filter(text => text.page === index)
    coverText(heading, key('Title'), textsThere)
    coverText(heading, key('Title'), texts, () => readTexts(page))
  }
  // Some programs name destinations after the headings that lead to them.
  if (destinations.names.some(name => hideCovered(name, texts) !== name)) {
    destinations.forgetNames([...headings, ...new RawObjects(raw).annotations.map(({ dictionary }) => dictionary)])
  }
  const info = context.lookup(context.trailerInfo.Info)
  for (const name of isDictionary(info) ? info.keys() : []) {
    if (!dates.has(name)) coverText(info as PDFDict, name, texts)
  }
  const xml = readMetadata(raw)
  if (xml === undefined) raw.catalog.delete(key('Metadata'))
  else writeMetadata(raw, coverXml(xml, texts))
}

/** Returns all entries of the outline. */
function headingsOf({ context, catalog }: PDFDocument): readonly PDFDict[] {
  const outline = catalog.lookup(key('Outlines'))
  const refs = new Set(isDictionary(outline) ? [outline.get(key('First'))] : [])
  // Entries that are added meanwhile are visited as well.
  for (const ref of refs) {
    const entry = ref instanceof PDFRef ? context.lookup(ref) : undefined
    for (const name of isDictionary(entry) ? ['First', 'Next'] : []) refs.add((entry as PDFDict).get(key(name)))
  }
  return [...refs].map(ref => context.lookup(ref)).filter(isDictionary)
}

/** Hides covered words in one entry of a dictionary. The arguments after its name are those of `hideCovered`. */
export function coverText(
  holder: PDFDict,
  name: PDFName,
  texts: readonly MarkedText[],
  readTarget?: () => readonly MarkedText[],
): void {
  const before = asText(holder.lookup(name))
  if (before === undefined) return
  const covered = hideCovered(before, texts, readTarget)
  if (covered !== before) holder.set(name, fileText(covered))
}

/** Matches small pictures of the first page. */
const thumbnails = /<([\w-]+:Thumbnails)[\s>][^]*?<\/\1\s*>/g
const xmlPart = /<!--[^]*?-->|<\?[^]*?\?>|<[^>]*>|[^<]+/g
/** Matches attributes, except those that give the XML its structure. */
const xmlAttribute = /(\s(?!xml|rdf:)[^\s=]+\s*=\s*)(["'])([^]*?)\2/g
const isDate = /^\d{4}-\d\d-\d\dT[\d:.]+(?:Z|[+-]\d\d:\d\d)?$/

/** Hides covered words in the texts and attributes of an XML text. Comments and pictures of pages are left out. */
function coverXml(xml: string, texts: readonly MarkedText[]): string {
  const cover = (encoded: string): string => {
    const text = decodeXmlText(encoded)
    const covered = isDate.test(text) ? text : hideCovered(text, texts)
    return covered === text ? encoded : covered.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)
  }
  return xml.replace(thumbnails, '').replace(xmlPart, part => {
    if (part.startsWith('<!')) return ''
    if (part.startsWith('<?')) return part
    if (!part.startsWith('<')) return cover(part)
    return part.replace(
      xmlAttribute,
      (_, name: string, quote: string, value: string) => `${name}${quote}${cover(value)}${quote}`,
    )
  })
}
