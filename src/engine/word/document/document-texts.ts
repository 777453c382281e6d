import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerOwner } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import type { DocumentPart } from '../text/fields/field-document'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { drawnParagraphs } from '../text/run/drawn-texts'
import type { CRunElement } from '../text/run/run-element'
import type { Document } from './document'

/** Returns the texts of a document: the body, headers and footers, and notes. */
export function textsOf(document: Document): readonly CBlockContainer[] {
  const { sections, footnotes, endnotes } = document
  return [document, ...sections.parts.map(({ content }) => content), ...footnotes.notes, ...endnotes.notes]
}

/** Returns all texts of a document. The texts in drawings come before the text that contains the drawing. */
export function textsWithDrawings(document: Document): readonly CBlockContainer[] {
  return textsOf(document).flatMap(text => [...drawnTexts(text), text])
}

/** Returns the texts in the drawings of a text, including nested ones. Inner texts come first. */
export function drawnTexts(text: Pick<CBlockContainer, 'content'>): readonly CBlockContainer[] {
  return paragraphsOf(text)
    .flatMap(textsInDrawings)
    .flatMap(inner => [...drawnTexts(inner), inner])
}

const noTexts: readonly CBlockContainer[] = []

/** Returns the texts in the drawings of a paragraph, without nested ones. */
export function textsInDrawings(paragraph: CParagraph): readonly CBlockContainer[] {
  const inner: CParagraph[] = []
  for (const run of runsOf(paragraph)) if (run.holdsDrawings) inner.push(...drawnParagraphs(run))
  return textsAround(inner)
}

/** Returns the texts in a single drawing. */
export function textsInElement(element: CRunElement): readonly CBlockContainer[] {
  return textsAround(element.getParagraphs?.() ?? [])
}

function textsAround(paragraphs: readonly CParagraph[]): readonly CBlockContainer[] {
  if (paragraphs.length === 0) return noTexts
  const found = new Set<CBlockContainer>()
  for (const { parent } of paragraphs) {
    let inner = containerOf(parent)
    while (inner && inner.owner?.containerKind !== 'shape') inner = inner.outerContainer
    if (inner) found.add(inner)
  }
  return [...found]
}

/** Returns the body, header, footer or note that contains a text. */
export function outermostText(container: CBlockContainer | undefined): CBlockContainer | undefined {
  let text = container
  while (text?.outerContainer && text.owner?.containerKind !== 'note') text = text.outerContainer
  return text
}

/** Whether the owner is a header, a footer or a note. */
export function isDocumentPart(owner: ContainerOwner): owner is ContainerOwner & DocumentPart {
  return 'kind' in owner
}
