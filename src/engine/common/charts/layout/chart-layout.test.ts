/*
 * Checks the layout of charts by building small models, placing them on a test sheet and reading
 * back plot boxes, axis scales, label boxes, legend entries and texts. Placing a chart runs its
 * first layout; after a later change to the model, recalculate has to run before results are read.
 * The renderer gives access to metrics and axis scales, while texts and label boxes are read from
 * the parts of the model. Positions are in mm, but the sizes and margins in ChartMetrics are
 * pixels. The last tests call the margin functions directly and draw damaged charts on a canvas.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { typeTextIn } from '../../../word/blocks/container-typing'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { placed } from '../../drawing/objects/drawings.test-model'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { CTransform2D } from '../../drawing/format/transform'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import {
  ChartGrouping,
  ErrorValueType,
  LabelPosition,
  LayoutMode,
  LayoutTarget,
  TrendlineType,
} from '../model/chart-codes'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { ChartText } from '../model/text/chart-text'
import { ChartType } from '../model/types/chart-type'
import { chartOf, seriesData } from '../model/charts.test-model'
import { getPointLabel } from '../model/labels/label-operations'
import { axisFields, CDateAxis, type ChartAxis } from '../model/parts/axes'
import { CChartModel, chartModelFields } from '../model/parts/chart-model'
import {
  CDataLabel,
  CDataLabels,
  CDataLabelsProps,
  dataLabelFields,
  dataLabelsFields,
} from '../model/parts/data-labels'
import { CErrorBars, CErrorBarsProps } from '../model/parts/error-bars'
import { CChartLegend, legendFields } from '../model/parts/legend'
import { CChartPlotArea, plotAreaFields } from '../model/parts/plot-area'
import { plotFields } from '../model/parts/plots'
import { CAxisScaling, CDataSource, CLegendEntry, CManualLayout } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { NumberCache, TextCache } from '../model/data/value-cache'
import { makeRichText } from '../model/text/part-text'
import { CChartTitle } from '../model/parts/title'
import { CChartTrendline, CChartTrendlineProps } from '../model/parts/trendline'
import { addTrendlines, setSeriesData } from '../model/data/series-operations'
import '../painters/all-painters'
import { applyDesign, designsOf } from '../styles/style-presets'
import { AxisLabels } from './axis-labels'
import { CChartRenderer } from './chart-renderer'
import { ChartMetrics } from './chart-metrics'
import { legendNamesOf } from './legend-layout'
import { clampMargins, edgeGap } from './margins'
import { PointLabel } from './point-labels'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Narrows the renderer to the class that has metrics and findAxis, and fails early with a clear
 * message instead of a later error on undefined.
 */
function rendererOf({ renderer }: CChartDrawing): CChartRenderer {
  if (renderer instanceof CChartRenderer) return renderer
  throw new Error('The painters are missing')
}

/**
 * Sizes are in mm. Each chart gets a sheet of its own, so charts of one test can't influence each
 * other through the sheet.
 */
const place = (chart: CChartDrawing, width = 100, height = 60): CChartDrawing =>
  placed(chart, { width, height }, new TestSheet())

function valueAxesOf({ plotArea }: CChartDrawing): readonly ChartAxis[] {
  return plotArea?.axes.filter(({ axisKind }) => axisKind === 'value') ?? []
}

const { edge } = LayoutMode
/**
 * The numbers are fractions of the chart size. In a chart of 100 by 100 mm, x and w give a plot
 * from 10 to 90, and y and h one from 20 to 80.
 */
const half = new CManualLayout({
  layoutTarget: LayoutTarget.inner,
  xMode: edge,
  yMode: edge,
  x: 0.1,
  y: 0.2,
  w: 0.8,
  h: 0.6,
}).share()

test('a plot placed by the user keeps its box, and a pie in it stays round', () => {
  const [columns, pie] = [ChartType.columnClustered, ChartType.pie].map(type => {
    const chart = chartOf(type)
    if (chart.plotArea) plotAreaFields.layout.set(chart.plotArea, half)
    return place(chart, 100, 100)
  })
  const { metrics } = rendererOf(columns!)
  // The getter plotBox builds its object in the order left, top, right, bottom, and Object.values
  // keeps that order.
  const box = Object.values(metrics.plotBox).map(Math.round)
  expect(box).toEqual([10, 20, 90, 80])
  const [values] = valueAxesOf(columns!)
  // The first mark belongs to the lowest value, so it lies on the bottom edge of the plot at 80
  // mm.
  expect(rendererOf(columns!).findAxis(values!)?.marks[0]).toBeCloseTo(80, 6)
  // The given box is 80 by 60 mm. The pie takes the shorter side and stays centred: 50 - 30 = 20
  // to 50 + 30 = 80 horizontally, and 20 to 80 vertically.
  expect(Object.values(rendererOf(pie!).metrics.plotBox).map(Math.round)).toEqual([20, 20, 80, 80])
})

test('the layout changes with the size, title and numbers of a chart, but not with a colour', () => {
  const chart = place(chartOf(ChartType.columnClustered))
  const { metrics } = rendererOf(chart)
  const [series] = chart.plotArea?.plots[0]?.series ?? []
  const fill = solidFillFromRgb(200, 0, 0)
  seriesFields.spPr.set(series!, new CShapeProps({ fill }))
  chart.recalculate()
  // Metrics are created again for each layout, so the same object proves that the change of colour
  // didn't cause a new one.
  expect(rendererOf(chart).metrics).toBe(metrics)
  const heightOf = (): number => rendererOf(chart).metrics.plotHeightPx
  const before = heightOf()
  shapeFields.xfrm.set(chart, new CTransform2D({ offX: 0, offY: 0, extX: 100, extY: 80 }))
  chart.recalculate()
  // The chart grows by 20 mm, which is about 75.6 pixels. The limit of 60 leaves some of that to
  // the parts around the plot.
  expect(heightOf()).toBeGreaterThan(before + 60)
  const larger = heightOf()
  chartModelFields.title.set(chart.chart!, undefined)
  chart.recalculate()
  expect(heightOf()).toBeGreaterThanOrEqual(larger)
  setSeriesData(chart, [seriesData('A: 2000 3000')])
  chart.recalculate()
  // The scale is in ascending order here, so its last entry is the upper end of the axis. It has
  // to follow the new numbers up to 3000.
  expect(rendererOf(chart).findAxis(valueAxesOf(chart)[0]!)?.scale.at(-1)).toBeGreaterThanOrEqual(3000)
})

test('a moved data label is mirrored at a negative point and stays inside the chart', () => {
  // Builds a new chart on each call, moves the labels of both points by the same layout, and
  // returns for each the shift in x and y and the final x.
  const moved = (layout: ConstructorParameters<typeof CManualLayout>[0]) => {
    const chart = chartOf(ChartType.columnClustered, 'A: 5 -5')
    const [series] = chart.plotArea?.plots[0]?.series ?? []
    const placesOf = () => {
      chart.recalculate()
      return (series?.pointLabels ?? []).map(label => (label instanceof PointLabel ? label.middle : undefined))
    }
    for (const index of [0, 1]) {
      const label = getPointLabel(series!, index)
      dataLabelFields.showVal.set(label, true)
      dataLabelFields.dLblPos.set(label, LabelPosition.ctr)
    }
    place(chart)
    // This has to be read before the layout is set, because the shifts are measured from the
    // unmoved labels.
    const before = placesOf()
    for (const index of [0, 1]) dataLabelFields.layout.set(getPointLabel(series!, index), new CManualLayout(layout))
    return placesOf().map((at, index) => [
      (at?.x ?? 0) - (before[index]?.x ?? 0),
      (at?.y ?? 0) - (before[index]?.y ?? 0),
      at?.x ?? 0,
    ])
  }
  // A shift of -0.05 of the height of 60 mm is -3 mm. The label of 5 moves up by 3 mm, and the one
  // of -5 moves down by the same length.
  const [up, down] = moved({ y: -0.05 })
  expect([up?.[1], down?.[1]].map(by => by?.toFixed(6))).toEqual(['-3.000000', '3.000000'])
  // A shift of 2 would be 200 mm in a chart that is 100 mm wide, so the label has to be held back
  // at the edge.
  expect(moved({ x: 2 })[0]?.[2]).toBeLessThan(100)
})

test.each([
  ['columnClustered', LabelPosition.outEnd],
  ['columnStacked', LabelPosition.ctr],
  ['line', LabelPosition.r],
  ['pie', LabelPosition.bestFit],
] as const)('data labels without a position get the default one of the chart type: %s', (type, at) => {
  const chart = place(chartOf(ChartType[type], 'A: 1 2'))
  const [series] = chart.plotArea!.plots[0]!.series
  const labels = new CDataLabels(new CDataLabelsProps({ showVal: true }))
  seriesFields.dLbls.set(series!, labels)
  // The call is made for its effect, not its result: the second point gets a label of its own
  // without a position. The first point still depends on the labels of the series, so both cases
  // are covered.
  getPointLabel(series!, 1)
  const positions = () => {
    chart.recalculate()
    // A label of another kind yields false, which equals no position and so fails the comparison.
    return series!.pointLabels.map(label => label instanceof PointLabel && label.position)
  }
  expect(positions()).toEqual([at, at])
  // The position of the series now replaces the default one, also for the second point, whose own
  // label states none.
  dataLabelsFields.dLblPos.set(labels, LabelPosition.ctr)
  expect(positions()).toEqual([LabelPosition.ctr, LabelPosition.ctr])
})

test('an axis includes the ends of error bars, and a hidden axis takes the scale of the visible one', () => {
  const chart = chartOf(ChartType.comboColumnLineSecondary, 'A: 1 2 3', 'B: 10 20 30')
  const [first, second] = valueAxesOf(chart)
  const [series] = chart.plotArea?.plots[0]?.series ?? []
  // The highest column is 3, so its error bar ends at 3 + 40 = 43.
  seriesFields.errBars.set(series!, [new CErrorBars(new CErrorBarsProps({ val: 40 }))])
  axisFields.delete.set(second!, true)
  const renderer = rendererOf(place(chart))
  const [shown, hidden] = [renderer.findAxis(first!), renderer.findAxis(second!)]
  expect(shown?.scale.at(-1)).toBeGreaterThanOrEqual(43)
  // The second axis belongs to the numbers 10 to 30. Equal scales therefore show that it gave up
  // its own range while hidden.
  expect(hidden?.scale).toEqual(shown?.scale)
  // If both axes are hidden, each keeps its own scale.
  axisFields.delete.set(first!, true)
  chart.recalculate()
  expect(renderer.findAxis(first!)?.scale).not.toEqual(renderer.findAxis(second!)?.scale)
})

// The dates start at 45000, which is 15 March 2023. Steps of 1 cover ten days, and steps of 31
// reach ten different months from March to December. The forecast adds 5 units in both cases, so
// the scale has 10 + 5 = 15 entries.
test.each([
  ['days', 1, 15],
  ['months', 31, 15],
])('a date axis has room for a forecast of 5 %s after 10 dates', (_, step, count) => {
  const chart = chartOf(ChartType.line, 'A: 1 2 3 4 5 6 7 8 9 10')
  const plotArea = chart.plotArea!
  // The date axis is built from the props of the category axis, so that it keeps the id and the
  // link to the value axis. Other axes stay the same objects.
  const axes = plotArea.axes.map(axis => (axis.axisKind === 'category' ? new CDateAxis(axis.props) : axis))
  plotAreaFields.axId.set(plotArea, axes)
  const [series] = plotArea.plots[0]!.series
  const dates = Array.from({ length: 10 }, (_, index) => 45_000 + step * index)
  seriesFields.cat.set(series!, new CDataSource({ cache: NumberCache.of(dates) }))
  addTrendlines(series!, [new CChartTrendline(new CChartTrendlineProps({ forward: 5 }))])
  place(chart)
  expect(rendererOf(chart).findAxis(axes[0]!)?.scale).toHaveLength(count)
})

test('a title that fills the chart hides its other parts until there is enough space', () => {
  const chart = chartOf(ChartType.columnClustered)
  const title = new CChartTitle()
  chartModelFields.title.set(chart.chart!, title)
  place(chart, 58, 32)
  const isPlotLabelled = (): boolean => chart.plotArea!.axes.some(({ labels }) => labels !== undefined)
  // Typing needs a rich text, so it is created before the first check, which also shows that this
  // alone doesn't hide the plot.
  const text = makeRichText(title)
  expect(isPlotLabelled()).toBe(true)
  if (text) typeTextIn(text, 'This is what we have sold in each of the four seasons of the last year '.repeat(2))
  chart.recalculate()
  // Axes without labels and an empty list of legend entries show that results of the previous
  // layout are cleared, not just left undrawn.
  expect([isPlotLabelled(), chart.chart?.props.legend?.entries]).toEqual([false, []])
  expect(title.text?.height).toBeGreaterThan(20)
  // The title stays as long as before. Only the additional space brings back the axis labels, so
  // hiding them must not change the model for good.
  shapeFields.xfrm.set(chart, new CTransform2D({ offX: 0, offY: 0, extX: 100, extY: 80 }))
  chart.recalculate()
  expect(isPlotLabelled()).toBe(true)
})

test.each([
  ['without', undefined],
  ['with', new CDataLabel()],
])('a long equation of a trendline %s its own label stays inside the plot', (_, label) => {
  const chart = place(chartOf(ChartType.columnClustered, 'A: 1 20 3.5 44 5 63 7.1 8'))
  const [series] = chart.plotArea!.plots[0]!.series
  // A polynomial of order 6 has many terms, and R² is added to them, which makes the text long
  // enough to need limiting.
  const curve = { trendlineType: TrendlineType.poly, order: 6, dispEq: true, dispRSqr: true, trendlineLbl: label }
  addTrendlines(series!, [new CChartTrendline(new CChartTrendlineProps(curve))])
  chart.recalculate()
  // With its own label the trendline stores the equation there. Without one, the equation is the
  // last entry in the point labels of the series.
  const text = label ? label.text : series!.pointLabels.at(-1)
  const { left, right } = rendererOf(chart).metrics.plotBox
  if (!(text instanceof ChartText)) throw new Error('There is no equation')
  expect(text.x).toBeGreaterThanOrEqual(left)
  expect(text.x + text.width).toBeLessThanOrEqual(right + 0.01)
})

// Names are taken straight from legendNamesOf, so this test needs neither a placed chart nor a
// layout.
test('the legend lists trendlines after all series, as long as they are shown', () => {
  const chart = chartOf(ChartType.columnClustered)
  const names = (): readonly string[] => legendNamesOf(chart, []).map(({ text }) => text)
  const ofSeries = names()
  const [series] = chart.plotArea!.plots[0]!.series
  addTrendlines(series!, [
    new CChartTrendline(),
    new CChartTrendline(new CChartTrendlineProps({ trendlineType: TrendlineType.poly, name: 'Hope' })),
  ])
  // A trendline without a name is called after its type and series, while a given name is used as
  // it is. Both follow the last series, although they belong to the first one.
  expect(names()).toEqual([...ofSeries, `Linear (${ofSeries[0]})`, 'Hope'])
  // Trendlines aren't shown in stacked columns. They remain in the model, but their names have to
  // disappear from the legend.
  plotFields.grouping.set(chart.plotArea!.plots[0]!, ChartGrouping.stacked)
  expect(names()).toEqual(ofSeries)
})

test('the legend leaves out series in hidden cells, and removed entries stay removed', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2', 'B: 3 4', 'C: 5 6', 'D: 7 8')
  const legend = new CChartLegend()
  chartModelFields.legend.set(chart.chart!, legend)
  // The index counts all series from 0, including those that are left out. So 2 means C, even
  // though A is missing from the legend and C would be second there.
  legendFields.legendEntry.set(legend, [new CLegendEntry({ idx: 2, delete: true })])
  const [hidden] = chart.plotArea!.plots[0]!.series
  // An empty cache stands for hidden cells. A has no numbers left and is dropped for that reason,
  // while C is dropped because of its entry.
  seriesFields.val.set(hidden!, new CDataSource({ cache: NumberCache.of([]) }))
  place(chart)
  const paragraphs = legend.entries.flatMap(entry => (entry instanceof ChartText ? entry.text.content : []))
  expect(paragraphs.filter(isParagraph).map(paragraph => getText(paragraph).trim())).toEqual(['B', 'D'])
})

test('the value axis has the number format of the first series that is shown', () => {
  const chart = place(chartOf(ChartType.columnClustered, 'A: 1 2', 'B: 3 4'))
  const extent = (): number => {
    chart.recalculate()
    const [{ labels }] = valueAxesOf(chart) as [ChartAxis]
    // If the labels are missing, NaN makes the last comparison of this test fail.
    return labels instanceof AxisLabels ? labels.extent : NaN
  }
  const plain = extent()
  const [first, second] = chart.plotArea!.plots[0]!.series
  const withFormat = NumberCache.of([3, 4], { formatCode: '0.0000 "EUR"' })
  seriesFields.val.set(second!, new CDataSource({ cache: withFormat }))
  // The first series still has numbers, so the longer format of the second one must not change the
  // width of the labels.
  expect(extent()).toBe(plain)
  // Without numbers the first series isn't shown, and its own format no longer counts. The labels
  // now have four decimals and a unit, which makes them more than twice as wide.
  seriesFields.val.set(first!, new CDataSource({ cache: NumberCache.of([], { formatCode: 'General' }) }))
  expect(extent()).toBeGreaterThan(2 * plain)
})

test('the texts of hidden axis titles and data labels are removed', () => {
  const chart = chartOf(ChartType.columnClustered)
  const [axis] = valueAxesOf(chart)
  const title = new CChartTitle()
  axisFields.title.set(axis!, title)
  const label = getPointLabel(chart.plotArea!.plots[0]!.series[0]!, 1)
  dataLabelFields.showVal.set(label, true)
  place(chart)
  // Both texts have to exist first, otherwise the check for undefined at the end would prove
  // nothing.
  expect([title.text, label.text]).not.toContain(undefined)
  // The axis is hidden, not its title. The title object stays in the model and only loses its
  // text.
  axisFields.delete.set(axis!, true)
  dataLabelFields.delete.set(label, true)
  chart.recalculate()
  expect([title.text, label.text]).toEqual([undefined, undefined])
})

test('names that are too wide break between words, and long words are rotated', () => {
  const chart = place(chartOf(ChartType.columnClustered, 'A: 1 2 3 4'), 100, 60)
  const [series] = chart.plotArea!.plots[0]!.series
  // Replaces the names of the same chart and lays it out again, so the cases differ in nothing but
  // the names.
  const boxesOf = (...names: readonly string[]) => {
    seriesFields.cat.set(series!, new CDataSource({ cache: TextCache.of(...names) }))
    chart.recalculate()
    const { labels } = chart.plotArea!.axes.find(({ axisKind }) => axisKind === 'category')!
    return labels instanceof AxisLabels ? labels.boxes : []
  }
  for (const names of [
    ['High School or less', 'College', 'Bachelor', 'Doctoral Degree'],
    ['営業企画推進本部', '人事', '総務部', '情報システム開発部'],
  ]) {
    const broken = boxesOf(...names)
    // The second name fits on one line, so its height is the unit. A result of 2 means two lines,
    // here for the first and last name. The Japanese names have no spaces and still have to break.
    expect(broken.map(({ height }) => Math.round(height / broken[1]!.height))).toEqual([2, 1, 1, 2])
  }
  const rotated = boxesOf('Kindergartenteacher', 'Schoolmistresses', 'Universityprofessor', 'Researchassistant')
  // These words offer no place for a break. Upright they would be many times wider than high,
  // while a box turned by 45 degrees is as high as it is wide.
  expect(rotated.every(({ width, height }) => height > width / 2)).toBe(true)
})

test('small charts turn the category names instead of leaving some out', () => {
  const chart = chartOf(ChartType.columnClustered)
  chartModelFields.title.set(chart.chart!, new CChartTitle())
  place(chart, 58, 32)
  const { labels } = chart.plotArea!.axes.find(({ axisKind }) => axisKind === 'category')!
  const boxes = labels instanceof AxisLabels ? labels.boxes : []
  // A horizontal name would be more than twice as wide as high. Four entries also prove that no
  // name was left out.
  expect(boxes.map(({ width, height }) => width > 2 * height)).toEqual([false, false, false, false])
})

test('small charts leave out labels of which too little would be visible, unless the file states a step', () => {
  // Returns the texts as they are displayed, after omission and shortening. Without a step,
  // tickLblSkip is undefined and the layout chooses by itself. The height is half the width.
  const labelsOf = (type: ChartType, width: number, cache: NumberCache | TextCache, step?: number) => {
    const chart = chartOf(type, 'A: 1 2 3 4 5')
    seriesFields.cat.set(chart.plotArea!.plots[0]!.series[0]!, new CDataSource({ cache }))
    const axis = chart.plotArea!.axes.find(({ axisKind }) => axisKind === 'category')!
    axisFields.tickLblSkip.set(axis, step)
    place(chart, width, width / 2)
    const boxes = axis.labels instanceof AxisLabels ? axis.labels.boxes : []
    const paragraphs = boxes.flatMap(box => (box instanceof ChartText ? box.text.content : []))
    return paragraphs.filter(isParagraph).map(paragraph => getText(paragraph).trim())
  }
  const { columnClustered, line } = ChartType
  const years = [2020, 2021, 2022, 2023, 2024]
  expect(labelsOf(line, 58, NumberCache.of(years))).toEqual(years.map(String))
  const dates = NumberCache.of([45000, 45007, 45014, 45021, 45028], { formatCode: 'dd/mm/yyyy' })
  // The dates are 7 days apart, and the visible ones have the indexes 0 and 3: 45000 and 45000 +
  // 21 days. So every third label is kept.
  expect(labelsOf(columnClustered, 58, dates)).toEqual(['15/03/2023', '05/04/2023'])
  // A stated step of 1 has priority over the available space, so all five dates stay.
  expect(labelsOf(columnClustered, 58, dates, 1)).toHaveLength(5)
  const names = TextCache.of('Ann', 'Benjamin', 'Christopher', 'Dora', 'Elizabeth')
  // Names may be shortened as long as enough of them remains readable. At 45 mm all five still
  // have a label, but at 30 mm only the first is left.
  expect(labelsOf(columnClustered, 45, names)).toEqual(['Ann', 'Be...', 'Chr...', 'Dora', 'Eliz...'])
  expect(labelsOf(columnClustered, 30, names)).toEqual(['Ann'])
})

test('the title of a value axis is beside long category names inside the plot', () => {
  // The negative number puts the zero line, and with it the category names, inside the plot, where
  // the first name could run into the title of the value axis.
  const chart = chartOf(ChartType.area, 'A: 1 -1 1')
  const [category, value] = chart.plotArea?.axes ?? []
  const names = TextCache.of('Before we moved in', 'Moving', 'After we moved in')
  seriesFields.cat.set(chart.plotArea!.plots[0]!.series[0]!, new CDataSource({ cache: names }))
  const title = new CChartTitle()
  axisFields.title.set(value!, title)
  place(chart, 200)
  const { labels } = category!
  const [first] = labels instanceof AxisLabels ? labels.boxes : []
  const { x = 0, y = 0, width = 0, height = 0 } = title.text ?? {}
  // Both conditions together mean that the name and the title share some height. Only then does
  // the comparison of their horizontal positions say anything.
  expect([first!.y > y - first!.height, first!.y < y + height]).toEqual([true, true])
  expect(first!.x).toBeGreaterThan(x + width)
})

test('data labels do not overlap the title', () => {
  for (const type of [ChartType.columnClustered, ChartType.pie, ChartType.lineMarkers]) {
    const chart = chartOf(type, 'A: 1 1 5')
    // The second design of each type supplies the data labels, which the model doesn't have by
    // itself here.
    applyDesign(chart, type, designsOf(type)[1])
    chartModelFields.title.set(chart.chart!, new CChartTitle())
    place(chart, 40, 25)
    const { y = 0, height = 0 } = chart.chart?.props.title?.text ?? {}
    const tops = (chart.plotArea?.plots[0]?.series[0]?.pointLabels ?? []).map(label =>
      label instanceof PointLabel ? label.middle.y - label.height / 2 : NaN,
    )
    // The number of labels is checked first, because Math.min of an empty list is Infinity and
    // would pass the next comparison.
    expect(tops).toHaveLength(3)
    expect(Math.min(...tops)).toBeGreaterThan(y + height - 0.01)
  }
})

test('a single length of custom error bars applies to all points', () => {
  const chart = chartOf(ChartType.line, 'A: 1 2 30')
  const [series] = chart.plotArea!.plots[0]!.series
  // There is one length for three points. Applied to the last one it gives 30 + 50 = 80, whereas
  // the first point alone would only reach 1 + 50 = 51.
  const plus = new CDataSource({ cache: NumberCache.of([50]) })
  const props = new CErrorBarsProps({ errValType: ErrorValueType.cust, plus })
  seriesFields.errBars.set(series!, [new CErrorBars(props)])
  expect(rendererOf(place(chart)).findAxis(valueAxesOf(chart)[0]!)?.scale.at(-1)).toBeGreaterThanOrEqual(80)
})

test('a percentage axis ends at 100 %, even if error bars are longer', () => {
  const chart = chartOf(ChartType.columnPercent, 'A: 300 100', 'B: 100 300')
  const [series] = chart.plotArea?.plots[0]?.series ?? []
  // The first column is 300 of 400, or 75 %. An error bar of 400 would end far above 100 %, but
  // the scale has to stop at 1.
  seriesFields.errBars.set(series!, [new CErrorBars(new CErrorBarsProps({ val: 400 }))])
  const [axis] = valueAxesOf(chart)
  const { scale } = rendererOf(place(chart)).findAxis(axis!) ?? {}
  expect([scale?.[0], scale?.at(-1)]).toEqual([0, 1])
})

test('a percentage axis also shows larger values of a line', () => {
  const chart = place(chartOf(ChartType.comboColumnLine, 'A: 1 2 3', 'B: 20 40 60'))
  // Only the columns become percentages, where 1 means 100 %. The line keeps its plain numbers on
  // the same axis, so the axis has to reach 60.
  const [columns] = chart.plotArea!.plots
  plotFields.grouping.set(columns!, ChartGrouping.percentStacked)
  chart.recalculate()
  const end = () => rendererOf(chart).findAxis(valueAxesOf(chart)[0]!)?.scale.at(-1)
  expect(end()).toBeGreaterThanOrEqual(60)
  setSeriesData(chart, [seriesData('A: 1 2 3'), seriesData('B: 0.2 0.4 0.6')])
  chart.recalculate()
  // All numbers of the line are now below 1, so the axis ends at 100 % again.
  expect(end()).toBe(1)
})

test('gaps depend on the parts around the plot, and margins always leave space for the plot', () => {
  const metrics = new ChartMetrics(100, 60)
  // The gap is converted from mm to pixels and expressed in standard gaps of 12 pixels, rounded to
  // halves. For example, 18 pixels give round(36 / 12) / 2 = 1.5.
  const gap = (...extents: readonly [number, number, number, number]): number =>
    Math.round((edgeGap(metrics, ...extents) * metrics.pxPerMm * 2) / metrics.standardGap) / 2
  expect([gap(0, 0, 0, 0), gap(5, 0, 0, 0), gap(5, 5, 5, 0), gap(0, 0, 0, 5), gap(5, 0, 5, 5)]).toEqual([
    1, 0.5, 1.5, 1.5, 1,
  ])
  Object.assign(metrics.margins, { left: -3, right: 20, top: 150, bottom: 100 })
  clampMargins(metrics)
  // The negative left margin becomes the standard gap of 12, and 20 on the right fits. The height
  // of 60 mm is about 227 pixels, less than 150 + 100, so the top margin is given up and the
  // bottom one kept.
  expect(metrics.margins).toEqual({ left: 12, right: 20, top: 0, bottom: 100 })
})

test('charts with missing axes, extreme numbers or too little space are drawn without errors', () => {
  // These are functions, not finished charts, because each combination of type and size needs a
  // fresh chart to change.
  const damaged: readonly ((chart: CChartDrawing) => void)[] = [
    chart => plotAreaFields.axId.set(chart.plotArea!, []),
    chart => setSeriesData(chart, []),
    chart => setSeriesData(chart, [seriesData('A: 1e308 -1e308 1e-308')]),
    chart => chartFields.chart.set(chart, new CChartModel()),
    chart => chartModelFields.plotArea.set(chart.chart!, new CChartPlotArea()),
    chart => {
      for (const axis of chart.plotArea!.axes) {
        // The range is empty, the base of the logarithm is invalid, each axis crosses itself, and
        // the unit is so small that dividing a normal range by it gives an unusable number of
        // marks.
        axisFields.scaling.set(axis, new CAxisScaling({ min: 5, max: 5, logBase: -1 }))
        axisFields.crossAx.set(axis, axis.props.axId)
        axisFields.majorUnit.set(axis, 1e-300)
      }
    },
    chart =>
      setSeriesData(
        chart,
        Array.from({ length: 255 }, (_, index) => seriesData(`${index}: 1`)),
      ),
  ]
  const context = createCanvas(100, 60).getContext('2d') as unknown as CanvasRenderingContext2D
  // The canvas has one pixel per mm, so charts of 100 by 60 mm fill it exactly.
  const graphics = new CanvasGraphics(context, { width: 100, height: 60, widthMm: 100, heightMm: 60 })
  const { barStacked, doughnut, line, pie, scatterSmoothMarker, areaPercent } = ChartType
  for (const type of [barStacked, doughnut, line, pie, scatterSmoothMarker, areaPercent]) {
    // A width of 1 mm is less than 4 pixels and so below a single standard gap, which leaves no
    // room for a plot.
    for (const [width, height] of [
      [100, 60],
      [1, 60],
    ]) {
      for (const damage of damaged) {
        const chart = chartOf(type)
        damage(chart)
        // Placing is inside the callback as well, so errors in the layout count in the same way as
        // errors while drawing.
        expect(() => place(chart, width, height).draw(graphics)).not.toThrow()
      }
    }
  }
})
