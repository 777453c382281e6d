import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, int32, list, nested, record, reference } from '../../../base/records/records'
import { bytes } from '../../../drawing/format/bytes-kind'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { BarShape } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../shown-texts'
import { ChartPart, partFields } from './chart-part'
import { dataLabelsReference } from './data-labels'
import { errorBarsReference } from './error-bars'
import { CDataSource, CChartMarker, CDataPoint, CPictureOptions } from './records'
import { trendlineReference } from './trendline'

/** What series hold, whatever their kind: one table, since unset rows cost nothing. `seriesRows` says which kind has what. */
export class CSeriesProps extends record({
  /** Unique in the chart. Colours that nobody has chosen follow from it. */
  idx: int32,
  /** Its place among all series of the chart. */
  order: int32,
  /** The name. */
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
  /** By how much the slices have moved out, in per cent of the radius. */
  explosion: int32,
  bubble3D: bool,
  /** Cells with the texts of labels that show them. */
  datalabelsRange: nested(CDataSource),
  /** Records of newer programs that nobody reads. */
  keptExtension: bytes,
}) {}

type SeriesRow = keyof typeof CSeriesProps.rows

const everySeries = ['idx', 'order', 'tx', 'spPr', 'keptExtension'] as const
const withPoints = [...everySeries, 'dLbls', 'dPt', 'datalabelsRange'] as const
const alongCategories = ['cat', 'val'] as const
const alongNumbers = ['xVal', 'yVal'] as const
const analysed = ['errBars', 'trendlines'] as const

/** The rows that each kind of series has. */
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

/** The numbers of a plot, with their name, their categories and their look. */
export abstract class ChartSeries extends ChartPart<CSeriesProps> {
  abstract readonly seriesKind: SeriesKind
  /** Of its points, as they were laid out last. */
  pointLabels: readonly ShownText[] = []

  constructor(props = new CSeriesProps(), id?: string) {
    super(props, id)
  }

  /** It has numbers along both axes. */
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

/** Of line and stock charts. */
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

/** Of pies, rings and bars of pie. */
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

/** Somebody has said that the series has no line. */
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
