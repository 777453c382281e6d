import { RangeIndex2D } from '../../common/base/trees/range-index-2d'
import { CellRectangle, compareCells, wholeSheet } from './cell-rectangle'

/** A rectangle of cells with data, such as a hyperlink. Immutable: to change an area, replace it. */
export interface SheetArea<Data = unknown> {
  readonly range: CellRectangle
  readonly data: Data
}

/**
 * Areas on a sheet that can be found quickly by cell, such as merged areas or hyperlinks. Every drawn cell is looked up
 * here.
 */
export class SheetRangeSet<Data = undefined> {
  private readonly index = new RangeIndex2D<SheetArea<Data>>()
  private areaCount = 0

  get count(): number {
    return this.areaCount
  }

  /** Returns all areas, sorted by their first cells: by row, then by column. */
  all(): SheetArea<Data>[] {
    return this.meeting(wholeSheet)
  }

  /** Returns the areas that share a cell with the range, sorted by their first cells. */
  meeting(range: CellRectangle): SheetArea<Data>[] {
    if (this.areaCount === 0) return []
    const found = this.index.searchRecords(range).map(({ data }) => data)
    return found.length > 1 ? found.sort((one, other) => compareCells(one.range, other.range)) : found
  }

  /** Returns the areas that lie completely in the range. */
  inside(range: CellRectangle): SheetArea<Data>[] {
    return this.meeting(range).filter(area => range.contains(area.range))
  }

  /** Returns the areas that lie only partly in the range. */
  crossing(range: CellRectangle): SheetArea<Data>[] {
    return this.meeting(range).filter(area => !range.contains(area.range))
  }

  /** Returns the areas that contain cells of the range's first or last row or column. */
  onBorder(range: CellRectangle): SheetArea<Data>[] {
    const { c1, r1, c2, r2 } = range
    const isWithin = (area: CellRectangle): boolean => area.c1 > c1 && area.r1 > r1 && area.c2 < c2 && area.r2 < r2
    return this.meeting(range).filter(area => !isWithin(area.range))
  }

  /** Returns the smallest range that contains the given one and doesn't cut through any area. */
  growOver(range: CellRectangle): CellRectangle {
    const grown = this.crossing(range).reduce((all, area) => all.union(area.range), range)
    return grown.isEqual(range) ? range : this.growOver(grown)
  }

  /** Returns an area that contains the cell, or undefined. If there are several, it is the first one. */
  at(row: number, column: number): SheetArea<Data> | undefined {
    if (this.areaCount === 0) return undefined
    return this.index.anyOverlap({ r1: row, r2: row, c1: column, c2: column }) ?? undefined
  }

  /** Adds an area. Not recorded for undo. Merged areas must not overlap, so the caller has to remove others first. */
  add(range: CellRectangle, data: Data): SheetArea<Data> {
    const area = { range, data }
    this.put(area)
    return area
  }

  /** Adds an existing area, for example one that was removed. */
  put(area: SheetArea<Data>): void {
    this.index.insert(area.range, area)
    this.areaCount++
  }

  /**
   * Moves all areas that begin in row `first` or below it down by `offset` rows. With a negative offset, no other area
   * may be in their way.
   */
  shiftRows(first: number, offset: number): void {
    if (this.areaCount === 0) return
    this.index.shiftRows(first, offset, ({ range: { c1, r1, c2, r2, absolute }, data }) => ({
      range: new CellRectangle(c1, r1 + offset, c2, r2 + offset, absolute),
      data,
    }))
  }

  /** Removes the area. Returns false if it is not in the set. */
  remove(area: SheetArea<Data>): boolean {
    const isRemoved = this.index.remove(area.range, area)
    if (isRemoved) this.areaCount--
    return isRemoved
  }
}
