/*
 * Converts the axes of a chart between model objects and plain JSON. One table of properties
 * serves all four kinds of axis, and the `type` text decides which class is created on reading.
 * Writing starts from the kind of the axis, takes its pair from `forms`, and then corrects two
 * properties that depend on the rest of the plot area: the crossed axis and `crossBetween`.
 * Reading has no such step and only looks up the format by its type.
 */
import { enumeration, type Kind } from '../../base/records/records'
import {
  AxisCrosses,
  AxisOrientation,
  AxisPosition,
  BuiltInUnit,
  CrossBetween,
  LabelAlignment,
  TickLabelPosition,
  TickMark,
  TimeUnit,
} from '../../charts/model/chart-codes'
import { getCrossBetween } from '../../charts/layout/axis-grid'
import { partnerOf } from '../../charts/model/main-axes'
import {
  CAxisProps,
  CCategoryAxis,
  CDateAxis,
  CDisplayUnits,
  CSeriesAxis,
  CValueAxis,
  type AxisKind,
  type ChartAxis,
} from '../../charts/model/parts/axes'
import { CChartPlotArea } from '../../charts/model/parts/plot-area'
import { CAxisScaling } from '../../charts/model/parts/records'
import { isObject, jsonObject, jsonValue, namedOr, asText } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { numFmt, partOf, txPr } from './chart-forms'
import { dLbl } from './labels'
import { title } from './titles'

export const dispUnits = jsonObject(CDisplayUnits, { builtInUnit: enumeration(BuiltInUnit), dispUnitsLbl: dLbl })

const tickMark = enumeration(TickMark)
const timeUnit = enumeration(TimeUnit)

/**
 * Kept apart from the table below because shownCrossing also needs it to turn a computed value
 * into its JSON form.
 */
const crossBetween = namedOr(CrossBetween, CrossBetween.midCat)

const axisProps = jsonObject(CAxisProps, {
  auto: 'auto',
  axId: 'axId',
  axPos: enumeration(AxisPosition),
  baseTimeUnit: timeUnit,
  majorTimeUnit: timeUnit,
  minorTimeUnit: timeUnit,
  crossAx: 'crossAx',
  crossBetween,
  crosses: enumeration(AxisCrosses),
  crossesAt: 'crossesAt',
  delete: 'delete',
  dispUnits,
  lblAlgn: enumeration(LabelAlignment),
  lblOffset: 'lblOffset',
  majorGridlines: spPr,
  minorGridlines: spPr,
  majorTickMark: tickMark,
  minorTickMark: tickMark,
  majorUnit: 'majorUnit',
  minorUnit: 'minorUnit',
  noMultiLvlLbl: 'noMultiLvlLbl',
  numFmt,
  scaling: jsonObject(CAxisScaling, { orientation: enumeration(AxisOrientation) }),
  spPr,
  tickLblPos: enumeration(TickLabelPosition),
  tickLblSkip: 'tickLblSkip',
  tickMarkSkip: 'tickMarkSkip',
  title,
  txPr,
})

/**
 * Pairs the JSON type with the format for each kind. The formats differ only in the class that
 * they create, so a property added to axisProps reaches all four.
 */
const forms: Readonly<Record<AxisKind, readonly [type: string, form: Kind<ChartAxis>]>> = {
  category: ['catAx', partOf<CAxisProps, ChartAxis>(props => new CCategoryAxis(props), axisProps)],
  value: ['valAx', partOf<CAxisProps, ChartAxis>(props => new CValueAxis(props), axisProps)],
  date: ['dateAx', partOf<CAxisProps, ChartAxis>(props => new CDateAxis(props), axisProps)],
  series: ['serAx', partOf<CAxisProps, ChartAxis>(props => new CSeriesAxis(props), axisProps)],
}
/**
 * The pairs in `forms` are already entries of a map: 'valAx' leads to the format that creates a
 * CValueAxis. An unknown type finds nothing, and the axis is then read as undefined.
 */
const byType = new Map(Object.values(forms))

/**
 * Returns the `crossBetween` value with which an axis is drawn if it doesn't set one. Writing any other value would cut
 * off its columns.
 */
function shownCrossing(axis: ChartAxis): unknown {
  const { parent } = axis
  const partner = partnerOf(axis)
  // The value is computed from the partner, not from the axis itself. Without a partner or a plot
  // area as parent, midCat is used.
  const shown = partner && parent instanceof CChartPlotArea ? getCrossBetween(partner, parent, false) : undefined
  return crossBetween.toPlain(shown ?? CrossBetween.midCat)
}

/** JSON format of an axis. The id of the axis that it crosses is written only if that axis exists. */
export const axis: Kind<ChartAxis> = jsonValue<ChartAxis>(
  value => {
    const [type, form] = forms[value.axisKind]
    const plain = form.toPlain(value)
    if (!isObject(plain)) return undefined
    // An axis that isn't in a plot area doesn't count as alone, so it keeps its `crossAx`. The
    // entries spread after `plain` replace those of the same name.
    const isAlone = value.parent instanceof CChartPlotArea && !partnerOf(value)
    return {
      ...plain,
      ...(isAlone && { crossAx: undefined }),
      ...(value.axisKind === 'value' && { crossBetween: plain.crossBetween ?? shownCrossing(value) }),
      type,
    }
  },
  plain => (isObject(plain) ? byType.get(asText(plain.type) ?? '')?.fromPlain(plain) : undefined),
)

export const [writeDispUnits, readDispUnits] = operations(dispUnits)
