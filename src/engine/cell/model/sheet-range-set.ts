import { RangeIndex2D } from '../../common/base/trees/range-index-2d'
import { CellRectangle, compareCells, wholeSheet } from './cell-rectangle'

/** Something that stands on a rectangle of cells. It never changes: another one takes its place. */
export interface SheetArea<Data = unknown> {
  readonly range: CellRectangle
  readonly data: Data
}

/** The merged areas of a sheet, or its hyperlinks: found by cells, which every drawn cell asks for. */
export class SheetRangeSet<Data = undefined> {
  private readonly index = new RangeIndex2D<SheetArea<Data>>()
  private areaCount = 0

  get count(): number {
    return this.areaCount
  }

  /** By their first cells: row by row, and from left to right. */
  all(): SheetArea<Data>[] {
    return this.meeting(wholeSheet)
  }

  /** Those that have some of the range's cells, by their first cells. */
  meeting(range: CellRectangle): SheetArea<Data>[] {
    if (this.areaCount === 0) return []
    const found = this.index.searchRecords(range).map(({ data }) => data)
    return found.length > 1 ? found.sort((one, other) => compareCells(one.range, other.range)) : found
  }

  /** Those that have no cell outside of the range. */
  inside(range: CellRectangle): SheetArea<Data>[] {
    return this.meeting(range).filter(area => range.contains(area.range))
  }

  /** Those that have cells in the range, and others outside of it. */
  crossing(range: CellRectangle): SheetArea<Data>[] {
    return this.meeting(range).filter(area => !range.contains(area.range))
  }

  /** Those that have cells in the first or last row or column of the range. */
  onBorder(range: CellRectangle): SheetArea<Data>[] {
    const { c1, r1, c2, r2 } = range
    const isWithin = (area: CellRectangle): boolean => area.c1 > c1 && area.r1 > r1 && area.c2 < c2 && area.r2 < r2
    return this.meeting(range).filter(area => !isWithin(area.range))
  }

  /** The smallest range with all of these cells that no area crosses. */
  growOver(range: CellRectangle): CellRectangle {
    const grown = this.crossing(range).reduce((all, area) => all.union(area.range), range)
    return grown.isEqual(range) ? range : this.growOver(grown)
  }

  /** The one that has the cell; the first of several. */
  at(row: number, column: number): SheetArea<Data> | undefined {
    if (this.areaCount === 0) return undefined
    return this.index.anyOverlap({ r1: row, r2: row, c1: column, c2: column }) ?? undefined
  }

  /** Merged areas must not overlap: whoever adds one makes room first. Nothing here is recorded for undo. */
  add(range: CellRectangle, data: Data): SheetArea<Data> {
    const area = { range, data }
    this.put(area)
    return area
  }

  /** Puts the same area back that was removed. */
  put(area: SheetArea<Data>): void {
    this.index.insert(area.range, area)
    this.areaCount++
  }

  /** The areas that begin in the row or below it stand on other cells, as many rows further down. Upwards, none may be in their way. */
  shiftRows(first: number, offset: number): void {
    if (this.areaCount === 0) return
    this.index.shiftRows(first, offset, ({ range: { c1, r1, c2, r2, absolute }, data }) => ({
      range: new CellRectangle(c1, r1 + offset, c2, r2 + offset, absolute),
      data,
    }))
  }

  /** False when it does not stand here. */
  remove(area: SheetArea<Data>): boolean {
    const isRemoved = this.index.remove(area.range, area)
    if (isRemoved) this.areaCount--
    return isRemoved
  }
}
