import { DrawingBounds } from '../../geometry/drawing-bounds'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { commitMoves } from '../gestures/committed-moves'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { getBoundsOfList, getCornerBounds } from '../selection/selection-bounds'
import { getSelectedDrawings } from '../selection/selection'
import { withoutFollowingLines } from '../connectors/attached-ends'

/** Part of the selected drawings that is aligned: an edge, the horizontal centre or the vertical middle. */
export type AlignmentSide = 'left' | 'right' | 'top' | 'bottom' | 'center' | 'middle'

/** Returns the position of a side of a box on its axis, in mm. */
function placeOf(side: AlignmentSide, { left, top, right, bottom }: Readonly<DrawingBounds>): number {
  if (side === 'center') return (left + right) / 2
  if (side === 'middle') return (top + bottom) / 2
  return { left, top, right, bottom }[side]
}

/** Moves each selected drawing so that the given side is at `position`, in mm on its own page. One undo step. */
export function alignSelectionAt(controller: GraphicObjectsController, side: AlignmentSide, position: number): void {
  if (getSelectedDrawings(controller).length === 0) return
  const isAcross = side === 'left' || side === 'right' || side === 'center'
  const offsetOf = (drawing: GraphicObjectBase): { x: number; y: number } => {
    const distance = position - placeOf(side, getCornerBounds(drawing))
    return isAcross ? { x: distance, y: 0 } : { x: 0, y: distance }
  }
  commitMoves(controller, ({ drawing }) => offsetOf(drawing), { description: DrawingAction.Align, lines: 'touching' })
}

/**
 * Aligns several selected drawings to the box around all of them. A single drawing, or any number with `toPage`, is
 * aligned to the page or slide. A sheet has no size, so nothing is moved there in these cases.
 */
export function alignSelection(
  controller: GraphicObjectsController,
  side: AlignmentSide,
  { toPage = false } = {},
): void {
  // A line at the only other drawing follows it, but is still something to which that drawing is aligned.
  const drawings = withoutFollowingLines(getSelectedDrawings(controller))
  const among = !toPage && drawings.length > 1 ? getBoundsOfList(drawings)?.union : undefined
  const around = among ?? pageBounds(controller)
  if (around) alignSelectionAt(controller, side, placeOf(side, around))
}

function pageBounds({ owner: { size } }: GraphicObjectsController): DrawingBounds | undefined {
  return size && new DrawingBounds(0, 0, size.width, size.height)
}

/** Drawings sorted by their position along one axis. Lengths are in mm. */
interface DrawingRow {
  /** Start of the first drawing. */
  readonly start: number
  /** End of the last drawing. */
  readonly end: number
  /** Sum of the drawings' lengths, without the gaps between them. */
  readonly length: number
  readonly drawings: readonly GraphicObjectBase[]
  /** Whether more than two drawings are selected, including lines that follow the others. */
  readonly areSeveral: boolean
}

/** Start of the first drawing, and the gap between neighbours. In mm. */
interface Spacing {
  readonly start: number
  readonly gap: number
}

/**
 * Arranges the selected drawings in a row, sorted by their centres. One undo step. Does nothing if `spacingOf` returns
 * undefined.
 */
export function spreadSelection(
  controller: GraphicObjectsController,
  axis: 'x' | 'y',
  spacingOf: (row: DrawingRow) => Spacing | undefined,
): void {
  const selected = getSelectedDrawings(controller)
  const drawings = withoutFollowingLines(selected, 'touching')
  const bounds = getBoundsOfList(drawings)
  if (!bounds) return
  const [from, to] = axis === 'x' ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
  const inOrder = drawings
    .map((drawing, index) => ({ drawing, box: bounds.single[index]! }))
    .sort((a, b) => a.box[from] + a.box[to] - b.box[from] - b.box[to])
  const spacing = spacingOf({
    start: inOrder[0]!.box[from],
    end: inOrder.at(-1)!.box[to],
    length: axis === 'x' ? bounds.sumOfWidths : bounds.sumOfHeights,
    drawings: inOrder.map(({ drawing }) => drawing),
    areSeveral: selected.length > 2,
  })
  if (!spacing) return
  const distances = new Map<GraphicObjectBase, number>()
  let position = spacing.start
  for (const { drawing, box } of inOrder) {
    distances.set(drawing, position - box[from])
    position += box[to] - box[from] + spacing.gap
  }
  const offsetOf = (drawing: GraphicObjectBase): { x: number; y: number } => {
    const distance = distances.get(drawing) ?? 0
    return axis === 'x' ? { x: distance, y: 0 } : { x: 0, y: distance }
  }
  commitMoves(controller, ({ drawing }) => offsetOf(drawing), {
    description: DrawingAction.Distribute,
    lines: 'touching',
  })
}

/**
 * Makes the gaps between the selected drawings equal. The outer ones stay in place. If there are fewer than three
 * drawings, or with `toPage`, they are spread over the page or slide. A sheet has no size, so nothing is moved there in
 * these cases.
 */
export function distributeSelection(
  controller: GraphicObjectsController,
  axis: 'x' | 'y',
  { toPage = false } = {},
): void {
  const { size } = controller.owner
  spreadSelection(controller, axis, ({ start, end, length, drawings: { length: count }, areSeveral }) => {
    if (!toPage && areSeveral) return { start, gap: (end - start - length) / (count - 1) }
    if (!size) return undefined
    const room = (axis === 'x' ? size.width : size.height) - length
    if (room > 0) return { start: room / (count + 1), gap: room / (count + 1) }
    return { start: 0, gap: count > 1 ? room / (count - 1) : 0 }
  })
}
