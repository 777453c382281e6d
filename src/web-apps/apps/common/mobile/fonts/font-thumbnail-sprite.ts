import { platform } from '../../../../../engine/common/base/platform'

/**
 * Largest size of a decoded sprite, in bytes. The thumbnails of larger sprites are decoded one by one when they are
 * painted.
 */
const largestPicture = 100_000_000
const headerLength = 12
// Size of a thumbnail on the screen, in layout pixels
const iconWidth = 300
const iconHeight = 28

/** Place in the stream at which the pixels of one thumbnail begin. */
interface ThumbnailStart {
  /** Byte offset of the next token in the stream. */
  readonly position: number
  /**
   * Number of transparent pixels at the beginning. They belong to the run before `position`, which may have started in
   * an earlier thumbnail.
   */
  readonly rest: number
}

/**
 * Pictures of font names, each drawn in its own font. The file contains one coverage value for each pixel, except that
 * a zero is followed by the length of a run of empty pixels.
 */
export class FontThumbnailSprite {
  /** Width of one thumbnail, in pixels. */
  width = 0
  /** Height of one thumbnail, in pixels. */
  heightOne = 0
  private count = 0
  private bytes: Uint8Array<ArrayBuffer> | undefined = undefined
  private picture: Uint8ClampedArray<ArrayBuffer> | undefined = undefined
  private starts: readonly ThumbnailStart[] | undefined = undefined

  /**
   * Loads the sprite and then calls `callback`, which is never called if loading fails. Without `callback`, nothing is
   * loaded.
   */
  async load(address: string, callback?: () => void): Promise<void> {
    if (!callback) return
    try {
      this.bytes = await platform.fetchBytes(`${address}.bin`)
    } catch {
      return
    }
    callback()
  }

  /**
   * Decodes the loaded bytes. In a large sprite, only finds where each thumbnail begins. If the header promises more
   * pixels than the bytes can contain, the sprite stays empty.
   */
  openBinary(): void {
    const { bytes } = this
    if (!bytes || bytes.length < headerLength) return
    const header = new DataView(bytes.buffer, bytes.byteOffset, headerLength)
    const [width, height, count] = [0, 4, 8].map(offset => header.getUint32(offset)) as [number, number, number]
    const pixels = width * height * count
    // Two bytes encode at most 255 pixels.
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

  /**
   * Paints a thumbnail into the canvas, or into a new one, and returns that canvas. The canvas is unchanged if the
   * sprite lacks the thumbnail.
   */
  getImage(
    index: number,
    canvas = this.createCanvas(),
    context: CanvasRenderingContext2D | null = canvas.getContext('2d'),
  ): HTMLCanvasElement {
    const pixels = this.pixelsOf(index)
    if (pixels && context) context.putImageData(new ImageData(pixels, this.width, this.heightOne), 0, 0)
    return canvas
  }

  /** Returns red, green, blue and alpha of each pixel of a thumbnail, or undefined if the sprite lacks it. */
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

/** Fills `pixels` from the given place in the stream. */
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
