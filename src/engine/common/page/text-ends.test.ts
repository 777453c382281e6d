import { expect, test } from 'vitest'
import { Matrix2D } from '../graphics/matrix-2d'
import { selectedTextRect } from './text-ends'

const place = (x: number, y: number) => ({ x, y, width: 0, height: 5, page: 0 })

test.each([
  ['upright text', [1, 0, 0, 1, 0, 0], { x: 10, y: 20, width: 30, height: 5 }],
  ['text upside down', [-1, 0, 0, -1, 100, 100], { x: 60, y: 75, width: 30, height: 5 }],
  ['text that runs down', [0, 1, -1, 0, 100, 0], { x: 75, y: 10, width: 5, height: 30 }],
] as const)('selected text has an upright rectangle: %s', (_name, matrix, rect) => {
  expect(selectedTextRect({ start: place(10, 20), end: place(40, 20), direction: 1 }, new Matrix2D(...matrix))).toEqual(
    {
      ...rect,
      page: 0,
    },
  )
})
