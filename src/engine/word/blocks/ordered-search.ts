import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'

interface ParagraphSearch {
  readonly isBackwards?: boolean
  /** Index of the element where the search starts. Default: the first element in the search direction. */
  readonly start?: number
}

/** Returns the next paragraph for which `matches` returns true, including those in tables and content controls. */
export function findParagraph(
  { content }: Pick<CBlockContainer, 'content'>,
  matches: (paragraph: CParagraph) => boolean,
  { isBackwards = false, start }: ParagraphSearch = {},
): CParagraph | undefined {
  const last = content.length - 1
  const first = isBackwards ? Math.min(start ?? last, last) : Math.max(start ?? 0, 0)
  for (let i = first; i >= 0 && i <= last; i += isBackwards ? -1 : 1) {
    const element = content[i]!
    if (isParagraph(element)) {
      if (matches(element)) return element
      continue
    }
    const inner = element.getContainers()
    for (const container of isBackwards ? inner.toReversed() : inner) {
      const found = findParagraph(container, matches, { isBackwards })
      if (found) return found
    }
  }
  return undefined
}

/** Direction and range of a search that goes through the elements until one returns a result. */
interface OrderedSearch {
  readonly forward: boolean
  /**
   * Whether the search covers only one side of the cursor, which depends on `onward`. Otherwise it covers the whole
   * text.
   */
  readonly fromCurrent?: boolean
  /**
   * Only used with `fromCurrent`: whether the search begins at the cursor. Otherwise it begins at the edge of the text
   * and ends at the cursor.
   */
  readonly onward?: boolean
}

/**
 * Returns the first result of `ask` that isn't undefined. `ask` gets `fromCurrent` as true only for the element with
 * the cursor.
 */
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
