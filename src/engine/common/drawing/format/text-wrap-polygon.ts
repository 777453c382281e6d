import { ofClass, registerObjectClass } from '../../base/history/zyl-dfh'
import { recordedFields } from '../../base/records/recorded-fields'
import { bool, int32, list, nested, record } from '../../base/records/records'
import { cornersOfRectangle, type Matrix2D, type Point } from '../../graphics/matrix-2d'
import { DrawingDFH } from './drawing-dfh'
import { CFormatObjectBase, propsAccessor } from './format-object-base'

/** Width, and also height, of every drawing in the relative units of wrap polygons. */
export const relativeUnits = 21_600

/** Point in 1/21,600 of the drawing's width and height, before the drawing is rotated. */
export class CRelativePoint extends record({ x: int32, y: int32 }) {}

export class CWrapPolygonProps extends record({
  /** Whether the user has changed the polygon. */
  edited: bool.default(false),
  points: list(nested(CRelativePoint)),
}) {}

/** Properties of a drawing that its wrap polygon depends on. Lengths are in mm. */
interface WrappedDrawing {
  readonly kind?: string
  readonly extX: number
  readonly extY: number
  /** Bounding box of the rotated drawing on the page. */
  readonly bounds: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number }
  /** Maps points of the drawing to the page. */
  readonly transform?: Readonly<Matrix2D> | undefined
}

type WrapContour = (drawing: WrappedDrawing) => readonly Point[] | undefined
let wrapContour: WrapContour = () => undefined

/**
 * Sets the function that returns the outline of a drawing, in mm on the page. It is used for drawings whose polygon has
 * no points, and for shapes whose polygon the user hasn't edited.
 */
export function registerWrapContour(contour: WrapContour): void {
  wrapContour = contour
}

/** Closed outline around a drawing that the surrounding text follows. */
export class CTextWrapPolygon extends CFormatObjectBase<CWrapPolygonProps> {
  readonly classNumber = DrawingDFH.WrapPolygon
  /** Points on the page, in mm, as of the last call of `calculate`. The last point is connected to the first. */
  calculatedPoints: readonly Point[] = []
  /** Drawing in text that the polygon belongs to, which is notified of changes. */
  owner: { onChanged(): void } | undefined = undefined

  constructor(id?: string) {
    super(new CWrapPolygonProps(), id)
  }

  get edited(): boolean {
    return this.props.edited ?? false
  }

  get relativePoints(): readonly Readonly<CRelativePoint>[] {
    return this.props.points ?? []
  }

  setEdited(edited: boolean): void {
    polygonFields.edited.set(this, edited)
  }

  setRelativePoints(points: readonly Readonly<CRelativePoint>[]): void {
    polygonFields.points.set(this, points)
  }

  copy(): CTextWrapPolygon {
    const copy = new CTextWrapPolygon()
    copy.props = this.props
    copy.calculatedPoints = this.calculatedPoints
    return copy
  }

  /**
   * Updates `calculatedPoints` for the current position of the drawing. The stored points of a shape are used only if
   * the user has edited them: files also contain generated outlines, which may belong to an earlier geometry of the
   * shape.
   */
  calculate(drawing: WrappedDrawing): void {
    const { extX, extY, transform } = drawing
    const points = this.relativePoints.map(({ x = 0, y = 0 }) => ({
      x: (x / relativeUnits) * extX,
      y: (y / relativeUnits) * extY,
    }))
    if (points.length > 0 && (this.edited || drawing.kind !== 'shape')) {
      const { left, top } = drawing.bounds
      this.calculatedPoints = points.map(({ x, y }) =>
        transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x: left + x, y: top + y },
      )
    } else this.calculatedPoints = wrapContour(drawing) ?? cornersOfRectangle(drawing.bounds)
  }
}

/**
 * Returns the smallest and the largest x of a closed outline between `top` and `bottom`, or undefined if it lies
 * outside.
 */
export function spanInBand(
  points: readonly Point[],
  top: number,
  bottom: number,
): { readonly min: number; readonly max: number } | undefined {
  let min = Infinity
  let max = -Infinity
  let from = points.at(-1)
  for (const to of points) {
    if (!from) break
    const [upper, lower] = from.y <= to.y ? [from, to] : [to, from]
    if (lower.y >= top && upper.y <= bottom) {
      const height = lower.y - upper.y
      const xAt = (y: number): number => upper.x + ((y - upper.y) / height) * (lower.x - upper.x)
      const first = height > 0 && upper.y < top ? xAt(top) : upper.x
      const last = height > 0 && lower.y > bottom ? xAt(bottom) : lower.x
      min = Math.min(min, first, last)
      max = Math.max(max, first, last)
    }
    from = to
  }
  return min <= max ? { min, max } : undefined
}

const isTarget = ofClass(DrawingDFH.WrapPolygon)
const polygonFields = recordedFields(
  CWrapPolygonProps,
  { ...propsAccessor<CWrapPolygonProps, CTextWrapPolygon>(polygon => polygon.owner?.onChanged()), isTarget },
  { edited: DrawingDFH.WrapPolygonEdited, points: DrawingDFH.WrapPolygonPoints },
)
registerObjectClass(DrawingDFH.WrapPolygon, id => new CTextWrapPolygon(id))

/** Tolerance in relative units, so that rounding errors of the inverse matrix don't turn 21,600 into 21,599. */
const roundingError = 1e-6

/**
 * Converts points to relative units of a drawing. `inverse` maps from the page, or from any other space of the points,
 * to the drawing. Returns undefined for an empty list.
 */
export function toRelativePoints(
  drawing: Pick<WrappedDrawing, 'extX' | 'extY'>,
  inverse: Readonly<Matrix2D>,
  points: readonly Point[],
): readonly CRelativePoint[] | undefined {
  if (points.length === 0) return undefined
  const relative = (length: number, extent: number): number => {
    const units = extent === 0 ? 0 : (length * relativeUnits) / extent
    // Adding 0 turns -0, the result for points just before the edge, into 0.
    return Math.trunc(units + Math.sign(units) * roundingError) + 0
  }
  return points.map(
    ({ x, y }) =>
      new CRelativePoint({
        x: relative(inverse.mapX(x, y), drawing.extX),
        y: relative(inverse.mapY(x, y), drawing.extY),
      }),
  )
}
