import { expect, test } from 'vitest'
import { emailStrongRe, hostnameStrongRe, ipStrongRe } from './link-patterns'
import { Metric, MetricUnit } from './metric'
import { ThemeColor } from './theme-color'

test.each<[name: string, pattern: RegExp, text: string, links: string[]]>([
  [
    'numbers',
    ipStrongRe,
    'at 10.0.0.1:80/a?b=1, http://1.2.3.4 not 1.2.3.4.5',
    ['10.0.0.1:80/a?b=1,', 'http://1.2.3.4'],
  ],
  [
    'names',
    hostnameStrongRe,
    'see www.example.com/a#b or https://müller.de/ä',
    ['www.example.com/a#b', 'https://müller.de/ä'],
  ],
  ['no names', hostnameStrongRe, 'ann@www.example.com, example.com, http:// x', []],
  [
    'mail',
    emailStrongRe,
    'to ann.b+c@mail.example.org. or mailto:x@y.de, @z.de',
    ['ann.b+c@mail.example.org', 'mailto:x@y.de'],
  ],
])('links of %s', (_name, pattern, text, links) => {
  expect(text.match(pattern) ?? []).toEqual(links)
})

test('a long text without a link is read quickly', () => {
  const start = performance.now()
  for (const part of ['a.', 'a@', 'http://', '1.', 'www.a.', '-']) {
    for (const pattern of [ipStrongRe, hostnameStrongRe, emailStrongRe]) part.repeat(20_000).match(pattern)
  }
  expect(performance.now() - start).toBeLessThan(1000)
})

test('palette colours follow the theme only where colour and place belong together', () => {
  const entries = ThemeColor.getEffectColors()
  expect(entries).toHaveLength(60)
  const accent = entries[4]!
  expect(accent).toMatchObject({ color: '4f81bd', effectId: 5 })
  expect(ThemeColor.getRgbColor(accent).value).toBeDefined()
  const black = ThemeColor.getRgbColor({ color: '000000', effectId: 29, effectValue: 29 })
  expect([black.r, black.value]).toEqual([0, undefined])
  expect(ThemeColor.colorValue2EffectId('#4F81BD')).toEqual(accent)
  expect(ThemeColor.getRgbColor('#FF8000')).toMatchObject({ r: 255, g: 128, b: 0 })
})

test('lengths are shown in the chosen unit and come back', () => {
  const shown = Object.values(MetricUnit).map(unit => {
    Metric.setCurrentMetric(unit)
    return [Metric.fnRecalcFromMM(25.4), Metric.getCurrentMetricName(), Metric.fnRecalcToMM(1)]
  })
  Metric.setCurrentMetric(MetricUnit.Centimetre)
  expect(shown).toEqual([
    [72, 'pt', 25.4 / 72],
    [2.54, 'cm', 10],
    [1, 'inch', 25.4],
  ])
})
