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

onResetEngine(() => {
  mediaFolderAddress = undefined
  addresses.clear()
  ids.clear()
})

/**
 * Sets the folder with the media folder of the document that is read next. `address` is the full address of the folder
 * or of a file in it. Undefined if the document has no folder, for example because it comes from a blob.
 */
export function setDocumentFolder(address: string | undefined): void {
  // The previous document can have different pictures with the same names.
  for (const [name, known] of addresses) if (isInMediaFolder(known)) addresses.delete(name)
  for (const known of ids.keys()) if (isInMediaFolder(known)) ids.delete(known)
  mediaFolderAddress = address === undefined ? undefined : parseAddress(MediaFolder, address)?.href
}

/**
 * Sets the full address from which a picture is loaded, for example that of a blob of the page. `imageIdOf` still finds
 * the picture by its previous addresses.
 */
export function registerImage(id: string, address: string): void {
  addresses.set(withoutMediaFolder(id), address)
  ids.set(address, withoutMediaFolder(id))
}

/**
 * Returns the full address of a picture, or undefined if pictures must not be loaded from there. Allowed are the web,
 * the page itself and the document's media folder.
 */
export function imageAddress(id: string): string | undefined {
  const name = withoutMediaFolder(id)
  const address = addresses.get(name) ?? (hasScheme(name) ? name : storedAddress(name))
  return address !== undefined && isPictureAddress(address) ? address : undefined
}

/** Returns the address of a file in the document's media folder, or undefined if the name leads out of the folder. */
function storedAddress(name: string): string | undefined {
  const path = name.toWellFormed().split('/').map(encodeURIComponent).join('/')
  const address = parseAddress(`./${path}`, mediaFolderAddress)?.href
  if (address === undefined || address === mediaFolderAddress || !isInMediaFolder(address)) return undefined
  registerImage(name, address)
  return address
}

function isInMediaFolder(address: string): boolean {
  return mediaFolderAddress !== undefined && address.startsWith(mediaFolderAddress)
}

/** Whether the document has or had a picture with this id. */
export function isKnownImage(id: string): boolean {
  return addresses.has(withoutMediaFolder(id))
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

/** Returns the name of a picture without the media folder in front of it. */
export function withoutMediaFolder(id: string): string {
  return id.startsWith(MediaFolder) ? id.slice(MediaFolder.length) : id
}

function isPictureAddress(address: string): boolean {
  return /^(https?:|blob:|data:image\/)/i.test(address) || isInMediaFolder(address)
}
