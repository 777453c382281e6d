import type { CBlockContainer } from '../../../word/blocks/block-container'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { compiledProps } from '../../../word/text/paragraph/compiled-props'
import { Jc } from '../../../word/text/props/paragraph-props'
import { TextAnchor, TextWrap } from '../../base/constants/drawing-codes'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { CTextBodyProps } from '../format/text-body-properties'
import type { TextSize } from './shape-text-measure'
import type { TextFrame } from './text-frame'

/** Position of text in its box, as fractions of the free room, in the direction of the text. */
interface FreeRoom {
  /** Fraction of the free width that lies to the left of the text, from 0 to 1. */
  readonly left: number
  /** Fraction of the free height that lies above the text, from 0 to 1. */
  readonly above: number
}

/**
 * Returns how the free room is divided around a text. Text that is too large overflows the box in the same proportions.
 */
export function freeRoom(text: CBlockContainer, { anchor, anchorCtr, wrap }: Readonly<CTextBodyProps>): FreeRoom {
  const above = anchor === TextAnchor.b ? 1 : anchor === TextAnchor.ctr ? 0.5 : 0
  if (anchorCtr) return { left: 0.5, above }
  return { left: wrap === TextWrap.none ? leftOf(text) : 0, above }
}

/** Returns the fraction of the free width to the left of unwrapped text, which depends on its alignment. */
function leftOf({ content }: CBlockContainer): number {
  const [first] = content
  const alignment = isParagraph(first) ? compiledProps(first).ParaPr.Jc : Jc.Left
  return alignment === Jc.Center ? 0.5 : alignment === Jc.Right ? 1 : 0
}

/**
 * Returns the transform from the text, which begins at (0, 0), to the target of `shapeTransform`. `moved` is an offset
 * from the usual position, in mm.
 */
export function placeText(
  shapeTransform: Readonly<Matrix2D>,
  { center, width, height, angle }: TextFrame,
  room: FreeRoom,
  measured: TextSize,
  moved: Point = { x: 0, y: 0 },
): Matrix2D {
  const [x, y] = [room.left * (width - measured.width) + moved.x, room.above * (height - measured.height) + moved.y]
  return new Matrix2D()
    .translate(x - width / 2, y - height / 2)
    .rotate(angle)
    .translate(shapeTransform.mapX(center.x, center.y), shapeTransform.mapY(center.x, center.y))
}
