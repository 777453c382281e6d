/**
 * Reads the values of areas from the records of their cells, so that a million numbers don't need a million objects.
 */
import { constantNumberAt } from '../../model/cells/cell'
import type { CellColumnStore } from '../../model/cells/cell-column-store'
import { CellIterator } from '../../model/cells/row-cell-iterator'
import type { Worksheet } from '../../model/worksheet'
import { isRowLeftOut, operandUnlessLeftOut } from '../cell-reading'
import { errorValue } from '../error-value'
import { sheetsBetween } from '../formula-sheets'
import type { Reference } from '../function-arguments'
import { type MatrixOptions, OperandType } from '../operand-types'
import type { NumberOperand, ValueOperand } from '../value-operands'

interface ValueVisitor<Result> {
  /** Called for each number, with its row and column on the sheet. A returned result ends the visit. */
  number(value: number, row: number, column: number): Result | undefined
  /** Called for each text, boolean or error. */
  other?(value: Exclude<ValueOperand, NumberOperand>, row: number, column: number): Result | undefined
}

/**
 * Visits the values of all cells that are not empty, row by row, on all sheets of the reference. If the sheet is
 * missing, the visitor gets the #REF! error.
 */
export function visitAreaValues<Result>(
  { sheet, lastSheet, range }: Reference,
  visitor: ValueVisitor<Result>,
  leavesOut: MatrixOptions = {},
): Result | undefined {
  const sheets = sheetsBetween(sheet, lastSheet)
  if (sheets.length === 0) return visitor.other?.(errorValue('ref'), range.r1, range.c1)
  sheet.workbook.openCells.storeChanges()
  for (const each of sheets) {
    const result = visitSheet(each, range, visitor, leavesOut)
    if (result !== undefined) return result
  }
  return undefined
}

function visitSheet<Result>(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: Reference['range'],
  visitor: ValueVisitor<Result>,
  leavesOut: MatrixOptions,
): Result | undefined {
  const visit = (store: CellColumnStore, row: number, column: number): Result | undefined => {
    const constant = constantNumberAt(store, row)
    if (constant !== undefined) return visitor.number(constant, row, column)
    if (!store.hasRecord(row)) return undefined
    const value = sheet.visitCell(row, column, cell => cell && operandUnlessLeftOut(cell, leavesOut))
    if (value === undefined || value.type === OperandType.Empty) return undefined
    return value.type === OperandType.Number
      ? visitor.number(value.value, row, column)
      : visitor.other?.(value, row, column)
  }
  const isRowTested = leavesOut.skipHiddenRows !== undefined
  const lastRow = Math.min(r2, lastRowOf(sheet, c1, c2))
  // Most areas have one column, which can be read faster.
  const onlyColumn = c1 === c2 ? sheet.cellColumns[c1] : undefined
  if (c1 === c2 && !onlyColumn) return undefined
  if (onlyColumn && !isRowTested) {
    for (let row = Math.max(r1, onlyColumn.firstRow); row <= lastRow; row++) {
      const constant = constantNumberAt(onlyColumn, row)
      const result = constant === undefined ? visit(onlyColumn, row, c1) : visitor.number(constant, row, c1)
      if (result !== undefined) return result
    }
    return undefined
  }
  const columns = onlyColumn ? undefined : new CellIterator(sheet.cellColumns, c1, c2)
  for (let row = onlyColumn ? Math.max(r1, onlyColumn.firstRow) : r1; row <= lastRow; row++) {
    if (isRowTested && isRowLeftOut(sheet, row, leavesOut)) continue
    if (onlyColumn) {
      const result = visit(onlyColumn, row, c1)
      if (result !== undefined) return result
      continue
    }
    for (const { store, column } of columns!.columnsAt(row)) {
      const result = visit(store, row, column)
      if (result !== undefined) return result
    }
  }
  return undefined
}

/**
 * Returns the last row with a cell in columns `c1` to `c2`, or -1 if there is none. Other columns may be much longer.
 */
function lastRowOf({ cellColumns }: Worksheet, c1: number, c2: number): number {
  let lastRow = -1
  for (let column = Math.min(c2, cellColumns.length - 1); column >= c1; column--) {
    lastRow = Math.max(lastRow, cellColumns[column]?.lastRow ?? -1)
  }
  return lastRow
}
