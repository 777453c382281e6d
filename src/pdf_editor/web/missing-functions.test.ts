/*
 * Checks that a combined signal takes over the right reason for aborting.
 */
import { expect, test } from 'vitest'
import { anyAbortSignal } from './missing-functions'

test('a combined signal aborts with the reason of the first signal to abort, even if that has already happened', () => {
  const [first, second] = [new AbortController(), new AbortController()]
  const combined = anyAbortSignal([first.signal, second.signal])
  expect(combined.aborted).toBe(false)
  // The second signal aborts first, so the order in time decides, not the order in the list.
  second.abort('second')
  first.abort('first')
  expect(combined.reason).toBe('second')
  expect(anyAbortSignal([new AbortController().signal, first.signal]).reason).toBe('first')
})
