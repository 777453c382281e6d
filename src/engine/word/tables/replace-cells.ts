import { addElements, takeElements } from '../blocks/container-content'
import { enterCell, meantCells } from './selected-cells'
import type { Table } from './table'
import { ownCells, updateStructure } from './table-structure'

/**
 * The texts of another table's cells take the place of those from the cell with the cursor on. False, and nothing has changed,
 * when the tables have other merged cells there or the other one reaches beyond this.
 */
export function replaceCells(table: Table, other: Table): boolean {
  updateStructure(table)
  const [first] = meantCells(table)
  const sources = ownCells(other)
  if (!first || sources.length === 0 || table === other) return false
  const pairs = sources.map(source => {
    const row = table.rows[first.row!.index + source.row!.index]
    const cell = row?.cells[first.index + source.index]
    const isSame = cell && !cell.start && cell.span === source.span
    return isSame && cell.lastRow - row.index === source.lastRow - source.row!.index ? { cell, source } : undefined
  })
  if (pairs.includes(undefined)) return false
  for (const pair of pairs) {
    if (!pair) continue
    const { cell, source } = pair
    const old = cell.content.content.length
    const elements = takeElements(source.content, 0, source.content.content.length)
    addElements(cell.content, 0, elements)
    takeElements(cell.content, elements.length, old)
  }
  enterCell(table, first)
  return true
}
