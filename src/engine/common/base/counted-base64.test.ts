/*
 * Checks the base64 encoder against known results and against the encoder of Node.js, then checks
 * that counted texts are joined into one stream or rejected as a whole.
 */
import { expect, test } from 'vitest'
import { encodeBase64 } from './base64'
import { encodeCountedBase64, readCountedBase64 } from './counted-base64'
import { MemoryStream } from './memory-stream'

const bytesOf = (text: string) => new TextEncoder().encode(text)

test('encodes any number of bytes as standard base64', () => {
  expect(['', 'f', 'fo', 'foo', 'foob', 'foobar'].map(text => encodeBase64(bytesOf(text)))).toEqual([
    '',
    'Zg==',
    'Zm8=',
    'Zm9v',
    'Zm9vYg==',
    'Zm9vYmFy',
  ])
  // Values wrap at 256, so each byte value occurs. The length leaves a remainder of 1 when divided
  // by 3, which needs "==".
  const long = new Uint8Array(100_000).map((_, i) => i)
  expect(encodeBase64(long)).toBe(Buffer.from(long).toString('base64'))
})

test('reads several texts as one stream', () => {
  expect(encodeCountedBase64(new MemoryStream().getData())).toBe('0;')
  const reader = readCountedBase64([encodeCountedBase64(bytesOf('fo')), '0;', '4;b2Jhcg=='])
  expect(new TextDecoder().decode(reader?.readBytes(6))).toBe('foobar')
  expect(reader?.bytesLeft).toBe(0)
})

// A valid text comes first, so one damaged text must discard everything.
test.each(['', ';', '3;', '2;Zm9v', '9999999999;Zm9v', '3;Zm9$', '-3;Zm9v'])('rejects %j as damaged', text => {
  expect(readCountedBase64(['3;Zm9v', text])).toBeUndefined()
})
