/*
 * Pastes the same two boxes repeatedly near the lower right corner, recording each shift as taken,
 * to show which places are tried next.
 */
import { expect, test } from 'vitest'
import type { Point } from '../../common/graphics/matrix-2d'
import { movesToFreePlaces } from './pasted-places'

test('copies at a corner of the page keep their distance and leave earlier ones visible', () => {
  const page = { width: 100, height: 100, rotation: 0 } as const
  const originals = [65, 80].map(x => ({ x, y: 75, width: 10, height: 20 }))
  const taken = ['0 0']
  const isTaken = (moves: readonly Point[]): boolean => taken.includes(`${moves[1]!.x} ${moves[1]!.y}`)
  const paste = () => {
    const [first, second] = movesToFreePlaces(originals, { way: { x: 0, y: 0 }, page, step: 4, isTaken })
    expect(first).toEqual(second)
    taken.push(`${second!.x} ${second!.y}`)
  }
  for (let copy = 0; copy < 5; copy++) paste()
  // Only 10 is free to the right and 5 below, so a shift of 12 becomes `10 5`.
  expect(taken).toEqual(['0 0', '4 4', '8 5', '10 5', '-4 -4', '-8 -8'])
})
