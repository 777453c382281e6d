/** Widths of columns and heights of rows, and which of them are hidden. Each operation is an action of its own. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { cutWidth, maxRowHeight } from '../sheet-format'
import type { Worksheet } from '../worksheet'
import { isRowFiltered } from './filtered-rows'
import { changeColumns, changeRows } from './line-changes'
import { type SheetColumn, SheetRow } from './rows-columns'
import { clearCollapsedMarks } from './sheet-outline'

/** 0 hides the columns. */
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

/** The width that the view has found for the contents; with `isBestFit` it goes on following them. */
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
        // Lines without a width have the default one already.
        if (column.index >= 0 || !onlyExisting) column.width = cut
        column.bestFit = isBestFit
        if (isBestFit) column.hidden = false
      },
      { onlyExisting },
    )
  })
}

/**
 * In points; 0 hides the rows. A height that is not `isCustom` comes from the contents, and follows them. Rows that a filter hides
 * stay as they are.
 */
export function setRowHeight(sheet: Worksheet, height: number, first: number, last = first, isCustom = false): void {
  const cut = Math.min(height, maxRowHeight)
  if (Number.isNaN(cut)) return
  if (cut <= 0) {
    setRowsHidden(sheet, true, first, last)
    return
  }
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeRows(sheet, first, last, row => {
      if (isFilteredLine(sheet, row)) return
      row.height = cut
      row.customHeight ||= isCustom
      row.hidden = false
    })
    clearCollapsedMarks(sheet, { areRows: true, first, last })
  })
}

/** The rows have the sheet's default height again, and follow their contents. */
export function resetRowHeights(sheet: Worksheet, first: number, last = first): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeRows(
      sheet,
      first,
      last,
      row => {
        // What all rows have from their file is the default height itself.
        if (row.index >= 0 || row.customHeight) row.height = undefined
        row.customHeight = false
      },
      { onlyExisting: true },
    )
  })
}

/** What all rows have is never filtered. */
function isFilteredLine(sheet: Worksheet, { index }: SheetRow): boolean {
  return index >= 0 && isRowFiltered(sheet, index)
}

/** Only its filter shows a row that it hides. */
export function setRowsHidden(sheet: Worksheet, isHidden: boolean, first: number, last = first): void {
  setLinesHidden(sheet, isHidden, { areRows: true, first, last: Math.min(last, lastSheetRow) })
}

export function setColumnsHidden(sheet: Worksheet, isHidden: boolean, first: number, last = first): void {
  setLinesHidden(sheet, isHidden, { areRows: false, first, last: Math.min(last, lastSheetColumn) })
}

function setLinesHidden(sheet: Worksheet, isHidden: boolean, span: { areRows: boolean; first: number; last: number }) {
  const changeLines = span.areRows ? changeRows : changeColumns
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeLines(sheet, span.first, span.last, (line: SheetRow | SheetColumn) => {
      if (isHidden || !(line instanceof SheetRow) || !isFilteredLine(sheet, line)) line.hidden = isHidden
    })
    if (!isHidden) clearCollapsedMarks(sheet, span)
  })
}
