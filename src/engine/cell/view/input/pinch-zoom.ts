/**
 * Zooming with two fingers. The painted picture is scaled during the gesture, and the sheet gets the new zoom when the
 * fingers rest.
 */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { BookView } from '../book/book-view'
import { fixVisibleRangeStart, scrollPosition, scrollStep, scrollTo } from '../sheet/visible-range'

/** Time without movement after which the sheet gets the new zoom, in milliseconds. */
const restTime = 200

export class PinchZoom {
  private readonly view: BookView
  /**
   * Scale and offset of the painted picture on the screen, in layout pixels. Undefined while the picture is not scaled.
   */
  private picture: { readonly scale: number; readonly x: number; readonly y: number } | undefined
  private zoom = 1
  private rest: ReturnType<typeof setTimeout> | undefined

  constructor(view: BookView) {
    this.view = view
  }

  /** The zoom that the user sees. The sheet itself gets it only after the gesture. */
  get shownZoom(): number {
    return this.picture ? this.zoom : this.view.zoom
  }

  /** Scales the picture to the given zoom and moves what is visible at `from` to `to`. */
  move(zoom: number, from: Point, to: Point): void {
    const { scale: before, x, y } = this.picture ?? { scale: 1, x: 0, y: 0 }
    const scale = zoom / this.view.zoom
    const growth = scale / before
    this.zoom = zoom
    this.picture = { scale, x: to.x - (from.x - x) * growth, y: to.y - (from.y - y) * growth }
    const { style } = this.view.canvases.element ?? {}
    if (style) style.transform = `translate(${this.picture.x}px, ${this.picture.y}px) scale(${scale})`
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.finish(), restTime)
  }

  finish(): void {
    clearTimeout(this.rest)
    const { picture, view } = this
    if (!picture) return
    this.picture = undefined
    const sheetView = view.activeSheetView
    const { horizontal, vertical } = scrollPosition(sheetView)
    const ratio = sheetView.pixelRatio
    const cornerX = sheetView.cellsLeft / ratio
    const cornerY = sheetView.cellsTop / ratio
    // The content at the corner of the cells stays in its place.
    const left = horizontal * scrollStep + (cornerX - picture.x) / picture.scale - cornerX
    const top = vertical * scrollStep + (cornerY - picture.y) / picture.scale - cornerY
    view.setZoom(this.zoom, { keepsPosition: true })
    const scale = picture.scale / scrollStep
    scrollTo(sheetView, { horizontal: Math.max(0, left * scale), vertical: Math.max(0, top * scale) })
    // If all unused rows or columns are hidden, the fingers can be beyond the last visible ones.
    fixVisibleRangeStart(sheetView)
    view.requestDraw()
    view.canvases.flush()
    const { style } = view.canvases.element ?? {}
    if (style) style.transform = ''
  }
}
