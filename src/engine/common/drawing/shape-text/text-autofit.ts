import type { TextScale } from '../../../word/text/paragraph/text-surroundings'
import { TextAutofit, TextWrap } from '../../base/constants/drawing-codes'
import type { Point } from '../../graphics/matrix-2d'
import { CTextAutofit, CTextBodyProps } from '../format/text-body-properties'
import { drawingFields, transformFields } from '../objects/drawing-props'
import type { ResizedSides } from '../objects/drawing-size'
import { frameTransform, memberSpace } from '../objects/drawing-transform'
import type { Shape } from '../objects/shape/shape'
import { getBodyProps, getOwnBodyProps } from './body-props'
import type { LaidOutText } from './laid-out-text'
import { CShapeTextBody, CShapeTextBodyProps, textBodyFields } from './shape-text-body'
import { isTextTarget } from './shape-text-drawing'
import { getTextSurroundings } from './shape-text-styles'
import type { TextSize } from './shape-text-measure'
import { findSizeForText, isSameSize, isSizedByText } from './text-fitting'
import { getTextFrame } from './text-frame'
import { freeRoom } from './text-room'

/**
 * Adapts text and shape to each other, as set in the shape: shrinks the text or grows the shape. Must be called, within
 * the same action, by a command that has changed the text, its formatting or its box; the stored scale and size apply
 * until then. Returns whether anything has changed.
 */
export function fitToText(shape: Shape): boolean {
  const { extX: width, extY: height } = shape
  shape.recalculate()
  const { shownText } = shape
  if (!shownText) return false
  const { type } = getBodyProps(shape).textFit ?? {}
  if (type === TextAutofit.normAutofit && !shape.props.isWordShape) return shrinkText(shape, shownText)
  if (type !== TextAutofit.spAutoFit) return false
  // A shape that is shown at the size of its text has grown already.
  const before = isSizedByText(shape) && width > 0 ? { width, height } : { width: shape.extX, height: shape.extY }
  return growShape(shape, shownText, before)
}

/**
 * Prepares a shape for a size that the user chooses: its lines are wrapped from now on. In text documents it no longer
 * grows with its text if the user sets the side that would grow, usually the height. Otherwise it still does, so the
 * caller must call `fitToText` after setting the size.
 */
export function keepToSize(shape: Shape, { width, height }: ResizedSides): void {
  const { textBody, textBox, props } = shape
  if (!(props.isWordShape ? textBox : textBody)) return
  const { textFit, wrap } = getBodyProps(shape)
  const isGrowing = props.isWordShape === true && textFit?.type === TextAutofit.spAutoFit
  const stopsGrowing = isGrowing && (getTextFrame(shape).isSideways ? width : height)
  if (!stopsGrowing && wrap !== TextWrap.none) return
  const changed = getOwnBodyProps(shape)?.copy() ?? new CTextBodyProps()
  if (stopsGrowing) changed.textFit = new CTextAutofit({ type: TextAutofit.noAutofit })
  if (wrap === TextWrap.none) changed.wrap = TextWrap.square
  setBodyProps(shape, changed)
}

/** Sets whether the text shrinks or the shape grows. The caller then calls `fitToText`. */
export function setAutofit(shape: Shape, textFit: CTextAutofit): void {
  const props = getOwnBodyProps(shape)?.copy() ?? new CTextBodyProps()
  props.textFit = textFit
  setBodyProps(shape, props)
}

/** Sets the text box properties where the kind of shape stores them. */
export function setBodyProps(shape: Shape, props: Readonly<CTextBodyProps>): void {
  const { textBody } = shape
  if (shape.props.isWordShape) drawingFields.bodyPr.set(shape, props)
  else if (textBody) textBodyFields.bodyPr.set(textBody, props)
  else drawingFields.txBody.set(shape, new CShapeTextBody(new CShapeTextBodyProps({ bodyPr: props })))
}

// Shrinking

const wholeInFiles = 100_000
/**
 * Step by which text is shrunk, in 1/1000 %: 2.5 % of its full size. The smallest size is a quarter of the full size.
 */
const shrinkStep = 2_500
const mostSteps = 30

function scaleOf(step: number): TextScale {
  const size = (wholeInFiles - step * shrinkStep) / wholeInFiles
  return { size, lineReduction: size < 0.9 ? 0.2 : size < 1 ? 0.1 : 0 }
}

/**
 * Shrinks the text to the largest size that fits, apart from empty lines around it. Most typed characters change
 * nothing, so the current size and the next larger one are tried first.
 */
function shrinkText(shape: Shape, shownText: LaidOutText): boolean {
  const bodyPr = getBodyProps(shape)
  const frame = getTextFrame(shape, bodyPr)
  const isEdited = isTextTarget(shape)
  const fits = (step: number): boolean => {
    shape.showTextWith(getTextSurroundings(shape, scaleOf(step)))
    shownText.layOut(bodyPr, frame)
    return shownText.hasRoomForLetters(isEdited)
  }
  const { fontScale = wholeInFiles } = bodyPr.textFit ?? {}
  const current = Math.min(Math.max(Math.round((wholeInFiles - fontScale) / shrinkStep), 0), mostSteps)
  let [tooLarge, fitting] = [-1, mostSteps]
  if (fits(current)) {
    fitting = current
    if (current > 0 && !fits(current - 1)) tooLarge = current - 1
  } else tooLarge = current
  while (fitting - tooLarge > 1) {
    const middle = (tooLarge + fitting) >> 1
    if (fits(middle)) fitting = middle
    else tooLarge = middle
  }
  const { size, lineReduction } = scaleOf(fitting)
  const next = new CTextAutofit({
    type: TextAutofit.normAutofit,
    fontScale: size < 1 ? Math.round(size * wholeInFiles) : undefined,
    lnSpcReduction: size < 1 ? Math.round(lineReduction * wholeInFiles) : undefined,
  })
  const isChanged = bodyPr.textFit?.isEqual(next) !== true
  shape.showTextWith(undefined)
  if (isChanged) setAutofit(shape, next)
  shape.onTextFrameChanged()
  shape.recalculate()
  return isChanged
}

// Growing

/** Gives a shape the size of its text. `before` is the size at which it was shown until now. */
function growShape(shape: Shape, shownText: LaidOutText, before: TextSize): boolean {
  const { cx, cy } = memberSpace(shape.group)
  const { extX = 0, extY = 0 } = shape.getFrame()
  const size = findSizeForText(shape, shownText)
  if (!size || isSameSize(size, { width: extX * cx, height: extY * cy })) return false
  const bodyPr = getBodyProps(shape)
  const room = freeRoom(shownText.text, bodyPr)
  const { angle } = getTextFrame(shape, bodyPr)
  resizeFrom(shape, { before, size, angle: angle - directionOf(shape), left: room.left, above: room.above })
  shape.recalculate()
  return true
}

/** Returns the clockwise rotation of the shape's downward direction, in radians. */
function directionOf({ localTransform: { c, d } }: Shape): number {
  return Math.atan2(-c, d)
}

interface Growth {
  readonly before: TextSize
  readonly size: TextSize
  /** Clockwise rotation of the text relative to the shape, in radians. */
  readonly angle: number
  /** Horizontal place, as a fraction of the box and in the direction of the text, from which the shape grows. */
  readonly left: number
  /** Vertical place from which the shape grows, like `left`. */
  readonly above: number
}

/** Resizes a shape so that one point of its box stays in place on the page. */
function resizeFrom(shape: Shape, { before, size: { width, height }, angle, left, above }: Growth): void {
  const [x, y] = [left - 0.5, above - 0.5]
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  // Text in mirrored shapes isn't mirrored.
  const side = shape.flipH !== shape.flipV ? -1 : 1
  const share = { x: 0.5 + side * round(cos * x - sin * y), y: 0.5 + round(sin * x + cos * y) }
  const { x: shapeX, y: shapeY, rot, flipH, flipV } = shape
  const placeIn = (w: number, h: number): Point => {
    const matrix = frameTransform({ x: shapeX, y: shapeY, extX: w, extY: h, rot, flipH, flipV })
    return { x: matrix.mapX(share.x * w, share.y * h), y: matrix.mapY(share.x * w, share.y * h) }
  }
  const [old, moved] = [placeIn(before.width, before.height), placeIn(width, height)]
  const { cx, cy } = shape.group?.getScaleCoefficients() ?? { cx: 1, cy: 1 }
  const { offX = 0, offY = 0 } = shape.getFrame()
  transformFields.offX.set(shape, offX + (old.x - moved.x) / cx)
  transformFields.offY.set(shape, offY + (old.y - moved.y) / cy)
  transformFields.extX.set(shape, width / cx)
  transformFields.extY.set(shape, height / cy)
  if (shape.group) return
  shape.drawingBase?.refreshFromTransform()
  shape.parent?.onDrawingResized?.(shape)
}

/**
 * Rounds to the nearest half: text is anchored at a side or in the middle, even if it is slightly turned in its shape.
 */
const round = (part: number): number => Math.round(part * 2) / 2
