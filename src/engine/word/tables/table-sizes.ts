import { CTableRowHeight, HRule } from '../text/props/shading-border-measure'
import { isNear, positionTolerance } from '../text/props/text-constants'
import { borderWidth, getBorder, getCellSpacing, getMargins, Side } from './cell-edges'
import { getRowDescriptions, edgesOf } from './grid-edges'
import { rowFields } from './row-cell-changes'
import { roomBelow } from './row-layout'
import { targetCells } from './selected-cells'
import { Table } from './table'
import { tableFields } from './table-changes'
import { getTableProps } from './table-formatting'
import type { TableMarkup } from './table-markup'
import type { CDocTableRow } from './table-row'
import { ownCells, updateStructure } from './table-structure'
import { applyWidths } from './rows-and-columns'

/** Edges that are at most this far apart, in mm, count as one. */
const sameEdge = 0.01

/**
 * Sets the widths and heights that a ruler or handle was dragged to. Edges of other rows at the same position move
 * along.
 */
export function applyMarkup(markup: TableMarkup): void {
  const { table, row, firstRow, columns, x } = markup
  const shownPart = table.layout.parts.find(part => part.first === firstRow && part.page === markup.page)
  const current = table.rows[firstRow + row]
  if (!shownPart || !current) return
  const descriptions = getRowDescriptions(table)
  const old = edgesOf(descriptions[current.index]!.map(({ width }) => width))
  const hasSpace = descriptions[current.index]![0]?.isSpace === true
  const start = hasSpace ? old[1]! : 0
  const moved = x - (shownPart.x + start)
  const next = edgesOf(columns).map(edge => edge + start + (hasSpace ? moved : 0))
  const newEdges = [...(hasSpace ? [0] : []), ...next]
  const moveEdge = (edge: number): number => {
    const index = old.findIndex(known => Math.abs(known - edge) < sameEdge)
    return index < 0 ? edge : newEdges[index]!
  }
  const rows = descriptions.map(pieces => {
    const edges = edgesOf(pieces.map(({ width }) => width)).map(moveEdge)
    return pieces.map((piece, i) => ({ ...piece, width: edges[i + 1]! - edges[i]! }))
  })
  const isChanged = newEdges.some((edge, i) => !isNear(edge, old[i]!))
  if (isChanged) applyWidths(table, rows, { isStated: true })
  if (!hasSpace && Math.abs(moved) > positionTolerance) {
    tableFields.TableInd.set(table, (table.pr.TableInd ?? 0) + moved)
  }
  markup.rows.forEach(({ height }, i) => {
    const tableRow = table.rows[firstRow + i]
    const shown = tableRow?.parts[shownPart === table.layout.parts[tableRow.firstPart] ? 0 : -1]
    if (tableRow && shown && !isNear(shown.height, height)) setRowHeight(tableRow, height)
  })
}

/** Sets the height of a row, in mm. It is the least height, unless the row had an exact height before. */
export function setRowHeight(row: CDocTableRow, value: number): void {
  const rule = row.pr.Height?.HRule === HRule.Exact ? HRule.Exact : HRule.AtLeast
  rowFields.Height.set(row, new CTableRowHeight({ Value: value, HRule: rule }))
}

/** Smallest average size of columns and rows, in mm, when the size of their table is dragged. */
const leastCell = 5

/**
 * Returns the smallest factor by which one drag can scale the width or height of a table. `length` is that width or
 * height in mm, and `count` the number of columns or rows.
 */
export function leastScale(length: number, count = 1): number {
  return Math.min(Math.max(0.2, (count * leastCell) / length), 1)
}

/** Multiplies the widths of all columns. */
export function scaleColumns(table: Table, factor: number): void {
  const rows = getRowDescriptions(table).map(pieces => pieces.map(piece => ({ ...piece, width: piece.width * factor })))
  applyWidths(table, rows, { isStated: true })
}

/** Multiplies the heights that all rows have on the screen, even if none is stated. */
export function scaleRows(table: Table, factor: number): void {
  for (const row of table.rows) setRowHeight(row, shownHeight(row) * factor)
}

function shownHeight({ parts }: CDocTableRow): number {
  return parts.reduce((sum, { height }) => sum + height, 0)
}

/** Multiplies all column widths by `across`, and all stated row heights by `down`. */
export function scaleTable(table: Table, across: number, down: number): void {
  scaleColumns(table, across)
  scaleStatedRows(table, down)
}

/** Multiplies the heights of the rows that state one. */
export function scaleStatedRows({ rows }: Table, factor: number): void {
  for (const row of rows) if (row.pr.Height) setRowHeight(row, (row.pr.Height.Value ?? 0) * factor)
}

/**
 * Gives the selected rows, or all of them, the same height. If the cursor is in a table inside a cell, that table is
 * changed instead, if possible. Returns false if there are fewer than two cells.
 */
export function distributeRows(table: Table): boolean {
  const { content } = table.currentCell ?? {}
  const inner = table.selection.isOfCells ? undefined : content?.content[content.cursor.index]
  if (inner instanceof Table && distributeRows(inner)) return true
  updateStructure(table)
  const cells = table.selection.isOfCells ? targetCells(table) : ownCells(table)
  if (cells.length < 2) return false
  const rows = new Set<CDocTableRow>()
  for (const { row, lastRow } of cells) for (let r = row!.index; r <= lastRow; r++) rows.add(table.rows[r]!)
  const heights = [...rows].map(shownHeight)
  let target = heights.reduce((sum, height) => sum + height, 0) / rows.size
  for (const row of rows) {
    for (const cell of row.cells) {
      if (cell.start || cell.content.transform) continue
      const { top, bottom } = getMargins(cell)
      const around = (row.parts[0]?.textTop ?? 0) + top + bottom + roomBelow(cell, table.rows[cell.lastRow]!)
      const needed = cell.content.columns.reduce((sum, { bounds }) => sum + bounds.bottom - bounds.top, around)
      target = Math.max(target, needed / (cell.lastRow - row.index + 1))
    }
  }
  for (const row of rows) setRowHeight(row, target)
  return true
}

/** Smallest height of a row's text, in mm. */
const leastRow = 4.5

/** Returns the height of the table, in mm, if each row were as low as its borders and margins allow. */
export function tableMinimumHeight(table: Table): number {
  const { Top, Bottom } = getTableProps(table).TableBorders
  return table.rows.reduce((height, row) => {
    const { cells, index, next } = row
    const most = (lengths: readonly number[]): number => Math.max(0, ...lengths)
    const top = most(cells.map(cell => borderWidth(getBorder(cell, Side.Top))))
    const bottom = most(cells.map(cell => borderWidth(getBorder(cell, Side.Bottom))))
    const marginTop = most(cells.map(cell => getMargins(cell).top))
    const marginBottom = most(cells.map(cell => getMargins(cell).bottom))
    const spacing = getCellSpacing(row)
    if (spacing === undefined) {
      return height + leastRow + Math.max(top, marginTop) + marginBottom + (next ? 0 : bottom)
    }
    const above = index === 0 ? borderWidth(Top) : 0
    const below = next ? 0 : spacing + borderWidth(Bottom)
    return height + leastRow + spacing + top + marginTop + marginBottom + bottom + above + below
  }, 0)
}
