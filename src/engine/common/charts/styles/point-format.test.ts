/*
 * Builds small charts, changes their fields and checks the fill, line and marker that
 * `getPointFormat` works out for single points, along with the colour lists behind them. Most
 * charts come from `plainChart`, so that automatic colours are not covered by those of a design.
 * Formats are cached per series and rebuilt when something they were made from changes. Several
 * tests therefore read a format, change the chart and read again, which makes the order of their
 * steps matter.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { rgbColor } from '../../drawing/format/colors'
import { noFill, solidFillFromRgb } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { MarkerSymbol } from '../model/chart-codes'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { ChartType } from '../model/types/chart-type'
import { getPlotType } from '../model/types/plot-type'
import { seriesOf } from '../model/chart-walks'
import { chartOf, seriesData } from '../model/charts.test-model'
import { NumberCache } from '../model/data/value-cache'
import { plotFields } from '../model/parts/plots'
import { CChartMarker, CDataPoint, CDataSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { setSeriesData } from '../model/data/series-operations'
import { setThreeD } from '../model/view-3d'
import { colorsFor, defaultColors } from './colour-list'
import { getPointFormat } from './point-format'
import { CChartColors, ColorMethod } from './style-definition'

beforeEach(resetEngine)

/** Creates a chart on a sheet, without a design. */
function plainChart(type: ChartType, ...series: readonly string[]): CChartDrawing {
  const chart = placed(chartOf(type, ...series), {}, new TestSheet())
  // Without own colours the chart falls back to its style number, which is 2 if unset and stands
  // for the six accents. A chart style would also give slices without a style the line of the
  // first point.
  chartFields.chartStyle.set(chart, undefined)
  chartFields.chartColors.set(chart, undefined)
  // Fill and line of a series are merged over the automatic ones and would hide them.
  for (const item of seriesOf(chart.plotArea)) seriesFields.spPr.set(item, undefined)
  return chart
}

/**
 * Padding keeps two digits for channels below 16, so 0 becomes `00`. A missing colour stays
 * undefined.
 */
const hex = (color: Readonly<{ R: number; G: number; B: number }> | undefined): string | undefined =>
  color && [color.R, color.G, color.B].map(channel => channel.toString(16).padStart(2, '0')).join('')

const brushesOf = (chart: CChartDrawing): unknown =>
  seriesOf(chart.plotArea).map(series => hex(getPointFormat(series, 0).brush?.getRGBAColor()))

test('lines of 3-D charts have no markers, even if a file asks for them', () => {
  const chart = plainChart(ChartType.line3D, 'A: 1 2')
  const [plot] = chart.plotArea!.plots
  const markerOf = () => getPointFormat(plot!.series[0]!, 0).marker
  // This setting alone would give the series markers, but the 3-D view is checked first.
  plotFields.marker.set(plot!, true)
  expect(markerOf()).toBeUndefined()
  setThreeD(chart.chart!, false)
  expect(markerOf()).toBeDefined()
})

test('automatic colours are the accents of the theme, followed by their shades', () => {
  const names = colorsFor(defaultColors(), 14).map(({ color, mods }) => [
    color?.toObject().id,
    mods?.mods?.map(({ name, val }) => `${name} ${val}`),
  ])
  // With six accents, index 6 starts the second round and index 13 is the second colour of the
  // third round, as 13 = 2 × 6 + 1.
  expect([names[0], names[5], names[6], names[13]]).toEqual([
    ['accent1', undefined],
    ['accent6', undefined],
    ['accent1', ['lumMod 60000']],
    ['accent2', ['lumMod 80000', 'lumOff 20000']],
  ])
})

test('one colour is varied from dark to pale, or from pale to dark', () => {
  const spread = (method: ColorMethod, count: number) => {
    const colors = new CChartColors({ method, colors: [rgbColor(200, 0, 0)] })
    return colorsFor(colors, count).map(({ mods }) => mods?.mods?.map(({ val = 0 }) => val / 1000).join('+'))
  }
  // The middle one of five colours stays at 100. Those before it are darkened, and those after it
  // have a second value that makes them paler.
  expect(spread(ColorMethod.withinLinear, 5)).toEqual(['50', '75', '100', '75+25', '50+50'])
  expect(spread(ColorMethod.withinLinearReversed, 3)).toEqual(['50+50', '100', '50'])
  expect(spread(ColorMethod.withinLinear, 1)).toEqual(['100'])
})

test('each series has its own colour, and in a pie chart each slice', () => {
  const columns = plainChart(ChartType.columnClustered)
  expect(brushesOf(columns)).toEqual(['4f81bd', 'c0504d', '9bbb59'])
  // Style 4 selects entry (4 - 1) % 8 = 3 of the automatic colours, the shades of the second
  // accent.
  chartFields.style.set(columns, 4)
  expect(brushesOf(columns)).not.toEqual(['4f81bd', 'c0504d', '9bbb59'])
  const [slices] = seriesOf(plainChart(ChartType.pie).plotArea)
  expect([0, 1].map(index => hex(getPointFormat(slices!, index).brush?.getRGBAColor()))).toEqual(['4f81bd', 'c0504d'])
})

test('the shades of one colour are distributed again when series are added', () => {
  const chart = plainChart(ChartType.comboColumnLine, 'A: 1', 'B: 2', 'C: 3')
  chartFields.style.set(chart, 3)
  const colorOfSecond = () => hex(getPointFormat(seriesOf(chart.plotArea)[1]!, 0).brush?.getRGBAColor())
  // Must be read before the data changes, because the shade depends on the number of series at the
  // time of the call. The second of three is the unchanged accent, the second of five has 75 per
  // cent of its brightness.
  const before = colorOfSecond()
  setSeriesData(
    chart,
    ['A: 1', 'B: 2', 'C: 3', 'D: 4', 'E: 5'].map(text => seriesData(text)),
  )
  expect([before, colorOfSecond()]).toEqual(['4f81bd', '376092'])
})

test('the style of a point overrides that of its series, and all other points share one style', () => {
  const [series] = seriesOf(plainChart(ChartType.columnClustered).plotArea)
  const [red, blue] = [solidFillFromRgb(255, 0, 0), solidFillFromRgb(0, 0, 255)]
  seriesFields.spPr.set(series!, new CShapeProps({ fill: blue, ln: new CLineSpec({ w: 9525, fill: red }) }))
  seriesFields.dPt.set(series!, [new CDataPoint({ idx: 2, spPr: new CShapeProps({ fill: red }) })])
  const [first, second, third] = [0, 1, 2].map(index => getPointFormat(series!, index))
  // Points 0 and 1 have no entry in `dPt`, so they get the same object and not just equal ones.
  expect(first).toBe(second)
  // The third point only sets a fill. Its line still comes from the series, hence the same width.
  expect([first, third].map(format => [hex(format?.brush?.getRGBAColor()), format?.pen?.w])).toEqual([
    ['0000ff', 9525],
    ['ff0000', 9525],
  ])
})

test('lines have markers if their plot shows them, and points of hidden lines keep their colour', () => {
  const formatOf = (type: ChartType) => getPointFormat(seriesOf(plainChart(type).plotArea)[1]!, 0)
  expect(formatOf(ChartType.line)).toMatchObject({ brush: undefined, marker: undefined, pen: { w: 28_575 } })
  // The symbol follows from the index of the series: 1 % 6 picks the second symbol, a square.
  expect(formatOf(ChartType.lineMarkers).marker).toMatchObject({ symbol: MarkerSymbol.square, size: 5 })
  expect(formatOf(ChartType.scatterMarker).pen).toBeUndefined()
  // This chart keeps its design, whose line settings must not bring back the lines that the
  // scatter style leaves out.
  const [styled] = seriesOf(placed(chartOf(ChartType.scatterMarker), {}, new TestSheet()).plotArea)
  expect(getPointFormat(styled!, 0).pen).toBeUndefined()
  expect(formatOf(ChartType.stock)).toMatchObject({ brush: undefined, marker: undefined })

  const [points] = seriesOf(plainChart(ChartType.scatterLineMarker).plotArea)
  // Markers normally take the colour of the line. A line with `noFill` has none to give, so they
  // use the automatic colour and stay visible.
  seriesFields.spPr.set(points!, new CShapeProps({ ln: new CLineSpec({ fill: noFill() }) }))
  expect(hex(getPointFormat(points!, 0).marker?.brush?.getRGBAColor())).toBe('4f81bd')
})

test('slices that a pie gets with new cells have the same outline as the others', () => {
  const chart = chartOf(ChartType.pie, 'A: 1 2')
  const [series] = chart.plotArea!.plots[0]!.series
  // Replaces only the values, so the third slice has no entry in `dPt`. It borrows the line of the
  // first point, which requires the chart style that `plainChart` would remove.
  seriesFields.val.set(series!, new CDataSource({ cache: NumberCache.of([1, 2, 3]) }))
  const outlineOf = (index: number) => hex(getPointFormat(series!, index).pen?.fill?.getRGBAColor())
  expect([series!.props.dPt?.length, outlineOf(2)]).toEqual([2, outlineOf(1)])
})

test('a scatter plot without a style has lines, even if its series hide their markers', () => {
  const chart = plainChart(ChartType.scatterMarker, 'A: 1 2')
  const [plot] = chart.plotArea!.plots
  const [series] = plot!.series
  seriesFields.marker.set(series!, new CChartMarker({ symbol: MarkerSymbol.none }))
  const isSeen = () => getPointFormat(series!, 0).pen !== undefined
  expect(isSeen()).toBe(false)
  // A missing scatter style counts as lines with markers, so the line appears although the series
  // still hides its markers.
  plotFields.scatterStyle.set(plot!, undefined)
  expect([isSeen(), getPlotType(plot!)]).toEqual([true, ChartType.scatterLineMarker])
})
