/*
 * Checks how charts are stored as nested records and what survives when stored bytes are read
 * back. Tests of writing build a chart model, write it and follow paths of record types down to
 * single bytes. Tests of reading go the other way and assemble small files by hand, often with
 * records the reader does not know. Many tests combine both, writing a chart, reading the result
 * and comparing the two models or the two byte sequences. The last groups cover the workbook
 * stored with a chart, and charts placed among other drawings, including truncated and altered
 * bytes.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { runWithDateSystem } from '../../../cell/format/numbers/serial-date'
import { ChartExternalDataLink, ReferenceData } from '../../base/external-data-link'
import { MemoryStream } from '../../base/memory-stream'
import { resetEngine } from '../../base/reset-engine'
import { AxisCrosses, AxisPosition, MarkerSymbol, LegendPosition } from '../../charts/model/chart-codes'
import { buildChartFromSeries } from '../../charts/model/build-chart'
import { chartFields, CChartDrawing } from '../../charts/model/chart-drawing'
import { CChartSettings } from '../../charts/model/chart-settings'
import { ChartType } from '../../charts/model/types/chart-type'
import { chartOf, describeData, seriesData } from '../../charts/model/charts.test-model'
import { registerChartDataSource } from '../../charts/model/data/data-source'
import { partnerOf } from '../../charts/model/main-axes'
import { axisFields } from '../../charts/model/parts/axes'
import { chartModelFields } from '../../charts/model/parts/chart-model'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../../charts/model/parts/data-labels'
import {
  CBinning,
  CValueScaling,
  extendedAxisFields,
  extendedSeriesFields,
} from '../../charts/model/parts/extended-parts'
import { legendFields } from '../../charts/model/parts/legend'
import { CChartMarker, CChartPageSetup, CDataSource } from '../../charts/model/parts/records'
import { seriesFields } from '../../charts/model/parts/series'
import { getCategoryText } from '../../charts/model/labels/point-texts'
import { seriesDataOf } from '../../charts/model/data/series-data'
import { NumberCache, TextCache } from '../../charts/model/data/value-cache'
import { isThreeD } from '../../charts/model/view-3d'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { transformFields } from '../../drawing/objects/drawing-props'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { read, written } from '../drawing/drawings.test-model'
import { KeptDrawing } from '../drawing/kept-drawing'
import { readChartSpace, writeChartData, writeChartPart, writeChartSpace } from './chart-payload'
import { isExtended } from './chart-space'
import { dumpStyleTables, lightnessClass } from './dump-style-tables'
import { registerCharts } from './frame-content'

registerCharts()

// The fonts are installed after the reset, so the reset cannot take them away again.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Returns the bodies of the records in `bytes`, grouped by type. A record consists of its type (1 byte), the length of
 * its body (4 bytes) and the body.
 */
function recordsIn(bytes: Uint8Array): ReadonlyMap<number, readonly Uint8Array[]> {
  // A map lists its keys in the order they were first added. Tests that compare the keys therefore
  // also check the order in which record types first occur.
  const found = new Map<number, Uint8Array[]>()
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  for (let at = 0; at < bytes.length;) {
    // The length is little-endian and does not count the five bytes of type and length.
    const [type, length] = [view.getUint8(at), view.getUint32(at + 1, true)]
    // Bodies are views into `bytes`, not copies, and bodies of the same type stay in file order.
    found.set(type, [...(found.get(type) ?? []), bytes.subarray(at + 5, at + 5 + length)])
    at += 5 + length
  }
  return found
}

/** Returns the body of the first record at the end of a path of record types. */
function bodyAt(bytes: Uint8Array, ...path: readonly number[]): Uint8Array {
  // Each step treats the body found so far as a list of records and goes into the first one of the
  // next type, so the path 7, 7 means a record 7 inside a record 7. The error names the types that
  // do exist at the level where the path breaks off.
  return path.reduce((body, type) => {
    const [found] = recordsIn(body).get(type) ?? []
    if (!found) throw new Error(`There is no record ${type} among ${[...recordsIn(body).keys()].join()}`)
    return found
  }, bytes)
}

/** Creates a record with the given bytes. Texts are written as UTF-16. */
function rec(type: number, ...body: readonly (number | string | Uint8Array)[]): Uint8Array {
  // A number in `body` becomes a single byte, so larger values have to be passed as byte arrays.
  // For example, rec(5, 1, 2) gives 5, then the length 2 in four bytes, then 1 and 2.
  const stream = new MemoryStream()
  stream.writeByte(type)
  stream.writeLengthPrefixed(undefined, () => {
    for (const part of body) {
      if (typeof part === 'number') stream.writeByte(part)
      else if (typeof part === 'string') stream.writeStringBytes(part)
      else stream.writeBytes(part)
    }
  })
  return stream.getData().slice()
}

/**
 * Wraps a four-byte integer in a record of type 0, the form in which many single values are
 * stored. So int(150) takes nine bytes: one for the type, four for the length 4 and four for the
 * value.
 */
const int = (value: number): Uint8Array => rec(0, new Uint8Array(Int32Array.of(value).buffer))

/** Reads a chart with the given records in its plot area, and `others` next to the plot area. */
function readChart(plotArea: readonly Uint8Array[], ...others: readonly Uint8Array[]): CChartDrawing {
  // The outer record 7 holds the chart and the inner one its plot area, which is why the tests
  // look for plots and axes under the path 7, 7. The `others` come before the plot area.
  const chart = readChartSpace(rec(7, ...others, rec(7, ...plotArea)), false)
  if (!chart) throw new Error('There is no chart')
  return chart
}

/**
 * Writes a chart and reads the result. The flag has to match the kind of chart, because extended
 * charts are stored under record 1 instead of record 7. Inside this function it hides the imported
 * function of the same name.
 */
const readAgain = (chart: CChartDrawing, isExtended = false): CChartDrawing =>
  readChartSpace(writeChartSpace(chart), isExtended)!

describe('writing charts', () => {
  test('writes a column chart with its kind, its numbers and its two axes', () => {
    const chart = chartOf(ChartType.columnClustered, 'North: 1 2.5')
    const plotArea = bodyAt(writeChartSpace(chart), 7, 7)
    // Record 11 holds the columns, and 18 and 17 hold the axes. The filter drops the types outside
    // 1 to 20, which this test does not look at.
    expect([...recordsIn(plotArea).keys()].filter(type => type > 0 && type < 21)).toEqual([11, 18, 17])
    const plot = bodyAt(plotArea, 11)
    expect([...bodyAt(plot, 0, 0), ...bodyAt(plot, 1, 0)]).toEqual([1, 0])
    // Inside the plot, 3 is the series, 11 its values and 1 the numbers stored without a
    // reference. Each point is a record 2 in that list.
    const numbers = bodyAt(plot, 3, 11, 1)
    const [, second] = recordsIn(numbers).get(2)!
    // The body is a view into the whole file, so its `buffer` would start at the first byte of the
    // file. The slice gives it a buffer in which the number starts at 0.
    expect(new DataView(bodyAt(second!, 0).slice().buffer).getFloat64(0, true)).toBe(2.5)
    // A point stores its index beside its value, so 2.5 is stored with index 1. The list stores
    // its count of 2 separately.
    expect([...bodyAt(second!, 1)]).toEqual([1, 0, 0, 0])
    expect([...bodyAt(numbers, 1, 0)]).toEqual([2, 0, 0, 0])
    // The chart part written on its own has to equal the body of record 7 in the whole chart,
    // without type and length.
    expect(writeChartPart(chart.chart!)).toEqual(bodyAt(writeChartSpace(chart), 7))
  })

  test('writes which bounds of an axis and of bins are automatic', () => {
    const chart = chartOf(ChartType.histogram, 'A: 1 2 3')
    // Only an axis with a value scaling has bounds, so this picks the value axis of the histogram
    // and skips the other one.
    const axis = chart.plotArea!.extendedAxes.find(({ props }) => props.valScaling)!
    extendedAxisFields.valScaling.set(axis, new CValueScaling({ max: 'auto', min: 0 }))
    const [series] = chart.plotArea!.props.plotAreaRegion!.series
    // The layout is changed on a copy and then set through the field, so the series gets a new
    // object instead of a silent change to its present one.
    const layout = series!.props.layoutPr!.copy()
    layout.binning = new CBinning({ underflow: 5, overflow: 'auto' })
    extendedSeriesFields.layoutPr.set(series!, layout)
    const plotArea = bodyAt(writeChartSpace(chart), 1, 0)
    const axes = recordsIn(plotArea).get(1)!
    const scaling = axes.flatMap(body => recordsIn(body).get(3) ?? [])[0]!
    // One bound is automatic and the other is a number, and the two end up in records of different
    // types.
    expect([...recordsIn(scaling).keys()]).toEqual([3, 0])
    // The path leads through the region 0, the series 1 and its layout 2 to the bins 4. Sorting
    // makes this check independent of the order of the records, and the comparison function is
    // there because a plain sort compares numbers as texts.
    expect([...recordsIn(bodyAt(plotArea, 0, 1, 2, 4)).keys()].toSorted((a, b) => a - b)).toEqual([3, 6])
    const [copy] = readAgain(chart, true).plotArea!.props.plotAreaRegion!.series
    expect(copy!.props.layoutPr?.binning?.toObject()).toEqual({ underflow: 5, overflow: 'auto' })
    // An extended chart keeps its data in record 0, beside the chart itself in record 1.
    // `writeChartData` gives the body of that data record.
    expect(bodyAt(writeChartSpace(chart), 0)).toEqual(writeChartData(chart))
  })

  test('writes the legend of an extended chart at one of four sides', () => {
    const chart = chartOf(ChartType.waterfall, 'A: 1 2 3')
    // The top right corner is not one of the four sides, so a side has to be chosen when writing.
    // The model itself may hold the corner.
    legendFields.legendPos.set(chart.chart!.props.legend!, LegendPosition.tr)
    expect([...bodyAt(writeChartSpace(chart), 1, 2, 2)]).toEqual([1])
  })

  test('writes a layout for each label, and only labels that belong to a point', () => {
    const chart = chartOf(ChartType.pie, 'A: 1 2')
    // The second label has no index and therefore belongs to no point. Only the first may appear
    // in the file, with its index in record 0 and a layout in record 4, although no layout was
    // set.
    const labels = [new CDataLabel(new CDataLabelProps({ idx: 1 })), new CDataLabel()]
    const [series] = chart.plotArea!.plots[0]!.series
    seriesFields.dLbls.set(series!, new CDataLabels(new CDataLabelsProps({ dLbl: labels })))
    const found = recordsIn(bodyAt(writeChartSpace(chart), 7, 7, 8, 1, 6)).get(0)!
    expect(found.map(body => [...recordsIn(body).keys()])).toEqual([[0, 4]])
  })
})

describe('reading charts', () => {
  test('reads which legend entries are left out, and which only have a font of their own', () => {
    const font = rec(2, rec(0, 0xfa, 0xfb))
    // The first entry has nothing but its index and counts as left out. The second has a font, so
    // it is shown with that font. The third has the switch for leaving it out, without a value,
    // which means on.
    const entries = [rec(1, rec(0, int(0))), rec(1, rec(0, int(1)), font), rec(1, rec(0, int(2)), rec(1))]
    const { legend } = readChart([], rec(8, ...entries)).chart!.props
    expect(legend?.props.legendEntry?.map(entry => [entry.idx, entry.delete ?? false])).toEqual([
      [0, true],
      [1, false],
      [2, true],
    ])
  })

  test('reads the depth of a 3-D chart, which is stored as text', () => {
    // The text stands directly in its record, without an inner record 0. A percent sign is
    // accepted, and a text that is no number gives no depth instead of an error.
    const depthOf = (text: string) => readChart([rec(12)], rec(3, rec(3, text))).chart?.props.view3D?.depthPercent
    expect(['150', '150%', 'deep'].map(depthOf)).toEqual([150, 150, undefined])
  })

  test('preserves unknown records in layouts, lines and fonts, and the 3-D view of a flat chart', () => {
    const [unknown, other, view] = [rec(1, 7), rec(255, 8), rec(3, rec(0, int(15)))]
    // In `bare`, the unknown record is the only content of the axis line and of the layout. In
    // `full`, unknown records stand beside known ones and at two depths, so both ways of keeping
    // them are covered.
    const bare = [rec(11), rec(18, rec(0, int(1)), rec(4, unknown)), rec(0, unknown)]
    const full = [
      rec(11),
      rec(18, rec(0, int(1)), rec(4, rec(0, 0xfa, 0xfb, other), unknown), rec(12, rec(0, 0xfa, 0xfb), other)),
      rec(0, rec(0, rec(5, rec(0, new Uint8Array(8))), other), unknown),
    ]
    for (const records of [bare, full]) {
      const bytes = writeChartSpace(readChart(records, view))
      // Taking off five bytes removes type and length, which leaves the body that `bodyAt`
      // returns.
      expect(bodyAt(bytes, 7, 3)).toEqual(view.subarray(5))
      expect(bodyAt(bytes, 7, 7, 0)).toEqual(records[2]!.subarray(5))
      expect(bodyAt(bytes, 7, 7, 18, 4)).toEqual(bodyAt(records[1]!, 18, 4))
      // Reading and writing once more must change nothing, so kept records are neither doubled nor
      // moved by repeated saving.
      expect(writeChartSpace(readChartSpace(bytes, false)!)).toEqual(bytes)
    }
    expect(bodyAt(writeChartSpace(readChart(full)), 7, 7, 18, 12, 255)).toEqual(Uint8Array.of(8))
    // The view is kept for writing, but it must not turn a flat chart into a 3-D one.
    expect(isThreeD(readChart(full, view))).toBe(false)
  })

  test('preserves unknown records in lists of numbers and names', () => {
    const unknown = rec(200, 77)
    const [numbers, names, levels] = [rec(2, unknown), rec(1, unknown), rec(1, rec(1, rec(0, rec(0, 'x'))), unknown)]
    // The categories go through all five forms in which they can be stored, and the values use a
    // reference each time.
    for (const categories of [rec(0, levels), rec(1, numbers), rec(2, unknown), rec(3, names), rec(4, unknown)]) {
      const chart = readChart([rec(11, rec(3, rec(10, categories), rec(11, rec(0, numbers))))])
      // The chart is copied before it is written, because unknown records must also survive a copy
      // of the model.
      const series = bodyAt(writeChartSpace(chart.copy()), 7, 7, 11, 3)
      // As a text, a byte array is its numbers joined by commas. The search thus finds the record
      // 200,1,0,0,0,77 at any depth.
      for (const source of [10, 11]) expect(String(bodyAt(series, source))).toContain(String(unknown))
    }
    const dimension = rec(1, rec(3, rec(0, 0, 0, 0, 0), unknown), unknown)
    const extended = readChartSpace(new Uint8Array([...rec(0, rec(1, dimension)), ...rec(1, rec(0, rec(0)))]), true)
    // Splitting into three parts means that the record occurs exactly twice, once in the inner
    // list and once in the dimension around it.
    expect(String(writeChartData(extended!)).split(String(unknown))).toHaveLength(3)
  })

  test('reads lines without a setting as not smooth, and preserves the gap depth of 3-D lines', () => {
    const gap = rec(5, int(150))
    // Record 4 holds the 3-D lines and record 7 the scatter points. Neither series has a setting
    // for smooth lines, and both must be read as false rather than undefined.
    const chart = readChart([rec(4, rec(2, rec(0, int(0))), gap), rec(7, rec(2, rec(0, int(1))))])
    const [lines, points] = chart.plotArea!.plots
    expect([lines, points].map(plot => plot?.series[0]?.props.smooth)).toEqual([false, false])
    // The gap depth does not appear in the model, yet its record is written back with the same
    // body.
    expect(lines?.props.gapDepth).toBeUndefined()
    expect(bodyAt(writeChartSpace(chart), 7, 7, 4, 5)).toEqual(gap.subarray(5))
  })

  test('creates missing axes of plots, and accepts two axes with the same id', () => {
    const axis = (type: number, id: number) => rec(type, rec(0, int(id)))
    const bar = (...ids: readonly number[]) => rec(11, ...ids.map(id => rec(8, int(id))))
    // Id 1 belongs to two axes here. All three axes stay, none is dropped as a duplicate and none
    // is added.
    const whole = readChart([bar(1, 2), axis(18, 1), axis(17, 2), axis(17, 1)])
    expect(whole.plotArea?.axes).toHaveLength(3)
    // The plot refers to axes 7 and 8, but the file only has axis 1. Two axes are added behind the
    // existing one, and the plot refers to their ids instead.
    const { plots, axes } = readChart([bar(7, 8), axis(18, 1)]).plotArea!
    expect(plots[0]?.props.axId).toEqual(axes.slice(1).map(({ props }) => props.axId))
    expect(axes.slice(1).map(({ axisKind }) => axisKind)).toEqual(['category', 'value'])
  })

  test('moves axes to sides that fit the plot if the file has none, or the same side for all', () => {
    const { b, l, r, t } = AxisPosition
    // Each row gives a chart type, the sides expected when the file is of no help, and another
    // valid set that must be left alone. For clustered bars, no sides and four times left both
    // become left and bottom, while right and top stay.
    for (const [type, expected, fitting] of [
      [ChartType.columnStacked, [b, l], [t, r]],
      [ChartType.barClustered, [l, b], [r, t]],
      [ChartType.scatter, [b, l], [t, r]],
      [ChartType.comboColumnLineSecondary, [b, l, b, l], [b, l, t, r]],
    ] as const) {
      const sidesAfter = (...sides: readonly (AxisPosition | undefined)[]) => {
        const chart = chartOf(type, 'A: 1 2', 'B: 3 4')
        // Without arguments `sides` is empty, so each axis loses its side. Sides beyond the number
        // of axes are ignored.
        chart.plotArea!.axes.forEach((axis, index) => axisFields.axPos.set(axis, sides[index]))
        return readAgain(chart).plotArea!.axes.map(({ props }) => props.axPos)
      }
      // The type is part of both values, so a failure shows which chart type it belongs to.
      expect([type, sidesAfter(), sidesAfter(l, l, l, l), sidesAfter(...fitting)]).toEqual([
        type,
        expected,
        expected,
        fitting,
      ])
    }
  })

  test('shows second axes beside the others, or not at all, if the file does not say where they are', () => {
    const chart = chartOf(ChartType.comboColumnLineSecondary, 'A: 1 2', 'B: 3 4')
    // With all axes on the left and nothing said about crossing or hiding, the reader has to work
    // out the second pair by itself.
    for (const axis of chart.plotArea!.axes) {
      axisFields.crosses.set(axis, undefined)
      axisFields.delete.set(axis, undefined)
      axisFields.axPos.set(axis, AxisPosition.l)
    }
    const { axes } = readAgain(chart).plotArea!
    const sides = axes.filter(({ axisKind }) => axisKind === 'value').map(({ props }) => [props.axPos, props.crosses])
    // The first value axis stays on the left. The second one moves to the right and crosses at the
    // maximum, because otherwise both would lie on top of each other.
    expect(sides).toEqual([
      [AxisPosition.l, undefined],
      [AxisPosition.r, AxisCrosses.max],
    ])
    const categoryAxes = axes.filter(({ axisKind }) => axisKind === 'category')
    expect(categoryAxes.map(({ props }) => props.delete)).toEqual([undefined, true])
  })

  test('lets axes of a plot cross each other if the file does not say what they cross', () => {
    const chart = chartOf(ChartType.area, 'A: 1 2')
    for (const axis of chart.plotArea!.axes) axisFields.crossAx.set(axis, undefined)
    const { axes } = readAgain(chart).plotArea!
    // The chart has two axes, so when each is the partner of the other, the list of partners is
    // the list of axes reversed.
    expect(axes.map(partnerOf)).toEqual(axes.toReversed())
  })

  test('reads a switch without a value as on', () => {
    // An empty record means on, a record with the value 0 means off, and a missing record leaves
    // the setting undefined.
    const plots = [rec(11, rec(2)), rec(11, rec(2, rec(0, 0))), rec(11)]
    const { plots: read } = readChart(plots).plotArea!
    expect(read.map(({ props }) => props.varyColors)).toEqual([true, false, undefined])
  })

  test('renumbers the axes of extended charts', () => {
    // The id stands directly in its record here. Using `int` would add an inner record that does
    // not belong there.
    const axis = (id: number) => rec(1, rec(0, new Uint8Array(Int32Array.of(id).buffer)))
    const series = rec(0, rec(1, rec(4, 8, 0, 0, 0), rec(4, 9, 0, 0, 0)))
    const numbersOf = (...axes: readonly Uint8Array[]) => {
      const { extendedAxes, props } = readChartSpace(rec(1, rec(0, series, ...axes)), true)!.plotArea!
      return [
        extendedAxes.map(({ props: { axId, crossAx } }) => [axId, crossAx]),
        props.plotAreaRegion?.series[0]?.props.axisId,
      ]
    }
    // Ids 8 and 9 become 0 and 1, each axis crosses the other, and the references of the series
    // follow.
    expect(numbersOf(axis(8), axis(9))).toEqual([
      [
        [0, 1],
        [1, 0],
      ],
      [0, 1],
    ])
    // With axis 8 alone, that axis becomes 1 and names itself as the axis it crosses. The series
    // follows it from 8 to 1, while its reference to 9 has no axis and stays as it is.
    expect(numbersOf(axis(8))).toEqual([[[1, 1]], [1, 9]])
  })
})

test('markers, page setup and label texts keep their settings', () => {
  const chart = chartOf(ChartType.lineMarkers, 'A: 1 2')
  const [series] = chart.plotArea!.plots[0]!.series
  seriesFields.marker.set(series!, new CChartMarker({ symbol: MarkerSymbol.none }))
  const settings = chart.chartSpace.printSettings!.copy()
  settings.pageSetup = new CChartPageSetup({ blackAndWhite: true, draft: false, paperHeight: 297 })
  chartFields.printSettings.set(chart, settings)
  const labelTexts = new CDataSource({ f: 'Sheet1!$C$1', cache: TextCache.of('first') })
  seriesFields.datalabelsRange.set(series!, labelTexts)
  const copy = readAgain(chart)
  const { props } = copy.plotArea!.plots[0]!.series[0]!
  expect(props.marker?.symbol).toBe(MarkerSymbol.none)
  expect(copy.chartSpace.printSettings?.pageSetup?.toObject()).toEqual({
    blackAndWhite: true,
    draft: false,
    paperHeight: 297,
  })
  expect([props.datalabelsRange?.f, props.datalabelsRange?.text]).toEqual(['Sheet1!$C$1', 'first'])
})

test('numbers with gaps and formats, dates as categories, and names with several levels are kept', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2')
  const [series] = chart.plotArea!.plots[0]!.series
  // Indexes 0, 2 and 3 are gaps, and the last index lies far above the count of 9. Only the first
  // point has a format of its own, different from the format '0' of the list.
  const points = [
    { index: 1, value: 0.5, formatCode: '0%' },
    { index: 4, value: -2 },
    { index: 1_048_576, value: 7 },
  ]
  // The second level has one text but a count of 2. Levels are stored with one common count, the
  // largest, so a level with a count of 1 would come back with 2 and differ from the original.
  const levels = [TextCache.of('a', 'b'), TextCache.from([{ index: 0, value: 'Both' }], { count: 2 })]
  seriesFields.val.set(
    series!,
    new CDataSource({ f: 'B1:B9', cache: NumberCache.from(points, { count: 9, formatCode: '0' }) }),
  )
  const valuesOf = (drawing: CChartDrawing) => drawing.plotArea!.plots[0]!.series[0]!.props
  // With a reference present, these three caches lead to the three forms of reference: several
  // levels, numbers and texts. The empty first text has to survive as well.
  for (const cache of [levels, NumberCache.of([43_000, 43_001], { formatCode: 'yyyy' }), TextCache.of('', 'x')]) {
    seriesFields.cat.set(series!, new CDataSource({ f: 'A1:A9', cache }))
    const { cat, val } = valuesOf(readAgain(chart))
    expect(cat).toEqual(valuesOf(chart).cat)
    expect(val).toEqual(valuesOf(chart).val)
  }
})

test('years and dates as names are kept in charts of all types', () => {
  // The names are asked for after the call with the other date system has ended, so a date only
  // comes out right if the chart itself carries its date system.
  const namesOf = (chart: CChartDrawing) => {
    const [first] = seriesDataOf(chart)
    return [0, 1, 2].map(index => getCategoryText(first?.categories, index, chart))
  }
  for (const type of Object.values(ChartType)) {
    for (const [formatCode, names] of [
      ['General', ['2021', '2022', '2023']],
      ['yyyy-mm-dd', ['1909-07-14', '1909-07-15', '1909-07-16']],
    ] as const) {
      const categories = new CDataSource({ cache: NumberCache.of([2021, 2022, 2023], { formatCode }) })
      const series = [1, 2, 3, 4].map(() => Object.assign(seriesData('A: 1 2 3'), { categories }))
      const chart = runWithDateSystem(true, () => buildChartFromSeries(series, new CChartSettings({ type })))
      // Types for which no chart can be built from these series are passed over.
      if (chart) expect([type, namesOf(readAgain(chart, isExtended(chart)))]).toEqual([type, names])
    }
  }
})

test('quartiles of a new box chart, which leave out the median, are stored as 1', () => {
  // The path goes through the chart 1, its plot area 0, the region 0 and the series 1 to the
  // layout 2, whose record 6 holds the setting.
  const chart = chartOf(ChartType.boxWhisker, 'A: 1 2 3')
  expect([...bodyAt(writeChartSpace(chart), 1, 0, 0, 1, 2, 6, 0)]).toEqual([1])
})

test('the tables of chart styles are written as code, with equal rows only once', () => {
  // Tables are separated by blank lines, and the gaps in the pattern skip those that are not
  // checked here.
  const [labels, , , bars, , , , , types] = dumpStyleTables().split('\n\n')
  expect(labels).toMatch(/^g_oDataLabelsBinaries = {};\ng_oDataLabelsBinaries\[1] = "[\w+/]+=*";$/)
  // Styles 1 and 4 have the same row, so both assignments share one literal.
  expect(bars).toContain('g_oBarParams[1] = g_oBarParams[4] = [150];')
  expect(types).toContain('[[201, 10, 0, 1, 1, 0, 1, 1], [202, 10, 1, 1, 2, 0, 1, 2]')
  // The greys lie on both sides of each limit: 204 is still in class 1 and 203 in class 2, 51 is
  // in class 2 and 50 in class 3. Pure white and pure black have classes of their own.
  const greys = [255, 204, 203, 51, 50, 1, 0].map(grey => lightnessClass({ R: grey, G: grey, B: grey }))
  expect(greys).toEqual([0, 1, 2, 2, 3, 3, 4])
})

describe('workbook of a chart', () => {
  // Keeps only the outermost record types that concern the workbook or a link to one. A chart
  // without either gives an empty list.
  const typesOf = (chart: CChartDrawing): readonly number[] =>
    [...recordsIn(writeChartSpace(chart)).keys()].filter(type => type > 15 && type !== 17 && type !== 18)

  test('is stored in the record for its kind, and is read unchanged', () => {
    const chart = chartOf(ChartType.columnClustered, 'A: 1 2')
    expect(typesOf(chart)).toEqual([])
    // The two cases differ only in their bytes, so the record type is chosen by looking at the
    // data itself.
    for (const [data, type] of [
      [Uint8Array.of(0x50, 0x4b, 3, 4, 9), 20],
      [Uint8Array.of(88, 76, 83, 89), 16],
    ] as const) {
      chartFields.workbookData.set(chart, data)
      expect(typesOf(chart)).toEqual([type])
      expect(readAgain(chart).chartSpace.workbookData).toEqual(data)
    }
  })

  test('is not created for a linked chart, and otherwise only once for the same numbers', () => {
    const createWorkbook = vi.fn(() => Uint8Array.of(1, 2, 3))
    // Registering returns the source that was in use before, which is put back at the end so that
    // later tests do not write with this one.
    const before = registerChartDataSource({
      createWorkbook,
      referencesChanged: () => {},
      refresh: () => undefined,
      parse: () => ({ error: 0 }),
      readStringConstant: () => undefined,
    })
    const linked = chartOf(ChartType.columnClustered, 'A: 1 2')
    const referenceData = new ReferenceData({ fileKey: 'key', instanceId: 'here' })
    chartFields.externalReference.set(linked, new ChartExternalDataLink({ path: 'my sales.xlsx', referenceData }))
    expect(typesOf(linked)).toEqual([19, 132])
    expect(readAgain(linked).chartSpace.externalReference?.toObject()).toEqual({
      path: 'my sales.xlsx',
      referenceData: { fileKey: 'key', instanceId: 'here' },
    })
    expect(createWorkbook).not.toHaveBeenCalled()

    const chart = chartOf(ChartType.columnClustered, 'A: 1 2')
    // The comma operator writes the chart first and then returns how often a workbook has been
    // created so far.
    const calls = () => (writeChartSpace(chart), createWorkbook.mock.calls.length)
    // The second write uses the workbook of the first, as the numbers are the same. New values
    // then raise the count to 2, which also shows that the write inside `typesOf` created none.
    expect([calls(), calls()]).toEqual([1, 1])
    expect(typesOf(chart)).toEqual([16])
    const [series] = chart.plotArea!.plots[0]!.series
    seriesFields.val.set(series!, new CDataSource({ cache: NumberCache.of([3]) }))
    expect(calls()).toBe(2)
    registerChartDataSource(before)
  })
})

describe('charts in drawings', () => {
  // Gives the chart a size and a sheet, as the tests below write it as a drawing and not as a
  // chart alone.
  const place = (type: ChartType, ...series: readonly string[]): CChartDrawing =>
    placed(chartOf(type, ...series), { width: 80, height: 40 }, new TestSheet())

  test('keep their position, and are preserved without being displayed if they have no plot area', () => {
    const chart = place(ChartType.columnClustered, 'A: 1 2')
    transformFields.offX.set(chart, 12)
    const [copy] = read(written([chart]))
    expect(copy instanceof CChartDrawing && describeData(copy)).toEqual(['A: 1 2'])
    expect(copy?.props.spPr.xfrm.toObject()).toEqual(chart.props.spPr.xfrm.toObject())
    expect(written([copy!])).toEqual(written([chart]))
    // Without a plot area there is nothing to display, so the drawing comes back in a form that
    // only holds its bytes and writes them unchanged.
    chartModelFields.plotArea.set(chart.chart!, undefined)
    const [keptDrawing] = read(written([chart]))
    expect(keptDrawing).toBeInstanceOf(KeptDrawing)
    expect(written([keptDrawing!])).toEqual(written([chart]))
  })

  test('preserve the alternative for older programs after an extended chart', () => {
    const chart = place(ChartType.waterfall, 'A: 1 2 -1')
    const [record] = written([chart])
    const alternative = rec(153, 2, 0, 0, 0, 0)
    // The drawing is inside two records, whose lengths have to include the alternative.
    const both = new Uint8Array([...record!, ...alternative])
    const view = new DataView(both.buffer)
    // The outer length starts at 1, after the type. The inner record starts at 5, so its length is
    // at 6. Both grow by the ten bytes of the alternative; otherwise it would lie outside the
    // drawing.
    for (const at of [1, 6]) view.setInt32(at, view.getInt32(at, true) + alternative.length, true)
    const [copy] = read([both])
    expect(copy).toBeInstanceOf(CChartDrawing)
    expect(written([copy!])).toEqual([both])
    expect(written([copy!.copy()]).map(({ length }) => length)).toEqual([both.length])
  })

  test('are read without an error if they are damaged, and do not affect the next drawing', () => {
    const chart = place(ChartType.comboColumnLine, 'A: 1 2', 'B: 3 4')
    const [bytes] = written([chart])
    const shown = (drawing: GraphicObjectBase | undefined) => drawing?.kind
    // Cuts the drawing off at many lengths, starting with no bytes at all. A chart, a kept drawing
    // or nothing may come out, but no exception.
    for (let length = 0; length < bytes!.length; length += 97) {
      expect(['chart', 'kept', undefined]).toContain(shown(read([bytes!.slice(0, length)])[0]))
    }
    for (let at = 20; at < bytes!.length; at += 41) {
      const damaged = bytes!.slice()
      // The value combined with the byte lies between 1 and 255 and is never 0, so the byte always
      // changes. At position 20 it is 21.
      damaged[at]! ^= 1 + (at % 255)
      const [first, second] = read([damaged, bytes!])
      expect(['chart', 'kept', undefined]).toContain(shown(first))
      // The second drawing is intact and must be shown whatever the damage does to the first one.
      expect(shown(second)).toBe('chart')
    }
  })
})
