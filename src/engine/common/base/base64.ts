import { utf8Decode } from './utf8'

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'
const digits = Uint8Array.from(alphabet, character => character.charCodeAt(0))
const padding = '='.charCodeAt(0)

/** Standard base64 (RFC 4648) with "=" padding. By hand, because whole documents take long with `btoa`. */
export function encodeBase64(bytes: Uint8Array): string {
  const text = new Uint8Array(Math.ceil(bytes.length / 3) * 4)
  let end = 0
  for (let i = 0; i < bytes.length; i += 3) {
    const group = ((bytes[i] ?? 0) << 16) | ((bytes[i + 1] ?? 0) << 8) | (bytes[i + 2] ?? 0)
    text[end++] = digits[group >> 18] ?? 0
    text[end++] = digits[(group >> 12) & 63] ?? 0
    text[end++] = digits[(group >> 6) & 63] ?? 0
    text[end++] = digits[group & 63] ?? 0
  }
  return utf8Decode(text.fill(padding, Math.ceil((bytes.length * 4) / 3)))
}

/** Undefined when the text is not base64. */
export function decodeBase64(text: string): Uint8Array<ArrayBuffer> | undefined {
  let characters: string
  try {
    characters = atob(text)
  } catch {
    return undefined
  }
  const bytes = new Uint8Array(characters.length)
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i)
  return bytes
}
