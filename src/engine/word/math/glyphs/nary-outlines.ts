import { CStretchyGlyph, parsePoints } from './stretchy-glyph'

// Large operators that are drawn alike, whatever the font has.

const cup = parsePoints(
  '49526.18,127087.84 33974.37,127877.2 25226.48,120034.2 15996.02,113190.09 15301.25,95025.84 15301.25,0 7100,0 ' +
    '7100,94775.84 7100,117815.09 21524.9,127165.84 31605.36,135801.88 49526.18,135775.84 67447,135801.88 ' +
    '77527.47,127165.84 91952.37,117815.09 91952.37,94775.84 91952.37,0 83751.12,0 83751.12,95025.84 ' +
    '83056.35,113190.09 73825.89,120034.2 65077.99,127877.2 49526.18,127087.84',
)

/** How high the cup is in its own units: it has one size. */
export const cupHeight = 135_801.88

export const CGlyphNaryCup = new CStretchyGlyph(
  () => cup,
  'M0 C0,1,2 C2,3,4 L5 L6 L7 C7,8,9 C9,10,11 C11,12,13 C13,14,15 L16 L17 L18 C18,19,20 C20,21,22',
)

const vee = parsePoints('0,0 34812,89801 43792,89801 73240,0 63269,0 38719,77322 10613,0 0,0')
export const veeShape = { width: 73_240, height: 89_801 } as const

/** Its strokes keep their thickness in both directions. */
export const CGlyphNaryVee = new CStretchyGlyph(({ length, height = veeShape.height }) => {
  const xs = vee.map(({ x }) => x)
  const x = (index: number): number => xs[index] ?? 0
  const foot = x(2) - x(1)
  const width = length - foot
  const bottom = (x(1) / (x(3) - foot)) * width
  const moved = [0, bottom, bottom + foot, length, length - (x(3) - x(4)), bottom + x(5) - x(1), x(6), 0]
  return vee.map(({ y }, i) => ({ x: moved[i] ?? 0, y: y === 0 ? 0 : y + height - veeShape.height }))
})
