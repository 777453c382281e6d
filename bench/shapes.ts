/** Measures what is done for every frame and every typed letter while shapes with text are visible. */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { createCanvas } from '@napi-rs/canvas'
import { installTestFonts } from '../test/fonts'
import { TextAutofit } from '../src/engine/common/base/constants/drawing-codes'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { rgbColor } from '../src/engine/common/drawing/format/colors'
import { CFillSpec, CGradientFillSpec, CGradientStop } from '../src/engine/common/drawing/format/fills'
import { CTextAutofit } from '../src/engine/common/drawing/format/text-body-properties'
import { shapeFields, transformFields } from '../src/engine/common/drawing/objects/drawing-props'
import { shapeWith, TestSheet } from '../src/engine/common/drawing/objects/shape/shapes.test-model'
import { fitToText } from '../src/engine/common/drawing/shape-text/text-autofit'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { measure } from './support/measure'

installTestFonts('gg')
const history = useHistory(new History())

const sheet = new TestSheet()
/**
 * One fill object serves all 500 shapes.
 */
const gradient = new CFillSpec({
  fill: new CGradientFillSpec({
    gsLst: [
      new CGradientStop({ pos: 0, color: rgbColor(255, 214, 102) }),
      new CGradientStop({ pos: 100_000, color: rgbColor(235, 104, 65) }),
    ],
  }),
})

const shapes = runWithoutHistory(() =>
  Array.from({ length: 500 }, (_, i) => {
    // 25 shapes to a row and 20 rows, with steps of 8 across and 14 down: shape 27 stands at 16,
    // 14. Together they cover 200 by 280, the size in millimetres given to the graphics below.
    const box = [(i % 25) * 8, Math.floor(i / 25) * 14, 7, 12] as const
    const shape = shapeWith('Text', { preset: 'roundRect', box, size: 4 }, sheet)
    shapeFields.fill.set(shape, gradient)
    shape.recalculate()
    return shape
  }),
)
const context = createCanvas(800, 1120).getContext('2d') as unknown as CanvasRenderingContext2D
/**
 * 800 pixels for 200 mm and 1,120 for 280 mm both make 4 pixels per millimetre.
 */
const graphics = new CanvasGraphics(context, { width: 800, height: 1120, widthMm: 200, heightMm: 280 })
measure('500 shapes with gradient and text, redrawn', () => {
  for (const shape of shapes) {
    // Part of the timing on purpose, since a redraw after a change has to recalculate the shape
    // first.
    shape.recalculate()
    shape.draw(graphics)
  }
})

const words = 'Some words that stand in a shape and go over several lines. '.repeat(4)
for (const [what, type] of [
  ['a letter typed in a shape', undefined],
  ['a letter typed that shrinks the text', TextAutofit.normAutofit],
  ['a letter typed that enlarges the shape', TextAutofit.spAutoFit],
] as const) {
  // Without a type textFit stays undefined, so the first case shows the cost of typing with no
  // fitting asked for.
  const shape = shapeWith(words, { body: { textFit: type && new CTextAutofit({ type }) } }, sheet)
  // Fitted once before timing, so that the first measured letter starts from a shape that already
  // suits its text.
  fitToText(shape)
  measure(what, () => {
    // Each letter is an action of its own, and fitting falls inside it, so that undo takes back
    // the letter together with the new size. The text grows by a letter with each pass.
    history.startAction(0)
    typeTextIn(shape.textContent!, 'x')
    fitToText(shape)
    history.finishAction()
  })
}

const moved = shapeWith(words, {}, sheet)
measure('a shape moved', () => {
  // One beyond the present position, so that each pass sets a value that differs from the last.
  transformFields.offX.set(moved, moved.x + 1)
  moved.recalculate()
})

// Must come before the context is created, because gc exists in contexts made after the flag is
// set.
setFlagsFromString('--expose-gc')
const collectGarbage = runInNewContext('gc') as () => void

function measureBytes(what: string, text: string): void {
  const count = 5000
  // Collecting before both readings leaves out garbage. The shapes made for the earlier cases are
  // in both readings and cancel out.
  collectGarbage()
  const before = process.memoryUsage().heapUsed
  const shapes = runWithoutHistory(() => Array.from({ length: count }, () => shapeWith(text, {}, sheet)))
  collectGarbage()
  // Dividing by the length of the array keeps the shapes in use until the heap has been read.
  // 10,000,000 bytes more for 5,000 shapes would print as 2000 bytes.
  console.log(what.padEnd(44), `${Math.round((process.memoryUsage().heapUsed - before) / shapes.length)} bytes`)
}
// The difference between these two results is what a line of text adds to a shape.
measureBytes('a shape without text', '')
measureBytes('a shape with one line', 'One line')
