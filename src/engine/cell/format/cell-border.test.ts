/*
 * Checks how cell borders are combined, intersected and created from the lines a user has chosen.
 * The cases centre on the difference between a side that is unset, one that is present without a
 * line, and one with a line. Colours matter only where a test asks for them.
 */
import { expect, test } from 'vitest'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { BorderSide, borderFromSides, BorderStyle, CellBorder } from './cell-border'
import { RgbColor } from './cell-colors'

const thin = new BorderSide({ style: BorderStyle.thin })
const thick = new BorderSide({ style: BorderStyle.thick })
const redThin = new BorderSide({ style: BorderStyle.thin, color: new RgbColor({ rgb: 0xff0000 }) })
/**
 * Present, but without a line, so a lower border can still replace it.
 */
const none = new BorderSide({ style: BorderStyle.none })

test('combining two borders keeps the lines of both, and those of the upper border have priority', () => {
  const upper = new CellBorder({ top: thin, end: none, diagonalUp: true })
  const lower = new CellBorder({ top: thick, end: thick, vertical: thin, diagonal: thin, diagonalDown: true })
  const diagonals = { diagonal: thin, diagonalUp: true, diagonalDown: true }
  expect(upper.over(lower).isEqual(new CellBorder({ top: thin, end: thick, vertical: thin, ...diagonals }))).toBe(true)
  // `end` keeps its missing line because only the diagonal side is taken from below. The flags for
  // both diagonals are merged all the same.
  const withOwnSides = upper.over(lower, { diagonalOnly: true })
  expect(withOwnSides.isEqual(new CellBorder({ top: thin, end: none, ...diagonals }))).toBe(true)
})

test('the intersection of two borders has only the lines that are the same in both', () => {
  // A function, because `intersect` changes the border it is called on and the test needs a fresh
  // one twice.
  const border = (): CellBorder =>
    new CellBorder({ top: thin, bottom: thin, horizontal: thin, diagonal: thin, diagonalUp: true })
  const other = new CellBorder({ top: thick, bottom: redThin, horizontal: thick, diagonal: thick, diagonalUp: true })
  const common = border().intersect(other)
  expect([common.top?.hasLine(), common.bottom?.hasLine(), common.horizontal]).toEqual([false, true, undefined])
  // Both borders have `diagonalUp`, but the flag is cleared because the line styles of the
  // diagonals differ.
  expect([common.diagonal?.hasLine(), common.diagonalUp]).toEqual([false, false])
  expect(border().intersect(other, { compareColors: true }).bottom?.hasLine()).toBe(false)
})

test('converts the lines that the user has chosen to a border', () => {
  expect(borderFromSides([])).toBeUndefined()
  const border = borderFromSides([
    undefined,
    { style: BorderStyle.hair },
    { color: new zyl_CColor(255) },
    undefined,
    false,
  ])!
  expect([border.diagonal?.style, border.diagonalUp, border.diagonalDown]).toEqual([BorderStyle.hair, true, false])
  expect([border.start?.color?.getRgb(undefined), border.end?.style]).toEqual([0xff0000, BorderStyle.none])
  // `top` is past the end of the list and `vertical` is undefined in it. Both become empty sides.
  expect([border.top, border.vertical].map(side => side?.isEmpty())).toEqual([true, true])
  // False for the first diagonal must not hide the line of the second.
  expect(borderFromSides([false, { style: BorderStyle.hair }])?.diagonal?.style).toBe(BorderStyle.hair)
})
