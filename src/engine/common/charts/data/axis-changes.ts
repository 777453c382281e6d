/*
 * Reads and changes the settings of one chart axis. `changeAxis` writes the title and gridlines
 * directly to the axis, then collects tick marks, label position and display units in a copy of
 * its properties and stores them together. The crossing and `labelPosition` go to the partner axis
 * instead, so they have no effect if there is none. Titles pass through `changeTitle`, which uses
 * `titleChoiceOf` to skip text that already has the chosen direction.
 */
import { VerticalText } from '../../base/constants/drawing-codes'
import { setFields } from '../../base/records/recorded-fields'
import { textBodyFields } from '../../drawing/shape-text/shape-text-body'
import { setGridlines, type AxisSettings, type ValueAxisSettings } from '../model/axis-settings'
import { AxisCrosses, AxisTitleChoice, BuiltInUnit, CrossingRule, type CrossBetween } from '../model/chart-codes'
import { partnerOf } from '../model/main-axes'
import { axisFields, CDisplayUnits, type ChartAxis } from '../model/parts/axes'
import { CDataLabel } from '../model/parts/data-labels'
import { CChartTextProps } from '../model/parts/records'
import { titleFields } from '../model/parts/title'
import { getTextBodyProps } from '../model/text/text-body'
import { showAxisTitle } from './chart-operations'

/** Settings of a chart axis to change. Missing ones stay as they are. */
export type AxisChanges = Partial<
  Pick<AxisSettings, 'gridlines' | 'majorTickMark' | 'minorTickMark' | 'tickLabelPos'> &
    Pick<ValueAxisSettings, 'displayUnits'> & {
      readonly title: AxisTitleChoice
      readonly crosses: CrossingRule
      readonly labelPosition: CrossBetween
    }
>

/**
 * On a horizontal axis, a title counts as `shown` whatever its direction. On other axes, any
 * direction except `horz` counts as `turned`.
 */
export function titleChoiceOf({ props, isHorizontal }: ChartAxis): AxisTitleChoice {
  if (!props.title) return AxisTitleChoice.none
  const isTurned = !isHorizontal && getTextBodyProps(props.title).vert !== VerticalText.horz
  return isTurned ? AxisTitleChoice.turned : AxisTitleChoice.shown
}

/**
 * `CrossingRule.value` has no entry, so `changeAxis` leaves the crossing as it is for that rule.
 */
const crossings: ReadonlyMap<CrossingRule, AxisCrosses> = new Map<CrossingRule, AxisCrosses>([
  [CrossingRule.auto, AxisCrosses.autoZero],
  [CrossingRule.minValue, AxisCrosses.min],
  [CrossingRule.maxValue, AxisCrosses.max],
])

/** Changes the given settings of the axis and keeps all others. */
export function changeAxis(axis: ChartAxis, changes: AxisChanges): void {
  const { title, gridlines, crosses, labelPosition, displayUnits, majorTickMark, minorTickMark, tickLabelPos } = changes
  if (title !== undefined) changeTitle(axis, title)
  if (gridlines !== undefined) setGridlines(axis, gridlines)
  // Must be copied after the title and gridlines are set, or storing the copy would bring back
  // their old values.
  const next = axis.props.copy()
  next.majorTickMark = majorTickMark ?? next.majorTickMark
  next.minorTickMark = minorTickMark ?? next.minorTickMark
  next.tickLblPos = tickLabelPos ?? next.tickLblPos
  if (displayUnits !== undefined) {
    // The unit label shows what the numbers are divided by.
    const units = new CDisplayUnits({ builtInUnit: displayUnits, dispUnitsLbl: new CDataLabel() })
    // `none` removes the units, while a missing setting keeps them. Any other choice replaces the
    // old units together with their label.
    next.dispUnits = displayUnits === BuiltInUnit.none ? undefined : units
  }
  setFields(axisFields, axis, next)
  // The remaining settings are stored in the axis that this one crosses.
  const partner = partnerOf(axis)
  if (!partner) return
  if (labelPosition !== undefined) axisFields.crossBetween.set(partner, labelPosition)
  // A missing `crosses` is treated like `value`: the lookup finds nothing, and both crossing
  // fields stay unchanged.
  const crossing = crossings.get(crosses ?? CrossingRule.value)
  if (crossing === undefined) return
  axisFields.crosses.set(partner, crossing)
  // An exact crossing position would contradict the rule just set.
  axisFields.crossesAt.set(partner, undefined)
}

function changeTitle(axis: ChartAxis, choice: AxisTitleChoice): void {
  showAxisTitle(axis, choice !== AxisTitleChoice.none)
  const { title } = axis.props
  if (!title || axis.isHorizontal || titleChoiceOf(axis) === choice) return
  const vert = choice === AxisTitleChoice.turned ? VerticalText.vert270 : VerticalText.horz
  const txPr = title.props.txPr?.copy() ?? new CChartTextProps()
  // An own rotation angle is cleared so that `vert` alone decides the direction.
  txPr.bodyPr = Object.assign(txPr.bodyPr.copy(), { vert, rot: undefined })
  titleFields.txPr.set(title, txPr)
  const { richText } = title
  // Rich text has its own body properties, which need the same direction as `txPr`.
  if (richText)
    textBodyFields.bodyPr.set(richText, Object.assign(richText.props.bodyPr.copy(), { vert, rot: undefined }))
}
