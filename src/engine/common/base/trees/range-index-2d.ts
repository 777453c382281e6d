import type { CellRectangle } from '../../../cell/model/cell-rectangle'
import { IntervalTree, type IntervalRecord } from './interval-tree'

type Range = Pick<CellRectangle, 'c1' | 'r1' | 'c2' | 'r2'>

/** Finds data by cell range. Results are ordered by first row, last row, first column, last column and insertion. */
export class RangeIndex2D<Data> {
  /**
   * Trees of columns by their range of rows. Empty trees are kept, because ranges are often removed and inserted again.
   */
  private readonly rows = new IntervalTree<IntervalTree<Data>>()

  insert({ r1, r2, c1, c2 }: Range, data: Data): void {
    let columns = this.rows.exact(r1, r2)
    if (!columns) {
      columns = new IntervalTree()
      this.rows.insert(r1, r2, columns)
    }
    columns.insert(c1, c2, data)
  }

  /** Removes one entry of `data`. Returns false if there is none with exactly this range. */
  remove({ r1, r2, c1, c2 }: Range, data: Data): boolean {
    return this.rows.exact(r1, r2)?.remove(c1, c2, data) ?? false
  }

  /**
   * Moves all ranges that begin in row `first` or below by `offset` rows, and replaces their data. With a negative
   * `offset`, no range may begin in the rows that they move over.
   */
  shiftRows(first: number, offset: number, replace: (data: Data) => Data): void {
    for (const { low, high, data } of this.rows.searchRecords(first + offset, first - 1)) {
      if (data.count === 0) this.rows.remove(low, high, data)
    }
    this.rows.replaceFrom(first, ({ low, high, data: columns }) => {
      columns.replaceFrom(0, record => ({ low: record.low, high: record.high, data: replace(record.data) }))
      return { low: low + offset, high: high + offset, data: columns }
    })
  }

  /** Returns the data of all ranges that overlap the given one, with the columns of those ranges. */
  searchRecords({ r1, r2, c1, c2 }: Range): IntervalRecord<Data>[] {
    const found: IntervalRecord<Data>[] = []
    for (const columns of this.rows.search(r1, r2)) columns.searchRecords(c1, c2, found)
    return found
  }

  /** Returns the data of the first range that overlaps the given one, or null. */
  anyOverlap({ r1, r2, c1, c2 }: Range): Data | null {
    for (const columns of this.rows.search(r1, r2)) {
      const data = columns.anyOverlap(c1, c2)
      if (data !== undefined) return data
    }
    return null
  }
}
