/** What cells ask of parts of the model that build on them. Each part registers its answers when it loads. */
import type { FormulaForm } from '../../formula/text/formula-language'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import type { Cell } from './cell'
import type { CellAccess } from './cell-access'
import type { CellValueData } from './cell-value'

export interface FormulaEntry {
  /** The text is in the stored form: from a file, not from the user. */
  readonly isStoredForm?: boolean
  /** It is in the stored form, too, and otherwise as if it was typed. Each wrong formula is reported. */
  readonly isScripted?: boolean
  /** The cells of an array formula, each of which gets the same text in turn. */
  readonly arrayRange?: CellRectangle
  /** The text comes from elsewhere: what is no formula stays a text, and is not reported. */
  readonly isPasted?: boolean
}

interface CellSeams {
  /** The user may not see what stands in the cell. */
  isCellWithheld(sheet: Worksheet, row: number, column: number): boolean

  /**
   * The formula that a text with "=" in front gives in the cell. Undefined: it stays a text. "refused": it is wrong, which was
   * reported, and the cell keeps what it has.
   */
  parseFormula(cell: Cell, text: string, entry: FormulaEntry): ParsedFormula | 'refused' | undefined
  /** Puts the formula into the cell in place of the one that it has, which is taken off with all that belongs to it. */
  attachFormula(cell: Cell, formula: ParsedFormula | undefined): void
  /** Puts the formula of the data into the cell, with the value that it had. */
  restoreFormula(cell: Cell, data: CellValueData): void
  /** Of several cells with one formula, each has a text of its own. Without "=". */
  getFormulaText(cell: CellAccess, form: FormulaForm): string
  /** The cell shows a part of a result that began in another cell, and cannot be emptied alone. */
  isSpilled(cell: Cell): boolean

  /** The cell has another value or formula, by an action and not by its replay. */
  contentChanged(cell: Cell): void
  /** The same for all cells of a range, which were changed at once. */
  contentsChanged(sheet: Worksheet, range: CellRectangle): void
  /** A text was typed into the cell: an address in it becomes a link. */
  detectInText(cell: Cell, text: string): void
  hasHyperlink(sheet: Worksheet, row: number, column: number): boolean
  /** The cell was emptied: the link on it goes. */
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
