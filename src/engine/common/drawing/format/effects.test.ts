/*
 * Checks that effects can be created by kind, how a list of them is laid out in bytes, and which
 * fields a shadow position sets.
 */
import { expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { EffectKind } from '../../base/constants/drawing-codes'
import { CEffectList, CEffectOuterShadow, createEffect } from './effects'
import { CEffectSoftEdge } from './fills'

test('creates every kind of effect', () => {
  const kinds = Object.values(EffectKind)
  // A kind that isn't registered would give undefined here.
  expect(kinds.map(kind => createEffect(kind)?.type)).toEqual(kinds)
  expect(kinds).toHaveLength(30)
})

test('an effect list writes a mask of its members before them', () => {
  expect([...historyBytes(new CEffectList())]).toEqual([0, 0, 0, 0])
  const list = new CEffectList({ softEdge: new CEffectSoftEdge(), outerShdw: new CEffectOuterShadow() })
  // `outerShdw` is field 4 and `softEdge` field 7, counted from 0, so the mask is 16 + 128 = 144.
  // The fields' order decides, not the order given above.
  const codes = [144, EffectKind.outerShdw, EffectKind.softEdge]
  const bytes = historyBytes(list)
  expect([bytes[0], bytes[4], bytes.at(-5)]).toEqual(codes)
})

const common = { blurRad: 50_800, dist: 38_100, rotWithShape: false }
test.each<[keyword: string, fields: object]>([
  ['l', { ...common, algn: 'l' }],
  ['b', { ...common, dir: 16_200_000 }],
  ['tr', { ...common, algn: 'tr', dir: 8_100_000 }],
  ['ctr', { blurRad: 50_800, rotWithShape: false, algn: 'ctr', sx: 102_000, sy: 102_000 }],
  ['constructor', common],
])('sets a shadow with the position %s', (keyword, fields) => {
  // The old skew must disappear. The keyword "constructor" must count as unknown, although plain
  // objects inherit a member of that name.
  const shadow = new CEffectOuterShadow({ kx: 1, algn: 0 })
  shadow.setOuterShadowPosition(keyword)
  const { color, ...others } = shadow.toObject()
  expect(others).toEqual(fields)
  expect(shadow.color.getModValue('alpha')).toBe(40_000)
  expect(color).toBeDefined()
})
