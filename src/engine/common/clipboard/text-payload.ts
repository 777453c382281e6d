import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { Document } from '../../word/document/document'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { glossaryTable, promptsToCopy } from '../binary/word/glossary-table'
import { DocyCopyWriter } from '../binary/word/docy-copy-writer'
import { PayloadPrefix } from './payloads'

/** Returns the payload of text that was copied in a text document, with its prefix. */
export function textPayload({ elements }: CSelectedFragment, document: Document): string {
  const writer = new DocyCopyWriter(document)
  const last = elements.at(-1)
  const copied = elements.map(({ element }) => element)
  writer.writeElements(copied, last?.isSelectedWhole === true || !isParagraph(last?.element))
  const prompts = promptsToCopy(copied, document)
  if (prompts) writer.addTable(glossaryTable, prompts)
  return PayloadPrefix.doc + writer.getPayload({ withTheme: true })
}
