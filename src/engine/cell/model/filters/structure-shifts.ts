/**
 * Keeps tables and the filter of a sheet together with their cells when these move. Resulting changes of cells and rows
 * are recorded for undo and redo. They are made after the edit itself was recorded.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle, type CellOffset, lastSheetColumn } from '../cell-rectangle'
import { cellSeams } from '../cells/cell-seams'
import { shiftList } from '../structure/cell-shift'
import { transferOffset } from '../structure/copied-cells'
import { insertCells } from '../structure/insert-delete'
import { isTorn } from '../structure/structure-checks'
import { registerStructureFollower, restoreOnUndo, type BlockTransfer } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import {
  applySheetFilter,
  applyTable,
  tellOfRemovedTable,
  withMovedFilter,
  withMovedRanges,
  withoutColumns,
  withRange,
} from '../tables/table-changes'
import { nextInsertedColumnName, writeHeader } from '../tables/table-column-names'
import { TableColumn, type TablePart } from '../tables/table-part'
import type { AutoFilterModel } from './auto-filter'
import { hideMovedRows, reapplyFilter, showFilteredRows } from './filter-rows'
import { keepRowReferences } from './moved-row-references'
import { RowSet } from './row-set'
import { bakeTableFormats, copyTablesWithRange } from './table-copies'

const steps = new WeakMap<Worksheet, (() => void)[]>()

function doLater(sheet: Worksheet, step: () => void): void {
  if (sheet.workbook.isReplaying) return
  const waiting = steps.get(sheet)
  if (waiting) waiting.push(step)
  else steps.set(sheet, [step])
}

function doSteps(sheet: Worksheet): void {
  const waiting = steps.get(sheet)
  steps.delete(sheet)
  for (const step of waiting ?? []) step()
}

function tellLater(sheet: Worksheet, table: Readonly<TablePart>): void {
  doLater(sheet, () => tellOfRemovedTable(sheet, table, { areCellsRemoved: true }))
}

// Insertions and deletions

interface Shift {
  readonly sheet: Worksheet
  readonly block: CellRectangle
  readonly offset: CellOffset
}

/**
 * Returns the filter after cells were inserted or deleted. Returns undefined if its header was deleted, which removes
 * the filter.
 */
function shiftFilter(
  { sheet, block, offset }: Shift,
  filter: Readonly<AutoFilterModel>,
): Readonly<AutoFilterModel> | undefined {
  const { ref, filterColumns = [], sortState } = filter
  const shifted = ref && shiftList(ref, block, offset)
  const isHeaderRemoved = ref !== undefined && losesFirstRow(ref, block, offset)
  if (!ref || (shifted === ref && !isHeaderRemoved)) return filter
  const areWholeRows = block.width > lastSheetColumn
  if (!shifted || isHeaderRemoved) {
    // The filter is removed with its cells, but its rows still exist and have to be shown.
    const rows = areWholeRows ? shifted : ref
    if (rows) showRows(sheet, filter, rows)
    return undefined
  }
  const changed = filter.copy()
  changed.ref = shifted
  changed.sortState = sortState?.shift(block, offset)
  const line = new CellRectangle(block.c1, ref.r1, block.c2, ref.r1)
  const stays = filterColumns.map(({ colId = 0 }) =>
    new CellRectangle(ref.c1 + colId, ref.r1).shift(line, { rows: 0, columns: offset.columns }),
  )
  changed.filterColumns = filterColumns.flatMap((column, i) => {
    const headerCell = stays[i]
    return headerCell ? Object.assign(column.copy(), { colId: headerCell.c1 - shifted.c1 }) : []
  })
  if (offset.rows !== 0 && !areWholeRows && filter.isApplied()) {
    const moved = RowSet.collect(ref.r1 + 1, Math.min(ref.r2, sheet.rows.lastRow), row => sheet.isRowHidden(row))?.map(
      row => new CellRectangle(ref.c1, row).shift(block, offset)?.r1,
    )
    doLater(sheet, () => hideMovedRows(sheet, changed, ref, moved))
  }
  // Rows that were hidden by a deleted column are shown again.
  const hasLostFilter = filterColumns.some((column, i) => !stays[i] && !column.isFree)
  if (hasLostFilter) doLater(sheet, () => reapplyFilter(sheet, changed))
  return changed
}

/** Whether the row with the headers of a list is deleted. */
function losesFirstRow(list: CellRectangle, block: CellRectangle, offset: CellOffset): boolean {
  return offset.rows < 0 && block.r1 <= list.r1 && list.r1 <= block.r2 && list.isShiftedBy(block, offset)
}

/** Shows the given rows again after their filter was removed. */
function showRows(sheet: Worksheet, filter: Readonly<AutoFilterModel>, rows: CellRectangle): void {
  if (filter.isApplied()) doLater(sheet, () => showFilteredRows(sheet, rows))
}

function shiftTable(shift: Shift, table: Readonly<TablePart>): Readonly<TablePart> | undefined {
  const { sheet, block, offset } = shift
  const { ref } = table
  if (!ref) return table
  const isVertical = offset.rows !== 0
  const firstDataRow = ref.r1 + Number(table.hasHeaderRow)
  const isBelowHeader = offset.rows > 0 && block.r1 === firstDataRow && ref.r2 < firstDataRow
  const shifted = isBelowHeader
    ? new CellRectangle(ref.c1, ref.r1, ref.c2, ref.r2 + offset.rows)
    : shiftList(ref, block, offset)
  const isHeaderRemoved = table.hasHeaderRow && losesFirstRow(ref, block, offset)
  if (shifted === ref && !isHeaderRemoved) return table
  const isDeleted = (row: number): boolean => offset.rows < 0 && block.r1 <= row && row <= block.r2
  const filter = table.autoFilter && shiftFilter(shift, table.autoFilter)
  if (!shifted || isHeaderRemoved) return undefined

  const reduced = !isVertical && offset.columns < 0 ? withoutColumns(table, block.c1, block.c2) : table.copy()
  if (!reduced) return undefined
  const isInside = !isVertical && offset.columns > 0 && ref.c1 < block.c1
  if (isInside) reduced.columns = insertColumns(shift, table, shifted)
  if (table.hasTotalsRow && isDeleted(ref.r2)) reduced.totalsRowCount = 0
  reduced.sortState = table.sortState?.shift(block, offset)
  reduced.autoFilter = filter
  reduced.ref = shifted
  const changed = withRange(reduced, shifted)
  if ((changed.dataRange?.height ?? 1) < 1 && offset.rows < 0) {
    const row = shifted.r1 + Number(table.hasHeaderRow)
    doLater(sheet, () => insertCells(sheet, new CellRectangle(block.c1, row, block.c2, row), 'down'))
  }
  return changed
}

/** Adds new columns to a table and writes their names into the header cells, which must have the same text. */
function insertColumns(
  { sheet, block }: Shift,
  { ref, columns = [], hasHeaderRow }: Readonly<TablePart>,
  shifted: CellRectangle,
): readonly Readonly<TableColumn>[] {
  const changed = [...columns]
  for (let column = block.c1; column <= block.c2; column++) {
    const index = column - ref!.c1
    const name = nextInsertedColumnName(changed, index - 1)
    changed.splice(index, 0, new TableColumn({ name }))
    if (hasHeaderRow) doLater(sheet, () => writeHeader(sheet, shifted.r1, column, name))
  }
  return changed
}

/**
 * Changes tables and filters, and restores them on undo. `overwritten` is the target of moved cells. Its tables are
 * restored even if they haven't changed, because they would otherwise move back with the cells.
 */
function changeAll(
  sheets: readonly Worksheet[],
  change: () => void,
  overwritten?: { readonly sheet: Worksheet; readonly range: CellRectangle },
): void {
  // A failed edit can have left steps behind.
  for (const sheet of sheets) steps.delete(sheet)
  const before = sheets.map(({ tables, autoFilter, sortState }) => ({ tables, autoFilter, sortState }))
  change()
  sheets.forEach((sheet, i) => {
    const { tables, autoFilter, sortState } = before[i]!
    const isOverwritten = ({ ref }: { readonly ref?: CellRectangle | undefined } = {}): boolean =>
      ref !== undefined && sheet === overwritten?.sheet && overwritten.range.contains(ref)
    const changed = tables.filter(table => !sheet.tables.includes(table) || isOverwritten(table))
    const added = sheet.tables.filter(table => !tables.includes(table))
    const isSameFilter = autoFilter === sheet.autoFilter && !isOverwritten(autoFilter)
    const isSame = changed.length + added.length === 0 && isSameFilter
    if (isSame && sortState === sheet.sortState) return
    restoreOnUndo(sheet, () => {
      for (const table of added)
        if (!changed.some(({ name }) => name === table.name)) applyTable(sheet, table, undefined)
      for (const table of changed) {
        applyTable(sheet, table, table, () => {})
        // The columns are back at their former positions.
        sheet.workbook.tableCallbacks.deleteColumnTablePart(table.name, [])
      }
      if (autoFilter !== sheet.autoFilter) applySheetFilter(sheet, autoFilter)
      sheet.sortState = sortState
    })
  })
}

/**
 * Updates formulas after columns of a table have changed. This waits until the edit was recorded, because undo has to
 * find the formulas at their new positions. Nothing is done during undo, which restores the formulas itself.
 */
function tellFormulas(sheet: Worksheet, step: () => void): void {
  const { isReplaying, isUndoing } = sheet.workbook
  if (!isReplaying) doLater(sheet, step)
  else if (!isUndoing) step()
}

// Moving and copying cells

const headerOf = ({ ref, hasHeaderRow }: Readonly<TablePart>): CellRectangle | undefined =>
  ref && hasHeaderRow ? new CellRectangle(ref.c1, ref.r1, ref.c2, ref.r1) : undefined

/**
 * Whether cells can't be moved or copied because a table would lose its header cells or overlap another table. Cells
 * moved into a header are allowed. They rename the columns.
 */
function refusesTransfer({ sheet, source, targetSheet, target }: BlockTransfer, isCopy: boolean): boolean {
  const isInside = (block: CellRectangle, { ref }: Readonly<TablePart>): boolean => !ref || block.contains(ref)
  const moving = isCopy ? [] : sheet.tables.filter(table => isInside(source, table))
  const isHeaderMoved = (table: Readonly<TablePart>): boolean =>
    !isInside(source, table) && (headerOf(table)?.intersects(source) ?? false)
  const isMet = (table: Readonly<TablePart>): boolean =>
    !moving.includes(table) && !isInside(target, table) && (table.ref?.intersects(target) ?? false)
  return (!isCopy && sheet.tables.some(isHeaderMoved)) || (moving.length > 0 && targetSheet.tables.some(isMet))
}

function transferTables(transfer: BlockTransfer, isCopy: boolean): void {
  const { sheet, source, targetSheet, target } = transfer
  const { rows, columns } = transferOffset(transfer)
  const move = ({ c1, r1, c2, r2 }: CellRectangle): CellRectangle =>
    new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows)
  const isMoving = ({ ref }: { readonly ref: CellRectangle | undefined }): boolean =>
    !isCopy && ref !== undefined && source.contains(ref)
  const removeTable = (on: Worksheet, table: Readonly<TablePart>): void => {
    if (table.autoFilter?.ref) showRows(on, table.autoFilter, table.autoFilter.ref)
    applyTable(on, table, undefined)
  }
  const removeFilter = (on: Worksheet, isRemoved: (filter: Readonly<AutoFilterModel>) => boolean) => {
    const { autoFilter } = on
    if (!autoFilter?.ref || !isRemoved(autoFilter)) return undefined
    showRows(on, autoFilter, autoFilter.ref)
    applySheetFilter(on, undefined)
    return autoFilter
  }
  changeAll(
    sheet === targetSheet ? [sheet] : [sheet, targetSheet],
    () => {
      const tables = sheet.tables.filter(isMoving)
      const arriving = [...sheet.tables, sheet.autoFilter].flatMap(owner =>
        owner?.ref && source.contains(owner.ref) ? move(owner.ref) : [],
      )
      const filter = removeFilter(sheet, isMoving)
      for (const table of tables) removeTable(sheet, table)
      // A table or filter that starts at the target keeps its range and gets the new cells, unless they bring their own
      // table or filter.
      const isOverwritten = ({ ref }: { readonly ref: CellRectangle | undefined }): boolean => {
        if (!ref || !target.contains(ref)) return false
        return ref.c1 !== target.c1 || ref.r1 !== target.r1 || arriving.some(range => range.intersects(ref))
      }
      for (const table of targetSheet.tables.filter(isOverwritten)) {
        removeTable(targetSheet, table)
        tellLater(targetSheet, table)
      }
      const moved = tables.map(table => withMovedRanges(table, move))
      const landing = filter && withMovedFilter(filter, move)
      const isMet = ({ ref }: { readonly ref: CellRectangle | undefined }): boolean =>
        [landing, ...moved].some(owner => ref && owner?.ref?.intersects(ref))
      removeFilter(targetSheet, owner => isOverwritten(owner) || isMet(owner))
      // Tables and filters must not overlap, and a sheet has only one filter.
      const isFree =
        !targetSheet.autoFilter && !targetSheet.tables.some(({ ref }) => ref && landing?.ref?.intersects(ref))
      for (const table of moved) applyTable(targetSheet, undefined, table)
      const movedFilter = isFree ? landing : undefined
      if (movedFilter) applySheetFilter(targetSheet, movedFilter)
      for (const { autoFilter } of [...moved, { autoFilter: movedFilter }]) {
        const { ref } = autoFilter ?? {}
        if (!autoFilter?.isApplied() || !ref) continue
        const last = Math.min(ref.r2, sheet.rows.lastRow + rows)
        const hidden = RowSet.collect(ref.r1 + 1, last, row => sheet.isRowHidden(row - rows))
        doLater(sheet, () => hideMovedRows(targetSheet, autoFilter, ref, hidden))
      }
    },
    { sheet: targetSheet, range: target },
  )
}

/** Moves the filters and tables inside a block with its cells, and removes those that are overwritten. */
function moveFiltersWithRange(transfer: BlockTransfer): void {
  transferTables(transfer, false)
}

const { TableCutError } = c_oZylError.ID

/** Table with a new position or size. */
interface ShiftedTable {
  readonly before: CellRectangle
  readonly table: Readonly<TablePart>
}

/**
 * Updates tables and filters after cells were inserted or deleted in `block`. Returns the tables with a new position or
 * size.
 */
function shiftOnInsertDelete(sheet: Worksheet, block: CellRectangle, offset: CellOffset): readonly ShiftedTable[] {
  const { tables, autoFilter, sortState, workbook, autoFilters } = sheet
  if (workbook.heldBackChanges.length > 0) autoFilters.rememberShift(block, offset)
  if (tables.length === 0 && !autoFilter && !sortState) return []
  const shift = { sheet, block, offset }
  const shifted: ShiftedTable[] = []
  changeAll([sheet], () => {
    for (const table of tables) {
      const changed = shiftTable(shift, table)
      if (changed === table) continue
      applyTable(sheet, table, changed, step => tellFormulas(sheet, step))
      if (!changed) tellLater(sheet, table)
      if (changed && table.ref) shifted.push({ before: table.ref, table: changed })
    }
    const filter = autoFilter && shiftFilter(shift, autoFilter)
    if (filter !== autoFilter) applySheetFilter(sheet, filter)
    sheet.sortState = sortState?.shift(block, offset)
  })
  return shifted
}

registerStructureFollower({
  refuses(sheet, block, offset) {
    const ranges = [sheet.autoFilter, ...sheet.tables].map(owner => owner?.ref)
    return ranges.some(range => range && isTorn(range, block, offset)) ? TableCutError : undefined
  },
  shift: (sheet, block, offset) => void shiftOnInsertDelete(sheet, block, offset),
  refusesTransfer: (transfer, isCopy) => (refusesTransfer(transfer, isCopy) ? TableCutError : undefined),
  move: moveFiltersWithRange,
  copy: transfer => transferTables(transfer, true),
})

function doTransferSteps({ sheet, source, targetSheet, target }: BlockTransfer): void {
  for (const on of new Set([targetSheet, sheet])) doSteps(on)
  cellSeams.contentsChanged(sheet, source)
  cellSeams.contentsChanged(targetSheet, target)
}

registerStructureFollower({
  hasRecords: true,
  shift: doSteps,
  move(transfer) {
    doTransferSteps(transfer)
    keepRowReferences(transfer)
  },
  copy(transfer) {
    doTransferSteps(transfer)
    bakeTableFormats(transfer)
    if (!transfer.copiesAppearanceOnly) copyTablesWithRange(transfer)
  },
})
