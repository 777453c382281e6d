import type { ChartText } from '../model/text/chart-text'
import { layOutPartText } from '../model/text/part-text'
import type { CChartTitle } from '../model/parts/title'
import { getTextBodyProps } from '../model/text/text-body'
import { getDefaultText } from '../model/text/title-text'
import type { LabelSide } from './axis-labels'
import type { AxisPlan } from './axis-plan'
import type { PlotContext } from './axis-plans'
import type { PlotBox } from './chart-metrics'
import { isPlacedByHand, keepInside, placeManually } from './manual-layout'

/** Space that parts of the chart take on each side of the plot, in mm. */
export type SideRoom = Record<LabelSide, number>
export const noRoom: Readonly<SideRoom> = { left: 0, right: 0, top: 0, bottom: 0 }

/** Greatest length of an axis title, as a share of the chart's width or height. */
const longestTitle = 0.9

/** Titles of all axes that show one. */
export class AxisTitles {
  private readonly context: PlotContext
  private readonly plans: readonly AxisPlan[]
  private readonly titles = new Map<AxisPlan, ChartText>()

  constructor(plans: readonly AxisPlan[], context: PlotContext) {
    this.plans = plans
    this.context = context
    for (const plan of plans) {
      const text = plan.title && this.layOut(plan, plan.title)
      if (text) this.titles.set(plan, text)
      // The title of a hidden axis is hidden too.
      else if (plan.axis.props.title) plan.axis.props.title.text = undefined
    }
  }

  private layOut({ traits }: AxisPlan, title: CChartTitle): ChartText | undefined {
    const text = layOutPartText(title, getDefaultText(title))
    const { extX, extY } = this.context.chart
    const [length, most] = traits.isHorizontal ? [text?.width ?? 0, extX] : [text?.height ?? 0, extY]
    if (length > most * longestTitle) text?.layOut(getTextBodyProps(title), most * longestTitle)
    return text
  }

  /**
   * Returns the space that the titles need beside the plot. Titles that overlap the plot or were moved by the user need
   * none.
   */
  getRoom(): Readonly<SideRoom> {
    const room = { ...noRoom }
    for (const [{ hasLabelsAcross, side, title }, text] of this.titles) {
      if (title?.props.overlay || isPlacedByHand(title?.props.layout)) continue
      room[side] = Math.max(room[side], hasLabelsAcross ? text.height : text.width)
    }
    return room
  }

  /** Places the titles beside the labels, centred on the axis. */
  place(plot: PlotBox): void {
    const { chart, metrics } = this.context
    const size = { width: chart.extX, height: chart.extY }
    const gap = metrics.standardGap / 4 / metrics.pxPerMm
    for (const [{ side, title }, text] of this.titles) {
      const reach = Math.max(...this.plans.map(plan => plan.getReachTowards(side, plot)))
      const { width, height } = text
      const middle = { x: (plot.left + plot.right - width) / 2, y: (plot.top + plot.bottom - height) / 2 }
      const positions = {
        left: { ...middle, x: plot.left - reach - gap - width },
        right: { ...middle, x: plot.right + reach + gap },
        top: { ...middle, y: plot.top - reach - gap - height },
        bottom: { ...middle, y: plot.bottom + reach + gap },
      }
      const automatic = { ...positions[side], width, height }
      const { layout } = title?.props ?? {}
      const position = isPlacedByHand(layout) ? placeManually(layout, automatic, size) : automatic
      const { x, y } = keepInside({ ...position, width, height }, size)
      text.place(chart, x, y)
    }
  }
}
