import type { CChartPlotArea } from './parts/plot-area'
import type { ChartSeries } from './parts/series'
import type { CChartTitle } from './parts/title'

/** The series of all plots, in the order of the plots. Extended charts have their own. */
export function seriesOf(plotArea: CChartPlotArea | undefined): readonly ChartSeries[] {
  return plotArea?.plots.flatMap(({ series }) => series) ?? []
}

export function axisTitlesOf(plotArea: CChartPlotArea | undefined): readonly CChartTitle[] {
  return plotArea?.props.axId?.map(({ props }) => props.title).filter(title => title !== undefined) ?? []
}
