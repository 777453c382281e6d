import type { Bounds } from '../../../word/text/layout/layout-records'
import { PenAlignment } from '../../base/constants/drawing-codes'
import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import { isNormalRotation } from '../format/rotation'
import type { CTextBodyProps } from '../format/text-body-properties'
import { textRectOf } from '../geometry/calculated-geometry'
import { frameTransform, hasFrame, memberSpace } from '../objects/drawing-transform'
import type { Shape } from '../objects/shape/shape'
import { penWidth } from '../objects/shape/shape-appearance'
import { getBodyProps, verticalTurn } from './body-props'

// All lengths in this file are in mm.

/** Smallest width and height of a text frame. A narrower one would show nothing at all. */
const leastSide = 1

/**
 * Returns the distances between the text rectangle and the text. If `isZero` is true, the insets of the shape count as
 * 0.
 */
export function textInsets(
  shape: Shape,
  {
    bodyPr = getBodyProps(shape),
    isZero = false,
  }: { readonly bodyPr?: Readonly<CTextBodyProps>; readonly isZero?: boolean } = {},
): Bounds {
  const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = bodyPr
  // In text documents, the text also keeps clear of the shape's outline.
  const line = shape.props.isWordShape && shape.pen ? penWidth(shape) / (shape.pen.algn === PenAlignment.in ? 1 : 2) : 0
  if (isZero) return { left: line, top: line, right: line, bottom: line }
  return { left: lIns + line, top: tIns + line, right: rIns + line, bottom: bIns + line }
}

/**
 * Returns the text rectangle, including the insets, in the shape's own coordinates. Text with its own position can be
 * turned around the centre of this rectangle.
 */
export function textRect(shape: Shape): Bounds {
  const { props, extX, extY, textRoom } = shape
  if (textRoom) return textRoom
  const { txXfrm, spPr } = props
  if (hasFrame(txXfrm) && hasFrame(spPr.xfrm)) return ownTextRect(shape)
  if (!spPr.geometry) return { left: 0, top: 0, right: extX, bottom: extY }
  const { l, t, r, b } = textRectOf(spPr.geometry, extX, extY)
  return { left: l, top: t, right: r, bottom: b }
}

/**
 * Returns the text rectangle that is stored in `txXfrm`. It is stored in the coordinates of the group, where the shape
 * can be turned and mirrored.
 */
function ownTextRect(shape: Shape): Bounds {
  const { offX = 0, offY = 0, extX = 0, extY = 0 } = shape.props.txXfrm
  const { cx, cy, x, y } = memberSpace(shape.group)
  const [width, height] = [extX * cx, extY * cy]
  const [middleX, middleY] = [(offX - x) * cx + width / 2, (offY - y) * cy + height / 2]
  const inward = frameTransform(shape).inverse()
  const left = (inward ? inward.mapX(middleX, middleY) : middleX - shape.x) - width / 2
  const top = (inward ? inward.mapY(middleX, middleY) : middleY - shape.y) - height / 2
  return { left, top, right: left + width, bottom: top + height }
}

/**
 * Returns the text area without insets, as an unrotated box on the page with the same centre, and the transform of the
 * shape.
 */
export function getTextRectBounds(shape: Shape): Bounds & { readonly transform: Readonly<Matrix2D> } {
  const rect = textRect(shape)
  const insets = textInsets(shape)
  const [left, right] = [rect.left + insets.left, rect.right - insets.right]
  const [top, bottom] = [rect.top + insets.top, rect.bottom - insets.bottom]
  const { transform } = shape
  const x = transform.mapX((left + right) / 2, (top + bottom) / 2) - (right - left) / 2
  const y = transform.mapY((left + right) / 2, (top + bottom) / 2) - (bottom - top) / 2
  return { left: x, top: y, right: x + right - left, bottom: y + bottom - top, transform }
}

/** Box in which text is laid out. Lengths are in mm. */
export interface TextFrame {
  /** Centre of the box, in the shape's own coordinates. */
  readonly center: Point
  /** Width along the lines of text, which can be turned. */
  readonly width: number
  /** Height across the lines of text, which can be turned. */
  readonly height: number
  /** Clockwise rotation of the text in the coordinates of the shape's parent, in radians. */
  readonly angle: number
  /** Whether the lines of text run along the height of the shape. */
  readonly isSideways: boolean
}

const unitsPerHalfTurn = 10_800_000

export function getTextFrame(shape: Shape, bodyPr: Readonly<CTextBodyProps> = getBodyProps(shape)): TextFrame {
  const rect = textRect(shape)
  const { left, top, right, bottom } = textInsets(shape, { bodyPr })
  const [acrossStart, width] = withoutInsets(rect.right - rect.left, left, right)
  const [downStart, height] = withoutInsets(rect.bottom - rect.top, top, bottom)
  const middle = { x: (rect.left + rect.right) / 2, y: (rect.top + rect.bottom) / 2 }
  // Insets are measured from the sides of the text, so they turn with it.
  const { rot: ownAngle = 0 } = shape.props.txXfrm
  const inset = { x: rect.left + acrossStart + width / 2 - middle.x, y: rect.top + downStart + height / 2 - middle.y }
  const [cos, sin] = [Math.cos(ownAngle), Math.sin(ownAngle)]
  const center = { x: middle.x + inset.x * cos - inset.y * sin, y: middle.y + inset.x * sin + inset.y * cos }

  // Text follows the shape's downward direction through all groups and flips, so that it is never mirrored.
  const { c, d } = shape.localTransform
  const turned = Math.atan2(-c, d)
  const turn = verticalTurn(bodyPr)
  const isSideways = (turn !== 0) !== (bodyPr.upright === true && !isNormalRotation(turned))
  return {
    center,
    width: isSideways ? height : width,
    height: isSideways ? width : height,
    isSideways,
    angle: (bodyPr.upright ? 0 : turned) + turn + ownAngle + ((bodyPr.rot ?? 0) / unitsPerHalfTurn) * Math.PI,
  }
}

/**
 * Returns the part of a length that is left between two insets. If they leave less than `leastSide`, both are reduced
 * in proportion.
 */
function withoutInsets(length: number, start: number, end: number): readonly [start: number, length: number] {
  const insets = start + end
  const room = length - insets
  if (room >= leastSide || insets <= 0) return [start, Math.max(room, leastSide)]
  const scale = Math.max(0, length - leastSide) / insets
  return [start * scale, Math.max(length - insets * scale, leastSide)]
}
