/**
 * Reads and writes the header of payloads, such as "XLSY;v10;2048;". It is followed by 2048 bytes, either as base64 or
 * unchanged.
 */
import { BinaryStreamReader } from '../base/binary-stream-reader'
import { decodeBase64Bytes, encodeBase64Bytes } from '../base/base64'
import { onResetEngine } from '../base/reset-engine'
import type { PayloadSignature } from '../editor/document-io/format-of-bytes'

/** Version in the header of the payloads that are written here. */
const writtenVersion = 10
/** Version in the header of payloads that are not encoded as base64. */
const rawPayloadVersion = 100

/** Version of the last payload that had one. Readers check it if a value had a different meaning in older versions. */
export let currentFileVersion = writtenVersion

onResetEngine(() => {
  currentFileVersion = writtenVersion
})

const separator = 0x3b
const signatureLength = 4
/**
 * Largest number of characters in a version or length, with its separator. If there is no separator by then, the input
 * has no header.
 */
const longestField = 16

/**
 * Reads the header of a payload, which can be text or bytes. Returns a reader at the first byte of the payload, from
 * which positions in it are counted. Throws if there is no valid header, or if the input is shorter than the header
 * says.
 */
export function parseTextEnvelope(input: string | Uint8Array): BinaryStreamReader {
  const bytes = typeof input === 'string' ? bytesOfText(input) : input
  const version = readField(bytes, signatureLength + 1)
  const length = readField(bytes, version.end + 1)
  const start = length.end + 1
  const number = wholeNumberOf(version.text.slice(1)) ?? 0
  const size = wholeNumberOf(length.text)
  if (size === undefined) throw new Error('The payload does not say how long it is')

  const payload = number === rawPayloadVersion ? bytes.subarray(start) : decodeBase64Bytes(bytes, start, size)
  if (!payload || payload.length < size) throw new Error('The payload is damaged or incomplete')
  if (number !== 0) currentFileVersion = number
  return new BinaryStreamReader(payload, size)
}

/** Returns a payload with its header. `form` is "base64", or "raw" if the result is embedded as bytes. */
export function writeTextEnvelope(
  signature: PayloadSignature,
  payload: Uint8Array,
  form: 'base64' | 'raw' = 'base64',
): Uint8Array<ArrayBuffer> {
  const version = form === 'raw' ? rawPayloadVersion : writtenVersion
  const header = bytesOfText(`${signature};v${version};${payload.length};`)
  if (form === 'base64') return encodeBase64Bytes(payload, header)
  const envelope = new Uint8Array(header.length + payload.length)
  envelope.set(header)
  envelope.set(payload, header.length)
  return envelope
}

/** Converts each character to one byte. */
function bytesOfText(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length)
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i)
  return bytes
}

/** Returns the text from `start` to the next separator, and the position of that separator. */
function readField(bytes: Uint8Array, start: number): { readonly text: string; readonly end: number } {
  const end = bytes.subarray(0, start + longestField).indexOf(separator, start)
  if (end < 0) throw new Error('The payload has no header')
  return { text: String.fromCharCode(...bytes.subarray(start, end)), end }
}

function wholeNumberOf(digits: string): number | undefined {
  return /^\d+$/.test(digits) ? Number(digits) : undefined
}
