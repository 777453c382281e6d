import { platform, sizeCanvas } from '../../../common/base/platform'
import { editorSkin } from '../../../common/graphics/editor-skin'
import type { Point } from '../../../common/graphics/matrix-2d'
import { isLoadingFonts, loadMissingFonts } from '../../../common/libfont/font-loader'
import { selectPages } from '../../model/current-page'
import { refresh } from '../../model/actions'
import { MasterSlide } from '../../model/master-slide'
import { lockOf } from '../../model/page-locks'
import { Slide } from '../../model/slide'
import type { SlidePage } from '../../model/slide-page'
import type { ChangedPart } from '../../../word/blocks/typed-lines'
import { ThumbnailsPosition } from '../page-layout'
import type { SlideEditorPage } from '../slide-editor-page'
import { drawThumbnailFrames } from './thumbnail-frames'
import { drawAnimationIcon, drawGapMarker, drawPinIcon } from './thumbnail-icons'
import { ThumbnailPictures } from './thumbnail-pictures'
import { ThumbnailPlaces, type ThumbnailRect } from './thumbnail-places'
import { ThumbnailsPointer } from './thumbnails-pointer'
import { ThumbnailsTouchManager } from './thumbnails-touch'
import { pressThumbnailsKey } from './thumbnails-keys'

/** Font size of the slide numbers, in layout pixels. */
const fontSize = 10
const hiddenAlpha = 0.4
const widestDigit = '0'

/** Thumbnails of all slides, or of the masters with their layouts, in a row or a column. */
export class ThumbnailsPanel {
  readonly host: SlideEditorPage
  readonly element: HTMLElement
  readonly canvas: HTMLCanvasElement
  readonly pictures: ThumbnailPictures
  readonly touch: ThumbnailsTouchManager | undefined
  places: ThumbnailPlaces
  /** Distance from the beginning of the strip, in device pixels. */
  scroll = 0
  hovered = -1
  /** Index of the gap into which dragged slides would be inserted, or -1 for none. */
  gap = -1
  private readonly pointer: ThumbnailsPointer
  private hasOtherPlaces = true

  constructor(host: SlideEditorPage, element: HTMLElement) {
    this.host = host
    this.element = element
    this.canvas = element.ownerDocument.createElement('canvas')
    this.canvas.id = 'id_thumbnails'
    this.canvas.style.cssText = 'position:absolute;left:0;top:0'
    element.append(this.canvas)
    this.pictures = new ThumbnailPictures({
      wake: () => this.redraw(),
      failed: cause => host.editor.raise('zyl_onInternalFailure', cause),
    })
    this.places = this.measure()
    this.pointer = new ThumbnailsPointer(this)
    if (platform.screen.isTouch) this.touch = new ThumbnailsTouchManager(this, this.pointer)
  }

  get pages(): readonly SlidePage[] {
    return this.host.presentation.pages
  }

  // Notifications of changes

  redraw(): void {
    this.host.frames.mark('thumbnails')
  }

  /** Called when pages have changed. While text is being typed, the strip waits for a pause. */
  pagesChanged(pages: ReadonlyMap<SlidePage, ChangedPart>): void {
    this.pictures.pagesChanged(pages.keys())
    if ([...pages.values()].includes('all')) this.redraw()
    else this.pictures.drawAfterRest()
  }

  pictureCame(): void {
    this.pictures.pictureCame()
    this.redraw()
  }

  /**
   * Called when pages have been added, removed or moved, or when another presentation has been opened. The position of
   * the current page may have changed.
   */
  pageListChanged(): void {
    this.hasOtherPlaces = true
    this.currentPageChanged()
  }

  selectionChanged(): void {
    this.redraw()
  }

  currentPageChanged(): void {
    this.updatePlaces()
    this.scrollThumbnailIntoView(this.host.presentation.currentIndex)
    this.redraw()
  }

  resize(): void {
    const { control } = this
    const { width, height } = control.isShown ? control.size : { width: 0, height: 0 }
    sizeCanvas(this.canvas, width, height)
    this.hasOtherPlaces = true
    this.currentPageChanged()
  }

  private get control() {
    return this.host.panels.thumbnails
  }

  // Positions

  private measure(): ThumbnailPlaces {
    const { host, canvas } = this
    const { presentation, panels } = host
    const { pixelRatio } = platform.screen
    const { size, pages, isMasterView } = presentation
    const { position = ThumbnailsPosition.bottom } = panels.room ?? {}
    return new ThumbnailPlaces({
      position,
      pixelRatio,
      width: canvas.width,
      height: canvas.height,
      aspect: size.width / size.height,
      isRightToLeft: host.isRightToLeft,
      items: pages.map(page => isMasterView && !(page instanceof MasterSlide)),
      // In a row, the numbers are above the pictures.
      numberWidth: position === ThumbnailsPosition.bottom ? 0 : this.measureNumbers(),
    })
  }

  /** Returns the width of the number that one more slide at the end would get, in device pixels. */
  private measureNumbers(): number {
    const { slides, props } = this.host.presentation
    const context = this.canvas.getContext('2d')
    if (!context) return 0
    context.font = this.font
    return context.measureText(widestDigit.repeat(String(slides.length + (props.firstSlideNum ?? 1)).length)).width
  }

  private get font(): string {
    return `${Math.round(fontSize * platform.screen.pixelRatio)}px Arial, sans-serif`
  }

  private updatePlaces(): void {
    if (!this.hasOtherPlaces) return
    this.hasOtherPlaces = false
    this.places = this.measure()
    this.scroll = this.places.limited(this.scroll)
    this.touch?.followStrip()
  }

  /** Scrolls the strip. Returns whether it has moved. */
  scrollStripTo(scroll: number): boolean {
    const next = this.places.limited(scroll)
    if (next === this.scroll) return false
    this.scroll = next
    this.redraw()
    return true
  }

  scrollThumbnailIntoView(index: number): void {
    if (this.scrollStripTo(this.places.scrollFor(index, this.scroll))) this.touch?.followStrip()
  }

  /** Returns the index of the thumbnail at a point of the window, as `hitTestThumbnail` does. */
  indexAt(point: Point): number {
    return this.places.hitTestThumbnail(this.toCanvas(point), this.scroll)
  }

  /** Converts a point of the window to device pixels of the canvas. */
  toCanvas({ x, y }: Point): Point {
    const { left, top } = this.canvas.getBoundingClientRect()
    const { pixelRatio } = platform.screen
    return { x: (x - left) * pixelRatio, y: (y - top) * pixelRatio }
  }

  // Selection

  /**
   * Shows a slide and selects only that one.
   * With `joins`, the slide is added to the selection, or removed from it.
   * With `upTo`, all slides from the current one up to this one are selected.
   */
  choose(index: number, { joins = false, upTo = false } = {}): void {
    const { host, pages } = this
    const { presentation } = host
    const page = pages[index]
    if (!page) return
    host.focus('thumbnails')
    const { selectedPages, currentIndex } = presentation
    if (upTo) selectPages(presentation, this.rangeTo(index))
    else if (joins) {
      const others = selectedPages.filter(selected => selected !== page)
      const isDeselected = others.length < selectedPages.length && others.length > 0
      selectPages(presentation, isDeselected ? others : [...selectedPages, page])
      if (isDeselected && page === presentation.currentPage) host.goToSlide(pages.indexOf(others[0]!))
    } else {
      if (index !== currentIndex) host.goToSlide(index)
      selectPages(presentation, [page])
    }
    refresh(presentation)
  }

  /** Returns the pages from the current one up to `index` that are of its kind: slides, masters or layouts. */
  private rangeTo(index: number): readonly SlidePage[] {
    const { currentIndex, currentPage } = this.host.presentation
    const [from, to] = [Math.min(index, currentIndex), Math.max(index, currentIndex)]
    return this.pages.slice(from, to + 1).filter(page => page.drawingParentKind === currentPage?.drawingParentKind)
  }

  /** Moves one end of the selection by one page, or to an end of the list. The current slide stays at the other end. */
  extendSelection(isUp: boolean, isToEnd: boolean): void {
    const { pages, host } = this
    const { presentation } = host
    const { selectedPages, currentIndex } = presentation
    const [first = currentIndex, last = first] = [selectedPages[0], selectedPages.at(-1)].flatMap(page =>
      page ? pages.indexOf(page) : [],
    )
    const end = currentIndex === first ? last : first
    const next = isToEnd ? (isUp ? 0 : pages.length - 1) : end + (isUp ? -1 : 1)
    const target = Math.max(0, Math.min(next, pages.length - 1))
    selectPages(presentation, this.rangeTo(target))
    this.scrollThumbnailIntoView(target)
  }

  keyDown(event: KeyboardEvent): boolean {
    return pressThumbnailsKey(this, event)
  }

  // Drawing

  /**
   * Draws the strip. `mayRender` is set if there is time to draw a missing picture.
   * Returns whether there may be more pictures to draw.
   */
  draw({ mayRender }: { readonly mayRender: boolean }): boolean {
    this.updatePlaces()
    const { canvas, places, scroll, host } = this
    if (this.pages.length === 0) {
      // The element around the canvas has the background colour.
      // Painting a new canvas would take time from the document that is being opened.
      Object.assign(canvas, { width: canvas.width })
      return false
    }
    const context = canvas.getContext('2d')
    if (!context || canvas.width === 0 || canvas.height === 0) return false
    const { first, last } = places.visible(scroll)
    const { selectedPages, currentPage } = host.presentation
    const seen = this.pages.slice(first, last + 1).flatMap((page, i) => {
      const rect = places.rectOf(first + i, scroll)
      return rect ? [{ page, rect, index: first + i }] : []
    })
    const requests = seen.map(({ page, rect }) => {
      return { page, width: rect.right - rect.left, height: rect.bottom - rect.top }
    })
    // A picture drawn without its fonts would have to be drawn again.
    const isWaiting = isLoadingFonts()
    const hasMore = mayRender && !isWaiting ? this.pictures.renderNextThumbnail(requests) : seen.length > 0
    drawThumbnailFrames(
      context,
      seen.map(({ page, rect, index }) => ({
        rect,
        isSelected: selectedPages.length === 0 ? page === currentPage : selectedPages.includes(page),
        isHovered: index === this.hovered,
        isLocked: lockOf(page, 'page').isHeldByOther(),
      })),
      platform.screen.pixelRatio,
    )
    for (const { page, rect } of seen) this.drawThumbnail(context, page, rect)
    this.drawGap(context)
    if (isWaiting) loadMissingFonts(() => this.redraw())
    else if (hasMore) this.redraw()
    return hasMore
  }

  private drawThumbnail(context: CanvasRenderingContext2D, page: SlidePage, rect: ThumbnailRect): void {
    const { left, top, right, bottom } = rect
    const picture = this.pictures.get(page)
    context.globalAlpha = page instanceof Slide && page.isHidden ? hiddenAlpha : 1
    context.fillStyle = '#fff'
    context.fillRect(left, top, right - left, bottom - top)
    if (picture) context.drawImage(picture, left, top, right - left, bottom - top)
    this.drawNumber(context, page, rect)
    context.globalAlpha = 1
  }

  /**
   * Draws the number of a slide, with a star if the slide has a transition or effects.
   * A master that is kept without slides has a pin. Both icons are below the number, or beside it in a row.
   */
  private drawNumber(context: CanvasRenderingContext2D, page: SlidePage, { left, top }: ThumbnailRect): void {
    const { isRow } = this.places
    const { pixelRatio } = platform.screen
    const color = editorSkin.colors['canvas-ruler-mark']
    const text = page instanceof Slide ? String(page.number) : ''
    context.font = this.font
    context.fillStyle = color
    context.textBaseline = 'alphabetic'
    context.textAlign = isRow ? 'left' : 'right'
    const line = fontSize * pixelRatio
    const [x, y] = isRow ? [left, top - 0.4 * line] : [left - 0.7 * line, top + line]
    context.fillText(text, x, y)
    const icon = isRow
      ? { x: x + context.measureText(text).width, y: y - 1.3 * line }
      : { x: x - 1.6 * line, y: y + 0.2 * line }
    const { transition, timing } = page.props
    if (page instanceof Slide && (transition?.type || timing?.hasEffects))
      drawAnimationIcon(context, icon.x, icon.y, color)
    if (page instanceof MasterSlide && page.props.preserve) drawPinIcon(context, icon.x, icon.y, color)
  }

  private drawGap(context: CanvasRenderingContext2D): void {
    const { gap, places, scroll, canvas } = this
    if (gap < 0) return
    const at = places.middleOfGap(gap, scroll)
    const end = 9 * platform.screen.pixelRatio
    context.fillStyle = editorSkin.colors.guide
    const thick = Math.max(Math.round(2 * platform.screen.pixelRatio), 1)
    if (places.isRow) {
      context.fillRect(at - thick / 2, end, thick, canvas.height - 2 * end)
      drawGapMarker(context, at, end / 2)
      drawGapMarker(context, at, canvas.height - end / 2)
    } else {
      context.fillRect(end, at - thick / 2, canvas.width - 2 * end, thick)
      drawGapMarker(context, end / 2, at)
      drawGapMarker(context, canvas.width - end / 2, at)
    }
  }
}
