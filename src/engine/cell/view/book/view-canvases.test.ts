/*
 * Checks when a workbook view draws on its canvases and when it resizes them. The first test wraps
 * `platform.createCanvas` before the view exists, so that a canvas counts as drawn on once its
 * context is requested. The second compares the canvas heights with the shown heights.
 */
import { expect, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import '../drawings/drawing-layer'
import { BookView } from './book-view'
import { TestUser } from './book-view.test-model'

test('opening a workbook draws the cells first, then the selection, and nothing on other canvases', () => {
  const { editor, workbook } = new TestUser(['one | two'])
  const { createCanvas } = platform
  const drawnOn = new Set<HTMLCanvasElement>()
  platform.createCanvas = (width, height) => {
    const canvas = createCanvas(width, height)
    const { getContext } = canvas
    return Object.assign(canvas, {
      getContext(...args: [string]) {
        drawnOn.add(canvas)
        return Reflect.apply(getContext, canvas, args)
      },
    })
  }
  const view = new BookView(editor, workbook)
  view.resize({ width: 390, height: 700 })
  view.start()
  const namesDrawnOn = () =>
    Object.entries(view.canvases.canvases).flatMap(([name, canvas]) => (drawnOn.has(canvas) ? [name] : []))
  expect(namesDrawnOn()).toEqual(['cells'])
  // The selection waits for a frame, which `flush` brings forward.
  view.canvases.flush()
  expect(namesDrawnOn()).toEqual(['cells', 'overlay'])
})

test('opening and closing the soft keyboard does not resize the canvases', () => {
  const { editor, workbook } = new TestUser(['one | two'])
  const view = new BookView(editor, workbook)
  const { cells } = view.canvases.canvases
  // 400 and 650 fit into the 700 already there, so only 800 makes the canvas grow.
  const heights = [700, 400, 650, 800].map(height => {
    view.resize({ width: 390, height })
    return [cells.height, view.cellContext.height]
  })
  expect(heights).toEqual([
    [700, 700],
    [700, 400],
    [700, 650],
    [800, 800],
  ])
  // A new width resizes the canvas even to a smaller height.
  view.resize({ width: 300, height: 500 })
  expect([cells.width, cells.height]).toEqual([300, 500])
})
