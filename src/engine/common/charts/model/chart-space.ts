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

/** A place in the chart: x and y are shares of its width and height. */
export class CRelativePoint extends record({ x: double, y: double }) {}

/** A drawing that lies over the chart. It reaches up to `to`, or is as large as `ext`, in mm. */
export class CUserShape extends record({
  from: part(CRelativePoint),
  to: nested(CRelativePoint),
  ext: nested(CRelativePoint),
  object: reference(object => object instanceof GraphicObjectBase),
}) {}

/** What a chart holds beside that of every drawing. */
export class CChartSpaceProps extends record({
  chart: reference(object => object instanceof CChartModel),
  clrMapOvr: nested(CColorMapping),
  /** Dates count from 1904. */
  date1904: bool.default(false),
  externalData: nested(CChartExternalData),
  /** The workbook with the data, as it stands in the file. */
  workbookData: bytes,
  /** The workbook elsewhere that the data comes from. */
  externalReference: nested(ChartExternalDataLink),
  lang: string,
  pivotSource: nested(CPivotSource),
  printSettings: nested(CChartPrintSettings),
  protection: nested(CChartProtection),
  roundedCorners: bool.default(false),
  /** From 1 to 48: how everything looks that says nothing itself. */
  style: int32.default(2),
  /** Of all text in the chart. */
  txPr: nested(CChartTextProps),
  userShapes: list(nested(CUserShape)),
  /** The look that was chosen last. Either both are there, or none. */
  chartStyle: nested(CChartStyleDef),
  chartColors: nested(CChartColors),
  /** Holds inside of the chart in place of the document's theme. */
  themeOverride: reference(object => object instanceof CDrawingTheme),
  /** Only of extended charts. */
  chartData: nested(CExtendedData),
}) {}
