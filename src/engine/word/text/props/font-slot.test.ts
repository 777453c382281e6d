/*
 * Checks which font slot a character gets. The first test turns each sample run into a rule and
 * compares the slots with a table, while the second takes every code point with the default rule
 * and compares its slot with its script.
 */
import { expect, test } from 'vitest'
import { FontSlot } from '../../../common/libfont/font-types'
import { getScript } from '../../../common/libfont/unicode/scripts'
import { fontSlotOf, fontSlotRule } from './font-slot'
import { CRunFonts, FontHint } from './run-fonts'
import { CRunLanguage } from './run-language'
import { CRunProps } from './run-props'

const { HAnsi, Latin, EastAsia, CS } = FontSlot
const eastAsian = new CRunFonts({ Hint: FontHint.EastAsia })
/**
 * The order must match the columns of the table below, since slots are compared by position.
 */
const runs = [
  new CRunProps(),
  new CRunProps({ RFonts: eastAsian, Lang: new CRunLanguage({ EastAsia: 1041 }) }),
  new CRunProps({ RFonts: eastAsian, Lang: new CRunLanguage({ EastAsia: 2052 }) }),
  new CRunProps({ CS: true }),
  new CRunProps({ CS: true, RFonts: eastAsian }),
]

// "é" (E9) is shared only with Chinese text, so the hint alone doesn't move it, while "ñ" (F1)
// falls between the ranges and stays HAnsi.
test.each([
  // character, plain, Japanese, Chinese, complex script, complex script with the hint
  ['a', Latin, Latin, Latin, CS, CS],
  ['é', HAnsi, HAnsi, EastAsia, CS, CS],
  ['ñ', HAnsi, HAnsi, HAnsi, CS, CS],
  ['“', HAnsi, EastAsia, EastAsia, CS, EastAsia],
  ['×', HAnsi, EastAsia, EastAsia, CS, EastAsia],
  ['Ж', HAnsi, EastAsia, EastAsia, CS, EastAsia],
  ['ა', HAnsi, HAnsi, HAnsi, CS, CS],
  ['漢', EastAsia, EastAsia, EastAsia, CS, EastAsia],
  ['한', EastAsia, EastAsia, EastAsia, CS, EastAsia],
  ['𠀀', EastAsia, EastAsia, EastAsia, CS, EastAsia],
  ['ש', CS, CS, CS, CS, CS],
])('the formatting of a run determines the font slot of "%s"', (character, ...slots) => {
  // A whole code point is needed: "𠀀" is 0x20000, just past the class array, and gets its slot
  // from the East Asian fallback.
  const codePoint = character.codePointAt(0) ?? 0
  expect(runs.map(run => fontSlotOf(codePoint, fontSlotRule(run)))).toEqual(slots)
})

test('every letter of a script uses the font slot of that script', () => {
  const complex = 'Arab Hebr Syrc Thaa Nkoo Deva Beng Guru Gujr Orya Taml Telu Knda Mlym Sinh Thai Laoo Tibt Mymr Khmr'
  const eastAsia = 'Hani Hira Kana Hang Yiii'
  const slots = new Map([
    ...complex.split(' ').map(script => [script, CS] as const),
    ...eastAsia.split(' ').map(script => [script, EastAsia] as const),
  ])
  // Collected in hexadecimal, so that a failure lists all wrong characters at once.
  const wrong: string[] = []
  for (let codePoint = 0; codePoint < 0x110000; codePoint++) {
    const slot = slots.get(getScript(codePoint))
    if (slot !== undefined && fontSlotOf(codePoint) !== slot) wrong.push(codePoint.toString(16))
  }
  expect(wrong).toEqual([])
})
