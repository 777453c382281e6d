/** Scrolls a view while something is dragged beyond its edge. */
import type { Point } from '../graphics/matrix-2d'

/** Default time between two steps, in ms. */
const usualInterval = 50
/** Step near the edge of the view, in layout pixels. */
const slowStep = 10
/** Step farther away from the edge of the view, in layout pixels. */
const fastStep = 30
/** Distance from the edge within which the view scrolls slowly, in layout pixels. */
const slowBand = 20
/**
 * Distances from the edges of the screen at which dragging scrolls, in layout pixels. The mouse can't go beyond a view
 * that ends there.
 */
const screenBand = { left: 5, top: 20, right: 5, bottom: 5 }

/** Area in which a pointer causes no scrolling, in layout pixels. */
interface ScrollBand {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Returns the area of a view in which the mouse causes no scrolling. `point` is the mouse's position in the view. */
export function quietArea(
  { clientX, clientY, view }: MouseEvent,
  { x, y }: Point,
  { width, height }: { readonly width: number; readonly height: number },
): ScrollBand {
  const [screenLeft, screenTop] = [x - clientX, y - clientY]
  const { innerWidth = Infinity, innerHeight = Infinity } = view ?? {}
  return {
    left: Math.max(0, screenLeft + screenBand.left),
    top: Math.max(0, screenTop + screenBand.top),
    right: Math.min(width, screenLeft + innerWidth - screenBand.right),
    bottom: Math.min(height, screenTop + innerHeight - screenBand.bottom),
  }
}

/** Returns how far the next step scrolls for a pointer position. Both values are 0 inside the band. */
function autoScrollStep({ x, y }: Point, { left, top, right, bottom }: ScrollBand): Point {
  const along = (position: number, from: number, to: number): number => {
    if (position < from) return from - position < slowBand ? -slowStep : -fastStep
    if (position <= to) return 0
    return position - to < slowBand ? slowStep : fastStep
  }
  return { x: along(x, left, right), y: along(y, top, bottom) }
}

/** Scrolls in regular steps while the pointer is outside of a band. */
export class AutoScroll {
  /** Scrolls by a step and updates the drag. Returns false if nothing has moved. */
  private readonly scroll: (step: Point) => boolean
  /** Time between two steps, in ms. */
  private readonly interval: number
  private timer: ReturnType<typeof setInterval> | undefined
  private step: Point = { x: 0, y: 0 }

  constructor(scroll: (step: Point) => boolean, interval = usualInterval) {
    this.scroll = scroll
    this.interval = interval
  }

  follow(pointer: Point, band: ScrollBand): void {
    this.step = autoScrollStep(pointer, band)
    if (this.step.x === 0 && this.step.y === 0) return this.stop()
    this.timer ??= setInterval(() => {
      if (!this.scroll(this.step)) this.stop()
    }, this.interval)
  }

  stop(): void {
    clearInterval(this.timer)
    this.timer = undefined
  }
}
