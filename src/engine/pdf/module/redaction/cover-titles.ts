import { type PDFDict, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { decodeXmlText } from '../../../common/base/package/xml-sax-parser'
import { isDictionary } from '../annotation-values'
import { Destinations } from '../destinations'
import { readMetadata, writeMetadata } from '../file-metadata'
import { RawObjects } from '../raw-objects'
import { type CoverLinked, coverText } from './cover-entries'
import { hideCovered, type MarkedText } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

const dates: ReadonlySet<PDFName> = new Set(['CreationDate', 'ModDate'].map(key))

/** Hides covered words in the outline and the properties of a file, which often repeat the headings of its pages. */
export function coverTitles(raw: PDFDocument, texts: readonly MarkedText[], coverLinked: CoverLinked): void {
  const { context } = raw
  const destinations = new Destinations(raw)
  const headings = headingsOf(raw)
  for (const heading of headings) coverLinked(heading, key('Title'), destinations.pageOf(heading))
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
