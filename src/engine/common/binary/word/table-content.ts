/*
 * Turns the tables of a document into nested records with a type and a length, and builds tables
 * from such records again. Writing goes from table to rows to cells, with the content of a record
 * written in a callback so that inner records lie inside outer ones. Reading follows the same
 * nesting over one stream and one DocyReadState, which collects finished tables, marks that wait
 * for a paragraph, and whether tracked changes were met. Rows and cells share the helpers
 * writeParts and readParts, which also handle content controls around them. A control that is read
 * ends up in a paragraph or in the notes of table-controls, and writing looks in both places.
 */
import { BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { putIntoLine } from '../../../word/controls/line-control'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { getCellProps } from '../../../word/tables/table-formatting'
import { CDocTableRow } from '../../../word/tables/table-row'
import { updateStructure } from '../../../word/tables/table-structure'
import { vMergeRowCount } from '../../../word/tables/vertical-merges'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CellMerge } from '../../../word/text/props/cell-props'
import { CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import type { DocyBodyReader } from './body-reader'
import type { DocyBodyWriter } from './body-writer'
import { readControlSettings, writeControlSettings } from './control-records'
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
import { noteControl, writeInControls } from './table-controls'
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
  // Reached for a table without a style and also for one whose style gets no id from the context.
  // The properties then carry no style id, so the default table style is asked for instead.
  if (styleId === undefined) context.useDefaultStyle('Table')
  writer.writeItem(TableRecord.Props, () => writeTableProps(stream, table, styleId))
  const isPart = firstColumn > 0 && lastColumn < table.grid.length - 1
  writeGrid(writer, isPart ? table.grid.slice(firstColumn, lastColumn + 1) : table.grid)
  // A table without rows ends here, with only its properties and grid. Reading it back gives no
  // rows and an undefined currentCell.
  if (table.rows.length === 0) return
  writer.writeItem(TableRecord.Content, () => {
    writeParts(body, table.rows, row => writer.writeItem(TableContentRecord.Row, () => writeRow(body, row)))
  })
}

function writeGrid(writer: BinaryCommonWriter, widths: readonly number[]): void {
  if (widths.length === 0) return
  writer.writeItem(TableRecord.Grid, () => {
    writer.writeItem(GridRecord.Columns, () => {
      // The widths carry no column number, so their order is the only link to the columns.
      for (const width of widths) writer.writeProperty(GridColumnProperty.Width, twips, width)
    })
  })
}

function writeRow(body: DocyBodyWriter, row: CDocTableRow): void {
  const { writer, stream } = body.context
  const stored = toStoredRow(row.pr)
  // The empty default for PrevInfo makes sure that a row which was added and then removed still
  // gets its Added entry if nothing is known about the insertion. Without that entry, reading
  // would see a plain removal.
  const { Type, PrevType, PrevInfo = new CReviewInfo() } = row.reviewInfo ?? {}
  // A removed row with PrevType Added is stored with two entries: Removed holds reviewInfo and
  // Added holds PrevInfo. The type of the change is not stored inside them, because the entry
  // itself tells it.
  if (Type === ReviewType.Removed) stored.Removed = row.reviewInfo
  if (Type === ReviewType.Added) stored.Added = row.reviewInfo
  else if (Type === ReviewType.Removed && PrevType === ReviewType.Added) stored.Added = PrevInfo
  if (stored.hasAny()) writer.writeItem(RowRecord.Props, () => storedRow.write(stream, stored))
  writer.writeItem(RowRecord.Content, () => {
    writeParts(body, row.cells, cell => writeCellRecord(body, cell))
  })
}

/** Writes rows or cells with the content controls around them. Copied text gets no such controls. */
function writeParts<Part extends CDocTableRow | CDocTableCell>(
  { context: { writer, stream, document, collector } }: DocyBodyWriter,
  parts: readonly Part[],
  writePart: (part: Part) => void,
): void {
  if (collector) return parts.forEach(writePart)
  // `parts` has to be the whole list of rows or cells on this level, since writeInControls finds
  // the end of a control by searching this list for its last part.
  writeInControls(document, parts, writePart, (props, writeContent) => {
    writer.writeItem(ContentRecord.TableSdt, () => {
      // These are the bytes that readControl noted. They already are the body of a Props record,
      // so they are written without being parsed.
      writer.writeItem(SdtRecord.Props, () => stream.writeBytes(props))
      writer.writeItem(SdtRecord.Content, writeContent)
    })
  })
}

/**
 * Writes a cell. A content control that was around the cell in its file is written there again, as long as it contains
 * the whole first paragraph of the cell.
 */
function writeCellRecord(body: DocyBodyWriter, cell: CDocTableCell): void {
  const { context } = body
  const [paragraph] = cell.content.content
  // An empty cell, or one that begins with something other than a paragraph, has no control to
  // look up here and is written plainly.
  const control = isParagraph(paragraph) ? body.controlAround(paragraph) : undefined
  const write = (): void => context.writer.writeItem(RowContentRecord.Cell, () => writeCell(body, cell))
  // 'cell' is the place that readControl passes to putIntoLine, so this writes a control back to
  // the level it was read from.
  if (control?.place !== 'cell') return write()
  context.writer.writeItem(ContentRecord.TableSdt, () => {
    context.writer.writeItem(SdtRecord.Props, () => writeControlSettings(context, control.settings))
    context.writer.writeItem(SdtRecord.Content, write)
  })
}

function writeCell(body: DocyBodyWriter, cell: CDocTableCell): void {
  const { writer, stream } = body.context
  const { row, column, span, content } = cell
  // Works on a copy, because the values set below belong in the file and not in the cell of the
  // open document.
  const props = cell.pr.copy()
  const { NoWrap } = getCellProps(cell)
  if (NoWrap !== undefined && NoWrap !== null) props.NoWrap = NoWrap
  // Other programs also need a mark on the first of several merged cells.
  if (props.VMerge === undefined && row?.table && vMergeRowCount(row.table, row.index, column, span) > 1) {
    // A cell that covers 3 rows and has no VMerge is written with Restart. A cell with a value of
    // its own, such as one that continues a merge, keeps it.
    props.VMerge = CellMerge.Restart
  }
  if (props.hasAny()) writer.writeItem(CellRecord.Props, () => storedCellProps.write(stream, props))
  writeCellText(body, content)
}

// Reading

/** Returns undefined if a comparison leaves out all rows. */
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
  // Comes before the push to state.tables, so that a table that is left out is not in that list
  // either. Outside a comparison, a table without rows is kept.
  if (state.isComparison && table.rows.length === 0) return undefined
  table.currentCell = table.rows[0]?.cells[0]
  state.tables.push(table)
  return table
}

/** Reads the widths of the columns. Older files have further properties there, which have no meaning. */
function readGrid({ stream, reader }: DocyReadState, length: number): readonly number[] {
  const widths: number[] = []
  reader.readRecords(length, (type, bodyLength) => {
    if (type !== GridRecord.Columns) return ReadResult.ReadUnknown
    return reader.readProperties(bodyLength, (property, valueLength) => {
      // A width that cannot be read counts as 0, since dropping it would move all later widths one
      // column forward. Widths of 20, unreadable and 30 become 20, 0 and 30.
      if (property === GridColumnProperty.Width && valueLength === 4) widths.push(twips.read(stream) ?? 0)
      return ReadResult.ReadOk
    })
  })
  return widths
}

function readTableContent(body: DocyBodyReader, length: number, table: Table): ReadResult {
  return readParts(body.state, length, TableContentRecord.Row, bodyLength => {
    const row = readRow(body, bodyLength, table)
    if (body.state.isComparison && row.reviewInfo) body.state.hasTrackedChanges = true
    else table.putIn(table.rows.length, [row])
    return row
  })
}

function readRow(body: DocyBodyReader, length: number, table: Table): CDocTableRow {
  const { state } = body
  const row = new CDocTableRow(table)
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === RowRecord.Props) readRowProps(state, bodyLength, row)
    else if (type === RowRecord.Content) {
      // The callback runs at every depth of nested controls, so cells inside them are added to the
      // row in file order as well.
      readParts(state, bodyLength, RowContentRecord.Cell, cellLength => {
        const cell = readCell(body, cellLength, row)
        row.putIn(row.cells.length, [cell])
        return cell
      })
    }
    return ReadResult.ReadOk
  })
  return row
}

type ReadPart = (length: number) => CDocTableRow | CDocTableCell

/**
 * Reads all records of the type `part`, including those in content controls. Marks between them are added to the next
 * paragraph.
 */
function readParts(
  state: DocyReadState,
  length: number,
  part: number,
  readPart: ReadPart,
  read: (CDocTableRow | CDocTableCell)[] = [],
): ReadResult {
  const { reader } = state
  return reader.readRecords(length, (type, bodyLength) => {
    // `read` gathers the parts of this level and of the controls inside it, because readControl
    // needs the first and last of them. Tables and rows ignore it and add their parts in the
    // callback.
    if (type === part) read.push(readPart(bodyLength))
    else if (type === ContentRecord.TableSdt) read.push(...readControl(state, bodyLength, part, readPart))
    else {
      // A record that is not a mark either gives an empty list and so adds nothing.
      state.pendingMarks.push(...readMarks(state, type, bodyLength))
    }
    return ReadResult.ReadOk
  })
}

/**
 * Reads a content control around rows or cells. Around a single cell with one paragraph, it becomes a control in that
 * paragraph, where it can be filled in.
 */
function readControl(
  state: DocyReadState,
  length: number,
  part: number,
  readPart: ReadPart,
): readonly (CDocTableRow | CDocTableCell)[] {
  const { stream, reader, document, isPaste } = state
  const read: (CDocTableRow | CDocTableCell)[] = []
  let props = { start: 0, length: 0 }
  reader.readRecords(length, (type, bodyLength) => {
    // Inner controls are finished within this call, before the control itself is noted below. With
    // A around rows 1 and 2 and B around row 1, B is noted first and A is then put in front of it,
    // so the list of row 1 runs from the outside in.
    if (type === SdtRecord.Content) return readParts(state, bodyLength, part, readPart, read)
    // Only the position is remembered, because the content decides whether the settings are parsed
    // or kept as bytes. Without a Props record, the length stays 0 and the control is treated as
    // having empty settings.
    if (type === SdtRecord.Props) props = { start: stream.pos, length: bodyLength }
    return ReadResult.ReadUnknown
  })
  if (isPaste) return read
  const end = stream.pos
  stream.seek(props.start)
  const [cell, ...others] = read
  // Gives a paragraph only for exactly one cell. For rows, for several cells and for an empty
  // control, `paragraph` is undefined and the control goes to noteControl.
  const [paragraph, ...more] = cell instanceof CDocTableCell && others.length === 0 ? cell.content.content : []
  const settings = isParagraph(paragraph) && more.length === 0 ? readControlSettings(state, props.length) : undefined
  if (!isParagraph(paragraph) || !settings || !putIntoLine(paragraph, settings, 'cell')) {
    // Parsing the settings may have moved the stream, so it goes back before the raw bytes are
    // taken. This also happens when putIntoLine does not accept the control.
    stream.seek(props.start)
    noteControl(document, Uint8Array.from(stream.readBytes(props.length)), read)
  }
  // Returns to the end of the control. Otherwise the caller would go on from the settings and meet
  // the content a second time.
  stream.seek(end)
  return read
}

function readRowProps({ stream }: DocyReadState, length: number, row: CDocTableRow): void {
  const stored = storedRow.read(stream, length)
  row.pr = fromStoredRow(stored).share()
  const added = stored.Added && ofType(stored.Added, ReviewType.Added)
  const removed = stored.Removed && ofType(stored.Removed, ReviewType.Removed)
  // With both entries, the row was added and later removed, and insideChange joins the two. With
  // neither, reviewInfo becomes undefined.
  row.reviewInfo = added ? insideChange(removed, added) : removed
}

function ofType(info: Readonly<CReviewInfo>, type: ReviewType): Readonly<CReviewInfo> {
  // The stored info has no type of change, so it is set here on a copy from the entry in which the
  // info was found.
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
