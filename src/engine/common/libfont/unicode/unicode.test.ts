/*
 * Checks the category, script and writing direction lookups with sample characters and codes, and
 * the language detection with short texts. The directions are also checked by the number of
 * scripts that have them.
 */
import { expect, test } from 'vitest'
import { GeneralCategory, getGeneralCategory, isCombiningMark } from './general-category'
import { detectTextLanguage } from './language-detector'
import { getScript, getScriptDirectionClass } from './scripts'
import { scriptCodes } from './tables'

test.each<[keyof typeof GeneralCategory, number[]]>([
  ['Cc', [0x00, 0x1f, 0x80, 0x9f]],
  ['Zs', [0x20, 0xa0]],
  ['Nd', [0x30, 0x39]],
  ['Lu', [0x41, 0x5a]],
  ['Ll', [0x61, 0x7a]],
  ['Lo', [0xaa, 0x4e00, 0x2a6df]],
  ['Cf', [0xad, 0xe0001]],
  ['Sm', [0xd7]],
  ['Mn', [0x300]],
  ['Mc', [0x903]],
  ['Me', [0x20dd]],
  ['Lt', [0x1c5]],
  ['Lm', [0x2b0]],
  ['Nl', [0x16ee]],
  ['Zl', [0x2028]],
  ['Zp', [0x2029]],
  ['Cs', [0xd800, 0xdfff]],
  ['Co', [0xe000, 0x10fffd]],
  ['Cn', [0x378, 0x10ffff]],
])('characters of the general category %s are recognized', (category, codePoints) => {
  expect(codePoints.map(getGeneralCategory)).toEqual(codePoints.map(() => GeneralCategory[category]))
})

// A combining mark can have the inherited script, like U+0301, or a script of its own, like
// U+093F, so the two results are checked independently.
test.each([
  ['a', 'Latn', false],
  ['1', 'Zyyy', false],
  ['\u0301', 'Zinh', true],
  ['字', 'Hani', false],
  ['ཀ', 'Tibt', false],
  ['\u093f', 'Deva', true],
  ['\uf0b7', 'Zzzz', false],
])('%j belongs to the script %s (combining mark: %s)', (character, script, combining) => {
  expect(getScript(character.codePointAt(0)!)).toBe(script)
  expect(isCombiningMark(character.codePointAt(0)!)).toBe(combining)
})

test('scripts run from left to right, from right to left, or in an undetermined direction', () => {
  // Counts in the script table, not in the direction sets, so a code that is misspelt in a set
  // lowers the number.
  const count = (kind: string) => scriptCodes.filter(script => getScriptDirectionClass(script) === kind).length
  expect(['Arab', 'Hebr', 'Latn', 'Hani', 'Runr'].map(getScriptDirectionClass)).toEqual([
    'rightToLeft',
    'rightToLeft',
    'leftToRight',
    'leftToRight',
    'undetermined',
  ])
  // Unicode 15 has 34 scripts from right to left. Unicode 16 and 17 added one each.
  expect([count('rightToLeft'), count('undetermined')]).toEqual([36, 3])
})

// Each owned character adds 1 and each Latin one subtracts 1: 'слово Excel' scores 5 - 5 = 0 and
// falls back to 1033, while 'таблица Excel' scores 7 - 5 = 2. Its letters fit 1058 too, but 1049
// comes later in the list. 'Привет 漢字' has no candidate that owns both scripts.
test.each([
  ['', 1033],
  ['12 % (3)', 1033],
  ['Hello', 1033],
  ['Привет, «мир»', 1049],
  ['Київ', 1058],
  ['Excel и Word', 1033],
  ['слово Excel', 1033],
  ['таблица Excel', 1049],
  ['漢字', 2052],
  ['漢字かな', 1041],
  ['漢字 한글', 1042],
  ['سلام', 1025],
  ['پارسی', 1065],
  ['Γειά', 1032],
  ['Привет 漢字', 1033],
])('the detected language of %j is %i', (text, language) => {
  expect(detectTextLanguage(text)).toBe(language)
})
