import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import {
  onPointerDown,
  onPointerMove,
  onPointerUp,
  PointerButton,
  pointerState,
} from '../../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../../common/input/wheel-delta'
import { copySlidesTo, dropSlides } from '../../model/commands/slide-list'
import { Slide } from '../../model/slide'
import type { ThumbnailsPanel } from './thumbnails-panel'

/** Largest movement of a click, in layout pixels. A longer one drags slides. */
const clickReach = 10
/** Distance from an end at which dragged slides scroll the strip, in layout pixels. */
const endBand = 24
/** Distance by which a drag scrolls the strip in each step, in layout pixels. */
const scrollStep = 20
/** Time between two scroll steps, in ms. */
const scrollTime = 50

interface ThumbnailPress {
  readonly index: number
  readonly start: Point
  isClick: boolean
  /** Whether a click takes the slide out of the selection. */
  readonly isLeaving: boolean
}

/** Selects thumbnails and drags them to another position. Points are in layout pixels of the window. */
export class ThumbnailsPointer {
  private readonly panel: ThumbnailsPanel
  private press: ThumbnailPress | undefined = undefined
  private last: Point = { x: 0, y: 0 }
  private scrollTimer: ReturnType<typeof setInterval> | undefined = undefined
  private scrollDirection: 0 | 1 | -1 = -1

  constructor(panel: ThumbnailsPanel) {
    this.panel = panel
    const { canvas } = panel
    const isMouse = ({ pointerType }: PointerEvent): boolean => pointerType !== 'touch'
    const pointOf = ({ clientX: x, clientY: y }: MouseEvent): Point => ({ x, y })
    canvas.addEventListener('pointerdown', event => {
      if (!isMouse(event)) return
      // With any button, the web view would move the focus away from the text input.
      event.preventDefault()
      if (event.button !== PointerButton.Left) return
      onPointerDown(event, true)
      canvas.setPointerCapture(event.pointerId)
      this.down(pointOf(event), { joins: pointerState.ctrl, upTo: pointerState.shift })
      panel.host.textInput.focusInput()
    })
    canvas.addEventListener('pointermove', event => {
      if (!isMouse(event)) return
      onPointerMove(event)
      this.move(pointOf(event))
    })
    canvas.addEventListener('pointerup', event => {
      if (!isMouse(event)) return
      onPointerUp(event)
      this.onThumbnailsPointerUp(pointOf(event))
    })
    canvas.addEventListener('lostpointercapture', event => isMouse(event) && this.cancel())
    canvas.addEventListener('pointerleave', () => this.hover(-1))
    canvas.addEventListener('wheel', event => this.onThumbnailsWheel(event), { passive: false })
    canvas.addEventListener('contextmenu', event => {
      event.preventDefault()
      if (panel.touch?.isTouch) return
      panel.host.focus('thumbnails')
      panel.host.textInput.focusInput()
      this.showThumbnailsContextMenu(pointOf(event))
    })
  }

  private hover(index: number): void {
    if (index === this.panel.hovered) return
    this.panel.hovered = index
    this.panel.redraw()
  }

  get isDragging(): boolean {
    return this.press?.isClick === false
  }

  down(point: Point, { joins = false, upTo = false } = {}): void {
    const { panel } = this
    const index = this.panel.indexAt(point)
    this.last = point
    panel.host.focus('thumbnails')
    const page = panel.pages[index]
    if (!page) return
    const isSelected = panel.host.presentation.selectedPages.includes(page)
    // If several slides are selected, they are dragged together, whichever of them is pressed.
    if (!isSelected || upTo) panel.choose(index, { joins, upTo })
    this.press = { index, start: point, isClick: true, isLeaving: isSelected && joins && !upTo }
  }

  move(point: Point): void {
    this.last = point
    const { press, panel } = this
    if (!press) return this.hover(platform.screen.isTouch ? -1 : this.panel.indexAt(point))
    const distance = Math.max(Math.abs(point.x - press.start.x), Math.abs(point.y - press.start.y))
    if (distance > clickReach && panel.host.editor.permits('edit') && !panel.host.presentation.isMasterView)
      press.isClick = false
    if (press.isClick) return
    this.showGap()
    this.followEnds()
  }

  private showGap(): void {
    const { panel } = this
    panel.gap = panel.places.getInsertIndex(panel.toCanvas(this.last), panel.scroll)
    panel.redraw()
  }

  /** Scrolls the strip while the pointer is near one of its ends. */
  private followEnds(): void {
    const { places, canvas } = this.panel
    const point = this.panel.toCanvas(this.last)
    const band = endBand * platform.screen.pixelRatio
    const isMirrored = places.isRow && places.strip.isRightToLeft
    const [at, length] = places.isRow ? [point.x, canvas.width] : [point.y, canvas.height]
    const position = isMirrored ? length - at : at
    this.setScrollTimer(position < band ? 0 : position > length - band ? 1 : -1)
  }

  /** Begins to scroll towards the beginning of the strip (0) or its end (1), or stops scrolling (-1). */
  private setScrollTimer(mode: 0 | 1 | -1): void {
    if (mode === this.scrollDirection) return
    this.scrollDirection = mode
    clearInterval(this.scrollTimer)
    if (mode < 0) return
    const step = (mode === 0 ? -scrollStep : scrollStep) * platform.screen.pixelRatio
    this.scrollTimer = setInterval(() => {
      if (this.panel.scrollStripTo(this.panel.scroll + step)) this.showGap()
    }, scrollTime)
  }

  /**
   * Ends a press. A click without Ctrl and Shift selects only that slide, and one with Ctrl can deselect it.
   * Dragged slides are moved into the gap under the pointer, or copied there with Ctrl. Outside the strip nothing is
   * moved.
   */
  onThumbnailsPointerUp(point: Point): void {
    const { press, panel } = this
    const { presentation } = panel.host
    this.last = point
    const gap = press ? panel.places.getInsertIndex(panel.toCanvas(point), panel.scroll) : -1
    this.cancel()
    if (!press) return
    if (press.isClick) {
      if (press.isLeaving) panel.choose(press.index, { joins: true })
      else if (!pointerState.ctrl && !pointerState.shift) panel.choose(press.index)
      return
    }
    const slides = presentation.selectedPages.filter(page => page instanceof Slide)
    if (gap < 0 || slides.length === 0) return
    const { ctrl } = pointerState
    if (ctrl) copySlidesTo(presentation, slides, gap)
    else dropSlides(presentation, slides, gap)
    panel.scrollThumbnailIntoView(presentation.currentIndex)
  }

  cancel(): void {
    this.press = undefined
    this.setScrollTimer(-1)
    this.panel.gap = -1
    this.panel.touch?.followStrip()
    this.panel.redraw()
  }

  private onThumbnailsWheel(event: WheelEvent): void {
    const { panel } = this
    if (event.ctrlKey) return
    event.preventDefault()
    const { isRow, strip } = panel.places
    const { x, y } = normalizeWheelDelta(event, { horizontal: isRow, dominantAxis: true })
    const distance = isRow && strip.isRightToLeft ? -(x || y) : x || y
    panel.scrollStripTo(panel.scroll + distance * platform.screen.pixelRatio)
  }

  /**
   * Opens the context menu for the slide, layout or master that is nearest to a point of the window, with all others
   * that are selected with it.
   */
  showThumbnailsContextMenu(point: Point): void {
    const { panel } = this
    const { host, places, pages } = panel
    const nearest = places.findNearest(panel.toCanvas(point), panel.scroll)
    if (!host.presentation.selectedPages.includes(pages[nearest]!)) panel.choose(nearest)
    const { x, y } = host.toPlace(point)
    host.editor.raise('zyl_onShowPopMenu', x, y)
  }
}
