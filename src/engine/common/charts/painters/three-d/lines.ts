/*
 * Builds lines and areas as bands and slabs that extend between the front and back depth of their
 * series. The shared base class calculates positions and depths first and then lets the subclass
 * add its faces, which happens only if there is a 3-D space. Nothing is tested for overlap: what
 * is added later covers what was added earlier, so the sorting by distance and the order of the
 * calls decide what is visible. `draw` replays the collected faces, and labels are placed from the
 * stored positions at the middle of the series' depth.
 */
import type { Point } from '../../../graphics/matrix-2d'
import { ChartKind } from '../../layout/chart-metrics'
import type { CChartRenderer } from '../../layout/chart-renderer'
import type { DepthSpan } from '../../layout/three-d/plot-box'
import { distanceAlong } from '../../layout/three-d/visible-faces'
import type { ChartPlot } from '../../model/parts/plots'
import { registerChartPainter, type CChartPainter, type LabelBox } from '../chart-painter'
import { placeAtPoint } from '../label-places'
import { positionsAlongCategories } from '../line-painter'
import { findRuns, pointAt, type PointPositions } from '../series-lines'
import { seriesDepths } from './series-depths'
import { Light, ShadedFaces } from './shaded-faces'

/** Paints each series as a 3-D band or slab between two depths. */
abstract class ThreeDSeries implements CChartPainter {
  protected readonly plot: ChartPlot
  protected readonly renderer: CChartRenderer
  /**
   * Like `depths`, this is indexed by the position of the series in the plot, so one index fetches
   * the series, its points and its depth.
   */
  protected positions: readonly PointPositions[] = []
  protected depths: readonly DepthSpan[] = []
  protected faces: ShadedFaces

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
    this.faces = new ShadedFaces(renderer)
  }

  recalc(): void {
    const { plot, renderer } = this
    this.faces = new ShadedFaces(renderer)
    this.positions = positionsAlongCategories(renderer, plot)
    this.depths = seriesDepths(renderer, plot)
    // `addFaces` reads the positions and depths, so it has to come after both are set.
    if (renderer.space) this.addFaces()
  }

  protected abstract addFaces(): void

  /** Returns the pieces of a series' lines by the indexes of their ends, the farthest from the viewer first. */
  protected segmentsOf(points: PointPositions): readonly (readonly [from: number, to: number])[] {
    const { x = 0 } = this.renderer.space?.viewer ?? {}
    // Each point of a run is paired with the one before it: the run 2, 3, 4 gives the pieces 2–3
    // and 3–4. A run with a single point gives no piece, and no piece bridges the gap between two
    // runs.
    const segments = findRuns(points, this.renderer).flatMap(run =>
      run.slice(1).map((to, index) => [run[index] ?? 0, to] as const),
    )
    const distance = ([from, to]: readonly [number, number]): number =>
      distanceAlong(points.x[from] ?? 0, points.x[to] ?? 0, x)
    return segments.toSorted((a, b) => distance(b) - distance(a))
  }

  /** Adds a face that extends into the depth from a line between two points. */
  protected addBand(seriesIndex: number, index: number, light: Light, from: Point, to: Point): void {
    const { space } = this.renderer
    const [series, depth] = [this.plot.series[seriesIndex], this.depths[seriesIndex]]
    if (!space || !series || !depth) return
    // The corners go along the front edge and return along the back edge. In another order the
    // outline would cross itself.
    this.faces.add(series, index, light, [
      space.project(from.x, from.y, depth.front),
      space.project(to.x, to.y, depth.front),
      space.project(to.x, to.y, depth.back),
      space.project(from.x, from.y, depth.back),
    ])
  }

  /** Positions of the series in the plot, the farthest from the viewer first. */
  protected get farthestFirst(): readonly number[] {
    const { z = 0 } = this.renderer.space?.viewer ?? {}
    const distance = (seriesIndex: number): number => {
      const { front = 0, back = 0 } = this.depths[seriesIndex] ?? {}
      return distanceAlong(front, back, z)
    }
    return [...this.positions.keys()].sort((a, b) => distance(b) - distance(a))
  }

  draw(): void {
    this.renderer.inPlot(() => this.faces.draw(), 2)
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const { metrics, space } = this.renderer
    const [points, depth] = [this.positions[series], this.depths[series]]
    if (!space || !points || !depth) return undefined
    const { x, y } = pointAt(points, point)
    return placeAtPoint(space.project(x, y, (depth.front + depth.back) / 2), label, metrics)
  }
}

/** Thickness of the bands, in mm. */
const thickness = 0.8

/** Paints lines as bands, which are darker if they are seen from below. */
export class ThreeDLines extends ThreeDSeries {
  protected override addFaces(): void {
    for (const seriesIndex of this.farthestFirst) {
      const points = this.positions[seriesIndex]
      if (!points) continue
      // A piece is added under the index of its end point, so it takes the format of that point.
      for (const [from, to] of this.segmentsOf(points))
        this.addPiece(seriesIndex, to, pointAt(points, from), pointAt(points, to))
    }
  }

  private addPiece(seriesIndex: number, index: number, start: Point, end: Point): void {
    const { space } = this.renderer
    const [series, depth] = [this.plot.series[seriesIndex], this.depths[seriesIndex]]
    if (!space || !series || !depth) return
    // Since y grows downwards, −1 moves a point up by half the thickness, 0.4 mm, and 1 moves it
    // down by as much.
    const moved = ({ x, y }: Point, by: number): Point => ({ x, y: y + (by * thickness) / 2 })
    // Just one of the two broad sides can be seen. It is the upper one in full light, or the lower
    // one in the darker light.
    const isAbove = isSeenFromAbove(start, end, space.viewer)
    const [side, light] = isAbove ? [-1, Light.full] : [1, Light.side]
    this.addBand(seriesIndex, index, light, moved(start, side), moved(end, side))
    // The narrow edge is painted at the back only if the viewer is behind the band, and at the
    // front otherwise.
    const z = space.viewer.z > depth.back ? depth.back : depth.front
    const edge = [moved(start, -1), moved(end, -1), moved(end, 1), moved(start, 1)]
    this.faces.add(
      series,
      index,
      Light.side,
      edge.map(({ x, y }) => space.project(x, y, z)),
    )
  }
}

/** Whether the viewer is above the line through both points. */
function isSeenFromAbove(start: Point, end: Point, viewer: Point): boolean {
  // The ends are ordered from left to right, because the sign of the product below would flip for
  // a line that runs to the left. For a line from (0, 10) to (10, 10) and a viewer at (5, 0), the
  // result is −100, so the viewer is above.
  const [left, right] = start.x <= end.x ? [start, end] : [end, start]
  return (right.x - left.x) * (viewer.y - left.y) - (right.y - left.y) * (viewer.x - left.x) <= 0
}

/** Paints areas as slabs. */
export class ThreeDAreas extends ThreeDSeries {
  protected override addFaces(): void {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    const { space } = renderer
    if (!space || !category || !value) return
    const values = renderer.valuesOf(plot)
    const isBehind = space.viewer.z > space.depth / 2
    const isBelow = space.viewer.y > category.crossing
    // The slabs of a stack are on top of each other, and the farthest one is painted first.
    const seriesOrder = isBelow ? this.farthestFirst.toReversed() : this.farthestFirst
    const fronts: (() => void)[] = []
    // Series with the same front depth stand in one row, as in a stack. Distance can't order them
    // then, so the height of the viewer does.
    const isOneRow = new Set(this.depths.map(({ front }) => front)).size <= 1
    for (const seriesIndex of isOneRow ? seriesOrder : this.farthestFirst) {
      const [points, depth, series] = [this.positions[seriesIndex], this.depths[seriesIndex], plot.series[seriesIndex]]
      if (!points || !depth || !series) continue
      // The lower edge follows the start of each value where there is one, and the category axis
      // elsewhere.
      const below = values[seriesIndex]?.from.map(at => {
        const base = Number.isFinite(at) ? value.positionOf(at) : NaN
        return Number.isFinite(base) ? base : category.crossing
      })
      const lower: PointPositions = { x: points.x, y: below ?? new Float64Array() }
      // The edge that faces the viewer comes second, so that it covers the other one and the end
      // walls.
      const edges = isBelow ? [points, lower] : [lower, points]
      const runs = findRuns(points, renderer)
      edges.forEach((edge, layer) => {
        for (const [from, to] of this.segmentsOf(points)) {
          this.addBand(seriesIndex, 0, Light.end, pointAt(edge, from), pointAt(edge, to))
        }
        // The walls at both ends of a run are added once, between the two edges.
        if (layer > 0) return
        for (const run of runs) {
          for (const end of [run[0], run.at(-1)]) {
            this.addBand(seriesIndex, 0, Light.side, pointAt(lower, end), pointAt(points, end))
          }
        }
      })
      const z = isBehind ? depth.back : depth.front
      const addFront = (): void => {
        for (const run of runs) {
          // The outline follows the upper edge forwards and the lower edge backwards: for the run
          // 0, 1, 2 it visits 0, 1, 2 above and then 2, 1, 0 below.
          const outline = [...run.map(at => pointAt(points, at)), ...run.toReversed().map(at => pointAt(lower, at))]
          this.faces.add(
            series,
            0,
            Light.full,
            outline.map(({ x, y }) => space.project(x, y, z)),
          )
        }
      }
      // In one row, the fronts wait until the bands of all series are added. Otherwise the bands
      // of a later series could cover the front of an earlier one.
      if (isOneRow) fronts.push(addFront)
      else addFront()
    }
    for (const add of fronts) add()
  }
}

registerChartPainter(ChartKind.Line, (plot, renderer) => new ThreeDLines(plot, renderer), true)
registerChartPainter(ChartKind.Area, (plot, renderer) => new ThreeDAreas(plot, renderer), true)
