/*
 * Checks that codeFromUser turns a format code typed in a country's own notation into the one that
 * files contain. A row holds the typed code, the name of a locale and the expected code. The test
 * looks up the locale by its number in `locales`, converts the typed code, and then formats one
 * value with both codes. It compares the two texts rather than the codes, so codes that are spelt
 * differently but print alike count as equal.
 */
import { expect, test } from 'vitest'
import { findLocale } from './locales'
import { NumberFormat } from './number-format'
import { codeFromUser } from './user-codes'

const locales = {
  American: 1033,
  Chinese: 2052,
  French: 1036,
  German: 1031,
  Hungarian: 1038,
  Polish: 1045,
  Spanish: 3082,
  Swiss: 2055,
  Turkish: 1055,
}

test.each([
  // Codes as users write them in German and French, and as files contain them.
  ['#.##0,00 €', 'German', '#,##0.00 €'],
  ['0,0', 'German', '0.0'],
  ['#.##0.', 'German', '#,##0,'],
  ['0.000.000', 'German', '0,000,000'],
  ['#.###.###', 'Spanish', '#,###,###'],
  ['#,##0.00', 'German', '#,##0.00'],
  ['#,##0', 'German', '#,##0'],
  ['0,000', 'German', '0.000'],
  ['mm:ss,000', 'German', 'mm:ss.000'],
  ...['0.00', '0.000', '0.###', '0.000%', '#,###', 'mm:ss.000', '0,000.00', '0,0.00', '0,000,000'].map(
    code => [code, 'German', code] as const,
  ),
  ['dd.mm.yyyy hh:mm', 'German', 'dd.mm.yyyy hh:mm'],
  ['0,0" a.b"', 'German', '0.0" a.b"'],
  ['# ##0,0', 'French', '#,##0.0'],
  ['0.00', 'French', '0.00'],
  ['# ?/?', 'French', '# ?/?'],
  ['00 000 000', 'French', '00 000 000'],
  ['#,##0.00', 'Swiss', '#,##0.00'],
  ['#,##0.00', 'American', '#,##0.00'],
  // Dates in the letters of the language.
  ['TT.MM.JJJJ hh:mm', 'German', 'dd.mm.yyyy hh:mm'],
  ['"Tag "TTTT', 'German', '"Tag "dddd'],
  ['jj/mm/aaaa', 'French', 'dd/mm/yyyy'],
  ['dd/mm/aa', 'Spanish', 'dd/mm/yy'],
  ['rrrr-mm-dd', 'Polish', 'yyyy-mm-dd'],
  ['gg.aa.yyyy', 'Turkish', 'dd.mm.yyyy'],
  ['dd.mm.yyyy', 'Turkish', 'dd.mm.yyyy'],
  ['hh:mm', 'Hungarian', 'hh:mm'],
  ['0 t', 'German', '0 "t"'],
  // The word for "General".
  ['Standard', 'German', 'General'],
  ['"Standard "standard" €"', 'German', '"Standard "General" €"'],
  ['Estándar', 'Spanish', 'General'],
  ['G/通用格式"元"', 'Chinese', 'General"元"'],
  ['yyyy"年"m"月"', 'Chinese', 'yyyy"年"m"月"'],
] as const)('reads the code %s with the %s locale as %s', (code, locale, stored) => {
  // The value has a whole part and a fraction, so date, time and decimal codes all have something
  // to show. Read as a decimal comma, "0,0" gives 43831.6; read as a group separator it would give
  // 43,832, and the row would fail.
  const shown = (each: string) => new NumberFormat(each).formatToText(43831.625)
  expect(shown(codeFromUser(code, findLocale(locales[locale])!))).toBe(shown(stored))
})
