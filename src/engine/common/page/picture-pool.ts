import { platform } from '../base/platform'

interface PooledPicture {
  readonly canvas: HTMLCanvasElement
  locked: boolean
}

/** A free canvas that has more than so many times the wanted area is not worth keeping. */
const mostSpareArea = 4

/** Canvases for pictures of pages, which are used again: making them costs more than filling them. */
export class PicturePool {
  readonly images: PooledPicture[] = []
  /** New canvases are so many pixels wider and higher than asked, so that they serve for slightly larger pictures too. */
  private readonly spare: number

  constructor({ spare = 100 } = {}) {
    this.spare = spare
  }

  /** A canvas of at least this size, in pixels, with whatever it showed before. */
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

  /** The pixels of all canvases that are in use. */
  get lockedPixels(): number {
    return this.images.reduce((sum, { canvas, locked }) => sum + (locked ? canvas.width * canvas.height : 0), 0)
  }

  /** The canvases that nobody uses give their memory back. */
  trim(): void {
    for (const { canvas } of this.images.filter(({ locked }) => !locked)) release(canvas)
    this.images.splice(0, this.images.length, ...this.images.filter(({ locked }) => locked))
  }

  clear(): void {
    this.images.length = 0
  }
}

/** Some web views keep the memory of a canvas long after it is gone. */
function release(canvas: HTMLCanvasElement): void {
  canvas.width = canvas.height = 0
}
