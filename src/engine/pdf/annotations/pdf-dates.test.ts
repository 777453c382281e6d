/*
 * Checks that one moment is written with the offset of the local time zone and read back
 * unchanged, and that incomplete text gives undefined.
 */
import { afterEach, expect, test } from 'vitest'
import { formatPdfDate, parsePdfDate } from './pdf-dates'

const zone = process.env['TZ']
// The zone applies to the whole process. Assigning undefined would store the text "undefined", so
// an unset variable is deleted instead.
afterEach(() => {
  if (zone === undefined) delete process.env['TZ']
  else process.env['TZ'] = zone
})

test.each([
  ['UTC', "D:20260302101500Z00'00'"],
  ['Etc/GMT-2', "D:20260302121500+02'00'"],
  ['Asia/Kolkata', "D:20260302154500+05'30'"],
  ['America/St_Johns', "D:20260302064500-03'30'"],
])('a date is written in the time zone %s and read again', (timeZone, expected) => {
  process.env['TZ'] = timeZone
  const moment = Date.UTC(2026, 2, 2, 10, 15)
  expect(formatPdfDate(moment)).toBe(expected)
  expect(parsePdfDate(expected)).toBe(moment)
})

test('text without a complete PDF date is not read as a date', () => {
  expect([parsePdfDate('D:2026'), parsePdfDate('20260302101500')]).toEqual([undefined, undefined])
})
