import { millimetresPerPoint } from '../../common/base/constants/units'
import { HandlerLists } from '../../common/base/handler-lists'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import type { PageHighlight } from '../../common/page/highlights'
import { PagePlaces } from '../../common/page/page-places'
import { findVisiblePages, placeToScreen, screenToPlace, type PagesView } from '../../common/page/pages-on-screen'
import type { TurnedRect } from '../../common/page/selected-text'
import type { PageBand, PagePoint, ViewPort } from '../../common/page/view-port'
import type { PageRect } from '../../word/text/block-element'
import { objectAt, type PdfPageObject } from '../document/page-object'
import {
  areaOnPage,
  getCenterPosition,
  getMostVisiblePage,
  getPageTransforms,
  getVisiblePart,
  shownSize,
  turnedBox,
  turnInMillimetres,
  type PageTransforms,
  type VisiblePart,
} from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { PdfEditor } from '../editor/pdf-editor'
import type { CPdfFile, FileViewer } from '../file/pdf-file'
import { PdfTextSearch } from '../file/text-search'
import type { PdfDestination, PdfLink, PdfOutlineEntry, PointRect } from '../module/rendering-module'
import { searchPages } from './found-places'
import { type CreateModule, loadModule } from './module-loading'
import { openFile } from './open-file'
import { TextExtraction } from './text-extraction'

/** What the viewer tells, with what the handlers get. */
interface ViewerEvents {
  onFileOpened: []
  onPagesCount: [count: number]
  onCurrentPageChanged: [index: number]
  onStructure: [outline: readonly PdfOutlineEntry[]]
  /** The file needs a password, or the one that was given is wrong: `openWithPassword` takes the next one. */
  onNeedPassword: [isWrong: boolean]
}

/** Who shows the pages of a viewer. */
export interface PdfPageView {
  /** Another file is shown, or none. */
  fileReplaced(): void
  pagesResized(): void
  /** The pages of the file have changed places, or others have come or gone. */
  pagesMovedInFile(): void
  pageChanged(page: number, band?: PageBand): void
  /** The file's own picture of a page is another one. */
  pictureOutdated(page: number): void
  /** What lies over the pages is another thing: the selection, or what was found. */
  overlayChanged(): void
  caretMoved(): void
  /** Moves the rectangle into sight; with a distance, to so many mm below the upper edge. */
  scrollTo(rect: PageRect, distance?: number): void
  readonly isMoving: boolean
}

/**
 * Shows one PDF file: opens it, knows where its pages are on the screen, and has its text read. Points on the screen are in layout
 * pixels of the view; pages are shown turned as the file says, and their places are in mm.
 */
export class CPdfViewer implements ViewPort, PagesView, FileViewer {
  readonly editor: PdfEditor
  readonly places = new PagePlaces()
  /** Missing until the pages are shown. */
  view: PdfPageView | undefined = undefined
  size = { width: 0, height: 0 }
  /** So much of its lower part lies under a panel. */
  coveredHeight = 0
  scroll: Point = { x: 0, y: 0 }

  /** Undefined until one is open. */
  file: CPdfFile | undefined = undefined
  outline: readonly PdfOutlineEntry[] = []
  readonly search: PdfTextSearch
  /** Whether found places are marked. */
  showsFound = false
  extraction: TextExtraction | undefined = undefined
  /** Waits until the text of all pages is read. */
  private afterReading: (() => void) | undefined = undefined

  caret: TurnedRect | undefined = undefined
  composedText: readonly TurnedRect[] = []
  /** Of texts that stand on the pages, not of the pages themselves. */
  selectedText: readonly TurnedRect[] = []

  private readonly handlers = new HandlerLists()
  private readonly loadModule: () => Promise<CreateModule>
  /** Ends an opening that waits for a password. */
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

  /** Ends when the file is shown, or when another one is opened; fails when it can't be opened. */
  async open(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    this.close()
    await openFile(this, await this.loadModule(), bytes)
  }

  /** For a file that needs a password: a wrong one is asked for again. */
  openWithPassword(password: string): void {
    const { waiting } = this
    if (!waiting) return
    waiting.file.openWithPassword(password)
    if (waiting.file.isPasswordNeeded) this.raise('onNeedPassword', true)
    else this.stopWaiting()
  }

  /** Ends when the password was right, or nobody waits for the file any more. */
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
    this.file = this.extraction = this.afterReading = this.caret = undefined
    this.outline = []
    this.places.setCount(0, () => ({ width: 0, height: 0 }))
    file?.close()
    this.view?.fileReplaced()
  }

  /** The file is open: its pages are placed, and their texts read. */
  show(file: CPdfFile): void {
    this.file = file
    file.viewer = this
    this.outline = file.outline
    this.view?.fileReplaced()
    const { pages } = this.editor.document
    this.places.setCount(pages.length, index => sizeInMillimetres(pages[index]!))
    this.view?.pagesResized()
    this.readTexts(file)
  }

  /** There are other pages, or in another order. */
  pagesMoved(): void {
    const { file, places } = this
    const { pages } = this.editor.document
    if (!file) return
    this.search.end()
    places.setCount(pages.length, index => sizeInMillimetres(pages[index]!))
    pages.forEach((page, index) => {
      const { width, height } = sizeInMillimetres(page)
      places.setSize(index, width, height)
    })
    this.view?.pagesMovedInFile()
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

  // What the file says

  fileRestarted(): void {
    if (!this.file) return
    const pages = [...this.file.pages.keys()]
    for (const page of pages) this.search.forgetPage(page)
    this.readTexts(this.file)
    this.pagesRepainted(pages)
  }

  pagesRepainted(pages: readonly number[]): void {
    for (const page of pages) this.pageChanged(page)
  }

  annotationsRepainted(pages: readonly number[]): void {
    for (const page of pages) this.view?.pictureOutdated(page)
  }

  formsRepainted(pages: readonly number[]): void {
    this.annotationsRepainted(pages)
  }

  selectionChanged(): void {
    this.view?.overlayChanged()
  }

  // Text

  get isMoving(): boolean {
    return this.view?.isMoving ?? false
  }

  get pageCount(): number {
    return this.places.count
  }

  get currentPage(): number {
    return getMostVisiblePage(this, 0).page
  }

  linesOf(page: number): ReturnType<CPdfFile['linesOf']> {
    return this.file?.linesOf(page)
  }

  pagesRead(pages: readonly number[]): void {
    if (this.search.isOpen) searchPages(this, pages)
  }

  allPagesRead(): void {
    const { afterReading } = this
    this.afterReading = undefined
    afterReading?.()
  }

  /** Runs a step as soon as the text of all pages is there. A later one takes its place. */
  whenAllRead(step: () => void): void {
    if (this.extraction?.isAllRead) step()
    else this.afterReading = step
  }

  /** Rectangles of the unturned page as they are shown. */
  shownBoxes(page: number, boxes: readonly PageHighlight[]): readonly PageHighlight[] {
    const entry = this.pageAt(page)
    return entry ? boxes.map(box => turnedBox(entry, box)) : []
  }

  // Pages on the screen

  get openSize(): { readonly width: number; readonly height: number } {
    const { width, height } = this.size
    return { width, height: height - this.coveredHeight }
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

  /** The page under a point of the screen, or the given one, and the place on it as if it were not turned, in mm. */
  screenToPage(point: Point, fixedPage?: number): PagePoint | undefined {
    const place = screenToPlace(this, point, fixedPage)
    const page = place && this.pageAt(place.page)
    const back = page && turnInMillimetres(page).inverse()
    return back && { page: place.page, x: back.mapX(place.x, place.y), y: back.mapY(place.x, place.y) }
  }

  getPageTransforms(index: number): PageTransforms | undefined {
    const page = this.pageAt(index)
    return page && getPageTransforms(this, index, page)
  }

  getVisiblePart(page: number): VisiblePart {
    return getVisiblePart(this, page)
  }

  getMostVisiblePage(fallback: number): VisiblePart {
    return getMostVisiblePage(this, fallback)
  }

  getCenterPosition(index: number, width: number, height: number): Point {
    const page = this.pageAt(index)
    return page ? getCenterPosition(this, index, page, width, height) : { x: 0, y: 0 }
  }

  /** The uppermost object under a point of the screen. */
  getObjectAt(point: Point): PdfPageObject | undefined {
    const place = this.screenToPage(point)
    const page = place && this.pageAt(place.page)
    return page && objectAt(page, { x: place.x / millimetresPerPoint, y: place.y / millimetresPerPoint })
  }

  getLinkAt(point: Point): PdfLink | undefined {
    const place = this.screenToPage(point)
    const page = place && this.pageAt(place.page)
    if (!page || !this.file) return undefined
    const [x, y] = [place.x / millimetresPerPoint, place.y / millimetresPerPoint]
    return page.entry
      .linksOf(this.file.module)
      .findLast(({ left, top, right, bottom }) => x >= left && x <= right && y >= top && y <= bottom)
  }

  /** Scrolls to where a link or an entry of the outline leads. Nothing happens when that page is gone. */
  followDestination(destination: PdfDestination): void {
    const page = this.file?.placesOfPages.get(destination.page)
    if (page !== undefined) this.goTo({ ...destination, page })
  }

  /** Scrolls to a place of a page as it stands now; to the top, where it names no point. */
  goTo({ page: index, x, y }: PdfDestination): void {
    const page = this.pageAt(index)
    if (!page) return
    const isNamed = (page.rotation % 180 === 0 ? y : x) !== undefined
    // The top of a turned page is another side of the unturned one.
    const turn = isNamed ? turnInMillimetres(page) : new Matrix2D()
    const [left, top] = isNamed ? [(x ?? 0) * millimetresPerPoint, (y ?? 0) * millimetresPerPoint] : [0, 0]
    const place = { x: turn.mapX(left, top), y: turn.mapY(left, top), width: 0, height: 0, page: index }
    // The gap above a page belongs to its beginning.
    this.view?.scrollTo(place, place.y <= 0 ? gapAbovePage : 0)
  }

  /** Brings a part of a page into sight, in points of the unturned page. */
  showArea(page: CPdfPage, area: PointRect): void {
    const { left: x, top: y, right, bottom } = areaOnPage(page, area)
    this.view?.scrollTo({ x, y, width: right - x, height: bottom - y, page: page.index })
  }

  // What texts on the pages say

  setPagesCount(): void {}

  pageChanged(page: number, band?: PageBand): void {
    this.view?.pageChanged(page, band)
  }

  /** From a text on a page to that page as it is shown. */
  private turned(rect: PageRect, transform?: Readonly<Matrix2D>): TurnedRect {
    const page = this.pageAt(rect.page)
    if (!page || page.rotation === 0) return { rect, transform }
    return { rect, transform: (transform?.copy() ?? new Matrix2D()).multiply(turnInMillimetres(page)) }
  }

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    this.caret = caret && this.turned(caret, transform)
    this.view?.caretMoved()
  }

  clearSelection(): void {
    this.selectedText = []
    this.view?.overlayChanged()
  }

  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void {
    this.selectedText = [...this.selectedText, this.turned(rect, transform)]
    this.view?.overlayChanged()
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    this.composedText = rects.map(rect => this.turned(rect, transform))
    this.view?.overlayChanged()
  }

  scrollTo(rect: PageRect, distance?: number): void {
    this.view?.scrollTo(rect, distance)
  }

  // There are no rulers

  setRulerParagraph(): void {}
  setRulerColumns(): void {}
  setRulerHeaderFooter(): void {}
  setRulerTable(): void {}
}

/** As it is shown. */
function sizeInMillimetres(page: CPdfPage): { readonly width: number; readonly height: number } {
  const { width, height } = shownSize(page)
  return { width: width * millimetresPerPoint, height: height * millimetresPerPoint }
}

/** In mm. */
const gapAbovePage = 3
