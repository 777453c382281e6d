import { platform } from '../../../../../engine/common/base/platform'

/** Larger sprites are decoded picture by picture, when they are painted. In bytes. */
const largestPicture = 100_000_000
const headerLength = 12
/** Of a thumbnail on the screen, in layout pixels. */
const [iconWidth, iconHeight] = [300, 28]

/** Where the pixels of one thumbnail begin. */
interface ThumbnailStart {
  /** Of the next token in the stream. */
  readonly position: number
  /** So many transparent pixels of a run that has begun before come first. */
  readonly rest: number
}

/**
 * The names of fonts, each drawn in its font: coverage values, of which a zero stands for a run of empty pixels whose length
 * follows.
 */
export class FontThumbnailSprite {
  /** Of one thumbnail, in pixels. */
  width = 0
  heightOne = 0
  private count = 0
  private bytes: Uint8Array<ArrayBuffer> | undefined = undefined
  private picture: Uint8ClampedArray<ArrayBuffer> | undefined = undefined
  private starts: readonly ThumbnailStart[] | undefined = undefined

  /** A sprite that cannot be had never calls back. */
  async load(address: string, callback?: () => void): Promise<void> {
    if (!callback) return
    try {
      this.bytes = await platform.fetchBytes(`${address}.bin`)
    } catch {
      return
    }
    callback()
  }

  /** Decodes what was loaded. A header that promises more than the bytes can hold leaves the sprite empty. */
  openBinary(): void {
    const { bytes } = this
    if (!bytes || bytes.length < headerLength) return
    const header = new DataView(bytes.buffer, bytes.byteOffset, headerLength)
    const [width, height, count] = [0, 4, 8].map(offset => header.getUint32(offset)) as [number, number, number]
    const pixels = width * height * count
    // Two bytes stand for 255 pixels at most.
    const possible = ((bytes.length - headerLength) / 2) * 255
    if (pixels === 0 || pixels > Math.max(possible, bytes.length - headerLength)) return
    Object.assign(this, { width, heightOne: height, count })
    if (pixels * 4 > largestPicture) {
      this.starts = this.findStarts(bytes)
      return
    }
    this.picture = new Uint8ClampedArray(pixels * 4)
    decode(bytes, { position: headerLength, rest: 0 }, this.picture)
    this.bytes = undefined
  }

  private findStarts(bytes: Uint8Array): readonly ThumbnailStart[] {
    const size = this.width * this.heightOne
    const starts: ThumbnailStart[] = []
    let pixel = 0
    for (let position = headerLength; position < bytes.length && starts.length < this.count;) {
      const isRun = bytes[position] === 0
      const length = isRun ? (bytes[position + 1] ?? 0) : 1
      const next = position + (isRun ? 2 : 1)
      for (let start = starts.length * size; start < pixel + length && starts.length < this.count; start += size) {
        starts.push(isRun ? { position: next, rest: pixel + length - start } : { position, rest: 0 })
      }
      pixel += length
      position = next
    }
    return starts
  }

  /** Paints a thumbnail into the canvas, or into a new one. One that the sprite lacks leaves it as it is. */
  getImage(
    index: number,
    canvas = this.createCanvas(),
    context: CanvasRenderingContext2D | null = canvas.getContext('2d'),
  ): HTMLCanvasElement {
    const pixels = this.pixelsOf(index)
    if (pixels && context) context.putImageData(new ImageData(pixels, this.width, this.heightOne), 0, 0)
    return canvas
  }

  /** Red, green, blue and alpha of each; undefined outside of the sprite. */
  pixelsOf(index: number): Uint8ClampedArray<ArrayBuffer> | undefined {
    if (!this.picture && !this.starts) this.openBinary()
    const size = 4 * this.width * this.heightOne
    if (!Number.isInteger(index) || index < 0 || index >= this.count) return undefined
    if (this.picture) return this.picture.slice(index * size, (index + 1) * size)
    const start = this.starts?.[index]
    if (!start || !this.bytes) return undefined
    const pixels = new Uint8ClampedArray(size)
    decode(this.bytes, start, pixels)
    return pixels
  }

  private createCanvas(): HTMLCanvasElement {
    const canvas = document.createElement('canvas')
    canvas.width = this.width
    canvas.height = this.heightOne
    canvas.style.width = `${iconWidth}px`
    canvas.style.height = `${iconHeight}px`
    return canvas
  }
}

/** Fills the pixels from there on in the stream. */
function decode(bytes: Uint8Array, { position, rest }: ThumbnailStart, pixels: Uint8ClampedArray): void {
  let at = position
  for (let next = rest * 4; next < pixels.length && at < bytes.length;) {
    const coverage = bytes[at++] ?? 0
    const length = coverage === 0 ? (bytes[at++] ?? 0) : 1
    const end = Math.min(next + length * 4, pixels.length)
    for (; next < end; next += 4) {
      pixels[next] = pixels[next + 1] = pixels[next + 2] = 255 - coverage
      pixels[next + 3] = coverage
    }
  }
}
