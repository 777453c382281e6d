/** A page may know the address of its document long before it has an editor: the file comes meanwhile. */
import { platform } from '../../base/platform'
import { onResetEngine } from '../../base/reset-engine'

type Bytes = Uint8Array<ArrayBuffer>

let early: { readonly address: string; readonly bytes: Promise<Bytes> } | undefined

onResetEngine(() => (early = undefined))

/** Whoever asks for the same address next gets what is on its way. */
export function fetchDocumentEarly(address: string): void {
  early = { address, bytes: fetchWhole(address) }
  // It is tried again when somebody waits for it.
  early.bytes.catch(() => {})
}

export function fetchDocument(address: string): Promise<Bytes> {
  const known = early?.address === address ? early : undefined
  early = undefined
  return known ? known.bytes.catch(() => fetchWhole(address)) : fetchWhole(address)
}

const fetchWhole = (address: string): Promise<Bytes> => platform.fetchBytes(decodeWholeAddress(address))

/** Apps may hand over an address that is still encoded as a whole, such as "https%3A%2F%2F…". */
function decodeWholeAddress(address: string): string {
  if (!/^[a-z][a-z0-9+.-]*%3a/i.test(address)) return address
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}
