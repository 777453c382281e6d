/*
 * Writes a table with its rows and cells as nested JSON objects, and creates a table from them.
 * The formatting comes from the formats for table properties, while the content of cells goes
 * through the context, so it belongs to the same text as the table and can contain further tables.
 * Reading goes from the outside in: each row is created for its table and each cell for its row,
 * and they are put in once they are filled. The list of tracked changes is written but not read.
 */
import { enumeration, type PlainObject } from '../../base/records/records'
import { mostColumns, updateStructure } from '../../../word/tables/table-structure'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { CDocTableRow } from '../../../word/tables/table-row'
import { containerOf } from '../../../word/text/paragraph/paragraph-commands'
import { CReviewInfo } from '../../../word/text/props/review-info'
import { c_oZylRevisionsChangeType, type Revision } from '../../../word/text/revisions/revision'
import { isObject, asList, twips } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readReview, reviewInfo, writeReview } from './shared-formats'
import type { ReadContext, WriteContext } from './text-context'
import { readTablePr, tcPr, trPr, writeTablePr } from './table-props'

/**
 * These constants have the names that are written as the `kind` of a change.
 */
const { TablePr: tablePr, RowsAdd: rowsAdd, RowsRem: rowsRem, RowPr: rowPr } = c_oZylRevisionsChangeType
const changeKind = enumeration<c_oZylRevisionsChangeType>({ tablePr, rowsAdd, rowsRem, rowPr })

export function writeTableIn(writer: CJsonWriter, table: Table, context: WriteContext): PlainObject {
  // This has to happen before the grid and the rows are written below.
  updateStructure(table)
  // A table outside of a document has no revisions. Its list of changes is then empty, not
  // missing.
  const { revisions } = containerOf(table.parent)?.document ?? {}
  return {
    bPresentation: table.presentation,
    tblGrid: table.grid.map(width => ({ w: twips.toPlain(width), type: 'gridCol' })),
    tblPr: writeTablePr(writer, table),
    content: table.rows.map(row => writeRow(row, context)),
    changes: (revisions?.getRevisions(table) ?? []).map(writeChange),
    type: 'table',
  }
}

/**
 * Writes a tracked change. It is only information for other programs, because rows and cells contain their own changes.
 */
function writeChange({ kind, start, end, userId, userName, date, moveType }: Revision): PlainObject {
  const info = new CReviewInfo({ UserId: userId, UserName: userName, DateTime: date, MoveType: moveType })
  return { kind: changeKind.toPlain(kind), start, end, reviewInfo: reviewInfo.toPlain(info) }
}

/**
 * Empty formatting is left out. The marks of an added or removed row are written next to `trPr`,
 * where `readRow` looks for them.
 */
function writeRow(row: CDocTableRow, context: WriteContext): PlainObject {
  return {
    trPr: row.pr.hasAny() ? trPr.toPlain(row.pr) : undefined,
    ...writeReview(row.reviewInfo),
    content: row.cells.map(cell => ({
      tcPr: cell.pr.hasAny() ? tcPr.toPlain(cell.pr) : undefined,
      content: context.writeBlocks(cell.content.content),
      type: 'tblCell',
    })),
    type: 'tblRow',
  }
}

/** Reads a table, which isn't part of a text yet. */
export function readTableIn(reader: CJsonReader, plain: Readonly<PlainObject>, context: ReadContext): Table {
  // The limit is applied first, so that an enormous list isn't converted. An unreadable column
  // gets the width 0 instead of being skipped, because the later ones would move otherwise: widths
  // of 1440, nothing and 720 become 25.4, 0 and 12.7 mm.
  const grid = asList(plain.tblGrid)
    .slice(0, mostColumns)
    .map(column => (isObject(column) ? twips.fromPlain(column.w) : undefined) ?? 0)
  const { presentation } = context.container
  // Whether the table is on a slide depends on the container that it is read for, not on
  // `bPresentation`. Such a table isn't inline.
  const table = new Table(undefined, { grid, presentation, inline: !presentation })
  readTablePr(reader, plain.tblPr, table)
  const rows = asList(plain.content).flatMap(row => (isObject(row) ? readRow(row, table, context) : []))
  table.putIn(0, rows)
  // Undefined if the table has no rows or its first row has no cells.
  table.currentCell = table.rows[0]?.cells[0]
  return table
}

function readRow(plain: Readonly<PlainObject>, table: Table, context: ReadContext): CDocTableRow {
  const row = new CDocTableRow(table)
  row.pr = trPr.fromPlain(plain.trPr)?.share() ?? row.pr
  row.reviewInfo = readReview(plain) ?? row.reviewInfo
  // Rows have the same limit as the grid, but entries that aren't objects are skipped here, so
  // later cells move up.
  const cells = asList(plain.content).slice(0, mostColumns)
  row.putIn(
    0,
    cells.flatMap(plainCell => (isObject(plainCell) ? readCell(plainCell, row, context) : [])),
  )
  return row
}

function readCell(plain: Readonly<PlainObject>, row: CDocTableRow, context: ReadContext): CDocTableCell {
  const cell = new CDocTableCell(row)
  cell.pr = tcPr.fromPlain(plain.tcPr)?.share() ?? cell.pr
  context.readBlocks(plain.content, cell.content)
  return cell
}
