import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import type { Point } from '../../common/graphics/matrix-2d'
import { isOnLargeScreen } from '../../common/page/large-screen'
import { pageDecorations } from '../../common/page/page-decorations'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import { minZoom } from '../../common/page/page-places'
import { scrollTo } from './page-scroll'
import type { WordEditorPage } from './word-editor-page'

/** Beside and above the pages, in mm, when they are to fit into the view. */
const fitMargin = 10
/** In ms: so long after the last change of the zoom, pages are drawn anew. */
const restTime = 150

/** In per cent. Turned pages may be wider than the view. */
export function zoomForWidth({ view }: WordEditorPage, width = view.places.readingWidth): number {
  if (width <= 0) return 100
  return Math.max(Math.trunc((100 * (view.size.width * millimetresPerPixel - fitMargin)) / width), minZoom)
}

function zoomForPage({ view }: WordEditorPage): number {
  const { widestPage, tallestPage } = view.places
  const fit = (length: number, page: number): number =>
    page > 0 ? (100 * (length * millimetresPerPixel - fitMargin)) / page : 100
  const zoom = Math.min(fit(view.size.width, widestPage), fit(view.size.height, tallestPage))
  return Math.max(Math.trunc(zoom - 0.5), minZoom)
}

/** The zoom that the fit mode asks for now. */
export function fittingZoom(page: WordEditorPage): number {
  if (page.fitMode === ZoomFitMode.Width) return zoomForWidth(page)
  return page.fitMode === ZoomFitMode.Page ? zoomForPage(page) : page.view.places.zoom
}

export function zoomToFit(page: WordEditorPage, mode: ZoomFitMode): boolean {
  setFitMode(page, mode)
  return applyZoom(page, fittingZoom(page))
}

export function setFitMode(page: WordEditorPage, mode: ZoomFitMode): void {
  if (mode === page.fitMode) return
  page.fitMode = mode
  page.editor.raise('zyl_onZoomFitChanged', mode)
}

/** The point of the document in the middle of the view stays there, and the very top stays the top. */
export function applyZoom(page: WordEditorPage, zoom: number): boolean {
  const { size, scroll, places } = page.view
  const middle = { x: size.width / 2, y: size.height / 2 }
  const isAtTop = scroll.y <= 0
  if (!changeZoom(page, zoom, middle, middle)) return false
  if (isAtTop) scrollTo(page, { x: page.view.scroll.x, y: 0 })
  finishZoom(page)
  page.editor.raise('zyl_onZoomChanged', places.zoom / 100)
  return true
}

/** What is seen at `from` comes to `to`; the pictures of the pages are only stretched until `finishZoom`. */
export function changeZoom(page: WordEditorPage, zoom: number, from: Point, to: Point): boolean {
  const { view, pictures } = page
  const { places } = view
  const place = view.toPage(from)
  const before = places.zoom
  places.zoom = zoom
  if (places.zoom === before && from.x === to.x && from.y === to.y) return false
  pictures.isHeld = true
  if (place) {
    const now = view.toScreen(place)
    scrollTo(page, { x: view.scroll.x + now.x - to.x, y: view.scroll.y + now.y - to.y })
  }
  page.mark('view', 'overlay', 'caret', 'rulers')
  return places.zoom !== before
}

function finishZoom(page: WordEditorPage): void {
  const { pictures, view } = page
  if (!pictures.isHeld) return
  pictures.isHeld = false
  pageDecorations.zoom(view.places.zoom / 100)
  scrollTo(page, view.scroll)
  page.contentResized()
  page.mark('pictures', 'view')
}

/** While fingers zoom: pages become sharp when these rest. */
export class PinchZoom {
  private readonly page: WordEditorPage
  private rest: ReturnType<typeof setTimeout> | undefined

  constructor(page: WordEditorPage) {
    this.page = page
  }

  move(zoom: number, from: Point, to: Point): void {
    const { page } = this
    setFitMode(page, ZoomFitMode.None)
    changeZoom(page, zoom, from, to)
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.finish(), restTime)
  }

  finish(): void {
    if (this.rest === undefined) return
    clearTimeout(this.rest)
    this.rest = undefined
    finishZoom(this.page)
    this.page.editor.raise('zyl_onZoomChanged', this.page.view.places.zoom / 100)
  }
}

/** A phone shows the whole width of the pages, a larger screen their real size. On a tablet they fit even so. */
export function setFirstZoom(page: WordEditorPage): void {
  const { isTouch } = platform.screen
  const isSmall = isTouch && !isOnLargeScreen(page, page.elements.main.clientWidth)
  const { places } = page.view
  setFitMode(page, isSmall ? ZoomFitMode.Width : ZoomFitMode.None)
  const fitting = isTouch ? zoomForWidth(page) : 100
  places.zoom = isSmall ? fitting : Math.min(fitting, 100)
  page.editor.raise('zyl_onZoomChanged', places.zoom / 100)
}
