import type { PageRect } from '../../word/text/block-element'
import { platform, sizeCanvas } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import type { TextInputArea } from '../input/text-input/text-input-area'
import type { CaretElement } from './caret-element'
import { cursorValue } from './cursor-registry'
import type { FrameLoop } from './frame-loop'
import type { HandTool } from './hand-tool'
import type { PagePictures } from './page-pictures'
import { beginningOf, scrollTo, scrollToRect, tellCurrentPage } from './page-scroll'
import type { PageScrollBars } from './page-scroll-bars'
import { applyZoom, fittingZoom, setFirstZoom } from './page-zoom'
import { findPlacedPages, type PagesOnScreen } from './pages-on-screen'
import type { PagesTouchDelegate, PagesTouchManager, TouchedPages } from './pages-touch'
import type { TurnedRect } from './selected-text'
import type { PageBand } from './view-port'
import { ZoomFitMode } from './zoom-fit-mode'

/** What is done in a frame, in this order. */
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
  /** Holds the pictures of the pages. */
  readonly viewer: HTMLElement
  readonly overlay: HTMLCanvasElement
}

type StackFingers = Pick<
  PagesTouchManager<TouchedPages, PagesTouchDelegate<TouchedPages>>,
  'scroller' | 'activePointers' | 'followPages'
> & { readonly delegate: { placeMoved(way: number): void } }

/** Shows pages below each other in an element, whatever they are pages of: keeps places, zoom and pictures in step. */
export abstract class StackedPages implements PagesOnScreen {
  abstract readonly editor: PagesOnScreen['editor']
  abstract readonly view: StackView
  abstract readonly elements: StackElements
  abstract readonly pictures: PagePictures
  abstract readonly textInput: TextInputArea
  abstract readonly frames: Pick<FrameLoop<StackStep>, 'mark' | 'flush'>
  /** Where fingers are the main way to point; elsewhere there are scroll bars. */
  abstract readonly touch: StackFingers | undefined
  protected abstract readonly scrollBars: PageScrollBars | undefined
  protected abstract readonly caret: CaretElement

  /** Only while it is switched on. */
  handTool: HandTool | undefined = undefined
  fitMode: ZoomFitMode = ZoomFitMode.None
  direction: 1 | -1 = 1
  told = { index: -1, count: 0 }

  private pixelRatio = 0
  private placeSize = { width: -1, height: -1 }
  /** On the screen. */
  private placeTop = 0
  private isStarted = false
  private hasOtherSizes = false
  /** In mm, when the pages were placed last. */
  private widestPage = 0
  private wanted: { readonly rect: PageRect; readonly distance?: number | undefined } | undefined = undefined

  /** What the pages leave of the element, such as for rulers, is placed. Answers what is left for the pages. */
  protected layOutPlace(width: number, height: number): Size {
    return { width, height }
  }

  /** What is seen now and has to be seen after the view has got another size. */
  protected rectToKeep(): PageRect | undefined {
    return undefined
  }

  setCursor(name: string): void {
    this.elements.view.style.cursor = cursorValue(name)
  }

  pagesMoved(): void {
    this.frames.mark('pictures', 'view', 'overlay', 'caret')
  }

  /** From now on other pages are shown. */
  documentReplaced(): void {
    this.pictures.clear()
    this.isStarted = false
    this.view.scroll = { x: 0, y: 0 }
  }

  /** There are more or fewer pages, or they have other sizes. */
  pagesResized(): void {
    this.pictures.dropFrom(this.view.places.count)
    if (!this.isStarted && this.view.places.count > 0) {
      this.isStarted = true
      this.widestPage = this.view.places.widestPage
      setFirstZoom(this)
      // A wide page further down doesn't push the first one aside. One that is wider than the view shows its beginning.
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

  /** Moves the rectangle into sight, in the next frame; with a distance, to so many mm below the upper edge. */
  scrollTo(rect: PageRect, distance?: number): void {
    this.wanted = { rect, distance }
    this.frames.mark('scroll')
  }

  // Sizes

  /** The element or the screen has changed. What stood at the top stays there, and a caret that was seen is seen. */
  resize(): void {
    const { view, elements } = this
    const { clientWidth, clientHeight } = elements.main
    const { pixelRatio } = platform.screen
    const isSame = clientWidth === this.placeSize.width && clientHeight === this.placeSize.height
    if (isSame && pixelRatio === this.pixelRatio) return
    this.placeSize = { width: clientWidth, height: clientHeight }
    const { width, height } = this.layOutPlace(clientWidth, clientHeight)
    const { top: placeTop } = elements.main.getBoundingClientRect()
    const way = placeTop - this.placeTop
    this.placeTop = placeTop
    const kept = this.rectToKeep()
    const isWider = width !== view.size.width
    const top = view.toPage({ x: view.size.width / 2, y: 0 })
    // What stands in the middle stays there, also beside wider pages.
    const { contentWidth } = view.places
    const wayAside = view.scroll.x + (view.size.width - Math.max(contentWidth, view.size.width)) / 2
    view.size = { width, height }
    view.scroll = { x: wayAside + (Math.max(contentWidth, width) - width) / 2, y: view.scroll.y }
    sizeCanvas(elements.overlay, width, height)
    if (pixelRatio !== this.pixelRatio) this.pictures.clear()
    this.pixelRatio = pixelRatio
    this.pictures.setView(elements.overlay.width, elements.overlay.height)
    this.textInput.fitContainer(elements.view.id)
    if (isWider) applyZoom(this, fittingZoom(this))
    if (isWider && top && view.scroll.y > 0) {
      scrollTo(this, { x: view.scroll.x, y: view.scroll.y + view.toScreen(top).y })
    } else if (way !== 0) this.touch?.delegate.placeMoved(way)
    if (kept) this.wanted = { rect: kept }
    this.hasOtherSizes = true
    this.frames.mark('scroll')
    this.pagesMoved()
    // Resizing has emptied the canvas.
    this.frames.flush()
  }

  /** Another screen, or the browser's own zoom, has other pixels at the same size of the view. */
  protected watchPixelRatio(): void {
    const window = this.elements.main.ownerDocument.defaultView
    const query = window?.matchMedia(`(resolution: ${platform.screen.pixelRatio}dppx)`)
    const changed = (): void => {
      this.resize()
      this.watchPixelRatio()
    }
    query?.addEventListener('change', changed, { once: true })
  }

  contentResized(): void {
    this.hasOtherSizes = true
    this.frames.mark('scroll')
  }

  // Frames

  /** Pages stand on one middle line, which a wider page moves. What is seen stays where it is. */
  private followWidestPage(): void {
    const { places, size, scroll } = this.view
    const widthWith = (page: number): number => Math.max(page * places.scale, size.width)
    const way = (widthWith(places.widestPage) - widthWith(this.widestPage)) / 2
    this.widestPage = places.widestPage
    if (way !== 0) scrollTo(this, { x: scroll.x + way, y: scroll.y })
  }

  protected followContent(): void {
    const { wanted, view, touch } = this
    if (this.hasOtherSizes) {
      this.hasOtherSizes = false
      this.followWidestPage()
      applyZoom(this, fittingZoom(this))
      if (!touch?.scroller?.isMoving() && touch?.activePointers.size !== 1) scrollTo(this, view.scroll)
      touch?.followPages()
      this.scrollBars?.update({ isResized: true })
      tellCurrentPage(this)
    }
    this.wanted = undefined
    if (wanted && scrollToRect(this, wanted.rect, wanted.distance)) touch?.followPages()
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

  /** Without one where nothing can be typed. */
  protected placeCaret(isTyping: boolean): void {
    const { caret, view } = this
    if (!view.caret || !isTyping) return caret.hide()
    const { rect, transform } = view.caret
    const { x, y, height, page } = rect
    const at = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
    caret.show(view.toScreen({ ...at, page }), height * view.places.scale, transform)
    this.textInput.move()
  }
}
