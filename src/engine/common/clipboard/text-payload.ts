import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { Document } from '../../word/document/document'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { glossaryTable, partsToCopy } from '../binary/word/glossary-table'
import { DocyCopyWriter } from '../binary/word/docy-copy-writer'
import { changesTable } from '../binary/word/paste-reader'
import { PayloadPrefix } from './payloads'

/**
 * Returns the payload of text that was copied in a text document, with its prefix. `withChanges` is the same text with
 * its tracked changes, if it has any.
 */
export function textPayload(fragment: CSelectedFragment, document: Document, withChanges?: CSelectedFragment): string {
  const writer = writerOf(fragment, document)
  if (withChanges) {
    const payload = writerOf(withChanges, document).getPayload({ withTheme: true })
    writer.addTable(changesTable, new TextEncoder().encode(payload))
  }
  return PayloadPrefix.doc + writer.getPayload({ withTheme: true })
}

function writerOf({ elements }: CSelectedFragment, document: Document): DocyCopyWriter {
  const writer = new DocyCopyWriter(document)
  const last = elements.at(-1)
  const copied = elements.map(({ element }) => element)
  writer.writeElements(copied, last?.isSelectedWhole === true || !isParagraph(last?.element))
  const parts = partsToCopy(copied, document)
  if (parts) writer.addTable(glossaryTable, parts)
  return writer
}
