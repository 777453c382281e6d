/** Bytes packed as zip archives have them. */
import { deflateRaw, Inflate } from 'pako'

export function deflate(bytes: Uint8Array): Uint8Array {
  return deflateRaw(bytes)
}

/** Undefined when they are damaged, or do not unpack to just so many bytes. Never takes the room of more. */
export function inflate(packed: Uint8Array, size: number): Uint8Array | undefined {
  const unpacked = new Uint8Array(size)
  let length = 0
  const inflater = new Inflate({ raw: true })
  inflater.onData = chunk => {
    // Throws when there is no room left for the chunk.
    unpacked.set(chunk, length)
    length += chunk.length
  }
  try {
    inflater.push(packed, true)
  } catch {
    return undefined
  }
  return inflater.err === 0 && length === size ? unpacked : undefined
}
