/*
 * Checks the rectangle around selected text, which differs for each matrix, and taps on the caret,
 * which give the same answers whichever way the text is turned.
 */
import { expect, test } from 'vitest'
import { Matrix2D } from '../graphics/matrix-2d'
import { isTapOnCaret, selectedTextRect } from './text-ends'

const place = (x: number, y: number) => ({ x, y, width: 0, height: 5, page: 0 })

test.each([
  ['upright text', [1, 0, 0, 1, 0, 0], { x: 10, y: 20, width: 30, height: 5 }],
  ['text upside down', [-1, 0, 0, -1, 100, 100], { x: 60, y: 75, width: 30, height: 5 }],
  ['text that runs down', [0, 1, -1, 0, 100, 0], { x: 75, y: 10, width: 5, height: 30 }],
] as const)('selected text has an upright rectangle: %s', (_name, matrix, rect) => {
  // Upside down, the start (10, 20) maps to (90, 80) and the lower end (40, 25) to (60, 75), so
  // the smaller coordinates give x and y.
  expect(selectedTextRect({ start: place(10, 20), end: place(40, 20), direction: 1 }, new Matrix2D(...matrix))).toEqual(
    {
      ...rect,
      page: 0,
    },
  )
})

test.each([
  ['upright text', [1, 0, 0, 1, 0, 0]],
  ['text upside down', [-1, 0, 0, -1, 300, 300]],
  ['text that runs down', [0, 1, -1, 0, 300, 0]],
] as const)('a tap on the caret may move it, but not to another line: %s', (_name, matrix) => {
  const transform = new Matrix2D(...matrix)
  const caretAt = (x: number, y: number) => ({ rect: { x, y, width: 0, height: 60, page: 0 }, transform })
  const isOnCaret = (x: number, y: number, now: readonly [x: number, y: number]) =>
    isTapOnCaret(
      { x: transform.mapX(x, y), y: transform.mapY(x, y) },
      { toScreen: point => point },
      caretAt(100, 100),
      caretAt(...now),
    )
  // Half the caret height of 60 is the limit for a move along it. The third tap is only 2 below
  // the old caret, but fails because the caret moved by 60.
  const [besideCaret, atItsEnd, lineBelow, tooFar] = [
    isOnCaret(110, 130, [108, 100]),
    isOnCaret(100, 158, [100, 100]),
    isOnCaret(100, 162, [100, 160]),
    isOnCaret(130, 130, [130, 100]),
  ]
  expect([besideCaret, atItsEnd, lineBelow, tooFar]).toEqual([true, true, false, false])
})
