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
import type { ShownText } from '../shown-texts'
import { ChartPart, partFields, type HoldingRecord } from './chart-part'
import { dataLabelReference } from './data-labels'
import { CAxisScaling, CChartNumberFormat, CChartTextProps } from './records'
import { CChartTitle } from './title'

/** What the numbers of an axis are divided by before they are shown. */
export class CDisplayUnits
  extends record({
    builtInUnit: enumeration(BuiltInUnit),
    custUnit: double,
    /** Names the unit at the axis. */
    dispUnitsLbl: dataLabelReference,
  })
  implements HoldingRecord
{
  get holdsParts(): true {
    return true
  }
}

/** What axes hold, whatever their kind: one table, since unset rows cost nothing. */
export class CAxisProps extends record({
  /** Unique in its plot area. Plots and the axis' partner name it so. */
  axId: int32,
  scaling: nested(CAxisScaling),
  /** The axis is hidden. Its scale counts all the same. */
  delete: bool,
  axPos: enumeration(AxisPosition),
  /** The lines' properties, perhaps empty; unset: there are none. */
  majorGridlines: nested(CShapeProps),
  minorGridlines: nested(CShapeProps),
  title: reference(object => object instanceof CChartTitle),
  numFmt: nested(CChartNumberFormat),
  majorTickMark: enumeration(TickMark),
  minorTickMark: enumeration(TickMark),
  tickLblPos: enumeration(TickLabelPosition),
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
  /** The `axId` of the partner that the axis crosses. Files can name one that is not there. */
  crossAx: int32,
  /** Where the axis stands on its partner, unless `crossesAt` says it. */
  crosses: enumeration(AxisCrosses),
  crossesAt: double,

  // Of category and date axes; the skips also of series axes

  auto: bool,
  lblAlgn: enumeration(LabelAlignment),
  /** The distance of the labels, in per cent. */
  lblOffset: int32,
  noMultiLvlLbl: bool,
  tickLblSkip: int32,
  tickMarkSkip: int32,

  // Of value and date axes

  crossBetween: enumeration(CrossBetween),
  majorUnit: double,
  minorUnit: double,
  dispUnits: nested(CDisplayUnits),
  baseTimeUnit: enumeration(TimeUnit),
  majorTimeUnit: enumeration(TimeUnit),
  minorTimeUnit: enumeration(TimeUnit),
}) {}

/** What gridlines are painted with; missing where there are none. */
export interface GridPens {
  readonly major?: Readonly<CLineSpec> | undefined
  readonly minor?: Readonly<CLineSpec> | undefined
}

export type AxisKind = 'category' | 'value' | 'date' | 'series'

export abstract class ChartAxis extends ChartPart<CAxisProps> {
  abstract readonly axisKind: AxisKind
  /** As they were laid out last. */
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

/** Runs into the depth of a chart in space. */
export class CSeriesAxis extends ChartAxis {
  readonly classNumber = ChartDFH.SeriesAxis
  readonly axisKind = 'series'
}

registerObjectClass(ChartDFH.SeriesAxis, id => new CSeriesAxis(undefined, id))

export const axisFields = partFields(CAxisProps, ChartDFH.AxisFields)
