/*
 * Checks the conversions between numeric codes and their names in both directions, including what
 * unknown input gives. Cell patterns are also converted to the presets of drawings and back, where
 * some patterns don't survive the round trip.
 */
import { expect, test } from 'vitest'
import { PresetPattern } from '../../common/base/constants/drawing-codes'
import { BorderStyle } from './cell-border'
import { FillPattern } from './cell-fill'
import * as names from './format-names'

// The last two columns are the results for an unknown code and an unknown name. They differ
// between the tables: value types give an empty string and -1, icon sets undefined for both.
test.each([
  ['fill pattern', FillPattern, names.fillPatternToName, names.fillPatternFromName, undefined, -1],
  ['value type', names.c_oZylCfvoType, names.cfValueTypeToName, names.cfValueTypeFromName, '', -1],
  ['icon set', names.CondFormatIconSet, names.iconSetToName, names.iconSetFromName, undefined, undefined],
  ['rule type', names.CondFormatType, names.cfRuleTypeToName, names.cfRuleTypeFromName, undefined, undefined],
])('converts every %s to its name and back', (_what, codes, toName, fromName, noName, noCode) => {
  for (const [name, code] of Object.entries(codes)) expect([toName(code), fromName(name)]).toEqual([name, code])
  expect(toName(99)).toBe(noName)
  // "Solid" shows that case matters, and "toString" that names inherited from `Object.prototype`
  // are not taken for entries.
  expect(['Solid', 'toString', ''].map(fromName)).toEqual([noCode, noCode, noCode])
})

test('a border without a line has no name, and a shortened operator name can be read', () => {
  expect([names.borderStyleToName(BorderStyle.none), names.borderStyleToName(BorderStyle.hair)]).toEqual([
    undefined,
    'hair',
  ])
  // "none" can be read although it is never written, and an unknown border name gives -1.
  expect(['none', 'Thin'].map(names.borderStyleFromName)).toEqual([BorderStyle.none, -1])

  const { greaterThanOrEqual } = names.ValidationOperator
  expect(names.validationOperatorToName(greaterThanOrEqual)).toBe('greaterThanOrEqual')
  // The short form is accepted only when reading; writing gives the full name.
  expect(['greaterThanOrEqual', 'greaterThanOrEq', 'more'].map(names.validationOperatorFromName)).toEqual([
    greaterThanOrEqual,
    greaterThanOrEqual,
    undefined,
  ])
})

test('converts patterns of cells to those of drawings and back', () => {
  for (const pattern of Object.values(FillPattern)) {
    const preset = names.fillPatternToPresetName(pattern)
    // `solid` and `none` have no preset of their own. The one they are given reads back as
    // `mediumGray`.
    const hasOwnPreset = pattern !== FillPattern.solid && pattern !== FillPattern.none
    expect(names.fillPatternFromPreset(PresetPattern[preset])).toBe(hasOwnPreset ? pattern : FillPattern.mediumGray)
  }
  // Even -1 gives a pattern, `solid`, and not undefined.
  expect([-1, PresetPattern.cross].map(names.fillPatternFromPreset)).toEqual([
    FillPattern.solid,
    FillPattern.darkTrellis,
  ])
})
