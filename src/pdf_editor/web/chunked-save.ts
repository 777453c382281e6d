import { encodeBase64 } from '../../engine/common/base/base64'
import type { PdfBridge } from './pdf-bridge'

const CHUNK_BYTES = 50 * 1024
/** The app needs this long after the last chunk. */
const FINISH_DELAY_MS = 1000

/**
 * Hands a file to the app in pieces. Settles once the app was told that the file is complete; rejects when the app
 * refused a piece, and then the app is not told so.
 */
export async function sendFile(bridge: PdfBridge, bytes: Uint8Array): Promise<void> {
  bridge.call('startSaveBlob', [false])
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
    bridge.call('saveBlob', [encodeBase64(bytes.subarray(start, start + CHUNK_BYTES))])
  }
  await new Promise(resolve => setTimeout(resolve, FINISH_DELAY_MS))
  bridge.call('finishSaveBlob')
}
