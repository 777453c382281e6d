/**
 * Pictures whose data stands in the document itself. Models, undo and comparison hold a short id for them, and the same
 * picture twice is kept once.
 */
import { encodeBase64 } from '../base/base64'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { withinTime } from '../base/within-time'
import { registerImage } from './image-addresses'

/** The data addresses of the pictures by their ids. */
const pictures = new Map<string, string>()

onResetEngine(() => pictures.clear())

const kindOfData = /^data:image\/([a-z\d]+)/i

/** The id of a picture from its file; undefined for anything that no document can have as a picture. */
export function keepPicture(bytes: Uint8Array): string | undefined {
  const kind = pictureKind(bytes)
  return kind && keepPictureData(`data:image/${kind};base64,${encodeBase64(bytes)}`)
}

/** In ms: nobody waits longer for pictures from the web. */
export const longestPictureWait = 8000

/** The id of a picture from the web; its address where the server keeps it to itself, or takes too long. */
export async function fetchPicture(address: string): Promise<string> {
  const bytes = await withinTime(
    platform.fetchBytes(address).catch(() => undefined),
    longestPictureWait,
  )
  return (bytes && keepPicture(bytes)) ?? address
}

/** By which files of pictures begin; "?" is any character. */
const beginnings: readonly (readonly [kind: string, text: string])[] = [
  ['png', '\x89PNG\r\n\x1a\n'],
  ['jpeg', '\xff\xd8\xff'],
  ['gif', 'GIF8'],
  ['bmp', 'BM'],
  ['webp', 'RIFF????WEBP'],
]
const vectorBeginning = /^(?:\xef\xbb\xbf)?\s*(?:(?:<\?[^>]*>|<!--[^]*?-->|<!doctype[^>]*>)\s*)*<svg[\s>]/i
/** Behind so much of a preamble nobody looks for the drawing itself. */
const longestPreamble = 2000

/** Names and types of files say little: phones give photos any. */
function pictureKind(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, longestPreamble))
  const found = beginnings.find(([, text]) => text.split('').every((sign, i) => sign === '?' || sign === start[i]))
  return found?.[0] ?? (vectorBeginning.test(start) ? 'svg+xml' : undefined)
}

/** The id of the picture from now on; undefined when the address holds none. */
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

/** Undefined for pictures that stand elsewhere. */
export function dataAddressOf(id: string): string | undefined {
  return pictures.get(id)
}

/** Two rows of 32 bits: different pictures practically never meet. */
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
