import type { RendererBase } from '../../../graphics/renderer-base'
import type { CChartDrawing } from '../chart-drawing'
import { axisTitlesOf, seriesOf } from '../chart-walks'

/** A text that is drawn as part of a chart, at a position set by the layout. */
export interface ShownText {
  draw(renderer: RendererBase): void
  /** Called when the chart or an object that contains it has moved. */
  follow(chart: CChartDrawing): void
}

/**
 * Returns the texts of a chart from back to front: labels of points and trendlines, titles and labels of axes, the
 * title, the legend.
 */
export function shownTexts({ chart, plotArea }: CChartDrawing): readonly ShownText[] {
  const series = seriesOf(plotArea)
  return [
    ...series.flatMap(({ pointLabels }) => pointLabels),
    ...series.flatMap(
      ({ props }) => props.trendlines?.map(({ props: trendline }) => trendline.trendlineLbl?.text) ?? [],
    ),
    ...(plotArea?.props.plotAreaRegion?.series.flatMap(({ pointLabels }) => pointLabels) ?? []),
    ...axisTitlesOf(plotArea).map(({ text }) => text),
    ...(plotArea?.props.axId?.map(({ labels }) => labels) ?? []),
    chart?.props.title?.text,
    ...(chart?.props.legend?.entries ?? []),
  ].filter(text => text !== undefined)
}
