/**
 * Functions that cells need from modules that build on them. Each of these modules registers its functions when it
 * loads.
 */
import type { FormulaForm } from '../../formula/text/formula-language'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import type { Cell } from './cell'
import type { CellAccess } from './cell-access'
import type { CellValueData } from './cell-value'

export interface FormulaEntry {
  /** Whether the text is in the stored form, as in files, and not in the form that users type. */
  readonly isStoredForm?: boolean
  /**
   * Whether the text comes from a script. It is in the stored form, but otherwise treated like typed text. Every
   * invalid formula is reported.
   */
  readonly isScripted?: boolean
  /** Range of an array formula. Each of its cells gets the same text, one after the other. */
  readonly arrayRange?: CellRectangle
  /** Whether the text was pasted. If it isn't a valid formula, it becomes a text without an error. */
  readonly isPasted?: boolean
}

interface CellSeams {
  /** Whether the user is not allowed to see the contents of the cell. */
  isCellWithheld(sheet: Worksheet, row: number, column: number): boolean

  /**
   * Parses a text that begins with "=". Returns undefined if it should be entered as text, and "refused" if it is an
   * invalid formula. In that case the error was reported and the cell must not be changed.
   */
  parseFormula(cell: Cell, text: string, entry: FormulaEntry): ParsedFormula | 'refused' | undefined
  /** Replaces the formula of the cell, or removes it. Everything that belongs to the old formula is removed too. */
  attachFormula(cell: Cell, formula: ParsedFormula | undefined): void
  /** Restores the formula in `data` together with its last value. */
  restoreFormula(cell: Cell, data: CellValueData): void
  /** Returns the text of the cell's formula, without "=". Cells that share a formula have different texts. */
  getFormulaText(cell: CellAccess, form: FormulaForm): string
  /** Whether the cell only shows a part of another cell's result. Such a cell can't be emptied separately. */
  isSpilled(cell: Cell): boolean

  /** Called when the value or the formula of a cell has changed, except when changes are replayed. */
  contentChanged(cell: Cell): void
  /** Called when all cells of a range have changed at once, except when changes are replayed. */
  contentsChanged(sheet: Worksheet, range: CellRectangle): void
  /** Turns an address in a typed text into a link on the cell. */
  detectInText(cell: Cell, text: string): void
  hasHyperlink(sheet: Worksheet, row: number, column: number): boolean
  /** Removes the link on a cell that was emptied. */
  removeHyperlink(sheet: Worksheet, row: number, column: number): void
}

export const cellSeams: CellSeams = {
  isCellWithheld: () => false,
  parseFormula: () => undefined,
  attachFormula(cell, formula) {
    cell.formula = formula
  },
  restoreFormula(cell, { value }) {
    cell.value = value
  },
  getFormulaText: ({ formula }, form) => formula?.getText(form) ?? '',
  isSpilled: () => false,
  contentChanged() {},
  contentsChanged() {},
  detectInText() {},
  hasHyperlink: () => false,
  removeHyperlink() {},
}

export function registerCellSeams(answers: Partial<CellSeams>): void {
  Object.assign(cellSeams, answers)
}
