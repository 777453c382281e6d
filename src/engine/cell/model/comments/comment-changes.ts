/** Finds, adds, removes and changes comments of a sheet. User changes are recorded for undo. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { UserInfoParser } from '../../../common/base/user-info-parser'
import { CellRectangle, packCell } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { fromTo } from '../history/undo-data'
import { registerSheetSeams } from '../sheet-seams'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import type { CommentCoords } from './comment-coords'
import { CommentData } from './comment-data'

type Comment = Readonly<CommentData>

// Finding

/** Whether the user is allowed to see comments of this author. */
export function canSeeComment({ userName = '' }: Comment): boolean {
  return UserInfoParser.canViewComment(userName)
}

/** Finds a comment or a reply by its id. */
export function findComment(comments: readonly Comment[], id: string | undefined): Comment | undefined {
  for (const comment of comments) {
    const found = comment.id === id ? comment : comment.replies && findComment(comment.replies, id)
    if (found) return found
  }
  return undefined
}

/**
 * First comment of each cell, by the list of comments, which is immutable. Cached because every step of the selection
 * looks for a comment.
 */
const firstOfCells = new WeakMap<readonly Comment[], ReadonlyMap<number, Comment>>()

function indexOf(comments: readonly Comment[]): ReadonlyMap<number, Comment> {
  let index = firstOfCells.get(comments)
  if (!index) {
    const first = new Map<number, Comment>()
    for (const comment of comments) {
      const { row, column, document } = comment
      if (document || row === undefined || column === undefined) continue
      const key = packCell(row, column)
      if (!first.has(key)) first.set(key, comment)
    }
    firstOfCells.set(comments, (index = first))
  }
  return index
}

/** Returns the first comment on exactly this cell, or undefined. */
export function commentAt({ comments }: Worksheet, { row, column }: CellPosition): Comment | undefined {
  return comments.length === 0 ? undefined : indexOf(comments).get(packCell(row, column))
}

/** Returns the comments on cells of the range, in the order of the sheet's list. */
export function commentsIn({ comments }: Worksheet, range: CellRectangle): Comment[] {
  return comments.filter(({ row, column, document }) => !document && range.containsCell(row ?? -1, column ?? -1))
}

/** Returns the first comment on the cell or, if it belongs to a merged area, on any cell of that area. */
export function commentOfCell(sheet: Worksheet, cell: CellPosition): Comment | undefined {
  if (sheet.comments.length === 0) return undefined
  const area = sheet.getMergedArea(cell.row, cell.column)
  return area ? commentsIn(sheet, area)[0] : commentAt(sheet, cell)
}

// Steps that user actions, undo, redo and other users' changes have in common. They record nothing.

/**
 * Adds a comment at the end of the list. A reply is added at the end of its comment's replies, if that comment still
 * exists.
 */
export function applyAddedComment(sheet: Worksheet, comment: Comment): void {
  if (comment.parentId !== undefined) {
    changeReplies(sheet, comment.parentId, replies => [...replies, comment.share()])
    return
  }
  sheet.comments = [...sheet.comments, comment.share()]
}

export function applyRemovedComment(sheet: Worksheet, { id, parentId }: Comment): void {
  if (parentId !== undefined) {
    changeReplies(sheet, parentId, replies => replies.filter(reply => reply.id !== id))
    return
  }
  sheet.comments = sheet.comments.filter(comment => comment.id !== id)
}

function changeReplies(
  sheet: Worksheet,
  parentId: string,
  change: (replies: readonly Comment[]) => readonly Comment[],
): void {
  const parent = findComment(sheet.comments, parentId)
  if (parent) putComment(sheet, Object.assign(parent.copy(), { replies: change(parent.replies ?? []) }))
}

/** Replaces the comment or reply that has the same id. */
export function putComment(sheet: Worksheet, next: Comment): void {
  sheet.comments = replaceIn(sheet.comments, next)
}

function replaceIn(comments: readonly Comment[], next: Comment): readonly Comment[] {
  return comments.map(comment => {
    if (comment.id === next.id) return next.share()
    if (!comment.replies || !findComment(comment.replies, next.id)) return comment
    return Object.assign(comment.copy(), { replies: replaceIn(comment.replies, next) }).share()
  })
}

/** Returns the contents of `data` with the id and the box position of `comment`. */
export function withDataOf(comment: Comment, data: Comment): CommentData {
  return Object.assign(data.copy(), { id: comment.id, coords: comment.coords })
}

// Recorded changes

export function addComment(sheet: Worksheet, comment: Comment): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    applyAddedComment(sheet, comment)
    history.addChange(ZylCH.Comment.CommentAdded, sheet.id, undefined, comment)
  })
}

export function addReply(sheet: Worksheet, { id, level = 0 }: Comment, reply: Comment): void {
  addComment(sheet, Object.assign(reply.copy(), { parentId: id, level: level + 1 }))
}

/** Removes a comment or reply. Does nothing if the user is not allowed to see it. */
export function removeComment(sheet: Worksheet, comment: Comment): void {
  const present = findComment(sheet.comments, comment.id)
  if (!present || !canSeeComment(present)) return
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const { id, coords, parentId, document } = present
    if (parentId === undefined && !document && coords) {
      history.addChange(ZylCH.Comment.CommentCoordsChanged, sheet.id, undefined, fromTo(coords, undefined, id))
    }
    history.addChange(ZylCH.Comment.CommentRemoved, sheet.id, undefined, present)
    applyRemovedComment(sheet, present)
  })
}

/** Moves a comment and its box to another cell. Does nothing if the user is not allowed to see it. */
export function moveComment(sheet: Worksheet, comment: Comment, cell: CellPosition): void {
  if (!canSeeComment(comment)) return
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    removeComment(sheet, comment)
    addComment(sheet, movedTo(comment, cell))
  })
}

/**
 * Replaces a comment by `to`, which has the same id. Undo doesn't restore the position of the box: that is recorded by
 * `setCommentCoords`.
 */
export function replaceComment(sheet: Worksheet, from: Comment, to: Comment): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    putComment(sheet, to)
    history.addChange(ZylCH.Comment.CommentChanged, sheet.id, undefined, fromTo(from, to))
  })
}

export function setCommentCoords(sheet: Worksheet, comment: Comment, coords: Readonly<CommentCoords>): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const data = fromTo(comment.coords, coords, comment.id)
    history.addChange(ZylCH.Comment.CommentCoordsChanged, sheet.id, undefined, data)
    putComment(sheet, Object.assign(comment.copy(), { coords }))
  })
}

/**
 * Removes all but one of the comments that the user is allowed to see when the cells of the range are merged, and moves
 * the remaining one to the first cell. It is the first comment in the list, unless a later one is further to the left
 * and not below it. It is not moved if the sheet has any comment that the user is not allowed to see.
 */
export function keepOneCommentOnMerge(sheet: Worksheet, range: CellRectangle): void {
  const [first, ...others] = range.isOneCell() ? [] : commentsIn(sheet, range).filter(canSeeComment)
  if (!first) return
  let keptComment = first
  const removed: Comment[] = []
  for (const comment of others) {
    const isBefore = (comment.row ?? 0) <= (keptComment.row ?? 0) && (comment.column ?? 0) < (keptComment.column ?? 0)
    removed.push(isBefore ? keptComment : comment)
    if (isBefore) keptComment = comment
  }
  const { c1: column, r1: row } = range
  const mustMove = sheet.comments.every(canSeeComment) && (keptComment.row !== row || keptComment.column !== column)
  if (!mustMove && removed.length === 0) return
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (mustMove) moveComment(sheet, keptComment, { row, column })
    for (const comment of removed) removeComment(sheet, comment)
  })
}

/**
 * Keeps one comment in each row of the range, like `keepOneCommentOnMerge`. Used when the rows are merged separately.
 */
export function keepOneCommentInRows(sheet: Worksheet, range: CellRectangle): void {
  const rows = new Set(commentsIn(sheet, range).flatMap(({ row }) => row ?? []))
  for (const row of rows) keepOneCommentOnMerge(sheet, new CellRectangle(range.c1, row, range.c2, row))
}

/** Returns the comment for another cell, with the box at the same distance from it. */
export function movedTo(comment: Comment, { row, column }: CellPosition): CommentData {
  const { row: oldRow = row, column: oldColumn = column, coords } = comment
  const [down, right] = [row - oldRow, column - oldColumn]
  const moved = Object.assign(comment.copy(), { row, column })
  if (!coords || (down === 0 && right === 0)) return moved
  const index = (value = 0, offset = 0): number => Math.max(0, value + offset)
  const { leftColumn, rightColumn, topRow, bottomRow } = coords
  moved.coords = Object.assign(coords.copy(), {
    row,
    column,
    leftColumn: index(leftColumn, right),
    rightColumn: index(rightColumn, right),
    topRow: index(topRow, down),
    bottomRow: index(bottomRow, down),
    // The old position in millimetres is no longer valid.
    left: undefined,
    top: undefined,
  })
  return moved
}

registerSheetSeams({
  removeComments(sheet, range) {
    for (const comment of commentsIn(sheet, range)) removeComment(sheet, comment)
  },
})
