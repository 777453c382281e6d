/** Sets the sizes of rows and columns, and hides or shows them. Each function is an action of its own. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { filterTest } from '../filters/filter-rows'
import { cutWidth, maxRowHeight } from '../sheet-format'
import type { Worksheet } from '../worksheet'
import { changeColumns, changeRows } from './line-changes'
import { type SheetColumn, SheetRow } from './rows-columns'
import { clearCollapsedMarks } from './sheet-outline'

/** Sets the width of columns in characters. A width of 0 hides them. */
export function setColumnWidth(sheet: Worksheet, width: number, first: number, last = first): void {
  const cut = cutWidth(width)
  if (Number.isNaN(cut)) return
  if (cut === 0) {
    setColumnsHidden(sheet, true, first, last)
    return
  }
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeColumns(sheet, first, last, column => {
      if (column.width === cut && !column.hidden) return
      Object.assign(column, { width: cut, customWidth: true, bestFit: false, hidden: false })
    })
    clearCollapsedMarks(sheet, { areRows: false, first, last })
  })
}

/**
 * Sets a width that the view has calculated from the contents. If `isBestFit` is true, the width continues to follow
 * the contents.
 */
export function setFittedColumnWidth(
  sheet: Worksheet,
  isBestFit: boolean,
  width: number,
  first: number,
  last = first,
): void {
  const cut = cutWidth(width)
  if (Number.isNaN(cut)) return
  const onlyExisting = isBestFit && cut === sheet.format.defaultColumnWidth
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeColumns(
      sheet,
      first,
      last,
      column => {
        // Columns without their own width already have the default one.
        if (column.index >= 0 || !onlyExisting) column.width = cut
        column.bestFit = isBestFit
        if (isBestFit) column.hidden = false
      },
      { onlyExisting },
    )
  })
}

/**
 * Sets the height of rows in points. A height of 0 hides them. If `isCustom` is false, the height was calculated from
 * the contents and continues to follow them, unless the row already had a custom height. Rows that are hidden by a
 * filter don't change.
 */
export function setRowHeight(sheet: Worksheet, height: number, first: number, last = first, isCustom = false): void {
  const cut = Math.min(height, maxRowHeight)
  if (Number.isNaN(cut)) return
  if (cut <= 0) {
    setRowsHidden(sheet, true, first, last)
    return
  }
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const isFiltered = filterTest(sheet, first, last)
    changeRows(sheet, first, last, row => {
      if (isFiltered(row.index)) return
      row.height = cut
      row.customHeight ||= isCustom
      row.hidden = false
    })
    clearCollapsedMarks(sheet, { areRows: true, first, last })
  })
}

/** Resets rows to the default height of the sheet. They then follow their contents again. */
export function resetRowHeights(sheet: Worksheet, first: number, last = first): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeRows(
      sheet,
      first,
      last,
      row => {
        // If the height in the defaults for all rows isn't custom, it is the default height itself and has to stay.
        if (row.index >= 0 || row.customHeight) row.height = undefined
        row.customHeight = false
      },
      { onlyExisting: true },
    )
  })
}

/** Hides or shows rows. Rows that are hidden by a filter can't be shown. */
export function setRowsHidden(sheet: Worksheet, isHidden: boolean, first: number, last = first): void {
  setLinesHidden(sheet, isHidden, { areRows: true, first, last: Math.min(last, lastSheetRow) })
}

export function setColumnsHidden(sheet: Worksheet, isHidden: boolean, first: number, last = first): void {
  setLinesHidden(sheet, isHidden, { areRows: false, first, last: Math.min(last, lastSheetColumn) })
}

function setLinesHidden(sheet: Worksheet, isHidden: boolean, span: { areRows: boolean; first: number; last: number }) {
  const { areRows, first, last } = span
  const changeLines = areRows ? changeRows : changeColumns
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const isFiltered = areRows && !isHidden ? filterTest(sheet, first, last) : undefined
    if (areRows && last === lastSheetRow) setUnusedRowsHidden(sheet, isHidden, first)
    changeLines(
      sheet,
      first,
      last,
      (line: SheetRow | SheetColumn) => {
        if (!(line instanceof SheetRow) || !isFiltered?.(line.index)) line.hidden = isHidden
      },
      { onlyExisting: areRows && sheet.allRows.hidden === isHidden },
    )
    if (!isHidden) clearCollapsedMarks(sheet, span)
  })
}

/**
 * Hides or shows the rows without a record from `first` to the end of the sheet. They get no records, because a million
 * of them would make the file very large. Those above get records with which they stay as they are.
 */
function setUnusedRowsHidden(sheet: Worksheet, isHidden: boolean, first: number): void {
  const { rows, allRows } = sheet
  if (allRows.hidden === isHidden) return
  changeRows(sheet, 0, lastSheetRow, row => {
    if (row.index < 0) row.hidden = isHidden
  })
  changeRows(sheet, 0, first - 1, row => {
    if (!rows.records.hasRecord(row.index)) row.hidden = !isHidden
  })
}
