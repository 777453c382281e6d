import type { EngineEvent, EngineEvents } from '../../../common/editor/event-registry'
import type { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import type { ChangeKind } from '../history/change-kinds'
import type { CellPosition } from '../sheet-selection'
import type { SlicerInfo } from '../../pivot/slicer/slicer-records'
import type { AutoFilterValueItem } from '../filters/filter-dialog-values'
import type { Worksheet } from '../worksheet'

/** What "changeDocument" tells of. */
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

/** Events for the interface, which the view passes on. */
type InterfaceEvents = { readonly [Name in EngineEvent]: (...args: EngineEvents[Name]) => void }

/** What a workbook tells its view, and asks it. Whoever raises a further event adds it here. */
export interface WorkbookEvents extends InterfaceEvents {
  changeDocument(...change: DocumentChange): void
  /** The cells show something else: a new value or another format. */
  cleanCellCache(sheetId: string, ranges: readonly CellRectangle[], isRecalculated: boolean): void
  /**
   * Rows or columns were inserted, deleted, sized, hidden or shown, the given ones first; also in undo and redo. Raised once
   * for a sheet at the end of a user action.
   */
  linesChanged(sheetId: string, first: { readonly row?: number; readonly column?: number }): void
  /** A pivot table has filled these cells, and wants its columns to be wide enough. `buttons` take room beside their texts. */
  pivotTableWritten(sheetId: string, cells: CellRectangle, buttons: readonly CellPosition[]): void
  /** Something in how the sheet is shown is another one; `kind` says what. */
  changeSheetViewSettings(sheetId: string, kind: ChangeKind): void
  /** Everything that the user has selected, as the view alone knows it: cells, drawings, text in them. */
  getSelectionState(): unknown
  /** Selects again what "getSelectionState" has answered. */
  setSelectionState(state: unknown): void
  /** Another sheet is shown from now on: the view follows. */
  undoRedoHideSheet(index: number): void
  /** A new action hides the options that the last one offered: it comes as (null, true). */
  toggleAutoCorrectOptions(isShown?: boolean | null, state?: unknown): void
  /** An action has ended: rows, columns and the extent of the sheet may have another size. */
  EndTransactionCheckSize(): void
  updateCellWatches(hasMovedSheets?: boolean): void
  /** Another watch stands on the sheet at this position, or one has gone or moved. */
  changeCellWatches(sheetIndex: number): void
  /** Whether users look at the workbook: some changes are replayed for them only. */
  hasView(): boolean
  /** The user has chosen other buttons of a slicer: these values are to be shown. */
  applySlicerValues(slicer: Readonly<SlicerInfo>, values: readonly AutoFilterValueItem[]): void
  /** Takes over long work, and does it in pieces. Without an answer, it has to be done at once. */
  workInPieces(steps: Generator<undefined, void>): true
  /** Results that came later have changed cells: the sheet is drawn again. */
  drawWS(): void
  /** The print area or the print titles may be others; of all sheets when none is given. */
  onChangePageSetupProps(sheetId: string | undefined): void
}
