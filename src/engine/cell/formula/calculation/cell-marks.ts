const pageRows = 1024

/**
 * A small number for each cell of a sheet, 0 by default. Reading is fast, because it happens for every cell that
 * formulas read.
 */
export class CellMarks {
  /** Pages with the marks of 1024 cells of a column. */
  private readonly pages = new Map<number, Uint8Array>()
  private lastKey = -1
  private lastPage: Uint8Array | undefined

  get(row: number, column: number): number {
    return this.pageOf(row, column)?.[row % pageRows] ?? 0
  }

  set(row: number, column: number, mark: number): void {
    let page = this.pageOf(row, column)
    if (!page) {
      page = new Uint8Array(pageRows)
      this.pages.set(this.lastKey, page)
      this.lastPage = page
    }
    page[row % pageRows] = mark
  }

  private pageOf(row: number, column: number): Uint8Array | undefined {
    const key = column * pageRows + Math.floor(row / pageRows)
    if (key !== this.lastKey) {
      this.lastKey = key
      this.lastPage = this.pages.get(key)
    }
    return this.lastPage
  }
}
