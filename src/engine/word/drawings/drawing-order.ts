import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { DrawingAction } from '../../common/drawing/control/drawing-actions'
import type { DrawingOrder } from '../../common/drawing/control/interface-records'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { drawingRelativeHeight, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { allDrawings, graphicOf } from './drawing-holders'
import { heightOf } from './page-drawing-lists'
import type { WordDrawingsManager } from './drawings-manager'

/** Between a new drawing and the highest one before. */
const step = 1024
const highest = 0x7fff_ffff

/** The floating drawings of a document from back to front. Equal heights count in the order of the text. */
export function floatingOrder(document: Document): readonly CParagraphDrawing[] {
  return allDrawings(document)
    .filter(({ isInline }) => !isInline)
    .sort((a, b) => heightOf(a) - heightOf(b))
}

/** For a drawing that comes in front of all others. Past the largest number, all are numbered anew. Part of a step. */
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

/** The order after the move; the selected drawings keep theirs. */
export function reorder<Item>(order: readonly Item[], isSelected: (item: Item) => boolean, move: DrawingOrder): Item[] {
  const selected = order.filter(isSelected)
  const others = order.filter(item => !isSelected(item))
  if (move === 'front') return [...others, ...selected]
  if (move === 'back') return [...selected, ...others]
  // Each run of neighbours passes one that is not selected. Seen from the other end, backwards is forwards.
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
 * Gives the drawings heights that grow in this order, and changes few of them: those that stay keep theirs as far as there is room
 * between them. Answers only what changes.
 */
export function heightsFor(order: readonly number[], isMoved: (index: number) => boolean): ReadonlyMap<number, number> {
  const changes = new Map<number, number>()
  let lower = -1
  for (let index = 0; index < order.length;) {
    if (!isMoved(index)) {
      const kept = Math.max(order[index]!, lower + 1)
      if (kept !== order[index]) changes.set(index, kept)
      lower = kept
      index++
      continue
    }
    let end = index
    while (end < order.length && isMoved(end)) end++
    const count = end - index
    const upper = order[end]
    for (let held = 0; held < count; held++, index++) {
      if (upper === undefined) lower += step
      else if (count < upper - lower || held > 0) {
        const room = Math.floor((upper - lower) / (count + 1 - held))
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

/** What changes so that the drawings lie in this order; those that were not moved keep their heights where that is possible. */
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

/** Brings drawings in front of all others, in the order that they have. Part of a step. */
export function bringToFront(document: Document, drawings: ReadonlySet<CParagraphDrawing>): void {
  const isMeant = (drawing: CParagraphDrawing): boolean => drawings.has(drawing)
  const order = reorder(floatingOrder(document), isMeant, 'front')
  for (const { drawing, height } of newHeights(order, isMeant)) setHeight(drawing, height)
}

/**
 * Puts drawings one above the other in the order that is given, above the first `position` others, or all of them. Part of a step.
 */
export function stackAt(document: Document, drawings: readonly CParagraphDrawing[], position?: number): void {
  const isMeant = (drawing: CParagraphDrawing): boolean => drawings.includes(drawing)
  const others = floatingOrder(document).filter(drawing => !isMeant(drawing))
  const order = others.toSpliced(position ?? others.length, 0, ...drawings)
  for (const { drawing, height } of newHeights(order, isMeant)) setHeight(drawing, height)
}

/** Moves the selected floating drawings among the others, as one step. Nothing moves while somebody else holds one that changes. */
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
