import { LayoutTarget, LegendPosition } from '../model/chart-codes'
import { resolveMainAxes } from '../model/main-axes'
import type { CChartPlotArea } from '../model/parts/plot-area'
import { getView3D } from '../model/view-3d'
import type { AxisLayout } from './axis-layout'
import type { LabelSide } from './axis-labels'
import type { AxisPlan } from './axis-plan'
import { createAxisPlans, type PlotContext } from './axis-plans'
import { AxisTitles, noRoom } from './axis-titles'
import type { ShownAxis } from './axis-traits'
import type { PlotBox } from './chart-metrics'
import type { ChartSpace } from './chart-space'
import { computeMaxHeight } from './label-fitting'
import { isPlacedByHand, placeManually } from './manual-layout'
import { clampMargins, edgeGap } from './margins'
import { CChart3DProjector } from './three-d/projector'
import { computeSpaceBox } from './three-d/plot-box'

/** Space that the chart title and the legend take beside the plot, in mm. */
export interface TakenRoom {
  /** Height of the chart title. */
  readonly title: number
  readonly legend: { readonly width: number; readonly height: number; readonly position: LegendPosition } | undefined
}

/** Largest number of layout passes. If the plot still changes its size after them, the last size is used. */
const mostPasses = 6
const sides = ['left', 'right', 'top', 'bottom'] as const

const innerBox = (a: PlotBox, b: PlotBox): PlotBox => ({
  left: Math.max(a.left, b.left),
  right: Math.min(a.right, b.right),
  top: Math.max(a.top, b.top),
  bottom: Math.min(a.bottom, b.bottom),
})

const isSameBox = (a: PlotBox, b: PlotBox): boolean => sides.every(side => Math.abs(a[side] - b[side]) < 0.01)

/**
 * Layout of the plot area and its axes. The position of the axes depends on the size of their labels, and the labels
 * depend on the length of the axes.
 */
export class PlotLayout {
  private readonly context: PlotContext
  private readonly plans: readonly AxisPlan[]
  private readonly takenRoom: TakenRoom
  private readonly titles: AxisTitles
  /** Projection of a 3-D chart. Undefined for flat charts. */
  space: ChartSpace | undefined = undefined

  constructor(plotArea: CChartPlotArea, takenRoom: TakenRoom, context: PlotContext) {
    this.context = context
    this.takenRoom = takenRoom
    this.plans = createAxisPlans(plotArea, context)
    this.titles = new AxisTitles(this.plans, context)
  }

  private get chartSize(): { readonly width: number; readonly height: number } {
    const { extX: width, extY: height } = this.context.chart
    return { width, height }
  }

  /** Sets the margins and plot size in the metrics, and returns the axes in their positions. */
  layOut(): ReadonlyMap<ShownAxis, AxisLayout> {
    const { metrics } = this.context
    let box = this.placeBox(this.boxWithin())
    // The labels get a share of the height that plot and labels have together.
    const room = box.bottom - box.top
    this.fit(box, room)
    for (let pass = 0; pass < mostPasses; pass++) {
      const next = this.placeBox(this.boxWithin(box))
      const before = box
      // After the first passes the plot can only shrink. Otherwise the labels could alternate between two layouts.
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
    const space = (this.space = this.createSpace(box))
    const axes = new Map(this.plans.map(plan => [plan.axis, plan.place(box, space)] as const))
    this.titles.place(box)
    for (const plan of this.plans) plan.axis.labels = axes.get(plan.axis)?.labels
    return axes
  }

  /**
   * Returns the projection of a 3-D chart, or undefined for other charts. Pies have none, because they are drawn flat
   * and have no axes.
   */
  private createSpace(box: PlotBox): ChartSpace | undefined {
    const { chart, isThreeD, metrics, valuesOf } = this.context
    const view = chart.chart && getView3D(chart.chart)
    const { plot } = (chart.plotArea && resolveMainAxes(chart.plotArea)) ?? {}
    if (!isThreeD || !view || !plot || this.plans.length === 0) return undefined
    const categories = valuesOf(plot)[0]?.to.length ?? 0
    return new CChart3DProjector(metrics, box, view, computeSpaceBox(plot, categories, box, metrics.pxPerMm, view))
  }

  private fit(box: PlotBox, room: number): void {
    const space = this.createSpace(box)
    const { chart, metrics } = this.context
    const { width, height: chartHeight } = this.chartSize
    const isPlaced = isPlacedByHand(chart.plotArea?.props.layout)
    const plotPlace = isPlaced ? { chartHeight, plotTop: box.top } : undefined
    const gap = metrics.standardGap / metrics.pxPerMm
    for (const plan of this.plans) {
      const { traits } = plan
      plan.fit(
        box,
        plan.hasLabelsAcross
          ? computeMaxHeight(traits, plotPlace ? box.bottom - box.top : room, plotPlace, gap)
          : width / 3,
        space,
      )
    }
  }

  /**
   * Returns the box for the plot that titles, legend and labels leave. `box` is the plot for which the labels were
   * fitted. Without it, labels take no space.
   */
  private boxWithin(box?: PlotBox): PlotBox {
    const { context, takenRoom } = this
    const { metrics } = context
    const { width, height } = this.chartSize
    const [labels, overhang] = [{ ...noRoom }, { ...noRoom }]
    for (const plan of this.plans) {
      if (!box) break
      const { side } = plan
      labels[side] = Math.max(labels[side], plan.getReach(box))
      const [start, end] = plan.getOverhang(box)
      const [before, after] = plan.hasLabelsAcross ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
      overhang[before] = Math.max(overhang[before], start)
      overhang[after] = Math.max(overhang[after], end)
    }
    const axisTitles = this.titles.getRoom()
    for (const side of sides) {
      if (!box || axisTitles[side] === 0) continue
      labels[side] = Math.max(...this.plans.map(plan => plan.getReachTowards(side, box)))
    }
    const legend = this.legendRoom()
    const half = metrics.standardGap / 2 / metrics.pxPerMm
    const marginOf = (side: LabelSide): number => {
      const title = side === 'top' ? takenRoom.title : 0
      const inner = labels[side] + axisTitles[side]
      const gap = edgeGap(metrics, labels[side], axisTitles[side], legend[side], title)
      const parts = Number(title > 0) + Number(legend[side] > 0)
      return title + legend[side] + Math.max(inner + gap, overhang[side] + half * (parts + 0.5))
    }
    const { margins, pxPerMm } = metrics
    for (const side of sides) margins[side] = marginOf(side) * pxPerMm
    clampMargins(metrics)
    const [left, top] = [margins.left / pxPerMm, margins.top / pxPerMm]
    return {
      left,
      top,
      right: Math.max(left + 1, width - margins.right / pxPerMm),
      bottom: Math.max(top + 1, height - margins.bottom / pxPerMm),
    }
  }

  private legendRoom(): Readonly<Record<LabelSide, number>> {
    const { legend } = this.takenRoom
    const room = { ...noRoom }
    if (!legend) return room
    const { b, l, t } = LegendPosition
    if (legend.position === b) room.bottom = legend.height
    else if (legend.position === t) room.top = legend.height
    else room[legend.position === l ? 'left' : 'right'] = legend.width
    return room
  }

  /** Returns the box that the user has given to the plot, or `box` if there is none. */
  private placeBox(box: PlotBox): PlotBox {
    const { plotArea } = this.context.chart
    const { layout } = plotArea?.props ?? {}
    if (!plotArea || !isPlacedByHand(layout)) return box
    const automatic = { x: box.left, y: box.top, width: box.right - box.left, height: box.bottom - box.top }
    let { x, y, width, height } = placeManually(layout, automatic, this.chartSize)
    const isSized = width !== automatic.width || height !== automatic.height
    if (isSized && layout.layoutTarget !== LayoutTarget.inner) {
      const reach = { ...noRoom }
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
}
