import { expect, test } from 'vitest'
import * as codes from './drawing-codes'

const { AutoNumberScheme, BlackWhiteMode, c_oDashType, PresetPattern, TextAnchor, ThemeColorSlot } = codes

test.each([
  [AutoNumberScheme, 41],
  [BlackWhiteMode, 11],
  [c_oDashType, 11],
  [codes.FontCollection, 3],
  [PresetPattern, 54],
  [codes.PresetShadow, 20],
  [codes.RectAlignment, 9],
  [TextAnchor, 5],
  [ThemeColorSlot, 17],
  [codes.TileFlip, 4],
  [codes.VerticalText, 7],
])('standard type %# is numbered in alphabetical order', (type, count) => {
  const names = Object.keys(type)
  expect(names).toHaveLength(count)
  expect(names.toSorted().map(name => codes.codeOfName<number>(type, name))).toEqual([...names.keys()])
})

test('converts between codes and the names in files, and returns undefined for unknown ones', () => {
  expect([codes.nameOfCode(PresetPattern, 27), codes.nameOfCode(TextAnchor, 5)]).toEqual(['pct10', undefined])
  expect(codes.codeOfName(PresetPattern, 'toString')).toBeUndefined()
})
