import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EditNotification, StoreMessages } from './wopi-messages'

beforeEach(() => void vi.useFakeTimers())

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const parent = 'the page around'
const grabFocus = '{"MessageId":"Grab_Focus"}'

test.each([
  // the store's origin, where a message comes from, what it says, whether it is obeyed
  ['https://store/', parent, 'https://store', grabFocus, true],
  ['https://store', parent, 'https://other', grabFocus, false],
  ['https://store', 'a frame inside', 'https://store', grabFocus, false],
  ['https://store', parent, 'https://store', '{"MessageId":', false],
  ['https://store', parent, 'https://store', { MessageId: 'Grab_Focus' }, false],
])('a store at %s and a message that %s at %s sends: %j', (storeOrigin, source, origin, data, isObeyed) => {
  const addEventListener = vi.fn()
  vi.stubGlobal('window', { parent, addEventListener })
  const onGrabFocus = vi.fn()
  new StoreMessages({ origin: storeOrigin, language: 'en', userSessionId: 's' }).listen({ Grab_Focus: onGrabFocus })
  addEventListener.mock.calls[0]![1]({ source, origin, data })
  expect(onGrabFocus).toHaveBeenCalledTimes(isObeyed ? 1 : 0)
})

test('a change is told at once, further ones every 30 seconds, and nothing when there was none', () => {
  const notify = vi.fn()
  const edits = new EditNotification(notify)
  const toldAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    return notify.mock.calls.length
  }
  expect(toldAfter(60)).toBe(0)
  edits.documentChanged()
  edits.documentChanged()
  expect([toldAfter(29), toldAfter(1), toldAfter(300)]).toEqual([1, 2, 2])
  edits.documentChanged()
  expect([toldAfter(0), toldAfter(30)]).toEqual([2, 3])
})
