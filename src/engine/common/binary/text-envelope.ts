/** The header that every payload has: "XLSY;v10;2048;", then 2048 bytes, as base64 or as they are. */
import { BinaryStreamReader } from '../base/binary-stream-reader'
import { decodeBase64Bytes, encodeBase64Bytes } from '../base/base64'
import { onResetEngine } from '../base/reset-engine'
import type { PayloadSignature } from '../editor/document-io/format-of-bytes'

/** What the writers put into their envelopes. */
const writtenVersion = 10
/** Envelopes of this version hold the bytes themselves. */
const rawPayloadVersion = 100

/** Of the last envelope that had one. Readers look at it where older writers meant something else. */
export let currentFileVersion = writtenVersion

onResetEngine(() => {
  currentFileVersion = writtenVersion
})

const separator = 0x3b
const signatureLength = 4
/** Versions and lengths are short: without an end by then, this is no envelope. */
const longestField = 16

/**
 * Reads the header of a payload that came as text or as bytes. The answer stands at the payload's first byte, from which
 * its positions count. Throws when less came than the header announces.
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

/** The payload in its envelope: in base64, or `raw` for those who embed it as bytes. */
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

/** One byte for each character. */
function bytesOfText(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length)
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i)
  return bytes
}

/** The text from `start` up to the next separator, whose place is `end`. */
function readField(bytes: Uint8Array, start: number): { readonly text: string; readonly end: number } {
  const end = bytes.subarray(0, start + longestField).indexOf(separator, start)
  if (end < 0) throw new Error('The payload has no header')
  return { text: String.fromCharCode(...bytes.subarray(start, end)), end }
}

function wholeNumberOf(digits: string): number | undefined {
  return /^\d+$/.test(digits) ? Number(digits) : undefined
}
