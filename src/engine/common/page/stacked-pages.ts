import type { PageRect } from '../../word/text/block-element'
import { platform, sizeCanvas } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import type { Point } from '../graphics/matrix-2d'
import type { TextInputArea } from '../input/text-input/text-input-area'
import type { CaretElement } from './caret-element'
import { areSameEdges, type CoveredEdges, isAnyCovered, ScrollBesidePanel, validEdges } from './covered-edges'
import { cursorValue } from './cursor-registry'
import type { FrameLoop } from './frame-loop'
import type { HandTool } from './hand-tool'
import type { PagePictures } from './page-pictures'
import { beginningOf, scrollBy, scrollTo, scrollToRect, tellCurrentPage } from './page-scroll'
import type { PageScrollBars } from './page-scroll-bars'
import { applyZoom, fittingZoom, setFirstZoom, zoomToFit } from './page-zoom'
import { findPlacedPages, type PagesOnScreen } from './pages-on-screen'
import type { PagesTouchDelegate, PagesTouchManager, TouchedPages } from './pages-touch'
import type { TurnedRect } from './selected-text'
import type { PageBand } from './view-port'
import { ZoomFitMode } from './zoom-fit-mode'

/** Step of a frame. The steps run in this order. */
export type StackStep = 'scroll' | 'pictures' | 'view' | 'overlay' | 'caret'

interface Size {
  readonly width: number
  readonly height: number
}

type StackView = PagesOnScreen['view'] & {
  size: Size
  readonly visiblePages: { readonly first: number; readonly last: number }
  readonly caret: TurnedRect | undefined
}

type StackElements = TouchedPages['elements'] & {
  /** Contains the pictures of the pages. */
  readonly viewer: HTMLElement
  readonly overlay: HTMLCanvasElement
}

type StackFingers = Pick<
  PagesTouchManager<TouchedPages, PagesTouchDelegate<TouchedPages>>,
  'scroller' | 'activePointers' | 'followPages' | 'placeMoved' | 'stopScrolling'
>

/** Shows pages of any kind below each other in an element, and keeps their positions, zoom and pictures consistent. */
export abstract class StackedPages implements PagesOnScreen {
  abstract readonly editor: PagesOnScreen['editor']
  abstract readonly view: StackView
  abstract readonly elements: StackElements
  abstract readonly pictures: PagePictures
  abstract readonly textInput: TextInputArea
  abstract readonly frames: Pick<FrameLoop<StackStep>, 'mark' | 'flush'>
  /**
   * Handles touches on devices where fingers are the main input. Undefined on other devices, which have scroll bars.
   */
  abstract readonly touch: StackFingers | undefined
  protected abstract readonly scrollBars: PageScrollBars | undefined
  protected abstract readonly caret: CaretElement

  /** Hand tool while it is switched on, otherwise undefined. */
  handTool: HandTool | undefined = undefined
  fitMode: ZoomFitMode = ZoomFitMode.None
  hasFirstZoom = false
  direction: 1 | -1 = 1
  told = { index: -1, count: 0 }

  private pixelRatio = 0
  private elementSize = { width: -1, height: -1 }
  /** Upper edge of the element in the browser window, in layout pixels. */
  private elementTop = 0
  private isStarted = false
  private hasOtherSizes = false
  /** Width of the widest page when the pages were last positioned, in mm. */
  private widestPage = 0
  /**
   * Distance from the centre line of the pages to the content that the last change of the view's size has kept in the
   * middle. It counts as long as the pages have this width and horizontal scroll position. All in layout pixels.
   */
  private keptMiddle: { readonly offset: number; readonly width: number; readonly scroll: number } | undefined =
    undefined
  private readonly scrollBesidePanel = new ScrollBesidePanel()
  private scrollTarget: { readonly rect: PageRect; readonly distance?: number | undefined } | undefined = undefined

  /**
   * Lays out everything in the element that isn't a page, such as rulers. Returns the size that is left for the pages.
   */
  protected layOutSurroundings(width: number, height: number): Size {
    return { width, height }
  }

  /**
   * Returns a visible rectangle that must still be visible after the view has changed its size, or undefined if there
   * is none.
   */
  protected rectToKeep(): PageRect | undefined {
    return undefined
  }

  /**
   * Returns the place of the selection or caret, which must be visible beside a panel. Returns undefined if nothing has
   * to be scrolled into view.
   */
  protected rectBesidePanel(): PageRect | undefined {
    return undefined
  }

  setCursor(name: string): void {
    this.elements.view.style.cursor = cursorValue(name)
  }

  viewToPlace({ x, y }: Point): Point {
    const { offsetLeft, offsetTop } = this.elements.view
    return { x: x + offsetLeft, y: y + offsetTop }
  }

  stopScrolling(): void {
    this.touch?.stopScrolling()
  }

  pagesMoved(): void {
    this.frames.mark('pictures', 'view', 'overlay', 'caret')
  }

  /** Called when the pages of another document are shown from now on. */
  documentReplaced(): void {
    this.pictures.clear()
    this.isStarted = false
    this.scrollBesidePanel.forget()
    this.view.scroll = { x: 0, y: 0 }
  }

  /** Returns a function that restores the zoom and the visible part after another document was shown. */
  holdPlace(): () => void {
    const { view, fitMode, hasFirstZoom } = this
    const { zoom } = view.places
    const { x, y } = this.scrollBesidePanel.positionWithoutPanel(view.scroll)
    const top = view.toPage({ x: view.size.width / 2 + x - view.scroll.x, y: y - view.scroll.y })
    return () => {
      if (!hasFirstZoom) {
        zoomToFit(this, fitMode)
        applyZoom(this, zoom)
      }
      if (!top) return
      const now = view.toScreen(top)
      scrollBy(this, now.x - view.size.width / 2, now.y)
    }
  }

  /** Called when the number of pages or their sizes have changed. */
  pagesResized(): void {
    this.pictures.dropFrom(this.view.places.count)
    if (!this.isStarted && this.view.places.count > 0) {
      this.isStarted = true
      this.widestPage = this.view.places.widestPage
      setFirstZoom(this)
      // A wide page further down doesn't push the first one aside. If the first one is wider than the view, its
      // beginning is shown.
      scrollTo(this, { x: beginningOf(this.view, 0), y: 0 })
    }
    this.hasOtherSizes = true
    this.frames.mark('scroll', 'pictures', 'view', 'overlay', 'caret')
  }

  pageChanged(page: number, band?: PageBand): void {
    const shown = this.view.places.at(page)
    if (shown) this.pictures.pageChanged(page, shown.height, band)
    const { first, last } = this.view.visiblePages
    if (first <= page && page <= last) this.frames.mark('pictures')
  }

  /**
   * Scrolls a rectangle into view in the next frame. If `distance` is given, the rectangle is placed that many mm below
   * the upper edge.
   */
  scrollTo(rect: PageRect, distance?: number): void {
    this.scrollTarget = { rect, distance }
    this.frames.mark('scroll')
  }

  // Sizes

  /**
   * Called when the size of the element or the pixel ratio may have changed. Content at the top of the view stays
   * there, and a visible caret stays visible.
   */
  resize(): void {
    const { view, elements } = this
    const { clientWidth, clientHeight } = elements.main
    const { pixelRatio } = platform.screen
    const isSame = clientWidth === this.elementSize.width && clientHeight === this.elementSize.height
    if (isSame && pixelRatio === this.pixelRatio) return
    this.elementSize = { width: clientWidth, height: clientHeight }
    const { width, height } = this.layOutSurroundings(clientWidth, clientHeight)
    const { top: elementTop } = elements.main.getBoundingClientRect()
    const distance = elementTop - this.elementTop
    this.elementTop = elementTop
    const keptRect = this.rectToKeep()
    const isWider = width !== view.size.width
    if (isWider) this.stopScrolling()
    const top = view.toPage({ x: view.size.width / 2, y: 0 })
    // Content in the middle of the view stays there, even beside wider pages. A phone that is turned and turned back
    // shows the same content again, although the pages could not be scrolled as far in between.
    const { contentWidth } = view.places
    const { keptMiddle: kept } = this
    const centerOffset =
      kept?.width === contentWidth && kept.scroll === view.scroll.x
        ? kept.offset
        : view.scroll.x + (view.size.width - Math.max(contentWidth, view.size.width)) / 2
    view.size = { width, height }
    view.scroll = { x: centerOffset + (Math.max(contentWidth, width) - width) / 2, y: view.scroll.y }
    sizeCanvas(elements.overlay, width, height)
    if (pixelRatio !== this.pixelRatio) this.pictures.clear()
    this.pixelRatio = pixelRatio
    this.pictures.setView(elements.overlay.width, elements.overlay.height)
    this.textInput.fitContainer(elements.view.id)
    if (isWider) applyZoom(this, fittingZoom(this))
    if (isWider && top && view.scroll.y > 0) {
      scrollTo(this, { x: view.scroll.x, y: view.scroll.y + view.toScreen(top).y })
    } else if (distance !== 0) this.touch?.placeMoved(distance)
    if (keptRect) this.scrollTarget = { rect: keptRect }
    this.hasOtherSizes = true
    this.frames.mark('scroll')
    this.pagesMoved()
    // Resizing has emptied the canvas, so everything is drawn immediately.
    this.frames.flush()
    this.keptMiddle = { offset: centerOffset, width: view.places.contentWidth, scroll: view.scroll.x }
  }

  /** Draws everything again, as if the pixel ratio had changed. */
  redrawAll(): void {
    this.pixelRatio = 0
    this.resize()
  }

  /**
   * Redraws the pages when the pixel ratio has changed, because of another screen or the browser's own zoom. The size
   * of the view can stay the same.
   */
  protected watchPixelRatio(): void {
    const window = this.elements.main.ownerDocument.defaultView
    const query = window?.matchMedia(`(resolution: ${platform.screen.pixelRatio}dppx)`)
    const changed = (): void => {
      this.resize()
      this.watchPixelRatio()
    }
    query?.addEventListener('change', changed, { once: true })
  }

  /** Called when a panel covers other parts of the view than before. The selection stays visible. */
  coverEdges(edges: CoveredEdges): void {
    const { view } = this
    const covered = validEdges(edges)
    if (areSameEdges(covered, view.covered)) return
    view.covered = covered
    this.scrollBesidePanel.coverChanged(isAnyCovered(covered), {
      getScroll: () => view.scroll,
      scrollTo: scroll => void scrollTo(this, scroll),
      findSelected: () => this.rectBesidePanel(),
      show: selected => {
        if (selected) this.scrollTo(selected)
        this.contentResized()
        this.followContent()
      },
    })
  }

  contentResized(): void {
    this.hasOtherSizes = true
    this.frames.mark('scroll')
  }

  // Frames

  /**
   * Keeps visible content in place when the width of the widest page has changed, which moves the common centre line of
   * all pages.
   */
  private followWidestPage(): void {
    const { places, size, scroll } = this.view
    const widthWith = (page: number): number => Math.max(page * places.scale, size.width)
    const distance = (widthWith(places.widestPage) - widthWith(this.widestPage)) / 2
    this.widestPage = places.widestPage
    if (distance !== 0) scrollTo(this, { x: scroll.x + distance, y: scroll.y })
  }

  protected followContent(): void {
    const { scrollTarget, view, touch } = this
    if (this.hasOtherSizes) {
      this.hasOtherSizes = false
      this.followWidestPage()
      applyZoom(this, fittingZoom(this))
      if (!touch?.scroller?.isMoving() && touch?.activePointers.size !== 1) scrollTo(this, view.scroll)
      touch?.followPages()
      this.scrollBars?.update({ isResized: true })
    }
    this.scrollTarget = undefined
    if (scrollTarget && scrollToRect(this, scrollTarget.rect, scrollTarget.distance)) touch?.followPages()
    tellCurrentPage(this)
  }

  protected updatePictures(): void {
    if (!this.pictures.update(findPlacedPages(this.view, this.direction), this.direction)) this.frames.mark('pictures')
    this.frames.mark('view')
  }

  protected showPages(): void {
    const { viewer, overlay } = this.elements
    viewer.style.background = editorSkin.colors['canvas-background']
    viewer.style.color = editorSkin.colors['canvas-page-border']
    this.scrollBars?.update()
    const placed = findPlacedPages(this.view, this.direction)
    this.pictures.show(placed.filter(({ rect }) => rect.y < overlay.height && rect.y + rect.height > 0))
  }

  /** Shows the caret, or hides it if nothing can be typed. */
  protected placeCaret(isTyping: boolean): void {
    const { caret, view } = this
    if (!view.caret || !isTyping) return caret.hide()
    const { rect, transform } = view.caret
    const { x, y, height, page, isLeftOfText } = rect
    const at = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
    caret.show(view.toScreen({ ...at, page }), height * view.places.scale, transform, isLeftOfText)
    this.textInput.move()
  }
}
