import type { CBlockContainer } from '../../blocks/block-container'
import { nextSearchResult } from '../../blocks/text-queries'
import { DocPosType } from '../../text/block-element'
import type { Document } from '../document'
import { currentText } from '../position-types'

/** The parts of a document, in the order in which a search goes through them and round again. */
const parts: readonly (readonly [DocPosType, (document: Document) => readonly CBlockContainer[]])[] = [
  [DocPosType.Content, document => [document]],
  [DocPosType.Footnotes, ({ footnotes }) => footnotes.notes],
  [DocPosType.Endnotes, ({ endnotes }) => endnotes.notes],
  [DocPosType.HdrFtr, ({ sections }) => sections.parts.map(({ content }) => content)],
]

/** The id of the next result: from the cursor on, through the other parts, and from the start of its own part. */
export function findNextResult(document: Document, forward: boolean): string | undefined {
  const current = currentText(document)
  const own = Math.max(
    parts.findIndex(([type]) => type === document.cursor.type),
    0,
  )
  for (let step = 0; step <= parts.length; step++) {
    const texts = parts[(own + step) % parts.length]![1](document)
    const ordered = forward ? texts : texts.toReversed()
    const start = step === 0 ? Math.max(ordered.indexOf(current), 0) : 0
    for (const text of ordered.slice(start)) {
      const found = nextSearchResult(text, { forward, fromCursor: step === 0 && text === current })
      if (found !== undefined) return found
    }
  }
  return undefined
}
