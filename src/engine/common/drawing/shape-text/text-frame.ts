import type { Bounds } from '../../../word/text/layout/layout-records'
import { PenAlignment } from '../../base/constants/drawing-codes'
import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import { isNormalRotation } from '../format/rotation'
import type { CTextBodyProps } from '../format/text-body-properties'
import { textRectOf } from '../geometry/calculated-geometry'
import { frameTransform, hasFrame, memberSpace } from '../objects/drawing-transform'
import type { Shape } from '../objects/shape'
import { penWidth } from '../objects/shape-appearance'
import { getBodyProps, verticalTurn } from './body-props'

// Lengths are in mm.

/** A box that is narrower shows nothing at all. */
const leastSide = 1

/** What stays free between the text rectangle and the text. */
export function textInsets(
  shape: Shape,
  {
    bodyPr = getBodyProps(shape),
    isZero = false,
  }: { readonly bodyPr?: Readonly<CTextBodyProps>; readonly isZero?: boolean } = {},
): Bounds {
  const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = bodyPr
  // The text of documents keeps away from the line too.
  const line = shape.props.isWordShape && shape.pen ? penWidth(shape) / (shape.pen.algn === PenAlignment.in ? 1 : 2) : 0
  if (isZero) return { left: line, top: line, right: line, bottom: line }
  return { left: lIns + line, top: tIns + line, right: rIns + line, bottom: bIns + line }
}

/**
 * Where the text stands with its insets, in the shape's own coordinates. A text with a place of its own can be turned about the
 * middle of this box.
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

/** The record tells the place in the group's space, where the shape may be turned and mirrored. */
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

/** The room for the text as an upright box on the page, which has the same middle, and how the shape lies there. */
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

/** The box that text is laid out in. */
export interface TextFrame {
  /** In the shape's own coordinates. */
  readonly center: Point
  /** In the direction of the text, which may be turned. */
  readonly width: number
  readonly height: number
  /** By how much the text is turned in the space of the shape's parent, clockwise in radians. */
  readonly angle: number
  /** Its lines run along the height of the shape. */
  readonly isSideways: boolean
}

const unitsPerHalfTurn = 10_800_000

export function getTextFrame(shape: Shape, bodyPr: Readonly<CTextBodyProps> = getBodyProps(shape)): TextFrame {
  const rect = textRect(shape)
  const { left, top, right, bottom } = textInsets(shape, { bodyPr })
  const [acrossStart, width] = withoutInsets(rect.right - rect.left, left, right)
  const [downStart, height] = withoutInsets(rect.bottom - rect.top, top, bottom)
  const middle = { x: (rect.left + rect.right) / 2, y: (rect.top + rect.bottom) / 2 }
  // The insets are those of the text, whichever way it is turned.
  const { rot: own = 0 } = shape.props.txXfrm
  const inset = { x: rect.left + acrossStart + width / 2 - middle.x, y: rect.top + downStart + height / 2 - middle.y }
  const [cos, sin] = [Math.cos(own), Math.sin(own)]
  const center = { x: middle.x + inset.x * cos - inset.y * sin, y: middle.y + inset.x * sin + inset.y * cos }

  // Text follows what is below in the shape, through all groups and flips, so that it is never mirrored.
  const { c, d } = shape.localTransform
  const turned = Math.atan2(-c, d)
  const turn = verticalTurn(bodyPr)
  const isSideways = (turn !== 0) !== (bodyPr.upright === true && !isNormalRotation(turned))
  return {
    center,
    width: isSideways ? height : width,
    height: isSideways ? width : height,
    isSideways,
    angle: (bodyPr.upright ? 0 : turned) + turn + own + ((bodyPr.rot ?? 0) / unitsPerHalfTurn) * Math.PI,
  }
}

/** Insets that leave no room become smaller together. Answers where the rest begins, and how long it is. */
function withoutInsets(length: number, start: number, end: number): readonly [start: number, length: number] {
  const insets = start + end
  const room = length - insets
  if (room >= leastSide || insets <= 0) return [start, Math.max(room, leastSide)]
  const scale = Math.max(0, length - leastSide) / insets
  return [start * scale, Math.max(length - insets * scale, leastSide)]
}
