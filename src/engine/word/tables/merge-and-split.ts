import { moveCursorToEnd } from '../blocks/container-cursor'
import { CellMerge } from '../text/props/cell-props'
import { HRule, millimetres, CTableRowHeight } from '../text/props/shading-border-measure'
import { getRowDescriptions, setRowDescriptions } from './grid-edges'
import { rowFields } from './row-cell-changes'
import { enterCell, targetCells } from './selected-cells'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { addCell, addTableRow, createCellLike, createRowLike, moveText, removeCell } from './table-content'
import { markTextLikeRows } from './table-revisions'
import { mergedCells, startOf, updateStructure } from './table-structure'

interface Rectangle {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

/** Returns the area that the cells cover together, or undefined if it isn't a rectangle. */
function rectangleOf(table: Table, cells: readonly CDocTableCell[]): Rectangle | undefined {
  const left = Math.min(...cells.map(({ column }) => column))
  const right = Math.max(...cells.map(({ column, span }) => column + span))
  const top = Math.min(...cells.map(({ row }) => row!.index))
  const bottom = Math.max(...cells.map(({ lastRow }) => lastRow))
  const chosen = new Set(cells)
  for (let row = top; row <= bottom; row++) {
    const within = table.rows[row]!.cells.filter(cell => cell.column < right && cell.column + cell.span > left)
    const covered = within.reduce((sum, { span }) => sum + span, 0)
    if (covered !== right - left || !within.every(cell => chosen.has(startOf(cell)))) return undefined
  }
  return { left, right, top, bottom }
}

export function canMergeCells(table: Table): boolean {
  const cells = targetCells(table)
  return cells.length > 1 && rectangleOf(table, cells) !== undefined
}

/**
 * Merges the selected cells into one that holds all of their texts, with the cursor at their end. Returns false if only
 * one cell is selected, or if the cells don't form a rectangle.
 */
export function mergeSelectedCells(table: Table): boolean {
  updateStructure(table)
  const cells = targetCells(table)
  const area = cells.length > 1 ? rectangleOf(table, cells) : undefined
  const first = cells[0]
  if (!area || !first) return false
  const { left, right, top, bottom } = area
  // The selection is cleared first, because otherwise every change would check which of the selected cells still exist.
  enterCell(table, first)
  // If all rows have the same change, it applies to the merged cell as well.
  const changes = new Set(table.rows.slice(top, bottom + 1).map(({ reviewInfo }) => reviewInfo?.Type))
  if (changes.size > 1) cells.forEach(markTextLikeRows)
  for (const cell of cells.slice(1)) moveText(cell, first)
  const rows = table.rows
    .slice(top, bottom + 1)
    .map(row => row.cells.filter(cell => left <= cell.column && cell.column < right))
  for (const [leftCell, ...others] of rows) {
    if (!leftCell) continue
    const widths = [leftCell, ...others].map(cell => cell.getWidth())
    for (const cell of others) removeCell(cell)
    leftCell.setGridSpan(right - left)
    leftCell.setVMerge(leftCell === first ? CellMerge.Restart : CellMerge.Continue)
    if (others.length > 0 && widths.every(width => width?.Type === widths[0]?.Type) && widths[0]) {
      const width = widths[0].copy()
      width.W = widths.reduce((sum, next) => sum + (next?.W ?? 0), 0)
      leftCell.setWidth(width)
    }
  }
  // Removes columns in which no cell ends any more.
  setRowDescriptions(table, getRowDescriptions(table))
  updateStructure(table)
  moveCursorToEnd(first.content)
  return true
}

export function canSplitCells(table: Table): boolean {
  return targetCells(table).length === 1
}

/**
 * Splits the selected cell into equal cells, of which the first keeps the text. If there are too few rows, new ones are
 * added below, and the other cells of the row are merged across them. Returns false unless exactly one cell is
 * selected.
 */
export function splitSelectedCells(table: Table, columns: number, rows: number): boolean {
  updateStructure(table)
  const [cell, ...others] = targetCells(table)
  if (!cell || others.length > 0 || !(columns >= 1) || !(rows >= 1)) return false
  const parts = splitColumns(table, cell, Math.floor(columns))
  if (rows > 1) splitRows(table, parts, Math.floor(rows))
  updateStructure(table)
  enterCell(table, cell)
  return true
}

/** Splits cells into `count` rows. The cells must be side by side and cover the same rows. */
function splitRows(table: Table, cells: readonly CDocTableCell[], count: number): void {
  updateStructure(table)
  const { row, lastRow } = cells[0]!
  const covered = lastRow - row!.index + 1
  const missing = Math.max(count - covered, 0)
  if (missing > 0) addContinuingRows(table, lastRow, missing)
  updateStructure(table)
  for (const cell of cells) {
    const merged = mergedCells(cell)
    for (let i = 1; i < count; i++) {
      merged[Math.floor((i * merged.length) / count)]?.setVMerge(CellMerge.Restart)
    }
  }
}

/** Adds rows below a row and merges all of its cells down into them. The rows share the height that the row had. */
function addContinuingRows(table: Table, index: number, count: number): void {
  const model = table.rows[index]!
  const { Height: height } = model.pr
  const value = height?.Value ?? 0
  if (value > 0) {
    rowFields.Height.set(
      model,
      new CTableRowHeight({ HRule: height?.HRule ?? HRule.AtLeast, Value: value / (count + 1) }),
    )
  }
  for (let i = 1; i <= count; i++) {
    const row = createRowLike(model)
    for (const cell of row.cells) {
      const pr = cell.pr.copy()
      pr.VMerge = CellMerge.Continue
      cell.pr = pr.share()
    }
    addTableRow(table, index + i, 0, row)
  }
}

/** Splits a cell into `count` columns and returns the cells that take its place. */
function splitColumns(table: Table, cell: CDocTableCell, count: number): readonly CDocTableCell[] {
  if (count === 1) return [cell]
  const descriptions = getRowDescriptions(table).map(pieces => [...pieces])
  for (const mergedCell of mergedCells(cell)) {
    const row = mergedCell.row!
    const pieces = descriptions[row.index]!
    const pieceIndex = mergedCell.index + (pieces[0]?.isSpace ? 1 : 0)
    const width = pieces[pieceIndex]!.width / count
    // A stated width keeps the parts equal, whatever text they hold.
    mergedCell.setWidth(millimetres(width))
    for (let i = 1; i < count; i++) addCell(row, mergedCell.index + i, createCellLike(mergedCell, row))
    pieces.splice(pieceIndex, 1, ...Array.from({ length: count }, () => ({ width, isSpace: false })))
  }
  setRowDescriptions(table, descriptions)
  return cell.row!.cells.slice(cell.index, cell.index + count)
}
