/*
 * Tests what survives when a chart changes its type: data, axes with their titles and limits,
 * colours, markers and labels. Charts are built from short texts such as "A: 1 2", changed through
 * `become`, and then inspected either in their props or through `getPointFormat`, which tells how
 * a point is drawn. Several tests lead one chart through a chain of types, so each step starts
 * from the result of the one before and the order of the types matters. Plots and axes are looked
 * up again after a change, since it may replace them.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import '../../../../word/text/registrations'
import { c_oZylError } from '../../../base/constants/error-ids'
import { resetEngine } from '../../../base/reset-engine'
import { type CFillSpec, noFill, solidFillFromRgb } from '../../../drawing/format/fills'
import { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { changeChartType } from './change-type'
import { AxisOrientation, BuiltInUnit, LabelPosition, MarkerSymbol } from '../chart-codes'
import { chartFields, type CChartDrawing } from '../chart-drawing'
import { ChartType } from './chart-type'
import { axisTitlesOf } from '../chart-walks'
import { chartOf, describeData } from '../charts.test-model'
import { axesOf, resolveMainAxes } from '../main-axes'
import { axisFields, CDisplayUnits } from '../parts/axes'
import { CDataLabels, CDataLabelsProps } from '../parts/data-labels'
import { plotFields } from '../parts/plots'
import { CAxisScaling, CChartMarker, CChartNumberFormat, CDataPoint } from '../parts/records'
import { seriesFields } from '../parts/series'
import { CChartTitle } from '../parts/title'
import { getPointFormat } from '../../styles/point-format'
import { getChartType } from './plot-type'
import { seriesDataOf } from '../data/series-data'

beforeEach(resetEngine)

const { No, StockChartError } = c_oZylError.ID
/**
 * Left out as source and as target of the matrix below.
 */
const fromFilesOnly: readonly ChartType[] = [ChartType.unknown, ChartType.bubble, ChartType.ofPie, ChartType.regionMap]
const types = Object.entries(ChartType).filter(([, type]) => !fromFilesOnly.includes(type))
/**
 * Four series, because the matrix includes stock charts and expects each change to succeed. The
 * default chart is refused as a stock chart in a later test.
 */
const four = ['A: 1 2 3', 'B: 4 5 6', 'C: -1 - 2', 'D: 0 1 0']

const become = (chart: CChartDrawing, type: ChartType) => changeChartType(chart.plotArea!, type)
/**
 * Plain objects make `toEqual` compare the contents of the categories rather than the records.
 */
const dataOf = (chart: CChartDrawing) => [
  describeData(chart),
  seriesDataOf(chart).map(({ categories }) => categories?.toObject()),
]
const plotOfChart = (chart: CChartDrawing) => chart.plotArea!.plots[0]!

describe('changing the chart type and back', () => {
  test.each(types)('keeps names, categories and values: %s', (_, from) => {
    for (const [, to] of types) {
      // A new chart for each pair keeps the result of one pair from affecting the next.
      const chart = chartOf(from, ...four)
      const data = dataOf(chart)
      expect(become(chart, to)).toBe(No)
      expect(dataOf(chart)).toEqual(data)
      become(chart, from)
      expect(dataOf(chart)).toEqual(data)
      // Each axis id of a plot must lead to an existing axis. A plot without ids must have no
      // axes.
      for (const plot of chart.plotArea!.plots) expect(axesOf(plot)).toHaveLength(plot.props.axId?.length ?? 0)
    }
  })
})

test('the type changes unless the series or the chart do not allow it', () => {
  const chart = chartOf(ChartType.columnClustered)
  expect(become(chart, ChartType.stock)).toBe(StockChartError)
  // The chart isn't rebuilt between these types, so each change starts from the previous type.
  for (const type of [ChartType.lineMarkers, ChartType.pie3D, ChartType.columnStandard3D, ChartType.treemap]) {
    become(chart, type)
    expect(getChartType(chart.plotArea)).toBe(type)
  }
  become(chart, ChartType.columnClustered3D)
  become(chart, ChartType.comboColumnLine)
  // The combined type is refused for this chart, which keeps its 3D columns.
  expect(getChartType(chart.plotArea)).toBe(ChartType.columnClustered3D)
})

test('a combined chart divides its series between two plots and can have a second pair of axes', () => {
  const chart = chartOf(ChartType.line, 'A: 1', 'B: 2', 'C: 3', 'D: 4', 'E: 5')
  become(chart, ChartType.comboColumnLineSecondary)
  const { plots, axes } = chart.plotArea!
  // With an odd number the columns get the extra series: five are divided into three and two.
  expect(plots.map(({ plotKind, series }) => [plotKind, series.length])).toEqual([
    ['bar', 3],
    ['line', 2],
  ])
  // All four axes exist, although the third is marked as deleted. The second pair differs from the
  // first in `crosses`.
  expect(axes.map(({ props }) => [props.axPos, props.delete, props.crosses])).toEqual([
    [0, false, 0],
    [1, false, 0],
    [0, true, 1],
    [2, false, 1],
  ])
})

test('columns overlap completely when they are stacked, and no longer when they are clustered again', () => {
  const chart = chartOf(ChartType.columnClustered)
  const plot = plotOfChart(chart)
  const overlapAs = (type: ChartType) => {
    become(chart, type)
    // The first value tells whether the plot is still the same object, so changing the grouping
    // must not replace it.
    return [plotOfChart(chart) === plot, plot.props.overlap]
  }
  expect(overlapAs(ChartType.columnStacked)).toEqual([true, 100])
  // The overlap has to be unset again, not merely set to another number.
  expect(overlapAs(ChartType.columnClustered)).toEqual([true, undefined])
})

test('limits and units of the value axis become automatic if they no longer fit the sums', () => {
  const scaling = new CAxisScaling({ min: 0, max: 6, orientation: AxisOrientation.maxMin })
  const numFmt = new CChartNumberFormat({ formatCode: '#,##0', sourceLinked: false })
  const dispUnits = new CDisplayUnits({ builtInUnit: BuiltInUnit.thousands })
  const unchanged = { max: 6, isReversed: true, sourceLinked: false, builtInUnit: BuiltInUnit.thousands, crossesAt: 5 }
  // Stacking changes the sums but not their unit: the points 1 + 3 and 2 + 4 reach 4 and 6, where
  // single values reach 4 at most. So only the limit goes.
  const unlimited = { ...unchanged, max: undefined }
  // Changing to or from percentages gives the axis another unit, so the number format, the display
  // unit and the crossing value lose their meaning too. The reversed direction stays.
  const automatic = { ...unlimited, sourceLinked: true, builtInUnit: undefined, crossesAt: undefined }
  // Other kinds of plots get new axes, which cross at the usual place.
  const moved = { ...unchanged, crossesAt: undefined }
  // The last three rows don't change how values are summed, so the limit of 6 remains.
  for (const [from, to, expected] of [
    ['columnClustered', 'columnStacked', unlimited],
    ['columnStacked', 'columnPercent', automatic],
    ['linePercent', 'line', automatic],
    ['columnStacked', 'areaStacked', moved],
    ['columnClustered', 'lineMarkers', moved],
    ['columnClustered', 'columnClustered3D', unchanged],
  ] as const) {
    const chart = chartOf(ChartType[from], 'A: 1 2', 'B: 3 4')
    const before = resolveMainAxes(chart.plotArea!)
    // The props are read-only, so a changed copy takes their place, with all three fields in one
    // step.
    before.valueAxis!.putProps(Object.assign(before.valueAxis!.props.copy(), { scaling, numFmt, dispUnits }).share())
    // The category axis stores where it crosses the value axis, so 5 is a position on the scale of
    // the values.
    axisFields.crossesAt.set(before.categoryAxis!, 5)
    become(chart, ChartType[to])
    const { categoryAxis, valueAxis } = resolveMainAxes(chart.plotArea!)
    const { max, orientation } = valueAxis!.props.scaling!
    const { sourceLinked } = valueAxis!.props.numFmt!
    const { builtInUnit } = valueAxis!.props.dispUnits ?? {}
    const { crossesAt } = categoryAxis!.props
    const isReversed = orientation === AxisOrientation.maxMin
    // Both type names are part of the comparison so that a failure tells which row it belongs to.
    expect([from, to, { max, isReversed, sourceLinked, builtInUnit, crossesAt }]).toEqual([from, to, expected])
  }
})

test('fill colours become line colours and back, and hidden lines become visible', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1', 'B: 2')
  chartFields.chartStyle.set(chart, undefined)
  const red = solidFillFromRgb(255, 0, 0)
  // Gives the types of the fill and of the line's fill for each series, not their colours.
  const looks = () => plotOfChart(chart).series.map(({ props }) => [props.spPr?.fill?.type, props.spPr?.ln?.fill?.type])
  const [first, second] = plotOfChart(chart).series
  seriesFields.spPr.set(first!, new CShapeProps({ fill: red, ln: new CLineSpec({ fill: noFill() }) }))
  seriesFields.spPr.set(second!, new CShapeProps({ ln: new CLineSpec({ fill: noFill() }) }))
  become(chart, ChartType.line)
  // The first series keeps its fill beside the new red line. The hidden line of the second would
  // make it invisible in a line chart, so it becomes automatic.
  expect(looks()).toEqual([
    [red.type, red.type],
    [undefined, undefined],
  ])
  become(chart, ChartType.columnClustered)
  // The red of the line must not remain as an outline around the columns.
  expect(looks()).toEqual([
    [red.type, undefined],
    [undefined, undefined],
  ])
})

describe('a colour that the user has chosen', () => {
  const red = solidFillFromRgb(255, 0, 0)
  const redFill = new CShapeProps({ fill: red })
  const redLine = new CShapeProps({ ln: new CLineSpec({ fill: red }) })

  /** Returns which parts of a point in the first series are red. */
  function redParts(chart: CChartDrawing, point = 0): string {
    const { brush, pen, marker } = getPointFormat(plotOfChart(chart).series[0]!, point)
    const parts = { fill: brush, line: pen?.fill, marker: marker?.brush, outline: marker?.pen?.fill }
    // A missing brush, pen or marker gives undefined here and counts as not red.
    const isRed = (fill: Readonly<CFillSpec> | undefined) => fill?.getRGBAColor().R === 255
    // The names come in the order of the keys in `parts`, and the expected texts have to follow
    // it.
    return Object.entries(parts)
      .flatMap(([name, fill]) => (isRed(fill) ? name : []))
      .join(' ')
  }

  test.each([
    ['columnClustered', 'lineMarkers', redFill, 'line marker outline'],
    ['columnClustered', 'scatter', redFill, 'marker outline'],
    ['barStacked', 'line', redFill, 'line'],
    ['line', 'lineMarkers', redLine, 'line marker outline'],
    ['line', 'scatter', redLine, 'marker outline'],
    ['scatterLine', 'area', redLine, 'fill'],
  ] as const)('moves between fill, line and markers: %s to %s', (from, to, look, expected) => {
    const chart = chartOf(ChartType[from], 'A: 1 2', 'B: 3 4')
    seriesFields.spPr.set(plotOfChart(chart).series[0]!, look)
    const before = redParts(chart)
    become(chart, ChartType[to])
    expect(redParts(chart)).toBe(expected)
    become(chart, ChartType[from])
    // Compared with the parts measured at the start, so the way back must restore the look
    // exactly, without additional red parts.
    expect(redParts(chart)).toBe(before)
  })

  test('moves from the markers to the columns, for a series or a single point', () => {
    const marker = new CChartMarker({ spPr: redFill })
    // First a marker for the whole series, then one for point 0 only.
    for (const look of [{ marker }, { dPt: [new CDataPoint({ idx: 0, marker })] }]) {
      const chart = chartOf(ChartType.lineMarkers, 'A: 1 2')
      const [series] = plotOfChart(chart).series
      // `look` is spread last so that its marker replaces the undefined one. Clearing `spPr`
      // leaves the marker as the only source of red.
      series!.putProps(Object.assign(series!.props.copy(), { spPr: undefined, marker: undefined, ...look }).share())
      become(chart, ChartType.columnClustered)
      // Point 1 is red only if the whole series had the marker.
      expect([redParts(chart, 0), redParts(chart, 1)]).toEqual(['fill', 'marker' in look ? 'fill' : ''])
    }
  })

  test('stays in a pie only for single points, because each slice has its own colour', () => {
    const chart = chartOf(ChartType.columnClustered, 'A: 1 2 3')
    const [series] = plotOfChart(chart).series
    seriesFields.spPr.set(series!, redFill)
    // Point 1 has the same red as its series, but as a choice of its own, so it is the one that
    // stays red in the pie.
    seriesFields.dPt.set(series!, [new CDataPoint({ idx: 1, spPr: redFill })])
    for (const type of [ChartType.pie, ChartType.doughnut]) {
      become(chart, type)
      expect([0, 1, 2].map(point => redParts(chart, point))).toEqual(['', 'fill', ''])
    }
  })
})

test('markers disappear from lines without markers, even if the file names their symbol', () => {
  const chart = chartOf(ChartType.lineMarkers, 'A: 1 2')
  const [series] = plotOfChart(chart).series
  seriesFields.marker.set(series!, new CChartMarker({ symbol: MarkerSymbol.circle }))
  // Changes the type as well as reading the marker, so the list below is a chain: the marker goes,
  // comes back and goes again.
  const hasMarker = (type: ChartType) => {
    become(chart, type)
    return getPointFormat(plotOfChart(chart).series[0]!, 0).marker !== undefined
  }
  expect([ChartType.line, ChartType.lineMarkers, ChartType.scatterLine].map(hasMarker)).toEqual([false, true, false])
})

test('a point with its own colour has a line or marker only where its series has one', () => {
  const red = new CShapeProps({ fill: solidFillFromRgb(255, 0, 0) })
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2', 'B: 3 4')
  const [series] = plotOfChart(chart).series
  seriesFields.spPr.set(series!, red)
  seriesFields.dPt.set(series!, [new CDataPoint({ idx: 1, spPr: red })])
  const { columnClustered, line, lineMarkers, scatter } = ChartType
  // Lines with and without markers occur twice, the second time after a return to columns, to show
  // that nothing is left over from earlier types.
  for (const [type, expected] of [
    [scatter, 'marker'],
    [line, 'line'],
    [lineMarkers, 'line marker'],
    [columnClustered, 'fill'],
    [line, 'line'],
    [lineMarkers, 'line marker'],
  ] as const) {
    become(chart, type)
    // A plain point of the red series, the point with its own colour, and a point of the series
    // that wasn't touched must all show the same parts.
    for (const [seriesIndex, point] of [
      [0, 0],
      [0, 1],
      [1, 1],
    ] as const) {
      const { brush, pen, marker } = getPointFormat(plotOfChart(chart).series[seriesIndex]!, point)
      // A pen without fill exists but draws nothing, so it counts as no line.
      const isSeen = { fill: brush, line: pen?.fill?.type === noFill().type ? undefined : pen, marker }
      const parts = Object.entries(isSeen).flatMap(([name, part]) => (part ? name : []))
      expect([type, seriesIndex, point, parts.join(' ')]).toEqual([type, seriesIndex, point, expected])
    }
  }
})

test('axes keep their titles when a chart changes between ordinary and extended types', () => {
  const chart = chartOf(ChartType.columnClustered)
  const { categoryAxis, valueAxis } = resolveMainAxes(chart.plotArea!)
  const titles = [new CChartTitle(), new CChartTitle()]
  axisFields.title.set(categoryAxis!, titles[0])
  axisFields.title.set(valueAxis!, titles[1])
  // The chain enters and leaves the extended types more than once, so titles have to move in both
  // directions.
  for (const type of [ChartType.waterfall, ChartType.histogram, ChartType.line, ChartType.pareto, ChartType.scatter]) {
    become(chart, type)
    expect([type, axisTitlesOf(chart.plotArea)]).toEqual([type, titles])
    // Equal copies would pass the comparison above. This checks that the original title objects
    // still belong to the chart.
    expect(titles.map(title => title.drawing)).toEqual([chart, chart])
  }
})

test('axes keep their titles, and labels move to a position that the new type allows', () => {
  const chart = chartOf(ChartType.columnClustered)
  const { valueAxis } = resolveMainAxes(chart.plotArea!)
  axisFields.title.set(valueAxis!, new CChartTitle())
  // Gridlines are removed so that the test also notices if the change brings them back.
  axisFields.majorGridlines.set(valueAxis!, undefined)
  const labels = new CDataLabels(new CDataLabelsProps({ dLblPos: LabelPosition.outEnd }))
  plotFields.dLbls.set(plotOfChart(chart), labels)
  become(chart, ChartType.barStacked)
  const axis = resolveMainAxes(chart.plotArea!).valueAxis
  // In a bar chart the value axis is horizontal, so the title and the missing gridlines must
  // follow the axis's role, not its place.
  expect([axis?.isHorizontal, axis?.props.title?.drawing, axis?.props.majorGridlines]).toEqual([true, chart, undefined])
  // Stacked bars have no room for labels beyond their ends, so `outEnd` becomes the centre.
  expect(plotOfChart(chart).props.dLbls?.props.dLblPos).toBe(LabelPosition.ctr)
})
