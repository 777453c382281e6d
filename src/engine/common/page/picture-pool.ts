import { platform } from '../base/platform'

interface PooledPicture {
  readonly canvas: HTMLCanvasElement
  locked: boolean
}

/** Largest area of a free canvas that is still reused, as a multiple of the requested area. */
const mostSpareArea = 4

/** Pool of canvases for pictures of pages. They are reused, because creating a canvas costs more than filling it. */
export class PicturePool {
  readonly images: PooledPicture[] = []
  /**
   * Number of pixels by which new canvases are wider and higher than requested, so that they also suit slightly larger
   * pictures.
   */
  private readonly spare: number

  constructor({ spare = 100 } = {}) {
    this.spare = spare
  }

  /** Returns a canvas of at least this size, in pixels. A reused canvas still shows its previous content. */
  lock(width: number, height: number): HTMLCanvasElement {
    for (const entry of this.images.filter(({ locked }) => !locked)) {
      const { canvas } = entry
      const isTooLarge = canvas.width * canvas.height > mostSpareArea * width * height
      if (canvas.width >= width && canvas.height >= height && !isTooLarge) {
        entry.locked = true
        return canvas
      }
      this.images.splice(this.images.indexOf(entry), 1)
      release(canvas)
    }
    const canvas = platform.createCanvas(width + this.spare, height + this.spare)
    this.images.push({ canvas, locked: true })
    return canvas
  }

  unlock(canvas: HTMLCanvasElement): void {
    const entry = this.images.find(image => image.canvas === canvas)
    if (entry) entry.locked = false
  }

  /** Number of pixels of all canvases that are in use. */
  get lockedPixels(): number {
    return this.images.reduce((sum, { canvas, locked }) => sum + (locked ? canvas.width * canvas.height : 0), 0)
  }

  /** Releases the memory of all canvases that are not in use. */
  trim(): void {
    for (const { canvas } of this.images.filter(({ locked }) => !locked)) release(canvas)
    this.images.splice(0, this.images.length, ...this.images.filter(({ locked }) => locked))
  }

  clear(): void {
    this.images.length = 0
  }
}

/** Releases the memory of a canvas. Some web views would keep it long after the canvas is gone. */
function release(canvas: HTMLCanvasElement): void {
  canvas.width = canvas.height = 0
}
