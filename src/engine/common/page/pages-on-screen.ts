import type { EventRegistry } from '../editor/event-registry'
import { platform } from '../base/platform'
import type { Point } from '../graphics/matrix-2d'
import type { CoveredEdges } from './covered-edges'
import type { PlacedPage } from './page-pictures'
import type { PagePlaces } from './page-places'
import type { ShownPage } from './page-records'
import type { PagePoint } from './view-port'
import type { ZoomFitMode } from './zoom-fit-mode'

/** View with pages below each other. Points and lengths are in layout pixels of the view. */
export interface PagesView {
  readonly places: PagePlaces
  readonly size: { readonly width: number; readonly height: number }
  /** How far the pages are scrolled. */
  readonly scroll: Point
}

/** Everything that is needed to scroll, zoom and drag pages in a view. */
export interface PagesOnScreen {
  readonly editor: Pick<EventRegistry, 'raise'>
  readonly elements: { readonly main: HTMLElement; readonly view: HTMLElement }
  readonly view: PagesView & {
    scroll: Point
    covered: CoveredEdges
    /** Size of the part of the view that no panel covers. */
    readonly openSize: { readonly width: number; readonly height: number }
    /** Size of a layout pixel on the page, in mm. */
    readonly pixelSize: number
    /** Index of the page that commands apply to. Undefined if it is simply the one in the middle of the view. */
    readonly currentPage?: number
    toScreen(point: PagePoint): Point
    toPage(point: Point): PagePoint | undefined
  }
  readonly pictures: { isHeld: boolean }
  fitMode: ZoomFitMode
  /** Whether the zoom still depends on the screen alone, because the user hasn't zoomed yet. */
  hasFirstZoom: boolean
  /** Direction in which the pages were last scrolled: 1 is down, -1 is up. */
  direction: 1 | -1
  /** Current page and number of pages, as last reported to the interface. */
  told: { readonly index: number; readonly count: number }
  /**
   * Called when the position or size of the pages on the screen has changed. Everything on them is updated in the next
   * frame.
   */
  pagesMoved(): void
  /** Called when the number of pages or their size on the screen has changed. */
  contentResized(): void
  /** Stops pages that glide or follow a finger, because their scroller would return them to their old position. */
  stopScrolling(): void
  setCursor(name: string): void
}

/** Largest distance between a page and a point beside it, in mm. */
const besidePage = 10

/** Returns the upper left corner of a page in the view. */
export function cornerOf({ places, size, scroll }: PagesView, page: ShownPage): Point {
  const width = Math.max(places.contentWidth, size.width)
  return { x: Math.trunc((width - page.pixelWidth) / 2) - scroll.x, y: page.top - scroll.y }
}

export function placeToScreen(view: PagesView, { x, y, page }: PagePoint): Point {
  const { places } = view
  const shown = places.at(Math.max(0, Math.min(page, places.count - 1)))
  if (!shown) return { x: 0, y: 0 }
  const corner = cornerOf(view, shown)
  return { x: corner.x + x * shown.scaleX, y: corner.y + y * shown.scaleY }
}

/**
 * Returns the point on a page for a point of the view. Unless `fixedPage` is given, a point between two pages belongs
 * to the upper one, and a point above all pages to the first one. Returns undefined if there is no page, or if a
 * coordinate isn't finite.
 */
export function screenToPlace(view: PagesView, { x, y }: Point, fixedPage?: number): PagePoint | undefined {
  const { places, scroll } = view
  if (!Number.isFinite(x) || !Number.isFinite(y)) return undefined
  const page = places.at(fixedPage ?? places.indexAt(y + scroll.y))
  if (!page) return undefined
  const corner = cornerOf(view, page)
  const left = (x - corner.x) / page.scaleX
  return {
    x: Math.max(-besidePage, Math.min(left, page.width + besidePage)),
    y: (y - corner.y) / page.scaleY,
    page: page.index,
  }
}

export function findVisiblePages({ places, scroll, size }: PagesView): {
  readonly first: number
  readonly last: number
} {
  return { first: places.indexAt(scroll.y), last: places.indexAt(scroll.y + size.height) }
}

/** Number of pages that are drawn before they become visible. */
const pagesAhead = 2

/** Returns the visible pages, and the next ones in the direction of scrolling. Their positions are in device pixels. */
export function findPlacedPages(view: PagesView, direction: 1 | -1): readonly PlacedPage[] {
  const { first, last } = findVisiblePages(view)
  const { pixelRatio } = platform.screen
  const pages: PlacedPage[] = []
  for (let i = first - (direction < 0 ? pagesAhead : 0); i <= last + (direction > 0 ? pagesAhead : 0); i++) {
    const page = i < 0 ? undefined : view.places.at(i)
    if (!page) continue
    const { x, y } = cornerOf(view, page)
    const rect = {
      x: Math.round(x * pixelRatio),
      y: Math.round(y * pixelRatio),
      width: Math.max(Math.round(page.pixelWidth * pixelRatio), 1),
      height: Math.max(Math.round(page.pixelHeight * pixelRatio), 1),
    }
    pages.push({ page, rect })
  }
  return pages
}
