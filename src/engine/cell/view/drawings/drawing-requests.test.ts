/*
 * Checks where typed text goes when shapes and cells compete for it, and which undo steps it
 * leaves. The tests put a shape or cell text into a fresh `TestUser`, and most of them get their
 * input target from `drawingsBefore`, which picks the shape or the cells again at every call.
 * Selecting or deselecting between two calls therefore redirects the text. The results are then
 * read from the shape, the cells, the view port or the history.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { TextAutofit, TextWrap } from '../../../common/base/constants/drawing-codes'
import { resetEngine } from '../../../common/base/reset-engine'
import { type MirrorArea, TextMirror } from '../../../common/input/text-input/text-mirror'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { textOf } from '../../../common/drawing/control/text/text-target'
import { CTextAutofit, CTextBodyProps } from '../../../common/drawing/format/text-body-properties'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { setBodyProps } from '../../../common/drawing/shape-text/text-autofit'
import { describe } from '../../../word/blocks/container.test-model'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { SlicerShape } from '../../pivot/slicer/slicer-shape'
import { TestUser } from '../book/book-view.test-model'
import { drawingsBefore, drawingSelection } from './drawing-requests'
import { addShapeByPreset } from './insert-drawings'
import { drawingObjectsOf } from './sheet-drawing-objects'

beforeEach(resetEngine)

test.each(['noAutofit', 'spAutoFit'] as const)(
  'each word that is typed or composed in a shape with the setting "%s" is one undo step',
  autofit => {
    const type = TextAutofit[autofit]
    const { view, input: cells, workbook } = new TestUser()
    const { history } = workbook
    const objects = drawingObjectsOf(view)
    addShapeByPreset(objects, 'rect')
    const [shape] = objects.getDrawings()
    const input = drawingsBefore(view, cells)
    // Besides guarding the test, these checks narrow the types, so that `textOf` gets a `Shape`
    // and `replaceAroundCaret` exists on `input`.
    if (!(shape instanceof Shape) || 'typeText' in input) throw new Error('There is no shape to type into')
    // The dash is recorded before the body properties are set, so it is not part of the steps
    // counted below and remains after three undos.
    input.replaceAroundCaret(0, 0, '-', 0)
    history.runAction(0, () =>
      setBodyProps(shape, new CTextBodyProps({ wrap: TextWrap.none, textFit: new CTextAutofit({ type }) })),
    )
    const text = (): string => describe(textOf(shape)!, { withMarks: false })

    for (const letter of 'hello ') input.replaceAroundCaret(0, 0, letter, 0)
    // The first argument counts the characters before the caret that are replaced: "wo" replaces
    // none, "wor" replaces 2 and "worl" replaces 3. The last argument is the length of the text
    // still being composed.
    for (const composed of ['wo', 'wor', 'worl']) {
      input.replaceAroundCaret(composed === 'wo' ? 0 : composed.length - 1, 0, composed, composed.length)
    }
    input.endComposition()
    for (const letter of '!?') input.replaceAroundCaret(0, 0, letter, 0)
    // The comma expression undoes one step and then reads the text. The steps taken back are "!?",
    // then the composed "worl", then "hello " with its space.
    const undone = Array.from('123', () => (history.undo(), text()))
    expect(undone).toEqual(['-hello worl', '-hello ', '-'])
    while (history.canRedo()) history.redo()
    expect(text()).toBe('-hello worl!?')
  },
)

test('only shapes that can have text are selected as shapes', () => {
  const { view, workbook } = new TestUser()
  const box = { x: 0, y: 0, width: 10, height: 10 }
  const drawings = [createShape('rect', box), createShape('straightConnector1', box), new SlicerShape()]
  workbook.history.runAction(0, () => {
    for (const drawing of drawings) insertDrawingIntoSheet(workbook.sheets[0]!, drawing)
  })
  const { controller } = drawingObjectsOf(view)
  // The drawings are selected one at a time, because a mixed selection of a rectangle and a
  // connector would also count as `RangeShape`.
  const types = drawings.map(drawing => {
    clearSelection(controller)
    selectDrawing(controller, drawing, 0)
    return drawingSelection(view)?.type
  })
  const { RangeImage, RangeShape } = c_oZylSelectionType
  expect(types).toEqual([RangeShape, RangeImage, RangeImage])
})

test('a keyboard that moves the caret stays in the edited cell', () => {
  const user = new TestUser(['old'])
  // The mirror gets by with a value and a selection, so a plain object can serve as its text area.
  const area: MirrorArea = {
    value: '',
    selectionStart: 0,
    selectionEnd: 0,
    selectionDirection: 'none',
    setSelectionRange: (start, end) => void Object.assign(area, { selectionStart: start, selectionEnd: end }),
  }
  const mirror = new TextMirror(area, key => void user.press(key))
  mirror.setTarget(drawingsBefore(user.view, user.input))
  for (const [typed, expected] of [
    ['Saldo', 'Salxdo'],
    ['=1+', '=x1+'],
  ] as const) {
    user.select('B2')
    user.type(typed)
    mirror.refresh()
    // Puts the caret two characters before its end: "Saldo" goes from 5 to 3 and becomes "Salxdo",
    // and "=1+" goes from 3 to 1 and becomes "=x1+".
    area.setSelectionRange(area.selectionEnd - 2, area.selectionEnd - 2)
    mirror.followSelection()
    user.type('x')
    expect([user.view.cellEditor.text, user.selected]).toEqual([expected, 'B2'])
    user.press('Escape')
  }
})

function insertShapeToType(user: TestUser) {
  const objects = drawingObjectsOf(user.view)
  addShapeByPreset(objects, 'rect')
  const input = drawingsBefore(user.view, user.input)
  if ('typeText' in input) throw new Error('Nobody sees the text')
  return { objects, input }
}

test('a tap on the cells ends a word composed in a shape, and later changes of cells are separate undo steps', () => {
  const user = new TestUser()
  const { workbook } = user
  const { objects, input } = insertShapeToType(user)
  input.replaceAroundCaret(0, 0, 'a', 1)
  input.replaceAroundCaret(0, 0, 'b', 2)
  const { viewPort } = objects.view
  expect(viewPort.composed).toHaveLength(1)
  // The shape loses the selection before the composition ends, so `endComposition` is already
  // called with the cells as current target, yet the word in the shape must be finished.
  objects.deselect()
  input.endComposition()
  expect(viewPort.composed).toEqual([])
  for (const address of ['A1', 'A2']) {
    user.select(address)
    user.type('7')
    user.press('Enter')
  }
  workbook.history.undo()
  expect([user.textOf('A1'), user.textOf('A2')]).toEqual(['7', ''])
})

test('redo that selects a cell again leaves the text of a shape', () => {
  const user = new TestUser()
  const { workbook } = user
  const { objects, input } = insertShapeToType(user)
  const setCaret = vi.spyOn(objects.view.viewPort, 'setCaret')
  // A call of `setCaret` with undefined hides the caret, so the last call tells whether it is
  // visible.
  const isCaretShown = () => setCaret.mock.lastCall?.[0] !== undefined
  input.replaceAroundCaret(0, 0, 'a', 0)
  // This action between the two letters keeps "a" and "b" from becoming one undo step.
  workbook.history.runAction(0, () => setBodyProps(objects.getDrawings()[0] as Shape, new CTextBodyProps()))
  input.replaceAroundCaret(0, 0, 'b', 0)
  objects.deselect()
  user.select('A1')
  for (const typed of '78') {
    user.type(typed)
    user.press('Enter')
  }
  // The first two undos take back "8" and "7" in the cells, and the third takes back "b" in the
  // shape. The redos run through the same steps forwards.
  const steps = (['undo', 'undo', 'undo', 'redo', 'redo', 'redo'] as const).map(step => {
    workbook.history[step]()
    return [isCaretShown(), objects.hasSelection]
  })
  const [inShape, inCell] = [
    [true, true],
    [false, false],
  ]
  expect(steps).toEqual([inCell, inCell, inShape, inShape, inCell, inCell])
})
