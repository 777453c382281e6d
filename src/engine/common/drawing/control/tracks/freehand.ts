/*
 * Collects page points in mm while a line is drawn and turns them into a shape at the end. The
 * track is itself the `FreePath` that its preview reads, so changes made through `addPoint` and
 * `replaceLastPoint` show up the next time the preview is drawn or measured. `createDrawing` thins
 * the points, decides whether the path closes and hands it to `applyFreePath`, which sets position
 * and geometry. A given stroke switches pen, shape creation and closing to ink.
 */
import { c_oZylLineJoinType, LineCap } from '../../../base/constants/drawing-codes'
import type { Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { PagePoint } from '../../../page/view-port'
import { noFill, solidFillFromRgb } from '../../format/fills'
import { CLineJoin, CLineSpec } from '../../format/lines'
import { CShapeProps } from '../../format/shape-properties'
import { lineFromUiStroke, type zyl_CStroke } from '../../format/stroke-conversion'
import { CDrawingProps } from '../../objects/drawing-props'
import { hitDistances } from '../../geometry/hit-distances'
import { distanceToLine } from '../../geometry/path-hit-test'
import { Shape } from '../../objects/shape/shape'
import { createShape } from '../../objects/shape/shape-factory'
import type { GraphicObjectsController } from '../controller'
import {
  boundsOfPath,
  FreePathPreview,
  isClosedWithin,
  noBox,
  applyFreePath,
  type FreePath,
  type PathSegment,
} from './free-path'
import { drawPreviews } from './preview'
import { createSample, newShapeContext } from './shape-sample'
import type { LineTrack, TrackBounds } from './track'

/**
 * Preview of a polyline while the user draws it freely or sets its points one by one. If `stroke` is given, the line is
 * ink, which is never closed.
 */
export class CPolylineTrack implements LineTrack, FreePath {
  readonly drawing = undefined
  readonly points: Point[]
  readonly page: number
  private readonly controller: GraphicObjectsController
  private readonly ink: Readonly<CLineSpec> | undefined
  private readonly preview: FreePathPreview

  constructor(controller: GraphicObjectsController, { x, y, page }: PagePoint, stroke?: zyl_CStroke) {
    const { colorContext } = controller.owner
    this.controller = controller
    this.points = [{ x, y }]
    this.page = page
    this.ink = stroke && inkLine(stroke, controller)
    // Ink is previewed with its own line; otherwise the pen comes from a sample shape, of which
    // nothing else is used.
    const pen = this.ink?.calculate(colorContext ?? {}) ?? createSample(controller, 'rect', noBox).pen
    this.preview = new FreePathPreview(this, pen)
  }

  get start(): Point {
    return this.points[0] ?? { x: 0, y: 0 }
  }

  /**
   * Segments carry no control points, so each is straight. A single point gives an empty list.
   */
  get segments(): readonly PathSegment[] {
    return this.points.slice(1).map(end => ({ end }))
  }

  addPoint(x: number, y: number): void {
    this.points.push({ x, y })
  }

  /**
   * With one point so far, this moves the start of the path.
   */
  replaceLastPoint(x: number, y: number): void {
    this.points[this.points.length - 1] = { x, y }
  }

  end(): void {}

  createDrawing(): Shape | undefined {
    const { ink, controller, start } = this
    // The first and last points survive thinning, so `start` still matches the first remaining
    // point.
    const points = withoutNeedless(this.points, hitDistances.pixel / 2)
    const isDot = points.every(({ x, y }) => x === start.x && y === start.y)
    if (isDot && !ink) return undefined
    // Lines without any length are not painted.
    const ends = isDot ? [{ x: start.x + dotLength, y: start.y }] : points.slice(1)
    const path = { start, segments: ends.map(end => ({ end })) }
    const shape = ink ? createInk(ink, controller) : createShape('rect', noBox, newShapeContext(controller))
    // Closing is judged on the thinned path and needs at least two segments, so a single straight
    // line stays open however short it is.
    applyFreePath(shape, path, !ink && isClosedWithin(path, hitDistances.outline))
    return shape
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, [this.preview])
  }

  getBounds(): TrackBounds {
    return boundsOfPath(this.preview)
  }
}

/** Length of the line that a single dot of ink becomes, in mm. */
const dotLength = 0.01

function inkLine(stroke: zyl_CStroke, { owner }: GraphicObjectsController): Readonly<CLineSpec> {
  // Works on a copy, because the fill, join and cap are changed below. Only a missing fill is
  // replaced, while join and cap are always round.
  const line = lineFromUiStroke(stroke, undefined, owner.colorContext)?.copy() ?? new CLineSpec()
  line.fill ??= solidFillFromRgb(0, 0, 0)
  line.lineJoin = new CLineJoin({ type: c_oZylLineJoinType.round })
  line.cap = LineCap.rnd
  return line.share()
}

/** Creates a shape without fill and text, so that the theme can't add anything to the line. */
function createInk(ln: Readonly<CLineSpec>, { owner }: GraphicObjectsController): Shape {
  const shape = new Shape()
  shape.props = new CDrawingProps({
    spPr: new CShapeProps({ fill: noFill(), ln }),
    isWordShape: owner.isWordDocument === true || undefined,
  }).share()
  return shape
}

/**
 * Removes points that are nearly on the line between their neighbours. No removed point is further than `distance` from
 * the remaining line.
 */
function withoutNeedless(points: readonly Point[], distance: number): readonly Point[] {
  // Splits at the farthest point, using a stack instead of recursion. With distance 1, the points
  // (0,0), (5,3), (10,0) all stay, as the middle one is 3 away; at (5,0.5) it would be dropped.
  const isKept = new Uint8Array(points.length)
  const parts: [first: number, last: number][] = [[0, points.length - 1]]
  for (let part = parts.pop(); part; part = parts.pop()) {
    const [first, last] = part
    isKept[first] = isKept[last] = 1
    const [from, to] = [points[first], points[last]]
    // Only an empty list gets here without both ends, and the result is then empty too.
    if (!from || !to) break
    // Zero means that no point is too far away, since inner indexes start at 1 or higher.
    let farthest = 0
    let most = distance
    for (let i = first + 1; i < last; i++) {
      const { x, y } = points[i] ?? from
      const away = distanceToLine(x, y, from.x, from.y, to.x, to.y)
      if (away <= most) continue
      most = away
      farthest = i
    }
    // The split point lies strictly inside the range, so both parts are shorter and the loop ends.
    if (farthest > 0) parts.push([first, farthest], [farthest, last])
  }
  return points.filter((_, i) => isKept[i] === 1)
}
