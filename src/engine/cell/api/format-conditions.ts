/*
 * Lists the conditional formats that touch a range and adds new ones of five types. Reads go
 * through `refreshed`, which matches the rules of the sheet with the condition objects kept in
 * `known`, so a script gets the same object again while its rule still applies. The add methods
 * share `add`, which stores a rule in the sheet and appends its object to that list.
 */
import { ScriptObject } from '../../common/scripting/script-object'
import { CondFormatType } from '../format/format-names'
import { addCondFormatRule, nextCondFormatPriority } from '../model/conditional/cond-format-list'
import { CondFormatRule } from '../model/conditional/cond-format-rule'
import { newRuleSettings } from './condition-rules'
import { ApiFormatCondition } from './format-condition'
import type { HeldCells } from './held-cells'
import { change, isInWorkbook } from './script-change'
import { positionOf } from './script-values'

/**
 * Conditional formats that apply to at least one cell of a range. If the range has several areas, only the first one
 * counts.
 */
export class ApiFormatConditions extends ScriptObject {
  private readonly cells: HeldCells
  private known: readonly ApiFormatCondition[] = []

  constructor(cells: HeldCells) {
    super()
    this.cells = cells
  }

  GetCount(): number {
    return this.refreshed().length
  }

  /** Returns a conditional format. `position` counts from 1. */
  GetItem(position: unknown): ApiFormatCondition | null {
    // A position that can't be read counts as 0 and gives index -1, so the result is null, as it
    // is past the end.
    return this.refreshed()[(positionOf(position) ?? 0) - 1] ?? null
  }

  /** Returns the current conditional formats. Those that were returned before keep their objects and their order. */
  private refreshed(): readonly ApiFormatCondition[] {
    const { cells, known } = this
    const { sheet, rectangle } = cells
    // A sheet outside the workbook has no rules to show, which also empties `known`.
    const rules = isInWorkbook(sheet) ? sheet.conditionalFormats : []
    const shown = rules.flatMap(({ id, ranges }) =>
      id !== undefined && ranges?.some(range => range.intersects(rectangle)) ? id : [],
    )
    // Known rules come first, whatever their order in the sheet. With 4 and 7 known and 9, 7, 4 in
    // the sheet, the result is 4, 7, 9.
    const remaining = known.filter(({ id }) => shown.includes(id))
    const added = shown.filter(id => !remaining.some(each => each.id === id))
    return (this.known = [...remaining, ...added.map(id => new ApiFormatCondition(cells, id))])
  }

  AddAboveAverage(): ApiFormatCondition | null {
    return this.add(CondFormatType.aboveAverage)
  }

  AddDatabar(): ApiFormatCondition | null {
    return this.add(CondFormatType.dataBar)
  }

  AddIconSetCondition(): ApiFormatCondition | null {
    return this.add(CondFormatType.iconSet)
  }

  AddTop10(): ApiFormatCondition | null {
    return this.add(CondFormatType.top10)
  }

  AddUniqueValues(): ApiFormatCondition | null {
    return this.add(CondFormatType.uniqueValues)
  }

  private add(type: CondFormatType): ApiFormatCondition | null {
    const { sheet, areas } = this.cells
    return change(sheet, areas, ['formatCells'], null, () => {
      const priority = nextCondFormatPriority(sheet)
      // The rule covers all areas of the range, although `refreshed` tests only `rectangle`.
      const rule = new CondFormatRule({ ...newRuleSettings(type), priority, ranges: areas }).share()
      const { id } = addCondFormatRule(sheet, rule)
      const condition = id === undefined ? null : new ApiFormatCondition(this.cells, id)
      if (condition) this.known = [...this.known, condition]
      return condition
    })
  }
}
