import { CellRectangle } from './cell-rectangle'

export interface CellPosition {
  readonly row: number
  readonly column: number
}

/** What is selected on a sheet: at least one range. One of them is active, and in it lies the active cell. */
export class SheetSelection {
  ranges: readonly CellRectangle[] = [new CellRectangle(0, 0)]
  activeIndex = 0
  activeCell: CellPosition = { row: 0, column: 0 }
  /** Merged areas at the edge are taken in only where cells are selected, not at whole rows and columns. */
  growsCellsOnly = false

  get activeRange(): CellRectangle {
    return this.ranges[this.activeIndex]!
  }

  /** Selects the range and nothing else. Its first cell becomes active unless another one is given. */
  reset(range: CellRectangle, activeCell: CellPosition = firstCell(range)): void {
    this.ranges = [range]
    this.activeIndex = 0
    this.activeCell = activeCell
  }

  /** The range becomes the active one beside those that are selected. */
  addRange(range: CellRectangle, activeCell: CellPosition = firstCell(range)): void {
    this.activeIndex = this.ranges.length
    this.ranges = [...this.ranges, range]
    this.activeCell = activeCell
  }

  /** Puts the range in place of the active one. The active cell stays if it lies there. */
  changeActiveRange(range: CellRectangle): void {
    this.ranges = this.ranges.with(this.activeIndex, range)
    if (!range.containsCell(this.activeCell.row, this.activeCell.column)) this.activeCell = firstCell(range)
  }

  /** Makes a selected range the active one. */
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

  /** Whether some cell of the row is selected. */
  touchesRow(row: number): boolean {
    return this.ranges.some(({ r1, r2 }) => r1 <= row && row <= r2)
  }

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
