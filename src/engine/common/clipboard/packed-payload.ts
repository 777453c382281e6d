/** Payloads are packed where there is little room for them. */
import { deflateSync, inflateSync } from 'fflate'
import { decodeBase64, encodeBase64 } from '../base/base64'

const packedPrefix = 'zylPacked;'
/** Longer ones would hold up the user, and would hardly fit. */
const longestPayload = 8_000_000

/** Its header stays as it is, with the length of what follows. */
export function packPayload(payload: string): string | undefined {
  if (payload.length > longestPayload) return undefined
  const start = payload.lastIndexOf(';') + 1
  const bytes = decodeBase64(payload.slice(start))
  return bytes && packedPrefix + payload.slice(0, start) + encodeBase64(deflateSync(bytes))
}

/** Those that are not packed stay as they are. Undefined when it is damaged. */
export function unpackPayload(payload: string): string | undefined {
  if (!payload.startsWith(packedPrefix)) return payload
  const start = payload.lastIndexOf(';') + 1
  const header = payload.slice(packedPrefix.length, start)
  const length = Number(/;(\d+);$/.exec(header)?.[1])
  const packed = decodeBase64(payload.slice(start))
  if (!packed || !(length <= longestPayload)) return undefined
  try {
    return header + encodeBase64(inflateSync(packed, { out: new Uint8Array(length) }))
  } catch {
    return undefined
  }
}
