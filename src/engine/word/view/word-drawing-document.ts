import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { openSizeOf, uncovered } from '../../common/page/covered-edges'
import { cornerOf, findVisiblePages, placeToScreen, screenToPlace } from '../../common/page/pages-on-screen'
import { printPages } from '../../common/page/print-pages'
import type { TurnedRect } from '../../common/page/selected-text'
import { ThemePaletteSender } from '../../common/page/theme-palette'
import type {
  ColumnsRuler,
  HeaderFooterRuler,
  PageBand,
  PagePoint,
  ParagraphRuler,
  ViewPort,
} from '../../common/page/view-port'
import {
  RULER_OBJECT_TYPE_COLUMNS,
  RULER_OBJECT_TYPE_FOOTER,
  RULER_OBJECT_TYPE_HEADER,
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
  type RulerContext,
} from '../../common/rulers/ruler-kinds'
import type { Document } from '../document/document'
import { DocumentOutline } from '../document/fields/document-outline'
import { placeOnPage } from '../document/selection-display'
import { drawingsOf } from '../drawings/drawings-manager'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'
import type { WordEditor } from '../editor/word-editor'
import type { TableMarkup } from '../tables/table-markup'
import type { PageRect } from '../text/block-element'
import { PagePlaces } from '../../common/page/page-places'
import type { ShownPage } from '../../common/page/page-records'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when pages have changed their appearance. */
    zyl_onDocumentChanged: []
  }
}

/** Steps in which a view updates what it shows in a frame, in their order. */
export type ViewStep = 'scroll' | 'pictures' | 'view' | 'overlay' | 'caret' | 'rulers'

/** View that shows the pages. */
export interface PageView {
  mark(...steps: readonly ViewStep[]): void
  /** Called when another document is shown. */
  documentReplaced(): void
  /** Called when the number of pages or their sizes have changed. */
  pagesResized(): void
  /** Called when pages have been added below the visible ones. */
  contentResized(): void
  pageChanged(page: number, band?: PageBand): void
  /**
   * Scrolls the rectangle into view in the next frame. If `distance` is given, the rectangle is placed that many mm
   * below the upper edge.
   */
  scrollTo(rect: PageRect, distance?: number): void
  /** Called when the caret or the text around it has changed. */
  caretMoved(): void
  /** Called when the rulers must show something else or change their appearance. */
  rulersChanged(): void
}

/**
 * Connects a text document with the page that shows it. Contains the positions of the document's pages on the screen,
 * and what must be drawn. Points on the screen are in layout pixels of the view.
 */
export class WordDrawingDocument implements ViewPort {
  readonly editor: WordEditor
  readonly places = new PagePlaces()
  /** Undefined until the pages are shown. */
  view: PageView | undefined = undefined
  /** Size of the screen area that shows the pages, in layout pixels. */
  size = { width: 0, height: 0 }
  covered = uncovered
  /** Scroll position of the pages, in layout pixels. It is beyond their ends while a finger pulls them there. */
  scroll: Point = { x: 0, y: 0 }

  caret: TurnedRect | undefined = undefined
  composedText: readonly TurnedRect[] = []
  ruler: RulerContext = { kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph: undefined }

  private readonly palette = new ThemePaletteSender(
    ({ theme, standard }) => this.editor.raise('zyl_onThemeColors', theme, standard),
    { isForText: true },
  )
  private shown: Document | undefined = undefined
  private areRulersDeferred = false
  private deferredRuler: RulerContext | undefined = undefined

  constructor(editor: WordEditor) {
    this.editor = editor
  }

  // Pages

  setPagesCount(count: number): void {
    const { document } = this.editor
    const isOther = document !== this.shown
    if (isOther) {
      this.places.setCount(0, sizeOfPage(document))
      this.view?.documentReplaced()
    }
    this.shown = document
    if (!isOther && count === this.places.count) return
    const { count: before, widestPage } = this.places
    this.places.setCount(count, sizeOfPage(document))
    // Pages are added to long documents while they are read. Pages below the view change nothing in it.
    const isSeen = count < before || this.visiblePages.last >= before || this.places.widestPage !== widestPage
    if (isSeen) this.view?.pagesResized()
    else this.view?.contentResized()
    if (isOther) this.checkThemeColors()
  }

  pageChanged(page: number, band?: PageBand): void {
    const { width, height } = sizeOfPage(this.editor.document)(page)
    if (this.places.setSize(page, width, height)) this.view?.pagesResized()
    this.view?.pageChanged(page, band)
    // A selected drawing may have moved to this page, or away from it. Its frame is above the pages.
    if (drawingsOf(this.editor.document)?.selectedDrawings.length) this.view?.mark('overlay')
    this.clearHighlights()
    this.editor.raise('zyl_onDocumentChanged')
  }

  /** Size of a layout pixel on the page, in mm. */
  get pixelSize(): number {
    return 1 / this.places.scale
  }

  get visiblePages(): { readonly first: number; readonly last: number } {
    return findVisiblePages(this)
  }

  /** Size of the view without the part that a panel covers, in layout pixels. */
  get openSize(): { readonly width: number; readonly height: number } {
    return openSizeOf(this)
  }

  get caretOnPage(): PageRect | undefined {
    return this.caret && placeOnPage(this.caret.rect, this.caret.transform)
  }

  /** Height of the part of a page that fits into the view, in mm. */
  get visibleHeight(): number {
    return this.openSize.height * this.pixelSize
  }

  /** Sends the colours of the theme to the screens if they have changed. */
  checkThemeColors(): void {
    const { theme, colorMap } = this.editor.document
    this.palette.check({ theme, mapping: colorMap })
  }

  /** Writes all pages for printing or for another program, together with the positions of the headings. */
  buildPrintStream(renderer: DocumentRenderer): void {
    const { document } = this.editor
    finishLayout(document)
    const { title, creator, subject, keywords } = document.coreProps.props
    renderer.writeStrings({ title, author: creator, subject, keywords })
    const pages = document.pages.map(({ width, height }, page) => {
      return { width, height, draw: (target: RendererBase) => drawDocumentPage(document, page, target) }
    })
    printPages(renderer, pages)
    const headings = new DocumentOutline(document).outline
    renderer.writeOutline(headings.flatMap(({ level, text, place }) => (place ? [{ level, text, ...place }] : [])))
  }

  clearHighlights(): void {
    const highlighted = this.places.pages.filter(({ highlights }) => highlights.length > 0)
    for (const page of highlighted) page.highlights = []
    if (highlighted.length > 0) this.view?.mark('overlay')
  }

  // Points

  /** Returns the upper left corner of a page on the screen. */
  cornerOf(page: ShownPage): Point {
    return cornerOf(this, page)
  }

  toScreen(place: PagePoint): Point {
    return placeToScreen(this, place)
  }

  toPage(point: Point): PagePoint | undefined {
    return screenToPlace(this, point)
  }

  // Caret and selection

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    this.caret = caret && { rect: caret, transform }
    this.view?.caretMoved()
  }

  /** Only requests drawing, because the selection is read when it is drawn, and only on visible pages. */
  clearSelection(): void {
    this.view?.mark('overlay')
  }

  addSelectionRect(): void {
    this.view?.mark('overlay')
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    if (rects.length === 0 && this.composedText.length === 0) return
    this.composedText = rects.map(rect => ({ rect, transform }))
    this.view?.mark('overlay')
  }

  scrollTo(rect: PageRect, distance?: number): void {
    this.view?.scrollTo(rect, distance)
  }

  // Rulers

  setRulerParagraph(paragraph: ParagraphRuler): void {
    this.setRuler({ kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph })
  }

  setRulerColumns(columns: ColumnsRuler): void {
    this.setRuler({ kind: RULER_OBJECT_TYPE_COLUMNS, columns })
  }

  setRulerHeaderFooter(edges: HeaderFooterRuler): void {
    this.setRuler({ kind: edges.isHeader ? RULER_OBJECT_TYPE_HEADER : RULER_OBJECT_TYPE_FOOTER, edges })
  }

  setRulerTable(table: TableMarkup, transform?: Readonly<Matrix2D>): void {
    this.setRuler({ kind: RULER_OBJECT_TYPE_TABLE, table, transform })
  }

  /** Freezes the rulers while `isOn` is true. Afterwards they show what was set last. */
  deferRulers(isOn: boolean): void {
    this.areRulersDeferred = isOn
    const { deferredRuler } = this
    this.deferredRuler = undefined
    if (!isOn && deferredRuler) this.setRuler(deferredRuler)
  }

  private setRuler(context: RulerContext): void {
    if (this.areRulersDeferred) {
      this.deferredRuler = context
      return
    }
    this.ruler = context
    this.view?.rulersChanged()
  }
}

function sizeOfPage(document: Document): (page: number) => { readonly width: number; readonly height: number } {
  return page => {
    const { xLimit, yLimit } = document.getPageFrame(page)
    return { width: xLimit, height: yLimit }
  }
}
