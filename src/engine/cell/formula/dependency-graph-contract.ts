import type { CellOffset, CellRectangle } from '../model/cell-rectangle'
import type { ParsedFormula } from './formula-owner'
import type { NameRecord } from './notices'

/**
 * Knows which formulas read which cells, and calculates those again that a change reaches. Each workbook has one.
 * Sheets are named by their ids.
 */
export interface DependencyGraph {
  /** The formula hears of changes in the range from now on; each range counts once for a formula. */
  addListener(sheetId: string, range: CellRectangle, formula: ParsedFormula): void
  removeListener(sheetId: string, range: CellRectangle, formula: ParsedFormula): void
  addNameListener(name: string, formula: ParsedFormula): void
  removeNameListener(name: string, formula: ParsedFormula): void

  markCellDirty(sheetId: string, row: number, column: number): void
  markRangeDirty(sheetId: string, range: CellRectangle): void
  markNameDirty(name: string): void

  /**
   * Calculates what the dirty cells and names reach, then calls back, perhaps later: some functions wait for results.
   * While recalculation is locked it calls back at once.
   */
  recalculate(done?: () => void, options?: { readonly evenWhenClean?: boolean }): void
  /** Pairs nest; the last unlocking recalculates. */
  lockRecalc(): void
  unlockRecalc(done?: () => void): void

  /** Cells are inserted or deleted: formulas rewrite their references. Answers those that it reached. */
  notifyShift(sheetId: string, range: CellRectangle, offset: CellOffset): ReadonlySet<ParsedFormula>
  /** Cells move, to another sheet when `targetSheetId` is given. */
  notifyMove(
    sheetId: string,
    range: CellRectangle,
    offset: CellOffset,
    targetSheetId?: string,
  ): ReadonlySet<ParsedFormula>
  /** A sheet goes away, with its tables. Answers the formulas that referred to it. */
  notifySheetRemoval(sheetId: string, tableNames: readonly string[]): ReadonlySet<ParsedFormula>

  /** The formula is parsed before the next recalculation: it came out of a file, or from another user. */
  queueForParsing(formula: ParsedFormula): void
  flushReparseQueues(): void

  /** A sheet's own name comes before the workbook's. */
  findName(name: string, sheetId: string | undefined): NameRecord | undefined
}
