/*
 * Checks the lookups between language tags, codes and names against the real language table, so a
 * change to its rows can require new numbers here. The lookups are passed to `map` unbound, which
 * works only while they don't use `this`.
 */
import { expect, test } from 'vitest'
import { LanguageInfo } from './language-info'

test('language tags have codes, and languages without a country have default codes', () => {
  const pairs: [tag: string, code: number | null][] = [
    ['en-US', 1033],
    ['de-DE', 1031],
    ['ja-JP', 1041],
    ['sr-Latn-RS', 9242],
    ['ZH-cn', 2052],
    ['', null],
    ['xx', null],
  ]
  expect(pairs.map(([tag]) => LanguageInfo.getLocalLanguageCode(tag))).toEqual(pairs.map(([, code]) => code))
  // "ZH" has a default code of its own, whereas "de" is looked up as "de-DE", and "xx-XX" has no
  // row.
  expect(['ZH', 'de', 'en', 'xx'].map(LanguageInfo.getDefaultLanguageCode)).toEqual([4, 1031, 1033, null])
  const languages = [...LanguageInfo.getLanguages().values()]
  const withCountry = languages.filter(([, , english]) => english !== undefined)
  expect([languages.length, withCountry.length]).toEqual([394, 252])
  // The lookup by tag ignores case and takes the first match, so a second row with the same tag
  // would never be found.
  expect(new Set(languages.map(([tag]) => tag.toLowerCase())).size).toBe(languages.length)
})

test('languages and regions have display names', () => {
  expect(LanguageInfo.getLocalLanguageName(99999)).toEqual(['', 99999])
  expect([54, 1, 2052, 99999].map(LanguageInfo.getLocalLanguageDisplayName)).toEqual([
    { native: 'Afrikaans', english: '' },
    { native: 'العربية\u200f', english: '' },
    { native: '中文– 中华人民共和国', english: "Chinese – People's Republic of China" },
    null,
  ])
  const regions = LanguageInfo.getRegionalData()
  expect(regions).toHaveLength(41)
  expect(regions.map(region => region.displayValueEn)).toEqual(
    expect.arrayContaining(['Azeri – Latin, Azerbaijan', 'English – United States', 'Chinese – Traditional, Taiwan']),
  )
  // The list is built once and then shared.
  expect(LanguageInfo.getRegionalData()).toBe(regions)
})
