import type { CBlockContainer } from '../../../word/blocks/block-container'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { compiledProps } from '../../../word/text/paragraph/compiled-props'
import { Jc } from '../../../word/text/props/paragraph-props'
import { TextAnchor, TextWrap } from '../../base/constants/drawing-codes'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { CTextBodyProps } from '../format/text-body-properties'
import type { TextSize } from './shape-text-measure'
import type { TextFrame } from './text-frame'

/** How much of the free room lies before the text, in its own direction. */
interface FreeRoom {
  readonly left: number
  readonly above: number
}

/** Text that is too large reaches over the box in the same way. */
export function freeRoom(text: CBlockContainer, { anchor, anchorCtr, wrap }: Readonly<CTextBodyProps>): FreeRoom {
  const above = anchor === TextAnchor.b ? 1 : anchor === TextAnchor.ctr ? 0.5 : 0
  if (anchorCtr) return { left: 0.5, above }
  return { left: wrap === TextWrap.none ? leftOf(text) : 0, above }
}

/** Lines that nothing breaks grow the way that they are aligned. */
function leftOf({ content }: CBlockContainer): number {
  const [first] = content
  const alignment = isParagraph(first) ? compiledProps(first).ParaPr.Jc : Jc.Left
  return alignment === Jc.Center ? 0.5 : alignment === Jc.Right ? 1 : 0
}

/** From the text, which begins at (0, 0), to where the shape's `localTransform` leads. `moved`: so far from its usual place. */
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
