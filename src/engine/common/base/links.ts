import { onResetEngine } from './reset-engine'
import { platform } from './platform'

/** Largest length of a link address. Other programs don't read longer ones. */
export const maxHyperlinkLength = 2083

/** Start of the address of a link to the next, previous, first or last slide. The rest is "nextslide", for example. */
export const slideJump = 'ppaction://hlinkshowjump?jump='
/** Start of the address of a link to a particular slide. The rest is the index of the slide. */
export const slideAddress = 'ppaction://hlinksldjumpslide'
/** Start of the address of a link to another file. The rest is "?file=" and the name of the file. */
export const fileAction = 'ppaction://hlinkfile'

/** Returns the index of the slide in an address, or undefined if the address doesn't lead to a particular slide. */
export function slideIndexIn(address: string): number | undefined {
  const index = address.startsWith(slideAddress) ? Number.parseInt(address.slice(slideAddress.length), 10) : Number.NaN
  return Number.isNaN(index) ? undefined : index
}

const openSchemes = new Set(['http:', 'https:', 'mailto:', 'tel:'])

type PlaceOpener = (placeName: string) => boolean

let openPlace: PlaceOpener = () => false

/**
 * Opens a link from a document, a configuration or a message and returns whether it was opened. Allowed are web
 * addresses, mail addresses, telephone numbers and places in the open document, which begin with "#" or "ppaction://".
 */
export function openLink(link: string): boolean {
  const text = link.trim()
  if (text.startsWith('#')) return openPlace(text.slice(1))
  if (text.startsWith('ppaction://')) return openPlace(text)
  const address = externalAddress(text)
  if (address !== undefined) platform.openAddress(address)
  return address !== undefined
}

/** Opens a link that has either an address or the name of a place in the document. Returns whether it was opened. */
export function openTarget({ address, anchor = '' }: LinkTarget): boolean {
  return openLink(address ?? `#${anchor}`)
}

interface LinkTarget {
  readonly address?: string | undefined
  readonly anchor?: string | undefined
}

/** Returns the full address of a link that leads outside the document, or undefined if the link may not be opened. */
export function externalAddress(link: string): string | undefined {
  const url = parseAddress(/^www\./i.test(link) ? `http://${link}` : link)
  return url && openSchemes.has(url.protocol) ? url.href : undefined
}

/** Parses an address, relative to `base` if given. Returns undefined if `text` is not a valid address. */
export function parseAddress(text: string, base?: string): URL | undefined {
  try {
    return new URL(text, base)
  } catch {
    return undefined
  }
}

export function hasScheme(address: string): boolean {
  return /^[a-z][a-z\d+.-]*:/i.test(address)
}

const mailAddress = /^[^\s@:/]+@[^\s@:/]+\.[^\s@:/]+$/
const hostName = /^(?:[\p{L}\d](?:[\p{L}\d-]*[\p{L}\d])?\.)+\p{L}[\p{L}\d-]+(?::\d+)?(?:[/?#].*)?$/u

/**
 * Returns the address that the user typed, with "http://" or "mailto:" added if missing. Returns undefined if links may
 * not open it.
 */
export function completeAddress(typed: string): string | undefined {
  const text = typed.trim()
  const isHost = hostName.test(text)
  const address = mailAddress.test(text) ? `mailto:${text}` : isHost ? `http://${text}` : text
  return hasScheme(address) && externalAddress(address) !== undefined ? address : undefined
}

/** Sets the function that goes to a bookmark, a cell range or a slide. It returns false if the place doesn't exist. */
export function registerPlaceOpener(open: PlaceOpener): void {
  openPlace = open
}

onResetEngine(() => registerPlaceOpener(() => false))
