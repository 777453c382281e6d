/** Reads the rows and cells of older files, which are among the records of the sheet. */
import { styleCache } from '../../../cell/format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../../cell/model/cell-rectangle'
import { Cell } from '../../../cell/model/cells/cell'
import { CellValueType } from '../../../cell/model/cells/cell-access'
import { textOfRuns } from '../../../cell/model/cells/cell-value'
import { SheetRow } from '../../../cell/model/lines/rows-columns'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList, recordList } from '../../base/records/forms'
import { bool, double, enumeration, int32, nested, record, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { currentFileVersion } from '../text-envelope'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords } from './record-kinds'
import { listEntry, oldCellNumbers, oldRowNumbers, SheetRecord } from './record-numbers'
import { formatAt } from './sheet-data'
import { FormulaReader, storedFormula, StoredFormula } from './stored-formulas'

/** First file version in which a stored height need not have been set by the user. */
const firstWithFittedHeights = 2

/**
 * A row in older files. `row` is counted from 1. If it is missing, the row follows the last one. The cells are stored
 * beside these fields, as a list of records.
 */
class StoredRow extends record({
  row: int32,
  style: int32,
  height: double,
  customHeight: bool,
  hidden: bool,
  outlineLevel: int32,
  collapsed: bool,
}) {}
const { cells: cellsNumber, ...rowNumbers } = oldRowNumbers
const storedRow = propertyList(StoredRow, rowNumbers)

const OldCellType = { bool: 0, error: 1, number: 2, string: 3 } as const

/** Row and column of a cell. Only the column is used. */
class CellPlace extends record({ row: int32, column: int32 }) {}
const cellPlace = nested(CellPlace)
cellPlace.read = stream => new CellPlace({ row: stream.readInt32(), column: stream.readInt32() })

/** A cell in older files. For a text or an error, `value` is its index in the shared strings. */
class StoredCell extends record({
  ref: string,
  refRowCol: cellPlace,
  style: int32,
  type: enumeration(OldCellType),
  formula: nested(StoredFormula),
  value: double,
}) {}
const storedCell = recordList(StoredCell, {
  ...oldCellNumbers,
  refRowCol: [oldCellNumbers.refRowCol, cellPlace],
  formula: [oldCellNumbers.formula, storedFormula],
})

/** Reads the rows of one sheet, after all sheets have been created. */
class OldRowReader {
  private readonly sheet: Worksheet
  private readonly context: XlsyOpenContext
  private readonly formulas: FormulaReader
  private readonly cell: Cell
  private readonly bodies: { readonly start: number; readonly length: number }[] = []
  private lastRow = -1

  constructor(sheet: Worksheet, context: XlsyOpenContext) {
    this.sheet = sheet
    this.context = context
    this.formulas = new FormulaReader(sheet, entry => context.dynamicArrayEntries.has(entry))
    this.cell = new Cell(sheet)
    context.whenSheetsAreRead(() => {
      for (const { start, length } of this.bodies) {
        context.stream.seek(start)
        this.readRow(length)
      }
      this.formulas.finish()
    })
  }

  add(start: number, length: number): void {
    this.bodies.push({ start, length })
  }

  private readRow(length: number): void {
    const { context, sheet } = this
    const { stream, reader } = context
    const { pos: start } = stream
    const stored = storedRow.read(stream, length)
    const row = new SheetRow(stored.row === undefined ? this.lastRow + 1 : stored.row - 1)
    if (row.index < 0 || row.index > lastSheetRow) return
    this.lastRow = row.index
    const { style, height, customHeight = false, hidden = false, collapsed = false, outlineLevel = 0 } = stored
    if (style !== undefined) row.format = formatAt(context, style)
    row.customHeight = customHeight || (height !== undefined && currentFileVersion < firstWithFittedHeights)
    if (!row.customHeight) row.fileHeight = height
    Object.assign(row, { height, hidden, collapsed, outlineLevel: Math.max(0, Math.min(outlineLevel, 7)) })
    sheet.rows.store(row)

    stream.seek(start)
    let lastColumn = -1
    reader.readProperties(length, (type, size) => {
      if (type !== cellsNumber) return ReadResult.ReadUnknown
      return reader.readRecords(size, entry => {
        if (entry !== listEntry) return ReadResult.ReadUnknown
        lastColumn = this.readCell(row.index, lastColumn + 1)
        return ReadResult.ReadOk
      })
    })
  }

  /** Reads a cell and returns its column. This is `nextColumn` if the cell doesn't have one. */
  private readCell(row: number, nextColumn: number): number {
    const { cell, context } = this
    const { ref, refRowCol, style = 0, type, formula, value } = storedCell.read(context.stream)
    const column = CellRectangle.fromA1(ref ?? '')?.c1 ?? refRowCol?.column ?? nextColumn
    if (column < 0 || column > lastSheetColumn) return column
    cell.makeNew(row, column, styleCache.getFormat(context.formatIds[style] ?? 0)?.id ?? 0)
    if (value !== undefined) this.setValue(type, value)
    if (formula && context.purpose !== 'data') this.formulas.attach(cell, formula)
    cell.store()
    return column
  }

  private setValue(type: StoredCell['type'], value: number): void {
    const { cell, context } = this
    if (type === OldCellType.string || type === OldCellType.error) {
      cell.setSharedText(context.textIds[value] ?? 0)
      if (type === OldCellType.string || cell.valueType === CellValueType.Empty) return
      const text = cell.text ?? textOfRuns(cell.runs ?? [])
      cell.setSharedText(0)
      cell.valueType = CellValueType.Error
      cell.text = text
      return
    }
    cell.valueType = type === OldCellType.bool ? CellValueType.Bool : CellValueType.Number
    cell.number = type === OldCellType.bool ? Number(value !== 0) : value
  }
}

const readers = new WeakMap<Worksheet, OldRowReader>()

sheetRecords.register(SheetRecord.Row, {
  write() {},
  read(sheet, context) {
    const { pos, bytesLeft } = context.stream
    let reader = readers.get(sheet)
    if (!reader) readers.set(sheet, (reader = new OldRowReader(sheet, context)))
    reader.add(pos, bytesLeft)
  },
})
