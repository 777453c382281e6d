import { TextAutofit, TextWrap } from '../../base/constants/drawing-codes'
import { textRectOf } from '../geometry/calculated-geometry'
import type { Geometry } from '../geometry/geometry'
import { presetGeometry } from '../geometry/preset-geometries'
import type { Shape } from '../objects/shape/shape'
import { getBodyProps } from './body-props'
import type { LaidOutText } from './laid-out-text'
import { measureShapeText, type TextSize } from './shape-text-measure'
import { getTextFrame, textInsets, type TextFrame } from './text-frame'

interface FittedExtents {
  readonly w: number
  readonly h: number
  /** Whether no drawing size gives the text rectangle this size. `w` and `h` are then the last ones that were tried. */
  readonly failed: boolean
}

const tolerance = 0.001
const mostSteps = 50

/**
 * Returns the size of a drawing whose text rectangle has the given size, in mm. If `fixedWidth` or `fixedHeight` is
 * given, only the other side is searched, and the size of the text along the fixed side is ignored.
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

// Size of a shape that follows its text

/**
 * Number of further attempts to find a stable size. In a star, for example, the width of the text depends on the height
 * of the shape.
 */
const mostRounds = 4
const sameSize = 0.001

export const isSameSize = (a: TextSize, b: TextSize): boolean =>
  Math.abs(a.width - b.width) <= sameSize && Math.abs(a.height - b.height) <= sameSize

/**
 * Returns the size that a shape needs for its text, in mm on the page, or undefined if the text fits at no size. The
 * shape keeps its size, but its text may be laid out for another one.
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

/**
 * Whether the shape is shown at the size of its text if the stored size is too small for it. This applies to shapes of
 * text documents that grow with their text, because other programs store any size for them, or have other fonts.
 */
export function isSizedByText(shape: Shape): boolean {
  const isGrowing = getBodyProps(shape).textFit?.type === TextAutofit.spAutoFit
  return isGrowing && shape.props.isWordShape === true && !shape.group
}

/** Returns the size at which a shape is shown whose size depends on its text, in mm. */
export function findShownSize(shape: Shape, shownText: LaidOutText): TextSize {
  const { extX: width = 0, extY: height = 0 } = shape.getFrame()
  const stored = { width, height }
  const { warp, measured } = shownText
  const isShownAsStored = isSameSize(stored, { width: shape.extX, height: shape.extY })
  const hasRoom = isShownAsStored && measured.fits && measured.width <= width
  // Bent text has the size of its shape, and wrapped lines that have enough room needn't be laid out again.
  if ((warp || hasRoom) && getBodyProps(shape).wrap !== TextWrap.none) return stored
  const needed = findSizeForText(shape, shownText)
  const isTooSmall = needed && (needed.width > width + sameSize || needed.height > height + sameSize)
  return isTooSmall ? needed : stored
}

/** Sets the size of the shape and lays out its text for that size. */
function layOutFor(shape: Shape, shownText: LaidOutText, { width, height }: TextSize): TextFrame {
  shape.extX = width
  shape.extY = height
  const bodyPr = getBodyProps(shape)
  const frame = getTextFrame(shape, bodyPr)
  shownText.layOut(bodyPr, frame)
  return frame
}

/** Fits the shape around its text until its size stays the same. Returns undefined if that fails. */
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

/** Returns the size of the text. For text in columns, this is the lowest box into which it fits. */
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
  // The shape may keep its size, so the text is laid out for the current frame again.
  measureShapeText(text, bodyPr, frame)
  return { width: frame.width, height: high }
}

const mostHeight = 100_000
const columnPrecision = 0.05

const firstLength = 10
/**
 * Largest side length, in mm, that is tried. Text that doesn't fit then is usually in a corner of the shape that is too
 * narrow for two letters.
 */
const mostLength = 320
const lengthPrecision = 0.01

/**
 * Returns the smallest size, in mm, that has enough room for the text, or undefined if there is none. It is needed
 * where the text area jumps as the shape grows: that of a cross lies in its horizontal or its vertical bar. No size may
 * then match the text exactly.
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
