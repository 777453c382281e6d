import type { PDFDocumentProxy } from 'pdfjs-dist'
import { type StampRecord, createStamp } from './text-to-stamp'

/**
 * Key of the watermark in the document's annotation storage. There it counts as a change, and is removed together with
 * the document.
 */
const STORAGE_KEY = 'watermark'
/** Width and height of the picture, in pixels. */
const PICTURE_SIZE = 1000
/** Size of the watermark as a part of the shorter side of the page. The style sheet leaves the same space free. */
const SHARE_OF_PAGE = 0.9

export function readWatermark(document: PDFDocumentProxy): string {
  const entry = document.annotationStorage.getRawValue(STORAGE_KEY) as { text: string } | undefined
  return entry?.text ?? ''
}

/** Sets the text of the watermark. An empty text removes it. */
export async function setWatermark(document: PDFDocumentProxy, pages: HTMLElement, text: string): Promise<void> {
  if (text === '') document.annotationStorage.remove(STORAGE_KEY)
  else document.annotationStorage.setValue(STORAGE_KEY, { text })
  const picture = text === '' ? undefined : URL.createObjectURL(await drawWatermark(text).convertToBlob())
  // The watermark may have been changed while the picture was created.
  if (readWatermark(document) !== text) return
  pages.style.setProperty('--watermark', picture === undefined ? 'none' : `url("${picture}")`)
}

/** Returns a stamp for each page, including pages that were never shown. */
export async function watermarkStamps(document: PDFDocumentProxy): Promise<StampRecord[]> {
  const text = readWatermark(document)
  if (text === '') return []
  const picture = drawWatermark(text).transferToImageBitmap()
  const pageNumbers = Array.from({ length: document.numPages }, (_, index) => index + 1)
  const pages = await Promise.all(pageNumbers.map(number => document.getPage(number)))
  return pages.map(({ view, rotate }, pageIndex) => {
    const [left = 0, bottom = 0, right = 0, top = 0] = view
    const half = (Math.min(right - left, top - bottom) * SHARE_OF_PAGE) / 2
    const [x, y] = [(left + right) / 2, (bottom + top) / 2]
    const rect = [x - half, y - half, x + half, y + half]
    return createStamp({ pageIndex, rect, rotation: rotate }, STORAGE_KEY, pageIndex === 0 ? picture : undefined)
  })
}

/** Draws the text diagonally across a square picture, and reduces the font size if the text is too long. */
function drawWatermark(text: string): OffscreenCanvas {
  const canvas = new OffscreenCanvas(PICTURE_SIZE, PICTURE_SIZE)
  const context = canvas.getContext('2d')!
  const fontOf = (size: number) => `bold ${size}px sans-serif`
  const largest = PICTURE_SIZE / 6
  context.font = fontOf(largest)
  const room = PICTURE_SIZE * 1.2
  context.font = fontOf(largest * Math.min(1, room / context.measureText(text).width))
  context.translate(PICTURE_SIZE / 2, PICTURE_SIZE / 2)
  context.rotate(-Math.PI / 4)
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.fillStyle = 'rgb(90 90 90 / 0.2)'
  context.fillText(text, 0, 0)
  return canvas
}
