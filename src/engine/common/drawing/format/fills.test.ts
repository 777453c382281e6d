/*
 * Checks fills through small builders that make colours, solid fills, patterns, gradients and
 * pictures for the test tables. The tables cover the single display colour, alpha, colour
 * modifiers and the common part of two fills, and compare whole records with `isEqual`. The
 * remaining tests follow a fill through calculation with and without a theme, or through its
 * history bytes and back, including exact byte layouts and a damaged record.
 */
import { expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { PathShade, PresetPattern, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { registerImage } from '../../images/image-addresses'
import { CColorModifierList } from './color-modifiers'
import { CDrawingColor, rgbColor, schemeColor } from './colors'
import { createDefaultTheme } from './default-theme'
import {
  CEffectAlphaModFix,
  CEffectBlur,
  CEffectDuotone,
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  CLinearShade,
  CNoFillSpec,
  CPathShade,
  CPatternFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CSolidFillSpec,
  solidFill,
  type FillKind,
} from './fills'

/**
 * Keeps only the base colour of `color`: modifiers it already has are dropped, not extended. The
 * result is a new object, so the shared `red` and `blue` stay unmodified.
 */
const withMods = (color: CDrawingColor, ...mods: readonly (readonly [string, number])[]): CDrawingColor =>
  new CDrawingColor({ color: color.color, mods: CColorModifierList.of(...mods) })
const red = rgbColor(255, 0, 0)
const blue = rgbColor(0, 0, 255)

const solid = (color: CDrawingColor): CSolidFillSpec => new CSolidFillSpec({ color })
const pattern = (fgClr: CDrawingColor, bgClr: CDrawingColor): CPatternFillSpec =>
  new CPatternFillSpec({ ftype: PresetPattern.pct10, fgClr, bgClr })
/**
 * Stops lie at 0, 1000, 2000 and so on, so two gradients with equally many colours have matching
 * positions and can be compared stop by stop. `fields` is spread last and adds direction, path or
 * rotation.
 */
const gradient = (colors: readonly CDrawingColor[], fields: Partial<CGradientFillSpec> = {}): CGradientFillSpec =>
  new CGradientFillSpec({ gsLst: colors.map((color, i) => new CGradientStop({ color, pos: i * 1000 })), ...fields })
const at = (angle: number, scale: boolean) => ({ lin: new CLinearShade({ angle, scale }) })

// The mean of red and blue is 255 / 2 = 127.5 per channel, truncated to 127. A pattern is
// represented by its foreground colour alone. Only an explicit "no fill" gives alpha 0; a missing
// fill or colour falls back to opaque black.
test.each<[name: string, fill: FillKind | undefined, color: readonly number[]]>([
  ['a solid fill', solid(blue), [0, 0, 255, 255]],
  ['a solid fill without a colour', new CSolidFillSpec(), [0, 0, 0, 255]],
  ['a gradient', gradient([red, blue]), [127, 0, 127, 255]],
  ['a gradient without stops', gradient([]), [0, 0, 0, 255]],
  ['a pattern', pattern(red, blue), [255, 0, 0, 255]],
  ['no fill', new CNoFillSpec(), [0, 0, 0, 0]],
  ['the fill of a group', new CGroupFillSpec(), [0, 0, 0, 255]],
  ['a missing fill', undefined, [0, 0, 0, 255]],
])('the user interface shows %s as one colour', (_name, fill, color) => {
  const { R, G, B, A } = new CFillSpec({ fill }).calculate({}).getRGBAColor()
  expect([R, G, B, A]).toEqual(color)
})

// Painted values are stored in the calculated copy, so the shared original still gives 0.
// Calculating that copy again without a theme can't resolve accent2 and must keep 0xc0504d.
// `isEqual` has to ignore painted values, otherwise a calculated fill would differ from its
// source.
test('calculate leaves a shared fill unchanged and keeps the last colours without a theme', () => {
  const fill = solidFill(schemeColor(ThemeColorSlot.accent2)).share()
  const calculated = fill.calculate({ theme: createDefaultTheme() })
  expect([calculated.getRGBAColor().number, fill.getRGBAColor().number]).toEqual([0xc0504d, 0])
  expect(calculated.calculate({}).getRGBAColor().number).toBe(0xc0504d)
  expect(calculated.isEqual(fill)).toBe(true)
})

const half = ['alpha', 50_000] as const
/**
 * The last effect with an amount wins: 20,000 replaces 1 and gives 255 * 20,000 / 100,000 = 51.
 * The blur at the end shows that effects of other kinds are passed over.
 */
const pictureWithAlpha = new CPictureFillSpec({
  effects: [new CEffectAlphaModFix({ amt: 1 }), new CEffectAlphaModFix({ amt: 20_000 }), new CEffectBlur()],
})
const twoAlphas = pattern(withMods(red, half), withMods(blue, ['alpha', 60_000]))
const oneAlpha = pattern(withMods(red, half), withMods(blue, half))

// An alpha of 50,000 becomes 255 * 50,000 / 100,000 = 127.5, so the fraction must be kept. The
// solid colour loses both of its alpha modifiers but keeps `lumMod`, whereas patterns and pictures
// keep their alpha. With 50,000 and 60,000 there is no single value, and `transparent` stays
// undefined.
test.each<[what: string, before: FillKind, transparent: number | undefined, after: FillKind]>([
  [
    'a solid colour, which loses its alpha modifiers',
    solid(withMods(red, half, ['lumMod', 65_000], half)),
    127.5,
    solid(withMods(red, ['lumMod', 65_000])),
  ],
  ['a pattern whose colours have the same alpha', oneAlpha, 127.5, oneAlpha],
  ['a pattern with different alphas, which stays as it is', twoAlphas, undefined, twoAlphas],
  ['a picture, in which the last alpha effect counts', pictureWithAlpha, 51, pictureWithAlpha],
])('takes the transparency from the alpha of %s', (_what, before, transparent, after) => {
  const fill = new CFillSpec({ fill: before })
  fill.moveAlphaToTransparency()
  expect(fill.isEqual(new CFillSpec({ transparent, fill: after }))).toBe(true)
})

const duotone = new CPictureFillSpec({ effects: [new CEffectDuotone({ colors: [red, blue] })] })

test.each<[what: string, before: FillKind, after: FillKind]>([
  ['a gradient', gradient([red, blue]), gradient([withMods(red, half), withMods(blue, half)])],
  ['a pattern', pattern(red, blue), pattern(withMods(red, half), withMods(blue, half))],
  ['a picture, but not those in its effects', duotone, duotone],
])('addColorMod modifies every colour of %s', (_what, before, after) => {
  const fill = new CFillSpec({ fill: before })
  fill.addColorMod(...half)
  expect(fill.isEqual(new CFillSpec({ fill: after }))).toBe(true)
})

const picture = (rasterImageId: string, rotWithShape: boolean): CPictureFillSpec =>
  new CPictureFillSpec({ rasterImageId, rotWithShape })
const byPath = { path: new CPathShade({ path: PathShade.rect }) }

// Angles 0 and 2,700,000 differ, so the result gets the default of 5,400,000, while a differing
// `scale` becomes true. A path survives only if both gradients have one, and then without its
// kind. Unequal numbers of stops just leave out the list, but equally many stops at 1000 and 7
// make the whole result undefined. Equal pictures give a copy of the first, including its
// `rotWithShape`.
test.each<[what: string, a: FillKind, b: FillKind, common: FillKind | undefined]>([
  ['different kinds', solid(red), new CNoFillSpec(), undefined],
  ['equal colours', solid(red), solid(red), solid(red)],
  ['different colours', solid(red), solid(blue), new CSolidFillSpec()],
  ['patterns', pattern(red, blue), pattern(red, red), new CPatternFillSpec({ ftype: PresetPattern.pct10, fgClr: red })],
  ['the same picture', picture('a.png', true), picture('a.png', false), picture('a.png', true)],
  ['different pictures', picture('a.png', true), picture('b.png', true), undefined],
  [
    'gradients in different directions',
    gradient([red, blue], { ...at(0, false), rotWithShape: true }),
    gradient([red, red], { ...at(2_700_000, false), rotWithShape: true }),
    gradient([red, new CDrawingColor()], { ...at(5_400_000, false), rotWithShape: true }),
  ],
  [
    'gradients that scale differently, with and without a path',
    gradient([red], { ...at(60_000, false), ...byPath }),
    gradient([red], at(60_000, true)),
    gradient([red], at(60_000, true)),
  ],
  [
    'gradients along different paths',
    gradient([red], byPath),
    gradient([red, red], { path: new CPathShade() }),
    new CGradientFillSpec({ path: new CPathShade() }),
  ],
  [
    'gradients whose stops have different positions',
    gradient([red, blue]),
    new CGradientFillSpec({ gsLst: [0, 7].map(pos => new CGradientStop({ color: red, pos })) }),
    undefined,
  ],
])('finds what two fills have in common: %s', (_what, a, b, common) => {
  // Both sides have the same transparency, so it must survive even where the fills have nothing in
  // common.
  const result = new CFillSpec({ transparent: 127.5, fill: a }).intersect(
    new CFillSpec({ transparent: 127.5, fill: b }),
  )
  expect(result.isEqual(new CFillSpec({ transparent: 127.5, fill: common }))).toBe(true)
})

// Only the first address is registered, so it is replaced by its name on reading. The second one
// is unknown and must come back unchanged.
test('reads a picture address in a change as the name of the picture', () => {
  registerImage('image1.png', 'https://x.example/1')
  const read = (id: string): string | undefined =>
    new CPictureFillSpec().read(new BinaryStreamReader(historyBytes(picture(id, true)))).rasterImageId
  expect(['https://x.example/1', 'https://x.example/2'].map(read)).toEqual(['image1.png', 'https://x.example/2'])
})

test('writes a picture fill with a flag for each field, and two for its source rectangle', () => {
  // A side of 0 is a set value: it takes a flag of 1 and the eight bytes of a double, whereas each
  // undefined side takes a single 0.
  const rect = new CRelativeRect({ l: 0 })
  const field = [1, ...new Array(8).fill(0)]
  const expected = [0, 1, 1, ...field, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0]
  expect([...historyBytes(new CPictureFillSpec({ srcRect: rect }))]).toEqual(expected)
})

test('a fill of an unknown kind is left out, and the rest of its record is skipped', () => {
  const bytes = historyBytes(new CFillSpec({ transparent: 1, fill: solid(red) }))
  // `transparent` fills bytes 0 to 8 with its flag and double, byte 9 is the flag of `fill`, and
  // byte 10 holds the kind.
  bytes[10] = 99
  const reader = new BinaryStreamReader(bytes)
  expect(new CFillSpec().read(reader).isEqual(new CFillSpec({ transparent: 1 }))).toBe(true)
  // The reader must end up at the end of the record, so that whatever follows could still be read,
  // and it has to report the damage.
  expect([reader.bytesLeft, reader.damaged]).toEqual([0, true])
})
