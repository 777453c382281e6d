import type { Bounds } from '../../../word/text/layout/layout-records'
import { PenAlignment } from '../../base/constants/drawing-codes'
import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import { isNormalRotation } from '../format/rotation'
import type { CTextBodyProps } from '../format/text-body-properties'
import { textRectOf } from '../geometry/calculated-geometry'
import { hasFrame } from '../objects/drawing-transform'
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

/** Where the text stands with its insets, in the shape's own coordinates. */
export function textRect({ props, extX, extY, group }: Shape): Bounds {
  const { txXfrm, spPr } = props
  if (hasFrame(txXfrm) && hasFrame(spPr.xfrm)) {
    const { cx, cy } = group?.getScaleCoefficients() ?? { cx: 1, cy: 1 }
    const left = ((txXfrm.offX ?? 0) - (spPr.xfrm.offX ?? 0)) * cx
    const top = ((txXfrm.offY ?? 0) - (spPr.xfrm.offY ?? 0)) * cy
    return { left, top, right: left + (txXfrm.extX ?? 0) * cx, bottom: top + (txXfrm.extY ?? 0) * cy }
  }
  if (!spPr.geometry) return { left: 0, top: 0, right: extX, bottom: extY }
  const { l, t, r, b } = textRectOf(spPr.geometry, extX, extY)
  return { left: l, top: t, right: r, bottom: b }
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
  const center = { x: rect.left + acrossStart + width / 2, y: rect.top + downStart + height / 2 }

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
    angle: (bodyPr.upright ? 0 : turned) + turn + ((bodyPr.rot ?? 0) / unitsPerHalfTurn) * Math.PI,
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
