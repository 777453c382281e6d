import type { EventBus } from '../../common/base/event-bus'
import type { EngineEvent, EngineEvents } from '../../common/editor/event-registry'
import type { FontRecord } from '../../common/libfont/font-types'
import type { CellRectangle } from '../model/cell-rectangle'
import type { SheetCoEditing } from '../model/co-editing/sheet-co-editing'
import type { Workbook } from '../model/workbook'
import type { DrawingContext } from './text/drawing-context'

/** Events for the interface, which the workbook view passes on. */
type InterfaceEvents = { readonly [Name in EngineEvent]: (...args: EngineEvents[Name]) => void }

/**
 * What the views of one workbook ask and tell each other, by name. The module that raises or answers a further one adds it:
 * `declare module '…/view/view-events' { interface ViewEvents { getWizard(): boolean } }`.
 */
export interface ViewEvents extends InterfaceEvents {
  /** A sheet is about to be drawn. */
  checkLastWork(): void
  /** What the eyedropper picks its colours from is about to change, if it is open. */
  updateEyedropper(): void
  /** Whether a named view of the sheet is in force. */
  hasNamedSheetView(sheetId: string): boolean
  /** References of the formula that is edited, on the sheet; undefined while none is. */
  getFormulaRangesOnSheet(sheetId: string): readonly FormulaRange[] | undefined
  /** Cells of the sheet that are locked while their changes are on the way: by this user, or by others. */
  getLockedRanges(sheetId: string, areOwn: boolean): readonly CellRectangle[]
  /** The sheet was painted: what hangs on pasted cells follows. */
  updateSpecialPaste(): void
  /** After another zoom. */
  updateEditorState(): void
  /** Cells have moved on the screen: what hangs on them follows. */
  onDocumentPlaceChanged(): void
  /** What stands in the name box may be another name. */
  refreshSelectionName(): void
  /** The options that were offered at a cell show, or hide. */
  toggleAutoCorrectOptions(isShown?: boolean | null, state?: unknown): void
  /** The selection was drawn: its handles for fingers follow. The colour is 0xRRGGBB. */
  drawMobileSelection(overlay: DrawingContext | undefined, color: number): void
  /** The sheet was frozen, or is not any more. */
  updateSheetViewSettings(): void
}

/** A range that is outlined while a formula with it is edited. */
export interface FormulaRange {
  readonly range: CellRectangle
  /** It takes the first colour, whatever its place in the formula. */
  readonly hasFirstColor?: boolean
  /** The place of its colour, when that is settled. */
  readonly colorIndex?: number
  /** It can't be dragged. */
  readonly isFixed?: boolean
}

export type ViewBus = EventBus<ViewEvents>

/** What a sheet's view asks of the view of the workbook that holds it. */
export interface SheetViewOwner {
  readonly workbook: Workbook
  readonly bus: ViewBus
  /** Of the grid, in pixels. All sheets draw on it in turn. Its zoom is that of the view. */
  readonly cellContext: DrawingContext
  /** Above the grid, for selections and guides; undefined where only pictures are made. */
  readonly overlayContext: DrawingContext | undefined
  /** Above the grid, each for itself: the marks of cells with comments, and the cell whose comment is shown. */
  readonly commentContexts: { readonly markers: DrawingContext; readonly highlight: DrawingContext } | undefined
  /** The font of headers, and of cells without one. */
  readonly defaultFont: Readonly<FontRecord>
  /** Between the edge of a cell and its text, in pixels at zoom 1 and 96 pixels an inch. */
  readonly cellPadding: number
  readonly coEditing: SheetCoEditing
  /** Drawings are selected, not cells. */
  readonly isDrawingSelected: boolean
  /** Nothing is drawn on the screen, and sizes are not rounded. */
  readonly isPrintPreview: boolean
  /** So many pixels of the canvas lie under a panel, at its lower edge or at its right one. */
  readonly coveredHeight?: number
  readonly coveredWidth?: number
  /** Cells are drawn without the selection, which follows. */
  readonly isStarting?: boolean
  /** References of the formula that is edited are picked on the grid. */
  readonly isPickingReferences: boolean
}
