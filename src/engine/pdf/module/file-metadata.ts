/** Reads and writes the XML text that describes a file. */
import { type PDFDocument, PDFName, PDFRawStream } from '@cantoo/pdf-lib'
import { contentOfStream } from './redaction/content-tokens'

const key = (name: string): PDFName => PDFName.of(name)
const metadata = key('Metadata')
/** First byte of compressed data. XML never begins with it. */
const packed = 0x78

/**
 * Decompresses the XML text that describes a file, and returns it. Returns undefined if there is none, or if it can't be
 * read. When the module writes a file, it keeps compressed XML but no longer says that it is compressed.
 */
export function unpackMetadata(raw: PDFDocument): string | undefined {
  const stream = raw.catalog.lookup(metadata)
  if (!(stream instanceof PDFRawStream)) return undefined
  if (stream.contents[0] === packed) stream.dict.set(key('Filter'), key('FlateDecode'))
  try {
    const bytes = Uint8Array.from(contentOfStream(stream), letter => letter.charCodeAt(0))
    const encoding = bytes[0] === 0xfe ? 'utf-16be' : bytes[0] === 0xff ? 'utf-16le' : 'utf-8'
    const text = new TextDecoder(encoding, { fatal: true }).decode(bytes)
    writeMetadata(raw, text)
    return text
  } catch {
    return undefined
  }
}

export function writeMetadata({ context, catalog }: PDFDocument, xml: string): void {
  const stream = context.stream(new TextEncoder().encode(xml), { Type: 'Metadata', Subtype: 'XML' })
  catalog.set(metadata, context.register(stream))
}
