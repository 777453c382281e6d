import { emuPerMillimetre } from '../../../base/constants/units'
import { Matrix2D, type Point } from '../../../graphics/matrix-2d'
import type { RendererBase } from '../../../graphics/renderer-base'
import { ShapePainter, type PaintedOutline, type PaintedPath } from '../../../graphics/shape-painter'
import type { CLineSpec } from '../../format/lines'
import { CTransform2D } from '../../format/transform'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { shapeFields } from '../../objects/drawing-props'
import { GeometryBuilder, type Geometry } from '../../geometry/geometry'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { PathCommandId, type PathCommand } from '../../geometry/path-commands'
import { boundsOfPreviews, type Preview } from './preview'
import type { CurveSegment, TrackBounds } from './track'

/** Segment of a freely drawn path. It is straight if it has no control points. */
export type PathSegment = Partial<CurveSegment> & Pick<CurveSegment, 'end'>

/** Path that the user draws freely, in mm on the page. */
export interface FreePath {
  readonly start: Point
  readonly segments: readonly PathSegment[]
}

/** Preview of a free path while it is drawn. */
export class FreePathPreview implements Preview, PaintedOutline, PaintedPath {
  readonly pen: Readonly<CLineSpec> | undefined
  readonly geometry = this
  readonly list = { isFilled: false, isStroked: true }
  readonly paths = [this]
  private readonly path: FreePath

  constructor(path: FreePath, pen: Readonly<CLineSpec> | undefined) {
    this.path = path
    this.pen = pen
  }

  replay(pen: Pick<RendererBase, 'moveTo' | 'lineTo' | 'curveTo'>): boolean {
    const { start, segments } = this.path
    pen.moveTo(start.x, start.y)
    for (const { control1, control2, end } of segments) {
      if (control1 && control2) pen.curveTo(control1.x, control1.y, control2.x, control2.y, end.x, end.y)
      else pen.lineTo(end.x, end.y)
    }
    return segments.length > 0
  }

  /** Bounding box including the control points, which the path never leaves. */
  get bounds(): DrawingBounds {
    const { start, segments } = this.path
    const bounds = new DrawingBounds(start.x, start.y, start.x, start.y)
    for (const { control1, control2, end } of segments) {
      for (const point of [control1, control2, end]) {
        if (!point) continue
        bounds.left = Math.min(bounds.left, point.x)
        bounds.right = Math.max(bounds.right, point.x)
        bounds.top = Math.min(bounds.top, point.y)
        bounds.bottom = Math.max(bounds.bottom, point.y)
      }
    }
    return bounds
  }

  getBounds(): DrawingBounds {
    return this.bounds
  }

  get width(): number {
    return this.bounds.w
  }

  get height(): number {
    return this.bounds.h
  }

  paint(renderer: RendererBase): void {
    const { bounds, pen } = this
    renderer.setTransformMatrix(onPage)
    const shape = { transform: onPage, extX: bounds.w, extY: bounds.h, bounds }
    new ShapePainter(renderer, shape, undefined, pen).draw(this)
  }
}

const onPage: Readonly<Matrix2D> = Object.freeze(new Matrix2D())

/** Converts mm to EMU. Lengths in geometries are whole EMU. */
const emu = (length: number): number => Math.round(length * emuPerMillimetre)

function commandsOf({ start, segments }: FreePath, left: number, top: number, isClosed: boolean): PathCommand[] {
  const at = ({ x, y }: Point): readonly number[] => [emu(x - left), emu(y - top)]
  const commands: PathCommand[] = [{ id: PathCommandId.moveTo, values: at(start) }]
  for (const { control1, control2, end } of segments) {
    commands.push(
      control1 && control2
        ? { id: PathCommandId.cubicBezTo, values: [...at(control1), ...at(control2), ...at(end)] }
        : { id: PathCommandId.lnTo, values: at(end) },
    )
  }
  if (isClosed) commands.push({ id: PathCommandId.close, values: [] })
  return commands
}

function geometryOf(commands: readonly PathCommand[], isClosed: boolean, size?: DrawingBounds): Readonly<Geometry> {
  const builder = new GeometryBuilder()
  builder.startPath({ fill: isClosed ? undefined : 'none', pathW: size && emu(size.w), pathH: size && emu(size.h) })
  for (const command of commands) builder.addCommand(command)
  return builder.build()
}

/**
 * Gives a new drawing, which isn't in the document yet, the geometry and position of the path. Only a closed path can
 * be filled.
 */
export function applyFreePath(drawing: GraphicObjectBase, path: FreePath, isClosed: boolean): void {
  const whole = geometryOf(commandsOf(path, 0, 0, isClosed), isClosed)
  const bounds = new CalculatedGeometry(whole, 0, 0).getBounds() ?? new DrawingBounds()
  const { left, top, w, h } = bounds
  shapeFields.xfrm.put(drawing, new CTransform2D({ offX: left, offY: top, extX: w, extY: h }))
  shapeFields.geometry.put(drawing, geometryOf(commandsOf(path, left, top, isClosed), isClosed, bounds))
}

/** Whether the ends of the path are at most `distance` mm apart, which means that the user wants a closed shape. */
export function isClosedWithin({ start, segments }: FreePath, distance: number): boolean {
  const last = segments.at(-1)?.end
  return last !== undefined && segments.length > 1 && Math.hypot(last.x - start.x, last.y - start.y) <= distance
}

/** Placeholder box for shapes that get their position and size later. */
export const noBox = { x: 0, y: 0, width: 0, height: 0 }

export function boundsOfPath(preview: Preview): TrackBounds {
  const { left: x, top: y, right, bottom } = preview.bounds
  return boundsOfPreviews([preview], { x, y, extX: right - x, extY: bottom - y }, new Matrix2D(1, 0, 0, 1, x, y))
}
