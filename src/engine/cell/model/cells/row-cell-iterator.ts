import type { CellColumnStore } from './cell-column-store'

interface ColumnSpan {
  readonly column: number
  readonly store: CellColumnStore
  readonly first: number
  readonly last: number
}

/**
 * Finds the columns that can have a cell in a row, while a traversal goes down the rows of a sheet. Avoids checking
 * every column in every row.
 */
export class CellIterator {
  /** Columns that begin further down. The next one to begin is the last element. */
  private readonly waiting: ColumnSpan[] = []
  /** Columns that can have a cell in the current row, from left to right. */
  private active: ColumnSpan[] = []
  /** Smallest last row of the active columns. Below it, at least one of them has ended. */
  private firstEnd = Infinity

  constructor(stores: readonly (CellColumnStore | undefined)[], firstColumn: number, lastColumn: number) {
    for (let column = firstColumn; column <= Math.min(lastColumn, stores.length - 1); column++) {
      const store = stores[column]
      if (store && store.lastRow >= 0) {
        this.waiting.push({ column, store, first: store.firstRow, last: store.lastRow })
      }
    }
    this.waiting.sort((a, b) => b.first - a.first)
  }

  /**
   * Returns the columns that can have a cell in the row, from left to right. Rows must be passed in ascending order,
   * but some can be skipped.
   */
  columnsAt(row: number): readonly ColumnSpan[] {
    if (row > this.firstEnd) {
      this.active = this.active.filter(({ last }) => last >= row)
      this.firstEnd = Math.min(...this.active.map(({ last }) => last))
    }
    const begun: ColumnSpan[] = []
    for (let next = this.waiting.at(-1); next && next.first <= row; next = this.waiting.at(-1)) {
      this.waiting.pop()
      if (next.last >= row) begun.push(next)
    }
    if (begun.length > 0) {
      this.active = [...this.active, ...begun].sort((a, b) => a.column - b.column)
      this.firstEnd = Math.min(this.firstEnd, ...begun.map(({ last }) => last))
    }
    return this.active
  }
}
