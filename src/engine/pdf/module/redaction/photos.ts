/**
 * Converts redacted pictures back to JPEG if they were JPEG before. As plain pixels, a scanned page would be ten times
 * as large.
 */
import { decodeBase64 } from '../../../common/base/base64'
import { platform } from '../../../common/base/platform'
import { photoQuality } from '../pdf-content'
import type { ModulePage } from './module-page'

const photoFilter = 'DCTDecode'
/**
 * Number of bytes for each pixel, by bitmap format. Formats with transparency are missing, because JPEG doesn't support
 * it.
 */
const bytesOfFormats: Readonly<Record<number, number>> = { 1: 1, 2: 3, 3: 4 }

export function isPhoto({ module, heap }: ModulePage, image: number): boolean {
  const read = (at: number, length: number): number => module.FPDFImageObj_GetImageFilter(image, 0, at, length)
  return heap.readText(read, 'utf-8') === photoFilter
}

/** Converts a picture back to JPEG if it no longer is one. Used for pictures that were a photo before redaction. */
export function restorePhoto(page: ModulePage, image: number): void {
  const { module, heap } = page
  const canvas = isPhoto(page, image) ? undefined : canvasOf(page, image)
  if (!canvas) return
  const address = canvas.toDataURL('image/jpeg', photoQuality)
  const file = decodeBase64(address.slice(address.indexOf(',') + 1))
  if (!file) return
  const at = heap.store(file)
  module.EPDFImageObj_SetJpeg(0, 0, image, at, file.length)
  heap.free(at)
}

function canvasOf({ module, heap }: ModulePage, image: number): HTMLCanvasElement | undefined {
  const bitmap = module.FPDFImageObj_GetBitmap(image)
  if (bitmap === 0) return undefined
  try {
    const size = bytesOfFormats[module.FPDFBitmap_GetFormat(bitmap)]
    if (size === undefined) return undefined
    const [width, height] = [module.FPDFBitmap_GetWidth(bitmap), module.FPDFBitmap_GetHeight(bitmap)]
    const stride = module.FPDFBitmap_GetStride(bitmap)
    const rows = heap.copy(module.FPDFBitmap_GetBuffer(bitmap), stride * height)
    const pixels = new Uint8ClampedArray(4 * width * height).fill(255)
    for (let to = 0, y = 0; y < height; y++) {
      for (let from = y * stride, end = from + width * size; from < end; from += size, to += 4) {
        // Pixels begin with blue. Grey pixels have a single byte.
        pixels[to] = rows[from + (size > 1 ? 2 : 0)]!
        pixels[to + 1] = rows[from + (size > 1 ? 1 : 0)]!
        pixels[to + 2] = rows[from]!
      }
    }
    const canvas = platform.createCanvas(width, height)
    canvas.getContext('2d', { alpha: false })?.putImageData(new ImageData(pixels, width, height), 0, 0)
    return canvas
  } finally {
    module.FPDFBitmap_Destroy(bitmap)
  }
}
