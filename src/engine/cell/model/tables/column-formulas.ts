/**
 * Formulas with which other programs fill new cells of a table column. A column keeps the formula text that its file
 * had. This module keeps the current formula for each of these texts and updates it when cells are moved or names
 * change.
 */
import { errorValue } from '../../formula/error-value'
import type { FormulaOwner } from '../../formula/formula-owner'
import { copyReferences } from '../../formula/changes/sheet-references'
import type { StackEntry } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { copyCellFormula } from '../cells/cell-formula'
import { registerSheetPart } from '../sheet-parts'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { TablePart } from './table-part'
import './table-registry'

type Stack = readonly StackEntry[]

class ColumnFormula implements FormulaOwner {
  readonly formula: ParsedFormula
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
    sheet.workbook.dependencyGraph.register(this.formula)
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

/** Formulas that the last cells of table columns had when their file was opened. */
const openedFormulas = new WeakSet<ParsedFormula>()

const namesOf = ({ columns = [] }: Readonly<TablePart>): string => columns.map(({ name }) => name).join('\n')

registerSheetPart({
  copy(source, target, { tables }) {
    const tableNames = new Map([...tables].map(([from, to]) => [from.toUpperCase(), to]))
    const copyStack = (stack: Stack) => copyReferences(stack, { sheets: { from: source, to: target }, tableNames })
    target.tables = target.tables.map(table => withCopiedColumnFormulas(source, table, target, copyStack))
  },
  finishOpened(sheet) {
    const found = new Map<string, ColumnFormula>()
    for (const table of sheet.tables) {
      table.columns?.forEach(({ calculatedColumnFormula: text }, columnIndex) => {
        if (!text) return
        if (!found.has(text)) found.set(text, new ColumnFormula(sheet, text, namesOf(table)))
        const last = formulaOfLastCell(sheet, table, columnIndex)
        if (last) openedFormulas.add(last)
      })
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
  if (!table.columns?.some(column => column.calculatedColumnFormula)) return table
  const copies = formulas.get(targetSheet) ?? new Map<string, ColumnFormula>()
  formulas.set(targetSheet, copies)
  const copyOf = (text: string): string | undefined => {
    const { formula } = formulas.get(sheet)?.get(text) ?? {}
    if (!formula?.isParsed) return undefined
    const copy = new ParsedFormula('', undefined, targetSheet)
    copy.stack = copyStack(formula.stack)
    const newText = copy.getText('file')
    const known = copies.get(newText)
    // The existing formula was read from the same text but has changed since.
    if (known && known.formula.getText('file') !== newText) return undefined
    // In another workbook the formula is parsed again, to find sheets by their names.
    const stack = sheet.workbook === targetSheet.workbook ? copy.stack : undefined
    if (!known) copies.set(newText, new ColumnFormula(targetSheet, newText, namesOf(table), stack))
    return newText
  }
  const columns = table.columns.map(column => {
    const { calculatedColumnFormula: text } = column
    return text ? Object.assign(column.copy(), { calculatedColumnFormula: copyOf(text) }) : column
  })
  return Object.assign(table.copy(), { columns }).share()
}

/**
 * Returns the table with the current texts of its column formulas, for saving. If the cells of a column have been given
 * another formula since the file was opened, it becomes the column formula. A formula that couldn't be parsed is removed
 * if the table's columns have changed.
 */
export function withCurrentColumnFormulas(sheet: Worksheet, table: Readonly<TablePart>): Readonly<TablePart> {
  if (!table.columns?.some(column => column.calculatedColumnFormula)) return table
  const textOf = (text: string, columnIndex: number): string | undefined => {
    const { formula, columnNames } = formulas.get(sheet)?.get(text) ?? {}
    if (!formula?.isParsed) return columnNames === namesOf(table) ? text : undefined
    const [first, last] = textsOfCells(sheet, table, columnIndex)
    const lastFormula = formulaOfLastCell(sheet, table, columnIndex)
    const isChanged = first === last && lastFormula !== undefined && !openedFormulas.has(lastFormula)
    return last !== undefined && (isChanged || hasLostReference(formula)) ? last : formula.getText('file')
  }
  const columns = table.columns.map((column, columnIndex) => {
    const { calculatedColumnFormula: text } = column
    return text ? Object.assign(column.copy(), { calculatedColumnFormula: textOf(text, columnIndex) }) : column
  })
  return Object.assign(table.copy(), { columns })
}

function hasLostReference({ stack }: ParsedFormula): boolean {
  return stack.some(entry => entry === errorValue('ref'))
}

function formulaOfLastCell(
  sheet: Worksheet,
  { dataRange }: Readonly<TablePart>,
  columnIndex: number,
): ParsedFormula | undefined {
  return dataRange && sheet.visitCell(dataRange.r2, dataRange.c1 + columnIndex, cell => cell?.formula)
}

/**
 * Returns the formulas of the column's first and last cell, both as the first cell would have them. A column formula is
 * written for the first cell, and loses its relative references if that row is deleted.
 */
function textsOfCells(
  sheet: Worksheet,
  { dataRange }: Readonly<TablePart>,
  columnIndex: number,
): readonly (string | undefined)[] {
  if (!dataRange) return []
  const target = { sheet, row: dataRange.r1, column: dataRange.c1 + columnIndex }
  return [dataRange.r1, dataRange.r2].map(row =>
    sheet.visitCell(row, target.column, cell => cell && copyCellFormula(cell, target)?.getText('file')),
  )
}
