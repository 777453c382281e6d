/** Finds, adds, changes and removes the conditional formats of a sheet. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { wholeSheet, type CellRectangle } from '../cell-rectangle'
import type { TablePart } from '../tables/table-part'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { CondFormatRule } from './cond-format-rule'
import { condFormats } from './cond-format-store'
import { areRangesEqual, cutOut, type RangeList } from './range-list'

type Rule = Readonly<CondFormatRule>

export function findCondFormatRule(sheet: Worksheet, id: string): Rule | undefined {
  return condFormats.find(sheet, id)
}

/** Returns the priority for a new rule that comes after all others. */
export function nextCondFormatPriority({ conditionalFormats }: Worksheet): number {
  return conditionalFormats.reduce((last, { priority = 0 }) => Math.max(last, priority), 0) + 1
}

/** Adds a rule and returns it with its new id. */
export function addCondFormatRule(sheet: Worksheet, rule: Rule): Rule {
  return condFormats.add(sheet, rule)
}

/** Replaces the rule with this id, which keeps its id. Returns false if there is none. */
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

/**
 * Removes the cells from these rules, by default from all rules of the sheet. Rules without any cells left are deleted.
 */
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

/**
 * Sets the cells of a rule, or deletes the rule if there are none. Its formulas are relative to its first cell, so they
 * are rewritten if that changes.
 */
function setCondFormatRanges(sheet: Worksheet, rule: Rule, ranges: RangeList): void {
  condFormats.replace(sheet, rule, ranges.length > 0 ? condFormats.withCells(sheet, rule, ranges) : undefined)
}

/** Part of the workbook whose rules the user wants to see. */
export const FormatScope = { selection: 0, table: 1, pivot: 2, sheet: 3 } as const
export type FormatScope = (typeof FormatScope)[keyof typeof FormatScope]

/**
 * Returns the cells of the scope, or undefined if there are none. Without `tableName`, `table` means the table that
 * contains the selected cells.
 */
function cellsOfScope(
  { activeSheet: sheet, sheets }: Workbook,
  scope: FormatScope,
  tableName: string | undefined,
): CellRectangle | undefined {
  if (!sheet) return undefined
  const { activeRange, activeCell } = sheet.selection
  switch (scope) {
    case FormatScope.selection:
      return activeRange
    case FormatScope.table: {
      const isWanted = ({ displayName, ref }: Readonly<TablePart>): boolean =>
        tableName === undefined
          ? ref?.contains(activeRange) === true
          : displayName?.toUpperCase() === tableName.toUpperCase()
      const tables = tableName === undefined ? sheet.tables : sheets.flatMap(other => other.tables)
      return tables.find(isWanted)?.ref
    }
    case FormatScope.pivot:
      return sheet.getPivotTableAt(activeCell.row, activeCell.column)?.location?.ref
    case FormatScope.sheet:
      return wholeSheet
  }
}

/** Whether any cell of the rule lies in the scope. */
export function isInScope(workbook: Workbook, { ranges = [] }: Rule, scope: FormatScope, tableName?: string): boolean {
  const cells = cellsOfScope(workbook, scope, tableName)
  return cells !== undefined && ranges.some(range => range.intersects(cells))
}
