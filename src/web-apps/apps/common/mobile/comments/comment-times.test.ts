/*
 * Checks how comment times are written, read back and formatted, with the module loaded as if the
 * device were three hours ahead of UTC.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

const start = new Date(0)
let times: typeof import('./comment-times')

beforeAll(async () => {
  // The offset is negative east of UTC: -180 minutes make a shift of -10,800,000 ms, so time 0 is
  // written as local time 10800000.
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-180)
  // A separate copy of the module, because it reads the time zone when it is loaded.
  const address = './comment-times?three-hours-ahead-of-utc'
  times = await import(/* @vite-ignore */ address)
  offset.mockRestore()
})
afterAll(() => vi.useRealTimers())

test('the UTC text and the local text of a time are both read back as that time', () => {
  const { localTimeText, utcTimeText, readCommentTime } = times
  expect([utcTimeText(start), localTimeText(start)]).toEqual(['0', '10800000'])
  expect([utcTimeText(new Date(NaN)), localTimeText(new Date(NaN))]).toEqual(['', ''])
  const read = (utc: string, local: string): number =>
    readCommentTime({ zyl_getHollowMereTime: () => utc, zyl_getTime: () => local }).getTime()
  // The UTC text wins over the local one. `parseInt` stops at the "e", so "9e99" gives 9, while
  // thirty nines exceed the range of `Date` and give 0.
  expect([
    read('0', '7'),
    read('', '10800000'),
    read('soon', ''),
    read('', 'soon'),
    read('9e99', ''),
    read('', '9'.repeat(30)),
  ]).toEqual([0, 0, 0, 0, 9, 0])
  vi.useFakeTimers({ now: 77 })
  expect(read('', '')).toBe(77)
})

test('dates are formatted for the language, and in English if the language is unknown', () => {
  // Months count from 0, so 11 is December.
  const date = new Date(2026, 11, 24, 15, 5)
  const written = ['pt_BR', 'de', undefined, '', 'no language'].map(language => times.formatCommentDate(date, language))
  expect(written.map(text => text.replace(/\s/g, ' '))).toEqual([
    '24/12/2026, 15:05',
    '24.12.26, 15:05',
    ...Array.from({ length: 3 }, () => '12/24/26, 3:05 PM'),
  ])
})
