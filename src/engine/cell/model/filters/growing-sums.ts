/** What adds a list up from below also counts the rows that come between both. */
import { isCellReference, replaceCells } from '../../formula/changes/reference-shift'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { getValueData } from '../cells/cell-changes'
import { copyCellFormula } from '../cells/cell-formula'
import { setValueData } from '../cells/cell-values'
import type { Worksheet } from '../worksheet'
import { withoutFoot } from './list-foot'

/** Cells of one column that are blank, above a formula. */
interface Gap {
  readonly range: CellRectangle
  readonly formulaRow: number
}

/**
 * Writes into the cells. Where they were blank, and the next filled cell below has a formula that reads up to right above them, it reads
 * them from now on, too.
 */
export function writeWithSums<Result>(sheet: Worksheet, cells: readonly CellRectangle[], write: () => Result): Result {
  const gaps = sheet.isForbidden() ? [] : cells.flatMap(range => gapsIn(sheet, range))
  const result = write()
  for (const gap of gaps) if (isFilled(sheet, gap.range)) readOn(sheet, gap)
  return result
}

const isFilled = (sheet: Worksheet, range: CellRectangle): boolean =>
  sheet.visitExistingByColumn(range, cell => (cell.isEmpty() ? undefined : true)) === true

function gapsIn(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): readonly Gap[] {
  const found: Gap[] = []
  for (let column = c1; column <= Math.min(c2, sheet.cellColumns.length - 1); column++) {
    const next = sheet.visitExistingByColumn(new CellRectangle(column, r1, column, lastSheetRow), cell =>
      cell.isEmpty() ? undefined : { row: cell.row, hasFormula: cell.formula !== undefined },
    )
    if (next?.hasFormula && next.row > r2) {
      found.push({ range: new CellRectangle(column, r1, column, r2), formulaRow: next.row })
    }
  }
  return found
}

function readOn(sheet: Worksheet, { range: { c1: column, r1, r2 }, formulaRow }: Gap): void {
  sheet.changeCell(formulaRow, column, cell => {
    const formula = cell.formula?.array ? undefined : copyCellFormula(cell, cell)
    if (!formula?.isParsed) return
    const { stack } = formula
    formula.stack = stack.map(entry => {
      if (!isCellReference(entry) || entry.sheet !== sheet) return entry
      return replaceCells(entry, range => {
        if (range.c1 !== column || range.c2 !== column || range.r2 !== r1 - 1 || range.height === 1) return range
        const grown = new CellRectangle(column, range.r1, column, r2, range.absolute)
        // Another sum does not count as data.
        return withoutFoot(sheet, grown) === grown ? grown : range
      })
    })
    if (formula.stack.every((entry, i) => entry === stack[i])) return
    setValueData(cell, getValueData(cell).withFormula(formula.getText('stored')))
  })
}
