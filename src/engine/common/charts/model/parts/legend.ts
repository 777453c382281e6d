import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, list, nested, record } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { LegendPosition, SideAlignment } from '../chart-codes'
import type { FillBox } from '../../../graphics/renderer-base'
import { ChartDFH } from '../chart-dfh'
import type { ShownText } from '../shown-texts'
import { ChartPart, partFields } from './chart-part'
import { CChartTextProps, CLegendEntry, CManualLayout } from './records'

export class CChartLegendProps extends record({
  legendPos: enumeration(LegendPosition).default(LegendPosition.r),
  /** Those that are left out, or have text properties of their own. */
  legendEntry: list(nested(CLegendEntry)),
  layout: nested(CManualLayout),
  /** The plot makes no room for it. */
  overlay: bool.default(false),
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
  /** Only of extended charts: where it stands along its side. */
  align: enumeration(SideAlignment),
}) {}

/** Says which colour is which series. */
export class CChartLegend extends ChartPart<CChartLegendProps> {
  readonly classNumber = ChartDFH.Legend
  /** Where it stands in the chart, in mm. */
  box: FillBox | undefined = undefined
  /** As they were laid out last. */
  entries: readonly ShownText[] = []

  constructor(props = new CChartLegendProps(), id?: string) {
    super(props, id)
  }
}

registerObjectClass(ChartDFH.Legend, id => new CChartLegend(undefined, id))

export const legendFields = partFields(CChartLegendProps, ChartDFH.LegendFields)
