import { CStretchyGlyph, parsePoints } from './stretchy-glyph'

// Large operators that look the same with every font.

const cup = parsePoints(
  '49526.18,127087.84 33974.37,127877.2 25226.48,120034.2 15996.02,113190.09 15301.25,95025.84 15301.25,0 7100,0 ' +
    '7100,94775.84 7100,117815.09 21524.9,127165.84 31605.36,135801.88 49526.18,135775.84 67447,135801.88 ' +
    '77527.47,127165.84 91952.37,117815.09 91952.37,94775.84 91952.37,0 83751.12,0 83751.12,95025.84 ' +
    '83056.35,113190.09 73825.89,120034.2 65077.99,127877.2 49526.18,127087.84',
)

/** Height of the cup in its own units. It has only one size. */
export const cupHeight = 135_801.88

export const CGlyphNaryCup = new CStretchyGlyph(
  () => cup,
  'M0 C0,1,2 C2,3,4 L5 L6 L7 C7,8,9 C9,10,11 C11,12,13 C13,14,15 L16 L17 L18 C18,19,20 C20,21,22',
)

const vee = parsePoints('0,0 34812,89801 43792,89801 73240,0 63269,0 38719,77322 10613,0 0,0')
export const veeShape = { width: 73_240, height: 89_801 } as const

/** Large operator in the form of a "v". Its strokes keep their thickness at every width and height. */
export const CGlyphNaryVee = new CStretchyGlyph(({ length, height = veeShape.height }) => {
  const xs = vee.map(({ x }) => x)
  const x = (index: number): number => xs[index] ?? 0
  const foot = x(2) - x(1)
  const width = length - foot
  const bottom = (x(1) / (x(3) - foot)) * width
  const moved = [0, bottom, bottom + foot, length, length - (x(3) - x(4)), bottom + x(5) - x(1), x(6), 0]
  return vee.map(({ y }, i) => ({ x: moved[i] ?? 0, y: y === 0 ? 0 : y + height - veeShape.height }))
})

/** Returns the path steps for connected curves. `from` and `to` are indexes of points. */
function curves(from: number, to: number): string {
  return Array.from({ length: (to - from) / 2 }, (_, i) => from + 2 * i)
    .map(start => `C${start},${start + 1},${start + 2}`)
    .join(' ')
}

const lines = (from: number, to: number): string =>
  Array.from({ length: to - from + 1 }, (_, i) => `L${from + i}`).join(' ')

/**
 * Paths of large operators that no font has, by the number of their points. The points themselves aren't here: they are
 * passed to `tracePath`.
 */
export const naryPaths: ReadonlyMap<number, CStretchyGlyph> = new Map(
  (
    [
      [36, `M0 ${lines(1, 4)} ${curves(4, 14)} ${lines(15, 24)} ${curves(24, 34)} L35`],
      [
        45,
        `M0 L1 ${curves(1, 9)} L10 L11 ${curves(11, 19)} L20 C20,21,22 L22 L23 ${curves(23, 31)} ` +
          `L32 L33 ${curves(33, 41)} L42 C42,43,44`,
      ],
      [34, `M0 ${curves(0, 16)} C17,18,19 ${curves(19, 33)}`],
      [43, `M0 L0 ${curves(0, 42)}`],
    ] as const
  ).map(([count, path]) => [count, new CStretchyGlyph(() => [], path)]),
)
