import type { Point } from '../../common/graphics/matrix-2d'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { CBlockContainer } from './block-container'
import { applyingToAll, selectedDrawings, selectedRange } from './container-selection'
import { SelectionFlag } from './cursor-records'

// Points are positions on the page, in mm. Columns are those of the container, by their index.

/**
 * Converts a point of the page to the coordinates of the text, which can be rotated. For the text of a cell, the point
 * is in the coordinates of its table.
 */
export function toLocalPoint({ cellTransform, transform }: CBlockContainer, x: number, y: number): Point {
  const inverse = (cellTransform ?? transform)?.inverse()
  return inverse ? { x: inverse.mapX(x, y), y: inverse.mapY(x, y) } : { x, y }
}

export function hasLayout({ columns }: CBlockContainer): boolean {
  return columns.length > 0
}

/** Returns the index of the part of an element that is in a column of the container. */
export function elementPartFor({ columns }: CBlockContainer, index: number, columnIndex: number): number {
  let first = columnIndex
  while (first > 0 && columns[first - 1]!.first <= index && index <= columns[first - 1]!.last) first--
  const start = columns[first]?.start
  return columnIndex - first + (start?.index === index ? start.part : 0)
}

/** Returns the index of the element at a point of the text, or of the last one above it. */
export function elementIndexAt(
  container: CBlockContainer,
  x: number,
  y: number,
  columnIndex = container.currentColumn,
): number {
  const { content, columns } = container
  const column = columns[Math.max(0, Math.min(columnIndex, columns.length - 1))]
  if (!column || column.last < column.first) return Math.max(Math.min(column?.first ?? 0, content.length - 1), 0)
  if (column.floatingTables.length > 0 || column.frames.length > 0) {
    for (let index = column.first; index <= column.last; index++) {
      const element = content[index]!
      const isBeside = element.isFloating || column.isInClipGroup(index) || isInFrame(container, index, columnIndex)
      const { left, top, right, bottom } = element.getPartBounds(elementPartFor(container, index, columnIndex))
      if (isBeside && left <= x && x < right && top <= y && y < bottom) return index
    }
  }
  // Elements with higher indexes are further down, except for those beside the text.
  let [found, below] = [column.first, column.last + 1]
  const isBeside = (index: number): boolean =>
    content[index]!.isFloating === true || isInFrame(container, index, columnIndex)
  while (below - found > 1) {
    const middle = (found + below) >> 1
    let probe = middle
    if (column.frames.length > 0 || column.floatingTables.length > 0) while (probe < below && isBeside(probe)) probe++
    if (probe === below) below = middle
    else if (content[probe]!.placement.y <= y) found = probe
    else below = middle
  }
  if (found === column.first || found !== column.next?.index) return found
  // The whole element may have moved to the next column.
  const { top, bottom } = content[found]!.getPartBounds(elementPartFor(container, found, columnIndex))
  return top < bottom ? found : found - 1
}

function isInFrame({ content, columns }: CBlockContainer, index: number, columnIndex: number): boolean {
  const { x, xLimit, y } = content[index]!.placement
  return columns[columnIndex]!.frames.some(
    ({ left, right, top, bottom }) => left <= x && xLimit <= right && top <= y && y < bottom,
  )
}

/**
 * Returns the container's column that is on a page of the document and nearest to the point there. Returns 0 if there
 * is none.
 */
export function nearestColumnTo(container: CBlockContainer, x: number, y: number, absolutePage: number): number {
  let nearest = 0
  let least = Infinity
  for (const [index, { bounds }] of container.columns.entries()) {
    const page = container.pageOfColumn(index)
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

/** Vertical position in mm that is below all text. Used for points beyond the last column. */
const belowEverything = 10_000

/** Returns the place in the text for an object that is dropped at a point. */
export function getDropPlace(
  container: CBlockContainer,
  columnIndex: number,
  givenX: number,
  givenY: number,
  options: { readonly isDrawing?: boolean } = {},
): DropPlace | undefined {
  const { content, columns, owner } = container
  const column = Math.max(0, Math.min(columnIndex, columns.length - 1))
  const { x, y } = toLocalPoint(
    container,
    givenX,
    columnIndex < 0 ? 0 : columnIndex > column ? belowEverything : givenY,
  )
  const index = owner?.isFixedForm ? 0 : elementIndexAt(container, x, y, column)
  return content[index]?.getDropPlace(elementPartFor(container, index, column), x, y, options)
}

export function isPointInSelection(
  container: CBlockContainer,
  givenX: number,
  givenY: number,
  column: number,
): boolean {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.isPointInSelection(givenX, givenY, container.pageOfColumn(column))
  const { selection, applyToAll, content } = container
  if ((!selection.isUsed && !applyToAll) || selection.flag !== SelectionFlag.Common) return false
  const { x, y } = toLocalPoint(container, givenX, givenY)
  const index = elementIndexAt(container, x, y, column)
  const element = content[index]
  if (!element) return false
  const inElement = (): boolean => element.isPointInSelection(x, y, elementPartFor(container, index, column))
  if (applyToAll) return applyingToAll(element, inElement)
  const [first, last] = selectedRange(container)
  return (first < index && index < last) || ((index === first || index === last) && inElement())
}
