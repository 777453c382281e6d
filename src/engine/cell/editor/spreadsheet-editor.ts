import '../model/registrations'
import type { Workbook } from '../model/workbook'
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { useHistory } from '../../common/base/history/history'
import { xlsyCodec } from '../../common/binary/xlsy/xlsy-codec'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import { followSteps, pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { registerDocumentCodec, registerFileWriter } from '../../common/editor/document-io/document-codecs'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { imageLoader } from '../../common/images/image-loader'
import { loadFonts } from '../../common/libfont/font-loader'
import { setFontSettings } from '../../common/libfont/font-settings'
import { findLocaleOfUser, neutralLocale, setCurrentLocale } from '../format/numbers/locales'
import { registerFunctionSeams } from '../formula/functions/function-seams'
import { wholeSheet } from '../model/cell-rectangle'
import { displayedText } from '../model/cells/displayed-text'
import { createWorkbook } from '../model/book/workbook-opening'
import { registerSheetSeams } from '../model/sheet-seams'
import { BookView } from '../view/book/book-view'
import { closeCellEditor, writeTypedSoFar } from '../view/book/cell-editing'
import { finishPendingHeights } from '../view/book/view-requests'
import { caretId } from '../view/cell-editor/editor-elements'
import { markCopiedCells } from '../view/clipboard/copy-marks'
import { refreshAfterProtectionChange } from '../view/commands/protected-range-check'
import { drawingFontsCame, drawingsBefore, selectedDrawingCells } from '../view/drawings/drawing-requests'
import { showPageMarks } from '../view/print/page-marks'
import { printActiveSheet } from '../view/print/print-stream'
import { searchOf } from '../view/search/book-search'
import { CellTextInput } from '../view/input/cell-text-input'
import { GridInputController } from '../view/input/grid-input-controller'
import { scrollBarWidth } from '../view/input/grid-scroll-bars'
import { csvWriter } from './csv-writer'
import { followDays } from './new-day'
import './control-code'
import './pivot-code'
import './slicer-code'
import { createCommentReporter } from './shown-comments'
import { SpreadsheetHistory } from './spreadsheet-history'
import { fontsOfWorkbook } from './workbook-fonts'
import { standardPalette, themePalette } from '../../common/drawing/format/interface-colors'

interface SpreadsheetPage {
  /** In which the sheets are shown. It has to be positioned. */
  readonly place: HTMLElement
  /** What the app knows about the phone's keyboard. */
  readonly isKeyboardShown?: () => boolean
}

/** The command object of spreadsheets: it holds the workbook and its view. Its commands stand in files beside this one. */
export class SpreadsheetEditor extends DocumentEditor {
  readonly kind = 'cell'
  readonly commentDataClass = zyl_CCommentData
  readonly comments = createCommentReporter(this)
  readonly history = new SpreadsheetHistory(this)
  /** The codec puts in the one that it has read. */
  workbook: Workbook
  /** Undefined until a workbook is open and its fonts are there. */
  view: BookView | undefined
  /** Undefined without a page. */
  readonly textInput: TextInputArea | undefined
  private readonly page: SpreadsheetPage | undefined

  /** Without a page nothing is shown. */
  constructor(page?: SpreadsheetPage) {
    super()
    this.page = page
    if (page) {
      const { place, isKeyboardShown } = page
      this.textInput = new TextInputArea(place.ownerDocument, {
        caretId,
        caretOrigin: () => this.view?.cellEditor.elements?.origin ?? { x: 0, y: 0 },
        ...(isKeyboardShown ? { isKeyboardShown } : {}),
      })
      listenToClipboardEvents(place.ownerDocument, clipboardOf(this))
    }
    this.workbook = this.createWorkbook()
    if (page) followDays(this, page.place.ownerDocument)
    // Typing and drags are no commands.
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.reportState())
    this.zyl_registerCallback('zyl_onChangeProtectWorksheet', index => {
      if (this.view && index === this.workbook.activeSheetIndex) refreshAfterProtectionChange(this.view.activeSheetView)
    })
    registerDocumentCodec(xlsyCodec(this))
    registerFileWriter(csvWriter(this))
    registerFunctionSeams({ getDocumentTitle: ({ coreProps }) => this.documentTitle || (coreProps.props.title ?? '') })
    setFontSettings({ refreshView: () => this.view && drawingFontsCame(this.view) })
  }

  /** An empty one, whose events reach the interface. */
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
    const place = page && newSheetPlace(page.place)
    const view = new BookView(this, workbook, place)
    this.view = view
    // What the user does next ends the offer to paste otherwise, and the frame around copied cells. A paste leaves both.
    followSteps(this, workbook.history.stepListeners, () => markCopiedCells(view, undefined))
    view.bus.handle('updateSpecialPaste', () => pasteOptionsOf(this).update())
    if (place && textInput) {
      view.textInput = textInput
      textInput.setTarget(drawingsBefore(view, new CellTextInput(view, () => page?.isKeyboardShown?.() ?? false)))
      textInput.moveInto(placeId)
      view.controller = new GridInputController(view, place)
    }
    this.fitView()
    view.start()
    imageLoader.onLatePicture = () => view.requestDraw()
    if (page) view.selectionLink.initLink(page.place.ownerDocument)
    tellThemeColors(this)
  }

  areaResized(): void {
    this.fitView()
    // Resizing empties the canvases.
    this.view?.canvases.flush()
  }

  private fitView(): void {
    const { place } = this.page ?? {}
    if (!place || !this.view) return
    const bars = this.view.controller?.scrollBars ? scrollBarWidth : 0
    this.view.resize({ width: place.clientWidth - bars, height: place.clientHeight - bars })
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

  /** Something that was typed is in no cell, such as half a formula. */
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

  /** What the cell does not take now, it never will. */
  override zyl_coAuthoringDisconnect(): void {
    super.zyl_coAuthoringDisconnect()
    if (this.view) closeCellEditor(this.view, { discards: true })
  }

  /** Drawings follow the heights of rows: each step begins with those that it ended with. */
  protected override replay(step: () => void): void {
    if (this.view) finishPendingHeights(this.view)
    super.replay(step)
  }

  override zyl_setLocale(language: string): void {
    super.zyl_setLocale(language)
    setCurrentLocale(findLocaleOfUser(language) ?? neutralLocale)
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

  /** What is being typed goes with the changes. */
  override zyl_undoAllChanges(): void {
    if (this.view) closeCellEditor(this.view, { discards: true })
    super.zyl_undoAllChanges()
  }

  zyl_isDocumentModified(): boolean {
    return this.isDocumentModified()
  }

  /** The first texts of the sheet that is shown, row by row. */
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

  /** Undo and redo select what they have changed; that has to be seen. */
  protected refreshAfterUndoRedo(): void {
    const { view } = this
    if (!view) return
    const { activeSheetView } = view
    const { selection } = activeSheetView.model
    const drawn = selectedDrawingCells(view)
    const ranges = drawn.length > 0 ? drawn : selection.ranges
    const isInSight = activeSheetView.panes().some(pane => ranges.some(range => range.intersects(pane.range)))
    const cell = drawn[0] ? { row: drawn[0].r1, column: drawn[0].c1 } : selection.activeCell
    if (!isInSight) view.showCell(activeSheetView, cell)
    view.requestDraw()
  }
}

const placeId = 'ws-canvas-outer'

function newSheetPlace(parent: HTMLElement): HTMLElement {
  const place = parent.ownerDocument.createElement('div')
  place.id = placeId
  place.className = 'sheet-view'
  parent.append(place)
  return place
}

/** The screens offer them. */
function tellThemeColors(editor: SpreadsheetEditor): void {
  editor.raise('zyl_onThemeColors', themePalette({ theme: editor.workbook.theme }), standardPalette())
}
