import { expect, test } from 'vitest'
import { findLocale } from './locales'
import { NumberFormat } from './number-format'
import { codeFromUser } from './user-codes'

const american = findLocale(1033)!
const german = findLocale(1031)!

test.each([
  // Codes as users write them in German and French, and as files contain them.
  ['#.##0,00 €', german, '#,##0.00 €'],
  ['0,0', german, '0.0'],
  ['#.##0.', german, '#,##0,'],
  ['#,##0.00', german, '#,##0.00'],
  ['#,##0', german, '#,##0'],
  ['0.00', german, '0.00'],
  ['dd.mm.yyyy hh:mm', german, 'dd.mm.yyyy hh:mm'],
  ['0,0" a.b"', german, '0.0" a.b"'],
  ['# ##0,0', findLocale(1036)!, '#,##0.0'],
  ['0.00', findLocale(1036)!, '0.00'],
  ['# ?/?', findLocale(1036)!, '# ?/?'],
  ['#,##0.00', findLocale(2055)!, '#,##0.00'],
  ['#,##0.00', american, '#,##0.00'],
  // Dates in the letters of the language.
  ['TT.MM.JJJJ hh:mm', german, 'dd.mm.yyyy hh:mm'],
  ['"Tag "TTTT', german, '"Tag "dddd'],
  ['jj/mm/aaaa', findLocale(1036)!, 'dd/mm/yyyy'],
  ['dd/mm/aa', findLocale(3082)!, 'dd/mm/yy'],
  ['rrrr-mm-dd', findLocale(1045)!, 'yyyy-mm-dd'],
  ['gg.aa.yyyy', findLocale(1055)!, 'dd.mm.yyyy'],
  ['dd.mm.yyyy', findLocale(1055)!, 'dd.mm.yyyy'],
  ['hh:mm', findLocale(1038)!, 'hh:mm'],
  ['0 t', german, '0 "t"'],
])('reads the code %s that a user has written', (code, locale, stored) => {
  const shown = (each: string) => new NumberFormat(each).formatToText(43831.625)
  expect(shown(codeFromUser(code, locale))).toBe(shown(stored))
})
