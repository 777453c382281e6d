import { BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { getCellProps } from '../../../word/tables/table-formatting'
import { CDocTableRow } from '../../../word/tables/table-row'
import { updateStructure } from '../../../word/tables/table-structure'
import { vMergeRowCount } from '../../../word/tables/vertical-merges'
import { CellMerge } from '../../../word/text/props/cell-props'
import { CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import type { DocyBodyReader } from './body-reader'
import type { DocyBodyWriter } from './body-writer'
import { writeCellText } from './deep-texts'
import { readMarks } from './text-marks'
import type { DocyReadState } from './read-state'
import {
  CellRecord,
  ContentRecord,
  GridColumnProperty,
  GridRecord,
  RowContentRecord,
  RowRecord,
  SdtRecord,
  TableContentRecord,
  TableRecord,
} from './record-numbers'
import { insideChange } from './review-info'
import { twips } from './stored-lengths'
import { fromStoredRow, readTableProps, storedCellProps, storedRow, toStoredRow, writeTableProps } from './table-props'

// Writing

export function writeTable(
  body: DocyBodyWriter,
  table: Table,
  firstColumn = 0,
  lastColumn = table.grid.length - 1,
): void {
  const { context } = body
  const { writer, stream } = context
  updateStructure(table)
  const styleId = table.styleId === undefined ? undefined : context.style(table.styleId)
  if (styleId === undefined) context.useDefaultStyle('Table')
  writer.writeItem(TableRecord.Props, () => writeTableProps(stream, table, styleId))
  const isPart = firstColumn > 0 && lastColumn < table.grid.length - 1
  writeGrid(writer, isPart ? table.grid.slice(firstColumn, lastColumn + 1) : table.grid)
  if (table.rows.length === 0) return
  writer.writeItem(TableRecord.Content, () => {
    for (const row of table.rows) writer.writeItem(TableContentRecord.Row, () => writeRow(body, row))
  })
}

function writeGrid(writer: BinaryCommonWriter, widths: readonly number[]): void {
  if (widths.length === 0) return
  writer.writeItem(TableRecord.Grid, () => {
    writer.writeItem(GridRecord.Columns, () => {
      for (const width of widths) writer.writeProperty(GridColumnProperty.Width, twips, width)
    })
  })
}

function writeRow(body: DocyBodyWriter, row: CDocTableRow): void {
  const { writer, stream } = body.context
  const stored = toStoredRow(row.pr)
  const { Type, PrevType, PrevInfo = new CReviewInfo() } = row.reviewInfo ?? {}
  if (Type === ReviewType.Removed) stored.Removed = row.reviewInfo
  if (Type === ReviewType.Added) stored.Added = row.reviewInfo
  else if (Type === ReviewType.Removed && PrevType === ReviewType.Added) stored.Added = PrevInfo
  if (stored.hasAny()) writer.writeItem(RowRecord.Props, () => storedRow.write(stream, stored))
  writer.writeItem(RowRecord.Content, () => {
    for (const cell of row.cells) writer.writeItem(RowContentRecord.Cell, () => writeCell(body, cell))
  })
}

function writeCell(body: DocyBodyWriter, cell: CDocTableCell): void {
  const { writer, stream } = body.context
  const { row, column, span, content } = cell
  const props = cell.pr.copy()
  const { NoWrap } = getCellProps(cell)
  if (NoWrap !== undefined && NoWrap !== null) props.NoWrap = NoWrap
  // Other programs ask the first of merged cells too.
  if (props.VMerge === undefined && row?.table && vMergeRowCount(row.table, row.index, column, span) > 1) {
    props.VMerge = CellMerge.Restart
  }
  if (props.hasAny()) writer.writeItem(CellRecord.Props, () => storedCellProps.write(stream, props))
  writeCellText(body, content)
}

// Reading

/** Undefined when comparison leaves no row. */
export function readTable(body: DocyBodyReader, length: number): Table | undefined {
  const { state } = body
  const { stream, reader } = state
  const table = new Table()
  reader.readRecords(length, (type, bodyLength) => {
    if (type === TableRecord.Props) readTableProps(stream, bodyLength, table, id => state.style(id))
    else if (type === TableRecord.Grid) table.grid = readGrid(state, bodyLength)
    else if (type === TableRecord.Content) readTableContent(body, bodyLength, table)
    return ReadResult.ReadOk
  })
  if (state.isComparison && table.rows.length === 0) return undefined
  table.currentCell = table.rows[0]?.cells[0]
  state.tables.push(table)
  return table
}

/** Older files have more there, which means nothing. */
function readGrid({ stream, reader }: DocyReadState, length: number): readonly number[] {
  const widths: number[] = []
  reader.readRecords(length, (type, bodyLength) => {
    if (type !== GridRecord.Columns) return ReadResult.ReadUnknown
    return reader.readProperties(bodyLength, (property, valueLength) => {
      if (property === GridColumnProperty.Width && valueLength === 4) widths.push(twips.read(stream) ?? 0)
      return ReadResult.ReadOk
    })
  })
  return widths
}

/** A content control around rows or cells is not kept, they are. */
function readTableContent(body: DocyBodyReader, length: number, table: Table): ReadResult {
  return readParts(body.state, length, TableContentRecord.Row, bodyLength => {
    const row = readRow(body, bodyLength, table)
    if (body.state.isComparison && row.reviewInfo) body.state.hasTrackedChanges = true
    else table.putIn(table.rows.length, [row])
  })
}

function readRow(body: DocyBodyReader, length: number, table: Table): CDocTableRow {
  const { state } = body
  const row = new CDocTableRow(table)
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === RowRecord.Props) readRowProps(state, bodyLength, row)
    else if (type === RowRecord.Content) {
      readParts(state, bodyLength, RowContentRecord.Cell, cellLength => {
        row.putIn(row.cells.length, [readCell(body, cellLength, row)])
      })
    }
    return ReadResult.ReadOk
  })
  return row
}

/** Reads the records of one type, those in content controls included. Marks between them go into the next paragraph. */
function readParts(state: DocyReadState, length: number, part: number, readPart: (length: number) => void): ReadResult {
  const { reader } = state
  return reader.readRecords(length, (type, bodyLength) => {
    if (type === part) readPart(bodyLength)
    else if (type === ContentRecord.TableSdt) {
      return reader.readRecords(bodyLength, (inner, innerLength) =>
        inner === SdtRecord.Content ? readParts(state, innerLength, part, readPart) : ReadResult.ReadUnknown,
      )
    } else {
      state.pendingMarks.push(...readMarks(state, type, bodyLength))
    }
    return ReadResult.ReadOk
  })
}

function readRowProps({ stream }: DocyReadState, length: number, row: CDocTableRow): void {
  const stored = storedRow.read(stream, length)
  row.pr = fromStoredRow(stored).share()
  const added = stored.Added && ofType(stored.Added, ReviewType.Added)
  const removed = stored.Removed && ofType(stored.Removed, ReviewType.Removed)
  row.reviewInfo = added ? insideChange(removed, added) : removed
}

function ofType(info: Readonly<CReviewInfo>, type: ReviewType): Readonly<CReviewInfo> {
  const copy = info.copy()
  copy.Type = type
  return copy.share()
}

function readCell(body: DocyBodyReader, length: number, row: CDocTableRow): CDocTableCell {
  const { state } = body
  const cell = new CDocTableCell(row)
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === CellRecord.Props) {
      const props = storedCellProps.read(state.stream, bodyLength)
      if (props && state.isComparison && props.PrChange) {
        props.PrChange = undefined
        state.hasTrackedChanges = true
      }
      if (props) cell.pr = props.share()
    } else if (type === CellRecord.Content) body.readInto(cell.content, bodyLength)
    else if (type === CellRecord.DeepText) state.deepTexts.set(state.stream.readInt32(), cell.content)
    return ReadResult.ReadOk
  })
  return cell
}
