/** Scrolls a view on while something is dragged beyond its edge. */
import type { Point } from '../graphics/matrix-2d'

/** In ms. */
const usualInterval = 50
/** In layout pixels. */
const slowStep = 10
const fastStep = 30
/** Nearer to the edge than this, the view scrolls slowly. */
const slowBand = 20

/** In layout pixels. */
interface ScrollBand {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** How far the next step scrolls under a pointer; 0 inside of the band. */
function autoScrollStep({ x, y }: Point, { left, top, right, bottom }: ScrollBand): Point {
  const along = (place: number, from: number, to: number): number => {
    if (place < from) return from - place < slowBand ? -slowStep : -fastStep
    if (place <= to) return 0
    return place - to < slowBand ? slowStep : fastStep
  }
  return { x: along(x, left, right), y: along(y, top, bottom) }
}

/** Runs only while the pointer is outside. */
export class AutoScroll {
  /** Scrolls and lets the drag follow; false when nothing moved. */
  private readonly scroll: (step: Point) => boolean
  /** In ms. */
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
