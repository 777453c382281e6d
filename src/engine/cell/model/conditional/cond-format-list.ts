/** The conditional formats of a sheet come, change and go. */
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
function setCondFormatRanges(sheet: Worksheet, rule: Rule, ranges: RangeList): void {
  condFormats.replace(sheet, rule, ranges.length > 0 ? condFormats.withCells(sheet, rule, ranges) : undefined)
}

/** Which rules the user wants to see; any other scope means those of the whole sheet. */
export const FormatScope = { selection: 0, table: 1, pivot: 2, sheet: 3 } as const
export type FormatScope = (typeof FormatScope)[keyof typeof FormatScope]

/** The cells of the scope on the active sheet. Without a name the table is the one that has the selected cells. */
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

/** Whether some cell of the rule lies in the scope. */
export function isInScope(workbook: Workbook, { ranges = [] }: Rule, scope: FormatScope, tableName?: string): boolean {
  const cells = cellsOfScope(workbook, scope, tableName)
  return cells !== undefined && ranges.some(range => range.intersects(cells))
}
