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
  return bytes && `${packedPrefix}${payload.slice(0, start)}${pack(bytes)}`
}

/** Those that are not packed stay as they are. Undefined when it is damaged. */
export function unpackPayload(payload: string): string | undefined {
  if (!payload.startsWith(packedPrefix)) return payload
  const { head, bytes } = unpack(payload) ?? {}
  return bytes && head && head.slice(packedPrefix.length) + encodeBase64(bytes)
}

export function packText(text: string): string | undefined {
  if (text.length > longestText) return undefined
  return packedTextPrefix + pack(new TextEncoder().encode(text))
}

/** Undefined when it is something else, or damaged. */
export function unpackText(packed: string): string | undefined {
  const { bytes } = (packed.startsWith(packedTextPrefix) && unpack(packed)) || {}
  return bytes && utf8Decode(bytes)
}

const pack = (bytes: Uint8Array): string => `${bytes.length};${encodeBase64(deflate(bytes))}`

/** The head ends with a semicolon. */
function unpack(packed: string): { readonly head: string; readonly bytes: Uint8Array } | undefined {
  const [, head, length, body] = /^([^]*;)(\d+);([^;]*)$/.exec(packed) ?? []
  const deflated = body === undefined ? undefined : decodeBase64(body)
  const bytes = deflated && Number(length) <= longestText * 3 ? inflate(deflated, Number(length)) : undefined
  return bytes && head !== undefined ? { head, bytes } : undefined
}
