/*
 * Makes random edits to a chart, for tests that try many sequences of changes. `changeAtRandom`
 * draws one function from the `changes` table and hands it the chart, the random source and one of
 * the chart's series. All choices are drawn from the passed `Random`, so the order and the number
 * of draws decide what a run does. The edits share no state except the chart itself, and an edit
 * whose target is absent, such as a legend or an axis, does nothing. One edit also contains an
 * expectation of its own.
 */
import { expect } from 'vitest'
import type { Random } from '../../../../../test/random'
import { typeTextIn } from '../../../word/blocks/container-typing'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { applyDesign, designsOf } from '../styles/style-presets'
import { setGridlines } from './axis-settings'
import { changeChartType } from './types/change-type'
import { ErrorValueType, GridlinesChoice, LabelPosition, LegendPosition } from './chart-codes'
import { chartFields, type CChartDrawing } from './chart-drawing'
import { ChartType } from './types/chart-type'
import { seriesOf, textPartsOf } from './chart-walks'
import { seriesData } from './charts.test-model'
import { applyLabelFlags, getPointLabel } from './labels/label-operations'
import { setLineStyle } from './line-style'
import { makeRichText } from './text/part-text'
import { axisFields } from './parts/axes'
import { chartModelFields } from './parts/chart-model'
import { legendFields } from './parts/legend'
import { seriesFields, type ChartSeries } from './parts/series'
import { CChartTitle } from './parts/title'
import { CChartTrendline } from './parts/trendline'
import { removePlot } from './plot-operations'
import { getChartType } from './types/plot-type'
import { addErrorBars, addTrendlines, setMarkerFill, setSeriesData } from './data/series-operations'
import { getTitleText } from './text/title-text.test-model'

/**
 * Holds all values of `ChartType`, also those that a chart can't be changed to. A refused change
 * is fine here, which is why the callers discard the result of `changeChartType`.
 */
const types = Object.values(ChartType)

/** Changes that users make to charts. */
const changes: readonly ((chart: CChartDrawing, random: Random, series: ChartSeries | undefined) => void)[] = [
  (chart, random) => void changeChartType(chart.plotArea!, types[random.below(types.length)]!),
  (chart, random) => void changeChartType(chart.plotArea!, types[random.below(types.length)]!),
  (chart, random) => {
    // Takes one to six names from the front: if `below(6)` gives 2, the series are A, B and C.
    const names = ['A', 'B', 'C', 'D', 'E', 'F'].slice(0, 1 + random.below(6))
    setSeriesData(
      chart,
      names.map(name => seriesData(`${name}: ${random.below(9)} - ${random.below(9)}`)),
    )
  },
  (chart, random) => chartModelFields.title.set(chart.chart!, random.pick(undefined, new CChartTitle())),
  chart => {
    const { title } = chart.chart!.props
    // `makeRichText` copies the text that was last laid out, so the layout has to come first.
    // Without it, a new title has no shown text to copy and nothing would be typed.
    chart.recalculate()
    const text = title && makeRichText(title)
    if (text) typeTextIn(text, 'Typed')
  },
  changeTypeWhileTyping,
  (chart, random) => {
    const { axes } = chart.plotArea!
    const axis = axes[random.below(axes.length)]
    // A chart without axes gives undefined here, whatever index was drawn.
    if (!axis) return
    setGridlines(axis, random.pick(...Object.values(GridlinesChoice)))
    axisFields.title.set(axis, random.pick(undefined, new CChartTitle()))
  },
  (chart, random) => {
    const { legend } = chart.chart!.props
    if (legend) legendFields.legendPos.set(legend, random.pick(...Object.values(LegendPosition)))
  },
  (chart, random) => chartFields.style.set(chart, 1 + random.below(48)),
  (chart, random) => {
    const type = getChartType(chart.plotArea)
    applyDesign(chart, type, designsOf(type)[random.below(5)])
  },
  (chart, random) => removePlot(chart.plotArea!, 1 + random.below(2)),
  (chart, random) => {
    for (const plot of chart.plotArea!.plots) {
      if (plot.plotKind !== 'line') continue
      // The three flags are drawn independently and anew for each line plot, so a plot can also
      // end up with neither markers nor lines.
      const [showMarkers, showLines, smooth] = [
        random.pick(true, false),
        random.pick(true, false),
        random.pick(true, false),
      ]
      setLineStyle(plot, { showMarkers, showLines, smooth })
    }
  },
  (_chart, random, series) => {
    const fill = solidFillFromRgb(random.below(256), 0, 0)
    if (series) seriesFields.spPr.set(series, random.pick(undefined, new CShapeProps({ fill })))
  },
  (_chart, random, series) => {
    if (!series?.hasRow('dLbls')) return
    // Its result isn't needed, but the call must stay before the next one, which relies on
    // `series.props.dLbls` being there.
    getPointLabel(series, random.below(3))
    applyLabelFlags(series.props.dLbls!, random.pick(undefined, LabelPosition.ctr, LabelPosition.t), {
      showVal: random.pick(true, false),
    })
  },
  (_chart, random, series) => {
    if (series?.hasRow('errBars')) addErrorBars(series, random.pick(...Object.values(ErrorValueType)))
    if (series) addTrendlines(series, [new CChartTrendline()])
  },
  (chart, random, series) => {
    const { idx: seriesIdx } = series?.props ?? {}
    const fill = solidFillFromRgb(0, random.below(256), 0)
    // Compared with undefined because 0 is a valid series index.
    if (seriesIdx !== undefined) setMarkerFill(chart, fill, { seriesIdx, pointIdx: random.below(3) })
  },
]

/**
 * Types into a title, changes the chart type and continues typing. The typed text must always be in a title of the
 * chart.
 */
function changeTypeWhileTyping(chart: CChartDrawing, random: Random): void {
  const { innerSelection } = chart
  const titles = textPartsOf(chart).filter(part => part instanceof CChartTitle)
  chart.recalculate()
  // Without titles this selects nothing, and the steps below that need a text are skipped.
  innerSelection.part = titles[random.below(titles.length)]
  const text = innerSelection.editText()
  if (text) typeTextIn(text, 'one')
  changeChartType(chart.plotArea!, types[random.below(types.length)]!)
  // The text is requested again rather than reused, because the type change may have rebuilt the
  // title's surroundings.
  const next = innerSelection.getText()
  if (next) {
    typeTextIn(next, ' two')
    // `toContain` compares whole elements, so a title must read exactly "one two". Remains of the
    // default text, or a caret in the wrong place after the type change, would fail.
    expect(textPartsOf(chart).map(part => part instanceof CChartTitle && getTitleText(part))).toContain('one two')
  }
  innerSelection.clear(false)
}

/** Makes one random change to the chart or to one of its series. */
export function changeAtRandom(chart: CChartDrawing, random: Random): void {
  const series = seriesOf(chart.plotArea)
  // The change is drawn first, then the series, then whatever the change itself draws. The series
  // is drawn even for changes that ignore it, and is undefined when the chart has none.
  changes[random.below(changes.length)]!(chart, random, series[random.below(series.length)])
}
