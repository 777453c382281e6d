/** The binary form of chart plots. Each kind of plot has its own record type. */
import { childRecords, recordsOf, repeated } from '../../base/records/forms'
import type { FieldRecord, Kind } from '../../base/records/records'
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
import type { CChartModel } from '../../charts/model/parts/chart-model'
import type { ChartPart } from '../../charts/model/parts/chart-part'
import { CPlotProps, createPlot, type ChartPlot, type PlotKind } from '../../charts/model/parts/plots'
import { CBandFormat, CUpDownBars } from '../../charts/model/parts/records'
import type { SeriesKind } from '../../charts/model/parts/series'
import { isFromAbove } from '../../charts/model/view-3d'
import { numbered } from '../stored-fields'
import { boolElement, codeElement, doubleElement, intElement, partOf, shapeProps, storedLines } from './chart-kinds'
import { dataLabels } from './label-records'
import { bandFormatNumbers, plotNumbers, PlotRecord, theValue, upDownBarNumbers } from './record-numbers'
import { storedSeries } from './series-records'

const upDownBars = childRecords(
  CUpDownBars,
  numbered(upDownBarNumbers, { gapWidth: intElement, upBars: storedLines, downBars: storedLines }),
)

/**
 * Each band format lies in a record of its own inside `bandFmts`, numbered `theValue`. The numbers
 * here apply one level deeper.
 */
const bandFormat = childRecords(CBandFormat, numbered(bandFormatNumbers, { idx: intElement, spPr: shapeProps }))

/**
 * Forms of the plot fields by name, shared by all kinds of plot. The table in `plotNumbers`
 * decides which of them a record has: a flat pie has numbers for `varyColors`, `ser`, `dLbls` and
 * `firstSliceAng`. `ser` is not here, because its form depends on the kind of series, so `plotOf`
 * adds it.
 */
const kinds = {
  axId: repeated(intElement),
  varyColors: boolElement,
  dLbls: dataLabels,
  grouping: codeElement(ChartGrouping),
  barDir: codeElement(BarDirection),
  gapWidth: intElement,
  overlap: intElement,
  gapDepth: intElement,
  shape: codeElement(BarShape),
  serLines: storedLines,
  dropLines: storedLines,
  hiLowLines: storedLines,
  upDownBars,
  marker: boolElement,
  smooth: boolElement,
  scatterStyle: codeElement(ScatterStyle),
  radarStyle: codeElement(RadarStyle),
  firstSliceAng: intElement,
  holeSize: intElement,
  ofPieType: codeElement(OfPieType),
  splitType: codeElement(SplitType),
  splitPos: doubleElement,
  custSplit: recordsOf(theValue, intElement),
  secondPieSize: intElement,
  bubble3D: boolElement,
  bubbleScale: intElement,
  showNegBubbles: boolElement,
  sizeRepresents: codeElement(BubbleSizeMeaning),
  wireframe: boolElement,
  bandFmts: recordsOf(theValue, bandFormat),
}

interface PlotOptions {
  /**
   * Value of `b3D` for plots read from the record. The field has no number in `plotNumbers`, so
   * the type of the record is all that tells it.
   */
  readonly isThreeD?: boolean
  /** Value of `smooth` for series whose record doesn't set it. */
  readonly smooth?: boolean
}

/**
 * Builds the form of one record type. `kind` is the plot to create, `form` the table with its
 * numbers, and `seriesKind` the form of its series, which can have another name: stock plots hold
 * line series, doughnuts hold pie series.
 */
function plotOf(
  kind: PlotKind,
  seriesKind: SeriesKind,
  form: keyof typeof plotNumbers,
  { isThreeD = false, smooth }: PlotOptions = {},
): Kind<ChartPlot> {
  return partOf(
    props => {
      const plot = createPlot(kind, props)
      // Type 12 becomes a bar plot with `b3D` true and type 11 one with false, which
      // `recordOfPlot` turns back into 12 and 11 when saving.
      if (plot.hasRow('b3D')) change(plot, { b3D: isThreeD })
      // Compared with `undefined`, because `false` is the very default that 3-D line and scatter
      // plots need. A stored true or false wins over it. For flat line plots no default is given,
      // so a missing value stays missing there.
      if (smooth !== undefined)
        for (const series of plot.series) change(series, { smooth: series.props.smooth ?? smooth })
      return plot
    },
    childRecords(CPlotProps, numbered(plotNumbers[form], { ...kinds, ser: storedSeries(seriesKind) })),
  )
}

/** Sets properties of a part that has just been read. */
function change<Props extends FieldRecord>(part: ChartPart<Props>, changes: Partial<Props>): void {
  part.putProps(Object.assign(part.props.copy(), changes))
}

/** File formats of plots by the types of their records. */
export const storedPlots: ReadonlyMap<number, Kind<ChartPlot>> = new Map([
  [PlotRecord.Area, plotOf('area', 'area', 'area')],
  [PlotRecord.ThreeDArea, plotOf('area', 'area', 'threeDArea', { isThreeD: true })],
  [PlotRecord.Line, plotOf('line', 'line', 'line')],
  [PlotRecord.ThreeDLine, plotOf('line', 'line', 'threeDLine', { isThreeD: true, smooth: false })],
  [PlotRecord.Stock, plotOf('stock', 'line', 'stock')],
  [PlotRecord.Radar, plotOf('radar', 'radar', 'radar')],
  [PlotRecord.Scatter, plotOf('scatter', 'scatter', 'scatter', { smooth: false })],
  [PlotRecord.Pie, plotOf('pie', 'pie', 'pie')],
  [PlotRecord.ThreeDPie, plotOf('pie', 'pie', 'threeDPie', { isThreeD: true })],
  [PlotRecord.Doughnut, plotOf('doughnut', 'pie', 'doughnut')],
  [PlotRecord.Bar, plotOf('bar', 'bar', 'bar')],
  [PlotRecord.ThreeDBar, plotOf('bar', 'bar', 'threeDBar', { isThreeD: true })],
  [PlotRecord.OfPie, plotOf('ofPie', 'pie', 'ofPie')],
  [PlotRecord.Contour, plotOf('surface', 'surface', 'surface')],
  [PlotRecord.Surface, plotOf('surface', 'surface', 'surface')],
  [PlotRecord.Bubble, plotOf('bubble', 'bubble', 'bubble')],
])

/**
 * The way back from `storedPlots`: a new record type has to be entered in both, or plots are saved
 * under a type that is read as something else. For surfaces the pair means seen from above or not,
 * rather than flat or 3-D.
 */
const records: Readonly<Record<PlotKind, readonly [flat: number, threeD?: number]>> = {
  area: [PlotRecord.Area, PlotRecord.ThreeDArea],
  bar: [PlotRecord.Bar, PlotRecord.ThreeDBar],
  bubble: [PlotRecord.Bubble],
  doughnut: [PlotRecord.Doughnut],
  line: [PlotRecord.Line, PlotRecord.ThreeDLine],
  ofPie: [PlotRecord.OfPie],
  pie: [PlotRecord.Pie, PlotRecord.ThreeDPie],
  radar: [PlotRecord.Radar],
  scatter: [PlotRecord.Scatter],
  stock: [PlotRecord.Stock],
  surface: [PlotRecord.Contour, PlotRecord.Surface],
}

export function recordOfPlot({ plotKind, props }: ChartPlot, chart: CChartModel | undefined): number {
  // Kinds with a single record use it in both cases, so a scatter plot is saved as 7 whatever its
  // `b3D` says.
  const [flat, threeD = flat] = records[plotKind]
  // Whether a surface is a contour depends on the view of the chart, not on the plot. Both types
  // are read with the same form, so the difference doesn't reach the plot. For other kinds a
  // missing `b3D` counts as flat.
  const isThreeD = plotKind === 'surface' ? !(chart && isFromAbove(chart)) : props.b3D === true
  return isThreeD ? threeD : flat
}
