import type { FieldRecord } from '../../base/records/records'
import { ChartExLayout } from './chart-codes'
import type { CChartDrawing } from './chart-drawing'
import type { CChartPlotArea } from './parts/plot-area'
import { changeHeld, ChartPart } from './parts/chart-part'
import type { ChartPlot } from './parts/plots'
import type { ChartSeries } from './parts/series'
import type { ChartTextPart } from './parts/text-part'
import type { CChartTitle } from './parts/title'

/** Returns the series of all plots, in the order of the plots. Series of extended charts are not included. */
export function seriesOf(plotArea: CChartPlotArea | undefined): readonly ChartSeries[] {
  return plotArea?.plots.flatMap(({ series }) => series) ?? []
}

/** Returns the series of all plots, in the order that the user sees. */
export function seriesInOrder(plotArea: CChartPlotArea | undefined): readonly ChartSeries[] {
  return seriesOf(plotArea).toSorted((a, b) => (a.props.order ?? 0) - (b.props.order ?? 0))
}

/**
 * Whether the series is shown. It isn't if all its cells are hidden, because it has no points then. Empty cells are
 * points, too.
 */
export const isSeriesShown = ({ values }: ChartSeries): boolean => values?.numbers?.count !== 0

/** Returns the first series of the plot that is shown, which is the only one in a pie. If all are hidden, the first. */
export const firstShown = ({ series }: ChartPlot): ChartSeries | undefined => series.find(isSeriesShown) ?? series[0]

/** Returns how many series are shown. */
export const countShown = (series: readonly ChartSeries[]): number => series.filter(isSeriesShown).length

/** Whether the chart is only an empty box because it has no numbers. Always false for treemaps. */
export function hasNothingToDraw({ plotArea, chartSpace }: CChartDrawing): boolean {
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (!plotAreaRegion) return seriesOf(plotArea).every(({ values }) => !values?.numbers?.values.length)
  const [series] = plotAreaRegion.series
  if (!series) return true
  if (series.props.layoutId === ChartExLayout.treemap) return false
  return !chartSpace.chartData?.getSource(series.props.dataId, 'numDim')?.numbers?.values.length
}

/** Returns all parts of a chart. Each one comes before the parts that it contains. */
export function partsOf({ chartSpace }: CChartDrawing): readonly ChartPart[] {
  const found: ChartPart[] = []
  const visit = (props: FieldRecord): void => {
    changeHeld(props, object => {
      if (object instanceof ChartPart) {
        found.push(object)
        visit(object.props)
      }
      return object
    })
  }
  visit(chartSpace)
  return found
}

/** Returns all parts with a text of their own: labels of points and trendlines, axis titles and the chart title. */
export function textPartsOf({ chart, plotArea }: CChartDrawing): readonly ChartTextPart[] {
  const ofSeries = seriesOf(plotArea).flatMap(({ props }) => [
    ...(props.dLbls?.props.dLbl ?? []),
    ...(props.trendlines?.map(({ props: trendline }) => trendline.trendlineLbl) ?? []),
  ])
  return [...ofSeries, ...axisTitlesOf(plotArea), chart?.props.title].filter(part => part !== undefined)
}

export function axisTitlesOf(plotArea: CChartPlotArea | undefined): readonly CChartTitle[] {
  return plotArea?.props.axId?.map(({ props }) => props.title).filter(title => title !== undefined) ?? []
}
