/** Rows and cells of a sheet that is read from a file, and what is done when all of the file was read. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { CellRectangle, lastSheetRow, wholeSheet } from './cell-rectangle'
import type { Cell } from './cells/cell'
import { CellValue, CellValueData } from './cells/cell-value'
import { setValueData } from './cells/cell-values'
import { SheetRow } from './rows-columns'
import { registerSheetPart } from './sheet-parts'
import { SheetViewRecord } from './sheet-view-record'
import type { TablePart } from './tables/table-part'
import type { Worksheet } from './worksheet'

// The stream of rows and cells

/** Types of its records, as the published binary workbook format numbers them. */
export const SheetDataRecord = { Row: 0, FirstCell: 1, LastCell: 11, Begin: 145, End: 146 } as const

/** Reads what stands in the records. */
export interface SheetDataCodec {
  /** Fills the row, with its index; nothing is set in it before. */
  readRow(reader: BinaryStreamReader, row: SheetRow): void
  /** Answers the column of the cell, and what puts its contents there; undefined for a damaged one. */
  readCell(reader: BinaryStreamReader, type: number): LoadedCell | undefined
}

export interface LoadedCell {
  readonly column: number
  fill(cell: Cell): void
}

/** Reads records up to the one that ends the rows and cells, or to the end of the data. `onCell` gets each cell that was read. */
export function readSheetData(
  sheet: Worksheet,
  reader: BinaryStreamReader,
  codec: SheetDataCodec,
  onCell?: (cell: Cell) => void,
): void {
  let rowIndex = 0
  while (reader.left > 0) {
    const type = readVariable(reader, 2)
    const length = readVariable(reader, 4)
    if (type === SheetDataRecord.End) return
    reader.readWithin(length, () => {
      if (type === SheetDataRecord.Row) {
        const row = new SheetRow(0)
        codec.readRow(reader, row)
        rowIndex = row.index
        if (rowIndex >= 0 && rowIndex <= lastSheetRow) sheet.rows.store(row)
      } else if (type >= SheetDataRecord.FirstCell && type <= SheetDataRecord.LastCell) {
        const loaded = codec.readCell(reader, type)
        if (!loaded || !wholeSheet.containsCell(rowIndex, loaded.column)) return
        sheet.changeCell(rowIndex, loaded.column, cell => {
          loaded.fill(cell)
          onCell?.(cell)
        })
      }
    })
  }
}

/** Seven bits a byte, the lowest first; all but the last byte have the high bit. */
function readVariable(reader: BinaryStreamReader, mostBytes: number): number {
  let value = 0
  for (let i = 0; i < mostBytes; i++) {
    const byte = reader.readByte()
    value |= (byte & 0x7f) << (7 * i)
    if (byte < 0x80) break
  }
  return value
}

// After reading

registerSheetPart({
  finishOpened(sheet) {
    if (sheet.views.length === 0) sheet.views = [new SheetViewRecord()]
    syncTableHeaders(sheet)
  },
})

/** Files go wrong when a header cell and its column have different names: the cells take those of the columns. */
export function syncTableHeaders(sheet: Worksheet): void {
  const { dependencyGraph } = sheet.workbook
  dependencyGraph.lockRecalc()
  try {
    sheet.tables = sheet.tables.map(table => {
      if (table.hasHeaderRow) nameHeaderCells(sheet, table)
      return withoutUnnamedColumns(table)
    })
  } finally {
    dependencyGraph.unlockRecalc()
  }
}

function nameHeaderCells(sheet: Worksheet, { ref, columns = [] }: Readonly<TablePart>): void {
  if (!ref) return
  columns.slice(0, ref.width).forEach(({ name = '' }, i) => {
    sheet.changeCell(ref.r1, ref.c1 + i, cell => {
      const { text, runs } = cell
      if ((text ?? runs?.map(run => run.text).join('')) !== name)
        setValueData(cell, new CellValueData(CellValue.text(name)))
    })
  })
}

/** A table is not wider than its columns. */
function withoutUnnamedColumns(table: Readonly<TablePart>): Readonly<TablePart> {
  const { ref, columns = [] } = table
  if (!ref || columns.length === 0 || columns.length >= ref.width) return table
  const narrowed: TablePart = table.copy()
  narrowed.ref = new CellRectangle(ref.c1, ref.r1, ref.c1 + columns.length - 1, ref.r2)
  return narrowed
}
