import { ChartExLayout } from './chart-codes'
import type { CChartDrawing } from './chart-drawing'
import type { CChartPlotArea } from './parts/plot-area'
import type { ChartSeries } from './parts/series'
import type { ChartTextPart } from './parts/text-part'
import type { CChartTitle } from './parts/title'

/** The series of all plots, in the order of the plots. Extended charts have their own. */
export function seriesOf(plotArea: CChartPlotArea | undefined): readonly ChartSeries[] {
  return plotArea?.plots.flatMap(({ series }) => series) ?? []
}

/** The same in the order that the user sees. */
export function seriesInOrder(plotArea: CChartPlotArea | undefined): readonly ChartSeries[] {
  return seriesOf(plotArea).toSorted((a, b) => (a.props.order ?? 0) - (b.props.order ?? 0))
}

/** A chart without numbers is an empty box. */
export function hasNothingToDraw({ plotArea, chartSpace }: CChartDrawing): boolean {
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (!plotAreaRegion) return seriesOf(plotArea).every(({ values }) => !values?.numbers?.values.length)
  const [series] = plotAreaRegion.series
  if (!series) return true
  if (series.props.layoutId === ChartExLayout.treemap) return false
  return !chartSpace.chartData?.getSource(series.props.dataId, 'numDim')?.numbers?.values.length
}

/** What has a text of its own: labels of points and trendlines, titles of axes, the title. */
export function textPartsOf({ chart, plotArea }: CChartDrawing): readonly ChartTextPart[] {
  const ofSeries = seriesOf(plotArea).flatMap(({ props }) => [
    ...(props.dLbls?.props.dLbl ?? []),
    ...(props.trendlines?.map(({ props: own }) => own.trendlineLbl) ?? []),
  ])
  return [...ofSeries, ...axisTitlesOf(plotArea), chart?.props.title].filter(part => part !== undefined)
}

export function axisTitlesOf(plotArea: CChartPlotArea | undefined): readonly CChartTitle[] {
  return plotArea?.props.axId?.map(({ props }) => props.title).filter(title => title !== undefined) ?? []
}
