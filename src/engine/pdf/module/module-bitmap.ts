import type { OpenedModule } from './changed-file'
import type { Pixels } from './rendering-module'

const bytesPerPixel = 4
/** Largest width and height of a picture, in pixels. */
const largestPicture = 16_384

/** A picture in the memory of the WebAssembly module, which must be released with `free`. */
export class ModuleBitmap {
  /** The WebAssembly module's number for the picture. */
  readonly handle: number
  readonly width: number
  readonly height: number
  private readonly opened: OpenedModule

  private constructor(opened: OpenedModule, handle: number, width: number, height: number) {
    this.opened = opened
    this.handle = handle
    this.width = width
    this.height = height
  }

  /** Creates a picture with one colour, 0xAARRGGBB. Returns undefined if it would be empty or too large. */
  static create(opened: OpenedModule, width: number, height: number, color: number): ModuleBitmap | undefined {
    const { module } = opened
    if (!(width >= 1 && height >= 1 && width <= largestPicture && height <= largestPicture)) return undefined
    const handle = module.FPDFBitmap_Create(width, height, 1)
    if (handle === 0) return undefined
    module.FPDFBitmap_FillRect(handle, 0, 0, width, height, withRedFirst(color))
    return new ModuleBitmap(opened, handle, width, height)
  }

  /** Returns a copy of the picture, in `memory` if it is given. */
  read(memory?: Uint8ClampedArray<ArrayBuffer>): Pixels {
    const { opened, handle, width, height } = this
    const length = width * height * bytesPerPixel
    const data = memory?.subarray(0, length) ?? new Uint8ClampedArray(length)
    opened.heap.copyTo(data, opened.module.FPDFBitmap_GetBuffer(handle))
    return { data, width, height }
  }

  free(): void {
    this.opened.module.FPDFBitmap_Destroy(this.handle)
  }
}

/**
 * Swaps red and blue in a colour 0xAARRGGBB, because the WebAssembly module fills a bitmap before it changes the order
 * of the colours.
 */
function withRedFirst(color: number): number {
  const [alpha, red, green, blue] = [24, 16, 8, 0].map(shift => (color >>> shift) & 0xff) as [
    number,
    number,
    number,
    number,
  ]
  return ((alpha << 24) | (blue << 16) | (green << 8) | red) >>> 0
}
