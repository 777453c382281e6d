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
  /** Degree of a polynomial trendline. */
  order: int32,
  /** Number of points in a moving average. */
  period: int32,
  /** How far the line continues after the last point, in units of the horizontal axis. */
  forward: double,
  /** How far the line begins before the first point, in units of the horizontal axis. */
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
