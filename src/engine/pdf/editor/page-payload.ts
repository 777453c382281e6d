/** Clipboard payload for pages. A PDF file with the pages follows a number that identifies the kind of content. */
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { PayloadPrefix } from '../../common/clipboard/payloads'
import type { PdfEditor } from './pdf-editor'

const pagesFollow = 2
const headLength = 4
/** Number of bytes by which a file can grow when its photos are replaced, and what is around it in the clipboard. */
const roomForObjects = 4000

/**
 * Returns a payload with the pages in their current state, including unsaved changes. Returns undefined if none of the
 * pages exists.
 */
export async function pagesPayload(editor: PdfEditor, indexes: readonly number[]): Promise<string | undefined> {
  const { file } = editor.viewer
  const { pages } = editor.document
  const there = [...new Set(indexes)].filter(index => pages[index]).sort((a, b) => a - b)
  if (!file || there.length === 0) return undefined
  return writePages(await file.extractPages(await editor.writeFile(), there))
}

/** Returns a payload with a PDF file. */
function writePages(bytes: Uint8Array): string {
  const body = new Uint8Array(headLength + bytes.length)
  new DataView(body.buffer).setInt32(0, pagesFollow, true)
  body.set(bytes, headLength)
  return PayloadPrefix.pdf + encodeBase64(body)
}

/**
 * Returns a payload of about `longest` characters, with the same pages and smaller photos. Returns undefined if the
 * pages don't fit.
 */
export async function shorterPagesPayload(payload: string, longest: number): Promise<string | undefined> {
  const { shrinkPhotos } = await import('../module/smaller-photos')
  const pages = readPagesPayload(payload.slice(PayloadPrefix.pdf.length))
  const room = Math.floor((longest * 3) / 4) - roomForObjects
  const smaller = pages && (await shrinkPhotos(pages, room))
  return smaller && writePages(smaller)
}

/**
 * Returns a PDF file with the pages, or undefined if the payload contains something else. `body` is the payload without
 * its prefix.
 */
export function readPagesPayload(body: string): Uint8Array<ArrayBuffer> | undefined {
  const bytes = decodeBase64(body)
  if (!bytes || bytes.length <= headLength) return undefined
  const kind = new DataView(bytes.buffer, bytes.byteOffset).getInt32(0, true)
  return kind === pagesFollow ? new Uint8Array(bytes.subarray(headLength)) : undefined
}
