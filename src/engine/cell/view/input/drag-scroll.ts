/** Scrolls a sheet while something is dragged to its edge and held there. */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { ScrollDelta } from '../selection/selection-scroll'
import type { GridDrag } from './grid-drags'

/** Time between two scroll movements, in ms. */
const interval = 50
/** Distance of a scroll movement, in steps of the scroll bars. */
const stepsAtOnce = 3

const noScroll: ScrollDelta = { rows: 0, columns: 0 }

export class DragScroll {
  /** Scrolls by a distance that is given in steps of the scroll bars. */
  private readonly scrollBy: (columns: number, rows: number) => void
  private timer: ReturnType<typeof setInterval> | undefined
  private delta = noScroll
  private point: Point = { x: 0, y: 0 }

  constructor(scrollBy: (columns: number, rows: number) => void) {
    this.scrollBy = scrollBy
  }

  /** Moves the drag to a point of the canvas, and scrolls while it stays at the edge. */
  follow(drag: GridDrag, point: Point): void {
    this.point = point
    this.delta = drag.move(point) ?? noScroll
    if (!this.delta.rows && !this.delta.columns) return this.stop()
    this.timer ??= setInterval(() => {
      this.scrollBy(this.delta.columns * stepsAtOnce, this.delta.rows * stepsAtOnce)
      drag.move(this.point)
    }, interval)
  }

  stop(): void {
    clearInterval(this.timer)
    this.timer = undefined
  }
}
