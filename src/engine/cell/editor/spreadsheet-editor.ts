import { useHistory } from '../../common/base/history/history'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import type { EditorHistory } from '../../common/editor/editor-base'
import { loadFontList } from '../../common/libfont/font-loader'
import { setFontSettings } from '../../common/libfont/font-settings'
import { wholeSheet } from '../model/cell-rectangle'
import { displayedText } from '../model/cells/displayed-text'
import '../model/registrations'
import type { Workbook } from '../model/workbook'
import { createWorkbook } from '../model/workbook-opening'
import { BookView } from '../view/book/book-view'
import { fontsOfWorkbook } from './workbook-fonts'

/** The command object of spreadsheets: it holds the workbook and its view. Its commands stand in files beside this one. */
export class SpreadsheetEditor extends DocumentEditor {
  readonly kind = 'cell'
  /** The codec puts in the one that it has read. */
  workbook: Workbook
  /** Undefined until a workbook is open and its fonts are there. */
  view: BookView | undefined
  private readonly place: HTMLElement | undefined

  /** Without a place nothing is shown. */
  constructor(place?: HTMLElement) {
    super()
    this.place = place
    this.workbook = this.createWorkbook()
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.reportState())
    setFontSettings({ refreshView: () => this.view?.requestDraw() })
  }

  /** An empty one, whose events reach the interface. */
  createWorkbook(): Workbook {
    return createWorkbook((name, args) => Reflect.apply(this.raise, this, [name, ...args]))
  }

  get history(): EditorHistory {
    return this.workbook.history
  }

  async documentOpened(): Promise<void> {
    const { workbook, place } = this
    useHistory(workbook.history)
    await new Promise<void>(done => loadFontList(fontsOfWorkbook(workbook), done))
    if (workbook !== this.workbook) return
    this.view?.canvases.remove()
    this.view = new BookView(this, workbook, place)
    this.areaResized()
    this.view.canvases.flush()
  }

  areaResized(): void {
    const { place, view } = this
    if (place) view?.resize({ width: place.clientWidth, height: place.clientHeight })
  }

  commitPendingInput(): void {}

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

  protected refreshAfterUndoRedo(): void {
    this.view?.requestDraw()
  }
}
