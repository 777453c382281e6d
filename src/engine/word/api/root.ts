import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { CJsonReader } from '../../common/json/json-reader'
import { readJson } from '../../common/json/read-json'
import { Document } from '../document/document'
import { wrapAll, wrapObject, type ApiObject } from './api-object'
import { ApiDocument } from './document'
import { SharedApi } from './shared-root'
import type { NewTable } from './table'

/** What scripts in text documents find as `Api`. */
export class TextApi extends SharedApi {
  protected readonly text: Document

  constructor(document: Document) {
    super()
    this.text = document
  }

  protected get newTable(): NewTable {
    const { text } = this
    return { text, width: text.lastSection.getTextWidth(), styleId: text.styles.findIdByName('Table Grid') }
  }

  GetDocument(): ApiDocument {
    return new ApiDocument(this.text)
  }

  /** Nobody sees it, and what changes in it is not recorded. */
  CreateDocumentCopy(): ApiDocument | null {
    return runWithoutHistory(() =>
      objectRegistry.whileLoading(() => {
        const copy = new Document()
        readDocyFile(writeDocyFile(this.text), copy)
        return new ApiDocument(copy)
      }),
    )
  }

  /** What `ToJSON` has written: an object that stands nowhere yet, or several. Null for any other text. */
  FromJSON(text: unknown): ApiObject | readonly ApiObject[] | null {
    if (typeof text !== 'string') return null
    const read: object | undefined = readJson(new CJsonReader({ document: this.text }), text)
    return Array.isArray(read) ? wrapAll(read) : wrapObject(read)
  }
}
