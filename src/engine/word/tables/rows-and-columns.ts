import { applyingToAll } from '../blocks/container-selection'
import type { TableSide } from '../blocks/container-table-commands'
import { removeSelected } from '../blocks/enter-and-delete'
import { isTextEmpty } from '../blocks/text-queries'
import { CellMerge } from '../text/props/cell-props'
import { MeasureType, millimetres } from '../text/props/shading-border-measure'
import { trackChanges } from '../text/props/track-changes-state'
import { getRowDescriptions, setRowDescriptions, type RowPiece } from './grid-edges'
import { enterCell, placeOf, resetCells, settleCursor, targetCells } from './selected-cells'
import { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { tableFields, tableRows } from './table-changes'
import { addCell, addTableRow, createCellLike, createRowLike, removeCell, removeTableRows } from './table-content'
import { isOwnAddition, markRowRemoved } from './table-revisions'
import type { CDocTableRow } from './table-row'
import { columnsOf, mergedCells, ownCells, startOf, updateStructure } from './table-structure'

/**
 * Adds rows above or below the selected ones, and moves the cursor into them. They get the formatting of the nearest
 * selected row.
 */
export function addRows(table: Table, side: TableSide, count: number): void {
  const cells = targetCells(table)
  const [first, last] = [cells[0]?.row, cells.at(-1)]
  if (!first || !last || !(count > 0)) return
  const bottom = Math.max(...cells.map(({ lastRow }) => lastRow))
  const index = side === 'before' ? first.index : bottom + 1
  addRowsLike(side === 'before' ? first : table.rows[bottom]!, index, count)
  updateStructure(table)
  // Typed text would otherwise replace the selected text beside the new row.
  enterCell(table, table.rows[index]!.cells.find(cell => !cell.start) ?? table.currentCell)
}

/**
 * Adds rows with the formatting of `model` to its table, at `index`, which must be directly above or below `model`.
 * Merged cells that span this place also span the new rows.
 */
export function addRowsLike(model: CDocTableRow, index: number, count: number): void {
  const { table } = model
  if (!table) return
  const isMerged = model.cells.map(
    cell => (startOf(cell).row?.index ?? index) < index && startOf(cell).lastRow >= index,
  )
  for (let i = 0; i < count; i++) {
    const row = createRowLike(model)
    row.cells.forEach((cell, c) => setMergeOfNew(cell, isMerged[c]!))
    addTableRow(table, index + i, 0, row)
  }
}

/**
 * Sets whether a new cell continues the one above. This isn't recorded in the history, so the cell must not be in a
 * table yet.
 */
function setMergeOfNew(cell: CDocTableCell, isContinued: boolean): void {
  const pr = cell.pr.copy()
  pr.VMerge = isContinued ? CellMerge.Continue : undefined
  cell.pr = pr.share()
}

/**
 * Adds columns beside the selected ones, each as wide as its neighbour. Cells that span the place get wider. The cursor
 * moves into the new columns, and stays in its row if there is a new cell in it.
 */
export function addColumns(table: Table, side: TableSide, count: number): void {
  const cells = targetCells(table)
  if (cells.length === 0 || !(count > 0)) return
  // The selection is cleared first, because otherwise every change would check which of the selected cells still exist.
  resetCells(table)
  const [left, right] = columnsOf(cells)
  const edge = side === 'before' ? left : right
  const neighbour =
    side === 'before' ? cells.find(cell => cell.column === left) : cells.find(cell => cell.column + cell.span === right)
  const descriptions = getRowDescriptions(table)
  const widthOf = (cell: CDocTableCell): number => {
    const pieces = descriptions[cell.row!.index]!
    return pieces[cell.index + (pieces[0]?.isSpace ? 1 : 0)]!.width
  }
  const width = neighbour ? widthOf(neighbour) : 0
  const added: CDocTableCell[] = []
  const rows = table.rows.map((row, r) => {
    const pieces = [...descriptions[r]!]
    const before = pieces[0]?.isSpace ? 1 : 0
    const over = row.cells.find(cell => cell.column < edge && edge < cell.column + cell.span)
    const firstColumn = row.cells[0]?.column ?? 0
    if (over || edge < firstColumn) {
      const index = over ? before + over.index : 0
      const piece = pieces[index]!
      pieces[index] = { ...piece, width: piece.width + count * width }
      return pieces
    }
    const index = row.cells.filter(cell => cell.column + cell.span <= edge).length
    const model = row.cells[side === 'before' ? index : index - 1] ?? row.cells[index] ?? row.cells.at(-1)
    // Shorter rows get no cells beyond their end.
    const isBeyond = index === row.cells.length && model && model.column + model.span < edge
    if (!model || isBeyond) return pieces
    for (let i = 0; i < count; i++) {
      const cell = createCellLike(model, row)
      setMergeOfNew(cell, false)
      addCell(row, index + i, cell)
      added.push(cell)
      pieces.splice(before + index + i, 0, { width, isSpace: false })
    }
    return pieces
  })
  applyWidths(table, rows, { fits: true, isStated: true })
  enterCell(table, added.find(({ row }) => row === cells[0]!.row) ?? added[0])
}

/**
 * Applies column widths to the grid of the table and to the stated widths of its cells. With `isStated`, all cells get
 * a stated width, otherwise only those that have one. With `fits`, all widths are reduced until the table fits into its
 * room.
 */
export function applyWidths(
  table: Table,
  rows: readonly (readonly RowPiece[])[],
  { fits = false, isStated = false } = {},
): void {
  const totals = rows.map(pieces => pieces.reduce((sum, { width }) => sum + width, 0))
  const total = Math.max(...totals, 0)
  const room = table.layout.room?.width ?? Infinity
  const scale = fits && total > room && total > 0 ? room / total : 1
  const scaled = rows.map(pieces => pieces.map(piece => ({ ...piece, width: piece.width * scale })))
  setRowDescriptions(table, scaled)
  table.rows.forEach((row, r) => {
    const pieces = scaled[r]!
    const before = pieces[0]?.isSpace ? 1 : 0
    if (before > 0 && row.getBefore().width) row.setBefore(row.getBefore().count, millimetres(pieces[0]!.width))
    row.cells.forEach((cell, c) => {
      const stated = cell.getWidth()
      if (isStated || stated?.Type === MeasureType.Mm || stated?.Type === MeasureType.Pct)
        cell.setWidth(millimetres(pieces[before + c]!.width))
    })
  })
  if (table.pr.TableW?.Type === MeasureType.Mm) tableFields.TableW.set(table, millimetres(total * scale))
}

function selectedRows(table: Table): ReadonlySet<CDocTableRow> {
  return new Set(
    targetCells(table)
      .flatMap(mergedCells)
      .flatMap(({ row }) => row ?? []),
  )
}

/** Returns the cells that are completely in the selected rows or columns, and would be removed with them. */
export function cellsInSelected(table: Table, part: 'rows' | 'columns'): readonly CDocTableCell[] {
  updateStructure(table)
  if (part === 'rows') {
    const rows = selectedRows(table)
    return ownCells(table).filter(cell => mergedCells(cell).every(({ row }) => row && rows.has(row)))
  }
  const [left, right] = columnsOf(targetCells(table))
  return ownCells(table).filter(({ column, span }) => left <= column && column + span <= right)
}

/**
 * Removes the selected rows. If a merged cell loses its first row, it begins in the next one and keeps its text.
 * Returns false if no row would be left; the caller then has to remove the table.
 */
export function removeRows(table: Table): boolean {
  updateStructure(table)
  const [first] = targetCells(table)
  return removeGivenRows(table, [...selectedRows(table)], first && placeOf(first))
}

/**
 * Removes rows, which needn't be selected. While changes are tracked, only rows that the user has added are really
 * removed, and the others are marked as removed. If the cursor was in a removed row, it moves to the cell that is then
 * at `place`. Returns false if no row would be left.
 */
export function removeGivenRows(table: Table, rows: readonly CDocTableRow[], place = { row: 0, cell: 0 }): boolean {
  const goes = trackChanges.isOn && !table.presentation ? rows.filter(isOwnAddition) : rows
  if (goes.length === table.rows.length) return false
  for (const row of rows) if (!goes.includes(row)) markRowRemoved(row)
  const { currentCell: cursorCell } = table
  removeTableRows(table, goes)
  settleCursor(table, cursorCell, place)
  return true
}

/**
 * Removes the selected columns. Cells that reach beyond them get narrower. Returns false if no cell would be left.
 * Tracked changes can't describe a removed column: while they are on, a column with text stays, and its text is marked
 * as removed.
 */
export function removeColumns(table: Table): boolean {
  const cells = targetCells(table)
  if (cells.length === 0) return false
  const [left, right] = columnsOf(cells)
  const isInside = ({ column, span }: CDocTableCell): boolean => left <= column && column + span <= right
  if (table.rows.every(row => row.cells.every(isInside))) return false
  resetCells(table)
  const { currentCell: cursorCell } = table
  const place = placeOf(cells[0]!)
  if (trackChanges.isOn && !table.presentation) {
    const texts = ownCells(table).filter(isInside)
    for (const { content } of texts) applyingToAll(content, text => removeSelected(text, 'forwards'))
    if (!texts.every(({ content }) => isTextEmpty(content))) {
      settleCursor(table, cursorCell, place)
      return true
    }
  }
  const { edges } = table.layout
  const widthOf = (from: number, to: number): number => Math.max((edges[to] ?? 0) - (edges[from] ?? 0), 0)
  const lost = (from: number, to: number): number =>
    widthOf(Math.max(from, left), Math.max(Math.min(to, right), Math.max(from, left)))
  const descriptions = getRowDescriptions(table)
  const keptPieces: RowPiece[][] = []
  const gone: CDocTableRow[] = []
  for (const row of table.rows) {
    const pieces = descriptions[row.index]!
    const before = pieces[0]?.isSpace ? 1 : 0
    if (row.cells.every(isInside)) {
      gone.push(row)
      continue
    }
    const next: RowPiece[] = []
    const firstColumn = row.cells[0]!.column
    if (before > 0) {
      const width = pieces[0]!.width - lost(0, firstColumn)
      if (width > 0.01) next.push({ width, isSpace: true })
    }
    for (const cell of [...row.cells]) {
      const piece = pieces[before + cell.index]!
      if (!isInside(cell)) next.push({ ...piece, width: piece.width - lost(cell.column, cell.column + cell.span) })
    }
    keptPieces.push(next)
  }
  const removed = table.rows.flatMap(row => (gone.includes(row) ? [] : row.cells.filter(isInside)))
  for (const cell of removed) removeCell(cell)
  removeTableRows(table, gone)
  applyWidths(table, keptPieces)
  settleCursor(table, cursorCell, place)
  return true
}

/**
 * Removes the rows from index `row` on, and returns them as a new table with the same formatting, which is in no
 * container yet. Returns undefined if `row` is the first one.
 */
export function splitTable(table: Table, row: number): Table | undefined {
  if (!(row > 0 && row < table.rows.length)) return undefined
  const { grid, presentation, isInline, parent, currentCell: cursorCell } = table
  const next = new Table(parent, { inline: isInline, grid, presentation })
  const { styleId, look, pr, distances, positionH, positionV } = table
  Object.assign(next, { styleId, look, pr, distances, positionH, positionV })
  updateStructure(table)
  for (const cell of table.rows[row]!.cells) if (cell.start) cell.setVMerge(CellMerge.Restart)
  const rows = tableRows.remove(table, row, table.rows.length - row)
  tableRows.insert(next, 0, rows)
  next.currentCell = next.rows[0]?.cells[0]
  settleCursor(table, cursorCell, { row: row - 1, cell: 0 })
  return next
}
