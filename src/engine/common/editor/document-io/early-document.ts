/** Fetches documents. A page can request its document before it has an editor. */
import { parseAddress } from '../../base/links'
import { platform } from '../../base/platform'
import { onResetEngine } from '../../base/reset-engine'

type Bytes = Uint8Array<ArrayBuffer>

let early: { readonly address: string; readonly bytes: Promise<Bytes> } | undefined

onResetEngine(() => (early = undefined))

/** Starts to fetch a file. The next `fetchDocument` call gets the result if it has the same address. */
export function fetchDocumentEarly(address: string): void {
  early = { address, bytes: fetchWhole(address) }
  // A failed request is repeated when `fetchDocument` is called.
  early.bytes.catch(() => {})
}

export function fetchDocument(address: string): Promise<Bytes> {
  const known = early?.address === address ? early : undefined
  early = undefined
  return known ? known.bytes.catch(() => fetchWhole(address)) : fetchWhole(address)
}

/** Returns the full address from which a document is fetched, or undefined if it isn't valid. */
export function fullAddress(address: string): string | undefined {
  return parseAddress(decodeWholeAddress(address), platform.baseAddress)?.href
}

const fetchWhole = (address: string): Promise<Bytes> => platform.fetchBytes(decodeWholeAddress(address))

/** Decodes an address that is still encoded as a whole, such as "https%3A%2F%2F…". Apps may pass such addresses. */
function decodeWholeAddress(address: string): string {
  if (!/^[a-z][a-z0-9+.-]*%3a/i.test(address)) return address
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}
