import { EventBus } from '../../../common/base/event-bus'
import type { EditorBase } from '../../../common/editor/editor-base'
import type { TextInputArea } from '../../../common/input/text-input/text-input-area'
import type { FontRecord } from '../../../common/libfont/font-types'
import { DefaultStyles } from '../../format/style-cache'
import { CellRectangle, wholeSheet } from '../../model/cell-rectangle'
import { SheetCoEditing } from '../../model/co-editing/sheet-co-editing'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { CellTextEditor } from '../cell-editor/cell-text-editor'
import { ExternalSelectionLink } from '../cell-editor/external-selection-link'
import { pickingPlace } from '../cell-editor/formula-help'
import type { PickedCells } from '../cell-editor/picked-references'
import type { GridInputController } from '../input/grid-input-controller'
import { findSearchOf } from '../search/book-search'
import { shownColumn, shownRow } from '../selection/reachable-lines'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { drawingObjectsOf, findDrawingObjects } from '../drawings/sheet-drawing-objects'
import { drawingSelection, drawingsChanged } from '../drawings/drawing-requests'
import type { SheetOverlaySources } from '../drawings/sheet-overlay'
import { SheetGridView } from '../sheet/sheet-grid-view'
import { initMetrics } from '../sheet/sheet-metrics'
import { changeZoom } from '../sheet/sheet-updates'
import { scrollCellIntoView } from '../sheet/visible-range'
import { measureDefaultFont } from '../text/default-font-metrics'
import type { DrawingContext } from '../text/drawing-context'
import { shownFont } from '../text/shown-font'
import type { SheetViewOwner, ViewBus, ViewEvents } from '../view-events'
import { AutoCorrectOptions } from './auto-correct-options'
import type { EditState } from './cell-editing'
import type { FormulaBar } from './formula-bar'
import { MarkedRanges } from './marked-ranges'
import { collectMath } from './math-info'
import { SelectionInfo } from './selection-info'
import { SlicedWork } from '../../../common/base/sliced-work'
import { Paint, ViewCanvases, type ViewSize } from './view-canvases'
import { answerRequests } from './view-requests'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when the zoom has changed. `zoom` is a factor: 1 is the natural size. */
    zyl_onZoomChanged: [zoom: number]
    /** Raised when sheets were added, removed, renamed, moved, hidden or shown. */
    zyl_onSheetsChanged: []
  }
}

/** Members of the document editor that the view uses. */
type BookViewEditor = Pick<
  EditorBase,
  'permits' | 'refuse' | 'raise' | 'reportError' | 'reportState' | 'pastes' | 'zyl_undo' | 'zyl_redo'
>

/**
 * View of an open workbook. Most of its features are functions in the modules beside this one, with the view as their
 * first parameter.
 */
export class BookView implements SheetViewOwner {
  readonly editor: BookViewEditor
  readonly workbook: Workbook
  /** Connects the parts of the view. Interface events without a handler are passed on to `editor`. */
  readonly bus: ViewBus
  readonly canvases: ViewCanvases
  readonly coEditing = new SheetCoEditing()
  readonly defaultFont: Readonly<FontRecord>
  readonly cellPadding: number
  readonly isPrintPreview = false
  isStarting = false

  /** Editor for cells. While the header of a page is edited, this is the editor of the header. */
  cellEditor: CellTextEditor
  readonly autoCorrectOptions = new AutoCorrectOptions(this)
  readonly markedRanges = new MarkedRanges(this)
  readonly selectionLink = new ExternalSelectionLink(this)
  /** Handles pointer input; undefined if the view is not on a page. */
  controller: GridInputController | undefined
  /** Receives text from the keyboard; undefined if the view is not on a page. */
  textInput: TextInputArea | undefined
  /** Text field above the grid; undefined if the page has none. */
  formulaBar: FormulaBar | undefined
  /** Whether the view handles keys. False while they are meant for something else, such as a panel. */
  areKeysEnabled = true
  /** Height that a panel covers at the lower edge of the canvas, in pixels. */
  coveredHeight = 0
  /** Width that a panel covers at the right edge of the canvas, in pixels. */
  coveredWidth = 0
  /** Sources of pictures that are drawn above every sheet. Call `requestMarks()` after a change. */
  overlaySources: SheetOverlaySources = {}

  /** Whether the cell editor is about to open, but rights and locks are still being checked. */
  isOpeningEditor = false
  /** Whether the user is being asked about a typed value. */
  isAskingAboutInput = false
  /** Cells that are selected for the edited formula. */
  picked: PickedCells | undefined
  /** Selection for a dialog that asks for cells, or undefined if there is no such dialog. */
  dialogSelection: SheetSelection | undefined
  /**
   * State of the delayed event that hides hints beside the pointer. It is raised only once until `hasFired` is reset.
   */
  readonly hint: { timer: ReturnType<typeof setTimeout> | undefined; hasFired: boolean } = {
    timer: undefined,
    hasFired: false,
  }

  /** Views by sheet id, because sheets can be moved and removed. */
  private readonly sheetViews = new Map<string, SheetGridView>()
  private readonly mathInfo = new SlicedWork()
  private editState: EditState = 'closed'
  private shownSheet: Worksheet | undefined
  private sheetList = ''

  /** The default font must be loaded. Without `element`, the view draws on canvases that are not on the page. */
  constructor(editor: BookViewEditor, workbook: Workbook, element?: HTMLElement) {
    this.editor = editor
    this.workbook = workbook
    this.bus = new EventBus<ViewEvents>((name, args) => Reflect.apply(editor.raise, editor, [name, ...args]))
    this.defaultFont = shownFont(DefaultStyles.font).record
    const { digitWidth, cellPadding } = measureDefaultFont(this.defaultFont)
    workbook.maxDigitWidth = digitWidth
    this.cellPadding = cellPadding
    this.canvases = new ViewCanvases(element, this.defaultFont, what => this.paint(what))
    this.cellEditor = new CellTextEditor(this)
    this.shownSheet = workbook.activeSheet
    this.sheetList = listOf(workbook)
    answerRequests(this)
  }

  /**
   * Shows the active sheet. The selection is drawn later than the cells, because creating its canvas takes long on a
   * phone.
   */
  start(): void {
    this.bus.trigger('refreshSelectionName')
    this.refreshSelectionInfo()
    this.requestDraw()
    this.isStarting = true
    try {
      this.canvases.flush()
    } finally {
      this.isStarting = false
    }
    this.canvases.requestLater(Paint.Marks)
  }

  /** Updates the view after a change of locale, which affects numbers, dates and formulas. */
  localeChanged(): void {
    for (const view of this.sheetViews.values()) view.cellCache.clear()
    this.refreshSelectionInfo()
    this.requestDraw()
  }

  /** Stops all work of the view and removes it from the page. */
  remove(): void {
    this.mathInfo.stop()
    clearTimeout(this.hint.timer)
    this.selectionLink.remove()
    this.controller?.remove()
    this.canvases.remove()
  }

  // Contexts for drawing sheets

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

  /** View of the active sheet. A workbook always has one. */
  get activeSheetView(): SheetGridView {
    return this.sheetViewOf(this.workbook.activeSheet?.id ?? '')
  }

  /** Returns the view of a sheet, which is created on the first call. */
  sheetViewOf(sheetId: string): SheetGridView {
    const known = this.sheetViews.get(sheetId)
    if (known) return known
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (!sheet) throw new Error('The workbook has no such sheet')
    const view = new SheetGridView(sheet, this)
    this.sheetViews.set(sheetId, view)
    initMetrics(view)
    selectShownCell(sheet)
    return view
  }

  /** Returns the view of a sheet, or undefined if the sheet has not been shown yet. */
  findSheetView(sheetId: string): SheetGridView | undefined {
    return this.sheetViews.get(sheetId)
  }

  /** Called when another sheet has become active, or when the contents of the active sheet have changed as a whole. */
  sheetShown(): void {
    const { activeSheet } = this.workbook
    const hasChanged = activeSheet !== this.shownSheet
    const before = hasChanged && this.shownSheet ? this.findSheetView(this.shownSheet.id) : undefined
    if (before) findDrawingObjects(before)?.leave()
    before?.scrollBesidePanel.forget()
    this.shownSheet = activeSheet
    this.requestDraw()
    if (!hasChanged || !activeSheet) return
    this.editor.raise('zyl_onActiveSheetChanged', activeSheet.index)
    this.bus.trigger('refreshSelectionName')
    this.refreshSelectionInfo()
  }

  // Notifications of changes

  /** Called when an action of the user, or an undo, has ended. */
  actionEnded(): void {
    const { workbook, sheetViews } = this
    for (const id of sheetViews.keys()) if (!workbook.sheetsById.has(id)) sheetViews.delete(id)
    if (workbook.activeSheet !== this.shownSheet) this.sheetShown()
    else this.refreshSelectionInfo()
    drawingsChanged(this)
    this.requestDraw()
    const list = listOf(workbook)
    if (list === this.sheetList) return
    this.sheetList = list
    findSearchOf(this)?.visibilityChanged()
    this.editor.raise('zyl_onSheetsChanged')
  }

  /** Informs the interface about the selection. */
  refreshSelectionInfo(): void {
    const { activeSheet } = this.workbook
    if (!activeSheet) return
    const info = new SelectionInfo(activeSheet, drawingSelection(this))
    if (!this.cellEditor.isOpen) this.formulaBar?.show(info.text)
    this.editor.raise('zyl_onSelectionChanged', info)
    this.editor.raise('zyl_onSelectionEnd')
    this.mathInfo.start(collectMath(activeSheet), math => this.editor.raise('zyl_onSelectionMathChanged', math))
  }

  get isDrawingSelected(): boolean {
    return drawingObjectsOf(this).hasSelection
  }

  // Editing a cell

  /** Whether taps on the grid insert references into the edited formula. */
  get isPickingReferences(): boolean {
    return this.cellEditor.isOpen && pickingPlace(this.cellEditor) !== undefined
  }

  /** Selection of the cells on the active sheet that the user has picked for the edited formula, if there are any. */
  get pickedSelection(): SheetSelection | undefined {
    const { picked, workbook, cellEditor } = this
    return cellEditor.picked && picked?.sheet === workbook.activeSheet ? picked?.selection : undefined
  }

  /** Selection that is changed by handles and keys: that of a dialog, of the edited formula, or of the active sheet. */
  get shownSelection(): SheetSelection {
    return this.dialogSelection ?? this.pickedSelection ?? this.activeSheetView.model.selection
  }

  /** Whether a typed character opens the cell editor. */
  mayType(): boolean {
    const { editor, areKeysEnabled, dialogSelection, controller } = this
    return areKeysEnabled && !dialogSelection && !controller?.drag && editor.permits('edit')
  }

  /** Called when the edited text or its caret has changed. `text` is undefined if the editor was closed. */
  editedTextChanged(text: string | undefined): void {
    const { cellEditor, formulaBar, textInput } = this
    const state = text === undefined ? 'closed' : cellEditor.isFormula ? 'formula' : 'text'
    if (state === 'formula' || state !== this.editState) this.requestMarks()
    if (state !== this.editState) {
      // The menu at the cell would cover the typed text.
      if (this.editState === 'closed') this.editor.raise('zyl_onHidePopMenu')
      this.editState = state
      this.editor.raise('zyl_onEditCell', state)
    }
    if (text !== undefined) formulaBar?.follow(cellEditor)
    // While a cell is edited, undo applies to the typed text.
    this.editor.reportState()
    textInput?.refresh()
    textInput?.move()
  }

  /**
   * Called when the cell editor was closed. Shows the sheet of the edited cell again, because references may have been
   * picked on other sheets.
   */
  editingEnded(sheet: Worksheet | undefined): void {
    this.picked = undefined
    this.editedTextChanged(undefined)
    // The next tap on the formula bar opens the editor again only if the bar has lost the focus.
    this.formulaBar?.leave()
    if (sheet && sheet !== this.workbook.activeSheet) this.workbook.showSheet(sheet)
    else this.refreshSelectionInfo()
  }

  /**
   * Scrolls as little as necessary to show the cell. Returns true if the sheet has scrolled; it is drawn in the next
   * frame.
   */
  showCell(view: SheetGridView, { row, column }: CellPosition): boolean {
    const hasScrolled = scrollCellIntoView(view, row, column)
    if (hasScrolled) this.sheetScrolled()
    return hasScrolled
  }

  /** Called when the active sheet was scrolled without a touch gesture. */
  sheetScrolled(): void {
    this.controller?.sheetScrolled()
    this.requestDraw()
  }

  // Drawing

  /** Requests that the grid is painted in the next frame. */
  requestDraw(): void {
    this.canvases.request(Paint.Grid)
  }

  /** Requests that only the selection and other marks are painted in the next frame. */
  requestMarks(): void {
    this.canvases.request(Paint.Marks)
  }

  private paint(what: Paint): void {
    const { activeSheetView } = this
    if (what === Paint.Grid) {
      activeSheetView.draw()
      this.cellEditor.move()
      this.controller?.sheetDrawn()
    } else {
      redrawSelectionMarks(activeSheetView)
    }
    drawingObjectsOf(this).view.viewPort.placeCaret()
    this.bus.trigger('updateSpecialPaste')
  }

  /** Changes the size of the view. The edited cell or text stays visible when the soft keyboard reduces the size. */
  resize(size: ViewSize): void {
    if (!this.canvases.resize(size)) return
    for (const view of this.sheetViews.values()) initMetrics(view)
    const { cell } = this.cellEditor.options ?? {}
    if (cell && cell.sheet === this.workbook.activeSheet) this.showCell(this.activeSheetView, cell)
    drawingObjectsOf(this).commandDone()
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
    this.editor.raise('zyl_onZoomChanged', zoom)
  }
}

/** Selects the first visible cell if the active cell, which comes from the file, is hidden or outside the sheet. */
function selectShownCell(sheet: Worksheet): void {
  const { row, column } = sheet.selection.activeCell
  const isShown = wholeSheet.containsCell(row, column) && !sheet.isRowHidden(row) && !sheet.isColumnHidden(column)
  if (isShown) return
  const cell = { row: shownRow(sheet, 0, 1) ?? 0, column: shownColumn(sheet, 0, 1) ?? 0 }
  sheet.selection.reset(new CellRectangle(cell.column, cell.row), cell)
}

/** Returns a text that only changes when the sheet tabs change. */
function listOf({ sheets }: Workbook): string {
  return sheets.map(({ id, name, isHidden }) => `${id}${isHidden ? '-' : '+'}${name}`).join('\n')
}
