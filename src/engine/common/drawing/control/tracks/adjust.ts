import type { Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { fullTurn } from '../../format/rotation'
import { CAdjustValue, CTextBodyProps, CTextWarp } from '../../format/text-body-properties'
import { getOwnBodyProps } from '../../shape-text/body-props'
import type { CalculatedHandle } from '../../geometry/calculated-geometry'
import { drawingFields } from '../../objects/drawing-props'
import { unitsPerRadian } from '../../geometry/ellipse-arc'
import { GeometryBuilder } from '../../geometry/geometry'
import { changeGeometry } from '../../objects/shape/geometry-changes'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { numberOf } from '../../geometry/guide-formulas'
import { wholeGeometry } from '../../geometry/preset-geometries'
import { Shape } from '../../objects/shape/shape'
import type { ShapeHandleHit } from '../../objects/shape/shape-hit-tests'
import { textBodyFields } from '../../shape-text/shape-text-body'
import type { DrawingPlace } from '../connectors/connection-sites'
import { boundsOfPreviews, drawPreviews, previewOf, TrackPreview } from './preview'
import type { DrawingTrack, TrackBounds } from './track'

/** Relation between one guide of a handle and the handle's position. */
interface HandleAxis {
  readonly guide: 'first' | 'second'
  /** Returns the coordinate that the guide controls, in mm or radians. `point` is in the coordinates of the outline. */
  read(point: Point): number
  /** Returns the distance between two coordinates. For angles, this is the shorter way round. */
  distance(from: number, to: number): number
  limited(value: number, least: number, most: number): number
}

/** Distance from the pointer at which a handle is close enough, in mm or radians. */
const precision = 1e-6
/** Largest number of approximation steps. Most handles move evenly and need only one. */
const mostSteps = 12
/** Change of a guide that is used to measure how its handle moves: 0.1 % of the shape's size, or 1/600 of a degree. */
const smallChange = 100

/** Drag of a handle that adjusts the outline of a shape, or the warp of its text. */
abstract class AdjustmentTrack implements DrawingTrack {
  readonly drawing: GraphicObjectBase
  protected readonly preview: TrackPreview
  private readonly hit: ShapeHandleHit
  /** Values of the guides that the handle sets, by their names. */
  private readonly values = new Map<string, number>()
  private isMoved = false

  constructor(drawing: GraphicObjectBase, hit: ShapeHandleHit) {
    this.drawing = drawing
    this.hit = hit
    this.preview = (hit.isOfText && previewOfWarp(drawing)) || previewOf(drawing)
  }

  get page(): number {
    return this.drawing.selectionPage
  }

  protected abstract readonly handles: readonly CalculatedHandle[]
  protected abstract readonly axes: readonly HandleAxis[]

  private get handle(): CalculatedHandle | undefined {
    return this.handles[this.hit.index]
  }

  /** Current position of the handle on the page. */
  get handlePoint(): Point {
    const { x = 0, y = 0 } = this.handle ?? {}
    const { transform } = this.preview
    return { x: transform.mapX(x, y), y: transform.mapY(x, y) }
  }

  /** Moves the handle as near to a point of the page as its limits allow. */
  track(x: number, y: number): void {
    const inverse = this.preview.transform.inverse()
    if (!inverse) return
    this.isMoved = true
    const target = { x: inverse.mapX(x, y), y: inverse.mapY(x, y) }
    // The effect of one guide can depend on the other one, so both are adjusted repeatedly.
    for (let round = 0; round < mostSteps; round++) {
      const { x: fromX, y: fromY } = this.handlePoint
      for (const axis of this.axes) this.approach(axis, target)
      const now = this.handlePoint
      if (Math.hypot(now.x - fromX, now.y - fromY) < precision) return
    }
  }

  private approach(axis: HandleAxis, target: Point): void {
    for (let step = 0; step < mostSteps; step++) {
      const { handle } = this
      const name = handle?.[axis.guide]
      if (!handle || name === undefined) return
      const [least, most] =
        axis.guide === 'first' ? [handle.firstMin, handle.firstMax] : [handle.secondMin, handle.secondMax]
      const before = this.valueOf(name)
      const value = axis.limited(before, least, most)
      const from = axis.read(this.handleWith(name, value))
      const missing = axis.distance(from, axis.read(target))
      if (Math.abs(missing) < precision) return
      const change = value + smallChange <= most ? smallChange : -smallChange
      const moved = axis.distance(from, axis.read(this.handleWith(name, value + change)))
      const next = moved === 0 ? value : axis.limited(value + (missing / moved) * change, least, most)
      this.handleWith(name, next)
      if (next === before) return
    }
  }

  private valueOf(name: string): number {
    const known = this.values.get(name)
    if (known !== undefined) return known
    const { adjustments = [] } = wholeGeometry(this.preview.outline.geometry)
    return numberOf(adjustments.find(adjustment => adjustment.name === name)?.value)
  }

  /** Sets a guide and returns the resulting position of the handle. */
  private handleWith(name: string, value: number): Point {
    const { preview } = this
    this.values.set(name, value)
    const geometry = new GeometryBuilder(preview.outline.geometry).setAdjValue(name, String(value)).build()
    preview.change(preview.extX, preview.extY, geometry)
    return this.handle ?? { x: 0, y: 0 }
  }

  placeOf({ transform, extX, extY }: GraphicObjectBase): DrawingPlace {
    const { isOfText } = this.hit
    return { transform, extX, extY, geometry: isOfText ? undefined : this.preview.outline.geometry }
  }

  end(): void {
    const { drawing, values, hit } = this
    if (!this.isMoved) return
    if (hit.isOfText) {
      setTextWarp(drawing, this.preview.outline.geometry.preset, values)
      return
    }
    changeGeometry(drawing, builder => {
      for (const [name, value] of values) builder.setAdjValue(name, decimalText(value))
    })
  }

  draw(drawer: TrackDrawer): void {
    const { preview, handle, page } = this
    drawPreviews(drawer, page, [preview])
    if (handle) drawer.drawAdjustmentHandle(preview.transform, handle.x, handle.y, true)
  }

  getBounds(): TrackBounds {
    const { preview, drawing } = this
    return boundsOfPreviews([preview], drawing, drawing.transform)
  }
}

const clamped = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most))

const straightDistance = (from: number, to: number): number => to - from

const roundAngle = (angle: number): number => angle - fullTurn * Math.round(angle / fullTurn)

const wholeCircle = fullTurn * unitsPerRadian

/** Brings an angle between its limits, by whole turns if possible. Otherwise the nearer limit is returned. */
function limitedAngle(value: number, least: number, most: number): number {
  const inside = least + ((((value - least) % wholeCircle) + wholeCircle) % wholeCircle)
  if (inside <= most) return inside
  return inside - most < least + wholeCircle - inside ? most : least
}

/** Drag of a handle that sets one guide horizontally and another one vertically. */
export class CXYAdjustmentTrack extends AdjustmentTrack {
  protected override get handles(): readonly CalculatedHandle[] {
    return this.preview.outline.xyHandles
  }

  protected override readonly axes: readonly HandleAxis[] = [
    { guide: 'first', read: ({ x }) => x, distance: straightDistance, limited: clamped },
    { guide: 'second', read: ({ y }) => y, distance: straightDistance, limited: clamped },
  ]
}

/** Drag of a handle that sets an angle and a distance from the centre. */
export class CPolarAdjustmentTrack extends AdjustmentTrack {
  protected override get handles(): readonly CalculatedHandle[] {
    return this.preview.outline.polarHandles
  }

  protected override readonly axes: readonly HandleAxis[] = [
    {
      guide: 'first',
      read: point => Math.atan2(point.y - this.preview.extY / 2, point.x - this.preview.extX / 2),
      distance: (from, to) => roundAngle(to - from),
      limited: limitedAngle,
    },
    {
      guide: 'second',
      read: point => Math.hypot(point.x - this.preview.extX / 2, point.y - this.preview.extY / 2),
      distance: straightDistance,
      limited: clamped,
    },
  ]
}

function previewOfWarp(drawing: GraphicObjectBase): TrackPreview | undefined {
  const { warp } = (drawing instanceof Shape && drawing.shownText) || {}
  if (!warp) return undefined
  const { geometry, width, height } = warp.outline
  const preview = new TrackPreview(geometry, { extX: width, extY: height }, {})
  preview.transform.copyFrom(warp.transform)
  return preview
}

/** Number of decimals in stored values. More would make no visible difference. */
const digits = 6

/** Formats a number for an outline, without an exponent. */
function decimalText(value: number): string {
  return String(Number(value.toFixed(digits)))
}

function setTextWarp(
  drawing: GraphicObjectBase,
  preset: string | undefined,
  values: ReadonlyMap<string, number>,
): void {
  const props = getOwnBodyProps(drawing)?.copy() ?? new CTextBodyProps()
  const adjusted = new Map((props.prstTxWarp?.avLst ?? []).map(({ name, value }) => [name, value]))
  for (const [name, value] of values) adjusted.set(name, value)
  props.prstTxWarp = new CTextWarp({
    prst: preset,
    avLst: [...adjusted].map(([name, value]) => new CAdjustValue({ name, value })),
  })
  if (drawing.props.isWordShape) drawingFields.bodyPr.set(drawing, props)
  else if (drawing.props.txBody) textBodyFields.bodyPr.set(drawing.props.txBody, props)
}
