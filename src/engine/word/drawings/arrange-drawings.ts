import { commitMoves } from '../../common/drawing/control/committed-moves'
import { DrawingAction } from '../../common/drawing/control/drawing-actions'
import { getBoundsOfList, getCornerBounds } from '../../common/drawing/control/drawing-bounds'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import type { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { outermostOf } from '../../common/drawing/control/command-protocol'
import type { WordDrawingsManager } from './drawings-manager'

/** Where selected drawings are aligned: at one of their edges, or in their middle across or down the page. */
export type AlignmentSide = 'left' | 'right' | 'top' | 'bottom' | 'center' | 'middle'

/** How far a drawing has to go until its edge or its middle lies at `place`, in mm. */
function wayTo(
  side: AlignmentSide,
  place: number,
  { left, top, right, bottom }: DrawingBounds,
): { x: number; y: number } {
  switch (side) {
    case 'left':
      return { x: place - left, y: 0 }
    case 'right':
      return { x: place - right, y: 0 }
    case 'center':
      return { x: place - (left + right) / 2, y: 0 }
    case 'top':
      return { x: 0, y: place - top }
    case 'bottom':
      return { x: 0, y: place - bottom }
    default:
      return { x: 0, y: place - (top + bottom) / 2 }
  }
}

/** Brings each selected drawing there on its own page, as one step. */
export function alignDrawings(manager: WordDrawingsManager, side: AlignmentSide, place: number): void {
  if (getSelectedDrawings(manager).length === 0) return
  commitMoves(manager, ({ drawing }) => wayTo(side, place, getCornerBounds(drawing)), DrawingAction.Align)
}

/** What selected drawings are spread over. */
export type DistributionTarget = 'selected' | 'page' | 'margins'

/** Puts the same gap between the selected drawings, in the order in which they lie. One step. */
export function distributeDrawings(manager: WordDrawingsManager, axis: 'x' | 'y', target: DistributionTarget): void {
  const drawings = getSelectedDrawings(manager)
  const bounds = getBoundsOfList(drawings)
  if (!bounds || drawings.length < 2) return
  const [start, end] = axis === 'x' ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
  const inOrder = drawings
    .map((drawing, index) => ({ drawing, box: bounds.single[index]! }))
    .sort((a, b) => a.box[start] + a.box[end] - b.box[start] - b.box[end])
  const first = inOrder[0]!
  const { page, text } = manager.layout.pageBoxOf(outermostOf(first.drawing).selectionPage)
  const isAmongThem = target === 'selected' && drawings.length > 2
  const span = target === 'page' ? page : text
  const from = isAmongThem ? first.box[start] : span[start]
  const to = isAmongThem ? inOrder.at(-1)!.box[end] : span[end]
  const sum = axis === 'x' ? bounds.sumOfWidths : bounds.sumOfHeights
  const gap = (to - from - sum) / (drawings.length - 1)
  const ways = new Map<object, number>()
  let place = from
  for (const { drawing, box } of inOrder) {
    ways.set(drawing, place - box[start])
    place += box[end] - box[start] + gap
  }
  const wayOf = (drawing: object): { x: number; y: number } => {
    const way = ways.get(drawing) ?? 0
    return axis === 'x' ? { x: way, y: 0 } : { x: 0, y: way }
  }
  commitMoves(manager, ({ drawing }) => wayOf(drawing), DrawingAction.Distribute)
}
