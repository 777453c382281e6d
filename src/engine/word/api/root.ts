import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { CJsonReader } from '../../common/json/json-reader'
import { Document } from '../document/document'
import type { ApiObject } from './api-object'
import { ApiDocument } from './document'
import { objectsFromJson } from './from-json'
import { SharedApi } from './shared-root'
import type { NewTable } from './table'

/** The object `Api` for scripts in text documents. */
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

  /** Returns a copy of the document that isn't shown. Changes in it aren't recorded for undo. */
  CreateDocumentCopy(): ApiDocument | null {
    return runWithoutHistory(() =>
      objectRegistry.whileLoading(() => {
        const copy = new Document()
        readDocyFile(writeDocyFile(this.text), copy)
        return new ApiDocument(copy)
      }),
    )
  }

  /**
   * Creates the object or objects that a text from `ToJSON` describes. They aren't in any document yet. Returns null
   * for any other text.
   */
  FromJSON(text: unknown): ApiObject | readonly ApiObject[] | null {
    return objectsFromJson(new CJsonReader({ document: this.text }), text)
  }
}
