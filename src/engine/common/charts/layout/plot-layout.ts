import { layOutPartText } from '../model/part-text'
import { LayoutTarget, LegendPosition } from '../model/chart-codes'
import type { ChartText } from '../model/chart-text'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { CChartTitle } from '../model/parts/title'
import { getTextBodyProps } from '../model/text-body'
import { getDefaultText } from '../model/title-text'
import type { AxisLayout } from './axis-layout'
import type { LabelSide } from './axis-labels'
import type { AxisPlan } from './axis-plan'
import { createAxisPlans, type PlotContext } from './axis-plans'
import type { ShownAxis } from './axis-traits'
import type { PlotBox } from './chart-metrics'
import { computeMaxHeight } from './label-fitting'
import { isPlacedByHand, keepInside, placeManually } from './manual-layout'
import { clampMargins, edgeGap } from './margins'

/** What takes room beside the plot, beside the axes with their titles. In mm. */
export interface TakenRoom {
  /** Of the chart title. */
  readonly title: number
  readonly legend: { readonly width: number; readonly height: number; readonly position: LegendPosition } | undefined
}

/** After so many passes a plot whose size still changes stays as it is. */
const mostPasses = 6
const sides = ['left', 'right', 'top', 'bottom'] as const
/** No axis title is longer than that share of the chart. */
const longestTitle = 0.9

const innerBox = (a: PlotBox, b: PlotBox): PlotBox => ({
  left: Math.max(a.left, b.left),
  right: Math.min(a.right, b.right),
  top: Math.max(a.top, b.top),
  bottom: Math.min(a.bottom, b.bottom),
})

const isSameBox = (a: PlotBox, b: PlotBox): boolean => sides.every(side => Math.abs(a[side] - b[side]) < 0.01)

/** The plot area with its axes: where they stand depends on how much room their labels take, and the other way round. */
export class PlotLayout {
  private readonly context: PlotContext
  private readonly plans: readonly AxisPlan[]
  private readonly taken: TakenRoom
  private readonly titles = new Map<AxisPlan, ChartText>()

  constructor(plotArea: CChartPlotArea, taken: TakenRoom, context: PlotContext) {
    this.context = context
    this.taken = taken
    this.plans = createAxisPlans(plotArea, context)
    for (const plan of this.plans) {
      const text = plan.title && this.layOutTitle(plan, plan.title)
      if (text) this.titles.set(plan, text)
    }
  }

  private get chartSize(): { readonly width: number; readonly height: number } {
    const { extX: width, extY: height } = this.context.chart
    return { width, height }
  }

  private layOutTitle({ traits }: AxisPlan, title: CChartTitle): ChartText | undefined {
    const text = layOutPartText(title, getDefaultText(title))
    const { height, width } = this.chartSize
    const [length, most] = traits.isHorizontal ? [text?.width ?? 0, width] : [text?.height ?? 0, height]
    if (length > most * longestTitle) text?.layOut(getTextBodyProps(title), most * longestTitle)
    return text
  }

  /** Sets the margins and the size of the plot in the metrics. */
  layOut(): ReadonlyMap<ShownAxis, AxisLayout> {
    const { metrics } = this.context
    let box = this.placeBox(this.boxWithin(() => 0))
    // Labels take their part of what plot and labels have together.
    const room = box.bottom - box.top
    this.fit(box, room)
    for (let pass = 0; pass < mostPasses; pass++) {
      const next = this.placeBox(this.boxWithin((plan, inside) => plan.getReach(inside), box))
      const before = box
      // Once it has had its labels, the plot only shrinks: they could go to and fro between two forms.
      box = pass < 2 ? next : innerBox(before, next)
      if (isSameBox(before, box)) break
      this.fit(box, room)
    }
    const { margins, pxPerMm, chartHeightPx, chartWidthPx } = metrics
    Object.assign(margins, {
      left: box.left * pxPerMm,
      top: box.top * pxPerMm,
      right: chartWidthPx - box.right * pxPerMm,
      bottom: chartHeightPx - box.bottom * pxPerMm,
    })
    metrics.plotWidthPx = (box.right - box.left) * pxPerMm
    metrics.plotHeightPx = (box.bottom - box.top) * pxPerMm
    const axes = new Map(this.plans.map(plan => [plan.axis, plan.place(box)] as const))
    this.placeTitles(box)
    for (const plan of this.plans) plan.axis.labels = axes.get(plan.axis)?.labels
    return axes
  }

  private fit(box: PlotBox, room: number): void {
    const { chart, metrics } = this.context
    const { width, height: chartHeight } = this.chartSize
    const isPlaced = isPlacedByHand(chart.plotArea?.props.layout)
    const place = isPlaced ? { chartHeight, plotTop: box.top } : undefined
    const gap = metrics.standardGap / metrics.pxPerMm
    for (const plan of this.plans) {
      const { traits } = plan
      plan.fit(
        box,
        traits.isHorizontal ? computeMaxHeight(traits, place ? box.bottom - box.top : room, place, gap) : width / 3,
      )
    }
  }

  /** The plot in the room that the others leave. */
  private boxWithin(reachOf: (plan: AxisPlan, box: PlotBox) => number, box?: PlotBox): PlotBox {
    const { context, taken, titles } = this
    const { metrics } = context
    const { width, height } = this.chartSize
    const half = metrics.standardGap / 2 / metrics.pxPerMm
    const labels = { left: 0, right: 0, top: 0, bottom: 0 }
    const axisTitles = { ...labels }
    const overhang = { ...labels }
    for (const plan of this.plans) {
      const { side, title } = plan
      if (box) {
        labels[side] = Math.max(labels[side], reachOf(plan, box))
        const [start, end] = plan.getOverhang(box)
        const [before, after] = plan.traits.isHorizontal ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
        overhang[before] = Math.max(overhang[before], start)
        overhang[after] = Math.max(overhang[after], end)
      }
      const text = titles.get(plan)
      if (!text || title?.props.overlay || isPlacedByHand(title?.props.layout)) continue
      axisTitles[side] = Math.max(axisTitles[side], plan.traits.isHorizontal ? text.height : text.width)
    }
    const legend = this.legendRoom()
    const marginOf = (side: LabelSide): number => {
      const title = side === 'top' ? taken.title : 0
      const outer = title + legend[side]
      const inner = labels[side] + axisTitles[side]
      const gap = edgeGap(metrics, labels[side], axisTitles[side], legend[side], title)
      const parts = Number(title > 0) + Number(legend[side] > 0)
      return outer + Math.max(inner + gap, overhang[side] + half * (parts + 0.5))
    }
    const [left, right, top, bottom] = sides.map(marginOf) as [number, number, number, number]
    const { margins, pxPerMm } = metrics
    Object.assign(margins, {
      left: left * pxPerMm,
      right: right * pxPerMm,
      top: top * pxPerMm,
      bottom: bottom * pxPerMm,
    })
    clampMargins(metrics)
    const [x, y] = [margins.left / pxPerMm, margins.top / pxPerMm]
    return {
      ...{ left: x, top: y },
      right: Math.max(x + 1, width - margins.right / pxPerMm),
      bottom: Math.max(y + 1, height - margins.bottom / pxPerMm),
    }
  }

  private legendRoom(): Readonly<Record<LabelSide, number>> {
    const { legend } = this.taken
    const room = { left: 0, right: 0, top: 0, bottom: 0 }
    if (!legend) return room
    const { b, l, t } = LegendPosition
    if (legend.position === b) room.bottom = legend.height
    else if (legend.position === t) room.top = legend.height
    else room[legend.position === l ? 'left' : 'right'] = legend.width
    return room
  }

  /** Where the user wants the plot. */
  private placeBox(box: PlotBox): PlotBox {
    const { plotArea } = this.context.chart
    const { layout } = plotArea?.props ?? {}
    if (!plotArea || !isPlacedByHand(layout)) return box
    const automatic = { x: box.left, y: box.top, width: box.right - box.left, height: box.bottom - box.top }
    let { x, y, width, height } = placeManually(layout, automatic, this.chartSize)
    const isSized = width !== automatic.width || height !== automatic.height
    if (isSized && layout.layoutTarget !== LayoutTarget.inner) {
      const reach = { left: 0, right: 0, top: 0, bottom: 0 }
      for (const plan of this.plans) reach[plan.side] = Math.max(reach[plan.side], plan.getReach(box))
      ;[x, y] = [x + reach.left, y + reach.top]
      ;[width, height] = [width - reach.left - reach.right, height - reach.top - reach.bottom]
    }
    if (plotArea.plots.some(({ plotKind }) => plotKind === 'pie' || plotKind === 'doughnut')) {
      const side = Math.min(width, height)
      ;[x, y, width, height] = [x + (width - side) / 2, y + (height - side) / 2, side, side]
    }
    return { left: x, top: y, right: x + (width > 0 ? width : 1), bottom: y + (height > 0 ? height : 1) }
  }

  /** Beside the labels, in the middle of the axis. */
  private placeTitles(box: PlotBox): void {
    const { chart, metrics } = this.context
    const gap = metrics.standardGap / 4 / metrics.pxPerMm
    for (const [{ side, title }, text] of this.titles) {
      const reach = Math.max(0, ...this.plans.filter(other => other.side === side).map(other => other.getReach(box)))
      const { width, height } = text
      const middle = { x: (box.left + box.right - width) / 2, y: (box.top + box.bottom - height) / 2 }
      const places = {
        left: { ...middle, x: box.left - reach - gap - width },
        right: { ...middle, x: box.right + reach + gap },
        top: { ...middle, y: box.top - reach - gap - height },
        bottom: { ...middle, y: box.bottom + reach + gap },
      }
      const automatic = { ...places[side], width, height }
      const { layout } = title?.props ?? {}
      const wanted = isPlacedByHand(layout) ? placeManually(layout, automatic, this.chartSize) : automatic
      const { x, y } = keepInside({ ...wanted, width, height }, this.chartSize)
      text.place(chart, x, y)
    }
  }
}
