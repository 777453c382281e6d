/** Text that was copied in a shape, as a payload that other shapes take with all of its look. */
import { encodeCountedBase64, readCountedBase64 } from '../base/counted-base64'
import { runWithoutHistory } from '../base/history/run-without-history'
import { MemoryStream } from '../base/memory-stream'
import { DrawingBinaryWriter } from '../base/records/attribute-block-records'
import { DrawingContentLoader } from '../binary/drawing/content-loader'
import { DrawingContentWriter } from '../binary/drawing/content-writer'
import type { BlockElement } from '../../word/text/block-element'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { detectPayloads, PayloadPrefix } from './payloads'

/** Numbers with a fraction are stored as whole ones, so many times as large. */
const fixedPoint = 100_000
const paragraphRecord = 0

/** Undefined without content. Only its paragraphs are written. */
export function shapeTextPayload(content: readonly BlockElement[]): string | undefined {
  if (content.length === 0) return undefined
  const stream = new MemoryStream()
  const records = new DrawingBinaryWriter(stream)
  const writer = new DrawingContentWriter({ mode: 'clipboard' })
  writeHead(stream)
  stream.writeInt32(content.length * fixedPoint)
  for (const paragraph of content.filter(isParagraph)) {
    records.writeChild(paragraphRecord, paragraph, () => writer.writeParagraph(stream, paragraph))
  }
  return PayloadPrefix.ppt + encodeCountedBase64(stream.getData())
}

/** As every payload of drawings begins: with the document's address and theme, which text does without, and its size. */
function writeHead(stream: MemoryStream): void {
  for (const text of ['', '']) stream.writeString(text)
  for (const size of [1, 1]) stream.writeInt32(size * fixedPoint)
  stream.writeBool(true)
  stream.writeInt32(1)
  stream.writeString('SelectedContent')
  for (const count of [1, 1, 1]) stream.writeInt32(count)
  stream.writeString('DocContent')
}

/** The paragraphs, which stand nowhere yet. Undefined for other payloads, and for one that is damaged. */
export function readShapeText(payload: string): readonly CParagraph[] | undefined {
  const stream = readCountedBase64([detectPayloads(payload).ppt ?? ''])
  const head = new MemoryStream()
  writeHead(head)
  const isText = stream && head.getData().every(byte => byte === stream.readByte())
  if (!isText) return undefined
  // Those that were not written count too.
  stream.skip(4)
  const loader = new DrawingContentLoader()
  const paragraphs: CParagraph[] = []
  while (stream.left > 0 && stream.readByte() === paragraphRecord) {
    const paragraph = runWithoutHistory(() => new CParagraph(undefined, { isInDocument: false }))
    loader.readParagraph(stream, stream.readUInt32(), paragraph)
    paragraphs.push(paragraph)
  }
  loader.end()
  return stream.damaged || paragraphs.length === 0 ? undefined : paragraphs
}
