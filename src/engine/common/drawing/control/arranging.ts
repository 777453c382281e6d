import { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { commitMoves } from './committed-moves'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { getBoundsOfList, getCornerBounds } from './selection-bounds'
import { getSelectedDrawings } from './selection'
import { withoutJoiningLines } from './tied-ends'

/** Where selected drawings are aligned: at one of their edges, or in their middle across or down the page. */
export type AlignmentSide = 'left' | 'right' | 'top' | 'bottom' | 'center' | 'middle'

/** Where a side of a box lies on its axis, in mm. */
function placeOf(side: AlignmentSide, { left, top, right, bottom }: Readonly<DrawingBounds>): number {
  if (side === 'center') return (left + right) / 2
  if (side === 'middle') return (top + bottom) / 2
  return { left, top, right, bottom }[side]
}

/** Brings each selected drawing on its own page so far that this side of it lies at `place`, in mm. One step. */
export function alignSelectionAt(controller: GraphicObjectsController, side: AlignmentSide, place: number): void {
  if (getSelectedDrawings(controller).length === 0) return
  const isAcross = side === 'left' || side === 'right' || side === 'center'
  const offsetOf = (drawing: GraphicObjectBase): { x: number; y: number } => {
    const way = place - placeOf(side, getCornerBounds(drawing))
    return isAcross ? { x: way, y: 0 } : { x: 0, y: way }
  }
  commitMoves(controller, ({ drawing }) => offsetOf(drawing), DrawingAction.Align)
}

/**
 * Aligns what is selected to the outermost of the selected drawings; a single one, or all with `toPage`, to the page or slide. Sheets
 * have no size: there a single drawing stays where it is.
 */
export function alignSelection(
  controller: GraphicObjectsController,
  side: AlignmentSide,
  { toPage = false } = {},
): void {
  const drawings = withoutJoiningLines(getSelectedDrawings(controller))
  const among = !toPage && drawings.length > 1 ? getBoundsOfList(drawings)?.union : undefined
  const around = among ?? pageBounds(controller)
  if (around) alignSelectionAt(controller, side, placeOf(side, around))
}

function pageBounds({ owner: { size } }: GraphicObjectsController): DrawingBounds | undefined {
  return size && new DrawingBounds(0, 0, size.width, size.height)
}

/** Drawings in the order in which they lie along an axis, and what they take of it. In mm. */
interface DrawingRow {
  /** Where the first one begins. */
  readonly start: number
  /** Where the last one ends. */
  readonly end: number
  /** Of all drawings together, without what is between them. */
  readonly length: number
  readonly drawings: readonly GraphicObjectBase[]
}

/** Where the first drawing of a row is to begin, and how far each further one from the one before. */
interface Spacing {
  readonly start: number
  readonly gap: number
}

/** Puts the selected drawings one behind the other, in the order of their middles. One step; nothing happens without a spacing. */
export function spreadSelection(
  controller: GraphicObjectsController,
  axis: 'x' | 'y',
  spacingOf: (row: DrawingRow) => Spacing | undefined,
): void {
  const drawings = withoutJoiningLines(getSelectedDrawings(controller))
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
  })
  if (!spacing) return
  const ways = new Map<GraphicObjectBase, number>()
  let place = spacing.start
  for (const { drawing, box } of inOrder) {
    ways.set(drawing, place - box[from])
    place += box[to] - box[from] + spacing.gap
  }
  const offsetOf = (drawing: GraphicObjectBase): { x: number; y: number } => {
    const way = ways.get(drawing) ?? 0
    return axis === 'x' ? { x: way, y: 0 } : { x: 0, y: way }
  }
  commitMoves(controller, ({ drawing }) => offsetOf(drawing), DrawingAction.Distribute)
}

/**
 * Puts the same gap between the selected drawings. The outer ones stay where they are; two of them, or all with `toPage`, are spread
 * over the page or slide. Sheets have no size: there less than three stay where they are.
 */
export function distributeSelection(
  controller: GraphicObjectsController,
  axis: 'x' | 'y',
  { toPage = false } = {},
): void {
  const { size } = controller.owner
  spreadSelection(controller, axis, ({ start, end, length, drawings: { length: count } }) => {
    if (!toPage && count > 2) return { start, gap: (end - start - length) / (count - 1) }
    if (!size) return undefined
    const room = (axis === 'x' ? size.width : size.height) - length
    if (room > 0) return { start: room / (count + 1), gap: room / (count + 1) }
    return { start: 0, gap: count > 1 ? room / (count - 1) : 0 }
  })
}
