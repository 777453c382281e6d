import { CellRectangle } from '../cell-rectangle'
import { CellColumnStore } from '../cells/cell-column-store'
import type { SheetColumn } from '../rows-columns'
import type { Worksheet } from '../worksheet'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'

/** What stood on cells that are deleted or overwritten: undo puts it back. Whole rows and columns come with their records. */
export class CellBlock {
  readonly range: CellRectangle
  /** From the first column of the range on. */
  private readonly cells: readonly (CellColumnStore | undefined)[]
  private readonly rows: CellColumnStore | undefined
  private readonly columns: readonly (SheetColumn | undefined)[]

  constructor(sheet: Worksheet, range: CellRectangle) {
    const { c1, c2, r1 } = range
    const type = range.getType()
    const copyRows = (store: CellColumnStore | undefined): CellColumnStore | undefined => {
      if (!store || store.lastRow < r1 || store.firstRow > range.r2) return undefined
      const copy = new CellColumnStore()
      copy.copyRows(store, r1, 0, Math.min(range.r2, store.lastRow) + 1 - r1)
      return copy
    }
    this.range = range
    this.cells = sheet.cellColumns.slice(c1, c2 + 1).map(copyRows)
    this.rows = hasWholeRows(type) ? copyRows(sheet.rows.records) : undefined
    this.columns = hasWholeColumns(type)
      ? sheet.columns.slice(c1, c2 + 1).map(column => column?.copyFor(column.index))
      : []
  }

  isEmpty(): boolean {
    return !this.rows && [...this.cells, ...this.columns].every(part => part === undefined)
  }

  /** Puts a copy where it stood; the cells there must be empty. */
  putBack(sheet: Worksheet): void {
    const { r1, c1 } = this.range
    this.cells.forEach((store, i) => {
      if (store) sheet.getCellColumn(c1 + i).copyRows(store, 0, r1, store.lastRow + 1)
    })
    if (this.rows) sheet.rows.records.copyRows(this.rows, 0, r1, this.rows.lastRow + 1)
    this.columns.forEach((column, i) => {
      if (column) Object.assign(sheet.getColumn(c1 + i), column)
    })
  }
}

type SelectionType = ReturnType<CellRectangle['getType']>

/** Also true for the whole sheet. */
export function hasWholeRows(type: SelectionType): boolean {
  return type === c_oZylSelectionType.RangeRow || type === c_oZylSelectionType.RangeMax
}

function hasWholeColumns(type: SelectionType): boolean {
  return type === c_oZylSelectionType.RangeCol || type === c_oZylSelectionType.RangeMax
}
