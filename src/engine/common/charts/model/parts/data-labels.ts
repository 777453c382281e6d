import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, int32, list, nested, record, reference, string } from '../../../base/records/records'
import { bytes } from '../../../drawing/format/bytes-kind'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { LabelPosition } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields } from './chart-part'
import { CChartNumberFormat, CChartTextProps, CManualLayout } from './records'
import { ChartTextPart, CLabelText } from './text-part'

/** Fields that the labels of a series and the label of a point have in common. */
const common = {
  delete: bool,
  dLblPos: enumeration(LabelPosition),
  numFmt: nested(CChartNumberFormat),
  /** Text between the parts of the label. */
  separator: string,
  showBubbleSize: bool,
  showCatName: bool,
  showLegendKey: bool,
  showPercent: bool,
  showSerName: bool,
  showVal: bool,
  /** Whether the texts come from cells, see `datalabelsRange` of the series. */
  showDataLabelsRange: bool,
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
}

export class CDataLabelProps extends record({
  ...common,
  /** Index of the point. */
  idx: int32,
  layout: nested(CManualLayout),
  tx: nested(CLabelText),
  /** Records of newer programs. They are not read, but saved again unchanged. */
  keptExtension: bytes,
}) {}

/** Label of a point, of a trendline, or of the units of an axis. */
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
  /** Labels of points that differ from those of the series. */
  dLbl: list(dataLabelReference),
  showLeaderLines: bool,
  leaderLines: nested(CShapeProps),
  /** Records of newer programs. They are not read, but saved again unchanged. */
  keptExtension: bytes,
}) {}

/** Labels of a series, or of all series of a plot that have no labels of their own. */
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
