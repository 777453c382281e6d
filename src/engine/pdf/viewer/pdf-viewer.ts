import { millimetresPerPoint } from '../../common/base/constants/units'
import { HandlerLists } from '../../common/base/handler-lists'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import { openSizeOf, uncovered } from '../../common/page/covered-edges'
import type { PageHighlight } from '../../common/page/highlights'
import { PagePlaces } from '../../common/page/page-places'
import { findVisiblePages, placeToScreen, screenToPlace, type PagesView } from '../../common/page/pages-on-screen'
import type { TurnedRect } from '../../common/page/selected-text'
import { selectedTextRect } from '../../common/page/text-ends'
import type { PageBand, PagePoint, ViewPort } from '../../common/page/view-port'
import { scrollForReading } from '../../word/blocks/scroll-for-reading'
import type { PageRect } from '../../word/text/block-element'
import { objectAt, type PdfPageObject } from '../document/page-object'
import {
  areaOnPage,
  getCenterPosition,
  getMostVisiblePage,
  getPageTransforms,
  getVisiblePart,
  shownSizeInMillimetres,
  turnedBox,
  turnInMillimetres,
  type PageTransforms,
  type VisiblePart,
} from '../document/page-transforms'
import type { PlaceOfObject } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import type { PdfEditor } from '../editor/pdf-editor'
import type { CPdfFile, FileViewer } from '../file/pdf-file'
import { type ObjectText, PdfTextSearch } from '../file/text-search'
import type { PdfDestination, PdfLink, PdfOutlineEntry, PointRect } from '../module/rendering-module'
import { searchPages, textsOfObjects } from './found-places'
import { type CreateModule, loadModule } from './module-loading'
import { openFile } from './open-file'
import { TextExtraction } from './text-extraction'

/** Events of the viewer, with the arguments of their handlers. */
interface ViewerEvents {
  onFileOpened: []
  onPagesCount: [count: number]
  onCurrentPageChanged: [index: number]
  onStructure: [outline: readonly PdfOutlineEntry[]]
  /** Raised when the file needs a password, or when the last one was wrong. Call `openWithPassword` to continue. */
  onNeedPassword: [isWrong: boolean]
}

/** Shows the pages of a viewer on the screen. */
export interface PdfPageView {
  /** Called when another file is shown, or none. */
  fileReplaced(): void
  pagesResized(): void
  /** Called when pages of the file have been moved, added or removed. */
  pagesMovedInFile(): void
  pageChanged(page: number, band?: PageBand): void
  /** Called when the content of a page in the file has changed. */
  pictureOutdated(page: number): void
  /** Called when the picture of a page shows its objects in another way. */
  objectsOutdated(page: number): void
  /** Called when something above the pages has changed, such as the selection or the search results. */
  overlayChanged(): void
  caretMoved(): void
  /**
   * Scrolls until the rectangle is visible. If `distance` is given, the rectangle is that many mm below the upper edge.
   */
  scrollTo(rect: PageRect, distance?: number): void
  readonly isMoving: boolean
}

/**
 * Shows a single PDF file: opens it, knows where its pages are on the screen, and reads its text. Points on the screen
 * are in layout pixels of the view. Positions on a page are in mm, and include the rotation that the file sets for the
 * page.
 */
export class CPdfViewer implements ViewPort, PagesView, FileViewer {
  readonly editor: PdfEditor
  readonly places = new PagePlaces()
  /** Draws and scrolls the pages, the same object as `editor.page`. Undefined until the pages are shown. */
  pagesView: PdfPageView | undefined = undefined
  size = { width: 0, height: 0 }
  covered = uncovered
  scroll: Point = { x: 0, y: 0 }
  /** Page on which the user pressed or selected something last, or went to since then. It may have been removed. */
  usedPage: CPdfPage | undefined = undefined

  /** Undefined if no file is open. */
  file: CPdfFile | undefined = undefined
  outline: readonly PdfOutlineEntry[] = []
  readonly search: PdfTextSearch
  /** Whether all search results are highlighted, not only the current one. */
  showsFound = false
  extraction: TextExtraction | undefined = undefined
  /** Called when the text of all pages has been read. */
  private afterReading: (() => void) | undefined = undefined

  caret: TurnedRect | undefined = undefined
  composedText: readonly TurnedRect[] = []
  /** Selected parts of texts that have been added to pages, not of the page text itself. */
  selectedText: readonly TurnedRect[] = []

  private readonly handlers = new HandlerLists()
  private readonly loadModule: () => Promise<CreateModule>
  /** The file that waits for a password, with a function that ends the waiting. */
  private waiting: { readonly file: CPdfFile; readonly end: () => void } | undefined = undefined

  constructor(editor: PdfEditor, load = loadModule) {
    this.editor = editor
    this.loadModule = load
    this.search = new PdfTextSearch(this)
  }

  // Events

  on<Name extends keyof ViewerEvents>(name: Name, handler: (...args: ViewerEvents[Name]) => void): void {
    this.handlers.add(name, handler)
  }

  raise<Name extends keyof ViewerEvents>(name: Name, ...args: ViewerEvents[Name]): void {
    this.handlers.call(name, args)
  }

  // Files

  /**
   * Opens a file. The promise is fulfilled when the file is shown or another one is opened, and rejected if the file
   * can't be opened.
   */
  async open(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    this.close()
    await openFile(this, await this.loadModule(), bytes)
  }

  /** Enters the password of a file that waits for it. If it is wrong, the viewer asks again. */
  openWithPassword(password: string): void {
    const { waiting } = this
    if (!waiting) return
    waiting.file.openWithPassword(password)
    if (waiting.file.isPasswordNeeded) this.raise('onNeedPassword', true)
    else this.stopWaiting()
  }

  /** Returns a promise that is fulfilled when the password is correct, or when the file is no longer needed. */
  waitForPassword(file: CPdfFile): Promise<void> {
    return new Promise(end => (this.waiting = { file, end }))
  }

  private stopWaiting(): void {
    this.waiting?.end()
    this.waiting = undefined
  }

  close(): void {
    const { file, waiting } = this
    this.stopWaiting()
    waiting?.file.close()
    this.extraction?.stop()
    this.search.end()
    this.file = this.extraction = this.afterReading = this.caret = this.usedPage = undefined
    this.outline = []
    this.places.setCount(0, () => ({ width: 0, height: 0 }))
    file?.close()
    this.pagesView?.fileReplaced()
  }

  /** Shows an open file and starts reading its text. */
  show(file: CPdfFile): void {
    this.file = file
    file.viewer = this
    this.outline = file.outline
    this.pagesView?.fileReplaced()
    const { pages } = this.editor.document
    this.places.setCount(pages.length, index => shownSizeInMillimetres(pages[index]!))
    this.pagesView?.pagesResized()
    this.readTexts(file)
  }

  /** Called when pages have been moved, added or removed. */
  pagesMoved(): void {
    const { file, places } = this
    const { pages } = this.editor.document
    if (!file) return
    this.search.end()
    // The selection refers to pages by index.
    file.clearSelection()
    places.setCount(pages.length, index => shownSizeInMillimetres(pages[index]!))
    pages.forEach((page, index) => {
      const { width, height } = shownSizeInMillimetres(page)
      places.setSize(index, width, height)
    })
    this.pagesView?.pagesMovedInFile()
    this.readTexts(file)
    this.raise('onPagesCount', pages.length)
  }

  private readTexts(file: CPdfFile): void {
    this.extraction?.stop()
    this.extraction = new TextExtraction(file, this)
    this.extraction.start()
  }

  pageAt(index: number): CPdfPage | undefined {
    return this.editor.document.pages[index]
  }

  // Notifications from the file

  fileRestarted(): void {
    const { file } = this
    if (!file) return
    this.outline = file.outline
    this.raise('onStructure', this.outline)
    const pages = [...file.pages.keys()]
    for (const page of pages) this.search.forgetPage(page)
    this.readTexts(file)
    for (const page of pages) this.pagesView?.pictureOutdated(page)
    this.pagesRepainted(pages)
  }

  pagesRepainted(pages: readonly number[]): void {
    for (const page of pages) this.pageChanged(page)
  }

  annotationsRepainted(pages: readonly number[]): void {
    for (const page of pages) this.pagesView?.objectsOutdated(page)
  }

  formsRepainted(pages: readonly number[]): void {
    this.annotationsRepainted(pages)
  }

  selectionChanged(): void {
    this.pagesView?.overlayChanged()
  }

  // Text

  get isMoving(): boolean {
    return this.pagesView?.isMoving ?? false
  }

  get pageCount(): number {
    return this.places.count
  }

  /**
   * Index of the page that commands apply to: the one that the user used last if nearly all of it is visible, or else the
   * most visible one.
   */
  get currentPage(): number {
    const { index = -1 } = this.usedPage ?? {}
    const { y, b } = this.getVisiblePart(index)
    return index >= 0 && b - y > nearlyAll ? index : getMostVisiblePage(this)
  }

  linesOf(page: number): ReturnType<CPdfFile['linesOf']> {
    return this.file?.linesOf(page)
  }

  textsOn(index: number): readonly ObjectText[] {
    const page = this.pageAt(index)
    return page ? textsOfObjects(page) : []
  }

  pagesRead(pages: readonly number[]): void {
    if (this.search.isOpen) searchPages(this, pages)
  }

  allPagesRead(): void {
    const { afterReading } = this
    this.afterReading = undefined
    afterReading?.()
  }

  /** Calls `step` as soon as the text of all pages has been read. Replaces a step that is still waiting. */
  whenAllRead(step: () => void): void {
    if (this.extraction?.isAllRead) step()
    else this.afterReading = step
  }

  /** Converts rectangles from the unrotated page to the page as it is shown. */
  shownBoxes(page: number, boxes: readonly PageHighlight[]): readonly PageHighlight[] {
    const entry = this.pageAt(page)
    return entry ? boxes.map(box => turnedBox(entry, box)) : []
  }

  // Pages on the screen

  get openSize(): { readonly width: number; readonly height: number } {
    return openSizeOf(this)
  }

  get pixelSize(): number {
    return 1 / this.places.scale
  }

  get visibleHeight(): number {
    return this.openSize.height * this.pixelSize
  }

  get visiblePages(): { readonly first: number; readonly last: number } {
    return findVisiblePages(this)
  }

  toScreen(place: PagePoint): Point {
    return placeToScreen(this, place)
  }

  toPage(point: Point): PagePoint | undefined {
    return screenToPlace(this, point)
  }

  /**
   * Returns the page at a point of the screen and the position on it without its rotation, in mm. If `fixedPage` is
   * given, the position refers to that page.
   */
  screenToPage(point: Point, fixedPage?: number): PagePoint | undefined {
    const pagePoint = screenToPlace(this, point, fixedPage)
    const page = pagePoint && this.pageAt(pagePoint.page)
    const back = page && turnInMillimetres(page).inverse()
    return (
      back && { page: pagePoint.page, x: back.mapX(pagePoint.x, pagePoint.y), y: back.mapY(pagePoint.x, pagePoint.y) }
    )
  }

  /** Returns the same as `screenToPage`, but the page itself instead of its index, and the position in points. */
  pointOnPage(point: Point, fixedPage?: CPdfPage): (Point & { readonly page: CPdfPage }) | undefined {
    const pagePoint = this.screenToPage(point, fixedPage?.index)
    const page = pagePoint && this.pageAt(pagePoint.page)
    return page && { page, x: pagePoint.x / millimetresPerPoint, y: pagePoint.y / millimetresPerPoint }
  }

  getPageTransforms(index: number): PageTransforms | undefined {
    const page = this.pageAt(index)
    return page && getPageTransforms(this, index, page)
  }

  getVisiblePart(page: number): VisiblePart {
    return getVisiblePart(this, page)
  }

  getCenterPosition(index: number): Point {
    const page = this.pageAt(index)
    return page ? getCenterPosition(this, index, page) : { x: 0, y: 0 }
  }

  /** Returns the uppermost object at a point of the screen, or undefined if there is none. */
  getObjectAt(point: Point): PdfPageObject | undefined {
    const pagePoint = this.pointOnPage(point)
    return pagePoint && objectAt(pagePoint.page, pagePoint)
  }

  getLinkAt(point: Point): PdfLink | undefined {
    const { page, x = 0, y = 0 } = this.pointOnPage(point) ?? {}
    if (!page || !this.file) return undefined
    return page.entry
      .linksOf(this.file.module)
      .findLast(({ left, top, right, bottom }) => x >= left && x <= right && y >= top && y <= bottom)
  }

  /** Scrolls to the destination of a link or an outline entry. Does nothing if the page has been deleted. */
  followDestination(destination: PdfDestination): void {
    const page = this.file?.placesOfPages.get(destination.page)
    if (page !== undefined) this.goTo({ ...destination, page })
  }

  /**
   * Scrolls to a position on the page that currently has this index. Without a position, it scrolls to the top of the
   * page.
   */
  goTo({ page: index, x, y }: PdfDestination): void {
    const page = this.pageAt(index)
    if (!page) return
    this.usedPage = page
    const isNamed = (page.rotation % 180 === 0 ? y : x) !== undefined
    // The top of a rotated page corresponds to another side of the unrotated one, so only a given position is
    // transformed.
    const turn = isNamed ? turnInMillimetres(page) : new Matrix2D()
    const [left, top] = isNamed ? [(x ?? 0) * millimetresPerPoint, (y ?? 0) * millimetresPerPoint] : [0, 0]
    const rect = { x: turn.mapX(left, top), y: turn.mapY(left, top), width: 0, height: 0, page: index }
    // At the top of a page, the gap above it is shown as well.
    this.pagesView?.scrollTo(rect, rect.y <= 0 ? gapAbovePage : 0)
  }

  /** Scrolls until part of a page is visible. `area` is in points of the unrotated page. */
  showArea(page: CPdfPage, area: PointRect): void {
    this.usedPage = page
    this.pagesView?.scrollTo(rectOnPage(page, area))
  }

  /** Whether at least a part of an object is visible. */
  isVisible({ page, bounds }: PlaceOfObject): boolean {
    const rect = rectOnPage(page, bounds)
    const { width, height } = this.openSize
    const { left } = this.covered
    const from = this.toScreen(rect)
    const to = this.toScreen({ x: rect.x + rect.width, y: rect.y + rect.height, page: rect.page })
    return to.x > left && from.x < left + width && to.y > 0 && from.y < height
  }

  /** Scrolls to the first of these places, unless one of them is visible. */
  showOneOf(places: readonly PlaceOfObject[]): void {
    const [first] = places
    if (first && !places.some(place => this.isVisible(place))) {
      scrollForReading(this, rectOnPage(first.page, first.bounds))
    }
  }

  /** Scrolls until a cursor is visible. `transform` is that of its text. */
  showCursor(cursor: PageRect, transform: Readonly<Matrix2D> | undefined): void {
    const { rect, transform: toPage } = this.turned(cursor, transform)
    this.pagesView?.scrollTo(selectedTextRect({ start: rect }, toPage))
  }

  /** Position of the caret, or of the beginning of the selection, on its page as it is shown. */
  get cursorOnPage(): PageRect | undefined {
    const cursor = this.selectedText[0] ?? this.caret
    return cursor && selectedTextRect({ start: cursor.rect }, cursor.transform)
  }

  // Notifications from texts on the pages

  pageChanged(page: number, band?: PageBand): void {
    this.search.objectsChanged(page)
    this.pagesView?.pageChanged(page, band)
  }

  /** Converts a rectangle in a text to the page as it is shown, including its rotation. */
  private turned(rect: PageRect, transform?: Readonly<Matrix2D>): TurnedRect {
    const page = this.pageAt(rect.page)
    if (!page || page.rotation === 0) return { rect, transform }
    return { rect, transform: (transform?.copy() ?? new Matrix2D()).multiply(turnInMillimetres(page)) }
  }

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    this.caret = caret && this.turned(caret, transform)
    this.pagesView?.caretMoved()
  }

  clearSelection(): void {
    this.selectedText = []
    this.pagesView?.overlayChanged()
  }

  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void {
    this.selectedText = [...this.selectedText, this.turned(rect, transform)]
    this.pagesView?.overlayChanged()
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    this.composedText = rects.map(rect => this.turned(rect, transform))
    this.pagesView?.overlayChanged()
  }

  scrollTo(rect: PageRect, distance?: number): void {
    this.pagesView?.scrollTo(rect, distance)
  }
}

/** Converts an area in points of the unrotated page to the page as it is shown. */
function rectOnPage(page: CPdfPage, area: PointRect): PageRect {
  const { left: x, top: y, right, bottom } = areaOnPage(page, area)
  return { x, y, width: right - x, height: bottom - y, page: page.index }
}

/** Share of a page's height. If more is visible, the page can be used without scrolling to it. */
const nearlyAll = 0.9

/** Height of the gap that is shown above a page when it is scrolled to its top, in mm. */
const gapAbovePage = 3
