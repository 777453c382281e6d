/** Parts of extended charts: histograms, box plots, waterfalls, funnels, treemaps and sunbursts. */
import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import type { MemoryStream } from '../../../base/memory-stream'
import {
  bool,
  double,
  enumeration,
  int32,
  Kind,
  list,
  nested,
  record,
  reference,
  string,
} from '../../../base/records/records'
import { bytes } from '../../../drawing/format/bytes-kind'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import {
  ChartExLayout,
  DataDimension,
  FormulaDirection,
  IntervalClosedSide,
  LabelPosition,
  ParentLabelLayout,
  QuartileMethod,
  RegionLabelLayout,
  TickMark,
} from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../labels/shown-texts'
import { CDisplayUnits, type GridPens } from './axes'
import { ChartPart, partFields } from './chart-part'
import { CChartNumberFormat, CChartTextProps, CDataPoint, CDataSource } from './records'
import { CChartTitle } from './title'

class AutomaticOrNumber extends Kind<number | 'auto'> {
  write(stream: MemoryStream, value: number | 'auto'): void {
    stream.writeBool(value === 'auto')
    if (value !== 'auto') stream.writeDouble(value)
  }

  read(stream: BinaryStreamReader): number | 'auto' | undefined {
    return stream.readBool() ? 'auto' : double.read(stream)
  }

  override fromPlain(plain: unknown): number | 'auto' | undefined {
    return plain === 'auto' ? plain : double.fromPlain(plain)
  }
}

/** Field that contains a number or "auto". An unset field is different from "auto". */
export const automaticOrNumber = new AutomaticOrNumber()

// Data

/** Data of one kind for all points, such as their sizes or their categories. */
export class CDataDimension extends record({
  type: enumeration(DataDimension),
  source: nested(CDataSource),
  /** Whether the points are below or beside each other in the cells. */
  dir: enumeration(FormulaDirection),
  /** Names of the category levels, as given in files. They have no effect, but are saved again. */
  levelNames: list(string),
}) {}

export class CExtendedDataBlock extends record({
  /** Series refer to the block by this id. */
  id: int32,
  numDim: nested(CDataDimension),
  strDim: nested(CDataDimension),
}) {}

/** Numbers and names of an extended chart. The series refer to them. */
export class CExtendedData extends record({ data: list(nested(CExtendedDataBlock)) }) {
  findBlock(id: number | undefined): Readonly<CExtendedDataBlock> | undefined {
    return this.data?.find(block => block.id === id)
  }

  /** References to cells in all blocks, with empty texts where there are none. */
  get formulas(): readonly string[] {
    return this.data?.flatMap(({ numDim, strDim }) => [numDim?.source?.f ?? '', strDim?.source?.f ?? '']) ?? []
  }

  getSource(id: number | undefined, name: 'numDim' | 'strDim'): Readonly<CDataSource> | undefined {
    return this.findBlock(id)?.[name]?.source
  }

  /** Returns the data with another source in the given dimension of a block. */
  withSource(id: number | undefined, name: 'numDim' | 'strDim', source: Readonly<CDataSource>): CExtendedData {
    const data = this.data?.map(block => {
      if (block.id !== id) return block
      const changed = block.copy()
      const dimension = changed[name]?.copy() ?? new CDataDimension()
      dimension.source = source
      changed[name] = dimension
      return changed
    })
    return new CExtendedData({ data })
  }
}

// Labels

/** Parts of a point's data that its label shows. */
export class CLabelVisibility extends record({ seriesName: bool, categoryName: bool, value: bool }) {}

const labelRows = {
  pos: enumeration(LabelPosition),
  numFmt: nested(CChartNumberFormat),
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
  visibility: nested(CLabelVisibility),
  separator: string,
}

export class CExtendedDataLabel extends record({ idx: int32, ...labelRows }) {}

export class CExtendedDataLabelsProps extends record({
  ...labelRows,
  /** Labels of single points that have their own settings. */
  dataLabel: list(nested(CExtendedDataLabel)),
  /** Indexes of the points without a label. */
  dataLabelHidden: list(int32),
}) {}

export class CExtendedDataLabels extends ChartPart<CExtendedDataLabelsProps> {
  readonly classNumber = ChartDFH.ExtendedDataLabels

  constructor(props = new CExtendedDataLabelsProps(), id?: string) {
    super(props, id)
  }
}

registerObjectClass(ChartDFH.ExtendedDataLabels, id => new CExtendedDataLabels(undefined, id))

export const extendedDataLabelsFields = partFields(CExtendedDataLabelsProps, ChartDFH.ExtendedDataLabelsFields)

// Series

/** Division of the values of a histogram into bins. */
export class CBinning extends record({
  binSize: double,
  binCount: int32,
  intervalClosed: enumeration(IntervalClosedSide),
  /** Limit below which values share a separate bin. Undefined if there is no such bin. */
  underflow: automaticOrNumber,
  /** Limit above which values share a separate bin. Undefined if there is no such bin. */
  overflow: automaticOrNumber,
}) {}

export class CElementVisibility extends record({
  connectorLines: bool,
  meanLine: bool,
  meanMarker: bool,
  outliers: bool,
  nonoutliers: bool,
}) {}

export class CStatistics extends record({ quartileMethod: enumeration(QuartileMethod) }) {}

export class CSeriesLayoutProps extends record({
  parentLabelLayout: enumeration(ParentLabelLayout),
  regionLabelLayout: enumeration(RegionLabelLayout),
  visibility: nested(CElementVisibility),
  /** Whether the values of equal categories are added up instead of being divided into bins. */
  aggregation: bool,
  binning: nested(CBinning),
  /** Data of region maps. It is not read, but saved again unchanged. */
  geography: bytes,
  statistics: nested(CStatistics),
}) {}

export class CExtendedSeriesProps extends record({
  /** Name of the series. */
  tx: nested(CDataSource),
  spPr: nested(CShapeProps),
  layoutId: enumeration(ChartExLayout),
  dataLabels: reference(object => object instanceof CExtendedDataLabels),
  dataPt: list(nested(CDataPoint)),
  /** `id` of the data block that the series shows. */
  dataId: int32,
  layoutPr: nested(CSeriesLayoutProps),
  axisId: list(int32),
  hidden: bool,
  /**
   * Index of the series to which this one belongs. Used for the line of a pareto chart, which belongs to the columns.
   */
  ownerIdx: int32,
  formatIdx: int32,
  uniqueId: string,
}) {}

export class CExtendedSeries extends ChartPart<CExtendedSeriesProps> {
  readonly classNumber = ChartDFH.ExtendedSeries
  /** Labels of the points, as of the last layout. */
  pointLabels: readonly ShownText[] = []

  constructor(props = new CExtendedSeriesProps(), id?: string) {
    super(props, id)
  }

  get data(): Readonly<CExtendedDataBlock> | undefined {
    return this.drawing?.chartSpace.chartData?.findBlock(this.props.dataId)
  }
}

registerObjectClass(ChartDFH.ExtendedSeries, id => new CExtendedSeries(undefined, id))

export const extendedSeriesFields = partFields(CExtendedSeriesProps, ChartDFH.ExtendedSeriesFields)

export class CExtendedPlotAreaProps extends record({
  spPr: nested(CShapeProps),
  series: list(reference(object => object instanceof CExtendedSeries)),
}) {}

/** The only plot of an extended chart. */
export class CExtendedPlotArea extends ChartPart<CExtendedPlotAreaProps> {
  readonly classNumber = ChartDFH.ExtendedPlotArea

  constructor(props = new CExtendedPlotAreaProps(), id?: string) {
    super(props, id)
  }

  get series(): readonly CExtendedSeries[] {
    return this.props.series ?? []
  }
}

registerObjectClass(ChartDFH.ExtendedPlotArea, id => new CExtendedPlotArea(undefined, id))

export const extendedPlotAreaFields = partFields(CExtendedPlotAreaProps, ChartDFH.ExtendedPlotAreaFields)

// Axes

export class CCategoryScaling extends record({
  /** Gap between the bars, as a share of a bar's width. */
  gapWidth: automaticOrNumber,
}) {}

export class CValueScaling extends record({
  max: automaticOrNumber,
  min: automaticOrNumber,
  majorUnit: automaticOrNumber,
  minorUnit: automaticOrNumber,
}) {}

export class CExtendedAxisProps extends record({
  axId: int32,
  /** `axId` of the axis that this one crosses. */
  crossAx: int32,
  hidden: bool,
  /** Scaling of a category axis. Undefined for value axes. */
  catScaling: nested(CCategoryScaling),
  /** Scaling of a value axis. Undefined for category axes. */
  valScaling: nested(CValueScaling),
  title: reference(object => object instanceof CChartTitle),
  units: nested(CDisplayUnits),
  numFmt: nested(CChartNumberFormat),
  majorTickMarks: enumeration(TickMark),
  minorTickMarks: enumeration(TickMark),
  majorGridlines: nested(CShapeProps),
  minorGridlines: nested(CShapeProps),
  /** Whether the axis has labels. */
  tickLabels: bool,
  txPr: nested(CChartTextProps),
  spPr: nested(CShapeProps),
}) {}

export class CExtendedAxis extends ChartPart<CExtendedAxisProps> {
  readonly classNumber = ChartDFH.ExtendedAxis
  /** Labels as of the last layout. */
  labels: ShownText | undefined = undefined
  gridPens: GridPens = {}

  constructor(props = new CExtendedAxisProps(), id?: string) {
    super(props, id)
  }
}

registerObjectClass(ChartDFH.ExtendedAxis, id => new CExtendedAxis(undefined, id))

export const extendedAxisFields = partFields(CExtendedAxisProps, ChartDFH.ExtendedAxisFields)
