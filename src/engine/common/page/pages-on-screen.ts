import type { EventRegistry } from '../editor/event-registry'
import { platform } from '../base/platform'
import type { Point } from '../graphics/matrix-2d'
import type { PlacedPage } from './page-pictures'
import type { PagePlaces } from './page-places'
import type { ShownPage } from './page-records'
import type { PagePoint } from './view-port'
import type { ZoomFitMode } from './zoom-fit-mode'

/** Where pages stand below each other in a view. Points and lengths are in layout pixels of the view. */
export interface PagesView {
  readonly places: PagePlaces
  readonly size: { readonly width: number; readonly height: number }
  /** How far the pages are scrolled. */
  readonly scroll: Point
}

/** What shows such pages. Who scrolls, magnifies or drags them asks for nothing else. */
export interface PagesOnScreen {
  readonly editor: Pick<EventRegistry, 'raise'>
  readonly elements: { readonly main: HTMLElement; readonly view: HTMLElement }
  readonly view: PagesView & {
    scroll: Point
    /** What no panel covers of the view. */
    readonly openSize: { readonly width: number; readonly height: number }
    /** Of a pixel, in mm on the page. */
    readonly pixelSize: number
    toScreen(place: PagePoint): Point
    toPage(point: Point): PagePoint | undefined
  }
  readonly pictures: { isHeld: boolean }
  fitMode: ZoomFitMode
  /** Where the pages were scrolled to last: 1 is downwards. */
  direction: 1 | -1
  /** The page in the middle of the view, and how many there are, as the screens know it. */
  told: { readonly index: number; readonly count: number }
  /** They stand elsewhere, or are larger or smaller: whatever lies on them follows in the next frame. */
  pagesMoved(): void
  /** There are more or fewer pages, or they have another size on the screen. */
  contentResized(): void
  setCursor(name: string): void
}

/** How far beside a page a point still counts, in mm. */
const besidePage = 10

/** The upper left corner of a page on the screen. */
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
 * A point between two pages belongs to the upper one, one above all to the first, unless the page is given. Undefined without
 * pages.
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

/** So many pages are drawn before they are seen. */
const pagesAhead = 2

/** The pages that are seen, and the next ones in the direction of scrolling, in device pixels. */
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
