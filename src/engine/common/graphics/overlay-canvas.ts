import { platform } from '../base/platform'

/** Cleared around what was drawn, for soft edges. */
const margin = 5

/** In layout pixels. */
const triangleBox = 12

/**
 * The transparent canvas above a document, for what follows the finger and doesn't belong to the document. Whoever draws
 * on it tells where, and only that part is cleared for the next frame. All lengths are in device pixels.
 */
export class OverlayCanvas {
  readonly canvas: HTMLCanvasElement
  /** The next frame clears everything. */
  needsFullClear = false
  /** Positions of pages come in device pixels already, not in layout pixels. */
  isInDevicePixels = false
  /** Draws the selection anew after the overlay was cleared for something else. */
  redrawSelection: (() => void) | undefined
  private minX = Infinity
  private minY = Infinity
  private maxX = -Infinity
  private maxY = -Infinity
  private cachedContext: CanvasRenderingContext2D | undefined

  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas
  }

  get context(): CanvasRenderingContext2D {
    if (!this.cachedContext) {
      const context = this.canvas.getContext('2d')
      if (!context) throw new Error('The overlay has no drawing context')
      context.imageSmoothingEnabled = false
      this.cachedContext = context
    }
    return this.cachedContext
  }

  /** A page transform stays for what is drawn next. A canvas that nothing was drawn on takes no memory yet, and stays so. */
  clearOverlay(): void {
    const { canvas, minX, minY, maxX, maxY } = this
    if (minX > maxX || minY > maxY) return
    this.paint(context => {
      if (this.needsFullClear) context.clearRect(0, 0, canvas.width, canvas.height)
      else context.clearRect(minX - margin, minY - margin, maxX - minX + 2 * margin, maxY - minY + 2 * margin)
      this.needsFullClear = false
    })
    this.minX = this.minY = Infinity
    this.maxX = this.maxY = -Infinity
  }

  resetTransform(): void {
    this.context.setTransform(1, 0, 0, 1, 0, 0)
  }

  /**
   * Paints in device pixels, with solid lines of one layout pixel, and leaves the context as it was but for its path. The
   * colours and the alpha are those of the context.
   */
  paint(paint: (context: CanvasRenderingContext2D) => void): void {
    const { context } = this
    context.save()
    this.resetTransform()
    context.lineWidth = layoutPixel()
    context.setLineDash([])
    paint(context)
    context.restore()
    context.beginPath()
  }

  /** Says that something is drawn there. */
  checkPoint(x: number, y: number): void {
    this.minX = Math.min(this.minX, x)
    this.minY = Math.min(this.minY, y)
    this.maxX = Math.max(this.maxX, x)
    this.maxY = Math.max(this.maxY, y)
  }

  checkRect(x: number, y: number, width: number, height: number): void {
    this.checkPoint(x, y)
    this.checkPoint(x + width, y + height)
  }

  show(): void {
    this.canvas.style.display = 'block'
  }

  /** One layout pixel thick, in the stroke colour of the context; the pixel of `x2` stays free. */
  drawHorizontalLine(y: number, x1: number, x2: number): void {
    this.drawLine(x1, y, x2, y)
  }

  drawVerticalLine(x: number, y1: number, y2: number): void {
    this.drawLine(x, y1, x, y2)
  }

  /** A dot with a border; the size is its diameter. */
  drawCircle(x: number, y: number, size: number, colors: { fill: string; stroke: string }): void {
    this.checkRect(x - size / 2, y - size / 2, size, size)
    this.paint(context => {
      context.beginPath()
      context.arc(x, y, size / 2, 0, 2 * Math.PI)
      context.fillStyle = colors.fill
      context.fill()
      context.strokeStyle = colors.stroke
      context.stroke()
    })
  }

  /**
   * A triangle that points upwards, each row two pixels shorter than the one below, in the middle of a box of 12 layout
   * pixels whose corner is (x, y). An odd base ends in a single pixel.
   */
  stampTriangle(
    context: CanvasRenderingContext2D,
    x: number,
    y: number,
    base: number,
    color: { r: number; g: number; b: number },
    isOdd: boolean,
  ): void {
    const box = Math.round(triangleBox * platform.screen.pixelRatio)
    const width = isOdd && base % 2 === 0 ? base + 1 : base
    const left = x + Math.round((box - width) / 2)
    const bottom = y + Math.floor(box / 2)
    if (width > 0) this.checkRect(left, bottom - Math.floor((width - 1) / 2), width, Math.ceil(width / 2))
    context.save()
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.fillStyle = `rgb(${color.r},${color.g},${color.b})`
    for (let row = 0; 2 * row < width; row++) context.fillRect(left + row, bottom - row, width - 2 * row, 1)
    context.restore()
  }

  private drawLine(x1: number, y1: number, x2: number, y2: number): void {
    const width = layoutPixel()
    const half = width / 2
    this.checkPoint(x1, y1)
    this.checkPoint(x2 + width, y2 + width)
    this.paint(context => {
      context.beginPath()
      context.moveTo(Math.floor(x1) + (x1 === x2 ? half : 0), Math.floor(y1) + (y1 === y2 ? half : 0))
      context.lineTo(Math.floor(x2) + (x1 === x2 ? half : 0), Math.floor(y2) + (y1 === y2 ? half : 0))
      context.stroke()
    })
  }
}

/** In whole device pixels. */
function layoutPixel(): number {
  return Math.max(1, Math.round(platform.screen.pixelRatio))
}
