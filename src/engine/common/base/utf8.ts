const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/** Decodes `length` bytes from `start` on. Incomplete and invalid sequences become U+FFFD. */
export function utf8Decode(bytes: Uint8Array, start = 0, length = bytes.length - start): string {
  return decoder.decode(bytes.subarray(start, start + length))
}
