/** The binary form of a sheet's columns. Equal neighbours share a record, so most sheets have only a few. */
import { lastSheetColumn } from '../../../cell/model/cell-rectangle'
import type { FormatTable } from '../../../cell/model/lines/row-record'
import { SheetColumn } from '../../../cell/model/lines/rows-columns'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList, recordsOf } from '../../base/records/forms'
import { bool, double, int32, record } from '../../base/records/records'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords } from './record-kinds'
import { columnNumbers, listEntry, SheetRecord } from './record-numbers'
import { formatAt } from './sheet-data'

/** Columns from `min` to `max`, counted from 1. */
class StoredColumns extends record({
  bestFit: bool,
  hidden: bool,
  max: int32,
  min: int32,
  /** Index of the format. */
  style: int32,
  width: double,
  customWidth: bool,
  outlineLevel: int32,
  collapsed: bool,
}) {}

const storedColumns = recordsOf(listEntry, propertyList(StoredColumns, columnNumbers))

/** Whether columns without a record of their own have any settings besides their width, which is that of the sheet. */
export function hasDefaultColumn({ allColumns }: Worksheet): boolean {
  return !Object.assign(allColumns.copyFor(-1), { width: undefined }).isEmpty()
}

/** Calls `emit` for each run of equal columns, from left to right. */
function buildColumnRuns(
  sheet: Worksheet,
  formats: FormatTable,
  emit: (column: SheetColumn, first: number, last: number, style: number | undefined) => void,
): void {
  const { allColumns, columns } = sheet
  const hasDefault = hasDefaultColumn(sheet)
  let run: { readonly column: SheetColumn; readonly style: number | undefined; first: number; last: number } | undefined
  const endRun = (): void => {
    if (run) emit(run.column, run.first, run.last, run.style)
    run = undefined
  }
  const add = (column: SheetColumn, first: number, last: number): void => {
    const style = column.format && formats.indexOf(column.format)
    if (run?.last !== first - 1 || run.style !== style || !run.column.isLike(column)) endRun()
    run ??= { column, style, first, last }
    run.last = last
  }
  let next = 0
  const fillUpTo = (end: number): void => {
    if (hasDefault && next < end) add(allColumns, next, end - 1)
  }
  columns.forEach((column, index) => {
    // If columns without a record have any settings, plain columns need a record too.
    if (!column || (!hasDefault && column.isEmpty())) return
    fillUpTo(index)
    add(column, index, index)
    next = index + 1
  })
  fillUpTo(lastSheetColumn + 1)
  endRun()
}

/**
 * Applies the records of a file to the columns. If the runs leave no gap, the last one describes all columns without
 * their own record.
 */
function applyColumnRecords(sheet: Worksheet, stored: readonly StoredColumns[], context: XlsyOpenContext): void {
  const runs = toSeparateRuns(stored)
  const count = runs.reduce((sum, { first, last }) => sum + last - first + 1, 0)
  const byDefault = count === lastSheetColumn + 1 ? runs.pop() : undefined
  if (byDefault) {
    const column = toColumn(sheet, byDefault, context)
    Object.assign(sheet.allColumns, column, { index: -1, width: column.width ?? sheet.allColumns.width })
  }
  for (const run of runs) {
    const column = toColumn(sheet, run, context)
    if (byDefault && column.format === sheet.allColumns.format && isLikeAll(sheet, column)) continue
    for (let index = run.first; index <= run.last; index++) sheet.putColumn(index, column.copyFor(index))
  }
}

function isLikeAll({ allColumns }: Worksheet, column: SheetColumn): boolean {
  return Object.assign(column.copyFor(-1), { width: column.width ?? allColumns.width }).isLike(allColumns)
}

function toColumn(sheet: Worksheet, { stored, first }: Run, context: XlsyOpenContext): SheetColumn {
  const { bestFit = false, outlineLevel = 0, collapsed = false, width, style } = stored
  // A width of 0 also hides columns. They get the usual width when they are shown.
  const hidden = width === 0 || (stored.hidden ?? false)
  const customWidth = width !== 0 && (stored.customWidth ?? false)
  const column = new SheetColumn(first)
  Object.assign(column, { bestFit, hidden, customWidth, collapsed })
  column.outlineLevel = Math.max(0, Math.min(outlineLevel, mostLevels))
  // A column with the default width of the sheet keeps following that width.
  column.width = width === sheet.format.defaultColumnWidth && !customWidth ? undefined : width || undefined
  if (style !== undefined) column.format = formatAt(context, style)
  return column
}

const mostLevels = 7

interface Run {
  readonly stored: StoredColumns
  readonly first: number
  readonly last: number
}

/** Returns runs from left to right that don't overlap. */
function toSeparateRuns(runs: readonly StoredColumns[]): Run[] {
  const separate: Run[] = []
  let next = 0
  for (const stored of runs.toSorted((one, other) => (one.min ?? 1) - (other.min ?? 1))) {
    const { min = 1, max = min } = stored
    const first = Math.max(next, min - 1)
    const last = Math.min(max - 1, lastSheetColumn)
    if (first > last) continue
    separate.push({ stored, first, last })
    next = last + 1
  }
  return separate
}

sheetRecords.register(SheetRecord.Cols, {
  isCopied: true,
  write(sheet, { stream, styles }) {
    const runs: StoredColumns[] = []
    buildColumnRuns(sheet, styles, (column, first, last, style) => {
      const { bestFit, hidden, customWidth, outlineLevel, collapsed } = column
      runs.push(
        new StoredColumns({
          bestFit: bestFit || undefined,
          hidden: hidden || undefined,
          max: last + 1,
          min: first + 1,
          style,
          width: column.width ?? sheet.format.defaultColumnWidth,
          customWidth: customWidth || undefined,
          outlineLevel: outlineLevel || undefined,
          collapsed: collapsed || undefined,
        }),
      )
    })
    storedColumns.write(stream, runs)
  },
  read(sheet, context) {
    const runs = storedColumns.read(context.stream) ?? []
    // The default width of the sheet is in a record that follows.
    context.whenSheetsAreRead(() => applyColumnRecords(sheet, runs, context))
  },
})
