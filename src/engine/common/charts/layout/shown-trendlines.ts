import { translate } from '../../base/translate'
import { TrendlineType } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { CChartTrendline } from '../model/parts/trendline'
import { isThreeD } from '../model/view-3d'
import type { LegendName } from '../painters/chart-painter'
import { groupingOf } from './chart-metrics'

/** Returns the trendlines that a plot shows. Stacked and 3-D charts show none. */
export function trendlinesOf(
  plot: ChartPlot,
): readonly { readonly series: ChartSeries; readonly trendline: CChartTrendline }[] {
  if (groupingOf(plot) !== 'normal' || (plot.drawing && isThreeD(plot.drawing))) return []
  return plot.series.flatMap(series => series.props.trendlines?.map(trendline => ({ series, trendline })) ?? [])
}

const kindNames: Readonly<Record<TrendlineType, string>> = {
  [TrendlineType.exp]: 'Exponential',
  [TrendlineType.linear]: 'Linear',
  [TrendlineType.log]: 'Logarithmic',
  [TrendlineType.movingAvg]: 'Moving average',
  [TrendlineType.poly]: 'Polynomial',
  [TrendlineType.power]: 'Power',
}

/** Returns the legend entries of a plot's trendlines. */
export function trendlineNamesOf(plot: ChartPlot, seriesNames: ReadonlyMap<unknown, string>): readonly LegendName[] {
  return trendlinesOf(plot).map(({ series, trendline }) => {
    const { name, trendlineType = TrendlineType.linear } = trendline.props
    return {
      series,
      index: 0,
      text: name || `${translate(kindNames[trendlineType])} (${seriesNames.get(series) ?? ''})`,
      // Read again at each drawing, because the colour can change without a new layout of the legend.
      get format() {
        return { brush: undefined, pen: trendline.pen, marker: undefined }
      },
    }
  })
}
