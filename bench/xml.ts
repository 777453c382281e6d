/*
 * Builds one large XML text in memory and prints how fast it is written, read item by item, and
 * parsed through callbacks. All steps share one stream: writing fills it, and both readers get the
 * text decoded from it. Its position after writing also serves as the byte count for every speed,
 * so writing has to be measured first, and nothing may move the position later.
 */
import { MemoryStream } from '../src/engine/common/base/memory-stream'
import { XmlItem, XmlPullReader } from '../src/engine/common/base/package/xml-pull-reader'
import { XmlSaxParser, type XmlRecord } from '../src/engine/common/base/package/xml-sax-parser'
import {
  writeXmlAttributeNumber,
  writeXmlAttributesEnd,
  writeXmlAttributeString,
  writeXmlNodeEnd,
  writeXmlNodeStart,
} from '../src/engine/common/base/package/xml-writer'
import { utf8Decode } from '../src/engine/common/base/utf8'

const stream = new MemoryStream()

/** Writes the shared items of a pivot table, which are the longest XML in documents. */
function write(): void {
  // Each run overwrites the previous one. Without this, the second run would append and the
  // position would count both.
  stream.seek(0)
  writeXmlNodeStart(stream, 'sharedItems')
  writeXmlAttributesEnd(stream)
  for (let i = 0; i < 400_000; i++) {
    writeXmlNodeStart(stream, i % 2 ? 's' : 'n')
    writeXmlAttributeString(stream, 'v', `Customer & ${i}`)
    writeXmlAttributeNumber(stream, 'u', i)
    writeXmlAttributesEnd(stream)
    writeXmlNodeEnd(stream, i % 2 ? 's' : 'n')
  }
  writeXmlNodeEnd(stream, 'sharedItems')
}

/**
 * The first, untimed run lets the engine compile and warm up the code. With 40 MB in the stream, a
 * second run of 0.5 seconds prints 80.
 */
function measure(what: string, step: () => void): void {
  step()
  const start = performance.now()
  step()
  const seconds = (performance.now() - start) / 1000
  console.log(`${what.padEnd(30)} ${(stream.pos / 1e6 / seconds).toFixed(0).padStart(5)} MB a second`)
}

measure('written', write)
const text = utf8Decode(stream.getData())
measure('read element by element', () => {
  const reader = new XmlPullReader(text)
  while (reader.next() !== XmlItem.Finished);
})
const item: XmlRecord = {}
/**
 * Returning the record itself for the root sends the children to the same handler. They call
 * `attributes()` and drop the result, just to include the cost of reading them.
 */
const record: XmlRecord = {
  onStartNode(name, attributes) {
    if (name === 'sharedItems') return record
    attributes()
    return item
  },
}
measure('parsed with all attributes', () => new XmlSaxParser().parse(text, record))
