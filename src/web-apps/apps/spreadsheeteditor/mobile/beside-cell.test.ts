/*
 * Checks `placeBeside` in an area 300 pixels high, with cells given as top and bottom.
 */
import { expect, test } from 'vitest'
import { placeBeside } from './beside-cell'

// In the first row, 300 - 70 - 3 leaves 227 pixels below, enough for 150, so the top is 73. In the
// second, only 27 remain, so it ends at 247 and starts at 97.
test.each<
  [what: string, cell: [number, number] | undefined, wantedHeight: number, isAtEnd: boolean, area: [number, number]]
>([
  ['is below the cell', [50, 70], 150, false, [73, 150]],
  ['is above a cell near the bottom', [250, 270], 150, false, [97, 150]],
  ['is on the side with more room if it fits on neither', [100, 180], 180, false, [183, 117]],
  ['is never higher than 200 pixels', [0, 20], 900, false, [23, 200]],
  ['is at the bottom on request', [50, 70], 40, true, [260, 40]],
  ['is above the cell if both would be at the bottom', [280, 300], 40, true, [237, 40]],
  ['is at the bottom if the cell is not visible', undefined, 150, false, [150, 150]],
  ['has no height if there is no room', [0, 300], 150, false, [303, 0]],
])('a list or message beside a cell %s', (_what, cell, wantedHeight, isAtEnd, [top, height]) => {
  const edges = cell && { top: cell[0], bottom: cell[1] }
  expect(placeBeside(edges, 300, wantedHeight, isAtEnd)).toEqual({ top, height })
})
