import { addElements, removeElements, detachElements } from '../blocks/container-content'
import { applyingToAll } from '../blocks/container-selection'
import { removeSelected } from '../blocks/enter-and-delete'
import { isTextEmpty } from '../blocks/text-queries'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { prependParagraphContent } from '../text/paragraph/split-join'
import { runWithoutTrackedRevisions, trackChanges } from '../text/props/track-changes-state'
import { addColumns, addRowsLike } from './rows-and-columns'
import { cellAt, enterCell, targetCells } from './selected-cells'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { cellFrom, ownCells, updateStructure } from './table-structure'

/**
 * Replaces the texts of cells with those of another table, starting at the cell with the cursor. Missing rows and
 * columns are added. Returns false and changes nothing if the tables have different merged cells there, or if columns
 * are missing and the rows end at different columns.
 */
export function replaceCells(table: Table, other: Table): boolean {
  updateStructure(table)
  const [first] = targetCells(table)
  const sources = ownCells(other)
  if (!first || sources.length === 0 || table === other) return false
  const top = first.row!.index
  const missingRows = top + other.rows.length - table.rows.length
  const missingColumns = first.column + other.layout.columnCount - table.layout.columnCount
  const places = sources.map(source => findPlace(first, source))
  if (places.includes(undefined) || (missingColumns > 0 && !isRectangular(table))) return false

  if (missingRows > 0) addRowsLike(table.rows.at(-1)!, table.rows.length, missingRows)
  if (missingColumns > 0) {
    enterCell(table, first.row!.cells.at(-1))
    addColumns(table, 'after', missingColumns)
  }
  for (const [i, { content }] of sources.entries()) {
    const cell = cellAt(table, places[i]!)
    const elements = detachElements(content, 0, content.content.length)
    if (cell) replaceText(cell, elements)
  }
  enterCell(table, first)
  return true
}

/** Whether the cells that `replaceCells` would replace are all there already, and empty. */
export function fitsIntoEmptyCells(table: Table, other: Table): boolean {
  updateStructure(table)
  const [first] = targetCells(table)
  return ownCells(other).every(source => {
    const place = first && findPlace(first, source)
    const cell = place && cellAt(table, place)
    return cell !== undefined && isTextEmpty(cell.content)
  })
}

/**
 * Returns the place for a cell of another table if the first cell of that table replaces `first`. The place can be in
 * rows and columns that still have to be added. Returns undefined if the cell there is merged differently.
 */
function findPlace(first: CDocTableCell, source: CDocTableCell): CellPlace | undefined {
  const { rows, layout } = first.table!
  const [row, column] = [first.row!.index + source.row!.index, first.column + source.column]
  // New rows have the same cells as the last one, but none that continue others.
  const model = rows[row] ?? rows.at(-1)!
  const cell = cellFrom(model, column)
  const beyond = column - layout.columnCount
  const isContinued = row < rows.length && cell?.start !== undefined
  const height = cell && row < rows.length ? cell.lastRow - row : 0
  const isAlike = (cell?.span ?? 1) === source.span && height === source.lastRow - source.row!.index
  if (!isAlike || isContinued || (!cell && beyond < 0)) return undefined
  return { row, cell: cell?.index ?? model.cells.length + beyond }
}

/** Whether all rows end at the same column, so that each of them gets a cell when columns are added. */
function isRectangular({ rows, layout }: Table): boolean {
  return rows.every(({ cells }) => {
    const last = cells.at(-1)
    return last !== undefined && last.column + last.span === layout.columnCount
  })
}

/**
 * Replaces the text of a cell. While changes are tracked, the old text is only marked as removed. It then follows the
 * new one in the same paragraph, so that accepting the changes leaves no empty paragraph.
 */
function replaceText({ content }: CDocTableCell, elements: readonly BlockElement[]): void {
  applyingToAll(content, text => removeSelected(text, 'forwards'))
  const isRemoved = isTextEmpty(content) && (!trackChanges.isOn || content.presentation)
  runWithoutTrackedRevisions(() => {
    const { length } = elements
    addElements(content, 0, elements)
    const [added, old] = [content.content[length - 1], content.content[length]]
    if (isRemoved) removeElements(content, length)
    else if (isParagraph(added) && isParagraph(old)) {
      prependParagraphContent(old, added)
      removeElements(content, length - 1)
    }
  })
}
