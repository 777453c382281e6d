/**
 * The parts of the history that editing with other users needs: the bytes of its changes, which others can apply and
 * undo.
 */
import { objectRegistry } from '../object-registry'
import type { Change, UndoLockContext } from './change'
import { ContentChange } from './content-change'
import type { History } from './history'
import { HistoryItem } from './history-point'
import { PointDescriptionChange } from './stream-only-changes'

/** Returns the bytes of each change from the point `first` to the point `last`. */
export function changeBytes(history: History, first = 0, last = history.index): Uint8Array[] {
  const { stream } = history
  return history.points
    .slice(first, last + 1)
    .flatMap(({ items }) => items)
    .filter(({ spanLength }) => spanLength > 0)
    .map(({ spanStart, spanLength }) => stream.data.slice(spanStart, spanStart + spanLength))
}

/** Appends the change of an item to the stream. Also used to write it again after it was modified. */
export function writeItem(history: History, item: HistoryItem): void {
  item.spanStart = history.stream.pos
  history.writeChange(item.change)
  item.spanLength = history.stream.pos - item.spanStart
}

function writtenItem(history: History, change: Change, needsRecalc: boolean): HistoryItem {
  const item = new HistoryItem(change, 0, 0, needsRecalc)
  writeItem(history, item)
  return item
}

/** Replaces every change of several content items in a point by one change per item. */
export function splitContentChanges(history: History, pointIndex: number): void {
  const point = history.points[pointIndex]
  if (!point) return
  point.items = point.items.flatMap(item => {
    const parts = item.change instanceof ContentChange ? item.change.splitByItem() : []
    const last = parts.pop()
    if (!last || parts.length === 0) return [item]
    const earlier = parts.map(change => writtenItem(history, change, item.needsRecalc))
    // The existing item is kept for the last part, because it identifies the state of the document.
    item.change = last
    writeItem(history, item)
    return [...earlier, item]
  })
}

/** Adds the description of a point before its changes, or replaces the existing one. */
export function insertPointDescription(
  history: History,
  pointIndex: number,
  further: PointDescriptionChange['further'],
): void {
  const point = history.points[pointIndex]
  if (!point) return
  if (point.items[0]?.change instanceof PointDescriptionChange) point.items.shift()
  const change = new PointDescriptionChange()
  change.valueA = history.descriptionValueA
  change.valueB = history.descriptionValueB
  change.description = point.description
  change.itemCount = point.items.length
  change.pointIndex = pointIndex
  change.further = further
  point.items.unshift(writtenItem(history, change, false))
}

/** Returns the total length of all unsent changes as counted base64 texts, including a description for each point. */
export function estimateChangesSize(history: History): number {
  const description = textSize(2 * objectRegistry.id.length + 8 + PointDescriptionChange.bodySize)
  let size = 0
  for (const { items } of history.points.slice(history.savedIndex + 1, history.index + 1)) {
    if (!(items[0]?.change instanceof PointDescriptionChange)) size += description
    for (const { spanLength } of items) size += textSize(spanLength)
  }
  return size
}

function textSize(byteCount: number): number {
  return `${byteCount};`.length + 4 * Math.ceil(byteCount / 3)
}

/** Whether undoing the last `pointCount` points would affect objects that another user has locked. */
export function isUndoLocked(history: History, pointCount: number): boolean {
  let isLocked = false
  let nesting = 1
  const context: UndoLockContext = {
    document: history.document,
    isLocked: () => isLocked,
    lock: () => (isLocked = true),
    isOutsideNesting: () => nesting <= 0,
  }
  const first = history.index + 1 - pointCount
  if (first < 0) return false
  for (const point of history.points.slice(first, history.index + 1).reverse()) {
    nesting = 1
    const steps = [...point.nesting]
    for (const [i, { change }] of point.items.entries()) {
      while (steps[0] && steps[0].itemIndex <= i) nesting += steps.shift()?.delta ?? 0
      change.checkLock?.(context)
      if (isLocked) return true
    }
  }
  return false
}
