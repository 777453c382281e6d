import { setFields } from '../../base/records/recorded-fields'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { applyStyle } from '../styles/apply-style'
import {
  AxisCrosses,
  AxisOrientation,
  BuiltInUnit,
  CrossBetween,
  CrossingRule,
  GridlinesChoice,
  TickLabelPosition,
  TickMark,
  type TimeUnit,
} from './chart-codes'
import { partnerOf } from './main-axes'
import { axisFields, CAxisProps, ChartAxis } from './parts/axes'
import { copyHeld } from './parts/chart-part'
import { type CExtendedAxis, extendedAxisFields } from './parts/extended-parts'
import type { CChartNumberFormat } from './parts/records'
import type { CChartTitle } from './parts/title'

/** Settings that screens show for every axis. */
interface CommonAxisSettings {
  readonly show: boolean
  readonly isReversed: boolean
  readonly hasTitle: boolean
  readonly gridlines: GridlinesChoice
  /** Position at which the other axis crosses this one. */
  readonly crossing: { readonly rule: CrossingRule; readonly value?: number | undefined }
  readonly tickLabelPos: TickLabelPosition
  readonly majorTickMark: TickMark
  readonly minorTickMark: TickMark
  readonly numFmt: Readonly<CChartNumberFormat> | undefined
}

interface IntervalSettings {
  readonly tickInterval: number
  /** Number of categories per label, or undefined if it is automatic. */
  readonly labelInterval: number | undefined
}

export interface CategoryAxisSettings extends CommonAxisSettings, IntervalSettings {
  readonly kind: 'category'
  /** Distance between the labels and the axis, in percent of the usual one. */
  readonly labelDistance: number
  readonly labelPosition: CrossBetween
  readonly auto: boolean
}

/** Settings of a value axis. Undefined values are automatic. */
export interface ValueAxisSettings extends CommonAxisSettings {
  readonly kind: 'value'
  readonly min: number | undefined
  readonly max: number | undefined
  readonly majorUnit: number | undefined
  readonly minorUnit: number | undefined
  /** Base of a logarithmic axis, or undefined if the axis is linear. */
  readonly logBase: number | undefined
  readonly displayUnits: BuiltInUnit
}

export interface DateAxisSettings extends CommonAxisSettings {
  readonly kind: 'date'
  readonly labelDistance: number
  readonly labelPosition: CrossBetween
  readonly auto: boolean
  readonly baseTimeUnit: TimeUnit | undefined
  readonly majorTimeUnit: TimeUnit | undefined
  readonly minorTimeUnit: TimeUnit | undefined
}

export interface SeriesAxisSettings extends CommonAxisSettings, IntervalSettings {
  readonly kind: 'series'
}

export type AxisSettings = CategoryAxisSettings | ValueAxisSettings | DateAxisSettings | SeriesAxisSettings

export function toInterfaceSettings(axis: ChartAxis): AxisSettings {
  const { props, axisKind } = axis
  const common = {
    show: !props.delete,
    isReversed: props.scaling?.orientation === AxisOrientation.maxMin,
    hasTitle: props.title !== undefined,
    gridlines: getGridlines(axis),
    crossing: getCrossing(axis),
    tickLabelPos: props.tickLblPos ?? TickLabelPosition.nextTo,
    majorTickMark: props.majorTickMark ?? TickMark.none,
    minorTickMark: props.minorTickMark ?? TickMark.none,
    numFmt: props.numFmt,
  }
  const intervals = { tickInterval: props.tickMarkSkip ?? 1, labelInterval: props.tickLblSkip }
  const labels = {
    labelDistance: props.lblOffset ?? 100,
    labelPosition: partnerOf(axis)?.props.crossBetween ?? CrossBetween.between,
    auto: props.auto !== false,
  }
  switch (axisKind) {
    case 'category':
      return { kind: axisKind, ...common, ...intervals, ...labels }
    case 'series':
      return { kind: axisKind, ...common, ...intervals }
    case 'date': {
      const { baseTimeUnit, majorTimeUnit, minorTimeUnit } = props
      return { kind: axisKind, ...common, ...labels, baseTimeUnit, majorTimeUnit, minorTimeUnit }
    }
    case 'value': {
      const { majorUnit, minorUnit, scaling, dispUnits } = props
      const { min, max, logBase } = scaling ?? {}
      const displayUnits = dispUnits?.builtInUnit ?? BuiltInUnit.none
      return { kind: axisKind, ...common, min, max, majorUnit, minorUnit, logBase, displayUnits }
    }
  }
}

/** Returns the position at which the other axis crosses this one. It is stored in the other axis. */
function getCrossing(axis: ChartAxis): AxisSettings['crossing'] {
  const { crosses, crossesAt } = partnerOf(axis)?.props ?? {}
  if (crossesAt !== undefined) return { rule: CrossingRule.value, value: crossesAt }
  if (crosses === AxisCrosses.max) return { rule: CrossingRule.maxValue, value: axis.props.scaling?.max }
  return { rule: crosses === AxisCrosses.min ? CrossingRule.minValue : CrossingRule.auto, value: 1 }
}

function getGridlines({ props }: ChartAxis): GridlinesChoice {
  const { none, major, minor, both } = GridlinesChoice
  if (props.majorGridlines) return props.minorGridlines ? both : major
  return props.minorGridlines ? minor : none
}

export function setGridlines(axis: ChartAxis, choice: GridlinesChoice): void {
  const { major, minor, both } = GridlinesChoice
  const { spPr } = axis.props
  let areNew = false
  const show = (field: 'majorGridlines' | 'minorGridlines', isShown: boolean): void => {
    if (isShown === (axis.props[field] !== undefined)) return
    axisFields[field].set(axis, isShown ? new CShapeProps() : undefined)
    areNew ||= isShown
  }
  show('majorGridlines', choice === major || choice === both)
  show('minorGridlines', choice === minor || choice === both)
  if (!areNew) return
  applyStyle(axis, { reset: false })
  axisFields.spPr.set(axis, spPr)
}

const anywhere = ['spPr', 'txPr', 'majorTickMark', 'minorTickMark', 'tickLblPos']
const ofItsKind = ['delete', 'majorGridlines', 'minorGridlines', 'numFmt', 'scaling']
const ofItsUnit = ['majorUnit', 'minorUnit', 'dispUnits']
const ofItsPlace = ['axPos', 'crosses', 'crossesAt']

/** Copies the formatting, scale, position and title of the source to the axis, as far as the source has them. */
export function mergeSettingsFrom(axis: ChartAxis, source: ChartAxis): void {
  copyFields(axis, source, [...anywhere, ...ofItsKind, ...ofItsPlace, 'title'])
}

/**
 * Gives an axis of a changed chart type the style and title of the axis that it replaces. Its position stays the same.
 */
export function copySettings(axis: ChartAxis, source: ChartAxis): void {
  copyFields(axis, source, anywhere)
  if (axis.axisKind === source.axisKind) copyFields(axis, source, [...ofItsKind, ...ofItsUnit], true)
  moveTitle(axis, source)
}

/**
 * Gives an axis the title of the one that it replaces. The title itself moves, because it can be selected or contain
 * the cursor.
 */
export function moveTitle(axis: ChartAxis | CExtendedAxis, source: ChartAxis | CExtendedAxis): void {
  const { title } = source.props
  if (!title) return
  // Undo gives the title back to the source only if it is removed there first.
  setTitle(source, undefined)
  setTitle(axis, title)
}

function setTitle(axis: ChartAxis | CExtendedAxis, title: CChartTitle | undefined): void {
  if (axis instanceof ChartAxis) axisFields.title.set(axis, title)
  else extendedAxisFields.title.set(axis, title)
}

/** Copies the named fields of the source to the axis. With `takesUnset`, fields that the source lacks are removed. */
function copyFields(axis: ChartAxis, source: ChartAxis, names: readonly string[], takesUnset = false): void {
  const sourceProps = copyHeld(source.props)
  const next = axis.props.copy()
  for (const { name, get, set } of CAxisProps.fields) {
    if (names.includes(name) && (takesUnset || get(sourceProps) !== undefined)) set(next, get(sourceProps))
  }
  setFields(axisFields, axis, next)
}
