/*
 * Checks how form values turn into shown text, and how typed dates turn into times and back.
 * Numbers, percentages and digit groups go one way, so their results are compared with fixed
 * strings. Dates are parsed with a pattern and then formatted with the same one. A value that
 * can't be shown or read gives undefined.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { dateFormats, formatDateValue, orderOf, parseFormDate, timeFormats } from './form-dates'
import { formatNumberValue, formatPercentValue, formatSpecialValue } from './format-functions'

beforeEach(resetEngine)

// The first comma becomes a point in every separator style. So '1,5,5' turns into '1.5,5', which
// is no number and stays as it is.
test.each([
  [['1234,5', 2, 0, 0, '$', true], '$1,234.50'],
  [['1234,5', 2, 2, 0, '$', true], '$1.234,50'],
  [['-5', 2, 2, 3, '$', false], '(5,00$)'],
  [[-5.005, 1, 0, 0], '-5.0'],
  [['1234567.891', 2, 4, 0], "1'234'567.89"],
  [['1,5,5', 2, 0, 0], '1.5,5'],
  [['', 2, 0, 0], undefined],
] as const)('formats a number with the arguments %j as %j', (args, text) => {
  // Shorter rows leave the currency undefined, so its default of '' applies.
  const [value, decimals, separators, negative, currency, isFirst] = args as readonly [
    unknown,
    number,
    number,
    number,
    string?,
    boolean?,
  ]
  expect(formatNumberValue(value, decimals, separators, negative, currency, isFirst)).toBe(text)
})

test('formats percentages, postal codes, phone numbers and social security numbers', () => {
  // 0,125 gives 12.5, which is rounded to 13%. 'x' doesn't begin with a number.
  expect(['', '0,125', 'x', '1.1'].map(value => formatPercentValue(value, 0, 0))).toEqual([
    '0%',
    '13%',
    undefined,
    '110%',
  ])
  // Digits are grouped as far as they go: 5551234 has seven, so the last one follows the hyphen.
  // An unknown kind such as 9 returns the bare digits.
  expect(
    (
      [
        ['12345-6789', 1],
        ['555 1234', 2],
        ['5551234567', 2],
        ['1234', 3],
        ['123456789', 3],
        ['1a2', 9],
      ] as const
    ).map(([value, kind]) => formatSpecialValue(value, kind)),
  ).toEqual(['12345-6789', '(555) 123-4', '(555) 123-4567', '123-4', '123-45-6789', '12'])
})

// In the order codes, 1 is the day, 3 the month, 4 a year with two digits and 5 a year with four digits.
test.each([
  ['m/d/yyyy', '315', '3/9/2024', '3/9/2024'],
  ['dd.mm.yyyy', '135', '9.3.2024', '09.03.2024'],
  ['dd.mm.yyyy', '135', '5.45', '01.05.1945'],
  ['yy-mm-dd', '431', '24-3-9', '24-03-09'],
  ['mmm d, yyyy', '315', 'Mar 9 2024', 'Mar 9, 2024'],
  ['mm/yyyy', '35', '3/2024', '03/2024'],
  ['h:MM tt', '', '14:05', '2:05 PM'],
])('a date in the format %s (order code %s), typed as %s, becomes %s', (pattern, order, typed, shown) => {
  expect(orderOf(pattern)).toBe(order)
  expect(formatDateValue(parseFormDate(typed, pattern)!, pattern)).toBe(shown)
  expect(parseFormDate('no date', pattern)).toBeUndefined()
})

test.each([
  ...dateFormats,
  ...timeFormats,
  'ddmmyyyy',
  'yyyymmdd',
  'dd mm yyyy',
  'yyyy',
  'mmmm',
  'HHMM',
  'dmmyyyy',
  'MM:ss',
  "d 'de' mmmm 'de' yyyy",
  'dddd, mmm d, yyyy',
  'yyyy-mm-dd HH:MM:ss',
  'hhMMt',
])('a date or time written in the format %s is read correctly', pattern => {
  const times = [Date.UTC(2024, 1, 29, 13, 5, 7), Date.UTC(1987, 11, 1), Date.UTC(2025, 0, 25, 23, 59, 59)]
  const texts = times.map(time => formatDateValue(time, pattern))
  // Without a year, the 29th of February doesn't exist in most years.
  const existing = texts.filter(text => !['2/29', '29-Feb'].includes(text))
  // Texts are compared instead of times, because a format can drop parts: 'yyyy' keeps just the
  // year, so the original time can't come back.
  expect(existing.map(text => formatDateValue(parseFormDate(text, pattern)!, pattern))).toEqual(existing)
})

test('refuses dates and times that do not exist or do not match the format', () => {
  const entries = [
    ['31022026', 'ddmmyyyy'],
    ['13', 'mm'],
    ['2561', 'HHMM'],
    ['25:00', 'HH:MM'],
    ['24:00', 'HH:MM'],

    ['3/9/2024', 'HH:MM'],
    ['14:05', 'dd.mm.yyyy'],
    ['2/30', 'm/d/yyyy'],
    ['30-Feb', 'd-mmm'],
  ] as const
  expect(entries.map(([text, pattern]) => parseFormDate(text, pattern))).toEqual(entries.map(() => undefined))
  // Fixed words match in any case. Months count from 0, so 2 is March.
  expect(parseFormDate('1 DE march de 2024', "d 'de' mmmm 'de' yyyy")).toBe(Date.UTC(2024, 2))
})
