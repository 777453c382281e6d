import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { ReferenceMove } from '../../formula/changes/reference-shift'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataClass } from '../history/data-classes'
import type { LineOrder } from '../range/line-order'
import type { Worksheet } from '../worksheet'

/** Cells that are moved or copied. */
export interface BlockTransfer {
  readonly sheet: Worksheet
  readonly source: CellRectangle
  readonly targetSheet: Worksheet
  /** Target range, as large as the source. The two may overlap. */
  readonly target: CellRectangle
  /** Whether a conditional format is extended to the copied cells on its sheet instead of being duplicated. */
  readonly joinsCopies?: boolean
  /**
   * Whether to copy only things that affect the appearance of the cells, such as conditional formats, but not tables or
   * validation rules.
   */
  readonly copiesAppearanceOnly?: boolean
  /** Whether a table is extended to the copied cells after this change. */
  readonly joinsTable?: boolean
}

/** Rows or columns that were resized, hidden or shown. */
export interface LineSpan {
  readonly areRows: boolean
  readonly first: number
  readonly last: number
}

/** Handler that moves one kind of object on sheets, such as drawings, along with its cells. */
export interface StructureFollower {
  /**
   * Whether the follower records its changes in the history. It is then called after the cells have moved, and undo and
   * redo replay its records. Followers without records are called by undo and redo too. They restore with
   * `restoreOnUndo` what the reverse call can't restore.
   */
  readonly hasRecords?: boolean
  /** Called before cells are inserted or deleted. An error prevents the whole change. */
  refuses?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): ErrorId | undefined
  /**
   * Called when cells were inserted in the block or, with a negative offset, deleted from it: see
   * `CellRectangle.shift`.
   */
  shift?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void
  /** Called before cells are moved or copied. An error prevents the whole change. */
  refusesTransfer?(transfer: BlockTransfer, isCopy: boolean): ErrorId | undefined
  /** Called before the contents of cells change. An error prevents it. With `empties`, cells are only emptied. */
  refusesContents?(sheet: Worksheet, cells: CellRectangle, empties: boolean): ErrorId | undefined
  /** Called when cells were moved. Undo calls followers without records with source and target exchanged. */
  move?(transfer: BlockTransfer): void
  /** Called when cells were copied. A follower without records must remove its copies with `restoreOnUndo`. */
  copy?(transfer: BlockTransfer): void
  /**
   * Called when cells above, below or beside `source` were filled from it. Both ranges include rows that a filter hides,
   * although these are not filled. Only followers with records are called.
   */
  fill?(sheet: Worksheet, source: CellRectangle, target: CellRectangle): void
  /** Called when references to cells were moved, but no cells. Only followers with records are called. */
  moveReferences?(sheet: Worksheet, moves: readonly ReferenceMove[]): void
  resize?(sheet: Worksheet, lines: LineSpan): void
  /**
   * Called when the rows or columns of a range were reordered. Undo calls followers without records with the reverse
   * order.
   */
  reorder?(sheet: Worksheet, order: LineOrder): void
}

/** All followers, in the order of their registration. */
const followers: StructureFollower[] = []

export function registerStructureFollower(follower: StructureFollower): void {
  followers.push(follower)
}

/** Calls `ask` for each follower and returns the first error, or undefined if there is none. */
export function refusalOfFollowers(ask: (follower: StructureFollower) => ErrorId | undefined): ErrorId | undefined {
  for (const follower of followers) {
    const error = ask(follower)
    if (error !== undefined && error !== c_oZylError.ID.No) return error
  }
  return undefined
}

/**
 * Calls either the followers with records or those without. Followers with records aren't called in undo, in redo and
 * for other users' changes.
 */
export function callFollowers(
  { workbook }: Worksheet,
  hasRecords: boolean,
  call: (follower: StructureFollower) => void,
): void {
  if (hasRecords && workbook.isReplaying) return
  for (const follower of followers) if ((follower.hasRecords ?? false) === hasRecords) call(follower)
}

/** A function that restores the data of a follower in undo. */
export class FollowerRepair {
  readonly restore: () => void

  constructor(restore: () => void) {
    this.restore = restore
  }
}

registerDataClass(60, FollowerRepair, { restore: new KeptHere<() => void>() })

/**
 * Registers a function for undo, to restore what was cut, joined or overwritten. Followers without records call this
 * while they adjust to a change. Undo calls `restore` when all cells and followers are back at their old positions.
 */
export function restoreOnUndo({ id, workbook }: Worksheet, restore: () => void): void {
  workbook.history.addChange(ZylCH.Sheet.FollowersRestored, id, undefined, new FollowerRepair(restore))
}
