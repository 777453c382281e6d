import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, nested, record } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { SideAlignment } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { partFields } from './chart-part'
import { CChartTextProps, CManualLayout } from './records'
import { ChartTextPart, CLabelText } from './text-part'

export class CChartTitleProps extends record({
  layout: nested(CManualLayout),
  /** Whether the title covers a part of the plot, which then leaves no room for it. */
  overlay: bool.default(false),
  spPr: nested(CShapeProps),
  tx: nested(CLabelText),
  txPr: nested(CChartTextProps),
  /** Position along the side of the chart. Only used for extended charts. */
  align: enumeration(SideAlignment),
}) {}

/** Title of a chart or of an axis. */
export class CChartTitle extends ChartTextPart<CChartTitleProps> {
  readonly classNumber = ChartDFH.Title

  constructor(props = new CChartTitleProps(), id?: string) {
    super(props, id)
  }

  setText(text: Readonly<CLabelText> | undefined): void {
    titleFields.tx.set(this, text)
  }
}

registerObjectClass(ChartDFH.Title, id => new CChartTitle(undefined, id))

export const titleFields = partFields(CChartTitleProps, ChartDFH.TitleFields)
