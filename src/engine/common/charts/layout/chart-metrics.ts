import { millimetresPerPixel } from '../../base/constants/units'
import { BarDirection, ChartGrouping } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'

/** Ways in which a plot can be painted. */
export const ChartKind = {
  Bar: 'Bar',
  HBar: 'HBar',
  Line: 'Line',
  Pie: 'Pie',
  Scatter: 'Scatter',
  Area: 'Area',
  Stock: 'Stock',
  Doughnut: 'Doughnut',
  Radar: 'Radar',
  Bubble: 'Bubble',
  Surface: 'Surface',
} as const
export type ChartKind = (typeof ChartKind)[keyof typeof ChartKind]

/** Returns how the plot is painted, or undefined if its type isn't supported. */
export function kindOfPlot({ plotKind, props }: ChartPlot): ChartKind | undefined {
  switch (plotKind) {
    case 'bar':
      return props.barDir === BarDirection.bar ? ChartKind.HBar : ChartKind.Bar
    case 'line':
      return ChartKind.Line
    case 'pie':
      return ChartKind.Pie
    case 'scatter':
      return ChartKind.Scatter
    case 'area':
      return ChartKind.Area
    case 'stock':
      return ChartKind.Stock
    case 'doughnut':
      return ChartKind.Doughnut
    case 'radar':
      return ChartKind.Radar
    case 'bubble':
      return ChartKind.Bubble
    case 'surface':
      return ChartKind.Surface
    default:
      return undefined
  }
}

/** Arrangement of the series in a plot. "standard" means columns of a 3-D chart with one series behind the other. */
export type SeriesGrouping = 'normal' | 'standard' | 'stacked' | 'stackedPer'

export function groupingOf({ plotKind, props }: ChartPlot, isThreeD = false): SeriesGrouping {
  if (props.grouping === ChartGrouping.stacked) return 'stacked'
  if (props.grouping === ChartGrouping.percentStacked) return 'stackedPer'
  return isThreeD && plotKind === 'bar' && props.grouping === ChartGrouping.standard ? 'standard' : 'normal'
}

/** Factor by which path coordinates are larger than mm. */
const pathScale = 1e9

/**
 * Lengths on which the layout of a chart is based, in pixels of 1/96 inch at every zoom. Created again for each layout.
 */
export class ChartMetrics {
  /** Kind of the main plot. */
  kind: ChartKind | undefined = undefined
  grouping: SeriesGrouping = 'normal'
  readonly pxPerMm = 1 / millimetresPerPixel
  readonly pathScaleX = pathScale
  readonly pathScaleY = pathScale
  readonly chartWidthPx: number
  readonly chartHeightPx: number
  /** Distances between the edges of the chart and the plot area. */
  readonly margins = { left: 0, right: 0, top: 0, bottom: 0 }
  plotWidthPx = 0
  plotHeightPx = 0
  /** Usual distance between parts of the chart. */
  readonly standardGap: number

  /** Width and height are in mm. */
  constructor(width = 0, height = 0, isThreeD = false) {
    this.chartWidthPx = width * this.pxPerMm
    this.chartHeightPx = height * this.pxPerMm
    this.standardGap = isThreeD ? 16 : 12
  }

  /** Box of the plot area in the chart, in mm. */
  get plotBox(): PlotBox {
    const { margins, plotWidthPx, plotHeightPx, pxPerMm } = this
    const [left, top] = [margins.left / pxPerMm, margins.top / pxPerMm]
    return { left, top, right: left + plotWidthPx / pxPerMm, bottom: top + plotHeightPx / pxPerMm }
  }
}

export interface PlotBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}
