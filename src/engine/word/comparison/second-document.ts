import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { NeedsCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { Document } from '../document/document'

/** Reads a document that nobody opens, whole, with its tracked changes. Undefined when it is damaged. */
export function readSecondDocument(payload: string | Uint8Array): Document | undefined {
  return outsideDocument(() => {
    const document = objectRegistry.whileLoading(() => new Document())
    try {
      readDocyFile(payload, document)
      return document
    } catch (cause) {
      if (cause instanceof NeedsCode) throw cause
      return undefined
    }
  })
}

/** Nothing that is created or changed in the step belongs to the open document. */
export function outsideDocument<Result>(step: () => Result): Result {
  return objectRegistry.withoutRegistration(() => runWithoutHistory(step))
}
