/**
 * Functions that formulas need from modules which depend on formulas. Each of these modules registers its functions
 * when it is loaded.
 */
import type { CellRectangle } from '../model/cell-rectangle'
import type { CellAccess } from '../model/cells/cell-access'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { Operand } from './operand-types'
import type { ValueOperand } from './value-operands'

/** Information about a table for formulas. */
export interface TableInfo {
  readonly name: string
  readonly sheet: Worksheet
  /** Range of the table, including its header and totals rows. */
  readonly range: CellRectangle
  readonly hasHeaders: boolean
  readonly hasTotals: boolean
  readonly columnNames: readonly string[]
}

interface FormulaSeams {
  /** Returns the up-to-date value of a cell with a formula, or undefined if the stored value is up to date. */
  valueOfFormulaCell(cell: CellAccess): ValueOperand | undefined
  /**
   * Returns the value of a defined name in a formula of the cell. Names of the sheet take precedence over names of the
   * workbook.
   */
  resolveName(name: string, sheet: Worksheet, cell: CellRectangle): Operand | undefined
  /** Returns all values of a defined name that can refer to several areas. */
  resolveNameList(name: string, sheet: Worksheet, cell: CellRectangle): readonly Operand[] | undefined
  /** Finds a table in the workbook of the sheet by its name, regardless of case. */
  findTable(name: string, sheet: Worksheet): TableInfo | undefined
  /** Finds the table that contains the cell. */
  findTableAt(sheet: Worksheet, cell: CellRectangle): TableInfo | undefined
  /** Finds a sheet of another workbook. `book` is the number of that workbook in the list of links, from 1. */
  findExternalSheet(book: string, sheetName: string, sheet: Worksheet): Worksheet | undefined
  /**
   * Called after a recalculation, before the view is informed. `changes` contains the cells that may have new values,
   * by sheet id.
   */
  valuesChanged(workbook: Workbook, changes: ReadonlyMap<string, readonly CellRectangle[]>): void
}

const answersAlone: FormulaSeams = {
  valueOfFormulaCell: () => undefined,
  resolveName: () => undefined,
  resolveNameList: () => undefined,
  findTable: () => undefined,
  findTableAt: () => undefined,
  findExternalSheet: () => undefined,
  valuesChanged() {},
}

export const formulaSeams: FormulaSeams = { ...answersAlone }

export function registerFormulaSeams(answers: Partial<FormulaSeams>): void {
  Object.assign(formulaSeams, answers)
}

const recalculationFollowers: ((workbook: Workbook) => void)[] = []

/**
 * Registers a function that is called after each recalculation, even if no value has changed. Used by charts and
 * sparklines, which show values of cells.
 */
export function registerRecalculationFollower(follow: (workbook: Workbook) => void): void {
  recalculationFollowers.push(follow)
}

export function tellRecalculationFollowers(workbook: Workbook): void {
  for (const follow of recalculationFollowers) follow(workbook)
}
