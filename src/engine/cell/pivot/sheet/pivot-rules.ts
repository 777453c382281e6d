/**
 * Conditional formats of pivot tables. The rule of each format is stored on the sheet and has the same priority as the
 * format.
 */
import { changeCondFormatRule } from '../../model/conditional/cond-format-list'
import type { Worksheet } from '../../model/worksheet'
import type { PivotTable } from '../table/pivot-table'
import { wholeTable } from '../whole-records'

type Table = Readonly<PivotTable> | undefined

const prioritiesOf = (table: Table): readonly (number | undefined)[] =>
  (table && wholeTable(table)?.conditionalFormats?.map(({ priority }) => priority)) ?? []

/** Turns the rules of conditional formats that the changed table no longer has into ordinary rules of the sheet. */
export function releaseRules(sheet: Worksheet, before: Table, after: Table): void {
  const rules = sheet.conditionalFormats.filter(({ pivot }) => pivot)
  if (rules.length === 0) return
  const [known, keptPriorities] = [prioritiesOf(before), new Set(prioritiesOf(after))]
  // If the table has as many conditional formats as before, only priorities have changed, for example because the user
  // has added a rule.
  if (keptPriorities.size >= known.length) return
  const lost = new Set(known.filter(priority => !keptPriorities.has(priority)))
  for (const rule of rules) {
    if (rule.id === undefined || !lost.has(rule.priority)) continue
    changeCondFormatRule(sheet, rule.id, Object.assign(rule.copy(), { pivot: false }).share())
  }
}
