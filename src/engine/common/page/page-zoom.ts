import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import type { Point } from '../graphics/matrix-2d'
import { isOnLargeScreen } from './large-screen'
import { pageDecorations } from './page-decorations'
import { ZoomFitMode } from './zoom-fit-mode'
import { minZoom } from './zoom-limits'
import { scrollTo } from './page-scroll'
import type { PagesOnScreen } from './pages-on-screen'
import { PinchZoom } from './pinch-zoom'
import type { PagePoint } from './view-port'

/** Space that is left beside or above the pages when they are fitted into the view, in mm. */
const fitMargin = 10

/**
 * Returns the zoom, in per cent, at which pages that are `width` mm wide fit into the view. If no width is given,
 * landscape and exceptionally wide pages may be wider than the view.
 */
export function zoomForWidth({ view }: PagesOnScreen, width = view.places.readingWidth): number {
  if (width <= 0) return 100
  return Math.max(Math.trunc((100 * (view.size.width * millimetresPerPixel - fitMargin)) / width), minZoom)
}

function zoomForPage({ view }: PagesOnScreen): number {
  const { widestPage, tallestPage } = view.places
  const fit = (length: number, page: number): number =>
    page > 0 ? (100 * (length * millimetresPerPixel - fitMargin)) / page : 100
  const zoom = Math.min(fit(view.size.width, widestPage), fit(view.size.height, tallestPage))
  return Math.max(Math.trunc(zoom - 0.5), minZoom)
}

/** Returns the zoom that fits the view and its pages now, in per cent. */
export function fittingZoom(page: PagesOnScreen): number {
  if (page.hasFirstZoom) return findFirstZoom(page)
  if (page.fitMode === ZoomFitMode.Width) return zoomForWidth(page)
  return page.fitMode === ZoomFitMode.Page ? zoomForPage(page) : page.view.places.zoom
}

export function zoomToFit(page: PagesOnScreen, mode: ZoomFitMode): boolean {
  setFitMode(page, mode)
  return applyZoom(page, fittingZoom(page))
}

/** Sets a zoom that stays when the size of the view or its pages changes. 1 is the original size. */
export function setFixedZoom(page: PagesOnScreen, zoom: number): void {
  setFitMode(page, ZoomFitMode.None)
  applyZoom(page, Math.round(zoom * 100))
}

function setFitMode(page: PagesOnScreen, mode: ZoomFitMode): void {
  page.hasFirstZoom = false
  if (mode === page.fitMode) return
  page.fitMode = mode
  page.editor.raise('zyl_onZoomFitChanged', mode)
}

/**
 * Sets the zoom, in per cent. The point in the middle of the view stays there, and a document that is scrolled to the
 * top stays at the top. Returns false if the zoom hasn't changed.
 */
export function applyZoom(page: PagesOnScreen, zoom: number): boolean {
  const { size, scroll, places } = page.view
  const middle = { x: size.width / 2, y: size.height / 2 }
  const isAtTop = scroll.y <= 0
  if (!changeZoom(page, zoom, middle, middle)) return false
  if (isAtTop) scrollTo(page, { x: page.view.scroll.x, y: 0 })
  finishZoom(page)
  page.editor.raise('zyl_onZoomChanged', places.zoom / 100)
  return true
}

/**
 * Changes the zoom so that the point at `from`, or another `point` of a page, moves to `to`. The pictures of the pages
 * are only stretched until `finishZoom` is called. Returns whether the zoom has changed.
 */
function changeZoom(
  page: PagesOnScreen,
  zoom: number,
  from: Point,
  to: Point,
  point = page.view.toPage(from),
): boolean {
  const { view, pictures } = page
  const { places } = view
  const before = places.zoom
  places.zoom = zoom
  if (places.zoom === before && from.x === to.x && from.y === to.y) return false
  pictures.isHeld = true
  page.stopScrolling()
  if (point) {
    const now = view.toScreen(point)
    scrollTo(page, { x: view.scroll.x + now.x - to.x, y: view.scroll.y + now.y - to.y })
  }
  page.pagesMoved()
  return places.zoom !== before
}

function finishZoom(page: PagesOnScreen): void {
  const { pictures, view } = page
  if (!pictures.isHeld) return
  pictures.isHeld = false
  pageDecorations.zoom(view.places.zoom / 100)
  scrollTo(page, view.scroll)
  page.contentResized()
  page.pagesMoved()
}

/** Returns an object that zooms the pages with two fingers. */
export function pinchZoomOf(page: PagesOnScreen): PinchZoom {
  /**
   * Last middle between the fingers, and the point of a page that belongs there. It is elsewhere while the pages can't
   * be scrolled far enough.
   */
  let pinched: { readonly middle: Point; readonly point: PagePoint | undefined } | undefined
  return new PinchZoom({
    change(zoom, from, to) {
      setFitMode(page, ZoomFitMode.None)
      // Only the next step of the same pinch begins with the object with which the last one ended.
      const point = pinched?.middle === from ? pinched.point : page.view.toPage(from)
      pinched = { middle: to, point }
      changeZoom(page, zoom, from, to, point)
    },
    finish() {
      finishZoom(page)
      page.editor.raise('zyl_onZoomChanged', page.view.places.zoom / 100)
    },
  })
}

/** Sets the zoom of a new document. */
export function setFirstZoom(page: PagesOnScreen): void {
  const { places } = page.view
  places.zoom = findFirstZoom(page)
  page.editor.raise('zyl_onZoomChanged', places.zoom / 100)
}

/**
 * Sets the fit mode for the view and its pages, and returns the zoom until the user chooses another one, in per cent.
 * Phones show the whole width of the pages, and larger screens show their real size. On tablets, the zoom is smaller if
 * the pages wouldn't fit.
 */
function findFirstZoom(page: PagesOnScreen): number {
  const { isTouch } = platform.screen
  const isSmall = isTouch && !isOnLargeScreen(page, page.elements.main.clientWidth)
  setFitMode(page, isSmall ? ZoomFitMode.Width : ZoomFitMode.None)
  page.hasFirstZoom = true
  const fitting = isTouch ? zoomForWidth(page) : 100
  return isSmall ? fitting : Math.min(fitting, 100)
}
