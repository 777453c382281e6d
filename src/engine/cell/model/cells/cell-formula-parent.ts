import type { FormulaOwner } from '../../formula/formula-owner'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** A cell as the owner of its formula. Cells that share one have the first of them as its owner. */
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

  /** The cell itself moves; whoever moves it takes the formula along. */
  moveTo(row: number, column: number): void {
    if (this.cell.r1 !== row || this.cell.c1 !== column) this.cell = new CellRectangle(column, row)
  }

  onFormulaDirty(): void {
    this.sheet.workbook.dependencyGraph.markCellDirty(this.sheet.id, this.cell.r1, this.cell.c1)
  }

  /** The structure change that rewrote the formula records what it cannot take back. */
  onFormulaTextChanged(): void {}
}
