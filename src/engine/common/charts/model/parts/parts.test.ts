/*
 * Checks that chart parts stay consistent when their records are changed, undone, copied or read
 * back. A table pairs record types with an object that holds such a record and with its setters,
 * and one parameterized test takes every field of each type through setting and clearing. The
 * remaining tests build small trees of parts by hand and look at parent links, the history form
 * and the flags that a change leaves on the drawing. The engine is reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../../word/text/registrations'
import { recordWith, undoneSteps } from '../../../../../../test/random-records'
import { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { MemoryStream } from '../../../base/memory-stream'
import { objectRegistry } from '../../../base/object-registry'
import type { RecordedField } from '../../../base/records/recorded-fields'
import type { Field, FieldRecord } from '../../../base/records/records'
import { resetEngine } from '../../../base/reset-engine'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { CDrawingTheme } from '../../../drawing/format/theme'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import { createShapeText } from '../../../drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../../drawing/shape-text/shape-text-body'
import { chartFields, CChartDrawing } from '../chart-drawing'
import { CChartSpaceProps } from '../chart-space'
import { axisFields, CAxisProps, CCategoryAxis } from './axes'
import { CChartModel, chartModelFields, CChartModelProps, CPivotFormat } from './chart-model'
import {
  CDataLabel,
  CDataLabelProps,
  CDataLabels,
  CDataLabelsProps,
  dataLabelFields,
  dataLabelsFields,
} from './data-labels'
import { CErrorBars, CErrorBarsProps, errorBarsFields } from './error-bars'
import * as extended from './extended-parts'
import { CChartLegend, CChartLegendProps, legendFields } from './legend'
import { CChartPlotArea, CChartPlotAreaProps, plotAreaFields } from './plot-area'
import { CBarChart, CPlotProps, plotFields } from './plots'
import { CBarSeries, CSeriesProps, seriesFields } from './series'
import { CLabelText } from './text-part'
import { CChartTitle, CChartTitleProps, titleFields } from './title'
import { CChartTrendline, CChartTrendlineProps, trendlineFields } from './trendline'

beforeEach(resetEngine)

/**
 * The holder is a factory, so each field starts with a fresh object. The target type `never` lets
 * setters for different classes share one table, but also rules out calling them directly.
 */
type Recorded = [
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
  holder: () => CChartDrawing | { props: FieldRecord },
  fields: { readonly [name: string]: RecordedField<never, unknown> },
]

/**
 * Plots, series and axes are each represented by one concrete class. The drawing is the only
 * holder without `props`; its record is in `chartSpace`.
 */
const recorded: readonly Recorded[] = [
  [CChartSpaceProps, () => new CChartDrawing(), chartFields],
  [CChartModelProps, () => new CChartModel(), chartModelFields],
  [CChartPlotAreaProps, () => new CChartPlotArea(), plotAreaFields],
  [CPlotProps, () => new CBarChart(), plotFields],
  [CSeriesProps, () => new CBarSeries(), seriesFields],
  [CAxisProps, () => new CCategoryAxis(), axisFields],
  [CChartTitleProps, () => new CChartTitle(), titleFields],
  [CChartLegendProps, () => new CChartLegend(), legendFields],
  [CDataLabelsProps, () => new CDataLabels(), dataLabelsFields],
  [CDataLabelProps, () => new CDataLabel(), dataLabelFields],
  [CChartTrendlineProps, () => new CChartTrendline(), trendlineFields],
  [CErrorBarsProps, () => new CErrorBars(), errorBarsFields],
  [extended.CExtendedPlotAreaProps, () => new extended.CExtendedPlotArea(), extended.extendedPlotAreaFields],
  [extended.CExtendedSeriesProps, () => new extended.CExtendedSeries(), extended.extendedSeriesFields],
  [extended.CExtendedDataLabelsProps, () => new extended.CExtendedDataLabels(), extended.extendedDataLabelsFields],
  [extended.CExtendedAxisProps, () => new extended.CExtendedAxis(), extended.extendedAxisFields],
]

/** Returns a value for each field that contains parts, because random bytes can't refer to objects. */
function partsByField(): ReadonlyMap<string, unknown> {
  // Keys are field names without their record type, so an entry serves every record that has a
  // field of that name. Values for list fields are wrapped in arrays.
  return new Map<string, unknown>([
    ['chart', new CChartModel()],
    ['themeOverride', new CDrawingTheme()],
    ['title', new CChartTitle()],
    ['legend', new CChartLegend()],
    ['plotArea', new CChartPlotArea()],
    ['charts', [new CBarChart()]],
    ['axId', [new CCategoryAxis()]],
    ['plotAreaRegion', new extended.CExtendedPlotArea()],
    ['ser', [new CBarSeries()]],
    ['series', [new extended.CExtendedSeries()]],
    ['dataLabels', new extended.CExtendedDataLabels()],
    ['dLbls', new CDataLabels()],
    ['dLbl', [new CDataLabel()]],
    ['trendlineLbl', new CDataLabel()],
    ['trendlines', [new CChartTrendline()]],
    ['errBars', [new CErrorBars()]],
  ])
}

test.each(recorded.map(row => [row[0].name, ...row] as const))(
  'every field of %s can be changed and restored by undo',
  (_, type, create, fields) => {
    // The loop runs over the fields of the type, not over the setters, so a newly added field is
    // tested without a change here.
    const parts = partsByField()
    for (const field of type.fields) {
      const holder = create()
      // Read through a function because a setter replaces the record instead of editing it; a
      // record fetched earlier would still show the old values.
      const read = (): FieldRecord => (holder instanceof CChartDrawing ? holder.chartSpace : holder.props)
      // `axId` has two meanings: a list of axis objects in the plot area, but a number in
      // `CExtendedAxisProps`, for example. Only the plot area gets the axis from the map.
      const isPart = parts.has(field.name) && !(field.name === 'axId' && type !== CChartPlotAreaProps)
      const record = recordWith(type, field, isPart ? parts : undefined)
      const setter = fields[field.name]
      // Without a setter nothing is changed, and the comparison below then fails, which reveals a
      // field that has none.
      const put = (value: unknown) => setter && Reflect.apply(setter.set, setter, [holder, value])
      const [set, cleared] = undoneSteps(read, [() => put(Reflect.get(record, field.name)), () => put(undefined)])
      expect(set?.isEqual(record)).toBe(true)
      // This also holds for fields declared with a default, such as `errDir`: clearing must leave
      // them unset.
      expect(field.get(cleared!)).toBeUndefined()
    }
  },
)

function richText(): CShapeTextBody {
  return new CShapeTextBody(new CShapeTextBodyProps({ content: createShapeText() }))
}

test('parts at any depth know what contains them, and so do copied parts', () => {
  const label = new CDataLabel(new CDataLabelProps({ tx: new CLabelText({ rich: richText() }) }))
  // `CPivotFormat` is a record and not a part, so it is searched but never becomes a parent. The
  // label therefore belongs directly to the model.
  const model = new CChartModel(new CChartModelProps({ pivotFmts: [new CPivotFormat({ dLbl: label })] }))
  const drawing = new CChartDrawing()
  chartFields.chart.set(drawing, model)
  expect([label.parent, label.richText?.shape, label.drawing]).toEqual([model, label, drawing])

  // The copied text must point to the copied label; if it still pointed to the original, the two
  // charts would be entangled.
  const copied = drawing.copy().chart?.props.pivotFmts?.[0]?.dLbl
  expect(copied).not.toBe(label)
  expect(copied?.richText).not.toBe(label.richText)
  expect(copied?.richText?.shape).toBe(copied)

  // `putProps` clears the parent of everything in the old record before it adopts the new content,
  // so the label no longer leads to the drawing.
  chartModelFields.pivotFmts.set(model, undefined)
  expect(label.drawing).toBeUndefined()
})

test('a plot is restored from its history form together with its series', () => {
  const series = new CBarSeries()
  const plot = new CBarChart(new CPlotProps({ ser: [series] }))
  const stream = new MemoryStream()
  plot.writeRecord(stream)
  const read = new CBarChart()
  // `readRecord` adopts what it has read, which moves the parent of the series from `plot` to
  // `read`.
  read.readRecord(new BinaryStreamReader(stream.getData()))
  expect([read.series, series.parent]).toEqual([[series], read])
  objectRegistry.drainReferencedObjects()
})

test('changing a colour needs no new layout, but other changes do', () => {
  const series = new CBarSeries()
  const plot = new CBarChart(new CPlotProps({ ser: [series] }))
  const plotArea = new CChartPlotArea(new CChartPlotAreaProps({ charts: [plot] }))
  const drawing = new CChartDrawing()
  // A series reaches the drawing by climbing through plot, plot area and model. If a link were
  // absent, `onChanged` would do nothing and the flags would stay 0.
  chartFields.chart.set(drawing, new CChartModel(new CChartModelProps({ plotArea })))
  const staleAfter = (change: () => void): number => {
    // Cleared first, so that the result reflects `change` alone.
    drawing.staleParts = 0
    change()
    return drawing.staleParts
  }
  // The exact comparison matters: an additional `Stale.Content` would mean an unnecessary layout.
  expect(staleAfter(() => seriesFields.spPr.set(series, new CShapeProps()))).toBe(Stale.Brush | Stale.Pen)
  // Only the `Content` bit is tested here, so other flags may accompany it.
  expect(staleAfter(() => seriesFields.smooth.set(series, true)) & Stale.Content).not.toBe(0)
})
