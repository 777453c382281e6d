import { ChartExternalDataLink } from '../../base/external-data-link'
import { bool, double, int32, list, nested, part, record, reference, string } from '../../base/records/records'
import { bytes } from '../../drawing/format/bytes-kind'
import { CColorMapping } from '../../drawing/format/color-mapping'
import { CDrawingTheme } from '../../drawing/format/theme'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { CChartColors, CChartStyleDef } from '../styles/style-definition'
import { CChartModel } from './parts/chart-model'
import { CExtendedData } from './parts/extended-parts'
import {
  CChartExternalData,
  CChartPrintSettings,
  CChartProtection,
  CChartTextProps,
  CPivotSource,
} from './parts/records'

/** A position in a chart. `x` and `y` are shares of its width and height. */
export class CRelativePoint extends record({ x: double, y: double }) {}

/** A drawing on top of a chart. It ends at `to` or has the size `ext`, in mm. */
export class CUserShape extends record({
  from: part(CRelativePoint),
  to: nested(CRelativePoint),
  ext: nested(CRelativePoint),
  object: reference(object => object instanceof GraphicObjectBase),
}) {}

/** Content of a chart, in addition to the properties that all drawings have. */
export class CChartSpaceProps extends record({
  chart: reference(object => object instanceof CChartModel),
  clrMapOvr: nested(CColorMapping),
  /** Whether dates count from 1904. */
  date1904: bool.default(false),
  externalData: nested(CChartExternalData),
  /** Workbook with the chart's data, as it is stored in the file. */
  workbookData: bytes,
  /** Link to another workbook that contains the chart's data. */
  externalReference: nested(ChartExternalDataLink),
  lang: string,
  pivotSource: nested(CPivotSource),
  printSettings: nested(CChartPrintSettings),
  protection: nested(CChartProtection),
  roundedCorners: bool.default(false),
  /** Number of the chart style, from 1 to 48. Used for parts without formatting of their own. */
  style: int32.default(2),
  /** Formatting for all texts in the chart. */
  txPr: nested(CChartTextProps),
  userShapes: list(nested(CUserShape)),
  /** Style that was applied last. Only set together with `chartColors`. */
  chartStyle: nested(CChartStyleDef),
  /** Colours that were applied last. Only set together with `chartStyle`. */
  chartColors: nested(CChartColors),
  /** Theme that replaces the document's theme in this chart. */
  themeOverride: reference(object => object instanceof CDrawingTheme),
  /** Data of an extended chart. Undefined for other charts. */
  chartData: nested(CExtendedData),
}) {}
