import { c_oZylFill } from '../../base/constants/drawing-codes'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { CExtendedSeries } from '../model/parts/extended-parts'
import type { ChartSeries } from '../model/parts/series'
import { getPointFormat, type PointFormat } from '../styles/point-format'
import { ChartPath, narrowed } from './paint-path'

/** Outlines of points with the same style as the point at `index`, in one path. */
export interface PointGroup {
  readonly series: ChartSeries | CExtendedSeries
  readonly index: number
  readonly path: ChartPath
}

/**
 * Whether the fill is stretched over the outline, as for gradients and pictures. Each such point needs its own path.
 */
const isLaidOver = ({ brush }: PointFormat): boolean =>
  brush?.type === c_oZylFill.FILL_TYPE_GRADIENT || brush?.type === c_oZylFill.FILL_TYPE_PICTURE

/** Largest number of outlines in a path. The more outlines a path has, the longer browsers need for each of them. */
const mostInPath = 250

/** Paints a series whose points are areas. Points with the same style share a path. */
export class PointOutlines {
  private readonly renderer: CChartRenderer
  private readonly series: ChartSeries | CExtendedSeries
  private readonly values: Float64Array
  private readonly trace: (path: ChartPath, index: number) => void
  private readonly widestLine: number
  private groups: readonly PointGroup[] = []
  private madeFor: PointFormat | undefined = undefined

  /**
   * `trace` adds the outline of a point to a path. Points whose entry in `values` is not finite are left out.
   * `widestLine` is in mm.
   */
  constructor(
    renderer: CChartRenderer,
    series: ChartSeries | CExtendedSeries,
    values: Float64Array,
    trace: (path: ChartPath, index: number) => void,
    widestLine = Infinity,
  ) {
    this.renderer = renderer
    this.series = series
    this.values = values
    this.trace = trace
    this.widestLine = widestLine
  }

  draw(): void {
    const { renderer, series } = this
    if (renderer.isVisiting) return this.visitEach()
    // A changed fill causes no new layout, but can require other groups.
    const format = getPointFormat(series, 0)
    if (format !== this.madeFor) this.groups = this.build()
    this.madeFor = format
    for (const { index, path } of this.groups) {
      const { brush, pen } = getPointFormat(series, index)
      renderer.paint(path, brush, narrowed(pen, this.widestLine))
    }
  }

  private visitEach(): void {
    this.values.forEach((value, index) => {
      if (!Number.isFinite(value)) return
      const path = new ChartPath([])
      this.trace(path, index)
      const { brush, pen } = getPointFormat(this.series, index)
      this.renderer.paint(path, brush, pen, { series: this.series, index })
    })
  }

  private build(): readonly PointGroup[] {
    const { renderer, series, trace } = this
    const indexes: number[][] = []
    const open = new Map<PointFormat | number, number[]>()
    this.values.forEach((value, index) => {
      if (!Number.isFinite(value)) return
      const format = getPointFormat(series, index)
      const key = isLaidOver(format) ? index : format
      const alike = open.get(key)
      if (alike && alike.length < mostInPath) return void alike.push(index)
      const next = [index]
      indexes.push(next)
      open.set(key, next)
    })
    return indexes.map(alike => {
      const path = renderer.createPath()
      for (const index of alike) trace(path, index)
      return { series, index: alike[0] ?? 0, path }
    })
  }
}
