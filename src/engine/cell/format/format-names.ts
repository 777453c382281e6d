/** Names in spreadsheet files for the values of cell styles, data validation and conditional formatting. */
import { codeOfName, nameOfCode, PresetPattern } from '../../common/base/constants/drawing-codes'
import { BorderStyle } from './cell-border'
import { FillPattern } from './cell-fill'

export const ValidationOperator = {
  between: 0,
  notBetween: 1,
  equal: 2,
  notEqual: 3,
  lessThan: 4,
  lessThanOrEqual: 5,
  greaterThan: 6,
  greaterThanOrEqual: 7,
} as const
export type ValidationOperator = (typeof ValidationOperator)[keyof typeof ValidationOperator]

/** State of the input method editor (IME) when a cell is selected. */
export const ImeMode = {
  noControl: 0,
  off: 1,
  on: 2,
  disabled: 3,
  hiragana: 4,
  fullKatakana: 5,
  halfKatakana: 6,
  fullAlpha: 7,
  halfAlpha: 8,
  fullHangul: 9,
  halfHangul: 10,
} as const
export type ImeMode = (typeof ImeMode)[keyof typeof ImeMode]

export const CondFormatOperator = {
  beginsWith: 0,
  between: 1,
  containsText: 2,
  endsWith: 3,
  equal: 4,
  greaterThan: 5,
  greaterThanOrEqual: 6,
  lessThan: 7,
  lessThanOrEqual: 8,
  notBetween: 9,
  notContains: 10,
  notEqual: 11,
} as const
export type CondFormatOperator = (typeof CondFormatOperator)[keyof typeof CondFormatOperator]

export const CondFormatTimePeriod = {
  last7Days: 0,
  lastMonth: 1,
  lastWeek: 2,
  nextMonth: 3,
  nextWeek: 4,
  thisMonth: 5,
  thisWeek: 6,
  today: 7,
  tomorrow: 8,
  yesterday: 9,
} as const
export type CondFormatTimePeriod = (typeof CondFormatTimePeriod)[keyof typeof CondFormatTimePeriod]

/** Types of the thresholds in colour scales, data bars and icon sets. */
export const c_oZylCfvoType = {
  formula: 0,
  max: 1,
  min: 2,
  num: 3,
  percent: 4,
  percentile: 5,
  autoMin: 6,
  autoMax: 7,
} as const
export type c_oZylCfvoType = (typeof c_oZylCfvoType)[keyof typeof c_oZylCfvoType]

export const CondFormatIconSet = {
  '3Arrows': 0,
  '3ArrowsGray': 1,
  '3Flags': 2,
  '3TrafficLights1': 3,
  '3TrafficLights2': 4,
  '3Signs': 5,
  '3Symbols': 6,
  '3Symbols2': 7,
  '4Arrows': 8,
  '4ArrowsGray': 9,
  '4TrafficLights': 10,
  '5Arrows': 11,
  '5ArrowsGray': 12,
  '5Rating': 13,
  '5Quarters': 14,
  '4RedToBlack': 15,
  '4Rating': 16,
  '3Stars': 17,
  '3Triangles': 18,
  '5Boxes': 19,
  NoIcons: 20,
} as const
export type CondFormatIconSet = (typeof CondFormatIconSet)[keyof typeof CondFormatIconSet]

export const CondFormatType = {
  aboveAverage: 0,
  beginsWith: 1,
  cellIs: 2,
  colorScale: 3,
  containsBlanks: 4,
  containsErrors: 5,
  containsText: 6,
  dataBar: 7,
  duplicateValues: 8,
  expression: 9,
  notContainsBlanks: 10,
  notContainsErrors: 11,
  notContainsText: 12,
  timePeriod: 13,
  top10: 14,
  uniqueValues: 15,
  endsWith: 16,
  iconSet: 17,
} as const
export type CondFormatType = (typeof CondFormatType)[keyof typeof CondFormatType]

/**
 * Returns functions that convert codes to names and back. They return `noName` or `noCode` if the enumeration doesn't
 * have the value.
 */
function namesOf<Code extends number, NoName, NoCode>(
  codes: Readonly<Record<string, Code>>,
  noName: NoName,
  noCode: NoCode,
): [toName: (code: number) => string | NoName, fromName: (name: string) => Code | NoCode] {
  return [code => nameOfCode(codes, code) ?? noName, name => codeOfName(codes, name) ?? noCode]
}

export const [fillPatternToName, fillPatternFromName] = namesOf(FillPattern, undefined, -1)
const [nameOfBorderStyle, borderStyleFromName] = namesOf(BorderStyle, undefined, -1)
const [validationOperatorToName, validationOperatorOfName] = namesOf(ValidationOperator, undefined, undefined)
export const [imeModeToName, imeModeFromName] = namesOf(ImeMode, undefined, undefined)
export const [cfOperatorToName, cfOperatorFromName] = namesOf(CondFormatOperator, undefined, undefined)
export const [timePeriodToName, timePeriodFromName] = namesOf(CondFormatTimePeriod, undefined, undefined)
export const [cfValueTypeToName, cfValueTypeFromName] = namesOf(c_oZylCfvoType, '', -1)
export const [iconSetToName, iconSetFromName] = namesOf(CondFormatIconSet, undefined, undefined)
export const [cfRuleTypeToName, cfRuleTypeFromName] = namesOf(CondFormatType, undefined, undefined)
export { borderStyleFromName, validationOperatorToName }

/** Returns the name of a border style. It is undefined for a side without a line, which is written without a style. */
export function borderStyleToName(style: BorderStyle): string | undefined {
  return style === BorderStyle.none ? undefined : nameOfBorderStyle(style)
}

/** Returns the operator with this name. Also accepts "greaterThanOrEq", a short form that some files have. */
export function validationOperatorFromName(name: string): ValidationOperator | undefined {
  return name === 'greaterThanOrEq' ? ValidationOperator.greaterThanOrEqual : validationOperatorOfName(name)
}

/** Patterns of drawings that are most similar to those of cells. */
const presetOfPattern = new Map<FillPattern, keyof typeof PresetPattern>([
  [FillPattern.darkDown, 'dkDnDiag'],
  [FillPattern.darkGray, 'pct70'],
  [FillPattern.darkGrid, 'smCheck'],
  [FillPattern.darkHorizontal, 'dkHorz'],
  [FillPattern.darkTrellis, 'trellis'],
  [FillPattern.darkUp, 'dkUpDiag'],
  [FillPattern.darkVertical, 'dkVert'],
  [FillPattern.gray0625, 'pct10'],
  [FillPattern.gray125, 'pct20'],
  [FillPattern.lightDown, 'ltDnDiag'],
  [FillPattern.lightGray, 'pct25'],
  [FillPattern.lightGrid, 'smGrid'],
  [FillPattern.lightHorizontal, 'ltHorz'],
  [FillPattern.lightTrellis, 'pct30'],
  [FillPattern.lightUp, 'ltUpDiag'],
  [FillPattern.lightVertical, 'ltVert'],
  [FillPattern.mediumGray, 'pct50'],
])
const patternOfPreset = new Map<number, FillPattern>(
  Array.from(presetOfPattern, ([pattern, name]) => [PresetPattern[name], pattern]),
)

export function fillPatternToPresetName(pattern: FillPattern): keyof typeof PresetPattern {
  return presetOfPattern.get(pattern) ?? 'pct50'
}

/** Returns the cell pattern for a pattern of drawings. `preset` is a `PresetPattern`, or -1 for a solid fill. */
export function fillPatternFromPreset(preset: number): FillPattern {
  return preset === -1 ? FillPattern.solid : (patternOfPreset.get(preset) ?? FillPattern.darkTrellis)
}
