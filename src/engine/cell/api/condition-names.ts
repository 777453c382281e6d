/** Names that scripts use for the options of conditional formats. */
import { choiceOf } from '../../word/api/api-object'
import {
  c_oZylCfvoType,
  CondFormatIconSet,
  CondFormatOperator,
  CondFormatTimePeriod,
  CondFormatType,
  iconSetFromName,
  iconSetToName,
} from '../format/format-names'
import { DataBarAxisPosition, DataBarDirection } from '../model/conditional/data-bar'
import { iconCount } from '../model/conditional/icon-set'

type Names<Code> = Readonly<Record<string, Code>>

export const typeNames: Names<CondFormatType> = {
  xlCellValue: CondFormatType.cellIs,
  xlExpression: CondFormatType.expression,
  xlTop10: CondFormatType.top10,
  xlAboveAverageCondition: CondFormatType.aboveAverage,
  xlUniqueValues: CondFormatType.uniqueValues,
  xlTextString: CondFormatType.containsText,
  xlBlanksCondition: CondFormatType.containsBlanks,
  xlTimePeriod: CondFormatType.timePeriod,
  xlErrorsCondition: CondFormatType.containsErrors,
  xlNoErrorsCondition: CondFormatType.notContainsErrors,
  xlColorScale: CondFormatType.colorScale,
  xlDatabar: CondFormatType.dataBar,
  xlIconSets: CondFormatType.iconSet,
}

export const operatorNames: Names<CondFormatOperator> = {
  xlBetween: CondFormatOperator.between,
  xlNotBetween: CondFormatOperator.notBetween,
  xlEqual: CondFormatOperator.equal,
  xlNotEqual: CondFormatOperator.notEqual,
  xlGreater: CondFormatOperator.greaterThan,
  xlLess: CondFormatOperator.lessThan,
  xlGreaterEqual: CondFormatOperator.greaterThanOrEqual,
  xlLessEqual: CondFormatOperator.lessThanOrEqual,
  xlBeginsWith: CondFormatOperator.beginsWith,
  xlEndsWith: CondFormatOperator.endsWith,
  xlContains: CondFormatOperator.containsText,
  xlNotContains: CondFormatOperator.notContains,
}

/** Operator names in text conditions. "xlDoesNotContain" is "xlNotContains" in `operatorNames`. */
export const textOperatorNames: Names<CondFormatOperator> = {
  xlBeginsWith: CondFormatOperator.beginsWith,
  xlEndsWith: CondFormatOperator.endsWith,
  xlContains: CondFormatOperator.containsText,
  xlDoesNotContain: CondFormatOperator.notContains,
}

export const periodNames: Names<CondFormatTimePeriod> = {
  xlToday: CondFormatTimePeriod.today,
  xlYesterday: CondFormatTimePeriod.yesterday,
  xlTomorrow: CondFormatTimePeriod.tomorrow,
  xlLast7Days: CondFormatTimePeriod.last7Days,
  xlLastWeek: CondFormatTimePeriod.lastWeek,
  xlThisWeek: CondFormatTimePeriod.thisWeek,
  xlNextWeek: CondFormatTimePeriod.nextWeek,
  xlLastMonth: CondFormatTimePeriod.lastMonth,
  xlThisMonth: CondFormatTimePeriod.thisMonth,
  xlNextMonth: CondFormatTimePeriod.nextMonth,
}

export const axisNames: Names<DataBarAxisPosition> = {
  xlDataBarAxisAutomatic: DataBarAxisPosition.automatic,
  xlDataBarAxisMidpoint: DataBarAxisPosition.middle,
  xlDataBarAxisNone: DataBarAxisPosition.none,
}

export const directionNames: Names<DataBarDirection> = {
  xlContext: DataBarDirection.context,
  xlLTR: DataBarDirection.leftToRight,
  xlRTL: DataBarDirection.rightToLeft,
}

/** Types of the thresholds of data bars, colour scales and icon sets. */
export const valueTypeNames: Names<c_oZylCfvoType> = {
  xlConditionValueAutomaticMax: c_oZylCfvoType.autoMax,
  xlConditionValueAutomaticMin: c_oZylCfvoType.autoMin,
  xlConditionValueHighestValue: c_oZylCfvoType.max,
  xlConditionValueLowestValue: c_oZylCfvoType.min,
  xlConditionValueNumber: c_oZylCfvoType.num,
  xlConditionValueNone: c_oZylCfvoType.num,
  xlConditionValuePercent: c_oZylCfvoType.percent,
  xlConditionValuePercentile: c_oZylCfvoType.percentile,
  xlConditionValueFormula: c_oZylCfvoType.formula,
}

/** Returns the name of a code, or "" if it has none. If there are several, returns the first. */
export function nameIn<Code>(names: Names<Code>, code: Code | undefined): string {
  return Object.entries(names).find(([, each]) => each === code)?.[0] ?? ''
}

/** Icon sets whose names in scripts differ from those in files. */
const renamedIconSets: Names<CondFormatIconSet> = {
  '4CRV': CondFormatIconSet['4Rating'],
  '5CRV': CondFormatIconSet['5Rating'],
}

/** Returns the icon set with a name such as "xl3Arrows", or undefined for unknown names. */
export function iconSetNamed(name: unknown): CondFormatIconSet | undefined {
  if (typeof name !== 'string' || !name.startsWith('xl')) return undefined
  const set = name.slice(2)
  const iconSet = choiceOf(renamedIconSets, set) ?? (set.endsWith('Rating') ? undefined : iconSetFromName(set))
  return iconSet !== undefined && iconCount(iconSet) > 0 ? iconSet : undefined
}

export function nameOfIconSet(iconSet: CondFormatIconSet): string {
  return `xl${nameIn(renamedIconSets, iconSet) || iconSetToName(iconSet)}`
}

/**
 * Returns the icon with a name such as "xl3Arrows.2", which is the second icon of its set. Returns undefined for
 * unknown names.
 */
export function iconNamed(name: string): { readonly iconSet: CondFormatIconSet; readonly iconId: number } | undefined {
  const [, set, iconNumber] = /^(\w+)\.(\d+)$/.exec(name) ?? []
  const iconSet = iconSetNamed(set)
  const iconId = Number(iconNumber) - 1
  return iconSet !== undefined && iconId >= 0 && iconId < iconCount(iconSet) ? { iconSet, iconId } : undefined
}
