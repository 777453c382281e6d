/*
 * Tests how LinkedFiles turns the replies of the host into results. The gateway is replaced by one
 * that records the requests and exposes the reply handler, and fake timers make the long wait pass
 * at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ReferenceData } from '../../../../../engine/common/base/external-data-link'
import type { Gateway } from '../../../common/mobile/services/contracts'
import { LinkedFiles } from './linked-files'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Creates linked files whose host replies only when the test calls `answer`. */
function connect() {
  const requests: unknown[] = []
  let answer: (data: unknown) => void = () => {}
  const gateway: Pick<Gateway, 'on' | 'requestReferenceData'> = {
    on: (_command, handler) => (answer = handler),
    requestReferenceData: file => requests.push(file),
  }
  const files = new LinkedFiles(gateway as Gateway)
  // The constructor of LinkedFiles has registered its handler by now, so `answer` is already that
  // handler when it is copied here.
  return { files, requests, answer }
}

test.each([
  [{ url: 'https://host/prices.xlsy' }, { url: 'https://host/prices.xlsy' }],
  [{ error: 'notFound' }, 'deleted'],
  [{ error: 'There is no network' }, undefined],
  [{}, undefined],
])('when the host answers the request for a linked file with %j, the result is %j', async (hostAnswer, expected) => {
  const { files, requests, answer } = connect()
  const found = files.find({ path: 'Prices.xlsx', referenceData: new ReferenceData({ fileKey: 'p' }) })
  expect(requests).toEqual([{ path: 'Prices.xlsx', referenceData: { fileKey: 'p' } }])
  // The reply repeats the path, because that is how it is matched with the open request.
  answer({ path: 'Prices.xlsx', ...hostAnswer })
  expect(await found).toEqual(expected)
})

test('an answer that comes too late does not count for the next file', async () => {
  const { files, answer } = connect()
  const first = files.find({ path: 'A.xlsx', referenceData: undefined })
  // Ends the wait for the first file, which also removes its request.
  vi.runAllTimers()
  expect(await first).toBeUndefined()
  const second = files.find({ path: 'B.xlsx', referenceData: undefined })
  // No open request has this path any more. If it were taken for the second file, the result would
  // be 'deleted'.
  answer({ path: 'A.xlsx', error: 'notFound' })
  answer({ path: 'B.xlsx', url: 'b' })
  expect(await second).toEqual({ url: 'b' })
})
