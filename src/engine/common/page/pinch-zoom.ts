import type { Point } from '../graphics/matrix-2d'

/** Time between the last change of the zoom and drawing the pages again, in ms. */
const restTime = 150

interface ZoomedPages {
  /** Changes the zoom so that the point at `from` moves to `to`. Pictures are only stretched. */
  change(zoom: number, from: Point, to: Point): void
  /** Draws the pictures at the new zoom. */
  finish(): void
}

/** Zooms pages with two fingers. The pages become sharp when the fingers rest. */
export class PinchZoom {
  private readonly pages: ZoomedPages
  private rest: ReturnType<typeof setTimeout> | undefined

  constructor(pages: ZoomedPages) {
    this.pages = pages
  }

  move(zoom: number, from: Point, to: Point): void {
    this.pages.change(zoom, from, to)
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.finish(), restTime)
  }

  finish(): void {
    if (this.rest === undefined) return
    clearTimeout(this.rest)
    this.rest = undefined
    this.pages.finish()
  }
}
