/*
 * Paints each point of a bubble plot as a circle. `recalc` has `bubblesOf` compute centres and
 * radii in mm for each series, then makes outlines that trace circles from these arrays. `draw`
 * paints the outlines within the plot, and `getDataLabelPosition` finds the right end of a bubble
 * from the same arrays. Both need `recalc` to have run with the current axes.
 */
import type { Point } from '../../graphics/matrix-2d'
import type { AxisLayout } from '../layout/axis-layout'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { placeAtPoint } from './label-places'
import { PointOutlines } from './point-groups'

/** Radius of bubbles without a size, in mm. */
const usualRadius = 4

interface Bubbles {
  readonly x: Float64Array
  readonly y: Float64Array
  /** Radii in mm. Not finite for points that aren't painted. */
  readonly radius: Float64Array
}

/** Paints points as circles whose areas show a third number. */
export class CBubblePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private bubbles: readonly Bubbles[] = []
  private outlines: readonly PointOutlines[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    // Without both axes no point has a position, so there are no bubbles, and the outlines become
    // empty too.
    this.bubbles = category && value ? plot.series.map(series => bubblesOf(series, category, value)) : []
    this.outlines = this.bubbles.flatMap(({ x, y, radius }, seriesIndex) => {
      const series = plot.series[seriesIndex]
      if (!series) return []
      return new PointOutlines(renderer, series, radius, (path, index) => {
        const size = radius[index] ?? 0
        // The arc begins at angle 0, so the path has to start at the right end of the circle for
        // its centre to be at x and y.
        path.moveTo((x[index] ?? 0) + size, y[index] ?? 0)
        path.arcTo(size, 0, 2 * Math.PI)
        path.closePath()
      })
    })
  }

  draw(): void {
    this.renderer.inPlot(() => {
      for (const series of this.outlines) series.draw()
    })
  }

  /** Places the label relative to the right end of the bubble. */
  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const { x, y, radius } = this.bubbles[series] ?? {}
    // A point that isn't painted has a radius of NaN, which makes this position NaN as well.
    const right = (x?.[point] ?? NaN) + (radius?.[point] ?? NaN)
    return placeAtPoint({ x: right, y: y?.[point] ?? NaN }, label, this.renderer.metrics)
  }
}

/** Returns the bubbles of a series. The greatest one is as wide as two intervals of the value axis. */
function bubblesOf({ props, values, categories }: ChartSeries, across: AxisLayout, up: AxisLayout): Bubbles {
  const { numbers } = values ?? {}
  const count = numbers?.count ?? 0
  const sizes = props.bubbleSize?.numbers
  const greatest = sizes?.values.reduce((most, size) => Math.max(most, size), 0) ?? 0
  // Uses the first two marks of the value axis, or of the other axis if the value axis has fewer
  // than two. A single mark gives an interval of 0, and so a radius of 0.
  const [first = 0, second = first] = up.marks.length > 1 ? up.marks : across.marks
  const [x, y, radius] = [new Float64Array(count), new Float64Array(count), new Float64Array(count)]
  for (let index = 0; index < count; index++) {
    // Points without a numeric x are placed by their number, counted from 1.
    x[index] = across.positionOf(categories?.numbers?.at(index) ?? index + 1)
    y[index] = up.positionOf(numbers?.at(index) ?? NaN)
    const size = sizes?.at(index) ?? 0
    // The root makes the area, not the radius, proportional to the size. With marks 20 mm apart
    // and a greatest size of 16, a size of 4 gives 20 * sqrt(4 / 16) = 10 mm. If the series has
    // sizes, a point with a missing, zero or negative one isn't painted; the usual radius is for
    // series without any. Since `size` is above 0 here, `greatest` is too.
    const bubbleRadius = sizes ? (size > 0 ? Math.abs(second - first) * Math.sqrt(size / greatest) : NaN) : usualRadius
    // A point without a finite position loses its radius too, so that checking `radius` alone is
    // enough.
    radius[index] = Number.isFinite((x[index] ?? NaN) + (y[index] ?? NaN)) ? bubbleRadius : NaN
  }
  return { x, y, radius }
}

registerChartPainter(ChartKind.Bubble, (plot, renderer) => new CBubblePainter(plot, renderer))
