import { expect, test } from 'vitest'
import { placeBeside } from './beside-cell'

test.each<
  [what: string, cell: [number, number] | undefined, wanted: number, isAtEnd: boolean, place: [number, number]]
>([
  ['below', [50, 70], 150, false, [73, 150]],
  ['above a low cell', [250, 270], 150, false, [97, 150]],
  ['in the larger room when it fits nowhere', [100, 180], 180, false, [183, 117]],
  ['never higher than a few lines', [0, 20], 900, false, [23, 200]],
  ['a line at the end', [50, 70], 40, true, [260, 40]],
  ['a line above the last cell', [280, 300], 40, true, [237, 40]],
  ['with the cell out of sight', undefined, 150, false, [150, 150]],
  ['no room at all', [0, 300], 150, false, [303, 0]],
])('%s', (_what, cell, wanted, isAtEnd, [top, height]) => {
  const edges = cell && { top: cell[0], bottom: cell[1] }
  expect(placeBeside(edges, 300, wanted, isAtEnd)).toEqual({ top, height })
})
