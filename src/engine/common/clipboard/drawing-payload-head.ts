/** The head of clipboard payloads that contain drawings, slides or text of shapes. */
import { readCountedBase64 } from '../base/counted-base64'
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'
import { detectPayloads } from './payloads'

/** Factor by which numbers with a fraction are multiplied to store them as whole numbers. */
export const fixedPoint = 100_000
const kind = 'SelectedContent'

export type PayloadContent = 'DocContent' | 'Drawings' | 'Slides'

/**
 * Writes the head: an empty address of the document and an empty theme, which nothing uses, the slide size in mm, and
 * the kind of the content that follows.
 */
export function writeHead(
  stream: MemoryStream,
  content: PayloadContent,
  { width, height } = { width: 1, height: 1 },
): void {
  for (const text of ['', '']) stream.writeString(text)
  for (const size of [width, height]) stream.writeInt32(Math.round(size * fixedPoint))
  stream.writeBool(true)
  stream.writeInt32(1)
  stream.writeString(kind)
  for (const count of [1, 1, 1]) stream.writeInt32(count)
  stream.writeString(content)
}

/**
 * Returns a reader for the bytes after the head. Returns undefined if the payload contains something else or is
 * damaged.
 */
export function readHead(payload: string, content: PayloadContent): BinaryStreamReader | undefined {
  const stream = readCountedBase64([detectPayloads(payload).ppt ?? ''])
  if (!stream) return undefined
  for (let text = 0; text < 2; text++) stream.readString()
  stream.skip(2 * 4 + 1 + 4)
  if (stream.readString() !== kind) return undefined
  stream.skip(3 * 4)
  return stream.readString() === content && !stream.damaged ? stream : undefined
}
