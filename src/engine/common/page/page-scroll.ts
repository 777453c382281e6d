import { platform } from '../base/platform'
import type { Point } from '../graphics/matrix-2d'
import { ZoomFitMode } from './zoom-fit-mode'
import type { PageRect } from '../../word/text/block-element'
import { pageGap } from './page-places'
import type { PagesOnScreen, PagesView } from './pages-on-screen'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when another page is the current one, or when the number of pages has changed. In text documents, this is
     * the page in the middle of the view.
     */
    zyl_onCurrentPageChanged: [index: number, count: number]
  }
}

/** Usual space between the edge of the view and what was scrolled into view, in layout pixels. */
const caretMargin = 5
/**
 * Space between the left or right edge of the view and a caret that was scrolled into view, in layout pixels. It shows
 * the letters that Backspace removes next.
 */
export const besideCaret = 40

interface ScrollOptions {
  /** Whether the pages can be moved beyond their upper and lower ends, as by a finger. */
  readonly isPulled?: boolean
}

/**
 * Scrolls the pages to a position. Returns false if they are already there. They can be scrolled farther by the size of
 * a panel that covers the view.
 */
export function scrollTo(page: PagesOnScreen, { x, y }: Point, { isPulled = false }: ScrollOptions = {}): boolean {
  const { view, fitMode } = page
  const { places, size, openSize, covered } = view
  const { pixelRatio, isTouch } = platform.screen
  // The position is rounded to whole pixels of the screen, because the pictures of the pages would be blurred
  // otherwise.
  const limited = (position: number, before: number, from: number, to: number): number => {
    const finitePosition = Number.isFinite(position) ? position : before
    return Math.round(Math.max(from, Math.min(finitePosition, to)) * pixelRatio) / pixelRatio
  }
  const before = view.scroll
  const nextY = isPulled
    ? limited(y, before.y, -Infinity, Infinity)
    : limited(y, before.y, 0, Math.max(places.contentHeight - openSize.height, 0))
  const middle = Math.max(places.contentWidth - size.width, 0) / 2
  // A finger scrolls only as far sideways as the visible pages reach. A narrow page below a wide one could otherwise be
  // beside the view. Scroll bars reach the whole width.
  const aside =
    isTouch || fitMode === ZoomFitMode.Width
      ? places.sidewaysLimit(nextY, { width: size.width, height: openSize.height })
      : middle
  const next = { x: limited(x, before.x, middle - aside - covered.left, middle + aside + covered.right), y: nextY }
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

/** Raises an event if the current page or the number of pages has changed. */
export function tellCurrentPage(page: PagesOnScreen): void {
  const { view, told, editor } = page
  const { count } = view.places
  if (count === 0) return
  const index = view.currentPage ?? view.places.indexAt(view.scroll.y + view.size.height / 2)
  if (index === told.index && count === told.count) return
  page.told = { index, count }
  editor.raise('zyl_onCurrentPageChanged', index, count)
}

/**
 * Returns the horizontal scroll position, in layout pixels, at which the beginning of a page is visible. A page that
 * fits into the view is centred.
 */
export function beginningOf({ places, size }: PagesView, page: number): number {
  const widthWith = (width = 0): number => Math.max(width, size.width)
  return (widthWith(places.contentWidth) - widthWith(places.at(page)?.pixelWidth)) / 2
}

/** Whether the left edge of a rectangle is visible, at least partly. */
export function isInSight({ view }: Pick<PagesOnScreen, 'view'>, { x, y, height, page }: PageRect): boolean {
  const from = view.toScreen({ x, y, page })
  const bottom = view.toScreen({ x, y: y + height, page }).y
  const left = from.x - view.covered.left
  return left >= 0 && left <= view.openSize.width && bottom > 0 && from.y < view.openSize.height
}

/**
 * Scrolls a rectangle of a page into view if it isn't visible. If `distance` is given, the rectangle is placed that
 * many mm below the upper edge of the view.
 */
export function scrollToRect(
  page: PagesOnScreen,
  { x, y, width, height, page: index }: PageRect,
  distance?: number,
): boolean {
  const { view } = page
  const from = view.toScreen({ x, y, page: index })
  const to = view.toScreen({ x: x + width, y: y + height, page: index })
  const { width: room, height: openHeight } = view.openSize
  const [left, right] = [from.x - view.covered.left, to.x - view.covered.left]
  if (distance === undefined)
    return scrollBy(
      page,
      distanceIntoView(left, right, room - 2, besideCaret),
      distanceIntoView(from.y, to.y, openHeight),
    )
  // If the zoom is fitted to the width, the user hasn't chosen it. The whole page is then shown, or as much of it as
  // there is room for. Otherwise, this is done for a page to the right of the view, of which only a strip would be seen.
  const isPageShown = page.fitMode === ZoomFitMode.Width || left > room
  const aside = isPageShown ? beginningOf(view, index) - view.scroll.x : 0
  const down = from.y - distance / view.pixelSize
  return scrollBy(page, aside + distanceIntoView(left - aside, right - aside, room - 2, besideCaret), down)
}

/**
 * Returns how far to scroll to make a range visible, with a margin beside it if there is room. If it doesn't fit, its
 * beginning is shown, unless it already fills the view.
 */
export function distanceIntoView(from: number, to: number, length: number, margin = caretMargin): number {
  if (from < 0 && to > length) return 0
  if (to - from > length) return from - caretMargin
  const space = Math.min(margin, (length - to + from) / 2)
  if (from < 0) return from - space
  return to > length ? to - length + space : 0
}

/** Scrolls to a page, with the gap above it at the top of the view. For the first page, this is the very beginning. */
export function goToPage(page: PagesOnScreen, index: number): void {
  const { places, scroll } = page.view
  const shown = places.at(index)
  if (shown) scrollTo(page, { x: scroll.x, y: shown.top - pageGap })
}

/** Largest number of pages for which the thumb of the scroll bar never stops at the tops of pages. */
const fewPages = 10
/** Number of pages above which the thumb also stops at the tops of pages after shorter movements. */
const manyPages = 100

/**
 * Moves the position of a dragged scroll bar to the top of a page if the document is long. One pixel of the scroll bar
 * can then be several pages.
 */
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
