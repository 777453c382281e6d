/** The order in which a review goes through a document. */

import type { CBlockContainer } from '../../blocks/block-container'
import { Table } from '../../tables/table'
import type { BlockElement } from '../../text/block-element'
import type { Direction } from '../../text/item-contract'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import type { Document } from '../document'
import { outermostText, textsInDrawings } from '../document-texts'
import { shownHeadersAndFooters } from '../search/search-walk'

/**
 * All paragraphs and tables behind an element, or before it: those of its own text, then those of the others, and at last those of
 * its own text again up to itself. Tables come before what stands in them, and backwards behind that; so do paragraphs with drawings.
 */
export function* elementsFrom(
  document: Document,
  start: BlockElement,
  direction: Direction,
): Generator<BlockElement, void> {
  yield* elementsBeyond(start, direction)
  const texts: readonly CBlockContainer[] = [
    document,
    ...shownHeadersAndFooters(document),
    ...document.footnotes.notes,
    ...document.endnotes.notes,
  ]
  const ordered = inOrder(texts, direction)
  const own = ordered.indexOf(outermostText(containerOf(start.parent)) ?? document)
  for (let step = 1; step <= texts.length; step++) {
    const text = ordered[(Math.max(own, 0) + step) % texts.length]!
    for (const element of elementsOf(text.content, direction)) {
      yield element
      if (element === start) return
    }
  }
}

const inOrder = <Item>(items: readonly Item[], direction: Direction): readonly Item[] =>
  direction > 0 ? items : items.toReversed()

/** The paragraphs and tables among the elements, and in them: in cells, content controls and drawings. */
export function* elementsOf(elements: readonly BlockElement[], direction: Direction): Generator<BlockElement, void> {
  for (let i = direction > 0 ? 0 : elements.length - 1; elements[i]; i += direction) {
    const element = elements[i]!
    if (hasChanges(element) && direction > 0) yield element
    for (const text of inOrder(textsIn(element), direction)) yield* elementsOf(text.content, direction)
    if (hasChanges(element) && direction < 0) yield element
  }
}

/** A content control has none of its own. */
const hasChanges = (element: BlockElement): boolean => isParagraph(element) || element instanceof Table

const textsIn = (element: BlockElement): readonly CBlockContainer[] =>
  isParagraph(element) ? textsInDrawings(element) : element.getContainers()

/** The rest of the text that the element stands in, and of those around. */
function* elementsBeyond(start: BlockElement, direction: Direction): Generator<BlockElement, void> {
  if (direction > 0) for (const inner of textsIn(start)) yield* elementsOf(inner.content, direction)
  for (let element: BlockElement | undefined = start; element;) {
    const text = containerOf(element.parent)
    if (!text) return
    for (let i = element.index + direction; text.content[i]; i += direction)
      yield* elementsOf([text.content[i]!], direction)
    element = holderOf(text)
    if (!element) return
    const others = inOrder(textsIn(element), direction)
    for (const other of others.slice(others.indexOf(text) + 1)) yield* elementsOf(other.content, direction)
    if (hasChanges(element) && direction < 0) yield element
  }
}

/** What the text stands in. That of a note begins anew. */
function holderOf(text: CBlockContainer): BlockElement | undefined {
  const { owner, outerContainer } = text
  if (owner?.containerKind === 'note') return undefined
  if (owner?.containerKind === 'shape') return owner.holder?.paragraph as (CParagraph & BlockElement) | undefined
  return outerContainer?.content.find(element => element.getContainers().includes(text))
}
