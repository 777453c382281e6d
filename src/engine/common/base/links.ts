import { onResetEngine } from './reset-engine'
import { platform } from './platform'

/** Other programs don't read longer addresses. */
export const maxHyperlinkLength = 2083

const openSchemes = new Set(['http:', 'https:', 'mailto:', 'tel:'])

type PlaceOpener = (place: string) => boolean

let openPlace: PlaceOpener = () => false

/**
 * Opens a link out of a document, a configuration or a message: a web address, a mail address, a telephone number, or,
 * after a "#" or as an action of presentations, a place in the open document. Anything else is refused. Answers whether
 * something opened.
 */
export function openLink(link: string): boolean {
  const text = link.trim()
  if (text.startsWith('#')) return openPlace(text.slice(1))
  if (text.startsWith('ppaction://')) return openPlace(text)
  const address = externalAddress(text)
  if (address !== undefined) platform.openAddress(address)
  return address !== undefined
}

/** The same for a link that has an address or names a place in the document. */
export function openTarget({ address, anchor = '' }: LinkTarget): boolean {
  return openLink(address ?? `#${anchor}`)
}

interface LinkTarget {
  readonly address?: string | undefined
  readonly anchor?: string | undefined
}

/** The address that a link leads to outside the document, in full; undefined when it may not be opened. */
export function externalAddress(link: string): string | undefined {
  const url = parseAddress(/^www\./i.test(link) ? `http://${link}` : link)
  return url && openSchemes.has(url.protocol) ? url.href : undefined
}

/** Undefined for a text that is no address. */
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

/** What the user has typed as an address, with the scheme that he has left out. Undefined for what no link may open. */
export function completeAddress(typed: string): string | undefined {
  const text = typed.trim()
  const isHost = hostName.test(text)
  const address = mailAddress.test(text) ? `mailto:${text}` : isHost ? `http://${text}` : text
  return hasScheme(address) && externalAddress(address) !== undefined ? address : undefined
}

/** The editor says how it goes to a bookmark, a cell range or a slide; false when it has no such place. */
export function registerPlaceOpener(open: PlaceOpener): void {
  openPlace = open
}

onResetEngine(() => registerPlaceOpener(() => false))
