import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerOwner } from '../blocks/container-owner'
import type { DocumentPart } from '../text/fields/field-document'
import type { Document } from './document'

/** The body, headers and footers, and notes. */
export function textsOf(document: Document): readonly CBlockContainer[] {
  const { sections, footnotes, endnotes } = document
  return [document, ...sections.parts.map(({ content }) => content), ...footnotes.notes, ...endnotes.notes]
}

/** The text of the document that a container stands in: the body, or that of a header, a footer or a note. */
export function outermostText(container: CBlockContainer | undefined): CBlockContainer | undefined {
  let text = container
  while (text?.outerContainer && text.owner?.containerKind !== 'note') text = text.outerContainer
  return text
}

/** Headers, footers and notes are texts with an order of their own. */
export function isDocumentPart(owner: ContainerOwner): owner is ContainerOwner & DocumentPart {
  return 'kind' in owner
}
