import { TextWrap } from '../../base/constants/drawing-codes'
import { textRectOf } from '../geometry/calculated-geometry'
import type { Geometry } from '../geometry/geometry'
import { presetGeometry } from '../geometry/preset-geometries'
import type { Shape } from '../objects/shape'
import { getBodyProps } from './body-props'
import type { LaidOutText } from './laid-out-text'
import { measureShapeText, type TextSize } from './shape-text-measure'
import { getTextFrame, textInsets, type TextFrame } from './text-frame'

interface FittedExtents {
  readonly w: number
  readonly h: number
  /** No such size was found; this is where the search ended. */
  readonly failed: boolean
}

const tolerance = 0.001
const mostSteps = 50

/**
 * The size of a drawing whose text rectangle is that large, in mm. One side can be fixed: then only the other one is sought,
 * and the text's own along the fixed side does not count.
 */
export function findExtentsForTextRect(
  geometry: Readonly<Geometry>,
  textWidth: number,
  textHeight: number,
  fixedWidth?: number,
  fixedHeight?: number,
): FittedExtents {
  const isWidthFixed = fixedWidth !== undefined
  const isHeightFixed = !isWidthFixed && fixedHeight !== undefined
  let w = fixedWidth ?? textWidth
  let h = isHeightFixed ? fixedHeight : textHeight
  let error = Infinity
  for (let step = 0; step < mostSteps && !(error <= tolerance); step++) {
    const { l, t, r, b } = textRectOf(geometry, w, h)
    const dw = isWidthFixed ? 0 : textWidth - (r - l)
    const dh = isHeightFixed ? 0 : textHeight - (b - t)
    w += dw
    h += dh
    error = Math.max(Math.abs(dw), Math.abs(dh))
  }
  return { w, h, failed: !(error <= tolerance) }
}

// The size of a shape that follows its text

/** The width of the text can depend on the height of its shape, as in a star: so often it is tried again. */
const mostRounds = 4
const sameSize = 0.001

export const isSameSize = (a: TextSize, b: TextSize): boolean =>
  Math.abs(a.width - b.width) <= sameSize && Math.abs(a.height - b.height) <= sameSize

/**
 * The size that the shape takes for its text, in mm on the page; undefined when the text fits into none. The shape keeps its
 * size, but its text may be laid out for another one.
 */
export function findSizeForText(shape: Shape, shownText: LaidOutText): TextSize | undefined {
  const { extX: width, extY: height } = shape
  const size = { width, height }
  const settled = settle(shape, shownText, size)
  const found = settled ?? searchSize(shape, shownText, size)
  const result = settled ?? (found && (settle(shape, shownText, found) ?? found))
  const isSame = result === undefined || isSameSize(result, size)
  if (isSame) layOutFor(shape, shownText, size)
  shape.extX = width
  shape.extY = height
  return result
}

/** Lays the text out as if the shape had that size. */
function layOutFor(shape: Shape, shownText: LaidOutText, { width, height }: TextSize): TextFrame {
  shape.extX = width
  shape.extY = height
  const bodyPr = getBodyProps(shape)
  const frame = getTextFrame(shape, bodyPr)
  shownText.layOut(bodyPr, frame)
  return frame
}

/** Gives the shape the size of its text until that stays the same. */
function settle(shape: Shape, shownText: LaidOutText, from: TextSize): TextSize | undefined {
  let size = from
  for (let round = 0; round <= mostRounds; round++) {
    const next = sizeAround(shape, shownText, layOutFor(shape, shownText, size))
    if (!next || isSameSize(next, size)) return next && size
    size = next
  }
  return undefined
}

function sizeAround(shape: Shape, shownText: LaidOutText, frame: TextFrame): TextSize | undefined {
  const bodyPr = getBodyProps(shape)
  const isWrapped = bodyPr.wrap !== TextWrap.none
  const measured = sizeOfText(shape, shownText, frame)
  const { left, top, right, bottom } = textInsets(shape, { bodyPr })
  const { isSideways } = frame
  const { w, h, failed } = findExtentsForTextRect(
    shape.props.spPr.geometry ?? presetGeometry('rect'),
    (isSideways ? measured.height : measured.width) + left + right,
    (isSideways ? measured.width : measured.height) + top + bottom,
    isWrapped && !isSideways ? shape.extX : undefined,
    isWrapped && isSideways ? shape.extY : undefined,
  )
  return failed ? undefined : { width: w, height: h }
}

/** With columns, the lowest box into which the text fits. */
function sizeOfText(shape: Shape, { text, measured }: LaidOutText, frame: TextFrame): TextSize {
  const bodyPr = getBodyProps(shape)
  if ((bodyPr.numCol ?? 1) <= 1) return measured
  const whole = measureShapeText(text, bodyPr, { width: frame.width, height: mostHeight })
  let [low, high] = [0, whole.height]
  while (high - low > columnPrecision) {
    const middle = (low + high) / 2
    const tried = measureShapeText(text, bodyPr, { width: frame.width, height: middle })
    if (tried.fits && tried.width <= frame.width) high = middle
    else low = middle
  }
  // The shape may stay as it is.
  measureShapeText(text, bodyPr, frame)
  return { width: frame.width, height: high }
}

const mostHeight = 100_000
const columnPrecision = 0.05

const firstLength = 10
/** No text needs a shape that is larger than its page: it stands in a corner of the shape where no two letters fit. */
const mostLength = 320
const lengthPrecision = 0.01

/**
 * The room for text can jump as a shape grows: that of a cross lies in its lower bar or in its upright one. Then no size has just
 * the room that the text needs, and the smallest one that has enough is sought.
 */
function searchSize(shape: Shape, shownText: LaidOutText, { width, height }: TextSize): TextSize | undefined {
  const isWrapped = getBodyProps(shape).wrap !== TextWrap.none
  const { isSideways } = layOutFor(shape, shownText, { width, height })
  const sizeOf = (length: number): TextSize => {
    if (!isWrapped) return { width: length, height: length }
    return isSideways ? { width: length, height } : { width, height: length }
  }
  const fits = (length: number): boolean => {
    const frame = layOutFor(shape, shownText, sizeOf(length))
    const { measured } = shownText
    return measured.fits && measured.width <= frame.width + sameSize
  }
  let [low, high] = [0, firstLength]
  for (; !fits(high); high *= 2) {
    if (high >= mostLength) return undefined
    low = high
  }
  while (high - low > lengthPrecision) {
    const middle = (low + high) / 2
    if (fits(middle)) high = middle
    else low = middle
  }
  return sizeOf(high)
}
