import type { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { RecordPart } from './cell-column-store'

/**
 * Visits the cells with formulas, column by column and from top to bottom. The records are read directly, because
 * sheets have many cells and every insertion visits all of them. `visit` must not insert or delete cells. A result
 * other than undefined ends the traversal and is returned.
 */
export function visitFormulaCells<Result>(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  visit: (formula: ParsedFormula, row: number, column: number) => Result | undefined,
): Result | undefined {
  const { formulaRegistry } = sheet.workbook
  const lastColumn = Math.min(c2, sheet.cellColumns.length - 1)
  for (let column = c1; column <= lastColumn; column++) {
    const store = sheet.cellColumns[column]
    if (!store) continue
    const lastRow = Math.min(r2, store.lastRow)
    let lastId = 0
    let formula: ParsedFormula | undefined
    for (let row = Math.max(r1, store.firstRow); row <= lastRow; row++) {
      const id = store.getInt(row, RecordPart.Formula)
      if (id === 0) continue
      if (id !== lastId) {
        lastId = id
        formula = formulaRegistry.get(id)
      }
      const result = formula && visit(formula, row, column)
      if (result !== undefined) return result
    }
  }
  return undefined
}

/** Returns the cells of the range that have the formula, as vertical runs in single columns. */
export function runsOfFormula(formula: ParsedFormula, range: CellRectangle): readonly CellRectangle[] {
  const runs: CellRectangle[] = []
  let [column, first, last] = [-1, 0, 0]
  const endRun = (): void => {
    if (column >= 0) runs.push(new CellRectangle(column, first, column, last))
  }
  visitFormulaCells(formula.sheet, range, (other, row, c) => {
    if (other !== formula) return
    if (c !== column || row !== last + 1) {
      endRun()
      column = c
      first = row
    }
    last = row
  })
  endRun()
  return runs
}

/** Returns the formula of a cell without opening the cell. */
export function formulaAt(sheet: Worksheet, row: number, column: number): ParsedFormula | undefined {
  const id = sheet.cellColumns[column]?.getInt(row, RecordPart.Formula) ?? 0
  return id === 0 ? undefined : sheet.workbook.formulaRegistry.get(id)
}
