import type { CBorder } from '../text/props/shading-border-measure'
import { getBorder, Side, sideNames } from './cell-edges'
import { cellBorderFields } from './row-cell-changes'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { changeCell } from './table-setters'
import { targetCells } from './selected-cells'
import { meetingBorder } from './shared-edges'
import { startOf, updateStructure } from './table-structure'

/** Lines of the selected cells: the four outer ones, and the "horizontal" and "vertical" ones between cells. */
export type CellLine = 'top' | 'right' | 'bottom' | 'left' | 'horizontal' | 'vertical'

const { Top, Right, Bottom, Left } = Side

const lineNames = [
  { side: Top, outside: 'top', inside: 'horizontal' },
  { side: Right, outside: 'right', inside: 'vertical' },
  { side: Bottom, outside: 'bottom', inside: 'horizontal' },
  { side: Left, outside: 'left', inside: 'vertical' },
] as const

const opposite = { [Top]: Bottom, [Right]: Left, [Bottom]: Top, [Left]: Right } as const

/** Returns the cells next to a cell on the given side. */
function neighboursOf(table: Table, cell: CDocTableCell, side: Side): readonly CDocTableCell[] {
  const { row } = cell
  if (!row) return []
  if (side === Left) return row.cells.slice(0, cell.index).slice(-1)
  if (side === Right) return row.cells.slice(cell.index + 1, cell.index + 2)
  const next = table.rows[row.index + (side === Top ? -1 : 1)]
  return (next?.cells ?? []).filter(
    other => other.column < cell.column + cell.span && cell.column < other.column + other.span,
  )
}

interface CellSide {
  readonly cell: CDocTableCell
  readonly side: Side
  readonly line: CellLine
  /** Cells on the other side of the line. */
  readonly neighbours: readonly CDocTableCell[]
}

/** Yields the lines of the selected cells. A line between two selected cells is yielded once for each of them. */
function* selectedLines(table: Table): Generator<CellSide> {
  updateStructure(table)
  const targets = new Set(targetCells(table, { withMerged: true }))
  for (const cell of targets) {
    for (const { side, outside, inside } of lineNames) {
      const neighbours = neighboursOf(table, cell, side)
      // Merged cells have no lines between them.
      if (neighbours.some(other => startOf(other) === startOf(cell))) continue
      yield { cell, side, line: neighbours.some(other => targets.has(other)) ? inside : outside, neighbours }
    }
  }
}

/**
 * Sets the border of lines of the selected cells. It is set on the cells on both sides of a line, so that neither hides
 * the other's.
 */
export function setCellLines(table: Table, lines: readonly CellLine[], border: Readonly<CBorder>): void {
  const set = (cell: CDocTableCell, side: Side): void =>
    changeCell(cell, () => cellBorderFields[sideNames[side]].set(cell, border))
  for (const { cell, side, line, neighbours } of selectedLines(table)) {
    if (!lines.includes(line)) continue
    set(cell, side)
    for (const other of neighbours) set(other, opposite[side])
  }
}

/** Returns the borders that the selected cells have on each kind of line. */
export function getCellLines(table: Table): ReadonlyMap<CellLine, readonly Readonly<CBorder>[]> {
  const found = new Map<CellLine, Readonly<CBorder>[]>()
  for (const { cell, side, line, neighbours } of selectedLines(table)) {
    const borders = found.get(line) ?? []
    found.set(line, borders)
    if (neighbours.length === 0) borders.push(getBorder(cell, side))
    for (const other of neighbours) {
      const border = meetingBorder(table, cell, side, other, opposite[side])
      if (border) borders.push(border)
    }
  }
  return found
}
