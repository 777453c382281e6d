import { type FormulaState, stateOf } from '../../formula/changes/formula-repairs'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { CellRectangle } from '../cell-rectangle'
import { putFormatOf } from '../cells/cell'
import { CellColumnStore } from '../cells/cell-column-store'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { visitFormulaCells } from '../cells/formula-cells'
import type { SheetColumn } from '../lines/rows-columns'
import type { Worksheet } from '../worksheet'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'

/** A copy of the cells of a range, which can be put back there or at another position. */
export class CellBlock {
  readonly range: CellRectangle
  /** Cells by column, from the first column of the range on. */
  private readonly cells: readonly (CellColumnStore | undefined)[]
  private readonly rows: CellColumnStore | undefined
  private readonly columns: readonly (SheetColumn | undefined)[]
  private readonly formulas: readonly KeptFormula[]

  /**
   * Copies the cells of a range. With `withLines`, the sizes, formats and other properties of whole rows and columns
   * are copied too.
   */
  constructor(sheet: Worksheet, range: CellRectangle, { withLines = false } = {}) {
    const { c1, c2, r1 } = range
    const type = range.getType()
    const copyRows = (store: CellColumnStore | undefined): CellColumnStore | undefined => {
      if (!store || store.lastRow < r1 || store.firstRow > range.r2) return undefined
      const copy = new CellColumnStore()
      copy.copyRows(store, r1, 0, Math.min(range.r2, store.lastRow) + 1 - r1)
      return copy.lastRow < 0 ? undefined : copy
    }
    this.range = range
    this.cells = sheet.cellColumns.slice(c1, c2 + 1).map(copyRows)
    this.rows = withLines && hasWholeRows(type) ? copyRows(sheet.rows.records) : undefined
    this.columns =
      withLines && hasWholeColumns(type)
        ? sheet.columns.slice(c1, c2 + 1).map(column => column?.copyFor(column.index))
        : []
    this.formulas = keptFormulas(sheet, range)
  }

  isEmpty(): boolean {
    return !this.rows && [...this.cells, ...this.columns].every(part => part === undefined)
  }

  /** Puts the formats of the cells back, without their contents. */
  putFormatsBack(sheet: Worksheet): void {
    const { c1, r1 } = this.range
    this.cells.forEach((store, i) => {
      if (!store) return
      const target = sheet.getCellColumn(c1 + i)
      for (let row = store.firstRow; row <= store.lastRow; row++) putFormatOf(store, row, target, r1 + row)
    })
  }

  /** Copies the block to empty cells: to its old position, or to the first cell of another range. */
  putBack(sheet: Worksheet, { r1, c1 }: CellRectangle = this.range): void {
    const { dependencyGraph } = sheet.workbook
    for (const { formula, state, cell } of this.formulas) {
      // A formula that is still registered is also used by other cells, and was changed back together with them.
      if (dependencyGraph.isRegistered(formula)) continue
      Object.assign(formula, state)
      if (formula.owner instanceof CellFormulaParent) formula.owner.moveTo(cell.r1, cell.c1)
    }
    this.cells.forEach((store, i) => {
      if (store) sheet.getCellColumn(c1 + i).copyRows(store, 0, r1, store.lastRow + 1)
    })
    if (this.rows) sheet.rows.records.copyRows(this.rows, 0, r1, this.rows.lastRow + 1)
    this.columns.forEach((column, i) => {
      if (column) Object.assign(sheet.getColumn(c1 + i), column, { index: c1 + i })
    })
  }
}

/**
 * A formula of the block with its old state. The formula can be used in other cells, change there and then be removed
 * from them. Undo gives those cells a formula of their own, so it doesn't change this one back.
 */
interface KeptFormula {
  readonly formula: ParsedFormula
  readonly state: FormulaState
  readonly cell: CellRectangle
}

function keptFormulas(sheet: Worksheet, range: CellRectangle): readonly KeptFormula[] {
  const formulas = new Set<ParsedFormula>()
  visitFormulaCells(sheet, range, formula => void formulas.add(formula))
  return Array.from(formulas, formula => ({ formula, state: stateOf(formula), cell: formula.cell }))
}

export function clearCells(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): void {
  for (const store of sheet.cellColumns.slice(c1, c2 + 1)) store?.clearRows(r1, r2 + 1)
}

type SelectionType = ReturnType<CellRectangle['getType']>

function hasWholeRows(type: SelectionType): boolean {
  return type === c_oZylSelectionType.RangeRow || type === c_oZylSelectionType.RangeMax
}

function hasWholeColumns(type: SelectionType): boolean {
  return type === c_oZylSelectionType.RangeCol || type === c_oZylSelectionType.RangeMax
}
