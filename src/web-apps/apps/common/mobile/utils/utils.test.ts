/*
 * Checks the link patterns, the palette colours, the length units and the number texts against
 * worked examples. The tests call the helpers directly, but the unit and the locale are kept
 * outside them as shared state. A test that changes one of these therefore puts it back, because
 * the expected length texts are in centimetres.
 */
import { expect, test } from 'vitest'
import { resetEngine } from '../../../../../engine/common/base/reset-engine'
import { findLocaleOfUser, setCurrentLocale } from '../../../../../engine/cell/format/numbers/locales'
import { emailStrongRe, hostnameStrongRe, ipStrongRe } from './link-patterns'
import { Metric, MetricUnit } from './metric'
import { numberText, readNumber } from './number-text'
import { ThemeColor } from './theme-color'

// A link runs to the next space, angle bracket or double quote, so the comma after "b=1" belongs
// to it. "1.2.3.4.5" gives nothing: the digits after the fourth number rule out a match at "1",
// and the dot before "2" rules out a later start.
test.each<[name: string, pattern: RegExp, text: string, links: string[]]>([
  [
    'web addresses with a number as host',
    ipStrongRe,
    'at 10.0.0.1:80/a?b=1, http://1.2.3.4 not 1.2.3.4.5',
    ['10.0.0.1:80/a?b=1,', 'http://1.2.3.4'],
  ],
  [
    'web addresses with the name of a host',
    hostnameStrongRe,
    'see www.example.com/a#b or https://müller.de/ä',
    ['www.example.com/a#b', 'https://müller.de/ä'],
  ],
  ['nothing in names without a scheme or "www."', hostnameStrongRe, 'ann@www.example.com, example.com, http:// x', []],
  [
    'mail addresses',
    emailStrongRe,
    'to ann.b+c@mail.example.org. or mailto:x@y.de, @z.de',
    ['ann.b+c@mail.example.org', 'mailto:x@y.de'],
  ],
])('the link patterns find %s', (_name, pattern, text, links) => {
  expect(text.match(pattern) ?? []).toEqual(links)
})

test('a long text without links is searched quickly', () => {
  const start = performance.now()
  for (const part of ['a.', 'a@', 'http://', '1.', 'www.a.', '-']) {
    // The longest text has 7 × 20,000 = 140,000 characters. A pattern that tried many ways to
    // match at each position would take far longer than the limit, which covers all 18 searches
    // together.
    for (const pattern of [ipStrongRe, hostnameStrongRe, emailStrongRe]) part.repeat(20_000).match(pattern)
  }
  expect(performance.now() - start).toBeLessThan(5000)
})

test('a palette colour follows the theme only if its colour and its position match', () => {
  const entries = ThemeColor.getEffectColors()
  // Six rows of ten colours: the theme's own and five variations of each.
  expect(entries).toHaveLength(60)
  const accent = entries[4]!
  expect(accent).toMatchObject({ color: '4f81bd', effectId: 5 })
  expect(ThemeColor.getRgbColor(accent).value).toBeDefined()
  // The theme has another colour at position 29, so a plain black without a theme `value` is made.
  const black = ThemeColor.getRgbColor({ color: '000000', effectId: 29, effectValue: 29 })
  expect([black.r, black.value]).toEqual([0, undefined])
  expect(ThemeColor.colorValue2EffectId('#4F81BD')).toEqual(accent)
  expect(ThemeColor.getRgbColor('#FF8000')).toMatchObject({ r: 255, g: 128, b: 0 })
})

test('lengths are converted to the chosen unit and back', () => {
  const shown = Object.values(MetricUnit).map(unit => {
    Metric.setCurrentMetric(unit)
    return [Metric.fnRecalcFromMM(25.4), Metric.getCurrentMetricName(), Metric.fnRecalcToMM(1)]
  })
  // This comes before the check, so that a failure doesn't leave inches for the next test.
  Metric.setCurrentMetric(MetricUnit.Centimetre)
  expect(shown).toEqual([
    [72, 'pt', 25.4 / 72],
    [2.54, 'cm', 10],
    [1, 'inch', 25.4],
  ])
})

test('numbers are written and read with the decimal separator of the language', () => {
  setCurrentLocale(findLocaleOfUser('de')!)
  expect([numberText(1.15), numberText(2, 1), Metric.lengthText(25.4)]).toEqual(['1,15', '2,0', '2,54 cm'])
  // `map` also passes an index, which `readNumber` would take for the separator if it were given
  // to `map` directly.
  expect(['2,5', ' 7 ', '7,'].map(typed => readNumber(typed))).toEqual([2.5, 7, 7])
  const others = ['', ',5', '1,2,3', '1.5', '-1', '1e3'].map(typed => readNumber(typed))
  expect(new Set(others)).toEqual(new Set([undefined]))
  resetEngine()
  expect(Metric.lengthText(25.4)).toBe('2.54 cm')
})
