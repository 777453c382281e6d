import { CRunProps } from '../../../word/text/props/run-props'
import { double, enumeration, int32, list, nested, part, record } from '../../base/records/records'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { CDrawingColor } from '../../drawing/format/colors'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CFontRef, CStyleRef } from '../../drawing/format/shape-styles'
import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import { MarkerSymbol } from '../model/chart-codes'

/** Style of one kind of chart part: references to styles of the theme, and properties that override them. */
export class CChartStyleEntry extends record({
  lnRef: part(CStyleRef),
  /** Factor by which the line width of the theme is multiplied. */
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
  /** Size of markers, in points. */
  size: int32,
}) {}

const entry = nested(CChartStyleEntry)

/** Style entries in the order of their codes in files, which begin with 1. */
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

/** Styles for all parts of a chart. */
export class CChartStyleDef extends record({ id: int32, ...entries, markerLayout: nested(CMarkerLayout) }) {
  /** Sets an entry by its code in files. Unknown codes are ignored. */
  setEntryByType(type: number, entry: Readonly<CChartStyleEntry>): void {
    const name = entryNames[type - 1]
    if (name) this[name] = entry
  }
}

/** Ways to distribute a list of colours among series or points. */
export const ColorMethod = {
  acrossLinear: 0,
  acrossLinearReversed: 1,
  /** Uses the colours one after the other, then again in the next variation. */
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
