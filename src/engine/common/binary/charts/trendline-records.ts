/** The binary form of trendlines and error bars. */
import { childRecords } from '../../base/records/forms'
import { string, type Kind } from '../../base/records/records'
import { ErrorBarDirection, ErrorBarType, ErrorValueType, TrendlineType } from '../../charts/model/chart-codes'
import { CErrorBars, CErrorBarsProps } from '../../charts/model/parts/error-bars'
import { CChartTrendline, CChartTrendlineProps } from '../../charts/model/parts/trendline'
import { numbered } from '../stored-fields'
import { boolElement, codeElement, doubleElement, intElement, partOf, shapeProps } from './chart-kinds'
import { valueSource } from './data-sources'
import { trendlineLabel } from './label-records'
import { errorBarNumbers, trendlineNumbers } from './record-numbers'

/**
 * Reading first fills a `CChartTrendlineProps` from the child records, and `partOf` then makes the
 * trendline from it. The name is a plain string, whereas the numbers, flags and codes use the
 * element forms. Series store a repeated list of these, so one series can have several trendlines.
 */
export const trendline: Kind<CChartTrendline> = partOf(
  props => new CChartTrendline(props),
  childRecords(
    CChartTrendlineProps,
    numbered(trendlineNumbers, {
      name: string,
      spPr: shapeProps,
      trendlineType: codeElement(TrendlineType),
      order: intElement,
      period: intElement,
      forward: doubleElement,
      backward: doubleElement,
      intercept: doubleElement,
      dispRSqr: boolElement,
      dispEq: boolElement,
      trendlineLbl: trendlineLabel,
    }),
  ),
)

/**
 * Built like `trendline`, and also repeated within a series. `plus` and `minus` are data sources
 * of the same form as the values of a series, so each can hold a length per point, while `val` is
 * a single number.
 */
export const errorBars: Kind<CErrorBars> = partOf(
  props => new CErrorBars(props),
  childRecords(
    CErrorBarsProps,
    numbered(errorBarNumbers, {
      errDir: codeElement(ErrorBarDirection),
      errBarType: codeElement(ErrorBarType),
      errValType: codeElement(ErrorValueType),
      noEndCap: boolElement,
      plus: valueSource,
      minus: valueSource,
      val: doubleElement,
      spPr: shapeProps,
    }),
  ),
)
