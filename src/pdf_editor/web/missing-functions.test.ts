import { expect, test } from 'vitest'
import { anyAbortSignal } from './missing-functions'

test('a combined signal aborts with the first of its signals, also when that one has', () => {
  const [first, second] = [new AbortController(), new AbortController()]
  const combined = anyAbortSignal([first.signal, second.signal])
  expect(combined.aborted).toBe(false)
  second.abort('second')
  first.abort('first')
  expect(combined.reason).toBe('second')
  expect(anyAbortSignal([new AbortController().signal, first.signal]).reason).toBe('first')
})
