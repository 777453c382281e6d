import { ErrorBarDirection } from '../model/chart-codes'
import { errorLengthsOf } from '../layout/error-lengths'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { CErrorBars } from '../model/parts/error-bars'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { ChartPath } from './paint-path'

/** Width of the caps, in pixels. */
const capWidth = 5

/** Positions of the points of a series, in mm, and their values. Gaps are not finite. */
export interface PointPlaces {
  readonly x: Float64Array
  readonly y: Float64Array
  /** Positions on the value axis, including the values below in a stack. */
  readonly values: ArrayLike<number>
  /** Sums by which `values` were divided, for stacks in per cent. */
  readonly totals?: ArrayLike<number> | undefined
  /** Values on the other axis. Only set for charts with numbers along both axes. */
  readonly across?: ArrayLike<number>
  /** Whether the value axis is horizontal, as for horizontal bars. */
  readonly isTurned?: boolean
}

/** Paints error bars, which show by how much a value may be wrong. The painters of plots add their points. */
export class CErrorBarsPainter {
  private readonly renderer: CChartRenderer
  private readonly paths: { readonly bars: CErrorBars; readonly path: ChartPath }[] = []

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  addPoints(plot: ChartPlot, series: ChartSeries, points: PointPlaces): void {
    for (const bars of series.props.errBars ?? []) {
      const isAcross = bars.props.errDir === ErrorBarDirection.x && points.across !== undefined
      const { category, value } = this.renderer.axesOf(plot)
      const axis = isAcross ? category : value
      if (!axis) continue
      const numbers = (isAcross ? series.categories : series.values)?.numbers
      const lengthsAt = errorLengthsOf(bars, numbers)
      const path = this.renderer.createPath(false)
      const half = capWidth / 2 / this.renderer.metrics.pxPerMm
      const isHorizontal = isAcross !== (points.isTurned ?? false)
      for (let index = 0; index < points.x.length; index++) {
        const [x = NaN, y = NaN] = [points.x[index], points.y[index]]
        const at = (isAcross ? points.across : points.values)?.[index] ?? NaN
        if (!Number.isFinite(x + y + at)) continue
        const { plus, minus } = lengthsAt(numbers?.at(index) ?? at, index)
        for (const end of [plus, -minus]) {
          const to = axis.positionOf(at + end / (points.totals?.[index] || 1))
          if (end === 0 || !Number.isFinite(to)) continue
          path.moveTo(x, y)
          if (isHorizontal) path.lineTo(to, y)
          else path.lineTo(x, to)
          if (bars.props.noEndCap) continue
          path.moveTo(isHorizontal ? to : x - half, isHorizontal ? y - half : to)
          path.lineTo(isHorizontal ? to : x + half, isHorizontal ? y + half : to)
        }
      }
      this.paths.push({ bars, path })
    }
  }

  draw(): void {
    this.renderer.inPlot(() => {
      for (const { bars, path } of this.paths) this.renderer.paint(path, undefined, bars.pen)
    })
  }
}
