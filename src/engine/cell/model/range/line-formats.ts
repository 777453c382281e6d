/**
 * Formats of whole rows and columns. New cells start with these formats. Changes are recorded for undo, except those by
 * `putLineFormat` and `restoreLineFormat`.
 */
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { type FormatHolder, type FormatProperty, StyleManager } from '../../format/style-manager'
import { changedPart } from '../cells/cell-changes'
import { ZylCH } from '../history/change-kinds'
import { LineFormatData, wholeFormat } from '../history/undo-data'
import type { Worksheet } from '../worksheet'
import { rectangleOf, type LinePlace } from './range-traversal'

/** Sets one property of the format of a row or column. Returns whether the format has changed. */
export function setLineFormatPart<Value>(
  sheet: Worksheet,
  line: LinePlace,
  property: FormatProperty<Value>,
  value: Value,
): boolean {
  const { index, isRow } = line
  const lineFormat = getLineFormat(sheet, line)
  // A row without a format of its own starts with the format of all columns.
  const before = lineFormat ?? (isRow ? sheet.allColumns.format : undefined)
  const holder: FormatHolder = { format: before }
  StyleManager.setFormatProperty(holder, property, value)
  const after = holder.format
  if (!after || after === (before ?? DefaultStyles.format)) return false
  const { fieldIndex, from, to } = changedPart(before, after)
  record(sheet, line, new LineFormatData(index, isRow, fieldIndex, from, to, formatForUndo(sheet, line)))
  putLineFormat(sheet, line, after)
  return true
}

/** Replaces the whole format of a row or column. Undefined removes it. */
export function replaceLineFormat(sheet: Worksheet, line: LinePlace, format: CellFormat | undefined): void {
  const { index, isRow } = line
  const before = getLineFormat(sheet, line)
  if (before === format) return
  record(sheet, line, new LineFormatData(index, isRow, wholeFormat, before, format, formatForUndo(sheet, line)))
  putLineFormat(sheet, line, format)
}

/** Undoes a change of a row's or column's format. `before` is a result of `formatForUndo`. */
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

/**
 * Returns the format for `restoreLineFormat`: null if the row or column has a record without a format, undefined if it
 * has no record.
 */
export function formatForUndo(sheet: Worksheet, line: LinePlace): CellFormat | null | undefined {
  const { index, isRow } = line
  const exists = index < 0 || (isRow ? sheet.rows.records.hasRecord(index) : sheet.columns[index] !== undefined)
  return exists ? (getLineFormat(sheet, line) ?? null) : undefined
}

function record({ id, workbook }: Worksheet, line: LinePlace, data: LineFormatData): void {
  const kind = line.isRow ? ZylCH.Row.FormatPartChanged : ZylCH.Column.FormatPartChanged
  workbook.history.addChange(kind, id, rectangleOf(line), data)
}
