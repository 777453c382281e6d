import { utf8Decode } from './utf8'

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'
const digits = Uint8Array.from(alphabet, character => character.charCodeAt(0))
const padding = '='.charCodeAt(0)

/**
 * Encodes bytes as standard base64 (RFC 4648) with "=" padding. Doesn't use `btoa`, which is slow for whole documents.
 */
export function encodeBase64(bytes: Uint8Array): string {
  return utf8Decode(encodeBase64Bytes(bytes))
}

/** Encodes bytes as base64 and returns it as ASCII bytes, with the bytes of `header` in front. */
export function encodeBase64Bytes(bytes: Uint8Array, header?: Uint8Array): Uint8Array<ArrayBuffer> {
  const start = header?.length ?? 0
  const text = new Uint8Array(start + Math.ceil(bytes.length / 3) * 4)
  if (header) text.set(header)
  let end = start
  for (let i = 0; i < bytes.length; i += 3) {
    const group = ((bytes[i] ?? 0) << 16) | ((bytes[i + 1] ?? 0) << 8) | (bytes[i + 2] ?? 0)
    text[end++] = digits[group >> 18] ?? 0
    text[end++] = digits[(group >> 12) & 63] ?? 0
    text[end++] = digits[(group >> 6) & 63] ?? 0
    text[end++] = digits[group & 63] ?? 0
  }
  return text.fill(padding, start + Math.ceil((bytes.length * 4) / 3))
}

const valueOfDigit = new Uint8Array(0x100).fill(0xff)
digits.forEach((digit, value) => (valueOfDigit[digit] = value))

/**
 * Decodes the first `length` bytes from the ASCII bytes of a base64 text that begins at `start`. Returns undefined if
 * the text is too short or contains other characters.
 */
export function decodeBase64Bytes(
  text: Uint8Array,
  start: number,
  length: number,
): Uint8Array<ArrayBuffer> | undefined {
  if (text.length - start < Math.ceil(length / 3) * 4) return undefined
  const bytes = new Uint8Array(length)
  const wholeGroups = length - (length % 3)
  // The value of a digit never has its two highest bits set, so `seen` shows at the end whether all characters were
  // digits.
  let seen = 0
  let from = start
  let to = 0
  while (to < wholeGroups) {
    const a = valueOfDigit[text[from]!]!
    const b = valueOfDigit[text[from + 1]!]!
    const c = valueOfDigit[text[from + 2]!]!
    const d = valueOfDigit[text[from + 3]!]!
    seen |= a | b | c | d
    bytes[to] = (a << 2) | (b >> 4)
    bytes[to + 1] = (b << 4) | (c >> 2)
    bytes[to + 2] = (c << 6) | d
    from += 4
    to += 3
  }
  if (to < length) {
    const a = valueOfDigit[text[from]!]!
    const b = valueOfDigit[text[from + 1]!]!
    const c = to + 1 < length ? valueOfDigit[text[from + 2]!]! : 0
    seen |= a | b | c
    bytes[to] = (a << 2) | (b >> 4)
    if (to + 1 < length) bytes[to + 1] = (b << 4) | (c >> 2)
  }
  return seen < 0x40 ? bytes : undefined
}

declare global {
  interface Uint8ArrayConstructor {
    /** Decodes base64 many times as fast as a loop over the text. Missing in web views older than 2025. */
    fromBase64?(text: string): Uint8Array<ArrayBuffer>
  }
}

/** Decodes standard base64. Returns undefined if `text` is not valid base64. */
export function decodeBase64(text: string): Uint8Array<ArrayBuffer> | undefined {
  let characters: string
  try {
    if (Uint8Array.fromBase64) return Uint8Array.fromBase64(text)
    characters = atob(text)
  } catch {
    return undefined
  }
  const bytes = new Uint8Array(characters.length)
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i)
  return bytes
}
