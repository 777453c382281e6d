/** The order in which a review goes through a document. */

import type { CBlockContainer } from '../../blocks/block-container'
import { Table } from '../../tables/table'
import type { BlockElement } from '../../text/block-element'
import type { Direction } from '../../text/item-contract'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import type { Document } from '../document'
import { outermostText } from '../document-texts'
import { shownHeadersAndFooters } from '../search/search-walk'

/**
 * All paragraphs and tables behind an element, or before it: those of its own text, then those of the others, and at last those of
 * its own text again up to itself. A table comes before what stands in it, and backwards behind that.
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

/** The paragraphs and tables among the elements, and in them. */
export function* elementsOf(elements: readonly BlockElement[], direction: Direction): Generator<BlockElement, void> {
  for (let i = direction > 0 ? 0 : elements.length - 1; elements[i]; i += direction) {
    const element = elements[i]!
    const isTable = element instanceof Table
    if (isParagraph(element) || (isTable && direction > 0)) yield element
    for (const text of inOrder(element.getContainers(), direction)) yield* elementsOf(text.content, direction)
    if (isTable && direction < 0) yield element
  }
}

/** The rest of the text that the element stands in. */
function* elementsBeyond(start: BlockElement, direction: Direction): Generator<BlockElement, void> {
  let text = containerOf(start.parent)
  if (direction > 0) for (const inner of start.getContainers()) yield* elementsOf(inner.content, direction)
  for (let { index } = start; text && index >= 0;) {
    for (let i = index + direction; text.content[i]; i += direction) yield* elementsOf([text.content[i]!], direction)
    const inner: CBlockContainer = text
    text = inner.owner?.containerKind === 'note' ? undefined : inner.outerContainer
    const holder: BlockElement | undefined = text?.content.find(element => element.getContainers().includes(inner))
    const others = inOrder(holder?.getContainers() ?? [], direction)
    for (const other of others.slice(others.indexOf(inner) + 1)) yield* elementsOf(other.content, direction)
    if (holder instanceof Table && direction < 0) yield holder
    index = holder?.index ?? -1
  }
}
