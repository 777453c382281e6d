import type { CFillSpec } from '../../../common/drawing/format/fills'
import type { CLineSpec } from '../../../common/drawing/format/lines'
import { isHidden } from '../../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { Matrix2D, type Point } from '../../../common/graphics/matrix-2d'
import type { SlidePlayback } from '../slide-playback'

/** Position, size and rotation of something on the slide, in mm. */
export interface Frame {
  readonly middle: Point
  /** Width before the rotation. */
  readonly width: number
  /** Height before the rotation. */
  readonly height: number
  /** Clockwise rotation, in radians. */
  readonly angle: number
  /** Whether left and right are exchanged. */
  readonly isMirrored: boolean
  /** Frame of the shape that carries this object along when it turns. Set for parts of a text, such as words. */
  readonly carrier?: Frame
}

/** Appearance of a drawing on the old or the new slide of a morph transition. */
export interface MorphObjectState {
  readonly transform: Readonly<Matrix2D>
  readonly frame: Frame
  readonly fill: Readonly<CFillSpec> | undefined
  readonly line: Readonly<CLineSpec> | undefined
  readonly opacity: number
  readonly isVisible: boolean
}

export function objectState(drawing: GraphicObjectBase, player?: SlidePlayback): MorphObjectState {
  const animated = player?.stateOf(drawing)
  const { left, top } = drawing.bounds
  const transform = animated?.transform
    ? drawing.transform.copy().translate(-left, -top).multiply(animated.transform)
    : drawing.transform
  return {
    transform,
    frame: frameOf(transform, drawing.extX, drawing.extY),
    fill: animated?.fill ?? drawing.brush,
    line: animated?.line ?? drawing.pen,
    opacity: animated?.opacity ?? 1,
    isVisible: !isHidden(drawing) && animated?.isVisible !== false,
  }
}

/** Returns the frame of a box of this size. `transform` leads from the box's upper left corner to the slide. */
export function frameOf(transform: Readonly<Matrix2D>, width: number, height: number): Frame {
  const { a, b, c, d } = transform
  const isMirrored = a * d - b * c < 0
  return {
    middle: { x: transform.mapX(width / 2, height / 2), y: transform.mapY(width / 2, height / 2) },
    width: width * Math.hypot(a, b),
    height: height * Math.hypot(c, d),
    angle: isMirrored ? Math.atan2(-b, -a) : Math.atan2(b, a),
    isMirrored,
  }
}

export function interpolate(from: number, to: number, progress: number): number {
  return from + (to - from) * progress
}

/**
 * Returns the middle of the frame at `progress`. An object with a carrier keeps its place on it while the carrier
 * turns.
 */
function middleBetween(from: Frame, to: Frame, progress: number): Point {
  const between = (a: Point, b: Point): Point => ({
    x: interpolate(a.x, b.x, progress),
    y: interpolate(a.y, b.y, progress),
  })
  if (!from.carrier || !to.carrier) return between(from.middle, to.middle)
  const { x, y } = between(placeOn(from.carrier, from.middle), placeOn(to.carrier, to.middle))
  const carrier = fromMiddle(frameBetween(from.carrier, to.carrier, progress))
  return { x: carrier.mapX(x, y), y: carrier.mapY(x, y) }
}

/** Returns a point on the slide relative to the middle of a frame, in mm and without the frame's rotation. */
function placeOn({ middle, angle }: Frame, { x, y }: Point): Point {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const [right, down] = [x - middle.x, y - middle.y]
  return { x: right * cos + down * sin, y: down * cos - right * sin }
}

/** Returns the frame at `progress` between two others. It turns the shorter way. */
export function frameBetween(from: Frame, to: Frame, progress: number): Frame {
  const between = (a: number, b: number): number => interpolate(a, b, progress)
  const turn = Math.atan2(Math.sin(to.angle - from.angle), Math.cos(to.angle - from.angle))
  return {
    middle: middleBetween(from, to, progress),
    width: between(from.width, to.width),
    height: between(from.height, to.height),
    angle: from.angle + turn * progress,
    isMirrored: progress < 0.5 ? from.isMirrored : to.isMirrored,
  }
}

/**
 * Returns the transform from a frame to the slide.
 * Coordinates in the frame are in mm from its middle, without its rotation.
 */
export function fromMiddle({ middle, angle }: Frame): Matrix2D {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return new Matrix2D(cos, sin, -sin, cos, middle.x, middle.y)
}

/** Returns the transform that takes a drawing from one frame to another. */
export function fromFrameTo(from: Frame, to: Frame): Matrix2D {
  const [cos, sin] = [Math.cos(from.angle), Math.sin(from.angle)]
  const across = from.width === 0 ? 1 : to.width / from.width
  const down = from.height === 0 ? 1 : to.height / from.height
  return new Matrix2D(1, 0, 0, 1, -from.middle.x, -from.middle.y)
    .multiply(new Matrix2D(cos, -sin, sin, cos, 0, 0))
    .multiply(new Matrix2D(from.isMirrored === to.isMirrored ? across : -across, 0, 0, down, 0, 0))
    .multiply(fromMiddle(to))
}
