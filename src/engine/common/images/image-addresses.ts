/**
 * Drawings name their pictures by an image id: the name of a file in the document's media folder, or a full address.
 * Here an id becomes the address to load from, and an address the id that is written into files.
 */
import { hasScheme, parseAddress } from '../base/links'
import { onResetEngine } from '../base/reset-engine'

/** Where a document keeps its pictures, seen from the document. */
export const MediaFolder = 'media/'

let mediaFolderAddress: string | undefined
/** Both ways between ids, without the media folder in front, and the addresses that the pictures are loaded from. */
const addresses = new Map<string, string>()
const ids = new Map<string, string>()

onResetEngine(() => setDocumentFolder(undefined))

/** Begins a document. Its folder's full address is left out when nothing else can lie there, as beside a blob. */
export function setDocumentFolder(address: string | undefined): void {
  mediaFolderAddress = address === undefined ? undefined : parseAddress(MediaFolder, address)?.href
  addresses.clear()
  ids.clear()
}

/**
 * Says from where a picture is loaded when that is not the document's media folder, such as from a blob of the page. An
 * address without a scheme leads on from the document's folder. A picture that gets another address keeps the earlier
 * ones, as far as `imageIdOf` goes.
 */
export function registerImage(id: string, address: string): void {
  const isRelative = !hasScheme(address) && mediaFolderAddress !== undefined
  const full = isRelative ? new URL(`../${address}`, mediaFolderAddress).href : address
  addresses.set(mediaName(id), full)
  ids.set(full, mediaName(id))
}

/**
 * The full address of a picture; undefined when pictures may not be loaded from there. They come from the web, from the
 * page itself, and from the document's media folder.
 */
export function imageAddress(id: string): string | undefined {
  const name = mediaName(id)
  if (!addresses.has(name) && !hasScheme(name))
    registerImage(name, MediaFolder + name.toWellFormed().split('/').map(encodeURIComponent).join('/'))
  const address = addresses.get(name) ?? name
  return isPictureAddress(address) ? address : undefined
}

/** The document has a picture with this id, or had one. */
export function isKnownImage(id: string): boolean {
  return addresses.has(mediaName(id))
}

/** The id of the picture that is loaded from an address; undefined when the document has none from there. */
export function imageIdOf(address: string): string | undefined {
  return ids.get(address)
}

/** The same as an address that leads there from the document's folder. */
export function mediaAddressFor(address: string): string | undefined {
  const id = imageIdOf(address)
  return id === undefined || hasScheme(id) ? id : MediaFolder + id
}

function mediaName(id: string): string {
  return id.startsWith(MediaFolder) ? id.slice(MediaFolder.length) : id
}

function isPictureAddress(address: string): boolean {
  if (/^(https?:|blob:|data:image\/)/i.test(address)) return true
  return mediaFolderAddress !== undefined && address.startsWith(mediaFolderAddress)
}
