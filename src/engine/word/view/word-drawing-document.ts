import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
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
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'
import type { WordEditor } from '../editor/word-editor'
import type { TableMarkup } from '../tables/table-markup'
import type { PageRect } from '../text/block-element'
import { PagePlaces } from '../../common/page/page-places'
import type { ShownPage } from '../../common/page/page-records'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Pages look different. */
    zyl_onDocumentChanged: []
  }
}

/** What a view does in a frame, in this order. */
export type ViewStep = 'scroll' | 'pictures' | 'view' | 'overlay' | 'caret' | 'rulers'

/** Who shows the pages. */
export interface PageView {
  mark(...steps: readonly ViewStep[]): void
  /** From now on another document is shown. */
  documentReplaced(): void
  /** There are more or fewer pages, or they have other sizes. */
  pagesResized(): void
  /** There are more pages below those that are seen. */
  contentResized(): void
  pageChanged(page: number, band?: PageBand): void
  /** Moves the rectangle into sight, in the next frame; with a distance, to so many mm below the upper edge. */
  scrollTo(rect: PageRect, distance?: number): void
  /** The caret, or the text around it, is another one. */
  caretMoved(): void
  /** What the rulers show is another thing, or looks different. */
  rulersChanged(): void
}

/**
 * Stands between a text document and the page that shows it: knows where its pages are on the screen, and what has to be
 * drawn. Points on the screen are in layout pixels of the view.
 */
export class WordDrawingDocument implements ViewPort {
  readonly editor: WordEditor
  readonly places = new PagePlaces()
  /** Missing until the pages are shown. */
  view: PageView | undefined = undefined
  /** Of the part of the screen in which pages are seen, in layout pixels. */
  size = { width: 0, height: 0 }
  /** So much of its lower part lies under a panel. */
  coveredHeight = 0
  /** How far the pages are scrolled, in layout pixels; beyond their ends while a finger pulls. */
  scroll: Point = { x: 0, y: 0 }

  caret: TurnedRect | undefined = undefined
  composedText: readonly TurnedRect[] = []
  ruler: RulerContext = { kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph: undefined }
  /** While something is dragged that cannot leave its page, all points belong to that page. */
  fixedPage: number | undefined = undefined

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
    // Long documents get their pages while they are read: those below the view change nothing in it.
    const isSeen = count < before || this.visiblePages.last >= before || this.places.widestPage !== widestPage
    if (isSeen) this.view?.pagesResized()
    else this.view?.contentResized()
    if (isOther) this.checkThemeColors()
  }

  pageChanged(page: number, band?: PageBand): void {
    const { width, height } = sizeOfPage(this.editor.document)(page)
    if (this.places.setSize(page, width, height)) this.view?.pagesResized()
    this.view?.pageChanged(page, band)
    this.clearHighlights()
    this.editor.raise('zyl_onDocumentChanged')
  }

  /** In mm. */
  get pixelSize(): number {
    return 1 / this.places.scale
  }

  get visiblePages(): { readonly first: number; readonly last: number } {
    return findVisiblePages(this)
  }

  /** What no panel covers of the view, in layout pixels. */
  get openSize(): { readonly width: number; readonly height: number } {
    const { width, height } = this.size
    return { width, height: height - this.coveredHeight }
  }

  get caretOnPage(): PageRect | undefined {
    return this.caret && placeOnPage(this.caret.rect, this.caret.transform)
  }

  /** In mm. */
  get visibleHeight(): number {
    return this.openSize.height * this.pixelSize
  }

  /** Tells the screens the colours of the theme, if they are others than before. */
  checkThemeColors(): void {
    const { theme, colorMap } = this.editor.document
    this.palette.check({ theme, mapping: colorMap })
  }

  /** Writes all pages for paper, or for another program, and where its headings are. */
  buildPrintStream(renderer: DocumentRenderer): void {
    const { document } = this.editor
    finishLayout(document)
    const { title, creator, subject, keywords } = document.coreProps.props
    renderer.writeStrings({ title, author: creator, subject, keywords })
    const pages = document.pageRecords.map(({ width, height }, page) => {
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

  /** The upper left corner of a page on the screen. */
  cornerOf(page: ShownPage): Point {
    return cornerOf(this, page)
  }

  toScreen(place: PagePoint): Point {
    return placeToScreen(this, place)
  }

  toPage(point: Point): PagePoint | undefined {
    return screenToPlace(this, point, this.fixedPage)
  }

  // Caret and selection

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    this.caret = caret && { rect: caret, transform }
    this.view?.caretMoved()
  }

  /** What is selected is asked for when it is drawn, and only on visible pages. */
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

  /** Until it is switched off again, the rulers stay as they are; then they show what was set last. */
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
