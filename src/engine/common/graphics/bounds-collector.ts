/*
 * Finds out which area a drawing would cover, by running the usual canvas renderer on a context
 * that only calculates. Path calls convert their coordinates to device pixels at once and collect
 * them. `fill` and `stroke` turn the collected path into a box, which is moved by the shadow, cut
 * to the clip and merged into `painted`; `bounds` rounds the result to whole pixels. Saving and
 * restoring affects the matrix, clip, line width and shadow, but neither the path nor the area
 * painted so far.
 */
import { outlineBox, OutlineVerb, strokeBox, type OutlineBox } from '../libfont/font-engine/glyph-outline'
import { CanvasGraphics, type DrawingSize } from './canvas-graphics'
import { pixelAt, pixelsPerUnit, roundingError } from './canvas-paths'
import { Matrix2D } from './matrix-2d'
import type { PaintContext } from './paint-context'
import type { DrawingPurpose, PixelBounds, RendererKind } from './renderer-base'

/**
 * Renderer that paints nothing and computes the bounding box of everything it is asked to paint. The box encloses
 * curves but not their control points, includes half the pen width around strokes, and is limited to the clip.
 */
export class BoundsCollector extends CanvasGraphics<BoundsContext> {
  override readonly kind: RendererKind = 'bounds'

  constructor(size: DrawingSize, purpose?: DrawingPurpose) {
    super(new BoundsContext(), size, purpose)
  }

  /** Bounding box in whole device pixels, or undefined if nothing has been painted. */
  get bounds(): PixelBounds | undefined {
    const { left, top, right, bottom } = this.context.painted
    if (left >= right || top >= bottom) return undefined
    // `r` and `b` lie behind the last covered pixel. Subtracting the rounding error keeps an edge
    // at 10 plus a tiny calculation error from adding another pixel.
    return {
      x: pixelAt(left),
      y: pixelAt(top),
      r: Math.ceil(right - roundingError),
      b: Math.ceil(bottom - roundingError),
    }
  }
}

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * Start value for merging boxes. Its sides are reversed, so the minimum and maximum with a first
 * box give exactly that box, and it counts as empty in every check of left against right.
 */
const nothing: Box = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
/**
 * Start value for intersecting: a clip that cuts nothing off.
 */
const everything: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity }

/**
 * Boxes that don't overlap give reversed sides rather than a special value: 0 to 10 and 20 to 30
 * become left 20, right 10. Further intersections can't make such a box valid again, so callers
 * only have to compare the sides.
 */
function intersect(one: Box, other: Box): Box {
  return {
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  }
}

/**
 * Holds only the fields that influence a box. Colours, alpha and line joins are left out because
 * no calculation here reads them.
 */
interface ContextState {
  readonly matrix: Matrix2D
  readonly clipBox: Box
  readonly lineWidth: number
  readonly shadowOffsetX: number
  readonly shadowOffsetY: number
  readonly shadowBlur: number
}

/** Canvas context that computes bounding boxes instead of pixels. */
class BoundsContext implements PaintContext {
  painted = nothing
  fillStyle: PaintContext['fillStyle'] = ''
  strokeStyle: PaintContext['strokeStyle'] = ''
  globalAlpha = 1
  lineWidth = 1
  lineJoin: PaintContext['lineJoin'] = 'miter'
  lineCap: PaintContext['lineCap'] = 'butt'
  miterLimit = 10
  imageSmoothingEnabled = true
  shadowOffsetX = 0
  shadowOffsetY = 0
  shadowBlur = 0
  shadowColor = ''
  private matrix = new Matrix2D()
  private clipBox = everything
  private readonly states: ContextState[] = []
  /** Commands of the current path, without their coordinates. */
  private verbs: number[] = []
  /** Coordinates of the current path, in device pixels. */
  private points: number[] = []
  /** Start of a part of the path that has no line yet. */
  private start: [number, number] | undefined
  private contourStart: [number, number] | undefined

  save(): void {
    const { matrix, clipBox, lineWidth, shadowOffsetX, shadowOffsetY, shadowBlur } = this
    // The matrix is changed in place by later transforms, so it has to be copied. Clip boxes are
    // replaced and never changed, so they can be shared.
    this.states.push({ matrix: matrix.copy(), clipBox, lineWidth, shadowOffsetX, shadowOffsetY, shadowBlur })
  }

  restore(): void {
    // Without a saved state `pop` returns undefined and nothing is assigned, just as a canvas
    // ignores a surplus restore.
    Object.assign(this, this.states.pop())
  }

  setTransform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    this.matrix.set(a, b, c, d, e, f)
  }

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    this.matrix.multiply(new Matrix2D(a, b, c, d, e, f), 'prepend')
  }

  translate(x: number, y: number): void {
    this.transform(1, 0, 0, 1, x, y)
  }

  scale(x: number, y: number): void {
    this.transform(x, 0, 0, y, 0, 0)
  }

  beginPath(): void {
    this.verbs = []
    this.points = []
    this.start = undefined
  }

  moveTo(x: number, y: number): void {
    // Nothing is added to the path yet, so a move that no line follows can't enlarge the box.
    // `add` stores the move together with the first line.
    this.start = this.contourStart = [x, y]
  }

  lineTo(x: number, y: number): void {
    this.add(OutlineVerb.Line, [x, y])
  }

  quadraticCurveTo(controlX: number, controlY: number, x: number, y: number): void {
    this.add(OutlineVerb.Quadratic, [controlX, controlY, x, y])
  }

  bezierCurveTo(c1X: number, c1Y: number, c2X: number, c2Y: number, x: number, y: number): void {
    this.add(OutlineVerb.Cubic, [c1X, c1Y, c2X, c2Y, x, y])
  }

  closePath(): void {
    if (this.verbs.length > 0) this.verbs.push(OutlineVerb.Close)
    // A line that follows without a move starts where the closed contour started, as on a canvas.
    this.start = this.contourStart
  }

  rect(x: number, y: number, width: number, height: number): void {
    this.moveTo(x, y)
    this.lineTo(x + width, y)
    this.lineTo(x + width, y + height)
    this.lineTo(x, y + height)
    this.closePath()
  }

  fill(): void {
    this.paint(this.pathBox())
  }

  stroke(): void {
    // Half the pen width in device pixels, because the points are already converted. A line width
    // of 2 at 3 pixels per unit reaches 3 pixels to each side.
    const reach = (this.lineWidth * pixelsPerUnit(this.matrix)) / 2
    this.paint(this.pathBox(path => strokeBox(path, reach)))
  }

  clip(): void {
    // The clip is kept as a box, so a round or slanted clip counts with its whole bounding box. An
    // empty path leaves nothing visible until the state is restored.
    this.clipBox = intersect(this.clipBox, this.pathBox())
  }

  /**
   * Dashes are ignored: a dashed line counts like a solid one.
   */
  setLineDash(): void {}

  fillRect(x: number, y: number, width: number, height: number): void {
    // On a canvas, filling a rectangle doesn't touch the current path, so the path is put back
    // afterwards. Keeping references is enough because `beginPath` assigns new arrays instead of
    // emptying the old ones.
    const { verbs, points, start, contourStart } = this
    this.beginPath()
    this.rect(x, y, width, height)
    this.fill()
    Object.assign(this, { verbs, points, start, contourStart })
  }

  drawImage(_image: CanvasImageSource, ...numbers: number[]): void {
    // The target rectangle comes last, whether or not a source rectangle precedes it. Of 8 numbers
    // the first 4 select a part of the image and don't matter here.
    const [x = 0, y = 0, width = 0, height = 0] = numbers.slice(-4)
    this.fillRect(x, y, width, height)
  }

  createPattern(): null {
    return null
  }

  /** Returns a gradient without colours, because only the area of the filled path matters here. */
  createLinearGradient(): CanvasGradient {
    return { addColorStop() {} }
  }

  createRadialGradient(): CanvasGradient {
    return { addColorStop() {} }
  }

  private add(verb: OutlineVerb, coordinates: readonly number[]): void {
    // A path that begins without a move starts at the first point it is given, as on a canvas. In
    // a contour that already has lines there is no start, and the command continues from the last
    // point.
    const start = this.start ?? (this.verbs.length === 0 ? coordinates.slice(0, 2) : undefined)
    this.start = undefined
    if (start) this.push(OutlineVerb.Move, start)
    this.push(verb, coordinates)
  }

  private push(verb: OutlineVerb, coordinates: readonly number[]): void {
    this.verbs.push(verb)
    for (let i = 0; i < coordinates.length; i += 2) {
      const [x = 0, y = 0] = coordinates.slice(i, i + 2)
      // Mapped immediately, so a transform that changes later doesn't move points that are already
      // in the path.
      this.points.push(this.matrix.mapX(x, y), this.matrix.mapY(x, y))
    }
  }

  private pathBox(boxOf: (path: { verbs: number[]; points: number[] }) => OutlineBox = outlineBox): Box {
    if (this.points.length === 0) return nothing
    // In outlines y grows upwards, in pixels downwards.
    const { left, bottom, right, top } = boxOf({ verbs: this.verbs, points: this.points })
    // The outline functions call the smallest y the bottom. For points with y from 10 to 30 they
    // return bottom 10 and top 30, which become top 10 and bottom 30 here.
    return { left, top: bottom, right, bottom: top }
  }

  /** Adds a painted box to the result. If there is a shadow, only the shadow counts. */
  private paint({ left, top, right, bottom }: Box): void {
    // With an offset of 5 and a blur of 2, a box from 10 to 20 covers 13 to 27. Without a shadow
    // all three are 0 and the box stays as it is.
    const { shadowOffsetX: dx, shadowOffsetY: dy, shadowBlur: blur } = this
    const covered = {
      left: left + dx - blur,
      top: top + dy - blur,
      right: right + dx + blur,
      bottom: bottom + dy + blur,
    }
    const shown = intersect(covered, this.clipBox)
    // Empty boxes must not be merged: a box with left 20 and right 10 would stretch the result to
    // both values although nothing is visible.
    if (shown.left >= shown.right || shown.top >= shown.bottom) return
    const { painted } = this
    this.painted = {
      left: Math.min(painted.left, shown.left),
      top: Math.min(painted.top, shown.top),
      right: Math.max(painted.right, shown.right),
      bottom: Math.max(painted.bottom, shown.bottom),
    }
  }
}
