/** What formulas ask of parts of the model that build on them. Each part registers its answers when it loads. */
import type { CellRectangle } from '../model/cell-rectangle'
import type { CellAccess } from '../model/cells/cell-access'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { Operand } from './operand-types'
import type { ValueOperand } from './value-operands'

/** A table as formulas see it. */
export interface TableInfo {
  readonly name: string
  readonly sheet: Worksheet
  /** With the headers and totals that it has. */
  readonly range: CellRectangle
  readonly hasHeaders: boolean
  readonly hasTotals: boolean
  readonly columnNames: readonly string[]
}

interface FormulaSeams {
  /** The up-to-date value of a cell with a formula; undefined when the stored one is. */
  valueOfFormulaCell(cell: CellAccess): ValueOperand | undefined
  /** What a defined name stands for in a formula of the cell. A name of the sheet comes before one of the workbook. */
  resolveName(name: string, sheet: Worksheet, cell: CellRectangle): Operand | undefined
  /** The same for a name that may stand for several references. */
  resolveNameList(name: string, sheet: Worksheet, cell: CellRectangle): readonly Operand[] | undefined
  /** A table of the sheet's workbook, by its name in any case. */
  findTable(name: string, sheet: Worksheet): TableInfo | undefined
  /** The table that the cell lies in. */
  findTableAt(sheet: Worksheet, cell: CellRectangle): TableInfo | undefined
  /** A sheet of another workbook, which has a number in this one's list of links, from 1. */
  findExternalSheet(book: string, sheetName: string, sheet: Worksheet): Worksheet | undefined
  /** After a recalculation, before the view hears of it: these cells, by the ids of their sheets, can have other values. */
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

/** For what shows cells elsewhere: `follow` is called after each recalculation, also when no cell has another value. */
export function registerRecalculationFollower(follow: (workbook: Workbook) => void): void {
  recalculationFollowers.push(follow)
}

export function tellRecalculationFollowers(workbook: Workbook): void {
  for (const follow of recalculationFollowers) follow(workbook)
}
