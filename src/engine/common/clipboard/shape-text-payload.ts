/** Text that was copied in a shape, as a payload that other shapes take with all of its look. */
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

/** Undefined without content. Only its paragraphs are written. */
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

/** The paragraphs, which stand nowhere yet. Undefined for other payloads, and for one that is damaged. */
export function readShapeText(payload: string): readonly CParagraph[] | undefined {
  const stream = readHead(payload, 'DocContent')
  if (!stream) return undefined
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
