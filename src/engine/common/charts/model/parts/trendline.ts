import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, double, enumeration, int32, nested, record, reference, string } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { TrendlineType } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields } from './chart-part'
import { dataLabelReference } from './data-labels'

export class CChartTrendlineProps extends record({
  trendlineType: enumeration(TrendlineType).default(TrendlineType.linear),
  name: string,
  /** Of a polynomial. */
  order: int32,
  /** Of a moving average. */
  period: int32,
  /** How far the line goes on beyond the points. */
  forward: double,
  backward: double,
  intercept: double,
  dispEq: bool,
  dispRSqr: bool,
  spPr: nested(CShapeProps),
  trendlineLbl: dataLabelReference,
}) {}

export class CChartTrendline extends ChartPart<CChartTrendlineProps> {
  readonly classNumber = ChartDFH.Trendline

  constructor(props = new CChartTrendlineProps(), id?: string) {
    super(props, id)
  }
}

registerObjectClass(ChartDFH.Trendline, id => new CChartTrendline(undefined, id))

export const trendlineFields = partFields(CChartTrendlineProps, ChartDFH.TrendlineFields)

export const trendlineReference = reference(object => object instanceof CChartTrendline)
