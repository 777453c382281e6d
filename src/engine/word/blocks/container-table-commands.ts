import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isCursorAtStart } from '../text/cursor/paragraph-selection'
import { CompatibilityMode } from '../text/props/text-constants'
import { trackChanges } from '../text/props/track-changes-state'
import type { CBlockContainer } from './block-container'
import { addElement, removeElements } from './container-content'
import { getCurrentContainer, moveCursorToElement } from './container-cursor'
import { editedText, setCurrentElement, singleElement } from './container-selection'
import { continueWithNextStyle, removeSelectedText, splitAtCursor } from './enter-and-delete'

export const c_oZylTableSelectionType = { Table: 0, Row: 1, Column: 2, Cell: 3 } as const
export type c_oZylTableSelectionType = (typeof c_oZylTableSelectionType)[keyof typeof c_oZylTableSelectionType]

/**
 * Side of the current cell, or of the paragraph beside which a table is inserted. `before` means above or to the left,
 * `after` means below or to the right.
 */
export type TableSide = 'before' | 'after'

/**
 * Members that commands need of a table in addition to those of every element. They apply to the cell with the cursor,
 * or to the selected cells.
 */
export interface TableElement extends BlockElement {
  selectPart(part: c_oZylTableSelectionType): void
  addRows(side: TableSide, count: number): void
  addColumns(side: TableSide, count: number): void
  markRemoved(): boolean
  /** Formats the cells of a new table like the paragraph beside it. */
  formatLikeParagraph(paragraph: CParagraph): void
}

/** Creates a table that is in no text yet. Widths are in mm. */
type CreateTable = (
  parent: CBlockContainer,
  size: { readonly rows: number; readonly columns: number; readonly grid: readonly number[] },
) => TableElement

let createTable: CreateTable | undefined

/** Registers how tables are created. Called when the module for tables is loaded. */
export function registerTables(create: CreateTable): void {
  createTable = create
}

/** Smallest width of a column, in mm. */
const narrowestColumn = 3.8

/**
 * Inserts a table at the cursor: before or after the paragraph, or between its two halves if there is no `side`. At the
 * start of a paragraph, the table is always inserted before it, unless a section ends there. Returns undefined, without
 * a change, if the text can't contain tables.
 */
export function addInlineTable(
  container: CBlockContainer,
  columns: number,
  rows: number,
  side?: TableSide,
): TableElement | undefined {
  if (getCurrentContainer(container).presentation) return undefined
  removeSelectedText(container)
  const inner = getCurrentContainer(container)
  const paragraph = inner.content[inner.cursor.index]
  if (!createTable || !isParagraph(paragraph)) return undefined
  const followsOlderRules = (inner.compatibilityMode ?? CompatibilityMode.Newest) <= CompatibilityMode.LastOlder
  const room =
    inner.xLimit - inner.x + (inner.owner?.containerKind === 'cell' && followsOlderRules ? narrowestColumn : 0)
  const width = Math.max(room, narrowestColumn * columns) / columns
  const table = createTable(inner, { rows, columns, grid: Array.from({ length: columns }, () => width) })
  table.formatLikeParagraph(paragraph)
  table.moveCursorToStart()
  const { index } = paragraph
  if (isCursorAtStart(paragraph) && !paragraph.sectPr) {
    addElement(inner, index, table)
  } else if (side === 'before') {
    const isFirstOnPage = inner.columns[inner.currentColumn]?.first === index
    const isBelowFirstPage = paragraph.cursor.page > paragraph.placement.page
    addElement(inner, isFirstOnPage && isBelowFirstPage ? index + 1 : index, table)
  } else {
    if (side === undefined) {
      const next = splitAtCursor(inner, paragraph)
      if (next.isEmpty()) continueWithNextStyle(paragraph, next)
    }
    addElement(inner, index + 1, table)
    if (side === 'after') return table
  }
  setCurrentElement(inner, table.index)
  return table
}

function isTable(element: BlockElement | undefined): element is TableElement {
  return element !== undefined && 'selectPart' in element
}

/** Returns the innermost table around the cursor, and the container that holds it. */
function findTable(
  text: CBlockContainer,
): { readonly holder: CBlockContainer; readonly table: TableElement } | undefined {
  const container = editedText(text)
  const element = container && singleElement(container)
  if (!element || isParagraph(element)) return undefined
  for (let inner = element.getCurrentContainer(); inner; inner = inner.outerContainer) {
    const nested = inner === container ? element : singleElement(inner)
    if (isTable(nested)) return { holder: inner, table: nested }
    if (inner === container) break
  }
  return undefined
}

/** Runs a command for the table with the cursor. Returns false if there is none. */
function withTable(container: CBlockContainer, step: (table: TableElement) => void): boolean {
  const { holder, table } = findTable(container) ?? {}
  if (!holder || !table) return false
  step(table)
  if (table.isSelectionUse()) setCurrentElement(holder, table.index)
  return true
}

export function selectTablePart(container: CBlockContainer, part: c_oZylTableSelectionType): boolean {
  return withTable(container, table => table.selectPart(part))
}

export function addRows(container: CBlockContainer, side: TableSide, count: number): boolean {
  return withTable(container, table => table.addRows(side, count))
}

export function addColumns(container: CBlockContainer, side: TableSide, count: number): boolean {
  return withTable(container, table => table.addColumns(side, count))
}

/**
 * Removes the table with the cursor. While changes are tracked, it is only marked as removed. Returns false if there is
 * no table.
 */
export function removeTable(container: CBlockContainer): boolean {
  const { holder, table } = findTable(container) ?? {}
  if (!holder || !table) return false
  if (trackChanges.isOn && table.markRemoved()) return true
  const { index } = table
  table.removeSelection()
  removeElements(holder, index)
  const last = holder.content.length - 1
  const next = holder.content[Math.max(index >= last ? index - 1 : index, 0)]
  if (next) moveCursorToElement(holder, next, 'start')
  return true
}
