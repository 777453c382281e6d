/**
 * Pictures whose data stands in the document itself. Models, undo and comparison hold a short id for them, and the same
 * picture twice is kept once.
 */
import { onResetEngine } from '../base/reset-engine'
import { registerImage } from './image-addresses'

/** The data addresses of the pictures by their ids. */
const pictures = new Map<string, string>()

onResetEngine(() => pictures.clear())

const kindOfData = /^data:image\/([a-z\d]+)/i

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
