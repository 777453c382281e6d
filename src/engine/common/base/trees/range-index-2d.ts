import type { CellRectangle } from '../../../cell/model/cell-rectangle'
import { IntervalTree, type IntervalRecord } from './interval-tree'

type Range = Pick<CellRectangle, 'c1' | 'r1' | 'c2' | 'r2'>

/** Finds data by ranges of cells. Results are ordered by rows, then by columns, then by insertion. */
export class RangeIndex2D<Data> {
  /** By rows, the data by columns. Rows stay when they are empty: ranges are often taken out to be put in again. */
  private readonly rows = new IntervalTree<IntervalTree<Data>>()

  insert({ r1, r2, c1, c2 }: Range, data: Data): void {
    let columns = this.rows.exact(r1, r2)
    if (!columns) {
      columns = new IntervalTree()
      this.rows.insert(r1, r2, columns)
    }
    columns.insert(c1, c2, data)
  }

  /** Takes the data out once; false when it does not stand under exactly this range. */
  remove({ r1, r2, c1, c2 }: Range, data: Data): boolean {
    return this.rows.exact(r1, r2)?.remove(c1, c2, data) ?? false
  }

  /**
   * All ranges that begin in the row or below it move by `offset` rows, and get other data. Upwards they come only over rows in which no
   * range begins.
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

  /** What overlaps the range: the data with their columns. */
  searchRecords({ r1, r2, c1, c2 }: Range): IntervalRecord<Data>[] {
    const found: IntervalRecord<Data>[] = []
    for (const columns of this.rows.search(r1, r2)) columns.searchRecords(c1, c2, found)
    return found
  }

  /** The data of the first range that overlaps the given one. */
  anyOverlap({ r1, r2, c1, c2 }: Range): Data | null {
    for (const columns of this.rows.search(r1, r2)) {
      const data = columns.anyOverlap(c1, c2)
      if (data !== undefined) return data
    }
    return null
  }
}
