/*
 * Checks how drawing colours are painted, compared and stored. Most cases go through `painted`,
 * which resolves a colour in a context, applies its modifiers and turns the result into hex text
 * that is easy to compare. Theme cases share one default theme and differ in the colour mapping
 * that leads from a slot to a theme colour. The later cases cover the fallbacks of named colours,
 * equality, and the computed value that is written to a stream only on request.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { MemoryStream } from '../../base/memory-stream'
import { CColorMapping, defaultColorMap } from './color-mapping'
import { CColorModifierList, hslToRgb, rgbToHsl, type Hsl } from './color-modifiers'
import {
  areDrawingColorsEqual,
  CDrawingColor,
  CDrawingRgbColor,
  CPresetColor,
  createSchemeColorByName,
  CSchemeColorRef,
  CSystemColor,
  rgbColor,
  schemeColor,
  type ColorContext,
} from './colors'
import { createDefaultTheme } from './default-theme'
import { RGBA } from './rgba'

type Mods = readonly (readonly [name: string, val: number])[]

/**
 * The colour gets no `A`, so a result with eight digits shows that a modifier changed the opacity.
 */
const fromHex = (hex: string): CDrawingColor => {
  const value = new RGBA()
  value.setNumber(parseInt(hex, 16))
  return rgbColor(value.R, value.G, value.B)
}

/** Returns the painted colour as RRGGBB, or RRGGBBAA if it isn't opaque. */
function painted(color: CDrawingColor, context: ColorContext = {}, out = new RGBA()): string {
  // A colour that can't be resolved leaves `out` as it was passed in, so the result is then the
  // initial colour of the caller.
  color.calculate(context, out)
  // Alpha is appended only below 255. With `alpha` 50_000 it is 50% of 255, rounded to 128, which
  // gives the ending 80.
  const channels = out.A === 255 ? [out.R, out.G, out.B] : [out.R, out.G, out.B, out.A]
  return channels.map(channel => channel.toString(16).toUpperCase().padStart(2, '0')).join('')
}

// Percentages are in thousandths, so 50_000 is 50%. Hues are in 60,000ths of a degree, so
// 7_200_000 turns red by 120° to green. The word modifiers count in 255ths: 0x33 is 51, or 20%,
// and gives the same colour as `lumMod` 20% with `lumOff` 80%. White plus 50% lightness stays at
// 100% and is then halved to 808080; without the limit it would end at 75%. Red 1 times 40% is
// 0.4, and times 250% is 1 again; rounding in between would give 0. Unknown names and NaN change
// nothing.
test.each<[given: string, mods: Mods, result: string]>([
  ['00FF00', [['tint', 50_000]], 'BCFFBC'],
  ['00FF00', [['shade', 50_000]], '00BC00'],
  ['4F81BD', [['shade', 50_000]], '385D8A'],
  ['4F81BD', [['lumMod', 75_000]], '376092'],
  [
    '4F81BD',
    [
      ['lumMod', 20_000],
      ['lumOff', 80_000],
    ],
    'DCE6F2',
  ],
  ['4F81BD', [['wordTint', 0x33]], 'DCE6F2'],
  ['4F81BD', [['wordShade', 0xbf]], '376092'],
  ['FF0000', [['hueOff', 7_200_000]], '00FF00'],
  ['0000FF', [['hueOff', 7_200_000]], 'FF0000'],
  ['FF0000', [['hue', 14_400_000]], '0000FF'],
  ['FF0000', [['comp', 0]], '00FFFF'],
  ['FF0000', [['lum', 25_000]], '800000'],
  ['BF4040', [['sat', 100_000]], 'FF0000'],
  ['BF4040', [['satMod', 0]], '808080'],
  ['102030', [['inv', 0]], 'EFDFCF'],
  ['00FF00', [['gray', 0]], 'DCDCDC'],
  ['808080', [['gamma', 0]], 'BCBCBC'],
  ['BCBCBC', [['invGamma', 0]], '808080'],
  [
    '102030',
    [
      ['red', 50_000],
      ['greenMod', 200_000],
      ['blueOff', 100_000],
    ],
    '8040FF',
  ],
  ['102030', [['alpha', 50_000]], '10203080'],
  [
    '102030',
    [
      ['alpha', 50_000],
      ['alphaMod', 50_000],
      ['alphaOff', 10_000],
    ],
    '10203059',
  ],
  // Each modifier is applied to the result of the previous one, which is not rounded but limited to the range of a
  // channel.
  [
    'FFFFFF',
    [
      ['lumOff', 50_000],
      ['lumMod', 50_000],
    ],
    '808080',
  ],
  [
    '010101',
    [
      ['redMod', 40_000],
      ['redMod', 250_000],
    ],
    '010101',
  ],
  [
    '102030',
    [
      ['sparkle', 1],
      ['lumMod', NaN],
    ],
    '102030',
  ],
])('the colour %s with the modifiers %j is painted as %s', (source, mods, result) => {
  // An RGB colour resolves without a theme, so the empty default context is enough here.
  const color = fromHex(source)
  color.mods = CColorModifierList.of(...mods)
  expect(painted(color)).toBe(result)
})

// All three parts range up to 255, so green has the hue 85, a third of the circle. For 255, 0, 1
// the hue lies just below red and wraps round to 255 - 1/6 = 254.833 instead of becoming negative.
// Greys have no hue, which is given as 0.
test.each<[rgb: readonly [number, number, number], hsl: Hsl]>([
  [
    [255, 0, 0],
    [0, 255, 127.5],
  ],
  [
    [0, 255, 0],
    [85, 255, 127.5],
  ],
  [
    [255, 0, 1],
    [254.833, 255, 127.5],
  ],
  [
    [128, 128, 128],
    [0, 0, 128],
  ],
  [
    [255, 128, 128],
    [0, 255, 191.5],
  ],
])('converts %j to the hue, saturation and lightness %j', (rgb, hsl) => {
  const converted: Hsl = [0, 0, 0]
  rgbToHsl(...rgb, converted)
  // Only the comparison is rounded. The way back uses the exact parts, because a rounded hue could
  // change a channel.
  expect(converted.map(part => Math.round(part * 1000) / 1000)).toEqual(hsl)
  const back = new RGBA()
  hslToRgb(converted, back, true)
  expect([back.R, back.G, back.B]).toEqual(rgb)
})

/**
 * Several tests share this theme, so a test that changes a colour must create its own.
 */
const theme = createDefaultTheme()
const { accent1, accent2, bg1, dk1, lt1, lt2, phClr, tx1 } = ThemeColorSlot
/**
 * The result has the shape of a slide, layout or master. Its `clrMap` also serves as a mapping on
 * its own.
 */
const mapTo = (slot: ThemeColorSlot) => ({ clrMap: new CColorMapping({ bg1: slot }) })

// The first mapping that exists is used as a whole: the given one, then that of the slide, the
// layout and the master. If it doesn't lead to a colour, the slot itself is looked up in the
// theme. `accent1` is found that way, but `tx1` isn't, because themes have no text slots. The
// placeholder skips the mapping and keeps its own alpha, hence 01020304.
test.each<[what: string, slot: ThemeColorSlot, context: ColorContext, result: string]>([
  ['with the default mapping', bg1, { theme }, 'FFFFFF'],
  ['with the mapping of the master', bg1, { theme, master: mapTo(accent1) }, '4F81BD'],
  [
    'with the mapping of the layout, not of the master',
    bg1,
    { theme, layout: mapTo(accent2), master: mapTo(accent1) },
    'C0504D',
  ],
  [
    'with the mapping of the slide, not of the layout',
    bg1,
    { theme, slide: mapTo(dk1), layout: mapTo(accent2) },
    '000000',
  ],
  [
    'with a given mapping, not with that of the slide',
    bg1,
    { theme, mapping: mapTo(lt2).clrMap, slide: mapTo(dk1) },
    'EEECE1',
  ],
  ['as its own slot where nothing is mapped', accent1, { theme, mapping: new CColorMapping() }, '4F81BD'],
  [
    'as the placeholder that is given',
    phClr,
    { theme, placeholder: new RGBA(1, 2, 3, 4), mapping: defaultColorMap },
    '01020304',
  ],
  ['as black without a placeholder', phClr, { theme }, '000000'],
  ['as before without a theme', accent1, {}, '090909'],
  ['as before where the theme has no such colour', tx1, { theme, mapping: new CColorMapping() }, '090909'],
])('paints a scheme colour %s', (_what, slot, context, result) => {
  // Starting from 9, 9, 9 makes an unresolved colour visible as 090909. With the default black it
  // would look like a valid result.
  expect(painted(schemeColor(slot), context, new RGBA(9, 9, 9))).toBe(result)
})

// The theme supplies only the plain value of the slot. If `inv` were applied as well, the result
// would be EFDFCF.
test('ignores the modifiers of the theme colour itself', () => {
  const changedTheme = createDefaultTheme()
  const changed = fromHex('102030')
  changed.addMod('inv', 0)
  changedTheme.setSlotColor(accent1, changed)
  expect(painted(schemeColor(accent1), { theme: changedTheme })).toBe('102030')
})

test('check returns true if the colour has changed or its last value is out of date', () => {
  const color = new CSchemeColorRef({ id: bg1 })
  const current = new RGBA()
  const refresh = (mapping: CColorMapping): boolean => color.check(theme, mapping, current)
  // The order of the items matters: the first call stores white in `current`, `R` is read after
  // that, and the second call finds nothing new.
  expect([refresh(mapTo(lt1).clrMap), current.R, refresh(mapTo(lt1).clrMap)]).toEqual([true, 255, false])
  // A stale value counts as changed even if the colour is the same. The call that reports it also
  // clears the flag, so the next one returns false.
  current.isStale = true
  expect([refresh(mapTo(lt1).clrMap), refresh(mapTo(lt1).clrMap)]).toEqual([true, false])
  // Without a mapping `bg1` has no colour in the theme, and `check` then falls back to black,
  // whereas `resolve` would leave the value unchanged.
  expect([refresh(new CColorMapping()), current.number]).toEqual([true, 0])
})

// A stored value takes precedence over the name. Without one, `grayText` has its own grey, other
// names that end in "Text" are black and the rest are white. "constructor" is a property that
// plain objects inherit, so it must not be found as a preset; the output then keeps its initial
// black.
test.each([
  ['windowText with its stored value', new CSystemColor({ id: 'windowText', R: 1, G: 2, B: 3 }), '010203'],
  ['windowText', new CSystemColor({ id: 'windowText' }), '000000'],
  ['grayText', new CSystemColor({ id: 'grayText' }), '6D6D6D'],
  ['window', new CSystemColor({ id: 'window' }), 'FFFFFF'],
  ['dkSeaGreen', new CPresetColor({ id: 'dkSeaGreen' }), '8FBC8B'],
  ['constructor', new CPresetColor({ id: 'constructor' }), '000000'],
])('paints the colour "%s"', (_name, color, result) => {
  expect(painted(new CDrawingColor({ color }))).toBe(result)
})

// The slots are given as numbers, so that renumbering them makes the test fail. Those that end up
// as 16, the slot `tx2`, include links, the placeholder and the unknown name "toString", which
// objects inherit.
test.each([
  ['accent6', 5],
  ['bg1', 6],
  ['lt2', 13],
  ['tx1', 15],
  ['tx2', 16],
  ['hlink', 16],
  ['folHlink', 16],
  ['phClr', 16],
  ['toString', 16],
])('createSchemeColorByName returns for %s the slot %i', (name, slot) => {
  expect(createSchemeColorByName(name).isEqual(schemeColor(slot as ThemeColorSlot))).toBe(true)
})

/**
 * `rgbColor` can't set `A`. A missing `A` is compared as 255, so only 254 makes a difference.
 */
const rgbWithAlpha = (A: number): CDrawingColor =>
  new CDrawingColor({ color: new CDrawingRgbColor({ R: 1, G: 2, B: 3, A }) })
const withMods = (...mods: Mods): CDrawingColor => schemeColor(accent1, CColorModifierList.of(...mods))

// The calculated `RGBA` doesn't count in the comparison. The order of modifiers does, because each
// one works on the result of the one before.
test.each<[name: string, a: CDrawingColor | undefined, b: CDrawingColor | undefined, equal: boolean]>([
  ['two missing colours', undefined, undefined, true],
  ['a colour and a missing one', rgbColor(1, 2, 3), undefined, false],
  ['a colour and an empty one', rgbColor(1, 2, 3), new CDrawingColor(), false],
  ['a colour and the same one with full opacity', rgbColor(1, 2, 3), rgbWithAlpha(255), true],
  ['a colour and a slightly transparent one', rgbColor(1, 2, 3), rgbWithAlpha(254), false],
  [
    'a theme colour before and after its calculation',
    schemeColor(accent1),
    schemeColor(accent1).calculated({ theme }),
    true,
  ],
  ['a theme colour and its darker shade', schemeColor(accent1), withMods(), false],
  ['two equal shades', withMods(['shade', 50_000]), withMods(['shade', 50_000]), true],
  ['a shade and a transparent shade', withMods(['shade', 50_000]), withMods(['shade', 50_000], ['alpha', 0]), false],
  [
    'the same changes in another order',
    withMods(['lumMod', 1], ['shade', 2]),
    withMods(['shade', 2], ['lumMod', 1]),
    false,
  ],
])('areDrawingColorsEqual compares %s', (_name, a, b, equal) => {
  expect(areDrawingColorsEqual(a, b)).toBe(equal)
})

// The computed colour is an additional number at the end of the record, so the writer and the
// reader must agree on whether it is there.
test('writes the painted colour only to streams with computed colours', () => {
  const color = schemeColor(accent1).calculated({ theme })
  const travelled = (withComputedColors: boolean): number | undefined => {
    const stream = new MemoryStream()
    stream.withComputedColors = withComputedColors
    color.write(stream)
    const reader = new BinaryStreamReader(stream.getData())
    reader.withComputedColors = withComputedColors
    // A colour that is read without computed colours has no `RGBA`, so the result is undefined
    // rather than black.
    return new CDrawingColor().read(reader).RGBA?.number
  }
  expect([travelled(true), travelled(false)]).toEqual([0x4f81bd, undefined])
})
