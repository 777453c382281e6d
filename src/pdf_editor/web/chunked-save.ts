import { encodeBase64 } from '../../engine/common/base/base64'
import type { PdfBridge } from './pdf-bridge'

const CHUNK_BYTES = 50 * 1024
/** Time that the app needs after the last chunk. */
const FINISH_DELAY_MS = 1000

/**
 * Sends a file to the app in chunks, and then tells the app that the file is complete. If the app refuses a chunk, the
 * promise is rejected instead.
 */
export async function sendFile(bridge: PdfBridge, bytes: Uint8Array): Promise<void> {
  bridge.call('startSaveBlob', [false])
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
    bridge.call('saveBlob', [encodeBase64(bytes.subarray(start, start + CHUNK_BYTES))])
  }
  await new Promise(resolve => setTimeout(resolve, FINISH_DELAY_MS))
  bridge.call('finishSaveBlob')
}
