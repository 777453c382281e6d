/*
 * Converts the plots of a chart to JSON and back. A single list of fields serves all kinds of
 * plots, and the kind adds the name of the JSON type, the kind of series and the argument for
 * createPlot. Writing picks the format by the plotKind of the model object, while reading looks it
 * up by the JSON type in a map derived from the same table.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import {
  BarDirection,
  BarShape,
  BubbleSizeMeaning,
  ChartGrouping,
  OfPieType,
  RadarStyle,
  ScatterStyle,
  SplitType,
} from '../../charts/model/chart-codes'
import { CPlotProps, createPlot, type ChartPlot, type PlotKind } from '../../charts/model/parts/plots'
import { CBandFormat, CUpDownBars } from '../../charts/model/parts/records'
import type { SeriesKind } from '../../charts/model/parts/series'
import { isObject, jsonObject, jsonValue, namedOr, asText } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { partOf } from './chart-forms'
import { dLbls } from './labels'
import { seriesOf } from './series'

/**
 * The bars are written as their shape properties directly, without an object around them.
 */
const upDownBars = jsonObject(CUpDownBars, { upBars: spPr, downBars: spPr })

/**
 * The name given to jsonObject must be built in the same way as the keys of byType, or a written
 * plot couldn't be read again.
 */
function plotOf(kind: PlotKind, ser: SeriesKind): Kind<ChartPlot> {
  return partOf<CPlotProps, ChartPlot>(
    props => createPlot(kind, props),
    jsonObject(
      CPlotProps,
      {
        b3D: 'b3D',
        axId: 'axId',
        barDir: namedOr(BarDirection, BarDirection.col),
        dLbls,
        dropLines: spPr,
        gapWidth: 'gapWidth',
        grouping: enumeration(ChartGrouping),
        hiLowLines: spPr,
        marker: 'marker',
        overlap: 'overlap',
        scatterStyle: enumeration(ScatterStyle),
        radarStyle: enumeration(RadarStyle),
        serLines: spPr,
        ser: seriesOf(ser),
        smooth: 'smooth',
        upDownBars,
        varyColors: 'varyColors',
        shape: enumeration(BarShape),
        ofPieType: enumeration(OfPieType),
        splitType: enumeration(SplitType),
        sizeRepresents: enumeration(BubbleSizeMeaning),
        bandFmts: list(jsonObject(CBandFormat, { spPr })),
      },
      `${kind}Chart`,
    ),
  )
}

/**
 * Several kinds share a kind of series: doughnut and ofPie plots contain pie series, and stock
 * plots contain line series. The Record type makes a missing kind a type error.
 */
const forms: Readonly<Record<PlotKind, Kind<ChartPlot>>> = {
  bar: plotOf('bar', 'bar'),
  line: plotOf('line', 'line'),
  pie: plotOf('pie', 'pie'),
  doughnut: plotOf('doughnut', 'pie'),
  ofPie: plotOf('ofPie', 'pie'),
  area: plotOf('area', 'area'),
  stock: plotOf('stock', 'line'),
  scatter: plotOf('scatter', 'scatter'),
  bubble: plotOf('bubble', 'bubble'),
  surface: plotOf('surface', 'surface'),
  radar: plotOf('radar', 'radar'),
}
const byType = new Map(Object.entries(forms).map(([kind, form]) => [`${kind}Chart`, form]))

/**
 * A missing type is looked up as an empty key, which never matches because the keys end in
 * "Chart".
 */
const plot: Kind<ChartPlot> = jsonValue<ChartPlot>(
  value => forms[value.plotKind].toPlain(value),
  plain => (isObject(plain) ? byType.get(asText(plain.type) ?? '')?.fromPlain(plain) : undefined),
)

/** The plots of a chart. Plots of an unknown kind are left out. */
export const charts: Kind<readonly ChartPlot[]> = list(plot)

export const [writeChartTypes, readChartTypes] = operations(charts)
