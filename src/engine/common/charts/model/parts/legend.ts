import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, list, nested, record } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { LegendPosition, SideAlignment } from '../chart-codes'
import type { FillBox } from '../../../graphics/renderer-base'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../labels/shown-texts'
import { ChartPart, partFields } from './chart-part'
import { CChartTextProps, CLegendEntry, CManualLayout } from './records'

export class CChartLegendProps extends record({
  legendPos: enumeration(LegendPosition).default(LegendPosition.r),
  /** Entries that are left out or have their own text properties. */
  legendEntry: list(nested(CLegendEntry)),
  layout: nested(CManualLayout),
  /** Whether the legend can cover the plot area. Otherwise the plot area leaves room for it. */
  overlay: bool.default(false),
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
  /** Position of the legend along its side. Only extended charts have it. */
  align: enumeration(SideAlignment),
}) {}

/** Legend of a chart. It shows which colour belongs to which series. */
export class CChartLegend extends ChartPart<CChartLegendProps> {
  readonly classNumber = ChartDFH.Legend
  /** Position and size in the chart, in mm. */
  box: FillBox | undefined = undefined
  /** Entries as of the last layout. */
  entries: readonly ShownText[] = []

  constructor(props = new CChartLegendProps(), id?: string) {
    super(props, id)
  }
}

registerObjectClass(ChartDFH.Legend, id => new CChartLegend(undefined, id))

export const legendFields = partFields(CChartLegendProps, ChartDFH.LegendFields)
