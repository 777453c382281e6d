/** Payload for text that was copied in a shape. Other shapes paste it with all of its formatting. */
import { encodeCountedBase64 } from '../base/counted-base64'
import { runWithoutHistory } from '../base/history/run-without-history'
import { MemoryStream } from '../base/memory-stream'
import { DrawingBinaryWriter } from '../base/records/attribute-block-records'
import { DrawingContentLoader } from '../binary/drawing/content-loader'
import { DrawingContentWriter } from '../binary/drawing/content-writer'
import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { fixedPoint, readHead, writeHead } from './drawing-payload-head'
import { PayloadPrefix } from './payloads'
import type { PastedShapeText } from './shape-text-paste'

const paragraphRecord = 0

const createParagraph = (): CParagraph => runWithoutHistory(() => new CParagraph(undefined, { isInDocument: false }))

/**
 * Returns the payload for text of a shape, or undefined if there is no content. Only paragraphs are written. If the last
 * one was copied with its end, an empty one follows.
 */
export function shapeTextPayload({ elements }: Pick<CSelectedFragment, 'elements'>): string | undefined {
  if (elements.length === 0) return undefined
  const paragraphs = elements.map(({ element }) => element).filter(isParagraph)
  if (elements.at(-1)?.isSelectedWhole) paragraphs.push(createParagraph())
  const stream = new MemoryStream()
  const records = new DrawingBinaryWriter(stream)
  const writer = new DrawingContentWriter({ mode: 'clipboard' })
  writeHead(stream, 'DocContent')
  stream.writeInt32(paragraphs.length * fixedPoint)
  for (const paragraph of paragraphs) {
    records.writeChild(paragraphRecord, paragraph, () => writer.writeParagraph(stream, paragraph))
  }
  return PayloadPrefix.ppt + encodeCountedBase64(stream.getData())
}

/**
 * Returns the copied text, which doesn't belong to a document yet. Returns undefined if the payload contains something
 * else or is damaged.
 */
export function readShapeText(payload: string): PastedShapeText | undefined {
  const stream = readHead(payload, 'DocContent')
  if (!stream) return undefined
  // Skips the number of paragraphs.
  stream.skip(4)
  const loader = new DrawingContentLoader()
  const paragraphs: CParagraph[] = []
  while (stream.bytesLeft > 0 && stream.readByte() === paragraphRecord) {
    const paragraph = createParagraph()
    loader.readParagraph(stream, stream.readUInt32(), paragraph)
    paragraphs.push(paragraph)
  }
  loader.end()
  if (stream.damaged || paragraphs.length === 0) return undefined
  const isLastMarkCopied = paragraphs.length > 1 && paragraphs.at(-1)?.isEmpty() === true
  if (isLastMarkCopied) paragraphs.pop()
  return { content: paragraphs, isLastMarkCopied, isFromShape: true }
}
