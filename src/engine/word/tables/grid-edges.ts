import type { Table } from './table'
import { storedGrid } from './table-changes'
import { columnsBefore, updateStructure } from './table-structure'

/** A part of a row: a cell, or the empty space before the first cell. */
export interface RowPiece {
  /** Width in mm. */
  readonly width: number
  readonly isSpace: boolean
}

/** Edges that are at most this far apart, in mm, count as one. */
const sameEdge = 0.01
/** Smallest width of a piece, in mm. Every piece needs a column of its own. */
const narrowestPiece = 0.1

/**
 * Returns the pieces of each row. Their widths are from the computed grid, or from the stored one before the first
 * layout.
 */
export function getRowDescriptions(table: Table): readonly (readonly RowPiece[])[] {
  updateStructure(table)
  const edges = knownEdges(table)
  const widthOf = (from: number, to: number): number => Math.max((edges[to] ?? 0) - (edges[from] ?? 0), 0)
  return table.rows.map(row => {
    const before = columnsBefore(row)
    const cells = row.cells.map(({ column, span }) => ({ width: widthOf(column, column + span), isSpace: false }))
    return before > 0 ? [{ width: widthOf(0, before), isSpace: true }, ...cells] : cells
  })
}

/** Returns the left edge of each column and the right edge of the last one, in mm from the table's left edge. */
function knownEdges({ layout, grid }: Table): readonly number[] {
  if (layout.edges.length > layout.columnCount) return layout.edges
  return edgesOf(Array.from({ length: layout.columnCount }, (_, i) => grid[i] ?? 0))
}

export function edgesOf(widths: readonly number[]): number[] {
  const edges = [0]
  for (const width of widths) edges.push(edges.at(-1)! + width)
  return edges
}

/**
 * Sets the grid of the table and the column spans of its cells. `rows` are the pieces of each row. The columns lie
 * between all edges of all rows.
 */
export function setRowDescriptions(table: Table, rows: readonly (readonly RowPiece[])[]): void {
  const ofRows = rows.map(pieces => edgesOf(pieces.map(({ width }) => Math.max(width, narrowestPiece))))
  const edges: number[] = []
  for (const edge of ofRows.flat().toSorted((a, b) => a - b)) {
    if (edges.length === 0 || edge - edges.at(-1)! > sameEdge) edges.push(edge)
  }
  /** Returns the index of an edge. The edges are sorted, so it is the last one that isn't further to the right. */
  const indexOf = (edge: number): number => edges.findLastIndex(known => known <= edge + sameEdge / 100)
  table.rows.forEach((row, r) => {
    const pieces = rows[r] ?? []
    const indexes = (ofRows[r] ?? []).map(indexOf)
    let cell = 0
    let last = 0
    let before = 0
    pieces.forEach(({ isSpace }, i) => {
      const end = indexes[i + 1]!
      if (isSpace) before = end
      else row.cells[cell++]?.setGridSpan(end - last)
      last = end
    })
    const { width: ofBefore } = row.getBefore()
    const { width: ofAfter } = row.getAfter()
    const after = Math.max(edges.length - 1 - last, 0)
    row.setBefore(before, before > 0 ? ofBefore : undefined)
    row.setAfter(after, after > 0 ? ofAfter : undefined)
  })
  storedGrid.set(
    table,
    edges.slice(1).map((edge, i) => edge - edges[i]!),
  )
}
