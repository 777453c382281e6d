/**
 * Changes the sizes and other properties of rows and columns. Consecutive rows or columns with the same change are
 * recorded as one.
 */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { RowSet } from '../filters/row-set'
import { ZylCH } from '../history/change-kinds'
import { registerDataRecords } from '../history/data-classes'
import { LineChangeData } from '../history/undo-data'
import { callFollowers, type LineSpan, restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { ColumnProps, RowProps, SheetColumn, SheetRow } from './rows-columns'

registerDataRecords(61, RowProps, ColumnProps)

interface LineOptions {
  /** Whether rows or columns without a record are skipped. */
  readonly onlyExisting?: boolean
}

/**
 * Changes the rows from `first` to `last`. If these are all rows of the sheet, the defaults for rows without a record
 * change as well, and no records are created. Has to be called in an action. Returns whether anything has changed.
 */
export function changeRows(
  sheet: Worksheet,
  first: number,
  last: number,
  change: (row: SheetRow) => void,
  { onlyExisting = false }: LineOptions = {},
): boolean {
  const { rows, allRows, workbook, id } = sheet
  const runs = new LineRuns<SheetRow>((index, end, from, to) => {
    const data = new LineChangeData(index, true, from?.getProps(), to.getProps(), end)
    workbook.history.addChange(ZylCH.Sheet.RowPropsChanged, id, new CellRectangle(0, index, lastSheetColumn, end), data)
  })
  const areAll = first <= 0 && last >= lastSheetRow
  if (areAll && runs.changeAll(allRows, change)) clearNewRowsOnUndo(sheet)
  const keepsMissing = areAll || onlyExisting
  const blank = allRows.newRow(-1)
  const row = new SheetRow(-1)
  const before = new SheetRow(-1)
  const end = Math.min(last, keepsMissing ? rows.lastRow : lastSheetRow)
  for (let index = Math.max(0, first); index <= end; index++) {
    const exists = rows.load(index, row) !== undefined
    if (!exists && keepsMissing) continue
    if (!exists) Object.assign(row, blank, { index })
    Object.assign(before, row)
    change(row)
    if (runs.add(exists, before, row)) rows.store(row)
  }
  return runs.finish(sheet, { areRows: true, first, last })
}

/**
 * Removes new row records on undo. Rows that are measured later get records with the new defaults, and the history
 * doesn't contain these.
 */
function clearNewRowsOnUndo(sheet: Worksheet): void {
  const { rows } = sheet
  const existing = RowSet.collect(0, rows.lastRow, row => rows.records.hasRecord(row))
  restoreOnUndo(sheet, () => {
    for (let row = 0; row <= rows.lastRow; row++) if (!existing?.has(row)) rows.records.clearRows(row, row + 1)
  })
}

/**
 * Changes the columns from `first` to `last`. If these are all columns of the sheet, the defaults for columns without a
 * record change as well. Has to be called in an action. Returns whether anything has changed.
 */
export function changeColumns(
  sheet: Worksheet,
  first: number,
  last: number,
  change: (column: SheetColumn) => void,
  { onlyExisting = false }: LineOptions = {},
): boolean {
  const { allColumns, workbook, id } = sheet
  const runs = new LineRuns<SheetColumn>((index, end, from, to) => {
    const data = new LineChangeData(index, false, from?.getProps(), to.getProps(), end)
    workbook.history.addChange(ZylCH.Sheet.ColumnPropsChanged, id, new CellRectangle(index, 0, end, lastSheetRow), data)
  })
  const areAll = first <= 0 && last >= lastSheetColumn
  if (areAll) runs.changeAll(allColumns, change)
  const keepsMissing = areAll || onlyExisting
  const end = Math.min(last, keepsMissing ? sheet.columns.length - 1 : lastSheetColumn)
  for (let index = Math.max(0, first); index <= end; index++) {
    const existing = sheet.columns[index]
    if (!existing && keepsMissing) continue
    const column = (existing ?? allColumns).copyFor(index)
    change(column)
    if (runs.add(existing !== undefined, existing ?? allColumns, column)) sheet.putColumn(index, column)
  }
  return runs.finish(sheet, { areRows: false, first, last })
}

interface Line {
  index: number
  readonly hidden: boolean
  isLike(other: this): boolean
  copyFor(index: number): this
}

class LineRuns<Kind extends Line> {
  private readonly record: (first: number, last: number, from: Kind | undefined, to: Kind) => void
  /** Consecutive rows or columns with the same change. `from` is undefined if they had no records. */
  private run: { readonly from: Kind | undefined; readonly to: Kind; readonly first: number; last: number } | undefined
  private hasChanged = false
  private isHiding = false

  constructor(record: (first: number, last: number, from: Kind | undefined, to: Kind) => void) {
    this.record = record
  }

  /** Changes the defaults for all rows or columns. Returns false if they stay the same. */
  changeAll(line: Kind, change: (line: Kind) => void): boolean {
    const before = line.copyFor(-1)
    change(line)
    const hasChanged = this.add(true, before, line)
    this.endRun()
    return hasChanged
  }

  /** Adds the change of one row or column. Returns false if nothing has changed. */
  add(exists: boolean, from: Kind, to: Kind): boolean {
    if (to.isLike(from)) return false
    this.hasChanged = true
    this.isHiding ||= from.hidden !== to.hidden
    const { run } = this
    const continues = run && run.last === to.index - 1 && exists === (run.from !== undefined) && run.to.isLike(to)
    if (run && continues && (!run.from || run.from.isLike(from))) {
      run.last = to.index
    } else {
      this.endRun()
      const { index } = to
      this.run = { from: exists ? from.copyFor(index) : undefined, to: to.copyFor(index), first: index, last: index }
    }
    return true
  }

  finish(sheet: Worksheet, span: LineSpan): boolean {
    this.endRun()
    if (this.hasChanged) tellOfLines(sheet, span, this.isHiding)
    return this.hasChanged
  }

  private endRun(): void {
    const { run } = this
    if (run) this.record(run.first, run.last, run.from, run.to)
    this.run = undefined
  }
}

/**
 * Notifies drawings and other objects on the sheet of changed rows or columns immediately, and the view at the end of
 * the action.
 */
export function tellOfLines(sheet: Worksheet, span: LineSpan, isHiding: boolean): void {
  sheet.workbook.changedLines.add(sheet, span, { isHiding })
  for (const hasRecords of [false, true]) callFollowers(sheet, hasRecords, follower => follower.resize?.(sheet, span))
}

/**
 * Applies recorded properties of rows or columns for undo, redo and changes of other users. If the properties are
 * undefined, the records are removed.
 */
export function applyLineProps(sheet: Worksheet, data: LineChangeData, isUndo: boolean): void {
  const { index, last, isRow } = data
  const props = isUndo ? data.from : data.to
  if (isRow) applyRowProps(sheet, index, last, props instanceof RowProps ? props : undefined)
  else applyColumnProps(sheet, index, last, props instanceof ColumnProps ? props : undefined)
  const areAll = index < 0
  const end = isRow ? lastSheetRow : lastSheetColumn
  tellOfLines(sheet, { areRows: isRow, first: areAll ? 0 : index, last: areAll ? end : last }, true)
}

function applyRowProps(
  { rows, allRows }: Worksheet,
  first: number,
  last: number,
  props: Readonly<RowProps> | undefined,
): void {
  if (first < 0) {
    if (props) allRows.setProps(props)
  } else if (props) {
    for (let index = first; index <= last; index++) {
      const row = rows.load(index) ?? allRows.newRow(index)
      row.setProps(props)
      rows.store(row)
    }
  } else {
    rows.records.clearRows(first, last + 1)
  }
}

function applyColumnProps(
  sheet: Worksheet,
  first: number,
  last: number,
  props: Readonly<ColumnProps> | undefined,
): void {
  if (first < 0) {
    if (props) sheet.allColumns.setProps(props)
    return
  }
  for (let index = first; index <= Math.min(last, lastSheetColumn); index++) {
    if (props) sheet.getColumn(index).setProps(props)
    else sheet.putColumn(index, undefined)
  }
}
