import type { CellRectangle } from '../model/cell-rectangle'
import { attachFormula, shareFormula } from '../model/cells/cell-formula'
import { CellFormulaParent } from '../model/cells/cell-formula-parent'
import { changeWithHistory, setTypedText } from '../model/cells/cell-values'
import { stackFrom } from '../model/cells/formula-results'
import type { Worksheet } from '../model/worksheet'
import { ParsedFormula } from './parsed-formula'

/**
 * Enters a formula into all cells of a range. The text is written for the first cell. The cells share one formula, or
 * each gets a copy if `isShared` is false.
 */
export function fillFormula(sheet: Worksheet, range: CellRectangle, text: string, { isShared = true } = {}): void {
  const parse = (row: number, column: number) => {
    const formula = new ParsedFormula(text, new CellFormulaParent(sheet, row, column), sheet)
    formula.parse()
    return formula
  }
  const formula = parse(range.r1, range.c1)
  shareFormula(formula, range)
  for (let row = range.r1; row <= range.r2; row++) {
    for (let column = range.c1; column <= range.c2; column++) {
      sheet.changeCell(row, column, cell => {
        const copy = parse(row, column)
        copy.stack = stackFrom(formula, row, column)
        changeWithHistory(cell, () => attachFormula(cell, isShared ? formula : copy))
      })
    }
  }
}

/** Enters one array formula into the range, as Ctrl+Shift+Enter does. */
export function enterArrayFormula(sheet: Worksheet, arrayRange: CellRectangle, text: string): void {
  sheet.visitEveryCell(arrayRange, cell => void setTypedText(cell, text, { arrayRange }))
}
