/*
 * Builds the rule store on the `validations` array of a sheet, which it reads and replaces as a
 * whole, and registers it with `followCells`.
 */
import { followCells } from '../conditional/rule-followers'
import { RuleStore } from '../conditional/rule-store'
import { ZylCH } from '../history/change-kinds'
import type { ValidationRule } from './validation-rule'

/** Gives access to the validation rules of each sheet. */
export const validationRules = new RuleStore<Readonly<ValidationRule>>({
  changed: ZylCH.Validation.RuleReplaced,
  get: sheet => sheet.validations,
  set(sheet, rules) {
    sheet.validations = rules
  },
})

followCells(validationRules, false)
