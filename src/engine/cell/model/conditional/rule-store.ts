/**
 * Lists of rules for the cells of each sheet, such as conditional formats. Records their changes and keeps their
 * formulas up to date.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../../common/base/object-registry'
import type { ChangeKind } from '../history/change-kinds'
import { changeList, indexOfChanged, ListChangeData } from '../history/list-change'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { rebasedFormula } from './moved-formula'
import { boundsOf, joinRanges, type RangeList } from './range-list'
import { RuleFormula, type RuleFormulaHost } from './rule-formula'

/** A rule that applies to ranges of cells. `Self` is the type of the record. */
export interface CellRule<Self> {
  readonly id?: string | undefined
  readonly ranges?: RangeList | undefined
  with(changes: { readonly id?: string; readonly ranges?: RangeList }): Self
  mapFormulas(change: (text: string) => string): Self
}

interface RuleStoreOptions<Rule> {
  readonly changed: ChangeKind<ListChangeData<Rule>>
  get(sheet: Worksheet): readonly Rule[]
  set(sheet: Worksheet, rules: readonly Rule[]): void
  /** Called when something that the rule's formulas read has changed. */
  onDirty?(sheet: Worksheet, rule: Rule): void
}

interface JointStep<Rule> {
  /** Sheet whose changes are recorded when the step ends. */
  readonly sheet: Worksheet
  /** Ids of the rules that were added there as copies, by the original rule. */
  readonly copies: Map<Rule, string | undefined>
}

const haveSameId = (one: CellRule<unknown>, other: CellRule<unknown>): boolean => one.id === other.id

export class RuleStore<Rule extends CellRule<Rule>> {
  private readonly options: RuleStoreOptions<Rule>
  /** Formulas that are registered for updates, by rule and text. */
  private readonly formulas = new WeakMap<Worksheet, Map<Rule, Map<string, RuleFormula>>>()
  /** The running step of `changeTogether`. */
  private jointStep: JointStep<Rule> | undefined

  constructor(options: RuleStoreOptions<Rule>) {
    this.options = options
  }

  of(sheet: Worksheet): readonly Rule[] {
    return this.options.get(sheet)
  }

  find(sheet: Worksheet, id: string | undefined): Rule | undefined {
    return id === undefined ? undefined : this.of(sheet).find(rule => rule.id === id)
  }

  /** Adds a rule and returns it with its new id. */
  add(sheet: Worksheet, rule: Rule): Rule {
    const added = rule.with({ id: objectRegistry.newId() })
    this.change(sheet, undefined, added)
    return added
  }

  /**
   * Adds a copy of a rule from another sheet. Within a step of `changeTogether`, further copies of the same rule are
   * joined to the first one, because a conditional format can depend on all of its cells.
   */
  addCopy(sheet: Worksheet, original: Rule, copy: Rule): void {
    const { copies } = this.jointStep ?? {}
    const first = this.find(sheet, copies?.get(original))
    if (first) {
      this.replace(sheet, first, this.withCells(sheet, first, joinRanges(copy.ranges ?? [], first.ranges)))
      return
    }
    const { id } = this.add(sheet, copy)
    copies?.set(original, id)
  }

  /** Replaces a rule, or removes it if `to` is undefined. The new rule gets the id of the old one. */
  replace(sheet: Worksheet, from: Rule, to: Rule | undefined): void {
    this.change(sheet, from, from.id === undefined ? to : to?.with({ id: from.id }))
  }

  /** Runs a step that can change the same rules of a sheet very often. Each rule is recorded only once. */
  changeTogether(sheet: Worksheet, step: () => void): void {
    const before = this.of(sheet)
    this.jointStep = { sheet, copies: new Map() }
    try {
      step()
    } finally {
      this.jointStep = undefined
      const after = this.of(sheet)
      if (after !== before) this.changeAll(sheet, before, after)
    }
  }

  /** Replaces the rules `before` by those in `after`, one by one. */
  private changeAll(sheet: Worksheet, before: readonly Rule[], after: readonly Rule[]): void {
    this.put(sheet, before)
    const next = new Map(after.map(rule => [rule.id, rule]))
    for (const rule of before) {
      this.change(sheet, rule, next.get(rule.id))
      next.delete(rule.id)
    }
    for (const rule of next.values()) this.change(sheet, undefined, rule)
  }

  private change(sheet: Worksheet, from: Rule | undefined, to: Rule | undefined): void {
    if (from === to) return
    const { history } = sheet.workbook
    const rules = this.of(sheet)
    const index = from ? indexOfChanged(rules, { index: rules.indexOf(from), from }, haveSameId) : rules.length
    if (index < 0) return
    history.runAction(ActionDescription.Unnamed, () => {
      const change = new ListChangeData<Rule>({ index, from, to })
      this.apply(sheet, change)
      if (this.jointStep?.sheet === sheet) return
      const cells = [...(from?.ranges ?? []), ...(to?.ranges ?? [])]
      history.addChange(this.options.changed, sheet.id, cells.length > 0 ? boundsOf(cells) : undefined, change)
    })
  }

  apply(sheet: Worksheet, change: ListChangeData<Rule>): void {
    const rules = this.of(sheet)
    const before = rules[indexOfChanged(rules, change, haveSameId)]
    this.options.set(sheet, changeList(rules, change, haveSameId))
    // An inserted row can change all rules one after the other, so only the formulas of this rule are updated.
    if (before) this.forget(sheet, before)
    if (change.to) this.formulasOf(sheet, change.to)
  }

  /**
   * Returns the rule with other cells. Its formulas are rewritten so that they give the same results as before for the
   * cells that it keeps.
   */
  withCells(sheet: Worksheet, rule: Rule, ranges: RangeList): Rule {
    const { ranges: before = [] } = rule
    return rule.mapFormulas(text => rebasedFormula(text, sheet, before, ranges)).with({ ranges })
  }

  /** Replaces all rules of the sheet without recording it. */
  put(sheet: Worksheet, rules: readonly Rule[]): void {
    this.options.set(sheet, rules)
    this.refresh(sheet)
  }

  /**
   * Completes rules from a file or a copied sheet. Each rule gets an id, and its formulas are registered for updates.
   */
  refresh(sheet: Worksheet): void {
    const rules = this.of(sheet)
    if (rules.some(({ id }) => id === undefined)) {
      this.options.set(
        sheet,
        rules.map(rule => (rule.id === undefined ? rule.with({ id: objectRegistry.newId() }) : rule)),
      )
    }
    const present = new Set(this.of(sheet))
    for (const rule of this.formulas.get(sheet)?.keys() ?? []) if (!present.has(rule)) this.forget(sheet, rule)
    for (const rule of present) this.formulasOf(sheet, rule)
  }

  /**
   * Updates the formulas of a sheet only while it is in the workbook. Undo can bring back a removed sheet, and its
   * formulas must then still refer to its own cells.
   */
  followSheet(sheet: Worksheet, isThere: boolean): void {
    for (const formulas of this.formulas.get(sheet)?.values() ?? []) {
      for (const formula of formulas.values()) {
        if (isThere) formula.listen()
        else formula.stop()
      }
    }
  }

  /** Stops updates of the rule's formulas. */
  private forget(sheet: Worksheet, rule: Rule): void {
    const known = this.formulas.get(sheet)
    for (const formula of known?.get(rule)?.values() ?? []) formula.stop()
    known?.delete(rule)
  }

  /** Returns the formula of the rule with this text, or undefined if the rule has none. */
  formulaOf(sheet: Worksheet, rule: Rule, text: string): RuleFormula | undefined {
    return this.formulasOf(sheet, rule).get(text)
  }

  private formulasOf(sheet: Worksheet, rule: Rule): Map<string, RuleFormula> {
    let byRule = this.formulas.get(sheet)
    if (!byRule) this.formulas.set(sheet, (byRule = new Map()))
    let formulas = byRule.get(rule)
    if (formulas) return formulas
    byRule.set(rule, (formulas = new Map()))
    const { id, ranges = [] } = rule
    const host: RuleFormulaHost = {
      formulaDirty: () => this.options.onDirty?.(sheet, rule),
      formulaRewritten: (from, to) => this.rewrite(sheet, id, text => (text === from ? to : text)),
    }
    const found = formulas
    rule.mapFormulas(text => {
      if (found.has(text) || text === '') return text
      const formula = new RuleFormula(sheet, text, ranges, host)
      found.set(text, formula)
      formula.listen()
      return text
    })
    return formulas
  }

  /**
   * Rewrites the formulas of a rule after a sheet, name or table in them was renamed or removed. Undo restores the old
   * rule.
   */
  private rewrite(sheet: Worksheet, id: string | undefined, change: (text: string) => string): void {
    const before = this.find(sheet, id)
    const after = before?.mapFormulas(change)
    if (!before || !after || before === after) return
    const replace = (to: Rule): void => {
      const rules = this.of(sheet)
      this.put(
        sheet,
        rules.map(rule => (rule.id === id ? to : rule)),
      )
    }
    replace(after)
    restoreOnUndo(sheet, () => replace(before))
  }
}
