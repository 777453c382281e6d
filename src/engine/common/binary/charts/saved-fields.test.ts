/*
 * Checks that no field of a chart record gets lost when a chart is saved and opened again. Records
 * that are converted on the way are really written to a stream: a random value is put into one
 * field at a time, and the field has to be there after reading in at least one of the places where
 * files can hold the record. For all other record classes of the model it is enough to compare
 * their fields with the number tables in `fileTables`. What is missing there has to match
 * `leftOut` exactly.
 */
import { expect, test } from 'vitest'
import { recordWith } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { ChartExternalDataLink } from '../../base/external-data-link'
import { fileTables } from '../../base/records/form'
import type { Field, FieldRecord, Kind } from '../../base/records/records'
import { CChartSpaceProps } from '../../charts/model/chart-space'
import { chartOf } from '../../charts/model/charts.test-model'
import { CChartSeriesData } from '../../charts/model/data/series-data'
import { TextCache } from '../../charts/model/data/value-cache'
import { CAxisProps, CValueAxis } from '../../charts/model/parts/axes'
import { CChartModel, CChartModelProps } from '../../charts/model/parts/chart-model'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../../charts/model/parts/data-labels'
import { CErrorBars } from '../../charts/model/parts/error-bars'
import {
  CBinning,
  CCategoryScaling,
  CDataDimension,
  CExtendedAxis,
  CExtendedAxisProps,
  CExtendedData,
  CExtendedDataBlock,
  CExtendedPlotArea,
  CExtendedPlotAreaProps,
  CExtendedSeries,
  CExtendedSeriesProps,
  CSeriesLayoutProps,
  CValueScaling,
} from '../../charts/model/parts/extended-parts'
import { CChartPlotArea, CChartPlotAreaProps } from '../../charts/model/parts/plot-area'
import { CPlotProps, createPlot, plotRows, type ChartPlot, type PlotKind } from '../../charts/model/parts/plots'
import { CChartTextProps, CDataSource } from '../../charts/model/parts/records'
import { createSeries, CSeriesProps, seriesRows, type SeriesKind } from '../../charts/model/parts/series'
import { CChartTitle } from '../../charts/model/parts/title'
import { CChartTrendline } from '../../charts/model/parts/trendline'
import { ChartType } from '../../charts/model/types/chart-type'
import { CDrawingTheme } from '../../drawing/format/theme'
import { storedAxes } from './axis-records'
import { textProps } from './chart-kinds'
import { readChartSpace, writeChartSpace } from './chart-payload'
import { isExtended } from './chart-space'
import { extendedData } from './extended-data'
import { extendedChart } from './extended-records'
import { dataLabel, dataLabels } from './label-records'
import { storedPlotArea } from './plot-area'
import { recordOfPlot, storedPlots } from './plot-records'

interface RecordClass<Record extends FieldRecord = FieldRecord> {
  new (): Record
  readonly fields: readonly Field[]
}

/** Returns what a file of the given kind contains after `value` was saved there. */
function reopened<Value>(kind: Kind<Value> | undefined, value: Value): Value | undefined {
  // Without a form nothing is written and the result is `undefined`, which `saved` counts as a
  // loss. A kind that was forgotten in a map of forms therefore fails the test instead of being
  // skipped.
  const stream = new MemoryStream()
  kind?.write(stream, value)
  return kind?.read(new BinaryStreamReader(stream.getData()))
}

function reopenedPlot(kind: PlotKind, props: CPlotProps): ChartPlot | undefined {
  const plot = createPlot(kind, props)
  // No chart is given, so surface plots are tested under `Surface`. `Contour` is built with the
  // same arguments and needs no run of its own.
  return reopened(storedPlots.get(recordOfPlot(plot, undefined)), plot)
}

function reopenedSpace(type: ChartType, props: CChartSpaceProps): CChartSpaceProps | undefined {
  const chart = chartOf(type)
  // The writer takes a whole chart, so the tested props are merged into the space of a complete
  // one. `type` decides through `isExtended` which of the two formats is written and read.
  chart.putSpace(chart.chartSpace.copy().merge(props))
  return readChartSpace(writeChartSpace(chart), isExtended(chart))?.chartSpace
}

/**
 * Extended plot areas are saved as part of their chart, so the area is wrapped in a chart model
 * and taken out again after reading.
 */
const reopenedExtendedArea = (plotArea: CChartPlotArea): CChartPlotArea | undefined =>
  reopened(extendedChart, new CChartModel(new CChartModelProps({ plotArea })))?.props.plotArea

function reopenedAxis(props: ConstructorParameters<typeof CExtendedAxisProps>[0]) {
  const axis = new CExtendedAxis(new CExtendedAxisProps(props))
  const plotArea = new CChartPlotArea(new CChartPlotAreaProps({ axId: [axis] }))
  return reopenedExtendedArea(plotArea)?.extendedAxes[0]?.props
}

/**
 * Binning lies deep inside an extended chart: in the layout of a series, in the region of the plot
 * area. All these levels have to be built around it, and a loss at any of them gives `undefined`.
 */
function reopenedBinning(binning: CBinning): CBinning | undefined {
  const series = new CExtendedSeries(new CExtendedSeriesProps({ layoutPr: new CSeriesLayoutProps({ binning }) }))
  const plotAreaRegion = new CExtendedPlotArea(new CExtendedPlotAreaProps({ series: [series] }))
  const plotArea = reopenedExtendedArea(new CChartPlotArea(new CChartPlotAreaProps({ plotAreaRegion })))
  return plotArea?.props.plotAreaRegion?.series[0]?.props.layoutPr?.binning
}

function reopenedDimension(strDim: CDataDimension): CDataDimension | undefined {
  // The names of levels are saved with their texts.
  strDim.source ??= new CDataSource({ cache: TextCache.of('a') })
  const data = new CExtendedData({ data: [new CExtendedDataBlock({ strDim })] })
  return reopened(extendedData, data)?.data?.[0]?.strDim
}

/** Values for fields that random bytes can't contain, because they refer to other objects. */
const givenValues = new Map<string, unknown>([
  ['chart', chartOf(ChartType.pie).chart],
  ['charts', [createPlot('bar')]],
  ['dLbl', [new CDataLabel(new CDataLabelProps({ idx: 1 }))]],
  ['dLbls', new CDataLabels()],
  ['errBars', [new CErrorBars()]],
  ['externalReference', new ChartExternalDataLink({ path: 'a.xlsx' })],
  ['plotAreaRegion', new CExtendedPlotArea()],
  ['ser', [createSeries('bar')]],
  ['source', new CDataSource({ f: 'A1', cache: TextCache.of('a') })],
  ['themeOverride', new CDrawingTheme()],
  ['title', new CChartTitle()],
  ['trendlines', [new CChartTrendline()]],
])

interface Place {
  /** Kind of plot or series. */
  readonly kind?: string
  /** Fields that the record can have there. By default, all of them. */
  readonly names?: readonly string[]
  /**
   * Replaces `givenValues` where a name means something else. `axId` is a list of numbers in a
   * plot but a list of axes in a plot area, so that record brings a map of its own.
   */
  readonly values?: ReadonlyMap<string, unknown>
}

/**
 * Returns the record's class, and a function that finds its lost fields. `reopen` receives a record with one field. It
 * saves the record wherever files can contain it, and returns what is read there.
 */
function saved<Record extends FieldRecord>(
  type: RecordClass<Record>,
  reopen: (record: Record) => readonly (FieldRecord | undefined)[],
  { kind = '', names, values = givenValues }: Place = {},
) {
  // A field is lost only if no place keeps it, so one that extended charts lack passes when
  // ordinary charts store it. Just its presence is checked: a value that comes back as 0 or
  // `false` counts as saved, even if it was different before.
  const isLost = (field: Field): boolean =>
    reopen(recordWith(type, field, values)).every(read => !read || field.get(read) === undefined)
  // Without `names` the optional call gives `undefined`, which becomes true and keeps every field.
  // A false from `includes` stays false.
  const fields = type.fields.filter(({ name }) => names?.includes(name) ?? true)
  // The search is returned as a function, so that saving runs inside the test of this record. An
  // exception there fails one test and not the loading of all of them.
  return { type, kind, findLostFields: () => fields.filter(isLost).map(({ name }) => name) }
}

const plotKinds = Object.keys(plotRows) as PlotKind[]
/**
 * Each kind of series is saved in the plot of the same name below, so its name has to be a kind of
 * plot too.
 */
const seriesKinds = Object.keys(seriesRows) as SeriesKind[]

/** Records that are converted before they are saved, or that are written without a table. */
const convertedRecords = [
  saved(CChartSpaceProps, props =>
    [ChartType.columnClustered, ChartType.histogram].map(type => reopenedSpace(type, props)),
  ),
  saved(
    CChartPlotAreaProps,
    props => {
      // Saved both as an ordinary and as an extended plot area, because neither format holds all
      // fields: `plotAreaRegion` has a number only in the extended one, `dTable` only in the
      // ordinary one.
      const plotArea = new CChartPlotArea(props)
      return [reopened(storedPlotArea, plotArea)?.props, reopenedExtendedArea(plotArea)?.props]
    },
    { values: new Map(givenValues).set('axId', [new CValueAxis()]) },
  ),
  ...plotKinds.map(kind =>
    saved(
      CPlotProps,
      props => [false, true].map(b3D => reopenedPlot(kind, Object.assign(props.copy(), { b3D }))?.props),
      { kind, names: plotRows[kind] },
    ),
  ),
  ...seriesKinds.map(kind =>
    saved(
      CSeriesProps,
      props => [reopenedPlot(kind, new CPlotProps({ ser: [createSeries(kind, props)] }))?.series[0]?.props],
      { kind, names: seriesRows[kind] },
    ),
  ),
  saved(CAxisProps, props => Object.values(storedAxes).map(kind => reopened(kind, new CValueAxis(props))?.props)),
  saved(CDataLabelProps, props => [reopened(dataLabel, new CDataLabel(props))?.props]),
  saved(CDataLabelsProps, props => [reopened(dataLabels, new CDataLabels(props))?.props]),
  saved(CChartTextProps, props => [reopened(textProps, props)]),
  saved(CDataDimension, dimension => [reopenedDimension(dimension)]),
  saved(CBinning, binning => [reopenedBinning(binning)]),
  saved(CCategoryScaling, catScaling => [reopenedAxis({ catScaling })?.catScaling]),
  saved(CValueScaling, valScaling => [reopenedAxis({ valScaling })?.valScaling]),
]

test.each(convertedRecords.map(record => [`${record.type.name} ${record.kind}`.trim(), record] as const))(
  'every field of %s is saved',
  (_name, { findLostFields }) => {
    // Compared with an empty list rather than counted, so that a failure shows the names of the
    // lost fields.
    expect(findLostFields()).toEqual([])
  },
)

test('every field of plots and series belongs to one of their kinds', () => {
  // The tests above look only at the fields that `plotRows` and `seriesRows` give to a kind. A
  // field that belongs to none would never be tried, so this comparison has to find it. Sets are
  // used because many fields belong to several kinds.
  expect(new Set(Object.values(plotRows).flat())).toEqual(new Set(Object.keys(CPlotProps.rows)))
  expect(new Set(Object.values(seriesRows).flat())).toEqual(new Set(Object.keys(CSeriesProps.rows)))
})

/** Fields without a number, for each format that leaves some out. Extended charts have shorter formats. */
const leftOut: Readonly<Record<string, readonly string[]>> = {
  CChartLegendProps: ['legendEntry layout'],
  // A flat chart keeps its 3-D view under the number of `view3D`.
  CChartModelProps: [
    'flatView',
    'autoTitleDeleted pivotFmts view3D floor sideWall backWall plotVisOnly dispBlanksAs showDLblsOverMax flatView',
  ],
  CDataPoint: ['invertIfNegative marker bubble3D explosion pictureOptions'],
  CDisplayUnits: ['custUnit'],
  // It results from the order of the axes.
  CExtendedAxisProps: ['crossAx'],
}

/**
 * With `eager` the modules are loaded at once and the values are their exports, not functions that
 * load them. Test files are excluded, as loading them would register their tests here as well.
 */
const modules = import.meta.glob<object>(['../../charts/model/**/*.ts', '!**/*.test.ts', '!**/*.test-model.ts'], {
  eager: true,
})
const isRecordClass = (value: unknown): value is RecordClass => typeof value === 'function' && 'fields' in value

test('all other records have a number for each field in each of their formats', () => {
  const converted = new Set<RecordClass>([...convertedRecords.map(({ type }) => type), CChartSeriesData])
  const types = Object.values(modules).flatMap(module => Object.values(module).filter(isRecordClass))
  const missing = new Map<string, readonly string[]>()
  // A class that several modules export is found several times, and the set reduces it to one.
  for (const type of new Set(types)) {
    if (converted.has(type)) continue
    const names = type.fields.map(({ name }) => name)
    const tables = fileTables.filter(table => table.type === type)
    const lists = tables.map(({ numbers }) => names.filter(name => !(name in numbers)).join(' '))
    // A class without a table reports all its fields. Otherwise each format gives one list, and
    // complete formats give an empty one that is dropped. For legends `legendNumbers` is complete
    // and `extendedLegendNumbers` lacks two fields, which leaves "legendEntry layout".
    const found = tables.length > 0 ? [...new Set(lists)].filter(list => list !== '') : names
    if (found.length > 0) missing.set(type.name, found)
  }
  // Fails in both directions: when a new field has no number, and when a field in `leftOut` has
  // received one and its entry has to go.
  expect(Object.fromEntries(missing), 'fields to be numbered in record-numbers.ts').toEqual(leftOut)
})
