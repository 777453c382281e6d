/*
 * Checks which window messages reach a handler and when changes are reported to the store. The
 * message cases replace `window` with a stub and call the registered listener directly, while the
 * timing case moves a fake clock forward.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EditNotification, StoreMessages } from './wopi-messages'

beforeEach(() => void vi.useFakeTimers())

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const parent = 'the page around'
const grabFocus = '{"MessageId":"Grab_Focus"}'

// The slash in the first row must be removed before origins are compared. The last two rows show
// that broken JSON and plain objects are ignored without an error.
test.each([
  // Origin of the store, source of the message, origin of the message, its data, whether it is obeyed
  ['https://store/', parent, 'https://store', grabFocus, true],
  ['https://store', parent, 'https://other', grabFocus, false],
  ['https://store', 'a frame inside', 'https://store', grabFocus, false],
  ['https://store', parent, 'https://store', '{"MessageId":', false],
  ['https://store', parent, 'https://store', { MessageId: 'Grab_Focus' }, false],
])(
  'for a store at %s, a message from %s at %s with the data %j is obeyed: %s',
  (storeOrigin, source, origin, data, isObeyed) => {
    const addEventListener = vi.fn()
    vi.stubGlobal('window', { parent, addEventListener })
    const onGrabFocus = vi.fn()
    new StoreMessages({ origin: storeOrigin, language: 'en', userSessionId: 's' }).listen({ Grab_Focus: onGrabFocus })
    addEventListener.mock.calls[0]![1]({ source, origin, data })
    expect(onGrabFocus).toHaveBeenCalledTimes(isObeyed ? 1 : 0)
  },
)

test('the first change is reported immediately, and later ones every 30 seconds if there are any', () => {
  const notify = vi.fn()
  const edits = new EditNotification(notify)
  const toldAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    return notify.mock.calls.length
  }
  expect(toldAfter(60)).toBe(0)
  edits.documentChanged()
  edits.documentChanged()
  // The second change waits for the 30-second tick, which raises the count to 2. Ten further ticks
  // find nothing pending.
  expect([toldAfter(29), toldAfter(1), toldAfter(300)]).toEqual([1, 2, 2])
  edits.documentChanged()
  expect([toldAfter(0), toldAfter(30)]).toEqual([2, 3])
})
