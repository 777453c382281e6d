import type { Document } from '../../../word/document/document'
import { outsidePreview } from '../../../word/document/review/review-display'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import { readDocyFile } from './docy-file-reader'
import { writeDocyFile } from './docy-file-writer'
import { expectGlossary, tablesWithGlossary } from './glossary-table'

/** Owner of the open document. */
interface DocumentHolder {
  document: Document
  /** Returns a new document that reports its events to the holder. */
  createDocument(): Document
}

/** Returns a codec for the text document of `holder`, which is only replaced by one that was read completely. */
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
    write: userName =>
      outsidePreview(holder.document, () =>
        writeDocyFile(holder.document, tablesWithGlossary(holder.document), userName),
      ),
  }
}
