/*
 * Checks format codes as strings: which code a format number gets in a locale, which number a code
 * is stored under, and how chosen options become a code. Where the string alone proves little, it
 * is passed to `NumberFormat` to see that it parses, has the expected kind or shows the expected
 * text.
 */
import { expect, test } from 'vitest'
import { buildCurrencyFormatCode, buildNumberFormatCode, builtInFormatCode, builtInFormatId } from './format-codes'
import { findLocale } from './locales'
import { NumberFormat, NumberFormatKind } from './number-format'

const american = findLocale(1033)!
const german = findLocale(1031)!

test.each([
  [0, 'General', 'General'],
  [7, '"$"#,##0.00_);("$"#,##0.00)', '#,##0.00\\ "€";-#,##0.00\\ "€"'],
  [14, 'm/d/yyyy', 'dd/mm/yyyy'],
  [22, 'm/d/yy h:mm', 'dd/mm/yy h:mm'],
  [31, 'm/d/yyyy', 'dd/mm/yyyy'],
  [33, 'h:mm:ss', 'h:mm:ss'],
  [49, '@', '@'],
  [99, 'General', 'General'],
])(
  'format number %i has the code %s in the American locale, and %s in the German one',
  (id, americanCode, germanCode) => {
    expect([builtInFormatCode(id, american), builtInFormatCode(id, german)]).toEqual([americanCode, germanCode])
  },
)

test("format numbers of East Asian files have the codes of the user's language", () => {
  // 52 shares a row with 34 and 55, but in simplified Chinese it is first mapped to 27, so lcid
  // 2052 expects a year and month instead of a time.
  const codes = [1028, 2052, 1041, 1042].map(lcid => builtInFormatCode(52, findLocale(lcid)))
  expect(codes).toEqual(['上午/下午hh"時"mm"分"', 'yyyy"年"m"月"', 'yyyy"年"m"月"', 'yyyy-mm-dd'])
})

test('every numbered format is valid in every kind of locale, and has the same code after it was stored by number', () => {
  for (const lcid of [1033, 1031, 1041, 1028, 1042, 2052, 1054]) {
    const locale = findLocale(lcid)!
    for (let id = 0; id < 90; id++) {
      const code = builtInFormatCode(id, locale)
      expect(new NumberFormat(code).valid, `${id}: ${code}`).toBe(true)
      // The number found can differ from `id`, because several numbers share a code: 75 is "h:mm"
      // and is stored as 20. So codes are compared, not numbers.
      const stored = builtInFormatId(code, locale)
      if (stored !== undefined) expect(builtInFormatCode(stored, locale)).toBe(code)
    }
  }
  expect(builtInFormatId('dd/mm/yyyy', german)).toBe(14)
  expect(builtInFormatId('dd/mm/yyyy', american)).toBeUndefined()
})

test.each([
  // Currency pattern, and the codes with the locale's symbol, with another symbol and without a symbol.
  [0, '"x."N', '[$T]\\ N', 'N'],
  [9, '"x."\\ N', '[$T]\\ N', 'N'],
  [5, 'N"x."', 'N[$T]', 'N_x_.'],
  [8, 'N\\ "x."', 'N\\ [$T]', 'N\\ _x_.'],
])('builds the code of an amount for currency pattern %i', (currencyPattern, localCode, other, hidden) => {
  // Two characters in the symbol show that a hidden one leaves a separate blank for each: `_x_.`.
  const locale = { ...american, currencySymbol: 'x.', currencyPattern }
  const build = (options: Parameters<typeof buildCurrencyFormatCode>[2]) => buildCurrencyFormatCode(locale, 2, options)
  const codes = [build({}), build({ currencyText: 'T' }), build({ showsSymbol: false })]
  expect(codes.map(code => code.replace('#,##0.00', 'N'))).toEqual([localCode, other, hidden])
  expect(build({ hasRedNegatives: true })).toBe(`${build({})};[Red]${build({})}`)
})

test('codes that are built for a kind of format are recognised as that kind', () => {
  for (const locale of [american, german]) {
    for (const kind of Object.values(NumberFormatKind)) {
      // `None` has no case of its own and would get the code "General".
      if (kind === NumberFormatKind.None) continue
      const code = buildNumberFormatCode({ kind, locale })
      expect(new NumberFormat(code, { locale }).kind, code).toBe(kind)
    }
  }
  expect(buildNumberFormatCode({ kind: NumberFormatKind.Number, decimalPlaces: 3, isGrouped: true })).toBe('#,##0.000')
  const accounting = new NumberFormat(buildNumberFormatCode({ kind: NumberFormatKind.Accounting, locale: german }))
  // Skipped characters become one space each, and the repeated space is left out. For 0, the two
  // "?" and the space before "€" make three spaces after the dash.
  expect([5, -5, 0, 'text'].map(value => accounting.formatToText(value))).toEqual([
    ' 5.00 € ',
    '-5.00 € ',
    ' -   € ',
    ' text ',
  ])
})
