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
/** First character for packed data. It and the others, up to U+8DFF, are Chinese letters, which no program changes. */
const firstDense = 0x4e00

function writeDensely(bytes: Uint8Array): string {
  const digits = regroupBits(bytes, 8, packedBits)
  return new TextDecoder('utf-16le').decode(digits.map(digit => firstDense + digit))
}

/** Returns the bytes, sometimes with zeros after them. Returns undefined if the text contains other characters. */
function readDense(text: string): Uint8Array | undefined {
  const digits = new Uint16Array(text.length)
  for (let i = 0; i < text.length; i++) digits[i] = text.charCodeAt(i) - firstDense
  return digits.some(digit => digit >> packedBits > 0) ? undefined : Uint8Array.from(regroupBits(digits, packedBits, 8))
}

/** Writes numbers of `from` bits as numbers of `to` bits. The last one ends with zeros if it isn't full. */
function regroupBits(numbers: Uint8Array | Uint16Array, from: number, to: number): Uint16Array<ArrayBuffer> {
  const regrouped = new Uint16Array(Math.ceil((numbers.length * from) / to))
  const mask = (1 << to) - 1
  let [end, value, bits] = [0, 0, 0]
  for (const number of numbers) {
    value = (value << from) | number
    for (bits += from; bits >= to; bits -= to) regrouped[end++] = (value >> (bits - to)) & mask
  }
  if (bits > 0) regrouped[end] = (value << (to - bits)) & mask
  return regrouped
}
