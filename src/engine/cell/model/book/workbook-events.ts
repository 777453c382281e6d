import type { EngineEvent, EngineEvents } from '../../../common/editor/event-registry'
import type { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import type { ChangeKind } from '../history/change-kinds'
import type { CellPosition } from '../sheet-selection'
import type { SlicerInfo } from '../../pivot/slicer/slicer-records'
import type { AutoFilterValueItem } from '../filters/filter-dialog-values'
import type { Worksheet } from '../worksheet'

/** Kinds of changes that the event "changeDocument" reports. */
export const ChangeDocumentKind = {
  CellValueChanged: 1,
  SheetAdded: 2,
  SheetRemoved: 3,
  SheetRenamed: 4,
  CellsShifted: 5,
} as const
export type ChangeDocumentKind = (typeof ChangeDocumentKind)[keyof typeof ChangeDocumentKind]

export type DocumentChange =
  | [kind: typeof ChangeDocumentKind.CellValueChanged, cell: CellAccess, none: undefined, sheetId: string]
  | [kind: typeof ChangeDocumentKind.SheetAdded]
  | [kind: typeof ChangeDocumentKind.SheetRemoved, index: number]
  | [kind: typeof ChangeDocumentKind.SheetRenamed, index: number, name: string, sheetId: string]
  /** Cells were inserted or deleted. */
  | [kind: typeof ChangeDocumentKind.CellsShifted, sheet: Worksheet, none: undefined, sheetId: string]

/** Events for the user interface, which the view forwards. */
type InterfaceEvents = { readonly [Name in EngineEvent]: (...args: EngineEvents[Name]) => void }

/** Events and requests from a workbook to its view. Every new event has to be added here. */
export interface WorkbookEvents extends InterfaceEvents {
  changeDocument(...change: DocumentChange): void
  /** Raised when the values or formats of cells have changed. */
  cleanCellCache(sheetId: string, ranges: readonly CellRectangle[], isRecalculated: boolean): void
  /**
   * Raised when rows or columns were inserted, deleted, resized, hidden or shown, also in undo and redo. `first`
   * contains the first affected row and column. Raised once for each sheet at the end of a user action.
   */
  linesChanged(sheetId: string, first: { readonly row?: number; readonly column?: number }): void
  /**
   * Raised when a pivot table has written these cells, so that their columns can be widened if necessary. `buttons` are
   * cells with a button beside their text, which needs space too.
   */
  pivotTableWritten(sheetId: string, cells: CellRectangle, buttons: readonly CellPosition[]): void
  /** Raised when a view option of the sheet, such as its grid lines, has changed. `kind` says which one. */
  changeSheetViewSettings(sheetId: string, kind: ChangeKind): void
  /**
   * Returns everything that the user has selected: cells, drawings and text in them. Only the view can interpret the
   * result.
   */
  getSelectionState(): unknown
  /** Restores a selection that "getSelectionState" returned. */
  setSelectionState(state: unknown): void
  /** Deselects all drawings if only cells were selected when "getSelectionState" returned this state. */
  leaveDrawings(state: unknown): void
  /** Raised when another sheet has become the active one, so that the view displays it. */
  undoRedoHideSheet(index: number): void
  /**
   * Shows or hides the options offered after an automatic correction. Every new action, undo and redo raises it with
   * (null, true) to hide them.
   */
  toggleAutoCorrectOptions(isShown?: boolean | null, state?: unknown): void
  /** Raised at the end of an action, when rows, columns and the used part of the sheet may have changed their sizes. */
  EndTransactionCheckSize(): void
  updateCellWatches(hasMovedSheets?: boolean): void
  /** Raised when a watch was added, removed or moved on the sheet at this position. */
  changeCellWatches(sheetIndex: number): void
  /** Returns whether the workbook is displayed. Some changes are only replayed for display. */
  hasView(): boolean
  /** Applies the values that the user has chosen with the buttons of a slicer. */
  applySlicerValues(slicer: Readonly<SlicerInfo>, values: readonly AutoFilterValueItem[]): void
  /**
   * Accepts long work, runs it in pieces and returns true. If no view accepts the work, the caller has to do it at
   * once.
   */
  workInPieces(steps: Generator<undefined, void>): true
  /**
   * Raised to draw the displayed sheet again, for example when its drawings or slicers have changed, or when an
   * asynchronous function has returned its result.
   */
  redrawSheet(): void
  /**
   * Raised when the page setup, the page breaks, the print area or the print titles may have changed. `sheetId` is
   * undefined if this affects all sheets.
   */
  onChangePageSetupProps(sheetId: string | undefined): void
}
