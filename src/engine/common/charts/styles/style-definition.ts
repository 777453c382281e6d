import { CRunProps } from '../../../word/text/props/run-props'
import { double, enumeration, int32, list, nested, part, record } from '../../base/records/records'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { CDrawingColor } from '../../drawing/format/colors'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CFontRef, CStyleRef } from '../../drawing/format/shape-styles'
import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import { MarkerSymbol } from '../model/chart-codes'

/** How one kind of part looks: styles of the theme, and over them what the entry says itself. */
export class CChartStyleEntry extends record({
  lnRef: part(CStyleRef),
  /** The width of the theme's line is multiplied by it. */
  lineWidthScale: double,
  fillRef: part(CStyleRef),
  effectRef: part(CStyleRef),
  fontRef: part(CFontRef),
  defRPr: nested(CRunProps),
  bodyPr: nested(CTextBodyProps),
  spPr: nested(CShapeProps),
}) {}

export class CMarkerLayout extends record({
  symbol: enumeration(MarkerSymbol),
  /** In points. */
  size: int32,
}) {}

const entry = nested(CChartStyleEntry)

/** The entries in the order of their codes in files, which begin with 1. */
const entries = {
  axisTitle: entry,
  categoryAxis: entry,
  chartArea: entry,
  dataLabel: entry,
  dataLabelCallout: entry,
  dataPoint: entry,
  dataPoint3D: entry,
  dataPointLine: entry,
  dataPointMarker: entry,
  dataPointWireframe: entry,
  dataTable: entry,
  downBar: entry,
  dropLine: entry,
  errorBar: entry,
  floor: entry,
  gridlineMajor: entry,
  gridlineMinor: entry,
  hiLoLine: entry,
  leaderLine: entry,
  legend: entry,
  plotArea: entry,
  plotArea3D: entry,
  seriesAxis: entry,
  seriesLine: entry,
  title: entry,
  trendline: entry,
  trendlineLabel: entry,
  upBar: entry,
  valueAxis: entry,
  wall: entry,
}

export type StyleEntryName = keyof typeof entries

export const entryNames = Object.keys(entries) as readonly StyleEntryName[]

/** How all parts of a chart look. */
export class CChartStyleDef extends record({ id: int32, ...entries, markerLayout: nested(CMarkerLayout) }) {
  /** `type` is the code in files. Unknown ones are left out. */
  setEntryByType(type: number, given: Readonly<CChartStyleEntry>): void {
    const name = entryNames[type - 1]
    if (name) this[name] = given
  }
}

/** How many series or points share the colours of a list. */
export const ColorMethod = {
  acrossLinear: 0,
  acrossLinearReversed: 1,
  /** One after the other, then again in the next variation. */
  cycle: 2,
  withinLinear: 3,
  withinLinearReversed: 4,
} as const
export type ColorMethod = (typeof ColorMethod)[keyof typeof ColorMethod]

export class CChartColors extends record({
  id: int32,
  method: enumeration(ColorMethod),
  colors: list(nested(CDrawingColor)),
  variations: list(nested(CColorModifierList)),
}) {}
