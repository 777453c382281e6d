import type { TextPlace } from '../text/cursor/text-walk'
import type { LinePiece, PieceBox } from '../text/layout/self-laid-item'
import { objectAround, slotOf } from './slot/slot-cursor'

/** Distance between an outline and the letters inside, in mm, so that it hides none of them. */
const distance = 0.5

/**
 * Returns the outline of the innermost object around a place in an equation, in mm from the left end of its piece and
 * from the baseline downwards. Undefined if no object is around it.
 */
export function outlineAround({ run }: TextPlace): (PieceBox & { readonly piece: LinePiece }) | undefined {
  const slot = slotOf(run)
  const object = slot && objectAround(slot)
  if (!object?.piece) return undefined
  const { x, y, width, height, piece } = object
  return {
    x: x - distance,
    top: y - distance,
    width: width + 2 * distance,
    height: height + 2 * distance,
    piece,
  }
}
