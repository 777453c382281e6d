/*
 * Checks how typed texts become a value with a format code, and how the General format turns
 * numbers back into text. Most cases are tables of text, value and code that run through
 * `TypedNumberParser`, in American English first and then in other locales. Two round trips format
 * a value and parse the result, so the formatters and the parser must agree with each other. All
 * tests share a fixed clock, because a date typed without a year takes the current one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { platform } from '../../../common/base/platform'
import { DateFormatsByLcid } from './date-time-codes'
import { shortDateCode } from './format-codes'
import { GeneralFormatter } from './general-format'
import { findLocale } from './locales'
import { NumberFormat, NumberFormatCache, NumberFormatSyntax } from './number-format'
import { DateSystem, runWithDateSystem } from './serial-date'
import { type AffixCount, TypedNumberParser } from './typed-numbers'

/**
 * Taken before the hooks run, so that the real clock can be put back. `platform` is one object
 * shared with the parser, and a replaced `now` would otherwise outlast the test.
 */
const { now } = platform
beforeEach(() => {
  // A text without a year falls in 2021: "1/2" is 2 January 2021, serial 44198. The middle of the
  // year is far from New Year in any time zone, which matters because `thisYear` reads the local
  // year.
  platform.now = () => Date.UTC(2021, 5, 15)
})
afterEach(() => {
  platform.now = now
})

const american = findLocale(1033)!
const german = findLocale(1031)!
const chinese = findLocale(2052)!
const japanese = findLocale(1041)!

// "5/45" is first tried as 45 May, which doesn't exist, and only then becomes May 1945. "1:30.5"
// has a fraction and two clock numbers, so it is 90.5 seconds and not an hour and a half. "1/2/20"
// keeps the locale's own date code, but a time after it selects a combined code, which depends on
// whether the year was typed in full.
test.each([
  ['1,234.5', 1234.5, '#,##0.00'],
  ['1,234', 1234, '#,##0'],
  ['(5)', -5, 'General'],
  ['1e3', 1000, '0.00E+00'],
  ['5%', 0.05, '0%'],
  ['1.1%', 0.011, '0.00%'],
  ['$5', 5, '"$"#,##0'],
  ['-$1,234.50', -1234.5, '"$"#,##0.00'],
  ['5 €', 5, '[$€]\\ #,##0'],
  ['0 1/2', 0.5, '# ?/?'],
  ['-3 15/16', -3.9375, '# ??/??'],
  [' .5 ', 0.5, 'General'],
  ['-0', 0, 'General'],
  ['1/2', 44198, 'd-mmm'],
  ['1/2/20', 43832, 'm/d/yyyy'],
  ['2020-01-02', 43832, 'm/d/yyyy'],
  ['2-Jan-2020', 43832, 'd-mmm-yy'],
  ['January 2, 2020', 43832, 'd-mmm-yy'],
  ['2 Jan', 44198, 'd-mmm'],
  ['Jan 2020', 43831, 'mmm-yy'],
  ['5/45', 16558, 'mmm-yy'],
  ['1/1/29', 47119, 'm/d/yyyy'],
  ['1/1/30', 10959, 'm/d/yyyy'],
  ['2/29/1900', 60, 'm/d/yyyy'],
  ['1:30', 0.0625, 'h:mm'],
  ['1:30 pm', 0.5625, 'h:mm AM/PM'],
  ['12:00:30 am', 30 / 86400, 'h:mm:ss AM/PM'],
  ['1 pm', 13 / 24, 'h:mm AM/PM'],
  ['25:00:00', 25 / 24, '[h]:mm:ss'],
  ['1:30.5', 90.5 / 86400, 'mm:ss.0'],
  ['0:10.98', 10.98 / 86400, 'mm:ss.00'],
  ['24:00:01.5', 1 + 1.5 / 86400, '[h]:mm:ss.0'],
  ['1/2/20 13:30', 43832.5625, 'm/d/yy h:mm'],
  ['1/2/2020, 1:30 pm', 43832.5625, 'm/d/yyyy h:mm'],
  // A cell stores only 15 digits.
  ['1234567890123456789', 1234567890123450000, 'General'],
  ['0.01234567890123456789', 0.0123456789012345, 'General'],
  ['1,234,567,890,123,456', 1234567890123450, '#,##0'],
  ['Thu, Sept 3 2020', 44077, 'd-mmm-yy'],
])('reads "%s" as %d with the format %s', (text, value, code) => {
  // `kind` is not compared here. Values must match exactly, without a tolerance, so a change in
  // the order of the arithmetic in `partOfDay` can fail these cases.
  expect(TypedNumberParser.parse(text, american)).toMatchObject({ value, code })
})

// Each text must fail both as a number and as a date. "0,123" has a group that is long enough, but
// a first group of zero doesn't count as grouping, so the comma remains and the number is refused.
// "1/2/20 25:00" fails because a time after a date must be less than one day, although "25:00:00"
// alone is a duration. In "May Jun 5" the last month is taken and "May" is left over as an unknown
// word.
test.each([
  '',
  'word',
  '13/13/2020',
  '1,23',
  '1-2-3-4',
  '0,123',
  '1.2.3',
  '12/31/1899',
  '1/2-20',
  '2/30/2020',
  '1 1/0',
  '(-5)',
  '--5',
  '5-',
  '$5%',
  '$$5',
  '5%%',
  '1e400',
  '1.2.3.4',
  '5 apples',
  'No. 5',
  // Names of parts, genes and flats.
  'SEPT2',
  '5A',
  '2x4',
  '1:60',
  '13:00 pm',
  '1/2/20 25:00',
  '1:2:3:4',
  '-1:30',
  '$1:30',
  '(1/2/20)',
  'May 5.5',
  'May',
  'am 5',
  'May Jun 5',
])('"%s" stays a text', text => {
  expect(TypedNumberParser.parse(text, american)).toBeUndefined()
})

// In German the point separates both groups and dates, so dates are tried first: "1.5" is 1 May
// 2021. "1.234" then fails as January of the year 234 and falls back to the number 1234.
test.each([
  ['1.234,5', german, 1234.5, '#,##0.00'],
  ['1.234', german, 1234, '#,##0'],
  ['2.1.20', german, 43832, 'dd/mm/yyyy'],
  ['1.5', german, 44317, 'd-mmm'],
  ['12.2019', german, 43800, 'mmm-yy'],
  ['2. Januar 2020', german, 43832, 'd-mmm-yy'],
  ['1. Mrz 2020', german, 43891, 'd-mmm-yy'],
  ['1 KASIM 2024', findLocale(1055)!, 45597, 'd-mmm-yy'],
  ['1 ΙΑΝΟΥΑΡΙΟΥ 2024', findLocale(1032)!, 45292, 'd-mmm-yy'],
  ['1 ابريل 2024', findLocale(1025)!, 45383, 'd-mmm-yy'],
  ['5 €', german, 5, '#,##0\\ "€"'],
  ['1 234,5', findLocale(1036)!, 1234.5, '#,##0.00'],
  ['1’234.5', findLocale(2055)!, 1234.5, '#,##0.00'],
  ['1:30 p. m.', findLocale(3082)!, 0.5625, 'h:mm AM/PM'],
  // "mar" means both Tuesday and March.
  ['mar, 3 de mar de 2020', findLocale(3082)!, 43893, 'd-mmm-yy'],
  ['2 ม.ค. 2020', findLocale(1054)!, 43832, 'd-mmm-yy'],
  ['2020. 01. 02.', findLocale(1038)!, 43832, 'yyyy/mm/dd'],
  ['2020. 01. 02. 13:30', findLocale(1038)!, 43832.5625, 'yyyy/mm/dd h:mm'],
  ['2 января 2020', findLocale(1049)!, 43832, 'd-mmm-yy'],
  ['2.1.2020 г.', findLocale(1026)!, 43832, 'd/mm/yyyy'],
  ['2 בינואר 2020', findLocale(1037)!, 43832, 'd-mmm-yy'],
  ['2 tháng 1, 2020', findLocale(1066)!, 43832, 'd-mmm-yy'],
  ['2 जन॰ 2020', findLocale(1081)!, 43832, 'd-mmm-yy'],
  // Numbers as phones write them, with invisible marks for the text direction.
  ['\u200e-١٬٢٣٤٫٥', findLocale(1025)!, -1234.5, '#,##0.00'],
  ['١٢٫٥٪\u061c', findLocale(1025)!, 0.125, '0.00%'],
  ['٢\u200f/١\u200f/٢٠٢٠', findLocale(1025)!, 43832, 'd/m/yyyy'],
  ['۱۲۳', findLocale(1065)!, 123, 'General'],
  ['2020年1月2日', chinese, 43832, 'yyyy"年"m"月"d"日"'],
  ['二〇二〇年一月二十日', chinese, 43850, 'yyyy"年"m"月"d"日"'],
  ['1月2日 13时30分', chinese, 44198.5625, 'm"月"d"日" h"时"mm"分"'],
  ['2020/1/2 下午1:30', chinese, 43832.5625, 'yyyy/m/d h:mm'],
  ['2020年1月2日星期四 下午1:30', chinese, 43832.5625, 'yyyy"年"m"月"d"日" AM/PMh:mm'],
  ['1/2', chinese, 44198, 'm"月"d"日"'],
  ['2-Jan-20', chinese, 43832, 'd-mmm-yy'],
  ['￥１，２３４', japanese, 1234, '"¥"#,##0'],
  ['令和元年5月1日 午後3時', japanese, 43586.625, 'ggge"年"m"月"d"日" AM/PMh"時"'],
  ['H31.4.30', japanese, 43585, 'ggge"年"m"月"d"日"'],
  ['2020년 1월 2일 오후 1시 30분', findLocale(1042)!, 43832.5625, 'yyyy"년" m"월" d"일" AM/PM h"시" mm"분"'],
])('reads "%s" in another language', (text, locale, value, code) => {
  expect(TypedNumberParser.parse(text, locale)).toMatchObject({ value, code })
})

// "2日" lacks a month. "12時" has neither minutes nor a half of the day, one of which an hour needs.
// "午後25時" exceeds the 12 hours allowed beside a designator.
test.each(['2日', '12時', '午後25時', '令和2年13月1日', 'B1.2.3', '2020年1月2日 25:00', '東京'])(
  '"%s" stays a text in Japanese',
  text => {
    expect(TypedNumberParser.parse(text, japanese)).toBeUndefined()
  },
)

test('in every locale, a short date is read as the same day', () => {
  for (const lcid of [...DateFormatsByLcid.keys(), 1041, 1058, 1059, 1063]) {
    const locale = findLocale(lcid)!
    // These are 3 January 2020, 30 December 2023 and 31 December 2029. The first would become 1
    // March if day and month were swapped. The last is the final day whose two-digit year still
    // means this century; a day later, "30" would be read as 1930.
    for (const serial of [43833, 45290, 47483]) {
      const shown = new NumberFormat(shortDateCode(locale)).formatToText(serial, { locale })
      expect(TypedNumberParser.parse(shown, locale)?.value, `${locale.tag}: ${shown}`).toBe(serial)
    }
  }
})

test('a number that is opened for editing is read as the same number', () => {
  const random = new Random(7)
  for (let i = 0; i < 2000; i++) {
    // Rounded to 15 digits, because `cutDigits` turns further digits into zeros and the number
    // could not come back unchanged. The power of ten varies so that texts with and without an
    // exponent occur.
    const number = Number(((random.next() - 0.5) * 10 ** (random.below(60) - 30)).toPrecision(15))
    const locale = random.pick(american, german)
    const shown = GeneralFormatter.formatExactly(number, locale)
    expect(TypedNumberParser.parse(shown, locale)?.value, shown).toBe(number)
  }
})

test.each([
  // Up to 21 digits before the decimal separator and 19 after it are shown without an exponent. Further decimal places
  // are cut off.
  [0, '0'],
  [-123.456, '-123.456'],
  [(10 ** 15 - 1) * 10 ** 6, '999999999999999000000'],
  [1e21, '1E+21'],
  [-1.5e22, '-1.5E+22'],
  [1e-19, '0.0000000000000000001'],
  [1.5e-19, '0.0000000000000000001'],
  [1.99e-18, '0.0000000000000000019'],
  [1.5e-20, '1.5E-20'],
  [0.1 + 0.2, '0.3'],
  [Number.NaN, 'NaN'],
])('the General format shows %d as %s', (value, text) => {
  expect(GeneralFormatter.format(value, american)).toBe(text)
})

// Zeros before the first significant digit don't use up the limit: 0.000123456 keeps "123" with
// three digits. If the integer part alone needs more digits than allowed, an exponent appears, as
// for seven integer digits with a limit of four. Rounding can carry into a new power of ten:
// 9999.9 becomes 1E+04.
test.each([
  [1234567.891, 9, '1234567.89'],
  [1234567.891, 7, '1234568'],
  [1234567.891, 4, '1.235E+06'],
  [0.000123456, 3, '0.000123'],
  [0.0000123456, 3, '1.23E-05'],
  [9999.9, 1, '1E+04'],
])('the General format shows %d with at most %i digits as %s', (value, digits, text) => {
  expect(GeneralFormatter.format(value, american, digits)).toBe(text)
})

test('dates before the first day of the date system stay texts', () => {
  // A function and not a value, because `typedDay` looks up the current date system at the time of
  // the call. The text must therefore be parsed inside `runWithDateSystem`.
  const parse = () => TypedNumberParser.parse('12/31/1903', american)?.value
  expect([parse(), runWithDateSystem(true, parse)]).toEqual([1461, undefined])
})

test('a date can be read for a format, and counted from 1970 for forms', () => {
  // The digits 3 and 5 are halved and rounded down to 1 and 2, which mean month and year. The
  // order has no day at all.
  const locale = { ...findLocale(9)!, shortDateOrder: '35' }
  const format = NumberFormatCache.get('mm/yyyy', NumberFormatSyntax.FormDatePattern)
  const options = { locale, format, dateSystem: DateSystem.From1970 }
  // The format shows no day, so 20 is a year here; in an ordinary American cell, "5/20" would be
  // 20 May.
  expect(TypedNumberParser.parseDate('5/20', options)?.value).toBe(Date.UTC(2020, 4) / 86_400_000)
  // Dates before 1970 are valid in this system and give negative values.
  expect(TypedNumberParser.parseDate('5/1960', options)?.value).toBe(Date.UTC(1960, 4) / 86_400_000)
  expect(TypedNumberParser.parseDate('1234', options)).toBeUndefined()
  expect(TypedNumberParser.parseDate('Jan-25', options)?.value).toBe(Date.UTC(2025, 0) / 86_400_000)
})

test('group separators are checked from the right, and only groups that are too short are invalid', () => {
  const read = (text: string, locale = american) => TypedNumberParser.stripGroupSeparators(text, locale)
  expect(read('1,234')).toEqual({ number: 1234, grouped: true })
  // The leftmost group has no minimum length, and "12345" is accepted there. Only the groups after
  // a separator are measured.
  expect(read('12345,678')).toEqual({ number: 12345678, grouped: true })
  expect(read('1,23')).toBeUndefined()
  expect(read('12.5')).toEqual({ number: 12.5, grouped: false })
  expect(read('12,34,567', findLocale(1081))).toEqual({ number: 1234567, grouped: true })
  expect(read('1,234,567', findLocale(1081))?.number).toBe(1234567)
})

test('characters around a number are counted, currency symbols first', () => {
  const census = new Map<string, AffixCount>()
  // The rouble sign has two characters and is removed before the rest is counted, or its letter
  // and point would be counted separately.
  TypedNumberParser.countAffixCharacters('р.р.-$', '$', true, census)
  // The same map collects both sides, so "-" reaches a total of 2, which `readAffixes` refuses. An
  // empty currency symbol is skipped.
  TypedNumberParser.countAffixCharacters(' -', '', false, census)
  expect(Object.fromEntries(census)).toEqual({
    'р.': { before: 2, after: 0, all: 2 },
    $: { before: 1, after: 0, all: 1 },
    '-': { before: 1, after: 1, all: 2 },
    ' ': { before: 0, after: 1, all: 1 },
  })
})

// With one character for each digit, as in the year 二〇二〇, 十 is not allowed. Otherwise it
// multiplies the digit before it and adds the one after it: 二十三 is 2 × 10 + 3.
test.each([
  ['二十三', false, 23],
  ['十五', false, 15],
  ['十', false, 10],
  ['九十', false, 90],
  ['七', false, 7],
  ['二〇二〇', true, 2020],
  ['2020', false, 2020],
  ['百', false, undefined],
  ['十十', false, undefined],
  ['二十', true, undefined],
  ['', true, undefined],
])('reads the numeral "%s" (one character for each digit: %s) as %s', (text, positional, number) => {
  expect(TypedNumberParser.readCjkNumber(text, positional)).toBe(number)
})
