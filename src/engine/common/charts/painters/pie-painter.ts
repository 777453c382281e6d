/*
 * Lays out and paints the slices of a pie, the labels in and beside it, and the lines to labels
 * that were moved. `recalc` must run first: it builds the slices at full size, shrinks them if
 * labels need room beside the pie, and then spreads those labels. Label positions are answered
 * from these slices, and `draw` paints the outlines. Leader lines are built as late as the first
 * drawing after a layout, because they end at the final positions of the labels.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { PointLabel } from '../layout/point-labels'
import { LabelPosition } from '../model/chart-codes'
import { firstShown } from '../model/chart-walks'
import type { ChartPlot } from '../model/parts/plots'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { lineFromStyleFill } from '../styles/style-numbers'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { keepInChart, labelDistance } from './label-places'
import type { ChartPath } from './paint-path'
import { PointOutlines } from './point-groups'
import { placeInSlice, placeOnOuterArc, placeOutside, spreadOutside, type Slice } from './slice-labels'
import { explode, explosionsOf, greatestExplosion, labelsOfPie, traceSlice, turnsOf, widestLine } from './slices'

/**
 * Stands in for the format of leader lines that are shown but have none of their own.
 */
const noProps = new CShapeProps().share()

/** Paints a pie chart, which only shows one series of its plot. */
export class CPiePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private slices: readonly (Slice | undefined)[] = []
  private outlines: PointOutlines | undefined = undefined
  private leaders: ChartPath | undefined = undefined
  /** Positions of the labels beside the pie, by point index. */
  private outside: ReadonlyMap<number, Point> = new Map()

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const series = firstShown(plot)
    if (!series) return
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const center = { x: (left + right) / 2, y: (top + bottom) / 2 }
    // Leaves room for slices that are pulled out. With half a side of 40 mm and a greatest
    // explosion of 0.25, the radius is 40 / 1.25 = 32 mm.
    const whole = Math.min(right - left, bottom - top) / 2 / (1 + greatestExplosion([series]))
    const { starts, sweeps } = turnsOf(series, plot)
    const explosionOf = explosionsOf(series)
    // Points without a finite sweep become undefined instead of being dropped, so an index in
    // `slices` is also a point index.
    const slicesWith = (radius: number): readonly (Slice | undefined)[] =>
      Array.from(sweeps, (sweep, index) =>
        Number.isFinite(sweep)
          ? explode({ center, radius, start: starts[index] ?? 0, sweep }, explosionOf(index), renderer)
          : undefined,
      )
    // Slices of full size are needed first, because `leaveRoom` uses them to find out which labels
    // do not fit inside.
    this.slices = slicesWith(whole)
    const radius = this.leaveRoom(whole)
    if (radius < whole) this.slices = slicesWith(radius)
    // Needs the final slices: in a smaller pie, more labels with the best fit can end up outside.
    this.placeOutsideLabels()
    // Lines from an earlier layout would begin at the old arcs.
    this.leaders = undefined
    // Reads `this.slices` when it is called, so outlines that are built during drawing use the
    // slices of the last layout.
    const trace = (path: ChartPath, index: number): void => {
      const slice = this.slices[index]
      if (slice) traceSlice(path, slice)
    }
    this.outlines = new PointOutlines(renderer, series, sweeps, trace, widestLine(sweeps, radius))
  }

  private get labels(): readonly PointLabel[] {
    return labelsOfPie(this.plot, this.renderer)
  }

  /**
   * With the best fit, a label goes outside only if it has no place in its slice.
   */
  private isOutside(label: LabelBox, slice: Slice): boolean {
    const { bestFit, outEnd } = LabelPosition
    return label.position === outEnd || (label.position === bestFit && !placeInSlice(slice, label))
  }

  /** Labels beside the pie, with their slices. */
  private get outsideLabels(): readonly { readonly label: PointLabel; readonly slice: Slice }[] {
    // Labels moved by the user keep their own place, so they neither shrink the pie nor push
    // others aside.
    return this.labels.flatMap(label => {
      const slice = this.slices[label.index]
      return slice && !label.isMoved && this.isOutside(label, slice) ? [{ label, slice }] : []
    })
  }

  /** Returns a radius that leaves room for the labels beside the pie, but is at least half of the given one. */
  private leaveRoom(radius: number): number {
    const outside = this.outsideLabels.map(({ label }) => label)
    if (outside.length === 0) return radius
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const width = Math.max(...outside.map(label => label.width))
    const height = Math.max(...outside.map(label => label.height))
    // The widest and the highest label decide together. In a plot of 100 by 80 mm, a label of 20
    // by 5 with a gap of 1 leaves min(29, 34) = 29 mm. A label 35 wide would leave 14, so a radius
    // of 40 is only reduced to 20.
    const free = Math.min((right - left) / 2 - width - this.gap, (bottom - top) / 2 - height - this.gap)
    return Math.min(radius, Math.max(radius / 2, free))
  }

  private get gap(): number {
    return labelDistance / this.renderer.metrics.pxPerMm
  }

  private placeOutsideLabels(): void {
    const outside = this.outsideLabels
    const boxes = outside.map(({ label: { width, height }, slice }) => ({ slice, width, height }))
    const positions = spreadOutside(boxes, this.gap)
    // Positions come in the order of the boxes, so the entry at `i` gives the point index.
    this.outside = new Map(positions.map((position, i) => [outside[i]?.label.index ?? -1, position]))
  }

  draw(): void {
    const { plot, renderer } = this
    this.outlines?.draw()
    // Label settings of the series replace those of the plot as a whole; they are not merged.
    const { leaderLines, showLeaderLines } = (firstShown(plot)?.props.dLbls ?? plot.props.dLbls)?.props ?? {}
    if (!showLeaderLines) return
    // The labels have been placed since `recalc`, so the lines to them can be built now.
    this.leaders ??= this.traceLeaders()
    renderer.paint(this.leaders, undefined, lineFromStyleFill(renderer.chart, leaderLines ?? noProps))
  }

  /** Builds lines from the arc to the labels that the user has moved. */
  private traceLeaders(): ChartPath {
    const path = this.renderer.createPath(false)
    for (const label of this.labels) {
      const slice = label.isMoved ? this.slices[label.index] : undefined
      if (!slice) continue
      const { center, radius, start, sweep } = slice
      const middle = start + sweep / 2
      // A line begins in the middle of the arc and ends in the middle of the label.
      path.moveTo(center.x + radius * Math.cos(middle), center.y + radius * Math.sin(middle))
      path.lineTo(label.middle.x, label.middle.y)
    }
    return path
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    // Other series of the plot are not painted, so their points have no label position.
    const slice = this.plot.series[series] === firstShown(this.plot) ? this.slices[point] : undefined
    return slice && keepInChart(this.placeLabel(slice, point, label), label, this.renderer.metrics)
  }

  private placeLabel(slice: Slice, point: number, label: LabelBox): Point {
    const { center, radius, start, sweep } = slice
    const { bestFit, inBase, inEnd } = LabelPosition
    const { position, width, height } = label
    // Labels that were not spread, such as moved ones, have no entry and are placed beside their
    // slice on their own.
    if (this.isOutside(label, slice)) return this.outside.get(point) ?? placeOutside(slice, label, this.gap)
    const inSlice =
      position === bestFit
        ? placeInSlice(slice, label)
        : position === inEnd || position === inBase
          ? placeOnOuterArc(slice, label)
          : undefined
    const middle = start + sweep / 2
    const isWhole = sweep > 2 * Math.PI - 1e-9
    // The fallback is halfway between the centre and the arc. A slice that fills the circle has no
    // meaningful direction, so its label is centred in the pie. The tolerance absorbs rounding in
    // the sweep.
    const distance = isWhole ? 0 : radius / 2
    return (
      inSlice ?? {
        x: center.x + distance * Math.cos(middle) - width / 2,
        y: center.y + distance * Math.sin(middle) - height / 2,
      }
    )
  }
}

// Runs on import, so the module has to be loaded before a pie can be painted.
registerChartPainter(ChartKind.Pie, (plot, renderer) => new CPiePainter(plot, renderer))
