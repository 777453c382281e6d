import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, double, enumeration, int32, list, nested, record, reference } from '../../../base/records/records'
import type { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import {
  BarDirection,
  BarShape,
  BubbleSizeMeaning,
  ChartGrouping,
  OfPieType,
  RadarStyle,
  ScatterStyle,
  SplitType,
} from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields } from './chart-part'
import { dataLabelsReference } from './data-labels'
import { CBandFormat, CUpDownBars } from './records'
import { seriesReference, type ChartSeries, type SeriesKind } from './series'

/**
 * Properties of all kinds of plots. They share one record type, because unset fields cost nothing. `plotRows` lists the
 * properties of each kind.
 */
export class CPlotProps extends record({
  ser: list(seriesReference),
  /** Ids of the plot's axes in the plot area. */
  axId: list(int32),
  /** Whether each point has its own colour. */
  varyColors: bool,
  /** Labels of series that have none of their own. */
  dLbls: dataLabelsReference,
  grouping: enumeration(ChartGrouping),
  barDir: enumeration(BarDirection),
  /** Gap between the bars of two categories, in per cent of a bar's width. */
  gapWidth: int32,
  overlap: int32,
  gapDepth: int32,
  shape: enumeration(BarShape),
  /** Whether the plot is 3-D. Surface plots always are. */
  b3D: bool,
  serLines: nested(CShapeProps),
  dropLines: nested(CShapeProps),
  hiLowLines: nested(CShapeProps),
  upDownBars: nested(CUpDownBars),
  /** Whether markers are shown. */
  marker: bool,
  smooth: bool,
  scatterStyle: enumeration(ScatterStyle),
  radarStyle: enumeration(RadarStyle),
  /** Angle at which the first slice begins, in degrees clockwise from the top. */
  firstSliceAng: int32,
  /** Diameter of the hole, in per cent of the ring's diameter. */
  holeSize: int32,
  ofPieType: enumeration(OfPieType),
  splitType: enumeration(SplitType),
  splitPos: double,
  /** Indexes of the points in the second plot, if the user has chosen them. */
  custSplit: list(int32),
  secondPieSize: int32,
  bubble3D: bool,
  bubbleScale: int32,
  showNegBubbles: bool,
  sizeRepresents: enumeration(BubbleSizeMeaning),
  wireframe: bool,
  bandFmts: list(nested(CBandFormat)),
}) {}

type PlotRow = keyof typeof CPlotProps.rows

const common = ['ser', 'varyColors', 'dLbls'] as const
const withAxes = [...common, 'axId'] as const

/** Properties that each kind of plot has. */
export const plotRows = {
  bar: [...withAxes, 'grouping', 'barDir', 'gapWidth', 'overlap', 'gapDepth', 'shape', 'b3D', 'serLines'],
  line: [...withAxes, 'grouping', 'b3D', 'dropLines', 'hiLowLines', 'upDownBars', 'marker', 'smooth'],
  area: [...withAxes, 'grouping', 'b3D', 'dropLines'],
  pie: [...common, 'b3D', 'firstSliceAng'],
  doughnut: [...common, 'firstSliceAng', 'holeSize'],
  ofPie: [...common, 'gapWidth', 'serLines', 'ofPieType', 'splitType', 'splitPos', 'custSplit', 'secondPieSize'],
  scatter: [...withAxes, 'scatterStyle'],
  bubble: [...withAxes, 'bubble3D', 'bubbleScale', 'showNegBubbles', 'sizeRepresents'],
  stock: ['ser', 'dLbls', 'axId', 'dropLines', 'hiLowLines', 'upDownBars'],
  radar: [...withAxes, 'radarStyle'],
  surface: ['ser', 'axId', 'wireframe', 'bandFmts'],
} as const satisfies { readonly [kind: string]: readonly PlotRow[] }

export type PlotKind = keyof typeof plotRows

/** Style of the lines between and beside the series. Undefined for lines that the plot doesn't have. */
interface LinePens {
  readonly dropLines?: Readonly<CLineSpec> | undefined
  readonly hiLowLines?: Readonly<CLineSpec> | undefined
  readonly serLines?: Readonly<CLineSpec> | undefined
}

/** Series that are shown in the same way on the same axes. A chart has one or more plots. */
export abstract class ChartPlot extends ChartPart<CPlotProps> {
  abstract readonly plotKind: PlotKind
  abstract readonly seriesKind: SeriesKind
  linePens: LinePens = {}

  constructor(props = new CPlotProps(), id?: string) {
    super(props, id)
  }

  get series(): readonly ChartSeries[] {
    return this.props.ser ?? []
  }

  hasRow(row: string): boolean {
    const rows: readonly string[] = plotRows[this.plotKind]
    return rows.includes(row)
  }
}

/** A plot with vertical columns or horizontal bars. */
export class CBarChart extends ChartPlot {
  readonly classNumber = ChartDFH.BarChart
  readonly plotKind = 'bar'
  readonly seriesKind = 'bar'
}

registerObjectClass(ChartDFH.BarChart, id => new CBarChart(undefined, id))

export class CLineChart extends ChartPlot {
  readonly classNumber = ChartDFH.LineChart
  readonly plotKind = 'line'
  readonly seriesKind = 'line'
}

registerObjectClass(ChartDFH.LineChart, id => new CLineChart(undefined, id))

export class CAreaChart extends ChartPlot {
  readonly classNumber = ChartDFH.AreaChart
  readonly plotKind = 'area'
  readonly seriesKind = 'area'
}

registerObjectClass(ChartDFH.AreaChart, id => new CAreaChart(undefined, id))

export class CPieChart extends ChartPlot {
  readonly classNumber = ChartDFH.PieChart
  readonly plotKind = 'pie'
  readonly seriesKind = 'pie'
}

registerObjectClass(ChartDFH.PieChart, id => new CPieChart(undefined, id))

export class CDoughnutChart extends ChartPlot {
  readonly classNumber = ChartDFH.DoughnutChart
  readonly plotKind = 'doughnut'
  readonly seriesKind = 'pie'
}

registerObjectClass(ChartDFH.DoughnutChart, id => new CDoughnutChart(undefined, id))

/** A pie chart that shows some of its slices beside it, as a separate bar or pie. */
export class COfPieChart extends ChartPlot {
  readonly classNumber = ChartDFH.OfPieChart
  readonly plotKind = 'ofPie'
  readonly seriesKind = 'pie'
}

registerObjectClass(ChartDFH.OfPieChart, id => new COfPieChart(undefined, id))

export class CScatterChart extends ChartPlot {
  readonly classNumber = ChartDFH.ScatterChart
  readonly plotKind = 'scatter'
  readonly seriesKind = 'scatter'
}

registerObjectClass(ChartDFH.ScatterChart, id => new CScatterChart(undefined, id))

export class CBubbleChart extends ChartPlot {
  readonly classNumber = ChartDFH.BubbleChart
  readonly plotKind = 'bubble'
  readonly seriesKind = 'bubble'
}

registerObjectClass(ChartDFH.BubbleChart, id => new CBubbleChart(undefined, id))

export class CStockChart extends ChartPlot {
  readonly classNumber = ChartDFH.StockChart
  readonly plotKind = 'stock'
  readonly seriesKind = 'line'
}

registerObjectClass(ChartDFH.StockChart, id => new CStockChart(undefined, id))

export class CRadarChart extends ChartPlot {
  readonly classNumber = ChartDFH.RadarChart
  readonly plotKind = 'radar'
  readonly seriesKind = 'radar'
}

registerObjectClass(ChartDFH.RadarChart, id => new CRadarChart(undefined, id))

export class CSurfaceChart extends ChartPlot {
  readonly classNumber = ChartDFH.SurfaceChart
  readonly plotKind = 'surface'
  readonly seriesKind = 'surface'
}

registerObjectClass(ChartDFH.SurfaceChart, id => new CSurfaceChart(undefined, id))

const classes = {
  bar: CBarChart,
  line: CLineChart,
  area: CAreaChart,
  pie: CPieChart,
  doughnut: CDoughnutChart,
  ofPie: COfPieChart,
  scatter: CScatterChart,
  bubble: CBubbleChart,
  stock: CStockChart,
  radar: CRadarChart,
  surface: CSurfaceChart,
} as const

export function createPlot(kind: PlotKind, props?: CPlotProps): ChartPlot {
  return new classes[kind](props)
}

/** Returns the plot that contains the series, or undefined if there is none. */
export function plotOf({ parent }: ChartSeries): ChartPlot | undefined {
  return parent instanceof ChartPlot ? parent : undefined
}

export const plotFields = partFields(CPlotProps, ChartDFH.PlotFields)

export const plotReference = reference(object => object instanceof ChartPlot)
