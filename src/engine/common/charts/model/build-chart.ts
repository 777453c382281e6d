/*
 * Turns series data and a few settings into a complete chart drawing that is not yet on a page.
 * Types that buildExtendedChart handles bring their own plot area and data; for the others, series
 * are created first and then spread over plots with axes. Both paths meet in one chart model with
 * legend and optional title, which is put into a drawing, given its 3-D view and finally its
 * design.
 */
import { DateSystemSetting } from '../../../cell/format/numbers/serial-date'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { CDrawingProps } from '../../drawing/objects/drawing-props'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CTransform2D } from '../../drawing/format/transform'
import { applyDesign } from '../styles/style-presets'
import { DisplayBlanksAs, LegendPosition, TitleChoice } from './chart-codes'
import { CChartDrawing } from './chart-drawing'
import type { CChartSettings } from './chart-settings'
import { CChartSpaceProps } from './chart-space'
import { ChartType } from './types/chart-type'
import { buildExtendedChart } from './types/extended-charts'
import { CChartModel, CChartModelProps } from './parts/chart-model'
import { CChartLegend, CChartLegendProps } from './parts/legend'
import { CChartPlotArea, CChartPlotAreaProps } from './parts/plot-area'
import {
  CChartHeaderFooter,
  CChartPageMargins,
  CChartPageSetup,
  CChartPrintSettings,
  CManualLayout,
} from './parts/records'
import { createSeries, CSeriesProps, type ChartSeries } from './parts/series'
import { CChartTitle, CChartTitleProps } from './parts/title'
import { buildPlotsWithAxes } from './types/plots-with-axes'
import type { CChartSeriesData } from './data/series-data'
import { dataFields } from './data/set-data'
import { plotTypeOf } from './types/type-table'
import { showAsThreeD } from './view-3d'

/** Size of a new chart in mm, if there is enough space. */
export const newChartSize = { width: 152, height: 89 }

const printSettings = new CChartPrintSettings({
  headerFooter: new CChartHeaderFooter(),
  pageMargins: new CChartPageMargins({ l: 0.7, r: 0.7, t: 0.75, b: 0.75, header: 0.3, footer: 0.3 }),
  pageSetup: new CChartPageSetup(),
}).share()

/** Number of series in a stock chart: opening, highest, lowest and closing values, in this order. */
export const stockSeries = 4

/** Creates series with the given data. They don't belong to a plot yet. */
export function createSeriesOf(data: readonly Readonly<CChartSeriesData>[]): readonly ChartSeries[] {
  // Every series starts as a bar series, whatever the chart type, since the type is only known to
  // buildPlotsWithAxes. Position gives both numbers: the third item gets idx 2 and order 2.
  return data.map((item, idx) => createSeries('bar', new CSeriesProps({ idx, order: idx, ...dataFields(false, item) })))
}

/**
 * Creates a chart of the given type, which isn't in a document yet. Returns undefined if the number of series is wrong:
 * a stock chart needs four, a combination at least two.
 */
export function buildChartFromSeries(
  data: readonly Readonly<CChartSeriesData>[],
  { type, style, title }: Pick<CChartSettings, 'type' | 'style' | 'title'>,
): CChartDrawing | undefined {
  // Three or five series are refused here, before anything is built. A combination with too few is
  // noticed only when its plots are built.
  if (type === ChartType.stock && data.length !== stockSeries) return undefined
  // The chart is in no document yet, so building it must not leave steps to undo. The callback's
  // result is passed on, including undefined.
  return runWithoutHistory(() => {
    const extended = buildExtendedChart(type, data)
    const plots = extended ? undefined : buildPlotsWithAxes(type, createSeriesOf(data))
    if (!extended && !plots) return undefined

    // The same empty layout serves the plot area and the legend. An extended plot area arrives
    // finished, so there only the legend uses it.
    const layout = new CManualLayout()
    const plotArea =
      extended?.plotArea ??
      new CChartPlotArea(new CChartPlotAreaProps({ charts: plots?.plots, axId: plots?.axes, layout }))
    // Missing values count as zero in a surface and leave a gap elsewhere, also for types that
    // plotTypeOf doesn't know.
    const isSurface = plotTypeOf(type)?.plot === 'surface'
    const chart = new CChartModel(
      new CChartModelProps({
        autoTitleDeleted: false,
        plotArea,
        plotVisOnly: true,
        showDLblsOverMax: false,
        dispBlanksAs: isSurface ? DisplayBlanksAs.zero : DisplayBlanksAs.gap,
        legend: new CChartLegend(new CChartLegendProps({ legendPos: LegendPosition.r, layout, overlay: false })),
        ...(title !== TitleChoice.none && {
          title: new CChartTitle(new CChartTitleProps({ overlay: title === TitleChoice.overlay })),
        }),
      }),
    )
    const drawing = new CChartDrawing()
    const { width, height } = newChartSize
    // The offset stays 0, as only the size is decided here: extX 152 and extY 89.
    const spPr = new CShapeProps({ xfrm: new CTransform2D({ offX: 0, offY: 0, extX: width, extY: height }) })
    drawing.props = new CDrawingProps({ spPr }).share()
    // putSpace records nothing and makes the drawing the parent of the chart model. Until it has
    // run, drawing.chart is undefined.
    drawing.putSpace(
      new CChartSpaceProps({
        chart,
        chartData: extended?.chartData,
        style,
        printSettings,
        date1904: DateSystemSetting.uses1904,
        lang: 'en-US',
        roundedCorners: false,
      }).share(),
    )
    showAsThreeD(chart, plotTypeOf(type))
    // Comes last because the design is given the drawing, so its content must already be in place,
    // including the 3-D view.
    applyDesign(drawing, type)
    return drawing
  })
}
