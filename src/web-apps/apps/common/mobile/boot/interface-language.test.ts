/*
 * Checks how the address of a page is reduced to a language with its own texts. "zh_HK" becomes
 * "zh-hk" and then "zh-tw", while a value with dots, slashes or percent signs falls back to
 * English.
 */
import { expect, test } from 'vitest'
import { localeOfAddress } from './interface-language'

test.each([
  // Address, language, whether it is written from right to left
  ['?_dc=0&lang=zh_HK&type=mobile', 'zh-tw', false],
  ['?lang=zh-Hant-TW', 'zh-tw', false],
  ['?lang=zh-CN', 'zh', false],
  ['?lang=pt-BR', 'pt', false],
  ['?LANG=PT-PT', 'pt-pt', false],
  ['?lang=sr-Cyrl-RS', 'sr-cyrl', false],
  ['?lang=AR', 'ar', true],
  ['?type=mobile', 'en', false],
  ['?lang=', 'en', false],
  ['?lang=../../secret', 'en', false],
  ['?lang=%2e%2e%2fde', 'en', false],
])('the address %s selects the language %s', (address, currentLang, isCurrentLangRtl) => {
  expect(localeOfAddress(address)).toEqual({ defaultLang: 'en', currentLang, isCurrentLangRtl })
})
