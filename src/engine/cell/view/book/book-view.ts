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
import { shownColumn, shownRow } from '../selection/reachable-lines'
import { redrawSelectionMarks } from '../sheet-drawing/selection-marks'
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
    /** A factor: 1 is the natural size. */
    zyl_onZoomChanged: [zoom: number]
    /** Sheets have come, gone, or got other names or places, or were hidden or shown. */
    zyl_onSheetsChanged: []
  }
}

/** What the view asks of the command object that holds it. */
type BookViewEditor = Pick<
  EditorBase,
  'permits' | 'refuse' | 'raise' | 'reportError' | 'reportState' | 'zyl_undo' | 'zyl_redo'
>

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
  isStarting = false

  /** While the header of a page is edited, it is the editor of that. */
  cellEditor: CellTextEditor
  readonly autoCorrectOptions = new AutoCorrectOptions(this)
  readonly markedRanges = new MarkedRanges(this)
  readonly selectionLink = new ExternalSelectionLink(this)
  /** Of the page: undefined where there is none. */
  controller: GridInputController | undefined
  textInput: TextInputArea | undefined
  formulaBar: FormulaBar | undefined
  /** False while keys are for something else, such as a panel. */
  areKeysEnabled = true
  /** So many pixels of the canvas lie under a panel, at its lower edge or at its right one. */
  coveredHeight = 0
  coveredWidth = 0
  /** What covers all sheets; who changes it calls `requestMarks`. */
  overlaySources: SheetOverlaySources = {}

  /** Others are asked whether the cell may be edited. */
  isOpeningEditor = false
  /** The user is asked about the value that he has typed. */
  isAskingAboutInput = false
  /** What is selected for the formula that is edited. */
  picked: PickedCells | undefined
  /** What is selected for a dialog that asks for cells, while there is one. */
  dialogSelection: SheetSelection | undefined
  /** What the interface shows beside the pointer goes once for each place. */
  readonly hint: { timer: ReturnType<typeof setTimeout> | undefined; hasFired: boolean } = {
    timer: undefined,
    hasFired: false,
  }

  /** By the id of the sheet, since sheets move and go. */
  private readonly sheetViews = new Map<string, SheetGridView>()
  private readonly mathInfo = new SlicedWork()
  private editState: EditState = 'closed'
  private shownSheet: Worksheet | undefined
  private sheetList = ''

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
    this.cellEditor = new CellTextEditor(this)
    this.shownSheet = workbook.activeSheet
    this.sheetList = listOf(workbook)
    answerRequests(this)
  }

  /** Shows the active sheet. Making the canvas of the selection takes long on a phone: the cells are seen before. */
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

  /** Numbers, dates and formulas are written in another way. */
  localeChanged(): void {
    for (const view of this.sheetViews.values()) view.cellCache.clear()
    this.refreshSelectionInfo()
    this.requestDraw()
  }

  /** The page gets its elements back. */
  remove(): void {
    this.mathInfo.stop()
    clearTimeout(this.hint.timer)
    this.selectionLink.remove()
    this.controller?.remove()
    this.canvases.remove()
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
    selectShownCell(sheet)
    return view
  }

  /** Undefined for a sheet that was not shown yet. */
  findSheetView(sheetId: string): SheetGridView | undefined {
    return this.sheetViews.get(sheetId)
  }

  /** Another sheet is the active one, or what the active one shows has changed as a whole. */
  sheetShown(): void {
    const { activeSheet } = this.workbook
    const hasChanged = activeSheet !== this.shownSheet
    const before = hasChanged && this.shownSheet ? this.findSheetView(this.shownSheet.id) : undefined
    if (before) findDrawingObjects(before)?.leave()
    this.shownSheet = activeSheet
    this.requestDraw()
    if (!hasChanged || !activeSheet) return
    this.editor.raise('zyl_onActiveSheetChanged', activeSheet.index)
    this.bus.trigger('refreshSelectionName')
    this.refreshSelectionInfo()
  }

  // What changes

  /** A user's action has ended, or an undo. */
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
    this.editor.raise('zyl_onSheetsChanged')
  }

  /** The interface hears what is selected. */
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

  /** References of the edited formula are picked on the grid. */
  get isPickingReferences(): boolean {
    return this.cellEditor.isOpen && pickingPlace(this.cellEditor) !== undefined
  }

  /** What the handles and keys change now. */
  get shownSelection(): SheetSelection {
    const { dialogSelection, picked, workbook, activeSheetView } = this
    const isPicked = picked?.sheet === workbook.activeSheet && this.cellEditor.picked !== undefined
    return dialogSelection ?? (isPicked && picked ? picked.selection : activeSheetView.model.selection)
  }

  /** A character that is typed now opens the editor. */
  mayType(): boolean {
    const { editor, areKeysEnabled, dialogSelection, controller } = this
    return areKeysEnabled && !dialogSelection && !controller?.drag && editor.permits('edit')
  }

  /** The text or the caret is another one; undefined when the editor was closed. */
  editedTextChanged(text: string | undefined): void {
    const { cellEditor, formulaBar, textInput } = this
    const state = text === undefined ? 'closed' : cellEditor.isFormula ? 'formula' : 'text'
    if (state === 'formula' || state !== this.editState) this.requestMarks()
    if (state !== this.editState) {
      // The menu at the cell would cover what is typed.
      if (this.editState === 'closed') this.editor.raise('zyl_onHidePopMenu')
      this.editState = state
      this.editor.raise('zyl_onEditCell', state)
    }
    if (text !== undefined) formulaBar?.follow(cellEditor)
    // What was typed into the cell can be undone there.
    this.editor.reportState()
    textInput?.refresh()
    textInput?.move()
  }

  /** The sheet whose cell was edited is shown again: references may have been picked on others. */
  editingEnded(sheet: Worksheet | undefined): void {
    this.picked = undefined
    this.editedTextChanged(undefined)
    // The next tap on it opens the editor again.
    this.formulaBar?.blur()
    if (sheet && sheet !== this.workbook.activeSheet) this.workbook.showSheet(sheet)
    else this.refreshSelectionInfo()
  }

  /** Scrolls as little as is needed. True when the sheet has to be drawn, which it is in the next frame. */
  showCell(view: SheetGridView, { row, column }: CellPosition): boolean {
    const hasScrolled = scrollCellIntoView(view, row, column)
    if (hasScrolled) this.sheetScrolled()
    return hasScrolled
  }

  /** The active sheet shows another place, for which no finger has asked. */
  sheetScrolled(): void {
    this.controller?.sheetScrolled()
    this.requestDraw()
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

  /** The edited cell or text stays in view when the soft keyboard takes room away. */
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

/** Files may say that a cell is selected which nobody sees, or no sheet has. */
function selectShownCell(sheet: Worksheet): void {
  const { row, column } = sheet.selection.activeCell
  const isShown = wholeSheet.containsCell(row, column) && !sheet.isRowHidden(row) && !sheet.isColumnHidden(column)
  if (isShown) return
  const cell = { row: shownRow(sheet, 0, 1) ?? 0, column: shownColumn(sheet, 0, 1) ?? 0 }
  sheet.selection.reset(new CellRectangle(cell.column, cell.row), cell)
}

/** Equal as long as the tabs show the same. */
function listOf({ sheets }: Workbook): string {
  return sheets.map(({ id, name, isHidden }) => `${id}${isHidden ? '-' : '+'}${name}`).join('\n')
}
