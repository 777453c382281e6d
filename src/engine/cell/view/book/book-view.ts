import { EventBus } from '../../../common/base/event-bus'
import type { EditorBase } from '../../../common/editor/editor-base'
import type { FontRecord } from '../../../common/libfont/font-types'
import { DefaultStyles } from '../../format/style-cache'
import type { CellRectangle } from '../../model/cell-rectangle'
import { SheetCoEditing } from '../../model/co-editing/sheet-co-editing'
import type { Workbook } from '../../model/workbook'
import { redrawSelectionMarks } from '../sheet-drawing/selection-marks'
import { SheetGridView } from '../sheet/sheet-grid-view'
import { initMetrics } from '../sheet/sheet-metrics'
import { changeZoom } from '../sheet/sheet-updates'
import { measureDefaultFont } from '../text/default-font-metrics'
import type { DrawingContext } from '../text/drawing-context'
import { shownFont } from '../text/shown-font'
import type { SheetViewOwner, ViewBus, ViewEvents } from '../view-events'
import { Paint, ViewCanvases, type ViewSize } from './view-canvases'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** A factor: 1 is the natural size. */
    zyl_onZoomChanged: [zoom: number]
  }
}

/** What the view asks of the command object that holds it. */
export type BookViewEditor = Pick<EditorBase, 'permits' | 'refuse' | 'raise' | 'reportError' | 'zyl_undo' | 'zyl_redo'>

/** The view of an open workbook. The work on it stands in the modules beside this one, as functions that take the view first. */
export class BookView implements SheetViewOwner {
  readonly editor: BookViewEditor
  readonly workbook: Workbook
  /** What its parts ask and tell each other; events for the interface go on to the command object. */
  readonly bus: ViewBus
  readonly canvases: ViewCanvases
  readonly coEditing = new SheetCoEditing()
  readonly defaultFont: Readonly<FontRecord>
  readonly cellPadding: number
  readonly isPrintPreview = false
  readonly isDrawingSelected = false
  readonly isPickingReferences = false
  /** By the id of the sheet, since sheets move and go. */
  private readonly sheetViews = new Map<string, SheetGridView>()

  /** The default font has to be there. Without a place the view draws on canvases that nobody sees. */
  constructor(editor: BookViewEditor, workbook: Workbook, place?: HTMLElement) {
    this.editor = editor
    this.workbook = workbook
    this.bus = new EventBus<ViewEvents>((name, args) => Reflect.apply(editor.raise, editor, [name, ...args]))
    this.defaultFont = shownFont(DefaultStyles.font).record
    const { digitWidth, cellPadding } = measureDefaultFont(this.defaultFont)
    workbook.maxDigitWidth = digitWidth
    this.cellPadding = cellPadding
    this.canvases = new ViewCanvases(place, this.defaultFont, what => this.paint(what))
  }

  // The contexts that sheets draw on

  get cellContext(): DrawingContext {
    return this.canvases.contexts.cells
  }

  get overlayContext(): DrawingContext {
    return this.canvases.contexts.overlay
  }

  get commentContexts(): { readonly markers: DrawingContext; readonly highlight: DrawingContext } {
    return this.canvases.contexts
  }

  // Sheets

  /** A workbook always has a sheet that is shown. */
  get activeSheetView(): SheetGridView {
    return this.sheetViewOf(this.workbook.activeSheet?.id ?? '')
  }

  /** Created when it is asked for the first time. */
  sheetViewOf(sheetId: string): SheetGridView {
    const known = this.sheetViews.get(sheetId)
    if (known) return known
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (!sheet) throw new Error('The workbook has no such sheet')
    const view = new SheetGridView(sheet, this)
    this.sheetViews.set(sheetId, view)
    initMetrics(view)
    return view
  }

  /** Undefined for a sheet that was not shown yet. */
  findSheetView(sheetId: string): SheetGridView | undefined {
    return this.sheetViews.get(sheetId)
  }

  // Drawing

  /** The grid is painted in the next frame. */
  requestDraw(): void {
    this.canvases.request(Paint.Grid)
  }

  /** The same for the selection alone. */
  requestMarks(): void {
    this.canvases.request(Paint.Marks)
  }

  private paint(what: Paint): void {
    if (what === Paint.Grid) this.activeSheetView.draw()
    else redrawSelectionMarks(this.activeSheetView)
  }

  resize(size: ViewSize): void {
    if (!this.canvases.resize(size)) return
    for (const view of this.sheetViews.values()) initMetrics(view)
    this.requestDraw()
  }

  get zoom(): number {
    return this.cellContext.zoom
  }

  setZoom(zoom: number, { keepsPosition = false } = {}): void {
    if (zoom === this.zoom) return
    this.canvases.setZoom(zoom)
    for (const view of this.sheetViews.values()) changeZoom(view, view === this.activeSheetView, keepsPosition)
    this.requestDraw()
    this.bus.trigger('zyl_onZoomChanged', zoom)
  }

  updateDependentDrawings(_ranges: readonly CellRectangle[]): void {}
}
