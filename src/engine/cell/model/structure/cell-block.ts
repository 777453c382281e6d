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

/** The cells of a rectangle as they were, to be put back, or to another place. */
export class CellBlock {
  readonly range: CellRectangle
  /** From the first column of the range on. */
  private readonly cells: readonly (CellColumnStore | undefined)[]
  private readonly rows: CellColumnStore | undefined
  private readonly columns: readonly (SheetColumn | undefined)[]
  private readonly formulas: readonly KeptFormula[]

  /** `withLines`: whole rows and columns come with their sizes, formats and marks. */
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

  /** Puts cells back where they stood that look the same and hold nothing. */
  putFormatsBack(sheet: Worksheet): void {
    const { c1, r1 } = this.range
    this.cells.forEach((store, i) => {
      if (!store) return
      const target = sheet.getCellColumn(c1 + i)
      for (let row = store.firstRow; row <= store.lastRow; row++) putFormatOf(store, row, target, r1 + row)
    })
  }

  /** Puts a copy on cells that are empty, where it stood or from the first cell of another range on. */
  putBack(sheet: Worksheet, { r1, c1 }: CellRectangle = this.range): void {
    const { dependencyGraph } = sheet.workbook
    for (const { formula, state, cell } of this.formulas) {
      // One that has listened all the time stands in other cells too, and has followed all changes back.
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
 * A formula of the block as it was. It may go on in other cells, follow changes there and then be taken off them: whoever undoes
 * that gives these cells a formula of their own, and this one does not follow the way back.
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
