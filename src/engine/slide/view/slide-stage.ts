import { platform, sizeCanvas } from '../../common/base/platform'
import type { DrawingView } from '../../common/drawing/control/owner'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { TrackDrawer } from '../../common/graphics/track-drawer'
import { imageLoader } from '../../common/images/image-loader'
import { openSizeOf, uncovered } from '../../common/page/covered-edges'
import type { PageHighlight } from '../../common/page/highlights'
import { PagePictures, type PlacedPage } from '../../common/page/page-pictures'
import { ShownPage } from '../../common/page/page-records'
import { besideCaret, distanceIntoView } from '../../common/page/page-scroll'
import type { TurnedRect } from '../../common/page/selected-text'
import type { ParagraphRuler, PagePoint, ViewPort } from '../../common/page/view-port'
import {
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
  type RulerContext,
} from '../../common/rulers/ruler-kinds'
import type { TableMarkup } from '../../word/tables/table-markup'
import type { PageRect } from '../../word/text/block-element'
import type { ChangedPart } from '../../word/blocks/typed-lines'
import type { PageSize, SlidePage } from '../model/slide-page'
import type { SlideEditorPage } from './slide-editor-page'
import { paintOverlay } from './stage-overlay'
import type { StageDrag, StagePress } from './stage-press'

/** Steps of a stage in a frame, in this order. */
export type StageStep = 'scroll' | 'pictures' | 'view' | 'overlay' | 'caret'

/** Position of a page in its view, in layout pixels. */
export interface StagePlace {
  /** Layout pixels for each mm. */
  readonly scale: number
  /** Upper left corner of the page when it isn't scrolled. */
  readonly corner: Point
  /** Smallest scroll offset, 0 or less. */
  readonly from: Point
  /** Largest scroll offset. */
  readonly to: Point
}

const nowhere: StagePlace = { scale: 1, corner: { x: 0, y: 0 }, from: { x: 0, y: 0 }, to: { x: 0, y: 0 } }

interface StageIds {
  readonly view: string
  readonly viewer: string
  readonly overlay: string
  readonly touchArea: string
}

/** Space between the edge of the view and a caret that was scrolled to, in layout pixels. */
const caretMargin = 10
/** Largest distance from the page that `toPage` returns, in page sizes. Points farther away are moved closer. */
const besidePage = 3

const shownPages = new WeakMap<SlidePage, ShownPage>()
let pageCount = 0

/** Returns the object that represents a page in the picture cache. Its index stays the same if the page is moved. */
function shownPageOf(page: SlidePage): ShownPage {
  const known = shownPages.get(page) ?? new ShownPage(pageCount++)
  shownPages.set(page, known)
  return known
}

/** View of one page: its picture, and above it the selection, the caret and what is being dragged. */
export abstract class SlideStage implements ViewPort, DrawingView {
  readonly host: SlideEditorPage
  readonly view: HTMLElement
  readonly viewer: HTMLElement
  /** Element above all others, which receives the touches. */
  readonly touchArea: HTMLElement
  readonly overlay: OverlayCanvas
  readonly drawer: TrackDrawer
  readonly pictures: PagePictures
  /** Whether frames are drawn around what is selected. Text that fills its page needs none. */
  readonly showsFrames: boolean = true
  /** Size of the view, in layout pixels. */
  size = { width: 0, height: 0 }
  covered = uncovered
  /** Distance by which the page is scrolled, in layout pixels. It exceeds the limits while a finger pulls the page. */
  scroll: Point = { x: 0, y: 0 }
  place: StagePlace = nowhere

  caret: TurnedRect | undefined = undefined
  selection: readonly TurnedRect[] = []
  composedText: readonly TurnedRect[] = []
  ruler: RulerContext = { kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph: undefined }
  /** Lines to which a dragged drawing snaps, in mm on the page. */
  snapLines: { readonly x: number | undefined; readonly y: number | undefined } | undefined = undefined
  /** Area that must be visible in the next frame. */
  private areaToShow: PageRect | undefined = undefined
  private readonly marked = new Set<StageStep>()
  private readonly seenPages = new Map<number, SlidePage>()
  /** Pages that were drawn before all their images had been loaded. */
  private readonly incomplete = new Set<SlidePage>()

  constructor(host: SlideEditorPage, parent: HTMLElement, ids: StageIds) {
    this.host = host
    const add = <Tag extends 'div' | 'canvas'>(to: HTMLElement, tag: Tag, id: string, style: string) => {
      const element = parent.ownerDocument.createElement(tag)
      element.id = id
      element.style.cssText = `position:absolute;${style}`
      to.append(element)
      return element
    }
    this.view = add(parent, 'div', ids.view, 'inset:0;overflow:clip')
    this.viewer = add(this.view, 'div', ids.viewer, 'inset:0')
    this.overlay = new OverlayCanvas(add(this.view, 'canvas', ids.overlay, 'left:0;top:0;pointer-events:none'))
    this.touchArea = add(this.view, 'div', ids.touchArea, 'inset:0')
    const { editor } = host
    this.pictures = new PagePictures(
      this.viewer,
      {
        drawPage: (index, graphics) => {
          const page = this.seenPages.get(index)
          if (page && imageLoader.isLacking(() => this.drawPage(graphics, page))) this.incomplete.add(page)
        },
        pageFailed: (_index, cause) => editor.raise('zyl_onInternalFailure', cause),
      },
      { isTransparent: true, hasEqualPieces: true },
    )
    this.drawer = new TrackDrawer(this.overlay, () => {
      const { x: left, y: top, width, height } = this.pageBox
      const size = this.page ? this.sizeOf(this.page) : { width: 1, height: 1 }
      return { left, top, right: left + width, bottom: top + height, ...size }
    })
  }

  /** Page that is shown now. */
  abstract get page(): SlidePage | undefined
  /** Handles a press. Returns the drag that follows the pointer, or undefined if nothing follows it. */
  abstract press(point: Point, press: StagePress): StageDrag | undefined
  abstract cursorAt(point: Point): string
  protected abstract measure(page: SlidePage): StagePlace
  protected abstract drawPage(renderer: RendererBase, page: SlidePage): void

  /** Returns the size that a page has in this view, in mm. */
  sizeOf(page: SlidePage): PageSize {
    return page.size
  }

  /** Called before the overlay is drawn, because the text of another drawing may be edited now. */
  followSelection?(): void
  /** Draws additional marks, below the frames of what is selected. */
  paintOwnMarks?(): void

  // Frames

  mark(...steps: readonly StageStep[]): void {
    for (const step of steps) this.marked.add(step)
    this.host.frames.mark(...steps)
  }

  /** Runs a step if it is marked. Returns whether it was. */
  run(step: StageStep): boolean {
    if (!this.marked.delete(step)) return false
    if (step === 'scroll') this.followContent()
    else if (step === 'pictures') this.updatePictures()
    else if (step === 'view') this.show()
    else if (step === 'overlay') paintOverlay(this)
    return true
  }

  /** Must be called when another page is shown or the position of the page has changed. */
  markAll(): void {
    this.mark('scroll', 'pictures', 'view', 'overlay', 'caret')
  }

  resize(width: number, height: number): void {
    this.size = { width, height }
    const { canvas } = this.overlay
    sizeCanvas(canvas, width, height)
    this.pictures.setView(canvas.width, canvas.height)
    this.markAll()
  }

  protected followContent(): void {
    const { areaToShow } = this
    this.measureAgain()
    this.areaToShow = undefined
    if (areaToShow) this.scrollToRect(areaToShow)
    else if (!this.isPulled) this.scrollBy(0, 0)
  }

  measureAgain(): void {
    this.place = this.page ? this.measure(this.page) : nowhere
  }

  /** Whether a finger moves the page, or the page still glides after a finger has released it. */
  protected get isPulled(): boolean {
    return false
  }

  /** Pages that are drawn in advance, in the order in which they are needed. */
  protected get otherPages(): readonly PlacedPage[] {
    return []
  }

  protected updatePictures(): void {
    const placed = [...this.placedPages, ...this.otherPages]
    this.pictures.keepOnly(placed)
    if (!this.pictures.update(placed, 1)) this.mark('pictures')
    this.mark('view')
  }

  protected show(): void {
    this.pictures.show(this.placedPages)
  }

  /** Current page, or none if there is no room for it. */
  protected get placedPages(): readonly PlacedPage[] {
    const { page, size } = this
    return page && size.width > 0 && size.height > 0 ? [this.placed(page, this.pageBox)] : []
  }

  protected placed(page: SlidePage, { x, y, width, height }: ReturnType<SlideStage['boxOf']>): PlacedPage {
    const { pixelRatio } = platform.screen
    const shown = shownPageOf(page)
    const { width: wide, height: high } = this.sizeOf(page)
    shown.setSize(wide, high)
    this.seenPages.set(shown.index, page)
    const pixels = (length: number): number => Math.round(length * pixelRatio)
    const rect = { x: pixels(x), y: pixels(y), width: pixels(width), height: pixels(height) }
    return { page: shown, rect: { ...rect, width: Math.max(rect.width, 1), height: Math.max(rect.height, 1) } }
  }

  /** Highlights on the page. The next change to the page removes them. */
  get highlights(): readonly PageHighlight[] {
    return this.page ? shownPageOf(this.page).highlights : []
  }

  pageChanged(): void {
    if (this.page) this.pagesChanged([[this.page, 'all']])
  }

  /** Called when pages have changed. Their pictures are drawn again when they become visible. */
  pagesChanged(pages: Iterable<readonly [SlidePage, ChangedPart]>): void {
    for (const [page, part] of pages) {
      const shown = shownPages.get(page)
      if (!shown) continue
      this.pictures.pageChanged(shown.index, shown.height, part === 'all' ? undefined : part)
      shown.highlights = []
      if (page === this.page) this.mark('scroll', 'pictures', 'overlay')
    }
  }

  /** Called when an image has been loaded late. Pages that were drawn without it are drawn again. */
  pictureCame(): void {
    this.pagesChanged(Array.from(this.incomplete, page => [page, 'all']))
    this.incomplete.clear()
  }

  // Positions

  boxOf({ width, height }: { readonly width: number; readonly height: number }) {
    const { corner, scale } = this.place
    return {
      x: corner.x - this.scroll.x,
      y: corner.y - this.scroll.y,
      width: Math.max(Math.round(width * scale), 1),
      height: Math.max(Math.round(height * scale), 1),
    }
  }

  /** Area of the page in the view, in layout pixels. */
  get pageBox(): ReturnType<SlideStage['boxOf']> {
    return this.boxOf(this.page ? this.sizeOf(this.page) : { width: 0, height: 0 })
  }

  /** Size of a layout pixel on the page, in mm. */
  get pixelSize(): number {
    return 1 / this.place.scale
  }

  /** Size of the part that no panel covers, in layout pixels. */
  get openSize(): { readonly width: number; readonly height: number } {
    return openSizeOf(this)
  }

  get visibleHeight(): number {
    return this.openSize.height * this.pixelSize
  }

  readonly visiblePages = { first: 0, last: 0 }

  get viewPort(): ViewPort {
    return this
  }

  toScreen({ x, y }: Point): Point {
    const { page, pageBox: box } = this
    const { width, height } = page ? this.sizeOf(page) : { width: 1, height: 1 }
    return { x: box.x + (x * box.width) / width, y: box.y + (y * box.height) / height }
  }

  /**
   * Converts a point of the view to a point on the page. The page number is always 0, because there is only one page.
   */
  toPage({ x, y }: Point): PagePoint {
    const { page, pageBox: box } = this
    const size = page ? this.sizeOf(page) : { width: 1, height: 1 }
    const along = (position: number, start: number, pixels: number, length: number): number =>
      Math.max(-besidePage * length, Math.min(((position - start) * length) / pixels, (1 + besidePage) * length)) || 0
    return { x: along(x, box.x, box.width, size.width), y: along(y, box.y, box.height, size.height), page: 0 }
  }

  // Scrolling

  /**
   * Scrolls the page. Returns false if it doesn't move.
   * The offset is rounded to device pixels, because the picture would be blurred otherwise.
   */
  scrollPage({ x, y }: Point, { isPulled = false } = {}): boolean {
    const { from, to } = this.place
    const { pixelRatio } = platform.screen
    const at = (target: number, before: number, least: number, most: number): number => {
      const position = Number.isFinite(target) ? target : before
      return Math.round((isPulled ? position : Math.max(least, Math.min(position, most))) * pixelRatio) / pixelRatio
    }
    const next = { x: at(x, this.scroll.x, from.x, to.x), y: at(y, this.scroll.y, from.y, to.y) }
    if (next.x === this.scroll.x && next.y === this.scroll.y) return false
    this.scroll = next
    this.mark('pictures', 'view', 'overlay', 'caret')
    this.host.rulersChanged()
    return true
  }

  scrollBy(x: number, y: number): boolean {
    return this.scrollPage({ x: this.scroll.x + x, y: this.scroll.y + y })
  }

  scrollTo(rect: PageRect): void {
    this.areaToShow = rect
    this.mark('scroll')
  }

  /** Scrolls after a turn of the mouse wheel, in layout pixels. */
  turnWheel(x: number, y: number): void {
    this.scrollBy(x, y)
  }

  /** Handles a press of the mouse, which can also hit handles and buttons. Fingers reach those in other ways. */
  pressMouse(point: Point, press: StagePress): StageDrag | undefined {
    return this.press(point, press)
  }

  private scrollToRect({ x, y, width, height }: PageRect): boolean {
    const from = this.toScreen({ x, y })
    const to = this.toScreen({ x: x + width, y: y + height })
    const { openSize, covered } = this
    // A point is that of a dragged drawing. The page moves in small steps then, so that the user can aim.
    const beside = width > 0 || height > 0 ? besideCaret : caretMargin
    return this.scrollBy(
      distanceIntoView(from.x - covered.left, to.x - covered.left, openSize.width - 2, beside),
      distanceIntoView(from.y, to.y, openSize.height, caretMargin),
    )
  }

  scrollAtEdge(point: PagePoint): void {
    this.scrollTo({ ...point, width: 0, height: 0 })
  }

  // Caret and selection

  /** Caret on the page. The rectangle is upright even if the text is rotated. */
  get caretOnPage(): PageRect | undefined {
    if (!this.caret) return undefined
    const { rect, transform } = this.caret
    if (!transform) return rect
    return { ...rect, x: transform.mapX(rect.x, rect.y), y: transform.mapY(rect.x, rect.y) }
  }

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    if (!caret && !this.caret) return
    this.caret = caret && { rect: caret, transform }
    this.host.caretMoved()
    this.mark('caret', 'overlay')
  }

  clearSelection(): void {
    if (this.selection.length === 0) return
    this.selection = []
    this.mark('overlay')
  }

  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void {
    this.selection = [...this.selection, { rect, transform }]
    this.mark('overlay')
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    if (rects.length === 0 && this.composedText.length === 0) return
    this.composedText = rects.map(rect => ({ rect, transform }))
    this.mark('overlay')
  }

  // Dragging

  redrawOverlay(): void {
    this.snapLines = undefined
    this.mark('overlay')
  }

  showSnapLines(_page: number, x: number | undefined, y: number | undefined): void {
    this.snapLines = { x, y }
    this.mark('overlay')
  }

  // Rulers. There are no columns, headers or footers on a slide.

  setRulerParagraph(paragraph: ParagraphRuler): void {
    this.setRuler({ kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph })
  }

  setRulerTable(table: TableMarkup, transform?: Readonly<Matrix2D>): void {
    this.setRuler({ kind: RULER_OBJECT_TYPE_TABLE, table, transform })
  }

  private setRuler(ruler: RulerContext): void {
    this.ruler = ruler
    this.mark('overlay')
    this.host.rulersChanged()
  }
}
