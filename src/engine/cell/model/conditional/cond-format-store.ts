import { ZylCH } from '../history/change-kinds'
import type { Worksheet } from '../worksheet'
import type { CondFormatRule } from './cond-format-rule'
import { RuleStore } from './rule-store'

type Rule = Readonly<CondFormatRule>

/** Rules whose formulas read changed cells. They are evaluated again after the recalculation. */
const dirtyRules = new WeakMap<Worksheet, Set<Rule>>()

export const condFormats = new RuleStore<Rule>({
  changed: ZylCH.ConditionalFormat.RuleReplaced,
  get: sheet => sheet.conditionalFormats,
  set(sheet, rules) {
    sheet.conditionalFormats = rules
    sheet.outdateFormats()
  },
  onDirty(sheet, rule) {
    const rules = dirtyRules.get(sheet)
    if (rules) rules.add(rule)
    else dirtyRules.set(sheet, new Set([rule]))
  },
})

/** Returns the rules to evaluate again, and forgets them. Undefined if there are none. */
export function drainDirtyRules(sheet: Worksheet): ReadonlySet<Rule> | undefined {
  const rules = dirtyRules.get(sheet)
  dirtyRules.delete(sheet)
  return rules
}
