/*
 * Checks how two cell fonts are merged, compared and tied to a theme. The table drives `over` with
 * an upper font, a lower font and a priority, and compares the outcome as plain objects. The later
 * tests use `intersect`, `keepDifferences` and `checkSchemeFont`, which change the font they are
 * called on, so each call gets a newly built font.
 */
import { expect, test } from 'vitest'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { RgbColor } from './cell-colors'
import { CellFont, CellUnderline, FontScheme, type FontPriority } from './cell-font'

type Given = ConstructorParameters<typeof CellFont>[0]
const red = new RgbColor({ rgb: 0xff0000 })
const blue = new RgbColor({ rgb: 0x0000ff })

// With `lowerStyle`, italic ends up false because the lower font sets it, strike stays true
// because the lower font leaves it unset, and bold stays false because the option doesn't reach
// it.
test.each<[what: string, upper: Given, lower: Given, priority: FontPriority, merged: Given]>([
  ['false counts as set', { bold: false }, { bold: true, italic: true }, {}, { bold: false, italic: true }],
  ['an empty name or size counts as unset', { name: '', size: 0 }, { name: 'A', size: 9 }, {}, { name: 'A', size: 9 }],
  ['a new name removes the scheme', { name: 'B' }, { name: 'A', scheme: FontScheme.minor }, {}, { name: 'B' }],
  ['"skip" and "repeat" are combined', { skip: true }, { repeat: true }, {}, { skip: true, repeat: true }],
  [
    'the lower style has priority',
    { bold: false, italic: true, strike: true, color: red },
    { bold: true, italic: false, underline: CellUnderline.single, color: blue },
    { lowerStyle: true },
    { bold: false, italic: false, strike: true, underline: CellUnderline.single, color: red },
  ],
  ['the lower style has priority, but not its colour', {}, { color: blue }, { lowerStyle: true }, {}],
  [
    'the lower colour has priority',
    { color: red },
    { color: blue },
    { lowerStyle: true, lowerColor: true },
    { color: blue },
  ],
  ['an unset lower colour has no effect', { color: red }, {}, { lowerStyle: true, lowerColor: true }, { color: red }],
])('combining two fonts: %s', (_what, upper, lower, priority, merged) => {
  expect(new CellFont(upper).over(new CellFont(lower), priority).toObject()).toEqual(new CellFont(merged).toObject())
})

test('finds what fonts have in common, and what one of them changes', () => {
  const properties = { name: 'A', size: 9, bold: true, color: red }
  // This colour equals `red` in value but is another object, so it only counts as equal because
  // fields are compared with `kind.isSame` and not just by identity.
  const other = new CellFont({ name: 'A', size: 10, color: new RgbColor({ rgb: 0xff0000 }) })
  const blank = new CellFont({ name: 'B', size: 11, color: blue })
  // Size 9 against 10 differs and takes 11 from `blank`. Bold is set in one font only, so it
  // differs too, and is cleared because `blank` has none.
  expect(
    new CellFont(properties).intersect(other, blank).isEqual(new CellFont({ name: 'A', size: 11, color: red })),
  ).toBe(true)
  expect(new CellFont(properties).intersect(other).isEqual(new CellFont({ name: 'A', color: red }))).toBe(true)
  // Here the equal name and colour are cleared, while size and bold stay because they differ.
  expect(new CellFont(properties).keepDifferences(other).isEqual(new CellFont({ size: 9, bold: true }))).toBe(true)
})

test('fonts with a scheme get their name from the theme', () => {
  const nameOf = (scheme: FontScheme | undefined): string | undefined => {
    const font = new CellFont({ name: 'Arial', scheme })
    font.checkSchemeFont(createDefaultTheme())
    return font.name
  }
  expect([FontScheme.major, FontScheme.minor, FontScheme.none, undefined].map(nameOf)).toEqual([
    'Cambria',
    'Calibri',
    'Arial',
    'Arial',
  ])
})
