/*
 * Describes the JSON of a chart's style definition and of its color set. A style has one entry for
 * each name in `entryNames`, and all of them share the format `entry`, which joins style
 * references with direct formatting.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import { MarkerSymbol } from '../../charts/model/chart-codes'
import {
  CChartColors,
  CChartStyleDef,
  CChartStyleEntry,
  CMarkerLayout,
  ColorMethod,
  entryNames,
  type StyleEntryName,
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

/**
 * The entries are generated from `entryNames`, so a new name there is written and read without a
 * change here. The cast is needed because Object.fromEntries loses the names of the keys.
 */
export const chartStyle = jsonObject(CChartStyleDef, {
  id: 'id',
  ...(Object.fromEntries(entryNames.map(name => [name, entry])) as Record<StyleEntryName, typeof entry>),
  markerLayout: jsonObject(CMarkerLayout, { symbol: enumeration(MarkerSymbol) }),
})

/**
 * Two properties have other names in the JSON: `method` is stored as `meth` and `variations` as
 * `variation`.
 */
export const chartColors = jsonObject(CChartColors, {
  id: 'id',
  method: ['meth', enumeration(ColorMethod)],
  colors: list(color),
  variations: ['variation', list(jsonObject(CColorModifierList, { mods: list(jsonObject(CColorModifier, {})) }))],
})

export const [writeChartStyle, readChartStyle] = operations(chartStyle)
