/** The canvases that all sheets of a workbook are drawn on, and when they are painted. */
import { platform, sizeCanvas } from '../../../common/base/platform'
import type { FontRecord } from '../../../common/libfont/font-types'
import { ContextUnit, DrawingContext } from '../text/drawing-context'

/** From the lowest to the highest. Drawings are dragged on one of their own. One that nothing is drawn on takes no memory. */
const canvasIds = {
  cells: 'ws-canvas',
  drawings: 'ws-canvas-graphic-overlay',
  markers: 'ws-canvas-markers',
  highlight: 'ws-canvas-highlight',
  overlay: 'ws-canvas-overlay',
} as const
type CanvasName = keyof typeof canvasIds
const canvasNames = Object.keys(canvasIds) as readonly CanvasName[]

/** In layout pixels. */
export interface ViewSize {
  readonly width: number
  readonly height: number
}

/** What has to be painted anew. Whoever paints the grid paints what lies over it too. */
export const Paint = { None: 0, Marks: 1, Grid: 2 } as const
export type Paint = (typeof Paint)[keyof typeof Paint]

export class ViewCanvases {
  /** Holds the canvases, and whatever else moves with the grid, and goes with them; undefined without a page. */
  readonly place: HTMLElement | undefined
  readonly canvases: Readonly<Record<CanvasName, HTMLCanvasElement>>
  readonly contexts: Readonly<Record<CanvasName, DrawingContext>>
  /** Something was drawn on the canvas above the drawings, and has to be cleared. */
  areDrawingMarksShown = false
  private readonly paint: (what: Paint) => void
  private pending: Paint = Paint.None
  private frame: number | undefined
  private size: ViewSize = { width: 0, height: 0 }
  /** In layout pixels. */
  private canvasHeight = 0
  private pixelRatio = 0

  constructor(place: HTMLElement | undefined, font: Readonly<FontRecord>, paint: (what: Paint) => void) {
    this.place = place
    this.paint = paint
    const canvases: Partial<Record<CanvasName, HTMLCanvasElement>> = {}
    const contexts: Partial<Record<CanvasName, DrawingContext>> = {}
    for (const name of canvasNames) {
      const canvas = platform.createCanvas(0, 0)
      canvases[name] = canvas
      contexts[name] = new DrawingContext({ units: ContextUnit.Pixels, font })
      if (!place) continue
      canvas.id = canvasIds[name]
      canvas.className = 'sheet-canvas'
      place.append(canvas)
    }
    this.canvases = canvases as Record<CanvasName, HTMLCanvasElement>
    this.contexts = contexts as Record<CanvasName, DrawingContext>
  }

  /**
   * False when the view has this size already. Canvases are made anew only to grow, or for another width: a keyboard that comes
   * would wait for that. What they have below the view is not seen.
   */
  resize(size: ViewSize): boolean {
    const { width, height } = size
    const { pixelRatio } = platform.screen
    const isAsWide = width === this.size.width && pixelRatio === this.pixelRatio
    if (isAsWide && height === this.size.height) return false
    const isKept = isAsWide && height <= this.canvasHeight
    this.size = size
    this.pixelRatio = pixelRatio
    if (!isKept) this.canvasHeight = height
    else if (this.areDrawingMarksShown) clearBelow(this.canvases.drawings, Math.round(height * pixelRatio))
    for (const name of canvasNames) {
      const canvas = this.canvases[name]
      if (!isKept) {
        if (this.place) sizeCanvas(canvas, width, height)
        else Object.assign(canvas, { width: Math.round(width * pixelRatio), height: Math.round(height * pixelRatio) })
        this.contexts[name].setCanvas(canvas)
      }
      if (this.place) canvas.style.clipPath = `inset(0 0 ${this.canvasHeight - height}px)`
      this.contexts[name].setShownHeight(Math.round(height * pixelRatio))
    }
    return true
  }

  get viewSize(): ViewSize {
    return this.size
  }

  setZoom(zoom: number): void {
    for (const name of canvasNames) this.contexts[name].setZoom(zoom)
  }

  /** Paints in the next frame, once for all that was asked for until then. */
  request(what: Paint): void {
    if (what > this.pending) this.pending = what
    this.frame ??= platform.requestFrame(() => this.flush())
  }

  /** Paints when what stands on the canvases now has been seen. */
  requestLater(what: Paint): void {
    if (what > this.pending) this.pending = what
    this.frame ??= platform.requestFrame(() => {
      this.frame = platform.requestFrame(() => this.flush())
    })
  }

  /** Paints at once what was asked for. */
  flush(): void {
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    this.frame = undefined
    const { pending } = this
    this.pending = Paint.None
    if (pending !== Paint.None) this.paint(pending)
  }

  remove(): void {
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    this.frame = undefined
    this.place?.remove()
  }
}

/** These marks are erased only where they are seen: the others would come back with the view's height. */
function clearBelow(canvas: HTMLCanvasElement, y: number): void {
  const context = canvas.getContext('2d')
  if (!context) return
  context.save()
  context.setTransform(1, 0, 0, 1, 0, 0)
  context.clearRect(0, y, canvas.width, canvas.height)
  context.restore()
}
