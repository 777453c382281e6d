const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/** The text of `length` bytes from `start` on. Cut-off and impossible sequences become U+FFFD. */
export function utf8Decode(bytes: Uint8Array, start = 0, length = bytes.length - start): string {
  return decoder.decode(bytes.subarray(start, start + length))
}
