/** Payloads and texts are packed where there is little room for them. In front of what is packed stands its length in bytes. */
import { decodeBase64, encodeBase64 } from '../base/base64'
import { deflate, inflate } from '../base/deflate'
import { utf8Decode } from '../base/utf8'

const packedPrefix = 'zylPacked;'
const packedTextPrefix = 'zylPackedText;'
/** Longer ones would hold up the user, and would hardly fit: those of photos can't be packed. */
const longestPayload = 4_000_000
const longestText = 8_000_000

export function packPayload(payload: string): string | undefined {
  if (payload.length > longestPayload) return undefined
  const start = payload.lastIndexOf(';') + 1
  const bytes = decodeBase64(payload.slice(start))
  return bytes && packedPrefix + payload.slice(0, start) + encodeBase64(deflate(bytes))
}

/** Those that are not packed stay as they are. Undefined when it is damaged. */
export function unpackPayload(payload: string): string | undefined {
  if (!payload.startsWith(packedPrefix)) return payload
  const bytes = unpack(payload)
  return bytes && payload.slice(packedPrefix.length, payload.lastIndexOf(';') + 1) + encodeBase64(bytes)
}

export function packText(text: string): string | undefined {
  if (text.length > longestText) return undefined
  const bytes = new TextEncoder().encode(text)
  return `${packedTextPrefix}${bytes.length};${encodeBase64(deflate(bytes))}`
}

/** Undefined when it is something else, or damaged. */
export function unpackText(packed: string): string | undefined {
  const bytes = packed.startsWith(packedTextPrefix) ? unpack(packed) : undefined
  return bytes && utf8Decode(bytes)
}

function unpack(packed: string): Uint8Array | undefined {
  const [, length, body] = /;(\d+);([^;]*)$/.exec(packed) ?? []
  const bytes = body === undefined ? undefined : decodeBase64(body)
  return bytes && Number(length) <= longestText * 3 ? inflate(bytes, Number(length)) : undefined
}
