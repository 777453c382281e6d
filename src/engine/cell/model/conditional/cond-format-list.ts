/** The conditional formats of a sheet come, change and go. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { Worksheet } from '../worksheet'
import type { CondFormatRule } from './cond-format-rule'
import { condFormats } from './cond-format-store'
import { areRangesEqual, cutOut, type RangeList } from './range-list'

type Rule = Readonly<CondFormatRule>

export function findCondFormatRule(sheet: Worksheet, id: string): Rule | undefined {
  return condFormats.find(sheet, id)
}

/** Behind all others. */
export function nextCondFormatPriority({ conditionalFormats }: Worksheet): number {
  return conditionalFormats.reduce((last, { priority = 0 }) => Math.max(last, priority), 0) + 1
}

/** Answers the rule as it stands on the sheet, with an id of its own. */
export function addCondFormatRule(sheet: Worksheet, rule: Rule): Rule {
  return condFormats.add(sheet, rule)
}

/** Puts the settings in place of those of the rule with the id. False when there is none. */
export function changeCondFormatRule(sheet: Worksheet, id: string, rule: Rule): boolean {
  const before = condFormats.find(sheet, id)
  if (!before) return false
  const next = rule.with({ id })
  if (!next.isEqual(before)) condFormats.replace(sheet, before, next)
  return true
}

export function removeCondFormatRule(sheet: Worksheet, id: string): void {
  const rule = condFormats.find(sheet, id)
  if (rule) condFormats.replace(sheet, rule, undefined)
}

/** The rules, or all of the sheet, lose the cells; those that have none left go. */
export function clearCondFormats(sheet: Worksheet, cells: RangeList, rules = sheet.conditionalFormats): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const rule of rules) {
      const { ranges: before = [] } = rule
      const ranges = cutOut(before, cells)
      if (areRangesEqual(ranges, before)) continue
      setCondFormatRanges(sheet, rule, ranges)
    }
  })
}

/** Without cells the rule goes. Its formulas are read as seen from its first cell, so they are written anew for another one. */
export function setCondFormatRanges(sheet: Worksheet, rule: Rule, ranges: RangeList): void {
  condFormats.replace(sheet, rule, ranges.length > 0 ? condFormats.withCells(sheet, rule, ranges) : undefined)
}
