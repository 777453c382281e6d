/** What co-editing asks of a history: the bytes of its changes, in a form that others can apply and undo. */
import { objectRegistry } from '../object-registry'
import type { Change, UndoLockContext } from './change'
import { ContentChange } from './content-change'
import type { History } from './history'
import { HistoryItem } from './history-point'
import { PointDescriptionChange } from './stream-only-changes'

/** The bytes of each change from point `first` to point `last`. */
export function changeBytes(history: History, first = 0, last = history.index): Uint8Array[] {
  const { stream } = history
  return history.points
    .slice(first, last + 1)
    .flatMap(({ items }) => items)
    .filter(({ spanLength }) => spanLength > 0)
    .map(({ spanStart, spanLength }) => stream.data.slice(spanStart, spanStart + spanLength))
}

/** Writes the change of an item into the stream, anew when it has changed. */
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

/** Makes one change for each item out of every change of content. */
export function splitContentChanges(history: History, pointIndex: number): void {
  const point = history.points[pointIndex]
  if (!point) return
  point.items = point.items.flatMap(item => {
    const parts = item.change instanceof ContentChange ? item.change.splitByItem() : []
    const last = parts.pop()
    if (!last || parts.length === 0) return [item]
    const earlier = parts.map(change => writtenItem(history, change, item.needsRecalc))
    // The item stays the one that names the document's state.
    item.change = last
    writeItem(history, item)
    return [...earlier, item]
  })
}

/** Puts the description of a point in front of its changes, or replaces the one there. */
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

/** The length of all changes that were not sent yet as counted base64 texts, with a description for each point. */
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

/** Whether undoing the last `pointCount` points would touch what another user holds. */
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
