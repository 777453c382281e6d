/**
 * Converts redacted pictures back to JPEG if they were JPEG before. As plain pixels, a scanned page would be ten times
 * as large.
 */
import { decodePDFRawStream, PDFName, PDFRawStream } from '@cantoo/pdf-lib'
import { decodeBase64 } from '../../../common/base/base64'
import { platform } from '../../../common/base/platform'
import { asNumber } from '../annotation-values'
import { statePageCount } from '../page-tree'
import { photoQuality } from '../pdf-content'
import { loadRawFile, writeRawFile } from '../raw-file'
import type { ModulePage } from './module-page'

const key = (name: string): PDFName => PDFName.of(name)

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
  const file = fileOf(canvas)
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
    return canvasWith(pixels, [width, height])
  } finally {
    module.FPDFBitmap_Destroy(bitmap)
  }
}

/** Width and height of a picture, in pixels. */
export type PictureSize = readonly [width: number, height: number]

export const sizeOf = ({ module, heap }: ModulePage, image: number): PictureSize =>
  heap.using(8, at => {
    module.FPDFImageObj_GetImagePixelSize(image, at, at + 4)
    const [width = 0, height = 0] = heap.ints(at, 2)
    return [width, height]
  })

/**
 * Converts transparent pictures of these sizes back to JPEG if their object numbers are above `lastKept`. Their masks
 * stay, which the WebAssembly module would lose. `pageCount` is the number of pages that are shown.
 */
export async function compressPhotos(
  bytes: Uint8Array,
  sizes: readonly PictureSize[],
  lastKept: number,
  pageCount: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await loadRawFile(bytes)
  const { context } = raw
  for (const [ref, picture] of context.enumerateIndirectObjects()) {
    if (ref.objectNumber <= lastKept || !(picture instanceof PDFRawStream) || !picture.dict.has(key('SMask'))) continue
    const [width, height] = ['Width', 'Height'].map(name => asNumber(picture.dict.lookup(key(name))))
    const size = sizes.find(([across, down]) => across === width && down === height)
    const colors =
      size && picture.dict.lookup(key('ColorSpace')) === key('DeviceRGB')
        ? decodePDFRawStream(picture).decode()
        : undefined
    const file = size && colors && jpegOf(colors, size)
    if (!file) continue
    const dictionary = picture.dict.clone(context)
    dictionary.set(key('Filter'), key(photoFilter))
    dictionary.delete(key('DecodeParms'))
    context.assign(ref, PDFRawStream.of(dictionary, file))
  }
  statePageCount(raw, pageCount)
  return writeRawFile(raw)
}

/** Returns a JPEG file with these colours, which have three bytes for each pixel. Undefined if it can't be created. */
function jpegOf(colors: Uint8Array, [width, height]: PictureSize): Uint8Array | undefined {
  if (colors.length < 3 * width * height) return undefined
  const pixels = new Uint8ClampedArray(4 * width * height).fill(255)
  for (let from = 0, to = 0; to < pixels.length; from += 3, to += 4) {
    pixels[to] = colors[from]!
    pixels[to + 1] = colors[from + 1]!
    pixels[to + 2] = colors[from + 2]!
  }
  return fileOf(canvasWith(pixels, [width, height]))
}

function canvasWith(pixels: Uint8ClampedArray<ArrayBuffer>, [width, height]: PictureSize): HTMLCanvasElement {
  const canvas = platform.createCanvas(width, height)
  canvas.getContext('2d', { alpha: false })?.putImageData(new ImageData(pixels, width, height), 0, 0)
  return canvas
}

/** Returns a JPEG file, or undefined if the canvas is larger than the browser allows. */
function fileOf(canvas: HTMLCanvasElement): Uint8Array | undefined {
  // For a canvas that is too large, the address contains no data.
  const [, data = ''] = canvas.toDataURL('image/jpeg', photoQuality).split(',')
  return data === '' ? undefined : decodeBase64(data)
}
