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

  /**
   * Cells are about to be inserted in `range`, or deleted from it, and what lies behind moves by the offset. To be called
   * while the cells still stand in their old places; `finish` follows when their records have moved.
   */
  notifyShift(sheetId: string, range: CellRectangle, offset: CellOffset): StructureChange
  /** The cells of `range` are about to move, perhaps to another sheet, and to overwrite those that stand there. */
  notifyMove(sheetId: string, range: CellRectangle, offset: CellOffset, targetSheetId?: string): StructureChange

  /** The sheet is about to get another name. */
  prepareSheetRename(sheetId: string): StructureChange
  /** The sheet is about to get another place among the sheets: references over several sheets follow. */
  prepareSheetMove(sheetId: string, from: number, to: number): StructureChange
  /** The sheet is about to go away, with its own names and its tables. */
  prepareSheetRemoval(sheetId: string, tableNames: readonly string[]): StructureChange
  /** A sheet has come to the workbook with its cells, or has come back: their formulas listen from now on. */
  addSheet(sheetId: string): void
  /** Cells with formulas were put in as they are, without a change of each. */
  registerFormulas(sheetId: string, range: CellRectangle): void
  /** The copy has its cells already; it gets the names that belong to the source sheet. */
  copySheet(sourceSheetId: string, targetSheetId: string): void

  /** The formula is parsed before the next recalculation: it came out of a file, or from another user. */
  queueForParsing(formula: ParsedFormula): void
  flushReparseQueues(): void
  /** Some cells of the array formula got other contents: its range shrinks to those that are left. */
  queueRangeRepair(formula: ParsedFormula): void
  /** After a file was read: stored values count, and only formulas that need it are calculated. */
  buildAfterOpen(options?: { readonly calculateAll?: boolean }): void

  /** The formulas in cells, of one sheet or of all. Those that several cells share come once. */
  visitCellFormulas(visit: (formula: ParsedFormula) => void, sheetId?: string): void
  visitNameFormulas(visit: (formula: ParsedFormula) => void): void
  /** Formulas, wherever they stand, that refer to cells of the sheet. */
  formulasReadingSheet(sheetId: string): ReadonlySet<ParsedFormula>

  /** A sheet's own name comes before the workbook's. */
  findName(name: string, sheetId: string | undefined): NameRecord | undefined
  /**
   * Changes the name `from`, or adds one. Formulas follow, and the change is recorded. Undefined when the name or its
   * definition is refused; nothing has changed then.
   */
  editName(from: NameRecord | undefined, to: NameRecord): NameRecord | undefined
  removeName(name: NameRecord): void
  /** The sheet's own names, or those of the whole workbook. */
  namesOf(sheetId: string | undefined): readonly NameRecord[]

  /** The table has another range: formulas that refer to it are calculated again. */
  notifyTableChange(tableName: string): void
  notifyTableColumnsRenamed(tableName: string): void
  notifyTableColumnsRemoved(tableName: string, columnNames: ReadonlySet<string>): void
  nextTableName(): string
  nextPivotTableName(): string
}

/** A change of the workbook's structure that formulas follow in two steps, before and after it. */
export interface StructureChange {
  /** The formulas that refer to what changes. */
  readonly formulas: ReadonlySet<ParsedFormula>
  /** Shared formulas that some of their cells lose, because references there follow differently; known after `finish`. */
  readonly splitGroups: ReadonlySet<ParsedFormula>
  /**
   * References are rewritten, and formulas take their new places: cells, shared groups and array ranges. Cells that moved
   * still have the formula that they had, and so have those that an undo has put back into the inserted range; nobody
   * else moves a formula's place. What has to be calculated is marked.
   */
  finish(): void
}
