/*
 * Builds accent outlines in design units from fixed point lists and a requested length. The hat
 * widens between two limits, the check stretches only its arms, the tilde scales sideways as a
 * whole, and the arch ignores the length. Points are addressed by index, both in the calculations
 * and in the path strings, so their order must not change.
 */
import { CStretchyGlyph, parsePoints } from './stretchy-glyph'

// Outlines of accents above letters.

const hat = parsePoints('38990,7665 1583,21036 0,16621 37449,0 40531,0 77938,16621 76439,21036 38990,7665')
const thickHatScale = 3.768
const widestHatScale = 4.7

export const CGlyphHat = new CStretchyGlyph(({ length }) => {
  // A length of 155,876 gives scale 2. Beyond 4.7 the hat stops widening, at about 366,309 units.
  const scale = Math.min(Math.max(length / 77_938, 1), widestHatScale)
  const [y0, y1, y2, y3] = hat.map(({ y }) => y) as [number, number, number, number]
  const side = 1.3 * (y1 - y3)
  const isThick = scale > thickHatScale
  // Above the threshold the ends hang 1.3 times as low: the outer edge drops from 21,036 to
  // 27,346.8 and the inner one to 22,931.8, which keeps them 4415 apart.
  const outer = isThick ? y0 + (side - (y0 - y3)) : y1
  const inner = isThick ? y3 + (side - (y1 - y2)) : y2
  const middle = (scale * 77_938) / 2
  const top = middle - 0.01 * (hat[0]!.x - hat[3]!.x) * scale
  const mirrored = (x: number): number => 2 * middle - x
  return [
    { x: middle, y: y0 },
    { x: hat[1]!.x, y: outer },
    { x: hat[2]!.x, y: inner },
    { x: top, y: y3 },
    { x: mirrored(top), y: y3 },
    { x: mirrored(hat[2]!.x), y: inner },
    { x: mirrored(hat[1]!.x), y: outer },
    { x: middle, y: y0 },
  ]
})

const wideCheck = parsePoints('0,2373 9331,15494 14913,15494 23869,2373 20953,0 12122,10118 11664,10118 2833,0 0,2373')

/** Check above letters. Its arms grow with its length, but its foot and its ends keep their width. */
export const CGlyphWideCheck = new CStretchyGlyph(({ length }) => {
  const xs = wideCheck.map(({ x }) => x)
  const x = (index: number): number => xs[index] ?? 0
  const foot = x(2) - x(1)
  const inside = x(5) - x(6)
  const outerArm = (length - foot) / (x(3) - x(0) - foot)
  const innerArm = (length - 2 * x(7) - inside) / (x(4) - x(7) - inside)
  // Entry i stretches the edge from point i to point i + 1. For a length of 42,156, `outerArm` is
  // 2 and the foot stays 5582 wide.
  const stretch = [outerArm, 1, outerArm, 1, innerArm, 1, innerArm, 1]
  const moved = [...xs]
  for (let r = 0; r < 4; r++) {
    moved[r + 1] = moved[r]! + stretch[r]! * (x(r + 1) - x(r))
    // Walks back from the last point while the line above walks forward. Both reach point 4 in the
    // last round, and this later value, `length` - 2833, stays, so both ends are equally wide.
    moved[7 - r] = moved[8 - r]! + stretch[7 - r]! * (x(7 - r) - x(8 - r))
  }
  return wideCheck.map(({ y }, i) => ({ x: moved[i]!, y }))
})

const wideTilde = parsePoints(
  '0,3066 2125,7984 5624,11256 9123,14528 13913,14528 18912,14528 25827,10144 32742,5760 36324,5760 39865,5760 ' +
    '42239,7641 44614,9522 47030,13492 50362,11254 48571,7544 44697,3772 40823,0 35283,0 29951,0 23098,4384 ' +
    '16246,8768 12622,8768 9581,8768 7290,6845 4999,4922 3249,1243 0,3066',
)

/** Tilde whose outline is only half as long as requested. */
export const CGlyphWideTilde = new CStretchyGlyph(
  ({ length }) => wideTilde.map(({ x, y }) => ({ x: (x * length) / (2 * 50_362), y: (14_528 - y) * 0.65 })),
  'M0 C0,1,2 C2,3,4 C4,5,6 C6,7,8 C8,9,10 C10,11,12 L13 C13,14,15 C15,16,17 C17,18,19 C19,20,21 C21,22,23 C23,24,25 L26',
)

const arch = parsePoints(
  '25161,11372 24077,5749 20932,2875 17787,0 12247,0 7082,0 4083,2854 1083,5707 0,11372 3208,12371 4249,9623 5561,8083 ' +
    '6873,6542 8456,5959 10039,5376 12414,5376 14746,5376 16454,5980 18162,6583 19558,8124 20953,9665 21953,12371 25161,11372',
)

/** An arch that is open at the bottom. It has only one size. */
export const CGlyphArch = new CStretchyGlyph(
  () => arch,
  'M0 C0,1,2 C2,3,4 C4,5,6 C6,7,8 L9 C9,10,11 C11,12,13 C13,14,15 C15,16,17 C17,18,19 C19,20,21 L22',
)
