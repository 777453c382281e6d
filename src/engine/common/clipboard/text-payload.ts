import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { Document } from '../../word/document/document'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { DocyCopyWriter } from '../binary/word/docy-copy-writer'
import { PayloadPrefix } from './payloads'

/** What was copied in the document, with its prefix. */
export function textPayload({ elements }: CSelectedFragment, document: Document): string {
  const writer = new DocyCopyWriter(document)
  const last = elements.at(-1)
  writer.writeElements(
    elements.map(({ element }) => element),
    last?.isSelectedWhole === true || !isParagraph(last?.element),
  )
  return PayloadPrefix.doc + writer.getPayload()
}
