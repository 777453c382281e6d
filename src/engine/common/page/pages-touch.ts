import type { Point } from '../graphics/matrix-2d'
import { cancelLongPress, TouchMode } from '../input/touch/gestures'
import { MobileTouchManagerBase } from '../input/touch/mobile-touch-manager'
import {
  type DocumentPoint,
  type MenuPlace,
  menuPlaceWithin,
  MobileTouchDelegateBase,
  TouchMenuKind,
} from '../input/touch/touch-delegate'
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
  /** Frames of the view. `flush` immediately runs everything that is marked for the next one. */
  readonly frames: { flush(): void }
  /** Converts a point of the view to a point of the element around it, in which menus are placed. */
  viewToPlace(point: Point): Point
}

/** Scrolls and zooms pages by touch, whatever they contain. */
export abstract class PagesTouchDelegate<Page extends TouchedPages> extends MobileTouchDelegateBase {
  protected readonly page: Page
  private readonly pinch: PinchZoom
  /** Distance by which the pages are scrolled farther than the scroller knows, in layout pixels. */
  private lift = 0

  constructor(page: Page) {
    super()
    this.page = page
    this.pinch = pinchZoomOf(page)
  }

  /** Called when the last finger has left the screen. */
  gestureEnded(): void {
    this.pinch.finish()
    this.page.contentResized()
  }

  override toScreen({ x, y, page = 0 }: DocumentPoint): Point {
    return this.page.view.toScreen({ x, y, page })
  }

  /**
   * Returns the position of the context menu in the element around the view, limited to the view. For example, the menu
   * of a selection that begins above the view is at its upper edge.
   */
  override getContextMenuPosition(): MenuPlace {
    const selected = super.getContextMenuPosition()
    // The menu doesn't cover the handles, which the user often drags next.
    const reach = selected.kind === TouchMenuKind.Text ? handleReach : 0
    const { y, height } = selected
    const place = menuPlaceWithin({ ...selected, y: y - reach, height: height + 2 * reach }, this.page.view.size)
    return { ...place, ...this.page.viewToPlace(place) }
  }

  override scrollByOffset({ x, y, endY }: ScrollerState): void {
    // Without this limit, the pages would stop before their ends or beyond them.
    const room = Math.max(0, Math.min(-y, y - endY))
    this.lift = Math.max(-room, Math.min(this.lift, room))
    scrollTo(this.page, { x: -x - this.page.view.covered.left, y: this.lift - y }, { isPulled: true })
    this.page.editor.raise('zyl_onScroll', -y)
    // The scroller mostly calls this in a frame. Drawing in the same frame follows the finger sooner.
    this.page.frames.flush()
  }

  /** Keeps pages that were scrolled at their place on the screen when the view has moved by `distance` layout pixels. */
  placeMoved(distance: number): void {
    const { scroll } = this.page.view
    if (scroll.y <= 0) return
    const possible = Math.max(distance, -scroll.y)
    this.lift += possible
    scrollTo(this.page, { x: scroll.x, y: scroll.y + possible }, { isPulled: true })
  }

  /** Called when the scroller has received the position of the pages. */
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

/** Handles touches on pages below each other. */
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

  /** Called when the view has moved by `distance` layout pixels, because a bar above it was shown or hidden. */
  placeMoved(distance: number): void {
    if (this.gesture) this.gesture.elementShift += distance
    this.delegate.placeMoved(distance)
  }

  /** Stops pages that glide, or that a finger scrolls. The finger has no effect until it is lifted. */
  stopScrolling(): void {
    if (this.mode === TouchMode.Waiting) {
      if (this.gesture) cancelLongPress(this.gesture)
      this.mode = TouchMode.None
    }
    this.scroller?.stop()
  }

  /**
   * Updates the scroller with the size of the pages, and with their position unless a gesture or the scroller is moving
   * them.
   */
  followPages(): void {
    const { scroller, mode, page } = this
    if (!scroller) return
    const { places, size, openSize, covered, scroll } = page.view
    this.minZoom = Math.min(50, zoomForWidth(page, places.widestPage))
    // The scroller must allow the same positions as `scrollTo`. Otherwise, the pages would jump under the next finger.
    scroller.setSizes(openSize, { width: Math.max(places.contentWidth, size.width), height: places.contentHeight })
    const isAtRest = mode === TouchMode.None && !scroller.isMoving()
    const range = places.contentHeight - openSize.height
    page.editor.raise('zyl_onScrollRangeChanged', range, isAtRest ? scroll.y : undefined)
    if (!isAtRest) return
    scroller.setOffset(-scroll.x - covered.left, -scroll.y)
    this.delegate.forgetLift()
  }
}
