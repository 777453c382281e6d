/*
 * Sends files through `PdfBridge` to a fake native object that records accepted calls in `calls`.
 * A fake clock lets the pause before the finishing call be checked to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendFile } from './chunked-save'
import { PdfBridge } from './pdf-bridge'

const calls: unknown[][] = []
let refusedChunk = 0

beforeEach(() => {
  vi.useFakeTimers()
  calls.length = refusedChunk = 0
  const take = (operation: string) => (argument: unknown) => {
    // Set to 2, the counter reaches 0 at the second chunk, which throws before being recorded.
    // Starting from 0 it turns negative, so nothing is refused.
    if (operation === 'saveBlob' && --refusedChunk === 0) throw new Error('Full')
    calls.push([operation, argument])
  }
  const operations = ['startSaveBlob', 'saveBlob', 'finishSaveBlob']
  vi.stubGlobal('window', { MirvaleNative: Object.fromEntries(operations.map(name => [name, take(name)])) })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Base64 writes 4 characters for every 3 bytes or shorter rest: 51,200 bytes make 17,067 groups,
// so 68,268 characters.
test.each([
  // Number of bytes, number of characters in each chunk
  [0, []],
  [51_200, [68_268]],
  [51_201, [68_268, 4]],
])('a file of %i bytes is sent in chunks of %j characters', async (length, chunks) => {
  const sent = sendFile(new PdfBridge({ debug: false }), new Uint8Array(length))
  expect(calls[0]).toEqual(['startSaveBlob', false])
  expect(calls.slice(1).map(([, text]) => String(text).length)).toEqual(chunks)
  await vi.advanceTimersByTimeAsync(999)
  expect(calls).toHaveLength(chunks.length + 1)
  await vi.advanceTimersByTimeAsync(1)
  expect(calls.at(-1)).toEqual(['finishSaveBlob', undefined])
  await sent
})

test('a file of which a chunk was refused is not reported as complete', async () => {
  refusedChunk = 2
  await expect(sendFile(new PdfBridge({ debug: false }), new Uint8Array(200_000))).rejects.toThrow('Full')
  // Runs well past the one-second pause, so a late finishing call would be recorded.
  await vi.advanceTimersByTimeAsync(5000)
  expect(calls.map(([operation]) => operation)).toEqual(['startSaveBlob', 'saveBlob'])
})
