import type { CBorder } from '../text/props/shading-border-measure'
import { getBorder, Side, sideNames } from './cell-edges'
import { cellBorderFields } from './row-cell-changes'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { changeCell } from './table-setters'
import { meantCells } from './selected-cells'
import { meetingBorder } from './shared-edges'
import { startOf, updateStructure } from './table-structure'

/** Around the selected cells, and between them. */
export type CellLine = 'top' | 'right' | 'bottom' | 'left' | 'horizontal' | 'vertical'

const { Top, Right, Bottom, Left } = Side

const lineNames = [
  { side: Top, outside: 'top', inside: 'horizontal' },
  { side: Right, outside: 'right', inside: 'vertical' },
  { side: Bottom, outside: 'bottom', inside: 'horizontal' },
  { side: Left, outside: 'left', inside: 'vertical' },
] as const

const opposite = { [Top]: Bottom, [Right]: Left, [Bottom]: Top, [Left]: Right } as const

/** The cells that share that side with the cell. */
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
  /** On the other side of the line. */
  readonly neighbours: readonly CDocTableCell[]
}

/** The lines of the selected cells; those between two of them come once for each. */
function* selectedLines(table: Table): Generator<CellSide> {
  updateStructure(table)
  const meant = new Set(meantCells(table, { withMerged: true }))
  for (const cell of meant) {
    for (const { side, outside, inside } of lineNames) {
      const neighbours = neighboursOf(table, cell, side)
      // A merged cell has no lines in its middle.
      if (neighbours.some(other => startOf(other) === startOf(cell))) continue
      yield { cell, side, line: neighbours.some(other => meant.has(other)) ? inside : outside, neighbours }
    }
  }
}

/** Draws lines of the selected cells. Both cells beside a line get it, so that neither hides what the other says. */
export function setCellLines(table: Table, lines: readonly CellLine[], border: Readonly<CBorder>): void {
  const set = (cell: CDocTableCell, side: Side): void =>
    changeCell(cell, () => cellBorderFields[sideNames[side]].set(cell, border))
  for (const { cell, side, line, neighbours } of selectedLines(table)) {
    if (!lines.includes(line)) continue
    set(cell, side)
    for (const other of neighbours) set(other, opposite[side])
  }
}

/** How the lines of the selected cells are drawn, by their kinds. */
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
