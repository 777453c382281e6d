import { deflateRaw, Inflate } from 'pako'

/** Compresses bytes in the raw deflate format of zip archives. */
export function deflate(bytes: Uint8Array): Uint8Array {
  return deflateRaw(bytes)
}

/**
 * Decompresses raw deflate data. Returns undefined if it is damaged or doesn't contain exactly `size` bytes. Never
 * allocates more than `size` bytes for the result.
 */
export function inflate(packed: Uint8Array, size: number): Uint8Array | undefined {
  const unpacked = new Uint8Array(size)
  let length = 0
  const inflater = new Inflate({ raw: true })
  inflater.onData = chunk => {
    // `set` throws if the chunk doesn't fit.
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
