/*
 * Checks the outlines of stretchable symbols by numbers instead of by drawing them. Accents,
 * arrows and brackets go through `outlineGlyph`, whose resulting size is compared with expected
 * values. The paths in `naryPaths` have no points of their own, so these get artificial ones and a
 * stub renderer that records what is traced.
 */
import { expect, test } from 'vitest'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { CGlyphHat, CGlyphWideCheck, CGlyphWideTilde } from './accent-outlines'
import {
  CGlyphArrowBoth,
  CGlyphArrowLeft,
  CGlyphDoubleArrowBoth,
  CGlyphDoubleArrowLeft,
  CGlyphThinArrowBoth,
  CGlyphThinArrowLeft,
} from './arrow-outlines'
import { CGlyphDoubleBar, CGlyphHookBar, CGlyphParenArc, CGlyphSquareBracket } from './horizontal-outlines'
import { naryPaths } from './nary-outlines'
import { outlineGlyph, type CStretchyGlyph } from './stretchy-glyph'

// `short` and `long` are the widths for requests of 40,000 and 400,000 design units. They may
// differ from the request: the hat can't get narrower than 77,938 here, and the double arrow to
// both sides is 10,000 narrower each time.
test.each<readonly [name: string, glyph: CStretchyGlyph, short: number, long: number]>([
  ['hat', CGlyphHat, 77_938, 4.7 * 77_938],
  ['check', CGlyphWideCheck, 40_000, 400_000],
  ['tilde', CGlyphWideTilde, 20_000, 200_000],
  ['square bracket', CGlyphSquareBracket, 79_424, 400_000 - 6400],
  ['bar with a hook', CGlyphHookBar, 77_522, 400_000 - 3416],
  ['double bar', CGlyphDoubleBar, 40_000, 400_000],
  ['arrow', CGlyphArrowLeft, 56_138, 400_000],
  ['arrow to both sides', CGlyphArrowBoth, 62_100, 400_000],
  ['double arrow', CGlyphDoubleArrowLeft, 58_950, 390_000],
  ['double arrow to both sides', CGlyphDoubleArrowBoth, 30_000, 390_000],
  ['thin arrow', CGlyphThinArrowLeft, 40_000, 400_000],
  ['thin arrow to both sides', CGlyphThinArrowBoth, 40_000, 400_000],
  ['arc', CGlyphParenArc, 45_352, 400_000],
])('the length of the %s stays within its limits', (_, glyph, short, long) => {
  const widthFor = (length: number): number => outlineGlyph(glyph, { length, unit: 1 }).width
  expect(widthFor(400_000)).toBeCloseTo(long, 5)
  expect(widthFor(40_000)).toBeCloseTo(short, 5)
})

test('rotated symbols grow in height, and their strokes keep their thickness', () => {
  const lying = outlineGlyph(CGlyphSquareBracket, { length: 200, unit: 0.001 })
  const upright = outlineGlyph(CGlyphSquareBracket, { length: 400, unit: 0.001 }, { isUpright: true })
  // The quarter turn swaps the axes, so the width here is the thickness of the bracket, which must
  // not depend on the length.
  expect(upright.width).toBeCloseTo(lying.height, 5)
  expect(upright.height).toBeCloseTo(393.6, 5)
})

test('the outlines of sums, integrals and similar operators use all points that they are given', () => {
  for (const [count, glyph] of naryPaths) {
    // Point i lies at (i, i), so the values that reach the renderer are the indexes of the points
    // in use. `traceStep` silently skips a step whose point is absent, so only this set reveals a
    // gap.
    const seen = new Set<number>()
    const collect = (...coordinates: readonly number[]): void => coordinates.forEach(value => seen.add(value))
    const renderer = { moveTo: collect, lineTo: collect, curveTo: collect } as unknown as RendererBase
    glyph.tracePath(
      renderer,
      Array.from({ length: count }, (_, i) => ({ x: i, y: i })),
    )
    expect(seen.size).toBe(count)
  }
})
