/*
 * Checks the operations that change the series of a chart in place: replacing data and cached
 * numbers, removing series, and setting error bars and marker fills. Each test builds its own
 * charts with `chartOf`, calls an operation, and then reads the result from the series props or as
 * short texts from `describeData`. The engine is reset before each test. The last tests cover the
 * neighbouring plot operations and the independence of a copied chart.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../../word/text/registrations'
import { c_oZylError } from '../../../base/constants/error-ids'
import { resetEngine } from '../../../base/reset-engine'
import { solidFillFromRgb } from '../../../drawing/format/fills'
import { TestPage } from '../../../drawing/objects/drawings.test-model'
import { drawingFields } from '../../../drawing/objects/drawing-props'
import { ErrorValueType } from '../chart-codes'
import { ChartType } from '../types/chart-type'
import { chartOf, describeData, seriesData } from '../charts.test-model'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../parts/data-labels'
import { plotFields } from '../parts/plots'
import { CDataSource, textSource } from '../parts/records'
import { seriesFields } from '../parts/series'
import { CLabelText } from '../parts/text-part'
import { findPlotForType, removePlot } from '../plot-operations'
import {
  addErrorBars,
  findSeries,
  removeSeries,
  setCachedValues,
  setMarkerFill,
  setSeriesData,
} from './series-operations'
import { NumberCache, TextCache } from './value-cache'

beforeEach(resetEngine)

const { ExtendedChartError, MaxDataSeriesError, No } = c_oZylError.ID

test('a chart accepts other data with fewer or more series', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1', 'B: 2', 'C: 3', 'D: 4')
  // Data is matched to series by position, so A and B take the new names and numbers, and the
  // surplus series C and D are removed.
  expect(setSeriesData(chart, [seriesData('E: 5'), seriesData('F: 6')])).toBe(No)
  expect(describeData(chart)).toEqual(['E: 5', 'F: 6'])
  setSeriesData(
    chart,
    ['G: 7', 'H: 8', 'I: 9'].map(text => seriesData(text)),
  )
  // Only two series were left, so the third one is added as a copy of the last and then receives
  // its own data.
  expect(describeData(chart)).toEqual(['G: 7', 'H: 8', 'I: 9'])
})

test('a new series never has the colour of another series', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1', 'B: 2', 'C: 3')
  removeSeries(findSeries(chart, 0)!)
  setSeriesData(
    chart,
    ['A: 1', 'B: 2', 'C: 3'].map(text => seriesData(text)),
  )
  // B and C remain with `idx` 1 and 2 and take the first two items. The added series would get 2,
  // its position, but that is in use, so the search starts again from 0 and finds 0 free.
  expect(chart.plotArea?.plots[0]?.series.map(({ props }) => props.idx)).toEqual([1, 2, 0])
})

test('a new series comes after all others, even if the first ones were removed', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1', 'B: 2', 'C: 3')
  for (const idx of [0, 1]) removeSeries(findSeries(chart, idx)!)
  setSeriesData(
    chart,
    ['C: 3', 'D: 4', 'E: 5'].map(text => seriesData(text)),
  )
  // C keeps order 2, although it is now the only series. D would get order 1 from its position
  // alone and come before C, so it gets one more than the highest order, 3, and E gets 4.
  expect(describeData(chart)).toEqual(['C: 3', 'D: 4', 'E: 5'])
  expect(findSeries(chart, 2)!.props.tx?.text).toBe('C')
})

test('a new series has the style of the last one, but not its texts and sizes', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2 3')
  const [first] = chart.plotArea!.plots[0]!.series
  addErrorBars(first!, ErrorValueType.cust)
  seriesFields.datalabelsRange.set(first!, new CDataSource({ f: 'Sheet1!$D$2:$D$4', cache: TextCache.of('x', 'y') }))
  seriesFields.bubbleSize.set(first!, new CDataSource({ f: 'Sheet1!$E$2:$E$4', cache: NumberCache.of([1, 2, 3]) }))
  // This label has a text of its own, which belongs to one point of the first series and would be
  // wrong in another series.
  const typed = new CDataLabel(new CDataLabelProps({ idx: 0, tx: new CLabelText({ strRef: textSource('typed') }) }))
  seriesFields.dLbls.set(first!, new CDataLabels(new CDataLabelsProps({ showVal: true, dLbl: [typed] })))
  setSeriesData(chart, [seriesData('A: 1 2 3'), seriesData('B: 4 5 6')])
  const { bubbleSize, dLbls, datalabelsRange, errBars } = findSeries(chart, 1)!.props
  // Custom error bars are filtered out, which leaves an empty list, while the general label
  // setting `showVal` is kept as part of the style.
  expect([bubbleSize, datalabelsRange, errBars, dLbls?.props.showVal]).toEqual([undefined, undefined, [], true])
  expect(dLbls?.findLabel(0)).toBeUndefined()
  // The new series starts as a copy, so clearing its fields must not take the error bars or the
  // typed label from the first series.
  expect([first!.props.errBars?.length, first!.props.dLbls?.props.dLbl]).toEqual([1, [typed]])
})

test('too many series are refused, and so is new data for extended charts', () => {
  // 256 is one above `mostSeries`, and `slice(1)` gives exactly the 255 that are still accepted.
  const many = Array.from({ length: 256 }, () => seriesData('A: 1'))
  expect(setSeriesData(chartOf(ChartType.line), many)).toBe(MaxDataSeriesError)
  expect(setSeriesData(chartOf(ChartType.line), many.slice(1))).toBe(No)
  // Even an empty list is refused here, because the check for an extended chart comes before the
  // data is looked at.
  expect(setSeriesData(chartOf(ChartType.funnel), [])).toBe(ExtendedChartError)
})

test('cached numbers are replaced up to the first invalid one, except in charts on a sheet', () => {
  const chart = chartOf(ChartType.line, 'A: 1 2 3 -')
  // 7 replaces the first number, then the text ends the loop, so 9 is not written and 3 stays in
  // third place.
  expect(setCachedValues(chart, [7, 'x', 9], 0)).toBe(true)
  expect(describeData(chart)).toEqual(['A: 7 2 3 -'])
  // The first number is already 7, so the new cache equals the old one and nothing is set.
  expect(setCachedValues(chart, [7], 0)).toBe(false)
  const sheet = new TestPage()
  sheet.drawingParentKind = 'sheet'
  drawingFields.parent.set(chart, sheet)
  // 1 differs from the cached 7, so only the check of the parent can make this return false.
  expect(setCachedValues(chart, [1], 0)).toBe(false)
})

test('custom error bars have a length of one at first', () => {
  const series = findSeries(chartOf(ChartType.line), 1)!
  addErrorBars(series)
  // The second call replaces the bars of the first, so the expected list has a single entry. Its
  // `plus` and `minus` share a source with one cached number.
  addErrorBars(series, ErrorValueType.cust)
  const { errBars = [] } = series.props
  expect(errBars.map(({ props }) => [props.plus?.numbers?.at(0), props.minus?.numbers?.at(0), props.val])).toEqual([
    [1, 1, 1],
  ])
})

test('the markers of a series or of one point can be filled', () => {
  const red = solidFillFromRgb(255, 0, 0)
  const lines = chartOf(ChartType.lineMarkers, 'A: 1 2')
  // Without a marker on the series there is nothing to fill for the series as a whole. A single
  // point can still start from a new marker, because the line style of the plot shows markers.
  seriesFields.marker.set(findSeries(lines, 0)!, undefined)
  expect(setMarkerFill(lines, red, { seriesIdx: 0 })).toBe(false)
  expect(setMarkerFill(lines, red, { seriesIdx: 0, pointIdx: 1 })).toBe(true)
  // The series has two values, at indexes 0 and 1, so index 2 has no point to change.
  expect(setMarkerFill(lines, red, { seriesIdx: 0, pointIdx: 2 })).toBe(false)
  expect(findSeries(lines, 0)?.props.dPt?.map(({ idx, marker }) => [idx, marker?.spPr?.fill])).toEqual([[1, red]])
  expect(setMarkerFill(chartOf(ChartType.line), red, { seriesIdx: 0, pointIdx: 1 })).toBe(false)
  expect(setMarkerFill(chartOf(ChartType.pie), red, { seriesIdx: 0 })).toBe(false)
})

test('removing a plot also removes the axes that no other plot uses', () => {
  const chart = chartOf(ChartType.comboColumnLineSecondary)
  const plotArea = chart.plotArea!
  removePlot(plotArea, 1)
  expect([plotArea.plots.length, plotArea.axes.length]).toEqual([1, 2])
  const shared = chartOf(ChartType.comboColumnLine).plotArea!
  removePlot(shared, 0)
  // The remaining line plot still uses the two axes that it shared with the columns, so both stay.
  expect([shared.plots[0]?.plotKind, shared.axes.length]).toEqual(['line', 2])
})

test('a new series is added to a plot if their chart types can be combined', () => {
  // Builds a fresh chart for each pair and tells whether one of its plots can take a series of the
  // new type.
  const found = (type: ChartType, newType: ChartType) =>
    findPlotForType(chartOf(type).plotArea!, newType, false) !== undefined
  expect(found(ChartType.columnClustered, ChartType.line)).toBe(true)
  expect(found(ChartType.barClustered, ChartType.line)).toBe(false)
  expect(found(ChartType.barClustered, ChartType.barClustered)).toBe(true)
  // Bars and lines are refused in both directions, whichever type the chart has first.
  expect(found(ChartType.line, ChartType.barClustered)).toBe(false)
  expect(found(ChartType.pie, ChartType.doughnut)).toBe(true)
  expect(found(ChartType.pie, ChartType.line)).toBe(false)
  expect(found(ChartType.stock, ChartType.line)).toBe(false)
})

test('changing the copy of a chart leaves the original unchanged', () => {
  const chart = chartOf(ChartType.line, 'A: 1')
  const copy = chart.copy()
  // Both the series and its plot are changed in the copy, so a props object shared at either level
  // would show up in the original.
  seriesFields.order.set(findSeries(copy, 0)!, 5)
  plotFields.varyColors.set(copy.plotArea!.plots[0]!, true)
  expect([findSeries(chart, 0)?.props.order, chart.plotArea?.plots[0]?.props.varyColors]).toEqual([0, false])
})
