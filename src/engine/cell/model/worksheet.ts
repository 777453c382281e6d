import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import type { CellFormat } from '../format/cell-format'
import { CellRectangle } from './cell-rectangle'
import type { CellAccess, CellWalk, SheetCells, Visit } from './cells/cell-access'
import { Range } from './range/range'
import { RowStore } from './row-store'
import { SheetColumn, SheetRow } from './rows-columns'
import { SheetSelection } from './sheet-selection'
import type { Workbook } from './workbook'

/** One sheet of a workbook. The work on it stands in the modules beside this one, as functions that take the sheet first. */
export class Worksheet implements SheetCells, RegisteredObject {
  readonly workbook: Workbook
  readonly id: string
  /** The sheet's place in the workbook. */
  index: number
  name: string
  isHidden = false
  readonly selection = new SheetSelection()

  readonly rows = new RowStore()
  /** Holds for rows without a record. */
  readonly allRows = new SheetRow(-1)
  /** By column; most have none. */
  readonly columns: (SheetColumn | undefined)[] = []
  /** Holds for columns without a record. */
  readonly allColumns = new SheetColumn(-1)

  constructor(workbook: Workbook, index: number, id = objectRegistry.newId()) {
    this.workbook = workbook
    this.index = index
    this.id = id
    this.name = `Sheet${index + 1}`
    objectRegistry.register(this)
  }

  getRangeByIndexes(r1: number, c1: number, r2 = r1, c2 = c1): Range {
    return new Range(this, new CellRectangle(c1, r1, c2, r2))
  }

  /** Undefined when the text is no address in A1 style. */
  getRangeByAddress(address: string): Range | undefined {
    const rectangle = CellRectangle.fromA1(address)
    return rectangle && new Range(this, rectangle)
  }

  // Rows and columns

  isRowHidden(row: number): boolean {
    return this.rows.isHidden(row) ?? this.allRows.hidden
  }

  isColumnHidden(column: number): boolean {
    return (this.columns[column] ?? this.allColumns).hidden
  }

  getRowFormat(row: number): CellFormat | undefined {
    return this.rows.records.hasRecord(row) ? this.rows.getFormat(row) : this.allRows.format
  }

  getColumnFormat(column: number): CellFormat | undefined {
    return (this.columns[column] ?? this.allColumns).format
  }

  // Cells

  get cellRowCount(): number {
    return 0
  }

  get cellColumnCount(): number {
    return 0
  }

  visitCell<Result>(_row: number, _column: number, visit: (cell: CellAccess | undefined) => Result): Result {
    return visit(undefined)
  }

  visitEveryCell<Result>(_range: CellRectangle, _visit: Visit<CellAccess, Result>): Result | undefined {
    return undefined
  }

  visitPositions<Result>(_range: CellRectangle, _visit: Visit<CellAccess | undefined, Result>): Result | undefined {
    return undefined
  }

  visitExistingCells<Result>(
    _range: CellRectangle,
    _visit: Visit<CellAccess, Result>,
    _walk?: CellWalk,
  ): Result | undefined {
    return undefined
  }

  visitExistingByColumn<Result>(
    _range: CellRectangle,
    _visit: Visit<CellAccess, Result>,
    _walk?: CellWalk,
  ): Result | undefined {
    return undefined
  }
}
