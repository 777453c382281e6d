/*
 * Checks which events bringPicturesFrom raises while pictures load or fail to, and which ids it
 * hands over. The platform's loading functions are mocked, so nothing is fetched.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { bringPicturesFrom } from './picture-upload'

beforeEach(() => {
  resetEngine()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('loading a picture from the web blocks the interface, but fails after some time', async () => {
  const [raise, take] = [vi.fn(), vi.fn()]
  // Neither promise ever settles, so only a time limit can end the wait.
  vi.spyOn(platform, 'fetchBytes').mockReturnValue(new Promise(() => {}))
  vi.spyOn(platform, 'loadPicture').mockReturnValue(new Promise(() => {}))
  const end = bringPicturesFrom({ raise }, ['https://a.example/a.png'], take)
  const heard = () => raise.mock.calls.map(([name]) => name)
  // One second is still within the limit, so the action has begun but not ended.
  await vi.advanceTimersByTimeAsync(1000)
  expect(heard()).toEqual(['zyl_onStartAction'])
  await vi.runAllTimersAsync()
  await end
  expect(heard()).toEqual(['zyl_onStartAction', 'zyl_onError', 'zyl_onEndAction'])
  // When no picture has loaded, the callback is skipped instead of getting an empty list.
  expect(take).not.toHaveBeenCalled()
})

test('a picture with a data URL gets a short name in the document', async () => {
  const take = vi.fn()
  vi.spyOn(platform, 'loadPicture').mockResolvedValue({ naturalWidth: 1, naturalHeight: 1 } as HTMLImageElement)
  await bringPicturesFrom({ raise() {} }, ['data:image/png;base64,AAAA'], take)
  expect(take).toHaveBeenCalledWith([expect.stringMatching(/^[\da-f]{16}\.png$/)])
})
