/** Reads and writes the XML texts that describe a file, its pages and its pictures. */
import { decodePDFRawStream, type PDFDocument, PDFName, PDFRawStream, type PDFRef } from '@cantoo/pdf-lib'

const key = (name: string): PDFName => PDFName.of(name)
const metadata = key('Metadata')
/** First byte of compressed data. XML never begins with it. */
const packed = 0x78

/**
 * Protects all XML texts of a file that the WebAssembly module will write again. Otherwise the module would forget that
 * they are compressed, and would not encrypt them. It recognises these texts by their subtype, so the subtype becomes a
 * separate object, which the module doesn't look up.
 */
export function guardMetadata({ context }: PDFDocument): void {
  let ownObject: PDFRef | undefined
  for (const [, stream] of context.enumerateIndirectObjects()) {
    if (!(stream instanceof PDFRawStream) || stream.dict.lookup(key('Type')) !== metadata) continue
    repairFilter(stream)
    if (stream.dict.get(key('Subtype')) !== key('XML')) continue
    stream.dict.set(key('Subtype'), (ownObject ??= context.register(key('XML'))))
  }
}

/** Marks a text as compressed again if the WebAssembly module has written it without this mark. */
function repairFilter({ dict, contents }: PDFRawStream): void {
  if (contents[0] === packed && !dict.has(key('Filter'))) dict.set(key('Filter'), key('FlateDecode'))
}

/** Returns the XML text that describes the whole file, or undefined if there is none or it can't be read. */
export function readMetadata({ catalog }: PDFDocument): string | undefined {
  const stream = catalog.lookup(metadata)
  if (!(stream instanceof PDFRawStream)) return undefined
  repairFilter(stream)
  try {
    const bytes = decodePDFRawStream(stream).decode()
    const encoding = bytes[0] === 0xfe ? 'utf-16be' : bytes[0] === 0xff ? 'utf-16le' : 'utf-8'
    return new TextDecoder(encoding, { fatal: true }).decode(bytes)
  } catch {
    return undefined
  }
}

export function writeMetadata({ context, catalog }: PDFDocument, xml: string): void {
  const stream = context.stream(new TextEncoder().encode(xml), { Type: 'Metadata', Subtype: 'XML' })
  catalog.set(metadata, context.register(stream))
}
