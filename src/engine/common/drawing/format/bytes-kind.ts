/*
 * Stores byte arrays as record fields in two forms. The usual one puts a 32-bit length before the
 * bytes; the one from `withoutLength` writes only the bytes and relies on the caller or the end of
 * the stream for the length. Both share the base64 conversion and the comparison.
 */
import { decodeBase64, encodeBase64 } from '../../base/base64'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind } from '../../base/records/records'
import { hasSameItems } from '../../base/same-items'

/**
 * Binary data that is never interpreted, but is kept when the document is saved. Plain objects contain it as base64.
 */
class BytesKind extends Kind<Uint8Array> {
  write(stream: MemoryStream, value: Uint8Array): void {
    stream.writeInt32(value.length)
    stream.writeBytes(value)
  }

  read(stream: BinaryStreamReader): Uint8Array {
    return stream.readBytes(stream.readUInt32())
  }

  override get withoutLength(): Kind<Uint8Array> {
    // `bareBytes` is declared further down, which works because the getter runs only when it is
    // called, after the module has loaded.
    return bareBytes
  }

  override toPlain(value: Uint8Array): string {
    return encodeBase64(value)
  }

  override fromPlain(plain: unknown): Uint8Array | undefined {
    return typeof plain === 'string' ? decodeBase64(plain) : undefined
  }

  override isSame(a: Uint8Array, b: Uint8Array): boolean {
    return hasSameItems(a, b)
  }
}

class BareBytesKind extends BytesKind {
  override write(stream: MemoryStream, value: Uint8Array): void {
    stream.writeBytes(value)
  }

  /**
   * Without a `length`, this takes everything up to the end of the stream.
   */
  override read(stream: BinaryStreamReader, length = stream.bytesLeft): Uint8Array {
    return stream.readBytes(length)
  }
}

export const bytes = new BytesKind()
const bareBytes = new BareBytesKind()
