/** Adds, changes and removes conditional formats. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CondFormatIconSet, CondFormatType } from '../../format/format-names'
import {
  addCondFormatRule,
  changeCondFormatRule,
  clearCondFormats,
  findCondFormatRule,
  FormatScope,
  removeCondFormatRule,
} from '../../model/conditional/cond-format-list'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { CondDataBar } from '../../model/conditional/data-bar'
import { CondIconSet, evenThresholds, iconCount } from '../../model/conditional/icon-set'
import type { CellRectangle } from '../../model/cell-rectangle'
import { sheetSeams } from '../../model/sheet-seams'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

type Rule = Readonly<CondFormatRule>

/** Predefined rule: the index of a data bar in `dataBarPresets`, or a set of icons. */
export type RulePreset = { readonly dataBar: number } | { readonly iconSet: CondFormatIconSet }

/**
 * Adds the rule of `preset`, or the only rule in `rules`. Otherwise `rules` has a list for each sheet: the rules in the
 * list of the active sheet are added, or replace those with the same ids. Rules in `deletedIds` are removed.
 */
export function applyConditionalFormats(
  view: SheetGridView,
  rules: readonly Rule[] | readonly (readonly Rule[] | undefined)[],
  deletedIds: readonly string[] = [],
  preset?: RulePreset,
): void {
  const { model } = view
  const added = preset ? ruleOfPreset(preset) : rules.length === 1 && isRule(rules[0]) ? rules[0] : undefined
  const ofSheet = rules[model.index]
  const changed = added ? withNewRule(model, added, deletedIds) : isRule(ofSheet) ? [] : (ofSheet ?? [])
  changeRules(view, [...changed.flatMap(({ id }) => id ?? []), ...deletedIds], () => {
    for (const id of deletedIds) removeCondFormatRule(model, id)
    for (const rule of changed) {
      const isKnown = rule.id !== undefined && findCondFormatRule(model, rule.id) !== undefined
      if (isKnown) changeCondFormatRule(model, rule.id!, rule)
      else addCondFormatRule(model, rule)
    }
  })
}

function isRule(value: Rule | readonly Rule[] | undefined): value is Rule {
  return value instanceof CondFormatRule
}

function ruleOfPreset(preset: RulePreset): Rule {
  if ('dataBar' in preset) {
    const bar = new CondDataBar()
    bar.applyPreset(preset.dataBar)
    return new CondFormatRule({ type: CondFormatType.dataBar, ruleElements: [bar] })
  }
  const { iconSet } = preset
  const icons = new CondIconSet({ iconSet, valueObjects: evenThresholds(iconCount(iconSet)) })
  return new CondFormatRule({ type: CondFormatType.iconSet, ruleElements: [icons] })
}

/**
 * Returns the new rule, followed by the other rules if their priorities change. Unless the new rule specifies them, it
 * gets the highest priority and the selected cells.
 */
function withNewRule(
  { conditionalFormats, selection }: Worksheet,
  rule: Rule,
  deletedIds: readonly string[],
): readonly Rule[] {
  const next = rule.copy()
  next.ranges ??= [...selection.ranges]
  if (rule.priority !== undefined) return [next]
  next.priority = 1
  const keptFormats = conditionalFormats.filter(({ id = '' }) => !deletedIds.includes(id))
  const others = keptFormats.map(other => {
    return Object.assign(other.copy(), { priority: (other.priority ?? 0) + 1 }).share()
  })
  return [next, ...others]
}

/**
 * Removes the cells of the scope from the rules. If the scope is the whole sheet, the rules are deleted. Nothing
 * changes if the scope is a table or pivot table and the selection is not in one.
 */
export function clearConditionalFormats(view: SheetGridView, rules: readonly Rule[], scope: FormatScope): void {
  const { model } = view
  const cells = cellsOf(model, scope)
  changeRules(
    view,
    rules.flatMap(({ id }) => id ?? []),
    () => {
      const present = rules.flatMap(({ id = '' }) => findCondFormatRule(model, id) ?? [])
      if (cells === 'all') for (const { id = '' } of present) removeCondFormatRule(model, id)
      else clearCondFormats(model, cells, present)
    },
  )
}

function cellsOf(sheet: Worksheet, scope: FormatScope): readonly CellRectangle[] | 'all' {
  const { activeRange, activeCell } = sheet.selection
  const listOf = (range: CellRectangle | undefined): readonly CellRectangle[] => (range ? [range] : [])
  switch (scope) {
    case FormatScope.selection:
      return [activeRange]
    case FormatScope.table:
      return listOf(sheet.tables.find(({ ref }) => ref?.contains(activeRange))?.ref)
    case FormatScope.pivot:
      return listOf(sheet.getPivotTableAt(activeCell.row, activeCell.column)?.location?.ref)
    default:
      return 'all'
  }
}

function changeRules({ model, bookView }: SheetGridView, ids: readonly string[], change: () => void): void {
  if (model.isForbidden('formatCells')) return
  const locks = ids.map(objectId => ({ sheetId: model.id, objectId }))
  bookView.coEditing.lock(locks, isGranted => {
    if (!isGranted) return
    model.workbook.history.runAction(ActionDescription.Unnamed, () => {
      const ofPivotTables = model.conditionalFormats.filter(({ pivot }) => pivot)
      change()
      const priorities = ofPivotTables.map(({ id = '', priority = 0 }) => {
        return [priority, findCondFormatRule(model, id)?.priority] as const
      })
      if (priorities.some(([before, after]) => before !== after)) {
        sheetSeams.followRulePriorities(model, new Map(priorities))
      }
    })
  })
}
