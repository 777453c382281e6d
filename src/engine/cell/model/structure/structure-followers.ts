import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataClass } from '../history/data-classes'
import type { LineOrder } from '../range/line-order'
import type { Worksheet } from '../worksheet'

/** Cells that moved, or were copied, with all that stands on them. */
export interface BlockTransfer {
  readonly sheet: Worksheet
  readonly source: CellRectangle
  readonly targetSheet: Worksheet
  /** As large as the source; the two may overlap. */
  readonly target: CellRectangle
  /** What stands on many cells together takes in their copies on its sheet, in place of standing there twice. */
  readonly joinsCopies?: boolean
  /** Of what stands on the cells, only what they look like is copied. */
  readonly takesLooksOnly?: boolean
}

/** Rows or columns that changed their size, or were hidden or shown. */
export interface LineSpan {
  readonly areRows: boolean
  readonly first: number
  readonly last: number
}

/** One kind of things that stand on the cells of sheets, and stay with them when cells move. */
export interface StructureFollower {
  /**
   * The follower records what it changes, and comes after the cells have moved and this was recorded. Undo and redo then replay
   * its records; they call the other followers as the user's action did. What these cannot give back in that way they leave
   * to `restoreOnUndo`.
   */
  readonly hasRecords?: boolean
  /** Asked before anything moves. The error's id refuses the whole change. */
  refuses?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): ErrorId | undefined
  /** Cells were inserted in the block or, with a negative offset, deleted from it: see `CellRectangle.shift`. */
  shift?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void
  /** The same before cells are moved or copied. */
  refusesTransfer?(transfer: BlockTransfer, isCopy: boolean): ErrorId | undefined
  /** Asked before cells get other contents where they stand. With `empties`, they only lose what they have. */
  refusesContents?(sheet: Worksheet, cells: CellRectangle, empties: boolean): ErrorId | undefined
  /** An undo moves them back in the same way. */
  move?(transfer: BlockTransfer): void
  /** Only `restoreOnUndo` takes away what a follower without records has copied. */
  copy?(transfer: BlockTransfer): void
  resize?(sheet: Worksheet, lines: LineSpan): void
  /** The lines of a range were sorted. An undo gives them back their order in the same way. */
  reorder?(sheet: Worksheet, order: LineOrder): void
}

/** In the order in which they registered. */
const followers: StructureFollower[] = []

export function registerStructureFollower(follower: StructureFollower): void {
  followers.push(follower)
}

/** The first follower's answer that is an error; undefined when nobody minds. */
export function refusalOfFollowers(ask: (follower: StructureFollower) => ErrorId | undefined): ErrorId | undefined {
  for (const follower of followers) {
    const error = ask(follower)
    if (error !== undefined && error !== c_oZylError.ID.No) return error
  }
  return undefined
}

/** The followers without records, or those with records, which an undo, a redo and others' changes leave alone. */
export function callFollowers(
  { workbook }: Worksheet,
  hasRecords: boolean,
  call: (follower: StructureFollower) => void,
): void {
  if (hasRecords && workbook.isReplaying) return
  for (const follower of followers) if ((follower.hasRecords ?? false) === hasRecords) call(follower)
}

/** What a follower gives back when a change is undone. */
export class FollowerRepair {
  readonly restore: () => void

  constructor(restore: () => void) {
    this.restore = restore
  }
}

registerDataClass(60, FollowerRepair, { restore: new KeptHere<() => void>() })

/**
 * For followers without records, while they follow. In an undo, `restore` runs when all cells are in their old places again and
 * the followers have followed them: it puts back what was cut, swallowed or overwritten.
 */
export function restoreOnUndo({ id, workbook }: Worksheet, restore: () => void): void {
  workbook.history.addChange(ZylCH.Sheet.FollowersRestored, id, undefined, new FollowerRepair(restore))
}
