/*
 * Checks how locales are found by id, by tag and by the language of a device, whether their names
 * and separators are complete, and where digit groups end. The lookups use the real table rows, so
 * a changed row can fail them.
 */
import { expect, test } from 'vitest'
import { DateFormatsByLcid } from './date-time-codes'
import { findLocale, findLocaleByTag, findLocaleOfUser, isGroupEnd, neutralLocale } from './locales'

// An id without a row falls back to its low ten bits plus 0x400: 0xfc19 becomes 0x419, Russian.
// 0xf800 becomes 0x400, which has no row either and ends the search.
test.each([
  [1031, 'de-DE'],
  [9, 'en-US'],
  [4, 'zh-CN'],
  [31748, 'zh-TW'],
  [31770, 'sr-Cyrl-RS'],
  [0xfc19, 'ru-RU'],
  [0xf800, undefined],
  [0, undefined],
])('the locale with the id %i is %s', (lcid, tag) => {
  expect(findLocale(lcid)?.tag).toBe(tag)
  expect(findLocale(lcid)).toBe(findLocale(lcid))
})

// For "bs", the low bits of the id lead to another language, so the language's own row is used.
test.each([
  ['de', 'de-DE'],
  ['de_CH', 'de-CH'],
  ['en-DE', 'en-US'],
  ['zh-Hans-CN', 'zh-CN'],
  ['zh_Hant_HK', 'zh-HK'],
  ['zh-Hant', 'zh-TW'],
  ['no', 'nb-NO'],
  ['bs', 'bs-Latn-BA'],
  ['tlh', undefined],
  ['', undefined],
])('the language "%s" of a device has the locale %s', (chosen, tag) => {
  expect(findLocaleOfUser(chosen)?.tag).toBe(tag)
})

test('every locale is complete', () => {
  expect(findLocaleByTag('DE-at')?.monthNames[0]).toBe('Jänner')
  for (const lcid of [...DateFormatsByLcid.keys(), 1041, 1058, 1059, 1063]) {
    const locale = findLocale(lcid)!
    expect(locale.lcid).toBe(lcid)
    const { monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay } = locale
    for (const names of [monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay]) {
      expect(
        names.filter(name => name !== ''),
        locale.tag,
      ).toHaveLength(12)
    }
    for (const names of [locale.weekdayNames, locale.shortWeekdayNames, locale.shortestWeekdayNames]) {
      expect(
        names.filter(name => name !== ''),
        locale.tag,
      ).toHaveLength(7)
    }
    expect(locale.decimalSeparator).not.toBe(locale.groupSeparator)
    // The lookaheads demand one digit each for day, month and year.
    expect(locale.shortDateOrder).toMatch(/^(?=.*[01])(?=.*[23])(?=.*[45])\d{3}$/)
    expect(locale.amDesignator).not.toBe(locale.pmDesignator)
    expect(locale.currencySymbol).not.toBe('')
  }
})

test('the last size of digit groups repeats', () => {
  // With sizes 3 and 2, seven following digits leave 7 - 3 - 2 = 2, a multiple of 2. A last size
  // of 0 gives NaN, so no further group ends.
  const ends = (groupSizes: number[]) =>
    Array.from({ length: 10 }, (_, following) => following).filter(
      following => following > 0 && isGroupEnd(following, { ...neutralLocale, groupSizes }),
    )
  expect(ends([3])).toEqual([3, 6, 9])
  expect(ends([3, 2])).toEqual([3, 5, 7, 9])
  expect(ends([3, 0])).toEqual([3])
})
