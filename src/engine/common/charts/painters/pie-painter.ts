import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { PointLabel } from '../layout/point-labels'
import { LabelPosition } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { lineFromStyleFill } from '../styles/style-numbers'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { keepInChart, labelDistance } from './label-places'
import { PointOutlines } from './point-groups'
import { placeInSlice, placeOnOuterArc, placeOutside, type Slice } from './slice-labels'
import { explode, explosionOf, greatestExplosion, traceSlice, turnsOf } from './slices'

const noProps = new CShapeProps().share()

/** A pie shows its first series. */
export class CPiePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private slices: readonly (Slice | undefined)[] = []
  private outlines: PointOutlines | undefined = undefined

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const [series] = plot.series
    if (!series) return
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const center = { x: (left + right) / 2, y: (top + bottom) / 2 }
    const whole = Math.min(right - left, bottom - top) / 2 / (1 + greatestExplosion([series]))
    const { starts, sweeps } = turnsOf(series, plot)
    const slicesWith = (radius: number): readonly (Slice | undefined)[] =>
      Array.from(sweeps, (sweep, index) =>
        Number.isFinite(sweep)
          ? explode({ center, radius, start: starts[index] ?? 0, sweep }, explosionOf(series, index), renderer)
          : undefined,
      )
    this.slices = slicesWith(whole)
    const radius = this.leaveRoom(whole)
    if (radius < whole) this.slices = slicesWith(radius)
    this.outlines = new PointOutlines(renderer, series, sweeps, (path, index) => {
      const slice = this.slices[index]
      if (slice) traceSlice(path, slice)
    })
  }

  private get labels(): readonly PointLabel[] {
    return this.renderer.labelsOf(this.plot)[0] ?? []
  }

  /** The radius that leaves room for labels beside the pie, but not less than half. */
  private leaveRoom(radius: number): number {
    const outside = this.labels.filter(label => {
      const slice = this.slices[label.index]
      return (
        label.position === LabelPosition.outEnd ||
        (label.position === LabelPosition.bestFit && slice && !placeInSlice(slice, label))
      )
    })
    if (outside.length === 0) return radius
    const { metrics } = this.renderer
    const { left, right, top, bottom } = metrics.plotBox
    const gap = labelDistance / metrics.pxPerMm
    const width = Math.max(...outside.map(label => label.width))
    const height = Math.max(...outside.map(label => label.height))
    const free = Math.min((right - left) / 2 - width - gap, (bottom - top) / 2 - height - gap)
    return Math.min(radius, Math.max(radius / 2, free))
  }

  draw(): void {
    const { plot, renderer } = this
    this.outlines?.draw()
    const { leaderLines, showLeaderLines } = (plot.series[0]?.props.dLbls ?? plot.props.dLbls)?.props ?? {}
    if (!showLeaderLines) return
    const pen = lineFromStyleFill(renderer.chart, leaderLines ?? noProps)
    for (const label of this.labels) {
      const slice = label.isMoved ? this.slices[label.index] : undefined
      if (!slice) continue
      const { center, radius, start, sweep } = slice
      const middle = start + sweep / 2
      const path = renderer.createPath(false)
      path.moveTo(center.x + radius * Math.cos(middle), center.y + radius * Math.sin(middle))
      path.lineTo(label.middle.x, label.middle.y)
      renderer.paint(path, undefined, pen)
    }
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const slice = series === 0 ? this.slices[point] : undefined
    if (!slice) return undefined
    const { metrics } = this.renderer
    return keepInChart(this.placeLabel(slice, label, labelDistance / metrics.pxPerMm), label, metrics)
  }

  private placeLabel(slice: Slice, label: LabelBox, gap: number): Point {
    const { center, radius, start, sweep } = slice
    const { bestFit, inBase, inEnd, outEnd } = LabelPosition
    const { position, width, height } = label
    if (position === outEnd) return placeOutside(slice, label, gap)
    if (position === bestFit) return placeInSlice(slice, label) ?? placeOutside(slice, label, gap)
    const onArc = position === inEnd || position === inBase ? placeOnOuterArc(slice, label) : undefined
    const middle = start + sweep / 2
    const isWhole = sweep > 2 * Math.PI - 1e-9
    const distance = isWhole ? 0 : radius / 2
    return (
      onArc ?? {
        x: center.x + distance * Math.cos(middle) - width / 2,
        y: center.y + distance * Math.sin(middle) - height / 2,
      }
    )
  }
}

registerChartPainter(ChartKind.Pie, (plot, renderer) => new CPiePainter(plot, renderer))
