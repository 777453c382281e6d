/**
 * Reads and writes the rows and cells of a sheet, as records of the published binary workbook format. The sheet's own
 * record contains their position. Because sheets have very many cells, no object is created for a cell without a
 * formula.
 */
import { DefaultStyles, styleCache } from '../../../cell/format/style-cache'
import { lastSheetColumn, lastSheetRow, wholeSheet } from '../../../cell/model/cell-rectangle'
import { Cell } from '../../../cell/model/cells/cell'
import { cellSeams } from '../../../cell/model/cells/cell-seams'
import { untouchedDataTables } from '../../../cell/model/data-tables'
import { readRowRecord, writeRowRecord } from '../../../cell/model/lines/row-record'
import { SheetRow } from '../../../cell/model/lines/rows-columns'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { CellRecord, readCellContent, readVariable, writeCell, writeVariable } from './cell-records'
import type { XlsyOpenContext } from './open-context'
import { copiesShownRowsOnly, type XlsySaveContext } from './save-context'
import { FormulaReader, FormulaWriter } from './stored-formulas'

const rowHeader = 0
const beginSheetData = 145
const endSheetData = 146
/** Number of bytes of the smallest record of a cell. */
const smallestCell = 10

/** Writes the rows and cells of the sheet, or only the copied ones. */
export function writeSheetData(sheet: Worksheet, context: XlsySaveContext): void {
  const { stream, selection } = context
  writeEmptyRecord(stream, beginSheetData)
  const rows = new RowWriter(sheet, context)
  const formulas = new FormulaWriter(
    () => context.dynamicArrayEntry,
    selection ? undefined : untouchedDataTables(sheet),
  )
  const shownRowsOf = selection && copiesShownRowsOnly(selection) ? selection.range : undefined
  sheet.visitExistingCells(
    selection?.range ?? wholeSheet,
    (cell, row, column, skippedRows) => {
      if (cellSeams.isCellWithheld(sheet, row, column)) cell.withhold()
      const format = context.styles.indexOfId(cell.formatId)
      // An empty cell without a format is written if its row or column has one, because the cell differs from it.
      if (format === 0 && cell.isEmpty() && !sheet.getRowFormat(row) && !sheet.getColumnFormat(column)) return
      rows.begin(row, skippedRows)
      const formula = shownRowsOf ? formulas.prepareMoved(cell, skippedRows, shownRowsOf) : formulas.prepare(cell)
      writeCell(stream, cell, format, formula, context.strings)
    },
    { skipHiddenRows: shownRowsOf !== undefined, visitRow: (row, skippedRows) => rows.write(row, skippedRows) },
  )
  rows.finish()
  writeEmptyRecord(stream, endSheetData)
}

function writeEmptyRecord(stream: XlsySaveContext['stream'], type: number): void {
  writeVariable(stream, type)
  writeVariable(stream, 0)
}

/** Writes the headers of rows. A header without any settings is removed again if no cell follows. */
class RowWriter {
  private readonly sheet: Worksheet
  private readonly context: XlsySaveContext
  /** Whether rows without a record have no settings. */
  private readonly areOthersPlain: boolean
  private row = -1
  private start = 0
  private isDroppable = false

  constructor(sheet: Worksheet, context: XlsySaveContext) {
    this.sheet = sheet
    this.context = context
    this.areOthersPlain = isPlain(sheet.allRows)
  }

  write(row: SheetRow, skippedRows: number): void {
    this.finish()
    const { stream, styles } = this.context
    this.row = row.index
    this.start = stream.pos
    this.isDroppable = writeRowRecord(stream, row, -skippedRows, styles) && this.areOthersPlain
  }

  /** Called before a cell of the row is written. Writes the row's header if it is missing. */
  begin(row: number, skippedRows: number): void {
    if (row !== this.row) this.write(this.sheet.allRows.newRow(row), skippedRows)
    this.isDroppable = false
  }

  /** Removes the last header if it isn't needed. */
  finish(): void {
    if (this.isDroppable) this.context.stream.seek(this.start)
    this.isDroppable = false
  }
}

function isPlain(row: SheetRow): boolean {
  return row.format === undefined && row.isLike(new SheetRow(row.index))
}

/**
 * Reads the rows and cells of a sheet. They begin at `position` and end at an end record or at the end of the payload.
 */
export function readSheetData(sheet: Worksheet, context: XlsyOpenContext, position: number): void {
  const { stream, formatIds, textIds } = context
  stream.seek(position)
  const formulas = new FormulaReader(sheet, entry => context.dynamicArrayEntries.has(entry))
  const areOthersPlain = isPlain(sheet.allRows)
  const cell = new Cell(sheet)
  let row = 0
  while (stream.bytesLeft > 0) {
    const type = readVariable(stream, 2)
    const length = readVariable(stream, 4)
    if (type === endSheetData) break
    const end = stream.pos + stream.available(length)
    const { size } = stream
    stream.endAt(end)
    if (type === rowHeader) {
      const record = new SheetRow(0)
      const says = readRowRecord(stream, record, index => formatAt(context, index))
      row = record.index
      if (row <= lastSheetRow && (says || !areOthersPlain)) sheet.rows.store(record)
      refuseHiddenCells(stream)
    } else if (type >= CellRecord.Blank && type <= CellRecord.FormulaError) {
      const column = stream.readInt32()
      const format = stream.readInt32() & 0xffffff
      if (row <= lastSheetRow && column >= 0 && column <= lastSheetColumn) {
        cell.makeNew(row, column, formatIds[format] ?? 0)
        const formula = readCellContent(stream, type, cell, textIds)
        if (formula && context.purpose !== 'data') formulas.attach(cell, formula)
        cell.store()
        refuseHiddenCells(stream)
      }
    }
    stream.endAt(size)
    stream.seek(end)
  }
  formulas.finish()
  context.claimCells(position, stream.pos)
}

/** Marks the payload as damaged if so much of a record is left that it must contain the cells after it. */
function refuseHiddenCells(stream: BinaryStreamReader): void {
  if (stream.bytesLeft >= smallestCell) stream.damaged = true
}

/**
 * Returns the format of a row or column. The default format is returned too, since it can differ from the format of all
 * other rows.
 */
export function formatAt({ formatIds }: XlsyOpenContext, index: number): typeof DefaultStyles.format {
  return styleCache.getFormat(formatIds[index] ?? 0) ?? DefaultStyles.format
}
