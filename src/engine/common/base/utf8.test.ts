/*
 * Checks decoding of UTF-8, including a byte order mark that is kept and broken sequences.
 */
import { expect, test } from 'vitest'
import { utf8Decode } from './utf8'

test.each<[bytes: number[], text: string]>([
  [[0xe2, 0x82, 0xac], '€'],
  [[0xef, 0xbb, 0xbf, 0x61], '\ufeffa'],
  [[0x61, 0xe2, 0x82], 'a\ufffd'],
  [[0xf8, 0x88, 0x80, 0x80, 0x80, 0x61], '\ufffd\ufffd\ufffd\ufffd\ufffda'],
])('the bytes %j are decoded as %j', (bytes, text) => {
  expect(utf8Decode(Uint8Array.from(bytes))).toBe(text)
  // The 1 on either side would appear if the range were ignored.
  expect(utf8Decode(Uint8Array.of(1, ...bytes, 1), 1, bytes.length)).toBe(text)
})
