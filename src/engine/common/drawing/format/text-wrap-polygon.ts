import { ofClass, registerObjectClass } from '../../base/history/zyl-dfh'
import { recordedFields } from '../../base/records/recorded-fields'
import { bool, int32, list, nested, record } from '../../base/records/records'
import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import { DrawingDFH } from './drawing-dfh'
import { CFormatObjectBase, propsPlace } from './format-object-base'

/** So many units are the whole width, or height, of the drawing. */
export const relativeUnits = 21_600

/** In 1/21,600 of the drawing's width and height, before it is turned. */
export class CRelativePoint extends record({ x: int32, y: int32 }) {}

export class CWrapPolygonProps extends record({
  /** The user has changed the polygon. */
  edited: bool.default(false),
  points: list(nested(CRelativePoint)),
}) {}

/** What a polygon asks of its drawing. Lengths are in mm. */
interface WrappedDrawing {
  readonly kind?: string
  readonly extX: number
  readonly extY: number
  /** With its rotation, on the page. */
  readonly bounds: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number }
  /** From the drawing to the page. */
  readonly transform?: Readonly<Matrix2D> | undefined
}

type WrapContour = (drawing: WrappedDrawing) => readonly Point[] | undefined
let wrapContour: WrapContour = () => undefined

/** Tells the outline of drawings whose polygon has no points of its own, in mm on the page. */
export function registerWrapContour(contour: WrapContour): void {
  wrapContour = contour
}

/** The closed outline around a drawing that text follows. */
export class CTextWrapPolygon extends CFormatObjectBase<CWrapPolygonProps> {
  readonly classNumber = DrawingDFH.WrapPolygon
  /** On the page, in mm, as of the last `calculate`; the last point joins the first. */
  calculatedPoints: readonly Point[] = []
  /** The drawing in text that the polygon belongs to hears of its changes. */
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
   * Brings the polygon to where its drawing is. Files also hold outlines that nobody has drawn by hand: that of a shape is as old
   * as the form that the shape had then.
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
    } else this.calculatedPoints = wrapContour(drawing) ?? cornersOf(drawing.bounds)
  }
}

/** Between the leftmost and the rightmost place that a closed outline has anywhere in a band; undefined outside of it. */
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

function cornersOf({ left, top, right, bottom }: WrappedDrawing['bounds']): readonly Point[] {
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ]
}

const isTarget = ofClass(DrawingDFH.WrapPolygon)
const polygonFields = recordedFields(
  CWrapPolygonProps,
  { ...propsPlace<CWrapPolygonProps, CTextWrapPolygon>(polygon => polygon.owner?.onChanged()), isTarget },
  { edited: DrawingDFH.WrapPolygonEdited, points: DrawingDFH.WrapPolygonPoints },
)
registerObjectClass(DrawingDFH.WrapPolygon, id => new CTextWrapPolygon(id))

/** Rounding errors of the inverse must not make 21,599 out of a corner. */
const roundingError = 1e-6

/**
 * Points of the page as parts of a drawing. `inverse` leads from the page, or from whatever space the points are in, to
 * the drawing. Undefined for an empty list.
 */
export function toRelativePoints(
  drawing: Pick<WrappedDrawing, 'extX' | 'extY'>,
  inverse: Readonly<Matrix2D>,
  points: readonly Point[],
): readonly CRelativePoint[] | undefined {
  if (points.length === 0) return undefined
  const relative = (length: number, extent: number): number => {
    const units = extent === 0 ? 0 : (length * relativeUnits) / extent
    // Without the 0, what lies just before the edge would be -0.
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
