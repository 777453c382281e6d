import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { NeedsCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { Document } from '../document/document'

/** Reads a whole document with its tracked changes, without opening it. Undefined if the file is damaged. */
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

/** Runs a step outside the open document: what it creates isn't registered, and what it changes can't be undone. */
export function outsideDocument<Result>(step: () => Result): Result {
  return objectRegistry.withoutRegistration(() => runWithoutHistory(step))
}
