/*
 * Guards the numbering of the listed enumerations, whose codes end up in binary files, and the
 * lookups between codes and names.
 */
import { expect, test } from 'vitest'
import * as codes from './drawing-codes'

const { PresetPattern, TextAnchor } = codes

test.each([
  ['AutoNumberScheme', codes.AutoNumberScheme, 41],
  ['BlackWhiteMode', codes.BlackWhiteMode, 11],
  ['c_oDashType', codes.c_oDashType, 11],
  ['FontCollection', codes.FontCollection, 3],
  ['PresetPattern', codes.PresetPattern, 54],
  ['PresetShadow', codes.PresetShadow, 20],
  ['RectAlignment', codes.RectAlignment, 9],
  ['TextAnchor', codes.TextAnchor, 5],
  ['ThemeColorSlot', codes.ThemeColorSlot, 17],
  ['TileFlip', codes.TileFlip, 4],
  ['VerticalText', codes.VerticalText, 7],
])('the values of %s are numbered in alphabetical order', (_, type, count) => {
  const names = Object.keys(type)
  // A member added with consistent renumbering would pass the order check below, but not this one.
  expect(names).toHaveLength(count)
  // Sorting compares names as text, so `pct5` (32) belongs between `pct40` (31) and `pct50` (33).
  expect(names.toSorted().map(name => codes.codeOfName<number>(type, name))).toEqual([...names.keys()])
})

test('converts between codes and the names in files, and returns undefined for unknown ones', () => {
  expect([codes.nameOfCode(PresetPattern, 27), codes.nameOfCode(TextAnchor, 5)]).toEqual(['pct10', undefined])
  // Every object inherits `toString`, so a lookup without the own-property check would return a
  // function here.
  expect(codes.codeOfName(PresetPattern, 'toString')).toBeUndefined()
})
