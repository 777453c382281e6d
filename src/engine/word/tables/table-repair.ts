import { objectRegistry } from '../../common/base/object-registry'
import { CellMerge } from '../text/props/cell-props'
import { BorderValue, CTableMeasure } from '../text/props/shading-border-measure'
import { getBorder, Side } from './cell-edges'
import { getRowDescriptions, setRowDescriptions, type RowPiece } from './grid-edges'
import { cellAt } from './selected-cells'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { storedGrid } from './table-changes'
import { addTableRow, moveText, removeCell, removeTableRow } from './table-content'
import { getCellProps } from './table-formatting'
import { cellFrom, columnCountOf, columnsBefore, mergedCells, updateStructure } from './table-structure'

/** Smallest valid column width, in mm. */
const leastColumn = 0.001
/** Width that an invalid column gets, in mm. */
const usualColumn = 20

/**
 * Repairs errors from files and scripts: merged cells without a beginning, rows of different lengths, invalid column
 * widths, and a table without rows. Also joins cells that are stored as horizontally merged.
 */
export function repairVMerge(table: Table): void {
  objectRegistry.whileNotReading(() => {
    updateStructure(table)
    for (const row of table.rows) {
      for (const cell of row.cells) {
        if (cell.pr.VMerge !== CellMerge.Continue) continue
        const { column, span } = cell
        if (cellFrom(table.rows[row.index - 1], column)?.span !== span) cell.setVMerge(CellMerge.Restart)
      }
    }
    if (table.rows.length === 0) addTableRow(table, 0, 1)
    repairGrid(table)
    for (const row of table.rows) {
      let column = columnsBefore(row)
      for (let i = 0; i < row.cells.length; i++) {
        const cell = row.cells[i]!
        absorbMerged(cell, table.grid.length - column)
        column += cell.getGridSpan()
      }
    }
  })
}

/** Joins a cell with the following ones that only continue it. `room` is the largest number of columns it can cover. */
function absorbMerged(cell: CDocTableCell, room: number): void {
  const { row } = cell
  const ownWidth = cell.getWidth()
  let [span, width] = [cell.getGridSpan(), ownWidth?.W ?? 0]
  for (;;) {
    const next = row?.cells[cell.index + 1]
    if (!next || getCellProps(next).HMerge !== CellMerge.Continue) break
    span += next.getGridSpan()
    if (next.getWidth()?.Type === ownWidth?.Type) width += next.getWidth()?.W ?? 0
    moveText(next, cell)
    removeCell(next)
  }
  if (span === cell.getGridSpan()) return
  cell.setGridSpan(Math.min(span, Math.max(1, room)))
  if (ownWidth) cell.setWidth(new CTableMeasure({ Type: ownWidth.Type, W: width }))
}

/** Makes every row cover all columns, and gives every column a width. */
export function repairGrid(table: Table): void {
  objectRegistry.whileNotReading(() => {
    for (const { cells } of table.rows) for (const cell of cells) if (cell.getGridSpan() < 1) cell.setGridSpan(1)
    const totals = table.rows.map(columnCountOf)
    const count = Math.max(0, ...totals)
    table.rows.forEach((row, i) => {
      const missing = count - totals[i]!
      const { count: after, width } = row.getAfter()
      if (missing > 0) row.setAfter(after + missing, width)
    })
    const { grid } = table
    if (grid.length === count && grid.every(width => width >= leastColumn)) return
    const isShort = grid.length < count
    const widths = Array.from({ length: count }, (_, i) =>
      isShort || !(grid[i]! >= leastColumn) ? usualColumn : grid[i]!,
    )
    storedGrid.set(table, widths)
  })
}

/**
 * Returns the cells that a merged cell consists of, if it is at the start or end of its row and has no line above,
 * below or on that side. It can then become empty space. Otherwise returns no cells.
 */
export function findBorderlessEdgeCells(table: Table, place: CellPlace): readonly CDocTableCell[] {
  updateStructure(table)
  const cell = cellAt(table, place)
  if (!cell) return []
  const last = cellFrom(table.rows[cell.lastRow], cell.column) ?? cell
  const isBare = (of: CDocTableCell, side: Side): boolean => getBorder(of, side).Value !== BorderValue.Single
  if (!isBare(cell, Side.Top) || !isBare(last, Side.Bottom)) return []
  const isAtEdge = (cell.index === 0 && isBare(cell, Side.Left)) || (cell.isLastCellOfRow() && isBare(cell, Side.Right))
  return isAtEdge ? mergedCells(cell) : []
}

/**
 * Removes the given cells that are first or last in their row. Empty space takes the place of those at the start. A row
 * without other cells is removed, unless it is the only one.
 */
export function trimEdgeCells(table: Table, trimmed: readonly CDocTableCell[]): void {
  if (trimmed.length === 0) return
  const descriptions = getRowDescriptions(table)
  const rows: RowPiece[][] = []
  for (const [index, row] of [...table.rows].entries()) {
    const pieces = descriptions[index]!
    const before = pieces[0]?.isSpace ? 1 : 0
    const keptCells = row.cells.filter(cell => !trimmed.includes(cell) || !(cell.index === 0 || cell.isLastCellOfRow()))
    if (keptCells.length === 0) {
      // A table keeps at least one row.
      if (table.rows.length > 1) {
        removeTableRow(table, row.index)
        continue
      }
      keptCells.push(...row.cells.slice(0, 1))
    }
    const first = keptCells[0]!.index
    const space = pieces.slice(0, before + first).reduce((sum, { width }) => sum + width, 0)
    rows.push([
      ...(space > 0 ? [{ width: space, isSpace: true }] : []),
      ...keptCells.map(cell => pieces[before + cell.index]!),
    ])
    for (const cell of [...row.cells]) if (!keptCells.includes(cell)) removeCell(cell)
  }
  setRowDescriptions(table, rows)
}
