// Calculates formulas with other values. The tried values are never shown, and all cells have their own values again
// afterwards.

import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { CellValue } from '../../model/cells/cell-value'
import { operandOfCell } from '../cell-reading'
import type { ValueOperand } from '../value-operands'

export interface TrialCell {
  readonly sheet: Worksheet
  readonly row: number
  readonly column: number
}

export interface TrialValues {
  /** Sets the value of a cell that has no formula. */
  set(cell: TrialCell, value: CellValue): void
  /** Returns the value of the cell, calculated from the values that are set. */
  read(cell: TrialCell): ValueOperand
}

/**
 * Calls `run`, which can try values, and then restores the cells. This also works within an action, before its changes
 * are calculated.
 */
export function tryValues<Result>(workbook: Workbook, run: (trial: TrialValues) => Result): Result {
  const graph = workbook.dependencyGraph
  const before: { readonly cell: TrialCell; readonly value: CellValue | undefined }[] = []
  const put = ({ sheet, row, column }: TrialCell, value: CellValue | undefined) => {
    sheet.changeCell(row, column, cell => {
      if (value) cell.value = value
      else cell.remove()
    })
    graph.markCellDirty(sheet.id, row, column)
  }
  return graph.runTrial(calculate => {
    try {
      return run({
        set(cell, value) {
          const { sheet, row, column } = cell
          if (!before.some(other => isSameCell(other.cell, cell))) {
            before.push({ cell, value: sheet.visitCell(row, column, present => present?.value) })
          }
          put(cell, value)
        },
        read({ sheet, row, column }) {
          calculate()
          return sheet.visitCell(row, column, operandOfCell)
        },
      })
    } finally {
      for (const { cell, value } of before) put(cell, value)
      graph.restoreCircles(graph.circleValues)
      calculate()
    }
  })
}

function isSameCell(a: TrialCell, b: TrialCell): boolean {
  return a.sheet === b.sheet && a.row === b.row && a.column === b.column
}
