import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { DrawingAction } from '../../common/drawing/control/commands/drawing-actions'
import type { DrawingOrder } from '../../common/drawing/control/commands/interface-records'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { drawingRelativeHeight, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { allDrawings, graphicOf } from './drawing-holders'
import { heightOf } from './page-drawing-lists'
import type { WordDrawingsManager } from './drawings-manager'

/** Difference in stacking height between a new drawing and the highest existing one. */
const step = 1024
const highest = 0x7fff_ffff

/**
 * Returns the floating drawings of a document from back to front. Drawings with equal stacking heights are in text
 * order.
 */
export function floatingOrder(document: Document): readonly CParagraphDrawing[] {
  return allDrawings(document)
    .filter(({ isInline }) => !isInline)
    .sort((a, b) => heightOf(a) - heightOf(b))
}

/**
 * Returns the stacking height for a new drawing in front of all others. All drawings are renumbered if the largest
 * number would be exceeded. Part of the caller's undo step.
 */
export function freshRelativeHeight(document: Document): number {
  const order = floatingOrder(document)
  const last = order.at(-1)
  const next = last ? heightOf(last) + step : step
  if (next <= highest) return next
  const heights = order.map((_, index) => (index + 1) * step)
  order.forEach((drawing, index) => setHeight(drawing, heights[index]!))
  return (order.length + 1) * step
}

function setHeight(drawing: CParagraphDrawing, height: number): void {
  if (drawing.relativeHeight !== height) drawingRelativeHeight.set(drawing, height)
}

/** Returns the order after the move. The selected drawings keep their relative order. */
export function reorder<Item>(order: readonly Item[], isSelected: (item: Item) => boolean, move: DrawingOrder): Item[] {
  const selected = order.filter(isSelected)
  const others = order.filter(item => !isSelected(item))
  if (move === 'front') return [...others, ...selected]
  if (move === 'back') return [...selected, ...others]
  // Each run of selected neighbours passes one unselected item. Moving backward is moving forward in the reversed
  // order.
  const result = move === 'forward' ? [...order] : order.toReversed()
  for (let end = result.length - 2; end >= 0; end--) {
    if (!isSelected(result[end]!) || isSelected(result[end + 1]!)) continue
    let start = end
    while (start > 0 && isSelected(result[start - 1]!)) start--
    const [passed] = result.splice(end + 1, 1)
    result.splice(start, 0, passed!)
    end = start
  }
  return move === 'forward' ? result : result.toReversed()
}

/**
 * Returns the stacking heights that must change so that all of them ascend in this order. Drawings that weren't moved
 * keep their heights if there is room between them.
 */
export function heightsFor(order: readonly number[], isMoved: (index: number) => boolean): ReadonlyMap<number, number> {
  const changes = new Map<number, number>()
  let lower = -1
  for (let index = 0; index < order.length;) {
    if (!isMoved(index)) {
      const height = Math.max(order[index]!, lower + 1)
      if (height !== order[index]) changes.set(index, height)
      lower = height
      index++
      continue
    }
    let end = index
    while (end < order.length && isMoved(end)) end++
    const count = end - index
    const upper = order[end]
    for (let placed = 0; placed < count; placed++, index++) {
      if (upper === undefined) lower += step
      else if (count < upper - lower || placed > 0) {
        const room = Math.floor((upper - lower) / (count + 1 - placed))
        lower += Math.max(room, 1)
      } else lower += 1
      changes.set(index, lower)
    }
  }
  return changes
}

interface NewHeight {
  readonly drawing: CParagraphDrawing
  readonly height: number
}

/**
 * Returns the stacking heights that must change for this order. Drawings that weren't moved keep their heights if
 * possible.
 */
function newHeights(
  order: readonly CParagraphDrawing[],
  isMoved: (drawing: CParagraphDrawing) => boolean,
): readonly NewHeight[] {
  const changes = heightsFor(order.map(heightOf), index => isMoved(order[index]!))
  const isTooHigh = [...changes.values()].some(height => height > highest)
  return order.flatMap((drawing, index) => {
    const height = isTooHigh ? (index + 1) * step : changes.get(index)
    return height === undefined ? [] : [{ drawing, height }]
  })
}

/** Brings drawings in front of all others and keeps their order. Part of the caller's undo step. */
export function bringToFront(document: Document, drawings: ReadonlySet<CParagraphDrawing>): void {
  const matches = (drawing: CParagraphDrawing): boolean => drawings.has(drawing)
  const order = reorder(floatingOrder(document), matches, 'front')
  for (const { drawing, height } of newHeights(order, matches)) setHeight(drawing, height)
}

/**
 * Stacks drawings, given from back to front, above the first `position` others. Without `position`, they are placed
 * above all others. Part of the caller's undo step.
 */
export function stackAt(document: Document, drawings: readonly CParagraphDrawing[], position?: number): void {
  const matches = (drawing: CParagraphDrawing): boolean => drawings.includes(drawing)
  const others = floatingOrder(document).filter(drawing => !matches(drawing))
  const order = others.toSpliced(position ?? others.length, 0, ...drawings)
  for (const { drawing, height } of newHeights(order, matches)) setHeight(drawing, height)
}

/**
 * Moves the selected floating drawings forward or backward as one undo step. Nothing moves if another user has locked a
 * drawing that would change.
 */
export function changeHeights(
  { document }: WordDrawingsManager,
  selected: readonly GraphicObjectBase[],
  move: DrawingOrder,
): void {
  const before = floatingOrder(document)
  const isSelected = (drawing: CParagraphDrawing): boolean => {
    const graphic = graphicOf(drawing)
    return graphic !== undefined && selected.includes(graphic)
  }
  const after = reorder(before, isSelected, move)
  if (after.every((drawing, index) => drawing === before[index])) return
  const heights = newHeights(after, isSelected)
  const elements = heights.map(({ drawing }) => drawing.paragraph).filter(isParagraph)
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  const apply = (): void => heights.forEach(({ drawing, height }) => setHeight(drawing, height))
  runAction(document, DrawingAction.ChangeOrder, apply, parts)
}
