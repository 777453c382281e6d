import type { FormulaOwner } from '../../formula/formula-owner'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** The cell that owns a formula. If several cells share the formula, it is the first of them. */
export class CellFormulaParent implements FormulaOwner {
  readonly sheet: Worksheet
  private cell: CellRectangle

  constructor(sheet: Worksheet, row: number, column: number) {
    this.sheet = sheet
    this.cell = new CellRectangle(column, row)
  }

  getCell(): CellRectangle {
    return this.cell
  }

  /** Updates the position after the cell has moved. The caller has to move the formula itself. */
  moveTo(row: number, column: number): void {
    if (this.cell.r1 !== row || this.cell.c1 !== column) this.cell = new CellRectangle(column, row)
  }

  onFormulaDirty(): void {
    this.sheet.workbook.dependencyGraph.markCellDirty(this.sheet.id, this.cell.r1, this.cell.c1)
  }

  /** Does nothing, because a structure change that rewrites the formula records what undo needs. */
  onFormulaTextChanged(): void {}
}
