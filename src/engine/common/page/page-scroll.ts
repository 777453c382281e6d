import { platform } from '../base/platform'
import type { Point } from '../graphics/matrix-2d'
import { ZoomFitMode } from './zoom-fit-mode'
import type { PageRect } from '../../word/text/block-element'
import { pageGap } from './page-places'
import type { PagesOnScreen, PagesView } from './pages-on-screen'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Another page stands in the middle of the view; the second number is how many there are. */
    zyl_onCurrentPageChanged: [index: number, count: number]
  }
}

/** Free pixels between the edge of the view and a caret that was scrolled to. */
const caretMargin = 5

/** How far the pages can be scrolled, in layout pixels. */
function scrollLimits({ view }: PagesOnScreen): Point {
  const { places, openSize } = view
  return {
    x: Math.max(places.contentWidth - openSize.width, 0),
    y: Math.max(places.contentHeight - openSize.height, 0),
  }
}

interface ScrollOptions {
  /** A finger can pull the pages beyond their ends. */
  readonly isPulled?: boolean
}

/** False when the pages are there already. */
export function scrollTo(page: PagesOnScreen, { x, y }: Point, { isPulled = false }: ScrollOptions = {}): boolean {
  const { view, fitMode } = page
  const limits = scrollLimits(page)
  const { pixelRatio } = platform.screen
  // On whole pixels of the screen, or every picture of a page would be blurred.
  const place = (wanted: number, before: number, limit: number, way = isPulled ? Infinity : limit / 2): number => {
    const given = Number.isFinite(wanted) ? wanted : before
    return Math.round(Math.max(limit / 2 - way, Math.min(given, limit / 2 + way)) * pixelRatio) / pixelRatio
  }
  const before = view.scroll
  const nextY = place(y, before.y, limits.y)
  const wayAside = fitMode === ZoomFitMode.Width ? view.places.wayAside(nextY, view.openSize) : undefined
  const next = { x: place(x, before.x, limits.x, wayAside), y: nextY }
  if (next.x === before.x && next.y === before.y) return false
  if (next.y !== before.y) page.direction = next.y > before.y ? 1 : -1
  view.scroll = next
  page.pagesMoved()
  tellCurrentPage(page)
  return true
}

export function scrollBy(page: PagesOnScreen, x: number, y: number): boolean {
  const { scroll } = page.view
  return scrollTo(page, { x: scroll.x + x, y: scroll.y + y })
}

/** Tells which page stands in the middle, when it is another one. */
export function tellCurrentPage(page: PagesOnScreen): void {
  const { view, told, editor } = page
  const { count } = view.places
  if (count === 0) return
  const index = view.places.indexAt(view.scroll.y + view.size.height / 2)
  if (index === told.index && count === told.count) return
  page.told = { index, count }
  editor.raise('zyl_onCurrentPageChanged', index, count)
}

/** Scrolled aside by so much, a page shows its beginning, or stands in the middle if it fits into the view. In layout pixels. */
export function beginningOf({ places, size }: PagesView, page: number): number {
  const widthWith = (width = 0): number => Math.max(width, size.width)
  return (widthWith(places.contentWidth) - widthWith(places.at(page)?.pixelWidth)) / 2
}

/** Moves a rectangle of a page into sight, if it is not there; with a distance, to so many mm below the upper edge. */
export function scrollToRect(
  page: PagesOnScreen,
  { x, y, width, height, page: index }: PageRect,
  distance?: number,
): boolean {
  const { view } = page
  const from = view.toScreen({ x, y, page: index })
  const to = view.toScreen({ x: x + width, y: y + height, page: index })
  const { width: room, height: openHeight } = view.openSize
  if (distance === undefined) return scrollBy(page, wayInto(from.x, to.x, room - 2), wayInto(from.y, to.y, openHeight))
  // Who has not magnified the pages himself sees the whole page, or as much as there is room for.
  const aside = page.fitMode === ZoomFitMode.Width ? beginningOf(view, index) - view.scroll.x : 0
  const down = from.y - distance / view.pixelSize
  return scrollBy(page, aside + wayInto(from.x - aside, to.x - aside, room - 2), down)
}

/** What does not fit shows its beginning, unless it fills the view already. */
function wayInto(from: number, to: number, length: number): number {
  if (from < 0 && to > length) return 0
  if (from < 0 || to - from > length) return from - caretMargin
  return to > length ? to - length + caretMargin : 0
}

/** The gap above a page comes to the top of the view, which shows the very beginning of the first. */
export function goToPage(page: PagesOnScreen, index: number): void {
  const { places, scroll } = page.view
  const shown = places.at(index)
  if (shown) scrollTo(page, { x: scroll.x, y: shown.top - pageGap })
}

/** So many pages a document needs before its thumb stops at their tops. */
const fewPages = 10
const manyPages = 100

/** The thumb of a long document stops at the tops of pages: one pixel of it can be several of them. */
export function snapVerticalScroll(
  { view }: PagesOnScreen,
  position: number,
  maximum: number,
): { readonly isChanged: boolean; readonly position: number } {
  const { places, size, scroll } = view
  const unchanged = { isChanged: false, position }
  const range = places.contentHeight - size.height
  const current = places.at(places.indexAt(scroll.y))
  if (position <= 0 || position >= maximum || places.count <= fewPages || range <= 0 || !current) return unchanged
  const jump = Math.abs(position - scroll.y) / (current.pixelHeight + pageGap)
  if (jump < (places.count <= manyPages ? 0.3 : 0.2)) return unchanged
  const shown = places.at(places.indexAt((position * range) / maximum))
  const top = ((shown ? shown.top - pageGap : 0) * maximum) / range
  return { isChanged: true, position: Math.max(0, Math.min(Math.trunc(top), maximum)) }
}
