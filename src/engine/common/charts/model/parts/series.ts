import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, int32, list, nested, record, reference } from '../../../base/records/records'
import { bytes } from '../../../drawing/format/bytes-kind'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { BarShape } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../labels/shown-texts'
import { ChartPart, partFields } from './chart-part'
import { dataLabelsReference } from './data-labels'
import { errorBarsReference } from './error-bars'
import { CDataSource, CChartMarker, CDataPoint, CPictureOptions } from './records'
import { trendlineReference } from './trendline'

/**
 * Properties of all kinds of series. They share one record type, because unset fields cost nothing. `seriesRows` lists
 * the properties of each kind.
 */
export class CSeriesProps extends record({
  /** Unique in the chart. Automatic colours depend on it. */
  idx: int32,
  /** Position among all series of the chart. */
  order: int32,
  /** Name of the series. */
  tx: nested(CDataSource),
  spPr: nested(CShapeProps),
  dLbls: dataLabelsReference,
  dPt: list(nested(CDataPoint)),
  cat: nested(CDataSource),
  val: nested(CDataSource),
  xVal: nested(CDataSource),
  yVal: nested(CDataSource),
  bubbleSize: nested(CDataSource),
  errBars: list(errorBarsReference),
  trendlines: list(trendlineReference),
  marker: nested(CChartMarker),
  smooth: bool,
  invertIfNegative: bool,
  pictureOptions: nested(CPictureOptions),
  shape: enumeration(BarShape),
  /** Distance by which the slices are moved outwards, in per cent of the radius. */
  explosion: int32,
  bubble3D: bool,
  /** Cells that contain the texts of labels with `showDataLabelsRange`. */
  datalabelsRange: nested(CDataSource),
  /** Records of newer programs. They are not read, but saved again unchanged. */
  keptExtension: bytes,
}) {}

type SeriesRow = keyof typeof CSeriesProps.rows

const everySeries = ['idx', 'order', 'tx', 'spPr', 'keptExtension'] as const
const withPoints = [...everySeries, 'dLbls', 'dPt', 'datalabelsRange'] as const
const alongCategories = ['cat', 'val'] as const
const alongNumbers = ['xVal', 'yVal'] as const
const analysed = ['errBars', 'trendlines'] as const

/** Properties that each kind of series has. */
export const seriesRows = {
  bar: [...withPoints, ...alongCategories, ...analysed, 'invertIfNegative', 'pictureOptions', 'shape'],
  line: [...withPoints, ...alongCategories, ...analysed, 'marker', 'smooth'],
  area: [...withPoints, ...alongCategories, ...analysed, 'pictureOptions'],
  pie: [...withPoints, ...alongCategories, 'explosion'],
  scatter: [...withPoints, ...alongNumbers, ...analysed, 'marker', 'smooth'],
  bubble: [...withPoints, ...alongNumbers, ...analysed, 'invertIfNegative', 'bubble3D', 'bubbleSize'],
  radar: [...withPoints, ...alongCategories, 'marker'],
  surface: [...everySeries, ...alongCategories],
} as const satisfies { readonly [kind: string]: readonly SeriesRow[] }

export type SeriesKind = keyof typeof seriesRows

/** Numbers shown by a plot, with their name, categories and style. */
export abstract class ChartSeries extends ChartPart<CSeriesProps> {
  abstract readonly seriesKind: SeriesKind
  /** Labels of the points, as of the last layout. */
  pointLabels: readonly ShownText[] = []

  constructor(props = new CSeriesProps(), id?: string) {
    super(props, id)
  }

  /** Whether the series has numbers along both axes. */
  get isScatterLike(): boolean {
    return this.seriesKind === 'scatter' || this.seriesKind === 'bubble'
  }

  get values(): Readonly<CDataSource> | undefined {
    const { val, yVal } = this.props
    return this.isScatterLike ? yVal : val
  }

  get categories(): Readonly<CDataSource> | undefined {
    const { cat, xVal } = this.props
    return this.isScatterLike ? xVal : cat
  }

  hasRow(row: string): boolean {
    const rows: readonly string[] = seriesRows[this.seriesKind]
    return rows.includes(row)
  }
}

export class CBarSeries extends ChartSeries {
  readonly classNumber = ChartDFH.BarSeries
  readonly seriesKind = 'bar'
}

registerObjectClass(ChartDFH.BarSeries, id => new CBarSeries(undefined, id))

/** Series of a line or stock chart. */
export class CLineSeries extends ChartSeries {
  readonly classNumber = ChartDFH.LineSeries
  readonly seriesKind = 'line'
}

registerObjectClass(ChartDFH.LineSeries, id => new CLineSeries(undefined, id))

export class CAreaSeries extends ChartSeries {
  readonly classNumber = ChartDFH.AreaSeries
  readonly seriesKind = 'area'
}

registerObjectClass(ChartDFH.AreaSeries, id => new CAreaSeries(undefined, id))

/** Series of a pie, doughnut or bar-of-pie chart. */
export class CPieSeries extends ChartSeries {
  readonly classNumber = ChartDFH.PieSeries
  readonly seriesKind = 'pie'
}

registerObjectClass(ChartDFH.PieSeries, id => new CPieSeries(undefined, id))

export class CScatterSeries extends ChartSeries {
  readonly classNumber = ChartDFH.ScatterSeries
  readonly seriesKind = 'scatter'
}

registerObjectClass(ChartDFH.ScatterSeries, id => new CScatterSeries(undefined, id))

export class CBubbleSeries extends ChartSeries {
  readonly classNumber = ChartDFH.BubbleSeries
  readonly seriesKind = 'bubble'
}

registerObjectClass(ChartDFH.BubbleSeries, id => new CBubbleSeries(undefined, id))

export class CRadarSeries extends ChartSeries {
  readonly classNumber = ChartDFH.RadarSeries
  readonly seriesKind = 'radar'
}

registerObjectClass(ChartDFH.RadarSeries, id => new CRadarSeries(undefined, id))

export class CSurfaceSeries extends ChartSeries {
  readonly classNumber = ChartDFH.SurfaceSeries
  readonly seriesKind = 'surface'
}

registerObjectClass(ChartDFH.SurfaceSeries, id => new CSurfaceSeries(undefined, id))

/** Whether the line of the series is explicitly hidden. */
export function hidesLine({ props }: ChartSeries): boolean {
  return props.spPr?.ln?.fill?.type === c_oZylFill.FILL_TYPE_NOFILL
}

const classes = {
  bar: CBarSeries,
  line: CLineSeries,
  area: CAreaSeries,
  pie: CPieSeries,
  scatter: CScatterSeries,
  bubble: CBubbleSeries,
  radar: CRadarSeries,
  surface: CSurfaceSeries,
} as const

export function createSeries(kind: SeriesKind, props?: CSeriesProps): ChartSeries {
  return new classes[kind](props)
}

export const seriesFields = partFields(CSeriesProps, ChartDFH.SeriesFields)

export const seriesReference = reference(object => object instanceof ChartSeries)
