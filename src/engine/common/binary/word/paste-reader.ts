import { history } from '../../base/history/history'
import { NeedsCode } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { Document } from '../../../word/document/document'
import type { BlockElement } from '../../../word/text/block-element'
import { readDocyFile } from './docy-file-reader'
import { keptTablesOf } from './kept-tables'

export interface PastedText {
  readonly content: readonly BlockElement[]
  /** Whether the last paragraph was copied with its mark, so that it stays a separate paragraph. */
  readonly isLastMarkCopied: boolean
  /** Temporary document with the styles, lists, notes and comments of the text. */
  readonly document: Document
  /** Whether the text contains its whole appearance, so that only the names of its styles matter. */
  readonly hasOwnLook?: boolean
  /**
   * Whether the text of a web page has no formatting, so that it gets the look of the text around it. Otherwise it only
   * gets the fonts and sizes that it lacks. Undefined for other text.
   */
  readonly isPlain?: boolean
  /** Whether tracked changes in `content` are pasted as such. */
  readonly hasChanges?: boolean
  /** Reads the same text with its tracked changes. Missing if it has none. */
  readonly readWithChanges?: () => PastedText | undefined
}

/** Table of a copied payload that contains another payload: the same text with its tracked changes. */
export const changesTable = 13

/**
 * Reads text that `DocyCopyWriter` wrote. Returns undefined if it is damaged. Throws `NeedsCode` if code must be loaded
 * first. The elements are not registered, so the caller must copy them, with everything that they use.
 */
export function readForPaste(payload: string | Uint8Array): PastedText | undefined {
  return objectRegistry.withoutRegistration(() => {
    const document = objectRegistry.whileLoading(() => new Document())
    try {
      const { elementCount, isLastMarkCopied } = readDocyFile(payload, document, { paste: true })
      history.recalcData.dropSource(document.styles)
      const text = { content: document.content.slice(0, elementCount), isLastMarkCopied, document }
      const tracked = keptTablesOf(document).get(changesTable)
      if (!tracked) return text
      const readWithChanges = (): PastedText | undefined => {
        const textWithChanges = readForPaste(tracked)
        return textWithChanges && { ...textWithChanges, hasChanges: true }
      }
      return { ...text, readWithChanges }
    } catch (cause) {
      if (cause instanceof NeedsCode) throw cause
      return undefined
    }
  })
}
