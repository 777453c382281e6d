const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/** Cut-off and impossible sequences become U+FFFD. */
export function utf8Decode(bytes: Uint8Array): string {
  return decoder.decode(bytes)
}
