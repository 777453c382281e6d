import type { Point } from '../../graphics/matrix-2d'
import type { FillBox } from '../../graphics/renderer-base'
import { getHitContext, hitDistances } from '../../drawing/geometry/hit-distances'
import { distanceToLine } from '../../drawing/geometry/path-hit-test'
import { FlatteningPen } from '../../graphics/line-ends'
import { LabelPosition } from '../model/chart-codes'
import type { PaintedPart } from '../model/chart-renderer'
import { ChartAxis } from '../model/parts/axes'
import { CExtendedAxis } from '../model/parts/extended-parts'
import { plotOf } from '../model/parts/plots'
import { ChartSeries } from '../model/parts/series'
import type { CChartPainter, PaintedPoint } from '../painters/chart-painter'
import type { ChartPath } from '../painters/paint-path'
import type { AxisLayout } from './axis-layout'
import { AxisLabels } from './axis-labels'
import type { CChartRenderer } from './chart-renderer'

// Lengths and positions are in mm, relative to the chart.

/** Largest number of frames around the points of a series. If there are more points, one frame is around all. */
const mostFrames = 50
/** Width of the frame around a point of a line, in layout pixels. */
const pointFrame = 10
/** Share of the hit distance within which a line is preferred to an area at the same place. */
const preferred = 1 / 4
/** Number of lines that replace each curve. */
const piecesOfCurve = 8

const pointLabel = { width: 0, height: 0, position: LabelPosition.ctr }

/** Finds the series, points and axes that a chart shows at a place, and frames them. */
export class PaintedParts {
  private readonly renderer: CChartRenderer
  private known: { readonly framedPart: PaintedPart; readonly boxes: readonly FillBox[] } | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  /** Returns the frontmost series or axis at a point, or undefined if there is none. Axes are behind all series. */
  find(x: number, y: number): PaintedPart | undefined {
    const { series, index } = this.findPoint(x, y) ?? {}
    if (series) return { part: series, index: index ?? this.nearestPoint(series, x, y) }
    const reach = preferred * hitDistances.outline
    const isHit = (box: FillBox): boolean =>
      x >= box.x - reach && x <= box.x + box.width + reach && y >= box.y - reach && y <= box.y + box.height + reach
    const axis = this.renderer.axisLayouts.find(layout => {
      return !layout.traits.props.delete && [this.lineOf(layout), ...labelBoxOf(layout)].some(isHit)
    })
    return axis && { part: axis.axis }
  }

  private findPoint(x: number, y: number): PaintedPoint | undefined {
    const context = getHitContext()
    let found: PaintedPoint | undefined
    let least = hitDistances.outline
    this.renderer.visitPoints((path, point, isFilled) => {
      const isInside = isFilled && context !== undefined && path.hitInFill(context, x, y)
      const ofArea = isInside ? preferred * hitDistances.outline : Infinity
      const distance = isFilled ? ofArea : distanceTo(path, x, y)
      if (distance <= least) [found, least] = [point, distance]
    })
    return found
  }

  private nearestPoint(series: PaintedPoint['series'], x: number, y: number): number | undefined {
    let [nearest, least]: [number | undefined, number] = [undefined, Infinity]
    this.pointsOf(series).forEach((point, index) => {
      const distance = point ? Math.hypot(point.x - x, point.y - y) : Infinity
      if (distance < least) [nearest, least] = [index, distance]
    })
    return nearest
  }

  /** Returns the position of each point of a series. Undefined for points that aren't painted. */
  private pointsOf(series: PaintedPoint['series']): readonly (Point | undefined)[] {
    const plot = series instanceof ChartSeries ? plotOf(series) : undefined
    const painter: CChartPainter | undefined = plot && this.renderer.painterOf(plot)
    if (!plot || !painter || !(series instanceof ChartSeries)) return []
    const seriesIndex = plot.series.indexOf(series)
    return Array.from({ length: series.values?.numbers?.count ?? 0 }, (_, index) =>
      painter.getDataLabelPosition(seriesIndex, index, pointLabel),
    )
  }

  /** Returns frames around the points of a series, around one of them, or around an axis. */
  framesOf(framedPart: PaintedPart): readonly FillBox[] {
    const { known } = this
    if (known?.framedPart.part === framedPart.part && known.framedPart.index === framedPart.index) return known.boxes
    const boxes = this.findFrames(framedPart)
    this.known = { framedPart, boxes }
    return boxes
  }

  private findFrames({ part, index: framedIndex }: PaintedPart): readonly FillBox[] {
    if (part instanceof ChartAxis || part instanceof CExtendedAxis) {
      const layout = this.renderer.findAxis(part)
      if (!layout) return []
      const labels = labelBoxOf(layout)
      return labels.length > 0 ? labels : [this.lineOf(layout)]
    }
    const ofPoints = new Map<number | undefined, FillBox>()
    this.renderer.visitPoints((path, { series, index }) => {
      if (series !== part || (framedIndex !== undefined && index !== undefined && index !== framedIndex)) return
      const bounds = path.getBounds()
      if (!bounds) return
      const { left, top, right, bottom } = bounds
      ofPoints.set(index, joined(ofPoints.get(index), { x: left, y: top, width: right - left, height: bottom - top }))
    })
    const whole = ofPoints.get(undefined)
    const isLine = whole !== undefined && part instanceof ChartSeries
    const boxes = isLine ? this.framesOfPoints(part, framedIndex) : [...ofPoints.values()]
    const isRound = part instanceof ChartSeries && part.seriesKind === 'pie'
    if (boxes.length <= (isRound ? 1 : mostFrames)) return boxes
    return [boxes.reduce(joined)]
  }

  private framesOfPoints(series: ChartSeries, framedIndex: number | undefined): readonly FillBox[] {
    const size = pointFrame * hitDistances.pixel
    return this.pointsOf(series).flatMap((point, index) => {
      if (!point || (framedIndex !== undefined && index !== framedIndex)) return []
      return { x: point.x - size / 2, y: point.y - size / 2, width: size, height: size }
    })
  }

  /** Returns the line of an axis, as a box without width or height. */
  private lineOf({ crossing, traits }: AxisLayout): FillBox {
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    return traits.isHorizontal
      ? { x: left, y: crossing, width: right - left, height: 0 }
      : { x: crossing, y: top, width: 0, height: bottom - top }
  }
}

/** Returns the box around all labels of an axis, or nothing if it has none. */
function labelBoxOf({ labels }: AxisLayout): readonly FillBox[] {
  const boxes: readonly FillBox[] = labels instanceof AxisLabels ? labels.boxes : []
  return boxes.length > 0 ? [boxes.reduce(joined)] : []
}

function joined(a: FillBox | undefined, b: FillBox): FillBox {
  if (!a) return b
  const [x, y] = [Math.min(a.x, b.x), Math.min(a.y, b.y)]
  const width = Math.max(a.x + a.width, b.x + b.width) - x
  return { x, y, width, height: Math.max(a.y + a.height, b.y + b.height) - y }
}

function distanceTo(path: ChartPath, x: number, y: number): number {
  const pen = new FlatteningPen(piecesOfCurve)
  path.replay(pen)
  let least = Infinity
  for (const { points, isClosed } of pen.parts) {
    const ends = isClosed ? [...points, ...points.slice(0, 1)] : points
    for (let index = 1; index < ends.length; index++) {
      const [from, to] = [ends[index - 1], ends[index]]
      if (from && to) least = Math.min(least, distanceToLine(x, y, from.x, from.y, to.x, to.y))
    }
  }
  return least
}
