/** The canvases on which all sheets of a workbook are drawn. */
import { platform, sizeCanvas } from '../../../common/base/platform'
import type { FontRecord } from '../../../common/libfont/font-types'
import { ContextUnit, DrawingContext } from '../text/drawing-context'

/**
 * Element ids, from the lowest canvas to the highest. `cells` also shows the drawings, and `drawings` only what is
 * above them, such as handles. A canvas on which nothing is drawn takes no memory.
 */
const canvasIds = {
  cells: 'ws-canvas',
  drawings: 'ws-canvas-graphic-overlay',
  markers: 'ws-canvas-markers',
  highlight: 'ws-canvas-highlight',
  overlay: 'ws-canvas-overlay',
} as const
type CanvasName = keyof typeof canvasIds
const canvasNames = Object.keys(canvasIds) as readonly CanvasName[]

/** Size of the view, in layout pixels. */
export interface ViewSize {
  readonly width: number
  readonly height: number
}

/** Parts that have to be painted again. Painting the grid also paints everything above it. */
export const Paint = { None: 0, Marks: 1, Grid: 2 } as const
export type Paint = (typeof Paint)[keyof typeof Paint]

export class ViewCanvases {
  /**
   * Element that contains the canvases and everything else that moves with the grid. It is removed with them. Undefined
   * without a page.
   */
  readonly element: HTMLElement | undefined
  readonly canvases: Readonly<Record<CanvasName, HTMLCanvasElement>>
  readonly contexts: Readonly<Record<CanvasName, DrawingContext>>
  /** Whether something is drawn on the canvas above the drawings and has to be cleared. */
  areDrawingMarksShown = false
  private readonly paint: (what: Paint) => void
  private pending: Paint = Paint.None
  private frame: number | undefined
  private size: ViewSize = { width: 0, height: 0 }
  /** Height of the canvases, in layout pixels. They can be higher than the view. */
  private canvasHeight = 0
  private pixelRatio = 0

  constructor(element: HTMLElement | undefined, font: Readonly<FontRecord>, paint: (what: Paint) => void) {
    this.element = element
    this.paint = paint
    const canvases: Partial<Record<CanvasName, HTMLCanvasElement>> = {}
    const contexts: Partial<Record<CanvasName, DrawingContext>> = {}
    for (const name of canvasNames) {
      const canvas = platform.createCanvas(0, 0)
      canvases[name] = canvas
      contexts[name] = new DrawingContext({ units: ContextUnit.Pixels, font })
      if (!element) continue
      canvas.id = canvasIds[name]
      canvas.className = 'sheet-canvas'
      element.append(canvas)
    }
    this.canvases = canvases as Record<CanvasName, HTMLCanvasElement>
    this.contexts = contexts as Record<CanvasName, DrawingContext>
  }

  /**
   * Changes the size of the view, and returns false if it already has this size. The canvases are only resized to grow
   * or to change their width, because resizing would delay an opening keyboard. Their part below the view is hidden.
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
        if (this.element) sizeCanvas(canvas, width, height)
        else Object.assign(canvas, { width: Math.round(width * pixelRatio), height: Math.round(height * pixelRatio) })
        this.contexts[name].setCanvas(canvas)
      }
      if (this.element) canvas.style.clipPath = `inset(0 0 ${this.canvasHeight - height}px)`
      this.contexts[name].setShownHeight(Math.round(height * pixelRatio))
    }
    return true
  }

  /** Called when the web view has emptied the canvases. `resize` prepares them again, even for the same size. */
  emptied(): void {
    this.pixelRatio = 0
  }

  get viewSize(): ViewSize {
    return this.size
  }

  setZoom(zoom: number): void {
    for (const name of canvasNames) this.contexts[name].setZoom(zoom)
  }

  /** Paints in the next frame, once for all requests until then. */
  request(what: Paint): void {
    if (what > this.pending) this.pending = what
    this.frame ??= platform.requestFrame(() => this.flush())
  }

  /** Paints as soon as the current contents of the canvases have been displayed. */
  requestLater(what: Paint): void {
    if (what > this.pending) this.pending = what
    this.frame ??= platform.requestFrame(() => {
      this.frame = platform.requestFrame(() => this.flush())
    })
  }

  /** Immediately paints what has been requested. */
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
    this.element?.remove()
  }
}

/**
 * Clears the canvas from `y` downwards. Marks are only erased in the visible part, so those below it would appear again
 * when the view grows.
 */
function clearBelow(canvas: HTMLCanvasElement, y: number): void {
  const context = canvas.getContext('2d')
  if (!context) return
  context.save()
  context.setTransform(1, 0, 0, 1, 0, 0)
  context.clearRect(0, y, canvas.width, canvas.height)
  context.restore()
}
