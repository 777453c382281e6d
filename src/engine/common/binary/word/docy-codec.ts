import type { Document } from '../../../word/document/document'
import { outsidePreview } from '../../../word/document/review/review-display'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import { readDocyFile } from './docy-file-reader'
import { writeDocyFile } from './docy-file-writer'
import { expectGlossary, tablesWithGlossary } from './glossary-table'

/** Who has the open document. */
interface DocumentHolder {
  document: Document
  /** A new one, with the events of the holder. */
  createDocument(): Document
}

/** Reads and writes the text document of the holder, which gets a document when it is whole. */
export function docyCodec(holder: DocumentHolder): DocumentCodec {
  return {
    kind: 'word',
    signature: 'DOCY',
    read(bytes) {
      const document = holder.createDocument()
      readDocyFile(bytes, document)
      expectGlossary(document)
      holder.document = document
    },
    write: () =>
      outsidePreview(holder.document, () => writeDocyFile(holder.document, tablesWithGlossary(holder.document))),
  }
}
