/** Count, sum and similar figures of the selected cells. */
import { CellRectangle, lastSheetColumn } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { withoutOverlaps } from '../../model/conditional/range-list'
import type { Worksheet } from '../../model/worksheet'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised some time after the selection has changed. */
    zyl_onSelectionMathChanged: [info: SelectionMath]
  }
}

/** Figures of the selected cells. Sum, average, minimum and maximum are undefined if no numbers are selected. */
interface SelectionMath {
  /** Number of cells with contents. */
  readonly count: number
  /** Number of cells that contain a number. */
  readonly numbers: number
  readonly sum: number | undefined
  readonly average: number | undefined
  readonly min: number | undefined
  readonly max: number | undefined
}

/** Number of rows that are processed between two checks of the elapsed time. */
const rowsAtOnce = 2000

/**
 * Calculates the figures, and yields after each block of rows. Cells in hidden rows don't count. A cell in several
 * ranges is counted once.
 */
export function* collectMath(sheet: Worksheet): Generator<undefined, SelectionMath> {
  let [count, numbers, sum, min, max] = [0, 0, 0, Infinity, -Infinity]
  for (const range of withoutOverlaps(sheet.selection.ranges)) {
    const lastRow = Math.min(range.r2, sheet.cellRowCount - 1)
    const lastColumn = Math.min(range.c2, sheet.cellColumnCount - 1, lastSheetColumn)
    for (let row = range.r1; row <= lastRow && range.c1 <= lastColumn; row += rowsAtOnce) {
      const block = new CellRectangle(range.c1, row, lastColumn, Math.min(lastRow, row + rowsAtOnce - 1))
      sheet.visitExistingByColumn(
        block,
        cell => {
          if (cell.valueType === CellValueType.Empty) return
          count++
          if (cell.valueType !== CellValueType.Number) return
          const { number = 0 } = cell
          numbers++
          sum += number
          min = Math.min(min, number)
          max = Math.max(max, number)
        },
        { skipHiddenRows: true },
      )
      yield undefined
    }
  }
  const hasNumbers = numbers > 0
  return {
    count,
    numbers,
    sum: hasNumbers ? sum : undefined,
    average: hasNumbers ? sum / numbers : undefined,
    min: hasNumbers ? min : undefined,
    max: hasNumbers ? max : undefined,
  }
}
