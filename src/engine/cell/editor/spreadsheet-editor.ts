import '../model/registrations'
import type { Workbook } from '../model/workbook'
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { useHistory } from '../../common/base/history/history'
import { xlsyCodec } from '../../common/binary/xlsy/xlsy-codec'
import { isInkAction } from '../../common/drawing/control/commands/drawing-actions'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import { followSteps, pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { registerDocumentCodec, registerFileWriter } from '../../common/editor/document-io/document-codecs'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { imageLoader } from '../../common/images/image-loader'
import { setMetricsMode } from '../../common/libfont/face-metrics'
import { loadFonts } from '../../common/libfont/font-loader'
import { setFontSettings } from '../../common/libfont/font-settings'
import { registerFunctionSeams } from '../formula/functions/function-seams'
import { wholeSheet } from '../model/cell-rectangle'
import { displayedText } from '../model/cells/displayed-text'
import { createWorkbook } from '../model/book/workbook-opening'
import { registerSheetSeams } from '../model/sheet-seams'
import { BookView } from '../view/book/book-view'
import { closeCellEditor, writeTypedSoFar } from '../view/book/cell-editing'
import { finishPendingHeights } from '../view/book/view-requests'
import { caretId } from '../view/cell-editor/editor-elements'
import { updateMarks } from '../view/clipboard/copy-marks'
import { refreshAfterProtectionChange } from '../view/commands/protected-range-check'
import { drawingFontsCame, drawingsBefore, selectedDrawingCells } from '../view/drawings/drawing-requests'
import { rowOfUnseenList } from '../view/filters/filter-changes'
import { showPageMarks } from '../view/print/page-marks'
import { printActiveSheet } from '../view/print/print-stream'
import { searchOf } from '../view/search/book-search'
import { fitsIntoView } from '../view/sheet/visible-range'
import { CellTextInput } from '../view/input/cell-text-input'
import { GridInputController } from '../view/input/grid-input-controller'
import { scrollBarWidth } from '../view/input/grid-scroll-bars'
import { csvWriter } from './csv-writer'
import { offerLinkUpdates } from './link-offer'
import { followDays } from './new-day'
import './control-code'
import './pivot-code'
import './slicer-code'
import { createCommentReporter } from './shown-comments'
import { SpreadsheetHistory } from './spreadsheet-history'
import { fontsOfWorkbook } from './workbook-fonts'
import { standardPalette, themePalette } from '../../common/drawing/format/interface-colors'

interface SpreadsheetPage {
  /** Element in which the sheets are shown. Its CSS position must not be `static`. */
  readonly parent: HTMLElement
  /** Whether the phone's keyboard is shown, as far as the app knows. */
  readonly isKeyboardShown?: () => boolean
}

/**
 * The editor of spreadsheets, which contains the workbook and its view. Its commands are defined in other files of this
 * folder.
 */
export class SpreadsheetEditor extends DocumentEditor {
  readonly kind = 'cell'
  readonly commentDataClass = zyl_CCommentData
  readonly comments = createCommentReporter(this)
  readonly history = new SpreadsheetHistory(this)
  /** The open workbook. The codec replaces it when a file is read. */
  workbook: Workbook
  /** View of the workbook, or undefined until a workbook is open and its fonts are loaded. */
  view: BookView | undefined
  /** Undefined if the editor has no page. */
  readonly textInput: TextInputArea | undefined
  private readonly page: SpreadsheetPage | undefined

  /** Without `page`, nothing is shown. */
  constructor(page?: SpreadsheetPage) {
    super()
    setMetricsMode('plain')
    this.page = page
    if (page) {
      const { parent, isKeyboardShown } = page
      this.textInput = new TextInputArea(parent.ownerDocument, {
        caretId,
        caretOrigin: () => this.view?.cellEditor.elements?.origin ?? { x: 0, y: 0 },
        ...(isKeyboardShown ? { isKeyboardShown } : {}),
      })
      listenToClipboardEvents(parent.ownerDocument, clipboardOf(this))
    }
    this.workbook = this.createWorkbook()
    if (page) followDays(this, page.parent.ownerDocument)
    offerLinkUpdates(this)
    // Typing and drags are not commands, so the state is reported after them.
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.reportState())
    this.zyl_registerCallback('zyl_onChangeProtectWorksheet', index => {
      if (this.view && index === this.workbook.activeSheetIndex) refreshAfterProtectionChange(this.view.activeSheetView)
    })
    registerDocumentCodec(xlsyCodec(this))
    registerFileWriter(csvWriter(this))
    registerFunctionSeams({ getDocumentTitle: ({ coreProps }) => this.documentTitle || (coreProps.props.title ?? '') })
    setFontSettings({ refreshView: () => this.view && drawingFontsCame(this.view) })
  }

  /** Returns an empty workbook that sends its events to the interface. */
  createWorkbook(): Workbook {
    return createWorkbook((name, args) => Reflect.apply(this.raise, this, [name, ...args]))
  }

  async documentOpened(): Promise<void> {
    const { workbook, view: before } = this
    this.view = undefined
    before?.remove()
    useHistory(workbook.history)
    registerSheetSeams({ getCurrentUserId: () => this.user.id || undefined })
    await loadFonts(fontsOfWorkbook(workbook))
    if (workbook === this.workbook) this.showWorkbook()
  }

  private showWorkbook(): void {
    const { workbook, page, textInput } = this
    const viewElement = page && newSheetPlace(page.parent)
    const view = new BookView(this, workbook, viewElement)
    this.view = view
    // The user's next step removes the button for paste options and the frame around copied cells. A paste removes
    // neither of them.
    followSteps(this, workbook.history.stepListeners, () => updateMarks(view))
    view.bus.handle('updateSpecialPaste', () => pasteOptionsOf(this).update())
    if (viewElement && textInput) {
      view.textInput = textInput
      textInput.setTarget(drawingsBefore(view, new CellTextInput(view, () => page?.isKeyboardShown?.() ?? false)))
      textInput.moveInto(placeId)
      view.controller = new GridInputController(view, viewElement)
    }
    this.fitView()
    view.start()
    imageLoader.onLatePicture = () => view.requestDraw()
    if (page) view.selectionLink.initLink(page.parent.ownerDocument)
    tellThemeColors(this)
  }

  areaResized(): void {
    this.fitView()
    // Resizing clears the canvases.
    this.view?.canvases.flush()
  }

  redrawAll(): void {
    this.view?.canvases.emptied()
    this.areaResized()
  }

  private fitView(): void {
    const { parent } = this.page ?? {}
    if (!parent || !this.view) return
    const bars = this.view.controller?.scrollBars ? scrollBarWidth : 0
    this.view.resize({ width: parent.clientWidth - bars, height: parent.clientHeight - bars })
    this.textInput?.fitContainer(placeId)
  }

  protected override writePages(renderer: DocumentRenderer): ErrorId | void {
    const { isCut } = printActiveSheet(this.workbook, renderer, this.documentTitle)
    if (this.view) showPageMarks(this.view.activeSheetView)
    this.view?.requestMarks()
    if (isCut) return c_oZylError.ID.PrintPageLimitError
  }

  commitPendingInput(): void {
    const { view } = this
    this.textInput?.keepComposed()
    if (!view) return
    writeTypedSoFar(view)
    finishPendingHeights(view)
  }

  /** Whether typed text, such as an incomplete formula, has not been written to its cell. */
  get hasUnwrittenInput(): boolean {
    return this.view?.cellEditor.isChanged === true
  }

  override finishInput(): boolean {
    const { view } = this
    this.textInput?.endComposition()
    if (!view) return true
    const isTaken = closeCellEditor(view)
    finishPendingHeights(view)
    return isTaken
  }

  /** Ends editing. Input that its cell doesn't accept is discarded, because it can't be written later. */
  override zyl_coAuthoringDisconnect(): void {
    super.zyl_coAuthoringDisconnect()
    if (this.view) closeCellEditor(this.view, { discards: true })
  }

  /**
   * Runs a step of undo or redo after finishing the heights of rows. Each step must begin with the heights that it
   * ended with, because drawings depend on them.
   */
  protected override replay(step: () => void): void {
    if (this.view) finishPendingHeights(this.view)
    super.replay(step)
  }

  override zyl_setLocale(language: string): void {
    super.zyl_setLocale(language)
    this.view?.localeChanged()
  }

  override zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    super.zyl_setSkin(skin)
    this.view?.requestDraw()
  }

  override zyl_selectSearchingResults(isShown: boolean): void {
    if (this.view) searchOf(this.view).highlight(isShown)
  }

  override zyl_enableKeyEvents(isOn: boolean): void {
    if (!this.view) return
    this.view.areKeysEnabled = isOn
    this.textInput?.refresh()
  }

  /** Undoes all changes and discards pending input. */
  override zyl_undoAllChanges(): void {
    if (this.view) closeCellEditor(this.view, { discards: true })
    super.zyl_undoAllChanges()
  }

  zyl_isDocumentModified(): boolean {
    return this.isDocumentModified()
  }

  /** Returns the first texts of the active sheet, row by row. Together they have at most `maxLength` characters. */
  zyl_getDocumentHead(maxLength: number): string {
    const texts: string[] = []
    let length = 0
    this.workbook.activeSheet?.visitExistingCells(wholeSheet, cell => {
      const text = displayedText(cell)
      if (text !== '') length += texts.push(text) > 1 ? text.length + 1 : text.length
      return length >= maxLength || undefined
    })
    return texts.join(' ').slice(0, maxLength)
  }

  /**
   * Scrolls to the cells or drawings that undo or redo has selected, unless some of them are visible. A single cell is
   * shown completely if there is room for it. If a filter has changed, its list is shown as well.
   */
  protected refreshAfterUndoRedo(): void {
    const { view } = this
    if (!view) return
    const { activeSheetView } = view
    const { selection } = activeSheetView.model
    const drawn = selectedDrawingCells(view)
    const ranges = drawn.length > 0 ? drawn : selection.ranges
    const cell = drawn[0] ? { row: drawn[0].r1, column: drawn[0].c1 } : selection.activeCell
    const isOneCell = drawn.length === 0 && selection.isSingleRange() && selection.activeRange.isOneCell()
    const isShownWhole = isOneCell && fitsIntoView(activeSheetView, cell)
    const isInSight = activeSheetView.panes().some(pane => ranges.some(range => range.intersects(pane.range)))
    const { replayedAction } = this.history
    if ((isShownWhole || !isInSight) && !isInkAction(replayedAction)) view.showCell(activeSheetView, cell)
    const row = rowOfUnseenList(activeSheetView, replayedAction)
    if (row !== undefined) view.showCell(activeSheetView, { row, column: cell.column })
    view.requestDraw()
  }
}

const placeId = 'ws-canvas-outer'

function newSheetPlace(parent: HTMLElement): HTMLElement {
  const element = parent.ownerDocument.createElement('div')
  element.id = placeId
  element.className = 'sheet-view'
  parent.append(element)
  return element
}

/** Sends the theme colours to the screens that offer them. */
function tellThemeColors(editor: SpreadsheetEditor): void {
  editor.raise('zyl_onThemeColors', themePalette({ theme: editor.workbook.theme }), standardPalette())
}
