import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, int32, list, nested, record, reference, string } from '../../../base/records/records'
import { bytes } from '../../../drawing/format/bytes-kind'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { LabelPosition } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields } from './chart-part'
import { CChartNumberFormat, CChartTextProps, CManualLayout } from './records'
import { ChartTextPart, CLabelText } from './text-part'

/** What both the labels of a series and that of a point have. */
const common = {
  delete: bool,
  dLblPos: enumeration(LabelPosition),
  numFmt: nested(CChartNumberFormat),
  /** Stands between the shown parts. */
  separator: string,
  showBubbleSize: bool,
  showCatName: bool,
  showLegendKey: bool,
  showPercent: bool,
  showSerName: bool,
  showVal: bool,
  /** The texts come from cells: see `datalabelsRange` of the series. */
  showDataLabelsRange: bool,
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
}

export class CDataLabelProps extends record({
  ...common,
  /** Of the point. */
  idx: int32,
  layout: nested(CManualLayout),
  tx: nested(CLabelText),
  /** Records of newer programs that nobody reads. */
  keptExtension: bytes,
}) {}

/** The label of a point, of a trendline, or of the units of an axis. */
export class CDataLabel extends ChartTextPart<CDataLabelProps> {
  readonly classNumber = ChartDFH.DataLabel

  constructor(props = new CDataLabelProps(), id?: string) {
    super(props, id)
  }

  setText(text: Readonly<CLabelText> | undefined): void {
    dataLabelFields.tx.set(this, text)
  }
}

registerObjectClass(ChartDFH.DataLabel, id => new CDataLabel(undefined, id))

export const dataLabelFields = partFields(CDataLabelProps, ChartDFH.DataLabelFields)

export const dataLabelReference = reference(object => object instanceof CDataLabel)

export class CDataLabelsProps extends record({
  ...common,
  /** Of points whose labels are others than those of the series. */
  dLbl: list(dataLabelReference),
  showLeaderLines: bool,
  leaderLines: nested(CShapeProps),
  /** Records of newer programs that nobody reads. */
  keptExtension: bytes,
}) {}

/** The labels of a series, or of all series of a plot that have none. */
export class CDataLabels extends ChartPart<CDataLabelsProps> {
  readonly classNumber = ChartDFH.DataLabels

  constructor(props = new CDataLabelsProps(), id?: string) {
    super(props, id)
  }

  findLabel(pointIndex: number): CDataLabel | undefined {
    return this.props.dLbl?.find(({ props }) => props.idx === pointIndex)
  }
}

registerObjectClass(ChartDFH.DataLabels, id => new CDataLabels(undefined, id))

export const dataLabelsFields = partFields(CDataLabelsProps, ChartDFH.DataLabelsFields)

export const dataLabelsReference = reference(object => object instanceof CDataLabels)
