/** How payloads begin that hold drawings, slides, or text of shapes. */
import { readCountedBase64 } from '../base/counted-base64'
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'
import { detectPayloads } from './payloads'

/** Numbers with a fraction are stored as whole ones, so many times as large. */
export const fixedPoint = 100_000
const kind = 'SelectedContent'

export type PayloadContent = 'DocContent' | 'Drawings' | 'Slides'

/** The address of the document and its theme, which nobody needs, the size of slides in mm, and what follows. */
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

/** What stands behind the head; undefined for payloads that hold something else, and for damaged ones. */
export function readHead(payload: string, content: PayloadContent): BinaryStreamReader | undefined {
  const stream = readCountedBase64([detectPayloads(payload).ppt ?? ''])
  if (!stream) return undefined
  for (let text = 0; text < 2; text++) stream.readString()
  stream.skip(2 * 4 + 1 + 4)
  if (stream.readString() !== kind) return undefined
  stream.skip(3 * 4)
  return stream.readString() === content && !stream.damaged ? stream : undefined
}
