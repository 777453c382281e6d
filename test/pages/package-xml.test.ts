/*
 * Checks the XML writer against two readers: the engine's own pull reader and the parser of the
 * browser. Random elements are written to a stream and decoded to text, which both readers turn
 * back into the same `Element` structure, so that it can be compared with the original. The
 * content types of a package go through the browser's parser in the same way.
 */
import { expect } from 'vitest'
import { MemoryStream } from '../../src/engine/common/base/memory-stream'
import { ContentTypesPart } from '../../src/engine/common/base/package/content-types-part'
import { XmlItem, XmlPullReader } from '../../src/engine/common/base/package/xml-pull-reader'
import { decodeXmlText, unescapeXmlText } from '../../src/engine/common/base/package/xml-sax-parser'
import {
  writeXmlAttributesEnd,
  writeXmlAttributeString,
  writeXmlNodeEnd,
  writeXmlNodeStart,
} from '../../src/engine/common/base/package/xml-writer'
import { utf8Decode } from '../../src/engine/common/base/utf8'
import { writeXmlContent } from '../../src/engine/common/base/xml-escapes'
import { Random } from '../random'
import { test } from './page-test'

/**
 * The common form of what is written and what is read. It consists of plain data, so it can be
 * passed between the page and the test.
 */
interface Element {
  readonly name: string
  readonly attributes: readonly (readonly [name: string, value: string])[]
  /** Text before the child elements. */
  readonly text: string
  readonly children: readonly Element[]
}

/** Returns what the browser's own parser reads from each text. It is undefined for texts that the parser rejects. */
function parseInPage(texts: readonly string[]): (Element | undefined)[] {
  // Has to be inside `parseInPage`, because only the source of that function is sent to the page,
  // without anything around it.
  const describe = (element: globalThis.Element): Element => ({
    name: element.nodeName,
    attributes: [...element.attributes].map(({ name, value }) => [name, value]),
    text: element.firstChild?.nodeType === Node.TEXT_NODE ? (element.firstChild.nodeValue ?? '') : '',
    children: [...element.children].map(describe),
  })
  return texts.map(text => {
    const parsed = new DOMParser().parseFromString(text, 'application/xml')
    // `DOMParser` doesn't throw for malformed XML, but returns a document with a `parsererror`
    // element.
    return parsed.querySelector('parsererror') ? undefined : describe(parsed.documentElement)
  })
}

/**
 * Contains markup characters, white space that parsers may normalize, characters that XML can't
 * hold (`\0` and half a surrogate pair), and `_x0041_`, which looks like an escape but has to stay
 * as it is.
 */
const pieces = [
  'a',
  'é',
  '😀',
  '&',
  '<',
  '>',
  '"',
  "'",
  ']]>',
  ' ',
  '\t',
  '\r',
  '\n',
  '\0',
  '\ud800',
  '_x0041_',
  '_',
] as const

/**
 * The bound for the number of children falls from 4 at the root to 1 at depth 3, where no children
 * are left, so the recursion ends.
 */
function randomElement(random: Random, depth = 0): Element {
  const text = () => Array.from({ length: random.below(6) }, () => random.pick(...pieces)).join('')
  return {
    name: random.pick('a', 'b-c', 'ü'),
    attributes: ['x', 'y.z', 'ö'].slice(random.below(4)).map(name => [name, text()]),
    text: text(),
    children: Array.from({ length: random.below(4 - depth) }, () => randomElement(random, depth + 1)),
  }
}

function write(stream: MemoryStream, { name, attributes, text, children }: Element): void {
  writeXmlNodeStart(stream, name)
  for (const [key, value] of attributes) writeXmlAttributeString(stream, key, value)
  const isEmpty = text === '' && children.length === 0
  writeXmlAttributesEnd(stream, isEmpty)
  // The start tag was already closed as an empty element, so an end tag would be one too many.
  if (isEmpty) return
  writeXmlContent(stream, text)
  for (const child of children) write(stream, child)
  writeXmlNodeEnd(stream, name)
}

function written(write: (stream: MemoryStream) => void): string {
  const stream = new MemoryStream()
  write(stream)
  return utf8Decode(stream.getData())
}

/**
 * The reader has to be at the start of the element. Name and depth are taken first, because they
 * belong to the current item and the reader moves on.
 */
function read(reader: XmlPullReader): Element {
  const { name, depth } = reader
  const attributes = [...reader.readAttributes()].map(([key, value]) => [key, decodeXmlText(value)] as const)
  // The next item may already be the first child instead of text. Going back to this position lets
  // the loop below find that child.
  const position = reader.save()
  const text = reader.next() === XmlItem.Text ? decodeXmlText(reader.text) : ''
  reader.restore(position)
  const children: Element[] = []
  // The depth of this element limits the search to its own children, while each recursive call
  // moves the same reader through a child.
  while (reader.nextChild(depth)) children.push(read(reader))
  return { name, attributes, text, children }
}

/**
 * Escapes like `_x0041_` are mere text to the browser, so they have to be resolved after its
 * parser is done.
 */
function withoutEscapes({ name, attributes, text, children }: Element): Element {
  return {
    name,
    attributes: attributes.map(([key, value]) => [key, unescapeXmlText(value)]),
    text: unescapeXmlText(text),
    children: children.map(withoutEscapes),
  }
}

test('content written as XML is read back unchanged, also by the browser', async ({ openPage }) => {
  const random = new Random(1)
  const elements = Array.from({ length: 300 }, () => randomElement(random))
  const texts = elements.map(element => written(stream => write(stream, element)))
  const parsed = await (await openPage('about:blank')).evaluate(parseInPage, texts)
  for (const [i, element] of elements.entries()) {
    const reader = new XmlPullReader(texts[i]!)
    // Moves to the root element, where `read` expects the reader.
    reader.next()
    expect(read(reader)).toEqual(element)
    // If the browser rejects a text, `parsed[i]` is undefined and the comparison fails. The
    // message then shows the XML.
    expect(parsed[i] && withoutEscapes(parsed[i]), texts[i]).toEqual(element)
  }
})

test('the browser can read the content types of a package', async ({ openPage }) => {
  const part = new ContentTypesPart()
  // The second extension contains characters that have to be escaped in an attribute.
  part.Default.set('xml', 'application/xml').set('p&"g', 'image/png')
  part.Override.set('/xl/workbook.xml', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml')
  const page = await openPage('about:blank')
  const [types] = await page.evaluate(parseInPage, [written(stream => part.write(stream))])
  expect(types?.attributes).toEqual([['xmlns', 'http://schemas.openxmlformats.org/package/2006/content-types']])
  // Each entry becomes one flat list: the element name, then names and values of its attributes in
  // the order written.
  expect(types?.children.map(({ name, attributes }) => [name, ...attributes.flat()])).toEqual([
    ['Default', 'Extension', 'xml', 'ContentType', 'application/xml'],
    ['Default', 'Extension', 'p&"g', 'ContentType', 'image/png'],
    [
      'Override',
      'PartName',
      '/xl/workbook.xml',
      'ContentType',
      'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml',
    ],
  ])
})
