import type { Change } from '../../../common/base/history/change'
import type { CellRectangle } from '../cell-rectangle'

/**
 * Replays one family of a workbook's changes. It keeps nothing itself, and does nothing when the sheet or the object that
 * a change belongs to is gone.
 */
export interface UndoHandler<Data = unknown> {
  /** Stands in streams as one byte; no other handler has it. */
  readonly type: number
  /** Puts back what was there before the change; `kind` is one of the handler's own. */
  undo(kind: number, data: Data, sheetId: string | undefined): void
  redo(kind: number, data: Data, sheetId: string | undefined): void
  /** Marks what has to be calculated again after a change of this kind was replayed. */
  refreshRecalcData?(kind: number): void
  /** Missing: the changes need no recalculation. */
  needsRecalc?(kind: number): boolean
  /** Whether two changes in a row may become one step of undo. Missing: never. */
  canMerge?(previous: Data, next: Data): boolean
}

/** One change of a workbook, as its history keeps and sends it. */
export interface SheetChangeItem<Data = unknown> {
  readonly handler: UndoHandler<Data>
  readonly kind: number
  /** Undefined for changes of the workbook itself. */
  readonly sheetId: string | undefined
  /** The cells that the change touched. */
  readonly range: CellRectangle | undefined
  /** The old and the new value, and what the handler needs besides. */
  readonly data: Data
  /** Every user's copy makes the change by itself: it is not sent. */
  readonly isLocalOnly: boolean
}

/** What a workbook's history holds: drawings and texts on sheets record changes of their own kind. */
export type WorkbookChange = SheetChangeItem | Change
