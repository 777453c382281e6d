/*
 * Stores the headers and footers of a text document as one record for headers and one for footers.
 * Inside them a part is a record whose type is its kind, and the blocks of the part are in a
 * content record below that. Writing takes the parts that the save context has collected by then.
 * Reading fills the two lists of the read state in the order of the file.
 */
import { ReadResult } from '../../base/records/type-length-records'
import { CHeaderFooterPart } from '../../../word/sections/header-footer-part'
import { DocyBodyReader } from './body-reader'
import { DocyBodyWriter } from './body-writer'
import type { DocyReadState } from './read-state'
import { HeaderFooterKind, HeaderFooterRecord, HeadersFootersRecord } from './record-numbers'
import type { CollectedPart, DocySaveContext } from './save-context'

/**
 * Writes the headers and footers. Must be called when all sections are written, because writing a section collects its
 * headers and footers.
 */
export function writeHeadersFooters(context: DocySaveContext): void {
  const { writer, headers, footers } = context
  const body = new DocyBodyWriter(context)
  const writeParts = (type: number, parts: readonly CollectedPart[]): void => {
    // An empty list gets no record, so a document with headers but no footers has only the first
    // of the two.
    if (parts.length === 0) return
    writer.writeItem(type, () => {
      for (const { kind, part } of parts) {
        writer.writeItem(kind, () => {
          writer.writeItem(HeaderFooterRecord.Content, () => body.writeContent(part.content.content))
        })
      }
    })
  }
  writeParts(HeadersFootersRecord.Headers, headers)
  writeParts(HeadersFootersRecord.Footers, footers)
}

const knownKinds: ReadonlySet<number> = new Set(Object.values(HeaderFooterKind))

export function readHeadersFooters(state: DocyReadState): void {
  const { stream, reader, document, headers, footers } = state
  const body = new DocyBodyReader(state)
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type !== HeadersFootersRecord.Headers && type !== HeadersFootersRecord.Footers) return ReadResult.ReadUnknown
    const isHeader = type === HeadersFootersRecord.Headers
    return reader.readRecords(length, (kind, partLength) => {
      // The part is created and listed before its kind is checked or its content read. A part
      // without a content record is therefore listed too, as an empty one.
      const part = new CHeaderFooterPart(document.headersFooters, isHeader ? 'header' : 'footer')
      ;(isHeader ? headers : footers).push({ kind, part })
      // A part of an unknown kind keeps its place in the list, but no section can show it.
      if (!knownKinds.has(kind)) return ReadResult.ReadUnknown
      return reader.readRecords(partLength, (inner, innerLength) => {
        if (inner === HeaderFooterRecord.Content) body.readInto(part.content, innerLength)
        return ReadResult.ReadOk
      })
    })
  })
}
