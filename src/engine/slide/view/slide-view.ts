import { platform } from '../../common/base/platform'
import { millimetresPerPixel } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CCommentMoveTrack } from '../../common/drawing/control/gestures/comment-move-track'
import type { PressPlace } from '../../common/drawing/control/gestures/pointer-state'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { showsPrompt } from '../../common/drawing/shape-text/shape-text-drawing'
import { editorSkin } from '../../common/graphics/editor-skin'
import { isLoadingFonts, loadMissingFonts } from '../../common/libfont/font-loader'
import { drawHorizontalGuide, drawVerticalGuide } from '../../common/graphics/slide-guides'
import type { PictureMargins, PlacedPage } from '../../common/page/page-pictures'
import { TableHandles } from '../../common/page/table-handles'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import { drawSlidePage } from '../model/slide-painting'
import { drawingsOn } from '../model/slide-drawings'
import type { SlidePage } from '../model/slide-page'
import { PlaceholderOffers } from './placeholder-offers'
import { computeScrollMetrics, reachOf, type ScrollMetrics, slideAt } from './slide-scroll'
import { SlideScrollBars } from './slide-scroll-bars'
import type { SlideEditorPage } from './slide-editor-page'
import { SlideStage, type StagePlace } from './slide-stage'
import type { SlideTurn } from './slide-turning'
import { followView } from './slide-zoom'
import { pressSlide, slideCursorAt, tapBelowHandle, type StageDrag, type StagePress } from './stage-press'
import { TableOnSlide } from './table-on-slide'

/** Time in which another slide moves in, in ms. */
const turnTime = 200
/** Time for the layout of neighbouring slides in each frame, in ms. */
const layoutTime = 4
/**
 * Shortest time between two slides when the mouse wheel is turned, in ms. It keeps the wheel from running through all
 * slides.
 */
const leastTurnTime = 200

/** View of the slide, layout or master that is edited, at the current zoom. */
export class SlideView extends SlideStage {
  /** Zoom in percent. */
  zoom = 100
  fitMode: ZoomFitMode = ZoomFitMode.Page
  metrics: ScrollMetrics | undefined = undefined
  readonly offers: PlaceholderOffers
  private readonly scrollBars: SlideScrollBars | undefined
  readonly table = new TableOnSlide(this)
  readonly tableHandles = new TableHandles(this.table)
  /** Line at the position of something that is dragged on a ruler, in layout pixels. */
  guide: { readonly direction: 'horizontal' | 'vertical'; readonly position: number } | undefined = undefined
  /** Comment icon that is being dragged. */
  commentTrack: CCommentMoveTrack | undefined = undefined
  private writtenShape: GraphicObjectBase | undefined = undefined
  /** Time at which the mouse wheel last led to another slide, in ms. */
  private lastTurn = -Infinity
  /** Slide that is moving out, and its distance from the new one, in layout pixels. */
  private leaving: { readonly page: SlidePage; readonly offset: Point } | undefined = undefined

  constructor(host: SlideEditorPage, parent: HTMLElement) {
    const ids = {
      view: 'id_main_view',
      viewer: 'id_viewer',
      overlay: 'id_viewer_overlay',
      touchArea: 'slide_touch_area',
    }
    super(host, parent, ids)
    this.offers = new PlaceholderOffers(this)
    if (!platform.screen.isTouch) this.scrollBars = new SlideScrollBars(this)
  }

  get page(): SlidePage | undefined {
    return this.host.editor.presentation.currentPage
  }

  override measureAgain(): void {
    // Without slides, the scroll bars have no range.
    this.metrics = undefined
    super.measureAgain()
  }

  protected measure(page: SlidePage): StagePlace {
    const { zoom, openSize, covered, host } = this
    const { currentIndex: index, pages } = host.editor.presentation
    const slide = page.size
    const metrics = computeScrollMetrics({ ...openSize, zoom, slide, reach: reachOf(page), index, count: pages.length })
    this.metrics = metrics
    const scale = zoom / 100 / millimetresPerPixel
    const cornerOf = (view: number, length: number): number => Math.trunc(view / 2) - Math.trunc((scale * length) / 2)
    return {
      scale,
      corner: { x: covered.left + cornerOf(openSize.width, slide.width), y: cornerOf(openSize.height, slide.height) },
      from: { x: metrics.left, y: metrics.top },
      to: {
        x: metrics.left + metrics.contentWidth - openSize.width,
        y: metrics.top + metrics.slideHeight - openSize.height,
      },
    }
  }

  /** Scrolls within the slide. Beyond its end, the mouse wheel leads to the next or previous slide. */
  override turnWheel(x: number, y: number): void {
    const { metrics, host, scroll } = this
    const { currentIndex } = host.editor.presentation
    if (this.scrollBy(x, y) || y === 0 || !metrics) return
    const position = metrics.slideStart + scroll.y - metrics.top + y
    const index = slideAt(position, metrics, currentIndex)
    const now = platform.elapsed()
    if (index === currentIndex || now - this.lastTurn < leastTurnTime) return
    this.lastTurn = now
    host.goToSlide(index, index < currentIndex ? 'end' : 'start')
  }

  protected override followContent(): void {
    followView(this)
    super.followContent()
    this.offers.update()
    this.host.slideMeasured()
  }

  protected override get isPulled(): boolean {
    const { touch } = this.host
    return touch !== undefined && (touch.activePointers.size > 0 || touch.scroller?.isMoving() === true)
  }

  protected drawPage(renderer: RendererBase, page: SlidePage): void {
    drawSlidePage(renderer, page)
  }

  protected override placed(page: SlidePage, box: ReturnType<SlideStage['boxOf']>): PlacedPage {
    const placed = super.placed(page, box)
    const margins = marginsOf(page, placed.rect)
    return margins ? { ...placed, margins } : placed
  }

  /** The next and the previous slide. They are drawn in advance, so that they can be shown at once. */
  protected override get otherPages(): readonly PlacedPage[] {
    const { height } = this.overlay.canvas
    if (this.leaving) return this.leavingPages
    return this.neighbours.flatMap((page, i) => {
      if (!page || page.changedDrawings.size > 0) return []
      const placed = this.placed(page, this.boxOf(page.size))
      return { ...placed, rect: { ...placed.rect, y: placed.rect.y + (i + 1) * height } }
    })
  }

  /** Next and previous slide. There are none unless the whole slide is fitted into the view. */
  private get neighbours(): readonly (SlidePage | undefined)[] {
    const { pages, currentIndex } = this.host.editor.presentation
    return this.fitMode === ZoomFitMode.Page ? [pages[currentIndex + 1], pages[currentIndex - 1]] : []
  }

  /**
   * Updates the pictures of the slides, and lays out the neighbouring slides in advance. If the pictures took long, the
   * neighbours wait for the next frame. They also wait for missing fonts, because they would have to be laid out again
   * with them.
   */
  protected override updatePictures(): void {
    const start = platform.elapsed()
    super.updatePictures()
    const next = this.leaving ? undefined : this.neighbours.find(page => page && page.changedDrawings.size > 0)
    if (!next) return
    if (isLoadingFonts()) return loadMissingFonts(() => this.mark('pictures'))
    if (platform.elapsed() - start < layoutTime) next.layOut(layoutTime)
    this.mark('pictures')
  }

  protected override show(): void {
    const { viewer, leavingPages, placedPages } = this
    const { 'canvas-background': background, 'canvas-page-border': border } = editorSkin.colors
    this.view.style.background = background
    this.scrollBars?.update()
    viewer.style.color = border
    this.pictures.show([...placedPages, ...leavingPages])
  }

  private get leavingPages(): readonly PlacedPage[] {
    if (!this.leaving) return []
    const { page, offset } = this.leaving
    const { x, y, ...size } = this.boxOf(page.size)
    return [this.placed(page, { ...size, x: x - offset.x, y: y - offset.y })]
  }

  /**
   * Moves the current slide in from a side, and the slide `before` out.
   * The movement begins at the position where the finger released the old slide.
   */
  comeIn(before: SlidePage, { axis, side, pull }: SlideTurn): void {
    const { width, height } = this.size
    const offset = axis === 'x' ? { x: side * width, y: 0 } : { x: 0, y: side * height }
    this.leaving = { page: before, offset }
    this.mark('view')
    this.host.frames.flush()
    const [x, y] = axis === 'x' ? [offset.x + pull, 0] : [0, offset.y + pull]
    const from = `translate(${x}px, ${y}px)`
    const steps = [{ transform: from }, { transform: 'none' }]
    const [motion] = [this.viewer, this.overlay.canvas].map(element =>
      element.animate(steps, { duration: turnTime, easing: 'ease-out' }),
    )
    const { leaving } = this
    const end = (): void => {
      if (this.leaving !== leaving) return
      this.leaving = undefined
      this.mark('pictures')
    }
    motion?.addEventListener('finish', end)
    motion?.addEventListener('cancel', end)
  }

  press(point: Point, press: StagePress): StageDrag | undefined {
    return pressSlide(this, point, press)
  }

  tapBelowHandle(tap: PressPlace): PressPlace {
    return tapBelowHandle(this, tap)
  }

  override pressMouse(point: Point, press: StagePress): StageDrag | undefined {
    if (this.offers.press(point)) return undefined
    return this.tableHandles.startDrag(point, 'mouse') ? this.tableHandles : this.press(point, press)
  }

  cursorAt(point: Point): string {
    return this.tableHandles.cursorAt(point) ?? slideCursorAt(this, point)
  }

  /** Area of the slide in the view, in device pixels. */
  get slideRect() {
    const { pixelRatio } = platform.screen
    const { x, y, width, height } = this.pageBox
    const pixels = (length: number): number => Math.round(length * pixelRatio)
    return { x: pixels(x), y: pixels(y), width: pixels(width), height: pixels(height) }
  }

  /**
   * Draws the page again if editing begins or ends in a text with a prompt or with bent letters.
   * During editing, the prompt is hidden and the letters are straight.
   */
  override followSelection(): void {
    const { page, writtenShape: before } = this
    const target = page && getTextTargetDrawing(drawingsOn(page).controller)
    if (target === before) return
    this.writtenShape = target
    const looksElse = [before, target].some(
      shape => shape instanceof Shape && (showsPrompt(shape) || shape.shownText?.warp),
    )
    if (looksElse) this.pageChanged()
  }

  override paintOwnMarks(): void {
    this.offers.draw()
    this.tableHandles.draw(this.overlay)
    this.commentTrack?.draw(this.drawer)
    const { guide, overlay } = this
    if (guide?.direction === 'vertical') drawVerticalGuide(overlay, guide.position, { keepsOverlay: true })
    else if (guide) drawHorizontalGuide(overlay, guide.position, { keepsOverlay: true })
  }
}

/**
 * Returns the space that a picture has around the slide, for drawings that extend beyond it, or undefined if none does.
 * It grows in steps of half a slide, so that little is redrawn when a drawing is dragged outwards.
 */
function marginsOf(
  page: SlidePage,
  { width, height }: { readonly width: number; readonly height: number },
): PictureMargins | undefined {
  const { size } = page
  const reach = reachOf(page)
  const halves = (beyond: number, length: number): number => Math.ceil(Math.max(beyond, 0) / (length / 2))
  const across = (beyond: number): number => Math.round((halves(beyond, size.width) * width) / 2)
  const down = (beyond: number): number => Math.round((halves(beyond, size.height) * height) / 2)
  const margins = {
    left: across(-reach.left),
    top: down(-reach.top),
    right: across(reach.right - size.width),
    bottom: down(reach.bottom - size.height),
  }
  return Object.values(margins).some(margin => margin > 0) ? margins : undefined
}
