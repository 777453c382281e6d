import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, double, enumeration, int32, nested, record, reference } from '../../../base/records/records'
import type { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import {
  AxisCrosses,
  AxisPosition,
  BuiltInUnit,
  CrossBetween,
  LabelAlignment,
  TickLabelPosition,
  TickMark,
  TimeUnit,
} from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../labels/shown-texts'
import { ChartPart, partFields, type HoldingRecord } from './chart-part'
import { dataLabelReference } from './data-labels'
import { CAxisScaling, CChartNumberFormat, CChartTextProps } from './records'
import { CChartTitle } from './title'

/** Unit in which the numbers of an axis are shown, such as thousands. */
export class CDisplayUnits
  extends record({
    builtInUnit: enumeration(BuiltInUnit),
    custUnit: double,
    /** Label at the axis that names the unit. */
    dispUnitsLbl: dataLabelReference,
  })
  implements HoldingRecord
{
  get holdsParts(): true {
    return true
  }
}

/** Properties of all kinds of axes. They share one record type, because unset fields cost nothing. */
export class CAxisProps extends record({
  /** Identifies the axis in its plot area. Plots and the axis that crosses it refer to this id. */
  axId: int32,
  scaling: nested(CAxisScaling),
  /** Whether the axis is hidden. Its scale is still used. */
  delete: bool,
  axPos: enumeration(AxisPosition),
  /** Line properties, possibly empty. Undefined if there are no major gridlines. */
  majorGridlines: nested(CShapeProps),
  /** Line properties, possibly empty. Undefined if there are no minor gridlines. */
  minorGridlines: nested(CShapeProps),
  title: reference(object => object instanceof CChartTitle),
  numFmt: nested(CChartNumberFormat),
  majorTickMark: enumeration(TickMark),
  minorTickMark: enumeration(TickMark),
  tickLblPos: enumeration(TickLabelPosition),
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
  /** `axId` of the axis that this one crosses. Files can contain the id of a missing axis. */
  crossAx: int32,
  /** Where this axis crosses the other one, unless `crossesAt` is set. */
  crosses: enumeration(AxisCrosses),
  crossesAt: double,

  // Category and date axes. Series axes also use the two skips.

  auto: bool,
  lblAlgn: enumeration(LabelAlignment),
  /** Distance between the axis and its labels, in per cent of the usual distance. */
  lblOffset: int32,
  noMultiLvlLbl: bool,
  tickLblSkip: int32,
  tickMarkSkip: int32,

  // Value and date axes

  crossBetween: enumeration(CrossBetween),
  majorUnit: double,
  minorUnit: double,
  dispUnits: nested(CDisplayUnits),
  baseTimeUnit: enumeration(TimeUnit),
  majorTimeUnit: enumeration(TimeUnit),
  minorTimeUnit: enumeration(TimeUnit),
}) {}

/** Lines with which gridlines are painted. Undefined for gridlines that the axis doesn't have. */
export interface GridPens {
  readonly major?: Readonly<CLineSpec> | undefined
  readonly minor?: Readonly<CLineSpec> | undefined
}

export type AxisKind = 'category' | 'value' | 'date' | 'series'

export abstract class ChartAxis extends ChartPart<CAxisProps> {
  abstract readonly axisKind: AxisKind
  /** Labels as of the last layout. */
  labels: ShownText | undefined = undefined
  gridPens: GridPens = {}

  constructor(props = new CAxisProps(), id?: string) {
    super(props, id)
  }

  get isHorizontal(): boolean {
    const { axPos } = this.props
    return axPos === AxisPosition.b || axPos === AxisPosition.t
  }
}

export class CCategoryAxis extends ChartAxis {
  readonly classNumber = ChartDFH.CategoryAxis
  readonly axisKind = 'category'
}

registerObjectClass(ChartDFH.CategoryAxis, id => new CCategoryAxis(undefined, id))

export class CValueAxis extends ChartAxis {
  readonly classNumber = ChartDFH.ValueAxis
  readonly axisKind = 'value'
}

registerObjectClass(ChartDFH.ValueAxis, id => new CValueAxis(undefined, id))

export class CDateAxis extends ChartAxis {
  readonly classNumber = ChartDFH.DateAxis
  readonly axisKind = 'date'
}

registerObjectClass(ChartDFH.DateAxis, id => new CDateAxis(undefined, id))

/** Axis for the depth of a 3-D chart. */
export class CSeriesAxis extends ChartAxis {
  readonly classNumber = ChartDFH.SeriesAxis
  readonly axisKind = 'series'
}

registerObjectClass(ChartDFH.SeriesAxis, id => new CSeriesAxis(undefined, id))

export const axisFields = partFields(CAxisProps, ChartDFH.AxisFields)
