import type { Point } from '../../graphics/matrix-2d'
import type { Size } from './touch-scroller'

export interface ScrollBarOptions {
  /** Id for the element that holds the scroll bars. */
  readonly id: string
  /** With "scale", the bars get shorter when the content is pulled past an end. */
  readonly shrinkMode?: 'scale'
}

// The lengths below are in pixels.
const THICKNESS = 4
const MARGIN = 2
const MIN_LENGTH = 32
const MIN_SHRUNK_LENGTH = 8

interface Bar {
  readonly element: HTMLElement
  /** Length of the track, in pixels. */
  track: number
  /** Length of the bar at rest, in pixels. 0 if all of the content is visible. */
  length: number
}

/** Two thin bars over touched content that show its scroll position while it moves. */
export class TouchScrollBars {
  private readonly shrinks: boolean
  private readonly vertical: Bar
  private readonly horizontal: Bar

  constructor(element: HTMLElement, { id, shrinkMode }: ScrollBarOptions) {
    this.shrinks = shrinkMode === 'scale'
    const holder = element.ownerDocument.createElement('div')
    holder.id = id
    holder.style.cssText = 'position:absolute;inset:0;overflow:hidden;pointer-events:none'
    const createBar = (css: string): Bar => {
      const bar = element.ownerDocument.createElement('div')
      bar.style.cssText = `position:absolute;${css};border-radius:${THICKNESS}px;background:#0006;opacity:0`
      holder.append(bar)
      return { element: bar, track: 0, length: 0 }
    }
    this.vertical = createBar(`top:0;right:${MARGIN}px;width:${THICKNESS}px`)
    this.horizontal = createBar(`left:0;bottom:${MARGIN}px;height:${THICKNESS}px`)
    element.append(holder)
  }

  setSizes(view: Size, content: Size): void {
    const size = (bar: Bar, visible: number, whole: number) => {
      bar.track = visible - 2 * MARGIN
      bar.length = whole > visible ? Math.max(MIN_LENGTH, (bar.track * visible) / whole) : 0
    }
    size(this.vertical, view.height, content.height)
    size(this.horizontal, view.width, content.width)
  }

  /** Updates the bars. They fade out shortly after the content has stopped. */
  show(offset: Point, end: Point, isMoving: boolean): void {
    const update = (bar: Bar, at: number, last: number, isVertical: boolean) => {
      const { style } = bar.element
      const isShown = isMoving && bar.length > 0 && last < 0
      style.opacity = isShown ? '1' : '0'
      style.transition = isShown ? '' : 'opacity 300ms 500ms'
      if (!isShown) return
      const past = Math.max(at, last - at, 0)
      const length = this.shrinks ? Math.max(MIN_SHRUNK_LENGTH, bar.length - past) : bar.length
      const part = Math.min(1, Math.max(0, at / last))
      const start = MARGIN + part * (bar.track - length)
      style[isVertical ? 'height' : 'width'] = `${length}px`
      style.transform = isVertical ? `translateY(${start}px)` : `translateX(${start}px)`
    }
    update(this.vertical, offset.y, end.y, true)
    update(this.horizontal, offset.x, end.x, false)
  }
}
