/**
 * The formulas with which other programs fill new cells of a table's column. The column keeps the text that its file had, and what
 * has become of that since stands here: the formula follows moved cells and new names like any other.
 */
import type { FormulaOwner } from '../../formula/formula-owner'
import type { StackEntry } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { registerSheetPart } from '../sheet-parts'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { TablePart } from './table-part'
import './table-registry'

class ColumnFormula implements FormulaOwner {
  readonly formula: ParsedFormula
  /** The columns that the table had with it. */
  readonly columnNames: string
  private stack: readonly StackEntry[]

  constructor(sheet: Worksheet, text: string, columnNames: string) {
    this.columnNames = columnNames
    this.formula = new ParsedFormula(text, this, sheet)
    this.formula.parse({ isFromFile: true })
    this.stack = this.formula.stack
    sheet.workbook.dependencyGraph.register(this.formula)
  }

  getCell(): undefined {}

  /** Nobody sees a value. */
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

/** By the texts that the columns of the sheet have. */
const formulas = new WeakMap<Worksheet, ReadonlyMap<string, ColumnFormula>>()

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

/** The table as files have it. A text that could not be read goes as soon as the table has other columns. */
export function withCurrentColumnFormulas(sheet: Worksheet, table: Readonly<TablePart>): Readonly<TablePart> {
  if (!table.columns?.some(column => column.calculatedColumnFormula)) return table
  const textOf = (text: string): string | undefined => {
    const { formula, columnNames } = formulas.get(sheet)?.get(text) ?? {}
    if (!formula?.isParsed) return columnNames === namesOf(table) ? text : undefined
    return formula.getText('file')
  }
  const columns = table.columns.map(column => {
    const { calculatedColumnFormula: text } = column
    return text ? Object.assign(column.copy(), { calculatedColumnFormula: textOf(text) }) : column
  })
  return Object.assign(table.copy(), { columns })
}
