import { expect, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import '../drawings/drawing-layer'
import { BookView } from './book-view'
import { TestUser } from './book-view.test-model'

test('when a workbook opens, the cells are drawn first, then the selection, and nothing on other canvases', () => {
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
  view.canvases.flush()
  expect(namesDrawnOn()).toEqual(['cells', 'overlay'])
})
