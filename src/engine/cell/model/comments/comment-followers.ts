/** Moves comments and their boxes when their cells move. */
import { hasSameItems } from '../../../common/base/same-items'
import { CellRectangle } from '../cell-rectangle'
import { registerSheetPart } from '../sheet-parts'
import type { CellPosition } from '../sheet-selection'
import { transferOffset } from '../structure/copied-cells'
import { registerStructureFollower, restoreOnUndo, type BlockTransfer } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { commentsIn, findComment, movedTo } from './comment-changes'
import type { CommentData } from './comment-data'

type Comment = Readonly<CommentData>

/**
 * Moves the comments of the sheet. `follow` returns the new position of a cell, or undefined if the cell was deleted.
 */
function followCells(sheet: Worksheet, follow: (cell: CellPosition) => CellPosition | undefined): void {
  changeComments(sheet, comments => {
    return comments.flatMap(comment => {
      const { row, column, document } = comment
      // Comments on the workbook, and those without a cell, have nothing to follow and stay as
      // they are.
      if (document || row === undefined || column === undefined) return comment
      const position = follow({ row, column })
      // The comment of a deleted cell is dropped here; the undo step in changeComments brings it
      // back.
      if (!position) return []
      // An unmoved comment must be returned as the same object, because changeComments recognises
      // changed ones by identity.
      return position.row === row && position.column === column ? comment : movedTo(comment, position).share()
    })
  })
}

/** Changes the list of comments. Undo restores removed comments and the old positions of the boxes. */
function changeComments(sheet: Worksheet, change: (comments: readonly Comment[]) => readonly Comment[]): void {
  const { comments: before } = sheet
  const after = change(before)
  if (hasSameItems(after, before)) return
  sheet.comments = after
  const present = new Set(after)
  const changed = before.filter(comment => !present.has(comment))
  const known = new Set(before.map(({ id }) => id))
  const added = new Set(after.flatMap(({ id }) => (known.has(id) ? [] : [id])))
  // Undo edits the list as it is at that moment instead of putting `before` back. If [A, B] became
  // [B, C], then C is dropped and the missing A goes to the end, which gives [B, A].
  restoreOnUndo(sheet, () => {
    // Built anew in each undo, since the loop below takes entries out. What is left after the loop
    // are comments that had disappeared from the list.
    const restored = new Map(changed.map(comment => [comment.id, comment]))
    const rest = sheet.comments.flatMap(comment => {
      const old = restored.get(comment.id)
      restored.delete(comment.id)
      return added.has(comment.id) ? [] : (old ?? comment)
    })
    sheet.comments = [...rest, ...restored.values()]
  })
}

/**
 * Returns a copy of the comment and its replies with new ids. The ids are derived from `id`, so that they are the same
 * for every user and after a redo.
 */
function copyAs(comment: Comment, id: string): CommentData {
  // With `id` 7, the second reply becomes 7.2 and the first reply to that one 7.2.1. `parentId`
  // has to change as well, or the replies would still refer to the old comment.
  const replies = comment.replies?.map((reply, i) => Object.assign(copyAs(reply, `${id}.${i + 1}`), { parentId: id }))
  return Object.assign(comment.copy(), { id, replies })
}

function transferComments(transfer: BlockTransfer, isCopy: boolean): void {
  const { sheet, source, targetSheet, target } = transfer
  const { rows, columns } = transferOffset(transfer)
  const arriving = new Map<Comment, Comment>()
  for (const comment of commentsIn(sheet, source)) {
    const moved = movedTo(comment, { row: (comment.row ?? 0) + rows, column: (comment.column ?? 0) + columns })
    let id = comment.id ?? ''
    // If the target sheet already has a comment 5, the copy becomes 5+, or 5++ if that is taken
    // too. Moved comments keep their ids.
    while (isCopy && findComment(targetSheet.comments, id)) id += '+'
    arriving.set(comment, isCopy ? copyAs(moved, id).share() : moved.share())
  }
  const overwritten = new Set(commentsIn(targetSheet, target))
  if (arriving.size + overwritten.size === 0) return
  // A move between sheets changes two lists, so each sheet registers its own undo step.
  if (!isCopy && sheet !== targetSheet) {
    changeComments(sheet, comments => comments.filter(comment => !arriving.has(comment)))
  }
  changeComments(targetSheet, comments => {
    // In a move within one sheet the old objects have to go, because their moved versions with the
    // same ids are added below.
    const isStaying = (comment: Comment): boolean => isCopy || sheet !== targetSheet || !arriving.has(comment)
    const rest = comments.filter(comment => isStaying(comment) && !overwritten.has(comment))
    return [...rest, ...arriving.values()]
  })
}

registerStructureFollower({
  shift(sheet, block, offset) {
    if (sheet.comments.length === 0) return
    followCells(sheet, ({ row, column }) => {
      const movedCell = new CellRectangle(column, row).shift(block, offset)
      // An undefined result is passed on, which tells followCells that the cell was deleted.
      return movedCell && { row: movedCell.r1, column: movedCell.c1 }
    })
  },
  reorder(sheet, order) {
    if (sheet.comments.length === 0) return
    followCells(sheet, cell => (order.range.containsCell(cell.row, cell.column) ? order.follow(cell) : cell))
  },
  move: transfer => transferComments(transfer, false),
  copy: transfer => transferComments(transfer, true),
})

registerSheetPart({
  copy(source, target) {
    // With sheet id 4, comment 7 becomes 4/7 and its first reply 4/7.1.
    target.comments = source.comments.map(comment => copyAs(comment, `${target.id}/${comment.id}`).share())
  },
})
