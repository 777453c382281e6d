import type { ErrorId } from '../../../common/base/constants/error-ids'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** Cells that moved, or were copied, with all that stands on them. */
export interface BlockTransfer {
  readonly sheet: Worksheet
  readonly source: CellRectangle
  readonly targetSheet: Worksheet
  /** As large as the source; the two may overlap. */
  readonly target: CellRectangle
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
   * The follower records what it changes. Undo and redo then replay its records; they call the other followers as the user's
   * action did.
   */
  readonly hasRecords?: boolean
  /** Asked before anything moves. The error's id refuses the whole change. */
  refuses?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): ErrorId | undefined
  /** Cells were inserted in the block or, with a negative offset, deleted from it: see `CellRectangle.shift`. */
  shift?(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void
  move?(transfer: BlockTransfer): void
  copy?(transfer: BlockTransfer): void
  resize?(sheet: Worksheet, lines: LineSpan): void
}

const followers: StructureFollower[] = []

/** In the order in which they registered. */
export const structureFollowers: readonly StructureFollower[] = followers

export function registerStructureFollower(follower: StructureFollower): void {
  followers.push(follower)
}
