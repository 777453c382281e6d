/** Defines the order in which a review goes through a document. */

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
 * Yields all paragraphs and tables after an element, or before it: first the rest of its own text, then the other
 * texts, and finally its own text again up to the element itself. Forwards, a table comes before its contents, and a
 * paragraph before its drawings. Backwards, both come after them.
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
  const textIndex = ordered.indexOf(outermostText(containerOf(start.parent)) ?? document)
  for (let step = 1; step <= texts.length; step++) {
    const text = ordered[(Math.max(textIndex, 0) + step) % texts.length]!
    for (const element of elementsOf(text.content, direction)) {
      yield element
      if (element === start) return
    }
  }
}

const inOrder = <Item>(items: readonly Item[], direction: Direction): readonly Item[] =>
  direction > 0 ? items : items.toReversed()

/** Yields the paragraphs and tables among the elements and inside them: in cells, content controls and drawings. */
export function* elementsOf(elements: readonly BlockElement[], direction: Direction): Generator<BlockElement, void> {
  for (let i = direction > 0 ? 0 : elements.length - 1; elements[i]; i += direction) {
    const element = elements[i]!
    if (hasChanges(element) && direction > 0) yield element
    for (const text of inOrder(textsIn(element), direction)) yield* elementsOf(text.content, direction)
    if (hasChanges(element) && direction < 0) yield element
  }
}

/** Whether the element can have tracked changes itself. A content control can't. */
const hasChanges = (element: BlockElement): boolean => isParagraph(element) || element instanceof Table

const textsIn = (element: BlockElement): readonly CBlockContainer[] =>
  isParagraph(element) ? textsInDrawings(element) : element.getContainers()

/** Yields what follows an element in its own text and in the texts around that, or what precedes it. */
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

/** Returns the element that contains the text. Undefined for the body of the document, headers, footers and notes. */
function holderOf(text: CBlockContainer): BlockElement | undefined {
  const { owner, outerContainer } = text
  if (owner?.containerKind === 'note') return undefined
  if (owner?.containerKind === 'shape') return owner.holder?.paragraph as (CParagraph & BlockElement) | undefined
  return outerContainer?.content.find(element => element.getContainers().includes(text))
}
