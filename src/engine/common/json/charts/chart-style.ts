import { enumeration, list, type Kind } from '../../base/records/records'
import { MarkerSymbol } from '../../charts/model/chart-codes'
import {
  CChartColors,
  CChartStyleDef,
  CChartStyleEntry,
  CMarkerLayout,
  ColorMethod,
} from '../../charts/styles/style-definition'
import { CColorModifier, CColorModifierList } from '../../drawing/format/color-modifiers'
import { color } from '../colors'
import { jsonObject } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { fontRef, styleRef } from '../style-references'
import { bodyPr } from '../text/body-props'
import { rPr } from '../text/run-and-paragraph-props'

const entry: Kind<CChartStyleEntry> = jsonObject(CChartStyleEntry, {
  lnRef: styleRef,
  lineWidthScale: 'lineWidthScale',
  fillRef: styleRef,
  effectRef: styleRef,
  fontRef,
  spPr,
  defRPr: rPr,
  bodyPr,
})

export const chartStyle = jsonObject(CChartStyleDef, {
  id: 'id',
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
  markerLayout: jsonObject(CMarkerLayout, { symbol: enumeration(MarkerSymbol) }),
})

export const chartColors = jsonObject(CChartColors, {
  id: 'id',
  method: ['meth', enumeration(ColorMethod)],
  colors: list(color),
  variations: ['variation', list(jsonObject(CColorModifierList, { mods: list(jsonObject(CColorModifier, {})) }))],
})

export const [writeChartStyle, readChartStyle] = operations(chartStyle)
