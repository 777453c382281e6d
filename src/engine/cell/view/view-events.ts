import type { EventBus } from '../../common/base/event-bus'
import type { EngineEvent, EngineEvents } from '../../common/editor/event-registry'
import type { FontRecord } from '../../common/libfont/font-types'
import type { CellRectangle } from '../model/cell-rectangle'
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
  /** Cells have moved on the screen: what hangs on them follows. */
  onDocumentPlaceChanged(): void
  /** The options that were offered at a cell show, or hide. */
  toggleAutoCorrectOptions(isShown?: boolean | null, state?: unknown): void
  /** The selection was drawn: its handles for fingers follow. The colour is 0xRRGGBB. */
  drawMobileSelection(overlay: DrawingContext | undefined, color: number): void
  /** The sheet was frozen, or is not any more. */
  updateSheetViewSettings(): void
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
  /** The font of headers, and of cells without one. */
  readonly defaultFont: Readonly<FontRecord>
  /** Nothing is drawn on the screen, and sizes are not rounded. */
  readonly isPrintPreview: boolean
  /** References of the formula that is edited are picked on the grid. */
  readonly isPickingReferences: boolean
  /** Charts and other drawings that show something of these cells are out of date. */
  updateDependentDrawings(ranges: readonly CellRectangle[]): void
}
