/**
 * Formulas with which other programs fill new cells of a table column. A column keeps the formula text that its file
 * had. This module keeps the current formula for each of these texts and updates it when cells are moved or names
 * change.
 */
import { errorValue } from '../../formula/error-value'
import type { FormulaOwner } from '../../formula/formula-owner'
import type { StackEntry } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import { copyCellFormula } from '../cells/cell-formula'
import { visitFormulaCells } from '../cells/formula-cells'
import { registerSheetPart } from '../sheet-parts'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { TablePart } from './table-part'
import './table-registry'

type Stack = readonly StackEntry[]

class ColumnFormula implements FormulaOwner {
  readonly formula: ParsedFormula
  /** Text of the formula when it was read, without the spaces that files can contain. */
  private readonly firstText: string
  /** Names of the table's columns when the formula was read. */
  readonly columnNames: string
  private stack: Stack

  /** Parses the text, unless `stack` contains its parsed form. */
  constructor(sheet: Worksheet, text: string, columnNames: string, stack?: Stack) {
    this.columnNames = columnNames
    this.formula = new ParsedFormula(text, this, sheet)
    if (stack) this.formula.stack = stack
    else this.formula.parse({ isFromFile: true })
    this.stack = this.formula.stack
    this.firstText = this.formula.getText('file')
    sheet.workbook.dependencyGraph.register(this.formula)
  }

  /** Whether the text has changed since it was read, because references have followed moved cells or renamed columns. */
  get hasChanged(): boolean {
    return this.formula.getText('file') !== this.firstText
  }

  getCell(): undefined {}

  /** Does nothing, because the value of the formula is never shown. */
  onFormulaDirty(): void {}

  onFormulaTextChanged(): void {
    const { formula, stack: before } = this
    const { workbook } = formula.sheet
    this.stack = formula.stack
    if (workbook.isReplaying) return
    restoreOnUndo(formula.sheet, () => {
      workbook.dependencyGraph.changeFormula(formula, () => (formula.stack = before))
      this.stack = formula.stack
    })
  }
}

/** Column formulas of each sheet, by the texts that the columns contain. */
const formulas = new WeakMap<Worksheet, Map<string, ColumnFormula>>()

const namesOf = ({ columns = [] }: Readonly<TablePart>): string => columns.map(({ name }) => name).join('\n')

registerSheetPart({
  finishOpened(sheet) {
    const found = new Map<string, ColumnFormula>()
    for (const table of sheet.tables) {
      for (const { calculatedColumnFormula: text } of table.columns ?? []) {
        if (text && !found.has(text)) found.set(text, new ColumnFormula(sheet, text, namesOf(table)))
      }
    }
    if (found.size > 0) formulas.set(sheet, found)
  },
})

/** Returns a table that is copied to another sheet, with its own copies of the column formulas. */
export function withCopiedColumnFormulas(
  sheet: Worksheet,
  table: Readonly<TablePart>,
  targetSheet: Worksheet,
  copyStack: (stack: Stack) => Stack,
): Readonly<TablePart> {
  const copies = formulas.get(targetSheet) ?? new Map<string, ColumnFormula>()
  formulas.set(targetSheet, copies)
  return withFormulaTexts(table, (text, columnIndex) => {
    const columnFormula = formulas.get(sheet)?.get(text)
    if (!columnFormula?.formula.isParsed) return undefined
    const copy = new ParsedFormula('', undefined, targetSheet)
    copy.stack = copyStack(currentFormula(columnFormula, table, columnIndex).stack)
    const newText = copy.getText('file')
    const known = copies.get(newText)
    // The existing formula was read from the same text but has changed since.
    if (known && known.formula.getText('file') !== newText) return undefined
    // In another workbook the formula is parsed again, to find sheets by their names.
    const stack = sheet.workbook === targetSheet.workbook ? copy.stack : undefined
    if (!known) copies.set(newText, new ColumnFormula(targetSheet, newText, namesOf(table), stack))
    return newText
  })
}

/**
 * Returns the table with the current texts of its column formulas, for saving. A formula that couldn't be parsed is
 * removed if the table's columns have changed.
 */
export function withCurrentColumnFormulas(sheet: Worksheet, table: Readonly<TablePart>): Readonly<TablePart> {
  return withFormulaTexts(table, (text, columnIndex) => {
    const columnFormula = formulas.get(sheet)?.get(text)
    if (!columnFormula?.formula.isParsed) return columnFormula?.columnNames === namesOf(table) ? text : undefined
    return currentFormula(columnFormula, table, columnIndex).getText('file')
  })
}

/** Returns the table with other texts for its column formulas. */
function withFormulaTexts(
  table: Readonly<TablePart>,
  textOf: (text: string, columnIndex: number) => string | undefined,
): Readonly<TablePart> {
  if (!table.columns?.some(column => column.calculatedColumnFormula)) return table
  const columns = table.columns.map((column, columnIndex) => {
    const { calculatedColumnFormula: text } = column
    return text ? Object.assign(column.copy(), { calculatedColumnFormula: textOf(text, columnIndex) }) : column
  })
  return Object.assign(table.copy(), { columns }).share()
}

/**
 * Returns the column formula or, if all formulas in the column have been replaced since the file was opened, the one that
 * its first and last cell have now. A column formula is written for the first cell. If rows are inserted above that cell,
 * the formula moves away from the first row. Then the one that the last two cells share replaces it, or that of the only
 * cell. If the first row is deleted, the column formula loses its relative references, and the formula of the last cell
 * replaces it.
 */
function currentFormula(
  { formula, hasChanged }: ColumnFormula,
  { dataRange }: Readonly<TablePart>,
  columnIndex: number,
): ParsedFormula {
  if (!dataRange) return formula
  const { sheet } = formula
  const { r1, r2 } = dataRange
  const column = dataRange.c1 + columnIndex
  const [first, previous, last] = [r1, Math.max(r1, r2 - 1), r2].map(row =>
    sheet.visitCell(row, column, cell => cell && copyCellFormula(cell, { sheet, row: r1, column })),
  )
  // A column formula is created after the cells of its file, so the formulas that these had are older.
  const isOlder = ({ listenerId }: ParsedFormula): true | undefined => listenerId < formula.listenerId || undefined
  const hasOldCell = visitFormulaCells(sheet, new CellRectangle(column, r1, column, r2), isOlder)
  const hasLostReference = ({ stack }: ParsedFormula): boolean => stack.some(entry => entry === errorValue('ref'))
  const isReplaced =
    hasLostReference(formula) ||
    (hasChanged && last && previous?.text === last.text && !hasLostReference(last)) ||
    (first?.text === last?.text && !hasOldCell)
  return last && isReplaced ? last : formula
}
