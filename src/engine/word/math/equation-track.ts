import type { TextPlace } from '../text/cursor/text-walk'
import type { LinePiece, PieceBox } from '../text/layout/self-laid-item'
import { objectAround, slotOf } from './slot/slot-cursor'

/** From the letters, in mm: the outline hides none. */
const distance = 0.5

/** The innermost object around a place of an equation, from the left end of its piece and below the baseline, in mm. */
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
