import { CellRectangle } from './cell-rectangle'

export interface CellPosition {
  readonly row: number
  readonly column: number
}

/** Selected cells of a sheet: one or more ranges, of which one is active. The active cell lies in the active range. */
export class SheetSelection {
  ranges: readonly CellRectangle[] = [new CellRectangle(0, 0)]
  activeIndex = 0
  activeCell: CellPosition = { row: 0, column: 0 }
  /** Whether only selected cells are extended to whole merged areas, but not selected rows and columns. */
  growsCellsOnly = false
  /** Column in which a row typed with Tab began, and where Enter begins the next one. Undefined after other moves. */
  tabStart: number | undefined

  get activeRange(): CellRectangle {
    return this.ranges[this.activeIndex]!
  }

  /** Selects only this range. The active cell is the first one of the range unless another one is given. */
  reset(range: CellRectangle, activeCell: CellPosition = firstCell(range)): void {
    this.ranges = [range]
    this.activeIndex = 0
    this.activeCell = activeCell
    this.tabStart = undefined
  }

  /** Adds a range to the selection and makes it the active one. */
  addRange(range: CellRectangle, activeCell: CellPosition = firstCell(range)): void {
    this.activeIndex = this.ranges.length
    this.ranges = [...this.ranges, range]
    this.activeCell = activeCell
  }

  /** Replaces the active range. The active cell stays the same if the new range contains it. */
  changeActiveRange(range: CellRectangle): void {
    this.ranges = this.ranges.with(this.activeIndex, range)
    if (!range.containsCell(this.activeCell.row, this.activeCell.column)) this.activeCell = firstCell(range)
  }

  /** Makes the selected range at this index the active one. */
  activateRange(index: number): void {
    this.activeIndex = index
    this.activeCell = firstCell(this.activeRange)
  }

  isSingleRange(): boolean {
    return this.ranges.length === 1
  }

  containsCell(row: number, column: number): boolean {
    return this.ranges.some(range => range.containsCell(row, column))
  }

  containsRange(range: CellRectangle): boolean {
    return this.ranges.some(selected => selected.contains(range))
  }

  /** Whether any cell of the row is selected. */
  touchesRow(row: number): boolean {
    return this.ranges.some(({ r1, r2 }) => r1 <= row && row <= r2)
  }

  /** Whether any cell of the column is selected. */
  touchesColumn(column: number): boolean {
    return this.ranges.some(({ c1, c2 }) => c1 <= column && column <= c2)
  }

  copy(): SheetSelection {
    return Object.assign(new SheetSelection(), this)
  }
}

function firstCell({ r1, c1 }: CellRectangle): CellPosition {
  return { row: r1, column: c1 }
}
