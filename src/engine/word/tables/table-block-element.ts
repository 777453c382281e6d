/*
 * Connects tables to the containers that hold them: as the module loads, it registers two sets of
 * members on `Table` and passes on a function that creates tables. Removal, lock checks and search
 * take their cells from `targetCells` and leave the work inside a cell to the functions for block
 * text. Whether whole cells or text within one cell is meant decides the path through each of
 * them.
 */
import type { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { c_oZylTableSelectionType, registerTables, type TableElement } from '../blocks/container-table-commands'
import { removeSelected as removeInText, type RemovalOptions } from '../blocks/enter-and-delete'
import { checkLock as checkText, nextSearchResult as searchText } from '../blocks/text-queries'
import type { BlockElement, SearchStep } from '../text/block-element'
import { registerBlockMembers, type BlockMethods } from '../text/block-members'
import type { DeleteDirection, RemovalResult } from '../text/typing/typing'
import { replaceCells } from './replace-cells'
import { addColumns, addRows } from './rows-and-columns'
import {
  targetsWholeCells,
  enterCell,
  forEachTargetText,
  targetCells,
  placeOf,
  selectCellRange,
  selectColumns,
  selectRows,
} from './selected-cells'
import { Table } from './table'
import { copyTable, formatLikeParagraph } from './table-content'
import { cursorMembers } from './table-cursor'
import { drawPart } from './table-drawing'
import { getTableProps } from './table-formatting'
import { getDropPlace } from './table-hit-tests'
import { getMinMaxContentWidth, getPartBounds, getPartCount, recalculatePart, shiftPart } from './table-layout'
import { acceptRevisions, collectRevisions, markRemoved, prepareForDeletion, rejectRevisions } from './table-revisions'
import { ownCells, updateStructure } from './table-structure'

/**
 * Methods that containers call on tables. Code that creates documents has to import this file, which adds them to
 * `Table`.
 */
const tableMembers = {
  getContainers: (table: Table): readonly CBlockContainer[] => ownCells(table).map(({ content }) => content),
  // A table counts as content even if none of its cells has text.
  isEmpty: (): boolean => false,

  recalculatePart,
  getPartCount,
  getPartBounds,
  shiftPart,
  getMinMaxContentWidth,
  drawPart,
  getDropPlace,

  copy: copyTable,
  getTableProps,
  replaceCells: (table: Table, other: BlockElement): boolean => other instanceof Table && replaceCells(table, other),
  removeSelected,
  checkLock,
  nextSearchResult,
  acceptRevisions,
  rejectRevisions,
  collectRevisions,
  prepareForDeletion,

  selectPart,
  addRows,
  addColumns,
  markRemoved,
  formatLikeParagraph,
}

registerBlockMembers(Table, tableMembers)
registerBlockMembers(Table, cursorMembers)
/**
 * Derives the types from the same objects that are registered above, so a member added there needs
 * no second declaration.
 */
declare module './table' {
  interface Table extends BlockMethods<typeof tableMembers>, BlockMethods<typeof cursorMembers> {}
}

registerTables(
  (parent, { rows, columns, grid }): TableElement =>
    new Table(parent, { rows, columns, grid, presentation: parent.presentation }),
)

/**
 * Removes the selected text. If text is typed over selected cells, only the first one is emptied, otherwise all are.
 */
function removeSelected(table: Table, direction: DeleteDirection, options: RemovalOptions = {}): RemovalResult {
  // Taken before anything is removed, because `enterCell` needs it below, when it ends the
  // selection of cells.
  const [first] = targetCells(table)
  if (!first) return 'changed'
  if (!targetsWholeCells(table)) return removeInText(first.content, direction, options)
  // With `applyToAll` on the table, all cells are emptied even if `keepsLastMark` is set.
  if (options.keepsLastMark && !table.applyToAll) {
    // Makes the cell's text count as completely selected, for this one removal only.
    first.content.applyToAll = true
    removeInText(first.content, direction)
    first.content.applyToAll = false
  } else forEachTargetText(table, content => removeInText(content, direction))
  enterCell(table, first)
  return 'changed'
}

function checkLock(table: Table, check: LockCheck, kind: LockCheckKind): void {
  // The table's own lock matters only if whole cells are affected. Otherwise just the text of the
  // current cell is checked.
  if (targetsWholeCells(table)) check.add(table.lock, table.id)
  forEachTargetText(table, content => checkText(content, check, kind))
}

function nextSearchResult(table: Table, { forward, fromCursor }: SearchStep): string | undefined {
  const cells = forward ? ownCells(table) : ownCells(table).toReversed()
  const targets = targetCells(table)
  const current = forward ? targets.at(-1) : targets[0]
  let start = 0
  if (fromCursor && current) {
    const found = targetsWholeCells(table) ? undefined : searchText(current.content, { forward, fromCursor })
    if (found !== undefined) return found
    // The position is in search order. With four cells and the cursor in the third, a backward
    // search finds it at 1 in the reversed list and goes on from 2, the second cell.
    start = cells.indexOf(current) + 1
  }
  for (const { content } of cells.slice(start)) {
    const found = searchText(content, { forward, fromCursor: false })
    if (found !== undefined) return found
  }
  return undefined
}

function selectPart(table: Table, part: c_oZylTableSelectionType): void {
  const [first, ...others] = targetCells(table)
  if (!first) return
  // `column`, `span` and `lastRow` are read below and are valid only while the structure is up to
  // date.
  updateStructure(table)
  const last = others.at(-1) ?? first
  const { Cell, Row, Column } = c_oZylTableSelectionType
  if (part === Cell) selectCellRange(table, placeOf(first), placeOf(last))
  else if (part === Row) selectRows(table, first.row!.index, last.lastRow)
  else if (part === Column) {
    // The last cell can start further left than the first. If the first covers column 2 and the
    // last columns 0 and 1, the range is 0 up to 3.
    selectColumns(
      table,
      Math.min(first.column, last.column),
      Math.max(first.column + first.span, last.column + last.span),
    )
  } else selectRows(table, 0, table.rows.length - 1)
}
