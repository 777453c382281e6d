/*
 * Marks table rows as added or removed, lists the tracked changes of a table, and accepts or
 * rejects them. A row's change is kept in its review info, while changes of formatting are kept in
 * the properties of the table, row or cell together with the earlier values. Marking, listing and
 * reviewing all work on these records. Text inside cells is left to the functions for content and
 * paragraphs, which get the same request.
 */
import { acceptRevisions as acceptText, rejectRevisions as rejectText } from '../revisions/content-revisions'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { isItemParent } from '../text/paragraph/paragraph-content'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../text/props/review-info'
import { pendingRevision } from '../text/revisions/pending-revisions'
import type { ReviewRequest, RevisionList } from '../text/revisions/review-request'
import { c_oZylRevisionsChangeType, type TableRevision } from '../text/revisions/revision'
import { runReviewInfo } from '../text/run/run-changes'
import { cellFields, cellProps, rowFields, rowProps, rowReviewInfo } from './row-cell-changes'
import { targetsWholeCells, targetCells, placeOf, settleCursor } from './selected-cells'
import { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { tableFields, tableProps } from './table-changes'
import { prepareTextForDeletion, removeTableRows } from './table-content'
import type { CDocTableRow } from './table-row'
import { mergedCells, ownCells } from './table-structure'

const { TablePr, RowsAdd, RowsRem, RowPr } = c_oZylRevisionsChangeType

/**
 * Whether the user has added the row as a tracked change that is not accepted yet. Such a row can be removed without a
 * trace.
 */
export function isOwnAddition({ reviewInfo }: CDocTableRow): boolean {
  return reviewInfo?.Type === ReviewType.Added && reviewInfo.isCurrentUser()
}

/** Returns the rows that aren't marked as removed. */
export function withoutRemoved(rows: readonly CDocTableRow[]): readonly CDocTableRow[] {
  // Rows without review info are kept, too, because undefined differs from `Removed`.
  return rows.filter(({ reviewInfo }) => reviewInfo?.Type !== ReviewType.Removed)
}

export function markRowRemoved(row: CDocTableRow): void {
  const { reviewInfo: before } = row
  // A row that is already marked keeps its first removal, with its user and date.
  if (before?.Type === ReviewType.Removed) return
  const info = new CReviewInfo({ Type: ReviewType.Removed }).stamp()
  // The addition is kept inside the removal. If the removal is rejected, `review` puts `PrevInfo`
  // back, and the row is a pending addition again.
  if (before?.Type === ReviewType.Added) {
    info.PrevType = ReviewType.Added
    info.PrevInfo = before
  }
  rowReviewInfo.set(row, info)
}

/**
 * Marks all rows as removed, except that rows added by the user are really removed. Returns false and does nothing if
 * the user added all rows, or if the table is on a slide; the caller then has to remove the table itself.
 */
export function markRemoved(table: Table): boolean {
  // `every` is also true for a table without rows, so the caller removes such a table itself.
  if (table.presentation || table.rows.every(isOwnAddition)) return false
  // This must come before the marking: once a row is marked as removed, `isOwnAddition` no longer
  // recognizes it, and it would stay as a tracked removal.
  removeTableRows(table, table.rows.filter(isOwnAddition))
  for (const row of table.rows) markRowRemoved(row)
  return true
}

/** Gives the text of a cell the tracked change of its rows. Must be called before the text leaves these rows. */
export function markTextLikeRows(cell: CDocTableCell): void {
  const { rowChange: change } = cell
  if (!change) return
  for (const element of cell.content.content) {
    if (element instanceof Table) {
      // For a nested table, marking its rows is enough; the text in its cells isn't visited.
      for (const row of element.rows) rowReviewInfo.set(row, pendingRevision(row.reviewInfo, change))
    } else if (isParagraph(element)) markItems(element.content, change)
  }
}

function markItems(items: readonly ParagraphItem[], change: Readonly<CReviewInfo>): void {
  for (const item of items) {
    // Runs have their own field for review info. Other items are changed through `tracked`, and
    // those without it are skipped.
    if (isTextRun(item)) runReviewInfo.set(item, pendingRevision(item.reviewInfo, change))
    else item.tracked?.setInfo(pendingRevision(item.tracked.info, change))
    if (isItemParent(item)) markItems(item.content, change)
  }
}

export function collectRevisions(table: Table, revisions: RevisionList): void {
  collectTableRevisions(table, revisions)
  for (const { content } of ownCells(table)) for (const element of content.content) element.collectRevisions(revisions)
}

/** Adds the changes of rows and of formatting to `revisions`, without those in the text of the cells. */
export function collectTableRevisions(table: Table, revisions: RevisionList): void {
  // Formatting changes of the table cover all rows, those of a row or its cells one row each.
  // Added or removed rows are joined into ranges: two rows added by one user and then one removed
  // give `RowsAdd` 0 to 1 and `RowsRem` 2 to 2.
  const { rows, pr } = table
  const add = (kind: TableRevision['kind'], info: Readonly<CReviewInfo>, start: number, end: number): void => {
    const { UserId: userId = '', UserName: userName = '', DateTime: date = 0, MoveType } = info
    const moveType = MoveType ?? c_oZylRevisionsMove.NoMove
    revisions.addRevision({ kind, element: table, start, end, userId, userName, date, moveType })
  }
  if (pr.PrChange) add(TablePr, pr.PrChange.info, 0, rows.length - 1)
  for (let start = 0; start < rows.length; start++) {
    const { reviewInfo: info } = rows[start]!
    // One entry per row is enough: the row's own change is preferred, otherwise the first one
    // found in its cells.
    const change = rows[start]!.pr.PrChange ?? rows[start]!.cells.find(cell => cell.pr.PrChange)?.pr.PrChange
    if (change) add(RowPr, change.info, start, start)
    // A row that continues the change of the row above already belongs to a range. The loop still
    // visits it, and the formatting is handled before this line, so its `RowPr` entry isn't lost.
    if (!info || info.Type === ReviewType.Common || isSameChange(rows[start - 1]?.reviewInfo, info)) continue
    let end = start
    // After the last row, the index gives undefined, which never counts as the same change, so the
    // loop ends there.
    while (isSameChange(rows[end + 1]?.reviewInfo, info)) end++
    add(info.Type === ReviewType.Added ? RowsAdd : RowsRem, info, start, end)
  }
}

/**
 * Dates are not compared. Neighbouring rows changed by one user at different times form one range,
 * with the date of its first row.
 */
function isSameChange(a: Readonly<CReviewInfo> | undefined, b: Readonly<CReviewInfo>): boolean {
  return a !== undefined && a.Type === b.Type && a.UserId === b.UserId
}

export function acceptRevisions(table: Table, request: ReviewRequest = {}): void {
  review(table, request, true)
}

/** Restores rows and formatting as they were before the changes. */
export function rejectRevisions(table: Table, request: ReviewRequest = {}): void {
  review(table, request, false)
}

/**
 * Handles the text of the cells first, then formatting, then the rows, and removes rows at the
 * end. Without a `kind`, changes of every kind are handled.
 */
function review(table: Table, request: ReviewRequest, accepts: boolean): void {
  const { kind, isWhole = false } = request
  const isCells = isWhole || targetsWholeCells(table)
  const cells = isWhole ? ownCells(table) : targetCells(table)
  const { currentCell, selection } = table
  // The place is noted now, because the cell may be gone from the table after the rows are
  // removed.
  const place = currentCell && placeOf(currentCell)
  const isSelectedAll = selection.isOfCells && selection.cells.length === ownCells(table).length
  // Stays empty if only text inside a cell is selected, so rows and formatting are left alone.
  // Merged cells are expanded, so that all rows they cover are included.
  const rows = new Set(isCells ? cells.flatMap(mergedCells).flatMap(cell => cell.row ?? []) : [])
  const gone: CDocTableRow[] = []
  const isRequested = (change: typeof kind): boolean => kind === undefined || kind === change
  for (const { content } of cells) {
    const inText = { ...request, isWhole: isCells }
    if (accepts) acceptText(content, inText)
    else rejectText(content, inText)
  }
  // The formatting belongs to the whole table, so it is reviewed only if every row is included.
  // The count is compared before any row is removed.
  if (isRequested(TablePr) && rows.size === table.rows.length) reviewProps(table, accepts)
  for (const row of rows) {
    if (isRequested(RowPr)) reviewRowProps(row, accepts)
    const { reviewInfo: info } = row
    if (!info || info.Type === ReviewType.Common) continue
    const isAdded = info.Type === ReviewType.Added
    if (!isRequested(isAdded ? RowsAdd : RowsRem)) continue
    // A row goes if its addition is rejected or its removal accepted. Otherwise it stays:
    // accepting an addition clears the info, and rejecting a removal restores what was there
    // before it.
    if (isAdded !== accepts) gone.push(row)
    else rowReviewInfo.set(row, accepts ? undefined : info.PrevInfo)
  }
  // Rows are collected first and removed together, so the loop above doesn't work on a table that
  // is changing.
  removeTableRows(table, gone)
  // The cursor is moved only if its cell has left the table, and not if all cells were selected.
  if (place && currentCell.table !== table && !isSelectedAll) settleCursor(table, undefined, place)
}

/**
 * Accepting drops just the record and keeps the current formatting; rejecting replaces all
 * properties with the earlier ones.
 */
function reviewProps(table: Table, accepts: boolean): void {
  const { PrChange: change } = table.pr
  if (accepts) tableFields.PrChange.set(table, undefined)
  else if (change) tableProps.set(table, change.before)
}

function reviewRowProps(row: CDocTableRow, accepts: boolean): void {
  if (accepts) rowFields.PrChange.set(row, undefined)
  else if (row.pr.PrChange) rowProps.set(row, row.pr.PrChange.before)
  // Cells have their own records, so they are handled even if the row itself has none.
  for (const cell of row.cells) {
    if (accepts) cellFields.PrChange.set(cell, undefined)
    else if (cell.pr.PrChange) cellProps.set(cell, cell.pr.PrChange.before)
  }
}

/** Called before the table is permanently removed from the text. Removes the comments inside it. */
export function prepareForDeletion(table: Table): void {
  // Cells that continue a vertical merge are in `cells` as well, so their content is prepared,
  // too.
  for (const { cells } of table.rows) for (const { content } of cells) prepareTextForDeletion(content)
}
