/** Changes the selection of a sheet by pointer, keys and commands. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../../model/cell-rectangle'
import { currentRegion } from '../../model/filters/current-region'
import type { SheetSelection } from '../../model/sheet-selection'
import { columnAtX, rowAtY } from '../sheet/cell-hit-tests'
import type { HitTarget } from '../sheet/grip-hit-tests'
import { expandOverMerges, withMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { selectionNameText } from './name-box'
import { hasVisiblePart, shownColumn, shownRow } from './reachable-lines'
import { cellAway, extendByKeys } from './selection-from-keys'
import { extendToPoint, firstShownCell, maySelect, putActiveRange, selectAtPoint } from './selection-from-pointer'
import { autoScrollDirection, scrollAlong, type ScrollDelta, scrollToShowActiveCell } from './selection-scroll'

declare module '../view-events' {
  interface ViewEvents {
    /** Called when the selection marks have to be repainted. If `hasScrolled`, the grid has to be repainted too. */
    selectionMoved(hasScrolled: boolean): void
    /** Called when the selection has changed, but not while a pointer is still dragging it. */
    selectionChanged(): void
    /** Called with the reference text when cells are picked for a formula or a dialog. */
    selectionRangeChanged(text: string): void
    selectionNameChanged(text: string): void
  }
}

interface SelectionStep {
  /**
   * Whether x and y are a point on the canvas. Otherwise they are a number of columns to the right and of rows down.
   */
  readonly isPointer: boolean
  /** The cells that are picked for a formula or a dialog, if these change instead of the sheet's own selection. */
  readonly selection?: SheetSelection
}

const noScroll: ScrollDelta = { rows: 0, columns: 0 }

/** Selects other cells, or with `addRange` another range in addition. Returns false if nothing could be selected. */
export function startSelection(
  view: SheetGridView,
  x: number,
  y: number,
  { isPointer, addRange = false, selection = view.model.selection }: SelectionStep & { readonly addRange?: boolean },
): boolean {
  const before = selection.copy()
  const { row, column } = before.activeCell
  const start = new CellRectangle(column, row)
  if (addRange) selection.addRange(start)
  else selection.reset(start)
  const isSelected = isPointer ? selectAtPoint(view, x, y, selection) : stepActiveCell(view, x, y, selection)
  if (!isSelected) {
    Object.assign(selection, before)
    return false
  }
  const hasScrolled = !isPointer && scrollToShowActiveCell(view, selection)
  tellSelection(view, selection, { hasScrolled, hasSettled: !isPointer })
  return true
}

function stepActiveCell(view: SheetGridView, columns: number, rows: number, selection: SheetSelection): boolean {
  const cell = cellAway(view, selection.activeCell, columns, rows)
  if (!cell || !maySelect(view.model, cell)) return false
  putActiveRange(selection, withMerges(view.model, new CellRectangle(cell.column, cell.row)), cell)
  return true
}

/**
 * Moves the end of the active range to a point or by keys. With `fromActiveRange`, whole columns or rows stay whole,
 * wherever the pointer is. Returns where the sheet has to scroll while the pointer stays there.
 */
export function extendSelection(
  view: SheetGridView,
  x: number,
  y: number,
  {
    isPointer,
    fromActiveRange = true,
    selection = view.model.selection,
  }: SelectionStep & { readonly fromActiveRange?: boolean },
): ScrollDelta {
  const before = selection.activeRange
  const range = isPointer ? extendToPoint(view, x, y, fromActiveRange, selection) : extendByKeys(view, x, y, selection)
  if (!range.isEqual(before)) {
    const moved = {
      row: range.r1 === before.r1 ? range.r2 : range.r1,
      column: range.c1 === before.c1 ? range.c2 : range.c1,
    }
    if (!maySelect(view.model, moved)) return noScroll
    putActiveRange(selection, range, selection.activeCell)
    const hasScrolled = !isPointer && scrollAlong(view, selection, moved)
    tellSelection(view, selection, { hasScrolled, hasSettled: !isPointer, sizeText: true })
  }
  return isPointer ? autoScrollDirection(view, x, y, selection) : noScroll
}

/**
 * Selects the column or row whose header is at the point. At an edge next to a hidden column or row, the hidden one is
 * selected.
 */
export function selectHeaderRange(view: SheetGridView, x: number, y: number, target?: HitTarget): void {
  const { model } = view
  const column = y < view.cellsTop ? columnAtX(view, x, { noExtrapolation: true })?.column : undefined
  const row = view.toCanvasX(x) < view.cellsLeft ? rowAtY(view, y, { noExtrapolation: true })?.row : undefined
  const columns =
    column !== undefined && target === 'ColumnResize' ? hiddenBefore(column, at => model.isColumnHidden(at)) : column
  const rows = row !== undefined && target === 'RowResize' ? hiddenBefore(row, at => model.isRowHidden(at)) : row
  const range = new CellRectangle(columns ?? 0, rows ?? 0, columns ?? lastSheetColumn, rows ?? lastSheetRow)
  const { selection } = model
  if (!selection.containsRange(range)) setSelection(view, range)
  else if (view.bookView.isDrawingSelected) tellSelection(view, selection, { hasScrolled: false, hasSettled: true })
}

const hiddenBefore = (line: number, isHidden: (line: number) => boolean): number =>
  line > 0 && isHidden(line - 1) ? line - 1 : line

/**
 * Selects the given ranges and shows the active cell, unless `scrolls` is false. The last range becomes the active one.
 * Nothing changes if the user may not select the first cell.
 */
export function setSelection(
  view: SheetGridView,
  ranges: CellRectangle | readonly CellRectangle[],
  { scrolls = true } = {},
): void {
  const { model } = view
  const { selection } = model
  const [first, ...others] = [ranges].flat()
  if (!first || !maySelect(model, { row: first.r1, column: first.c1 })) return
  selection.reset(first, firstShownCell(view, first))
  for (const range of others) selection.addRange(range, firstShownCell(view, range))
  expandOverMerges(view, undefined, true)
  const hasScrolled = scrolls && scrollToShowActiveCell(view)
  tellSelection(view, selection, { hasScrolled, hasSettled: true })
}

/**
 * Makes a visible cell active if the active one has been hidden. Otherwise, the next input would change a cell that the
 * user doesn't see. The selection only changes if all of it is hidden: the next row or column is selected, or else the
 * previous one.
 */
export function leaveHiddenCells(view: SheetGridView): void {
  const { model } = view
  const { selection } = model
  const { activeRange, activeCell } = selection
  const { c1, r1, c2, r2 } = activeRange
  const active = withMerges(model, new CellRectangle(activeCell.column, activeCell.row))
  // The active cell can be visible without the range if it belongs to a merged area that is larger.
  if (hasVisiblePart(model, active) && hasVisiblePart(model, activeRange)) return
  const nextRow = (row: number): number | undefined => shownRow(model, row, 1)
  const nextColumn = (column: number): number | undefined => shownColumn(model, column, 1)
  const row = visibleLine(nextRow, activeCell.row, [r1, r2]) ?? shownRow(model, r1, -1)
  const column = visibleLine(nextColumn, activeCell.column, [c1, c2]) ?? shownColumn(model, c1, -1)
  if (row === undefined || column === undefined) return
  const [left, right] = column >= c1 && column <= c2 ? [c1, c2] : [column, column]
  const [top, bottom] = row >= r1 && row <= r2 ? [r1, r2] : [row, row]
  if (activeRange.containsCell(row, column)) selection.activeCell = { row, column }
  else selection.reset(new CellRectangle(left, top, right, bottom), { row, column })
  expandOverMerges(view, undefined, true)
  // A slicer can filter a table on another sheet.
  if (model === model.workbook.activeSheet) tellSelection(view, selection, { hasScrolled: false, hasSettled: true })
}

/**
 * Returns the first visible row or column of a selected range, if possible from the active one on. If all of them are
 * hidden, returns the next one after the range.
 */
function visibleLine(
  next: (line: number) => number | undefined,
  active: number,
  [first, last]: readonly [number, number],
): number | undefined {
  const found = next(active)
  return found !== undefined && found <= last ? found : next(first)
}

/**
 * Selects the cells around the active range, or the data of its table. If called again, it selects the next larger
 * part, up to the whole sheet.
 */
export function selectCurrentRegion(view: SheetGridView): void {
  const { model } = view
  const { selection } = model
  const { activeRange, activeCell } = selection
  if (activeRange.isEqual(wholeSheet)) return
  const isCells = activeRange.getType() === c_oZylSelectionType.RangeCells
  const region = isCells ? regionAround(view, activeRange) : wholeSheet
  const next = region.isEqual(activeRange) ? wholeSheet : region
  if (!maySelect(model, { row: next.r1, column: next.c1 })) return
  selection.reset(next, activeCell)
  tellSelection(view, selection, { hasScrolled: false, hasSettled: true })
}

function regionAround({ model }: SheetGridView, range: CellRectangle): CellRectangle {
  const table = model.tables.find(({ ref }) => ref?.contains(range))
  const whole = table?.ref
  if (!table || !whole) return currentRegion(model, range)
  const firstRow = whole.r1 + (table.headerRowCount ?? 1)
  const lastRow = whole.r2 - (table.totalsRowCount ?? 0)
  const data = new CellRectangle(whole.c1, firstRow, whole.c2, Math.max(firstRow, lastRow))
  return data.contains(range) && !data.isEqual(range) ? data : whole
}

interface SelectionNews {
  readonly hasScrolled: boolean
  readonly hasSettled: boolean
  readonly sizeText?: boolean
}

/** Has the selection marks repainted and reports the new selection to the interface. */
export function tellSelection(
  view: SheetGridView,
  selection: SheetSelection,
  { hasScrolled, hasSettled, sizeText = false }: SelectionNews,
): void {
  const { bus } = view.bookView
  bus.trigger('selectionMoved', hasScrolled)
  if (selection === view.model.selection) {
    view.commentLayer?.followActiveCell()
    bus.trigger('selectionNameChanged', selectionNameText(view, sizeText))
    if (hasSettled) bus.trigger('selectionChanged')
  } else {
    bus.trigger('selectionRangeChanged', selectionText(view, selection))
  }
}

/** Returns the selection as a reference. A merged area is written as its first cell. */
function selectionText({ model }: SheetGridView, { ranges }: SheetSelection): string {
  return ranges
    .map(range => {
      const isMerged = model.getMergedArea(range.r1, range.c1)?.isEqual(range)
      return ReferenceParser.rangeText(isMerged ? new CellRectangle(range.c1, range.r1) : range)
    })
    .join(',')
}
