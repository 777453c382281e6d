import type { Point } from '../graphics/matrix-2d'

/** In ms: so long after the last change of the zoom, pages are drawn anew. */
const restTime = 150

interface ZoomedPages {
  /** What is seen at `from` comes to `to`; pictures are only stretched. */
  change(zoom: number, from: Point, to: Point): void
  /** The pictures become sharp. */
  finish(): void
}

/** While fingers zoom: pages become sharp when these rest. */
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
