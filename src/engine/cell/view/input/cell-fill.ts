/** Continues selected cells into the cells beside them, as series or as copies. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { getPromotedRange, getPromoteTarget, promote } from '../../model/fill/promote'
import { currentRegion } from '../../model/filters/current-region'
import { findTotalRow } from '../../model/filters/column-totals'
import { readList } from '../../model/filters/list-rows'
import { isRowFiltered } from '../../model/lines/filtered-rows'
import { Range } from '../../model/range/range'
import { usedExtent } from '../../model/sheet-extent'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { checkCellRights } from '../book/cell-changes'
import { extendTableTo } from '../filters/table-growth'
import { setSelection } from '../selection/change-selection'
import { widenForNumbers } from '../sheet/fitted-width'
import { withMerges } from '../sheet/merge-expansion'

interface Fill {
  readonly isVertical: boolean
  /**
   * Distance, in rows or columns, from the first one of the source to the last one that is filled. Negative towards the
   * start of the sheet. A count that is smaller than the source is the number of rows or columns that remain, and the
   * others are emptied.
   */
  readonly count: number
  readonly isCopy?: boolean
}

/** Fills the cells beside `source`, or empties its last cells. Afterwards, selects the range that is filled. */
export function fillFrom(view: BookView, source: Range, { isVertical, count, isCopy = false }: Fill): void {
  const { editor, activeSheetView: sheetView } = view
  const target = count === 0 ? undefined : getPromoteTarget(source, isVertical, count)
  if (!target) return
  if (!editor.permits('edit')) return editor.refuse()
  checkCellRights(sheetView, [target.target], undefined, isAllowed => {
    if (!isAllowed) return
    view.coEditing.lock([{ sheetId: source.sheet.id, range: target.target }], isGranted => {
      if (!isGranted) return
      source.sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
        if (!promote(source, isVertical, count, { isCopy })) return
        widenForNumbers(sheetView, target.target)
        extendTableTo(sheetView, target.target)
      })
      setSelection(sheetView, getPromotedRange(source.rectangle, isVertical, count), { scrolls: false })
    })
  })
}

/**
 * Continues the selected cells down to the end of the data beside them, but not over a total of their column, nor over
 * contents after a gap. Cells directly below are replaced. Called for a double click on the fill handle.
 */
export function fillDownByDoubleClick(view: BookView): void {
  const { model } = view.activeSheetView
  const source = model.selection.activeRange
  const below = source.r2 + 1
  if (source.r2 >= lastSheetRow || below >= model.cellRowCount) return
  const end = endOfTableRows(model, source) ?? endOfListBeside(model, source)
  if (end <= below) return
  const cells = new CellRectangle(source.c1, below, source.c2, end - 1)
  const next = Math.min(findTotalRow(model, cells, 0) ?? end, findRowAfterGap(model, cells) ?? end)
  if (next > below) fillFrom(view, new Range(model, source), { isVertical: true, count: next - 1 - source.r1 })
}

/**
 * Returns the first row with contents below a blank cell of the same column, or undefined. Filtered rows aren't filled,
 * so they don't count.
 */
function findRowAfterGap(sheet: Worksheet, cells: CellRectangle): number | undefined {
  const columnsWithGap = new Set<number>()
  return sheet.visitPositions(cells, (_cell, row, column) => {
    if (isRowFiltered(sheet, row)) return undefined
    // A merged area has its contents in the first cell.
    const { r1, c1 } = sheet.getMergedArea(row, column) ?? { r1: row, c1: column }
    const isBlank = sheet.visitCell(r1, c1, cell => cell?.isEmpty() ?? true)
    if (isBlank) columnsWithGap.add(column)
    return !isBlank && columnsWithGap.has(column) ? row : undefined
  })
}

/**
 * Returns the row after the last one of the table that continues below the range, or after the block of filled cells if
 * that ends earlier. Undefined if the cells below are not in a table.
 */
function endOfTableRows(sheet: Worksheet, source: CellRectangle): number | undefined {
  const { c1, c2, r2 } = source
  const below = new CellRectangle(c1, r2 + 1, c2, r2 + 1)
  const table = sheet.tables.find(({ ref }) => ref?.contains(below))
  if (!table?.ref) return undefined
  const last = table.ref.r2 - (table.hasTotalsRow ? 1 : 0)
  return Math.min(last, currentRegion(sheet, source).r2) + 1
}

/**
 * Returns the row after the list on the left of the range. Totals below the list don't belong to it. If the next row is
 * empty there, the list on the right counts instead.
 */
function endOfListBeside(sheet: Worksheet, source: CellRectangle): number {
  const { c1, c2, r2 } = source
  const region = currentRegion(sheet, source, true)
  const isFilled = (row: number, first: number, last: number): boolean =>
    first <= last && sheet.hasContents(new CellRectangle(first, row, last, row))
  const left = [Math.max(0, Math.min(region.c1, c1 - 1)), c1 - 1] as const
  const [first, last] = isFilled(r2 + 1, ...left) ? left : [c2 + 1, Math.max(region.c2, c2 + 1)]
  let row = r2 + 1
  while (row <= lastSheetRow && isFilled(row, first, last)) row++
  return readList(sheet, new CellRectangle(first, region.r1, last, row - 1), source).range.r2 + 1
}

/**
 * Returns how the empty cells at the end of the selection can be filled from the others. Undefined if there are none,
 * if all cells are empty, or if several ranges are selected. Whole rows and columns end at the last used cell of the
 * sheet.
 */
export function fillOfSelection(sheet: Worksheet): (Fill & { readonly source: Range }) | undefined {
  const { activeRange, ranges } = sheet.selection
  const { c1, r1, width, height } = activeRange
  const end = usedExtent(sheet)
  const r2 = height > lastSheetRow ? end.row : activeRange.r2
  const c2 = width > lastSheetColumn ? end.column : activeRange.c2
  let [lastRow, lastColumn] = [-1, -1]
  sheet.visitExistingCells(activeRange, cell => {
    if (cell.isEmpty() || isRowFiltered(sheet, cell.row)) return
    lastRow = Math.max(lastRow, cell.row)
    lastColumn = Math.max(lastColumn, cell.column)
  })
  if (lastRow < 0 || ranges.length > 1) return undefined
  // The value of a merged area is in its first cell, but the whole area is copied.
  lastRow = withMerges(sheet, new CellRectangle(c1, r1, c2, lastRow)).r2
  lastColumn = withMerges(sheet, new CellRectangle(c1, r1, lastColumn, r2)).c2
  const source = (column: number, row: number): Range => new Range(sheet, new CellRectangle(c1, r1, column, row))
  if (lastRow < r2) return { source: source(c2, lastRow), isVertical: true, count: r2 - r1 }
  if (lastColumn < c2) return { source: source(lastColumn, r2), isVertical: false, count: c2 - c1 }
  return undefined
}
