import type { Point } from '../graphics/matrix-2d'
import { TouchMode } from '../input/touch/gestures'
import { MobileTouchManagerBase } from '../input/touch/mobile-touch-manager'
import { type DocumentPoint, MobileTouchDelegateBase, TouchMenuKind } from '../input/touch/touch-delegate'
import type { ScrollerState } from '../input/touch/touch-scroller'
import type { TextInputArea } from '../input/text-input/text-input-area'
import { scrollTo } from './page-scroll'
import { pinchZoomOf, zoomForWidth } from './page-zoom'
import type { PinchZoom } from './pinch-zoom'
import type { PagesOnScreen } from './pages-on-screen'
import { handleReach } from './selected-text'

export interface TouchedPages extends PagesOnScreen {
  readonly elements: PagesOnScreen['elements'] & { readonly touchArea: HTMLElement }
  readonly textInput?: TextInputArea
  /** Does at once what is marked for the next frame. */
  readonly frames: { flush(): void }
}

/** Scrolls and magnifies pages under fingers, whatever stands on them. */
export abstract class PagesTouchDelegate<Page extends TouchedPages> extends MobileTouchDelegateBase {
  protected readonly page: Page
  private readonly pinch: PinchZoom
  /** By how much the pages are scrolled further than the scroller has it. */
  private lift = 0

  constructor(page: Page) {
    super()
    this.page = page
    this.pinch = pinchZoomOf(page)
  }

  /** The last finger has left. */
  gestureEnded(): void {
    this.pinch.finish()
    this.page.contentResized()
  }

  override toScreen({ x, y, page = 0 }: DocumentPoint): Point {
    return this.page.view.toScreen({ x, y, page })
  }

  /** The menu of a selection that begins above the view stands at its upper edge. */
  override getContextMenuPosition(): Point & { kind: TouchMenuKind } {
    const { x, y, kind } = super.getContextMenuPosition()
    const { width, height } = this.page.view.size
    // Above the handle, which fingers want to hold next.
    const top = kind === TouchMenuKind.Text ? y - handleReach : y
    return { x: Math.max(0, Math.min(x, width)), y: Math.max(0, Math.min(top, height)), kind }
  }

  override scrollByOffset({ x, y }: ScrollerState): void {
    scrollTo(this.page, { x: -x, y: this.lift - y }, { isPulled: true })
    this.page.editor.raise('zyl_onScroll', -y)
    // This is a frame already.
    this.page.frames.flush()
  }

  /** A bar above the view has come or gone: pages that were scrolled stay where they are on the screen. */
  placeMoved(way: number): void {
    const { scroll } = this.page.view
    if (scroll.y <= 0) return
    const possible = Math.max(way, -scroll.y)
    this.lift += possible
    scrollTo(this.page, { x: scroll.x, y: scroll.y + possible }, { isPulled: true })
  }

  /** The scroller knows where the pages are. */
  forgetLift(): void {
    this.lift = 0
  }

  override getZoom(): number {
    return this.page.view.places.zoom
  }

  override setZoom(zoom: number, from: Point, to: Point): void {
    this.pinch.move(zoom, from, to)
    this.page.frames.flush()
  }
}

/** The fingers on pages below each other. */
export class PagesTouchManager<
  Page extends TouchedPages,
  Delegate extends PagesTouchDelegate<Page>,
> extends MobileTouchManagerBase {
  declare readonly delegate: Delegate
  protected readonly page: Page

  constructor(page: Page, delegate: Delegate) {
    super({ delegate, editor: page.editor, ...(page.textInput && { textInput: page.textInput }), checkPointers: true })
    this.page = page
    const { touchArea } = page.elements
    this.attach(touchArea, { scrollBars: true, horizontal: true, shrinkMode: 'scale' })
    const end = (event: PointerEvent): void => {
      if (event.pointerType === 'touch' && this.activePointers.size === 0) this.delegate.gestureEnded()
    }
    touchArea.addEventListener('pointerup', end)
    touchArea.addEventListener('pointercancel', end)
  }

  /** The scroller knows how large the pages are, and where they are now unless it moves them itself. */
  followPages(): void {
    const { scroller, mode, page } = this
    if (!scroller) return
    const { places, openSize, scroll } = page.view
    this.minZoom = Math.min(50, zoomForWidth(page, places.widestPage))
    scroller.setSizes(openSize, { width: places.contentWidth, height: places.contentHeight })
    page.editor.raise('zyl_onScrollRangeChanged', places.contentHeight - openSize.height)
    if (mode !== TouchMode.None || scroller.isMoving()) return
    scroller.setOffset(-scroll.x, -scroll.y)
    this.delegate.forgetLift()
  }
}
