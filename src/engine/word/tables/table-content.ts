import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { addElements, detachElements } from '../blocks/container-content'
import { copyContainer } from '../blocks/container-copy'
import type { CBlockContainer } from '../blocks/block-container'
import { keepReachingMarks } from '../blocks/kept-marks'
import { isTextEmpty } from '../blocks/text-queries'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { ParagraphContainer } from '../text/item-contract'
import { compiledProps } from '../text/paragraph/compiled-props'
import { propsForTextAt } from '../text/paragraph/neighbour-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { propsAtCursor } from '../text/paragraph/split-join'
import { setParagraphIndent } from '../text/paragraph/paragraph-setters'
import { followingStyle, removeFromList, setParagraphStyle } from '../text/paragraph/paragraph-style'
import { CellMerge } from '../text/props/cell-props'
import { copyWithoutChange, withoutChange } from '../text/props/review-info'
import type { CRunProps } from '../text/props/run-props'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import type { CopyOptions } from '../text/run/run-copy'
import { rowCells } from './row-cell-changes'
import { targetsWholeCells, targetCells } from './selected-cells'
import { Table } from './table'
import { CDocTableCell } from './table-cell'
import { tableRows } from './table-changes'
import type { CTableLook } from './table-look'
import { CDocTableRow } from './table-row'
import { columnsOf, mergedCells, startOf, updateStructure, type ColumnRange } from './table-structure'

/**
 * Inserts a row into the table, or a new one with `cellCount` cells if none is given. An `index` below 0 or after the
 * last row is replaced by the nearest possible one.
 */
export function addTableRow(table: Table, index: number, cellCount: number, row?: CDocTableRow): CDocTableRow {
  const added = row ?? new CDocTableRow(table, cellCount)
  // A row that is not inserted yet must have no table.
  added.table = undefined
  tableRows.insert(table, Math.max(0, Math.min(index, table.rows.length)), [added])
  return added
}

export function removeTableRow(table: Table, index: number): void {
  const cells = table.rows[index]?.cells ?? []
  keepReachingMarks(cells.flatMap(({ content }) => content.content))
  for (const { content } of cells) prepareTextForDeletion(content)
  tableRows.remove(table, index)
}

/** Removes rows. Merged cells that continue below them begin in the next row instead, and keep their text. */
export function removeTableRows(table: Table, rows: readonly CDocTableRow[]): void {
  for (const row of rows.toSorted((a, b) => b.index - a.index)) {
    updateStructure(table)
    for (const cell of row.cells) {
      if (cell.start || cell.lastRow === row.index) continue
      const below = mergedCells(cell)[1]
      if (!below) continue
      below.setVMerge(CellMerge.Restart)
      moveText(cell, below)
    }
    removeTableRow(table, row.index)
  }
}

/** Inserts a cell into a row, or a new one if none is given. */
export function addCell(row: CDocTableRow, index: number, cell = new CDocTableCell(row)): CDocTableCell {
  cell.row = undefined
  rowCells.insert(row, index, [cell])
  return cell
}

export function removeCell(cell: CDocTableCell): void {
  keepReachingMarks(cell.content.content)
  prepareTextForDeletion(cell.content)
  if (cell.row) rowCells.remove(cell.row, cell.index)
}

export function prepareTextForDeletion({ content }: CBlockContainer): void {
  for (const element of content) element.prepareForDeletion()
}

/** Returns the cells to which a copy with the options is limited, or undefined if it has all cells. */
function findCopiedCells(table: Table, { isSelectedOnly }: CopyOptions): ReadonlySet<CDocTableCell> | undefined {
  const isPart = isSelectedOnly === true && !table.applyToAll && targetsWholeCells(table)
  return isPart ? new Set(targetCells(table, { withMerged: true })) : undefined
}

/** Returns the original of each cell in a copy with the same options, by the rows of the copy. */
export function originalsInCopy(table: Table, options: CopyOptions = {}): readonly (readonly CDocTableCell[])[] {
  const copiedCells = findCopiedCells(table, options)
  const rows = table.rows.map(({ cells }) => (copiedCells ? cells.filter(cell => copiedCells.has(cell)) : cells))
  return copiedCells ? rows.filter(cells => cells.length > 0) : rows
}

/**
 * Returns a copy of the table with all of its contents, or undefined if it has no rows. If `isSelectedOnly` is set and
 * cells are selected, only these cells and their rows are copied.
 */
export function copyTable(table: Table, options: CopyOptions = {}, parent?: ParagraphContainer): Table | undefined {
  const copiedCells = findCopiedCells(table, options)
  const { presentation, isInline } = table
  updateStructure(table)
  const columns = copiedCells && columnsOf([...copiedCells])
  const grid = columns ? table.grid.slice(...columns) : table.grid
  const copy = new Table(parent, { inline: isInline, grid, presentation })
  const { styleIds, withReviewInfo } = options
  copy.styleId = styleIds && table.styleId !== undefined ? styleIds.get(table.styleId) : table.styleId
  copy.look = copiedCells ? lookOfPart(table, copiedCells) : table.look
  copy.pr = withReviewInfo ? table.pr : withoutChange(table.pr)
  copy.distances = table.distances
  copy.positionH = table.positionH
  copy.positionV = table.positionV
  runWithoutHistory(() => {
    const rows = table.rows.filter(({ cells }) => !copiedCells || cells.some(cell => copiedCells.has(cell)))
    copy.putIn(
      0,
      rows.map(row => copyRow(row, copy, options, copiedCells && columns && { cells: copiedCells, columns })),
    )
  })
  copy.currentCell = copy.rows[0]?.cells[0]
  return copy.rows.length > 0 ? copy : undefined
}

/** Returns the look of a new table with these cells. Only cells that had a special format at an edge get it there. */
function lookOfPart({ look, rows, layout }: Table, cells: ReadonlySet<CDocTableCell>): Readonly<CTableLook> {
  const [first, last] = columnsOf([...cells])
  const hasRow = (row: CDocTableRow | undefined): boolean => row?.cells.some(cell => cells.has(cell)) === true
  const part = look.copy()
  part.FirstRow = look.FirstRow && hasRow(rows[0])
  part.LastRow = look.LastRow && hasRow(rows.at(-1))
  part.FirstColumn = look.FirstColumn && first === 0
  part.LastColumn = look.LastColumn && last === layout.columnCount
  return part.share()
}

/** Copies a row. With `part`, only the given cells are copied, and the rest of the given columns is empty space. */
export function copyRow(
  row: CDocTableRow,
  table: Table,
  options: CopyOptions,
  part?: { readonly cells: ReadonlySet<CDocTableCell>; readonly columns: ColumnRange },
): CDocTableRow {
  const copy = new CDocTableRow(table)
  copy.pr = options.withReviewInfo ? row.pr : withoutChange(row.pr)
  if (options.withReviewInfo) copy.reviewInfo = row.reviewInfo
  const cells = row.cells.filter(cell => !part || part.cells.has(cell))
  const [first, last] = [cells[0], cells.at(-1)]
  if (part && first && last) {
    const [left, right] = part.columns
    const pr = copy.pr.copy()
    pr.GridBefore = first.column - left || undefined
    pr.GridAfter = right - last.column - last.span || undefined
    if (!pr.GridBefore) pr.WBefore = undefined
    if (!pr.GridAfter) pr.WAfter = undefined
    copy.pr = pr.share()
  }
  copy.putIn(
    0,
    cells.map(cell => copyCell(cell, copy, options)),
  )
  return copy
}

/** Returns a new cell with a copy of the text. */
function copyCell(cell: CDocTableCell, row: CDocTableRow, options: CopyOptions = {}): CDocTableCell {
  const copy = new CDocTableCell(row, undefined, objectRegistry.newId())
  copy.pr = options.withReviewInfo ? cell.pr : withoutChange(cell.pr)
  copy.claimContent(copyContainer(cell.content, { ...options, isSelectedOnly: false }, copy))
  return copy
}

/** Returns an empty row with the formatting of `model`. It is never a heading. */
export function createRowLike(model: CDocTableRow): CDocTableRow {
  const row = new CDocTableRow(model.table)
  const pr = copyWithoutChange(model.pr)
  pr.TableHeader = undefined
  row.pr = pr.share()
  row.putIn(
    0,
    model.cells.map(cell => createCellLike(cell, row)),
  )
  return row
}

/** Returns an empty cell with the formatting of `model`. Its text continues with the look of the model's first line. */
export function createCellLike(model: CDocTableCell, row: CDocTableRow): CDocTableCell {
  const cell = new CDocTableCell(row)
  cell.pr = copyWithoutChange(model.pr).share()
  const [from] = startOf(model).content.content
  const [to] = cell.content.content
  if (isParagraph(from) && isParagraph(to)) {
    takeOverFormatting(to, from, propsForTextAt(from, from.content.length) ?? from.markPr)
  }
  return cell
}

function takeOverFormatting(to: CParagraph, from: CParagraph, markPr: Readonly<CRunProps>): void {
  const pr = copyWithoutChange(from.pr)
  pr.PageBreakBefore = undefined
  pr.FramePr = undefined
  to.pr = pr.share()
  to.markPr = withoutChange(markPr)
  const end = endRunOf(to)
  if (end) end.pr = to.markPr
}

const noTextColor = { Color: undefined, Unifill: undefined, TextFill: undefined }

/**
 * Formats the cells of a new table like the paragraph beside it, except for the colour of its text: the style of the
 * table chooses one that can be read on its cells. Beside a heading, they get the style of the text after it, and beside
 * a list item, neither its list nor its indent.
 */
export function formatLikeParagraph(table: Table, paragraph: CParagraph): void {
  const style = followingStyle(paragraph)
  const { NumPr: list } = compiledProps(paragraph).ParaPr
  // The cells continue with the look of the text, as a new paragraph does.
  const markPr = Object.assign(propsAtCursor(paragraph).copy(), noTextColor).share()
  const takeOver = (cell: CParagraph): void => {
    takeOverFormatting(cell, paragraph, markPr)
    if (style !== undefined) setParagraphStyle(cell, style)
    else if (list && !list.isNone) {
      removeFromList(cell)
      setParagraphIndent(cell, {}, true)
    }
  }
  const cells = table.rows.flatMap(row => row.cells).flatMap(({ content }) => content.content)
  // The table is new, so this is no change of the document.
  runWithoutHistory(() => runWithoutTrackedRevisions(() => cells.filter(isParagraph).forEach(takeOver)))
}

/**
 * Moves all text of one cell to the end of another. An empty cell adds nothing, and if `to` was empty, its old
 * paragraph is removed.
 */
export function moveText(from: CDocTableCell, to: CDocTableCell): void {
  if (isTextEmpty(from.content)) return
  const isReplaced = isTextEmpty(to.content)
  // A container always keeps at least one element.
  const elements = detachElements(from.content, 0, from.content.content.length)
  addElements(to.content, to.content.content.length, elements)
  if (isReplaced) detachElements(to.content, 0, 1)
}
