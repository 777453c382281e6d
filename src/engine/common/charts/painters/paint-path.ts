/*
 * Collects chart outlines in mm and prepares lines for the renderer. Segments added to a
 * `ChartPath` are scaled and kept in a packed path, and the same object then serves as the
 * outline, as its single path and as a pen that other code can draw into. Replaying sends the
 * stored segments to another pen, which is also how the bounds are found. The functions after the
 * class need no path: one limits the width of a pen, the other hands straight lines directly to
 * the renderer.
 */
import { dashPresets } from '../../graphics/dash-presets'
import type { c_oDashType } from '../../base/constants/drawing-codes'
import { emuPerMillimetre } from '../../base/constants/units'
import { CPackedPath } from '../../drawing/geometry/packed-path'
import type { HitContext } from '../../drawing/geometry/path-hit-test'
import { FlatteningPen } from '../../graphics/line-ends'
import type { Point } from '../../graphics/matrix-2d'
import type { PathPen } from '../../graphics/path-pen'
import { LineAlignment, type PageArea, type RendererBase } from '../../graphics/renderer-base'
import { isVisible, type PaintedOutline, type PaintedPath } from '../../graphics/shape-painter'
import type { CLineSpec } from '../../drawing/format/lines'

/**
 * Half a turn is 10,800,000 units, so a sweep of π / 2 radians becomes 5,400,000.
 */
const unitsPerRadian = 10_800_000 / Math.PI
/**
 * Factor from mm to the units of the packed path. Whatever adds a length or coordinate to the path
 * must apply it, or the new segment would not fit the others.
 */
const pathScale = 1e9
const defaultLineWidth = 12_700
const micrometresPerMm = 1000

/**
 * An outline in a chart, with coordinates in mm. All outlines share one buffer. Each should be finished before the next
 * one begins, because adding to an earlier outline copies it.
 */
export class ChartPath implements PaintedOutline, PaintedPath, PathPen {
  readonly geometry = this
  readonly paths = [this]
  readonly width: number
  readonly height: number
  readonly list: { readonly isFilled: boolean; readonly isStroked: true }
  private readonly path: CPackedPath

  /** `isFilled` is false for lines. */
  constructor(buffer: number[], isFilled = true) {
    this.path = new CPackedPath(buffer)
    this.list = { isFilled, isStroked: true }
    this.width = this.height = 0
  }

  moveTo(x: number, y: number): void {
    this.path.moveTo(x * pathScale, y * pathScale)
  }

  lineTo(x: number, y: number): void {
    this.path.lnTo(x * pathScale, y * pathScale)
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): void {
    this.path.quadBezTo(x1 * pathScale, y1 * pathScale, x2 * pathScale, y2 * pathScale)
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const [a, b, c] = [x1 * pathScale, y1 * pathScale, x2 * pathScale]
    this.path.cubicBezTo(a, b, c, y2 * pathScale, x3 * pathScale, y3 * pathScale)
  }

  /** Adds an arc that begins at the current position. Angles are in radians, clockwise on the screen. */
  arcTo(radius: number, start: number, sweep: number): void {
    const scaled = radius * pathScale
    this.path.arcTo(scaled, scaled, start * unitsPerRadian, sweep * unitsPerRadian)
  }

  closePath(): void {
    this.path.close()
  }

  rect(left: number, top: number, right: number, bottom: number): void {
    this.moveTo(left, top)
    this.lineTo(right, top)
    this.lineTo(right, bottom)
    this.lineTo(left, bottom)
    this.closePath()
  }

  replay(pen: PathPen): boolean {
    return this.path.replay(pen)
  }

  hitInFill(context: HitContext, x: number, y: number): boolean {
    return this.path.hitInFill(context, x, y)
  }

  /**
   * Curves are flattened first, so the box encloses the points of the drawn curve and not its
   * control points.
   */
  getBounds(): PageArea | undefined {
    const pen = new FlatteningPen()
    this.replay(pen)
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
    for (const { points } of pen.parts) {
      for (const { x, y } of points) {
        ;[left, right] = [Math.min(left, x), Math.max(right, x)]
        ;[top, bottom] = [Math.min(top, y), Math.max(bottom, y)]
      }
    }
    // Without points, `left` is still Infinity and `right` is -Infinity, so an empty outline has
    // no bounds.
    return left <= right ? { left, top, right, bottom } : undefined
  }
}

/** Returns the line with a width of at most `widest` mm. */
export function narrowed(pen: Readonly<CLineSpec> | undefined, widest: number): Readonly<CLineSpec> | undefined {
  // Pen widths are in EMU. A limit of 0.5 mm is 18,000 EMU, so a pen without a width, which counts
  // as 12,700, is returned as it is.
  const width = widest * emuPerMillimetre
  if (!pen || (pen.w ?? defaultLineWidth) <= width) return pen
  // The given pen is read-only and can belong to the model, so the width is changed in a copy.
  const narrow = pen.copy()
  narrow.w = width
  return narrow
}

/** Draws horizontal and vertical lines on whole pixels, because they would be blurred otherwise. Lengths are in mm. */
export function drawStraightLines(
  renderer: RendererBase,
  pen: Readonly<CLineSpec> | undefined,
  lines: Iterable<readonly [from: Point, to: Point]>,
): void {
  if (!pen?.fill || !isVisible(pen.fill) || renderer.purpose.withoutStrokes) return
  const { w = defaultLineWidth, fill, prstDash } = pen
  const { R, G, B, A } = fill.getRGBAColor()
  const width = w / emuPerMillimetre
  // A missing `transparent` counts as 255 and leaves the alpha unchanged. With A = 255 and
  // `transparent` = 128, the alpha is 128.
  renderer.setPenColor(R, G, B, (A * (fill.transparent ?? 255)) / 255)
  renderer.setPenWidth(width * micrometresPerMm)
  // Presets give dash lengths as multiples of the line width, so they are multiplied by the width
  // in mm. An unknown or missing preset gives a solid line.
  const dashes = typeof prstDash === 'number' ? dashPresets[prstDash as c_oDashType] : undefined
  renderer.setDashPattern(dashes?.map(length => length * width) ?? [])
  for (const [from, to] of lines) {
    // Lines must be exactly horizontal or vertical. When the y values differ, the line is drawn
    // vertically at `from.x`, and `to.x` is ignored.
    if (from.y === to.y) renderer.drawHorizontalLine(LineAlignment.Center, from.y, from.x, to.x, width)
    else renderer.drawVerticalLine(LineAlignment.Center, from.x, from.y, to.y, width)
  }
  // The pattern is state of the renderer and would otherwise carry over to whatever is stroked
  // next.
  renderer.setDashPattern([])
}
