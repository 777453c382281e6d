import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import type { Point } from '../../common/graphics/matrix-2d'
import { pageDecorations } from '../../common/page/page-decorations'
import { PinchZoom } from '../../common/page/pinch-zoom'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import { maxZoom, minZoom } from '../../common/page/zoom-limits'
import { slideMargin } from './slide-scroll'
import type { SlideView } from './slide-view'

interface SlideFit {
  /** Width of the main view, in device pixels. */
  readonly viewWidth: number
  readonly pixelRatio: number
  /** Height of the main view, in mm. */
  readonly viewHeight: number
  /** Height of what covers the top of the main view, in mm. */
  readonly topHeight: number
  /** Height of the notes below the slide, in layout pixels, or 0 if there are none. */
  readonly notesHeight: number
  /** Space around the slide, in layout pixels. */
  readonly margin: number
  /** Width of the slide, in mm, or 0 without a slide. */
  readonly slideWidth: number
  /** Height of the slide, in mm, or 0 without a slide. */
  readonly slideHeight: number
}

/** Returns the greatest zoom at which the whole slide is visible, in whole percent, but at least `minZoom`. */
export function fitZoom(fit: SlideFit): number {
  const width = fit.viewWidth / fit.pixelRatio
  const height = (fit.viewHeight - fit.topHeight) / millimetresPerPixel - fit.notesHeight
  const zoomFor = (available: number, length: number) =>
    length === 0 ? 100 : (100 * (available - 2 * fit.margin) * millimetresPerPixel) / length
  const zoom = Math.min(zoomFor(width, fit.slideWidth), zoomFor(height, fit.slideHeight))
  return Math.max(minZoom, Math.trunc(zoom - 0.5))
}

const limited = (zoom: number): number => Math.max(minZoom, Math.min(Math.round(zoom), maxZoom))

/** Returns the zoom at which the whole slide is visible, in percent. */
export function zoomForSlide({ page, openSize }: SlideView): number {
  const { width: slideWidth, height: slideHeight } = page?.size ?? { width: 0, height: 0 }
  const { pixelRatio } = platform.screen
  const fit = {
    viewWidth: openSize.width * pixelRatio,
    viewHeight: openSize.height * millimetresPerPixel,
    pixelRatio,
    slideWidth,
    slideHeight,
    topHeight: 0,
    notesHeight: 0,
    margin: slideMargin,
  }
  return limited(fitZoom(fit))
}

function zoomForWidth({ page, openSize }: SlideView): number {
  const { width } = page?.size ?? { width: 0 }
  if (width <= 0) return 100
  return limited(Math.trunc((100 * (openSize.width - 2 * slideMargin) * millimetresPerPixel) / width))
}

/** Returns the zoom for the current fit mode, in percent. */
function fittingZoom(view: SlideView): number {
  if (view.fitMode === ZoomFitMode.Width) return zoomForWidth(view)
  return view.fitMode === ZoomFitMode.Page ? zoomForSlide(view) : view.zoom
}

/**
 * Adapts the zoom to the size of the view. While text is being entered on the slide, a soft keyboard that takes some
 * height changes nothing.
 */
export function followView(view: SlideView): void {
  if (view.pictures.isHeld || view.size.width === 0 || view.size.height === 0) return
  const fitting = fittingZoom(view)
  const { isWriting, isInNotes } = view.host
  const zoom = isWriting && !isInNotes ? Math.max(fitting, Math.min(view.zoom, zoomForWidth(view))) : fitting
  if (zoom === view.zoom) return
  view.zoom = zoom
  tellZoom(view)
}

function tellZoom({ zoom, host }: SlideView): void {
  pageDecorations.zoom(zoom / 100)
  host.editor.raise('zyl_onZoomChanged', zoom / 100)
}

export function zoomToFit(view: SlideView, mode: ZoomFitMode): void {
  setFitMode(view, mode)
  view.mark('scroll')
  view.markAll()
}

function setFitMode(view: SlideView, mode: ZoomFitMode): void {
  if (mode === view.fitMode) return
  view.fitMode = mode
  view.host.editor.raise('zyl_onZoomFitChanged', mode)
}

/**
 * Sets the zoom in percent. The middle of the view keeps its place on the slide, unless the slide can't be scrolled
 * that far.
 */
export function setZoom(view: SlideView, zoom: number): void {
  if (!Number.isFinite(zoom)) return
  setFitMode(view, ZoomFitMode.None)
  const { width, height } = view.openSize
  const middle = { x: view.covered.left + width / 2, y: height / 2 }
  const before = view.zoom
  changeZoom(view, zoom, middle, middle)
  finishZoom(view)
  if (view.zoom !== before) tellZoom(view)
}

/**
 * Changes the zoom, and moves the point at `from` to `to`. The picture is only stretched until finishZoom() is called.
 */
function changeZoom(view: SlideView, zoom: number, from: Point, to: Point): void {
  const point = view.toPage(from)
  view.zoom = limited(zoom)
  view.pictures.isHeld = true
  view.measureAgain()
  const now = view.toScreen(point)
  view.scrollPage({ x: view.scroll.x + now.x - to.x, y: view.scroll.y + now.y - to.y }, { isPulled: true })
  view.mark('view', 'overlay', 'caret')
}

function finishZoom(view: SlideView): void {
  view.pictures.isHeld = false
  view.markAll()
}

/**
 * Returns the handler for zooming with two fingers. If the slide ends up smaller than the view, it grows back to fit.
 */
export function pinchZoomOf(view: SlideView): PinchZoom {
  return new PinchZoom({
    change(zoom, from, to) {
      setFitMode(view, ZoomFitMode.None)
      changeZoom(view, zoom, from, to)
    },
    finish() {
      if (view.zoom < zoomForSlide(view)) setFitMode(view, ZoomFitMode.Page)
      finishZoom(view)
      tellZoom(view)
    },
  })
}
