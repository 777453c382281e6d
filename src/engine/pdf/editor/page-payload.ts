/** Clipboard payload for pages. A PDF file with the pages follows a number that identifies the kind of content. */
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { PayloadPrefix } from '../../common/clipboard/payloads'
import type { PdfEditor } from './pdf-editor'

const pagesFollow = 2
const headLength = 4

/**
 * Returns a payload with the pages in their current state, including unsaved changes. Returns undefined if none of the
 * pages exists.
 */
export async function pagesPayload(editor: PdfEditor, indexes: readonly number[]): Promise<string | undefined> {
  const { file } = editor.viewer
  const { pages } = editor.document
  const there = [...new Set(indexes)].filter(index => pages[index]).sort((a, b) => a - b)
  if (!file || there.length === 0) return undefined
  const bytes = await file.extractPages(await editor.writeFile(), there)
  const body = new Uint8Array(headLength + bytes.length)
  new DataView(body.buffer).setInt32(0, pagesFollow, true)
  body.set(bytes, headLength)
  return PayloadPrefix.pdf + encodeBase64(body)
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
