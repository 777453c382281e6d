import { NeedsCode } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { Document } from '../../../word/document/document'
import type { BlockElement } from '../../../word/text/block-element'
import { readDocyFile } from './docy-file-reader'

export interface PastedText {
  readonly content: readonly BlockElement[]
  /** The last paragraph was copied with its mark: it stays a paragraph of its own. */
  readonly isLastMarkCopied: boolean
  /** A temporary one, which has the styles, lists, notes and comments of the text. */
  readonly document: Document
  /** Of the styles, only the names count: what the text looks like stands in it. */
  readonly hasOwnLook?: boolean
  /** Nothing says what the text looks like. */
  readonly isPlain?: boolean
}

/**
 * Reads what `DocyCopyWriter` wrote; undefined when it is damaged. Nothing of it is registered: whoever pastes copies the
 * elements, and takes over what they use.
 */
export function readForPaste(payload: string | Uint8Array): PastedText | undefined {
  return objectRegistry.withoutRegistration(() => {
    const document = objectRegistry.whileLoading(() => new Document())
    try {
      const { elementCount, isLastMarkCopied } = readDocyFile(payload, document, { paste: true })
      return { content: document.content.slice(0, elementCount), isLastMarkCopied, document }
    } catch (cause) {
      if (cause instanceof NeedsCode) throw cause
      return undefined
    }
  })
}
