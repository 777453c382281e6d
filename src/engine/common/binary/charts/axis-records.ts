/*
 * Defines how the four kinds of chart axes are stored. One table gives the form of each property,
 * and the kind of axis selects the record numbers that go with it. On writing, the properties of
 * an axis are stored as child records. On reading, these records are collected in a `CAxisProps`
 * first, from which the axis object is then created.
 */
import { childRecords } from '../../base/records/forms'
import type { Kind } from '../../base/records/records'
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
import { CAxisScaling } from '../../charts/model/parts/records'
import { numbered } from '../stored-fields'
import {
  boolElement,
  codeElement,
  doubleElement,
  intElement,
  partOf,
  shapeProps,
  storedLines,
  textProps,
} from './chart-kinds'
import { dataLabel } from './label-records'
import { storedNumberFormat } from './layout-records'
import { axisNumbers, displayUnitNumbers, scalingNumbers } from './record-numbers'
import { storedTitle } from './title-and-legend'

const scaling = childRecords(
  CAxisScaling,
  numbered(scalingNumbers, {
    logBase: doubleElement,
    orientation: codeElement(AxisOrientation),
    max: doubleElement,
    min: doubleElement,
  }),
)

const displayUnits = childRecords(
  CDisplayUnits,
  numbered(displayUnitNumbers, {
    builtInUnit: codeElement(BuiltInUnit),
    custUnit: doubleElement,
    dispUnitsLbl: dataLabel,
  }),
)

const tickMark = codeElement(TickMark)
const timeUnit = codeElement(TimeUnit)

/**
 * A property has the same form on all kinds of axes, so a change here affects all four. Some empty
 * records carry meaning: an empty `delete` record is read as true, and gridlines exist as soon as
 * their record does, even without any formatting.
 */
const kinds = {
  axId: intElement,
  scaling,
  delete: boolElement,
  axPos: codeElement(AxisPosition),
  majorGridlines: storedLines,
  minorGridlines: storedLines,
  title: storedTitle,
  numFmt: storedNumberFormat,
  majorTickMark: tickMark,
  minorTickMark: tickMark,
  tickLblPos: codeElement(TickLabelPosition),
  spPr: shapeProps,
  txPr: textProps,
  crossAx: intElement,
  crosses: codeElement(AxisCrosses),
  crossesAt: doubleElement,
  auto: boolElement,
  lblAlgn: codeElement(LabelAlignment),
  lblOffset: intElement,
  noMultiLvlLbl: boolElement,
  tickLblSkip: intElement,
  tickMarkSkip: intElement,
  crossBetween: codeElement(CrossBetween),
  majorUnit: doubleElement,
  minorUnit: doubleElement,
  dispUnits: displayUnits,
  baseTimeUnit: timeUnit,
  majorTimeUnit: timeUnit,
  minorTimeUnit: timeUnit,
}

/**
 * `create` only runs on reading, after the properties are complete. Writing takes `props` from the
 * axis and ignores its class, so the caller must choose the entry that fits the axis.
 */
function axisOf(kind: AxisKind, create: (props: CAxisProps) => ChartAxis): Kind<ChartAxis> {
  return partOf(create, childRecords(CAxisProps, numbered(axisNumbers[kind], kinds)))
}

/**
 * The `Record` type demands an entry for each `AxisKind`, so a new kind doesn't compile until it
 * is added here.
 */
export const storedAxes: Readonly<Record<AxisKind, Kind<ChartAxis>>> = {
  category: axisOf('category', props => new CCategoryAxis(props)),
  value: axisOf('value', props => new CValueAxis(props)),
  date: axisOf('date', props => new CDateAxis(props)),
  series: axisOf('series', props => new CSeriesAxis(props)),
}
