import { XmlItem, XmlPullReader } from './xml-pull-reader'

/**
 * Returns the attributes of the current element by name, as written in the file, or undefined if there are none. Must
 * be called during `onStartNode`.
 */
export type XmlAttributes = () => ReadonlyMap<string, string> | undefined

/** Replaces the entities and escapes in the text of an attribute. */
export type UnescapeXml = (text: string) => string

/** Reads an element of an XML text. */
export interface XmlRecord {
  /** Reads the attributes of this element. The `onStartNode` that returns this record calls it, not the parser. */
  readAttributes?(attributes: XmlAttributes, unescape: UnescapeXml): void
  /**
   * Called when the element `name` inside this one begins. Returns the record that reads it, or undefined to skip it.
   */
  onStartNode?(name: string, attributes: XmlAttributes, unescape: UnescapeXml): XmlRecord | undefined
  /**
   * Called when the element `name` inside this one has ended. `child` is the record that has read it, or undefined if
   * it was skipped.
   */
  onEndNode?(child: XmlRecord | undefined, name: string): unknown
}

/** Passes the elements of an XML text to the records that can read them. */
export class XmlSaxParser {
  /**
   * Parses an XML text. `root` receives the document element as a child. Returns false if the text is cut off or
   * damaged.
   */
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

/** Matches an entity, a numeric character reference, or an `_xHHHH_` escape of a UTF-16 unit that XML can't contain. */
const escapes = /&(?:(lt|gt|amp|quot|apos)|#(\d+|x[\dA-Fa-f]+));|_x([\dA-Fa-f]{4})_/g

/**
 * Replaces the five predefined entities and `_xHHHH_` escapes, which are all that this editor writes. Numeric character
 * references are not replaced.
 */
export function unescapeXmlText(text: string): string {
  return replaceEscapes(text, (_number, reference) => reference)
}

/** Replaces entities, `_xHHHH_` escapes and numeric character references, which other programs use. */
export function decodeXmlText(text: string): string {
  return replaceEscapes(text, (number, reference) => {
    // Adding "0" turns a hexadecimal reference such as "x41" into a number literal.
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

/** Parses an XML boolean. True is written as "1" or "true", and in some places as "on". */
export function parseXmlBool(text: string): boolean {
  return text === '1' || text === 'true' || text === 'on'
}
