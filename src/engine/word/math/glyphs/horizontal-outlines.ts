import type { OutlinePoint } from './operator-glyph'
import { CStretchyGlyph, parsePoints } from './stretchy-glyph'

// Outlines of brackets, braces and bars above a text, all of them open at the bottom.

/** Returns the points after moving those with the indexes in `moved` to the right. */
export function movePoints(
  points: readonly OutlinePoint[],
  moved: readonly number[],
  by: number,
): readonly OutlinePoint[] {
  return points.map(({ x, y }, i) => ({ x: moved.includes(i) ? x + by : x, y }))
}

const halfArc = parsePoints(
  '39887,18995 25314,18995 15863,14309 6412,9623 3206,0 0,1000 3206,13217 13802,19722 24398,26227 39470,26227',
)

const thinScale = 0.5
const widestScale = 6.53

/**
 * Arc above a text. In `halfArc`, the first five points are the inner edge of its left half, and the others are the
 * outer edge.
 */
export const CGlyphParenArc = new CStretchyGlyph(({ length, isThin = false }) => {
  const wantedScale = length / 39_470 / 2
  const least = isThin ? thinScale : 1
  const scale = Math.min(Math.max(wantedScale, least), widestScale)
  const thickness = wantedScale > widestScale ? 2.05 : wantedScale < least ? least : 1 + 0.19 * (wantedScale - 1)
  const half = [...halfArc]
  for (let outer = 5; outer < 10; outer++) {
    const inner = 9 - outer
    const [edge, other] = [halfArc[outer]!, halfArc[inner]!]
    const y = isThin ? edge.y : edge.y * thickness
    const x = edge.x * scale
    half[outer] = { x, y }
    half[inner] = { x: x + halfArc[4]!.x, y: isThin ? other.y : y - (edge.y - other.y) }
  }
  const top = 1.1 * half[9]!.y
  const left = half.map(({ x, y }) => ({ x, y: top - y }))
  const right = left.map(({ x, y }) => ({ x: length - x, y }))
  return [...right, ...left.toReversed(), right[0]!]
}, 'M0 C0,1,2 C2,3,4 L5 C5,6,7 C7,8,9 L10 C10,11,12 C12,13,14 L15 C15,16,17 C17,18,19 L20')

const squareBracket = parsePoints(
  '3200,6912 3200,18592 0,18592 0,0 79424,0 79424,18592 76224,18592 76224,6912 3200,6912',
)

export const CGlyphSquareBracket = new CStretchyGlyph(({ length }) =>
  movePoints(squareBracket, [4, 5, 6, 7], Math.max(length - 79_424 - 2 * 3200, 0)),
)

const hookBar = parsePoints('0,0 0,7000 74106,7000 74106,18578 77522,18578 77522,0 0,0')

/** A bar with a leg at its right end. */
export const CGlyphHookBar = new CStretchyGlyph(({ length }) =>
  movePoints(hookBar, [2, 3, 4, 5], Math.max(length - 77_522 - (77_522 - 74_106), 0)),
)

const doubleBarBracket = parsePoints(
  '3225,17055 3225,26219 0,26219 0,0 77529,0 77529,26219 74304,26219 74304,17055 3225,17055 ' +
    '74304,12700 3225,12700 3225,4600 74304,4600 74304,12700',
)

/** Bracket with a double bar. The hole in the bar is traced in the opposite direction to the outline. */
export const CGlyphDoubleBarBracket = new CStretchyGlyph(
  ({ length }) => movePoints(doubleBarBracket, [4, 5, 6, 7, 9, 12, 13], length - 77_529),
  'M0 L1 L2 L3 L4 L5 L6 L7 Z M13 L12 L11 L10 Z',
)

const doubleBar = parsePoints('0,0 0,5900 77504,5900 77504,0 0,0 0,18112 0,24012 77504,24012 77504,18112 0,18112')

export const CGlyphDoubleBar = new CStretchyGlyph(({ length }) => movePoints(doubleBar, [2, 3, 7, 8], length - 77_504))
