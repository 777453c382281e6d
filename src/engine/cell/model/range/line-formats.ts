/** The formats of whole rows and columns, which blank cells take over. Every change is recorded. */
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { type FormatHolder, type FormatProperty, StyleManager } from '../../format/style-manager'
import { changedPart } from '../cells/cell-changes'
import { ZylCH } from '../history/change-kinds'
import { LineFormatData, wholeFormat } from '../history/undo-data'
import type { Worksheet } from '../worksheet'
import { rectangleOf, type LinePlace } from './range-traversal'

/** False when the line looks the same afterwards. */
export function setLineFormatPart<Value>(
  sheet: Worksheet,
  line: LinePlace,
  property: FormatProperty<Value>,
  value: Value,
): boolean {
  const { index, isRow } = line
  const own = getLineFormat(sheet, line)
  // A row comes before the columns: it begins with what all of them look like.
  const before = own ?? (isRow ? sheet.allColumns.format : undefined)
  const holder: FormatHolder = { format: before }
  StyleManager.setFormatProperty(holder, property, value)
  const after = holder.format
  if (!after || after === (before ?? DefaultStyles.format)) return false
  const { place, from, to } = changedPart(before, after)
  record(sheet, line, new LineFormatData(index, isRow, place, from, to, formatForUndo(sheet, line)))
  putLineFormat(sheet, line, after)
  return true
}

/** Gives the line all of another format, or none of its own. */
export function replaceLineFormat(sheet: Worksheet, line: LinePlace, format: CellFormat | undefined): void {
  const { index, isRow } = line
  const before = getLineFormat(sheet, line)
  if (before === format) return
  record(sheet, line, new LineFormatData(index, isRow, wholeFormat, before, format, formatForUndo(sheet, line)))
  putLineFormat(sheet, line, format)
}

/** For undo; undefined takes the line's record away. */
export function restoreLineFormat(sheet: Worksheet, line: LinePlace, before: CellFormat | null | undefined): void {
  if (before !== undefined) putLineFormat(sheet, line, before ?? undefined)
  else if (line.isRow) sheet.rows.records.clearRows(line.index, line.index + 1)
  else sheet.putColumn(line.index, undefined)
}

export function getLineFormat(sheet: Worksheet, { index, isRow }: LinePlace): CellFormat | undefined {
  if (index < 0) return (isRow ? sheet.allRows : sheet.allColumns).format
  return isRow ? sheet.getRowFormat(index) : sheet.getColumnFormat(index)
}

export function putLineFormat(sheet: Worksheet, { index, isRow }: LinePlace, format: CellFormat | undefined): void {
  if (!isRow) {
    const column = index < 0 ? sheet.allColumns : sheet.getColumn(index)
    column.format = format
  } else if (index < 0) {
    sheet.allRows.format = format
  } else {
    const row = sheet.rows.load(index) ?? sheet.allRows.newRow(index)
    row.format = format
    sheet.rows.store(row)
  }
}

/** What `restoreLineFormat` needs: null for a line without a format, undefined for one without a record. */
export function formatForUndo(sheet: Worksheet, line: LinePlace): CellFormat | null | undefined {
  const { index, isRow } = line
  const exists = index < 0 || (isRow ? sheet.rows.records.hasRecord(index) : sheet.columns[index] !== undefined)
  return exists ? (getLineFormat(sheet, line) ?? null) : undefined
}

function record({ id, workbook }: Worksheet, line: LinePlace, data: LineFormatData): void {
  const kind = line.isRow ? ZylCH.Row.FormatPartChanged : ZylCH.Column.FormatPartChanged
  workbook.history.addChange(kind, id, rectangleOf(line), data)
}
