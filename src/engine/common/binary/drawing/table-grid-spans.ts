import type { Table } from '../../../word/tables/table'
import type { CDocTableCell } from '../../../word/tables/table-cell'
import { CellMerge } from '../../../word/text/props/cell-props'

/** One column in one row of a table, as files have it: a cell, or a place that a wider cell on the left covers. */
export interface GridEntry {
  /** Undefined if a cell on the left covers this place. */
  readonly cell: CDocTableCell | undefined
  readonly gridSpan: number
  /** Whether the cell continues the one above. */
  readonly isMergedUp: boolean
  /** Number of rows that the cell covers, if it begins here. */
  rowSpan: number
}

/** Returns the grid of a table: a list for each row, with one entry for each column. */
export function computeTableGridSpans({ rows }: Table): readonly (readonly GridEntry[])[] {
  const grid = rows.map(({ cells }) =>
    cells.flatMap(cell => {
      const gridSpan = Math.max(1, cell.getGridSpan())
      const isMergedUp = cell.getVMerge() === CellMerge.Continue
      const covered = Array.from({ length: gridSpan - 1 }, () => entry(undefined, 1, isMergedUp))
      return [entry(cell, gridSpan, isMergedUp), ...covered]
    }),
  )
  // Goes from the bottom up, so that each run of merged places is counted once.
  for (let r = grid.length - 2; r >= 0; r--) {
    grid[r]?.forEach((above, column) => {
      const below = grid[r + 1]?.[column]
      if (below?.isMergedUp) above.rowSpan += below.rowSpan
    })
  }
  return grid
}

function entry(cell: CDocTableCell | undefined, gridSpan: number, isMergedUp: boolean): GridEntry {
  return { cell, gridSpan, isMergedUp, rowSpan: 1 }
}
