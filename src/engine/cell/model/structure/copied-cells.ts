/** Copies of cells whose formulas refer to the cells around their new positions. */
import { shareFormula, copyCellFormula } from '../cells/cell-formula'
import type { CellValue } from '../cells/cell-value'
import { stackFrom } from '../cells/formula-results'
import { successorFor } from '../cells/formula-successors'
import type { CellFormat } from '../../format/cell-format'
import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { copyReferences } from '../../formula/changes/sheet-references'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import type { BlockTransfer } from './structure-followers'

interface CopiedCell {
  readonly row: number
  readonly column: number
  readonly value: CellValue
  readonly format: CellFormat | undefined
  readonly formula: ParsedFormula | undefined
}

/** Returns copies of the source cells with their positions in the target. Source and target may overlap. */
export function copiedCells(transfer: BlockTransfer): readonly CopiedCell[] {
  const { sheet, source } = transfer
  const offset = transferOffset(transfer)
  const formulas = new FormulaCopies(transfer, offset)
  const cells: CopiedCell[] = []
  sheet.visitExistingCells(source, cell => {
    const { row, column, value, format } = cell
    cells.push({
      row: row + offset.rows,
      column: column + offset.columns,
      value,
      format,
      formula: cell.formula && formulas.copyFor(cell, cell.formula),
    })
  })
  return cells
}

export function transferOffset({ source, target }: BlockTransfer): CellOffset {
  return { rows: target.r1 - source.r1, columns: target.c1 - source.c1 }
}

/** Copies formulas. Cells that share a formula also share its copy. */
class FormulaCopies {
  private readonly transfer: BlockTransfer
  private readonly offset: CellOffset
  private readonly groups = new Map<ParsedFormula, ParsedFormula | undefined>()

  constructor(transfer: BlockTransfer, offset: CellOffset) {
    this.transfer = transfer
    this.offset = offset
  }

  /**
   * Returns the copy of a cell's formula, or undefined if only a part of an array formula is copied. Its cells then
   * keep only their values.
   */
  copyFor(cell: Parameters<typeof copyCellFormula>[0], formula: ParsedFormula): ParsedFormula | undefined {
    if (formula.shared || formula.array) {
      if (!this.groups.has(formula)) this.groups.set(formula, this.copyGroup(formula))
      const group = this.groups.get(formula)
      if (group || formula.array) return group
    }
    const { targetSheet: sheet } = this.transfer
    const { rows, columns } = this.offset
    const copy = copyCellFormula(cell, { sheet, row: cell.row + rows, column: cell.column + columns })
    if (copy?.isParsed) copy.stack = this.onTargetSheet(copy.stack)
    return copy
  }

  /**
   * Copies a shared formula or array formula for all its cells in the source. Returns undefined for an incomplete array
   * formula, and for a shared formula whose references don't work from the first cell of the copy.
   */
  private copyGroup(formula: ParsedFormula): ParsedFormula | undefined {
    const { source, targetSheet } = this.transfer
    const { shared, array } = formula
    const part = (shared ?? array)?.range.intersection(source)
    if (!part || (array && !part.isEqual(array.range))) return undefined
    const { rows, columns } = this.offset
    const range = new CellRectangle(part.c1 + columns, part.r1 + rows, part.c2 + columns, part.r2 + rows)
    const stack = copyReferences(stackFrom(formula, part.r1, part.c1), { offset: this.offset })
    if (shared && countReferences(stack) < countReferences(formula.stack)) return undefined
    const first = new CellRectangle(range.c1, range.r1)
    const copy = successorFor(formula, targetSheet, { range, base: first })
    if (formula.isParsed) copy.stack = this.onTargetSheet(stack)
    copy.isCalculatedAlways = formula.isCalculatedAlways
    if (shared) shareFormula(copy, range)
    if (array) {
      const base = new CellRectangle(array.base.c1 + columns, array.base.r1 + rows)
      copy.array = { range, base, ...(array.wantedRange && { wantedRange: range }) }
    }
    return copy
  }

  /** Makes references without a sheet name refer to the target sheet. */
  private onTargetSheet(stack: readonly StackEntry[]): readonly StackEntry[] {
    const { sheet, targetSheet } = this.transfer
    if (sheet === targetSheet) return stack
    return stack.map(entry => {
      if (typeof entry === 'number' || !('range' in entry) || entry.isSheetNamed) return entry
      return entry.onSheet(targetSheet, { isNamed: false })
    })
  }
}

export function countReferences(stack: readonly StackEntry[]): number {
  return stack.filter(entry => typeof entry === 'object' && 'range' in entry).length
}

export function putCells(sheet: Worksheet, cells: readonly CopiedCell[]): void {
  for (const { row, column, value, format, formula } of cells) {
    sheet.changeCell(row, column, cell => {
      cell.value = value
      cell.format = format
      cell.formula = formula
    })
  }
}
