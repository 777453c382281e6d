import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { Document } from '../../word/document/document'
import { Table } from '../../word/tables/table'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { DocyCopyWriter } from '../binary/word/docy-copy-writer'
import { PayloadPrefix } from './payloads'

/** What was copied in the document, with its prefix. */
export function textPayload({ elements }: CSelectedFragment, document: Document): string {
  const writer = new DocyCopyWriter(document)
  for (const { element, isSelectedWhole } of elements) {
    if (isParagraph(element)) writer.writeParagraph(element, isSelectedWhole)
    else if (element instanceof Table) writer.writeTable(element)
  }
  return PayloadPrefix.doc + writer.getPayload()
}
