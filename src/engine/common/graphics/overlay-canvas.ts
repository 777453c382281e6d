import { platform } from '../base/platform'

/** Width of the additional area that is cleared around the drawn content, because of its soft edges. */
const margin = 5

/** Width and height of the box around a triangle, in layout pixels. */
const triangleBox = 12

/**
 * Transparent canvas above a document, for everything that follows the finger and isn't part of the document. Callers
 * report where they draw, and only that area is cleared for the next frame. All lengths are in device pixels.
 */
export class OverlayCanvas {
  readonly canvas: HTMLCanvasElement
  /** Whether the next call of `clearOverlay` clears the whole canvas. */
  needsFullClear = false
  /** Whether page positions are in device pixels instead of layout pixels. */
  isInDevicePixels = false
  /** Draws the selection again after the overlay has been cleared for something else. */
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

  /**
   * Clears the area in which something was drawn, and keeps the transform of the context. A canvas on which nothing was
   * drawn isn't touched, so that it takes no memory.
   */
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
   * Calls `paint` with a context in device pixels and solid lines of one layout pixel. Colours and alpha stay as they
   * are. The context is restored afterwards, except for its path.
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

  /** Reports that something is drawn at a point, so that it is cleared for the next frame. */
  checkPoint(x: number, y: number): void {
    this.minX = Math.min(this.minX, x)
    this.minY = Math.min(this.minY, y)
    this.maxX = Math.max(this.maxX, x)
    this.maxY = Math.max(this.maxY, y)
  }

  /** Reports that something is drawn in a rectangle, so that it is cleared for the next frame. */
  checkRect(x: number, y: number, width: number, height: number): void {
    this.checkPoint(x, y)
    this.checkPoint(x + width, y + height)
  }

  show(): void {
    this.canvas.style.display = 'block'
  }

  /** Draws a line in the stroke colour of the context, one layout pixel thick. The pixel at `x2` isn't painted. */
  drawHorizontalLine(y: number, x1: number, x2: number): void {
    this.drawLine(x1, y, x2, y)
  }

  drawVerticalLine(x: number, y1: number, y2: number): void {
    this.drawLine(x, y1, x, y2)
  }

  /** Draws a dot with a border. `size` is its diameter. */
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
   * Draws a triangle that points upwards, with each row two pixels shorter than the one below. Its base is in the
   * middle of a box of 12 layout pixels whose upper left corner is (x, y). If `isOdd` is true, the triangle ends in a
   * single pixel.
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

/** Returns the size of a layout pixel in whole device pixels. */
function layoutPixel(): number {
  return Math.max(1, Math.round(platform.screen.pixelRatio))
}
