/*
 * Models the error bars of a chart as a part whose whole state is one record, changed through
 * setters that `partFields` creates and that tell the chart what to redo.
 */
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, double, enumeration, nested, record, reference } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { ErrorBarDirection, ErrorBarType, ErrorValueType } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields } from './chart-part'
import { CDataSource } from './records'

/**
 * `putProps` finds cell references in `plus` and `minus`, so in a chart, a source with another `f`
 * can trigger `onReferencesChanged`.
 */
export class CErrorBarsProps extends record({
  errDir: enumeration(ErrorBarDirection).default(ErrorBarDirection.y),
  errBarType: enumeration(ErrorBarType).default(ErrorBarType.both),
  errValType: enumeration(ErrorValueType),
  noEndCap: bool,
  /** Length of each point's bar towards greater values, for custom error bars. */
  plus: nested(CDataSource),
  /** Length of each point's bar towards smaller values, for custom error bars. */
  minus: nested(CDataSource),
  val: double,
  spPr: nested(CShapeProps),
}) {}

export class CErrorBars extends ChartPart<CErrorBarsProps> {
  readonly classNumber = ChartDFH.ErrorBars

  constructor(props = new CErrorBarsProps(), id?: string) {
    super(props, id)
  }
}

// Passing undefined selects the constructor's default, an empty record, while the id is handed on
// unchanged.
registerObjectClass(ChartDFH.ErrorBars, id => new CErrorBars(undefined, id))

export const errorBarsFields = partFields(CErrorBarsProps, ChartDFH.ErrorBarsFields)

export const errorBarsReference = reference(object => object instanceof CErrorBars)
