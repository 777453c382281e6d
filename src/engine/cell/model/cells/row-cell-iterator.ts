import type { CellColumnStore } from './cell-column-store'

interface ColumnSpan {
  readonly column: number
  readonly store: CellColumnStore
  readonly first: number
  readonly last: number
}

/** Goes down the rows of a sheet and knows which columns can have a cell there, without asking each in every row. */
export class CellIterator {
  /** The columns that begin further down; the next one stands last. */
  private readonly waiting: ColumnSpan[] = []
  /** From left to right. */
  private active: ColumnSpan[] = []
  /** The first row below which one of the active columns has ended. */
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

  /** The columns that reach the row, from left to right. Rows are asked for downwards; some may be left out. */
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
