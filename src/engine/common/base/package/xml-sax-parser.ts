import { XmlItem, XmlPullReader } from './xml-pull-reader'

/** Gives the attributes by name, as they stand in the file; undefined when there are none. To be asked in `onStartNode`. */
export type XmlAttributes = () => ReadonlyMap<string, string> | undefined

/** Makes the text of an attribute readable. */
export type UnescapeXml = (text: string) => string

/** Reads an element of an XML text. */
export interface XmlRecord {
  /** For `onStartNode` of the record outside, which calls it before it answers this record. */
  readAttributes?(attributes: XmlAttributes, unescape: UnescapeXml): void
  /** Answers who reads the element `name` inside this one; without an answer its content is passed over. */
  onStartNode?(name: string, attributes: XmlAttributes, unescape: UnescapeXml): XmlRecord | undefined
  /** The element `name` inside this one has ended; `child` has read it. */
  onEndNode?(child: XmlRecord | undefined, name: string): unknown
}

/** Hands the elements of an XML text to records that know them. */
export class XmlSaxParser {
  /** `root` reads what encloses the document element. False when the text is cut off or damaged. */
  parse(text: string, root: XmlRecord): boolean {
    const reader = new XmlPullReader(text)
    let found: ReadonlyMap<string, string> | undefined
    const attributes = () => {
      found ??= reader.readAttributes()
      return found.size > 0 ? found : undefined
    }

    const records = [root]
    for (let item = reader.next(); item !== XmlItem.Finished; item = reader.next()) {
      const record = records.at(-1)
      const { name } = reader
      if (item === XmlItem.ElementStart) {
        found = undefined
        const child = record?.onStartNode?.(name, attributes, decodeXmlText)
        if (child) records.push(child)
        else if (reader.skipElement()) record?.onEndNode?.(undefined, name)
      } else if (item === XmlItem.ElementEnd) {
        records.pop()
        records.at(-1)?.onEndNode?.(record, name)
      }
    }
    return reader.isComplete
  }
}

const entities: ReadonlyMap<string, string> = new Map([
  ['lt', '<'],
  ['gt', '>'],
  ['amp', '&'],
  ['quot', '"'],
  ['apos', "'"],
])

/** An entity, a character by its number, or a UTF-16 unit that XML itself cannot hold. */
const escapes = /&(?:(lt|gt|amp|quot|apos)|#(\d+|x[\dA-Fa-f]+));|_x([\dA-Fa-f]{4})_/g

/** Resolves the five entities and `_xHHHH_`, which is all that our own writers use. Numeric references stay. */
export function unescapeXmlText(text: string): string {
  return replaceEscapes(text, (_number, reference) => reference)
}

/** Resolves numeric references as well, as the XML of other programs needs it. */
export function decodeXmlText(text: string): string {
  return replaceEscapes(text, (number, reference) => {
    // With a zero in front, "x41" is a number of the language.
    const codePoint = Number(`0${number}`)
    return codePoint > 0 && codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : reference
  })
}

function replaceEscapes(text: string, resolve: (number: string, reference: string) => string): string {
  if (!text.includes('&') && !text.includes('_x')) return text
  return text.replace(escapes, (escape: string, entity?: string, number?: string, unit?: string) => {
    if (number !== undefined) return resolve(number, escape)
    return unit === undefined ? (entities.get(entity ?? '') ?? escape) : String.fromCharCode(parseInt(unit, 16))
  })
}

/** XML writes true as "1" or "true", and in places as "on". */
export function parseXmlBool(text: string): boolean {
  return text === '1' || text === 'true' || text === 'on'
}
