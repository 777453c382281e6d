/**
 * Pictures whose data is stored in the document itself. Models, undo and comparison refer to them by a short id, and
 * identical pictures are stored only once.
 */
import { encodeBase64 } from '../base/base64'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { withinTime } from '../base/within-time'
import { registerImage } from './image-addresses'

/** Data addresses of the pictures by id. */
const pictures = new Map<string, string>()

onResetEngine(() => pictures.clear())

const kindOfData = /^data:image\/([a-z\d]+)/i

/** Stores a picture and returns its id, or undefined if the bytes aren't a picture that a document can contain. */
export function keepPicture(bytes: Uint8Array): string | undefined {
  const kind = pictureKind(bytes)
  return kind && keepPictureData(`data:image/${kind};base64,${encodeBase64(bytes)}`)
}

/** Longest time, in ms, to wait for pictures from the web. */
export const longestPictureWait = 8000

/**
 * Loads a picture from the web and returns its id. Returns its address if the server doesn't allow this, takes too long
 * or sends no picture.
 */
export async function fetchPicture(address: string): Promise<string> {
  const bytes = await withinTime(
    platform.fetchBytes(address).catch(() => undefined),
    longestPictureWait,
  )
  return (bytes && keepPicture(bytes)) ?? address
}

/** Beginnings of picture files by format. "?" is any character. */
const beginnings: readonly (readonly [kind: string, text: string])[] = [
  ['png', '\x89PNG\r\n\x1a\n'],
  ['jpeg', '\xff\xd8\xff'],
  ['gif', 'GIF8'],
  ['bmp', 'BM'],
  ['webp', 'RIFF????WEBP'],
]
const vectorBeginning = /^(?:\xef\xbb\xbf)?\s*(?:(?:<\?[^>]*>|<!--[^]*?-->|<!doctype[^>]*>)\s*)*<svg[\s>]/i
/** Number of bytes that are searched for the beginning of a vector graphic, which can have a preamble. */
const longestPreamble = 2000

/**
 * Returns the format of a picture, or undefined if it isn't a known one. Reads it from the bytes, because phones often
 * give pictures a wrong file name or type.
 */
function pictureKind(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, longestPreamble))
  const found = beginnings.find(([, text]) => text.split('').every((sign, i) => sign === '?' || sign === start[i]))
  return found?.[0] ?? (vectorBeginning.test(start) ? 'svg+xml' : undefined)
}

/**
 * Stores a picture given by its data address and returns its id, or undefined if the address doesn't contain a picture.
 */
export function keepPictureData(dataAddress: string): string | undefined {
  const kind = kindOfData.exec(dataAddress)?.[1]?.toLowerCase()
  if (kind === undefined) return undefined
  const extension = kind === 'jpeg' ? 'jpg' : kind
  const name = hashOf(dataAddress)
  let id = `${name}.${extension}`
  for (let count = 2; (pictures.get(id) ?? dataAddress) !== dataAddress; count++) id = `${name}-${count}.${extension}`
  pictures.set(id, dataAddress)
  registerImage(id, dataAddress)
  return id
}

/** Returns the data address of a picture, or undefined if its data isn't stored in the document. */
export function dataAddressOf(id: string): string | undefined {
  return pictures.get(id)
}

/** Returns a hash of 64 bits, with which different pictures practically never have the same name. */
function hashOf(text: string): string {
  let first = 0x811c9dc5
  let second = 0x9e3779b9
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i)
    first = Math.imul(first ^ code, 0x01000193)
    second = Math.imul(second ^ code, 0x85ebca6b) + i
  }
  return [first, second].map(part => (part >>> 0).toString(16).padStart(8, '0')).join('')
}
