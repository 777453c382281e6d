import { ScriptObject } from '../../common/scripting/script-object'
import type { ApiChart } from '../../word/api/chart'
import type { ApiShape } from '../../word/api/drawing'
import { splitReferences } from '../formula/text/reference-parser'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { ApiCellRange } from './cell-range'
import { HeldCells } from './held-cells'
import { setHyperlink } from './hyperlink'
import { ApiPivotTable } from './pivot-table'
import { addProtectedRange, type ApiProtectedRange } from './protected-range'
import { isInWorkbook, reportApiError } from './script-change'
import { isWrongPosition, positionOf } from './script-values'
import { addChart, addDrawing, addShape } from './sheet-inserts'

const rowCount = lastSheetRow + 1
const columnCount = lastSheetColumn + 1

const isOneOf = (number: number, count: number): boolean => number >= 1 && number <= count

/** A sheet. Its rows and columns are counted from 1. */
export class ApiWorksheet extends ScriptObject {
  readonly sheet: Worksheet

  constructor(sheet: Worksheet) {
    super()
    this.sheet = sheet
  }

  GetName(): string | null {
    return isInWorkbook(this.sheet) ? this.sheet.name : null
  }

  /** Returns the index of the sheet from 0, or null if the sheet was removed. */
  GetIndex(): number | null {
    return isInWorkbook(this.sheet) ? this.sheet.index : null
  }

  rangeOf(areas: readonly CellRectangle[]): ApiCellRange {
    return new ApiCellRange(this, areas)
  }

  private refuse(message: string): null {
    reportApiError(message)
    return null
  }

  /**
   * Returns the cell in a row and column. With `row` alone, the cells are counted row by row. With `column` alone, it
   * is the cell in the first row. Without both, returns all cells.
   */
  GetCells(row?: unknown, column?: unknown): ApiCellRange | null {
    if (isWrongPosition(row) || isWrongPosition(column)) return this.refuse('Invalid paremert "row" or "col".')
    const [rowNumber, columnNumber] = [positionOf(row), positionOf(column)]
    if (rowNumber === undefined && columnNumber === undefined) return this.rangeOf([wholeSheet])
    if (rowNumber === undefined || columnNumber === undefined) {
      if (!isOneOf(rowNumber ?? 1, rowCount)) return this.refuse('Invalid paremert "row".')
      if (!isOneOf(columnNumber ?? 1, columnCount)) return this.refuse('Invalid paremert "col".')
      const cell = (rowNumber ?? columnNumber ?? 1) - 1
      return this.rangeOf([new CellRectangle(cell % columnCount, Math.floor(cell / columnCount))])
    }
    const isThere = isOneOf(rowNumber, rowCount) && isOneOf(columnNumber, columnCount)
    return isThere
      ? this.rangeOf([new CellRectangle(columnNumber - 1, rowNumber - 1)])
      : this.refuse('Invalid paremert "row" or "col".')
  }

  /** Returns one row by its number, or several as in "3:5". Without `value`, returns all rows. */
  GetRows(value?: unknown): ApiCellRange | null {
    if (value === undefined || value === null) return this.rangeOf([wholeSheet])
    const rows = String(value)
      .split(':')
      .map(part => Number.parseInt(part, 10))
    const [first = 0, last = first] = rows
    if (!rows.every(row => isOneOf(row, rowCount))) {
      return this.refuse(`The nRow must be greater than 0 and less then ${rowCount}`)
    }
    return this.rangeOf([new CellRectangle(0, Math.min(first, last) - 1, lastSheetColumn, Math.max(first, last) - 1)])
  }

  /**
   * Returns the cells of `range1`, or all cells from `range1` to `range2`. Both are ranges or addresses, and an address
   * can have several areas.
   */
  GetRange(range1?: unknown, range2?: unknown): ApiCellRange | null {
    const areas = this.areasOf(range1)
    const [first] = areas ?? []
    if (!areas || !first) return this.refuse('Incorrect "Range1" or it is empty.')
    const [second] = this.areasOf(range2) ?? []
    return this.rangeOf(second ? [first.union(second)] : areas)
  }

  private areasOf(rangeOrAddress: unknown): readonly CellRectangle[] | undefined {
    if (rangeOrAddress instanceof HeldCells) return rangeOrAddress.areas.slice(0, 1)
    return typeof rangeOrAddress === 'string' ? rectanglesOf(rangeOrAddress) : undefined
  }

  SetHyperlink(...args: readonly unknown[]): false | undefined {
    return setHyperlink(this.sheet, args)
  }

  // Objects on the sheet

  AddProtectedRange(title?: unknown, dataRange?: unknown): ApiProtectedRange | null {
    return addProtectedRange(this.sheet, title, dataRange)
  }

  GetPivotTables(): readonly ApiPivotTable[] {
    const { pivotTables } = this.sheet
    return isInWorkbook(this.sheet)
      ? pivotTables.flatMap(({ id }) => (id === undefined ? [] : new ApiPivotTable(this, id)))
      : []
  }

  AddChart(...args: readonly unknown[]): ApiChart | null {
    return addChart(this.sheet, args)
  }

  AddShape(...args: readonly unknown[]): ApiShape | null {
    return addShape(this.sheet, args)
  }

  /**
   * Adds a drawing that isn't on any sheet yet. `position` contains the column, the offset from it, the row and the
   * offset from that. Offsets are in EMU. Returns whether it was added.
   */
  AddItem(item: unknown, ...position: readonly unknown[]): boolean {
    return addDrawing(this.sheet, item, position)
  }
}

/** Returns the areas of an address such as "A1:B3,D4", or undefined if one of them is not valid. */
function rectanglesOf(text: string): readonly CellRectangle[] | undefined {
  const areas = splitReferences(text).map(part => CellRectangle.fromA1(part.trim()))
  return areas.every(area => area !== undefined) ? areas : undefined
}
