/*
 * Checks the two ways of combining bullets, merging one into another and finding what two have in
 * common, and the setter that makes a picture bullet. The tables hold plain properties, from which
 * each test builds new bullet types, so no case changes the data of another.
 */
import { expect, test } from 'vitest'
import {
  AutoNumberScheme,
  BulletColorType,
  BulletFontType,
  BulletSizeType,
  BulletType,
} from '../../base/constants/drawing-codes'
import { CBullet, CBulletColor, CBulletFont, CBulletSize, CBulletType, compareBullets } from './bullets'
import { rgbColor } from './colors'
import { CPictureFillSpec } from './fills'

const { character, number, picture } = BulletType
const { arabicPeriod, romanLcPeriod } = AutoNumberScheme
const blip = (rasterImageId: string) => new CPictureFillSpec({ rasterImageId })
const dot = { type: character, char: '•' }
const dash = { type: character, char: '–' }
const first = { type: number, autoNum: arabicPeriod, startAt: 1 }
/**
 * Differs from `first` only in its start, so comparing the two must keep the numbering style and
 * drop `startAt`.
 */
const third = { type: number, autoNum: arabicPeriod, startAt: 3 }
const star = { type: picture, blip: blip('star.png') }
const moon = { type: picture, blip: blip('moon.png') }

test.each([
  // merged                     below   above                         together
  ['a picture into a character', dot, star, star],
  ['a number into a picture', star, first, first],
  ['a character into another', dot, dash, dash],
  ['an empty character into a character', dot, { type: character, char: '' }, dot],
  ['a picture into another', star, moon, moon],
  ['the style of a number into a number', third, { autoNum: romanLcPeriod }, { ...third, autoNum: romanLcPeriod }],
  ['nothing into a character', dot, {}, dot],
])('merges %s', (_, below, above, together) => {
  // The whole type is compared, so a leftover also fails: a number merged into a picture must not
  // keep the `blip`. A style without a `type` doesn't clear anything, which is why `startAt` stays
  // 3, and an empty `char` leaves the old character.
  const merged = new CBullet({ bulletType: new CBulletType(below) })
  merged.merge(new CBullet({ bulletType: new CBulletType(above) }))
  expect(merged.bulletType.isEqual(new CBulletType(together))).toBe(true)
})

test.each([
  ['two characters', dot, dash, { type: character }],
  ['equal characters', dot, dot, dot],
  ['two numbers', first, third, { type: number, autoNum: arabicPeriod }],
  ['two pictures', star, moon, { type: picture }],
  ['equal pictures', star, star, star],
  ['a character and a number', dot, first, undefined],
  ['two bullets without a type', {}, {}, undefined],
])('finds what %s have in common', (_, a, b, common) => {
  const [one, other] = [a, b].map(type => new CBullet({ bulletType: new CBulletType(type) }))
  const compared = compareBullets(one!, other!)
  // `common &&` passes undefined through for pairs without a common type. Two bullets whose types
  // are both unset belong to these, although they are equal.
  expect(compared?.bulletType.toObject()).toEqual(common && new CBulletType(common).toObject())
})

test('comparing two bullets keeps the colour, size and font that they have in common', () => {
  const red = new CBulletColor({ type: BulletColorType.explicit, color: rgbColor(255, 0, 0) })
  // Shares its `type` with `red`, yet the expected result has no colour at all: a colour is kept
  // or dropped as a whole.
  const blue = new CBulletColor({ type: BulletColorType.explicit, color: rgbColor(0, 0, 255) })
  const half = new CBulletSize({ type: BulletSizeType.percent, val: 50_000 })
  const symbols = new CBulletFont({ type: BulletFontType.explicit, typeface: 'Wingdings' })
  const bulletType = new CBulletType(dot)
  const a = new CBullet({ bulletType, bulletColor: red, bulletSize: half, bulletFont: symbols })
  // The copies make sure that size and font are compared by their contents and not by identity.
  const b = new CBullet({ bulletType, bulletColor: blue, bulletSize: half.copy(), bulletFont: symbols.copy() })
  const common = new CBullet({ bulletType, bulletSize: half, bulletFont: symbols })
  expect(compareBullets(a, b)?.isEqual(common)).toBe(true)
  expect(compareBullets(a, a.copy())?.isEqual(a)).toBe(true)
})

test('setting a picture turns any bullet into a picture bullet', () => {
  const bullet = new CBullet({ bulletType: new CBulletType(dot) })
  // The setter replaces the whole bullet type, so the character of `dot` must be gone for the
  // result to equal `star`.
  bullet.pictureId = 'star.png'
  expect([bullet.hasBullet, bullet.pictureId, bullet.bulletType.isEqual(new CBulletType(star))]).toEqual([
    true,
    'star.png',
    true,
  ])
})
