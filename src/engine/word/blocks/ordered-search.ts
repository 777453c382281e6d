import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'

interface ParagraphSearch {
  readonly isBackwards?: boolean
  /** Missing: the first element in that direction. */
  readonly start?: number
}

/** The next paragraph that passes the test, those in tables and content controls included. */
export function findParagraph(
  { content }: Pick<CBlockContainer, 'content'>,
  isMeant: (paragraph: CParagraph) => boolean,
  { isBackwards = false, start }: ParagraphSearch = {},
): CParagraph | undefined {
  const last = content.length - 1
  const first = isBackwards ? Math.min(start ?? last, last) : Math.max(start ?? 0, 0)
  for (let i = first; i >= 0 && i <= last; i += isBackwards ? -1 : 1) {
    const element = content[i]!
    if (isParagraph(element)) {
      if (isMeant(element)) return element
      continue
    }
    const inner = element.getContainers()
    for (const held of isBackwards ? inner.toReversed() : inner) {
      const found = findParagraph(held, isMeant, { isBackwards })
      if (found) return found
    }
  }
  return undefined
}

/** How elements are asked, one after the other, until one has an answer. */
interface OrderedSearch {
  readonly forward: boolean
  /** Begins with the element that has the cursor; missing: the whole text is gone through. */
  readonly fromCurrent?: boolean
  /** From the cursor to the end of the text; otherwise the part before it, which such a walk has left out. */
  readonly onward?: boolean
}

/** `ask` hears whether the element has the cursor from which the search goes on. */
export function findNextItem<Found>(
  { content, cursor, selection }: CBlockContainer,
  { forward, fromCurrent = false, onward = false }: OrderedSearch,
  ask: (element: BlockElement, search: Required<OrderedSearch>) => Found | undefined,
): Found | undefined {
  const current = selection.isUsed ? selection.start : cursor.index
  const last = content.length - 1
  const [edge, end] = forward ? [0, last] : [last, 0]
  const from = fromCurrent && onward ? current : edge
  const to = fromCurrent && !onward ? current : end
  for (let i = from; forward ? i <= to : i >= to; i += forward ? 1 : -1) {
    const element = content[i]
    const found = element && ask(element, { forward, fromCurrent: fromCurrent && i === current, onward })
    if (found !== undefined) return found
  }
  return undefined
}
