import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { addToGroup, removeFromGroup } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import type { DrawingOrder } from './interface-records'

/** Moves drawings in front of others or behind them. Their own order stays the same. Part of a running undo step. */
export function changeOrder(
  { owner }: GraphicObjectsController,
  drawings: readonly GraphicObjectBase[],
  order: DrawingOrder,
): void {
  const isForwards = order === 'front' || order === 'forward'
  const moved = new Set(drawings)
  const listOf = ({ group, selectionPage }: GraphicObjectBase): readonly GraphicObjectBase[] =>
    group ? group.spTree : owner.getDrawings(selectionPage)
  // The drawings are moved in a sequence in which they never pass each other.
  const inOrder = [...drawings].sort((a, b) => listOf(a).indexOf(a) - listOf(b).indexOf(b))
  const steps = order === 'forward' || order === 'back' ? inOrder.toReversed() : inOrder
  for (const drawing of steps) {
    const list = listOf(drawing)
    const position = list.indexOf(drawing)
    const last = list.length - 1
    const isStep = order === 'forward' || order === 'backward'
    const next = isStep ? position + (isForwards ? 1 : -1) : isForwards ? last : 0
    const neighbour = list[next]
    if (position < 0 || next === position || !neighbour || (isStep && moved.has(neighbour))) continue
    const { group } = drawing
    if (group) {
      removeFromGroup(group, drawing)
      addToGroup(group, drawing, next)
    } else {
      owner.removeDrawing(drawing)
      owner.insertDrawing(drawing, drawing.selectionPage, next)
    }
  }
}
