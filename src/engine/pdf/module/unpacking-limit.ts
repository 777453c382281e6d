import { decodePDFRawStream, PDFDocument, PDFRawStream } from '@cantoo/pdf-lib'

/** Largest size of unpacked data, in bytes. */
const mostUnpacked = 128 * 1024 * 1024

interface Unpacker {
  /** Returns a buffer for at least `size` bytes. */
  ensureBuffer(size: number): Uint8Array
}

let isLimited = false

/** Makes the library refuse small streams that would fill the memory when they are unpacked. */
export async function limitUnpacking(): Promise<void> {
  if (isLimited) return
  isLimited = true
  const { context } = await PDFDocument.create({ updateMetadata: false })
  const packed = PDFRawStream.of(context.obj({ Filter: 'RunLengthDecode' }), new Uint8Array())
  // The library has one class for all kinds of packed data, but doesn't export it.
  const unpacker: Unpacker = Object.getPrototypeOf(Object.getPrototypeOf(decodePDFRawStream(packed)))
  const { ensureBuffer } = unpacker
  unpacker.ensureBuffer = function (this: Unpacker, size) {
    if (size > mostUnpacked) throw new RangeError('The data of the file are too large')
    return ensureBuffer.call(this, size)
  }
}
