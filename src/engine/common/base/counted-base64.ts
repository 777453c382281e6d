import { decodeBase64, encodeBase64 } from './base64'
import { BinaryStreamReader } from './binary-stream-reader'

/** Encodes bytes as text for data exchange: the number of bytes, ";" and the bytes in base64. */
export function encodeCountedBase64(bytes: Uint8Array): string {
  return `${bytes.length};${encodeBase64(bytes)}`
}

/**
 * Returns one reader for the joined contents of all texts, or undefined if a text doesn't contain the number of bytes
 * that it declares.
 */
export function readCountedBase64(texts: readonly string[]): BinaryStreamReader | undefined {
  const contents: Uint8Array[] = []
  for (const text of texts) {
    const [, count, base64] = /^(\d+);(.*)$/s.exec(text) ?? []
    const content = base64 === undefined ? undefined : decodeBase64(base64)
    if (content?.length !== Number(count)) return undefined
    contents.push(content)
  }
  const joined = new Uint8Array(contents.reduce((total, content) => total + content.length, 0))
  let end = 0
  for (const content of contents) {
    joined.set(content, end)
    end += content.length
  }
  return new BinaryStreamReader(joined)
}
