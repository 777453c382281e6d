/** Settings of rules about ranks and averages, which scripts read and change. */
import { CondFormatType } from '../format/format-names'
import type { CondFormatRule } from '../model/conditional/cond-format-rule'

export interface ConditionSetting {
  /** Type of the rules that have the setting. */
  readonly type: CondFormatType
  get(rule: Readonly<CondFormatRule>): boolean | number
  /** Changes the setting, unless it can't have this value. */
  set(rule: CondFormatRule, value: unknown): void
}

function flag(type: CondFormatType, field: 'bottom' | 'percent' | 'aboveAverage', usual: boolean): ConditionSetting {
  return {
    type,
    get: rule => rule[field] ?? usual,
    set(rule, value) {
      if (typeof value === 'boolean') rule[field] = value
    },
  }
}

function count(type: CondFormatType, field: 'rank' | 'stdDev', smallest: number, largest: number): ConditionSetting {
  return {
    type,
    get: rule => rule[field] ?? smallest,
    set(rule, value) {
      if (typeof value === 'number' && value >= smallest && value <= largest) rule[field] = Math.trunc(value)
    },
  }
}

const { aboveAverage, top10 } = CondFormatType

/** Settings by the names that their getters and setters have after "Get" and "Set". */
export const conditionSettings: Readonly<Record<string, ConditionSetting>> = {
  /** Number of cells that match, or their percentage if "Percent" is true. */
  Rank: count(top10, 'rank', 1, 1000),
  /** Whether the smallest numbers match instead of the largest. */
  Bottom: flag(top10, 'bottom', false),
  Percent: flag(top10, 'percent', false),
  /** Whether numbers above the average match. Otherwise, those below it do. */
  Above: flag(aboveAverage, 'aboveAverage', true),
  /** Matching numbers differ from the average by at least this number of standard deviations. */
  StandardDeviations: count(aboveAverage, 'stdDev', 0, 3),
}
