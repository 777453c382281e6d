import { HandlerLists } from '../../base/handler-lists'
import { platform, sizeCanvas } from '../../base/platform'
import { drawScrollBar, fadeLevels, hoverLevels, normalLevels } from './scroll-bar-drawing'
import { type ScrollBarPointer, attachScrollBarPointer } from './scroll-bar-pointer'
import { type ScrollBarSettings, defaultScrollBarSettings } from './scroll-bar-settings'
import { type Thumb, computeThumb, thumbStart } from './thumb-geometry'

interface ScrollBarEvents {
  scrollvertical: [position: number, maximum: number]
  scrollhorizontal: [position: number, maximum: number]
  /** Called when a scroll would have gone past the end of the content by `overshoot`. */
  onscrollVEnd: [overshoot: number]
  /** Horizontal counterpart of `onscrollVEnd`. */
  onscrollHEnd: [overshoot: number]
  onmousedown: [event: PointerEvent]
  onmouseup: [event: PointerEvent]
}

interface ScrollOptions {
  /** Whether no scroll event is raised. */
  readonly isSilent?: boolean
}

/**
 * A scroll bar drawn on its own canvas, which fills the given element. Positions are in layout pixels of the content.
 */
export class CanvasScrollBar {
  /** Current settings. Changed by update(). */
  readonly settings: ScrollBarSettings = { ...defaultScrollBarSettings }
  readonly canvas: HTMLCanvasElement
  thumb: Thumb = { length: 0, lowest: 0, highest: 0, amountPerPixel: 0 }
  /** Visible length of the content, in layout pixels. */
  viewLength = 0
  /** Lets a view change the distance of each relative scroll. */
  correctDelta: ((delta: number) => number) | undefined
  /** Whether the current scroll was stopped by the end of the content. True only while its event handlers run. */
  isEndReached = false

  private readonly element: HTMLElement
  private readonly pointer: ScrollBarPointer
  private readonly handlers = new HandlerLists()
  private readonly levels = normalLevels(defaultScrollBarSettings)
  private fadeTimer: ReturnType<typeof setTimeout> | undefined
  private length = 0
  private current = 0
  private last = 0

  constructor(element: HTMLElement, settings: Partial<ScrollBarSettings>) {
    this.element = element
    this.canvas = platform.createCanvas(0, 0)
    this.canvas.style.cssText = 'position:absolute;left:0;top:0;touch-action:none'
    element.append(this.canvas)
    this.pointer = attachScrollBarPointer(this)
    this.update(settings)
  }

  get position(): number {
    return this.current
  }

  get maximum(): number {
    return this.last
  }

  get isDragging(): boolean {
    return this.pointer.isDragging
  }

  get isVertical(): boolean {
    return this.settings.direction === 'vertical'
  }

  on<Name extends keyof ScrollBarEvents>(name: Name, handler: (...args: ScrollBarEvents[Name]) => void): void {
    this.handlers.add(name, handler)
  }

  raise<Name extends keyof ScrollBarEvents>(name: Name, ...args: ScrollBarEvents[Name]): void {
    this.handlers.call(name, args)
  }

  /** Applies changed settings and adapts the bar to the current size of its element. */
  update(settings: Partial<ScrollBarSettings> = {}): void {
    Object.assign(this.settings, settings)
    const { isVertical, settings: all } = this
    const { clientWidth, clientHeight } = this.element
    const { pixelRatio } = platform.screen
    sizeCanvas(this.canvas, clientWidth, clientHeight)
    const [barLength, thickness] = isVertical ? [clientHeight, clientWidth] : [clientWidth, clientHeight]
    const [screen, content] = isVertical ? [all.screenHeight, all.contentHeight] : [all.screenWidth, all.contentWidth]
    this.viewLength = screen < 0 ? barLength : screen
    this.last = Math.max(0, content - this.viewLength)
    this.current = Math.min(this.current, this.last)
    this.length = Math.round(barLength * pixelRatio)
    this.thumb = computeThumb({
      barLength: this.length,
      arrowLength: all.showArrows ? Math.round((all.isSlim ? thickness - 1 : all.arrowSize) * pixelRatio) : 0,
      viewLength: this.viewLength * pixelRatio,
      maximum: this.last,
      minThumbLength: all.minThumbLength,
      maxThumbLength: all.maxThumbLength,
      pixelRatio,
    })
    Object.assign(this.levels, this.pointer.hovered === 'thumb' ? hoverLevels(all) : normalLevels(all))
    this.draw()
  }

  scrollByY(delta: number, options?: ScrollOptions): void {
    if (this.isVertical) this.scrollBy(delta, options)
  }

  scrollByX(delta: number, options?: ScrollOptions): void {
    if (!this.isVertical) this.scrollBy(delta, options)
  }

  /** Scrolls by `delta`, whatever the bar's direction. */
  scrollBy(delta: number, options?: ScrollOptions): void {
    const position = this.current + (this.correctDelta?.(delta) ?? delta)
    if (position > this.last) {
      this.raise(this.isVertical ? 'onscrollVEnd' : 'onscrollHEnd', position - this.last)
      this.isEndReached = true
    }
    try {
      this.scrollTo(position, options)
    } finally {
      this.isEndReached = false
    }
  }

  scrollTo(position: number, { isSilent = false }: ScrollOptions = {}): void {
    this.current = Math.max(0, Math.min(position, this.last))
    this.draw()
    if (!isSilent) this.raise(this.isVertical ? 'scrollvertical' : 'scrollhorizontal', this.current, this.last)
  }

  /** Fades the thumb to or from its colours under the pointer, starting at its current colours. */
  fade(isHovered: boolean): void {
    clearTimeout(this.fadeTimer)
    this.fadeStep(isHovered)
  }

  draw(): void {
    const context = this.canvas.getContext('2d')
    if (!context) return
    const { settings, thumb, pointer } = this
    drawScrollBar(context, settings, {
      isVertical: this.isVertical,
      length: this.length,
      thickness: this.isVertical ? this.canvas.width : this.canvas.height,
      arrowLength: thumb.lowest,
      thumb: this.last > 0 ? { start: thumbStart(thumb, this.current), length: thumb.length } : undefined,
      levels: this.levels,
      isPressed: pointer.isDragging,
      arrowUnderPointer: pointer.hovered === 'first' ? 0 : pointer.hovered === 'last' ? 1 : undefined,
      pixelRatio: platform.screen.pixelRatio,
    })
  }

  /** Handles a release that the view received while the thumb was dragged. */
  onMouseUp(event: PointerEvent): void {
    this.pointer.release(event)
  }

  private fadeStep(isHovered: boolean): void {
    this.draw()
    const [normal, hovered] = [normalLevels(this.settings), hoverLevels(this.settings)]
    const isFading = isHovered ? fadeLevels(this.levels, normal, hovered) : fadeLevels(this.levels, hovered, normal)
    // When the pointer leaves, the outline gets its normal colour as soon as the grip has finished fading.
    if (!isHovered && this.levels.grip === normal.grip) this.levels.stroke = normal.stroke
    if (isFading) this.fadeTimer = setTimeout(() => this.fadeStep(isHovered), this.settings.fadeInterval)
  }
}
