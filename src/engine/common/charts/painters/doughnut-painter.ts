/*
 * Paints a plot as concentric rings, one series per ring and one segment per point. `recalc`
 * shares the space between the hole and the outer edge among the shown series, and turns the
 * sweeps of each series into segments. The outlines and label positions are both taken from these
 * stored segments, so labels follow segments that are moved outwards. `recalc` has to run before
 * `draw` and `getDataLabelPosition`.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { LabelPosition } from '../model/chart-codes'
import { countShown } from '../model/chart-walks'
import type { ChartPlot } from '../model/parts/plots'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import type { ChartPath } from './paint-path'
import { PointOutlines } from './point-groups'
import type { Slice } from './slice-labels'
import { explode, explosionsOf, greatestExplosion, traceSlice, turnsOf, widestLine } from './slices'

const usualHole = 75

/** A segment of a ring. `hole` is the inner radius, and `radius` the outer one. */
interface Segment extends Slice {
  readonly hole: number
}

/** Paints a ring for each shown series, from the inside out. All rings have the same width. */
export class CDoughnutPainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private segments: readonly (readonly (Segment | undefined)[])[] = []
  private outlines: readonly PointOutlines[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const center = { x: (left + right) / 2, y: (top + bottom) / 2 }
    // Leaves room for the segment that is moved out furthest. In a box of 100 by 80 mm with a
    // greatest explosion of 0.25, the radius is 40 / 1.25 = 32.
    const outer = Math.min(right - left, bottom - top) / 2 / (1 + greatestExplosion(plot.series))
    // The hole is a percentage of the outer radius, kept between 1 and 90 so that the rings always
    // have some width. With 75 and a radius of 32, `inner` is 24.
    const inner = (outer * Math.max(1, Math.min(plot.props.holeSize ?? usualHole, 90))) / 100
    const width = (outer - inner) / countShown(plot.series)
    const turns = plot.series.map(series => turnsOf(series, plot))
    // Counts only the shown series before this one, so a hidden series leaves no empty ring. With
    // two shown series between 24 and 32, each ring is 4 wide and the holes are 24 and 28.
    const holes = plot.series.map((_, index) => inner + countShown(plot.series.slice(0, index)) * width)
    this.segments = plot.series.map((series, seriesIndex) => {
      const { starts, sweeps = new Float64Array() } = turns[seriesIndex] ?? {}
      const hole = holes[seriesIndex] ?? inner
      const explosionOf = explosionsOf(series)
      return Array.from(sweeps, (sweep, index) => {
        // Keeps an empty place for a point without a sweep, so that positions in the array still
        // match the points.
        if (!Number.isFinite(sweep)) return undefined
        const slice = { center, radius: hole + width, start: starts?.[index] ?? 0, sweep }
        return { ...explode(slice, explosionOf(index), renderer), hole }
      })
    })
    this.outlines = plot.series.map((series, seriesIndex) => {
      const { sweeps = new Float64Array() } = turns[seriesIndex] ?? {}
      // Looks the segment up in the field, so `segments` must be assigned before anything is
      // traced.
      const trace = (path: ChartPath, index: number): void => {
        const segment = this.segments[seriesIndex]?.[index]
        if (segment) traceSlice(path, segment, segment.hole)
      }
      return new PointOutlines(
        renderer,
        series,
        sweeps,
        trace,
        widestLine(sweeps, (holes[seriesIndex] ?? inner) + width),
      )
    })
  }

  draw(): void {
    for (const series of this.outlines) series.draw()
  }

  /**
   * Centres the label on the middle of the ring segment. With label positions other than `ctr` and `inBase`, the upper
   * left corner of the label is there.
   */
  getDataLabelPosition(series: number, point: number, { height, position, width }: LabelBox): Point | undefined {
    const segment = this.segments[series]?.[point]
    if (!segment) return undefined
    const { center, hole, radius, start, sweep } = segment
    // Halfway between the two radii. For a ring from 24 to 28 this is 26, and a segment that
    // starts at 0 and sweeps a quarter turn has its middle about 18.4 mm right of and below its
    // centre.
    const distance = (hole + radius) / 2
    const middle = start + sweep / 2
    const isCentred = position === LabelPosition.ctr || position === LabelPosition.inBase
    const x = center.x + distance * Math.cos(middle) - (isCentred ? width / 2 : 0)
    const y = center.y + distance * Math.sin(middle) - (isCentred ? height / 2 : 0)
    // Keeps the label from starting beyond the left or top edge of the chart. The right and bottom
    // edges aren't considered.
    return { x: Math.max(0, x), y: Math.max(0, y) }
  }
}

// Registered as a flat painter, which `findPainter` also returns for 3-D charts when no 3-D
// painter exists for this kind.
registerChartPainter(ChartKind.Doughnut, (plot, renderer) => new CDoughnutPainter(plot, renderer))
