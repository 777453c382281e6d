/*
 * Builds small charts in memory and checks how designs and styles reach their parts. The helpers
 * colorsOf and looksOf turn a chart into plain values, so a changed chart can be compared with
 * fixed colours or with a newly built one. Other tests call applyStyle or applyStyleEntry directly
 * to show what a reset replaces and what it keeps. The last ones check which designs a chart type
 * offers and how file codes select style entries.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import { changeChartType } from '../model/types/change-type'
import type { CChartDrawing } from '../model/chart-drawing'
import { ChartType } from '../model/types/chart-type'
import { seriesInOrder, seriesOf } from '../model/chart-walks'
import { chartOf } from '../model/charts.test-model'
import { getPointLabel } from '../model/labels/label-operations'
import { allowedPosition } from '../model/labels/label-positions'
import { resolveMainAxes } from '../model/main-axes'
import { dataLabelFields, dataLabelsFields } from '../model/parts/data-labels'
import { legendFields } from '../model/parts/legend'
import { CManualLayout } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { CLabelText } from '../model/parts/text-part'
import { applyStyle, applyStyleEntry } from './apply-style'
import { getPointFormat } from './point-format'
import { CChartStyleDef, CChartStyleEntry } from './style-definition'
import { applyDesign, designsOf, getStylePreset } from './style-presets'

// Every test starts from a reset engine, so charts and settings of an earlier test can't affect
// its colours.
beforeEach(resetEngine)

/** Returns the colours of all points, by series, such as "4f81bd c0504d". */
function colorsOf(chart: CChartDrawing): readonly string[] {
  return seriesOf(chart.plotArea).map(series =>
    Array.from({ length: series.values?.numbers?.count ?? 0 }, (_, index) => {
      // A point without a brush is represented by the fill of its pen. With neither of them, the
      // defaults give 000000.
      const { brush, pen } = getPointFormat(series, index)
      const { R = 0, G = 0, B = 0 } = (brush ?? pen?.fill)?.getRGBAColor() ?? {}
      // Padding keeps two digits per channel: 1, 2, 3 becomes 010203, not 123.
      return [R, G, B].map(channel => channel.toString(16).padStart(2, '0')).join('')
    }).join(' '),
  )
}

/**
 * The first three colours of the chart's list. One column series uses only the first, while a pie
 * with three points uses them in turn.
 */
const blue = '4f81bd'
const red = 'c0504d'
const green = '9bbb59'

test('after a change of its type, a chart has the colours of the new type, except for those that the user has chosen', () => {
  const chart = placed(chartOf(ChartType.columnClustered, 'A: 1 2 3'), {}, new TestSheet())
  // Changes the same chart each time, so the order of the calls matters: each one starts from the
  // type that the previous one left behind.
  const colorsAs = (type: ChartType): readonly string[] => {
    changeChartType(chart.plotArea!, type)
    chart.recalculate()
    return colorsOf(chart)
  }
  expect(colorsOf(chart)).toEqual([`${blue} ${blue} ${blue}`])
  expect(colorsAs(ChartType.pie)).toEqual([`${blue} ${red} ${green}`])
  expect(colorsAs(ChartType.line)).toEqual([`${blue} ${blue} ${blue}`])
  const [series] = seriesOf(chart.plotArea)
  // From here on the series has a fill that doesn't come from the style, and the last type change
  // must not turn it back to blue.
  seriesFields.spPr.set(series!, new CShapeProps({ fill: solidFillFromRgb(1, 2, 3) }))
  expect(colorsAs(ChartType.columnClustered)).toEqual(['010203 010203 010203'])
})

test('after a change of its type, a chart looks like a new one with the same design', () => {
  const { columnClustered, columnClustered3D, line, pie, radarFilled, scatter, stock } = ChartType
  const { columnStacked, comboColumnLineSecondary } = ChartType
  // Each type is also changed to itself. That makes 9 × 9 pairs less the skipped one, so 80
  // comparisons for each design.
  const types = [
    columnClustered,
    columnClustered3D,
    columnStacked,
    line,
    pie,
    radarFilled,
    scatter,
    stock,
    comboColumnLineSecondary,
  ]
  const sheet = new TestSheet()
  // `design` is a position in the list of the type, not an id, because each type has its own ids:
  // position 0 is 201 for stacked columns but 251 for doughnuts.
  const chartIn = (type: ChartType, design: number): CChartDrawing => {
    const chart = placed(chartOf(type, 'A: 1 2', 'B: 2 3', 'C: 3 4', 'D: 4 5'), {}, sheet)
    applyDesign(chart, type, designsOf(type)[design])
    return chart
  }
  /** Returns the fills and lines of points and walls, and how values are shown: by labels or axes. */
  const looksOf = (chart: CChartDrawing): unknown => {
    // Formats are read only after a recalculation, because the type or the design has just
    // changed.
    chart.recalculate()
    // Indices 0 and 1 cover both values that chartIn gives to each series.
    const formats = seriesInOrder(chart.plotArea).flatMap(series => [0, 1].map(index => getPointFormat(series, index)))
    const painted = [...formats, ...formats.map(({ marker }) => marker), ...Object.values(chart.chart!.walls)]
    const { axes, plots } = chart.plotArea!
    // Brushes and pens are turned into plain objects, so that charts are compared by content.
    // Positions count as well: series, plots and axes must come in the same order in both charts.
    return [
      painted.map(look => [look?.brush?.toObject(), look?.pen?.toObject()]),
      plots.map(plot => plot.props.dLbls && allowedPosition(plot, plot.props.dLbls.props.dLblPos)),
      axes.map(({ props }) => [props.axPos, props.delete, props.majorGridlines !== undefined]),
    ]
  }
  for (const design of [0, 1, 4]) {
    for (const type of types) {
      // The reference is a chart that had this type from the start. It is calculated once and
      // compared with the results from all earlier types.
      const expected = looksOf(chartIn(type, design))
      for (const before of types) {
        // 3-D charts can't be combined with others.
        if (before === columnClustered3D && type === comboColumnLineSecondary) continue
        // Each pair needs a new chart, otherwise traces of earlier type changes would add up and
        // hide which pair fails.
        const chart = chartIn(before, design)
        changeChartType(chart.plotArea!, type)
        expect(looksOf(chart), `${before} → ${type}`).toEqual(expected)
      }
    }
  }
})

test('resetting the style removes the labels of points, and creates them again if colours vary by point', () => {
  const chart = chartOf(ChartType.pie, 'A: 1 2 3')
  const [series] = seriesOf(chart.plotArea)
  // A function instead of a value, because applying the style replaces the list of labels.
  const indicesOfLabels = () => series!.props.dLbls?.props.dLbl?.map(({ props }) => props.idx)
  // Asking for the label of point 1 also creates it, and with it the labels of the series that the
  // next line relies on.
  getPointLabel(series!, 1)
  dataLabelsFields.showVal.set(series!.props.dLbls!, true)
  expect(indicesOfLabels()).toEqual([1])
  // Without a reset, labels that already contain a point label are left alone.
  applyStyle(chart.chart!, { reset: false })
  expect(indicesOfLabels()).toEqual([1])
  applyStyle(chart.chart!, { reset: true })
  // The label of point 1 was neither typed nor moved, so it is dropped. The points of a pie differ
  // in colour, so all three then get a label.
  expect(indicesOfLabels()).toEqual([0, 1, 2])
  changeChartType(chart.plotArea!, ChartType.columnClustered)
  applyStyle(chart.chart!, { reset: true })
  // Points of a single column series share one colour, so the list is removed and not filled
  // again.
  expect(seriesOf(chart.plotArea)[0]?.props.dLbls?.props.dLbl).toBeUndefined()
})

test('labels that were typed or moved stay when another design is chosen, and only get its style', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2 3')
  const [series] = seriesOf(chart.plotArea)
  // Three kinds of labels: point 0 has a typed text, point 1 a place of its own, and point 2
  // nothing worth keeping.
  const typed = getPointLabel(series!, 0)
  typed.setText(new CLabelText({ rich: new CShapeTextBody() }))
  const moved = getPointLabel(series!, 1)
  dataLabelFields.layout.set(moved, new CManualLayout({ x: 0.1 }))
  getPointLabel(series!, 2)
  // This fill belongs to the look of the label, not to its content, so choosing a design must
  // remove it.
  dataLabelFields.spPr.set(typed, new CShapeProps({ fill: solidFillFromRgb(1, 2, 3) }))
  // Running through all designs on one chart also shows that typed and moved labels survive
  // repeated changes.
  for (const design of designsOf(ChartType.columnClustered)) {
    applyDesign(chart, ChartType.columnClustered, design)
    expect(series!.props.dLbls?.props.dLbl).toEqual([typed, moved])
  }
  expect([typed.props.spPr?.fill, typed.richText, moved.props.layout?.x]).toEqual([undefined, expect.anything(), 0.1])
})

test('a fill that the user has set is kept unless it is reset, and text has the font of the style entry', () => {
  const chart = chartOf(ChartType.columnClustered)
  const userProps = new CShapeProps({ fill: solidFillFromRgb(1, 2, 3) })
  const { legend } = chart.chart!.props
  legendFields.spPr.set(legend!, userProps)
  // Without text formatting of its own, the legend can only get the font size 10 from the entry.
  legendFields.txPr.set(legend!, undefined)
  const entry = chart.chartSpace.chartStyle!.chartArea
  // The colour list can be empty because the chart area doesn't use the colour of a series or
  // point.
  applyStyleEntry(legend!, entry, { colors: [], index: 0 }, { reset: false })
  expect(legend!.props.spPr?.fill?.isEqual(userProps.fill!)).toBe(true)
  expect(legend!.props.txPr?.ParaPr?.DefaultRunPr?.FontSize).toBe(10)
  applyStyleEntry(legend!, entry, { colors: [], index: 0 }, { reset: true })
  expect(legend!.props.spPr?.fill?.isEqual(userProps.fill!)).toBe(false)
})

test('every type except region maps has five designs, and the second one of stacked columns shows labels instead of an axis', () => {
  for (const type of Object.values(ChartType)) {
    // An unknown type has no designs either.
    if (type === ChartType.unknown || type === ChartType.regionMap) expect(designsOf(type)).toEqual([])
    else expect(designsOf(type)).toHaveLength(5)
  }
  expect(
    [ChartType.columnStacked, ChartType.doughnut, ChartType.comboAreaColumn].map(type => designsOf(type)[0]),
  ).toEqual([201, 251, 322])
  const chart = chartOf(ChartType.columnStacked)
  applyDesign(chart, ChartType.columnStacked, 202)
  const { plot, valueAxis } = resolveMainAxes(chart.plotArea!)
  const { delete: isHidden, majorGridlines } = valueAxis!.props
  // Value labels replace the axis: it is hidden and its gridlines are gone, while the overlap of
  // 100 keeps the columns stacked.
  expect([plot?.props.dLbls?.props.showVal, plot?.props.overlap, isHidden, majorGridlines]).toEqual([
    true,
    100,
    true,
    undefined,
  ])
})

test("a style that isn't offered for a chart type has no preset", () => {
  // 201 is a valid id, but of stacked columns. An id only counts together with a type that offers
  // it.
  expect(getStylePreset(ChartType.line, 201)).toBeUndefined()
  expect(getStylePreset(ChartType.line, 5)).toBeUndefined()
  expect(getStylePreset(ChartType.unknown, 201)).toBeUndefined()
  expect(getStylePreset(ChartType.pie3D, 251)?.view3D?.rotX).toBe(30)
})

test('entries of a style can be set by their code in files', () => {
  const style = new CChartStyleDef()
  // Each entry carries its own code as line width scale, which shows later which entry landed in
  // which field.
  const entries = [1, 9, 30, 31, 0].map(code => ({ code, entry: new CChartStyleEntry({ lineWidthScale: code }) }))
  for (const { code, entry } of entries) style.setEntryByType(code, entry)
  const { axisTitle, dataPointMarker, wall } = style
  expect([axisTitle, dataPointMarker, wall].map(entry => entry?.lineWidthScale)).toEqual([1, 9, 30])
  // Codes 31 and 0 belong to no entry and must be ignored, so only three of the five calls leave
  // something behind.
  expect(CChartStyleDef.fields.filter(({ get }) => get(style) !== undefined)).toHaveLength(3)
})
