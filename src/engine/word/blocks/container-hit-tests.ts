import type { Point } from '../../common/graphics/matrix-2d'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { CBlockContainer } from './block-container'
import { applyingToAll, selectedDrawings, selectedRange } from './container-selection'
import { SelectionFlag } from './cursor-records'

// Unless stated otherwise, pages are those of the container, and points are positions on them in mm.

/** Converts a point of the page to the coordinates of the text, which can be rotated. */
export function toLocalPoint({ transform }: CBlockContainer, x: number, y: number): Point {
  const inverse = transform?.inverse()
  return inverse ? { x: inverse.mapX(x, y), y: inverse.mapY(x, y) } : { x, y }
}

export function hasLayout({ columns }: CBlockContainer): boolean {
  return columns.length > 0
}

/** Returns which page of the element is shown on a page of the container. */
export function elementPartFor({ columns }: CBlockContainer, index: number, page: number): number {
  let first = page
  while (first > 0 && columns[first - 1]!.first <= index && index <= columns[first - 1]!.last) first--
  const start = columns[first]?.start
  return page - first + (start?.index === index ? start.part : 0)
}

/** Returns the index of the element at a point of the text, or of the last one above it. */
export function elementIndexAt(
  container: CBlockContainer,
  x: number,
  y: number,
  pageIndex = container.currentColumn,
): number {
  const { content, columns } = container
  const page = columns[Math.max(0, Math.min(pageIndex, columns.length - 1))]
  if (!page || page.last < page.first) return Math.max(Math.min(page?.first ?? 0, content.length - 1), 0)
  if (page.floatingTables.length > 0 || page.frames.length > 0) {
    for (let index = page.first; index <= page.last; index++) {
      const element = content[index]!
      const isBeside = element.isFloating || page.isInClipGroup(index) || isInFrame(container, index, pageIndex)
      const { left, top, right, bottom } = element.getPageBounds(elementPartFor(container, index, pageIndex))
      if (isBeside && left <= x && x < right && top <= y && y < bottom) return index
    }
  }
  // Elements with higher indexes are further down, except for those beside the text.
  let [found, below] = [page.first, page.last + 1]
  const isBeside = (index: number): boolean =>
    content[index]!.isFloating === true || isInFrame(container, index, pageIndex)
  while (below - found > 1) {
    const middle = (found + below) >> 1
    let probe = middle
    if (page.frames.length > 0 || page.floatingTables.length > 0) while (probe < below && isBeside(probe)) probe++
    if (probe === below) below = middle
    else if (content[probe]!.placement.y <= y) found = probe
    else below = middle
  }
  if (found === page.first || found !== page.next?.index) return found
  // The whole element may have moved to the next page.
  const { top, bottom } = content[found]!.getPageBounds(elementPartFor(container, found, pageIndex))
  return top < bottom ? found : found - 1
}

function isInFrame({ content, columns }: CBlockContainer, index: number, pageIndex: number): boolean {
  const { x, xLimit, y } = content[index]!.placement
  return columns[pageIndex]!.frames.some(
    ({ left, right, top, bottom }) => left <= x && xLimit <= right && top <= y && y < bottom,
  )
}

/**
 * Returns the container's page that is on a page of the document and nearest to the point there. Returns 0 if there is
 * none.
 */
export function nearestColumnTo(container: CBlockContainer, x: number, y: number, absolutePage: number): number {
  let nearest = 0
  let least = Infinity
  for (const [index, { bounds }] of container.columns.entries()) {
    const page = container.absolutePage(index)
    if (page > absolutePage) break
    if (page !== absolutePage) continue
    const { left, top, right, bottom } = bounds
    const across = Math.min(Math.abs(x - left), Math.abs(x - right))
    const down = Math.min(Math.abs(y - top), Math.abs(y - bottom))
    const [isInside, isBetween] = [left < x && x < right, top < y && y < bottom]
    if (isInside && isBetween) return index
    const distance = isInside ? down : isBetween ? across : Math.max(across, down)
    if (distance >= least) continue
    nearest = index
    least = distance
  }
  return nearest
}

/** Vertical position in mm that is below all text. Used for points beyond the last page. */
const belowEverything = 10_000

/** Returns the place in the text for an object that is dropped at a point. */
export function getDropPlace(
  container: CBlockContainer,
  pageIndex: number,
  givenX: number,
  givenY: number,
  options: { readonly isDrawing?: boolean } = {},
): DropPlace | undefined {
  const { content, columns, owner } = container
  const page = Math.max(0, Math.min(pageIndex, columns.length - 1))
  const { x, y } = toLocalPoint(container, givenX, pageIndex < 0 ? 0 : pageIndex > page ? belowEverything : givenY)
  const index = owner?.isFixedForm ? 0 : elementIndexAt(container, x, y, page)
  return content[index]?.getDropPlace(elementPartFor(container, index, page), x, y, options)
}

export function isPointInSelection(container: CBlockContainer, givenX: number, givenY: number, page: number): boolean {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.isPointInSelection(givenX, givenY, container.absolutePage(page))
  const { selection, applyToAll, content } = container
  if ((!selection.isUsed && !applyToAll) || selection.flag !== SelectionFlag.Common) return false
  const { x, y } = toLocalPoint(container, givenX, givenY)
  const index = elementIndexAt(container, x, y, page)
  const element = content[index]
  if (!element) return false
  const inElement = (): boolean => element.isPointInSelection(x, y, elementPartFor(container, index, page))
  if (applyToAll) return applyingToAll(element, inElement)
  const [first, last] = selectedRange(container)
  return (first < index && index < last) || ((index === first || index === last) && inElement())
}
