/**
 * Compresses clipboard payloads and texts where space is limited. The packed data follows its unpacked length in bytes.
 */
import { decodeBase64, encodeBase64 } from '../base/base64'
import { deflate, inflate } from '../base/deflate'
import { utf8Decode } from '../base/utf8'

const packedPrefix = 'zylPacked;'
const packedTextPrefix = 'zylPackedText;'
/**
 * Largest payload that is packed, in characters. Longer ones would take too long, and would hardly fit because photos
 * can't be compressed further.
 */
const longestPayload = 4_000_000
const longestText = 8_000_000

/** Compresses a payload. Returns undefined if it is too long or damaged. */
export function packPayload(payload: string): string | undefined {
  if (payload.length > longestPayload) return undefined
  const start = payload.lastIndexOf(';') + 1
  const bytes = decodeBase64(payload.slice(start))
  return bytes && `${packedPrefix}${payload.slice(0, start)}${pack(bytes)}`
}

/** Restores a compressed payload. Returns any other payload unchanged, and undefined if the payload is damaged. */
export function unpackPayload(payload: string): string | undefined {
  if (!payload.startsWith(packedPrefix)) return payload
  const { head, bytes } = unpack(payload) ?? {}
  return bytes && head && head.slice(packedPrefix.length) + encodeBase64(bytes)
}

export function packText(text: string): string | undefined {
  if (text.length > longestText) return undefined
  return packedTextPrefix + pack(new TextEncoder().encode(text))
}

/** Restores a compressed text. Returns undefined if the text isn't compressed or is damaged. */
export function unpackText(packed: string): string | undefined {
  const { bytes } = (packed.startsWith(packedTextPrefix) && unpack(packed)) || {}
  return bytes && utf8Decode(bytes)
}

const pack = (bytes: Uint8Array): string => `${bytes.length};${writeDensely(deflate(bytes))}`

/** Splits a packed text into its head, which ends with a semicolon, and its unpacked bytes. */
function unpack(packed: string): { readonly head: string; readonly bytes: Uint8Array } | undefined {
  const [, head, length, body] = /^([^]*;)(\d+);([^;]*)$/.exec(packed) ?? []
  // What was copied before an update can be in base64.
  const deflated = body === undefined ? undefined : (readDense(body) ?? decodeBase64(body))
  const bytes = deflated && Number(length) <= longestText * 3 ? inflate(deflated, Number(length)) : undefined
  return bytes && head !== undefined ? { head, bytes } : undefined
}

/** Number of bits in each character of packed data. Base64 has 6. */
export const packedBits = 14
const mask = (1 << packedBits) - 1
/** First character for packed data. It and the others, up to U+8DFF, are Chinese letters, which no program changes. */
const firstDense = 0x4e00

function writeDensely(bytes: Uint8Array): string {
  const codes = new Uint16Array(Math.ceil((bytes.length * 8) / packedBits))
  let end = 0
  let value = 0
  let bits = 0
  for (const byte of bytes) {
    value = (value << 8) | byte
    bits += 8
    if (bits < packedBits) continue
    bits -= packedBits
    codes[end++] = firstDense + ((value >> bits) & mask)
  }
  if (bits > 0) codes[end] = firstDense + ((value << (packedBits - bits)) & mask)
  return new TextDecoder('utf-16le').decode(codes)
}

/** Returns the bytes, sometimes with a zero after them. Returns undefined if the text contains other characters. */
function readDense(text: string): Uint8Array | undefined {
  const bytes = new Uint8Array(Math.floor((text.length * packedBits) / 8))
  let end = 0
  let value = 0
  let bits = 0
  for (let i = 0; i < text.length; i++) {
    const digit = text.charCodeAt(i) - firstDense
    if (digit < 0 || digit > mask) return undefined
    value = (value << packedBits) | digit
    // The array takes the lowest 8 bits.
    for (bits += packedBits; bits >= 8; bits -= 8) bytes[end++] = value >> (bits - 8)
  }
  return bytes
}
