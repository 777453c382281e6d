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
 * Requests and notifications between the views of one workbook, by name. A module that raises or handles another one
 * declares it: `declare module '…/view/view-events' { interface ViewEvents { getWizard(): boolean } }`.
 */
export interface ViewEvents extends InterfaceEvents {
  /** Called before a sheet is drawn. */
  checkLastWork(): void
  /** Called before the grid is repainted, because an open eyedropper picks colours from it. */
  updateEyedropper(): void
  /** Whether a named view of the sheet is active. */
  hasNamedSheetView(sheetId: string): boolean
  /** Returns the references of the edited formula to this sheet, or undefined if no formula is edited. */
  getFormulaRangesOnSheet(sheetId: string): readonly FormulaRange[] | undefined
  /**
   * Returns the cells of the sheet that are locked while their changes are sent: those of this user if `areOwn`,
   * otherwise those of other users.
   */
  getLockedRanges(sheetId: string, areOwn: boolean): readonly CellRectangle[]
  /** Called after the sheet was painted, so that the paste options can follow the pasted cells. */
  updateSpecialPaste(): void
  /** Called when cells have moved on the screen, so that elements attached to them can follow. */
  onDocumentPlaceChanged(): void
  /** Called when the text in the name box may have changed. */
  refreshSelectionName(): void
  /** Shows or hides the options that are offered at a cell. See `AutoCorrectOptions.toggle()`. */
  toggleAutoCorrectOptions(isShown?: boolean | null, state?: unknown): void
  /** Called after the selection was drawn, to add its touch handles and the marked ranges. `color` is 0xRRGGBB. */
  drawMobileSelection(overlay: DrawingContext | undefined, color: number): void
  /** Called when panes of the sheet were frozen or unfrozen. */
  updateSheetViewSettings(): void
}

/** A range that is outlined on the grid while a formula that refers to it is edited. */
export interface FormulaRange {
  readonly range: CellRectangle
  /** Whether the outline has the first colour, regardless of the range's position in the formula. */
  readonly hasFirstColor?: boolean
  /** Index of the outline colour, or undefined if it follows from the order of the ranges. */
  readonly colorIndex?: number
  /** Whether the range can't be dragged. */
  readonly isFixed?: boolean
}

export type ViewBus = EventBus<ViewEvents>

/** The properties of a workbook view that its sheet views use. */
export interface SheetViewOwner {
  readonly workbook: Workbook
  readonly bus: ViewBus
  /** Context of the grid's canvas, in pixels. All sheets draw on it in turn. Its zoom is that of the view. */
  readonly cellContext: DrawingContext
  /** Context of the canvas above the grid, for selections and guides; undefined if only images are rendered. */
  readonly overlayContext: DrawingContext | undefined
  /**
   * Contexts of two canvases above the grid: one for the marks of cells with comments, and one for the highlighted cell
   * whose comment is shown.
   */
  readonly commentContexts: { readonly markers: DrawingContext; readonly highlight: DrawingContext } | undefined
  /** Font of headers, and of cells without a font. */
  readonly defaultFont: Readonly<FontRecord>
  /** Distance between the edge of a cell and its text, in pixels at zoom 1 and 96 pixels per inch. */
  readonly cellPadding: number
  readonly coEditing: SheetCoEditing
  /** Whether drawings are selected instead of cells. */
  readonly isDrawingSelected: boolean
  /** Whether the view is only used for printing: nothing is drawn on the screen, and sizes are not rounded. */
  readonly isPrintPreview: boolean
  /** Height that a panel covers at the lower edge of the canvas, in pixels. */
  readonly coveredHeight?: number
  /** Width that a panel covers at the right edge of the canvas, in pixels. */
  readonly coveredWidth?: number
  /** Whether the cells are drawn without the selection, which is drawn later. */
  readonly isStarting?: boolean
  /** Whether taps on the grid insert references into the edited formula. */
  readonly isPickingReferences: boolean
}
