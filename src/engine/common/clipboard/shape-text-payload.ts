/** Payload for text that was copied in a shape. Other shapes paste it with all of its formatting. */
import { encodeCountedBase64 } from '../base/counted-base64'
import { runWithoutHistory } from '../base/history/run-without-history'
import { MemoryStream } from '../base/memory-stream'
import { DrawingBinaryWriter } from '../base/records/attribute-block-records'
import { DrawingContentLoader } from '../binary/drawing/content-loader'
import { DrawingContentWriter } from '../binary/drawing/content-writer'
import type { BlockElement } from '../../word/text/block-element'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { fixedPoint, readHead, writeHead } from './drawing-payload-head'
import { PayloadPrefix } from './payloads'

const paragraphRecord = 0

/** Returns the payload for text of a shape, or undefined if there is no content. Only paragraphs are written. */
export function shapeTextPayload(content: readonly BlockElement[]): string | undefined {
  if (content.length === 0) return undefined
  const stream = new MemoryStream()
  const records = new DrawingBinaryWriter(stream)
  const writer = new DrawingContentWriter({ mode: 'clipboard' })
  writeHead(stream, 'DocContent')
  stream.writeInt32(content.length * fixedPoint)
  for (const paragraph of content.filter(isParagraph)) {
    records.writeChild(paragraphRecord, paragraph, () => writer.writeParagraph(stream, paragraph))
  }
  return PayloadPrefix.ppt + encodeCountedBase64(stream.getData())
}

/**
 * Returns the paragraphs, which don't belong to a document yet. Returns undefined if the payload contains something
 * else or is damaged.
 */
export function readShapeText(payload: string): readonly CParagraph[] | undefined {
  const stream = readHead(payload, 'DocContent')
  if (!stream) return undefined
  // Skips the number of elements, because it also includes those that were not written.
  stream.skip(4)
  const loader = new DrawingContentLoader()
  const paragraphs: CParagraph[] = []
  while (stream.bytesLeft > 0 && stream.readByte() === paragraphRecord) {
    const paragraph = runWithoutHistory(() => new CParagraph(undefined, { isInDocument: false }))
    loader.readParagraph(stream, stream.readUInt32(), paragraph)
    paragraphs.push(paragraph)
  }
  loader.end()
  return stream.damaged || paragraphs.length === 0 ? undefined : paragraphs
}
