/**
 * Conversion between image ids and addresses. Drawings refer to their pictures by an image id: the name of a file in
 * the document's media folder, or a full address. The address is needed to load a picture, and the id is written to
 * files.
 */
import { hasScheme, parseAddress } from '../base/links'
import { onResetEngine } from '../base/reset-engine'

/** Folder with the pictures of a document, relative to the document. */
export const MediaFolder = 'media/'

let mediaFolderAddress: string | undefined
/** Address from which each picture is loaded, by image id without the media folder. */
const addresses = new Map<string, string>()
/** Image id, without the media folder, for every address that a picture has or had. */
const ids = new Map<string, string>()

onResetEngine(() => setDocumentFolder(undefined))

/**
 * Prepares for a new document. `address` is the full address of its folder, or undefined if it has none, for example
 * because the document comes from a blob.
 */
export function setDocumentFolder(address: string | undefined): void {
  mediaFolderAddress = address === undefined ? undefined : parseAddress(MediaFolder, address)?.href
  addresses.clear()
  ids.clear()
}

/**
 * Sets the address of a picture that isn't loaded from the document's media folder, but for example from a blob of the
 * page. An address without a scheme is relative to the document's folder. If the picture had other addresses,
 * `imageIdOf` still finds it with them.
 */
export function registerImage(id: string, address: string): void {
  const isRelative = !hasScheme(address) && mediaFolderAddress !== undefined
  const full = isRelative ? new URL(`../${address}`, mediaFolderAddress).href : address
  addresses.set(mediaName(id), full)
  ids.set(full, mediaName(id))
}

/**
 * Returns the full address of a picture, or undefined if pictures must not be loaded from there. Allowed are the web,
 * the page itself and the document's media folder.
 */
export function imageAddress(id: string): string | undefined {
  const name = mediaName(id)
  if (!addresses.has(name) && !hasScheme(name))
    registerImage(name, MediaFolder + name.toWellFormed().split('/').map(encodeURIComponent).join('/'))
  const address = addresses.get(name) ?? name
  return isPictureAddress(address) ? address : undefined
}

/** Whether the document has or had a picture with this id. */
export function isKnownImage(id: string): boolean {
  return addresses.has(mediaName(id))
}

/** Returns the id of the picture that is loaded from an address, or undefined if the document has none from there. */
export function imageIdOf(address: string): string | undefined {
  return ids.get(address)
}

/**
 * Returns the path of the picture that is loaded from an address, relative to the document's folder, or its full
 * address. Undefined if the document has none from there.
 */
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
